#pragma once

#include <vector>

#include "plugin/automation_table.h"

// Lets moving parameters glide: the host sends one value a block, and the effect gets a straight line over the
// sub-blocks. A value that somebody else sets meanwhile ends the glide and stays.
class YParameterInterpolation {
public:
    void Bind(const YAutomationTable& table);  // after every change of the table; allocates
    void Restart() { restart_ = true; }        // the next block jumps to the current values

    // Before a block: whether something glides. Then once behind each sub-block but the last, and at the end.
    bool Prepare(int32_t count);
    void Process(int32_t count);
    void Finish();

private:
    struct Record {
        YAutomationAdapter* adapter;
        int32_t index;  // in the adapter
        double last = 0;     // at the end of the block before
        double target = 0;
        double running = 0, step = 0;
        double seen = 0;  // what the parameter answered after the last step
        bool moving = false;

        void Glide();
    };

    std::vector<Record> records_;
    bool restart_ = true;
};
