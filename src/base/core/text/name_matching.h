#pragma once

#include "base/core/text/string.h"

// How well two parameter names match, word by word: INT32_MAX when one has all the words of the other, else more for
// longer runs of the same words. Numbers belong to the word before them.
int32_t YSimilarity(const YString& first, const YString& second);

// Shortens a parameter's name for a host that shows fewer characters: "Low Cut Frequency" to "LowCutFrequency" and
// further to "LowCutFrequenc". The result may still be longer than asked for, so whoever fills a buffer cuts it.
YString YAbbreviate(const YString& name, int32_t length);
