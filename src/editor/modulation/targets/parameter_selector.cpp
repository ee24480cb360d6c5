#include "editor/modulation/targets/parameter_selector.h"

#include "audio/plugin/parameters/host_parameters.h"
#include "ui/controls/rows/string_list_with_tree.h"

std::optional<int32_t> YLetUserSelectParameter(YControl& owner, YHostParameters& plugin, int32_t current) {
    YStringListBoxWithTreeWindow window("ParameterSelector", YTranslate("Select parameter"), "Global");
    window.flags.save_sub_control_state = false;  // it opens at the current one
    window.minimal_client_size = {480, 400};
    for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) {
        const YString name = plugin.GetParameterID(i);
        if (name.FindNoCase("Reserved ") >= 0) continue;
        YStringList path;
        name.Split(" - ", path);
        window.AddItem(path, i);
        if (i == current) window.SetSelectedItem(i);
    }
    const YWeak alive(&owner);
    if (window.ShowModal(&owner) != YModalValue::Ok || !alive) return std::nullopt;
    return window.GetSelectedValue();
}
