#pragma once

#include "audio/analyzer/frequency_areas.h"
#include "ui/graphs/graph.h"

// The user's named ranges of frequencies, as coloured boxes in rows. The areas outlive it.
class YAreasGraph final : public YGraph {
public:
    explicit YAreasGraph(const YFrequencyAreas& areas) : YGraph({kYAudibleLogRange, {}}), areas_(areas) {}

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;

private:
    const YFrequencyAreas& areas_;
};
