#include "audio/formats/shell/host_keys.h"

#include <utility>

#include "audio/plugin/editor_host.h"

namespace {

constexpr std::pair<int32_t, int32_t> kVirtualKeys[] = {
    {1, YKey::Backspace}, {2, YKey::Tab},     {4, YKey::Return},  {6, YKey::Escape},    {7, YKey::Space},
    {8, YKey::PageDown},  {9, YKey::End},     {10, YKey::Home},   {11, YKey::Left},     {12, YKey::Up},
    {13, YKey::Right},    {14, YKey::Down},   {15, YKey::PageUp}, {16, YKey::PageDown}, {18, YKey::Print},
    {19, YKey::Return},   {21, YKey::Insert}, {22, YKey::Delete}, {23, YKey::Help},
};

int32_t TranslateVSTVirtualKey(int32_t virtual_key) {
    for (const auto& [theirs, ours] : kVirtualKeys) {
        if (theirs == virtual_key) return ours;
    }
    return 0;
}

bool IsDigit(int32_t c) { return c >= '0' && c <= '9'; }
int32_t Capital(int32_t c) { return c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c; }

// Hosts pass the character of the key without Shift, but not the keyboard's layout: the American one is assumed.
int32_t Shifted(int32_t c) { return IsDigit(c) ? ")!@#$%^&*("[c - '0'] : Capital(c); }

}  // namespace

bool YProcessHostKey(YEditorHost& editor, int32_t character, int32_t virtual_key, bool down) {
    int32_t key_code = character == 0 ? TranslateVSTVirtualKey(virtual_key) : 0;
    if (key_code == YKey::Space) character = ' ';
    bool taken = false;
    if (character != 0) {
        if (editor.KeyState() & YKeyFlag::Shift) character = Shifted(character);
        taken = down && editor.SendCharacter(static_cast<char16_t>(character));
        key_code = Capital(character);
        if (!IsDigit(key_code) && (key_code < 'A' || key_code > 'Z')) return taken;
    }
    return (key_code != 0 && editor.SendKey(key_code, down)) || taken;
}
