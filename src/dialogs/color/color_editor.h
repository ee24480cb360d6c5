#pragma once

#include <functional>
#include <optional>

#include "controls/basic/panel.h"
#include "controls/variable.h"

// The panel in which a colour is picked: palette, field, sliders, hexadecimal text, clipboard and presets. It edits its
// own colour, or an owner's variable that outlives it, and posts OnNotify for each change by the user.
class YColorEditor : public YPanel {
public:
    explicit YColorEditor(YControl* parent, const YString& id = {}, YColor color = kYWhite);
    YColorEditor(YControl* parent, const YString& id, YColor* variable);

    YColor GetColor() const { return color_.Get(); }
    void SetColor(YColor color);              // writes a bound variable; notifies nobody
    void SetColorVariable(YColor* variable);  // null: back to its own

private:
    YControlVariable<YColor> color_;
};

// The editor in the modal window "Select a color". `on_change` hears every colour on the way. Nothing unless the user
// ends with OK; any control may be gone by then.
std::optional<YColor> YSelectColor(YControl& owner, const YString& window_id, YColor color,
                                   const std::function<void(YColor)>& on_change = {});
