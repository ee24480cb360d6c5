#pragma once

#include <vector>

#include "audio/plugin/parameters/automation_table.h"

// Lets moving parameters glide: the host sends one value a block, and the effect gets a straight line over the pieces
// of the block. What somebody else sets meanwhile is where the next block glides to. Used under the processing lock.
class YParameterInterpolation {
public:
    void Bind(const YAutomationTable& table);  // allocates; the next block begins with the current values

    // Before every block, since a glide begins where the block before has ended. Whether something glides now: then
    // MoveTo before each piece, and Finish.
    bool Prepare(int32_t count, bool may_glide);
    void MoveTo(int32_t sample);
    void Finish();
    void Restart() { restart_ = true; }  // the next block begins with the current values

    // A parameter, by the host's index, jumps to a value, where its next glide will start. Whether it was gliding.
    bool EndGlide(int32_t index, double value);

private:
    struct Parameter {
        YAutomationAdapter* adapter;
        int32_t index;  // in the adapter
        double start = 0, step = 0;
        double target = 0;  // where the block ends
        bool moving = false;
    };

    std::vector<Parameter> parameters_;
    std::vector<YAutomationAdapter*> adapters_;  // of these parameters
    std::vector<double> values_;                 // by the host's index
    std::vector<int32_t> parameter_indices_;     // likewise: its index in `parameters_`; -1: it never glides
    bool restart_ = true;
};
