/*
 * Loads and saves YBitmap as PNG through libpng. A Session owns libpng's structures, and its Run
 * turns libpng's long jumps into exceptions; a failure of the stream waits in the YLibraryStream
 * until then. Loading reads the header, sizes the bitmap and decodes the rows straight into it; a
 * palette picture is widened from indices to pixels in a last step. Saving is one Run that writes
 * eight bits a channel with alpha.
 */
#include <png.h>

#include <array>

#include "base/streams/files/file_stream.h"
#include "base/streams/files/file_system.h"
#include "base/streams/files/safe_file.h"
#include "ui/graphics/bitmap.h"
#include "ui/graphics/files/library_stream.h"

namespace {

[[noreturn]] void ThrowBroken() { throw YException(YTranslate("Error loading a PNG file.")); }

// libpng's two structures for one file, bound to a stream and silent.
class Session {
public:
    enum Direction { kReading, kWriting };

    Session(YStream& stream, Direction direction) : stream_(stream), direction_(direction) {
        const auto create = direction == kReading ? png_create_read_struct : png_create_write_struct;
        png = create(PNG_LIBPNG_VER_STRING, nullptr, OnError, [](png_structp, png_const_charp) {});
        if (!png) throw YException("Could not initialize libpng.");
        info = png_create_info_struct(png);
        if (!info) {
            // The destructor doesn't run when a constructor throws, so the first structure is
            // released here.
            Destroy();
            throw YException("Could not initialize libpng info structure.");
        }
        if (direction == kReading) {
            png_set_read_fn(png, &stream_, OnRead);
        } else {
            png_set_write_fn(png, &stream_, OnWrite, OnFlush);
        }
    }
    // libpng keeps the address of stream_, and the destructor frees both structures, so a Session
    // must be neither copied nor moved.
    Session(const Session&) = delete;
    ~Session() { Destroy(); }

    // libpng reports errors by a long jump, so the work must hold nothing that has a destructor.
    template <typename Work>
    void Run(Work work) {
        // setjmp first returns 0, which starts the work; an error comes back here with 1. Each Run
        // sets the target anew, since the stack frame of the former one is gone. The stream's own
        // failure goes first, as it tells more than the general message.
        if (setjmp(png_jmpbuf(png)) == 0) return work();
        stream_.RethrowFailure();
        ThrowBroken();
    }

    png_structp png = nullptr;
    png_infop info = nullptr;

private:
    void Destroy() {
        if (direction_ == kReading) {
            png_destroy_read_struct(&png, &info, nullptr);
        } else {
            png_destroy_write_struct(&png, &info);
        }
    }

    static YLibraryStream& StreamOf(png_structp png) { return *static_cast<YLibraryStream*>(png_get_io_ptr(png)); }
    static void OnError(png_structp png, png_const_charp) { png_longjmp(png, 1); }

    static void OnRead(png_structp png, png_bytep bytes, size_t count) {
        size_t read = 0;
        StreamOf(png).Try([&](YStream& stream) { read = stream.Read(bytes, static_cast<int32_t>(count)); });
        // A short read counts as an error too. After an exception `read` is still 0, and the jump
        // starts only here, when Try has left its handler.
        if (read != count) png_error(png, "read error");
    }
    static void OnWrite(png_structp png, png_bytep bytes, size_t count) {
        const auto write = [&](YStream& stream) { stream.Write(bytes, static_cast<int32_t>(count)); };
        if (!StreamOf(png).Try(write)) png_longjmp(png, 1);
    }
    static void OnFlush(png_structp png) {
        if (!StreamOf(png).Try([](YStream& stream) { stream.Flush(); })) png_longjmp(png, 1);
    }

