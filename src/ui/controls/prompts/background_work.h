#pragma once

#include <functional>

#include "base/core/text/string.h"

class YControl;

// Tells what is being done and which part of it is finished. Throws once the user has cancelled.
using YReportProgress = std::function<void(const YString& task, double part)>;

// Runs the work on a thread of its own, behind a progress window. Throws what the work throws, or "Processing has been
// cancelled."; either way the thread has ended by then. Afterwards any control may be gone.
void YRunInBackground(const YString& task, YControl& parent, const std::function<void(const YReportProgress&)>& work);
