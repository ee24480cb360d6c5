/*
 * Chooses a style package, builds the skins from it and answers the questions of layout, captions
 * and mouse handling out of them. Load picks the package through ChoosePackage and UsePackage
 * before the base class loads the configuration, and Initialize can replace it once more with the
 * built-in style. ReadSkins then swaps in a new skins_, which the measuring and mouse methods read
 * by control type. Captions also need state for each control: PrepareControl keeps a YCaptionStrip
 * in the control's style_data until ReleaseControl drops it.
 */
#include "ui/styles/textured/textured_style.h"

#include "base/core/path.h"
#include "base/streams/files/file_stream.h"
#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/gui/style_settings.h"
#include "ui/styles/installed_styles.h"
#include "ui/styles/textured/caption_strip.h"
#include "ui/windowing/window_system.h"

namespace {

YSize ScreenSize() {
    // Without a GUI manager there is no work area to ask for, so a fixed size serves for the
    // choice of a style.
    return YWindows::Instance() ? YWindows::Get().WindowSystem().GetWorkArea().Size() : YSize{1024, 748};
}

}  // namespace

void YCreateStyle(YWindows& windows, const YXMLItem* own_configuration) {
    // The style is handed over first, as YLoadStyle receives only the manager and not the style.
    windows.SetStyle(std::make_unique<YTexturedStyle>());
    YLoadStyle(windows, own_configuration);
}

YStyleInfo YTexturedStyle::GetInfo() const {
    return {1, "YTexturedStyle", "Universal textured style using XML definition", "Korvane"};
}

// The resources are filled before anything is replaced, so a package that throws while loading
// leaves the previous package and its name in place. The name is set last and has to match the
// package, because StoreConfiguration saves it.
void YTexturedStyle::UsePackage(YStream& package, const YString& name) {
    auto resources = std::make_unique<YResources>();
    // Any memory stream takes this way, and its buffer is attached instead of being read through
    // the stream.
    const auto* built_in = dynamic_cast<YMemoryStream*>(&package);
    if (built_in) {
        resources->Attach(built_in->GetBuffer());
    } else {
        resources->Load(package);
    }
    SetResources(std::move(resources));
    source_.name = name;
}

void YTexturedStyle::ChoosePackage(const YString& name) {
    const YString folder = GetStylesFolder();
    const auto use_installed = [&](const YString& style) { UsePackage(*YOpenStyle(folder, style), style); };
    const auto use_recommended = [&] {  // the last one wins; without any the package stays
        for (const YString& style : YListStylesForScreen(folder, ScreenSize())) use_installed(style);
    };
    const auto use_any = [&] {
        YStdFileStream file(YFindAnyStyleFile(folder));
        // The name without folder and extension is what the configuration stores, in the same form
        // as the names given to use_installed.
        UsePackage(file, YFile::GetFileNameWithoutExtension(file.Name()));
    };
    // The || stops at the first attempt that succeeds, so the order here is the order of
    // preference.
    const bool chosen = YSucceeds([&] { use_installed(name); }) || YSucceeds(use_recommended) || YSucceeds(use_any);
    // An empty list of recommendations also counts as success though it loads nothing. The package
    // itself is therefore tested too, and the built-in style fills the gap.
    if (!chosen || !source_.package) UsePackage(*YOpenBuiltInStyle(), kYDefaultStyleName);
}

// The package is chosen first, then the base class loads the settings. The copy is made last, so
// configuration_ keeps the previous settings when the base class throws. Initialize needs it for
// its second attempt.
void YTexturedStyle::Load(const YXMLItem& configuration) {
    const YString name = configuration.GetAttribute("Style");
    ChoosePackage(name.IsEmpty() ? kYDefaultStyleName : name);
    YBaseStyle::Load(configuration);
    configuration_.Assign(configuration);
}

void YTexturedStyle::StoreConfiguration(YXMLItem& configuration) const {
    YBaseStyle::StoreConfiguration(configuration);
    // Writes the package in use, which after a fallback is not the one that was asked for.
    configuration.SetAttribute("Style", source_.name);
}

void YTexturedStyle::Initialize(YWindows* owner) {
    try {
        YBaseStyle::Initialize(owner);
    } catch (const YException&) {
        // Once the style has been initialized, a failure goes to the caller. Only the first time
        // is the package exchanged for the built-in one.
        if (IsInitialized()) throw;
        UsePackage(*YOpenBuiltInStyle(), kYDefaultStyleName);
        // Calls the base class's Load, since this class's own would choose a package again and
        // could bring back the one that just failed. An exception from the second attempt is not
        // caught.
        YBaseStyle::Load(configuration_);
        YBaseStyle::Initialize(owner);
    }
}

void YTexturedStyle::ReadSkins(const YXMLItem& description, const YResources& package, YStyleTables& tables) {
    // The new skins are complete before they replace the old ones, so a description that throws
    // leaves skins_ as it was. The sizes are raised afterwards, as they depend on the loaded
    // images.
    skins_ = std::make_unique<YSkins>(YSkinReader{package, tables.main_colors, tables.zoom}, description);
    skins_->RaiseSizes(tables);
}

