#include "journeys/journey.h"

#include <cmath>

#include "adapter/effect_adapter.h"
#include "editor/hosting/editor_hosting.h"
#include "formats/shell/create_plugin.h"
#include "formats/vst3/factory.h"
#include "graphs/graph_editor.h"
#include "gui/layout/layout.h"
#include "gui/style_settings.h"
#include "host/vst3_host.h"
#include "product/veltrim_effect.h"
#include "recordings/noise.h"
#include "screen/control_search.h"
#include "streams/memory_stream.h"

namespace {

constexpr int kBlock = 512;
constexpr int64_t kDoubleClickTime = 410, kDeafAfterClosing = 150;  // ms

YAudioPlugin* newest_plugin = nullptr;

std::unique_ptr<Host> MakeLinkedInstance() {
    static Vst3::PluginFactory factory(kYProductName, kYProductCode, [] {
        auto made = CreatePluginObject();
        newest_plugin = made.get();
        return made;
    });
    return std::make_unique<VST3Host>(factory);
}

std::filesystem::path MakeHome() {
    std::string path = std::filesystem::temp_directory_path() / "journey-XXXXXX";
    setenv("HOME", mkdtemp(path.data()), 1);
    setenv("XDG_DATA_HOME", path.c_str(), 1);
    return path;
}

// A new user is asked these things once; they have tests of their own.
void AnswerFirstQuestions() {
    const auto first = MakeLinkedInstance();
    first->EditorSize();
    YGuiThread::Call([] { YSaveStyleSettings(YWindows::Get()); });
}

}  // namespace

Journey::Journey(const std::string& library) : home(MakeHome()), library_(library) {
    AnswerFirstQuestions();
    if (!library.empty()) {
        twin_ = MakeLinkedInstance();
        twin_->EditorSize();
        guide_ = newest_plugin;
    }
    NewInstance();
}

Journey::~Journey() {
    if (HasFailure()) Photograph("failed-" + home.filename().string());
    User("keyup shift keyup ctrl keyup alt");
    DeleteInstance();
    twin_.reset();
    std::filesystem::remove_all(home);
}

void Journey::DeleteInstance() {
    player_ = {};
    plugin.reset();
    window.reset();
}

void Journey::NewInstance() {
    DeleteInstance();
    plugin = twin_ ? LoadPlugin(library_) : MakeLinkedInstance();
    if (!twin_) guide_ = newest_plugin;
    plugin->Start(kRate, kBlock);
    Loop(std::vector<float>(kBlock));
    player_ = std::jthread([this](std::stop_token stop) {
        for (size_t position = 0; !stop.stop_requested(); position += kBlock) {
            std::this_thread::sleep_for(std::chrono::microseconds(1'000'000LL * kBlock / kRate));
            const std::lock_guard lock(sound_lock_);
            std::vector<float> block(kBlock);
            for (size_t i = 0; i < block.size(); ++i) block[i] = loop_[(position + i) % loop_.size()];
            const std::vector<float> played = plugin->Render({block, block})[0];
            silent_blocks += std::ranges::count(played, 0.f) == kBlock;
        }
    });
}

void Journey::Open() {
    DesktopTest::Open();
    ASSERT_TRUE(Soon([&] { return desktop.Pixel(Handle(6)) != desktop.Pixel(Place(300, 21)); }));
}

VeltrimAudioEffectPlugin& Journey::Effect() {
    return static_cast<VeltrimAudioEffectPlugin&>(
        static_cast<YAudioEffectPluginToAudioPluginAdapter*>(guide_)->Effect());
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
        samples[i] = static_cast<float>(0.1 * std::sin(2 * M_PI * frequency / kRate * i));
    }
    return samples;
}

void Journey::Loop(std::vector<float> samples) {
    const std::lock_guard lock(sound_lock_);
    loop_ = std::move(samples);
}

std::vector<float> Journey::Play(const std::vector<float>& samples) {
    const std::lock_guard lock(sound_lock_);
    return plugin->Render({samples, samples})[0];
}

double Journey::HeardDb(double frequency) {
    const std::vector<float> played = Play(Tone(frequency));
    double energy = 0;
    for (const float sample : std::span(played).last(kRate / 2)) energy += sample * sample;
    return 10 * std::log10(energy / (kRate / 2) / 0.005);
}

// --- the host ---

int Journey::Parameter(const std::string& name) {
    for (int i = 0; i < plugin->ParameterCount(); ++i) {
        if ((" - " + guide_->GetParameterName(i).UTF8()).ends_with(" - " + name)) return i;
    }
    throw std::runtime_error("There is no parameter " + name + ".");
}

void Journey::Set(const std::string& name, double value) {
    plugin->SetParameter(Parameter(name), value);
    Play(std::vector<float>(kBlock));
}

