#include "base/core/path.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "base/core/system_path.h"

namespace {

struct Case {
    const char* first;
    const char* second;
    const char* result;
};

void Check(YString (*function)(const YString&, const YString&), std::initializer_list<Case> cases) {
    for (const auto& [first, second, result] : cases) {
        EXPECT_EQ(function(YString::Widen(first), YString::Widen(second)).UTF8(), result) << first << "  " << second;
    }
}

void Check(YString (*function)(const YString&), std::initializer_list<std::pair<const char*, const char*>> cases) {
    for (const auto& [path, result] : cases) EXPECT_EQ(function(YString::Widen(path)).UTF8(), result) << path;
}

}  // namespace

TEST(Path, JoiningClimbsTheFolder) {
    Check(YFile::CombinePath, {
                                  {"a/b", "c.xml", "a/b/c.xml"},
                                  {"a/b/", "/c.xml", "a/b/c.xml"},
                                  {"a/b/", "../c", "a/c"},
                                  {"a/b/c", "../../d", "a/d"},
                                  {"a/b/", "../../c", "c"},
                                  {"/a/b", "../../c", "/c"},
                                  {"C:/", "../x", "x"},
                                  {"a/b", "..", "a/"},
                                  {"/", "../x", "/../x"},
                                  {"../", "../x", "../../x"},
                                  {"a/b", "..x", "a/b/..x"},
                                  {"", "x", "x"},
                                  {"x", "", "x"},
                              });
}

TEST(Path, PartsOfAPath) {
    Check(YFile::GetFolder, {{"C:/data/file.txt", "C:/data"},
                             {"C:\\data/sub/file.txt", "C:"},
                             {"file.txt", ""},
                             {"/file.txt", "/"},
                             {"/", ""},
                             {"/a\\b/c", "/a\\b"}});
    Check(YFile::GetFileName, {{"C:\\data\\a.txt", "a.txt"}, {"a.txt", "a.txt"}, {"/home/a\\b.txt", "a\\b.txt"}});
    Check(YFile::GetFileNameWithoutExtension,
          {{"d/archive.tar.gz", "archive.tar"}, {"d/README", "README"}, {".x", ""}});
    Check(YFile::GetExtension, {{"d/archive.tar.gz", "gz"}, {"d.x/README", ""}});
    Check(YFile::ChangeExtension, {{"C:\\lib\\plugin.dll", "yrf", "C:\\lib\\plugin.yrf"},
                                   {"C:\\lib.old\\plugin", "yrf", "C:\\lib.old\\plugin.yrf"},
                                   {"/lib.old/plugin", "yrf", "/lib.old/plugin.yrf"},
                                   {"plugin.so", "", "plugin."}});
    Check(YFile::ReplaceFileName, {{"dir/sub/page", "other", "dir/sub/other"}, {"/a.txt", "b.txt", "/b.txt"}});
}

TEST(Path, RelativePathsLeadFromTheBaseToThePath) {
    Check(YFile::GetRelativePath, {
                                      {"a/b/c/file.xml", "a/b", "c/file.xml"},
                                      {"a/b/c/file.xml", "a/b/d/e", "../../c/file.xml"},
                                      {"a/b/c/file.xml", "x/y", "a/b/c/file.xml"},
                                      {"a/b/c/file.xml", "A/B/C/FILE.XML", ""},
                                      {"/home/u", "/", "home/u"},
                                      {"/a/b/file.xml", "/a/B", "../b/file.xml"},  // two folders on this system
                                      {"C:\\a\\b.xml", "C:\\a", "C:\\a\\b.xml"},
                                  });
}

TEST(Path, AbsolutePathsBeginAtARoot) {
    char* const current = getcwd(nullptr, 0);
    const std::string folder = current;
    free(current);
    Check(YFile::GetAbsolutePath, {
                                      {"", ""},
                                      {"/", "/"},
                                      {"/a/b/", "/a/b"},
                                      {"/a\\b", "/a\\b"},
                                      {"C:\\Data\\", "C:/Data"},
                                      {"x", (folder + "/x").c_str()},
                                      {"a\\b", (folder + "/a/b").c_str()},
                                  });
}

TEST(Path, EveryNameOfTheSystemComesBackUnchanged) {
    for (const char* name :
         {"plain", "\xC3\xA9t\xC3\xA9", "\xF0\x9F\x8E\xB5", "latin \xE9 1", "\xC3", "\xED\xA0\x80", "\xFF\xFE"}) {
        EXPECT_EQ(YToSystemPath(YFromSystemPath(name)), name);
    }
    EXPECT_EQ(YFromSystemPath("\xC3\xA9").UTF16(), u"\u00E9");
}
