#include "ui/controls/text/key_images.h"

#include "ui/graphics/alpha_mask.h"

namespace {

// '#' is covered, '+' half so.
// clang-format off
constexpr std::string_view kKeyboard[] = {
    "+#################+",
    "#                 #",
    "# ## ## ## ## ### #",
    "# ## ## ## ## ### #",
    "#                 #",
    "# ### ## ## ## ## #",
    "# ### ## ## ## ## #",
    "#                 #",
    "#   ###########   #",
    "#                 #",
    "+#################+",
};
constexpr std::string_view kEnter[] = {
    "                      ##",
    "                      ##",
    "                      ##",
    "                      ##",
    "     +#               ##",
    "   +###               ##",
    " +#####              +##",
    "########################",
    "#######################+",
    " +#####                 ",
    "   +###                 ",
    "     +#                 ",
};
constexpr std::string_view kBackspace[] = {
    "    +#              ",
    "  +###              ",
    "####################",
    "  +###              ",
    "    +#              ",
};
// clang-format on
constexpr std::span<const std::string_view> kImages[] = {kKeyboard, kEnter, kBackspace};

uint8_t CoverageOf(char pixel) {
    if (pixel == '#') return 255;
    return pixel == '+' ? 128 : 0;
}

// Each pixel of the mask has the mean of what lies under it, so that a zoom by whole numbers stays sharp.
YAlphaMask MakeMask(std::span<const std::string_view> rows, YSize size) {
    constexpr int kSide = 4;  // samples along each side of a pixel
    const int width = static_cast<int>(rows[0].size()), height = static_cast<int>(rows.size());
    YAlphaMask mask(size);
    for (int y = 0; y < size.height; ++y) {
        uint8_t* pixels = mask.EditRow(y);
        for (int x = 0; x < size.width; ++x) {
            int sum = 0;
            for (int i = 0; i < kSide * kSide; ++i) {
                const int row = (kSide * y + i / kSide) * height / (kSide * size.height);
                const int column = (kSide * x + i % kSide) * width / (kSide * size.width);
                sum += CoverageOf(rows[row][column]);
            }
            pixels[x] = static_cast<uint8_t>(sum / (kSide * kSide));
        }
    }
    return mask;
}

}  // namespace

YContent YKeyImageContent(YKeyImage image, const YString& text) {
    const std::span<const std::string_view> rows = kImages[static_cast<int>(image)];
    const YSize size{static_cast<int>(rows[0].size()), static_cast<int>(rows.size())};
    YContent content;
    if (!text.IsEmpty()) content.SetText(text);
    content.SetImage([=, mask = YAlphaMask()](const YContent& shown, YDrawer& drawer) mutable {
        const YSize zoomed{drawer.ScaleX(size.width), drawer.ScaleY(size.height)};
        if (mask.Size() != zoomed) mask = MakeMask(rows, zoomed);
        // The content adds the colour's opacity itself.
        return &mask.GetColoredBitmap(drawer.GetColor(shown.Data().image_color).WithAlpha(255));
    });
    return content;
}
