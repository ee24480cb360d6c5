/*
 * Drives a built plug-in from three threads. The test's thread sends pointer and keys through the
 * X server and waits for results; a player thread renders a looped recording block by block in
 * real time; the library's GUI thread is entered through OnGui to read controls. The plug-in's
 * rendering and the loop are guarded by sound_lock_, which Play, Loop and BetweenBlocks take.
 * Input is followed by LetItAct, so that a test goes on only after the editor has dealt with it.
 */
#include "journeys/journey.h"

#include <cmath>

#include "audio/adapter/effect_adapter.h"
#include "audio/product/veltrim_effect.h"
#include "base/core/module.h"
#include "base/streams/memory_stream.h"
#include "recordings/noise.h"
#include "support/screen/control_search.h"
#include "support/screenshots.h"
#include "ui/controls/containers/tab_set.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/knob.h"
#include "ui/controls/values/selector.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/layout/layout.h"
#include "ui/gui/markup/stml.h"
#include "ui/gui/style_settings.h"
#include "ui/gui/window_data.h"
#include "ui/windowing/window_system.h"

namespace {

constexpr int kBlock = 512;
constexpr int64_t kDoubleClickTime = 410;  // ms
constexpr int kDoubleClickReach = 4;       // pixels

std::filesystem::path MakeHome() {
    std::string path = std::filesystem::temp_directory_path() / "journey-XXXXXX";
    // mkdtemp fills in the X's within path itself, so the lines below use the finished name.
    setenv("HOME", mkdtemp(path.data()), 1);
    setenv("XDG_DATA_HOME", path.c_str(), 1);
    return path;
}

// VST 2 abbreviates them.
std::vector<std::string> ParameterNames(std::filesystem::path library) {
    const auto plugin = LoadPlugin(library.replace_extension(".vst3"));
    std::vector<std::string> names;
    // The separator in front lets Parameter find even a name that has no group before it.
    for (int i = 0; i < plugin->ParameterCount(); ++i) names.push_back(" - " + plugin->ParameterName(i));
    return names;
}

// --- on the library's GUI thread ---

std::vector<YControl*> ShownWindows() {  // the newest first
    std::vector<YControl*> shown;
    // Without the window list there is nothing to show, and Get must not be reached.
    if (!YWindows::Instance()) return shown;
    for (YControl* window : YWindows::Get().Windows()) {
        if (window->IsOSWindowVisible()) shown.insert(shown.begin(), window);
    }
    return shown;
}

YControl* Look(const YString& id_path) {
    // An ID that occurs in several windows is found in the newest.
    for (YControl* window : ShownWindows()) {
        if (YControl* found = SearchControl(*window, id_path.UTF16())) return found;
    }
    return nullptr;
}

YPixelPoint OnScreen(const YControl& control, YPoint point) {
    const YPoint place = control.GetScreenOrigin() + point;
    return {place.x, place.y};
}

std::string TextOf(const YContent& content) {
    return (content.Data().markup ? content.Data().markup->PlainText() : content.GetText()).UTF8();
}

std::string TextOf(const YControl& control) {
    // What the user typed into an edit counts, not its caption; other controls give their content
    // if they have one.
    if (const auto* edit = dynamic_cast<const YEdit*>(&control)) return edit->GetText().UTF8();
    const auto* shower = dynamic_cast<const YControlContent*>(&control);
    return TextOf(shower ? shower->GetContent() : control.GetCaption());
}

bool Holds(const std::string& text, const std::string& words) { return text.find(words) != text.npos; }

bool Holds(const YControl& tree, const std::string& words) {
    const auto holds = [&](const YControl* child) { return Holds(*child, words); };
    // A hidden control hides its whole subtree from the search. The words must stand within the
    // text of a single control, as texts of neighbours are not joined.
    return tree.IsVisible() && (Holds(TextOf(tree), words) || std::ranges::any_of(tree.Children(), holds));
}

}  // namespace

// A user who has chosen no style is offered the wizard, which has tests of its own.
Journey::Journey(const std::string& path) : home(MakeHome()) {
    // MakeHome has already redirected HOME, and the library is not loaded until the next line, so
    // it finds this file from the start.
    YXMLItem("StyleConfiguration").SaveToFile(YGetStyleSettingsPath(false), false);
    NewInstance(path);
}

Journey::~Journey() {
    // Taken first, while the windows of the failure are still on the screen.
    if (HasFailure()) Photograph("failed-" + home.filename().string());
    // A test that broke off with a modifier held would otherwise pass it on to the next one.
    User("keyup shift keyup ctrl keyup alt");
    DeleteInstance();
    others_.clear();
    std::filesystem::remove_all(home);
}

