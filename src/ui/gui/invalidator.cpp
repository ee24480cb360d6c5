/*
 * Turns repaint requests, which are no more than an atomic flag, into InvalidateRect calls when
 * ProcessAll goes through the registered objects.
 */
#include "ui/gui/invalidator.h"

#include "ui/gui/control/control.h"

namespace {

std::vector<YControlInvalidator*>& Registered() {
    static std::vector<YControlInvalidator*> all;
    return all;
}

}  // namespace

YControlInvalidator::~YControlInvalidator() {
    if (registered_) std::erase(Registered(), this);
}

void YControlInvalidator::SetControl(YControl* control) {
    control_ = control;
    if (!control || registered_) return;
    registered_ = true;
    Registered().push_back(this);
}

void YControlInvalidator::ProcessAll() {
    for (YControlInvalidator* invalidator : Registered()) {
        YControl* control = invalidator->control_;
        // The flag is cleared even without a control, so that an old request can't reach one that
        // is set later.
        if (invalidator->pending_.exchange(false) && control) control->InvalidateRect(control->GetVisibleRect());
    }
}
