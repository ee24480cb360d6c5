#pragma once

#include "base/values/unit_values.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/basic/progress_bar.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/containers/tab_set.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/rows/tree_control.h"
#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/controls/values/knob.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/controls/values/selector.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/layout/layouts.h"

// A window with a control of every kind that the style has a skin for.
class Gallery : public YWindow {
public:
    Gallery() : YWindow(nullptr, "Gallery", "Gallery") {
        flags.auto_save_state = false;
        SetHelp("All controls");
        AddCaptionButton(std::make_unique<YCaptionButton>(YString("Presets"), YContent("Presets", YStdIcon::Presets)));
        AddCaptionButton(
            std::make_unique<YCaptionButton>(YString("Bypass"), YContent("Bypass", YStdIcon::Bypass), true, true));

        YTabSet& tabs = AddLayout<YLayoutTop>().Add(Add<YTabSet>("Tabs"));
        for (const YString& name : {YString("Edit"), YString("Analyzer"), YString("Settings")}) tabs.AddItem(name);
        auto& columns = AddLayout<YLayoutHorizontal>();
        AddSwitches(columns.Add(AddPanel("Switches", YCaptionType::Normal)));
        AddValues(columns.Add(AddPanel("Values", YCaptionType::Normal)));
        AddRows(columns.Add(AddPanel("Rows", YCaptionType::Small)));
    }

private:
    YPanel& AddPanel(const YString& name, YCaptionType size) {
        YPanel& panel = Add<YPanel>(name, true);
        panel.SetCaption(name, size);
        panel.flags.collapsable = true;
        return panel;
    }

    static void AddSwitches(YPanel& panel) {
        const auto row = [&]() -> YLayout& { return panel.AddLayout<YLayoutTop>(); };
        row().Add(panel.Add<YButton>("Button", YContent("Analyse target", YStdIcon::Analyse)));
        YButton& on = row().Add(panel.Add<YButton>("On", YContent("Equalize", YStdIcon::Process)));
        on.switchable = true;
        on.SetSwitched(true);
        row().Add(panel.Add<YButton>("Disabled", "Disabled")).SetEnabled(false);
        row().Add(panel.Add<YCheckBox>("Checked", "Checked", YCheckBoxState::On));
        row().Add(panel.Add<YCheckBox>("Unchecked", "Unchecked", YCheckBoxState::Off));
        row().Add(panel.Add<YCheckBox>("Grayed", "Grayed", YCheckBoxState::Grayed));
        row().Add(panel.Add<YCheckBox>("Radio", "Radio", YCheckBoxState::On)).radio_button = true;
        YSelector& selector = row().Add(panel.Add<YSelector>("Selector"));
        for (const YString& name : {YString("Left"), YString("Mid"), YString("Right")}) selector.AddItem(name);
        row().Add(panel.Add<YProgressBar>("Progress")).SetPosition(40);
        row().Add(panel.Add<YScrollBar>("ScrollBar", YDirection::Horizontal)).SetRange(0, 100, 20, 40);
    }

    static void AddValues(YPanel& panel) {
        const auto gain = [](double decibels) { return std::make_unique<YValueGain>(decibels, -24, 24); };
        AddValueControl(panel, YEditorMode::Buttons, "Button", "ValueButton", gain(3));
        AddValueControl(panel, YEditorMode::Sliders, "Slider", "Tracker", gain(6));
        AddValueControl(panel, YEditorMode::Knobs, "Knob", "Knob", gain(9));
        AddValueControl(panel, YEditorMode::Knobs, "Disabled", "DisabledKnob", gain(-12)).SetEnabled(false);
        AddWithLabel(panel, "Rotator", panel.Add<YRotator>("Rotator", gain(12)));
        AddWithLabel(panel, "Mark-up",
                     panel.Add<YStatic>("Text", YContent::FromSTML("<name>Name</name> and <b>bold</b>")));
    }

    static void AddRows(YPanel& panel) {
        auto& column = panel.AddLayout<YLayoutVertical>();
        YListBox& list = column.Add(panel.Add<YListBox>("List"));
        list.item_checks = true;
        for (int i = 1; i < 20; ++i) list.AddItem(std::make_unique<YStringListBoxItem>("Band " + YString::FromInt(i)));
        list.SetItemCheck(0, YItemFeatures::kChecked);
        list.SetSelected(1);

        YTreeControlItem& root = column.Add(panel.Add<YTreeControl>("Tree")).CreateRoot();
        root.content = "Presets";
        for (const YString& name : {YString("Mastering"), YString("Vocals")}) {
            auto& folder = root.AddChild(std::make_unique<YTreeControlItem>(YContent(name, YStdIcon::Directory)));
            folder.AddChild(std::make_unique<YTreeControlItem>(YContent("Bright")));
            folder.features.open = folder.Parent()->LoadedChildren().size() == 1;
        }
    }
};
