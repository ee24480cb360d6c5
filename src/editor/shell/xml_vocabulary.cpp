/*
 * Ties the element names of XML window descriptions to the functions that create the layouts and
 * controls. The templates below wrap the creation of a class in a lambda without captures, so the
 * table is a compile-time constant. A layout entry acts on the control that will own the layout, a
 * control entry on the parent that gets a new child. The table leaves this code only as a
 * read-only span.
 */
#include "editor/shell/xml_vocabulary.h"

#include "ui/controls/basic/button.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/basic/progress_bar.h"
#include "ui/controls/basic/repeater_button.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/containers/splitter.h"
#include "ui/controls/containers/tab_set.h"
#include "ui/controls/menus/menu_bar.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/rows/tree_control.h"
#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/controls/scrolling/zoomer.h"
#include "ui/controls/text/combo_edit.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/knob.h"
#include "ui/controls/values/switcher.h"
#include "ui/controls/values/tracker.h"
#include "ui/controls/values/vertical_dragging.h"
#include "ui/dialogs/color/color_button.h"
#include "ui/dialogs/color/color_editor.h"
#include "ui/dialogs/files/directory_tree.h"
#include "ui/dialogs/files/file_list_box.h"
#include "ui/dialogs/files/file_selector.h"
#include "ui/dialogs/vector_editor.h"
#include "ui/generators/signal_generator_editor.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/layout/layouts.h"

namespace {

template <typename Kind>
constexpr YXmlElement Layout(const char* name) {
    // Naming the member leaves the one that makes controls at its default. Without the written
    // return type the lambda would return the layout by value.
    return {.name = name, .make_layout = [](YControl& owner) -> YLayout& { return owner.AddLayout<Kind>(); }};
}

template <typename Kind>
constexpr YXmlElement Control(const char* name) {
    return {name, [](YControl& parent) -> YControl& { return parent.Add<Kind>(); }};
}

// The flags are a template parameter because a lambda without captures cannot use a function's
// argument. "multilinestatic" passes TextVCenter alone and so drops TextSingleLine.
template <typename Kind, YTextFlags kFlags = TextVCenter | TextSingleLine>
constexpr YXmlElement WithText(const char* name) {
    return {name, [](YControl& parent) -> YControl& { return parent.Add<Kind>("", YContent("", kFlags)); }};
}

template <typename Kind>
constexpr YXmlElement WithKeyboardButton(const char* name) {
    return {name, [](YControl& parent) -> YControl& { return parent.Add<Kind>("", "", true); }};
}

// Descriptions contain these names, so renaming an entry breaks them. Some differ from the class:
// "overlay" makes a YLayoutSwitch, "control" a YControlContainer. The panel has its own lambda
// because its arguments fit none of the templates.
constexpr YXmlElement kElements[] = {
    Layout<YLayoutGrid>("grid"),
    Layout<YLayoutTop>("top"),
    Layout<YLayoutLeft>("left"),
    Layout<YLayoutRight>("right"),
    Layout<YLayoutBottom>("bottom"),
    Layout<YLayoutCorner>("corner"),
    Layout<YLayoutVertical>("vertical"),
    Layout<YLayoutHorizontal>("horizontal"),
    Layout<YLayoutSwitch>("overlay"),
    Layout<YLayoutOccupyBorder>("occupyborder"),

    Control<YControlContainer>("control"),
    {"panel", [](YControl& parent) -> YControl& { return parent.Add<YPanel>("", true); }},
    Control<YContainer>("container"),
    WithText<YStatic>("static"),
    WithText<YLabel>("label"),
    WithText<YStaticMultiLine, TextVCenter>("multilinestatic"),
    Control<YButton>("button"),
    WithText<YRepeaterButton>("repeaterbutton"),
    WithText<YCheckBox>("checkbox"),
    Control<YComboEdit>("comboedit"),
    WithKeyboardButton<YEdit>("edit"),
    WithKeyboardButton<YMultiLineEdit>("multilineedit"),
    Control<YTabSet>("tabset"),
    Control<YListBox>("listbox"),
    Control<YTreeControl>("treecontrol"),
    Control<YMenuBar>("menubar"),
    Control<YProgressBar>("progressbar"),
    Control<YScrollBar>("scrollbar"),
    Control<YTracker>("tracker"),
    Control<YRotator>("rotator"),
    Control<YKnob>("knob"),
    Control<YValueButton>("valuebutton"),
    Control<YZoomer>("zoomer"),
    Control<YSplitter>("splitter"),
    Control<YSwitcher>("switcher"),
    Control<YDirectoryTreeControl>("directorytree"),
    Control<YColorEditor>("coloreditor"),
    Control<YColorSelectButton>("colorselectbutton"),
    Control<YFileListBox>("filelistbox"),
    Control<YFileSelector>("fileselector"),
    Control<YGraphEditor>("grapheditor"),
    Control<YSignalGeneratorEditor>("signalgeneratoreditor"),
    Control<YVector2DEditor>("vector2deditor"),
};

}  // namespace

// The array is static and constant, so the span stays valid and can be used even during static
// initialization.
std::span<const YXmlElement> YXmlVocabulary() { return kElements; }
