/*
 * Gives tests a scratch folder and a temporary change to an environment variable, both undone by
 * destructors. The folder object hands out names in the library's string type and stores or reads
 * back whole files. Neither class can be copied, since a second owner would clean up twice.
 */
#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "base/core/system_path.h"

// A folder of the test's own, removed with all that is in it.
class TemporaryFolder {
public:
    TemporaryFolder() {
        // mkdtemp replaces the six X characters in place, so it needs a writable string.
        std::string pattern = (std::filesystem::temp_directory_path() / "veltrim-XXXXXX").native();
        path = std::filesystem::canonical(mkdtemp(pattern.data()));
    }
    ~TemporaryFolder() { std::filesystem::remove_all(path); }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    YString Name() const { return YFromSystemPath(path.native()); }
    YString Name(const std::string& name) const { return YFromSystemPath((path / name).native()); }

    void Store(const std::string& name, std::string_view text = {}) const {
        // Lets the name contain subfolders.
        std::filesystem::create_directories((path / name).parent_path());
        std::ofstream(path / name, std::ios::binary) << text;
    }
    std::string Stored(const std::string& name) const {
        std::ostringstream text;
        // The temporary file stream lives until the statement ends, so its buffer is still valid
        // here. A file that cannot be opened yields an empty string.
        text << std::ifstream(path / name, std::ios::binary).rdbuf();
        return text.str();
    }

    std::filesystem::path path;
};

// A variable of the environment that has its old value again after the test.
class EnvironmentSetting {
public:
    EnvironmentSetting(const char* name, const std::string& value) : name_(name) {
        // Copied before setenv, which may invalidate the pointer from getenv.
        if (const char* old = std::getenv(name)) old_ = old;
        setenv(name, value.c_str(), 1);
    }
    ~EnvironmentSetting() {
        if (old_.empty()) {
            unsetenv(name_);
        } else {
            setenv(name_, old_.c_str(), 1);
        }
    }
    EnvironmentSetting(const EnvironmentSetting&) = delete;
    EnvironmentSetting& operator=(const EnvironmentSetting&) = delete;

private:
    // Only the pointer is kept, so the name must outlive this object.
    const char* name_;
    std::string old_;
};
