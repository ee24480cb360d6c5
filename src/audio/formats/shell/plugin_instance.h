#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <span>

#include "audio/formats/shell/create_plugin.h"
#include "audio/formats/shell/expected_echoes.h"
#include "audio/formats/shell/host_messages.h"
#include "base/core/module.h"

// A plug-in as every format holds it: with the module, its messages to the host, and the road from the host's threads
// to the GUI thread. Once there is an editor, all that replaces settings runs there, between two of its events. Not for
// the audio thread, and not under one of our locks.
class YPluginInstance {
public:
    explicit YPluginInstance(YPluginCreator create_plugin);  // throws when it can't be built
    ~YPluginInstance() { Destroy(); }
    YPluginInstance(const YPluginInstance&) = delete;
    YPluginInstance& operator=(const YPluginInstance&) = delete;

    // Whatever menus and dialogs are open. A format calls it first in its destructor: the plug-in's end may still call
    // the format.
    void Destroy();

    YAudioPlugin& Plugin() const { return *plugin_; }
    YModule& Module() const { return *module_; }
    YHostMessages messages;

    void InitProcessing();
    bool StoreToChunk(std::vector<uint8_t>& chunk);
    bool LoadFromChunk(std::span<const uint8_t> chunk);

    // --- values on their way to the host and back ---
    void SendAllValues();  // with the next messages
    // Tells the host what waits for it, on a thread that may wait for the host. A PerformEdit has the value that `read`
    // gives at that moment.
    using Read = std::function<double(uint32_t id)>;
    using Tell = std::function<void(YHostMessages::Message::Kind, uint32_t id, double value)>;
    void Deliver(const Read& read, const Tell& tell);
    void Deliver(const Tell& tell) {
        Deliver([this](uint32_t id) { return CurrentValue(id); }, tell);
    }
    // Whether the host only hands back what it was told, see YExpectedEchoes. Any thread; waits for nobody.
    bool IsEcho(uint32_t id, double value) { return IsEcho(id, value, CurrentValue(id)); }
    bool IsEcho(uint32_t id, double value, double current);
    bool WasTold(uint32_t id, double value);
    double CurrentValue(uint32_t id) const;

    // --- the editor ---
    bool OffersEditor() const { return plugin_->EditorHost() != nullptr; }
    void BuildEditor();  // ahead of the need
    void DestroyEditor();
    bool OpenEditor(uintptr_t parent);
    void CloseEditor();
    std::optional<YEditorSize> GetEditorSize();         // builds the editor if need be
    std::optional<YEditorSize> GetMinimalEditorSize();  // doesn't
    std::optional<YEditorSize> GetBuiltEditorSize();    // doesn't either
    void SetEditorSize(YEditorSize size);
    void FollowParentsSize();  // where the host just resizes its window; before the editor is first opened
    bool ProcessKey(int32_t character, int32_t virtual_key, bool down);  // true when a control took it

    bool RequestEditorSize(YEditorSize size);  // the editor's side, on the GUI thread
    // The host's side. When `ask_host` answers false, the editor goes back to the size that it had.
    void DeliverSizeRequest(const std::function<bool(YEditorSize)>& ask_host);

private:
    YEditorHost& Editor() const { return *plugin_->EditorHost(); }
    void Configure(const std::function<void()>& work);
    bool ExpectEditor();  // false: the plug-in has none
    bool IsButtonHeld();
    double ExpectValue(uint32_t id, const Read& read);

    std::shared_ptr<YModule> module_;
    std::unique_ptr<YAudioPlugin> plugin_;
    YExpectedEchoes echoes_;
    std::atomic<bool> has_editor_ = false;
    YLock direct_work_lock_;   // held by what still runs on a thread of the host's; the first editor waits for it
    YEditorSize agreed_size_;  // with the host; the GUI thread's
};
