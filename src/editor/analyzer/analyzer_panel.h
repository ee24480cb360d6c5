#pragma once

class YAnalyzerView;
class YButton;
class YContent;
class YControl;
class YString;

// A flat button in the strip along the top of a graph editor, which is its last layout.
YButton& YAddStripButton(YControl& editor, const YString& id, YContent content, const YString& help);

// The buttons that drive an analyzer, in that strip. They go before the view does.
void YAddAnalyzerPanel(YControl& editor, YAnalyzerView& view);
