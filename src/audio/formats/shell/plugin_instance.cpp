#include "audio/formats/shell/plugin_instance.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "audio/formats/shell/host_keys.h"
#include "base/core/boundary.h"
#include "base/core/threads/gui_thread.h"
#include "base/core/threads/thread.h"
#include "base/platform/clock.h"

namespace {

constexpr int64_t kSettlingTime = 500;  // ms after a change until all that it drives stands still

}  // namespace

YPluginInstance::YPluginInstance(YPluginCreator create_plugin)
    : module_(YGetModule()),
      plugin_(module_ ? create_plugin() : nullptr),
      hosts_values_(plugin_ ? plugin_->GetParameterCount() : 0) {
    if (!plugin_) throw YException("The plug-in can't be built.");
    RenewHostsValues();
    module_->OnTick.AddHandler<&YPluginInstance::Tick>(*this);
    if (!OffersEditor()) return;
    // Unlike SetEditorSize, this counts while a request for another size waits: the window may have been refused that
    // size before the host was asked.
    Editor().on_resized_by_host = [this](YEditorSize size) {
        agreed_size_ = size;
        Editor().SetSize(size);
    };
}

// The module is released on the GUI thread, too. None of its ticks can hold it there, so it ends with the last
// instance.
void YPluginInstance::Destroy() {
    if (!plugin_) return;
    StopEvents();
    YGuardBoundary([this] {
        YGuiThread::CallUnwound(plugin_.get(), [this] {
            plugin_.reset();
            module_.reset();
        });
    });
    static_cast<void>(plugin_.release());  // still there if no GUI thread could end its editor
}

void YPluginInstance::Configure(const std::function<void()>& work) {
    YGuiThread::ResumeAfterFork();  // for the ticks
    if (!has_editor_) {
        const YLockGuard lock(direct_work_lock_);
        if (!has_editor_) return work();
    }
    YGuiThread::Call(work);
}

void YPluginInstance::InitProcessing() {
    Configure([this] {
        plugin_->InitProcessing();
        plugin_->UpdateLatency();
    });
}

bool YPluginInstance::StoreToChunk(std::vector<uint8_t>& chunk) {
    bool stored = false;
    Configure([&] {
        EndWaits(true);
        stored = plugin_->StoreToChunk(chunk);
        host_has_stored_ = true;
    });
    return stored;
}

bool YPluginInstance::LoadFromChunk(std::span<const uint8_t> chunk) {
    bool loaded = false;
    Configure([&] {
        loaded = plugin_->LoadFromChunk(chunk.data(), chunk.size());
        if (loaded) RenewHostsValues();
        if (loaded && YGuiThread::IsCurrent() && has_editor_) Editor().ActualiseGUIAfterStore();
    });
    return loaded;
}

// --- values on their way to the host and back ---

void YPluginInstance::Tick() {
    EndWaits(false);
    SendDrivenValues();
}

// An export waits for nothing: half a second may be half a minute of the song there.
void YPluginInstance::HearValue(uint32_t id, double value) {
    if (std::isnan(value)) return;
    value = std::clamp(value, 0.0, 1.0);
    if (plugin_->IsOffline()) hosts_values_.StopWaiting(id);
    if (hosts_values_.Hear(id, value) || IsHeldByLane(id, value)) TakeValue(id, value);
}

// A flat lane says what the host knows already. Where a multiparameter or controller has moved the parameter, it wins
// all the same.
bool YPluginInstance::IsHeldByLane(uint32_t id, double value) const {
    return repetition_ == Repetition::Lanes && id != YHostMessages::kBypass &&
           plugin_->IsDriven(static_cast<int32_t>(id)) && hosts_values_.IsRepeated(id, value);
}

void YPluginInstance::TakeValue(uint32_t id, double value) {
    if (id == YHostMessages::kBypass) {
        plugin_->SetBypass(value > 0.5);
    } else {
        plugin_->SetParameterIfChanged(static_cast<int32_t>(id), value, false);
    }
    hosts_values_.NoteTaken(id, value, CurrentValue(id));
}

// The user may hold a control still: then the host's values go on waiting.
void YPluginInstance::EndWaits(bool at_once) {
    if (!hosts_values_.HasWaits() || IsMouseHeld()) return;
    hosts_values_.EndWaits(at_once, [this](uint32_t id, std::optional<double> value) {
        if (value) {
            TakeValue(id, *value);
        } else {
            messages.Set(id);
        }
    });
}

void YPluginInstance::SetOffline(bool offline) {
    const bool begins = offline && !plugin_->IsOffline();
    plugin_->SetOffline(offline);
    if (begins) EndWaits(true);  // once: it asks the GUI thread
}

