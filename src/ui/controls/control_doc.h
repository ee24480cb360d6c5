#pragma once

#include <initializer_list>

#include "ui/gui/control/control.h"

// For GenerateDoc: what kind of control this is, and sentences in mark-up on how it is worked. All texts are
// translated here; an empty sentence is left out.
void YDescribeControl(YXMLItem& doc, const YString& name, const YString& description,
                      std::initializer_list<YString> sentences = {});
void YAddDocSentences(YXMLItem& doc, std::initializer_list<YString> sentences);

// A control whose owner takes part in writing the manual, for instance to show the window that a button opens.
template <typename Control>
class YControlWithForwardGenerateDocCallback : public Control {
public:
    using Control::Control;

    // Both are raised at once.
    YEvent<YOnNotifyParams> OnPrepareForDocumentation;
    YEvent<YOnItemParams<YDocumentationContext*>> OnGenerateDoc;

    void PrepareForDocumentation() override {
        Control::PrepareForDocumentation();
        OnPrepareForDocumentation.Raise({.sender = this});
    }
    void GenerateDocCallback(YDocumentationContext& context) override {
        OnGenerateDoc.Raise({.sender = this, .item = &context});
    }
};
