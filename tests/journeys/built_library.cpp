/*
 * Loads a plug-in library into the test's process and reaches code and data in it that it doesn't
 * export. The constructor finds the load address first, then looks up the two things that Call
 * needs. Find reads the library's ELF file anew at each lookup and turns a symbol's value into an
 * address in memory, which Member casts to the type asked for.
 */
#include "journeys/built_library.h"

#include <dlfcn.h>
#include <link.h>

#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <vector>

#include "ui/gui/windows.h"

namespace {

// A .vst3 is a folder: "x/Foo.vst3" gives "x/Foo.vst3/Contents/x86_64-linux/Foo.so". Other paths
// stay as they are.
std::string FileOf(const std::filesystem::path& path) {
    if (path.extension() != ".vst3") return path;
    return path / "Contents/x86_64-linux" / path.filename().replace_extension(".so");
}

// "A::b" is "_ZN1A1bE", which a function's parameters follow.
std::string Mangle(const std::string& name) {
    // "YWindows::GPUEnabled" becomes "_ZN8YWindows10GPUEnabledE". The name must have exactly one
    // "::".
    const auto counted = [](const std::string& part) { return std::to_string(part.size()) + part; };
    const size_t colons = name.find("::");
    return "_ZN" + counted(name.substr(0, colons)) + counted(name.substr(colons + 2)) + "E";
}

template <typename T>
std::vector<T> Read(std::ifstream& file, size_t offset, size_t bytes) {
    // Whole records: bytes has to be a multiple of sizeof(T).
    std::vector<T> records(bytes / sizeof(T));
    file.seekg(static_cast<std::streamoff>(offset));
    file.read(reinterpret_cast<char*>(records.data()), static_cast<std::streamsize>(bytes));
    return records;
}

}  // namespace

BuiltLibrary::BuiltLibrary(const std::string& path) : file_(FileOf(path)) {
    // The handle is never closed, so addresses found later stay valid.
    void* handle = dlopen(file_.c_str(), RTLD_NOW | RTLD_LOCAL);
    const link_map* map = nullptr;
    if (!handle || dlinfo(handle, RTLD_DI_LINKMAP, &map) != 0) throw std::runtime_error(dlerror());
    // Find adds this, so it must be set before the two lookups below.
    base_ = map->l_addr;
    call_ = reinterpret_cast<decltype(call_)>(Find("YGuiThread::Call"));
    // The address of the pointer is kept, not its value, so Call sees the instance of the moment.
    windows_ = &Member<YWindows*>("YWindows::instance_");
}

void BuiltLibrary::Call(const std::function<void()>& work) const {
    // The member is initialised before the constructor's body runs, so it still gets the test's
    // own instance. The destructor puts that back even when the work throws.
    struct Adoption {
        explicit Adoption(YWindows* windows) { YWindows::Adopt(windows); }
        ~Adoption() { YWindows::Adopt(former); }
        YWindows* const former = YWindows::Instance();
    };
    call_([&] {
        const Adoption adoption(*windows_);
        work();
    });
}

uintptr_t BuiltLibrary::Find(const std::string& name) const {
    const std::string wanted = Mangle(name);
    std::ifstream file(file_, std::ios::binary);
    const Elf64_Ehdr header = Read<Elf64_Ehdr>(file, 0, sizeof(Elf64_Ehdr))[0];
    const auto sections = Read<Elf64_Shdr>(file, header.e_shoff, header.e_shnum * sizeof(Elf64_Shdr));
    for (const Elf64_Shdr& table : sections) {
        // This is the full table, which stripping removes. Its sh_link is the index of the section
        // with the names.
        if (table.sh_type != SHT_SYMTAB) continue;
        const auto names = Read<char>(file, sections[table.sh_link].sh_offset, sections[table.sh_link].sh_size);
        for (const Elf64_Sym& symbol : Read<Elf64_Sym>(file, table.sh_offset, table.sh_size)) {
            const std::string_view each = &names[symbol.st_name];
            const bool is_a_piece = each.find('.') != each.npos;  // that the compiler has split off
            // Parameters follow the name, hence a prefix is compared; of several overloads the
            // first in the table wins.
            if (each.starts_with(wanted) && !is_a_piece) return base_ + symbol.st_value;
        }
    }
    throw std::runtime_error(file_ + " has no " + name + ". Is it stripped?");
}
