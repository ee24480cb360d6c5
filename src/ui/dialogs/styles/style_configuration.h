#pragma once

class YControl;

// The modal window in which the user picks the style, its zoom and its colours. Each choice shows at once in every
// window; only Cancel takes it back. True when anything was applied: the caller then saves the settings and rebuilds
// its editor.
bool YShowStyleConfiguration(YControl* owner);
