#pragma once

#include "ui/styles/description.h"
#include "ui/styles/main_colors.h"
#include "ui/styles/textured/element.h"
#include "ui/styles/zoom.h"

// Reads element sets from a style's description and recolours them, once, so that painting only has to copy pixels.
// An attribute of a set is the default for its states, and one of a state for its images. Package and description
// must outlive the sets.
//
//     <image changecolortomain1="255" borderx="4">
//       <normal><image id="face" hcorner="5" vcorner="5"/></normal>
//       <hl color="FFFFFF20"/>
//     </image>
struct YSkinReader {
    YElementSet LoadElementSet(const YXMLItem& element) const;
    YElementSet LoadChild(const YXMLItem& section, const YString& name) const {
        return LoadElementSet(YChildOrEmpty(section, name));
    }
    // The child "valuebutton" when the section enables it, wide enough for a number.
    std::optional<YElementSet> LoadValueButton(const YXMLItem& section) const;

    const YResources& package;
    YMainColors main_colors;
    YZoom zoom;
};
