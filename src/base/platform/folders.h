#pragma once

#include <string>
#include <vector>

// Where the system keeps what.
enum class YSystemFolder {
    CommonData,
    UserData,
    UserProfile,
    CommonDocuments,
    Documents,
    ProgramFiles,
    CommonProgramFiles,
    CommonStartMenu,
    StartMenu,
    CommonPrograms,
    Programs,
    CommonDesktop,
    Desktop,
    Windows,  // the system itself
    Fonts,
    Downloads,
    Music,
    Pictures,
    Videos,
    Temp,
    PrivateTemp,
};

// An absolute path without a slash at its end; empty when the system doesn't tell. `maker` names the sub-folder that
// belongs to the maker's products in the two data folders and the temporary ones. Only the temporary folder is created.
std::string YFindSystemFolder(YSystemFolder folder, const std::string& maker);

// Where fonts are installed, at any depth. Some of these may not exist.
std::vector<std::string> YFindFontFolders();

std::vector<std::string> YSystemMountPoints();
// Of those, the ones that may never answer: on a network, or run by a program.
std::vector<std::string> YSlowSystemMounts();

std::string YCurrentSystemDirectory();
