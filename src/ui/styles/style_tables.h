#pragma once

#include "ui/graphics/alpha_mask.h"
#include "ui/graphics/cursor.h"
#include "ui/graphics/drawer.h"
#include "ui/styles/main_colors.h"
#include "ui/styles/style_fonts.h"

// One value for each name of an enumeration.
template <const auto& kNames, typename Value>
class YTableBy {
public:
    using Id = decltype(kNames.ParseIdentifier({}));

    Value& operator[](Id id) { return values_.at(static_cast<size_t>(id)); }
    const Value& operator[](Id id) const { return values_.at(static_cast<size_t>(id)); }

    template <typename Visit>
    void ForEach(Visit visit) {  // visit(id, name, value)
        for (size_t index = 0; index < values_.size(); ++index) {
            const auto id = static_cast<Id>(index);
            visit(id, kNames.ToIdentifier(id), values_[index]);
        }
    }

private:
    std::array<Value, kNames.kCount> values_{};
};

struct YControlSizes {
    void Raise(YSize at_least) {
        standard = standard.Max(at_least);
        minimal = minimal.Max(at_least);
    }

    YSize standard;  // zoomed
    YSize minimal;   // not zoomed
    YSize layout_border;
};

// How opaque text and shapes are in each state of their control.
struct YStateAlphas {
    uint8_t Apply(int alpha, YDrawState state) const;

    float disabled = 1, focused = 1, highlighted = 1, clicked = 1;
};

// All that any style reads from its description, whatever it paints controls with.
struct YStyleTables {
    YStyleTables() = default;
    YStyleTables(const YXMLItem& description, const YResources& package);  // throws when something required is missing

    YMainColors main_colors;
    YZoom zoom;
    YTableBy<kYControlTypeNames, YControlSizes> sizes;
    YTableBy<kYStdMetricNames, int> metrics;
    YTableBy<kYStdIconNames, YAlphaMask> icons;
    YTableBy<kYStdBitmapNames, YBitmap> bitmaps;
    YStyleFonts fonts;
    YTableBy<kYStdCursorNames, YCursor> cursors;
    YTableBy<kYStdColorNames, YColor> colors;           // on a dark ground
    YTableBy<kYStdColorNames, YColor> inverted_colors;  // on a light one
    YStateAlphas state_alphas;
    YTableBy<kYControlTypeNames, uint8_t> text_shadow_alphas;

private:
    void ReadSizes(const YXMLItem& standard, const YXMLItem& minimal);
    void ReadMetrics(const YXMLItem& description);
    void ReadIcons(const YXMLItem& description, const YResources& package);
    void ReadBitmaps(const YXMLItem& description, const YResources& package);
    void ReadCursors(const YResources& package);
    void ReadColors(const YXMLItem& element);
};
