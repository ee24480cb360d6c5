/*
 * Turns the written name of an alignment into its value, and throws when the name is unknown.
 */
#include "ui/gui/names.h"

#include "base/core/exception.h"
#include "base/core/text/format.h"

YAlignment YParseAlignment(const YString& text) {
    const int value = kYAlignmentNames.Index().Find(text);
    if (value < 0) throw YException(YFormat("Invalid YAlignment identifier to parse ({0}).", text));
    return static_cast<YAlignment>(value);
}
