#pragma once

#include "base/core/text/string.h"
#include "base/core/threads/shared.h"

// What a format has learnt of its host. All but `inputs` counts from the next time that processing is initialised.
struct YHostSetup {
    int32_t GetFormatIndex() const;  // VST 0, VST3 1, AU 2, any other -1
    // The hosts that need a treatment of their own
    bool IsArdour() const { return IsHost("Ardour") || IsHost("Mixbus"); }  // which is made of it
    bool IsAudacity() const { return IsHost("Audacity"); }
    bool IsQtractor() const { return IsHost("Qtractor"); }  // hears of edits alone, and keeps each as an undo step

    YString format_name, host_name;
    YSharedValue sample_rate = 44100;
    YShared<int32_t> longest_block = 1024;  // longer ones work, but allocate
    YShared<int32_t> inputs = -1;           // channels per group that the host really gives; -1: unknown
    YShared<int32_t> forced_channels = -1;  // channels per group; -1: the plug-in's own

private:
    // By the beginning of its name: Qtractor calls itself "qtractorVst3PluginHost" in VST 3.
    bool IsHost(const YString& name) const { return host_name.FindNoCase(name) == 0; }
};
