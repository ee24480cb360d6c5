#pragma once

#include <optional>
#include <string>
#include <vector>

// The desktop's clipboard. It holds one thing at a time, in one or more forms that programs know by their names:
// "UTF8_STRING" and "STRING" (Latin-1) are text. Without a desktop the process has a clipboard of its own.
// Any thread may call; what returns a failure keeps its reason in YSystemError.
class YSystemClipboard {
public:
    struct Form {
        std::string name;
        std::string data;
    };

    static bool Put(std::vector<Form> forms);
    // The first of these forms that there is. Waits for the other program, but not for ever: five seconds at most.
    static std::optional<Form> Get(const std::vector<std::string>& names);
};
