#pragma once

#include <memory>
#include <vector>

#include "ui/graphics/drawer.h"
#include "ui/gui/names.h"

class YSTML;

// What every item of a document is measured and painted with.
struct YSTMLContext {
    const YSTML& document;
    YDrawer& drawer;
    YStdFont font;  // of text outside all tags
    YColor color;
};

// A width at which nothing wraps. Every size and place in a document is held within it, so a few of them can be added
// whatever the mark-up asks for.
inline constexpr int kYSTMLUnbounded = 1 << 28;

constexpr int YSTMLBounded(int64_t size) {
    return static_cast<int>(std::clamp<int64_t>(size, -kYSTMLUnbounded, kYSTMLUnbounded));
}

// A width or height as an attribute gives it: 12, 50% or labelspace.
struct YSTMLSize {
    enum class Kind { NotGiven, Pixels, Percent, Metric };

    static YSTMLSize Parse(const YString& text);

    bool IsFixed() const { return kind == Kind::Pixels || kind == Kind::Metric; }
    int FixedWidth(YDrawer& drawer) const;  // 0 unless it is fixed
    int FixedHeight(YDrawer& drawer) const;
    // What it asks for out of that room; only a percentage may exceed it.
    int WidthIn(YDrawer& drawer, int room) const;
    int HeightIn(YDrawer& drawer, int room) const;

    Kind kind = Kind::NotGiven;
    int value = 0;  // pixels before the style's zoom, per cent, or a YStdMetric
};

// A block of a document. Items lie one below the other, each over the whole width.
class YSTMLItem : public YObject {
public:
    // With all the height that it wants: that height, and how much of the width it uses.
    virtual YSize Measure(const YSTMLContext& context, int width) const = 0;
    virtual int GetMinimalWidth(const YSTMLContext& context) const = 0;
    virtual int GetMinimalHeight(const YSTMLContext& context) const = 0;  // when nothing wraps
    virtual bool CanWrap() const { return false; }
    virtual void AppendPlainText(YString&) const {}

    // Before painting: works out the heights of this item and all in it. Percentages refer to the room.
    int Arrange(const YSTMLContext& context, YSize room) const {
        height_ = GetHeight(context, room);
        return height_;
    }
    int Height() const { return height_; }
    // `inverted`: the ground has the colour of text, so contents must stand out against that.
    virtual void Paint(const YSTMLContext& context, const YRect& rect, bool inverted) const = 0;

protected:
    virtual int GetHeight(const YSTMLContext& context, YSize room) const = 0;

private:
    mutable int height_ = 0;
};

// A stack of items: a document's, or a table cell's.
class YSTMLContainer : public YSTMLItem {
public:
    template <typename Item>
    Item& Add(std::unique_ptr<Item> item) {
        return static_cast<Item&>(*items_.emplace_back(std::move(item)));
    }

    YSize Measure(const YSTMLContext& context, int width) const override;
    int GetMinimalWidth(const YSTMLContext& context) const override;
    int GetMinimalHeight(const YSTMLContext& context) const override;
    bool CanWrap() const override;
    void AppendPlainText(YString& text) const override;
    void Paint(const YSTMLContext& context, const YRect& rect, bool inverted) const override;

protected:
    int GetHeight(const YSTMLContext& context, YSize room) const override;

private:
    std::vector<std::unique_ptr<YSTMLItem>> items_;
};
