/*
 * Builds the choice lists for MIDI channels and controllers. Both functions bind a caller's number
 * to a list of names, and the position of a name is the number that it stands for. The names must
 * therefore stay in order and without gaps.
 */
#include "editor/midi/midi_values.h"

#include <vector>

namespace {

// clang-format off
constexpr struct {
    // Sparse on purpose: a number that isn't listed, such as 3, is still offered, just without a
    // name.
    int32_t number;
    YString name;
} kNamedControllers[] = {
    {0, "Bank select"},         {1, "Modulation wheel"},    {2, "Breath controller"},   {4, "Foot controller"},
    {5, "Portamento time"},     {6, "Data entry MSB"},      {7, "Main volume"},         {8, "Balance"},
    {10, "Pan"},                {12, "Effect control 1"},   {13, "Effect control 2"},
    {16, "General purpose 1"},  {17, "General purpose 2"},  {18, "General purpose 3"},  {19, "General purpose 4"},
    {64, "Damper pedal"},       {65, "Portamento"},         {66, "Sostenuto"},          {67, "Soft pedal"},
    {68, "Legato footswitch"},  {69, "Hold 2"},             {70, "Sound variation"},    {71, "Timbre/harmonic content"},
    {72, "Release time"},       {73, "Attack time"},        {74, "Brightness"},
    {80, "General purpose 5"},  {81, "General purpose 6"},  {82, "General purpose 7"},  {83, "General purpose 8"},
    {84, "Portamento control"}, {91, "Effects 1 depth"},    {92, "Effects 2 depth"},    {93, "Effects 3 depth"},
    {94, "Effects 4 depth"},    {95, "Effects 5 depth"},    {96, "Data increment"},     {97, "Data decrement"},
    {121, "Reset controllers"}, {122, "Local control"},     {123, "All notes off"},     {124, "Omni off"},
    {125, "Omni on"},           {126, "Mono on"},           {127, "Poly on"},
};
// clang-format on

constexpr YString kChannels[] = {"All", "1",  "2",  "3",  "4",  "5",  "6",  "7", "8",
                                 "9",   "10", "11", "12", "13", "14", "15", "16"};

// Controller 7 becomes "7 - Main volume" while 3 stays "3". The four sources that aren't
// controllers are appended last and so get the positions 128 to 131.
std::vector<YString> MakeControllerNames() {
    std::vector<YString> names;
    for (int32_t number = 0; number < 128; ++number) names.push_back(YString::FromInt(number));
    // The number is used as an index unchecked, so the table must keep to 0 to 127.
    for (const auto& [number, name] : kNamedControllers) names[number] += " - " + name;
    names.insert(names.end(), {"Aftertouch", "Pitch-bend", "Velocity (on & off)", "Velocity (on)"});
    return names;
}

}  // namespace

std::unique_ptr<YValueList> YMakeMIDIChannelValue(YValueBinding<int32_t> channel) {
    auto value = std::make_unique<YValueList>(channel, kChannels);
    value->default_index = 0;
    return value;
}

// The names are built at the first call and then shared by later ones.
std::unique_ptr<YValueList> YMakeControllerValue(YValueBinding<int32_t> number) {
    static const std::vector<YString> names = MakeControllerNames();
    return std::make_unique<YValueList>(number, names);
}
