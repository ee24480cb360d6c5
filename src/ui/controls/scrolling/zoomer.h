#pragma once

#include "ui/gui/layout/stack_layouts.h"

class YButton;
class YScrollBar;

// A view into a range of real numbers: a scroll bar moves it, three buttons zoom it. What the user does with these posts
// OnNotify.
class YZoomer : public YControl {
public:
    enum Buttons : uint8_t { kZoomIn = 1, kZoomOut = 2, kZoomDefault = 4, kAllButtons = 7 };

    explicit YZoomer(YControl* parent, const YString& id = {});  // without bar and buttons, for LoadFromXml
    YZoomer(YControl* parent, const YString& id, YDirection direction, double minimum, double maximum,
            uint8_t buttons = kAllButtons, double minimum_page_size = 0.1);

    double minimum_page_size = 0.1;
    double zoom_factor = 0.8;
    double scroll_step = 0.15;  // of the page
    // Every update writes the view's ends there; one that notifies also repaints that control.
    double* start_output = nullptr;
    double* end_output = nullptr;
    YWeak<YControl> view_control;

    double GetMinimum() const { return minimum_; }
    double GetMaximum() const { return maximum_; }
    double GetPosition() const { return position_; }
    double GetPageSize() const { return page_size_; }
    YScrollBar* GetScrollBar() const { return scroll_bar_; }

    void SetRange(double minimum, double maximum, double position, double page_size);
    void SetPosition(double position);
    void SetPageSize(double page_size);
    void ZoomInAt(double x);  // which keeps its place in the view
    void ZoomOutAt(double x);

    // These notify.
    void ZoomIn();
    void ZoomOut();
    void ZoomDefault();

    void Update(bool notify);  // brings the view within its limits and shows it

    void LoadFromXml(YXMLItem& element) override;
    bool HasHelpContent() const override { return true; }
    void GenerateDoc(YXMLItem& doc) override;
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;

private:
    void CreateParts(YDirection direction, uint8_t buttons);
    YButton& AddButton(const YString& id, YStdIcon icon, void (YZoomer::*action)());
    void Zoom(double fixed, double factor, bool notify);
    void OnScroll();
    double Range() const { return maximum_ - minimum_; }

    double minimum_ = 0, maximum_ = 1;
    double position_ = 0, page_size_ = 1;
    YScrollBar* scroll_bar_ = nullptr;
    YButton *zoom_in_ = nullptr, *zoom_out_ = nullptr, *zoom_default_ = nullptr;
};
