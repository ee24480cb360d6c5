#pragma once

#include <span>
#include <vector>

#include "ui/controls/rows/row_item.h"

class YTreeControl;

// One item of a tree control. It owns its children and tells the control when they change.
//
// An item whose children are costly to know overrides the three hooks and adds them only when they are needed.
class YTreeControlItem : public YRowItem {
public:
    using Children = std::span<const std::unique_ptr<YTreeControlItem>>;

    explicit YTreeControlItem(YContent content = LeftAligned());  // open

    YTreeControlItem* Parent() const { return parent_; }
    YTreeControl* Tree() const;
    int32_t Level() const;  // 0 for the root
    bool IsLastChild() const { return !parent_ || parent_->children_.back().get() == this; }
    bool Contains(const YTreeControlItem* item) const;  // as itself, or anywhere below

    Children GetChildren();  // loads them
    Children LoadedChildren() const { return children_; }
    YTreeControlItem* FindChild(const YString& text);  // exactly, else whatever the case; null when there is none

    template <typename Item>
    Item& AddChild(std::unique_ptr<Item> child) {
        return static_cast<Item&>(InsertChild(children_.size(), std::move(child)));
    }
    YTreeControlItem& InsertChild(size_t index, std::unique_ptr<YTreeControlItem> child);
    void RemoveChild(YTreeControlItem& child);
    void ClearChildren();  // they are loaded anew when they are next needed

    virtual bool HasChildren() { return !GetChildren().empty(); }  // asked of every row that is painted

    // With the "item" elements in it. Answers the last item that is marked "selected", or null.
    YTreeControlItem* LoadFromXml(const YXMLItem& element);

protected:
    virtual void LoadChildren() {}  // with AddChild
    virtual void OnClosed() {}      // may clear them
    bool IsLoaded() const { return loading_ == Loading::Done; }

private:
    friend class YTreeControl;

    enum class Loading : uint8_t { NotYet, Running, Done };

    Loading loading_ = Loading::NotYet;
    int32_t row_ = 0;  // where it stood when it was last a row
    YTreeControlItem* parent_ = nullptr;
    YTreeControl* tree_ = nullptr;  // the root's
    std::vector<std::unique_ptr<YTreeControlItem>> children_;
};

// An item of plain text, for large trees.
class YStringTreeControlItem : public YTreeControlItem {
public:
    explicit YStringTreeControlItem(YString text) : YTreeControlItem(YContent()), text(std::move(text)) {}

    YContent GetContent() const override { return LeftAligned(text); }
    YString GetText() const override { return text; }

    YString text;
};
