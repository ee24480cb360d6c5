#pragma once

#include <memory>
#include <string>

#include "base/platform/display.h"

// Why there is no OpenGL.
struct YGlFailure {
    const char* step;    // a sentence that the reason can follow
    std::string reason;  // in the system's words
    bool absent;         // the machine has none to offer or the window is gone, which is no fault
};

// A function of a library that is loaded late. It takes the type of the pointer that it is assigned to.
struct YFunctionAddress {
    void* address;

    template <typename Function>
    operator Function*() const {
        return reinterpret_cast<Function*>(address);
    }
};

// An OpenGL context with the fixed pipeline, for all windows of one display. The system's library is loaded when the
// first is made, so that the plug-in also runs where there is none. One thread; it must go before its display.
class YGlContext {
public:
    // The double-buffered picture of one window. It must go before its context.
    class Target {
    public:
        virtual ~Target() = default;

        virtual bool MakeCurrent() = 0;
        virtual int32_t Height() = 0;  // asks the system, which so learns of a new size
        virtual void Swap() = 0;       // doesn't wait for the monitor
    };

    static bool MayHaveHardware();  // answers without loading a driver

    // `window` is any of those that it will draw into. Both throw a YGlFailure.
    static std::unique_ptr<YGlContext> Create(const YNativeSurface& window);
    virtual std::unique_ptr<Target> Attach(const YNativeSurface& window) = 0;
    virtual ~YGlContext() = default;

    virtual void Release() = 0;  // it is current nowhere afterwards

    // Once a context has been made. Any name gets an address: the extension string tells what may be called.
    static YFunctionAddress FindFunction(const char* name);
};
