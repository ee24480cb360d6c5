#pragma once

#include "base/core/list.h"
#include "ui/gui/markup/item.h"

class YSTMLImage;
class YSTMLIndicator;
class YSTMLLine;
class YSTMLParagraph;
class YSTMLRectangle;
class YSTMLTableCell;
class YSTMLTableRow;
struct YAttribute;

// The attributes of one tag, and what they mean to each kind of item. What the tag doesn't name keeps its default; a
// value is read as far as it makes sense and never fails.
class YSTMLAttributes {
public:
    explicit YSTMLAttributes(const YList<YAttribute>& attributes) : attributes_(attributes) {}

    const YString* Find(const YString& name) const;  // of two, the one that was written first
    const YString* FindLatest(const YString& name) const;

    void ApplyTo(YSTMLParagraph& paragraph) const;
    void ApplyTo(YSTMLTableRow& row) const;
    void ApplyTo(YSTMLTableCell& cell) const;
    void ApplyTo(YSTMLImage& image) const;
    void ApplyTo(YSTMLLine& line) const;
    void ApplyTo(YSTMLRectangle& rectangle) const;
    void ApplyTo(YSTMLIndicator& indicator) const;

private:
    const YList<YAttribute>& attributes_;  // as YMLParser sorts them
};