std::set<std::string> Journey::Automated() {
    std::set<std::string> names;
    for (const auto& [index, value] : plugin->automation) {
        const std::string name = " - " + guide_->GetParameterName(index).UTF8();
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

YControl* Journey::Look(const YString& id_path) const {
    const std::span<YControl* const> windows = YWindows::Get().Windows();
    for (auto top = windows.rbegin(); top != windows.rend(); ++top) {
        if (YControl* found = (*top)->IsOSWindowVisible() ? SearchControl(**top, id_path.UTF16()) : nullptr)
            return found;
    }
    if (!twin_) return nullptr;
    YControl& unopened = *static_cast<YEditorHosting*>(guide_->EditorHost())->Window();
    unopened.SetVisible(true);
    return SearchControl(unopened, id_path.UTF16());
}

YControl* Journey::TopWindow() {
    YControl* top = nullptr;
    for (YControl* each : YWindows::Get().Windows()) top = each->IsOSWindowVisible() ? each : top;
    return top;
}

bool Journey::IsThere(const YString& id_path) {
    return YGuiThread::Ask([&] { return Look(id_path) != nullptr; });
}

YPixelPoint Journey::OnScreen(const YControl& control, YPoint point) const {
    const YPoint place = point + (twin_ ? control.GetWindowOrigin() : control.GetScreenOrigin());
    return twin_ ? At(place.x, place.y) : YPixelPoint{place.x, place.y};
}

YPixelPoint Journey::At(const YString& id_path, const std::function<YPoint(YControl&)>& point_in_it) {
    return Ask(id_path, [&](YControl& control) { return OnScreen(control, point_in_it(control)); });
}

YPixelPoint Journey::At(const YString& id_path) {
    return At(id_path, [](YControl& control) { return control.GetVisibleRect().Center(); });
}

// Two pairs of them share an ID, and small buttons cover the right half of the first.
YPixelPoint Journey::At(Large button) {
    return At("veltrim", [button](YControl& panel) {
        const YRect rect = panel.LastLayout()->Controls()[button]->GetRect();
        return YPoint{rect.left + rect.Width() / 6, rect.Center().y};
    });
}

YPixelPoint Journey::Place(double frequency, double gain) {
    return At("user_Graph", [&](YControl& control) {
        const auto& graph = static_cast<YGraphEditor&>(control);
        YGraphMapping mapping;
        mapping.Update({graph.x_axis.range, graph.y_axis.range}, graph.View(), graph.Plot());
        return mapping.ToPixel({std::log10(frequency), gain});
    });
}

YPixelPoint Journey::Handle(int band) {
    const auto value = [&](const char* field) { return plugin->GetParameter(Parameter(field + std::to_string(band))); };
    return Place(20 * std::pow(1000, value("Frequency ")), 48 * value("Gain ") - 24);
}

YBitmap Journey::Grab(YPixelPoint top_left, YPixelPoint bottom_right) const {
    const X11::Connection& x = desktop.Connection();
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
    const YBitmap plot = Grab(Place(20, 24), Place(20000, -24));
    return static_cast<int>(std::ranges::count_if(plot.Pixels(), matches));
}

void Journey::Photograph(const std::string& name) {
    if (const char* folder = std::getenv("SCREENSHOTS")) XDesktop::Photograph(folder + ("/" + name + ".png"));
}

// --- the user ---

void Journey::Rest(int64_t until) {
    Soon([&] { return YGuiThread::Now() > until; });
}

void Journey::MoveToRest(YPixelPoint point) {
    User(XDesktop::MoveTo(point));
    Rest(last_press_ + kDoubleClickTime);
}

void Journey::Click(YPixelPoint point, int button, int times) {
    MoveToRest(point);
    User("click --delay 10 --repeat " + std::to_string(times) + " " + std::to_string(button));
    NotePress();
}

void Journey::Press(YPixelPoint point) {
    MoveToRest(point);
    User("mousedown 1");
    NotePress();
}

void Journey::Leave(const YString& window_id, const std::string& key) {
    ASSERT_TRUE(Soon([&] { return IsThere(window_id); }));
    User("key " + key);
    ASSERT_TRUE(Soon([&] { return !IsThere(window_id); }));
    Rest(YGuiThread::Now() + kDeafAfterClosing);
}

YString Journey::Raise(const std::function<void()>& open) {
    Rest(YGuiThread::Now() + kDeafAfterClosing);  // a progress window may just have closed by itself
    YControl* before = YGuiThread::Ask(TopWindow);
    const xcb_window_t focus = desktop.Focus();
    open();
    EXPECT_TRUE(Soon([&] {
        const xcb_window_t now = desktop.Focus();
        return YGuiThread::Ask(TopWindow) != before && now != focus && now != editor && now != window->Id();
    }));
    return YGuiThread::Ask([] { return TopWindow()->GetID(); });
}

YString Journey::Raise(const YString& button) {
    return Raise([&] { Click(button); });
}

// While it collects, the green area of the output is hidden.
void Journey::Analyse(Large button, const std::vector<float>& recording) {
    const auto shows_output = [this] {  // its area fades towards the floor
        return CountInGraph([](YColor color) { return color.g > std::max(color.r, color.b) + 4; }) > 10000;
    };
    Loop(recording);
    Play(recording);
    ASSERT_TRUE(Soon(shows_output));
    Click(At(button));
    ASSERT_TRUE(Soon([&] { return !shows_output(); }));
    Play(recording);
    EXPECT_TRUE(Soon([&] { return CountInGraph(button == kTarget ? IsBlue : IsOrange) > 300; }));
    Click(At(button));
    ASSERT_TRUE(Soon(shows_output));
}
