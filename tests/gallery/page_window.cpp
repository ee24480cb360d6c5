#include "gallery/page_window.h"

#include "base/streams/xml/xml_item.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/basic/static.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/style_settings.h"

namespace {

struct Variant {
    YString title, text;
    bool enabled = true;
    int share = 100;  // of the width
};

const Variant kVariants[] = {
    {"Plain", "Gain"},
    {"Disabled", "Gain", false},
    {"Empty", ""},
    {"Long", "A text far longer than expected", true, 250},
    {"Not Latin", u"\u0416\u0443\u043A \u03A9\u03BC\u03AD\u03B3\u03B1"},
};

constexpr int kLeastColumnWidth = 130;

}  // namespace

PageWindow::PageWindow(const Page& page)
    : YWindow(nullptr, "Gallery", "Gallery: " + YString::Widen(page.name)),
      last_event_(AddLayout<YLayoutBottom>().Add(Add<YStaticMultiLine>("LastEvent", "No event yet"))) {
    flags.auto_save_state = false;
    YPanel& panel = Add<YPanel>("Page", true);
    SetClientControl(&panel);
    auto& grid = panel.AddLayout<YLayoutGrid>(static_cast<int>(std::size(kVariants)) + 1);
    grid.AdvanceCell();
    for (const Variant& variant : kVariants) {
        YLabel& title = grid.Add(panel.Add<YLabel>(YString(), variant.title));
        title.minimal_client_size.width = kLeastColumnWidth;
        title.font = YStdFont::Bold;
    }
    for (const Exhibit& exhibit : page.exhibits) {
        const YString name = YString::Widen(exhibit.name);
        grid.Add(panel.Add<YLabel>(YString(), name));
        for (const Variant& variant : kVariants) {
            YControl& control = grid.Add(exhibit.make(panel, variant.text));
            control.SetID(name + " " + variant.title);
            control.SetEnabled(variant.enabled);
            if (control.layout_ratio.width > 0) control.layout_ratio.width = variant.share;
            control.layout_ratio.height = 0;
            Watch(control, control.GetID());
        }
    }
}

void PageWindow::Watch(YControl& control, const YString& name) {
    const auto report = [&](auto& event, const YString& what) {
        event.AddHandler(*this, [this, text = name + ": " + what] { last_event_.SetContent(text); });
    };
    report(control.OnNotify, "changed");
    report(control.OnClick, "clicked");
    report(control.OnRightClick, "clicked with the right button");
    report(control.OnDoubleClick, "clicked twice");
}

void PageWindow::UseZoom(double zoom) {
    YXMLItem configuration("configuration");
    YBuildStyleSettings(YWindows::Get(), configuration);
    for (const YString& axis : {YString("ResizeX"), YString("ResizeY")}) configuration.SetAttributeDouble(axis, zoom);
    YApplyStyleConfiguration(YWindows::Get(), configuration);
}
