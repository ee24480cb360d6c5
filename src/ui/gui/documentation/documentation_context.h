#pragma once

#include <functional>
#include <map>
#include <set>

#include "base/core/text/case_folding.h"
#include "base/core/text/string.h"
#include "ui/gui/documentation/manual_pictures.h"

class YControl;
class YStream;
class YXMLItem;

// One run of the manual's writer: it turns the help texts and screenshots of windows into sections of HTML. Controls
// get it in GenerateDocCallback, where they have the windows documented that they would open:
//
//     YFadeWindow window(this, settings_copy);
//     context.DocumentAsSubWindow(window);
//
// GUI thread only. Ticks run inside these calls, which throw when the window goes meanwhile.
class YDocumentationContext {
public:
    YDocumentationContext(YStream& output, const YString& images_folder) : output_(output), pictures_(images_folder) {}

    // A name, by default the control's identifier, is documented once in a manual; "#" every time. At level 0 a window
    // continues the text before it, from 1 on it stands in a frame; -1 frames it only inside another's section.
    void DocumentAsSubWindow(YControl& window, const YString& name = {}, int32_t level = -1);  // shows and closes it
    // The same for a control that is shown already.
    void GenerateSubWindowDocumentation(YControl& control, const YString& name = {}, int32_t level = -1);

    void DocumentDeeper(const std::function<void()>& work);  // what `work` documents gets headings of the next level

    void WriteControlTypes();  // how to use each kind of control that has been documented

private:
    struct NameOrder {
        bool operator()(const YString& left, const YString& right) const { return YCompareNoCase(left, right) < 0; }
    };

    void DocumentControl(YControl& control);
    bool WriteSection(const YControl& control, const YString& info);  // true when it has left a container open
    void WriteCaptionButtons(YControl& control);
    void NoteControlType(const YControl& control, const YXMLItem& doc);
    void DocumentChildren(YControl& control);

    YStream& output_;
    YManualPictures pictures_;
    std::set<YString, NameOrder> documented_names_;
    std::map<YString, YString, NameOrder> control_types_;  // the HTML of each
    int32_t depth_ = 0;                                    // how many calls of DocumentControl are under way
    int32_t heading_level_ = 1;
    bool begins_sub_window_ = false;  // the next section has the frame of its sub-window as its container
};
