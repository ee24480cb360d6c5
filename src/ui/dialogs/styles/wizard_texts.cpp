#include "ui/dialogs/styles/wizard_texts.h"

#include <span>

#include "base/core/text/format.h"

namespace {

struct Section {
    YString heading, text;
};

constexpr Section kSteps[] = {
    {"Step 1 - Select the style you like the most", "The style becomes the default of all your plug-ins, each in "
                                                    "colors of its own. One whose editor does not fit your screen may "
                                                    "choose other settings for itself."},
    {"Step 2 - Change font sizes if needed",
     "Texts and controls grow together, from 80% for a laptop to 250% for a 4K screen."},
    {"Step 3 - Choose your favourite editor mode", "Values can be shown as sliders, as knobs or as compact buttons."},
    {"Step 4 - Get some useful tips", "A few things that are not obvious, and save time every day."},
};

constexpr Section kTips[] = {
    {"Windows can be resized",
     "Drag the bottom edge, the right edge or the corner of any window. Editors remember their sizes."},
    {"Help is always at hand", "Click any <img icon=help> button, or point at a control and press F1 (or ctrl+F1 or "
                               "ctrl+H). The help can also be "
                               "viewed in your web browser."},
    {"Each plug-in can have its own look", "Choose its style and its editor mode in its settings."},
    {"There is more behind the right mouse button",
     "Try it on any control, and try holding the control, shift and alt keys while you click or drag."},
    {"There are video tutorials", "You will find them online, behind the <img icon=www> button."},
};

YString Sections(std::span<const Section> sections) {
    YString markup;
    for (const Section& section : sections) {
        markup += YFormat("<p><p><p><cblue><l2>{0}</l2></cblue><p>{1}", YTranslate(section.heading),
                          YTranslate(section.text));
    }
    return markup;
}

}  // namespace

YString YWizardIntroduction() {
    return YTranslate(
               "<left><l3>This wizard helps you configure the user interface of all Korvane plug-ins</l3><p><p>Pick "
               "the look, the size and the kind of controls that suit you; every choice shows at once. You can run it "
               "again from the settings of any plug-in.") +
           Sections(kSteps);
}

YString YWizardTips() { return YTranslate("<left><l3>Did you know...</l3>") + Sections(kTips); }

YString YDescribeEditorMode(YEditorMode mode) {
    const bool sliders = mode == YEditorMode::Sliders;
    return YFormat(
        YTranslate("<center><l3>{0}</l3><left><li><b>Change:</b> <cred>{1}</cred></li><li><b>Default value:</b> Right "
                   "mouse button click</li><li><b>Fine tuning:</b> Hold ctrl, use mouse wheel,<p>middle mouse button, "
                   "arrow down/up keys</li><li><b>Text edit:</b> {2}</li><li><b>Minimum & maximum:</b> Home & end "
                   "keys</li>"),
        kYEditorModeNames.ToIdentifier(mode), sliders ? YTranslate("Click/drag") : YTranslate("Vertical drag"),
        sliders ? YTranslate("Hold shift and click") : YTranslate("<cred>Double click</cred> or hold shift and click"));
}

const std::string_view kYDemonstrationWindow = R"(
<window autosavestate="0" caption="Demonstration window" captiontype="Large">
  <top>
    <panel caption="Sliders" captiontype="small" collapsable="1">
      <grid columns="2">
        <label text="Volume"/>    <tracker><value type="volume" value="0.7"/></tracker>
        <label text="Panorama"/>  <tracker><value type="panorama" value="-0.3"/></tracker>
        <label text="Percents"/>  <tracker><value type="percents" value="1"/></tracker>
        <label text="Frequency"/> <tracker><value type="frequency" min="10" max="100000" value="10000"/></tracker>
      </grid>
      <horizontal> <button text="Ok" useparenthelp="1"/> <button text="Cancel" useparenthelp="1"/> </horizontal>
    </panel>
    <panel caption="Knobs" captiontype="small" collapsable="1">
      <top>
        <knob label="Volume"><value type="volume" value="0.7"/></knob>
        <knob label="Panorama"><value type="panorama" value="-0.3"/></knob>
      </top>
      <top>
        <rotator label="Percents"><value type="percents" value="1"/></rotator>
      </top>
    </panel>
    <panel caption="Value buttons" captiontype="small" collapsable="1">
      <grid columns="2">
        <label text="Volume"/>    <valuebutton><value type="volume" value="0.7"/></valuebutton>
        <label text="Panorama"/>  <valuebutton><value type="panorama" value="-0.3"/></valuebutton>
        <label text="Percents"/>  <valuebutton><value type="percents" value="1"/></valuebutton>
        <label text="Frequency"/> <valuebutton><value type="frequency" min="10" max="100000" value="10000"/></valuebutton>
      </grid>
      <horizontal> <button text="Ok" useparenthelp="1"/> <button text="Cancel" useparenthelp="1"/> </horizontal>
    </panel>
  </top>
  <horizontal>
    <multilineedit minclientsizey="50" text="12034.124"/>
    <panel caption="Additional" captiontype="normal" collapsable="1" controltype="control">
      <top>
        <tabset>
          <items> <item text="Tabset item 1"/> <item text="Tabset item 2"/> <item text="Tabset item 3"/> </items>
        </tabset>
      </top>
      <grid columns="2">
        <checkbox check="1" text="Checkbox on" useparenthelp="1"/>  <checkbox check="1" radiobutton="1" text="Radio button on" useparenthelp="1"/>
        <checkbox check="0" text="Checkbox off" useparenthelp="1"/> <checkbox check="0" radiobutton="1" text="Radio button off" useparenthelp="1"/>
      </grid>
      <grid columns="2"> <label text="Edit"/> <edit text="Some nonsense..."/> </grid>
    </panel>
  </horizontal>
</window>)";
