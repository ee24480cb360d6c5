#pragma once

#include "ui/graphics/bitmap.h"
#include "ui/gui/control/control.h"

// A square for two of hue, saturation and value, and beside it a slider for the third. It edits its owner's record and
// posts OnNotify; whoever else changes that record calls Invalidate.
class YColorEditorField : public YControl {
public:
    enum class Mode { Hue, Saturation, Value };  // what the slider sets

    YColorEditorField(YControl* parent, const YString& id, YHSV* hsv);

    Mode GetMode() const { return mode_; }
    void SetMode(Mode mode);

    YSize GetMinimalSize() override;
    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;

private:
    void RenderArea();
    void RenderSlider();
    void DragTo(YPoint point);

    YHSV& hsv_;
    Mode mode_ = Mode::Value;
    bool drags_slider_ = false;
    YBitmap area_, slider_;
    int area_level_ = -1;  // the slider's, for which the area was rendered
};

YColor YColorFromHSV(YHSV hsv);  // opaque
