// How YFont finds the fonts that are installed.

#include <span>

#include "base/core/boundary.h"
#include "base/core/exception.h"
#include "base/core/system_path.h"
#include "base/core/text/format.h"
#include "base/core/text/name_index.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/files/file_list.h"
#include "base/streams/files/file_system.h"
#include "base/streams/xml/xml_item.h"
#include "ui/graphics/text/font_face.h"

namespace {

// Families that skins ask for and Linux lacks, and what stands in for them, the closest first. After its own
// stand-ins, each has those of the first row.
struct StandIns {
    std::span<const YString> asked, offered;
};

// clang-format off
constexpr YString kSansAsked[]   = {"Arial", "Tahoma", "Geneva", "Lucinda Sans", "Lucinda Grande", "Lucinda Sans Unicode"};
constexpr YString kSans[]        = {"Liberation Sans", "Arimo", "Nimbus Sans", "Noto Sans", "DejaVu Sans"};
constexpr YString kNarrowAsked[] = {"Arial Narrow"};
constexpr YString kNarrow[]      = {"Liberation Sans Narrow", "Nimbus Sans Narrow", "DejaVu Sans Condensed"};
constexpr YString kSerifAsked[]  = {"MS Serif", "New York"};
constexpr YString kSerif[]       = {"Liberation Serif", "Tinos", "Nimbus Roman", "Noto Serif", "DejaVu Serif"};
constexpr YString kMonoAsked[]   = {"Courier", "Courier New"};
constexpr YString kMono[]        = {"Liberation Mono", "Cousine", "Nimbus Mono PS", "Noto Sans Mono", "DejaVu Sans Mono"};
// clang-format on
constexpr StandIns kStandIns[] = {
    {kSansAsked, kSans}, {kNarrowAsked, kNarrow}, {kSerifAsked, kSerif}, {kMonoAsked, kMono}};

constexpr YEnumNameIndex kExtensions("ttf", "otf", "ttc");

constinit std::optional<std::vector<YString>> chosen_folders;
constinit std::optional<std::vector<YFontDescriptor>> system_fonts;  // by family, plain faces first; none until scanned
constinit std::vector<const YFontDescriptor*> fonts_by_character;    // of those; empty until one is asked for

bool SortsBefore(const YString& left, const YString& right) { return YCompareNoCase(left, right) < 0; }

std::vector<YString> FontFolders() {
    if (chosen_folders) return *chosen_folders;
    std::vector<YString> folders;
    for (const std::string& folder : YFindFontFolders()) folders.push_back(YFromSystemPath(folder));
    folders.push_back(YFile::CombinePath(YGetCommonDataPath(), "Fonts"));
    return folders;
}

// What can't be read is passed over.
std::vector<YFontDescriptor> ScanSystemFonts() {
    YStringList paths;
    for (const YString& folder : FontFolders()) {
        YGuardBoundary([&] { YFile::GetFileList(paths, {}, folder, YFile::kFiles, true); });
    }

    std::vector<YFontDescriptor> fonts;
    std::unique_ptr<YFontFace> face;  // each stays until the next is open, so FreeType starts only once
    for (const YString& path : paths) {
        const YString extension = YFile::GetExtension(path);
        if (extension.IsEmpty() || kExtensions.Find(extension) < 0) continue;
        YGuardBoundary([&] {
            face = std::make_unique<YFontFace>(path);
            fonts.emplace_back(face->Describe()).path = path;
        });
    }
    std::ranges::stable_sort(fonts, [](const YFontDescriptor& left, const YFontDescriptor& right) {
        const int order = YCompareNoCase(left.family, right.family);
        return order != 0 ? order < 0 : left.bold + left.italic < right.bold + right.italic;
    });
    return fonts;
}

// Sans faces come first, since they suit the others' letters best.
std::vector<const YFontDescriptor*> MapCharacters(std::span<const YFontDescriptor> fonts) {
    std::vector<const YFontDescriptor*> map(0x10000);
    for (const bool sans : {true, false}) {
        for (const YFontDescriptor& font : fonts) {
            if (font.bold || font.italic || (font.family.Find("Sans") >= 0) != sans) continue;
            YGuardBoundary([&] {
                for (const char16_t code : YFontFace(font.path).Characters()) {
                    if (!map[code]) map[code] = &font;
                }
            });
        }
    }
    return map;
}

std::span<const YFontDescriptor> InstalledFaces(const YString& family) {
    const auto& fonts = YFont::SystemFonts();
    const auto first = std::ranges::lower_bound(fonts, family, SortsBefore, &YFontDescriptor::family);
    return {first, std::ranges::upper_bound(fonts, family, SortsBefore, &YFontDescriptor::family)};
}

std::span<const YFontDescriptor> FacesOrStandIns(const YString& family) {
    std::vector<YString> candidates{family};
    for (const StandIns& row : kStandIns) {
        if (std::ranges::none_of(row.asked, [&](const YString& name) { return YCompareNoCase(name, family) == 0; })) {
            continue;
        }
        candidates.insert(candidates.end(), row.offered.begin(), row.offered.end());
        candidates.insert(candidates.end(), std::begin(kSans), std::end(kSans));
    }
    for (const YString& candidate : candidates) {
        if (const auto faces = InstalledFaces(candidate); !faces.empty()) return faces;
    }
    return {};
}

YFontDescriptor FindInstalled(const YString& family, bool bold, bool italic, bool any_style) {
    const std::span<const YFontDescriptor> faces = FacesOrStandIns(family);
    if (faces.empty()) throw YException(YFormat(YTranslate("Font {0} was not found in the system."), family));
    for (const YFontDescriptor& face : faces) {
        if (face.bold == bold && face.italic == italic) return face;
    }
    if (any_style) return faces.front();
    throw YException(YFormat(YTranslate("Font {0} was not found in the system with correct styles."), family));
}

bool IsAsciiLetter(char16_t code) { return (code >= u'A' && code <= u'Z') || (code >= u'a' && code <= u'z'); }

// "TimesNewRomanB0". Empty for names in other scripts, which would all share one key.
YString CacheKey(const YString& family, bool bold, bool italic) {
    if (family.IsEmpty() || !IsAsciiLetter(family[0])) return {};
    std::u16string key = family.UTF16();
    std::erase_if(key, [](char16_t code) { return !IsAsciiLetter(code) && (code < u'0' || code > u'9'); });
    return YString(key + (bold ? u'B' : u'0') + (italic ? u'I' : u'0'));
}

}  // namespace

