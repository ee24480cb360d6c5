#pragma once

#include <cstdint>

// What a file selector shows: a sum of these.
enum YFileSelectorFlags : uint16_t {
    kYFileCaptions = 0x01,
    kYFolderButtons = 0x02,
    kYFileButtons = 0x04,
    kYFolderIcons = 0x10,
    kYFileIcons = 0x20,
    kYNoIconsForOneExtension = 0x40,
    kYNoFolderTree = 0x80,

    kYUsualFileSelector = kYFolderButtons | kYFileButtons | kYFolderIcons | kYFileIcons | kYNoIconsForOneExtension,
};
