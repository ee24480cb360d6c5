#pragma once

class YControl;
class YXMLItem;

// What the plug-in does with the user's style settings. GUI thread only; editors are to be rebuilt after each.

const YXMLItem& YDefaultStyleSettings();  // while the user has none

// Saves any style, any colour scheme and the next editor mode as this product's settings, and loads them.
void YApplyStyleAtRandom();

// Drops this product's own settings, if it has any, for those of all products. Throws nothing.
void YResetStyleSettings(const YXMLItem* own_configuration = &YDefaultStyleSettings());

// For an editor that has just been shown: runs the wizard if the user has no settings yet, and then answers true.
bool YOfferStyleWizard(YControl& editor);
