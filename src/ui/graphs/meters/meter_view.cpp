/*
 * Builds what shows one measurement from a row of a table: the source, the bars and the time
 * graph. The type in the setup picks the row, and the source is made first because the zones, bars
 * and graph all refer to it. For loudness and width sources a right click on the bars opens a
 * menu, whose items change the source directly and then raise OnSourceChanged.
 */
#include "ui/graphs/meters/meter_view.h"

#include "base/dsp/meters/level_source.h"
#include "base/dsp/meters/loudness_source.h"
#include "base/dsp/meters/waveform_source.h"
#include "base/dsp/meters/width_source.h"
#include "base/streams/files/documentation.h"
#include "ui/controls/menus/menu.h"
#include "ui/graphs/meters/meter.h"

namespace YMeters {
namespace {

using Fill = YMeter::Fill;
using Zones = std::vector<YBarMeter::Zone>;
using Color = YStdColor;

// The kind is a template argument so that each instance is a plain function, which fits the
// pointer in Recipe.
template <const YLevelKind& kind>
std::unique_ptr<YSource> Level(const YViewSetup&) {
    return std::make_unique<YLevelSource>(kind);
}
template <typename Source>
std::unique_ptr<YSource> Make(const YViewSetup&) {
    return std::make_unique<Source>();
}
std::unique_ptr<YSource> Gain(const YViewSetup& setup) {
    auto source = std::make_unique<YLevelSource>(kGain);
    source->scale = setup.gain_range;
    // A gain of 1 is 0 dB. The bars grow from this position and RedEnds places its borders by it,
    // so it must be set before the zones are made.
    source->floor = setup.gain_range.ToPosition(1);
    return source;
}

Zones RedTop(const YSource&) { return {{0, Color::Green}, {8.0 / 9, Color::Red}}; }
Zones RedBottom(const YSource&) { return {{0, Color::Red}, {0.5, Color::Shape}}; }
// With the floor at 0.5 the bar is red below 0.25 and above 0.75.
Zones RedEnds(const YSource& source) {
    return {{0, Color::Red}, {source.floor / 2, Color::Shape}, {1 - source.floor / 2, Color::Red}};
}
Zones Widths(const YSource&) { return {{0, Color::Green}, {0.5, Color::Blue}, {0.75, Color::Red}}; }
Zones OnTarget(const YSource&) {  // green within 1 LU
    constexpr YLoudnessScale kScale;
    return {{0, Color::Shape}, {kScale.ToPosition(-1), Color::Green}, {kScale.ToPosition(1), Color::Red}};
}

enum class Graph { None, Curve, Band };
constexpr uint8_t kFill = YDrawingMode::Fill, kThin = kFill | YDrawingMode::ThinLine,
                  kThick = kFill | YDrawingMode::ThickLine;

// RecipeOf uses the type as an index into the table of these, so a row that is added or moved
// needs the same change in YViewType, or types would get the source and bars of another.
struct Recipe {
    std::unique_ptr<YSource> (*make_source)(const YViewSetup&);
    Zones (*zones)(const YSource&);  // null: no bars
    Fill fill;
    Graph graph;
    uint8_t drawing_mode;
};

// clang-format off
constexpr Recipe kRecipes[] = {  // in the order of YViewType
    {Level<kPeak>,               RedTop,    Fill::FromBottom, Graph::Curve, kThick},
    {Level<kMidPeak>,            RedTop,    Fill::FromBottom, Graph::Curve, kThick},
    {Level<kSidePeak>,           RedTop,    Fill::FromBottom, Graph::Curve, kThick},
    {Level<kTruePeak>,           RedTop,    Fill::FromBottom, Graph::None,  0},
    {Gain,                       RedEnds,   Fill::FromFloor,  Graph::Curve, kThick},
    {Level<kLevelDetector>,      nullptr,   {},               Graph::Curve, kThick},
    {Level<kExcessOver1>,        RedBottom, Fill::FromTop,    Graph::Curve, kThick},
    {Level<kGainReduction>,      RedBottom, Fill::FromTop,    Graph::Curve, kThin},
    {Make<YWaveformSource>,      nullptr,   {},               Graph::Band,  kFill},
    {Make<YWidthSource>,         Widths,    Fill::FromBottom, Graph::Curve, kThick},
    {Make<YLoudnessSource>,      OnTarget,  Fill::FromBottom, Graph::Curve, kThick},
    {Make<YLoudnessRangeSource>, OnTarget,  Fill::Interval,   Graph::Band,  kThick},
};

// The index is also the number of the YLoudnessMode that ShowMenu sets, so the order matters.
constexpr struct { YString title, explanation; } kLoudnessModes[] = {
    {"Momentary loudness",  "Uses 0.4 seconds integration window"},
    {"Short-term loudness", "Uses 3 seconds integration window"},
    {"Integrated loudness", "Infinite integration with gating"},
};
// clang-format on

const Recipe& RecipeOf(const YViewSetup& setup) { return kRecipes[static_cast<size_t>(setup.type)]; }

}  // namespace

YView::YView(YTap& tap, const YViewSetup& setup, YControl& meters_page, const YPanelOptions& options)
    : tap_(tap), type_(setup.type), source_(RecipeOf(setup).make_source(setup)) {
    const Recipe& recipe = RecipeOf(setup);
    if (recipe.zones) {
        // The page owns the meter as its child and the view refers to it weakly. The meter in turn
        // keeps a reference to the source.
        meter_ = &meters_page.Add<YMeter>(setup.name, *source_, recipe.fill, recipe.zones(*source_), options);
        meter_->OnMenu.AddHandler<&YView::ShowMenu>(*this);
    }
    // The true peak ends here, and TimeGraph() stays null for it.
    if (recipe.graph == Graph::None) return;
    graph_ = std::make_unique<YTimeGraph>(*source_, recipe.graph == Graph::Band);
    graph_->name = setup.long_name.IsEmpty() ? setup.name : setup.long_name;
    graph_->groups = setup.groups;
    graph_->section = setup.section;
    graph_->sort_key = setup.sort_key;
    graph_->settings = setup.graph;
    graph_->drawing_mode = setup.drawing_mode.value_or(recipe.drawing_mode);
}

// Defined here because the header only declares YMenu, and unique_ptr needs the whole type to
// delete it.
YView::~YView() = default;

// Sets flags and no more. Which sources are fed changes when the panel applies its settings.
void YView::SetEnabled(bool enabled) {
    if (meter_) meter_->SetVisible(enabled);
    if (graph_) graph_->offered = enabled;
}

YString YView::GetHelpText() const {
    if (dynamic_cast<YLoudnessRangeSource*>(source_.get())) return YLoadDocumentation("FM_LoudnessRange");
    const auto* loudness = dynamic_cast<YLoudnessSource*>(source_.get());
    if (!loudness) return {};
    const YString text = YLoadDocumentation("FM_Loudness");
    return loudness->mode_selectable ? text + "<p><p>" + YLoadDocumentation("FM_Loudness_Modes") : text;
}

void YView::ShowMenu() {
    auto* loudness = dynamic_cast<YLoudnessSource*>(source_.get());
    auto* width = dynamic_cast<YWidthSource*>(source_.get());
    // Other sources have nothing to set, so a right click on their bars does nothing.
    if (!loudness && !width) return;

    menu_ = std::make_unique<YMenu>();
    // The handler keeps its own copy of choose, as it runs after ShowMenu has returned and its
    // locals are gone.
    const auto add = [this](const YString& title, const YString& explanation, int id, bool checked, auto choose) {
        menu_
            ->AddItem(YTranslate(title), YTranslate(explanation),
                      checked ? YStdIcon::CheckBoxOn : YStdIcon::CheckBoxOff, id)
            .OnActivate.AddHandler(*this, [this, choose] {
                // First the change, then the event, so that listeners find the new setting in the
                // source.
                choose();
                OnSourceChanged.Raise({.sender = this});
            });
    };
    // The reference is to a member of the source, which the view owns, so it still holds when the
    // item is chosen.
    const auto add_switch = [&](const YString& title, const YString& explanation, int id, YShared<bool>& on) {
        add(title, explanation, id, on, [&on] { on = !on; });
    };
    if (loudness && loudness->mode_selectable) {
        for (int i = 0; i < std::ssize(kLoudnessModes); ++i) {
            // The modes get the ids 100 to 102, clear of 110 and 111 for the switches.
            const YLoudnessMode mode{i};
            add(kLoudnessModes[i].title, kLoudnessModes[i].explanation, 100 + i, loudness->mode == mode,
                [=] { loudness->mode = mode; });
            if (loudness->mode == mode) menu_->SetSelected(i);
        }
    }
    menu_->AddSeparator();
    // Past the return above, width is set whenever loudness is null.
    add_switch("Loudness prefiltering", "EBU standard prefiltering simulating human loudness perception", 110,
               loudness ? loudness->prefiltering : width->prefiltering);
    if (loudness) {
        add_switch("Detect maximum", "Displays maximum instead of current loudness value", 111,
                   loudness->detect_maximum);
    }
    // The menu stays open after this call, which is why a member holds it. There is a meter here,
    // since only its OnMenu leads to this method.
    menu_->ShowModeless(meter_);
}

}  // namespace YMeters
