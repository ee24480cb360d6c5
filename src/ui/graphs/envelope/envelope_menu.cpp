#include "ui/graphs/envelope/envelope_menu.h"

#include <algorithm>

#include "base/core/random.h"
#include "base/core/text/format.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/values/selector.h"
#include "ui/graphs/envelope/segment_pictures.h"
#include "ui/graphs/graph_editor.h"
#include "ui/graphs/steps/step_sequencer_editor.h"
#include "ui/gui/layout/layouts.h"

namespace {

constexpr YModalValue kInsert{10}, kClear{12};
constexpr int kMaxOfferedUnits = 16, kGap = 2;

YString CaptionFor(size_t listed, size_t all) {
    if (listed == all) return YTranslate("Properties of all points");
    return listed == 1 ? YTranslate("Point properties")
                       : YFormat(YTranslate("Properties of {0} points"), static_cast<int32_t>(listed));
}

}  // namespace

YEnvelopeGraphMenu::YEnvelopeGraphMenu(YGraphEditor& editor, YEnvelopeGraph& graph, YPoint pixel,
                                       YEnvelopeGraph::Indices points, bool with_insert)
    : YWindowMenu("EnvelopeMenu"), graph_(&graph), pixel_(pixel), points_(std::move(points)) {
    SetStyleFrom(editor);
    SetHelp(YTranslate(
        "<name>Envelope graph menu</name> provides additional features to edit the graph. Open it using right mouse "
        "button in the graph. Note that if you select some points in the graph, or click on a point for example, the "
        "menu will be different and will cover features related to the selected set of points only."));
    SetCaption(CaptionFor(points_.size(), Envelope().points.size()));
    SetControlType(YControlType::Window);
    const YOkCancelButtonBar bar(*this, false);
    AddSwitches(editor);
    AddCommands(with_insert);
    if (!points_.empty()) {
        AddCurvaturePanel();
        AddSmoothingPanel();
    }
    AddLayout<YLayoutOccupyBorder>(0, kGap);
}

void YEnvelopeGraphMenu::ExecuteMenu() {
    MoveToPointer();
    const YModalValue answer = ShowModal(graph_->Editor());
    if (answer == kInsert) Edit([this] { graph_->AddPointAt(pixel_); });
    if (answer == kClear) Edit([this] { ClearPoints(); });
}

// --- the controls: each AddLayout begins a row ---

void YEnvelopeGraphMenu::Explain(YControl& control, const Texts& texts) {
    control.flags.use_parent_help = texts.help.IsEmpty();
    if (!texts.help.IsEmpty()) control.SetHelp(YTranslate("<name>" + texts.title + "</name> " + texts.help));
}

YCheckBox& YEnvelopeGraphMenu::AddSwitch(YControl& parent, const Texts& texts, bool on, std::function<void(bool)> set) {
    auto& box = parent.LastLayout()->Add(
        parent.Add<YCheckBoxWithInfo>(texts.id, YTranslate(texts.title), YTranslate(texts.description)));
    box.SetChecked(on);
    Explain(box, texts);
    box.OnNotify.AddHandler(*this, [this, &box, set] { Edit([&] { set(box.IsChecked()); }); });
    return box;
}

YButton& YEnvelopeGraphMenu::AddCommand(YControl& parent, const Texts& texts, YStdIcon icon,
                                        std::function<void()> command) {
    auto& button = parent.LastLayout()->Add(
        parent.Add<YButtonWithInfo>(texts.id, YTranslate(texts.title), YTranslate(texts.description), icon));
    Explain(button, texts);
    if (command) button.OnButtonClick.AddHandler(*this, [this, command] { Edit(command); });
    return button;
}

void YEnvelopeGraphMenu::AddFlagSwitch(YControl& parent, const Texts& texts, uint8_t flag, bool on) {
    AddSwitch(parent, texts, on, [this, flag](bool set) { EditPoints([&](Point& point) { point.Set(flag, set); }); });
}

void YEnvelopeGraphMenu::AddSnapSwitch(const Texts& texts, int32_t YEnvelope::*snap, const YString& button_id,
                                       YStdIcon icon, int32_t YEnvelope::*units) {
    YCheckBox& box = AddSwitch(*this, texts, Envelope().*snap, [this, snap](bool on) { Envelope().*snap = on; });
    YButton& button = box.AddLayout<YLayoutRight>().Add(box.Add<YButton>(button_id, icon));
    button.flags.use_parent_help = true;
    button.OnButtonClick.AddHandler(*this, [this, units] { ChooseGridUnits(units); });
}

YControl& YEnvelopeGraphMenu::AddPanel(const YString& name, const YString& help) {
    AddLayout<YLayoutOccupyBorder>(0, kGap);
    YPanel& panel = AddLayout<YLayoutTop>().Add(Add<YPanel>(name, true));
    panel.SetCaption(YTranslate(name));
    panel.SetHelp(YTranslate(help));
    panel.AddLayout<YLayoutTop>();
    return panel;
}

