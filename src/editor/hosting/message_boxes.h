#pragma once

// From now on YShowExceptionMessageBox posts a dialog whenever a style is loaded and no other such box is open; else
// the text goes where it went before.
void YShowMessageBoxesAsDialogs();