void Journey::DeleteInstance() {
    // Assigning an empty jthread stops and joins the running one, so no block is rendered by a
    // plug-in that is being deleted. Never call this inside BetweenBlocks: the player would wait
    // for the lock and the join for the player.
    player_ = {};
    // The plug-in goes before the window that its editor was opened in.
    plugin.reset();
    window.reset();
}

void Journey::AnotherInstance(const std::string& path) {
    Close();
    // The player reaches the instance through the member plugin, so it must have ended before that
    // is moved away. The older instance is no longer rendered.
    player_ = {};
    others_.push_back(std::move(plugin));
    NewInstance(path);
}

void Journey::NewInstance(const std::string& path) {
    DeleteInstance();
    if (!path.empty()) {
        // The previous instance is gone by now, so its library can be replaced. Without a path,
        // library, path and names stay as they are.
        library.emplace(path_ = path);
        names_ = ParameterNames(path);
    }
    plugin = LoadPlugin(path_);
    plugin->Start(kRate, kBlock);
    // The player takes positions modulo the loop's length, so the loop must hold something before
    // it starts, and Loop must never be given an empty recording.
    Loop(std::vector<float>(kBlock));
    player_ = std::jthread([this](std::stop_token stop) {
        for (size_t position = 0; !stop.stop_requested(); position += kBlock) {
            // 512 samples at 44100 Hz last 11609 microseconds. The sleep comes before the lock,
            // which leaves the others time to take it.
            std::this_thread::sleep_for(std::chrono::microseconds(1'000'000LL * kBlock / kRate));
            const std::lock_guard lock(sound_lock_);
            std::vector<float> block(kBlock);
            // The position runs on when Loop changes the recording, so a new one may begin
            // somewhere in its middle.
            for (size_t i = 0; i < block.size(); ++i) block[i] = loop_[(position + i) % loop_.size()];
            const std::vector<float> played = plugin->Render({block, block})[0];
            // Counts a block only if all its 512 samples are exactly zero; a single other sample
            // makes it sound. Only the first channel is looked at.
            silent_blocks += std::ranges::count(played, 0.f) == kBlock;
        }
    });
}

void Journey::Open() {
    DesktopTest::Open();
    WaitFor("the first picture", [&] {
        const YBitmap picture = Grab(At(1, 1), At(99, 99));
        // The search for two unequal neighbours reaches the end as long as the area has a single
        // colour, which means that nothing has been drawn yet.
        return std::ranges::adjacent_find(picture.Pixels(), std::not_equal_to()) != picture.Pixels().end();
    });
}

YAudioPlugin& Journey::Plugin() const {
    // Needs a shown window: at(0) throws if there is none.
    const void* owner = OnGui([] { return ShownWindows().at(0)->WindowData().system_window->Editor(); });
    return *static_cast<YAudioPlugin*>(const_cast<void*>(owner));
}

VeltrimAudioEffectPlugin& Journey::Effect() const {
    return dynamic_cast<VeltrimAudioEffectPlugin&>(
        dynamic_cast<YAudioEffectPluginToAudioPluginAdapter&>(Plugin()).Effect());
}

// --- the sound ---

std::vector<float> Journey::Plain() { return PinkNoise(10 * kRate, 1); }

std::vector<float> Journey::Coloured() {
    auto noise = PinkNoise(10 * kRate, 2);
    Colour(noise, YAudioFilters::FilterType::Peak, 6, 1000, 1);
    Colour(noise, YAudioFilters::FilterType::HighShelf, -6, 6000, 0.7071);
    return noise;
}

std::vector<float> Journey::Tone(double frequency) {
    std::vector<float> samples(2 * kRate);
    for (int i = 0; i < std::ssize(samples); ++i) {
        // An amplitude of 0.1 has a mean square of 0.1 * 0.1 / 2 = 0.005, the reference in
        // HeardDb.
        samples[i] = static_cast<float>(0.1 * std::sin(2 * M_PI * frequency / kRate * i));
    }
    return samples;
}

void Journey::Loop(std::vector<float> samples) {
    const std::lock_guard lock(sound_lock_);
    loop_ = std::move(samples);
}

// Slips in between two blocks of the player and runs as fast as the plug-in can. The lock is not
// recursive, so neither this nor what calls it, such as Set, Trigger and HeardDb, may be used
// inside BetweenBlocks.
std::vector<float> Journey::Play(const std::vector<float>& samples) {
    const std::lock_guard lock(sound_lock_);
    return plugin->Render({samples, samples})[0];
}

