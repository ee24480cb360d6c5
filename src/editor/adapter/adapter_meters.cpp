#include "editor/adapter/adapter_meters.h"

#include "audio/adapter/effect_adapter.h"
#include "base/core/module.h"
#include "base/streams/files/documentation.h"
#include "ui/gui/control/control.h"

namespace {

using YMeters::YViewType;
using Feed = YMeterFeed;

struct View {
    YViewType type;
    YString name, long_name;
    YColor color;  // this and the rest are its time graph's
    uint8_t drawing_mode;
    int sort_key;
    bool visible;
    YString groups;
};

constexpr YColor kOrange = YColor::FromRGB(255, 100, 0), kPink = YColor::FromRGB(255, 0, 100);
constexpr YColor kYellow = YColor::FromRGB(255, 255, 0), kBlue = YColor::FromRGB(0, 0, 255);
constexpr YColor kDarkBlue = YColor::FromRGB(0, 0, 172), kDarkRed = YColor::FromRGB(172, 0, 0);
constexpr YColor kOwn = YMeters::YTimeGraphSettings().color;

// By YMeterFeed::Signal.
// clang-format off
constexpr View kViews[Feed::kSignalCount] = {
    {YViewType::Peak,          "In",                  "Input",                 kOrange,   18, -10, false, "Global,Peak meter"},
    {YViewType::Waveform,      "Input waveform",      "",                      kOrange,   32, -10, true,  "Global,Waveform"},
    {YViewType::TruePeak,      "True",                "True peak",             kOwn,       0,   0, false, ""},
    {YViewType::Peak,          "Side",                "Side-chain",            kPink,     18, -10, false, "Global,Peak meter"},
    {YViewType::Waveform,      "Side-chain waveform", "",                      kPink,     16, -10, true,  "Global,Waveform"},
    {YViewType::Peak,          "Out",                 "Output",                kYWhite,   18, -10, false, "Global,Peak meter"},
    {YViewType::Waveform,      "Output waveform",     "",                      kYWhite,   32, -10, true,  "Global,Waveform"},
    {YViewType::TruePeak,      "True",                "True peak",             kOwn,       0,   0, false, ""},
    {YViewType::Loudness,      "LU",                  "Output loudness",       kOwn,       4, -12, false, "Global,Loudness"},
    {YViewType::LoudnessRange, "LU-R",                "Output loudness range", kOwn,      16, -12, false, "Global,Loudness"},
    {YViewType::Stereo,        "Width",               "Output width",          kYellow,    4, -15, false, "Global,Stereo"},
    {YViewType::MidPeak,       "M",                   "Output Mid",            kDarkBlue,  2, -15, true,  "Global,Stereo"},
    {YViewType::SidePeak,      "S",                   "Output Side",           kDarkRed,   2, -15, true,  "Global,Stereo"},
    {YViewType::GainReduction, "R",                   "Gain reduction",        kOwn,      20, -20, true,  "Global,Gain reduction"},
    {YViewType::Gain,          "G",                   "Gain",                  kOwn,      20, -20, true,  "Global,Gain"},
    {YViewType::LevelDetector, "Level detector ",     "",                      kOwn,       9, -20, true,  "Global,Level detector"},
    {YViewType::Saturation,    "S",                   "Saturation",            kBlue,     20, -20, false, "Global"},
};

constexpr struct {
    bool YMeterOptions::*meter;
    YString topic;
} kHelpTopics[] = {
    {&YMeterOptions::input,          "FM_Input"},
    {&YMeterOptions::output,         "FM_Output"},
    {&YMeterOptions::true_peak,      "FM_TruePeak"},
    {&YMeterOptions::gain_reduction, "FM_GainReduction"},
    {&YMeterOptions::gain,           "FM_Gain"},
    {&YMeterOptions::saturation,     "FM_Saturation"},
    {&YMeterOptions::stereo_width,   "FM_StereoWidth"},
    {&YMeterOptions::mid_side,       "FM_MS"},
};
// clang-format on

YMeters::YViewSetup SetUp(Feed::Signal signal, const YMeterOptions& options) {
    const View& view = kViews[signal];
    YMeters::YViewSetup setup{.type = view.type,
                              .name = YTranslate(view.name),
                              .long_name = YTranslate(view.long_name),
                              .drawing_mode = view.drawing_mode,
                              .sort_key = view.sort_key,
                              .groups = view.groups,
                              .gain_range = options.gain_range};
    setup.graph.color = view.color;
    setup.graph.visible = signal == Feed::kWidth ? options.width_time_graph : view.visible;
    if (view.type == YViewType::Waveform) setup.graph.opacity = 0.5f;
    return setup;
}

YString CollectHelp(const YMeterOptions& options) {
    YString help = YLoadDocumentation("FM_Info");
    for (const auto& [meter, topic] : kHelpTopics) {
        if (options.*meter) help += "<p><p>" + YLoadDocumentation(topic);
    }
    return help;
}

// After a load the old sound still fades, and a host's long block may be late.
constexpr int32_t kTicksOfOldSound = 200 / YModule::kTickPeriod;

void Explain(YControl& holder, const YString& help) {
    holder.SetHelp(help);
    holder.flags.use_parent_help = false;
}

}  // namespace

