/*
 * Puts data on the system clipboard and fetches it, translating between the numbers that callers
 * use and the names that the system clipboard uses. XML passes through a memory stream and then
 * takes the same path as raw bytes; text goes straight to the system under two fixed names.
 * Failures of the system calls become exceptions in Put and Get.
 */
#include "base/streams/clipboard.h"

#include "base/core/boundary.h"
#include "base/core/error.h"
#include "base/core/threads/lock.h"
#include "base/platform/clipboard.h"

namespace {

// Numbers below are the system's own formats.
constexpr uint32_t kFirstFormat = 0xC000;

// A format's number is kFirstFormat plus its index in names. Names are only appended, so a number
// stays valid as long as the process runs. The lock must be held for every access to the list.
struct Formats {
    YLock lock;
    YList<std::string> names;

    static Formats& Get() {
        static Formats& formats = *new Formats;  // never destroyed: threads may outlive the static objects
        return formats;
    }
};

std::string NameOf(uint32_t format) {
    Formats& formats = Formats::Get();
    const YLockGuard guard(formats.lock);
    // A number below kFirstFormat wraps round to a huge index, 1 to 0xFFFF4001 for instance, so
    // the single comparison refuses it as well.
    const uint32_t index = format - kFirstFormat;
    if (index >= static_cast<uint32_t>(formats.names.Count())) YThrowIndexOutOfRange();
    return formats.names[static_cast<int32_t>(index)];
}

void Put(std::vector<YSystemClipboard::Form> forms) {
    if (!YSystemClipboard::Put(std::move(forms))) YThrowSystemError(YTranslate("Error accessing clipboard."));
}

YSystemClipboard::Form Get(const std::vector<std::string>& names) {
    auto form = YSystemClipboard::Get(names);
    if (!form) YThrowSystemError(YTranslate("No data present in clipboard."));
    return std::move(*form);
}

// Characters that Latin-1 lacks become question marks.
std::string ToLatin1(const YString& text) {
    std::string bytes;
    for (int32_t i = 0; i < text.Length(); ++i) bytes += text[i] < 256 ? static_cast<char>(text[i]) : '?';
    return bytes;
}

YString FromLatin1(std::string_view bytes) {
    std::u16string text;
    // The cast keeps a signed char from being sign-extended: 0xE9 would otherwise become 0xFFE9.
    for (const char byte : bytes) text += static_cast<uint8_t>(byte);
    return YString(text);
}

}  // namespace

uint32_t YClipboard::RegisterFormat(const YString& name) {
    const std::string wanted = name.UTF8();
    Formats& formats = Formats::Get();
    const YLockGuard guard(formats.lock);
    const auto known = std::find(formats.names.begin(), formats.names.end(), wanted);
    // Taken before Append, which may move the elements and invalidate the iterators. For a new
    // name it equals the old count, which is just where Append places it.
    const auto index = known - formats.names.begin();
    if (known == formats.names.end()) formats.names.Append(wanted);
    return kFirstFormat + static_cast<uint32_t>(index);
}

void YClipboard::PutData(uint32_t format, const YBuffer& data) {
    if (!data.IsEmpty()) Put({{NameOf(format), std::string(data.Bytes())}});
}

void YClipboard::PutXML(uint32_t format, const YXMLItem& item) {
    YMemoryStream stream;
    item.SaveToStream(stream, false);
    PutStream(format, stream);
}

// Both forms go in one call, because a second Put would replace the first.
void YClipboard::PutText(const YString& text) { Put({{"UTF8_STRING", text.UTF8()}, {"STRING", ToLatin1(text)}}); }

YBuffer YClipboard::GetData(uint32_t format) { return YBuffer(Get({NameOf(format)}).data); }

bool YClipboard::GetXML(uint32_t format, YXMLItem& item) {
    YMemoryStream stream;
    GetStream(format, stream);
    return item.LoadFromStream(stream);
}

void YClipboard::GetSettings(uint32_t format, YXMLItem& settings, const YString& name_end) {
    const bool found = YGuardBoundary(false, [&] { return GetXML(format, settings); });
    // An empty name_end fits every name. The settings are loaded before their name is checked, so
    // they may have changed even when the paste is refused.
    if (!found || !settings.GetName().UTF8().ends_with(name_end.UTF8())) RefusePaste();
}

void YClipboard::RefusePaste() { throw YException(YTranslate("The clipboard holds nothing that can be pasted here.")); }

YString YClipboard::GetText() {
    const YSystemClipboard::Form text = Get({"UTF8_STRING", "STRING"});
    const char* const characters = text.data.c_str();  // some programs send the 0 behind a text, too
    // The name of the form that came back tells which encoding its bytes have.
    return text.name == "STRING" ? FromLatin1(characters) : YString::FromUTF8(characters);
}
