#pragma once

#include <functional>

#include "base/streams/xml/xml_item.h"

struct YExchangeProgress {
    static constexpr int32_t kSteps = 5;

    std::function<void(int32_t step, const YString& message)> report{};
    std::function<bool()> cancelled{};  // asked often, also while the server is silent
};

// Fetches what the maker's server has published since last time into the presets file of that name, and offers the
// server the user's own presets that it hasn't seen. Returns the number of new presets. It waits for the network, so it
// belongs on a thread of its own; both functions of `progress` are called there.
//
// Throws when the server fails, the user cancels or the file is damaged; the presets are then as they were. The
// server's answer is a stranger's input.
int32_t YPerformPresetExchange(const YString& presets_name, const YExchangeProgress& progress);

bool YIsPresetExchangeDue(const YXMLItem& root, int32_t interval_days);
