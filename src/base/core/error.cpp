/*
 * Turns failures into exceptions with readable texts, and puts a fixed sentence in place of a
 * system text that is empty.
 */
#include "base/core/error.h"

#include "base/core/text/format.h"
#include "base/platform/error.h"

YString YGetLastErrorText() {
    const std::string text = YSystemError::Text();
    return text.empty() ? YString("No error description available.") : YString::FromUTF8(text);
}

void YThrowSystemError(const YString& message) { throw YException(message + " " + YGetLastErrorText()); }

void YThrowNotImplemented(const YString& service) {
    // The category lets a caller tell this from other failures.
    throw YException(YFormat(YTranslate("Service \"{0}\" is not implemented."), service), YErrorCategory::NotProvided);
}
