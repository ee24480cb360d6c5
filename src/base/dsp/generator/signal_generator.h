#pragma once

#include <functional>
#include <memory>

#include "base/core/threads/lock.h"
#include "base/dsp/generator/generator_settings.h"

// One period of a waveform, built from the settings and read at any phase.
//
// `lock` guards the settings, the table and the two flags: whoever reads or writes them beside another thread holds
// it. Such a writer sets RebuildPending, and the player calls Update before it reads. An editor has a generator of its
// own, without a lock, and exchanges settings with the playing one:
//
//     shown.AssignSettings(playing.CopySettings());
//     shown.Actualise();
class YSignalGenerator : public YSignalGeneratorSettings {
public:
    YSignalGenerator();  // a sine
    ~YSignalGenerator();
    YSignalGenerator(const YSignalGenerator&) = delete;
    YSignalGenerator& operator=(const YSignalGenerator&) = delete;

    // --- the player's, who holds the lock; nothing here allocates ---
    void Actualise();  // builds the table
    void Update() {
        if (RebuildPending) Actualise();
    }
    float Read(double phase) const { return YReadPeriod(table_, phase * kYPeriodLength); }  // in periods; wraps
    const YPeriod& Table() const { return table_; }

    // --- not for the audio thread; these hold the lock only while they copy, and leave a rebuild pending ---
    YSignalGeneratorSettings CopySettings() const;
    void AssignSettings(YSignalGeneratorSettings settings);  // the way in for curves with more points than before
    void Store(const YStoreContext& context);                // both ways
    void ConvertToHarmonics(const YPeriod& period);          // and enters that mode
    void AnalyseSample();                                    // runs the harmonics generator
    // Runs `change` under the lock. It brings in no curve of more than `curve_points` points.
    void ChangeSettings(size_t curve_points, const std::function<void()>& change);

    YSynchronizer* lock = nullptr;
    bool RebuildPending = false;
    bool AnalysisPending = false;  // a setting of the harmonics generator has changed since AnalyseSample

private:
    struct Workspace;

    void BlendLayers();
    void ApplyOperations();
    void TakeHarmonics(const YHarmonics& result, bool enter_mode);

    YPeriod table_;
    std::unique_ptr<Workspace> workspace_;
};