void YEnvelopeGraphMenu::AddSwitches(const YGraphEditor& editor) {
    AddLayout<YLayoutTop>();
    AddSwitch(
        *this,
        {"DrawingMode", "Drawing mode", "Drawing mode hides smoothing and curvatures and lets you draw the shape.",
         "turns the mouse into a pencil: dragging draws new points in place of those that were there."},
        Envelope().DrawingMode, [this](bool on) { Envelope().DrawingMode = on; });
    AddFlagSwitch(*this,
                  {"Locked", "Locked", "Locked points cannot be moved or changed.",
                   "protects the points that this menu is about from the mouse, while you work on the others."},
                  Point::kLocked,
                  std::ranges::all_of(points_, [this](int i) { return Envelope().points[i].Has(Point::kLocked); }));

    AddLayout<YLayoutTop>();
    const YString snapping = "In snap to grid mode most operations are moved to the nearest grid.";
    const YString help = "makes points fall on the lines of the grid. The button on its right divides the axis into "
                         "equal parts, for a grid of your own.";
    if (editor.x_axis.CanSnap()) {
        AddSnapSwitch({"SnaptogridX", "Snap to grid X", snapping, help}, &YEnvelope::SnapToGridX, "SnapX",
                      YStdIcon::SnapHorizontal, &YEnvelope::OverrideUnitsX);
    }
    if (editor.y_axis.CanSnap()) {
        AddSnapSwitch({"SnaptogridY", "Snap to grid Y", snapping, help}, &YEnvelope::SnapToGridY, "SnapY",
                      YStdIcon::SnapVertical, &YEnvelope::OverrideUnitsY);
    }
}

void YEnvelopeGraphMenu::AddCommands(bool with_insert) {
    const int count = static_cast<int>(Envelope().points.size());
    AddLayout<YLayoutTop>();
    if (with_insert) {
        YButton& insert = AddCommand(*this,
                                     {"Insert", "Insert point", "Creates a point at mouse position.",
                                      "adds a point where you have opened this menu, as a double click there would."},
                                     YStdIcon::Pencil);
        insert.modal_value = kInsert;
        insert.SetEnabled(count < graph_->max_point_count);
    }
    AddCommand(*this,
               {"StepSequencer", "Step sequencer", "Generates the envelope from step sequencer.",
                "opens a row of bars to draw. When you accept them, they replace all points, as stairs."},
               YStdIcon::Analyse)
        .OnButtonClick.AddHandler<&YEnvelopeGraphMenu::RunStepSequencer>(*this);
    if (points_.empty()) return;

    AddLayout<YLayoutTop>();
    if (points_.size() > 2) {
        AddCommand(*this,
                   {"Distribute", "Distribute points", "Makes all points equally spaced.",
                    "spreads the points that this menu is about evenly between the first and the last of them. Their "
                    "heights stay."},
                   YStdIcon::Process, [this] { Distribute(); });
    }
    AddCommand(*this,
               {"Randomize", "Randomize", "Modifies Y coordinates slightly.",
                "moves each point that this menu is about up or down, by at most a tenth of the graph's height."},
               YStdIcon::Randomize, [this] { Randomize(); });
    YButton& clear = AddCommand(*this,
                                {"Clear", "Clear points", "Deletes all points.",
                                 "deletes the points that this menu is about, except those that the graph has fixed."},
                                YStdIcon::Delete);
    clear.modal_value = kClear;
    clear.SetEnabled(count > graph_->min_point_count);
}

void YEnvelopeGraphMenu::AddCurvaturePanel() {
    YControl& panel = AddPanel(
        "Curvature",
        "<name>Curvature panel</name> chooses the kind of curve from each point to the next. How far it bends is set "
        "in the graph, with the dot in its middle; <control>Clear curvature</control> takes that bend out.");
    auto& types = panel.LastLayout()->Add(panel.Add<YSelector>("Value"));
    types.flags.use_parent_help = true;
    for (int type = 0; type < static_cast<int>(YEnvelope::SegmentType::Count); ++type) {
        const auto picture = std::make_shared<YAlphaMask>(YDrawSegmentPicture(YEnvelope::SegmentType{type}));
        YContent item(kYEnvelopeSegmentNames.ToName(type), picture.get());
        item.Edit().attachment = picture;
        item.Edit().arrangement = YImageArrangement::Above;
        item.Edit().text_flags = TextCenter | TextVCenter | TextSingleLine;
        item.Edit().alignment = YAlignment::Center;
        types.AddItem(std::move(item));
    }
    types.SetSelectionVariable(static_cast<int>(Envelope().points[points_.front()].type));
    types.OnNotify.AddHandler(*this, [this, &types] {
        Edit([&] { EditPoints([&](Point& point) { point.type = YEnvelope::SegmentType{types.GetSelection()}; }); });
    });

    panel.AddLayout<YLayoutTop>();
    AddCommand(panel, {"Clear", "Clear curvature", "Makes the curvature default value, thus straight line."},
               YStdIcon::Reset, [this] { EditPoints([](Point& point) { point.cx = point.c = 0; }); });
}

