#pragma once

#include "editor/panels/model_controls.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/popup.h"

class YCommandMenu;

// Stands for one multiparameter or modulator in the main editor. A right click or the small button in it opens the
// menu that starts learning, or ends that.
class YStripButton : public YButton {
public:
    struct Topics {
        YString button, menu;
    };

    template <typename TargetList>
    YStripButton(YControl* parent, const YString& id, int32_t index, const Topics& topics, TargetList& targets)
        : YButton(parent, id),
          is_learning_(std::bind_front(&TargetList::IsLearning, &targets)),
          start_learning_(std::bind_front(&TargetList::StartLearn, &targets)),
          finish_learning_(std::bind_front(&TargetList::FinishLearn, &targets)) {
        AddMenuButton(topics, index == 0);
    }

    YEvent<YOnItemParams<YCommandMenu*>> OnMenu;  // raised for more items
    YEvent<YOnNotifyParams> OnLearn;              // raised before it begins

protected:
    void ShowCaption(const YString& name);  // "REC" while it learns

    YModelControls controls_;

private:
    void AddMenuButton(const Topics& topics, bool documented);
    void ShowLearnMenu();

    std::function<bool()> is_learning_;
    std::function<void(bool clear)> start_learning_;
    std::function<void()> finish_learning_;
    YPopup menu_;
};
