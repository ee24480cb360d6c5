#pragma once

#include <vector>

#include "base/core/list.h"
#include "base/streams/xml/xml_attached_object.h"

class YStream;

struct YAttribute {
    YString name;
    YString value;
};

// How large a tree is, or may be.
struct YXMLSize {
    int64_t levels = 0;
    int64_t elements = 0;
    int64_t attributes = 0;
    int64_t characters = 0;  // of all names, values and texts

    bool FitsInto(const YXMLSize& limit) const {
        return levels <= limit.levels && elements <= limit.elements && attributes <= limit.attributes &&
               characters <= limit.characters;
    }
    // The document's size at most: characters may be written as references, with mark-up and tabs around them.
    int64_t MaxBytes() const { return 12 * characters; }
};

// The largest document that is read, and therefore also written. Our own stay far below. Levels are limited because
// copying and destroying a tree recurse; elements, because zlib packs a million empty ones into a few kilobytes, and in
// memory they take 200 MB.
inline constexpr YXMLSize kYLargestDocument{
    .levels = 1000, .elements = 1'000'000, .attributes = 2'000'000, .characters = 1 << 29};

// One element of a document, and with its subitems the whole document: settings, presets, the state that a host keeps.
//
//   YXMLItem settings("settings");
//   settings.GetOrAddSubItem("Band")->SetAttributeDouble("Gain", 0.5);
//   settings.SaveToFile(path, false);
//
// Names of elements and attributes ignore letter case and diacritics: Gain and GAIN are one name. Attributes are
// sorted by name, subitems keep their order and may share a name. An item owns its subitems; pointers to them stay
// valid until they are deleted. One thread at a time; failures are YException.
class YXMLItem {
public:
    explicit YXMLItem(YString name = {}) noexcept : name_(std::move(name)) {}
    YXMLItem(const YXMLItem&) = delete;  // Assign copies
    YXMLItem& operator=(const YXMLItem&) = delete;

    const YString& GetName() const { return name_; }
    const YString& GetText() const { return text_; }
    void SetText(YString text) { text_ = std::move(text); }

    bool IsEmpty() const { return attributes_.IsEmpty() && subitems_.IsEmpty(); }  // whatever its text
    void Clear();  // attributes, text and subitems; the name stays
    // Takes this item out of its parent and destroys it. A document's root is its owner's: it is cleared.
    void Delete();

    // Attributes.
    const YList<YAttribute>& Attributes() const { return attributes_; }
    int32_t FindAttributeIndex(const YString& name) const {  // -1: none
        return attributes_.FindSorted(name, &YAttribute::name);
    }
    void SetAttribute(const YString& name, YString value);  // an existing one keeps the spelling of its name
    void SetAttributeInt(const YString& name, int32_t value);
    void SetAttributeInt64(const YString& name, int64_t value);
    void SetAttributeUInt64(const YString& name, uint64_t value);
    void SetAttributeDouble(const YString& name, double value);  // twelve significant digits
    void SetAttributeFloat(const YString& name, float value);    // six decimals: 1e-7 is stored as 0
    void RemoveAttribute(const YString& name);
    void RemoveAttributeAt(int32_t index);

    // if (item.HasAttribute("Gain")) Use(item.GetCachedAttribute()); looks the name up once.
    bool HasAttribute(const YString& name);
    const YString& GetCachedAttribute() const;  // throws when the last HasAttribute found nothing
    YString GetAttribute(const YString& name) const { return GetAttributeWithDefault(name, {}); }
    YString GetAttributeWithDefault(const YString& name, YString value) const;
    const YString& GetRequiredAttribute(const YString& name) const;  // throws

    // Subitems. Searches return the first one of the name, or null.
    const YList<YXMLItem, 2>& SubItems() const { return subitems_; }
    YXMLItem* AddSubItem(YString name);  // always a new one, at the end
    YXMLItem* GetOrAddSubItem(const YString& name);
    YXMLItem* FindSubItem(const YString& name) const;
    YXMLItem* FindSubItemWithAttribute(const YString& name, const YString& attribute, const YString& value) const;
    YXMLItem* GetRequiredSubItem(const YString& name) const;  // throws instead of returning null
    bool HasSubItem(const YString& name);
    YXMLItem* GetCachedSubItem() const;  // throws when the last HasSubItem found nothing
    void RemoveSubItemAt(int32_t index);
    void RemoveSubItems(const YString& name);  // all of that name
    void MoveSubItem(int32_t from, int32_t to);

    // The item's place in its tree; null at the ends.
    YXMLItem* Parent() const { return parent_; }
    YXMLItem* Next() const;
    YXMLItem* Previous() const;
    int32_t Depth() const;  // 0 for a root
    YXMLSize Measure() const;

