#pragma once

#include "base/core/text/string.h"

class YControl;

// What F1 says about a control.
struct YControlHelp {
    explicit YControlHelp(YControl& subject);

    YControl* control;  // the subject, or the ancestor whose help it uses
    YString markup;     // its meaning, what lies in it, and how its kind is worked; empty when there is nothing to say
};

// What F1 over a control asks about. A label stands for its control; a text, a gap or a frame that has nothing to say
// belongs to what lies around it.
YControl& YFindHelpSubject(YControl& pointed_at);
