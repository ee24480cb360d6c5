#pragma once

#include <gmock/gmock.h>

#include "support/screen/screen_test.h"
#include "ui/gui/caption_button.h"
#include "ui/styles/textured/textured_style.h"

// A screen in the real skin, which alone gives captions their buttons.
class SkinnedTest : public ScreenTest {
protected:
    SkinnedTest() : ScreenTest({.make_style = YCreateStyle}) {}

    static YCaptionButton& CaptionButton(const YControl& owner, const YString& id) {
        for (const auto& button : owner.CaptionButtons()) {
            if (button->GetID() == id) return *button;
        }
        throw std::runtime_error("No caption button is " + id.UTF8());
    }
};
