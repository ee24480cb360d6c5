// The meters panel at work: its sources, who is fed, and the tick.

#include "ui/graphs/meters/meters_panel.h"

#include <algorithm>

#include "base/streams/xml/storable.h"
#include "ui/controls/basic/panel.h"
#include "ui/graphs/graph_editor.h"
#include "ui/graphs/meters/meter.h"
#include "ui/graphs/meters/time_graph_settings.h"
#include "ui/gui/layout/layout.h"

namespace YMeters {

// Views are added after construction, and FinishGUI completes the set-up. Until settings are first
// applied, applied_ is empty: SetFormat then just keeps the format, and UpdateDisplay does
// nothing.
Panel::Panel(YControl& host, YSynchronizer& processing_lock, const YPanelOptions& options)
    : lock_(processing_lock), options_(options), host_(&host) {
    settings.time_graph_mode_available = options.show_time_graph_settings;
    CreateButtons();
    CreatePages();
}

Panel::~Panel() {
    // The taps must let go of the sources, under the lock, before anything is destroyed. The
    // controls go next, while the views and graphs that they refer to still exist.
    ConnectSources(false);
    settings_window_.reset();
    popup_.reset();
    if (host_) host_->DeleteAllChildren();
}

YView& Panel::AddView(YTap& tap, const YViewSetup& setup) {
    // The vector holds pointers, so the reference stays good for the handlers below when more
    // views are added.
    YView& view = *views_.emplace_back(std::make_unique<YView>(tap, setup, *meters_page_, options_));
    view.OnSourceChanged.AddHandler<&Panel::OnUserChange>(*this);
    if (view.TimeGraph()) time_graphs_.push_back(view.TimeGraph());
    if (YMeter* meter = view.Meter()) {
        // The meter joins the layout that was added to the page last, so the page needs one before
        // this call.
        YLayout& row = *meters_page_->LastLayout();
        row.Add(*meter);
        row.Add(meters_page_->Add<YSpacer>("spacer"));
        meter->OnReset.AddHandler(
            *this, [this, &view](const YOnItemParams<bool>& alone) { ResetSources(alone.item ? &view : nullptr); });
    }
    return view;
}

void Panel::FinishGUI() {
    // Stable, so graphs with equal keys keep the order in which their views were added. Call this
    // after the last AddView.
    std::ranges::stable_sort(time_graphs_, {}, &YTimeGraph::sort_key);
    graph_editor_->AddGraph(marker_);
    for (YTimeGraph* graph : time_graphs_) graph_editor_->AddGraph(*graph);
    PrepareSources();
    ApplySettings();
}

// --- the sources ---

void Panel::SetFormat(int channel_count, double sample_rate, int block_length) {
    const Format format{std::clamp(channel_count, 0, kMaxChannels), sample_rate, block_length};
    // The order of the tests counts. A rate that is zero, negative or NaN leaves the old format; a
    // new format is stored even before settings are applied, for FinishGUI to use.
    if (!(sample_rate > 0) || std::exchange(format_, format) == format || !applied_) return;
    PrepareSources();
    ApplySettings();
    if (meters_page_) Remeasure();
}

// They allocate, so the audio thread does without them meanwhile.
void Panel::PrepareSources() {
    ConnectSources(false);
    for (const auto& view : views_) {
        // With one channel, a mid, side or width source still gets two, while its meter is set to
        // the one of the format.
        const int channel_count = view->NeedsPair() ? 2 : format_.channel_count;
        view->Source().Initialize(channel_count, format_.sample_rate, format_.block_length);
        view->Source().Reset();
        if (view->Meter()) view->Meter()->SetChannelCount(format_.channel_count);
    }
    // Connects again only after all sources have been initialised for the new format.
    ConnectSources(true);
}

void Panel::ConnectSources(bool connect) {
    const YLockGuard guard(lock_);
    for (const auto& view : views_) view->Tap().Connect(connect ? &view->Source() : nullptr);
}

void Panel::ResetSources(const YView* only) {
    {
        // The lock ends with this block, so updating the meters does not hold up the processing.
        const YLockGuard guard(lock_);
        for (const auto& view : views_) {
            if (!only || view.get() == only) view->Source().Reset();
        }
    }
    UpdateMeters();  // also while frozen
}

// --- settings ---

void Panel::StoreSettings(const YStoreContext& context) {
    settings.Store(context);
    for (const auto& view : views_) {
        if (view->Meter()) YStoreMeter(context, view->Meter()->GetID(), view->Source());
    }
    for (YTimeGraph* graph : time_graphs_) graph->settings.Store(context, graph->name);
    // The same calls write and read. After writing nothing has changed; after reading the new
    // values must take effect.
    if (context.store) return;
    ApplySettings();
    if (settings_window_) settings_window_->Refresh();
}

void Panel::OnUserChange() {
    ApplySettings();
    OnSettingsChanged.PostOnce({.sender = this});
}

void Panel::ApplySettings() {
    if (!graph_editor_) return;
    // Keeps a copy of what is now applied, to compare with next time. On the first call there is
    // none before it, and everything counts as changed.
    const std::optional<YPanelSettings> before = std::exchange(applied_, settings);
    const auto changed = [&](auto... members) { return !before || (((*before).*members != settings.*members) || ...); };
    if (changed(&YPanelSettings::left_axis, &YPanelSettings::right_axis)) ApplyAxes();
    if (changed(&YPanelSettings::enabled, &YPanelSettings::time_graph_mode)) ShowPage();

    for (const auto& view : views_) view->Source().samples_per_point = settings.SamplesPerPixel(format_.sample_rate);
    // On the first call the left side is true, so the empty optional is not dereferenced.
    const bool restart = changed(&YPanelSettings::static_mode) || before->TimeGraphFloor() != settings.TimeGraphFloor();
    AlignHistories(restart);
    for (YTimeGraph* graph : time_graphs_) graph->ApplySettings();
    UpdateTimeGraphs(true);
}

// --- who is fed ---

bool Panel::IsRunning() const {
    // A popup counts as seen even when the host is hidden or collapsed.
    const bool seen = popup_client_ || (visible && host_ && host_->IsVisible() && !host_->IsShownCollapsed());
    return seen && settings.enabled && !freeze;
}

// Feeds just what is needed. Showing bars, graphs are live only if hidden ones are to be
// processed; showing graphs, the bars are off. A tap runs when either of its two users does.
// AlignHistories calls this with the lock held.
void Panel::PublishLiveness() {
    running_ = IsRunning();
    for (const auto& view : views_) {
        YTimeGraph* graph = view->TimeGraph();
        if (graph) {
            graph->live =
                running_ && (settings.process_hidden_graphs || (settings.time_graph_mode && graph->IsShown()));
        }
        const bool bars_live =
            running_ && !settings.time_graph_mode && view->Meter() && view->Meter()->HasVisibleFlag();
        view->Tap().live = bars_live || (graph && graph->live);
    }
}

// Sources start and stop between two blocks, and go on together at the column that the running graphs have reached.
void Panel::AlignHistories(bool restart) {
    const YLockGuard guard(lock_);
    for (YTimeGraph* graph : time_graphs_) {
        graph->history.SetLength(columns_, settings.static_mode);
        // A graph that is shown again after a pause starts empty, rather than joining old points
        // to new ones across the gap.
        const bool reappears = graph->IsShown() && !graph->visible && !graph->live;
        if (restart || reappears) {
            graph->history.Clear();
        } else if (graph->live) {
            // Takes what has arrived up to now, so that the position is current before the others
            // are set to it.
            graph->history.Drain(settings.TimeGraphFloor());
            marker_.position = graph->history.Position();
        } else {
            graph->history.Skip();
        }
    }
    if (restart) marker_.position = 0;
    for (YTimeGraph* graph : time_graphs_) {
        // The remainder keeps the position inside the plot when it has become narrower: 700 with
        // 500 columns goes on at 200.
        if (settings.static_mode) graph->history.SetPosition(marker_.position % columns_);
    }
    for (const auto& view : views_) view->Source().AlignPoints();
    // Last, and still under the lock, so that newly fed sources start with their histories and
    // points already aligned.
    PublishLiveness();
}

// --- the tick ---

void Panel::UpdateDisplay() {
    if (!applied_ || !graph_editor_) return;
    // Whether the panel is seen is polled on each tick. A change realigns without a restart, and
    // this also brings running_ up to date for the next line.
    if (running_ != IsRunning()) AlignHistories(false);
    if (!running_) return;
    UpdateTimeGraphs(false);
    if (!settings.time_graph_mode) UpdateMeters();
}

void Panel::UpdateMeters() {
    for (const auto& view : views_) {
        if (view->Meter()) view->Meter()->Update();
    }
}

void Panel::UpdateTimeGraphs(bool changed) {
    constexpr double kFastestMarked = 0.001;  // seconds for a pixel
    const int width = graph_editor_->Plot().Width();
    // Takes the width only while graphs are shown and the plot has more than one pixel, so that
    // the histories otherwise keep their last length.
    if (settings.time_graph_mode && width > 1) changed |= std::exchange(columns_, width) != width;
    bool any_live = false;
    for (YTimeGraph* graph : time_graphs_) {
        graph->history.SetLength(columns_, settings.static_mode);
        if (!graph->live) continue;
        // The operator |= does not short-circuit, so every live history is drained even when a
        // repaint is already due.
        changed |= graph->history.Drain(settings.TimeGraphFloor());
        marker_.position = graph->history.Position();
        any_live = true;
    }
    // While bars are shown, live graphs have been drained above, but there is nothing to paint.
    if (!changed || !settings.time_graph_mode) return;
    for (YTimeGraph* graph : time_graphs_) {
        if (graph->visible) graph->ShowHistory(settings.static_mode);
    }
    // The marker shows where a static graph is being written, and stays while frozen. At 0.001
    // seconds a pixel it crosses 800 pixels in 0.8 seconds; for anything faster it is hidden.
    marker_.visible = (any_live || freeze) && settings.static_mode && settings.seconds_per_pixel >= kFastestMarked;
    graph_editor_->RequestPaint();
}

}  // namespace YMeters
