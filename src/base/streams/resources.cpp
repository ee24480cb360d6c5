#include "base/streams/resources.h"

#include "base/core/module_identity.h"
#include "base/core/text/format.h"
#include "base/streams/codecs/unpack.h"
#include "base/streams/files/file_stream.h"
#include "base/streams/files/file_system.h"

namespace {

// In pieces: a length that is not true fails before it takes the memory.
YBuffer ReadBlock(YStream& stream, uint32_t length) {
    constexpr uint32_t kPiece = 1 << 20;
    if (length > INT32_MAX) YStream::ThrowReadRequiredError();
    YBuffer block;
    for (uint32_t done = 0; done < length;) {
        const uint32_t piece = std::min(length - done, kPiece);
        stream.ReadRequired(block.Resize(static_cast<int32_t>(done + piece)) + done, static_cast<int32_t>(piece));
        done += piece;
    }
    return block;
}

// Leaves the stream at the data, and returns the length of that.
uint32_t ReadIndex(YStream& package, YXMLItem& index) {
    uint32_t header[3];
    package.ReadRequired(header, sizeof header);
    const auto [reserved, index_length, data_length] = header;

    YMemoryStream index_bytes;
    index_bytes.SetBuffer(ReadBlock(package, index_length));
    index.LoadFromStreamCompressed(index_bytes);
    return data_length;
}

}  // namespace

YMemoryStream YResources::Entry::OpenStream() const {
    YMemoryStream stream;
    stream.SetBuffer(bytes_);
    if (!compressed_) return stream;
    YMemoryStream unpacked;
    YUnpack(stream, unpacked);
    unpacked.Seek(0);
    return unpacked;
}

YMemoryStream YResources::Entry::OpenMemoryStream() const {
    if (compressed_) throw YException(YTranslate("Attempt to attach compressed resource using memory-stream."));
    return OpenStream();
}

void YResources::Load(YStream& package) {
    YXMLItem index;
    const uint32_t data_length = ReadIndex(package, index);
    Use(index, ReadBlock(package, data_length));
}

void YResources::Attach(const YBuffer& package) {
    YMemoryStream stream;
    stream.SetBuffer(package);
    YXMLItem index;
    const uint32_t data_length = ReadIndex(stream, index);
    if (data_length > stream.GetSize() - stream.GetPosition()) YStream::ThrowReadRequiredError();
    Use(index, YBuffer::Refer(stream.GetCurrentData(), static_cast<int32_t>(data_length)));
    attached_ = package;
}

void YResources::LoadFromFile(const YString& path) {
    YStdFileStream file(path);
    Load(file);
}

void YResources::LoadBesideLibrary() {
    if (!index_.IsEmpty()) return;
    const YString path = YFile::ChangeExtension(YGetLibraryPath(), "yrf");
    if (YFile::Exists(path)) LoadFromFile(path);
}

void YResources::Use(YXMLItem& index, const YBuffer& data) {
    YList<Entry> entries;
    YXMLItemIterator elements(*index.GetOrAddSubItem("resources"), "resource");
    while (const YXMLItem* element = elements.NextWithPrefix()) {
        const int64_t offset = element->GetAttribute("offset").ToInteger();
        const int64_t size = element->GetAttribute("size").ToInteger();
        if (offset < 0 || size < 0 || offset > data.Size() || size > data.Size() - offset) {
            YStream::ThrowReadRequiredError();
        }

        Entry entry;
        entry.id_ = element->GetRequiredAttribute("id");
        entry.bytes_ = YBuffer::Refer(data.Data() + offset, static_cast<int32_t>(size));
        entry.compressed_ = element->GetAttribute("compressed").ToInteger() == 1;
        entry.element_ = element;
        entries.Append(std::move(entry));
    }
    entries_ = std::move(entries);
    index_.Take(index);
    data_ = data;
}

void YResources::Save(YStream& package, const YXMLItem& edited_index) const {
    YMemoryStream index;
    edited_index.SaveToStreamCompressed(index);
    const uint32_t header[] = {0, static_cast<uint32_t>(index.GetSize()), static_cast<uint32_t>(data_.Size())};
    package.Write(header, sizeof header);
    package.Write(index.Bytes().data(), static_cast<int32_t>(index.GetSize()));
    package.Write(data_.Data(), data_.Size());
}

void YResources::Clear() {
    entries_.Clear();
    index_.Clear();
    data_.Clear();
    attached_.Clear();
}

const YResources::Entry& YResources::GetResource(const YString& id) const {
    const int32_t index = Find(id);
    if (index < 0) throw YException(YFormat(YTranslate("Cannot find requested resource ({0})."), id));
    return entries_[index];
}
