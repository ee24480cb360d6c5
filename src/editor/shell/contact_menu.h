#pragma once

#include <memory>

#include "base/core/text/string.h"

class YControl;

// The menu behind the information button: the update check, the maker's pages and support. It acts by itself on what is
// chosen. Editions share their product's pages, and have their own downloads.
std::unique_ptr<YControl> YMakeContactMenu(YControl& editor, const YString& edition, const YString& product);
