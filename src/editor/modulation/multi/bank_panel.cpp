#include "editor/modulation/multi/bank_panel.h"

#include <cmath>

#include "audio/adapter/effect_adapter.h"
#include "audio/modulation/multi/multi_parameter.h"
#include "editor/modulation/multi/auto_gain.h"
#include "editor/modulation/targets/target_value.h"
#include "ui/controls/basic/color_box.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/scrolling/scroller.h"
#include "ui/controls/values/labelled_controls.h"

namespace {

// clang-format off
constexpr YControlText
    kInterpolate = {"Interpolate", "Interpolate values",
                    "<name>Interpolate values</name> lets the selected parameter glide from one bank's value to the "
                    "next one's. Without it the parameter takes the value of the nearest bank, which suits switches "
                    "and filter types."},
    kBanks = {"Banks", "Bank control", "F_MultiParameter_BanksControl"},
    kCount = {"Banks", "Number of banks",
              "<name>Number of banks</name> defines how many settings are stored. They are spread evenly over the "
              "multiparameter's range, so changing it changes what a given value of the multiparameter selects."},
    kSortUp = {"SortUp", "Sort banks (up)",
               "<name>Sort banks (up)</name> reorders the banks so that the selected parameter rises from each to the "
               "next."},
    kSortDown = {"SortDown", "Sort banks (down)",
                 "<name>Sort banks (down)</name> reorders the banks so that the selected parameter falls from each to "
                 "the next."},
    kReverse = {"Reverse", "Reverse", "<name>Reverse</name> turns the order of the banks round."},
    kAutoGain = {"Auto-gain", "Auto-gain", "F_MultiParameter_BanksAutoGain"},
    kLoad = {"Load", {},
             "<name><img icon=load> button</name> sets all associated parameters to the values of this bank."},
    kSave = {"Save", {},
             "<name><img icon=save> button</name> stores the current values of all associated parameters into this "
             "bank."},
    kRandom = {"Random", {}, "F_MultiParameter_BanksRandom"},
    kProcess = {"Process", {}, "<name><img icon=menu> button</name> shows more options for this bank."};
// clang-format on

// The two banks between which the value lies share the light.
uint8_t HighlightOf(int32_t bank, double value, int32_t count) {
    constexpr double kBrightest = 160;  // the number on it can still be read
    return static_cast<uint8_t>(std::round(kBrightest * std::max(1 - std::fabs(value * (count - 1) - bank), 0.0)));
}

}  // namespace

class YBankPanel::Column final : public YContainer {
public:
    Column(YControl* parent, YBankPanel& panel, int32_t bank)
        : YContainer(parent, YString::FromInt(bank + 1)), panel_(panel), bank_(bank) {
        flags.document_children = bank == 0;
        minimal_client_size.width = 84;
        number_ = &AddLayout<YLayoutTop>().Add(Add<YColorBox>("Number", YContent(GetID(), TextCenter | TextVCenter)));
        number_->color = YStdColor::Blue;
        number_->corner_radius = 3;
        AddLayout<YLayoutGrid>(2);
        YAddCommandButton(*this, kLoad, YStdIcon::Load, [this] { panel_.multi_.LoadBank(bank_); });
        YAddCommandButton(*this, kSave, YStdIcon::Save, [this] {
            panel_.multi_.SaveBank(bank_);
            panel_.plugin_.ReportValuesChanged();
        });
        YAddCommandButton(*this, kRandom, YStdIcon::Randomize, [this] { panel_.RandomizeBank(bank_); });
        YAddCommandButton(*this, kProcess, YStdIcon::Menu, [this] { panel_.ShowBankMenu(bank_); });
        AddLayout<YLayoutOccupyBorder>(0, 4);
        rows_ = &AddLayout<YLayoutGrid>(1);
    }

    // Answers whether it has more or fewer rows now.
    bool Refresh(uint8_t highlight) {
        if (std::exchange(number_->opacity, highlight) != highlight) number_->Invalidate();
        const auto targets = panel_.targets_.Targets();
        const size_t rows_before = cells_.size();
        for (; cells_.size() > targets.size(); cells_.pop_back()) DeleteChild(*cells_.back().control);
        while (cells_.size() < targets.size()) AddCell();
        for (size_t i = 0; i < cells_.size(); ++i) {
            const Shown now{targets[i].ParameterIndex, targets[i].Banks[bank_]};
            if (std::exchange(cells_[i].shown, now) != now) cells_[i].control->Invalidate();
        }
        return cells_.size() != rows_before;
    }

private:
    struct Shown {
        int32_t parameter = -1;
        float value = 0;
        bool operator==(const Shown&) const = default;
    };
    struct Cell {
        Shown shown;
        std::optional<YModelVariable> variable;
        YControl* control = nullptr;
    };

