#include "base/streams/codecs/zlib_stream.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <random>

#include "base/streams/failure.h"
#include "base/streams/memory_stream.h"

namespace {

std::string Noise(size_t size) {
    std::mt19937 random(1);
    std::string bytes(size, '\0');
    for (char& byte : bytes) byte = static_cast<char>(random() % 50);
    return bytes;
}

std::string Deflated(std::string_view bytes) {
    uLongf size = compressBound(bytes.size());
    std::string deflated(size, '\0');
    compress(reinterpret_cast<Bytef*>(deflated.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()),
             bytes.size());
    deflated.resize(size);
    return deflated;
}

std::string ReadAll(YStream& stream, int32_t piece) {
    std::string bytes;
    std::string buffer(piece, '\0');
    while (const int32_t count = stream.Read(buffer.data(), piece)) bytes.append(buffer, 0, count);
    return bytes;
}

constexpr char kDamaged[] = "Source compressed stream has invalid content.";

TEST(ZLibStream, WritesWhatZlibReads) {
    const std::string bytes = Noise(100000);
    YMemoryStream target;
    YZLibStream stream(&target, true);
    stream.Write(bytes.data(), 10);
    stream.Write(bytes.data() + 10, static_cast<int32_t>(bytes.size()) - 10);
    EXPECT_EQ(stream.GetPosition(), 100000);
    stream.Finish();
    stream.Close();

    std::string inflated(bytes.size() + 1, '\0');
    uLongf size = inflated.size();
    ASSERT_EQ(uncompress(reinterpret_cast<Bytef*>(inflated.data()), &size,
                         reinterpret_cast<const Bytef*>(target.Bytes().data()), target.GetSize()),
              Z_OK);
    inflated.resize(size);
    EXPECT_EQ(inflated, bytes);
    EXPECT_EQ(target.Bytes().substr(0, 2), "\x78\xDA");
}

// Readers ask for 4096 bytes until fewer come, so data of exactly that size needs an end that can be met twice.
TEST(ZLibStream, EndsOnceAndForAll) {
    for (const size_t size : {0, 1, 4096, 8192, 100000}) {
        const std::string bytes = Noise(size);
        const std::string deflated = Deflated(bytes);
        for (const int32_t piece : {1, 7, 4096}) {
            YMemoryStream source(deflated);
            YZLibStream stream(&source, false);
            EXPECT_EQ(ReadAll(stream, piece), bytes) << size << " in pieces of " << piece;
            char byte;
            EXPECT_EQ(stream.Read(&byte, 1), 0);
            EXPECT_EQ(stream.GetPosition(), static_cast<int64_t>(size));
        }
    }
}

TEST(ZLibStream, RefusesDamagedData) {
    const std::string deflated = Deflated(Noise(10000));
    std::string changed = deflated;
    changed[changed.size() / 2] ^= 64;
    for (const std::string& broken :
         {deflated.substr(0, deflated.size() - 1), changed, std::string("<?xml version=\"1.0\"?>"), std::string()}) {
        YMemoryStream source(broken);
        YZLibStream stream(&source, false);
        EXPECT_EQ(FailureOf([&] { ReadAll(stream, 4096); }), kDamaged);
    }
}

TEST(ZLibStream, MustBeFinished) {
    YMemoryStream target;
    {
        YZLibStream stream(&target, true);
        stream.Write("abc", 3);
        EXPECT_EQ(FailureOf([&] { stream.Close(); }), "ZLIB stream has not been terminated.");
        EXPECT_EQ(stream.GetSubstream(), &target);
    }  // a save that failed is released without a second failure
    EXPECT_EQ(target.GetSize(), 2);
}

}  // namespace
