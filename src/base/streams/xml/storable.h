#pragma once

#include "base/streams/xml/xml_item.h"

// An object that stores itself as one attribute of a settings item, under its own name. Subclasses say how their state
// becomes a text and back. What a loaded document does not mention returns to its default.
class YStorable : public YObject {
public:
    explicit YStorable(YString name = "value") : name_(std::move(name)) {}

    virtual YString GetText() const { return {}; }
    virtual void SetText(const YString&) {}
    virtual bool SetDefault() { return false; }

    virtual bool Store(YXMLItem& item) const {
        item.SetAttribute(name_, GetText());
        return true;
    }
    virtual void Load(YXMLItem& item) {  // the attribute becomes the item's cached one
        if (item.HasAttribute(name_)) {
            SetText(item.GetCachedAttribute());
        } else {
            SetDefault();
        }
    }

    const YString& GetName() const { return name_; }
    void SetName(YString name) { name_ = std::move(name); }

    void Attach(YAttachedObject object) { attached_ = std::move(object); }
    YObject* Attached() const { return attached_.Get(); }

private:
    YString name_;
    YAttachedObject attached_;
};

// Handed to every object that stores several things: one function describes them for saving and for loading alike.
struct YStoreContext {
    static YStoreContext Saving(YXMLItem& item) { return {true, &item}; }
    static YStoreContext Loading(YXMLItem& item) { return {false, &item}; }

    bool store;  // false: load
    YXMLItem* item;
};
