#pragma once

#include "ui/controls/variable.h"
#include "ui/gui/control/control.h"

// A direction on the screen: (1, 0) points right and (0, 1) down.
struct YDirection2D {
    double x = 1, y = 0;

    YDirection2D Normalized() const;  // of length 1; zero stays zero
    bool operator==(const YDirection2D&) const = default;
};

// A circle with a line from its centre, which a click or a drag points at the mouse; that posts OnNotify. It edits its
// own direction, or an owner's variable that outlives it.
class YVector2DEditor : public YControl {
public:
    explicit YVector2DEditor(YControl* parent, const YString& id = {}, YDirection2D value = {});
    YVector2DEditor(YControl* parent, const YString& id, YDirection2D* variable);

    YDirection2D GetValue() const { return value_.Get(); }
    // Both normalize, and notify nobody. Numbers that aren't finite are ignored.
    void SetValue(YDirection2D value);
    void SetValueVariable(YDirection2D* variable);  // null: back to its own

    static YDirection2D ParseValue(const YString& text);  // "x,y" or "x;y"; what is missing is 0

    void LoadFromXml(YXMLItem& element) override;
    YSize GetMinimalSize() override;
    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;
    bool HasHelpContent() const override { return true; }
    void GenerateDoc(YXMLItem& doc) override;

private:
    void SetFromPoint(YPoint in_window);

    YControlVariable<YDirection2D> value_;
};
