// EGL on the display's own XCB connection. GLX would need Xlib, which ends the process on an X error.

#include "base/platform/gl_context.h"

#define EGL_NO_X11
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <dlfcn.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <vector>

#include "base/platform/fork.h"
#include "base/platform/linux/x11/reply.h"

namespace {

// Never unloaded: drivers leave threads and exit handlers behind.
struct Egl {
    YFunctionAddress Find(const char* name) const { return {library ? dlsym(library, name) : nullptr}; }

    void* library = dlopen("libEGL.so.1", RTLD_NOW | RTLD_LOCAL);
    std::string load_error = library ? "" : dlerror();

    PFNEGLBINDAPIPROC BindAPI = Find("eglBindAPI");
    PFNEGLCHOOSECONFIGPROC ChooseConfig = Find("eglChooseConfig");
    PFNEGLCREATECONTEXTPROC CreateContext = Find("eglCreateContext");
    PFNEGLCREATEPLATFORMWINDOWSURFACEPROC CreatePlatformWindowSurface = Find("eglCreatePlatformWindowSurface");
    PFNEGLDESTROYCONTEXTPROC DestroyContext = Find("eglDestroyContext");
    PFNEGLDESTROYSURFACEPROC DestroySurface = Find("eglDestroySurface");
    PFNEGLGETCONFIGATTRIBPROC GetConfigAttrib = Find("eglGetConfigAttrib");
    PFNEGLGETERRORPROC GetError = Find("eglGetError");
    PFNEGLGETPLATFORMDISPLAYPROC GetPlatformDisplay = Find("eglGetPlatformDisplay");
    PFNEGLGETPROCADDRESSPROC GetProcAddress = Find("eglGetProcAddress");
    PFNEGLINITIALIZEPROC Initialize = Find("eglInitialize");
    PFNEGLMAKECURRENTPROC MakeCurrent = Find("eglMakeCurrent");
    PFNEGLQUERYSTRINGPROC QueryString = Find("eglQueryString");
    PFNEGLQUERYSURFACEPROC QuerySurface = Find("eglQuerySurface");
    PFNEGLRELEASETHREADPROC ReleaseThread = Find("eglReleaseThread");
    PFNEGLSWAPBUFFERSPROC SwapBuffers = Find("eglSwapBuffers");
    PFNEGLSWAPINTERVALPROC SwapInterval = Find("eglSwapInterval");
    PFNEGLTERMINATEPROC Terminate = Find("eglTerminate");
};

const Egl& egl() {
    static const Egl functions;
    return functions;
}

YGlFailure Failure(const char* step, bool absent = false) {
    return {step, "EGL error " + std::to_string(egl().GetError()) + ".", absent};
}

// The host destroys its windows when it likes, also during the half second in which the driver loads.
bool Exists(const YNativeSurface& window) {
    auto* x = static_cast<xcb_connection_t*>(window.connection);
    return X11::Await(x, xcb_get_geometry_reply, xcb_get_geometry(x, window.window)) != nullptr;
}

// The connection of our own makes it a display that neither the host nor another plug-in shares. In a forked child it
// is none, and the driver refuses every call: its threads are gone, and what it would free there is the parent's.
class Display {
public:
    explicit Display(const YNativeSurface& window) {
        if (!egl().library) throw YGlFailure{"Error opening OpenGL library. ", egl().load_error, true};
        const char* extensions = egl().GetPlatformDisplay ? egl().QueryString(EGL_NO_DISPLAY, EGL_EXTENSIONS) : nullptr;
        if (extensions && std::strstr(extensions, "EGL_EXT_platform_xcb")) {
            const EGLAttrib screen[] = {EGL_PLATFORM_XCB_SCREEN_EXT, window.screen, EGL_NONE};
            handle_ = egl().GetPlatformDisplay(EGL_PLATFORM_XCB_EXT, window.connection, screen);
        }
        if (!handle_) throw Failure("Error creating global device context. ", true);
        if (!egl().Initialize(handle_, nullptr, nullptr)) {
            throw Failure("Error initializing global device context. ", true);
        }
    }
    ~Display() {
        egl().Terminate(*this);
        egl().ReleaseThread();
    }
    Display(const Display&) = delete;
    Display& operator=(const Display&) = delete;

