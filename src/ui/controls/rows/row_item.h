#pragma once

#include "base/streams/xml/xml_attached_object.h"
#include "ui/gui/content.h"
#include "ui/gui/item_features.h"

// What the items of lists, menus and trees have in common. One that stands for something else overrides the two
// questions, and makes its content only when its row is painted.
class YRowItem {
public:
    explicit YRowItem(YContent content = {}) : content(std::move(content)) {}
    virtual ~YRowItem() = default;
    YRowItem(const YRowItem&) = delete;
    YRowItem& operator=(const YRowItem&) = delete;

    virtual YContent GetContent() const { return content; }
    virtual YString GetText() const { return content.GetText(); }  // names the item in searches and state files

    static YContent LeftAligned(YString text = {});  // one line of plain text

    // Whoever changes these in a control that is shown invalidates it.
    YItemFeatures features;
    YContent content;

    YAttachedObject held_object;  // for the control's user

protected:
    void LoadContentAndFeatures(const YXMLItem& element);
};
