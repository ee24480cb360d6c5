#pragma once

#include <cstdint>

class YEditorHost;

// A key as VST 2 and VST 3 hosts pass it on: a character, or else one of their virtual keys. True when a control took
// it. GUI thread only.
bool YProcessHostKey(YEditorHost& editor, int32_t character, int32_t virtual_key, bool down);
