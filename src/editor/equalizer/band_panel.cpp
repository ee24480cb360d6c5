#include "editor/equalizer/band_panel.h"

#include "editor/equalizer/band_fields.h"
#include "editor/equalizer/equalizer_view.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/values/vertical_dragging.h"
#include "ui/gui/layout/grid_layout.h"

namespace {

constexpr struct Column {
    YString id, title;
    YBandField field;
} kColumns[] = {
    {"freq", "Frequency", YBandField::Frequency},
    {"q", "Q", YBandField::Q},
    {"gain", "Gain", YBandField::Gain},
    {"harmonics", "Harmonics", YBandField::HarmonicsDepth},
};

// Runs now, and whenever the bands have changed for as long as the control lives.
void Follow(YEqualizerView& view, YControl& control, const std::function<void()>& refresh) {
    view.OnChanged.AddHandler(control, refresh);
    refresh();
}

void AddRow(YControl& parent, YLayoutGrid& grid, YEqualizerView& view, int32_t index) {
    const YString number = YString::FromInt(index + 1);
    BandPoint& band = view.Bands()[index];
    const auto open_window = [&view, index] { view.OpenBandWindow(index); };

    YButton& enable = grid.Add(parent.Add<YButton>("enable" + number, YContent(&view.Images().Handle(index))));
    enable.SetControlType(YControlType::NoBackground);
    enable.layout_ratio.width = 0;
    enable.switchable = true;
    enable.SetSwitchedVariable(&band.Enabled);
    enable.SetHelp(YTranslate("<name>Band button</name> enables or disables the band. Click it using the right mouse "
                              "button to show the band's settings."));
    enable.OnButtonClick.AddHandler<&YEqualizerView::Sync>(view);
    enable.OnRightClick.AddHandler(view, open_window);
    Follow(view, enable, [&] { enable.Invalidate(); });

    YButton& type = grid.Add(parent.Add<YButton>("type" + number));
    type.layout_ratio.width = 0;
    type.SetHelp(YTranslate("<name>Filter type button</name> shows the band's settings, its filter type among them."));
    type.OnButtonClick.AddHandler(view, open_window);
    Follow(view, type, [&] {
        type.ReplaceContent(YContent(&view.Images().Icon(band.type)));
        type.SetEnabled(band.Enabled);
        type.Invalidate();
    });

    const bool in_manual = index == 0;  // the other rows would say the same
    enable.flags.documented_inline = type.flags.documented_inline = in_manual;
    for (const Column& column : kColumns) {
        auto& control =
            grid.Add(parent.Add<YValueButton>(column.id + number, YMakeBandValue(view, index, column.field)));
        control.SetHelp(YBandFieldHelp(column.field));
        control.OnNotify.AddHandler<&YEqualizerView::Sync>(view);
        control.flags.documented_inline = in_manual;
        Follow(view, control, [&] {
            control.SetEnabled(band.Enabled && YBandFieldApplies(band, column.field));
            control.Invalidate();
        });
    }
}

}  // namespace

void YCreateBandPanel(YControl& parent, YEqualizerView& view) {
    auto& grid = parent.AddLayout<YLayoutGrid>(6);
    grid.AdvanceCell();
    grid.AdvanceCell();
    for (const Column& column : kColumns) {
        const YContent title(YTranslate(column.title), TextCenter | TextVCenter | TextSingleLine);
        grid.Add(parent.Add<YStaticMultiLine>("header" + column.id, title)).SetControlType(YControlType::Static);
    }
    for (int32_t i = 0; i < view.Kind().band_count; ++i) AddRow(parent, grid, view, i);
}
