#include <gtest/gtest.h>

#include "base/streams/codecs/blowfish.h"
#include "base/streams/codecs/md5.h"
#include "base/streams/failure.h"
#include "base/streams/memory_stream.h"

namespace {

std::unique_ptr<YBlowfishStream> MakeCipher(YStream& target, const YString& key) {
    auto cipher = std::make_unique<YBlowfishStream>(&target);
    cipher->SetBlockModification(std::make_unique<YBufferingStream::CBCBlockModification>());
    cipher->Initialize(8, 8);
    cipher->SetKey(key);
    return cipher;
}

std::string Enciphered(const YString& key, std::string_view text) {
    YMemoryStream target;
    const auto cipher = MakeCipher(target, key);
    for (const char byte : text) cipher->Write(&byte, 1);
    cipher->Terminate();
    return target.ReadHex().UTF8();
}

// Expected values: pycryptodome's Blowfish with a 56-byte key, the bytes of each word swapped.
TEST(Blowfish, ChainsBlocksAsStoredFilesExpect) {
    constexpr char kText[] = "Twice 8.Twice 8.1234";
    EXPECT_EQ(Enciphered("secret", kText), "B8FAAE57A3508E11437BA93A09D7A93065455A57");
    EXPECT_EQ(Enciphered("", kText), "4FF67393BC81E33825733C925AC1959365455A57");
    EXPECT_EQ(Enciphered("!\"#$%&'()*+,-./0123456789:;<=>?@ABCDEFGHIJKLMNOPQRSTUVWXYZ[\\", kText),
              "F155B2E3E6BEBAB037BF4D71ED1720E765455A57");
    EXPECT_EQ(Enciphered("secret", "hello"), "68656C6C6F");  // shorter than a block: as it is
}

TEST(Blowfish, ReadsWhatItWroteInAnyPieces) {
    for (const int size : {5, 16, 20}) {
        const std::string text = std::string("All of these letters").substr(0, size);
        YMemoryStream file;
        const auto writer = MakeCipher(file, "key");
        writer->Write(text.data(), size);
        writer->Terminate();
        ASSERT_EQ(file.GetSize(), size);
        for (const int piece : {1, 3, 4096}) {
            file.Seek(0);
            const auto reader = MakeCipher(file, "key");
            std::string read;
            char buffer[4096];
            while (const int32_t count = reader->Read(buffer, piece)) read.append(buffer, count);
            EXPECT_EQ(read, text) << "in pieces of " << piece;
        }
    }
}

TEST(Blowfish, FillsTheLastBlockWithoutChaining) {
    YMemoryStream file;
    YBlowfishStream writer(&file);
    EXPECT_EQ(FailureOf([&] { writer.Write("x", 1); }), "Buffering stream has not been initialized.");
    writer.Initialize(8, 8);
    writer.GenerateKey();
    writer.Write("hello", 5);
    writer.Terminate();

    YMemoryStream key;
    writer.WriteKey(key);
    key.Seek(0);
    file.Seek(0);
    YBlowfishStream reader(&file);
    reader.Initialize(8, 8);
    reader.ReadKey(key);
    char text[8];
    ASSERT_EQ(reader.Read(text, 8), 8);
    EXPECT_EQ(std::string_view(text, 8), std::string_view("hello\0\0\0", 8));
}

TEST(MD5, AgreesWithMd5sum) {
    const std::pair<int, const char*> digests[] = {
        {0, "D41D8CD98F00B204E9800998ECF8427E"},   {1, "0CC175B9C0F1B6A831C399E269772661"},
        {55, "EF1772B6DFF9A122358552954AD0DF65"},  {56, "3B0C8AC703F828B04C6C197006D17218"},
        {63, "B06521F39153D618550606BE297466D5"},  {64, "014842D480B571495A4A0363793F7367"},
        {1000, "CABE45DCC9AE5B66BA86600CCA6B8BA8"}};
    YMD5Stream md5;
    for (const auto& [size, digest] : digests) {
        md5.Reset();
        for (int i = 0; i < size % 10; ++i) md5.Write("a", 1);
        md5.Write(std::string(size - size % 10, 'a').data(), size - size % 10);
        md5.Finish();
        EXPECT_EQ(md5.GetDigestHex().UTF8(), digest) << size;
    }
}

}  // namespace
