#pragma once

#include "base/core/text/string.h"

// What this library is. Any thread.

struct YProductIdentity {
    YString name;               // of the product's data folder, which its editions share
    YString documentation_set;  // the folder of its help texts
};
void YSetProductIdentity(const YProductIdentity& identity);  // a constant: it is kept by reference

YString YGetLibraryPath();
YString YGetProductName();       // until the product is set, the library's file name without its extension
YString YGetDocumentationSet();  // until then "Doc"
