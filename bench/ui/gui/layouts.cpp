/*
 * Times how long a window takes to measure and place 1,000 small controls, in 20 panels of 50,
 * against a fixed goal. The panels sit in a horizontal layout and each has a grid of its own, so
 * sizes must travel through nested layouts.
 */
#include "ui/gui/layout/layouts.h"

#include "bench.h"
#include "support/screen/screen.h"
#include "ui/gui/windows.h"
#include "ui/styles/textured/textured_style.h"

namespace {

void FillWithPanels(YControl& window, int columns, int controls_a_column) {
    auto& row = window.AddLayout<YLayoutHorizontal>();
    for (int column = 0; column < columns; ++column) {
        YControl& panel = row.Add(window.Add<YControl>());
        auto& grid = panel.AddLayout<YLayoutGrid>(2);
        for (int i = 0; i < controls_a_column; ++i) grid.Add(panel.Add<YControl>()).minimal_client_size = {20, 10};
    }
}

const Benchmark layouts("layouts: measure and place 1,000 controls", [](const std::string& name) {
    const Screen screen;
    YWindows::CreateInstance({.make_style = YCreateStyle});
    {
        // The inner block ends the window's life before the YWindows instance is destroyed below.
        YWindow window(nullptr, "Many", "Many");
        FillWithPanels(window, 20, 50);
        const double seconds = BestSeconds([&] {
            // Declares the minimal sizes out of date; otherwise only the first run would have to
            // measure them.
            window.MarkMinimalSizesComputed(false);
            window.ActualiseWindow();
        });
        Report(name, {seconds, 0.005}, "the goal", "ms", 1e-3);
    }
    YWindows::DestroyInstance();
});

}  // namespace
