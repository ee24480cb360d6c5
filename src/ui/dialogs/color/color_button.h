#pragma once

#include "ui/controls/basic/button.h"

// A push button that shows a colour: its own, or an owner's variable that outlives it.
class YColorButton : public YButton {
public:
    explicit YColorButton(YControl* parent, const YString& id = {}, YColor color = kYWhite);
    YColorButton(YControl* parent, const YString& id, YColor* variable);

    YColor GetColor() const { return color_.Get(); }
    void SetColor(YColor color);              // writes a bound variable; notifies nobody
    void SetColorVariable(YColor* variable);  // null: back to its own

    void LoadFromXml(YXMLItem& element) override;
    YSize GetMinimalSize() override;
    void Paint(YDrawer& drawer) override;
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;  // a bound colour is its owner's, and isn't restored

private:
    bool KeepsColorInState() const { return SavesValues() && !color_.IsBound(); }

    YControlVariable<YColor> color_;
};

// Opens the colour editor when it is clicked, and follows it. Posts OnNotify for each change, and once more when the
// window has closed; unless that was with OK, the colour is then the old one again.
//
//     panel.Add<YColorSelectButton>("Color", &settings.color).OnNotify.AddHandler<&YMeterEditor::Apply>(*this);
class YColorSelectButton : public YColorButton {
public:
    explicit YColorSelectButton(YControl* parent, const YString& id = {}, YColor color = kYWhite);
    YColorSelectButton(YControl* parent, const YString& id, YColor* variable);

private:
    void SelectColor();
};
