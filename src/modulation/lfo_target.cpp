/*
 * Sets up the target of a modulation and moves its settings to and from XML. ShapeCurve is derived
 * from Shape and has to be built again whenever Shape changes.
 */
#include "modulation/lfo_target.h"

#include <algorithm>

#include "plugin/audio_plugin.h"
#include "streams/xml/store_values.h"

YLFOTarget::YLFOTarget() {
    Shape.AddBoundaryPoints(0, 1);
    ShapeCurve.Build(Shape);
}

// Some of what a missing attribute means differs from a new target's value; projects rely on it.
void YLFOTarget::StoreSettings(const YStoreContext& context, YAudioPlugin& plugin) {
    YXMLItem& item = *context.item;
    YStoreFlag(context, "ParameterEnabled", ParameterEnabled, true);
    if (context.store) {
        item.SetAttribute("ParameterName", ParameterName);
    } else {
        ParameterName = item.GetAttribute("ParameterName");
        // The index is not saved but found by name, so it follows a parameter that has moved.
        ParameterIndex = plugin.FindParameterByName(ParameterName);
    }
    YStoreNumber(context, "Value", Value, 0.5);
    YStoreNumber(context, "MaxValue", MaxValue, 1);
    YStoreNumber(context, "Range", Range, 1);
    for (double* value : {&Value, &MaxValue, &Range}) *value = std::clamp(*value, 0.0, 1.0);

    // On loading, mode starts at 0 whatever the target had. The attribute holds the number of the
    // mode, not a yes or no.
    auto mode = context.store ? static_cast<int32_t>(RangeMode) : 0;
    YStoreAlways(context, "FullRange", mode);
    RangeMode = static_cast<YRangeMode>(std::clamp(mode, 0, static_cast<int32_t>(YRangeMode::Interval)));
    YStoreFlag(context, "Invert", Invert, false);
    YStoreFlag(context, "UseFirstRange", UseFirstRange, false);

    // Leaves the target's present shape and its switch untouched.
    if (!context.store && !item.HasSubItem("Shape")) return;  // from before there were shapes
    YStoreFlag(context, "ShapeEnabled", ShapeEnabled, false);
    Shape.Store({context.store, item.GetOrAddSubItem("Shape")});
    if (!context.store) ShapeCurve.Build(Shape);
}
