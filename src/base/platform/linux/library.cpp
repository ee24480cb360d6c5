#include "base/platform/library.h"

#include <dlfcn.h>
#include <link.h>

#include <filesystem>

std::string YOwnLibraryPath() {
    Dl_info info;
    link_map* own = nullptr;
    dladdr1(reinterpret_cast<void*>(&YOwnLibraryPath), &info, reinterpret_cast<void**>(&own), RTLD_DL_LINKMAP);
    if (own && *own->l_name) return own->l_name;
    std::error_code ignored;
    return std::filesystem::read_symlink("/proc/self/exe", ignored);  // the program itself is listed without a name
}

void* YFindLibraryExport(void* library, const char* name) { return dlsym(library, name); }

void YUnloadLibrary(void* library) { dlclose(library); }
