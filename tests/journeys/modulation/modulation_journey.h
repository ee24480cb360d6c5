#pragma once

#include "journeys/journey.h"
#include "support/paths.h"
#include "ui/controls/rows/list_box.h"
#include "ui/graphs/graph_editor.h"

// A user in front of the strips of multiparameters and modulators: the product's, or those of the library that has all.
class ModulationJourney : public Journey {
protected:
    static constexpr const char* kProduct = PLUGINS "/Veltrim.vst3";
    static constexpr const char* kProbe = TEST_PLUGINS "/ModulationProbe.vst3";

    explicit ModulationJourney(const char* path) : Journey(path) {
        Open();
        if (!IsThere("multiparam0")) Click("RightPanel_Collapse");
    }

    void ClickName() {  // of the first multiparameter
        Click(At("multiparam0", [](YControl&) { return YPoint{20, 8}; }));
    }
    void ClickTab(const YString& tabs, int tab) { Click(AtItem(tabs, tab)); }
    void Check(const YString& list, int row) {
        Click(At(list, [row](YControl& box) { return static_cast<YListBox&>(box).GetCheckBoxRect(row).Center(); }));
    }
    YPixelPoint SideChainHandle() {  // of the band that is on at first
        return At("EqEditor", [](YControl& graph) {
            const YRect plot = static_cast<YGraphEditor&>(graph).Plot();
            return YPoint{plot.left + (plot.right - plot.left) * 4 / 7, plot.Center().y};
        });
    }
    YPixelPoint AtEditButton(int row) {  // of a modulator's shape: the drawn one's, or that of the steps
        return At("Trackers", [row](YControl& trackers) {
            std::vector<YPoint> middles;
            for (const YControl* child : trackers.Children()) {
                if (child->GetID() == "edit") middles.push_back(child->GetRect().Center());
            }
            return middles.at(row);
        });
    }
    void DriveA() {  // over all of its range, by the first modulator; its window stays open
        Set("LFO 1 - Value", 0);
        Set("LFO 1 - MaxValue", 1);
        Click("enable0");
        Raise("lfo0");
        Check("ParameterList", 0);
    }
    void Drag(YPixelPoint from, int upwards) {
        Press(from);
        for (int step = 1; step <= 4; ++step) {
            User("mousemove_relative -- 0 " + std::to_string(-upwards / 4));
            LetItAct();
        }
        User("mouseup 1");
        LetItAct();
    }
    void Send(std::array<uint8_t, 3> message) {
        BetweenBlocks([&] { plugin->midi_in.push_back({0, message}); });
        Play(std::vector<float>(512));
        LetItAct();
    }
    bool SoonShows(const YString& id_path, const std::string& text) {
        return Soon([&] { return Shows(id_path) == text; });
    }
};
