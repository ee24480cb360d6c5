#pragma once

#include "streams/resources.h"

// The two packages that the library carries, made from assets/. Neither is touched before the first call. Any thread.

// Icons of the filter types, handles of the bands, switches of a multiband view and the logo, all of them TGA files.
const YResources& YBuiltInResources();

// What an installer would put into the common data folder: the style, its colour schemes, help texts and factory
// presets. Their ids are their paths in there. They are opened through streams/files/data_paths.h, which prefers a
// file on disk.
const YResources& YBuiltInFiles();
