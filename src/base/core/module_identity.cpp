#include "base/core/module_identity.h"

#include <atomic>

#include "base/core/path.h"
#include "base/core/system_path.h"
#include "base/platform/library.h"

namespace {

constexpr YProductIdentity kUnnamed{"", "Doc"};
constinit std::atomic<const YProductIdentity*> product = &kUnnamed;

}  // namespace

void YSetProductIdentity(const YProductIdentity& identity) { product = &identity; }

YString YGetLibraryPath() { return YFile::GetAbsolutePath(YFromSystemPath(YOwnLibraryPath())); }

YString YGetProductName() {
    const YString& name = product.load()->name;
    return name.IsEmpty() ? YFile::GetFileNameWithoutExtension(YGetLibraryPath()) : name;
}

YString YGetDocumentationSet() { return product.load()->documentation_set; }
