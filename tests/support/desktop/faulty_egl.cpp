// A libEGL.so.1 for the tests. FAULT in the environment says how far it gets: see ui/windowing/opengl/choice_of_drawer_test.cpp.

#define EGL_NO_X11
#include <EGL/egl.h>

#include <cstdlib>
#include <stdexcept>
#include <string_view>

namespace {

bool Has(std::string_view fault) { return fault == std::getenv("FAULT"); }

}  // namespace

// Keeps the functions visible to whoever loads the library, even when it is built with hidden
// visibility.
#define EXPORTED [[gnu::visibility("default")]]

// With XlibOnly the xcb platform is missing from the list; any other fault leaves both.
EXPORTED const char* eglQueryString(EGLDisplay, EGLint) {
    return Has("XlibOnly") ? "EGL_EXT_platform_x11" : "EGL_EXT_platform_x11 EGL_EXT_platform_xcb";
}

// The connection itself serves as the display, so one that isn't null never looks like
// EGL_NO_DISPLAY.
EXPORTED EGLDisplay eglGetPlatformDisplay(EGLenum, void* connection, const EGLAttrib*) { return connection; }

EXPORTED EGLBoolean eglInitialize(EGLDisplay, EGLint*, EGLint*) {
    if (Has("Throws")) throw std::logic_error("driver");
    return !Has("NoDriver");
}

// Even a display that initializes gets no further than this: there are no configurations, and
// eglGetError gives EGL_BAD_ALLOC as the reason.
EXPORTED EGLBoolean eglChooseConfig(EGLDisplay, const EGLint*, EGLConfig*, EGLint, EGLint* count) {
    *count = 0;
    return EGL_FALSE;
}

EXPORTED EGLint eglGetError() { return EGL_BAD_ALLOC; }
EXPORTED EGLBoolean eglTerminate(EGLDisplay) { return EGL_TRUE; }
EXPORTED EGLBoolean eglReleaseThread() { return EGL_TRUE; }