// The host has loaded them, and soon reads them, sets its own or repeats what it knew.
void YPluginInstance::RenewHostsValues() {
    messages.ForgetValues();
    settled_at_ = 0;
    const auto renew = [this](uint32_t id) {
        if (hosts_values_.Load(id, CurrentValue(id), repetition_ == Repetition::All)) messages.Set(id);
    };
    renew(YHostMessages::kBypass);
    for (int32_t i = 0; i < plugin_->GetParameterCount(); ++i) renew(static_cast<uint32_t>(i));
}

void YPluginInstance::SendTurned(uint32_t id) {
    const int64_t now = YSystemClock::Milliseconds();
    hosts_values_.Change(id);
    messages.Turn(id, now);
    settled_at_ = now + kSettlingTime;
}

void YPluginInstance::SendSwitched(uint32_t id) {
    hosts_values_.Change(id);
    messages.Change(id);
}

bool YPluginInstance::SendChangedValues() {
    bool changed = false;
    for (int32_t i = 0; i < plugin_->GetParameterCount(); ++i) {
        const auto id = static_cast<uint32_t>(i);
        if (!hosts_values_.HasChanged(id, CurrentValue(id))) continue;
        changed = true;
        if (plugin_->IsDriven(i)) {
            messages.Set(id);  // in no gesture: a lane that recorded it would hold it against what drives it
        } else {
            SendSwitched(id);
        }
    }
    settled_at_ = YSystemClock::Milliseconds() + kSettlingTime;
    return changed;
}

// Once Qtractor has heard of an edit, it asks to save anyway, and would only keep another undo step.
void YPluginInstance::SendStateAsEdit() {
    if (host_has_stored_ || !plugin_->HostSetup().IsQtractor()) SendSwitched(QuietParameter());
}

void YPluginInstance::SendDrivenValues() {
    const int64_t now = YSystemClock::Milliseconds();
    if (plugin_->TakeMIDIMoves()) settled_at_ = now + kSettlingTime;
    if (settled_at_ == 0 || now < settled_at_) return;
    // A glide may last long: it rests while the host sends no blocks. And a host that exports might record what it hears
    // of, at a place of the song that has long passed.
    if (plugin_->IsGliding() || plugin_->IsOffline()) {
        settled_at_ = now + kSettlingTime;
    } else {
        SendChangedValues();
        settled_at_ = 0;
    }
}

// Some hosts believe other values than we think, and would write them over the preset. Qtractor reads all before it saves,
// but keeps each that it's told as an undo step: so there only those that have changed.
void YPluginInstance::SendAllValues() {
    const bool only_changed = plugin_->HostSetup().IsQtractor();
    bool sent = false;
    for (int32_t i = 0; i < plugin_->GetParameterCount(); ++i) {
        const auto id = static_cast<uint32_t>(i);
        const double value = CurrentValue(id);
        if (!only_changed || hosts_values_.HasChanged(id, value)) {
            messages.Set(id);
            sent = true;
        }
        hosts_values_.Replace(id, value);
    }
    if (!sent) messages.Set(QuietParameter());  // Qtractor must hear of something
    messages.EndGestures();
    messages.StateChanged();  // also if no parameter differs
}

bool YPluginInstance::IsOwnThread() { return YGuiThread::IsCurrent() || YThread::IsAnyCurrent(); }

void YPluginInstance::Deliver(const Tell& tell) {
    // Of two values that are told at once, the host might hear the older one last. What comes meanwhile waits for the next
    // call, since this one may last as long as the host likes.
    if (!delivery_lock_.TryLock()) return;
    const YLockGuard delivering(delivery_lock_);
    delivery_lock_.Unlock();  // the guard holds it, too

    const int64_t now = YSystemClock::Milliseconds();
    if (messages.HasRestingGesture(now) && IsMouseHeld()) messages.ProlongGestures(now);
    const auto tell_value = [&](uint32_t id, bool is_turn = false) {
        const double value = CurrentValue(id);
        hosts_values_.NoteTelling(id, value);
        tell(YHostMessages::Message::Kind::PerformEdit, id, value);
        hosts_values_.NoteTold(id, value, is_turn);  // not earlier: until then the host may repeat what it knew
    };
    for (const auto& [kind, id, is_turn] : messages.Take(now)) {
        if (kind != YHostMessages::Message::Kind::PerformEdit) {
            tell(kind, id, 0);
            continue;
        }
        // Qtractor takes a further edit of the same parameter for a part of its last step. After a save it doesn't even notice
        // that. So another parameter comes first. A driven one needs no steps, since it moves again anyway, nor does Bypass
        // with its two values.
        const bool needs_steps = id != YHostMessages::kBypass && !plugin_->IsDriven(static_cast<int32_t>(id));
        const bool would_hide_step = needs_steps && hosts_values_.WouldHideStep(id, CurrentValue(id), is_turn);
        const bool would_not_notice = host_has_stored_.exchange(false);
        if (plugin_->HostSetup().IsQtractor() && (would_hide_step || would_not_notice)) {
            const uint32_t quiet = QuietParameter();
            tell_value(id == quiet ? quiet - 1 : quiet);
        }
        tell_value(id, is_turn);
    }
}

