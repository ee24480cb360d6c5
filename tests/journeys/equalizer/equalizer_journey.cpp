#include "journeys/equalizer/equalizer_journey.h"

#include "audio/analyzer/stored_spectrum.h"
#include "audio/product/veltrim_effect.h"
#include "recordings/spectrum_distance.h"
#include "recordings/wav_writer.h"
#include "support/host/vst2_host.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/menus/menu.h"
#include "ui/gui/layout/layout.h"

void EqualizerJourney::Reload() {
    const auto project = plugin->Save();
    std::vector<double> hosts_values;
    if (auto* host = dynamic_cast<VST2Host*>(plugin.get())) hosts_values = host->CopyParameters();
    NewInstance();
    plugin->Load(project);
    for (int i = 0; i < std::ssize(hosts_values); ++i) plugin->SetParameter(i, hosts_values[i]);
    Open();
}

// --- what the host is told ---

std::string EqualizerJourney::EnabledBands() {
    std::string marks;
    for (int band = 1; band <= 10; ++band) marks += Value("Enable " + std::to_string(band)) > 0.5 ? 'x' : '.';
    return marks;
}

YSpectrum EqualizerJourney::Stored(const YString& analysis) {
    YSpectrum spectrum{};
    YStoreSpectrum(spectrum, {false, Project()->GetOrAddSubItem(analysis)});
    return spectrum;
}

double EqualizerJourney::DistanceOfAnalyses() {
    return SpectrumDistance(Stored("TargetAnalysis"), Stored("SourceAnalysis")).rms;
}

bool EqualizerJourney::Hears(double frequency, double gain, double within) {
    return Soon([&] { return std::abs(HeardDb(frequency) - gain) < within; });
}

// --- what is seen ---

YEditedSettings EqualizerJourney::Settings() { return Effect().CopySettings(); }

std::string EqualizerJourney::LargeButtons() {
    return Ask("veltrim", [](YControl& panel) {
        std::string marks;
        for (const Large which : {kSource, kTarget, kEqualize, kSeparate}) {
            const auto& button = dynamic_cast<YButton&>(*panel.LastLayout()->Controls()[which]);
            marks += !button.IsEnabled() ? '.' : button.IsSwitched() ? 'v' : 'x';
        }
        return marks;
    });
}

bool EqualizerJourney::IsBright(int band) {
    const YPixelPoint center = Handle(band), rim{center.x, center.y + 6};  // below its number
    const YColor color = Grab(rim, rim).Pixels()[0];
    return std::max({color.r, color.g, color.b}) > 160;
}

int EqualizerJourney::TopOfSpectrum(double frequency) {
    const YBitmap column = Grab(Place(frequency, 24), Place(frequency, -24));
    return static_cast<int>(std::ranges::find_if(column.Pixels(), IsGreen) - column.Pixels().begin());
}

bool EqualizerJourney::CurvePasses(double frequency, double gain) {
    constexpr int kReach = 6;
    const YPixelPoint place = Place(frequency, gain);
    const YBitmap column = Grab({place.x, place.y - kReach}, {place.x, place.y + kReach});
    const auto brightest = std::ranges::max_element(column.Pixels(), {}, &YColor::b);
    return brightest->b > 128 && std::abs(brightest - column.Pixels().begin() - kReach) <= 1;
}

bool EqualizerJourney::ShowsLine(bool (*matches)(YColor)) {
    const YBitmap plot = Grab(Place(20, 24), Place(20000, -22));  // without the strip of levels
    std::set<int> columns;
    for (int i = 0; i < std::ssize(plot.Pixels()); ++i) {
        if (matches(plot.Pixels()[i])) columns.insert(i % plot.Size().width);
    }
    return std::ssize(columns) > plot.Size().width / 2;
}

// A row of pixels is part of one when it has several strokes.
int EqualizerJourney::LinesOfText(YPixelPoint from, YPixelPoint to) const {
    const YBitmap picture = Grab(from, to);
    int lines = 0;
    for (int y = 0, last = -9; y < picture.Size().height; ++y) {
        const YColor* row = picture.Row(y);
        int strokes = 0;
        for (int x = 1; x < picture.Size().width; ++x) strokes += row[x].b > 100 && row[x - 1].b <= 100;
        if (strokes >= 2) lines += y - std::exchange(last, y) > 3;
    }
    return lines;
}

// --- the user ---

void EqualizerJourney::Drag(YPixelPoint from, YPixelPoint to, const std::string& key) {
    Press(from);
    if (!key.empty()) User("keydown " + key);
    User(XDesktop::MoveTo(to) + "mouseup 1");
    if (!key.empty()) User("keyup " + key);
    LetItAct();
}

YString EqualizerJourney::OpenBandWindow(int band) {
    return Raise([&] { Click(Handle(band), 3); });
}

YString EqualizerJourney::OpenAreasWindow() {
    Click("Areas");
    WaitFor("the menu", [&] { return HasDialog(); });
    return Raise([&] { Choose("Edit"); });
}

double EqualizerJourney::TeachTheFirstMultiParameter() {
    const auto drag_up = [this](int steps) {
        Press(Handle(6));
        for (int step = 0; step < steps; ++step) {
            User("mousemove_relative -- 0 -25");
            LetItAct();
        }
        User("mouseup 1");
        LetItAct();
    };
    if (!IsThere("multiparam0")) Click("RightPanel_Collapse");
    drag_up(1);  // away from where a new instance has it
    const double start = Value("Gain 6");
    Click("multiparam0_Menu");
    Choose("Learn");
    WaitFor("the learning", [&] { return Shows("multiparam0") == "REC"; });
    drag_up(3);
    Click(At("multiparam0", [](YControl&) { return YPoint{20, 8}; }));
    return start;
}

std::string EqualizerJourney::Record(const std::string& name, const std::vector<float>& samples) {
    WriteWav(home / name, {samples}, kRate);
    return home / name;
}

void EqualizerJourney::RecordSomethingEndless() {
    Record("endless.wav", std::vector<float>(240 * kRate, 0.1f));
    BetweenBlocks([&] { plugin->Start(1'536'000, 512); });  // where it has as many samples as two hours elsewhere
    Click("Pause");                                         // a file is analysed all the same
}
