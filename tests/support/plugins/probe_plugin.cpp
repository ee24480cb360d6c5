/*
 * Draws a pad and writes what the window system sends it into one global record, which a test
 * reads. The plug-in's recipe builds a window with a large pad, and the dialogs, menus and
 * progress windows that a pad opens hold a smaller one of the same class, so they share the record
 * and can open further windows. Such a run goes on inside the handler that began it, and the
 * record counts how many are open.
 */
#include "support/plugins/probe_plugin.h"

#include <thread>

#include "audio/formats/shell/create_plugin.h"
#include "editor/hosting/editor_hosting.h"
#include "ui/graphics/drawer.h"
#include "ui/gui/window_data.h"
#include "ui/gui/windows.h"
#include "ui/styles/textured/textured_style.h"
#include "ui/windowing/window_system.h"

Probe probe;

namespace {

class Pad final : public YControl {
public:
    Pad(YControl* parent, YAudioPlugin& plugin, YSize size) : YControl(parent, "Pad"), plugin_(plugin), size_(size) {
        flags.accepts_dropped_files = true;
        parent->SetClientControl(this);
        OnDoubleClick.AddHandler(*this, [this] { Ask("Dialog", false); });
        OnRightClick.AddHandler(*this, [this] { Ask("Menu", true); });
        OnMiddleClick.AddHandler(*this, [this] { ShowProgress(); });
    }

private:
    YSize GetMinimalSize() override { return size_; }
    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptBoth; }
    YStdCursor GetCursorAt(YPoint, YCursor*&) override { return grip_ ? YStdCursor::Hollow : YStdCursor::Cross; }

    void Paint(YDrawer& drawer) override {
        ++probe.paints;
        // The table has no alpha, so full opacity is added: 0x2060C0 becomes 0xFF2060C0.
        const YColor color = YColor::FromARGB(0xFF000000 | Probe::kColors[probe.color]);
        drawer.FillRectangle(GetRectangle(), color, YColorOp::Alphablend);
        const YString text = YString::FromInt(probe.dragged) + " " + YString(probe.typed.c_str());
        drawer.AlignedTextOut(GetFont(), GetRectangle(), text, {}, kYWhite);
    }

    // The cases that break repaint the pad and return true; the others return by themselves,
    // without a repaint.
    bool OnMessage(const YSystemEvent& event) override {
        switch (event.kind) {
            case YSystemEvent::LeftButtonDown:
                ++probe.presses;
                grip_ = ToControl(event.position);
                break;
            case YSystemEvent::MouseMove:
                // Putting the pointer back may itself bring a move to the grip, which must not
                // count as a drag.
                if (!grip_ || ToControl(event.position) == *grip_) return true;
                // Pressed at x = 50 and moved to 53, this adds 3 and the pointer returns to 50. A
                // next move to 52 adds 2, so the sum is 5, though the pointer never gets far from
                // the grip.
                probe.dragged += ToControl(event.position).x - grip_->x;
                UpdateMouseCursor();
                SetMousePosition(*grip_);
                break;
            case YSystemEvent::LeftButtonUp: grip_.reset(); break;
            case YSystemEvent::MouseWheel:
                // Up gives 1, down gives 0. The same number is the index into the two colours and
                // the value that the host is told.
                probe.color = event.wheel_delta > 0;
                plugin_.SendAutomationToHost(0, probe.color);
                break;
            case YSystemEvent::Character:
                // Control characters such as Return lie below the space and are refused with it.
                if (event.character <= u' ') return false;
                probe.typed += event.character;
                break;
            // The key is noted and still goes to the base class, whose answer counts.
            case YSystemEvent::KeyDown: probe.keys.push_back(event.key_code); return YControl::OnMessage(event);
            case YSystemEvent::KeyUp: ++probe.key_ups; return false;
            case YSystemEvent::FocusLost: ++probe.focus_losses; return false;
            default: return event.IsMouse() || YControl::OnMessage(event);
        }
        Invalidate();
        return true;
    }

    bool OnFilesDropped(const YStringList& paths) override {
        for (const YString& path : paths) probe.dropped.push_back(path.UTF8());
        return true;
    }

