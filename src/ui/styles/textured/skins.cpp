#include "ui/styles/textured/skins.h"

namespace {

YButtonSkin LoadButtonSkin(const YSkinReader& reader, const YXMLItem& section) {
    return {reader.LoadChild(section, "image"),
            {YReadPixels(section, "contentmovex"), YReadPixels(section, "contentmovey")}};
}

YTabSetSkin LoadTabSetSkin(const YSkinReader& reader, const YXMLItem& section) {
    return {reader.LoadChild(section, "image"), reader.LoadChild(section, "item"),
            reader.LoadChild(section, "selecteditem")};
}

YRowSkin LoadRowSkin(const YSkinReader& reader, const YXMLItem& section) {
    return {reader.LoadChild(section, "selector"), reader.LoadChild(section, "selecteditem")};
}

// Marks are never enlarged, so a skin may draw them once for each zoom: "tick-28" is "tick" at 28 pixels.
YAlphaMask LoadMark(const YSkinReader& reader, const YString& id) {
    YAlphaMask plain = YLoadStyleMask(reader.package, id);
    for (int size = reader.zoom.Y(plain.Size().height); size > plain.Size().height; --size) {
        const YString larger = id + "-" + YString::FromInt(size);
        if (reader.package.HasResource(larger)) return YLoadStyleMask(reader.package, larger);
    }
    return plain;
}

}  // namespace

YSkins::YSkins(const YSkinReader& reader, const YXMLItem& description) {
    const auto section = [&](const YString& name) -> const YXMLItem& { return YChildOrEmpty(description, name); };
    window = {reader, section("window")};
    panel = {reader, section("panel")};
    control = {reader, section("control")};
    edit = {reader, section("edit")};
    menu = {reader, section("menu")};
    button = LoadButtonSkin(reader, section("button"));
    caption_button = LoadButtonSkin(reader, section("captionbutton"));
    radio_button = {reader, section("radiobutton")};
    check_box = {reader, section("checkbox")};
    tracker = {reader, section("tracker")};
    progress_bar = {reader, section("progressbar")};
    rotator = {reader, section("rotator")};
    knob = {reader, section("knob")};
    h_scroll_bar = {reader, section("hscrollbar")};
    v_scroll_bar = {reader, section("vscrollbar")};
    tab_set = LoadTabSetSkin(reader, section("tabset"));
    menu_bar = LoadTabSetSkin(reader, section("menubar"));

    const YXMLItem& marks = section("controlcheckbox");
    mark_on = LoadMark(reader, marks.GetRequiredAttribute("iconon"));
    mark_off = LoadMark(reader, marks.GetRequiredAttribute("iconoff"));
    mark_grayed = LoadMark(reader, marks.GetRequiredAttribute("icongrayed"));
    mark_alpha = YReadPixels(marks, "alpha", mark_alpha);
    list_row = LoadRowSkin(reader, section("listcontrol"));
    menu_row = LoadRowSkin(reader, section("menu"));
    tree_cross_inset = YReadPixels(section("treecontrol"), "parentcrossoffset", tree_cross_inset);
    tree_line_alpha = YReadByte(section("treecontrol"), "linealpha", tree_line_alpha);
    tree_lines_inverted = YReadPixels(section("treecontrol"), "invertlinecolor");
    v_splitter = reader.LoadChild(section("splitter"), "vimage");
    h_splitter = reader.LoadChild(section("splitter"), "himage");
    AssignToTypes();
}

void YSkins::AssignToTypes() {
    using enum YControlType;
    // clang-format off
    const struct {
        YControlType type;
        const YElementSet &frame, &behind_text;
        const YWindowSkin* window = nullptr;
    } rows[] = {
        {Window,        window.image,         window.image,              &window},
        {Panel,         panel.image,          panel.image,               &panel},
        {Control,       control.image,        control.image,             &control},
        {ListBox,       control.image,        control.image,             &control},
        {TreeControl,   control.image,        control.image,             &control},
        {Edit,          edit.image,           edit.image,                &edit},
        {Switcher,      edit.image,           edit.image,                &edit},
        {Menu,          menu.image,           menu.image,                &menu},
        {Button,        button.image,         button.image},
        {CaptionButton, caption_button.image, caption_button.image},
        {CheckBox,      check_box.image,      check_box.image},
        {Tracker,       tracker.Image(),      tracker.BehindText()},
        {ProgressBar,   progress_bar.Image(), progress_bar.BehindText()},
        {Rotator,       rotator.Image(),      rotator.BehindText()},
        {Knob,          knob.Image(),         knob.BehindText()},
        {HScrollBar,    h_scroll_bar.image,   h_scroll_bar.image},
        {VScrollBar,    v_scroll_bar.image,   v_scroll_bar.image},
        {TabSet,        tab_set.image,        tab_set.selected_item},
        {MenuBar,       menu_bar.image,       menu_bar.selected_item},
    };
    // clang-format on
    for (const auto& row : rows) {
        by_type_[row.type] = {&row.frame, &row.behind_text, row.window, row.frame.border, row.frame.content_offset};
    }

    // A border is as wide on both sides, so the mark gets half of its room from that and half from moving the label.
    const int half_mark = (check_box.on.Size().width + 1 + check_box.content_space) / 2;
    by_type_[CheckBox].border.width += half_mark;
    by_type_[CheckBox].content_offset.x += half_mark;
}

const YKnobSkin* YSkins::FindKnob(YControlType type) const {
    if (type == YControlType::Knob) return &knob;
    return type == YControlType::Rotator ? &rotator : nullptr;
}

void YSkins::RaiseSizes(YStyleTables& tables) const {
    using enum YControlType;
    auto& sizes = tables.sizes;
    for (const YControlType type :
         {Panel, Control, Edit, Menu, Button, CaptionButton, CheckBox, HScrollBar, VScrollBar, TabSet, MenuBar}) {
        sizes[type].Raise(Of(type).frame->Size());
    }
    sizes[CheckBox].Raise(check_box.on.Size().Max(radio_button.on.Size()).Max(radio_button.image.Size()));
    sizes[TabSet].Raise(tab_set.item.Size());
    sizes[MenuBar].Raise(menu_bar.item.Size());
    sizes[Tracker].Raise(tracker.MinimalSize());
    sizes[ProgressBar].Raise(progress_bar.MinimalSize());
    for (const YControlType type : {Rotator, Knob}) {
        const YSize text = FindKnob(type)->ValueButtonSize();
        sizes[type].minimal = text;
        sizes[type].standard = sizes[type].standard.Max({text.width, tables.zoom.Y(text.height)});
    }
    sizes.ForEach([&](YControlType type, const YString&, YControlSizes& size) {
        if (Of(type).frame && type != Window) size.layout_border = Of(type).frame->layout_border;
    });
}
