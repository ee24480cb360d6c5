#include "audio/formats/vst2/midi_output.h"

#include <algorithm>

namespace Vst2 {

void MIDIOutput::Add(int32_t offset, const uint8_t* message) {
    VstMidiEvent event;
    event.deltaFrames = offset;
    std::copy_n(message, 3, event.midiData);
    const YLockGuard guard(lock_);
    waiting_.push_back(event);
}

void MIDIOutput::Send(AEffect& effect, audioMasterCallback host) {
    sending_.clear();
    {
        const YLockGuard guard(lock_);
        sending_.swap(waiting_);
    }
    if (sending_.empty()) return;
    list_ = {static_cast<intptr_t>(sending_.size()), 0};  // the count has four bytes, the low ones
    for (VstMidiEvent& event : sending_) list_.push_back(reinterpret_cast<intptr_t>(&event));
    host(&effect, audioMasterProcessEvents, 0, 0, list_.data(), 0);
}

}  // namespace Vst2
