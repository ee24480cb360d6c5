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

std::shared_ptr<const YAlphaMask> MakeMask(std::span<const std::string_view> rows) {
    auto mask = std::make_shared<YAlphaMask>(YSize{static_cast<int>(rows[0].size()), static_cast<int>(rows.size())});
    auto coverage = mask->EditCoverage().begin();
    for (const std::string_view row : rows) {
        for (const char pixel : row) *coverage++ = CoverageOf(pixel);
    }
    mask->BuildSpans();
    return mask;
}

}  // namespace

YContent YKeyImageContent(YKeyImage image, const YString& text) {
    const auto mask = MakeMask(kImages[static_cast<int>(image)]);
    YContent content = text.IsEmpty() ? YContent(mask.get()) : YContent(text, mask.get());
    content.Edit().attachment = mask;
    return content;
}
