#pragma once

#include <cmath>
#include <fstream>

#include "base/streams/files/data_paths.h"
#include "base/streams/files/file_stream.h"
#include "support/screen/screen_test.h"
#include "ui/gui/style_settings.h"
#include "ui/styles/installed_styles.h"
#include "ui/styles/textured/textured_style.h"

inline constexpr int kSchemeCount = 8;

// How light a colour looks to the eye, from 0 to 1.
inline double Luminance(YColor color) {
    const auto linear = [](double level) {
        level /= 255;
        return level <= 0.03928 ? level / 12.92 : std::pow((level + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(color.r) + 0.7152 * linear(color.g) + 0.0722 * linear(color.b);
}

// How far two colours stand apart, from 1 to 21.
inline double Contrast(YColor a, YColor b) {
    const auto [dark, light] = std::minmax({Luminance(a), Luminance(b)});
    return (light + 0.05) / (dark + 0.05);
}

inline void Parse(YXMLItem& item, std::string_view xml) {
    YMemoryStream text(xml);
    item.LoadFromStream(text);
}

// A style for one test: the built-in one, with other sections and more images.
class TestSkin {
public:
    TestSkin() {
        YMemoryStream file;
        YOpenBuiltInStyle()->CopyTo(file);
        file.Seek(0);
        YResources package;
        package.Load(file);
        description.Assign(package.Index());
        uint32_t data_size;
        file.Seek(8);
        file.ReadRequired(&data_size, sizeof data_size);
        data_ = file.Bytes().substr(file.Bytes().size() - data_size);
    }

    // The element's attributes and sections take the place of those of the same names.
    TestSkin& With(std::string_view xml) {
        YXMLItem changes;
        Parse(changes, xml);
        for (const auto& section : changes.SubItems()) description.RemoveSubItems(section->GetName());
        description.MergeAttributes(changes);
        return *this;
    }

    TestSkin& WithFile(const YString& id, std::string_view bytes) {
        YXMLItem& entry = *description.FindSubItem("resources")->AddSubItem("resource");
        entry.SetAttribute("id", id);
        entry.SetAttributeUInt64("offset", data_.size());
        entry.SetAttributeUInt64("size", bytes.size());
        data_ += bytes;
        return *this;
    }

    TestSkin& WithImage(const YString& id, uint8_t width, const std::vector<YColor>& pixels) {
        std::string tga(18, 0);
        tga[2] = 2, tga[12] = char(width), tga[14] = char(pixels.size() / width), tga[16] = 32, tga[17] = 0x28;
        return WithFile(id, tga.append(reinterpret_cast<const char*>(pixels.data()), 4 * pixels.size()));
    }

    std::string Bytes() const {
        YXMLItem index;
        index.Assign(description);
        YMemoryStream file;
        YResources(index, YBuffer(data_)).Save(file);
        return std::string(file.Bytes());
    }

    YXMLItem description;

private:
    std::string data_;
};

// A screen with the real style.
class SkinTest : public ScreenTest {
public:
    SkinTest() : ScreenTest({.make_style = YCreateStyle}) {}

    static YTexturedStyle& Skin() { return dynamic_cast<YTexturedStyle&>(YWindows::Get().GetStyle()); }

    static void Configure(const std::string& attributes) {
        YXMLItem configuration;
        Parse(configuration, "<configuration " + attributes + "/>");
        YApplyStyleConfiguration(YWindows::Get(), configuration);
    }

    static void UseScheme(int scheme, bool inverted = false, double zoom = 1) {
        const std::string factor = "=\"" + YString::FromDouble(zoom, 2).UTF8() + "\"";
        Configure("Style=\"Minimalistic\" SetDefaultColors=\"1\" ColorScheme=\"" + std::to_string(scheme) +
                  "\" ResizeX" + factor + " ResizeY" + factor);
        if (!inverted) return;
        Skin().SetMainColors({Skin().Tables().main_colors.colors, true});
        Skin().Initialize(&YWindows::Get());
    }

    static void Install(const std::string& file, std::string_view bytes) {
        std::ofstream(YGetUserDataPath("YTexturedStyles").UTF8() + "/" + file, std::ios::binary) << bytes;
    }

    static void Use(const TestSkin& skin, const std::string& attributes = {}) {
        Install("Test.ystyle", skin.Bytes());
        Configure("Style=\"Test\" " + attributes);
    }

    // What the control shows at a point of its own.
    YColor Seen(const YControl& control, YPoint point) {
        return Picture(control).Pixel(control.GetWindowOrigin() + point).WithAlpha(255);
    }
};

// Blending loses a level or two.
inline testing::AssertionResult LooksLike(YColor seen, uint32_t rgb, int tolerance = 4) {
    const YColor wanted = YColor::FromARGB(rgb);
    if (std::max({std::abs(seen.r - wanted.r), std::abs(seen.g - wanted.g), std::abs(seen.b - wanted.b)}) <=
        tolerance) {
        return testing::AssertionSuccess();
    }
    return testing::AssertionFailure() << seen.ToText().UTF8() << " is not " << wanted.ToText().UTF8();
}
