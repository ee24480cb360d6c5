#pragma once

#include <functional>
#include <memory>

#include "audio/plugin/editor_host.h"
#include "base/core/events/event_target.h"
#include "editor/hosting/editor_content.h"
#include "ui/gui/names.h"

class YAudioPlugin;
class YControl;

// The life of a plug-in's editor: it builds the window and has it filled, gives it its first size, shows it in the
// host's window, and keeps it up to date.
//
//     plugin->SetEditorHost(std::make_unique<YEditorHosting>(*plugin, YEditorHosting::Recipe{...}));
class YEditorHosting final : public YEditorHost, public YEventTarget {
public:
    struct Recipe {
        std::function<void()> initialize_windows;  // creates the GUI manager; throws when it can't
        std::function<std::unique_ptr<YEditorContent>(YControl& window)> build;
        std::function<void(YControl& window)> opened{};  // posted after each opening: the place for questions
    };

    YEditorHosting(YAudioPlugin& plugin, Recipe recipe);
    ~YEditorHosting() override;

    YControl* Window() const;             // null while there is no editor
    bool ResizeEditor(YEditorSize size);  // when the host can be asked

    bool CreateEditor() override;
    bool RecreateEditor() override;
    void DestroyEditor() override;
    void ActualiseGUIAfterStore() override;
    bool Open(uintptr_t parent) override;
    void Close() override;
    bool IsOpen() const override { return open_; }
    std::optional<YEditorSize> Size() override;
    std::optional<YEditorSize> MinimalSize() override;
    void SetSize(YEditorSize size) override;
    bool HoldsMouse() override;
    YKeyFlags KeyState() override;
    bool SendCharacter(char16_t character) override;
    bool SendKey(int32_t key_code, bool down) override;

private:
    class YEditor;

    void InitializeYWindows();
    void Build();
    void PrepareEditor();
    void ChooseSize();
    bool FitToScreen();
    void TellHost(YEditorSize size);
    void Tick();

    YAudioPlugin& plugin_;
    const Recipe recipe_;
    std::unique_ptr<YEditor> editor_;
    std::unique_ptr<YEditorContent> content_;
    uint32_t ticks_ = 0;
    YEditorSize host_size_;     // as the host knows it
    YEditorMode built_mode_{};  // in which the content was built
    bool open_ = false;
    bool host_is_sizing_ = false;
};
