// How long a block may have to wait for the editors of modulation: the longest time, of the processor's, for which they
// hold the processing lock. With the state lock held too a block doesn't wait, so that doesn't count.

#include <pthread.h>
#include <ctime>
#include <map>

#include "audio/formats/shell/create_plugin.h"
#include "audio/modulation/lfo/modulators.h"
#include "base/dsp/model_presets.h"
#include "bench.h"
#include "editor/modulation/editors_test.h"
#include "support/desktop/x_desktop.h"
#include "support/plugins/probe_effect.h"
#include "ui/generators/signal_generator_editor.h"

namespace {

// Sees every mutex of its thread while it lives.
class LockWatch {
public:
    // From here until the destructor, the mutex wrappers at the end of the file report this
    // thread's locks to this object. A second watch on the same thread would replace the first, so
    // they must not nest.
    explicit LockWatch(YPluginLocks& locks) : processing_{&locks.ProcessingLock()}, state_{&(locks.*Locks::kState)} {
        current = this;
    }
    ~LockWatch() { current = nullptr; }

    void Locked(const void* mutex) {
        // Depths count nested locking, as a recursive lock may be taken again by its holder. The
        // clock starts only when the processing depth leaves 0.
        state_.depth += state_.Has(mutex);
        if (processing_.Has(mutex) && processing_.depth++ == 0) since_ = Now();
    }
    void Unlocking(const void* mutex) {
        // The state depth is updated first, since the test below asks whether the state lock is
        // held at the moment the processing lock is finally released. If it still is, that hold is
        // dropped.
        state_.depth -= state_.Has(mutex);
        if (processing_.Has(mutex) && --processing_.depth == 0 && state_.depth == 0) {
            longest = std::max(longest, Now() - since_);
        }
    }

    // Thread-local, so that other threads find null in the wrappers and their locks go unnoticed.
    static inline thread_local LockWatch* current = nullptr;
    double longest = 0;  // seconds

private:
    struct Locks : YPluginLocks {
        // A derived class may form this pointer even where the member is protected, and the
        // pointer then works on any YPluginLocks.
        static constexpr auto kState = &Locks::state_lock_;
    };
    struct Watched {
        // The wrappers see only the address of the bare mutex, so a lock is recognised by that
        // address lying within the YLock object.
        bool Has(const void* mutex) const { return mutex >= lock && mutex < lock + 1; }

        const YLock* lock;
        int depth = 0;
    };

    static double Now() {
        // This clock stands still while the thread sleeps or is preempted, so only work done under
        // the lock adds to a hold.
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
    }

    Watched processing_, state_;
    double since_ = 0;
};

// Each step counts with the best of a few walks, so that a disturbed one doesn't.
class Walk : public ModulationEditorsTest {
public:
    using Times = std::map<std::string, double>;

    Walk(std::unique_ptr<YAudioPlugin> (*create)(), Times& best) : ModulationEditorsTest(create), best_(best) {}

    void ThroughMultiParameters() {
        // Preparation stays outside Step, where no LockWatch exists, so its locks don't count.
        for (int32_t i = 1; i < 20; ++i) Multi().targets.AddTarget(i, 10 + i);
        Multi().SpeedInfo.value = 0;
        Step("opening", [&] { editors->OpenMultiParameterEditor(0); });
        Step("the window's controls", [&] { MoveEveryControl(); });
        Step("32 banks", [&] { ClickTab("Behaviour_Mode", 3), Enter("Banks_Banks", "32"); });
        for (const char* id :
             {"Scroller_1_Save", "Scroller_2_Load", "Scroller_2_Random", "SortUp", "Reverse", "delete"}) {
            // The name of the control serves as the name of the step too, and so can appear in the
            // report.
            Step(id, [&] { Click(YString::Widen(id)); });
        }
        Step("a preset", [&] { ThroughAPreset(Multi()); });
        editors->CloseWindows();
        Step("the value", [&] { Drag(At("multiparam0_value"), {0, -100}); });
        Step("reordering", [&] { Click("multiparam0_Menu"), Choose(7); });
        Step("Clear & Learn", [&] { Click("multiparam3_Menu"), Choose(1), Click("multiparam3_Menu"); });
        Step("attaching", [&] { Click("multiparam0_Menu"), Choose(2), MoveEveryControl(); });
        // Loads the controllers that it has just stored, so the load has the current assignments
        // to deal with.
        Step("a preset of controllers", [&] {
            YXMLItem preset;
            plugin.Modulation().MIDI().StoreControllers({true, &preset});
            plugin.Modulation().MIDI().LoadPreset(preset);
        });
    }