void Journey::BetweenBlocks(const std::function<void()>& work) {
    const std::lock_guard lock(sound_lock_);
    work();
}

double Journey::HeardDb(double frequency) {
    const std::vector<float> played = Play(Tone(frequency));
    double energy = 0;
    // Only the last half second of the two is measured, so that delay and settling at the start do
    // not count.
    for (const float sample : std::span(played).last(kRate / 2)) energy += sample * sample;
    // A tone that passes unchanged gives 0 dB; one of twice the amplitude has a mean square of
    // 0.02, four times the reference, and gives about 6 dB.
    return 10 * std::log10(energy / (kRate / 2) / 0.005);
}

// --- the host ---

int Journey::Parameter(const std::string& name) {
    for (int i = 0; i < std::ssize(names_); ++i) {
        // The separator keeps "Gain 6" from matching a longer last part that merely ends with the
        // same words. The first match wins.
        if (names_[i].ends_with(" - " + name)) return i;
    }
    throw std::runtime_error("There is no parameter " + name + ".");
}

void Journey::Set(const std::string& name, double value) {
    ReachForTheHost();
    plugin->SetParameter(Parameter(name), value);
    // One silent block lets the plug-in process the change before the test goes on.
    Play(std::vector<float>(kBlock));
}

// For a tenth of a second of audio after a start or a load, the plug-in takes a trigger for the host's copy of it.
void Journey::Trigger(const std::string& preset) {
    // kRate / 5 is 0.2 seconds, twice the time in which a trigger would be ignored.
    Play(std::vector<float>(kRate / 5));
    Set(preset, 1);
}

std::set<std::string> Journey::Automated() {
    std::set<std::string> names;
    for (const auto& [index, value] : plugin->automation) {
        const std::string& name = names_.at(index);
        // Keeps what follows the last separator, the same form that Parameter accepts.
        // ParameterNames put one in front of every name, so rfind always succeeds.
        names.insert(name.substr(name.rfind(" - ") + 3));
    }
    return names;
}

std::unique_ptr<YXMLItem> Journey::Project() {
    const std::vector<uint8_t> chunk = plugin->Save();
    YMemoryStream stream;
    stream.Attach(chunk.data(), static_cast<int32_t>(chunk.size()));
    auto project = std::make_unique<YXMLItem>();
    EXPECT_TRUE(project->LoadFromStreamCompressed(stream));
    return project;
}

// --- the screen ---

void Journey::WithControl(const YString& id_path, const std::function<void(YControl&)>& read) {
    WaitFor(id_path.UTF8(), [&] {
        // Looks up and reads within one call on the GUI thread, so the control cannot vanish in
        // between. Until it shows up, the lookup is repeated.
        return OnGui([&] {
            YControl* control = Look(id_path);
            if (control) read(*control);
            return control != nullptr;
        });
    });
}

YControl* Journey::TopWindow() {
    const std::vector<YControl*> shown = ShownWindows();
    return shown.empty() ? nullptr : shown[0];
}

YString Journey::TopID() const {
    return OnGui([] { return TopWindow() ? TopWindow()->GetID() : YString(); });
}

bool Journey::HasDialog() const {
    // An owner is what tells a dialog or menu from the editor's own window.
    return OnGui([] { return TopWindow() && TopWindow()->GetOwnerWindow(); });
}

bool Journey::TopHasKeyboard() const {
    // Asked for on the test's own connection, before entering the library's thread.
    const xcb_window_t focus = desktop.Focus();
    return OnGui([&] { return TopWindow() && TopWindow()->WindowData().system_window->Native()->Handle() == focus; });
}

bool Journey::IsThere(const YString& id_path) const {
    return OnGui([&] { return Look(id_path) != nullptr; });
}

std::string Journey::Shows(const YString& id_path) {
    return Ask(id_path, [](const YControl& control) { return TextOf(control); });
}

bool Journey::Says(const std::string& words) const {
    return OnGui([&] { return TopWindow() && Holds(*TopWindow(), words); });
}

YPixelPoint Journey::At(const YString& id_path, const std::function<YPoint(YControl&)>& point_in_it) {
    return Ask(id_path, [&](YControl& control) { return OnScreen(control, point_in_it(control)); });
}

YPixelPoint Journey::At(const YString& id_path) {
    return At(id_path, [](YControl& control) { return control.GetVisibleRect().Center(); });
}

