#pragma once

#include <memory>

#include "ui/gui/content.h"
#include "ui/gui/control/control.h"

// A control that shows one content, and is as large as that needs.
class YControlContent : public YControl {
public:
    explicit YControlContent(YControl* parent, const YString& id = {}, YContent content = {});

    virtual YContent GetContent() const { return content_; }  // the one that is shown now
    YContent& GetContentObject() { return content_; }         // to be edited in place; nothing is repainted
    virtual void SetContent(YContent content);
    void ReplaceContent(YContent content);  // without repainting
    // From the next measuring or painting on, the content is this text, reading upwards.
    void SetVerticalText(const YString& text);
    void SetWhiteWithBorders(int border = 5);

    void LoadFromXml(YXMLItem& element) override;
    void ReleaseRenderData() override;
    YSize GetMinimalSize() override;
    int32_t ComputePlasticSize(YPlastic direction, int32_t given) override;
    bool PaintBackground(YDrawer& drawer) override;
    void Paint(YDrawer& drawer) override;

protected:
    virtual void OnContentChanged(YContent& /*content*/) {}  // may adapt the new one
    YRect GetContentPaintRect() const;                       // a pressed button's may be moved

private:
    void RenderVerticalText();

    YContent content_;
    YString vertical_text_;
    bool vertical_text_rendered_ = false;
};

// Lets a stretched control keep its content centred on one line, as value buttons in a row do.
void YPrepareValueButtonLayout(YControlContent& control);
