#include "ui/controls/text/combo_edit.h"

#include "base/streams/xml/xml_item.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/menus/menu.h"
#include "ui/gui/layout/stack_layouts.h"

YComboEdit::YComboEdit(YControl* parent, const YString& id, const YString& text) : YEdit(parent, id, text, true) {
    YButton& button = AddLayout<YLayoutRight>().Add(Add<YButton>("Menu", YStdIcon::DownTriangle));
    button.flags.use_parent_help = true;
    button.OnButtonClick.AddHandler<&YComboEdit::ShowItems>(*this);
}

void YComboEdit::SetItems(YStringList items) {
    items_menu_.Cancel();
    items_ = std::move(items);
}

void YComboEdit::ShowItems() {
    YMenu& menu = items_menu_.Open<YMenu>();
    int64_t index = 0;
    for (const YString& item : items_) menu.AddItem(YContent(item), index++);
    menu.SetSelected(items_.FindNoCase(GetText()));
    menu.OnCloseNotify.AddHandler(*this, [this, &menu] {
        if (menu.ChosenId() >= 0) SetText(items_[static_cast<int32_t>(menu.ChosenId())]);
    });
    menu.ShowModeless(this);
}

bool YComboEdit::OnMessage(const YSystemEvent& event) {
    items_menu_.Observe(event);
    if (!event.IsKeyboard() || (event.key_code != YKey::Up && event.key_code != YKey::Down)) {
        return YEdit::OnMessage(event);
    }
    if (event.kind == YSystemEvent::KeyDown) ShowItems();
    return true;
}

void YComboEdit::LoadFromXml(YXMLItem& element) {
    YEdit::LoadFromXml(element);
    YStringList items;
    YXMLItemIterator described(*element.GetOrAddSubItem("items"), "item");
    while (const YXMLItem* item = described.Next()) items.Append(item->GetRequiredAttribute("text"));
    SetItems(std::move(items));
}

void YComboEdit::GenerateDoc(YXMLItem& doc) {
    YEdit::GenerateDoc(doc);
    YDescribeControl(doc, "Combo-edit",
                     "Combo-edit control is editable like normal editor, however you can use button located on the "
                     "right side to show a menu containing predefined values ",
                     {"<control>Up, Down or Space key</control> or a click on the button shows the menu."});
}
