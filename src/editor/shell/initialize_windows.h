#pragma once

#include "ui/gui/windows.h"

// All that the GUI's core needs of the rooms above it: style, questions, help, manual, the vocabulary of XML.
YWindowsServices YMakeWindowsServices();

// Creates the family's GUI manager, unless there is one. Throws when no style can be loaded.
void YInitializeWindows(bool offer_style_wizard);
