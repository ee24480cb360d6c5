#include <csetjmp>
#include <cstdio>  // libjpeg's headers need it first
// clang-format off
#include <jpeglib.h>
#include <jerror.h>
// clang-format on

#include "base/core/text/format.h"
#include "ui/graphics/bitmap.h"
#include "ui/graphics/files/library_stream.h"

namespace {

constexpr int kMaxScans = 100;  // real files have ten; each costs a pass over the whole image and only a few bytes
constexpr int64_t kQuickPixels = 1 << 22;  // so many are decoded in a fraction of a second, whatever the file

// libjpeg's decompressor, bound to a stream and silent.
class Decoder {
public:
    explicit Decoder(YStream& stream) : stream_(stream) {
        jpeg_.err = jpeg_std_error(&errors_);
        jpeg_.client_data = this;
        errors_.error_exit = [](j_common_ptr jpeg) { std::longjmp(Of(jpeg).recovery_, 1); };
        errors_.emit_message = [](j_common_ptr jpeg, int) {
            if (jpeg->err->msg_code == JWRN_HIT_MARKER && Of(jpeg).ClaimsTooMuch()) jpeg->err->error_exit(jpeg);
        };
        progress_.progress_monitor = [](j_common_ptr jpeg) {
            if (Of(jpeg).jpeg_.input_scan_number > kMaxScans) ERREXIT1(jpeg, JERR_BAD_SCAN_SCRIPT, kMaxScans);
        };
        source_.init_source = source_.term_source = [](j_decompress_ptr) {};
        source_.fill_input_buffer = [](j_decompress_ptr jpeg) { return Of(jpeg).Fill(); };
        source_.skip_input_data = [](j_decompress_ptr jpeg, long count) { Of(jpeg).Skip(std::max(count, 0L)); };
        source_.resync_to_restart = jpeg_resync_to_restart;
    }
    Decoder(const Decoder&) = delete;
    ~Decoder() { jpeg_destroy_decompress(&jpeg_); }

    void Load(YBitmap& bitmap) {
        if (setjmp(recovery_) == 0) return Decode(bitmap);
        stream_.RethrowFailure();
        char message[JMSG_LENGTH_MAX];
        errors_.format_message(reinterpret_cast<j_common_ptr>(&jpeg_), message);
        throw YException(YFormat(YTranslate("Error loading JPEG file - {0}"), YString::FromUTF8(message)));
    }

private:
    static Decoder& Of(auto* jpeg) { return *static_cast<Decoder*>(jpeg->client_data); }

    // Errors leave this by a long jump: it must hold nothing that has a destructor.
    void Decode(YBitmap& bitmap) {
        jpeg_create_decompress(&jpeg_);
        jpeg_.src = &source_;
        jpeg_.progress = &progress_;
        jpeg_read_header(&jpeg_, TRUE);
        if (!YBitmap::IsAcceptableSize(jpeg_.image_width, jpeg_.image_height)) {
            ERREXIT1(&jpeg_, JERR_IMAGE_TOO_BIG, 32767);
        }
        jpeg_.out_color_space = JCS_EXT_BGRA;  // which refuses files in print colours
        jpeg_start_decompress(&jpeg_);
        bitmap.SetSize({static_cast<int>(jpeg_.output_width), static_cast<int>(jpeg_.output_height)});
        for (int y = 0; y < bitmap.Height(); ++y) {
            auto* row = reinterpret_cast<JSAMPROW>(bitmap.EditRow(y));
            jpeg_read_scanlines(&jpeg_, &row, 1);
        }
        jpeg_finish_decompress(&jpeg_);
    }

    // Asked when the data run out. A few hundred bytes would else be padded to millions of grey pixels, for seconds.
    bool ClaimsTooMuch() const {
        const int64_t pixels = int64_t{jpeg_.image_width} * jpeg_.image_height;
        return pixels > kQuickPixels && bytes_read_ * 8 < pixels / DCTSIZE2;  // not even a bit for each block
    }

    // A file that is cut short gets an end marker, and so shows what it has.
    boolean Fill() {
        int32_t count = 0;
        if (!stream_.Try([&](YStream& stream) { count = stream.Read(buffer_, sizeof buffer_); })) {
            ERREXIT(&jpeg_, JERR_FILE_READ);
        }
        bytes_read_ += count;
        if (count == 0) {
            if (bytes_read_ == 0) ERREXIT(&jpeg_, JERR_INPUT_EMPTY);
            buffer_[count++] = 0xFF;
            buffer_[count++] = JPEG_EOI;
        }
        source_.next_input_byte = buffer_;
        source_.bytes_in_buffer = count;
        return TRUE;
    }

    void Skip(size_t count) {
        for (; count > source_.bytes_in_buffer; Fill()) count -= source_.bytes_in_buffer;
        source_.next_input_byte += count;
        source_.bytes_in_buffer -= count;
    }

    YLibraryStream stream_;
    jpeg_decompress_struct jpeg_{};
    jpeg_error_mgr errors_{};
    jpeg_progress_mgr progress_{};
    jpeg_source_mgr source_{};
    std::jmp_buf recovery_;
    int64_t bytes_read_ = 0;
    JOCTET buffer_[4096];
};

}  // namespace

void YBitmap::LoadJPEG(YStream& stream) {
    Free();
    Decoder(stream).Load(*this);
}
