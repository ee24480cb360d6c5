#pragma once

#include "audio/plugin/editor_size.h"

class YControl;
struct YSize;

// Between the sizes of an editor's window and those that are kept for every zoom.

YKeptEditorSize YKeepSize(const YControl& window, YSize size);
YEditorSize YSizeInPresentZoom(const YKeptEditorSize& kept, const YControl& window);  // without a zoom as it is
