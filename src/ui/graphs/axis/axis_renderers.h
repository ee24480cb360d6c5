#pragma once

#include "base/dsp/meters/meter_settings.h"
#include "ui/graphs/axis/axis_renderer.h"

// Decibels on a scale of the gain's square root, from "silence" to "0 dB".
class YAxisRendererVolumedB : public YAxisRendererList {
public:
    YAxisRendererVolumedB();
};

// Evenly spaced whole numbers with a unit.
class YAxisRendererVolumedBValues : public YAxisRendererList {
public:
    YAxisRendererVolumedBValues(double minimum, double maximum, int step, const YString& unit) {
        SetIntegerRange(minimum, maximum, step, unit);
    }
};

// "20", "50" and so on to "20k", on a scale of the frequency's logarithm to the base of 10.
class YAxisRendererFrequencyLog : public YAxisRendererList {
public:
    explicit YAxisRendererFrequencyLog(YGraphRange logarithms = kYAudibleLogRange);
};

class YAxisRendererPercents : public YAxisRendererList {
public:
    YAxisRendererPercents(int from, int to, int step) { SetRange(from, to, step); }
    void SetRange(int from, int to, int step);
};

class YAxisRendererIntegers : public YAxisRendererList {
public:
    YAxisRendererIntegers() { SetRange(0, 10); }
    void SetRange(int from, int to);
};

// One of the meters' scales, as its type says. The type is stored with YStoreName and kYLevelAxisTypeNames.
class YAxisRendererLevelGeneralized : public YAxisRenderer {
public:
    YAxisRendererLevelGeneralizedType type = YAxisRendererLevelGeneralizedType::None;

    YAxisLayout ComputeMarks(YFont& font, const YRect& rect, YDirection direction, const YAxisOptions& options = {},
                             YGraphRange view = {}) const override {
        return Current().ComputeMarks(font, rect, direction, options, view);
    }
    uint64_t Revision() const override { return Current().Revision(); }

private:
    const YAxisRendererList& Current() const;
};
