// In this program every graphics driver learns of a window's size only when its surface becomes current, as NVIDIA's does.

#define EGL_NO_X11
#include <EGL/egl.h>

#include <string_view>

bool card_is_lost = false;  // while a test sets it, no surface becomes current

namespace {

PFNEGLMAKECURRENTPROC make_current;
PFNEGLQUERYSURFACEPROC query_surface;
EGLint known_height = 0;

EGLBoolean MakeCurrentLate(EGLDisplay display, EGLSurface draw, EGLSurface read, EGLContext context) {
    if (draw && card_is_lost) return EGL_FALSE;
    if (draw) query_surface(display, draw, EGL_HEIGHT, &known_height);
    return make_current(display, draw, read, context);
}

EGLBoolean AnswerKnownHeight(EGLDisplay, EGLSurface, EGLint, EGLint* height) {
    *height = known_height;
    return EGL_TRUE;
}

template <typename Function>
void* Replace(Function*& real, Function* late, void* found) {
    real = reinterpret_cast<Function*>(found);
    return found ? reinterpret_cast<void*>(late) : nullptr;
}

}  // namespace

// The linker puts it in the place of dlsym.
extern "C" void* __real_dlsym(void* library, const char* name);
extern "C" void* __wrap_dlsym(void* library, const char* name) {
    void* found = __real_dlsym(library, name);
    if (std::string_view(name) == "eglMakeCurrent") return Replace(make_current, MakeCurrentLate, found);
    if (std::string_view(name) == "eglQuerySurface") return Replace(query_surface, AnswerKnownHeight, found);
    return found;
}
