#pragma once

#include <functional>
#include <span>
#include <vector>

#include "ui/controls/popup.h"

class YValue;

// Offers a value's items at the pointer. Many items that begin with the same words get a column for each word, others a
// plain menu. `choose` gets the index a tick after the choice, unless the popup has been cancelled by then.
void YShowValueMenu(YControl& control, const YValue& value, YPopup& popup, std::function<void(int index)> choose);

// The items with which columns begin; none for a plain menu.
std::vector<int> YFindValueMenuColumns(std::span<const YString> item_texts);
