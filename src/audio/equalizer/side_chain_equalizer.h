#pragma once

#include "audio/analyzer/frequency_areas.h"
#include "audio/equalizer/equalizer_base.h"
#include "audio/equalizer/section_fader.h"

// Six bands in front of a level detector. The design lock guards it; Prepare allocates.
class YSideChainEqualizer final : public YEqualizerBase {
public:
    YSideChainEqualizer();

    void Prepare(double sample_rate, int32_t channels);  // from silence
    // Under the lock. `outputs` may be `inputs`.
    void ProcessSideChain(const float* const* inputs, float* const* outputs, int32_t count);
    void StoreSideChain(const YStoreContext& context);  // both ways

    YFrequencyAreas areas;

private:
    void Design() override { DesignBands(); }
    void StoreCuts(const YStoreContext& context);

    YSectionFader runner_, cut_runner_;
};
