#pragma once

#include <functional>

#include "streams/stream.h"

// Saves a document without risking the one that is there: `write` fills "<name>.tmp~", which takes the file's place
// only after every byte was stored. When anything fails, the exception passes on and the old file stands untouched.
void YSaveFile(const YString& name, const std::function<void(YStream&)>& write);
