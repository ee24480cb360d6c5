#pragma once

class YAudioEffectPluginToAudioPluginAdapter;
class YControl;
class YMultiParameter;

// Plays each bank for a few seconds through the plug-in's gain compensation, sets the output gain to what that has
// found, and saves the bank. Modal; when it is cancelled or the owner goes, the banks that are done keep their gains.
// Settings that are loaded meanwhile are left alone.
void YFindBankGains(YControl& owner, YAudioEffectPluginToAudioPluginAdapter& plugin, YMultiParameter& multi);
