/*
 * Turns a style's description into tables and answers controls' questions about colours, fonts and
 * sizes from them. LoadResources or SetResources put a package into `source_`, Load and
 * SetMainColors write the user's choices into a copy of its description, and Initialize builds
 * `tables_` from the result. Until then the getters go on answering from the former tables.
 * `last_read_` remembers the source of the present tables for the case that reading a new one
 * fails. The size arithmetic rests on border and caption heights, which mostly come from the
 * derived class.
 */
#include "ui/styles/base_style.h"

#include "base/streams/built_in_resources.h"
#include "ui/gui/control/control.h"
#include "ui/gui/style_settings.h"
#include "ui/styles/color_schemes.h"
#include "ui/styles/description.h"
#include "ui/styles/installed_styles.h"

namespace {

bool HasCaption(const YControl& control) { return control.GetCaptionType() != YCaptionType::None; }

}  // namespace

void YBaseStyle::LoadResources(YStream& package) {
    auto loaded = std::make_unique<YResources>();
    loaded->Load(package);
    SetResources(std::move(loaded));
}

void YBaseStyle::SetResources(std::unique_ptr<YResources> package) {
    source_.package = std::move(package);
    // This pointer refers to the index inside the package but shares ownership of the whole
    // package, so the index stays valid for as long as the pointer is held. Without a package it
    // is null, which Description() rules out by checking the package first.
    source_.description = {source_.package, source_.package ? &source_.package->Index() : nullptr};
}

void YBaseStyle::SaveResources(YStream& package) const {
    const YXMLItem& description = Description();
    source_.package->Save(package, description);
}

const YXMLItem& YBaseStyle::Description() const {
    if (!source_.package) throw YException(YTranslate("Style resources have not been loaded."));
    return *source_.description;
}

// A copy each time, so that the one last read stays as it was.
YXMLItem& YBaseStyle::EditDescription() {
    const auto copy = std::make_shared<YXMLItem>();
    copy->Assign(Description());
    source_.description = copy;
    return *copy;
}

YString YBaseStyle::GetStylesFolder() const { return folder_path_.IsEmpty() ? YFindStylesFolder() : folder_path_; }

YStringList YBaseStyle::ListStyles() const { return YListStyles(GetStylesFolder()); }

void YBaseStyle::Load(const YXMLItem& configuration) {
    YXMLItem& description = EditDescription();
    // A zoom that the configuration lacks is written as 1, whatever the description had before.
    description.SetAttributeDouble("ResizeX", YReadZoom(configuration, "ResizeX"));
    description.SetAttributeDouble("ResizeY", YReadZoom(configuration, "ResizeY"));
    source_.color_scheme = YReadPixels(configuration, "ColorScheme");

    // The configuration is loaded after the description, so that its colours win. With
    // "SetDefaultColors" on but no "ColorScheme", neither branch runs and the description keeps
    // the colours it has.
    if (configuration.GetAttribute("SetDefaultColors").ToInteger() == 0) {
        YMainColors colors;
        colors.Load(description);
        colors.Load(configuration);
        colors.Store(description);
    } else if (YHasAttribute(configuration, "ColorScheme")) {
        ApplyColorScheme(configuration.GetAttribute("Style"), description);
    }
}

void YBaseStyle::ApplyColorScheme(const YString& style, YXMLItem& description) const {
    const auto schemes = YLoadColorSchemes(style);
    // An index outside the list changes nothing: 3 is too high for three schemes, and without a
    // presets file every index is.
    if (source_.color_scheme < 0 || source_.color_scheme >= schemes.Count()) return;
    for (const YAttribute& setting : schemes[source_.color_scheme]->Attributes()) {
        description.SetAttribute(setting.name, setting.value);
    }
}

void YBaseStyle::SetMainColors(const YMainColors& colors) { colors.Store(EditDescription()); }

void YBaseStyle::StoreConfiguration(YXMLItem& configuration) const {
    // Called only for its exception when there is no package; the result isn't needed.
    Description();
    tables_->main_colors.Store(configuration);
    configuration.SetAttributeDouble("ResizeX", tables_->zoom.x);
    configuration.SetAttributeDouble("ResizeY", tables_->zoom.y);
    // Scheme 0 can be left out, because Load reads a missing "ColorScheme" as 0.
    if (source_.color_scheme != 0) configuration.SetAttributeInt("ColorScheme", source_.color_scheme);
}

void YBaseStyle::Initialize(YWindows* owner) {
    YStyle::Initialize(owner);
    // Skipped when a package was set beforehand. Otherwise the compiled style is tried first, and
    // Load gets its turn only if that reports failure.
    if (!source_.package && !YLoadCompiledStyle(*this, YBuiltInResources())) Load(YXMLItem());
    try {
        const YXMLItem& description = Description();
        // Everything is read into new tables, which replace the old ones only after ReadSkins has
        // succeeded too.
        auto tables = std::make_unique<YStyleTables>(description, *source_.package);
        ReadSkins(description, *source_.package, *tables);
        tables_ = std::move(tables);
        last_read_ = source_;
    } catch (...) {
        // If nothing was ever read, `last_read_` is empty, so the style is left without a package
        // and IsInitialized stays false.
        source_ = last_read_;
        throw;
    }
}

YFont& YBaseStyle::GetFont(YStdFont id, const YControl* control, YDrawState) {
    YFont& font = tables_->fonts.at(static_cast<size_t>(id));
    // The font is shared by all controls that use this id, so the flag holds only until the next
    // control asks for it. A call without a control leaves it as it is.
    if (control) font.uppercase = control->flags.upper_case_text;
    return font;
}

