/*
 * Connects one generator, ADSR or envelope to the host, to stored settings and to randomisation,
 * choosing the treatment by the alternative that `object` holds. CreateParameters hands the
 * parameter objects to its caller and keeps plain pointers in `parameters`, which are valid as
 * long as the caller keeps the objects. It also gives the lock to a generator or an ADSR.
 */
#include "audio/plugin/special/special_item.h"

#include <algorithm>

#include "audio/plugin/parameters/parameter_info.h"
#include "audio/plugin/special/envelope_parameters.h"
#include "audio/plugin/special/generator_parameters.h"
#include "base/dsp/envelopes/adsr.h"
#include "base/dsp/generator/signal_generator.h"
#include "base/dsp/model_presets.h"
#include "base/streams/xml/store_limited.h"

std::vector<std::unique_ptr<YSpecialParameter>> YSpecialItem::CreateParameters(YSynchronizer& lock,
                                                                               std::function<void()> changed) {
    YSpecialOwner owner = {YJoinWithDash(group, name), order_key, &lock, changed};
    std::vector<std::unique_ptr<YSpecialParameter>> runs;
    if (const auto* item = std::get_if<Generator>(&object)) {
        item->generator->lock = &lock;
        // Five runs without the harmonics, six with them. Their position in `parameters` equals
        // the YGeneratorRun value, which editors rely on.
        const auto last = item->with_harmonics ? YGeneratorRun::Harmonics : YGeneratorRun::ShapeHarmonics;
        for (int32_t run = 0; run <= static_cast<int32_t>(last); ++run) {
            // `owner` is passed as a copy, so the group name that one run extends doesn't reach
            // the next.
            runs.push_back(YCreateGeneratorParameters(*item->generator, static_cast<YGeneratorRun>(run), owner));
            owner.order_key = std::max<int32_t>(order_key, kYOrderShapeDetails);  // of all runs but the first
        }
    } else if (const auto* stages = std::get_if<ADSR>(&object)) {
        stages->adsr->lock = &lock;
        const auto which = stages->all_settings ? YADSRParameters::All : YADSRParameters::Main;
        runs.push_back(YCreateADSRParameters(*stages->adsr, which, owner));
    } else {
        const Envelope& curve = std::get<Envelope>(object);
        owner.changed = [changed, redraw = curve.changed] {
            changed();
            if (redraw) redraw();
        };
        runs.push_back(YCreateEnvelopeParameters(*curve.envelope, owner));
    }
    parameters.clear();
    for (const auto& run : runs) parameters.push_back(run.get());
    return runs;
}

void YSpecialItem::Store(const YStoreContext& context, YSynchronizer& lock) const {
    if (key.IsEmpty()) return;
    const YStoreContext own = YSubContext(context, key);
    if (const auto* item = std::get_if<Generator>(&object)) return item->generator->Store(own);
    if (const auto* item = std::get_if<ADSR>(&object)) return item->adsr->Store(own);
    // Loading from an empty subitem keeps the present curve, whereas a generator or an ADSR is
    // handed even an empty one.
    if (!context.store && own.item->IsEmpty()) return;  // a curve needs its points
    const YLockGuard guard(lock);
    std::get<Envelope>(object).envelope->Store(own);
}

void YSpecialItem::Randomize() const {
    // A divisor of 4 lets about one call in four through, 1 lets all through, and 0 counts as 1,
    // since a remainder by zero is undefined. An envelope is left as it is in any case.
    if (YRandomGenerator::Next() % std::max(chance_divisor, 1u) != 0) return;
    const auto randomize = [this](YPresetManager presets) {
        if (takes_stored_presets) {
            presets.LoadRandomPreset();
        } else {
            presets.GenerateRandomPreset();
        }
    };
    if (const auto* item = std::get_if<Generator>(&object)) {
        randomize({kYSignalGeneratorPresets, YMakePresetOwner(*item->generator)});
    } else if (const auto* stages = std::get_if<ADSR>(&object)) {
        randomize({kYADSRPresets, YMakePresetOwner(*stages->adsr)});
    }
}

// Doesn't clear AnalysisPending, so the same generator is returned until the flag is reset
// elsewhere.
YSignalGenerator* YSpecialItem::GeneratorToAnalyse() const {
    const auto* item = std::get_if<Generator>(&object);
    return item && item->generator->AnalysisPending ? item->generator : nullptr;
}
