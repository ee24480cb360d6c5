/*
 * Checks how binary data is kept in the text of an XML element, as hexadecimal digits or
 * compressed, and read back into a block or a stream. Fixed cases cover wrong lengths and wrong
 * digits, then round trips cover sizes around the copying block. Last, a whole document is nested
 * in another one.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <numeric>

#include "base/streams/documents.h"
#include "base/streams/failure.h"

namespace {

using Missing = YXMLItem::Missing;

TEST(BinaryValue, KeepsBytesAsDigits) {
    YXMLItem item("i");
    const uint8_t bytes[] = {0, 171, 255};
    item.SetBinaryData(bytes, 3, false);
    EXPECT_EQ(item.GetText(), YString("00ABFF"));

    // The block has five bytes and at most four are asked for, so writing too far would show in
    // the trailing x. Surplus digits are ignored. If bytes are lacking, Zero clears them, Keep
    // leaves them and Throw fails. A wrong digit gives count 0 and clears the requested bytes,
    // under Keep as well.
    const struct {
        const char* text;
        int32_t size;
        Missing missing;
        int32_t count;
        std::string block;
        std::string failure;
    } cases[] = {
        {"00ABFF", 3, Missing::Throw, 3, {"\x00\xAB\xFFxx", 5}, ""},
        {"00abffEE7", 3, Missing::Throw, 3, {"\x00\xAB\xFFxx", 5}, ""},
        {"00ABFF", 4, Missing::Zero, 3, {"\x00\xAB\xFF\x00x", 5}, ""},
        {"00ABFF", 4, Missing::Keep, 3, {"\x00\xAB\xFFxx", 5}, ""},
        {"00ABFF", 4, Missing::Throw, 0, "", "Value doesn't have correct format."},
        {"00AG", 2, Missing::Zero, 0, {"\0\0xxx", 5}, ""},
        {"00AG", 2, Missing::Throw, 0, "", "Invalid character to be converted to a number."},
        {"0\u0130", 1, Missing::Keep, 0, {"\0xxxx", 5}, ""},  // its low byte is a digit
    };
    for (const auto& c : cases) {
        item.SetText(Text(c.text));
        std::string block = "xxxxx";
        int32_t count = 0;
        EXPECT_EQ(FailureOf([&] { count = item.GetBinaryData(block.data(), c.size, false, c.missing); }), c.failure);
        // After a failure neither the count nor the block is promised.
        if (!c.failure.empty()) continue;
        EXPECT_EQ(count, c.count) << c.text;
        EXPECT_EQ(block, c.block) << c.text;
    }
}

// 1024 floats fill the blocks in which streams are copied exactly: the end must be found behind them, too.
TEST(BinaryValue, ReadsBackEverySize) {
    std::string bytes(3 * 4096, '\0');
    std::iota(bytes.begin(), bytes.end(), '\0');
    for (const int32_t size : {0, 1, 4095, 4096, 4097, 2 * 4096, 3 * 4096}) {
        for (const bool compress : {false, true}) {
            YXMLItem item("i");
            YMemoryStream source({bytes.data(), static_cast<size_t>(size)}), target;
            // The value must hold the whole source although its position is at the end.
            source.Seek(0, YStream::kFromEnd);
            item.SetBinaryValue(source, compress);
            target.Write("0123456789", 10);
            item.GetBinaryValue(target, compress);
            // Data goes in at the target's position, which then still points to its start.
            EXPECT_EQ(target.GetPosition(), 10);
            EXPECT_EQ(target.Bytes(), "0123456789" + bytes.substr(0, size)) << size;

            std::string block(size, 'x');
            item.SetBinaryData(bytes.data(), size, compress);
            EXPECT_EQ(item.GetBinaryData(block.data(), size, compress, Missing::Throw), size);
            EXPECT_EQ(block, bytes.substr(0, size));
        }
    }
}

TEST(BinaryValue, KeepsADocumentInADocument) {
    const auto document = Loaded("<inner a=\"&quot;\"><b>text</b></inner>");
    YXMLItem holder("holder"), loaded;
    holder.SetBinaryDocument(*document);
    // Saving and loading the holder in between sends the nested quotes and mark-up through the
    // writer and parser once more.
    EXPECT_TRUE(Loaded(Saved(holder))->GetBinaryDocument(loaded));
    EXPECT_EQ(Brief(loaded), Brief(*document));
}

}  // namespace
