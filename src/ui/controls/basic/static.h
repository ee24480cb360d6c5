#pragma once

#include "ui/controls/basic/control_content.h"

// Shows its content and takes no input. It keeps its width.
class YStatic : public YControlContent {
public:
    explicit YStatic(YControl* parent, const YString& id = {}, YContent content = {});
};

// Stretches both ways, so that its text can wrap.
class YStaticMultiLine : public YStatic {
public:
    explicit YStaticMultiLine(YControl* parent, const YString& id = {}, YContent content = {});
    YStaticMultiLine(YControl* parent, const YString& id, const YString& text, YTextFlags text_flags);
};
using YStaticInfoPanel = YStaticMultiLine;

// The text before a control; see AddWithLabel.
class YLabel : public YStatic {
public:
    explicit YLabel(YControl* parent, const YString& id = {}, YContent content = {});

    YSize GetMinimalSize() override;
};

// A web or mail address that opens when it is pressed.
class YStaticLink : public YStatic {
public:
    YStaticLink(YControl* parent, const YString& id, const YString& address);

    virtual void OpenLink();

    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint, YCursor*&) override { return YStdCursor::Link; }

private:
    YString address_;
};
