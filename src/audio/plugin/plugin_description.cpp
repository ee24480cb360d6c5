/*
 * Derives a configuration name from the product name and cuts wide channel groups down to stereo
 * pairs.
 */
#include "audio/plugin/plugin_description.h"

YString YPluginDescription::GetConfigurationName() const {
    YString name = product_name;
    name.RemoveWhiteSpace();
    return name;
}

void YPluginDescription::LimitToPairs() {
    if (channels_per_group > 2) {
        for (YStringList* names : {&input_names, &output_names}) {
            YStringList pairs;
            for (int32_t i = 0; i < names->Count(); ++i) {
                // With six channels per group, channels 0, 1, 6 and 7 keep their names.
                if (i % channels_per_group < 2) pairs.Append((*names)[i]);
            }
            *names = std::move(pairs);
        }
        channels_per_group = 2;
    }
    output_names.SetCount(2);
}