    YLibraryStream stream_;
    Direction direction_;
};

// Entries that the file leaves out are white.
std::array<YColor, 256> GetPalette(const Session& session) {
    png_colorp entries = nullptr;
    png_bytep alphas = nullptr;
    int entry_count = 0, alpha_count = 0;
    png_get_PLTE(session.png, session.info, &entries, &entry_count);
    png_get_tRNS(session.png, session.info, &alphas, &alpha_count, nullptr);
    if (entry_count > 256 || alpha_count > 256) throw YException(YTranslate("Error loading PNG palette."));

    std::array<YColor, 256> palette;
    palette.fill(kYWhite);
    for (int i = 0; i < entry_count; ++i) {
        palette[i] = YColor::FromRGB(entries[i].red, entries[i].green, entries[i].blue);
    }
    for (int i = 0; i < alpha_count; ++i) palette[i].a = alphas[i];
    return palette;
}

// Asks for rows of our own pixels, or of one byte an index.
void SetConversions(png_structp png, int color_type) {
    // Indices of 1, 2 or 4 bits get a byte each and nothing else is converted, as ExpandIndices
    // needs them bare.
    if (color_type == PNG_COLOR_TYPE_PALETTE) return png_set_packing(png);
    if (color_type == PNG_COLOR_TYPE_GRAY) png_set_expand_gray_1_2_4_to_8(png);
    if (!(color_type & PNG_COLOR_MASK_COLOR)) png_set_gray_to_rgb(png);
    png_set_strip_16(png);
    png_set_bgr(png);
    png_set_filler(png, 255, PNG_FILLER_AFTER);
}

// Each row begins with its indices; from the right, no pixel overwrites one that is still needed.
void ExpandIndices(YBitmap& bitmap, const std::array<YColor, 256>& palette) {
    for (int y = 0; y < bitmap.Height(); ++y) {
        YColor* row = bitmap.EditRow(y);
        // A row of three has its indices in bytes 0 to 2, while pixel x takes bytes 4x to 4x + 3.
        // Pixel 2 goes to bytes 8 to 11 and pixel 1 to 4 to 7; pixel 0, written last, covers the
        // indices, which are used up by then.
        for (int x = bitmap.Width() - 1; x >= 0; --x) row[x] = palette[reinterpret_cast<png_bytep>(row)[x]];
    }
}

}  // namespace

void YBitmap::LoadPNG(YStream& stream) {
    Free();
    Session session(stream, Session::kReading);
    const png_structp png = session.png;
    session.Run([&] {
        png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);  // texts and profiles unpack to any size
        png_read_info(png, session.info);
    });
    const png_uint_32 width = png_get_image_width(png, session.info), height = png_get_image_height(png, session.info);
    const int color_type = png_get_color_type(png, session.info);
    // Tested while still unsigned, before the casts to int and before memory is taken for the
    // pixels.
    if (!IsAcceptableSize(width, height)) ThrowBroken();

    SetSize({static_cast<int>(width), static_cast<int>(height)});
    session.Run([&] {
        SetConversions(png, color_type);
        const int passes = png_set_interlace_handling(png);
        png_read_update_info(png, session.info);
        // An interlaced file has seven passes, and each adds pixels to the rows left by those
        // before. The indices can thus be expanded only after the last pass.
        for (int pass = 0; pass < passes; ++pass) {
            for (int y = 0; y < Height(); ++y) png_read_row(png, reinterpret_cast<png_bytep>(EditRow(y)), nullptr);
        }
    });
    if (color_type == PNG_COLOR_TYPE_PALETTE) ExpandIndices(*this, GetPalette(session));
}

void YBitmap::LoadPNGFile(const YString& path) {
    // Keeps folders, pipes and devices from being opened; where nothing exists, YStdFileStream is
    // left to deal with it.
    if (YFile::Exists(path) && !YFile::IsRegularFile(path)) ThrowBroken();
    YStdFileStream file(path);
    LoadPNG(file);
}

void YBitmap::SavePNG(YStream& stream) const {
    if (IsEmpty()) throw YException("Empty image cannot be saved to PNG.");
    Session session(stream, Session::kWriting);
    const png_structp png = session.png;
    session.Run([&] {
        png_set_compression_level(png, 9);
        png_set_IHDR(png, session.info, Width(), Height(), 8, PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE,
                     PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        png_write_info(png, session.info);
        // Our pixels have blue first, the file red. This swaps them in each row written, so it
        // must precede the first.
        png_set_bgr(png);
        for (int y = 0; y < Height(); ++y) png_write_row(png, reinterpret_cast<png_const_bytep>(Row(y)));
        png_write_end(png, nullptr);
    });
}

void YBitmap::SavePNGFile(const YString& path) const {
    YSaveFile(path, [this](YStream& file) { SavePNG(file); });
}
