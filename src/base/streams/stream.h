#pragma once

#include <cstdint>

#include "base/core/exception.h"
#include "base/core/object.h"
#include "base/core/text/string.h"

// The one byte stream of the system: files, memory blocks, sockets, and the filters that stack over another stream
// (their target, which they don't own). A class provides what it can; the rest throws "Service ... is not implemented."
// Failures are exceptions. One thread at a time.
class YStream : public YObject {
public:
    enum SeekOrigin : int32_t { kFromStart = 0, kFromCurrent = 1, kFromEnd = 2 };
    enum LineStatus : int32_t {
        kLineEnded = 0,
        kLineBufferFull = 1,  // the line goes on
        kStreamEnded = 2,     // before any character was stored
    };

    virtual YStream* GetSubstream();
    virtual void Write(const void* data, int32_t count);
    virtual void WriteFiller(int32_t count);            // zero bytes
    virtual int32_t Read(void* buffer, int32_t count);  // the bytes read; fewer than asked only at the end, then 0

    // Bytes up to a line feed or a zero byte, without carriage returns; `size` includes the terminating zero.
    virtual int32_t ReadLine(char* buffer, int32_t size);
    virtual void WriteString(const YString& text);  // UTF-8, nothing added
    virtual void WriteLine(const YString& text);    // the same and a line feed

    // Unless a class has its own way, this goes only forward, by reading, and stops silently at the end of the stream.
    virtual void Seek(int64_t offset, int32_t origin = kFromStart);
    virtual int64_t GetPosition();
    virtual void Flush();
    virtual bool IsEnd();
    virtual void Truncate();  // at the current position
    virtual int64_t GetSize();
    virtual bool IsOpen();

    // Throws "Service ... is not implemented.", naming what a class does not provide.
    [[noreturn]] static void ThrowNotProvided(const YString& service);

    // Fills the buffer or throws "Could not read required data from stream.": for the fields of binary formats.
    void ReadRequired(void* buffer, int32_t count);
    [[noreturn]] static void ThrowReadRequiredError();

    // Lines and texts of bytes: one character a byte, with its sign. The codecs (encoding.h) read encoded text.
    bool ReadLineText(YString& line);  // false when the stream ended before anything was read
    YString ReadLineRequired();
    YString ReadText(bool from_start = false);  // the rest, without control characters; zero bytes become line feeds

    YString ReadHex();  // the whole stream from position 0, two upper-case digits a byte
    void WriteHex(const YString& digits);
    void CopyTo(YStream& target);  // the rest of this stream
};
