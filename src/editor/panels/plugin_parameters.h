#pragma once

#include <map>

#include "ui/controls/basic/panel.h"

class YAudioEffectPluginHost;
class YLayoutSwitch;
class YPresetControls;
class YScroller;
struct YOnRequestParams;
struct YParameterInfo;

struct YOnPluginParameterChangeParams {
    YEventProcessor* processor = nullptr;
    YEventTarget* sender = nullptr;
    YWeak<YControl> control{};  // null for the switch of a group or a caption
    int32_t index = 0;
};

// The panel that an effect's descriptions of its parameters make, with the controls that the effect adds itself. It
// tells the effect what the user changes, and shows what the effect and the host have changed. What is described as
// advanced goes into a second such panel, which is a window.
//
// GUI thread. The effect outlives the binding, and has one main panel at a time.
class YPluginParameters : public YPanel {
public:
    static inline bool EnableTabs = true;  // off: the groups of all pages stand below each other

    YPluginParameters(YControl* parent, const YString& id, bool background = false, bool scrollable = false);
    ~YPluginParameters() override;

    YEvent<YOnPluginParameterChangeParams> OnPluginParameterChange;  // by the user, in either panel; posted

    // Builds the controls, of the kind that the editor mode says. Null leaves the panel empty.
    void SetPanelSource(YAudioEffectPluginHost* host);

    YControl* GetControl(int32_t index) const;  // a parameter's, a group's panel, a tab's page; null: not shown here
    YPluginParameters* GetAdvancedPanel() const { return advanced_panel_.get(); }

    void RefreshParameter(int32_t index);
    void RefreshAll();                          // after a load: also what is enabled and collapsed, and presets' names
    void ReportParameterChange(int32_t index);  // as if the user had changed it

    void RecalculateLayout() override;
    void PrepareForDocumentation() override;
    void GenerateDocCallback(YDocumentationContext& context) override;

protected:
    // By the user or by the effect, never by the host. -1: a preset has changed several.
    virtual void OnParameterChanged(int32_t index);

private:
    friend class YPanelBuilder;

    YParameterInfo& Description(int32_t index) const;
    bool Scrolls() const;
    void ClearControls();
    void ConnectEffect(YControl& user, YControl* right);
    void CreateAdvancedPanel();

    void OnUserChange(int32_t index, YControl* control);
    void OnGroupRandomized(int32_t index);
    void OnRequest(const YOnRequestParams& request);
    void ShowGroupSwitches();

    YScroller* scroller_ = nullptr;
    YControl& fill_container_;  // holds the controls when they don't scroll
    YLayoutSwitch& containers_;

    YAudioEffectPluginHost* host_ = nullptr;
    YPluginParameters* main_panel_ = nullptr;  // of an advanced one
    std::unique_ptr<YPluginParameters> advanced_panel_;

    // By the parameter's index
    std::map<int32_t, YControl*> controls_;
    std::map<int32_t, YCaptionButton*> caption_switches_;

    std::vector<std::unique_ptr<YPresetControls>> group_presets_;
    YEvent<YOnItemParams<int32_t>> changed_by_effect_;  // posted from any thread
    YEvent<YOnNotifyParams> loaded_by_effect_;
};