    // Copies. None touches the item's place or its attached object.
    void Assign(const YXMLItem& source);           // becomes a deep copy, name included
    void CopyFrom(const YXMLItem& source);         // appends copies of the source's subitems
    void MergeAttributes(const YXMLItem& source);  // sets its attributes, appends copies of its subitems
    void Take(YXMLItem& source);                   // like Assign, but moves everything and leaves the source empty
    // Breeds this tree with another one of the same vocabulary, at random. Subitems that found a partner are removed
    // from the other tree: pass a copy.
    void MergeRandomly(YXMLItem& other);

    // Documents. The encoding is written into the declaration. Loading returns true when a root element was read; when
    // it returns false (no mark-up at all) or throws, the item is what it was before. What ends early, but not inside a
    // tag, is loaded as far as it goes. A file is written aside and replaces the old one when it is complete.
    // Whatever is written can be read again, as the same tree: saving throws for one that is too large or has a name
    // that is no single word.
    void SaveToStream(YStream& stream, bool compact, const YString& encoding = "utf-8") const;
    void SaveToFile(const YString& path, bool compact, const YString& encoding = "utf-8") const;
    bool LoadFromStream(YStream& stream);
    bool LoadFromFile(const YString& path);
    // For a document that must not be taken for whole when it isn't: true only when its root is closed. The item gets
    // what could be read, and stays as it is when that is nothing. Throws nothing.
    bool Salvage(YStream& stream, const YXMLSize& limit = kYLargestDocument);
    // A zlib stream around the compact form: the state that hosts keep. Loading takes plain documents as well.
    void SaveToStreamCompressed(YStream& stream, const YString& encoding = "utf-8") const;
    void SaveToFileCompressed(const YString& path, const YString& encoding = "utf-8") const;
    bool LoadFromStreamCompressed(YStream& stream);
    bool LoadFromFileCompressed(const YString& path);

    // Bytes in the item's text, as hexadecimal digits of themselves or of their zlib form. The text does not tell
    // which: reader and writer must agree.
    enum class Missing { Throw, Keep, Zero };  // what happens to the part of a block that the text does not fill
    void SetBinaryValue(YStream& source, bool compress);          // the whole stream, from its start
    void GetBinaryValue(YStream& target, bool compressed) const;  // afterwards the target stands at the first byte
    void SetBinaryData(const void* data, int32_t size, bool compress);
    int32_t GetBinaryData(void* data, int32_t size, bool compressed, Missing missing) const;  // the bytes delivered
    // A complete document inside the item's text.
    void SetBinaryDocument(const YXMLItem& document);
    bool GetBinaryDocument(YXMLItem& document) const;

    void Attach(YAttachedObject object) { attached_ = std::move(object); }
    YObject* Attached() const { return attached_.Get(); }

private:
    friend class YXMLParser;

    YXMLItem* Adopt(std::unique_ptr<YXMLItem> item);
    void Renumber(int32_t from);

    YXMLItem* parent_ = nullptr;
    int32_t index_ = 0;              // in the parent's subitems
    int32_t cached_attribute_ = -1;  // index
    YXMLItem* cached_subitem_ = nullptr;
    YString name_;
    YString text_;
    YList<YAttribute> attributes_;
    YList<YXMLItem, 2> subitems_;
    YAttachedObject attached_;
};

// A packed or plain document from outside. False when it is cut or damaged anywhere, or too large.
bool YLoadWholeDocument(YStream& stream, YXMLItem& document, const YXMLSize& limit = kYLargestDocument);

// The subitems of one name, in order:
//   YXMLItemIterator bands(settings, "Band");
//   while (YXMLItem* band = bands.Next()) ...
class YXMLItemIterator {
public:
    YXMLItemIterator(const YXMLItem& item, YString name) : item_(&item), name_(std::move(name)) {}

    YXMLItem* Next();            // null at the end
    YXMLItem* NextWithPrefix();  // names that begin with the iterator's; all of them when that is empty
    YXMLItem* GetCurrent() const;
    void DeleteCurrent();  // the next step goes on behind it

private:
    YXMLItem* Step(int32_t compared);  // how many characters of the names count

    const YXMLItem* item_;
    YXMLItem* current_ = nullptr;
    YString name_;
    int32_t index_ = -1;
};

// Everything below a root, depth first, parents before their subitems.
class YXMLTreeIterator {
public:
    explicit YXMLTreeIterator(YXMLItem& root) { Reset(root); }

    void Reset(YXMLItem& root);
    YXMLItem* Next();  // never the root itself; null at the end
    YXMLItem* GetCurrent() const;
    // Deletes the item that Next returned last; the walk goes on with the one that moved into its place. When the
    // deleted item had neither attributes nor subitems, its parent and what is left in it are visited once more: a walk
    // that deletes empty items thereby also deletes those that it has emptied.
    void DeleteCurrent();

private:
    struct Level {
        YXMLItem* item;
        int32_t index;
    };
    std::vector<Level> levels_;  // the root's first; an item without attributes and subitems gets none
    YXMLItem* current_ = nullptr;
};
