#include "audio/formats/shell/create_plugin.h"
#include "audio/formats/vst2/adapter.h"
#include "audio/formats/vst3/factory.h"
#include "base/core/boundary.h"
#include "base/core/library_link.h"

// All that a host finds in the library; exports.map has the same names.

#pragma GCC visibility push(default)
extern "C" {

// VST 2. Old hosts look for "main", a name that C++ keeps to programs.
Vst2::AEffect* VSTPluginMain(Vst2::audioMasterCallback host) {
    return Vst2::CreateVST2Instance(host, CreatePluginObject, kYProductCode);
}
Vst2::AEffect* VSTMain(Vst2::audioMasterCallback host) __asm__("main") __attribute__((alias("VSTPluginMain")));

// VST 3. Hosts on Linux refuse a library without ModuleEntry and ModuleExit; the other pair is that of Windows.
Vst3::IPluginFactory* GetPluginFactory() {
    static Vst3::PluginFactory factory(kYProductName, kYProductCode, CreatePluginObject);
    factory.addRef();
    return &factory;
}
bool ModuleEntry(void*) { return true; }
bool ModuleExit() { return true; }
bool InitDll() { return true; }
bool ExitDll() { return true; }

// For a library that is built on the same framework and loads this one.
YModule* YLibraryDLLInitialize(const YLibraryHandOver* record) {
    YModule* module = YJoinLibrary(*record);
    if (module) YGuardBoundary([module] { YRegisterServices(*module); });
    return module;
}

}  // extern "C"
#pragma GCC visibility pop

// The compiler has every static object register its destructor with this function. Here none is run: a host may call
// exit() with a window open, and the GUI thread still paints while the process ends.
extern "C" int __cxa_atexit(void (*)(void*), void*, void*) { return 0; }
