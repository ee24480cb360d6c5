#include "base/streams/built_in_resources.h"

#include "base/core/boundary.h"

// The assembler takes a file in as it is, far quicker than a compiler would an array of its bytes.
#define EMBED(name, file)                                           \
    asm(".pushsection .rodata." #name ", \"a\"\n"                   \
        ".balign 16\n" #name "_begin:\n"                            \
        ".incbin \"" VELTRIM_ASSETS "/" file "\"\n" #name "_end:\n" \
        ".popsection");                                             \
    extern "C" [[gnu::visibility("hidden")]] const char name##_begin[], name##_end[]

EMBED(built_in_images, "images.yrf");
EMBED(built_in_large_images, "large_images.yrf");
EMBED(built_in_files, "files.yrf");

namespace {

// Never destroyed: windows may still be open when the process ends.
YResources& Open(const char* begin, const char* end) {
    auto package = std::make_unique<YResources>();
    if (begin != end) package->Attach(YBuffer::Refer(begin, static_cast<int32_t>(end - begin)));
    return *package.release();
}

}  // namespace

const YResources& YBuiltInResources() {
    static const YResources* const images = [] {
        YResources& package = Open(built_in_images_begin, built_in_images_end);
        YGuardBoundary([&] { package.LoadBesideLibrary(); });
        return &package;
    }();
    return *images;
}

const YResources& YBuiltInLargeImages() {
    static const YResources& images = Open(built_in_large_images_begin, built_in_large_images_end);
    return images;
}

const YResources& YBuiltInFiles() {
    static const YResources& files = Open(built_in_files_begin, built_in_files_end);
    return files;
}
