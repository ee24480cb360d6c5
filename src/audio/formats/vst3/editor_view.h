#pragma once

#include "audio/formats/vst3/adapter.h"
#include "audio/formats/vst3/view_abi.h"

namespace Vst3 {

// The host's handle on the editor, which belongs to the plug-in and outlives it. It keeps its instance alive. While it
// is attached, a timer of the host's fetches what the plug-in has to tell. The host's user-interface thread only.
class YAudioPluginVST3Adapter::YEditor final : public Counted<IPlugView> {
public:
    explicit YEditor(YAudioPluginVST3Adapter& adapter);

    void Withdraw();  // leaves the host's window and lets go of its frame

    tresult isPlatformTypeSupported(const char* type) override;
    tresult attached(void* parent, const char* type) override;
    tresult removed() override;
    tresult onWheel(float) override { return kResultFalse; }
    tresult onKeyDown(TChar key, int16_t key_code, int16_t) override { return ProcessVST3Key(key, key_code, true); }
    tresult onKeyUp(TChar key, int16_t key_code, int16_t) override { return ProcessVST3Key(key, key_code, false); }
    tresult getSize(ViewRect* size) override;
    tresult onSize(ViewRect* size) override;
    tresult onFocus(TBool) override { return kResultFalse; }
    tresult setFrame(IPlugFrame* frame) override;
    tresult canResize() override { return kResultTrue; }
    tresult checkSizeConstraint(ViewRect* size) override;

private:
    class Timer;

    ~YEditor() override;

    bool IsAttached() const { return adapter_->attached_view_ == this; }
    tresult ProcessVST3Key(TChar key, int16_t key_code, bool down);
    void BeginAtLeastSize();
    void StartTimer();
    void StopTimer();
    void CallHost();

    const std::shared_ptr<YAudioPluginVST3Adapter> adapter_;
    YPluginInstance& instance_;
    std::shared_ptr<IPlugFrame> frame_;
    YEditorSize host_size_;       // as the host last heard or said it
    bool asks_for_size_ = false;  // in resizeView, until the host answers with onSize
    std::shared_ptr<IRunLoop> run_loop_;
    std::shared_ptr<Timer> timer_;  // while it is registered there
};

}  // namespace Vst3
