#pragma once

#include "base/core/text/string.h"

class YBitmap;
class YCaptionButton;
class YControl;

// The PNG files of a manual, cut out of a screenshot and named after what they show.
class YManualPictures {
public:
    explicit YManualPictures(YString folder) : folder_(std::move(folder)) {}

    const YBitmap* screenshot = nullptr;  // of the window that is being documented

    // Both answer the img tag, or nothing where there is nothing to see.
    YString SaveControlImage(const YControl& control, const YString& prefix = {}, const YString& attributes = {}) const;
    YString SaveCaptionButtonImage(const YControl& owner, const YCaptionButton& button) const;

private:
    YString Save(const YBitmap& picture, const YString& name, const YString& attributes) const;

    YString folder_;
};

// The first of stem + 0 + ".png", stem + 1 + ".png" and so on that doesn't exist; else the last.
YString YNumberedPicturePath(const YString& stem, int32_t count);
