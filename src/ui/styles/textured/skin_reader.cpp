#include "ui/styles/textured/skin_reader.h"

namespace {

// clang-format off
constexpr struct {
    YString child, alpha;
} kStates[YElementSet::kStateCount] = {
    {"normal",    "normalalpha"},
    {"focused",   "Focusedalpha"},
    {"hl",        "HLalpha"},
    {"focusedhl", "FocusedHLalpha"},
    {"clicked",   "Clickedalpha"},
    {"clickedhl", "ClickedHLalpha"},
    {"disabled",  "Disabledalpha"},
};
// clang-format on

// These leave the variable alone where the attribute is missing.
void Read(const YXMLItem& xml, const YString& name, int& value) { value = YReadPixels(xml, name, value); }
void Read(const YXMLItem& xml, const YString& name, uint8_t& value) { value = YReadByte(xml, name, value); }
void Read(const YXMLItem& xml, const YString& name, bool& value) { value = YReadByte(xml, name, value); }

template <typename Value, typename Parse>
void ReadText(const YXMLItem& xml, const YString& name, Value& value, Parse parse) {
    if (const YString text = xml.GetAttribute(name); !text.IsEmpty()) value = parse(text);
}

template <typename Enum, typename Names>
void ReadName(const YXMLItem& xml, const YString& name, Enum& value, const Names& names) {
    if (YHasAttribute(xml, name)) value = static_cast<Enum>(names.Parse(xml.GetAttribute(name)));
}

// How far colours are drawn towards each of the main colours.
struct Tint {
    using Strengths = std::array<uint8_t, YMainColors::kCount>;

    template <typename Colorize>
    void Apply(const Strengths& strengths, const YMainColors& colors, Colorize colorize) const {
        for (int role = 0; role < YMainColors::kCount; ++role) {
            if (strengths[role]) colorize(colors.InEffect(role).Faded(strengths[role]));
        }
    }
    void Apply(const Strengths& strengths, const YMainColors& colors, YColor& color) const {
        Apply(strengths, colors,
              [&](YColor main) { color = YColorize(color, main, with_saturation, with_brightness); });
    }

    Strengths fill{}, outline{};
    bool with_saturation = true, with_brightness = true;
};

// What is handed down from a set to its states and their images.
struct Inherited {
    void ReadImageSettings(const YXMLItem& xml);
    void ReadElementFields(const YXMLItem& xml, bool invert_colors);

