#pragma once

#include <array>
#include <optional>
#include <vector>

#include "ui/controls/basic/control_content.h"
#include "ui/controls/variable.h"

class YCheckBoxGroup;

// A check mark with its label. The left press or Enter toggles it and posts OnNotify. The style paints the mark.
//
//     panel.Add<YCheckBox>("Loop", "Loop", &settings.loop);  // a bool, or a number for three states
class YCheckBox : public YControlContent {
public:
    using Variable = YVariablePointer<int32_t>;

    explicit YCheckBox(YControl* parent, const YString& id = {}, YContent label = {}, Variable state = nullptr);
    YCheckBox(YControl* parent, const YString& id, YContent label, YCheckBoxState state);

    bool three_state = false;
    bool radio_button = false;
    YCheckBoxState default_state;                         // at first the one that it was made with
    std::array<std::optional<YContent>, 3> state_images;  // by state; in place of the style's mark

    YCheckBoxState GetState() const;
    bool IsChecked() const { return GetState() == YCheckBoxState::On; }
    // Neither notifies. A group selects the member whose state changes.
    void SetStateVariable(Variable variable);
    void SetStateVariable(YCheckBoxState state);
    void SetChecked(bool checked) { SetStateVariable(checked ? YCheckBoxState::On : YCheckBoxState::Off); }
    void Toggle();

    bool LooksLikeRadioButton() const { return radio_button || group_; }
    const YContent* GetStateImage(YCheckBoxState state) const;  // null: none. Throws for an invalid state

    void LoadFromXml(YXMLItem& element) override;
    bool OnMessage(const YSystemEvent& event) override;
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;
    void ResetState() override;

private:
    friend class YCheckBoxGroup;

    bool StoreState(YCheckBoxState state);  // without asking the group; answers whether it has changed
    void RestoreState(YCheckBoxState state);

    YControlVariable<int32_t> state_;
    YWeak<YCheckBoxGroup> group_;
};

// Check boxes of which the one that was switched last is on. Group and members may go in any order.
class YCheckBoxGroup : public YWeakTarget {
public:
    void Add(YCheckBox& member);
    void Select(YCheckBox& member);
    YCheckBox* Current() const { return current_; }

private:
    std::vector<YWeak<YCheckBox>> members_;
    YWeak<YCheckBox> current_;
};

// Its label is a bold title above an explanation. Both are mark-up.
class YCheckBoxWithInfo : public YCheckBox {
public:
    YCheckBoxWithInfo(YControl* parent, const YString& id, const YString& title, const YString& explanation,
                      Variable state = nullptr);
};
