#pragma once

#include <memory>

#include "base/core/list.h"
#include "base/streams/stream.h"
#include "ui/graphics/geometry.h"

// A style is one package file, NAME.ystyle, in the styles folder or among the built-in files.

// "YTexturedStyles" in the common data folder, else in the user's, else the folder that the library lies in.
YString YFindStylesFolder();

bool YIsStyleName(const YString& name);  // it names a file, and can't lead into another folder

YStringList YListStyles(const YString& folder);                                   // sorted, with the built-in ones
std::unique_ptr<YStream> YOpenStyle(const YString& folder, const YString& name);  // throws when there is none
std::unique_ptr<YStream> YOpenBuiltInStyle();

// The styles that the folder's "settings.xml" recommends for a screen, in its order. Throws without that file.
YStringList YListStylesForScreen(const YString& folder, YSize screen);
// The path of the folder's first style file, else of its first package of any kind; empty when it has neither.
YString YFindAnyStyleFile(const YString& folder);
