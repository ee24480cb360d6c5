/*
 * Registers services that other modules can call: one takes over the GUI manager they pass, on the
 * GUI thread, and two about styles merely answer 0.
 */
#include "audio/formats/shell/create_plugin.h"
#include "audio/plugin/effect/effect_protocol.h"
#include "base/core/module.h"
#include "base/core/threads/gui_thread.h"
#include "ui/gui/windows.h"

void YRegisterServices(YModule& module) {
    module.RegisterService("YWindowsConfiguration", [](YModule&, void* arguments) -> int64_t {
        // The first argument must hold a YWindows pointer; it isn't checked here.
        YWindows* theirs = static_cast<YArgumentSet*>(arguments)->front().Pointer<YWindows>();
        YGuiThread::Call([theirs] { YWindows::Adopt(theirs); });
        return 0;
    });
    // This library brings no kinds of style for others.
    for (const char* name : {"YWindowsCreateStyle", "YWindowsRegisterStyle"}) {
        module.RegisterService(name, [](YModule&, void*) -> int64_t { return 0; });
    }
}
