#pragma once

#include "streams/resources.h"

// The images that the library carries: icons of the filter types, handles of the bands, switches of a multiband view
// and the logo, all of them TGA files. Made on the first call. Any thread.
const YResources& YBuiltInResources();
