#pragma once

#include <functional>

#include "base/core/text/char_filter.h"
#include "base/streams/xml/storable.h"
#include "base/values/content.h"

class YEditTextDialog;

// One setting, the way the controls of an editor see it. Whatever it is, they show its text and take a typed one, step
// it, drag it along a scale from 0 to 1, offer its items in a menu, and store it.
//
// Every operation that changes it leaves it within its range, and returns whether it differs from before. One thread at
// a time.
class YValue : public YStorable {
public:
    // The text that is shown, and that a user types.
    YString GetValueText() const { return text_hook_.write ? text_hook_.write() : ToText(); }
    bool SetValueText(const YString& text);
    virtual YValueContent GetContent() const { return ToContent(GetValueText()); }
    virtual const YCharFilter& GetCharFilter() const { return YCharFilter::AllFilter; }
    virtual void AddTextEditorControls(YEditTextDialog&) {}  // into the dialog that asks for the text

    // Takes the place of the value's own texts where only its owner knows what they mean.
    struct TextHook {
        std::function<YString()> write;
        std::function<void(const YString& text)> read;  // changes the variable; never called for an empty text
    };
    void SetTextHook(TextHook hook) { text_hook_ = std::move(hook); }

    virtual void Validate() = 0;  // brings the variable into range after its owner changed it

    virtual bool StepBy(int steps) = 0;  // with the mouse
    // With a button; the level rises while that is held, and the steps grow.
    virtual bool StepWithAcceleration(int steps, int level) = 0;

    virtual double GetNormalized() const = 0;
    virtual bool SetNormalized(double position) = 0;
    virtual YValueContent GetContentAt(double position) const = 0;  // what it would show there

    // Values that are chosen rather than set have items.
    virtual int GetItemCount() const { return 0; }
    virtual int GetItemIndex() const;
    virtual YValueContent GetItemContent(int index) const { return GetContentAt(GetItemPosition(index)); }
    virtual bool SetItem(int index) { return SetNormalized(GetItemPosition(index)); }

    // From the XML description of an editor. What it doesn't mention stays.
    virtual void LoadDefinition(YXMLItem& item);

protected:
    virtual YString ToText() const = 0;
    virtual bool FromText(const YString& text) = 0;

    static YValueContent ToContent(YString text);
    static double LimitPosition(double position);  // NaN, which a control without a size gives, becomes 0
    bool StepAlongScale(int steps);                // of a thousandth each

private:
    double GetItemPosition(int index) const;

    TextHook text_hook_;
};
