#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "base/core/events/event.h"
#include "base/core/threads/timer.h"

// What the plug-in instances of this library share, whatever their formats: the tick that delivers posted events. It is
// built for the first instance, and ends with its thread when the last one lets go of it:
//
//     const std::shared_ptr<YModule> module_ = YGetModule();  // a format adapter's first member
class YModule final {
public:
    static constexpr int32_t kTickPeriod = 25;  // ms

    ~YModule();
    YModule(const YModule&) = delete;
    YModule& operator=(const YModule&) = delete;

    YEvent<YOnNotifyParams> OnTick;  // on the GUI thread, before the posted events

    // The manager of all windows, which belongs to the user interface. Each tick calls it last, and it is destroyed
    // with the module. GUI thread only.
    class GuiManager {
    public:
        virtual ~GuiManager() = default;
        virtual void OnTimer() = 0;
    };
    void SetGuiManager(std::unique_ptr<GuiManager> manager) { gui_manager_ = std::move(manager); }

    // Operations for a library that has loaded this one (base/core/library_link.h). They are registered before that
    // library can call; the name is a literal.
    using Service = int64_t (*)(YModule& module, void* arguments);
    void RegisterService(std::string_view name, Service service) { services_.emplace_back(name, service); }
    // Virtual, so that the code of this library runs. -1 when there is no such service.
    virtual int64_t CallService(std::string_view name, void* arguments);

private:
    friend std::shared_ptr<YModule> YGetModule();

    YModule() = default;
    void Tick();

    std::vector<std::pair<std::string_view, Service>> services_;
    std::unique_ptr<GuiManager> gui_manager_;
    std::optional<YTimer> timer_;
};

// Any thread. Null when the module could not be built: the format then makes no instance.
std::shared_ptr<YModule> YGetModule();
