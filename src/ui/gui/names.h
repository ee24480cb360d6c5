/*
 * Pairs enumerations of the user interface with the names that texts use for them. The two are
 * tied by position alone: an enumerator's number is the place of its name in the list, so both
 * must keep the same order. ToIdentifier and ParseIdentifier translate through the index inside.
 * Code that must notice an unknown name goes to Index() instead, as YParseAlignment does.
 */
#pragma once

#include <cstdint>

#include "base/core/text/name_index.h"

// An enumeration's names, as skins, mark-up and descriptions of windows spell them.
template <typename Enum, size_t N>
class YEnumNames {
public:
    // Counts names, not enumerators: 11 for YAlignment, where two are placeholders and Fill has
    // none.
    static constexpr size_t kCount = N;

    // The first argument only tells the compiler which enumeration is meant; its value isn't used.
    // Being consteval, the constructor runs at compile time, so the tables need no set-up when the
    // program starts.
    template <size_t... Lengths>
    consteval YEnumNames(Enum, const char (&... names)[Lengths]) : index_(names...) {}

    // The value has to have a name: YAlignment::Fill, 16, lies beyond its list of 11.
    const YString& ToIdentifier(Enum value) const { return index_.ToName(static_cast<int>(value)); }
    // Ignores case. An unknown name stands for the first value.
    Enum ParseIdentifier(const YString& text) const { return static_cast<Enum>(index_.Parse(text)); }
    // Its Find gives a negative number for an unknown name, where ParseIdentifier gives the first
    // value.
    const YEnumNameIndex<N>& Index() const { return index_; }

private:
    YEnumNameIndex<N> index_;
};

// Needed because the constructor's arguments don't mention N; here it becomes the number of
// literals given.
template <typename Enum, size_t... Lengths>
YEnumNames(Enum, const char (&... names)[Lengths]) -> YEnumNames<Enum, sizeof...(Lengths)>;

// clang-format off

// The kind of background that the style paints for a control, and whose sizes it has. Empty paints nothing at all.
enum class YControlType : int32_t {
    // Empty comes first, so a misspelt type read by ParseIdentifier paints nothing.
    Empty, NoBackground, Window, Panel, Control, Static, Button, CaptionButton, CheckBox, Tracker, Rotator, Knob,
    HScrollBar, VScrollBar, Edit, Switcher, ProgressBar, ListBox, TreeControl, TabSet, Menu, MenuBar
};
// Counting from 0, "button" is at place 6, which is the value of Button.
inline constexpr YEnumNames kYControlTypeNames(YControlType{},
    "empty", "nobackground", "window", "panel", "control", "static", "button", "captionbutton", "checkbox", "tracker",
    "rotator", "knob", "hscrollbar", "vscrollbar", "edit", "switcher", "progressbar", "listbox", "treecontrol",
    "tabset", "menu", "menubar");

enum class YCaptionType : int32_t { None, Small, Normal, Large };
inline constexpr YEnumNames kYCaptionTypeNames(YCaptionType{}, "none", "small", "normal", "large");

// How a dialog was left.
enum class YModalValue : int32_t { None, Ok, Cancel, Yes, No };
inline constexpr YEnumNames kYModalValueNames(YModalValue{}, "none", "ok", "cancel", "yes", "no");

enum class YCheckBoxState : int32_t { Off, On, Grayed };
inline constexpr YEnumNames kYCheckBoxStateNames(YCheckBoxState{}, "off", "on", "grayed");

// Hollow is invisible.
enum class YStdCursor : int32_t {
    Arrow, Wait, Cross, IBeam, Link, No, Pen, Eraser, Selection, Move, Size, ArrowUD, ArrowLR, Hollow
};
// An unknown name gives the arrow, not the invisible Hollow, which stands last.
inline constexpr YEnumNames kYStdCursorNames(YStdCursor{},
    "arrow", "wait", "cross", "ibeam", "link", "no", "pen", "eraser", "selection", "move", "size", "arrowud",
    "arrowlr", "hollow");

enum class YStdFont : int32_t { Normal, Bold, Italic, Small, Large1, Large2, Large3, Large4 };
// These aren't the tags of the mark-up: its parser has a table of its own, where l1 stands for
// Large1.
inline constexpr YEnumNames kYStdFontNames(YStdFont{},
    "normal", "bold", "italic", "small", "large1", "large2", "large3", "large4");

