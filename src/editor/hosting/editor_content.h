#pragma once

class YDocumentationContext;

// What a plug-in has put into its editor's window. It is destroyed just before the controls are, and a new one is made
// whenever the editor is rebuilt. GUI thread only.
class YEditorContent {
public:
    virtual ~YEditorContent() = default;

    virtual void ProcessUpdate() {}  // in every tick while the editor is open
    virtual void OnOpenChanged(bool /*open*/) {}
    virtual void OnStateLoaded() {}  // while it is open, before it is actualised
    virtual void OnEditorLayoutRecalculated() {}
    virtual void OnEditorPrepareForDocumentation() {}
    virtual void OnEditorGenerateDocumentation(YDocumentationContext&) {}
};
