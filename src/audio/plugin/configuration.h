#pragma once

#include <functional>
#include <optional>

#include "audio/plugin/editor_size.h"
#include "base/streams/xml/xml_item.h"

// A small document of settings that outlive every instance, in the user's data folder.
//
// Other instances, plug-ins and processes change it, too. So every reading opens the file, and a change locks the
// others out, reads the file and replaces it as a whole. Not for the audio thread.
class YConfiguration {
public:
    YString GetPath() const;
    // Leaves it empty when there is no valid file. False: there is one, but it can't be read.
    bool Load(YXMLItem& configuration) const;
    // Throws when writing fails. A file that can't be read is first copied aside.
    void Change(const std::function<void(YXMLItem& configuration)>& change) const;

protected:
    explicit YConfiguration(YString file_name, YString product = {})
        : file_name_(std::move(file_name)), product_(std::move(product)) {}

private:
    YString file_name_;
    YString product_;
};

// What all plug-ins of the maker share.
class YPluginConfiguration : public YConfiguration {
public:
    YPluginConfiguration() : YConfiguration("YPluginConfiguration.xml") {}

    bool GetSurround() const { return GetSwitch("Surround", false); }  // new instances have 8 channels, not 2
    void SetSurround(bool on) const { SetSwitch("Surround", on); }
    bool GetConfirmationEnabled() const { return GetSwitch("ConfirmationEnabled", true); }  // of destructive actions
    void SetConfirmationEnabled(bool on) const { SetSwitch("ConfirmationEnabled", on); }
    // In tablet mode no control moves the mouse pointer. Loading leaves `on` as it is when the file doesn't tell.
    void LoadTabletMode(bool& on) const { on = GetSwitch("TabletMode", on); }
    void SaveTabletMode(bool on) const { SetSwitch("TabletMode", on); }
    bool GetOnlinePresetExchange() const;  // a valid file that doesn't say is given a "no"
    void SetOnlinePresetExchange(bool on) const { SetSwitch("OnlinePresetExchange", on); }
    std::optional<bool> GetPlatformReportConsent() const;  // nothing: the user hasn't been asked
    void SetPlatformReportConsent(bool given) const { SetSwitch("PlatformReportEnabled", given); }
    // Makes "Server", which is "host" or "host:port", the library's YMakerServer. Only the user writes it.
    void LoadMakerServer() const;
    uint32_t GetServerKey() const;  // "ServerKey": the number by which that server knows the contact form

private:
    std::optional<bool> FindSwitch(const YString& name) const;
    bool GetSwitch(const YString& name, bool missing) const { return FindSwitch(name).value_or(missing); }
    void SetSwitch(const YString& name, bool on) const;
};

YString YFormatSize(const YKeptEditorSize& kept);  // "800,600,1400,1400": the size and its zoom, if it has one
YKeptEditorSize YParseSize(const YString& text);   // also "800;600"

// What all editions of one product share.
class YGlobalConfiguration : public YConfiguration {
public:
    explicit YGlobalConfiguration(YString product) : YConfiguration("GlobalConfiguration.xml", std::move(product)) {}

    // The settings with which new instances start.
    bool LoadDefaultSettings(YXMLItem& settings) const;  // false: there are none, or they are damaged
    void SaveDefaultSettings(const YXMLItem& settings) const;

    // The size in which editors open. Each edition has its own, by YPluginDescription::GetConfigurationName.
    YKeptEditorSize GetDefaultSize(const YString& edition) const;
    void SetDefaultSize(const YString& edition, const YKeptEditorSize& size) const;
    void ResetDefaultSize(const YString& edition) const;
};