    void ThroughModulators() {
        YModulators& modulators = *plugin.Modulation().Modulators();
        YLFO& lfo = modulators.list[0];
        for (int32_t i = 1; i < 20; ++i) lfo.targets.AddTarget(i, i);
        for (YLFO& each : modulators.list) each.SetEnabled(true);
        Step("opening", [&] { editors->OpenModulatorEditor(0); });
        Step("the pages", [&] { MoveEveryControl(); });
        Step("the detector", [&] { ClickTab("LFOMode_TabSet", 1), Click("Dynamics_Advanced"), MoveEveryControl(); });
        TopWindow()->Close();
        // Like the change of the library below, this runs between steps and is not measured.
        lfo.Generator.ConvertToHarmonics(lfo.Generator.Table());
        lfo.Presets().Library().Change([&](YXMLItem& root) {
            YXMLItem preset(kYPresetElement);
            lfo.Presets().FillPreset(preset);
            YAddPreset(root, preset);
        });
        Step("a preset", [&] { ThroughAPreset(lfo); });
        Step("Random", [&] { ClickInCaption(*TopWindow(), "random"); });
        // Shift is held only for the click: the comma operators run in order, and Hold(0) lets go
        // of it before later steps.
        Step("undoing it", [&] { Hold(YKeyFlag::Shift), ClickInCaption(*TopWindow(), "random"), Hold(0); });
        Step("the arpeggiator", [&] { editors->OpenArpEditor(), MoveEveryControl(), Click("MatrixPanel_Randomize"); });
        editors->CloseWindows();
        Step("a preset of all", [&] { ThroughAPreset(modulators); });
        Step("Randomize (only enabled)", [&] { Click("LFOMenu"), Choose(2); });
        Step("Randomize", [&] { Click("LFOMenu"), Choose(1); });
    }

    void ThroughShapes() {
        YLFO& lfo = plugin.Modulation().Modulators()->list[0];
        YSignalGeneratorSettings settings;
        // The settings' two curves are filled before AssignSettings passes them on, while the
        // attack envelope is changed in the LFO directly.
        for (YEnvelope* curve : {&settings.Envelope, &settings.Operations.Transform, &lfo.Envelope().attack_envelope}) {
            Scribble(*curve);
        }
        settings.Harmonics.SampleFilePath = YString::FromUTF8((DataFolder() / "saw.wav").string());
        // The sample of 20 seconds at 44100 Hz has to be on disk before the settings that name it
        // are assigned.
        XDesktop::Run("sox -n -r 44100 '" + settings.Harmonics.SampleFilePath.UTF8() + "' synth 20 saw 220 gain -6");
        lfo.Generator.AssignSettings(settings);
        Step("opening", [&] { editors->OpenModulatorEditor(0); });

        auto& editor = Find<YSignalGeneratorEditor>("SignalGenerator");
        // Makes two steps of one window: the first opens it and moves its controls, the second
        // clicks Random there and closes it. The window must therefore stay open between them.
        const auto visit = [&](const std::string& name, void (YSignalGeneratorEditor::*open)()) {
            Step(name, [&] { (editor.*open)(), Tick(2), MoveEveryControl(); });
            Step("Random in " + name, [&] { Click("Random"), TopWindow()->Close(); });
        };
        visit("the steps", &YSignalGeneratorEditor::OpenStepSequencer);
        visit("Advanced settings", &YSignalGeneratorEditor::OpenAdvancedEditor);
        Step("drawing", [&] { editor.OpenCustomShapeEditor(), Tick(2), Drag(At("EnvelopeEditorGraph"), {30, 30}); });
        TopWindow()->Close();
        Step("a preset of the shape", [&] { ThroughAPreset(YMakePresetOwner(lfo.Generator)); });
        // Puts the prepared curves back, whatever the steps above have made of the generator, so
        // that the conversion starts from the full number of points. Refresh then brings the open
        // editor up to date.
        lfo.Generator.AssignSettings(settings);
        Step("converting", [&] { editor.Refresh(), Click("ConvertToHarmonics"), Drag(At("Magnitudes"), {50, 0}); });
        visit("the analysis", &YSignalGeneratorEditor::OpenHarmonicsGenerator);

        ClickTab("LFOMode_TabSet", 2);
        Step("a drawn ADSR", [&] { Click("CustomShape"), Enter("EditorCustom_Attack", "300"); });
        Step("a preset of the ADSR", [&] { ThroughAPreset(YMakePresetOwner(lfo.Envelope())); });
    }

private:
    // GoogleTest declares this pure virtual, so Walk needs it to be instantiated. The walks are
    // called directly and nothing runs through it.
    void TestBody() override {}

