#pragma once

#include <cstdint>
#include <optional>

class YControl;
class YHostParameters;

// Asks for one of the plug-in's parameters, by its index in the host's list. Modal; there is no answer when the owner
// has gone meanwhile.
std::optional<int32_t> YLetUserSelectParameter(YControl& owner, YHostParameters& plugin, int32_t current);
