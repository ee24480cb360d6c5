#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "base/core/threads/timer.h"
#include "base/core/weak.h"
#include "base/streams/xml/xml_item.h"
#include "ui/graphics/bitmap.h"

class YControl;
class YSystemFileLock;

// The maker's tool for screenshots and manuals. When "GPU.xml" asks for it, then a minute after the editor was built it
// photographs the editor in every installed style, and has the manual written. One instance at a time does that, in
// any process; the user's settings file is never touched.
//
// It lives as long as the plug-in, since it has the editor rebuilt. GUI thread only.
class YGenerateScreenshotsDocumentationTimer {
public:
    struct Plugin {
        std::function<bool()> has_easy_screen;
        std::function<int32_t()> get_edit_mode;      // 1: the edit screen, 0: the easy one
        std::function<void(int32_t)> set_edit_mode;  // and shows it
        std::function<void()> recreate_editor;
    };

    static inline YString ScreenshotFolder;  // unless it exists: "SCREENSHOTS" in the user's data folder

    explicit YGenerateScreenshotsDocumentationTimer(Plugin plugin);
    ~YGenerateScreenshotsDocumentationTimer();

    // At the end of every build of the editor. Acts once, and only when it is asked for; throws without a style.
    void Prepare(YControl& editor);

private:
    void PlanScreenshots();
    void OnTimer();
    bool TakeLock();
    bool StepScreenshots();  // false after the last
    void SaveScreenshots();
    void GenerateManual();
    void ApplyConfiguration(const YXMLItem& configuration, int32_t edit_mode);
    void Attempt(const std::function<void()>& work);

    const Plugin plugin_;
    YWeak<YControl> editor_;
    bool prepared_ = false;
    int32_t users_edit_mode_ = 0;

    // While it is at work.
    std::unique_ptr<YSystemFileLock> lock_;
    YXMLItem users_settings_;

    std::deque<YXMLItem> configurations_;
    size_t applied_count_ = 0;
    std::vector<YBitmap> screenshots_;

    YTimer timer_{[this] { OnTimer(); }};
};