bool YBaseStyle::IsInverted(const YControl& control, YDrawState) const {
    // Either flag alone inverts the control; both together cancel out.
    return control.flags.inverted != control.flags.highlight;
}

YColor YBaseStyle::GetColor(YStdColor id, const YControl* control, YDrawState state) const {
    if (!control) return tables_->colors[id];
    YColor color = control->GetOwnColor(id);
    // An own colour with alpha 0 counts as not set, and the style's colour takes its place. The
    // state's alpha is then applied to either.
    if (color.a == 0) color = (IsInverted(*control, state) ? tables_->inverted_colors : tables_->colors)[id];
    return color.WithAlpha(tables_->state_alphas.Apply(color.a, state));
}

YColor YBaseStyle::AdaptColor(YColor color, const YControl* control, YDrawState state) const {
    const bool inverted = control && IsInverted(*control, state);
    // Without a control the face counts as not inverted.
    color.SetBrightness(inverted ? 128 : tables_->colors[YStdColor::Shape].Brightness());
    return color;
}

uint8_t YBaseStyle::GetTextShadowAlpha(const YControl& control) const {
    return tables_->text_shadow_alphas[control.GetControlType()];
}

YSize YBaseStyle::BorderOf(const YControl& control, bool content) const {
    // A frameless control gets its border from the metrics, and `content` makes no difference to
    // it.
    if (!control.flags.frameless) return GetBorderSize(control.GetControlType(), content);
    return {GetMetric(YStdMetric::WindowBorderSizeX), GetMetric(YStdMetric::WindowBorderSizeY)};
}

int YBaseStyle::CaptionHeightOf(const YControl& control) const {
    return GetCaptionHeight(control.GetControlType(), control.GetCaptionType(), control.flags.frameless);
}

const YControlSizes& YBaseStyle::SizesOf(const YControl& control) const {
    static constexpr YControlSizes kNone;
    const YControlType type = control.GetControlType();
    // The cast turns a negative type into a huge number, so one comparison catches both ends of
    // the range. A type outside the table gets the default sizes instead of reading past it.
    return static_cast<size_t>(type) < kYControlTypeNames.kCount ? tables_->sizes[type] : kNone;
}

int YBaseStyle::InnerToOuter(const YControl& control, bool vertical, int size) const {
    const YSize border = BorderOf(control);
    return size + 2 * (vertical ? border.height : border.width);
}

int YBaseStyle::OuterToInner(const YControl& control, bool vertical, int size) const {
    // An inner size of 0 comes out as the two borders alone: with a border of 4, an outer 100
    // gives 100 - 8 = 92.
    return size - InnerToOuter(control, vertical, 0);
}

YSize YBaseStyle::GetOuterSize(const YControl& control, YSize inner, bool content) const {
    const YSize border = BorderOf(control, content);
    // The caption takes the place of the upper border and isn't added to it: an inner height of
    // 100 with a caption of 20 and a border of 4 gives 20 + 100 + 4 = 124.
    const int top = HasCaption(control) ? CaptionHeightOf(control) : border.height;
    return {inner.width + 2 * border.width, top + inner.height + border.height};
}

YClientRects YBaseStyle::ComputeClientRects(const YControl& control) const {
    const auto inside = [&](YSize border) {
        YRect rect = YRect::Of(control.GetShownSize()).Deflated(border.width, border.height);
        // Has to follow the deflation, since it overwrites the top that the border gave. The sides
        // and the bottom keep their border.
        ApplyCaptionToRect(control, rect);
        return rect;
    };
    return {inside(BorderOf(control)), inside(BorderOf(control, true))};
}

YSize YBaseStyle::GetDefaultInnerSize(const YControl& control) const {
    const YSize border = BorderOf(control);
    // Held at 0 where the borders need more than the minimal size: a width of 6 with a border of 4
    // would give -2.
    return (SizesOf(control).minimal - border - border).Max({});
}

YSize YBaseStyle::GetDefaultSize(const YControl& control) const {
    // A standard size below the minimal one is raised to it.
    return SizesOf(control).standard.Max(SizesOf(control).minimal);
}

YSize YBaseStyle::GetDefaultLayoutBorder(const YControl& control) const { return SizesOf(control).layout_border; }

void YBaseStyle::CollapseShrink(YControl& control) const {
    control.StoreSize({control.GetSize().width, 0});
    // The minimal height goes to 0 as well, so that it doesn't stand against the collapse. The
    // width is left alone.
    control.minimal_size.height = 0;
}

void YBaseStyle::ApplyCaptionToRect(const YControl& control, YRect& rect) const {
    if (HasCaption(control)) rect.top = CaptionHeightOf(control);
}

bool YBaseStyle::IsInCaption(const YControl& control, YPoint point) const {
    const YControlType type = control.GetControlType();
    // Only y is compared, so a point beside or above the control counts as well. Without a
    // caption, the strip is as high as the border that the content keeps.
    return point.y < (HasCaption(control) ? GetCaptionHeight(type, control.GetCaptionType(), false)
                                          : GetBorderSize(type, true).height);
}

YSize YBaseStyle::GetCaptionSize(const YControl& control) const {
    // The width is left at 0. Without a caption the height is that of the upper and lower border
    // together, so 6 for a border of 3.
    return {0,
            HasCaption(control) ? CaptionHeightOf(control) : 2 * GetBorderSize(control.GetControlType(), true).height};
}
