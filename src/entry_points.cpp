#include "formats/shell/create_plugin.h"
#include "formats/vst2/adapter.h"

// All that a host finds in the library; exports.map has the same names.

#pragma GCC visibility push(default)
extern "C" {

// VST 2. Old hosts look for "main", a name that C++ keeps to programs.
Vst2::AEffect* VSTPluginMain(Vst2::audioMasterCallback host) {
    return Vst2::CreateVST2Instance(host, CreatePluginObject, kYProductCode);
}
Vst2::AEffect* VSTMain(Vst2::audioMasterCallback host) __asm__("main") __attribute__((alias("VSTPluginMain")));

// VST 3
bool InitDll() { return true; }
bool ExitDll() { return true; }

}  // extern "C"
#pragma GCC visibility pop