    YImageLayout layout;
    Tint tint;
    YElement element;
    bool size_by_corners = false;
};

void Inherited::ReadImageSettings(const YXMLItem& xml) {
    Read(xml, "minw", layout.minimal_size.width);
    Read(xml, "minh", layout.minimal_size.height);
    Read(xml, "hcorner", layout.corner.width);
    Read(xml, "vcorner", layout.corner.height);
    ReadText(xml, "vfill", layout.left_right_fill, YParseBitmapFill);
    ReadText(xml, "hfill", layout.top_bottom_fill, YParseBitmapFill);
    ReadText(xml, "fill", layout.center_fill, YParseBitmapFill);
    for (int role = 0; role < YMainColors::kCount; ++role) {
        Read(xml, "changecolortomain" + YString::FromInt(role), tint.fill[role]);
        Read(xml, "changerectcolortomain" + YString::FromInt(role), tint.outline[role]);
    }
    Read(xml, "colorizewithsaturation", tint.with_saturation);
    Read(xml, "colorizewithbrightness", tint.with_brightness);
}

void Inherited::ReadElementFields(const YXMLItem& xml, bool invert_colors) {
    const auto parse_color = [=](const YString& text) {
        YColor color = YColor::FromText(text);
        if (invert_colors) color.InvertBrightness();
        return color;
    };
    Read(xml, "width", element.size.width);
    Read(xml, "height", element.size.height);
    Read(xml, "minimalsizebycorners", size_by_corners);
    Read(xml, "cornersize", element.corner_size);
    Read(xml, "linewidth", element.line_width);
    ReadText(xml, "op", element.op, YParseColorOp);
    Read(xml, "alpha", element.alpha);
    ReadText(xml, "color", element.color, parse_color);
    ReadText(xml, "rectanglecolor", element.rectangle_color, parse_color);
    Read(xml, "rectangleborderx", element.rectangle_border.width);
    Read(xml, "rectanglebordery", element.rectangle_border.height);
    Read(xml, "rectangleofsx", element.rectangle_offset.x);
    Read(xml, "rectangleofsy", element.rectangle_offset.y);
    Read(xml, "gradient", element.gradient);
    ReadName(xml, "gradienttype", element.gradient_type, kYGradientTypeNames);
    ReadName(xml, "cornertype", element.corner_type, kYCornerTypeNames);
    ReadName(xml, "inversion", element.inversion, kYInversionNames.Index());
}

float ReadFloat(const YXMLItem& xml, const YString& name, double fallback) {
    return static_cast<float>(std::clamp(YReadReal(xml, name, fallback), -1e6, 1e6));
}

void Retouch(YBitmap& bitmap, const YXMLItem& xml) {
    const float contrast = ReadFloat(xml, "changecontrast", 1), brightness = ReadFloat(xml, "changebrightness", 0);
    if (contrast != 1 || brightness != 0) {
        bitmap.ChangeContrastBrightness(static_cast<int>(contrast * 255), static_cast<int>(brightness * 255));
    }

    // Unlike the brightness, the added saturation counts in 255ths.
    const float added = ReadFloat(xml, "changesaturation", 0), factor = ReadFloat(xml, "multiplysaturation", 1);
    if (added != 0 || factor != 1) bitmap.AdjustSaturation(static_cast<int>(added), factor);
}

YBitmap LoadBitmap(const YSkinReader& reader, const YXMLItem& xml, const Tint& tint) {
    YBitmap bitmap = YLoadStyleBitmap(reader.package, xml.GetRequiredAttribute("id"));
    if (reader.main_colors.invert) bitmap.InvertBrightness();
    Retouch(bitmap, xml);
    tint.Apply(tint.fill, reader.main_colors,
               [&](YColor main) { bitmap.Colorize(main, tint.with_saturation, tint.with_brightness); });
    return bitmap;
}

YElementImage ReadImage(const YSkinReader& reader, const YXMLItem& xml, Inherited settings) {
    settings.ReadImageSettings(xml);
    YImageLayout layout = settings.layout;
    layout.minimal_size = layout.minimal_size.Max(layout.corner + layout.corner + YSize{1, 1});
    return {layout, [reader, &xml, tint = settings.tint] { return LoadBitmap(reader, xml, tint); }};
}

YElement LoadElement(const YSkinReader& reader, const YXMLItem& xml, Inherited settings) {
    settings.ReadElementFields(xml, reader.main_colors.invert);
    settings.ReadImageSettings(xml);
    YElement element = settings.element;
    settings.tint.Apply(settings.tint.fill, reader.main_colors, element.color);
    settings.tint.Apply(settings.tint.outline, reader.main_colors, element.rectangle_color);

    YSize by_corners;
    YXMLItemIterator images(xml, "image");
    while (const YXMLItem* image = images.Next()) {
        element.images.push_back(ReadImage(reader, *image, settings));
        by_corners = by_corners.Max(element.images.back().layout.minimal_size);
    }
    if (element.images.empty()) return element;
    element.images.front().Load();  // controls are measured by these two
    element.images.back().Load();
    element.size = settings.size_by_corners ? by_corners : element.size.Max(element.images.back().Bitmap().Size());
    return element;
}

}  // namespace

YElementSet YSkinReader::LoadElementSet(const YXMLItem& xml) const {
    Inherited defaults;
    defaults.ReadImageSettings(xml);
    defaults.ReadElementFields(xml, main_colors.invert);

    YElementSet set;
    for (int state = 0; state < YElementSet::kStateCount; ++state) {
        const auto& [child, alpha] = kStates[state];
        if (state == YElementSet::kNormal || xml.FindSubItem(child)) {
            set.elements[state] = LoadElement(*this, YChildOrEmpty(xml, child), defaults);
        }
        set.alphas[state] = YReadByte(xml, alpha, 255);
    }
    set.border = {YReadPixels(xml, "borderx"), YReadPixels(xml, "bordery")};
    set.content_offset = {YReadPixels(xml, "contentoffsetx"), YReadPixels(xml, "contentoffsety")};
    set.layout_border = {YReadPixels(xml, "deflayoutborderx"), YReadPixels(xml, "deflayoutbordery")};
    set.invert_clicked = YReadByte(xml, "invertclicked");
    return set;
}

std::optional<YElementSet> YSkinReader::LoadValueButton(const YXMLItem& section) const {
    if (!YReadByte(section, "enablevaluebutton")) return {};
    const auto widen = [&](int& width) { width = zoom.X(std::max(width, 60)); };
    YElementSet set = LoadChild(section, "valuebutton");
    YElement& normal = *set.elements[YElementSet::kNormal];
    if (!normal.images.empty()) widen(normal.images.front().layout.minimal_size.width);
    widen(normal.size.width);
    return set;
}
