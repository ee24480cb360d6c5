/*
 * Makes X cursors from images and keeps them by image id. Get looks there first and otherwise has
 * Make choose between a transparent pixel, a glyph of the server's font and an upload through the
 * RENDER extension. When the store is full it is emptied as a whole. Hiding the pointer is
 * separate: it goes through XFixes and sends a request only when the state changes.
 */
#include "base/platform/linux/x11/cursors.h"

#include <xcb/render.h>
#include <xcb/xfixes.h>

#include <algorithm>
#include <utility>

namespace X11 {

namespace {

// The glyphs of the server's cursor font for the standard kinds. The kind after the last is the blank one.
constexpr uint16_t kStandardGlyphs[] = {
    68,   // arrow
    150,  // wait
    34,   // cross
    152,  // text
    60,   // link
    0,    // no
    86,   // pen
    40,   // eraser
    130,  // selection
    52,   // move
    14,   // size
    116,  // up and down
    108,  // left and right
};
constexpr size_t kMaxKept = 64;  // styles that are loaded anew bring new ones

// Leaves no partial alpha: with a threshold of 128, an alpha of 127 gives 0 and one of 128 becomes
// 255. RENDER expects colours multiplied by alpha, and with these two values that changes nothing.
// The result is packed, without the gaps that a stride wider than the picture leaves.
std::vector<uint32_t> OpaqueOrGone(const YCursorImage& image) {
    std::vector<uint32_t> pixels;
    for (ptrdiff_t y = 0; y < image.picture.height; ++y) {
        for (ptrdiff_t x = 0; x < image.picture.width; ++x) {
            const uint32_t pixel = image.picture.pixels[y * image.picture.stride + x];
            pixels.push_back(pixel >> 24 < image.threshold ? 0 : pixel | 0xFF000000);
        }
    }
    return pixels;
}

xcb_render_pictformat_t FindARGB(const Connection& x) {
    if (!x.Has(xcb_render_id)) return XCB_NONE;
    const auto reply = Await(x, xcb_render_query_pict_formats_reply, xcb_render_query_pict_formats(x));
    if (!reply) return XCB_NONE;
    for (auto formats = xcb_render_query_pict_formats_formats_iterator(reply.get()); formats.rem > 0;
         xcb_render_pictforminfo_next(&formats)) {
        const xcb_render_directformat_t& bits = formats.data->direct;
        // This is the layout that OpaqueOrGone writes: alpha in the top byte, red below it.
        if (formats.data->depth == 32 && bits.alpha_mask == 0xFF && bits.alpha_shift == 24 && bits.red_shift == 16) {
            return formats.data->id;
        }
    }
    return XCB_NONE;
}

}  // namespace

bool Cursors::IsBlank(const YCursorImage& image) {
    // A width below 1 means a standard kind. The table has 13 glyphs, so kinds 0 to 12 are drawn
    // and 13 or more is blank; a negative one turns into a huge size_t and is blank too.
    if (image.picture.width < 1) return static_cast<size_t>(image.standard) >= std::size(kStandardGlyphs);
    return std::ranges::all_of(OpaqueOrGone(image), [](uint32_t pixel) { return pixel == 0; });
}

xcb_cursor_t Cursors::Get(const YCursorImage& image) {
    if (const auto known = made_.find(image.id); known != made_.end()) return known->second;
    if (made_.size() == kMaxKept) {
        for (const auto& [id, cursor] : std::exchange(made_, {})) xcb_free_cursor(x_, cursor);  // windows keep theirs
    }
    const xcb_cursor_t cursor = Make(image);
    // A failure is kept as well, as XCB_NONE, so the same image isn't tried again on every call.
    made_.emplace(image.id, cursor);
    return cursor;
}

xcb_cursor_t Cursors::Make(const YCursorImage& image) {
    const YPixelView& picture = image.picture;
    // This test must come first: it catches the kinds beyond the table, which keeps the index in
    // the next line within it.
    if (IsBlank(image)) return FromPixels({0}, 1, 1, {});
    if (picture.width < 1) return FromFont(kStandardGlyphs[image.standard]);
    return FromPixels(OpaqueOrGone(image), picture.width, picture.height, image.hot_spot);
}

xcb_cursor_t Cursors::FromPixels(std::vector<uint32_t> pixels, int32_t width, int32_t height, YPixelPoint hot_spot) {
    // 57600 pixels take 230400 bytes. A plain request can't be longer than 65535 units of 4 bytes,
    // and its header must fit as well.
    constexpr size_t kMaxPixels = 240 * 240;  // of one request
    const xcb_render_pictformat_t format = FindARGB(x_);
    if (format == XCB_NONE || pixels.size() > kMaxPixels) return XCB_NONE;
    const uint32_t pixmap = xcb_generate_id(x_), context = xcb_generate_id(x_), picture = xcb_generate_id(x_);
    const xcb_cursor_t cursor = xcb_generate_id(x_);
    const auto w = static_cast<uint16_t>(width), h = static_cast<uint16_t>(height);
    xcb_create_pixmap(x_, 32, pixmap, x_.root, w, h);
    xcb_create_gc(x_, context, pixmap, 0, nullptr);
    xcb_put_image(x_, XCB_IMAGE_FORMAT_Z_PIXMAP, pixmap, context, w, h, 0, 0, 0, 32,
                  static_cast<uint32_t>(pixels.size() * sizeof(uint32_t)),
                  reinterpret_cast<const uint8_t*>(pixels.data()));
    xcb_render_create_picture(x_, picture, pixmap, format, 0, nullptr);
    // The server refuses a hot spot outside the picture, so with a width of 32 an x of 40 becomes
    // 31.
    xcb_render_create_cursor(x_, cursor, picture, static_cast<uint16_t>(std::clamp(hot_spot.x, 0, width - 1)),
                             static_cast<uint16_t>(std::clamp(hot_spot.y, 0, height - 1)));
    xcb_render_free_picture(x_, picture);
    xcb_free_gc(x_, context);
    xcb_free_pixmap(x_, pixmap);
    return cursor;
}

xcb_cursor_t Cursors::FromFont(uint16_t glyph) {
    constexpr std::string_view kFont = "cursor";
    constexpr uint16_t kFull = 0xFFFF;
    const uint32_t font = xcb_generate_id(x_), cursor = xcb_generate_id(x_);
    xcb_open_font(x_, font, kFont.size(), kFont.data());
    // In this font each shape is followed by its mask: the arrow is 68 and its mask 69. The
    // colours are black on white.
    xcb_create_glyph_cursor(x_, cursor, font, font, glyph, static_cast<uint16_t>(glyph + 1), 0, 0, 0, kFull, kFull,
                            kFull);
    xcb_close_font(x_, font);
    return cursor;
}

void Cursors::HidePointer(bool hidden) {
    // XFixes counts the hides of a client, so each must be matched by one show. Repeated calls
    // therefore stop here.
    if (std::exchange(hidden_, hidden) == hidden) return;
    if (!can_hide_) {
        // XFixes wants its version negotiated before other requests, and hiding came with version
        // 4. The answer is kept, so this happens once.
        can_hide_ =
            x_.Has(xcb_xfixes_id) && Await(x_, xcb_xfixes_query_version_reply, xcb_xfixes_query_version(x_, 4, 0));
    }
    if (!*can_hide_) return;
    if (hidden) {
        xcb_xfixes_hide_cursor(x_, x_.root);
    } else {
        xcb_xfixes_show_cursor(x_, x_.root);
    }
}

}  // namespace X11
