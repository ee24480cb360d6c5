#pragma once

#include <memory>

#include "audio/plugin/audio_plugin.h"

// What the formats ask of the product. Each edition defines it.

// A new instance, ready for a host. Throws when it can't be built. The module must exist by then.
std::unique_ptr<YAudioPlugin> CreatePluginObject();
using YPluginCreator = decltype(&CreatePluginObject);

// What the module offers to a library that has loaded this one.
class YModule;
void YRegisterServices(YModule& module);

extern const char* const kYProductName;

// Four characters, the first one in the top byte. Hosts find the plug-in of a project by them: they never change.
extern const uint32_t kYProductCode;

constexpr uint32_t YFourCharacters(const char (&text)[5]) {
    uint32_t code = 0;
    for (int i = 0; i < 4; ++i) code = code << 8 | static_cast<uint8_t>(text[i]);
    return code;
}
