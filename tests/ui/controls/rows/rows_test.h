#pragma once

#include <gmock/gmock.h>

#include "base/streams/documents.h"
#include "support/screen/controls_test.h"
#include "ui/controls/rows/list_box_base.h"

// A window with one list or tree, whose rows are 20 pixels high, and a log of its events.
template <typename Control>
class RowsTest : public ControlsTest {
protected:
    RowsTest() {
        window.flags.auto_save_state = false;
        window.SetClientControl(&control);
        control.OnSelectionChange.AddHandler(window, [this] { log.push_back("selection"); });
    }

    void Show(YSize rows_area) {
        control.minimal_client_size = rows_area;
        Open(window);
        control.SetFocus();
        Tick();
        log.clear();
    }
    void Load(const char* xml) { control.LoadFromXml(*Loaded(xml)); }
    std::string State() {
        YXMLItem state("state");
        control.SaveState(state);
        return Brief(state);
    }
    std::vector<std::string> Events() {
        Tick();
        return std::exchange(log, {});
    }

    YWindow window{nullptr, "Window", "Rows"};
    Control& control = window.Add<Control>("Rows");
    std::vector<std::string> log;
};
