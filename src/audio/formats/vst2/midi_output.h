#pragma once

#include <vector>

#include "audio/formats/vst2/abi.h"
#include "base/core/threads/lock.h"

namespace Vst2 {

// The plug-in's messages on their way to the host, which takes them after the block in which they arose. Allocates only
// while there are more of them than ever before.
class MIDIOutput {
public:
    void Add(int32_t offset, const uint8_t* message);      // three bytes; any thread
    void Send(AEffect& effect, audioMasterCallback host);  // on the audio thread

private:
    YLock lock_;
    std::vector<VstMidiEvent> waiting_;

    std::vector<VstMidiEvent> sending_;
    std::vector<intptr_t> list_;  // the VstEvents around them
};

}  // namespace Vst2
