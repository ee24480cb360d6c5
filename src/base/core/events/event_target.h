#pragma once

#include <vector>

#include "base/core/object.h"

class YEventBase;

// Whatever can receive events. Its destruction removes its handlers from every event that holds one.
class YEventTarget : public YObject {
public:
    YEventTarget() = default;
    ~YEventTarget() override { StopEvents(); }
    YEventTarget(const YEventTarget&) = delete;
    YEventTarget& operator=(const YEventTarget&) = delete;

protected:
    // Removes all handlers of this object and waits for one that another thread is just running. When this destructor
    // runs, the derived object is gone already; so a class whose handlers other threads run (the module's tick does)
    // calls this first in its own. No lock may be held that one of the handlers takes.
    void StopEvents();

private:
    friend class YEventBase;

    std::vector<YEventBase*> events_;  // those that hold a handler of this object, each once; under the event lock
};