YFontDescriptor YFont::FindSystemFont(const YString& family_name, bool want_bold, bool want_italic, bool any_style) {
    const YString key = CacheKey(family_name, want_bold, want_italic);
    if (key.IsEmpty()) return FindInstalled(family_name, want_bold, want_italic, any_style);

    // Without its cache the search is only slower.
    const YString cache_path = YGetUserDataFile("SystemFonts.cache");
    YXMLItem cache("YSystemFontCache");
    YGuardBoundary([&] { cache.LoadFromFile(cache_path); });
    if (const YString known = cache.GetAttribute(key); !known.IsEmpty() && YFile::Exists(known)) {
        return {known, family_name, want_bold, want_italic};
    }

    const YFontDescriptor found = FindInstalled(family_name, want_bold, want_italic, any_style);
    cache.SetAttribute(key, found.path);
    YGuardBoundary([&] { cache.SaveToFile(cache_path, false); });
    return found;
}

const std::vector<YFontDescriptor>& YFont::SystemFonts() {
    if (!system_fonts) system_fonts = ScanSystemFonts();
    return *system_fonts;
}

const YFontDescriptor* YFont::FindSystemFontWith(char16_t code) {
    if (fonts_by_character.empty()) fonts_by_character = MapCharacters(SystemFonts());
    return fonts_by_character[code];
}

void YFont::ReleaseSystemFontList() {
    system_fonts.reset();
    fonts_by_character = {};
}

void YFont::SetSystemFontFolders(std::optional<std::vector<YString>> folders) {
    chosen_folders = std::move(folders);
    ReleaseSystemFontList();
}
