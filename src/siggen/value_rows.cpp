/*
 * Builds panels, grids and buttons for editors, translating their texts on the way, and redraws
 * value controls.
 */
#include "siggen/value_rows.h"

#include "gui/layout/layouts.h"

void YAddRowsLayout(YControl& panel, YEditorMode kind) {
    panel.AddLayout<YLayoutGrid>(kind == YEditorMode::Sliders ? 2 : 4);
}

YPanel& YMakeCaptionedPanel(YControl& parent, const YString& id, const YString& caption, const YString& help) {
    YPanel& panel = parent.Add<YPanel>(id, true);
    panel.SetCaption(YTranslate(caption));
    panel.SetHelp(YTranslate(help));
    return panel;
}

YButton& YAddButton(YControl& parent, const YString& id, const YString& label, std::optional<YStdIcon> icon,
                    const YString& help) {
    YContent content = label.IsEmpty() ? YContent() : YContent(YTranslate(label), TextVCenter | TextSingleLine);
    if (icon) content.SetImage(*icon);
    // Goes into the layout added last, so the parent needs one first.
    YButton& button = parent.LastLayout()->Add(parent.Add<YButton>(id, std::move(content)));
    button.SetHelp(YTranslate(help));
    return button;
}

// Descends until it meets a value control and leaves that one's children alone; `root` itself is
// not tested.
void YShowValuesAnew(YControl& root) {
    for (YControl* child : root.Children())
        dynamic_cast<YControlValue*>(child) ? child->Invalidate() : YShowValuesAnew(*child);
}
