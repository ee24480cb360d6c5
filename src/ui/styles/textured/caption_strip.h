#pragma once

#include "base/core/object.h"
#include "base/core/weak.h"

class YButton;
class YCaptionButton;
class YControl;
class YDrawer;
class YTexturedStyle;
struct YCaptionSkin;

// The living part of a caption: an invisible panel over the top of a control, with real buttons for closing, help and
// the like and for the control's own caption buttons. It is the control's style data, and deletes its controls when it
// goes.
class YCaptionStrip final : public YObject {
public:
    static YCaptionStrip* Of(const YControl& control);                 // null while it has none
    static YControl* FindButtonControl(const YCaptionButton& button);  // null before its owner is laid out

    YCaptionStrip(YControl& owner, const YTexturedStyle& style);
    ~YCaptionStrip() override;

    void Update(const YCaptionSkin& skin);  // to the owner's size, flags and caption buttons
    void Hide();
    void PaintText(const YCaptionSkin& skin, YDrawer& drawer);  // in the room that the buttons leave

private:
    static constexpr int kStandardButtonCount = 5;

    void UpdateStandardButtons();
    void UpdateButton(YCaptionButton& description, int index);

    YControl& owner_;
    const YTexturedStyle& style_;
    YWeak<YControl> panel_;
    YWeak<YButton> standard_buttons_[kStandardButtonCount];
};
