/*
 * Times the parsing and measuring of 500 menu rows with an icon and bold text, against a fixed
 * goal.
 */
#include "base/core/text/format.h"
#include "bench.h"
#include "support/recording_drawer.h"
#include "ui/gui/content.h"

namespace {

const Benchmark menu("mark-up: parse and measure a menu of 500 rows", [](const std::string& name) {
    RecordingDrawer drawer;
    const double seconds = BestSeconds([&] {
        for (int row = 0; row < 500; ++row) {
            // The row number makes each text in a run different. Formatting the text is part of
            // the measured time, as is destroying the content.
            const YContent content = YContent::FromSTML(
                YFormat("<tr padding=0 cellspaces=0 height=100%><td width=16 valign=center><img icon=bell></td>"
                        "<td valign=center>A preset with a <b>rather long</b> name, number {0}</td></tr>",
                        row));
            Keep(content.ComputeSize(drawer));
        }
    });
    Report(name, {seconds, 0.05}, "the goal", "ms", 1e-3);
});

}  // namespace
