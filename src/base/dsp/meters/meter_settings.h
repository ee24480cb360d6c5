#pragma once

#include "base/core/color.h"
#include "base/core/text/name_index.h"

struct YStoreContext;

// What an axis of levels shows.
enum class YAxisRendererLevelGeneralizedType { None, Decibel, Minus80dB, Minus40dB, EBU9, EBU18, EBU27 };
inline constexpr YEnumNameIndex kYLevelAxisTypeNames("None", "dB", "-80dB", "-40dB", "EBU +9", "EBU +18", "EBU +27");

// What a project keeps of the meters: the attributes of its "Meters" element, and an element in it for each meter and
// each time graph. Every Store both saves and loads.
namespace YMeters {

class YSource;

struct YPanelSettings {
    static constexpr double kMinSecondsPerPixel = 0.00002, kMaxSecondsPerPixel = 0.1;

    void Store(const YStoreContext& context);
    int SamplesPerPixel(double sample_rate) const;
    double TimeGraphFloor() const { return left_axis == YAxisRendererLevelGeneralizedType::Minus80dB ? -80 : -40; }

    double seconds_per_pixel = 0.005;
    bool time_graph_mode = false;
    bool enabled = true;
    bool static_mode = true;
    bool process_hidden_graphs = false;
    YAxisRendererLevelGeneralizedType left_axis = YAxisRendererLevelGeneralizedType::Decibel;
    YAxisRendererLevelGeneralizedType right_axis = YAxisRendererLevelGeneralizedType::None;

    // A panel that doesn't offer these choices doesn't store them either.
    bool time_graph_mode_available = true;
    bool static_mode_available = true;
};

struct YTimeGraphSettings {
    void Store(const YStoreContext& meters, const YString& graph_name);

    bool visible = true;
    float opacity = 0.8f;
    YColor color = {255, 255, 255, 0};  // without opacity: the style's
};

// A bar meter has no settings but those of its source.
void YStoreMeter(const YStoreContext& meters, const YString& meter_name, YSource& source);

}  // namespace YMeters
