/*
 * Links editors with a YSpecialParameter in both directions: its updates refresh the editor, and
 * the editor's events send automation. A run decides which events count and which indices they
 * send. The handlers keep references to the parameters, and for an envelope also to the playing
 * one and its lock, so these must outlive the connection.
 */
#include "editor/panels/special_links.h"

#include "ui/generators/adsr_editor.h"
#include "ui/generators/signal_generator_editor.h"
#include "ui/graphs/envelope/envelope_graph.h"

namespace {

using Item = YOnItemParams<int>;

constexpr int32_t kGeneratorSettings = 10, kAutomatedHarmonics = 64;

}  // namespace

void YConnectEditor(YSignalGeneratorEditor& editor, YGeneratorRun run, YSpecialParameter& parameters) {
    const auto send_all = [&parameters] { parameters.SendAllAutomation(); };
    const auto send_item = [&parameters](int32_t first, int32_t stride) {
        // Start and stride are copied, since they end with the outer call. Start 1 and stride 2
        // send item 3 as index 7; items from 64 on send nothing.
        return [&parameters, first, stride](const Item& changed) {
            if (changed.item < kAutomatedHarmonics) parameters.SendAutomation(first + stride * changed.item);
        };
    };
    parameters.OnEditorUpdate.AddHandler<&YSignalGeneratorEditor::Refresh>(editor);
    switch (run) {
        case YGeneratorRun::Main: editor.OnNotify.AddHandler(editor, send_all); break;
        case YGeneratorRun::StepValues: editor.StepsChanged.AddHandler(editor, send_item(0, 1)); break;
        case YGeneratorRun::StepTypes:
            editor.StepTypeChanged.AddHandler(editor, [&parameters](const Item& step) {
                parameters.SendAutomationValueWithChange(step.item, parameters.GetParameter(step.item));
            });
            break;
        case YGeneratorRun::Transformations:
            editor.AdvancedChanged.AddHandler(editor, send_all);
            editor.PhaseChanged.AddHandler(editor, [&parameters] { parameters.SendAutomation(0); });
            break;
        case YGeneratorRun::ShapeHarmonics:
            // Levels take the even indices and phases the odd ones.
            editor.HarmonicLevelChanged.AddHandler(editor, send_item(0, 2));
            editor.HarmonicPhaseChanged.AddHandler(editor, send_item(1, 2));
            break;
        case YGeneratorRun::Harmonics:
            editor.GeneratorChanged.AddHandler(editor, [&parameters] {
                for (int32_t i = 0; i < kGeneratorSettings; ++i) parameters.SendAutomation(i);
            });
            // The settings occupy indices 0 to 9, then magnitude and phase alternate: item 3 has
            // 16 and 17.
            editor.MagnitudeChanged.AddHandler(editor, send_item(kGeneratorSettings, 2));
            editor.PhaseBarChanged.AddHandler(editor, send_item(kGeneratorSettings + 1, 2));
            break;
    }
}

void YConnectEditor(YADSREditor& editor, YSpecialParameter& parameters) {
    parameters.OnEditorUpdate.AddHandler<&YADSREditor::Refresh>(editor);
    editor.OnNotify.AddHandler(editor, [&parameters] { parameters.SendAllAutomation(); });
}

void YConnectEditor(YEnvelopeGraph& graph, YEnvelope& playing, YSynchronizer& lock, YSpecialParameter& parameters) {
    // The captured names are reference parameters, so they lead to the caller's objects and stay
    // valid after this function returns; a local captured this way would not.
    const auto read_back = [&] {
        // An update during a drag would overwrite what the user is drawing.
        if (graph.IsDragging()) return;
        {
            const YLockGuard guard(lock);
            graph.GetEnvelope() = playing;
        }
        graph.SetEnvelope(&graph.GetEnvelope());
    };
    // Shows the playing envelope at once, without waiting for the first update.
    read_back();
    parameters.OnEditorUpdate.AddHandler(graph, read_back);
    graph.OnChange.AddHandler(graph, [&] {
        // Copied before locking and swapped under the lock, so the old envelope is destroyed after
        // the lock is released and the lock is held briefly.
        YEnvelope drawn = graph.GetEnvelope();
        {
            const YLockGuard guard(lock);
            std::swap(playing, drawn);
        }
        parameters.SendAllAutomation();
    });
}
