#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <span>

#include "audio/formats/shell/create_plugin.h"
#include "audio/formats/shell/host_messages.h"
#include "audio/formats/shell/hosts_values.h"
#include "base/core/module.h"

// A plug-in as every format holds it: with the module, its messages to the host, and the road from the host's threads
// to the GUI thread. Once there is an editor, all that replaces settings runs there, between two of its events. Not for
// the audio thread, and not under one of our locks.
class YPluginInstance : public YEventTarget {
public:
    explicit YPluginInstance(YPluginCreator create_plugin);  // throws when it can't be built
    ~YPluginInstance() override { Destroy(); }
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

    // --- values on their way to the host, by id as in the messages ---
    // The user turns a parameter, or a command has changed any, which goes out with the next messages. So does what a
    // multiparameter among them drives, or MIDI, once it has settled.
    void SendTurned(uint32_t id);
    void SendSwitched(uint32_t id);    // by a single step
    bool SendChangedValues();          // those that the host doesn't know; false: there are none
    void SendStateAsEdit();            // to hosts that hear of nothing else, though no parameter has changed
    uint32_t QuietParameter() const {  // which nobody turns much: its edits stand for what is no parameter
        return static_cast<uint32_t>(plugin_->GetParameterCount()) - 1;
    }
    void SendAllValues();

    static bool IsOwnThread();  // the GUI thread or a worker of ours: it must never call the host, nor wait for it
    // Tells the host what waits for it. A PerformEdit has the value of the moment.
    using Tell = std::function<void(YHostMessages::Message::Kind, uint32_t id, double value)>;
    void Deliver(const Tell& tell);

    // --- and back: every value that the host sets, on any thread ---
    void HearValue(uint32_t id, double value);  // YHostsValues has the rules
    bool IsNews(uint32_t id, double value) const { return hosts_values_.IsNews(id, value); }
    // What the host says again and again. A flat lane of automation holds its parameter against what drives that. A host
    // that repeats all it knows holds none, and is told what a load has changed, which it would undo otherwise.
    enum class Repetition { None, Lanes, All };
    void ExpectRepetition(Repetition repetition) { repetition_ = repetition; }
    void SetOffline(bool offline);  // before each block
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
    bool IsMouseHeld();
    void Tick();
    bool IsHeldByLane(uint32_t id, double value) const;
    void TakeValue(uint32_t id, double value);
    void EndWaits(bool at_once);
    void SendDrivenValues();
    void RenewHostsValues();

    std::shared_ptr<YModule> module_;
    std::unique_ptr<YAudioPlugin> plugin_;
    YHostsValues hosts_values_;
    std::atomic<bool> host_has_stored_ = true;  // since it last heard of an edit
    std::atomic<Repetition> repetition_ = Repetition::None;
    std::atomic<int64_t> settled_at_ = 0;  // when all that the last change drives will stand still; 0: it does
    std::atomic<bool> has_editor_ = false;
    YLock direct_work_lock_;   // held by what still runs on a thread of the host's; the first editor waits for it
    YLock delivery_lock_;      // held by the thread that tells the host what waits for it
    YEditorSize agreed_size_;  // with the host; the GUI thread's
};
