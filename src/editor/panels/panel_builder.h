#pragma once

#include <memory>
#include <vector>

#include "audio/plugin/parameters/parameter_info.h"
#include "ui/gui/names.h"

class YContainerWithTabSet;
class YControl;
class YLayout;
class YPluginParameters;
struct YParameterControl;
struct YPluginInfo;

// One walk through an effect's descriptions, which fills a bound panel with their controls, groups and tabs.
class YPanelBuilder {
public:
    YPanelBuilder(YPluginParameters& panel, YEditorMode mode);

    void Build(YControl& area);

    // Afterwards: where the effect's own controls go.
    YControl& User() const { return *user_; }
    YControl* Right() const { return right_; }

private:
    using Row = std::vector<YControl*>;  // of groups, which collapse together

    YParameterInfo& Description(int32_t index) const;
    const YParameterLook::Place& PlaceOf(int32_t index) const;
    bool IsShown(int32_t index) const;
    std::vector<int32_t> PanelOrder() const;

    void AddSideContainers(YControl& area);
    void AddAdvancedButton(YLayout& strip);
    void Enter(YControl& container, int32_t columns);
    YLayout& Grid();

    void AddParameter(int32_t index);
    void AddCaptionSwitch(int32_t index);
    void AddButton(int32_t index, int32_t position);
    void Place(int32_t index, YParameterControl made);
    void Remember(int32_t index, YControl& control);

    void AddGroup(int32_t index, int32_t position);
    void StartRow(bool fills);
    void MakeCollapsible(int32_t index, YControl& group);
    void AddGroupPresets(int32_t index, YControl& group);
    void AddGroupSwitch(int32_t index, YControl& group);

    void AddTabSet(const YParameterInfo& first_tab);
    void AddTab(int32_t index, int32_t next_index);  // -1: it is the last

    YPluginParameters& panel_;
    const YPluginInfo& effect_;
    const YEditorMode mode_;
    const bool advanced_;

    YControl *content_ = nullptr, *user_ = nullptr, *right_ = nullptr;
    YControl* parent_ = nullptr;     // of the next group: the content, a page or an outer group
    YControl* container_ = nullptr;  // of the next control
    YControl* captioned_ = nullptr;  // the last group with a caption
    YContainerWithTabSet* tabs_ = nullptr;

    YLayout* grid_ = nullptr;  // none until the container has a control for it
    int32_t columns_ = 1, default_columns_ = 1;
    YLayout* row_layout_ = nullptr;
    std::shared_ptr<Row> row_;
};
