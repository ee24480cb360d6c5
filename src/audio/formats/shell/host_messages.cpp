#include "audio/formats/shell/host_messages.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int64_t kGestureRest = 1000;  // ms without a new value that end a gesture

}  // namespace

void YHostMessages::SetListening(bool listening) {
    const YLockGuard guard(lock_);
    listening_ = listening;
    messages_.clear();
    gestures_.clear();
}

void YHostMessages::Add(const Message& message) {
    const YLockGuard guard(lock_);
    if (!listening_) return;
    const bool ends_or_begins = message.kind == Message::Kind::BeginEdit || message.kind == Message::Kind::EndEdit;
    has_news_ = true;
    if (ends_or_begins || std::ranges::count(messages_, message) == 0) messages_.push_back(message);
}

void YHostMessages::Turn(uint32_t id, int64_t now) {
    const YLockGuard guard(lock_);
    const int64_t end = now + kGestureRest;
    const auto gesture = std::ranges::find(gestures_, id, &Gesture::id);
    if (gesture != gestures_.end()) {
        gesture->end = end;
    } else if (listening_) {
        gestures_.push_back({id, end});
        Add({Message::Kind::BeginEdit, id});
    }
    Add({Message::Kind::PerformEdit, id, true});
}

void YHostMessages::Change(uint32_t id) {
    const YLockGuard guard(lock_);
    if (std::ranges::count(messages_, Message{Message::Kind::PerformEdit, id}) > 0) return;
    const bool turning = std::ranges::count(gestures_, id, &Gesture::id) > 0;
    if (!turning) Add({Message::Kind::BeginEdit, id});
    Set(id);
    if (!turning) Add({Message::Kind::EndEdit, id});
}

void YHostMessages::ForgetValues() {
    const YLockGuard guard(lock_);
    std::erase_if(messages_, [](const Message& message) { return message.kind == Message::Kind::PerformEdit; });
}

void YHostMessages::EndGestures() { EndGestures(INT64_MAX); }

bool YHostMessages::HasRestingGesture(int64_t now) {
    const YLockGuard guard(lock_);
    return std::ranges::any_of(gestures_, [now](const Gesture& gesture) { return gesture.end <= now; });
}

void YHostMessages::ProlongGestures(int64_t now) {
    const YLockGuard guard(lock_);
    for (Gesture& gesture : gestures_) gesture.end = now + kGestureRest;
}

void YHostMessages::EndGestures(int64_t until) {
    const YLockGuard guard(lock_);
    std::erase_if(gestures_, [&](const Gesture& gesture) {
        if (gesture.end > until) return false;
        Add({Message::Kind::EndEdit, gesture.id});
        return true;
    });
}

std::vector<YHostMessages::Message> YHostMessages::Take(int64_t now) {
    const YLockGuard guard(lock_);
    EndGestures(now);
    has_news_ = false;
    return std::exchange(messages_, {});
}

bool YHostMessages::IsEmpty() {
    const YLockGuard guard(lock_);
    return messages_.empty() && !size_;
}

void YHostMessages::RequestSize(YEditorSize size) {
    const YLockGuard guard(lock_);
    size_ = size;
}

bool YHostMessages::HasSizeRequest() {
    const YLockGuard guard(lock_);
    return size_.has_value();
}

std::optional<YEditorSize> YHostMessages::TakeSizeRequest() {
    const YLockGuard guard(lock_);
    return std::exchange(size_, std::nullopt);
}
