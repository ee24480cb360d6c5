#pragma once

#include "base/streams/resources.h"

// The packages that the library carries, made from assets/. None is touched before the first call. Any thread.

// Icons of the filter types, handles of the bands, switches of a multiband view and the logo, all of them TGA files.
// A library that is built without any takes those of the "yrf" file beside it.
const YResources& YBuiltInResources();
const YResources& YBuiltInLargeImages();  // the same, four times as wide and high: for zoomed editors

// What an installer would put into the common data folder: the style, its colour schemes, help texts and factory
// presets. Their ids are their paths in there. They are opened through base/streams/files/data_paths.h, which prefers a
// file on disk.
const YResources& YBuiltInFiles();