// The user may hold a control still. Were the gesture to end, the host's automation would take over. In a forked child
// there may be nobody to ask.
bool YPluginInstance::IsMouseHeld() {
    return has_editor_ &&
           YGuardBoundary(false, [this] { return YGuiThread::Ask([this] { return Editor().HoldsMouse(); }); });
}

double YPluginInstance::CurrentValue(uint32_t id) const {
    return id == YHostMessages::kBypass ? plugin_->IsBypassed() : plugin_->GetParameter(static_cast<int32_t>(id));
}

// --- the editor ---

// Waits for work on another thread, but not for ever: a load tells the host of its latency, and the host may then wait
// for the thread that asks here.
bool YPluginInstance::ExpectEditor() {
    constexpr int32_t kLongestWait = 2000;  // ms
    if (!OffersEditor()) return false;
    if (!has_editor_.exchange(true) && direct_work_lock_.Lock(kLongestWait) == 0) direct_work_lock_.Unlock();
    return true;
}

void YPluginInstance::BuildEditor() {
    if (ExpectEditor()) YGuiThread::Call([this] { Editor().CreateEditor(); });
}

void YPluginInstance::DestroyEditor() {
    if (!has_editor_) return;
    YGuiThread::CallUnwound(plugin_.get(), [this] { Editor().DestroyEditor(); });
    messages.TakeSizeRequest();
}

bool YPluginInstance::OpenEditor(uintptr_t parent) {
    if (has_editor_ && YGuiThread::Ask([this] { return Editor().IsOpen(); })) CloseEditor();
    if (!ExpectEditor()) return false;
    return YGuiThread::Ask([&] {
        if (!Editor().CreateEditor()) return false;
        agreed_size_ = *Editor().Size();
        return Editor().Open(parent);
    });
}

void YPluginInstance::CloseEditor() {
    if (!has_editor_) return;
    YGuiThread::CallUnwound(plugin_.get(), [this] { Editor().Close(); });
    messages.TakeSizeRequest();
}

std::optional<YEditorSize> YPluginInstance::GetEditorSize() {
    constexpr int32_t kMinLength = 5;
    if (!ExpectEditor()) return {};
    const auto size = YGuiThread::Ask([this] { return Editor().CreateEditor() ? Editor().Size() : std::nullopt; });
    if (!size) return {};
    return YEditorSize{size->width < kMinLength ? 0 : size->width, size->height < kMinLength ? 0 : size->height};
}

std::optional<YEditorSize> YPluginInstance::GetMinimalEditorSize() {
    return has_editor_ ? YGuiThread::Ask([this] { return Editor().MinimalSize(); }) : std::nullopt;
}

std::optional<YEditorSize> YPluginInstance::GetBuiltEditorSize() {
    return has_editor_ ? YGuiThread::Ask([this] { return Editor().Size(); }) : std::nullopt;
}

void YPluginInstance::SetEditorSize(YEditorSize size) {
    if (!has_editor_) return;
    YGuiThread::Call([&] {
        agreed_size_ = size;
        if (!messages.HasSizeRequest()) Editor().SetSize(size);  // else the user has dragged on meanwhile
    });
}

void YPluginInstance::FollowParentsSize() {
    if (OffersEditor()) Editor().follows_parent = true;
}

bool YPluginInstance::ProcessKey(int32_t character, int32_t virtual_key, bool down) {
    return has_editor_ && YGuiThread::Ask([&] { return YProcessHostKey(Editor(), character, virtual_key, down); });
}

bool YPluginInstance::RequestEditorSize(YEditorSize size) {
    if (!has_editor_ || !Editor().IsOpen()) return false;
    messages.RequestSize(size);
    return true;
}

void YPluginInstance::DeliverSizeRequest(const std::function<bool(YEditorSize)>& ask_host) {
    const std::optional<YEditorSize> wanted = messages.TakeSizeRequest();
    if (!wanted) return;
    const YEditorSize former = YGuiThread::Ask([&] { return std::exchange(agreed_size_, *wanted); });
    if (ask_host(*wanted)) return;
    YGuiThread::Call([&] {
        if (agreed_size_ == *wanted) SetEditorSize(former);  // else the host has named a third
    });
}
