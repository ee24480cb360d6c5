/*
 * Declares the calls that a host and an editor make on each other across separately built
 * binaries. The host drives the view, the view asks its frame for a new size, and the run loop
 * calls handlers back for timers and descriptors. The order of the virtual methods is the order of
 * their slots in the call table, so neither it nor a signature may change, and each iid must keep
 * its value.
 */
#pragma once

#include "audio/formats/vst3/abi.h"

// The interfaces between a host and an editor.
namespace Vst3 {

inline constexpr char kEditorView[] = "editor";
inline constexpr char kPlatformTypeX11EmbedWindowID[] = "X11EmbedWindowID";

struct ViewRect {
    int32_t left = 0, top = 0, right = 0, bottom = 0;  // the last two lie outside
};

struct IPlugFrame : FUnknown {
    static constexpr TUID iid{0x367FAF01, 0xAFA94693, 0x8D4DA2A0, 0xED0882A3};

    virtual tresult resizeView(IPlugView* view, ViewRect* size) = 0;  // the host answers with onSize
};

struct IPlugView : FUnknown {
    static constexpr TUID iid{0x5BC32507, 0xD06049EA, 0xA6151B52, 0x2B755B29};

    virtual tresult isPlatformTypeSupported(const char* type) = 0;
    virtual tresult attached(void* parent, const char* type) = 0;
    virtual tresult removed() = 0;
    virtual tresult onWheel(float distance) = 0;
    virtual tresult onKeyDown(TChar key, int16_t key_code, int16_t modifiers) = 0;
    virtual tresult onKeyUp(TChar key, int16_t key_code, int16_t modifiers) = 0;
    virtual tresult getSize(ViewRect* size) = 0;
    virtual tresult onSize(ViewRect* size) = 0;
    virtual tresult onFocus(TBool state) = 0;
    virtual tresult setFrame(IPlugFrame* frame) = 0;
    virtual tresult canResize() = 0;
    virtual tresult checkSizeConstraint(ViewRect* size) = 0;
};

// Declared only: the run loop takes pointers to it, which need no definition here.
struct IEventHandler;

struct ITimerHandler : FUnknown {
    static constexpr TUID iid{0x10BDD94F, 0x41424774, 0x821FAD8F, 0xECA72CA9};

    virtual void onTimer() = 0;
};

// The host's user-interface thread on Linux; the frame has it.
struct IRunLoop : FUnknown {
    static constexpr TUID iid{0x18C35366, 0x97764F1A, 0x9C5B8385, 0x7A871389};

    virtual tresult registerEventHandler(IEventHandler* handler, int descriptor) = 0;
    virtual tresult unregisterEventHandler(IEventHandler* handler) = 0;
    // The period is in milliseconds, and the same handler pointer later names the timer to
    // unregisterTimer.
    virtual tresult registerTimer(ITimerHandler* handler, uint64_t milliseconds) = 0;
    virtual tresult unregisterTimer(ITimerHandler* handler) = 0;
};

}  // namespace Vst3
