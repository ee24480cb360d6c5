#pragma once

class YKorvaneAudioEffectPlugin;

// Gives a plug-in of the family its editor, which is built when a host first asks for it.
void YProvideEditor(YKorvaneAudioEffectPlugin& plugin);
