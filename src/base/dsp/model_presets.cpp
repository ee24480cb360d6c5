/*
 * Ties a signal generator or an ADSR envelope to a preset owner by giving it callbacks for storing
 * and post-processing, the current preset and the lock. The callbacks and the pointer refer to the
 * object itself, so it must outlive the owner.
 */
#include "base/dsp/model_presets.h"

#include "base/dsp/envelopes/adsr.h"
#include "base/dsp/generator/signal_generator.h"

YPresetOwner YMakePresetOwner(YSignalGenerator& generator) {
    YPresetOwner owner =
        YPresetOwner::Storing([&generator](const YStoreContext& context) { generator.Store(context); });
    owner.post_process = [&generator] {
        YSignalGeneratorSettings settings = generator.CopySettings();
        // Only harmonics are randomized; in other modes the settings stay untouched. The change is
        // made on a copy and assigned as a whole.
        if (settings.Mode != YSignalGeneratorMode::Harmonics) return;
        settings.Harmonics.Randomize(1);
        generator.AssignSettings(std::move(settings));
        generator.AnalyseSample();
    };
    owner.current = &generator.current_preset;
    owner.current_lock = generator.lock;
    return owner;
}

YPresetOwner YMakePresetOwner(YADSR& adsr) {
    YPresetOwner owner = YPresetOwner::Storing([&adsr](const YStoreContext& context) { adsr.Store(context); });
    owner.post_process = [&adsr] { adsr.Randomize(); };
    owner.current = &adsr.current_preset;
    owner.current_lock = adsr.lock;
    return owner;
}
