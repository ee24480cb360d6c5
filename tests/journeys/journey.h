#pragma once

#include <filesystem>
#include <mutex>
#include <set>
#include <thread>

#include "base/core/threads/gui_thread.h"
#include "base/streams/xml/xml_item.h"
#include "journeys/built_library.h"
#include "support/desktop/desktop_test.h"
#include "support/paths.h"
#include "ui/graphics/bitmap.h"
#include "ui/gui/control/control.h"

class VeltrimAudioEffectPlugin;
class YAudioPlugin;

// A new user with a real pointer and keys in front of the editor of a built library, while a host plays.
//
//     Open();
//     const YString dialog = Raise("veltrim_settings");
//     Click("neveramplify");
//     Leave(dialog, "Escape");
//
// Controls of all its windows are found by their IDs (support/screen/control_search.h). They are only read, and only inside Ask
// and OnGui; the test's own YGuiThread::Call leads to another thread. Helpers throw when they have waited in vain.
class Journey : public DesktopTest {
protected:
    static constexpr int kRate = 44100;
    enum Large { kSource, kTarget, kEqualize, kSeparate };  // the buttons of the automatic equalizer

    explicit Journey(const std::string& path = PLUGINS "/Veltrim.vst3");
    ~Journey() override;

    void Open();
    // Both have the editor closed, and are of the same library unless one is named.
    void NewInstance(const std::string& path = {});      // in place of this one
    void AnotherInstance(const std::string& path = {});  // this one closes its editor, and stays in the host
    void DeleteInstance();

    // --- the sound ---

    static std::vector<float> Plain();
    static std::vector<float> Coloured();
    static std::vector<float> Tone(double frequency);
    void Loop(std::vector<float> samples);                       // in real time, from now on
    std::vector<float> Play(const std::vector<float>& samples);  // at once, in between
    double HeardDb(double frequency);
    void BetweenBlocks(const std::function<void()>& work);  // the host stands still meanwhile

    // --- the host ---

    int Parameter(const std::string& name);  // by its last words: "Gain 6"
    // As long as the user's hand needs from the editor to the host: what the host sends sooner may count as an echo.
    void ReachForTheHost() { Rest(YGuiThread::Now() + 100); }
    void Set(const std::string& name, double value);
    void Trigger(const std::string& preset);  // "next" or "previous"
    double Value(const std::string& name) { return plugin->GetParameter(Parameter(name)); }
    std::string Text(const std::string& name) { return plugin->ParameterText(Parameter(name)); }
    std::set<std::string> Automated();
    std::unique_ptr<YXMLItem> Project();

    // --- the screen ---

    template <typename Question>
    auto OnGui(Question question) const {  // the library's thread
        decltype(question()) answer{};
        library->Call([&] { answer = question(); });
        return answer;
    }
    template <typename Control = YControl, typename Read>
    auto Ask(const YString& id_path, Read read) {  // when such a control has shown up
        std::decay_t<std::invoke_result_t<Read, Control&>> answer{};
        WithControl(id_path, [&](YControl& control) { answer = read(dynamic_cast<Control&>(control)); });
        return answer;
    }
    static YControl* TopWindow();  // inside these two
    YString TopID() const;         // empty: there is no window
    bool HasDialog() const;        // or a menu
    bool TopHasKeyboard() const;
    bool IsThere(const YString& id_path) const;
    std::string Shows(const YString& id_path);  // its text, without mark-up
    bool Says(const std::string& words) const;  // anywhere in the top window
    bool IsEnabled(const YString& id_path) { return Ask(id_path, std::mem_fn(&YControl::IsEnabled)); }

    using DesktopTest::At;
    YPixelPoint At(const YString& id_path);
    YPixelPoint At(const YString& id_path, const std::function<YPoint(YControl&)>& point_in_it);
    YPixelPoint AtItem(const YString& id_path, int item);  // of a list, a menu, a selector or a row of tabs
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
    void Choose(const std::string& words);  // clicks the first row with them, when a menu is on top and has one
    void Press(YPixelPoint point);
    void MoveToRest(YPixelPoint point);                         // until a press there counts, and makes no double click
    void NotePress() { last_press_.time = YGuiThread::Now(); }  // at that point
    void LetItAct();  // on the input so far, with what that posts; Click, Press and Leave end with it
    void Rest(int64_t until);
    void Type(const std::string& text) { User("type --delay 0 -- '" + text + "'"); }
    void Leave(const YString& window_id, const std::string& key);  // with it, and waits until the window has gone
    void Enter(const YString& value, const std::string& text);  // typed after a double click; a knob asks at the first
    YString Raise(const std::function<void()>& open);           // the window that this opens, once it has the keyboard
    YString Raise(const YString& button);
    void WaitForFiles(int count = 1);  // so many in a file dialog; the disk answers late
    void ChooseFile(const YString& button, int row = 0);
    void Analyse(Large button, const std::vector<float>& recording);

    // Behind the open editor, to read what neither screen nor host is told.
    YAudioPlugin& Plugin() const;
    VeltrimAudioEffectPlugin& Effect() const;

    std::filesystem::path home;
    std::optional<BuiltLibrary> library;
    std::atomic<int> silent_blocks = 0;  // of those in real time

private:
    void WithControl(const YString& id_path, const std::function<void(YControl&)>& read);

    std::string path_;                // of the library
    std::vector<std::string> names_;  // of its parameters
    std::vector<std::unique_ptr<Host>> others_;

    std::mutex sound_lock_;
    std::vector<float> loop_;
    std::jthread player_;

    struct {
        YPixelPoint point;
        int64_t time = 0;
    } last_press_;
};
