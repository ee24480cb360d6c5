/*
 * Reads and writes small XML settings documents in the user's data folder. The getters load the
 * document afresh into a local item and take one entry from it, so nothing is cached between
 * calls; the setters hand a small edit to Change, which runs it between reading and saving.
 * Switches go through FindSwitch and SetSwitch, which keep an unset switch apart from one that is
 * off. Editor sizes travel as text, written by YFormatSize and read back by YParseSize.
 */
#include "audio/plugin/configuration.h"

#include <algorithm>

#include "base/core/boundary.h"
#include "base/core/system_path.h"
#include "base/core/text/format.h"
#include "base/core/text/scanner.h"
#include "base/platform/folder_lock.h"
#include "base/streams/files/damaged_file.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/files/file_system.h"
#include "base/streams/network/http_stream.h"
#include "base/streams/network/maker_server.h"

YString YConfiguration::GetPath() const { return YGetUserDataFile(file_name_, product_); }

bool YConfiguration::Load(YXMLItem& configuration) const {
    const YString path = GetPath();
    return !YFile::Exists(path) || YGuardBoundary(false, [&] { return configuration.LoadFromFile(path); });
}

void YConfiguration::Change(const std::function<void(YXMLItem&)>& change) const {
    // Held from the reading to the saving: if two processes read the same old document, the later
    // save would undo the other's change.
    const YSystemFolderLock lock(YToSystemPath(YGetUserDataPath(product_)));
    YXMLItem configuration("Configuration");
    // The copy has to be made before SaveToFile replaces the original.
    if (!Load(configuration)) YKeepDamagedFile(GetPath());
    change(configuration);
    configuration.SaveToFile(GetPath(), false);
}

// --- of all plug-ins ---

bool YPluginConfiguration::GetOnlinePresetExchange() const {
    YXMLItem configuration;
    // An unreadable file ends it here, without the write below, which would go through Change and
    // replace that file.
    if (!Load(configuration)) return false;
    if (configuration.HasAttribute("OnlinePresetExchange")) return configuration.GetCachedAttribute().ToInteger() != 0;
    YGuardBoundary([this] { SetOnlinePresetExchange(false); });
    return false;
}

std::optional<bool> YPluginConfiguration::GetPlatformReportConsent() const {
    return FindSwitch("PlatformReportEnabled");
}

void YPluginConfiguration::LoadMakerServer() const {
    YXMLItem configuration;
    Load(configuration);
    const YString address = configuration.GetAttribute("Server");
    // We speak plain HTTP only: what is meant to travel encrypted is not sent at all.
    const YHTTPStream::URL url = YHTTPStream::ParseURL(address.FindNoCase("https:") >= 0 ? YString() : address);
    YMakerServer::Set({url.host, url.port});
}

uint32_t YPluginConfiguration::GetServerKey() const {
    YXMLItem configuration;
    Load(configuration);
    return static_cast<uint32_t>(configuration.GetAttributeWithDefault("ServerKey", "1").ToInteger());
}

std::optional<bool> YPluginConfiguration::FindSwitch(const YString& name) const {
    YXMLItem configuration;
    Load(configuration);
    // An unreadable file looks like an unset switch here, and GetSwitch then gives the caller's
    // default.
    if (!configuration.HasAttribute(name)) return {};
    return configuration.GetCachedAttribute().ToInteger() != 0;
}

void YPluginConfiguration::SetSwitch(const YString& name, bool on) const {
    Change([&](YXMLItem& configuration) { configuration.SetAttributeInt(name, on); });
}

// --- of one product ---

bool YGlobalConfiguration::LoadDefaultSettings(YXMLItem& settings) const {
    YXMLItem configuration;
    Load(configuration);
    const YXMLItem* stored = configuration.FindSubItem("DefaultSettings");
    return stored && YGuardBoundary(false, [&] { return stored->GetBinaryDocument(settings); });
}

void YGlobalConfiguration::SaveDefaultSettings(const YXMLItem& settings) const {
    Change([&](YXMLItem& configuration) {
        configuration.GetOrAddSubItem("DefaultSettings")->SetBinaryDocument(settings);
    });
}

YKeptEditorSize YGlobalConfiguration::GetDefaultSize(const YString& edition) const {
    YXMLItem configuration;
    Load(configuration);
    return YParseSize(configuration.GetAttribute("DefaultSize" + edition));
}

void YGlobalConfiguration::SetDefaultSize(const YString& edition, const YKeptEditorSize& size) const {
    Change([&](YXMLItem& configuration) { configuration.SetAttribute("DefaultSize" + edition, YFormatSize(size)); });
}

void YGlobalConfiguration::ResetDefaultSize(const YString& edition) const {
    Change([&](YXMLItem& configuration) { configuration.RemoveAttribute("DefaultSize" + edition); });
}

YString YFormatSize(const YKeptEditorSize& kept) {
    const auto& [size, zoom] = kept;
    // The zoom's width alone decides: 800 by 600 with a zoom width of 0 gives "800,600".
    if (zoom.width == 0) return YFormat("{0},{1}", size.width, size.height);
    return YFormat("{0},{1},{2},{3}", size.width, size.height, zoom.width, zoom.height);
}

YKeptEditorSize YParseSize(const YString& text) {
    YStringScanner scanner("{0},{1},{2},{3}", text);
    // In "800;600" the comma pattern finds just the first field, so the count is 1 and the
    // semicolon pattern takes over.
    if (scanner.GetFieldCount() < 2) scanner = YStringScanner("{0};{1}", text);
    const auto next = [&scanner] {
        constexpr int64_t kLargestWindow = 32767;
        int64_t length = 0;
        scanner.GetInteger(length);
        // Clamped in 64 bits before the narrowing, so 40000 becomes 32767 and -5 becomes 0. A
        // field that isn't there stays at 0.
        return static_cast<int32_t>(std::clamp<int64_t>(length, 0, kLargestWindow));
    };
    // Braces evaluate their elements from left to right, and the scanner relies on it: width,
    // height, then the zoom's width and height.
    return {{next(), next()}, {next(), next()}};
}