void YEnvelopeGraphMenu::AddSmoothingPanel() {
    YControl& panel = AddPanel(
        "Smoothing", "<name>Smoothing panel</name> sets how the corner at a point is rounded. How far is set in the "
                     "graph, with the handles to its left and right; <control>Lock sides</control> moves the two "
                     "together, and <control>Clear smoothing</control> makes the corner sharp again.");
    const Point& first = Envelope().points[points_.front()];
    AddFlagSwitch(panel, {"LockSides", "Lock sides", "If enabled smoothing factor will be equal on both sides."},
                  Point::kLockSides, first.Has(Point::kLockSides));
    AddFlagSwitch(
        panel,
        {"Proportional", "Proportional", "If enabled the smoothing area size will be defined by the smaller side."},
        Point::kProportional, first.Has(Point::kProportional));

    panel.AddLayout<YLayoutTop>();
    AddSwitch(panel,
              {"FasterSmoothness", "Faster smoothing",
               "Enables slightly faster algorithm, which can however often cause unnecessary curving."},
              first.faster_smoothing,
              [this](bool on) { EditPoints([on](Point& point) { point.faster_smoothing = on; }); });

    panel.AddLayout<YLayoutTop>();
    AddCommand(panel, {"Clear", "Clear smoothing", "Makes the smoothing length zero, thus disabled."}, YStdIcon::Reset,
               [this] { EditPoints([](Point& point) { point.SmoothX1 = point.SmoothX2 = 0; }); });
}

// --- what they do ---

// While the menu is open the graph may go, and its owner may give it other points.
void YEnvelopeGraphMenu::Edit(const std::function<void()>& work) {
    if (!graph_) return;
    std::erase_if(points_, [this](int i) { return i < 0 || i >= std::ssize(Envelope().points); });
    work();
    graph_->PostChange();
}

void YEnvelopeGraphMenu::EditPoints(const std::function<void(Point&)>& change) {
    for (const int i : points_) change(Envelope().points[i]);
}

void YEnvelopeGraphMenu::ChooseGridUnits(int32_t YEnvelope::*units) {
    if (!graph_) return;
    const auto mark = [](bool on) { return on ? YStdIcon::CheckBoxOn : YStdIcon::CheckBoxOff; };
    YMenu menu(this);
    menu.AddItem(YTranslate("Disable"), mark(Envelope().*units <= 0), 0);
    for (int count = YEnvelopeGraph::kMinUnits; count <= kMaxOfferedUnits; ++count) {
        menu.AddItem(YString::FromInt(count), mark(Envelope().*units == count), count);
        if (Envelope().*units == count) menu.SetSelected(menu.Count() - 1);
    }
    if (menu.ShowModal(this) != YModalValue::Ok) return;
    Edit([&] {
        Envelope().*units = static_cast<int32_t>(menu.ChosenId());
        graph_->UpdateAxisRenderers();
    });
}

// Listed points may pass others on their way, so the order is restored.
void YEnvelopeGraphMenu::Distribute() {
    if (points_.size() < 3) return;
    std::vector<Point>& all = Envelope().points;
    const YGraphRange ends{all[points_.front()].x, all[points_.back()].x};
    for (size_t k = 1; k + 1 < points_.size(); ++k) {
        all[points_[k]].x = ends.At(static_cast<double>(k) / static_cast<double>(points_.size() - 1));
    }
    Envelope().SortPoints(points_);
    Envelope().Normalize(points_);
}

void YEnvelopeGraphMenu::Randomize() {
    const double reach = 0.1 * graph_->ranges.y.Span();
    EditPoints([reach](Point& point) { point.y += (2 * YRandomGenerator::NextFraction() - 1) * reach; });
    Envelope().Normalize(points_);
}

void YEnvelopeGraphMenu::ClearPoints() {
    std::vector<Point>& all = Envelope().points;
    std::ranges::sort(points_, std::greater());
    for (const int i : points_) {
        if (!all[i].Has(Point::kFixedX | Point::kFixedY)) all.erase(all.begin() + i);
    }
}

void YEnvelopeGraphMenu::RunStepSequencer() {
    if (!graph_) return;
    if (!graph_->steps) graph_->steps.emplace().values.fill(static_cast<float>(graph_->fill_base));
    YPlainSteps steps = *graph_->steps;
    YStepSequencerEditor editor("EnvelopeStepSequencerEditor", YTranslate("Step sequencer"), steps.count, steps.values,
                                YEditorMode::Buttons);
    editor.SetRange(graph_->ranges.y, graph_->fill_base);
    if (editor.ShowModal(this) != YModalValue::Ok) return;

    Edit([&] {
        graph_->steps = steps;
        Envelope().points.clear();
        const int count = std::min(steps.count, graph_->max_point_count);
        for (int i = 0; i < count; ++i) {
            Envelope().points.push_back({.x = graph_->ranges.x.At(static_cast<double>(i) / count),
                                         .y = steps.values[i],
                                         .type = YEnvelope::SegmentType::Stairs});
        }
        Envelope().Normalize();
    });
    EndModal(YModalValue::Ok);
}
