#pragma once

#include "ui/styles/style_tables.h"
#include "ui/styles/textured/check_box_skin.h"
#include "ui/styles/textured/knob_skin.h"
#include "ui/styles/textured/scroll_bar_skin.h"
#include "ui/styles/textured/tracker_skin.h"
#include "ui/styles/textured/window_skin.h"

struct YButtonSkin {
    YElementSet image;
    YPoint content_move;  // while it is pressed
};

// Of a tab set or a menu bar.
struct YTabSetSkin {
    YElementSet image, item, selected_item;
};

// Of the rows of lists and trees, or of menus.
struct YRowSkin {
    YElementSet selector;  // over the current row
    YElementSet selected_item;
};

// What a type of control is painted and measured with.
struct YControlSkin {
    const YElementSet* frame = nullptr;        // has its borders
    const YElementSet* behind_text = nullptr;  // decides whether its content is inverted
    const YWindowSkin* window = nullptr;       // of the types that can have a caption
    YSize border;
    YPoint content_offset;
};

// All the sections of a textured style's description.
class YSkins {
public:
    YSkins() = default;
    YSkins(const YSkinReader& reader, const YXMLItem& description);  // throws when something required is missing
    YSkins(const YSkins&) = delete;

    const YControlSkin& Of(YControlType type) const { return by_type_[type]; }
    const YKnobSkin* FindKnob(YControlType type) const;
    const YTrackerSkin& TrackerFor(YControlType type) const {
        return type == YControlType::ProgressBar ? progress_bar : tracker;
    }
    const YScrollBarSkin& ScrollBarFor(YControlType type) const {
        return type == YControlType::HScrollBar ? h_scroll_bar : v_scroll_bar;
    }

    // Makes each type of control large enough for its images.
    void RaiseSizes(YStyleTables& tables) const;

    YWindowSkin window, panel, control, edit, menu;
    YButtonSkin button, caption_button;
    YCheckBoxSkin radio_button, check_box;
    YTrackerSkin tracker, progress_bar;
    YKnobSkin rotator, knob;
    YScrollBarSkin h_scroll_bar, v_scroll_bar;
    YTabSetSkin tab_set, menu_bar;
    YRowSkin list_row, menu_row;
    YAlphaMask mark_on, mark_off, mark_grayed;  // in rows
    int mark_alpha = 255;
    int tree_cross_inset = 3;
    uint8_t tree_line_alpha = 255;
    bool tree_lines_inverted = false;
    YElementSet v_splitter, h_splitter;

private:
    void AssignToTypes();

    YTableBy<kYControlTypeNames, YControlSkin> by_type_;
};
