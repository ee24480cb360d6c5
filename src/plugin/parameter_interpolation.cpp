/*
 * Spreads the difference between a parameter's value at the last block's end and its present one
 * over the block, in quiet writes through the adapter. Prepare starts the glides, Process advances
 * them, and Finish settles the values and remembers them as the next start.
 */
#include "plugin/parameter_interpolation.h"

#include <cmath>

void YParameterInterpolation::Bind(const YAutomationTable& table) {
    records_.clear();
    for (const int32_t index : table.InterpolatedIndices()) {
        YAutomationAdapter& adapter = table.Find(index);
        records_.push_back({&adapter, index - adapter.FirstIndex()});
    }
    restart_ = true;
}

void YParameterInterpolation::Record::Glide() {
    adapter->SetParameter(index, running, true);
    // Read back because the adapter may convert the value; a comparison with running itself could
    // mistake that for a foreign change.
    seen = adapter->GetParameter(index);
}

bool YParameterInterpolation::Prepare(int32_t count) {
    bool any = false;
    for (Record& record : records_) {
        record.target = record.adapter->GetParameter(record.index);
        if (restart_) record.last = record.target;
        record.moving = std::fabs(record.target - record.last) > 1e-5;
        any |= record.moving;
    }
    restart_ = false;
    if (!any) {
        for (Record& record : records_) record.last = record.target;
        return false;
    }
    for (Record& record : records_) {
        if (!record.moving) continue;
        record.step = (record.target - record.last) / count;
        record.running = record.last;
        record.adapter->SetParameterInterpolation(record.index, true);
        record.Glide();
    }
    return true;
}

void YParameterInterpolation::Process(int32_t count) {
    for (Record& record : records_) {
        if (!record.moving || record.adapter->GetParameter(record.index) != record.seen) continue;
        // From 0.2 to 0.6 over 128 samples, step is 0.003125, and a sub-block of 32 moves running
        // to 0.3.
        record.running += count * record.step;
        record.Glide();
    }
}

void YParameterInterpolation::Finish() {
    for (Record& record : records_) {
        if (record.moving) {
            const double now = record.adapter->GetParameter(record.index);
            if (now != record.seen) record.target = now;
            // Interpolation goes off first, since ParameterBase would otherwise put the quiet
            // value only into interpolated.
            record.adapter->SetParameterInterpolation(record.index, false);
            record.adapter->SetParameter(record.index, record.target, true);
        }
        record.last = record.target;
    }
}
