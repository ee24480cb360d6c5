#pragma once

#include "ui/controls/text/edit.h"

// An edit with a menu of texts to choose from, opened by its button or by Up or Down. A choice notifies nobody.
class YComboEdit : public YEdit {
public:
    explicit YComboEdit(YControl* parent, const YString& id = {}, const YString& text = {});

    void SetItems(YStringList items);

    void LoadFromXml(YXMLItem& element) override;
    bool OnMessage(const YSystemEvent& event) override;
    void GenerateDoc(YXMLItem& doc) override;

private:
    void ShowItems();

    YStringList items_;
    YPopup items_menu_;
};