YPixelPoint Journey::AtItem(const YString& id_path, int item) {
    return At(id_path, [item](YControl& control) {
        if (auto* list = dynamic_cast<YListBox*>(&control)) return list->GetItemRect(item).Center();
        if (auto* tabs = dynamic_cast<YTabSet*>(&control)) return tabs->GetItemRect(item).Center();
        // A control of any other kind makes this cast throw.
        return dynamic_cast<YSelector&>(control).GetItemRect(item).Center();
    });
}

// Two pairs of them share an ID, and small buttons cover the right half of the first.
YPixelPoint Journey::At(Large button) {
    return At("veltrim", [button](YControl& panel) {
        // The enumerator is the index into the panel's layout, so Large must keep the order of the
        // controls there. A sixth of the width stays clear of the covered right half: 20 pixels
        // into a button of 120.
        const YRect rect = panel.LastLayout()->Controls()[button]->GetRect();
        return YPoint{rect.left + rect.Width() / 6, rect.Center().y};
    });
}

YPixelPoint Journey::Place(double frequency, double gain) {
    return At("user_Graph", [&](YControl& control) {
        const auto& graph = static_cast<YGraphEditor&>(control);
        YGraphMapping mapping;
        // Uses the graph's own ranges and view, so the point stays right after zooming. The
        // frequency axis is logarithmic: 1000 Hz lies at 3.
        mapping.Update({graph.x_axis.range, graph.y_axis.range}, graph.View(), graph.Plot());
        return mapping.ToPixel({std::log10(frequency), gain});
    });
}

YPixelPoint Journey::Handle(int band) {
    const auto value = [&](const char* field) { return Value(field + std::to_string(band)); };
    // Turns host values from 0 to 1 into the graph's units: frequencies run from 20 to 20000 Hz
    // and gains from -24 to 24 dB. With both at 0.5 the handle lies at about 632 Hz and 0 dB.
    return Place(20 * std::pow(1000, value("Frequency ")), 48 * value("Gain ") - 24);
}

YBitmap Journey::Grab(YPixelPoint top_left, YPixelPoint bottom_right) const {
    const X11::Connection& x = desktop.Connection();
    // Both corners belong to the picture: from 1 to 99 makes 99 pixels, not 98.
    const YSize size{bottom_right.x - top_left.x + 1, bottom_right.y - top_left.y + 1};
    const auto image = X11::Await(x, xcb_get_image_reply,
                                  xcb_get_image(x, XCB_IMAGE_FORMAT_Z_PIXMAP, x.root, static_cast<int16_t>(top_left.x),
                                                static_cast<int16_t>(top_left.y), static_cast<uint16_t>(size.width),
                                                static_cast<uint16_t>(size.height), ~0u));
    YBitmap picture(size);
    std::copy_n(reinterpret_cast<const YColor*>(xcb_get_image_data(image.get())), picture.Pixels().size(),
                picture.EditPixels().begin());
    return picture;
}

int Journey::CountInGraph(bool (*matches)(YColor)) {
    // The whole plot, from 20 Hz at the top to 20000 Hz at the bottom.
    const YBitmap plot = Grab(Place(20, 24), Place(20000, -24));
    return static_cast<int>(std::ranges::count_if(plot.Pixels(), matches));
}

void Journey::Photograph(const std::string& name) {
    if (const auto folder = ScreenshotFolder()) XDesktop::Photograph(*folder / (name + ".png"));
}

// --- the user ---

void Journey::Rest(int64_t until) {
    Soon([&] { return YGuiThread::Now() > until; });
}

// An answer of the server comes after all its earlier events, and the loop takes calls, timers and input in turn.
void Journey::LetItAct() {
    constexpr int kTicks = 2, kTurns = 8;
    OnGui([] { return YWindows::Get().WindowSystem().GetCursorPos(); });
    // Three rounds with a rest before the second and the third, so that two ticks pass, and what
    // each of them posts gets eight turns of the loop.
    for (int tick = 0; tick <= kTicks; ++tick) {
        if (tick > 0) Rest(YGuiThread::Now() + YModule::kTickPeriod);
        for (int turn = 0; turn < kTurns; ++turn) library->Call([] {});
    }
}

void Journey::MoveToRest(YPixelPoint point) {
    User(XDesktop::MoveTo(point));
    // Stores the new point and compares with the old one. The time is still that of the last press
    // until NotePress follows.
    const YPixelPoint last = std::exchange(last_press_.point, point);
    // Within 4 pixels on both axes a press could count as the second half of a double click, so it
    // waits until 410 ms after the last. A point 5 pixels away needs no wait.
    if (std::max(std::abs(point.x - last.x), std::abs(point.y - last.y)) <= kDoubleClickReach) {
        Rest(last_press_.time + kDoubleClickTime);
    }
    Soon([&] { return OnGui([] { return !YWindows::Get().WindowSystem().IsSwallowingClicks(); }); });
}

