#pragma once

#include <span>
#include <vector>

#include "base/streams/xml/storable.h"
#include "base/streams/xml/xml_item.h"

class YModulation;

struct YActivePreset {
    YString name;
    YString settings;  // a document, packed or not, in hexadecimal digits
};

// The few presets that are installed for the easy screen, where each shows only its named multiparameters, and which
// screen the user wants. Without any there is no easy screen. The list never changes once it is loaded; the rest is
// the GUI thread's, as loading and saving are while there is an editor.
class YActivePresets {
public:
    bool easy_screen_first = true;  // set before anything is stored
    bool edit_screen = true;        // is wanted, rather than the easy one

    void Load(const YString& edition);  // a file that can't be read counts as missing
    std::span<const YActivePreset> List() const { return list_; }
    bool Exist() const { return !list_.empty(); }
    bool OpensFirst() const { return Exist() && easy_screen_first; }  // a new instance starts with the first

    void Decode(int32_t index, YXMLItem& settings) const;  // throws for a damaged one
    void Select(int32_t index);                            // its settings have been loaded
    int32_t Selected() const { return selected_; }         // -1: none

    void Store(const YStoreContext& context);  // both ways

private:
    std::vector<YActivePreset> list_;
    int32_t selected_ = -1;
    YString current_name_;
};

// Prepares the MIDI controllers that aren't in use: the first for the first multiparameter, the next ones, with the
// numbers from 21 on, for those that have names. They stay switched off.
void YAssignControllersToMultiParameters(YModulation& modulation);
