/*
 * Decodes TGA pictures into a YBitmap: mapped, true-colour or grey, plain or run-length encoded.
 * LoadTGA checks the header, steps over the identification, builds a table of 256 colours and then
 * fills the pixels packet by packet. Two shortcuts keep this to one path: a plain file is treated
 * as raw packets of 128 pixels, and grey levels are looked up in a table like mapped colours.
 */
#include <array>

#include "base/streams/stream.h"
#include "ui/graphics/bitmap.h"

namespace {

// Read straight from the file as 18 bytes. Without the packing, map_origin would move from offset
// 3 to 4. The numbers are little-endian, as the machine's must be.
struct [[gnu::packed]] Header {
    uint8_t identification_length, has_map, type;
    int16_t map_origin, map_length;
    uint8_t map_depth;
    int16_t x_origin, y_origin, width, height;
    uint8_t depth, descriptor;
};

enum ImageKind { kMapped = 1, kTrueColor = 2, kGrey = 3 };
constexpr uint8_t kRunLengthEncoded = 8;  // in the type
constexpr uint8_t kTopRowFirst = 32;      // in the descriptor
constexpr size_t kMaxPacket = 128;        // pixels

using Palette = std::array<YColor, 256>;

[[noreturn]] void ThrowInvalid(const YString& reason) {
    throw YException(YTranslate("Invalid file contents. ") + YTranslate(reason), YErrorCategory::StreamData);
}

// Strict, since the format has no signature: skins try it first, and JPEG when it fails.
bool IsValid(const Header& header) {
    // Type 10 is kind 2 with the encoding bit 8. Other high bits push the kind above 3 and so are
    // refused.
    const int kind = header.type & ~kRunLengthEncoded;
    if (kind < kMapped || kind > kGrey) return false;
    if (header.has_map && (header.map_length < 0 || header.map_length > 256)) return false;
    // A map never has one-byte entries, so ReadPixels doesn't look colours up in the very palette
    // it is filling.
    if (header.has_map && header.map_depth != 24 && header.map_depth != 32) return false;
    if (header.width < 1 || header.height < 1) return true;
    if (!YBitmap::IsAcceptableSize(header.width, header.height)) return false;
    return kind == kMapped ? header.has_map && header.depth == 8
                           : header.depth >= 8 && header.depth <= 32 && header.depth % 8 == 0;
}

// Up to 256 of them. Those of one byte are looked up in the palette.
void ReadPixels(YStream& stream, int depth, const Palette& palette, std::span<YColor> pixels) {
    const int size = depth / 8;
    uint8_t buffer[256 * 4];
    stream.ReadRequired(buffer, static_cast<int32_t>(pixels.size()) * size);
    const uint8_t* bytes = buffer;
    for (YColor& pixel : pixels) {
        if (size == 1) {
            pixel = palette[bytes[0]];
        } else if (size == 2) {
            // Five bits a channel, blue lowest. 0x7C00 gives red 31 << 3 = 248; the cast cuts off
            // the bits of higher channels.
            const int word = bytes[0] | bytes[1] << 8;
            const auto channel = [&](int shift) { return static_cast<uint8_t>((word >> shift) << 3); };
            pixel = {channel(0), channel(5), channel(10), static_cast<uint8_t>(bytes[1] & 0x80)};
        } else {
            pixel = {bytes[0], bytes[1], bytes[2], size == 4 ? bytes[3] : uint8_t{255}};
        }
        bytes += size;
    }
}

Palette ReadPalette(YStream& stream, const Header& header) {
    Palette palette;
    palette.fill(kYWhite);
    // Read even for a true-colour file, which has no use for it, because the pixels come after it
    // in the stream.
    if (header.has_map) ReadPixels(stream, header.map_depth, palette, std::span(palette).first(header.map_length));
    if ((header.type & ~kRunLengthEncoded) != kMapped) {
        for (size_t level = 0; level < palette.size(); ++level) {
            palette[level] = YColor::Grey(static_cast<uint8_t>(level));
        }
    }
    return palette;
}

}  // namespace

void YBitmap::LoadTGA(YStream& stream) {
    Free();
    Header header;
    if (stream.Read(&header, sizeof header) != sizeof header) ThrowInvalid("No TGA header present.");
    if (!IsValid(header)) ThrowInvalid("Invalid TGA header.");
    if (header.width < 1 || header.height < 1) return;
    char identification[255];
    stream.ReadRequired(identification, header.identification_length);
    const Palette palette = ReadPalette(stream, header);

    SetSize({header.width, header.height});
    for (std::span<YColor> rest = EditPixels(); !rest.empty();) {
        uint8_t packet = kMaxPacket - 1;  // its pixels less one; with the top bit they are all the same
        if (header.type & kRunLengthEncoded) stream.ReadRequired(&packet, 1);
        // Byte 131 is a run of 131 % 128 + 1 = 4 pixels, byte 3 stands for four raw ones. A packet
        // that claims more than is left is cut short.
        const std::span<YColor> pixels = rest.first(std::min(packet % kMaxPacket + 1, rest.size()));
        const bool is_run = packet >= kMaxPacket;
        ReadPixels(stream, header.depth, palette, is_run ? pixels.first(1) : pixels);
        if (is_run) std::ranges::fill(pixels, YColor(pixels[0]));
        rest = rest.subspan(pixels.size());
    }
    if (!(header.descriptor & kTopRowFirst)) FlipVertical();
}
