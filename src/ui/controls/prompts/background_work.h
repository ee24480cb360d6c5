#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "base/core/text/string.h"

class YControl;

// Tells what is being done and which part of it is finished. Throws once the user has cancelled.
using YReportProgress = std::function<void(const YString& task, double part)>;
using YBackgroundWork = std::function<void(const YReportProgress&)>;

// Runs the work on a thread of its own, behind a progress window unless it is done at once. Throws what the work
// throws, or "Processing has been cancelled."; either way the thread has ended by then. Afterwards any control may be
// gone.
void YRunInBackground(const YString& task, YControl& parent, const YBackgroundWork& work);

// The same for work that may never end because it reads from a dead network mount: whoever cancels doesn't wait for the
// thread. That ends alone, after the editor or the plug-in maybe, so the work owns all that it touches.
void YRunAbandonably(const YString& task, YControl& parent, const YBackgroundWork& work);

// What such work brings. After a cancellation nobody gets it.
template <typename Load>
auto YLoadInBackground(const YString& task, YControl& parent, Load load) {
    using Result = std::invoke_result_t<Load, const YReportProgress&>;
    const auto result = std::make_shared<std::optional<Result>>();
    YRunAbandonably(task, parent, [=](const YReportProgress& report) { *result = load(report); });
    return std::move(**result);
}