    operator EGLDisplay() const { return home_.IsHere() ? handle_ : EGL_NO_DISPLAY; }

    // Some drivers name only one of several like visuals, and draw into the others all the same.
    EGLConfig ChooseConfig(uint32_t visual) const {
        // clang-format off
        constexpr EGLint kWanted[] = {EGL_SURFACE_TYPE, EGL_WINDOW_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT,
                                      EGL_RED_SIZE, 8, EGL_GREEN_SIZE, 8, EGL_BLUE_SIZE, 8, EGL_NONE};
        // clang-format on
        EGLint count = 0;
        egl().ChooseConfig(handle_, kWanted, nullptr, 0, &count);
        std::vector<EGLConfig> configs(count);
        egl().ChooseConfig(handle_, kWanted, configs.data(), count, &count);

        const auto first_with = [&](EGLint attribute, EGLint wanted) {
            const auto found = std::ranges::find(configs, wanted, [&](EGLConfig config) {
                EGLint value = 0;
                egl().GetConfigAttrib(handle_, config, attribute, &value);
                return value;
            });
            return found != configs.end() ? *found : nullptr;
        };
        if (EGLConfig config = first_with(EGL_NATIVE_VISUAL_ID, static_cast<EGLint>(visual))) return config;
        if (EGLConfig config = first_with(EGL_BUFFER_SIZE, 24)) return config;
        throw Failure("Error retrieving OpenGL pixel format. ");
    }

private:
    EGLDisplay handle_ = EGL_NO_DISPLAY;
    const YProcessMark home_;
};

class WindowTarget final : public YGlContext::Target {
public:
    WindowTarget(const Display& display, EGLConfig config, EGLContext context, uint32_t window)
        : display_(display),
          context_(context),
          surface_(egl().CreatePlatformWindowSurface(display, config, &window, nullptr)) {
        if (!surface_) throw Failure("Error initializing OpenGL pixel format. ");
    }
    ~WindowTarget() override { egl().DestroySurface(display_, surface_); }

    bool MakeCurrent() override { return egl().MakeCurrent(display_, surface_, surface_, context_); }
    int32_t Height() override {
        EGLint height = 0;
        egl().QuerySurface(display_, surface_, EGL_HEIGHT, &height);
        return height;
    }
    void Swap() override { egl().SwapBuffers(display_, surface_); }

private:
    const Display& display_;
    EGLContext context_;
    EGLSurface surface_;
};

class Context final : public YGlContext {
public:
    explicit Context(const YNativeSurface& window) : display_(window), config_(display_.ChooseConfig(window.visual)) {
        if (egl().BindAPI(EGL_OPENGL_API)) context_ = egl().CreateContext(display_, config_, EGL_NO_CONTEXT, nullptr);
        if (!context_) throw Failure("Error creating global OpenGL context. ");
    }
    ~Context() override {
        Release();
        egl().DestroyContext(display_, context_);
    }

    std::unique_ptr<Target> Attach(const YNativeSurface& window) override {
        // Mesa crashes on a window that is gone.
        if (!Exists(window)) throw YGlFailure{"Error initializing OpenGL pixel format. ", "The window is gone.", true};
        auto target = std::make_unique<WindowTarget>(display_, config_, context_, window.window);
        if (!target->MakeCurrent()) throw Failure("Error creating OpenGL context. ");
        egl().SwapInterval(display_, 0);
        Release();
        return target;
    }
    void Release() override { egl().MakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT); }

private:
    Display display_;
    EGLConfig config_;
    EGLContext context_ = EGL_NO_CONTEXT;
};

}  // namespace

bool YGlContext::MayHaveHardware() {
    constexpr const char* kDevices[] = {"/dev/dri", "/dev/nvidiactl", "/dev/dxg"};
    return std::ranges::any_of(kDevices, [](const char* device) { return access(device, F_OK) == 0; });
}

std::unique_ptr<YGlContext> YGlContext::Create(const YNativeSurface& window) {
    if (YSystemFork::Count() > 0) throw YGlFailure{"Error opening OpenGL library. ", "The process was forked.", true};
    return std::make_unique<Context>(window);
}

YFunctionAddress YGlContext::FindFunction(const char* name) {
    return {reinterpret_cast<void*>(egl().GetProcAddress(name))};
}
