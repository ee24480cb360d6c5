#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "audio/plugin/editor_size.h"
#include "base/platform/keys.h"

// A plug-in's editor as the sound and the formats know it: a tree of controls that is built once, and shown in a window
// of the host's as often as the host likes. GUI thread only, construction excepted; the formats get there through
// audio/formats/shell/plugin_instance.h.
class YEditorHost {
public:
    virtual ~YEditorHost() = default;

    virtual bool CreateEditor() = 0;    // unless there is one; false when it can't be built
    virtual bool RecreateEditor() = 0;  // new content in the same window, after a change of style or mode
    virtual void DestroyEditor() = 0;
    virtual void ActualiseGUIAfterStore() = 0;  // a state was loaded

    virtual bool Open(uintptr_t parent) = 0;  // creates it if need be; without a parent in a window of its own
    virtual void Close() = 0;                 // the window goes, the tree stays
    virtual bool IsOpen() const = 0;

    // Nothing while there is no editor.
    virtual std::optional<YEditorSize> Size() = 0;
    virtual std::optional<YEditorSize> MinimalSize() = 0;
    virtual void SetSize(YEditorSize size) = 0;  // the host has decided: no request goes back
    // The host has resized the editor's window without telling the format. Whoever hears of it calls SetSize.
    std::function<void(YEditorSize)> on_resized_by_host = [this](YEditorSize size) { SetSize(size); };
    bool follows_parent = false;  // for a format in which hosts tell no size: that of the window around it counts, too

    virtual bool HoldsMouse() = 0;  // the user holds a button down that he pressed in it, or in one of its dialogs

    // Keys that the host passes on; true when a control took them.
    virtual YKeyFlags KeyState() = 0;
    virtual bool SendCharacter(char16_t character) = 0;
    virtual bool SendKey(int32_t key_code, bool down) = 0;
};
