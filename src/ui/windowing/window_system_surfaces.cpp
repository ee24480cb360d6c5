// Who draws a window: the graphics card if it can, else the processor.

#include "base/core/boundary.h"
#include "base/core/message_box.h"
#include "ui/windowing/opengl/gl_surface.h"
#include "ui/windowing/software_surface.h"
#include "ui/windowing/window_system.h"

namespace {

void ReportGpuFailure(const YString& information) {
    YShowExceptionMessageBox(
        "Sorry, your system is out of GPU resources. The software will switch to CPU emulated mode. Please consider "
        "buying a modern graphics card. If this occurs commonly, use software settings to disable GPU acceleration "
        "permanently.\n\nInformation: " +
        information);
}

}  // namespace

bool (*YWindowSystem::MayHaveGpu)() = YGlContext::MayHaveHardware;

std::shared_ptr<YWindowSurface> YWindowSystem::MakeSurface(YSystemWindow& window) {
    const YGpuUse use = window.client_.WindowTraits().gpu;
    const YNativeSurface native = window.native_ ? window.native_->Surface() : YNativeSurface{};
    if (use != YGpuUse::Never && native.connection) {
        if (auto surface = MakeGlSurface(native, use == YGpuUse::EvenEmulated)) return surface;
        window.client_.HandleNoGpu();
    }
    return std::make_shared<YSoftwareSurface>();
}

// Null when there is none. The user hears only of a card that fails, not of one that isn't there.
std::shared_ptr<YWindowSurface> YWindowSystem::MakeGlSurface(const YNativeSurface& window, bool even_emulated) {
    if (!even_emulated && !MayHaveGpu()) return nullptr;
    std::shared_ptr<YWindowSurface> surface;
    const bool sound = YGuardBoundary(false, [&] {
        try {
            const auto device = gl_device_ ? gl_device_ : std::make_shared<YGlDevice>(window);
            if (device->emulated && !even_emulated) return true;
            gl_device_ = device;
            surface = std::make_shared<YGlSurface>(device, window);
        } catch (const YGlFailure& failure) {
            if (!failure.absent) {
                ReportGpuFailure(YTranslate(YString::Widen(failure.step)) + YString::Widen(failure.reason.c_str()));
            }
        }
        return true;
    });
    if (!sound) ReportGpuFailure("Fatal GPU driver malfunction.");
    return surface;
}
