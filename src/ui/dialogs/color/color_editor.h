#pragma once

#include <functional>
#include <optional>

#include "ui/controls/basic/check_box.h"
#include "ui/controls/basic/panel.h"

class YColorEditorField;
class YEdit;
class YPresetControls;

// The panel in which a colour is picked: palette, field, sliders, hexadecimal text, clipboard and presets. It edits its
// own colour, or an owner's variable that outlives it, and posts OnNotify for each change by the user.
class YColorEditor : public YPanel {
public:
    explicit YColorEditor(YControl* parent, const YString& id = {}, YColor color = kYWhite);
    YColorEditor(YControl* parent, const YString& id, YColor* variable);
    ~YColorEditor() override;

    YColor GetColor() const { return color_.Get(); }
    void SetColor(YColor color);              // writes a bound variable; notifies nobody
    void SetColorVariable(YColor* variable);  // null: back to its own

    void CopyToClipboard() const;
    void PasteFromClipboard();

    void LoadFromXml(YXMLItem& element) override;
    YSize GetMinimalSize() override;
    void Paint(YDrawer& drawer) override;
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;  // a bound colour is its owner's, and isn't restored

private:
    void AddCaptionButtons();
    void AddPalette();
    void AddSwatch(YLayout& layout, YColor color);
    void AddSliders();
    void AddSlider(YLayout& grid, const YString& id, uint8_t& channel, void (YColorEditor::*on_change)());

    void ShowColor();
    void TakeUsersColor(YColor color);
    void OnRGBChanged() { TakeUsersColor(channels_); }
    void OnHSVChanged();
    void OnFieldModeChanged();
    bool KeepsColorInState() const { return SavesValues() && !color_.IsBound(); }

    YControlVariable<YColor> color_;
    // What the sliders and the field edit. A grey keeps the hue that was there, and black the saturation too.
    YColor channels_;
    YHSV hsv_{255, 255, 255};

    YColorEditorField* field_ = nullptr;
    std::vector<YControl*> sliders_;
    std::vector<YCheckBox*> mode_boxes_;  // by the field's mode
    YCheckBoxGroup mode_group_;
    YEdit* hex_ = nullptr;
    std::unique_ptr<YPresetControls> presets_;
};

// The editor in the modal window "Select a color". `on_change` hears every colour on the way. Nothing unless the user
// ends with OK; any control may be gone by then.
std::optional<YColor> YSelectColor(YControl& owner, const YString& window_id, YColor color,
                                   const std::function<void(YColor)>& on_change = {});