YSize YTexturedStyle::GetBorderSize(YControlType type, bool) const { return skins_->Of(type).border; }

YSize YTexturedStyle::GetOuterSize(const YControl& control, YSize inner, bool content) const {
    const YKnobSkin* knob = skins_->FindKnob(control.GetControlType());
    return knob ? knob->GetOuterSize(inner) : YBaseStyle::GetOuterSize(control, inner, content);
}

// Starts from the base class's rectangles. Knobs replace both with their own content area, and a
// tracker with a value button keeps its content on that button. The type's content_offset is added
// last and so applies in every case.
YClientRects YTexturedStyle::ComputeClientRects(const YControl& control) const {
    const YControlType type = control.GetControlType();
    YClientRects rects = YBaseStyle::ComputeClientRects(control);
    if (const YKnobSkin* knob = skins_->FindKnob(type)) {
        rects.client = rects.content = knob->GetContentRect(control.GetShownSize());
    } else if (type == YControlType::Tracker) {
        if (const YRect label = GetTrackerLabelRect(control); !label.IsEmpty()) rects = {label, label};
    }
    const YPoint offset = skins_->Of(type).content_offset;
    return {rects.client.Moved(offset), rects.content.Moved(offset)};
}

void YTexturedStyle::AdjustContentRect(const YControl& control, YRect& rect) const {
    if (!control.GetDrawState().pressed) return;
    if (control.GetControlType() == YControlType::Button) rect = rect.Moved(skins_->button.content_move);
    if (control.GetControlType() == YControlType::CaptionButton) rect = rect.Moved(skins_->caption_button.content_move);
}

// Null for types without a window skin and for controls without a caption. The pointer leads into
// skins_ and is valid only until ReadSkins replaces them.
const YCaptionSkin* YTexturedStyle::FindCaptionSkin(const YControl& control) const {
    const YWindowSkin* skin = skins_->Of(control.GetControlType()).window;
    return skin ? skin->FindCaption(control.GetCaptionType()) : nullptr;
}

// A switcher's caption is painted over its content.
int YTexturedStyle::GetCaptionHeight(YControlType type, YCaptionType caption, bool frameless) const {
    const YWindowSkin* window = type == YControlType::Switcher ? nullptr : skins_->Of(type).window;
    const YCaptionSkin* skin = window ? window->FindCaption(caption) : nullptr;
    // A caption 24 high with a top border of 3 takes 27, or 24 when frameless. Without a caption
    // it is 0.
    return skin ? skin->height + (frameless ? 0 : skin->top_border) : 0;
}

YSize YTexturedStyle::GetCaptionSize(const YControl& control) const {
    const int border = GetBorderSize(control.GetControlType(), true).height;
    const YCaptionSkin* skin = FindCaptionSkin(control);
    // The height that caption and borders take together. With a border of 4, a caption 24 high
    // gives 28 with the bottom border, and no caption gives 4 + 4 = 8.
    return {0, (skin ? skin->height : border) + border};
}

YControl* YTexturedStyle::GetCaptionButtonControl(const YCaptionButton& button) const {
    return YCaptionStrip::FindButtonControl(button);
}

void YTexturedStyle::PrepareControl(YControl& control) {
    const YCaptionSkin* skin = FindCaptionSkin(control);
    // Repeated calls keep the existing strip and only update it. Controls that never had a caption
    // get none.
    if (skin && !YCaptionStrip::Of(control)) control.style_data = std::make_unique<YCaptionStrip>(control, *this);
    if (YCaptionStrip* strip = YCaptionStrip::Of(control)) {
        if (skin) {
            strip->Update(*skin);
        } else {
            strip->Hide();
        }
    }
}

void YTexturedStyle::ReleaseControl(YControl& control) { control.style_data.reset(); }

double YTexturedStyle::GetTrackerValueAt(const YControl& tracker, int x) const {
    return skins_->TrackerFor(tracker.GetControlType()).GetValueAt(tracker, x);
}

YRect YTexturedStyle::GetTrackerLabelRect(const YControl& tracker) const {
    return skins_->TrackerFor(tracker.GetControlType()).GetValueButtonRect(tracker);
}

void YTexturedStyle::HandleScrollBarMouse(YControl& scroll_bar, const YSystemEvent& event) const {
    static_cast<YScrollBar&>(scroll_bar)
        .HandleMouse(skins_->ScrollBarFor(scroll_bar.GetControlType()).arrow_size, event);
}

YStdCursor YTexturedStyle::GetScrollBarCursor(const YControl& scroll_bar, YPoint point) const {
    // The same arrow size as in HandleScrollBarMouse, so the cursor matches the area that a click
    // would hit.
    const int arrow_size = skins_->ScrollBarFor(scroll_bar.GetControlType()).arrow_size;
    switch (static_cast<const YScrollBar&>(scroll_bar).GetAreaAt(arrow_size, point)) {
        case YScrollBar::Area::Thumb: return YStdCursor::Move;
        case YScrollBar::Area::BackArrow:
        case YScrollBar::Area::ForwardArrow: return YStdCursor::Link;
        default: return YStdCursor::Arrow;
    }
}
