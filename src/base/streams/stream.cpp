#include "base/streams/stream.h"

#include <algorithm>

#include "base/core/error.h"
#include "base/core/memory/buffer.h"
#include "base/core/text/format.h"
#include "base/streams/codecs/hexa_stream.h"
#include "base/streams/memory_stream.h"

void YStream::ThrowNotProvided(const YString& service) { YThrowNotImplemented(service); }

YStream* YStream::GetSubstream() { ThrowNotProvided("return substream"); }
void YStream::Write(const void*, int32_t) { ThrowNotProvided("write to stream"); }
int32_t YStream::Read(void*, int32_t) { ThrowNotProvided("read from stream"); }
int64_t YStream::GetPosition() { ThrowNotProvided("get stream position"); }
void YStream::Flush() { ThrowNotProvided("flush stream"); }
bool YStream::IsEnd() { ThrowNotProvided("end of stream test"); }
void YStream::Truncate() { ThrowNotProvided("truncate stream"); }
int64_t YStream::GetSize() { ThrowNotProvided("stream size detection"); }
bool YStream::IsOpen() { return true; }

void YStream::WriteFiller(int32_t count) {
    static constexpr char kZeros[1024] = {};
    for (; count > 0; count -= sizeof kZeros) Write(kZeros, std::min<int32_t>(count, sizeof kZeros));
}

int32_t YStream::ReadLine(char* buffer, int32_t size) {
    int32_t stored = 0;
    int32_t status = kLineBufferFull;
    while (stored < size - 1) {
        char byte = 0;
        if (Read(&byte, 1) < 1) {
            status = stored == 0 ? kStreamEnded : kLineEnded;
            break;
        }
        if (byte == 0 || byte == '\n') {
            status = kLineEnded;
            break;
        }
        if (byte != '\r') buffer[stored++] = byte;
    }
    if (size > 0) buffer[stored] = 0;
    return status;
}

void YStream::WriteString(const YString& text) {
    const YCHARBuffer bytes = text.ToUTF8();
    Write(bytes.Data(), bytes.Size());
}

void YStream::WriteLine(const YString& text) {
    WriteString(text);
    Write("\n", 1);
}

void YStream::Seek(int64_t offset, int32_t origin) {
    switch (origin) {
        case kFromStart: offset -= GetPosition(); break;
        case kFromCurrent: break;
        case kFromEnd: offset += GetSize() - GetPosition(); break;
        default: throw YException(YTranslate("Invalid seek origin."), YErrorCategory::InvalidArgument);
    }
    if (offset < 0) ThrowNotProvided("backward seek in a stream");

    char skipped[1024];
    while (offset > 0) {
        const auto wanted = static_cast<int32_t>(std::min<int64_t>(offset, sizeof skipped));
        if (Read(skipped, wanted) < wanted) return;
        offset -= wanted;
    }
}

void YStream::ReadRequired(void* buffer, int32_t count) {
    if (Read(buffer, count) < count) ThrowReadRequiredError();
}

void YStream::ThrowReadRequiredError() {
    throw YException(YTranslate("Could not read required data from stream."), YErrorCategory::StreamData);
}

bool YStream::ReadLineText(YString& line) {
    line.Clear();
    char piece[256];
    int32_t status;
    do {
        status = ReadLine(piece, sizeof piece);
        line.Append(YString::Widen(piece));
    } while (status == kLineBufferFull);
    return !line.IsEmpty() || status != kStreamEnded;
}

YString YStream::ReadLineRequired() {
    YString line;
    if (!ReadLineText(line)) {
        throw YException(YTranslate("Could not load a line from stream."), YErrorCategory::StreamData);
    }
    return line;
}

YString YStream::ReadText(bool from_start) {
    if (from_start) Seek(0);
    std::string text;
    char piece[1024];
    while (true) {
        const int32_t count = Read(piece, sizeof piece);
        if (count <= 0) break;
        for (const char byte : std::string_view(piece, count)) {
            const bool is_control = byte > 0 && byte < ' ' && byte != '\t' && byte != '\n';
            if (!is_control) text += byte == 0 ? '\n' : byte;
        }
    }
    return YString::Widen(text);
}

YString YStream::ReadHex() {
    Seek(0);
    YMemoryStream digits;
    YHexaStream hexa(&digits);
    CopyTo(hexa);
    return YString::Widen(digits.Bytes());
}

void YStream::WriteHex(const YString& digits) {
    const YCHARBuffer text = digits.ToUTF8();
    YMemoryStream source(text.Bytes());
    YHexaStream(&source).CopyTo(*this);
}

void YStream::CopyTo(YStream& target) {
    char piece[4096];
    int32_t count;
    do {
        count = Read(piece, sizeof piece);
        if (count > 0) target.Write(piece, count);
    } while (count == sizeof piece);
}
