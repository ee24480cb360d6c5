#pragma once

#include <cmath>

#include "base/streams/xml/xml_item.h"
#include "support/screen/controls_test.h"
#include "ui/gui/layout/layouts.h"

// A window whose controls stand in a column, at least 300 pixels wide.
class WindowTest : public ControlsTest, public YEventTarget {
public:
    WindowTest() { NewWindow(); }
    ~WindowTest() override { window.reset(); }

    void NewWindow() {
        window = std::make_unique<YWindow>(nullptr, u"Test", u"Test");
        window->flags.auto_save_state = window->flags.close_on_escape = false;
        window->minimal_client_size.width = 300;
        window->AddLayout<YLayoutVertical>();
    }
    template <typename Control>
    Control& Place(Control& control) {
        return window->LastLayout()->Add(control);
    }

    // How often the event has been delivered from now on.
    template <typename Event>
    const int& Count(Event& event) {
        int& count = counts_.emplace_back();
        event.AddHandler(*this, [&count] { ++count; });
        return count;
    }

    static std::unique_ptr<YXMLItem> Element(std::initializer_list<YAttribute> attributes) {
        auto element = std::make_unique<YXMLItem>();
        for (const YAttribute& attribute : attributes) element->SetAttribute(attribute.name, attribute.value);
        return element;
    }

    std::unique_ptr<YWindow> window;

private:
    std::deque<int> counts_;
};
