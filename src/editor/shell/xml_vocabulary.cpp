#include "editor/shell/xml_vocabulary.h"

#include "controls/basic/button.h"
#include "controls/basic/check_box.h"
#include "controls/basic/panel.h"
#include "controls/basic/progress_bar.h"
#include "controls/basic/repeater_button.h"
#include "controls/basic/static.h"
#include "controls/containers/splitter.h"
#include "controls/containers/tab_set.h"
#include "controls/menus/menu_bar.h"
#include "controls/rows/list_box.h"
#include "controls/rows/tree_control.h"
#include "controls/scrolling/scroll_bar.h"
#include "controls/scrolling/zoomer.h"
#include "controls/text/combo_edit.h"
#include "controls/text/edit.h"
#include "controls/values/knob.h"
#include "controls/values/switcher.h"
#include "controls/values/tracker.h"
#include "controls/values/vertical_dragging.h"
#include "dialogs/color/color_button.h"
#include "dialogs/color/color_editor.h"
#include "dialogs/files/directory_tree.h"
#include "dialogs/files/file_list_box.h"
#include "dialogs/files/file_selector.h"
#include "dialogs/vector_editor.h"
#include "graphs/graph_editor.h"
#include "gui/layout/layouts.h"
#include "siggen/signal_generator_editor.h"

namespace {

template <typename Kind>
constexpr YXmlElement Layout(const char* name) {
    return {.name = name, .make_layout = [](YControl& owner) -> YLayout& { return owner.AddLayout<Kind>(); }};
}

template <typename Kind>
constexpr YXmlElement Control(const char* name) {
    return {name, [](YControl& parent) -> YControl& { return parent.Add<Kind>(); }};
}

template <typename Kind, YTextFlags kFlags = TextVCenter | TextSingleLine>
constexpr YXmlElement WithText(const char* name) {
    return {name, [](YControl& parent) -> YControl& { return parent.Add<Kind>("", YContent("", kFlags)); }};
}

template <typename Kind>
constexpr YXmlElement WithKeyboardButton(const char* name) {
    return {name, [](YControl& parent) -> YControl& { return parent.Add<Kind>("", "", true); }};
}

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

std::span<const YXmlElement> YXmlVocabulary() { return kElements; }
