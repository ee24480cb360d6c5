#pragma once

#include "base/streams/files/category_cache.h"
#include "ui/gui/control/control.h"

class YButton;
class YListBox;

// A column of buttons for each category of a set, one for each of its values. They change the owner's masks in place,
// and every showing of those raises OnNotify. Without masks they are disabled. Set and masks outlive the control.
class YCategorizerStateEditor : public YControl {
public:
    YCategorizerStateEditor(YControl* parent, const YString& id, YCategoryCache* set, YCategoryCache::Masks* state);

    void UpdateGroup(int32_t group);  // its buttons show the state
    void ShowState();                 // after the owner has changed it

protected:
    virtual void UpdateControls();

    YCategoryCache& set_;
    YCategoryCache::Masks* const state_;

private:
    void AddGroup(YLayout& strip, int32_t group);
    void OnButtonClick(int32_t group, int32_t value);

    std::vector<std::vector<YButton*>> buttons_;  // by group and value
};

// Beside the buttons, a list of the presets that match them.
class YCategorizerItemSelector : public YCategorizerStateEditor {
public:
    YCategorizerItemSelector(YControl* parent, const YString& id, YCategoryCache* set, YCategoryCache::Masks* state);

    YEvent<YOnNotifyParams> ItemChosen;  // by a click or a double click in the list

    void SelectByName(const YString& path);  // the first whose file has that name, in any folder; tells nobody
    YString GetSelectedItemName() const;     // its path in the set's folder; empty when there is none

    void RecalculateLayout() override;

private:
    void UpdateControls() override;

    YListBox& list_;
    std::vector<YString> names_;  // of the list's rows
};