void Journey::Click(YPixelPoint point, int button, int times) {
    MoveToRest(point);
    if (times == 2) {
        XDesktop::DoubleClick(button);
    } else {
        User("click --delay 10 --repeat " + std::to_string(times) + " " + std::to_string(button));
    }
    NotePress();
    LetItAct();
}

void Journey::Choose(const std::string& words) {
    const auto find_row = [&]() -> std::optional<YPixelPoint> {
        auto* menu = dynamic_cast<YMenu*>(TopWindow());
        // If the top window is no menu, the pointer is null and the loop ends at once; WaitFor
        // then asks again.
        for (int i = 0; menu && i < menu->Count(); ++i) {
            if (Holds(TextOf(menu->GetItem(i).GetContent()), words)) {
                return OnScreen(*menu, menu->GetItemRect(i).Center());
            }
        }
        return {};
    };
    std::optional<YPixelPoint> row;
    WaitFor(words, [&] { return (row = OnGui(find_row)).has_value(); });
    Click(*row);
}

// Leaves the button down; the caller has to send "mouseup 1".
void Journey::Press(YPixelPoint point) {
    MoveToRest(point);
    User("mousedown 1");
    NotePress();
    LetItAct();
}

void Journey::Leave(const YString& window_id, const std::string& key) {
    // A key sent before the window is there would go to whichever window has the keyboard.
    WaitFor(window_id.UTF8(), [&] { return IsThere(window_id); });
    User("key " + key);
    WaitFor("the end of " + window_id.UTF8(), [&] { return !IsThere(window_id); });
    LetItAct();
}

void Journey::Enter(const YString& value, const std::string& text) {
    const int clicks = Ask(value, [](YControl& control) { return dynamic_cast<YKnob*>(&control) ? 1 : 2; });
    const YString prompt = Raise([&] { Click(At(value), 1, clicks); });
    Type(text);
    Leave(prompt, "Return");
}

YString Journey::Raise(const std::function<void()>& open) {
    // Both are noted before opening, as a fast window could otherwise be taken for the old one.
    const YControl* before = OnGui(TopWindow);
    const xcb_window_t focus = desktop.Focus();
    open();
    WaitFor("a new window", [&] {
        const xcb_window_t now = desktop.Focus();
        // A new top window is not enough: until the keyboard has left the old window, the editor
        // and the host's window, typed keys would go astray.
        return OnGui(TopWindow) != before && now != focus && now != editor && now != window->Id();
    });
    return TopID();
}

YString Journey::Raise(const YString& button) {
    return Raise([&] { Click(button); });
}

void Journey::WaitForFiles(int count) {
    WaitFor("the files", [&] { return Ask<YListBox>("FileList", std::mem_fn(&YListBox::Count)) >= count; });
}

void Journey::ChooseFile(const YString& button, int row) {
    const YString dialog = Raise(button);
    // Rows count from 0, so row 2 needs three files in the list.
    WaitForFiles(row + 1);
    Click(AtItem("FileList", row));
    Leave(dialog, "Return");
}

// While it collects, the green area of the output is hidden. The host stands still between the clicks, so that the
// analysis holds the recording once and nothing else, however long a busy machine takes.
void Journey::Analyse(Large button, const std::vector<float>& recording) {
    const auto shows_output = [this] {  // its area fades towards the floor
        // A margin of 4 over the stronger of red and blue still catches the faded parts, which
        // IsGreen with its 20 would miss.
        return CountInGraph([](YColor color) { return color.g > std::max(color.r, color.b) + 4; }) > 10000;
    };
    Loop(recording);
    // Puts the whole recording through at once, so the output need not wait for ten seconds of
    // real time.
    Play(recording);
    ASSERT_TRUE(Soon(shows_output));
    BetweenBlocks([&] {
        Click(At(button));
        // A failure here leaves only the lambda; the lines after BetweenBlocks still run.
        ASSERT_TRUE(Soon([&] { return !shows_output(); }));
        // Calls Render directly, because the lock is already held and Play would wait for it
        // forever.
        plugin->Render({recording, recording});
        // The second click must wait until the curve of this recording is drawn, blue for the
        // target and orange for the source.
        EXPECT_TRUE(Soon([&] { return CountInGraph(button == kTarget ? IsBlue : IsOrange) > 300; }));
        Click(At(button));
    });
    // The output's area comes back once collecting has ended, so the next step finds the editor at
    // rest.
    ASSERT_TRUE(Soon(shows_output));
}
