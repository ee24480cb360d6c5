#pragma once

#include "audio/equalizer/equalizer_base.h"
#include "base/core/events/event.h"
#include "editor/equalizer/band_images.h"

class YBandSettingsWindow;
class YControl;

// An editor's copy of an equalizer, which its graphs and controls show and change without a lock. Whoever has changed
// it calls Sync, and so does the tick. GUI thread.
class YEqualizerView : public YEventTarget {
public:
    // `home` is the control whose style the images get, and whose window owns the band window.
    YEqualizerView(YEqualizerBase& equalizer, YControl& home);
    ~YEqualizerView() override;  // ends listening

    YEvent<YOnNotifyParams> OnChanged;   // by whoever: the copy differs from what was shown
    YEvent<YOnNotifyParams> OnReloaded;  // what was being dragged is no longer there
    // True between a load and the owner's Reload. Nothing is handed over then: it belongs to the former project.
    std::function<bool()> is_outdated;

    const YEqualizerKind& Kind() const { return equalizer_.Kind(); }
    std::span<BandPoint> Bands() { return bands_; }  // they stay where they are
    BandPoint DefaultBand(int32_t index) const { return equalizer_.DefaultBands()[index]; }
    YEqualizerBase::Listening& Listening() { return listening_; }
    const YEqualizerResponse& Response() const { return known_.response; }
    const YBandImages& Images() const { return images_; }

    // Hands over the fields that the user has changed, which the host hears as automation, and reads all back.
    void Sync();
    void Reload();  // after a load: the equalizer wins

    void OpenBandWindow(int32_t index);  // in place of one that is open

    // Through the clipboard. Both throw when that fails, and when there are no bands to paste.
    void CopyBands();
    void PasteBands();
    void CopyBand(int32_t index);
    void PasteBand(int32_t index);

private:
    void ReadBack();

    YEqualizerBase& equalizer_;
    YControl& home_;
    YEqualizerBase::Snapshot known_;  // what the equalizer was at the last Sync
    std::vector<BandPoint> bands_;
    YEqualizerBase::Listening listening_;
    YBandImages images_;
    std::unique_ptr<YBandSettingsWindow> band_window_;
};
