#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "base/streams/xml/xml_item.h"
#include "ui/gui/control/control.h"
#include "ui/gui/xml_elements.h"

class YWindows;
class YWindowSystem;

// What this room needs of those that are built on it. Only `make_style` has to be there.
struct YWindowsServices {
    // Gives the manager its style (SetStyle) and loads it. The configuration may be null.
    std::function<void(YWindows&, const YXMLItem* configuration)> make_style{};
    std::function<bool(YControl& owner, const YContent& question)> ask_question{};
    std::function<void(YHelpReason, YControl& subject)> show_help{};
    std::function<void(YControl&)> make_manual{};
    std::function<void(YControl&)> save_screenshot{};
    std::span<const YXmlElement> elements{};
};

// Where the style's settings are kept.
enum class YStyleSettingsScope { None = -1, Maker, Product };

// The GUI manager: the window system, the style and the list of windows, from the first editor on. There is one in the
// library, and it outlives every control. GUI thread only.
class YWindows : public YEventTarget {
public:
    // Does nothing when there is one. Throws when no style can be loaded.
    static void CreateInstance(YWindowsServices services, const YXMLItem* style_configuration = nullptr);
    static void DestroyInstance();
    static void Adopt(YWindows* of_another_library) { instance_ = of_another_library; }
    static YWindows* Instance() { return instance_; }  // may be null
    static YWindows& Get() { return *instance_; }
    ~YWindows() override;

    // "GPU.xml" has the first four.
    static inline bool GPUEnabled = true;
    static inline bool DocumentationMode = false;
    static inline bool GenerateScreenshots = false;
    static inline bool GenerateDocumentation = false;
    static inline bool GPUEnabledExpressly = false;  // the file says so: even a software renderer will do
    static inline bool PerProductStyleSettings = true;
    static inline bool OfferStyleWizard = false;
    static inline bool CloseOnDeactivate = false;  // the flag of that name in new controls
    static inline bool TabletMode = false;         // the pointer is never moved
    static inline YEditorMode EditorMode = YEditorMode::Buttons;
    static void SaveGPUSettings();

    const YWindowsServices& Services() const { return services_; }
    YWindowSystem& WindowSystem() const { return *window_system_; }
    std::span<YControl* const> Windows() const { return windows_; }  // those with a system window, oldest first

    bool HasStyle() const { return style_ != nullptr; }
    YStyle& GetStyle() const { return *style_; }
    void SetStyle(std::unique_ptr<YStyle> style);
    YStyleSettingsScope settings_scope = YStyleSettingsScope::Maker;
    YXMLItem last_settings;  // the style's, as they were last loaded or saved; what differs by now was chosen here
    void RecomputeStyleWindows(const YStyle* style = nullptr);  // those that use it; null: the manager's
    // Raised before they are measured anew, for pictures that were made at the style's zoom.
    YEvent<YOnNotifyParams> OnStyleChange;

    std::optional<YStdCursor> GetOverrideCursor() const { return override_cursor_; }
    void SetOverrideCursor(std::optional<YStdCursor> cursor);  // shown over all controls

    void OnTimer();  // the end of each tick, after which what was invalidated is painted

private:
    friend class YControl;

    explicit YWindows(YWindowsServices services);
    static void LoadGPUSettings();

    static inline YWindows* instance_ = nullptr;
    static inline YWindows* own_instance_ = nullptr;

    YWindowsServices services_;
    std::unique_ptr<YWindowSystem> window_system_;
    std::unique_ptr<YStyle> style_;  // its cursors go before the window system
    std::vector<YControl*> windows_;
    YWeak<YControl> flushed_window_;
    std::optional<YStdCursor> override_cursor_;
};

// While it lives, that cursor overrides those of all controls. Without a cursor it suspends an override, for an
// operation that shows the busy cursor and must ask the user something.
class YOverrideCursor {
public:
    explicit YOverrideCursor(std::optional<YStdCursor> cursor) { YWindows::Get().SetOverrideCursor(cursor); }
    ~YOverrideCursor() { YWindows::Get().SetOverrideCursor(former_); }
    YOverrideCursor(const YOverrideCursor&) = delete;
    YOverrideCursor& operator=(const YOverrideCursor&) = delete;

private:
    std::optional<YStdCursor> former_ = YWindows::Get().GetOverrideCursor();
};

struct YBusyCursor : YOverrideCursor {
    YBusyCursor() : YOverrideCursor(YStdCursor::Wait) {}
};
