/*
 * Supplies the shell with the probe's factory, name and code, and registers no services.
 */
#include "formats/shell/create_plugin.h"
#include "probe/probe_effect.h"

std::unique_ptr<YAudioPlugin> CreatePluginObject() { return std::make_unique<ProbePlugin>(); }
extern const char* const kYProductName = "ModulationProbe";
extern const uint32_t kYProductCode = YFourCharacters("ModP");
void YRegisterServices(YModule&) {}
