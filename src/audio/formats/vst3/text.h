#pragma once

#include <algorithm>

#include "audio/formats/vst3/abi.h"
#include "base/core/text/string.h"

namespace Vst3 {

// Cut to what the host has room for.
inline void WriteText(TChar* target, const YString& text) {
    const std::u16string units = text.UTF16();
    *std::copy_n(units.data(), std::min(units.size(), std::extent_v<String128> - 1), target) = 0;
}

}  // namespace Vst3
