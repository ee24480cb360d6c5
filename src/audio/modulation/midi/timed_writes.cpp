#include "audio/modulation/midi/timed_writes.h"

#include <algorithm>

#include "audio/plugin/audio_plugin.h"

namespace {

constexpr size_t kMaxWaiting = 1024;  // when more come at once, the first ones are written too early, but none is lost
constexpr int64_t kAll = INT64_MAX;

}  // namespace

YTimedWrites::YTimedWrites(YAudioPlugin& plugin) : plugin_(plugin) { waiting_.reserve(kMaxWaiting); }

void YTimedWrites::Write(int32_t offset, int32_t parameter, double value) {
    if (parameter < 0) return;
    plugin_.NoteMIDIMove();
    if (waiting_.size() == kMaxWaiting) WriteBefore(kAll);
    Entry entry = {int64_t{offset} * plugin_.Upsampling(), parameter, value};
    // The last message wins, also the end of a note that the MIDI decoder has put a sample before its start.
    if (const Entry* last = FindLast(parameter)) entry.offset = std::max(entry.offset, last->offset);
    if (entry.offset <= 0) return plugin_.DriveParameter(parameter, value);
    waiting_.insert(std::ranges::upper_bound(waiting_, entry.offset, {}, &Entry::offset), entry);
}

const YTimedWrites::Entry* YTimedWrites::FindLast(int32_t parameter) const {
    const auto last = std::ranges::find(waiting_.rbegin(), waiting_.rend(), parameter, &Entry::parameter);
    return last != waiting_.rend() ? &*last : nullptr;
}

double YTimedWrites::Read(int32_t parameter) const {
    const Entry* last = FindLast(parameter);
    return last ? last->value : plugin_.GetParameter(parameter);
}

void YTimedWrites::BeginBlock(int32_t samples) {
    done_ = 0;
    length_ = samples;
}

// An offset beyond the block counts as its end.
void YTimedWrites::Advance(int32_t samples) {
    done_ += samples;
    WriteBefore(done_ < length_ ? done_ : kAll);
}

void YTimedWrites::WriteBefore(int64_t offset) {
    const auto later = std::ranges::lower_bound(waiting_, offset, {}, &Entry::offset);
    for (auto due = waiting_.begin(); due != later; ++due) plugin_.DriveParameter(due->parameter, due->value);
    waiting_.erase(waiting_.begin(), later);
}
