#pragma once

#include <string>
#include <system_error>

// Functions of this folder tell by their result that they failed. Why the last one did is kept here for the thread
// that called it, because building the message would change the system's own error number.
class YSystemError {
public:
    // For the functions themselves, right after a call of the system: passes the outcome on and keeps the reason.
    static bool Keep(bool succeeded);
    static bool Keep(std::error_code error);  // what std::filesystem reports; true when it is none

    static std::string Text();  // in English, whatever the host's locale; empty when there is none
};
