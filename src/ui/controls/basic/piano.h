#pragma once

#include "ui/controls/variable.h"
#include "ui/gui/control/control.h"

class YScrollBar;

// A keyboard of ten octaves, of which one key is selected; they are numbered as MIDI does it. It shrinks to any width,
// and scrolls. The user's choice of another key posts OnNotify.
class YPiano : public YControl {
public:
    explicit YPiano(YControl* parent, const YString& id = {});

    YEvent<YOnNotifyParams> OnKey;  // posted for every press, also beside the keys

    int32_t GetSelection() const { return selection_.Get(); }
    // Both scroll to the key, and notify nobody.
    void SetSelectionVariable(int32_t key);
    void SetSelectionVariable(YVariablePointer<int32_t> variable);

    int32_t GetScrollPosition() const;  // pixels
    void SetScrollPosition(int32_t pixels);
    void ScrollToKey(int32_t key);
    int32_t GetKeyAt(YPoint point) const;  // -1: none

    YSize GetMinimalSize() override;
    void RecalculateLayout() override;
    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    bool HasHelpContent() const override { return true; }
    void GenerateDoc(YXMLItem& doc) override;

private:
    // The two parts of a key: between the black keys, and below them.
    struct KeyRects {
        YRect upper, lower;
    };

    int32_t OctaveWidth() const;
    int32_t OctaveLeft(int32_t octave) const;
    int32_t KeysBottom() const;
    int32_t BlackKeysBottom() const;
    KeyRects RectsOf(int32_t key) const;
    void PaintKey(YDrawer& drawer, int32_t key) const;
    void PressKey(YPoint point);
    void SetHover(int32_t key);

    YScrollBar& scroll_bar_;
    YControlVariable<int32_t> selection_;
    int32_t hover_ = -1;
};
