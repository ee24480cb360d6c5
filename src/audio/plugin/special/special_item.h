#pragma once

#include <functional>
#include <memory>
#include <variant>
#include <vector>

#include "audio/plugin/parameters/host_order.h"
#include "base/core/threads/lock.h"
#include "base/streams/xml/storable.h"

class YADSR;
class YEnvelope;
class YSignalGenerator;
class YSpecialParameter;

// An object of an effect that consists of many values, as a signal generator does. The plug-in stores it, randomises it
// and shows it to the host as runs of parameters; the effect keeps it, and its lock guards it.
struct YSpecialItem {
    // clang-format off
    struct Generator { YSignalGenerator* generator; bool with_harmonics = false; };
    struct ADSR { YADSR* adsr; bool all_settings = false; };
    // A graph that is drawn from the envelope hears of the host's changes under the lock.
    struct Envelope { YEnvelope* envelope; std::function<void()> changed = {}; };
    // clang-format on

    // `changed` is called under the lock after each change by the host.
    std::vector<std::unique_ptr<YSpecialParameter>> CreateParameters(YSynchronizer& lock,
                                                                     std::function<void()> changed);
    void Store(const YStoreContext& context, YSynchronizer& lock) const;  // saves or loads it, in its subitem
    void Randomize() const;                                               // as often as `chance_divisor` says
    YSignalGenerator* GeneratorToAnalyse() const;                         // under the lock; null: nothing is pending

    std::variant<Generator, ADSR, Envelope> object;
    YString key = {};    // of its subitem; empty: it isn't stored
    YString name = {};   // of its parameters
    YString group = {};  // that they stand in
    int32_t order_key = kYOrderFirst;
    uint32_t chance_divisor = 1;        // one randomisation in so many reaches it
    bool takes_stored_presets = false;  // and then loads one of its presets, instead of a mixture of them

    std::vector<YSpecialParameter*> parameters = {};  // for its editor; a generator's by YGeneratorRun
};
