#include "audio/plugin/host_setup.h"

#include "base/core/text/name_index.h"

int32_t YHostSetup::GetFormatIndex() const {
    static constexpr YEnumNameIndex kFormats("VST", "VST3", "AU");
    return format_name.IsEmpty() ? -1 : kFormats.Find(format_name);
}
