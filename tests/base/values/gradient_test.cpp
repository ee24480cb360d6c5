/*
 * Checks a gradient of five colours: blending by position, and storing each colour as an attribute
 * of its own.
 */
#include "base/values/gradient.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

const YValueToColor kGradient = {{YColor::FromRGB(255, 0, 0), YColor::FromRGB(0, 255, 0), YColor::FromRGB(0, 0, 255),
                                  YColor::FromRGB(255, 255, 255), YColor::FromRGB(0, 0, 0)}};

TEST(Gradient, BlendsNeighbouringColours) {
    // The position is multiplied by the five colours: 0.5 gives 2.5, halfway from blue to white.
    // From 0.8 on the last colour stands alone. Blending yields 254 for a full channel.
    const std::pair<double, YColor> colours[] = {
        {-1, YColor::FromRGB(254, 0, 0, 254)},  {0, YColor::FromRGB(254, 0, 0, 254)},
        {NAN, YColor::FromRGB(254, 0, 0, 254)}, {0.5, YColor::FromRGB(126, 126, 254, 254)},
        {0.9, YColor::FromRGB(0, 0, 0, 254)},   {1, YColor::FromRGB(0, 0, 0, 254)},
    };
    for (const auto& [position, colour] : colours) {
        EXPECT_EQ(kGradient.GetColor(position).ToText(), colour.ToText()) << position;
    }
}

TEST(Gradient, IsStoredColourByColour) {
    YValueToColor gradient = kGradient;
    YXMLItem item;
    // The flag chooses the direction: true writes the attributes, false reads them.
    gradient.StoreSettings({true, &item});
    EXPECT_EQ(item.GetAttribute("Color3").UTF8(), "FFFFFFFF");
    item.SetAttribute("Color1", "102030");
    // A missing attribute leaves its colour unchanged.
    item.RemoveAttribute("Color2");
    gradient.StoreSettings({false, &item});
    EXPECT_EQ(gradient.colors[1], YColor::FromRGB(0x10, 0x20, 0x30));
    EXPECT_EQ(gradient.colors[2], kGradient.colors[2]);
}

}  // namespace