    void Step(const std::string& name, const std::function<void()>& work) {
        LockWatch watch(plugin);
        work();
        // The watch is still alive here, so locks taken by work that was put off to a later tick
        // count for the step as well.
        Wait(200);
        // The first walk inserts its time and later ones find the entry and lower it: holds of
        // 0.3, 0.2 and 0.5 ms leave 0.2 ms. Step names must be unique within a walk, or two steps
        // would share one minimum.
        double& best = best_.try_emplace(name, watch.longest).first->second;
        best = std::min(best, watch.longest);
    }
    void MoveEveryControl() {
        // Works on whichever window is on top at the time, so a step has to open its window first.
        // The tick after each change lets the editor respond before the next one.
        Visit(*TopWindow(), [&](YControl& control) {
            if (auto* value = dynamic_cast<YControlValue*>(&control)) value->SetNormalizedValue(0.7), Tick();
            if (auto* box = dynamic_cast<YCheckBox*>(&control)) box->Toggle(), Tick();
        });
    }
    // Takes owners that have StorePreset and LoadPreset themselves; the overload below takes a
    // YPresetOwner, which carries the two as `store` and `load`.
    static void ThroughAPreset(auto& owner) {
        YXMLItem preset;
        owner.StorePreset(preset);
        owner.LoadPreset(preset);
    }
    static void ThroughAPreset(const YPresetOwner& owner) {
        YXMLItem preset;
        owner.store(preset);
        owner.load(preset);
    }
    static void Scribble(YEnvelope& curve) {  // as a stroke of the free hand leaves it
        constexpr int kPoints = 200;
        // Keeps the first and last points and drops those between. The curve must have at least
        // two points, or the range would be invalid.
        curve.points.erase(curve.points.begin() + 1, curve.points.end() - 1);
        for (int i = 1; i < kPoints; ++i) {
            // Inserting before the last point keeps x in rising order. Step 10 gives x = 0.05 and
            // y = 3/7, and the 199 new points make 201 with the two ends.
            curve.points.insert(curve.points.end() - 1, {.x = 1.0 * i / kPoints, .y = i % 7 / 7.0});
        }
    }

    Times& best_;
};

std::unique_ptr<YAudioPlugin> CreateProbe() { return std::make_unique<ProbePlugin>(); }

void ReportLongest(const std::string& name, std::unique_ptr<YAudioPlugin> (*create)(), void (Walk::*walk)()) {
    Walk::Times times;
    // Each round builds a new Walk with a plugin of its own, while `times` outlives them all and
    // gathers the least time of each step.
    for (int round = 0; round < 3; ++round) (Walk(create, times).*walk)();
    // The greatest of the steps' least times. Dereferencing needs a map that isn't empty, which
    // holds because every walk has steps.
    const auto& [step, seconds] = *std::ranges::max_element(times, {}, &Walk::Times::value_type::second);
    // The goal is 200 us, in Report's default unit, so a longest hold of 100 us prints the ratio
    // 2.00.
    Report(name + " (" + step + ")", {seconds, 0.0002}, "the goal");
}

const Benchmark multi_parameters("editor: a block's longest wait for a multiparameter of 20 targets",
                                 [](const std::string& name) {
                                     ReportLongest(name, CreatePluginObject, &Walk::ThroughMultiParameters);
                                 });
const Benchmark modulators("editor: a block's longest wait for a modulator of 20 targets",
                           [](const std::string& name) { ReportLongest(name, CreateProbe, &Walk::ThroughModulators); });
const Benchmark shapes("editor: a block's longest wait for a shape or an ADSR of 200 points",
                       [](const std::string& name) { ReportLongest(name, CreateProbe, &Walk::ThroughShapes); });

}  // namespace

// The linker leads the program's calls here.
extern "C" {

// The linker's --wrap option dictates these names: a wrapped call resolves to the __wrap_
// function, and the __real_ name reaches the original.
int __real_pthread_mutex_lock(pthread_mutex_t* mutex);
int __real_pthread_mutex_unlock(pthread_mutex_t* mutex);

int __wrap_pthread_mutex_lock(pthread_mutex_t* mutex) {
    // Locks first and reports afterwards, so the time spent waiting for the mutex is not taken for
    // time holding it.
    const int result = __real_pthread_mutex_lock(mutex);
    if (LockWatch::current) LockWatch::current->Locked(mutex);
    return result;
}

int __wrap_pthread_mutex_unlock(pthread_mutex_t* mutex) {
    // Reports before letting go, so that the measured span ends while the mutex is still held.
    if (LockWatch::current) LockWatch::current->Unlocking(mutex);
    return __real_pthread_mutex_unlock(mutex);
}
}
