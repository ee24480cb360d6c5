/*
 * Trades presets with the maker's server in one round: a download, then an upload of local presets
 * without an ExchangeIndex, then one library change that takes in both results. Network calls run
 * outside that change, because it holds the library's folder lock. The root's ExchangeIndex is the
 * lowest index still wanted from the server. A failed download is held back as a flag until the
 * time of the attempt has been written to the file, and is thrown after that.
 */
#include "base/presets/preset_exchange.h"

#include <algorithm>

#include "base/core/boundary.h"
#include "base/core/date_time.h"
#include "base/core/text/case_folding.h"
#include "base/core/text/format.h"
#include "base/presets/preset_library.h"
#include "base/presets/preset_tree.h"
#include "base/streams/network/http_stream.h"
#include "base/streams/network/maker_server.h"

namespace {

// 33,554,432, which bounds the answer that Ask gathers in memory.
constexpr int64_t kLargestAnswer = 32 << 20;
constexpr int64_t kSecondsADay = 24 * 60 * 60;

[[noreturn]] void ThrowNoServer() { throw YException(YTranslate("Could not access the preset exchange server.")); }

// Never the largest number, since the one that follows it is stored as well.
int32_t ExchangeIndexOf(const YXMLItem& element, int32_t missing) {
    if (element.FindAttributeIndex("ExchangeIndex") < 0) return missing;
    // Clamped before the cast: 2,147,483,647 becomes 2,147,483,646, so newest + 1 still fits, and
    // -5 becomes -1.
    return static_cast<int32_t>(
        std::clamp<int64_t>(element.GetAttribute("ExchangeIndex").ToInteger(), -1, INT32_MAX - 1));
}

// The attribute's presence decides, not its value: the 0 that Run gives to offered presets already
// makes them seen.
bool IsUnseen(const YXMLItem& preset) { return preset.FindAttributeIndex("ExchangeIndex") < 0; }

// Good for one run, since step_ isn't set back. The caller's progress is held by reference and
// must outlive the object.
class Exchange {
public:
    Exchange(const YString& name, const YExchangeProgress& progress) : library_(name), progress_(progress) {}

    int32_t Run();

private:
    void CheckCancelled() const;
    void Advance(const YString& message = YTranslate("Performing online preset exchange"));
    YString Ask(std::span<const YAttribute> fields) const;
    bool Download(YXMLItem& published);
    std::vector<YPresetPlace> Upload(const YXMLItem& root) const;

