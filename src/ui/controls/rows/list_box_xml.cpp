// A list's description, its stored state and its help.

#include "ui/controls/control_doc.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/rows/text_index.h"
#include "ui/gui/xml_attributes.h"

void YListBox::LoadListAttributes(YXMLItem& element) {
    YListBoxBase::LoadFromXml(element);
    ReadLowestBit(element, "multiselect", multi_select);
    ReadLowestBit(element, "selectonmove", select_on_move);
    ReadLowestBit(element, "itemmovable", item_movable);
    SetColumnCount(YIntegerAttribute(element, "columncount").value_or(column_count_));
    SetColumnWidth(YIntegerAttribute(element, "columnwidth").value_or(column_width_));
    ReadLowestBit(element, "computecolumncount", compute_column_count_);
    SetSelected(YIntegerAttribute(element, "selected").value_or(-1));
}

void YListBox::LoadFromXml(YXMLItem& element) {
    LoadListAttributes(element);
    for (YXMLItemIterator items(element, "item"); const YXMLItem* its_element = items.Next();) {
        auto item = std::make_unique<YListBoxItem>(YRowItem::LeftAligned());
        item->LoadFromXml(*its_element);
        AddItem(std::move(item));
    }
    SetSelected(YIntegerAttribute(element, "selected").value_or(-1));
    ReadLowestBit(element, "checkboxes", item_checks);
}

// Items are stored by their texts, so a state survives a change of the list.
bool YListBox::SaveState(YXMLItem& state) {
    bool written = YControl::SaveState(state);
    if (!SavesValues() || items_.IsEmpty()) return written;
    if (const YString text = GetItem(current_).GetText(); !text.IsEmpty()) {
        state.SetAttribute("selected", text);
        written = true;
    }
    for (const auto& item : items_) {
        const uint8_t check = item_checks && item->OwnsCheck() ? item->GetCheck() : 0;
        const bool selected = multi_select && item->features.selected;
        if ((!check && !selected) || item->GetText().IsEmpty()) continue;
        YXMLItem* its_state = state.AddSubItem("item");
        its_state->SetAttribute("id", item->GetText());
        if (check) its_state->SetAttributeInt("check", check);
        if (selected) its_state->SetAttributeInt("selected", 1);
        written = true;
    }
    return written;
}

void YListBox::LoadState(YXMLItem& state) {
    const YWeak alive(this);
    YControl::LoadState(state);
    if (!alive || !SavesValues()) return;
    ClearItemMarks();
    RepaintRows();
    SetSelected(FindItemByText(state.GetAttribute("selected")), true);
    if (!item_checks && !multi_select) return;

    const YTextIndex texts(items_);
    for (YXMLItemIterator items(state, "item"); const YXMLItem* its_state = items.Next();) {
        const int32_t index = texts.Find(its_state->GetAttribute("id"));
        if (index < 0) continue;
        if (ShowsCheckBox(GetItem(index).features) && GetItem(index).OwnsCheck()) {
            SetItemCheck(index, YIntegerAttribute(*its_state, "check").value_or(0) & 3);
        }
        SetItemSelected(index, YIntegerAttribute(*its_state, "selected").value_or(0) != 0, true);
    }
}

void YListBox::GenerateDoc(YXMLItem& doc) {
    YControl::GenerateDoc(doc);
    const auto only_if = [](bool applies, const YString& sentence) { return applies ? sentence : YString(); };
    YDescribeControl(
        doc, multi_select ? YString("Multi-selection listbox") : YString("Listbox"), {},
        {"<control>Left mouse button</control> selects an item. If you click on a check-box, the item will be "
         "checked/unchecked.",
         only_if(item_movable,
                 "<control>Left mouse button drag</control> changes the order of items by moving selected item(s)."),
         "<control>Mouse-wheel</control> scrolls the view.",
         "<control>Arrow keys</control>, <control>page-up</control> and <control>page-down</control> move the "
         "selection.",
         "<control>Space</control> checks or unchecks selected item(s).",
         "<control>Home</control> key selects the first item, <control>End</control> selects the last one.",
         only_if(multi_select, "<control>Click with Ctrl</control> switches items selection state."),
         only_if(multi_select,
                 "<control>Click with Shift</control> selects all items from the clicked one to the selected one.")});
}
