#pragma once

class YControl;
class YLFO;
class YModelControls;
class YPanel;
struct YLFOOptions;

// Which notes restart a modulator's oscillator. `shown` is the copy of its options that `controls` show.
YPanel& YMakeMIDIResetPanel(YControl& parent, YModelControls& controls, YLFO& lfo, YLFOOptions& shown);
