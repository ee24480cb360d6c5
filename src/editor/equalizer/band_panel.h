#pragma once

class YControl;
class YEqualizerView;

// Fills the parent with the table of all bands: a switch, the filter type and four numbers a row. It follows the view,
// and goes before it.
void YCreateBandPanel(YControl& parent, YEqualizerView& view);
