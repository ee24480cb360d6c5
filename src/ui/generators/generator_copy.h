#pragma once

#include "base/dsp/generator/signal_generator.h"

// What an editor shows of a generator that plays. Controls write into `shown` and paint from it without any lock; the
// host may change the playing one meanwhile. GUI thread.
class YGeneratorCopy {
public:
    struct Changes {
        bool any = false;
        bool replaced = false;  // a curve or a switch, from elsewhere: what edits those must start anew
    };

    explicit YGeneratorCopy(YSignalGenerator& playing);

    // Hands over each setting that was changed in `shown` since the last time, and only those, reads all others back
    // and rebuilds the table of `shown`.
    Changes Exchange();

    YSignalGenerator shown;

    // While it is set nothing is exchanged, and what is done to `shown` is forgotten afterwards.
    void SetDetached(bool detached);

private:
    void HandOver();

    YSignalGenerator& playing_;
    YSignalGeneratorSettings agreed_;  // `shown` after the last exchange
    bool detached_ = false;
};