    void AddCell() {
        const auto position = static_cast<int32_t>(cells_.size());
        Cell& cell = cells_.emplace_back();
        cell.variable.emplace([&cell] { return cell.shown.value; },
                              [this, &cell, position](double value) {
                                  cell.shown.value = static_cast<float>(value);
                                  panel_.targets_.Edit(position, [&](auto& of) { of.Banks[bank_] = cell.shown.value; });
                              });
        auto value = std::make_unique<YTargetValue>(&*cell.variable, 0.5, panel_.plugin_,
                                                    [&cell] { return cell.shown.parameter; });
        cell.control = &CreateValueControl(*this, YEditorMode::Buttons, "Value" + YString::FromInt(position + 1),
                                           std::move(value));
        cell.control->flags.use_parent_help = true;
        rows_->SetRowCount(position + 1);
        rows_->SetCell(0, position, *cell.control);
    }

    YBankPanel& panel_;
    const int32_t bank_;
    YColorBox* number_ = nullptr;
    YLayoutGrid* rows_ = nullptr;
    std::deque<Cell> cells_;  // by target
};

YBankPanel::YBankPanel(YControl* parent, TargetPanel& targets, YAudioEffectPluginToAudioPluginAdapter& plugin,
                       YMultiParameter& multi, YModelVariable* bank_count)
    : YContainer(parent, "Bank"), targets_(targets), plugin_(plugin), multi_(multi), bank_count_(*bank_count) {
    AddLayout<YLayoutTop>();
    targets.AddCheckBox(*this, kInterpolate, &YMultiParameterTarget::Interpolate);
    YAddGap(*this);

    YPanel& panel = YMakePanel(*this, kBanks, YCaptionType::Small);
    SetClientControl(&panel);
    auto count = std::make_unique<YValueNumber<int32_t>>(bank_count, YMultiParameterOptions::kMinBanks,
                                                         YMultiParameterTarget::kMaxBanks);
    count->default_value = YMultiParameterOptions().BankCount;
    controls_.AddValue(panel, kCount, std::move(count));
    AddCommands(panel);
    YAddGap(panel);

    scroller_ = &panel.Add<YScroller>("Scroller");
    scroller_->minimal_client_size.height = 220;
    scroller_->flags.use_parent_help = true;
    scroller_->GetContainer().AddLayout<YLayoutHorizontal>();
    panel.SetClientControl(scroller_);
    targets.OnRefresh.AddHandler<&YBankPanel::Refresh>(*this);
}

void YBankPanel::AddCommands(YControl& panel) {
    panel.AddLayout<YLayoutTop>();
    const auto add_order = [&](const YControlText& text, std::function<void()> arrange) {
        YAddCommandButton(panel, text, YStdIcon::Rotate, [this, arrange = std::move(arrange)] {
            arrange();
            plugin_.ReportValuesChanged();
        });
    };
    add_order(kSortUp, [this] { multi_.SortBanks(targets_.Selected(), false); });
    add_order(kSortDown, [this] { multi_.SortBanks(targets_.Selected(), true); });
    add_order(kReverse, [this] { multi_.ReverseBanks(); });
    if (!plugin_.HasOutputGain()) return;
    YAddCommandButton(panel, kAutoGain, YStdIcon::Normalize, [this] { YFindBankGains(*this, plugin_, multi_); });
}

void YBankPanel::Refresh() {
    if (!HasVisibleFlag()) return;
    controls_.Refresh();
    const auto count = static_cast<int32_t>(bank_count_);
    bool reshaped = std::ssize(columns_) != count;
    {
        const YActualiseGuard guard(*this);
        YContainer& row = scroller_->GetContainer();
        for (; std::ssize(columns_) > count; columns_.pop_back()) row.DeleteChild(*columns_.back());
        for (int32_t bank = 0; bank < count; ++bank) {
            if (bank == std::ssize(columns_)) columns_.push_back(&row.LastLayout()->Add(row.Add<Column>(*this, bank)));
        }
    }
    for (int32_t bank = 0; bank < count; ++bank) {
        reshaped |= columns_[bank]->Refresh(HighlightOf(bank, multi_.GetValue(), count));
    }
    if (!reshaped || !IsActualised()) return;
    scroller_->GetContainer().RecomputeAllSizes();
    scroller_->Actualise();
}

void YBankPanel::ShowBankMenu(int32_t bank) {
    YMenu& menu = menu_.Open<YMenu>(this, YString("PresetProcessMenu"));
    for (int32_t to = 0; to < std::ssize(columns_); ++to) {
        YMenuItem& item = menu.AddItem(YTranslate("Move to bank ") + YString::FromInt(to + 1), YStdIcon::Rotate, to);
        item.OnActivate.AddHandler(*this, [this, bank, to] { multi_.MoveBank(bank, to); });
        item.features.enabled = to != bank;
    }
    menu.ShowModeless(this);
}

void YBankPanel::RandomizeBank(int32_t bank) {
    const bool only_a_little = GetKeyState() & YKeyFlag::Ctrl;
    // Never from the presets: most of them have nothing for just these parameters.
    plugin_.Randomizer().RandomizeBank(multi_, bank, {.ctrl = only_a_little, .alt = !only_a_little});
    after_own_load();
}
