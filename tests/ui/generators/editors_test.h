/*
 * Gives the editor tests a host window in the real skin and the means to work it. A test opens an
 * editor on a model that it owns, then moves controls, clicks in plots by fraction and inspects
 * whatever window is on top. A derived class that holds the model has to reset the window in its
 * destructor, before the model goes.
 */
#pragma once

#include <gmock/gmock.h>

#include "support/screen/help_check.h"
#include "support/screen/screen_test.h"
#include "ui/controls/values/control_value.h"
#include "ui/graphics/bitmap.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/content.h"
#include "ui/styles/textured/textured_style.h"

// A window for one editor, in the real skin.
class EditorsTest : public ScreenTest {
protected:
    EditorsTest() : ScreenTest({.make_style = YCreateStyle}) { YWindows::CloseOnDeactivate = false; }

    template <typename Editor, typename Model>
    Editor& OpenEditor(Model* model, YEditorMode kind) {
        // The old window closes before the new one exists, so a reference from an earlier call is
        // no longer valid.
        window.reset();
        window = std::make_unique<YWindow>(nullptr, YString("Host"), YString("Host"));
        window->SetHelp("Holds an editor.");
        Editor& editor = window->Add<Editor>("Editor", model, kind);
        editor.SetCaption("Shape");
        window->SetClientControl(&editor);
        window->flags.save_window_size = false;
        Open(*window);
        return editor;
    }

    void Move(const YString& id, double position) {
        Find<YControlValue>(id).SetNormalizedValue(position);
        // Lets the control's notification, which comes later, reach the model.
        Tick(2);
    }
    // By fractions of the plot, from its lower left corner.
    YPoint InPlot(const YString& id, double x, double y) const {
        const auto& graph = Find<YGraphEditor>(id);
        const YRect& plot = graph.Plot();
        // Pixels run down and fractions up: in a plot 200 wide and 100 high, (0.25, 0.75) is 50
        // right of the left edge and 75 above the bottom.
        return At(graph, {plot.left + int(x * plot.Width()), plot.bottom - int(y * plot.Height())});
    }
    void Inspect(const std::string& name, YEditorMode kind) {
        // Takes the topmost window, so it serves for menus and dialogs as well as for the host.
        YControl& top = *TopWindow();
        Screenshot(name + "-" + kYEditorModeNames.ToIdentifier(kind).UTF8());
        EXPECT_LE(top.GetSize().width, 1366) << name;
        EXPECT_LE(top.GetSize().height, 768) << name;
        EXPECT_TRUE(IsFullyPainted(top)) << name;
        EXPECT_TRUE(IsExplained(top)) << name;
    }

    static constexpr YEditorMode kKinds[] = {YEditorMode::Sliders, YEditorMode::Knobs, YEditorMode::Buttons};
    std::unique_ptr<YWindow> window;
};
