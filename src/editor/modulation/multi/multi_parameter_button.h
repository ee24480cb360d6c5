#pragma once

#include "editor/modulation/strip_button.h"

class YMultiParameter;

// A multiparameter in the strip: its name above its value, or above its switch in the modes that have one.
class YMultiParameterButton final : public YStripButton {
public:
    YMultiParameterButton(YControl* parent, YMultiParameter& multi, int32_t index);

private:
    void Refresh();

    YMultiParameter& multi_;
    const int32_t index_;
    YControl* value_ = nullptr;
    YButton* switch_ = nullptr;
};