YAdapterMeters::YAdapterMeters(YAudioEffectPluginToAudioPluginAdapter& plugin, YControl& holder, YMeterOptions options)
    : plugin_(plugin), holder_(&holder), panel_(holder, plugin.ProcessingLock()) {
    using Axis = YAxisRendererLevelGeneralizedType;
    if (plugin.Description().GetInputGroupCount() == 0) options.input = options.gain_reduction = options.gain = false;
    panel_.settings.left_axis = options.short_time_graph_scale ? Axis::Minus40dB : Axis::Minus80dB;
    Explain(holder, CollectHelp(options) + AddViews(options));
    panel_.FinishGUI();
    LoadSettings();
    panel_.OnSettingsChanged.AddHandler<&YAdapterMeters::SaveSettings>(*this);
}

YString YAdapterMeters::AddViews(const YMeterOptions& options) {
    const auto add = [&](Feed::Signal signal) -> YMeters::YView& {
        return panel_.AddView(plugin_.MeterFeed().Tap(signal), SetUp(signal, options));
    };
    const auto add_if = [&](bool wanted, std::initializer_list<Feed::Signal> signals) {
        if (wanted) std::ranges::for_each(signals, add);
    };
    const bool side_chain = plugin_.Description().GetInputGroupCount() > 1;

    panel_.AddAxisPeak();
    add_if(options.input, {Feed::kInputPeak, Feed::kInputWaveform});
    add_if(options.input && side_chain, {Feed::kSideChainPeak, Feed::kSideChainWaveform});
    add_if(options.output, {Feed::kOutputPeak, Feed::kOutputWaveform});
    add_if(options.true_peak, {options.output ? Feed::kOutputTruePeak : Feed::kInputTruePeak});

    if (options.mid_side) panel_.AddAxisPeak();
    add_if(options.mid_side, {Feed::kMid, Feed::kSide});

    if (options.stereo_width) panel_.AddAxisStereo();
    add_if(options.stereo_width, {Feed::kWidth});

    YString help;
    if (options.loudness || options.loudness_range) panel_.AddAxisLoudness();
    if (options.loudness) {
        help += YTranslate("<p><p><value>LU meter</value> shows output loudness in EBU-18 scale. ") +
                add(Feed::kLoudness).GetHelpText();
    }
    if (options.loudness_range) {
        help += YTranslate("<p><p><value>R-LU meter</value> shows output loudness range in EBU-18 scale. ") +
                add(Feed::kLoudnessRange).GetHelpText();
    }

    if (options.gain_reduction) panel_.AddAxisGainReduction();
    add_if(options.gain_reduction, {Feed::kGainReduction});

    if (options.gain) panel_.AddAxisdB(options.gain_range.lowest_db, options.gain_range.highest_db, options.gain_step);
    add_if(options.gain, {Feed::kGain});

    add_if(options.level_detector, {Feed::kLevelDetector});
    add_if(options.saturation, {Feed::kSaturation});
    return help;
}

void YAdapterMeters::Update() {
    const YMeterFeed& feed = plugin_.MeterFeed();
    if (const int32_t restarts = feed.Restarts(); std::exchange(known_restarts_, restarts) != restarts) {
        const YMeterFeed::Format& format = feed.GetFormat();
        panel_.SetFormat(format.channels, format.sample_rate, format.longest_block);
        panel_.Reset();
    }
    if (ticks_until_reset_ > 0 && !panel_.freeze && --ticks_until_reset_ == 0) panel_.Reset();
    panel_.visible = holder_->IsVisible();
    panel_.UpdateDisplay();
}

void YAdapterMeters::MoveTo(YControl& holder) {
    if (&holder == holder_) return;
    Explain(holder, holder_->GetHelp());
    panel_.MoveTo(holder);
    holder_ = &holder;
}

void YAdapterMeters::LoadSettings() {
    YXMLItem settings;
    {
        const YLockGuard no_loading(plugin_.EditorLock());
        settings.Assign(plugin_.MeterSettings());
    }
    panel_.StoreSettings(YStoreContext::Loading(settings));
    ticks_until_reset_ = kTicksOfOldSound;
}

void YAdapterMeters::SaveSettings() {
    YXMLItem settings("Meters");
    panel_.StoreSettings(YStoreContext::Saving(settings));
    {
        const YLockGuard no_saving(plugin_.EditorLock());
        plugin_.MeterSettings().Take(settings);
    }
    plugin_.ReportValuesChanged();
}
