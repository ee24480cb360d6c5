#pragma once

#include <filesystem>
#include <mutex>
#include <set>
#include <thread>

#include "core/threads/gui_thread.h"
#include "desktop/desktop_test.h"
#include "graphics/bitmap.h"
#include "gui/control.h"
#include "streams/xml/xml_item.h"

class VeltrimAudioEffectPlugin;
class YAudioPlugin;

// A new user with a real pointer and keys in front of the equalizer's editor, while a host plays.
//
// Controls are found by their IDs in the guide, an instance that is linked into the test. That is either the one on the
// screen, or the unopened twin of a built library, which shows nobody its controls.
class Journey : public DesktopTest {
protected:
    static constexpr int kRate = 44100;
    enum Large { kSource, kTarget, kEqualize, kSeparate };  // the buttons of the automatic equalizer

    explicit Journey(const std::string& library = {});  // none: the guide itself
    ~Journey() override;

    void Open();
    void NewInstance();  // in place of this one, with its editor closed
    void DeleteInstance();

    // --- the sound ---

    static std::vector<float> Plain();
    static std::vector<float> Coloured();
    static std::vector<float> Tone(double frequency);
    void Loop(std::vector<float> samples);                       // in real time, from now on
    std::vector<float> Play(const std::vector<float>& samples);  // at once, in between
    double HeardDb(double frequency);

    // --- the host ---

    int Parameter(const std::string& name);  // by its last words: "Gain 6"
    void Set(const std::string& name, double value);
    std::string Text(const std::string& name) { return plugin->ParameterText(Parameter(name)); }
    std::set<std::string> Automated();
    std::unique_ptr<YXMLItem> Project();

    // --- the screen ---

    template <typename Read>
    auto Ask(const YString& id_path, Read read) {  // throws when no such control shows up
        if (!Soon([&] { return IsThere(id_path); })) throw std::runtime_error("There is no " + id_path.UTF8() + ".");
        return YGuiThread::Ask([&] { return read(*Look(id_path)); });
    }
    static YControl* TopWindow();  // GUI thread
    bool IsThere(const YString& id_path);
    bool IsEnabled(const YString& id_path) { return Ask(id_path, std::mem_fn(&YControl::IsEnabled)); }

    using DesktopTest::At;
    YPixelPoint At(const YString& id_path);
    YPixelPoint At(const YString& id_path, const std::function<YPoint(YControl&)>& point_in_it);
    YPixelPoint At(Large button);
    YPixelPoint Place(double frequency, double gain);  // in the graph
    YPixelPoint Handle(int band);

    YBitmap Grab(YPixelPoint top_left, YPixelPoint bottom_right) const;
    int CountInGraph(bool (*matches)(YColor));
    static bool IsBlue(YColor color) { return color.b > color.r + 80 && color.b > color.g + 50; }
    static bool IsOrange(YColor color) { return color.r > color.b + 100 && color.g > color.b + 25; }
    static bool IsGreen(YColor color) { return color.g > color.r + 20 && color.g > color.b + 20; }
    static void Photograph(const std::string& name);  // into the folder that SCREENSHOTS names, if any

    // --- the user ---

    static void User(const std::string& commands) { XDesktop::User(commands); }
    void Click(YPixelPoint point, int button = 1, int times = 1);  // never taken for the end of the last one
    void Click(const YString& id_path) { Click(At(id_path)); }
    void Press(YPixelPoint point);
    void MoveToRest(YPixelPoint point);  // so long that the next press makes no double click
    void NotePress() { last_press_ = YGuiThread::Now(); }
    void Rest(int64_t until);
    void Type(const std::string& text) { User("type --delay 0 -- '" + text + "'"); }
    void Leave(const YString& window_id, const std::string& key);  // with it, and waits until the window has gone
    YString Raise(const std::function<void()>& open);  // the window that this opens, once it has the keyboard
    YString Raise(const YString& button);
    void Analyse(Large button, const std::vector<float>& recording);

    VeltrimAudioEffectPlugin& Effect();  // the guide's

    std::filesystem::path home;
    std::atomic<int> silent_blocks = 0;  // of those in real time

private:
    YControl* Look(const YString& id_path) const;
    YPixelPoint OnScreen(const YControl& control, YPoint point) const;

    const std::string library_;
    std::unique_ptr<Host> twin_;
    YAudioPlugin* guide_ = nullptr;

    std::mutex sound_lock_;
    std::vector<float> loop_;
    std::jthread player_;

    int64_t last_press_ = 0;
};
