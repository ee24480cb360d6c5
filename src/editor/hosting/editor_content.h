#pragma once

#include "audio/plugin/editor_size.h"

class YDocumentationContext;

// What a plug-in has put into its editor's window. It is destroyed just before the controls are, and a new one is made
// whenever the editor is rebuilt. GUI thread only.
class YEditorContent {
public:
    virtual ~YEditorContent() = default;

    // In which the window starts, unless it must be larger. Either may be none.
    virtual YEditorSize ChooseSize(YEditorSize users_default) { return users_default; }

    virtual void ProcessUpdate() {}  // in every tick while the editor is open
    virtual void OnOpenChanged(bool /*open*/) {}
    virtual void OnStateLoaded() {}  // before it is actualised
    virtual void OnEditorLayoutRecalculated() {}
    virtual void OnEditorPrepareForDocumentation() {}
    virtual void OnEditorGenerateDocumentation(YDocumentationContext&) {}
};