enum class YStdBitmap : int32_t { Yes, No, Notice, Question, Exclamation };
inline constexpr YEnumNames kYStdBitmapNames(YStdBitmap{}, "yes", "no", "notice", "question", "exclamation");

enum class YStdColor : int32_t { Text, Shape, Red, Green, Blue };
// The mark-up's colour tags lead to each of these except Shape.
inline constexpr YEnumNames kYStdColorNames(YStdColor{}, "text", "shape", "red", "green", "blue");

// Distances and sizes that the style decides, in pixels.
enum class YStdMetric : int32_t {
    XSpaceInContent, YSpaceInContent, XBorderInContent, YBorderInContent, DefLayoutSpace, DefGridLayoutSpace,
    ScrollerLayoutSpace, LabelSpace, DefaultListBoxItemHeight, ListBoxItemCheckBoxSize, DefaultTreeItemHeight,
    TreeItemCheckBoxSize, TabSetLeftSize, TabSetRightSize, TabSetOverlapSize, MenuBarLeftSize, MenuBarRightSize,
    MenuBarOverlapSize, MaxStdIconSizeX, MaxStdIconSizeY, MaxStdBitmapSizeX, MaxStdBitmapSizeY, HSplitterSize,
    VSplitterSize, WindowBorderSizeX, WindowBorderSizeY
};
inline constexpr YEnumNames kYStdMetricNames(YStdMetric{},
    "xspaceinycontent", "yspaceinycontent", "xborderinycontent", "yborderinycontent", "deflayoutspace",
    "defgridlayoutspace", "scrollerlayoutspace", "labelspace", "defaultlistboxitemheight", "listboxitemcheckboxsize",
    "defaulttreeitemheight", "treeitemcheckboxsize", "tabsetleftsize", "tabsetrightsize", "tabsetoverlapsize",
    "menubarleftsize", "menubarrightsize", "menubaroverlapsize", "maxstdiconsizex", "maxstdiconsizey",
    "maxstdbitmapsizex", "maxstdbitmapsizey", "hsplittersize", "vsplittersize", "windowbordersizex",
    "windowbordersizey");

// A new icon in the middle moves the numbers of all those after it, so its name has to go in at
// the same place below, or the later names stand for the wrong icons.
enum class YStdIcon : int32_t {
    Left, Right, Up, Down, LeftThick, RightThick, UpThick, DownThick, LeftThin, RightThin, UpThin, DownThin,
    RightTriangle, LeftTriangle, UpTriangle, DownTriangle, Add, Delete, Replace, MoveUp, MoveDown, Duplicate, Merge,
    Report, List, Eye, Rotate, Plus, Minus, Mul, Div, Close, Maximize, Unmaximize, Minimize, FullScreen, Help,
    Collapse, CollapseH, Load, Save, SaveAs, DeleteFile, Download, Upload, Export, Import, Directory, DirectoryUp, Ok,
    Cancel, Default, Enable, Pencil, Selector, Eraser, Hand, Aim, Arrow, Undo, Redo, SnapHorizontal, SnapVertical,
    Grid, FadeOut, FadeIn, Lock, Unlock, Clipboard, ClipboardCopy, ClipboardPaste, Play, Mute, Pause, Record, Start,
    Stop, Repeat, RewindLeft, RewindRight, NextSong, PrevSong, Input, SideChain, Output, InvertPhase, Eject, Panic,
    Sound, ZoomIn, ZoomOut, ZoomDefault, Parallel, Serial, Swap, Feedback, Bullet1, Bullet2, Bullet3, CheckBoxOff,
    CheckBoxOn, CheckBoxGrayed, Www, Mail, Message, Phone, Video, Audio, Midi, Facebook, Twitter, Youtube, ThumbUp,
    ThumbDown, StarFull, StarEmpty, HeartFull, HeartEmpty, Presets, Randomize, Process, Settings, Menu, Reset, Analyse,
    Normalize, Search, DragNDrop, Keyboard, Tap, Style, Eq, Graph, Clock, Layout, Morphing, Network, Link, Bypass,
    User, Signal, Pin, PaperClip, Bell, Book
};
// The length of the list isn't compared with the enumeration, so a forgotten name shows only in
// later names that are off by one.
inline constexpr YEnumNames kYStdIconNames(YStdIcon{},
    "left", "right", "up", "down", "leftthick", "rightthick", "upthick", "downthick", "leftthin", "rightthin",
    "upthin", "downthin", "righttriangle", "lefttriangle", "uptriangle", "downtriangle", "add", "delete", "replace",
    "moveup", "movedown", "duplicate", "merge", "report", "list", "eye", "rotate", "plus", "minus", "mul", "div",
    "close", "maximize", "unmaximize", "minimize", "fullscreen", "help", "collapse", "collapseh", "load", "save",
    "saveas", "deletefile", "download", "upload", "export", "import", "directory", "directoryup", "ok", "cancel",
    "default", "enable", "pencil", "selector", "eraser", "hand", "aim", "arrow", "undo", "redo", "snaphorizontal",
    "snapvertical", "grid", "fadeout", "fadein", "lock", "unlock", "clipboard", "clipboardcopy", "clipboardpaste",
    "play", "mute", "pause", "record", "start", "stop", "repeat", "rewindleft", "rewindright", "nextsong", "prevsong",
    "input", "sidechain", "output", "invertphase", "eject", "panic", "sound", "zoomin", "zoomout", "zoomdefault",
    "parallel", "serial", "swap", "feedback", "bullet1", "bullet2", "bullet3", "checkboxoff", "checkboxon",
    "checkboxgrayed", "www", "mail", "message", "phone", "video", "audio", "midi", "facebook", "twitter", "youtube",
    "thumbup", "thumbdown", "starfull", "starempty", "heartfull", "heartempty", "presets", "randomize", "process",
    "settings", "menu", "reset", "analyse", "normalize", "search", "dragndrop", "keyboard", "tap", "style", "eq",
    "graph", "clock", "layout", "morphing", "network", "link", "bypass", "user", "signal", "pin", "paperclip", "bell",
    "book");

