/*
 * Ties one host view to the adapter's plug-in instance, which builds, opens, closes and destroys
 * the editor. The view and the adapter point at each other, through adapter_ and gui_, and Unbind
 * clears both ends. Contents come before the container, since opening needs a bound adapter.
 */
#include "audio/formats/aax/gui.h"

#include <utility>

#include "base/core/boundary.h"

namespace Aax {

AAX_CEffectGUI* YAAXGUI::Create() { return new (std::nothrow) YAAXGUI; }

void YAAXGUI::CreateViewContents() {
    if (adapter_) return;
    adapter_ = dynamic_cast<YAudioPluginAAXAdapter*>(GetEffectParameters());
    if (!adapter_) return;
    // The older view must let go before gui_ is set: its Unbind destroys its editor and nulls
    // gui_, which would otherwise wipe out the new link.
    if (adapter_->gui_) adapter_->gui_->Unbind();
    adapter_->gui_ = this;
    YGuardBoundary([this] { adapter_->instance_.BuildEditor(); });
}

void YAAXGUI::Unbind() {
    if (!adapter_) return;
    YGuardBoundary([this] {
        adapter_->instance_.DestroyEditor();
        adapter_->instance_.messages.EndGestures();
    });
    // With adapter_ already null, a second Unbind, such as the destructor's, returns at once.
    std::exchange(adapter_, nullptr)->gui_ = nullptr;
    ForgetEffectParameters();
}

void YAAXGUI::CreateViewContainer() {
    CreateViewContents();
    YGuardBoundary([this] {
        const auto window = reinterpret_cast<uintptr_t>(GetViewContainerPtr());
        if (adapter_ && window && GetViewContainerType() == AAX_IViewContainer::kSystemWindow) {
            adapter_->instance_.OpenEditor(window);
        }
    });
}

void YAAXGUI::DeleteViewContainer() {
    if (!adapter_) return;
    YGuardBoundary([this] {
        adapter_->instance_.CloseEditor();
        adapter_->instance_.messages.EndGestures();
    });
}

AAX_Result YAAXGUI::GetViewSize(AAX_Point* size) {
    return YGuardBoundary(kAAXFailed, [&] {
        const std::optional<YEditorSize> shown = adapter_ ? adapter_->instance_.GetBuiltEditorSize() : std::nullopt;
        if (!shown) return kAAXFailed;
        *size = {.vertical = static_cast<float>(shown->height), .horizontal = static_cast<float>(shown->width)};
        return kAAXOk;
    });
}

bool YAAXGUI::AskForSize(YEditorSize size) {
    const AAX_Point point{.vertical = static_cast<float>(size.height), .horizontal = static_cast<float>(size.width)};
    return GetViewContainer() && GetViewContainer()->SetViewSize(point) == kAAXOk;
}

}  // namespace Aax
