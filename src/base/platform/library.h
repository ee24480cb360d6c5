#pragma once

#include <string>

// The file from which this code was loaded: the plug-in's library, or the program that it is linked into.
std::string YOwnLibraryPath();

// Of a library that the system has loaded, by its handle.
void* YFindLibraryExport(void* library, const char* name);  // null when it has none of that name
void YUnloadLibrary(void* library);
