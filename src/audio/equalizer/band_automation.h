#pragma once

#include "audio/equalizer/equalizer_base.h"
#include "audio/plugin/parameters/automation.h"
#include "base/core/threads/shared.h"

// Gives the host seven parameters for each band of an equalizer. Their order and names are part of every project that
// a host has saved. Reading takes no lock: hosts do it on their audio thread, also while a project loads.
class YBandAutomation final : public YAutomationAdapter, private YBandObserver {
public:
    explicit YBandAutomation(YEqualizerBase& equalizer);
    ~YBandAutomation() override { equalizer_.SetObserver(nullptr); }

    void SetParameter(int32_t index, double value, bool quiet) override;
    double GetParameter(int32_t index) override { return parameters_[index].value; }
    void GetParameters(double* values) override;
    double GetParameterDefaultValue(int32_t index) override { return parameters_[index].default_value; }
    YString GetParameterName(int32_t index) override;
    YString GetParameterValueNameFrom01(int32_t index, double value) override;
    double ParseParameterValueName(int32_t index, const YString& text) override;
    bool IsParameterInterpolated(int32_t index) override { return KindOf(index) != Enable && KindOf(index) != Type; }
    void SetParameterInterpolation(int32_t index, bool on) override { parameters_[index].gliding = on; }
    bool IsParameterRandomizable(int32_t index) override { return KindOf(index) >= Frequency && KindOf(index) <= Q; }

private:
    enum Kind : int32_t { Enable, Frequency, Gain, Q, Type, Harmonics, HarmonicsSemitones };
    static constexpr int32_t kKinds = 7;

    struct Parameter {
        YSharedValue value;  // as the host sees it: of a glide, only the end
        double default_value = 0;
        bool gliding = false;
    };

    void OnBandsChanged() override;
    void OnBandEdited(int32_t index, const BandPoint& before, const BandPoint& after) override;
    void OnBandsReplaced() override {
        JumpToParameters();
        ReportValuesChanged();
    }

    static Kind KindOf(int32_t index) { return static_cast<Kind>(index % kKinds); }
    BandPoint& BandOf(int32_t index) { return equalizer_.Bands()[index / kKinds]; }

    static double Read(const BandPoint& band, Kind kind);  // 0 to 1
    static void Write(BandPoint& band, Kind kind, double value);
    YString TextOf(const BandPoint& band, Kind kind) const;
    void Publish(int32_t index);

    YEqualizerBase& equalizer_;
    std::vector<Parameter> parameters_;
};