enum class YVerticalObjectLayout : int32_t { Top, Center, Bottom };
// The names are capitalized, but parsing ignores case, so "center" works too.
inline constexpr YEnumNames kYVerticalObjectLayoutNames(YVerticalObjectLayout{}, "Top", "Center", "Bottom");

// Whether what lies on a face is drawn for a dark or for a light ground.
enum class YInversion : int32_t { NotInverted, Inverted, ByTheParent, Automatic };
inline constexpr YEnumNames kYInversionNames(YInversion{}, "Not inverted", "Inverted", "By the parent", "Automatic");

// Which kind of control editors use for their values.
enum class YEditorMode : int32_t { Sliders, Knobs, Buttons };
inline constexpr YEnumNames kYEditorModeNames(YEditorMode{}, "Sliders", "Knobs", "Buttons");

// Where something lies in a larger rectangle: one bit for each edge that it touches. Fill stretches it over all. 3 and
// 7 are no alignments; "yyy" and "xxx" only stand in their places.
enum class YAlignment : uint8_t {
    // Bits add up: Left, 1, and Top, 4, make LeftTop, 5. A direction without a bit is centred, so
    // Center is 0.
    Center = 0, Left = 1, Right = 2,
    Top = 4, LeftTop = 5, RightTop = 6,
    Bottom = 8, LeftBottom = 9, RightBottom = 10,
    // A bit of its own, not all four edges: YTouches() finds no edge in it. It has no name in the
    // list below.
    Fill = 16,
};
// The horizontal part comes first. The placeholders keep the places in step: without the one at 3,
// "center,top" would stand for 3 instead of 4.
inline constexpr YEnumNames kYAlignmentNames(YAlignment{},
    "center,center", "left,center", "right,center", "yyy", "center,top", "left,top", "right,top", "xxx",
    "center,bottom", "left,bottom", "right,bottom");

// clang-format on

constexpr bool YTouches(YAlignment alignment, YAlignment edge) {
    // One common bit is enough: LeftTop and RightTop, 5 and 6, share 4, the top. Center as the
    // edge gives false for any alignment.
    return (static_cast<uint8_t>(alignment) & static_cast<uint8_t>(edge)) != 0;
}
// ParseIdentifier would turn an unknown name into Center without a word.
YAlignment YParseAlignment(const YString& text);  // throws for an unknown name
