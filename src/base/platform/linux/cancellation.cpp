#include "base/platform/cancellation.h"

#include <pthread.h>

// Both are needed, in this order: a cancellation that is on its way already heeds only the type, and a deferred one still
// ends the thread where it waits.
YSystemCancellation YSystemCancellation::Forbid() {
    YSystemCancellation before;
    pthread_setcanceltype(PTHREAD_CANCEL_DEFERRED, &before.type_);
    pthread_setcancelstate(PTHREAD_CANCEL_DISABLE, &before.state_);
    return before;
}

void YSystemCancellation::GiveBack() const {
    pthread_setcancelstate(state_, nullptr);
    pthread_setcanceltype(type_, nullptr);
}
