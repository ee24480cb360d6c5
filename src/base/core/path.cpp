#include "base/core/path.h"

#include <algorithm>

#include "base/core/list.h"
#include "base/core/system_path.h"
#include "base/platform/folders.h"

namespace {

constexpr size_t kNone = std::u16string::npos;

bool IsSystemPath(std::u16string_view path) { return path.starts_with(u'/'); }

// Where the file name begins: behind the last separator, at 0 when there is none.
size_t FindName(std::u16string_view path) {
    const size_t backslash = IsSystemPath(path) ? kNone : path.rfind(u'\\');
    return (backslash != kNone ? backslash : path.rfind(u'/')) + 1;
}

bool BeginsWithParent(std::u16string_view path) { return path.starts_with(u"../") || path == u".."; }

bool EndsWithParent(std::u16string_view folder) { return folder.ends_with(u"/../") || folder == u"../"; }

}  // namespace

YString YFile::CombinePath(const YString& folder, const YString& relative) {
    if (folder.IsEmpty()) return relative;
    if (relative.IsEmpty()) return folder;

    std::u16string front = folder.UTF16();
    std::u16string back = relative.UTF16();
    if (!front.ends_with(u'/')) front += u'/';
    if (back.starts_with(u'/')) back.erase(0, 1);
    while (front.size() > 1 && BeginsWithParent(back) && !EndsWithParent(front)) {
        back.erase(0, 3);
        front.erase(front.rfind(u'/', front.size() - 2) + 1);  // all of it when there is no other slash
    }
    return YString(front + back);
}

YString YFile::GetFolder(const YString& path) {
    const size_t name = FindName(path.UTF16());
    if (name == 1 && path[0] == u'/') return path.Length() > 1 ? YString("/") : YString();
    return name == 0 ? YString() : path.Mid(0, static_cast<int32_t>(name) - 1);
}

YString YFile::GetFileName(const YString& path) { return path.Mid(static_cast<int32_t>(FindName(path.UTF16()))); }

YString YFile::GetFileNameWithoutExtension(const YString& path) {
    const YString name = GetFileName(path);
    const size_t dot = name.UTF16().rfind(u'.');
    return dot == kNone ? name : name.Mid(0, static_cast<int32_t>(dot));
}

YString YFile::GetExtension(const YString& path) {
    const YString name = GetFileName(path);
    const size_t dot = name.UTF16().rfind(u'.');
    return dot == kNone ? YString() : name.Mid(static_cast<int32_t>(dot) + 1);
}

YString YFile::ChangeExtension(const YString& path, const YString& extension) {
    std::u16string text = path.UTF16();
    const size_t dot = text.rfind(u'.');
    if (dot == kNone || dot < FindName(text)) {
        text += u'.';
    } else {
        text.erase(dot + 1);
    }
    return YString(text) + extension;
}

YString YFile::ReplaceFileName(const YString& path, const YString& name) { return CombinePath(GetFolder(path), name); }

YString YFile::GetRelativePath(const YString& path, const YString& base) {
    const bool exact = IsSystemPath(path.UTF16());
    const auto same = [exact](const YString& a, const YString& b) {
        return exact ? a == b : YCompareNoCase(a, b) == 0;
    };
    if (same(path, base)) return {};
    if (exact && base == "/") return path.Mid(1);

    YStringList pieces, base_pieces;
    path.Split(u'/', pieces);
    base.Split(u'/', base_pieces);
    const auto [rest, base_rest] =
        std::mismatch(pieces.begin(), pieces.end(), base_pieces.begin(), base_pieces.end(), same);
    if (rest == pieces.begin()) return path;

    YString relative;
    for (auto i = base_rest; i != base_pieces.end(); ++i) relative = CombinePath(relative, "..");
    for (auto i = rest; i != pieces.end(); ++i) relative = CombinePath(relative, *i);
    return relative;
}

YString YFile::GetAbsolutePath(const YString& path) {
    if (path.IsEmpty()) return path;

    std::u16string text = path.UTF16();
    if (!IsSystemPath(text)) {
        std::replace(text.begin(), text.end(), u'\\', u'/');
        if (text.size() < 2 || text[1] != u':') {
            std::u16string folder = GetCurrentDirectory().UTF16();
            if (!folder.ends_with(u'/')) folder += u'/';
            text.insert(0, folder);
        }
    }
    if (text.size() > 1 && text.ends_with(u'/')) text.pop_back();
    return YString(text);
}

YString YFile::GetCurrentDirectory() { return YFromSystemPath(YCurrentSystemDirectory()); }
