#include "ui/styles/style_fonts.h"

#include <map>

#include "ui/styles/description.h"

namespace {

// clang-format off
constexpr struct {
    YString missing, substitute;
    bool by_beginning;  // the shorter of the two names decides how much is compared
} kSubstitutes[] = {
    {"Tahoma",         "Geneva",               false},
    {"Geneva",         "Tahoma",               false},
    {"MS Serif",       "New York",             false},
    {"New York",       "MS Serif",             false},
    {"Lucinda Sans",   "Lucinda Grande",       true},
    {"Lucinda Grande", "Lucinda Sans Unicode", true},
};
constexpr YString kCommonFamilies[] = {
    "Arial", "Tahoma", "Geneva", "MS Serif", "New York", "Lucinda Sans", "Lucinda Grande", "Arial Narrow", "Courier",
    "Courier New",
};
// clang-format on

YString FindSubstitute(const YString& family) {
    for (const auto& row : kSubstitutes) {
        // INT32_MAX has the whole names compared. By beginning, "Lucinda Sans Unicode" with 20
        // characters meets "Lucinda Sans" with 12, so 12 are compared and the row matches.
        const int32_t count = row.by_beginning ? std::min(family.Length(), row.missing.Length()) : INT32_MAX;
        if (YCompareNoCase(family, row.missing, count) == 0) return row.substitute;
    }
    return "Arial";
}

bool IsBold(const YXMLItem& face) { return YReadByte(face, "bold"); }
bool IsItalic(const YXMLItem& face) { return YReadByte(face, "italic"); }

bool SelectFamily(YFont& font, const YString& family, const YXMLItem& face) {
    return YSucceeds([&] { font.SelectSystemFont(family, IsBold(face), IsItalic(face), true); });
}

void SelectStandIn(YFont& font, const YString& missing_family, const YXMLItem& face) {
    if (SelectFamily(font, FindSubstitute(missing_family), face)) return;
    for (const YString& family : kCommonFamilies) {
        if (SelectFamily(font, family, face)) return;
    }
    const auto& installed = YFont::SystemFonts();
    if (installed.empty()) throw YException(YTranslate("No fonts are available on the system."));
    font.LoadFromFile(installed.front());
    // The file was taken whatever its weight and slant, so both are set here; the attempts above
    // pass them along with the family.
    font.SetSyntheticStyle(IsBold(face), IsItalic(face));
}

class FontLoader {
public:
    FontLoader(const YResources& package, YZoom zoom) : package_(package), zoom_(zoom) {}

    void Load(YFont& font, const YXMLItem& element, double magnification) {
        // The face has to come first, because SetSize tries heights on the face that the font
        // holds by then.
        const YXMLItem& face = ChooseFace(font, element);
        const YXMLItem& sized = YHasAttribute(face, "height") ? face : element;
        // Without a height in either element the font gets 12, to which neither the magnification
        // nor the zoom is applied.
        SetSize(font, YHasAttribute(sized, "height") ? ReadSize(sized, magnification) : YSize{0, 12});
        font.space_between_chars = static_cast<float>(std::clamp(YReadReal(element, "spacebetweenchars"), -1e3, 1e3));
        font.vertical_shift = YReadPixels(element, "verticalshift");
        font.vertical_space = YReadPixels(element, "verticalspace");
    }

private:
    // Answers the element that has the last word on the size.
    const YXMLItem& ChooseFace(YFont& font, const YXMLItem& element) {
        const YXMLItem* first_face = nullptr;
        YString family;
        YXMLItemIterator faces(element, "face");
        while (const YXMLItem* face = faces.Next()) {
            family = face->GetAttribute("name");
            if (family.IsEmpty()) continue;
            if (!first_face) first_face = face;
            if (SelectFamily(font, family, *face)) return *face;
        }
        if (YHasAttribute(element, "id") && YSucceeds([&] { LoadFromPackage(font, element); })) return element;
        const YXMLItem plain;
        SelectStandIn(font, family, first_face ? *first_face : plain);
        return first_face ? *first_face : element;
    }

    void LoadFromPackage(YFont& font, const YXMLItem& element) {
        const YResources::Entry& entry = package_.GetResource(element.GetAttribute("id"));
        // Keyed by the entry, so a second font with the same id reuses the bytes. If reading
        // throws, the slot stays null and the next font tries again.
        auto& file = files_[&entry];
        if (!file) {
            const YMemoryStream stream = entry.OpenMemoryStream();
            file = std::make_shared<std::vector<uint8_t>>(stream.Bytes().begin(), stream.Bytes().end());
        }
        font.LoadFromMemory(file);
        font.SetSyntheticStyle(IsBold(element), IsItalic(element));
    }

    YSize ReadSize(const YXMLItem& element, double magnification) const {
        const int height = YPointF::Truncate(YReadReal(element, "height") * magnification);
        const int width = YPointF::Truncate(YReadReal(element, "width") * magnification);
        // A width below 1 takes the height: 10 high and 0 wide with a magnification of 3 gives 30
        // by 30, which is then zoomed.
        return zoom_.Of({width < 1 ? height : width, height});
    }

    // A height that the face refuses is lowered until it takes one.
    static void SetSize(YFont& font, YSize size) {
        if (size.height < 1 && size.width < 1) return;
        constexpr double kStep = 0.9;
        // A height of 12 is followed by 10.8, 9.72 and so on, with the width unchanged. The last
        // try, made when another step would fall below 1, stands outside YSucceeds, so its failure
        // reaches the caller.
        double height = size.height;
        for (; height * kStep >= 1; height *= kStep) {
            if (YSucceeds([&] { font.SetSize(height, size.width); })) return;
        }
        font.SetSize(height, size.width);
    }

    const YResources& package_;
    YZoom zoom_;
    // Copies, which the fonts keep: they outlive a package that is replaced.
    std::map<const YResources::Entry*, std::shared_ptr<const std::vector<uint8_t>>> files_;
};

}  // namespace

void YLoadStyleFonts(YStyleFonts& fonts, const YXMLItem& element, const YResources& package, YZoom zoom) {
    FontLoader loader(package, zoom);
    for (size_t index = 0; index < fonts.size(); ++index) {
        const auto id = static_cast<YStdFont>(index);
        const YString& name = kYStdFontNames.ToIdentifier(id);
        // A missing Large4 is made from "large3" at three times its size: a height of 20 becomes
        // 60 before the zoom.
        if (id == YStdFont::Large4 && !element.FindSubItem(name)) {
            loader.Load(fonts[index], *element.GetRequiredSubItem("large3"), 3);
        } else {
            loader.Load(fonts[index], *element.GetRequiredSubItem(name), 1);
        }
    }
}
