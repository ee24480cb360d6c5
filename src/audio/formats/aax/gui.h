#pragma once

#include "audio/formats/aax/adapter.h"

namespace Aax {

// The plug-in's editor in a window of the host's. The editor is built with this object and goes with it. The host may
// destroy this or the adapter first; an instance has one view, the newest. The host's user-interface thread only.
class YAAXGUI final : public AAX_CEffectGUI {
public:
    static AAX_CEffectGUI* Create();  // null when there is no memory
    ~YAAXGUI() override { Unbind(); }

    AAX_Result GetViewSize(AAX_Point* size) override;

    // For the adapter
    bool AskForSize(YEditorSize size);
    void Unbind();

private:
    void CreateViewContents() override;
    void CreateViewContainer() override;
    void DeleteViewContainer() override;

    YAudioPluginAAXAdapter* adapter_ = nullptr;
};

}  // namespace Aax
