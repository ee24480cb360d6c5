#pragma once

#include <functional>

#include "base/streams/stream.h"

// Saves a document without risking the one that is there: `write` fills a file beside it, which takes its place only
// after every byte was stored. When anything fails, the exception passes on and the old file stands untouched. Of
// threads or processes that save at the same time the last one wins; a reader always finds a whole document.
// `before_replacing` may still throw when everything is stored.
void YSaveFile(
    const YString& name, const std::function<void(YStream&)>& write,
    const std::function<void()>& before_replacing = [] {});
