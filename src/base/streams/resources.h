#pragma once

#include "base/streams/memory_stream.h"
#include "base/streams/xml/xml_item.h"

// A package of named resources, mostly images: those that the library carries (built_in_resources.h), a "yrf" file
// beside it, or a style. A document describes them, one block of data holds their bytes. Once loaded, any thread may
// read it.
//
// A stored package: 0, the length of the index, the length of the data (32 bits each, little-endian), the index as a
// document, compressed or plain, and the data. In the index, the root's subitem "resources" has a subitem for each
// resource, whose name begins with "resource": with its id, offset and size, and compressed = 1 for zlib data.
class YResources {
public:
    class Entry {
    public:
        YMemoryStream OpenStream() const;        // the resource, unpacked
        YMemoryStream OpenMemoryStream() const;  // its bytes where they lie; throws when they are compressed
        const YXMLItem& Element() const { return *element_; }  // it may say more about the resource

    private:
        friend class YResources;

        YString id_;
        YBuffer bytes_;
        bool compressed_;
        const YXMLItem* element_;
    };

    YResources() = default;
    YResources(YXMLItem& index, const YBuffer& data) { Use(index, data); }

    // These replace what was there; when they fail, it stays.
    void Load(YStream& package);
    void LoadFromFile(const YString& path);
    void LoadBesideLibrary();  // the "yrf" file of the library's name, if there is one and nothing is loaded yet
    void Attach(const YBuffer& package);             // reads the data where it lies
    void Use(YXMLItem& index, const YBuffer& data);  // takes the index

    void Save(YStream& package) const { Save(package, index_); }
    void Save(YStream& package, const YXMLItem& edited_index) const;
    void Clear();

    // Names ignore letter case and diacritics.
    const Entry& GetResource(const YString& id) const;  // throws when there is none
    bool HasResource(const YString& id) const { return Find(id) >= 0; }

    const YXMLItem& Index() const { return index_; }

private:
    int32_t Find(const YString& id) const { return entries_.FindNoCase(id, &Entry::id_); }

    YXMLItem index_;
    YBuffer attached_;  // holds the data, if that is not a copy
    YBuffer data_;
    YList<Entry> entries_;
};
