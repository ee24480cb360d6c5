/*
 * Turns a style's description and package into tables of values that are ready for painting. The
 * constructor sets the zoom before anything else, because sizes, metrics, images, fonts and
 * cursors are all fitted to it, and loads the main colours before ReadColors derives the text
 * colours from them. Most tables are filled by walking the names of an enumeration and looking up
 * an attribute or a resource for each. Apply is used later, when the state of a control changes
 * how opaque its content is.
 */
#include "ui/styles/style_tables.h"

#include <cmath>

#include "base/core/text/format.h"
#include "ui/styles/description.h"

namespace {

using enum YStdMetric;
// A metric that is in neither of these two lists stays as the description gives it.
constexpr YStdMetric kZoomedByX[] = {XSpaceInContent, XBorderInContent,  MaxStdIconSizeX, MaxStdBitmapSizeX,
                                     VSplitterSize,   WindowBorderSizeX, LabelSpace};
constexpr YStdMetric kZoomedByY[] = {DefaultListBoxItemHeight, DefaultTreeItemHeight, MaxStdIconSizeY,
                                     MaxStdBitmapSizeY,        HSplitterSize,         ListBoxItemCheckBoxSize,
                                     TreeItemCheckBoxSize,     DefLayoutSpace,        DefGridLayoutSpace};

YSize ReadSize(const YXMLItem& element, const YString& prefix, YSize fallback) {
    return {YReadPixels(element, prefix + "x", fallback.width), YReadPixels(element, prefix + "y", fallback.height)};
}

float ReadFactor(const YXMLItem& element, const YString& name) {
    // Clamped before the cast, since converting a double beyond the range of float is undefined.
    return static_cast<float>(std::clamp(YReadReal(element, name, 1), -1e6, 1e6));
}

double Luminance(YColor color) {
    const auto light = [](uint8_t channel) { return std::pow(channel / 255.0, 2.2); };
    return 0.2126 * light(color.r) + 0.7152 * light(color.g) + 0.0722 * light(color.b);
}

// The full hue, as bright as can be read on the light faces of a scheme with that background. In a dark scheme only
// pressed buttons have a light face.
YColor InkOnLight(YColor color, YColor background) {
    constexpr double kDarkestFace = 0.8;  // of the background's luminance
    constexpr double kContrast = 4.6, kFlare = 0.05, kMinLuminance = 0.04;
    const YHSV own = color.GetHSV();
    // Grey has no hue to strengthen, so it stays unsaturated. At full value one channel is 255,
    // which keeps the luminance that is divided by below above zero.
    color.SetHSV({own.hue, static_cast<uint8_t>(own.saturation > 0 ? 255 : 0), 255});
    // Solves the contrast ratio (face + flare) / (ink + flare) for the ink. On a white background
    // that is 0.85 / 4.6 - 0.05, about 0.135; on a black one the result is negative and the
    // minimum of 0.04 counts. Pure red has a luminance of 0.2126, so it needs about 0.63 of its
    // light.
    const double wanted =
        std::max((kDarkestFace * Luminance(background) + kFlare) / kContrast - kFlare, kMinLuminance) /
        Luminance(color);
    // The root undoes the power in Luminance: 0.63 becomes a brightness of about 207. A hue too
    // dim to reach the wanted luminance, such as pure blue on white, stays at 255.
    color.SetBrightness(static_cast<uint8_t>(255 * std::min(std::pow(wanted, 1 / 2.2), 1.0)));
    return color;
}

}  // namespace

uint8_t YStateAlphas::Apply(int alpha, YDrawState state) const {
    // The factors multiply: an alpha of 200 with 0.5 for disabled and 1.5 for highlighted gives
    // 150. Factors above 1 can exceed a byte, hence the clamp before the cast.
    float factor = state.enabled ? 1 : disabled;
    if (state.focused) factor *= focused;
    if (state.hot) factor *= highlighted;
    if (state.pressed) factor *= clicked;
    return static_cast<uint8_t>(std::clamp(static_cast<float>(alpha) * factor, 0.0f, 255.0f));
}

YStyleTables::YStyleTables(const YXMLItem& description, const YResources& package)
    : zoom{YReadZoom(description, "ResizeX"), YReadZoom(description, "ResizeY")} {
    main_colors.Load(description);
    const YXMLItem& standard_sizes = *description.GetRequiredSubItem("defaultcontrolsizes");
    ReadSizes(standard_sizes, *description.GetRequiredSubItem("minimalcontrolsizes"));
    ReadMetrics(description);
    ReadIcons(description, package);
    ReadBitmaps(description, package);
    YLoadStyleFonts(fonts, *description.GetRequiredSubItem("fonts"), package, zoom);
    ReadCursors(package);
    ReadColors(YChildOrEmpty(description, "colors"));

    const YXMLItem& rendering = YChildOrEmpty(description, "contentrendering");
    text_shadow_alphas.ForEach([&](auto, const YString& name, uint8_t& alpha) {
        alpha = YReadByte(YChildOrEmpty(rendering, name), "textshadowalpha", 100);
    });
}

// Each of the two elements falls back on the general size of the other one. Styles rely on that.
void YStyleTables::ReadSizes(const YXMLItem& standard, const YXMLItem& minimal) {
    const YSize any_standard = ReadSize(standard, {}, {12, 12}), any_minimal = ReadSize(minimal, {}, {12, 12});
    sizes.ForEach([&](YControlType type, const YString& name, YControlSizes& size) {
        if (type < YControlType::Panel) return;
        size.minimal = ReadSize(minimal, name, any_standard);
        // With a general standard width of 30 and a general minimal width of 16, a control that
        // neither element names gets a minimal width of 30 and a standard one of 30 times the
        // zoom.
        size.standard = zoom.Of(ReadSize(standard, name, size.minimal.Max(any_minimal)));
    });
}