    void Ask(const YString& title, bool menu) {
        YWindow window(this, title, title);
        if (menu) window.SetControlType(YControlType::Menu);
        if (menu) window.SetCaptionType(YCaptionType::None);
        window.flags.close_on_deactivate = true;
        // With centring off, the window stays where it is put below: 100 to the right of this
        // pad's origin and 60 down.
        window.flags.auto_save_state = window.flags.move_to_screen_center = false;
        window.Add<Pad>(plugin_, YSize{150, 100});
        window.SetWindowPosition(GetScreenOrigin() + YPoint{100, 60});
        ++probe.open_runs;
        // ShowModal returns when the window is closed. If the pad in it opens another window, that
        // one's answer is pushed first, and open_runs stands at 2 meanwhile.
        probe.answers.push_back(window.ShowModal(this));
        --probe.open_runs;
        Invalidate();  // the sanitizer tells when this pad has gone too early
    }

    // The window is modeless, but this function doesn't return before the run is cancelled. The
    // loop keeps the window alive by handling its messages, and the short sleep keeps it from
    // taking a whole processor.
    void ShowProgress() {
        YWindow window(this, "Progress", "Progress");
        window.Add<Pad>(plugin_, YSize{150, 30});
        window.ShowModeless(this);
        // Declared before the run, whose callback refers to it, so it is destroyed after the run.
        bool cancelled = false;
        const YModalRun run(window.WindowData().system_window->Editor(), [&] { cancelled = true; });
        ++probe.open_runs;
        while (!cancelled) {
            window.FlushMessagesOfThisWindow();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        --probe.open_runs;
        Invalidate();
    }

    YAudioPlugin& plugin_;
    const YSize size_;
    // Where the left button went down, in the pad's own coordinates; empty while nothing is
    // dragged. It also decides which cursor is shown.
    std::optional<YPoint> grip_;
};

class Content final : public YEditorContent {
    void ProcessUpdate() override { ++probe.updates; }
};

class Level final : public YAutomationAdapter {
public:
    Level() : YAutomationAdapter(1) {}

    void SetParameter(int32_t, double value, bool) override { value_ = value; }
    double GetParameter(int32_t) override { return value_; }
    YString GetParameterName(int32_t) override { return "Colour"; }
    YString GetParameterValueName(int32_t) override { return {}; }

private:
    // Atomic, so that one thread may set the value while another reads it, without a lock.
    std::atomic<double> value_ = 0;
};

class ProbePlugin final : public YAudioPlugin {
public:
    ProbePlugin() {
        description_.product_name = "Probe";
        description_.input_names.AppendRepeated(2, "In");
        description_.output_names.AppendRepeated(2, "Out");
        // The one parameter of this adapter has index 0, the index that the wheel reports to the
        // host.
        automation_.Add(std::make_unique<Level>());
        const auto build = [this](YControl& window) {
            ++probe.builds;
            window.SetCaption("Probe");
            window.Add<Pad>(*this, YSize{400, 300});
            return std::make_unique<Content>();
        };
        SetEditorHost(std::make_unique<YEditorHosting>(
            *this, YEditorHosting::Recipe{[] { YWindows::CreateInstance({.make_style = YCreateStyle}); }, build}));
    }
    // Called here, while the members and overrides of this class still exist; in the base
    // destructor virtual calls would no longer reach them.
    ~ProbePlugin() override { Retire(); }

    // One byte: whether it was saved on the GUI thread.
    bool StoreToChunk(std::vector<uint8_t>& chunk) override {
        chunk = {YGuiThread::IsCurrent()};
        return true;
    }
    // Takes whatever comes and changes nothing, so the data needn't be a chunk from this plug-in.
    bool LoadFromChunk(const uint8_t*, size_t) override { return true; }
    void Process(float**, float** outputs, int32_t count) override {
        for (int32_t channel = 0; channel < 2; ++channel) std::fill_n(outputs[channel], count, 0.0f);
    }
};

}  // namespace

std::unique_ptr<YAudioPlugin> CreatePluginObject() { return std::make_unique<ProbePlugin>(); }
extern const char* const kYProductName = "Probe";
extern const uint32_t kYProductCode = YFourCharacters("Prob");