    YPresetLibrary library_;
    const YExchangeProgress& progress_;
    // Run reports 0, Download 1, Run again 2 to 4, and the end goes out as kSteps, 5. Another call
    // of Advance needs a larger kSteps.
    int32_t step_ = 0;
};

void Exchange::CheckCancelled() const {
    // Calling an empty std::function would throw, so the function is tested first.
    if (progress_.cancelled && progress_.cancelled()) throw YException(YTranslate("Processing has been cancelled."));
}

void Exchange::Advance(const YString& message) {
    CheckCancelled();
    if (progress_.report) progress_.report(step_++, message);
}

// The body of the server's answer.
YString Exchange::Ask(std::span<const YAttribute> fields) const {
    const YMakerServer server = YMakerServer::Get();
    if (!server.Exists() || server.host.Find("/") >= 0) ThrowNoServer();
    YHTTPStream http;
    http.SetCancelCheck(progress_.cancelled);
    http.SetLargestBody(kLargestAnswer);
    http.Open(server.host, "/yonlinepresetexchange.php", fields, server.port);
    if (!http.SendHTTPRequest(0)) ThrowNoServer();

    std::string body;
    char block[4096];
    while (true) {
        const int32_t count = http.Read(block, sizeof block);
        // Zero and negative counts both end the body. Whether it is complete shows in its content:
        // Download parses it as a whole document, and Upload compares it with "OK".
        if (count <= 0) break;
        body.append(block, static_cast<size_t>(count));
        if (progress_.cancelled && progress_.cancelled()) ThrowNoServer();
    }
    return YString::Widen(body);
}

bool Exchange::Download(YXMLItem& published) {
    const YAttribute fields[] = {{"id", library_.Name()}, {"cmd", "receive"}};
    YXMLItem digits;
    // The answer is binary data written as text. As the text of an element it can be decoded by
    // GetBinaryValue.
    digits.SetText(Ask(fields));
    Advance();
    YMemoryStream bytes;
    digits.GetBinaryValue(bytes, false);
    if (!YLoadWholeDocument(bytes, published) || published.IsEmpty()) return false;
    YCheckForeignPresets(published, [this] { CheckCancelled(); });
    return true;
}

// Returns the presets that count as offered: when any is sent, also those that are kept back for their names.
std::vector<YPresetPlace> Exchange::Upload(const YXMLItem& root) const {
    // A copy, because the root belongs to contents that the library shares with later readers.
    YXMLItem offer;
    offer.Assign(root);
    for (YXMLItem* preset : YCollectPresets(offer, false)) {
        const YString name = YGetPresetName(*preset);
        // "Warm Pad" is sent, while "My Preset 3" is kept back, whatever the case of its letters.
        if (!IsUnseen(*preset) || name.IsEmpty() || name.FindNoCase("preset") >= 0) preset->Delete();
    }
    YRemoveHistory(offer, [this] { CheckCancelled(); });
    // Counted after YRemoveHistory, which deletes presets that it can't unpack. With an empty
    // result Run marks nothing, so those kept back stay unseen.
    if (YCollectPresets(offer, false).empty()) return {};
    for (YXMLTreeIterator each(offer); const YXMLItem* item = each.Next();) {
        if (YIsPresetFolder(*item) && item->IsEmpty()) each.DeleteCurrent();
    }

    YMemoryStream document;
    offer.SaveToStream(document, false);
    YXMLItem digits;
    digits.SetBinaryValue(document, true);
    const YAttribute fields[] = {{"id", library_.Name()}, {"cmd", "send"}, {"data", digits.GetText()}};
    // An exception becomes an empty answer, which then fails the comparison with "OK".
    YString answer = YGuardBoundary(YString(), [&] { return Ask(fields); });
    if (const int32_t end = answer.Find("\n"); end >= 0) answer = answer.Mid(0, end);
    answer.Trim();
    if (YCompareNoCase(answer, "OK") != 0) ThrowNoServer();

    // Places are taken from the root and not from the thinned copy, and they are no pointers,
    // since Change parses a document of its own.
    std::vector<YPresetPlace> offered;
    for (const YXMLItem* preset : YCollectPresets(root, false)) {
        if (IsUnseen(*preset)) offered.emplace_back(*preset);
    }
    return offered;
}

int32_t Exchange::Run() {
    const YString begun = YDateTime::Now().ToString();
    Advance(YTranslate("Searching for internet connection for online preset exchange"));
    YXMLItem published;
    const bool downloaded = YGuardBoundary(false, [&] { return Download(published); });
    // Read after the download, so that changes made during the wait are seen.
    const auto local = library_.Read();
    if (local->condition == YPresetLibrary::Condition::Damaged) {  // only a change of the user's own may rewrite it
        throw YException(YTranslate("The presets file is damaged."));
    }
    if (!downloaded) {
        library_.Change([&](YXMLItem& root) { root.SetAttribute("LastOnlineExchange", begun); });
        ThrowNoServer();
    }
    Advance();

    // With 8 here, a published preset with index 7 is dropped and one with 8 stays. One without an
    // index counts as -1 and is dropped even when 0 is expected.
    const int32_t expected = ExchangeIndexOf(local->root, 0);
    int32_t newest = 0;
    for (YXMLItem* preset : YCollectPresets(published, false)) {
        if (!YIsNamedPreset(*preset)) return 0;
        const int32_t index = ExchangeIndexOf(*preset, -1);
        // Taken before the dropping, so that old presets count, too: if the highest is 7, the root
        // gets 8 again.
        newest = std::max(newest, index);
        if (index < expected) preset->Delete();
    }
    Advance();
    const std::vector<YPresetPlace> offered = Upload(local->root);
    Advance();

    int32_t added = 0;
    library_.Change([&](YXMLItem& root) {
        for (const YPresetPlace& place : offered) {
            // Null when the preset has gone from the file during the upload; there is nothing to
            // mark then.
            if (YXMLItem* preset = place.Find(root)) preset->SetAttribute("ExchangeIndex", "0");
        }
        added = YMergePresets(root, published, newest + 1);
        root.SetAttributeInt("ExchangeIndex", newest + 1);
        root.SetAttribute("LastOnlineExchange", begun);
    });
    if (progress_.report) progress_.report(YExchangeProgress::kSteps, YTranslate("Performing online preset exchange"));
    return added;
}

}  // namespace

int32_t YPerformPresetExchange(const YString& presets_name, const YExchangeProgress& progress) {
    return Exchange(presets_name, progress).Run();
}

bool YIsPresetExchangeDue(const YXMLItem& root, int32_t interval_days) {
    return YGuardBoundary(true, [&] {
        const YDateTime last = YDateTime::Parse(root.GetAttribute("LastOnlineExchange"));
        // Seven days are 604,800 seconds, and exactly that much isn't due yet. The product is 64
        // bits wide, as kSecondsADay is.
        return YDateTime::Now().ToSeconds() - last.ToSeconds() > interval_days * kSecondsADay;
    });
}
