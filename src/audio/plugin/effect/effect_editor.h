#pragma once

#include <memory>

class YAudioEffectPlugin;

// The controls that an effect adds to its generated panel, as the sound knows them. They live on the GUI thread, from
// the operation that opens the editor to the one that closes it, which comes before their containers go.
class YEffectEditor {
public:
    virtual ~YEffectEditor() = default;

    virtual void Update() = 0;  // every 25 ms while the editor is shown
};

// `containers` is what the opening operation was given: a YEffectContainers of the editor's.
using YEffectEditorFactory = std::unique_ptr<YEffectEditor> (*)(YAudioEffectPlugin& effect, void* containers);