void YStyleTables::ReadMetrics(const YXMLItem& description) {
    metrics.ForEach([&](auto, const YString& name, int& metric) { metric = YReadPixels(description, name); });
    // Kept before the loops overwrite the metrics: at a zoom of 0.5 a limit of 16 shrinks to 8,
    // and the maximum below brings back 16.
    const YSize unzoomed_icon{metrics[MaxStdIconSizeX], metrics[MaxStdIconSizeY]};
    for (const YStdMetric id : kZoomedByX) metrics[id] = zoom.X(metrics[id]);
    for (const YStdMetric id : kZoomedByY) metrics[id] = zoom.Y(metrics[id]);
    // Icons don't shrink, and one that doesn't fit its cell in a menu is left out.
    metrics[MaxStdIconSizeX] = std::max(metrics[MaxStdIconSizeX], unzoomed_icon.width);
    metrics[MaxStdIconSizeY] = std::max(metrics[MaxStdIconSizeY], unzoomed_icon.height);
}

// Icons are never scaled: the largest set that the zoom has room for is taken.
void YStyleTables::ReadIcons(const YXMLItem& description, const YResources& package) {
    const int base = YReadPixels(description, "IconSizeBase", 10);
    // The search runs downwards from here. A base of 10 at zoom 2 starts at 20, and with sets of
    // 10 and 15 it stops at 15. Without any set it ends at 1 and the icons stay empty.
    int size = std::max(base, zoom.Y(base));
    while (size > 1 && !YHasAttribute(description, "IconSize" + YString::FromInt(size))) --size;
    if (size <= 1) return;

    const YString prefix = YFormat("icon{0}_", size);
    icons.ForEach([&](auto, const YString& name, YAlphaMask& icon) { icon = YLoadStyleMask(package, prefix + name); });
    // Has to follow the loop, which loads both icons: a set without the sideways one gets it by
    // rotation.
    if (icons[YStdIcon::CollapseH].IsEmpty()) icons[YStdIcon::Collapse].RotateInto(icons[YStdIcon::CollapseH]);
}

void YStyleTables::ReadBitmaps(const YXMLItem& description, const YResources& package) {
    const bool invert = YReadPixels(description, "invertbitmaps");
    // Zooms of 1 to just below 1.5 in both directions leave bitmaps alone: 1.25 does, while 1.5 or
    // 0.9 in either direction resizes them.
    const bool keep_size = std::min(zoom.x, zoom.y) >= 1 && std::max(zoom.x, zoom.y) < 1.5;  // sharpness is worth more
    bitmaps.ForEach([&](auto, const YString& name, YBitmap& bitmap) {
        bitmap = YLoadStyleBitmap(package, "bitmap" + name);
        if (!keep_size) bitmap.Resize(zoom.Of(bitmap.Size()));
        if (invert) bitmap.InvertColors();
    });
}

void YStyleTables::ReadCursors(const YResources& package) {
    const YZoom pointer_zoom{std::max(zoom.x, 1.0), std::max(zoom.y, 1.0)};  // desktops enlarge theirs, too
    cursors.ForEach([&](YStdCursor id, const YString& name, YCursor& cursor) {
        const YResources::Entry& entry = package.GetResource("cursor" + name);
        YMemoryStream file = entry.OpenStream();
        cursor.bitmap.LoadTGA(file);
        cursor.bitmap.Resize(pointer_zoom.Of(cursor.bitmap.Size()));
        // Moves with the enlarged image, so that the pointer still points with the same spot.
        cursor.hot_spot = {pointer_zoom.X(YReadPixels(entry.Element(), "hotx")),
                           pointer_zoom.Y(YReadPixels(entry.Element(), "hoty"))};
        cursor.minimal_alpha = YReadByte(entry.Element(), "minalpha", 50);
        cursor.index = static_cast<int>(id);
    });
}

void YStyleTables::ReadColors(const YXMLItem& element) {
    YColor light = main_colors.InEffect(YMainColors::kTextAndShapes), dark = light;
    // Both start as the text colour, and the one that it doesn't suit is replaced by its contrast.
    // A text brightness of 40 stays as the dark colour and light changes; one of 200 stays as the
    // light colour.
    YColor& contrasting = light.Brightness() < 128 ? light : dark;
    contrasting.ToContrastColor();

    colors.ForEach([&](YStdColor id, const YString& name, YColor& color) {
        YColor& inverted = inverted_colors[id];
        if (id == YStdColor::Text || id == YStdColor::Shape) {
            color = light;
            inverted = dark;
        } else {
            color = YColor::FromText(element.GetAttribute(name));
            inverted = InkOnLight(color, main_colors.InEffect(YMainColors::kBackground));
            const YHSV own = color.GetHSV();
            // Only hue and saturation come from the description; the brightness is that of the
            // light text, so that all colours stand out alike on a dark ground.
            color.SetHSV({own.hue, own.saturation, light.Brightness()});
        }
    });
    // Goes by position, so the order must match the fields of YStateAlphas.
    state_alphas = {ReadFactor(element, "disabledalpha"), ReadFactor(element, "focusedalpha"),
                    ReadFactor(element, "highlightedalpha"), ReadFactor(element, "clickedalpha")};
}
