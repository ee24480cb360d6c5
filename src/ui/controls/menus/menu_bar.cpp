#include "ui/controls/menus/menu_bar.h"

#include "base/streams/xml/xml_item.h"
#include "ui/controls/containers/tab_row.h"
#include "ui/gui/drawer_using_style.h"

namespace {

YTabRow RowOf(const YControl& bar) {
    const YStyle& style = bar.GetStyle();
    return {bar.GetRectangle(), style.GetMetric(YStdMetric::MenuBarLeftSize),
            style.GetMetric(YStdMetric::MenuBarRightSize), style.GetMetric(YStdMetric::MenuBarOverlapSize)};
}

}  // namespace

YMenuBar::YMenuBar(YControl* parent, const YString& id) : YControl(parent, id) {
    SetControlType(YControlType::MenuBar);
    layout_ratio.height = 0;
    flags.mouse_feedback = true;
    ApplyStyleDefaultSizes();
    chosen_.AddHandler(*this, [this](const Choice& choice) {
        if (choice.menu && choice.item) OnMenu.Raise({.sender = this, .menu = choice.menu, .item = choice.item});
    });
}

YMenuBar::~YMenuBar() { HideHotMenu(); }

YMenuBarItem& YMenuBar::AddItem(std::unique_ptr<YMenuBarItem> item) {
    item->content.Edit().alignment = YAlignment::Center;
    label_widths_.push_back(0);
    return *items_.Append(std::move(item));
}

void YMenuBar::LoadFromXml(YXMLItem& element) {
    YControl::LoadFromXml(element);
    for (YXMLItemIterator items(element, "item"); YXMLItem* its_element = items.Next();) {
        auto menu = its_element->FindSubItem("item") ? std::make_unique<YMenu>() : nullptr;
        if (menu) menu->LoadFromXml(*its_element);
        YContent label;
        label.LoadFromXml(*its_element);
        AddItem(std::make_unique<YMenuBarItem>(std::move(label), std::move(menu)));
    }
}

// --- geometry ---

// Answers the height of the tallest label.
int32_t YMenuBar::MeasureItems(int32_t height) {
    YMeasuringDrawer drawer(*this);
    int32_t tallest = 0;
    for (int32_t i = 0; i < Count(); ++i) {
        const YContent& label = GetItem(i).content;
        YSize size = label.ComputeSize(drawer);
        if (size.height < height && label.CanWrap()) size = size.Max({label.GetWidthForHeight(drawer, height), height});
        label_widths_[i] = size.width;
        tallest = std::max(tallest, size.height);
    }
    return tallest;
}

YSize YMenuBar::GetMinimalSize() {
    if (items_.IsEmpty()) return {};
    const int32_t height = MeasureItems(0);
    return {GetItemRect(Count() - 1).right - GetRectangle().left + 1, height};
}

void YMenuBar::RecalculateLayout() {
    YControl::RecalculateLayout();
    MeasureItems(GetRectangle().Height());
}

YRect YMenuBar::GetItemRect(int32_t index) const {
    const YTabRow row = RowOf(*this);
    if (items_.IsEmpty()) return row.area;
    int32_t offset = 0;
    for (int32_t i = 0; i < index; ++i) offset += row.Step(label_widths_[i]);
    return row.NaturalTab(offset, label_widths_[index]);
}

int32_t YMenuBar::ItemAt(YPoint point) const {
    for (int32_t i = 0; i < Count(); ++i) {
        if (GetItemRect(i).Contains(point)) return i;
    }
    return -1;
}

YStdCursor YMenuBar::GetCursorAt(YPoint point, YCursor*& own) {
    const int32_t index = ItemAt(point);
    return index >= 0 && GetItem(index).enabled ? YStdCursor::Link : YControl::GetCursorAt(point, own);
}

// --- painting ---

void YMenuBar::Paint(YDrawer& drawer) {
    for (int32_t i = 0; i < Count(); ++i) {
        if (i != hot_) PaintItem(drawer, i);
    }
    if (hot_ >= 0 && hot_ < Count()) PaintItem(drawer, hot_);  // over its neighbours
}

void YMenuBar::PaintItem(YDrawer& drawer, int32_t index) {
    const YTabRow row = RowOf(*this);
    const YRect item = GetItemRect(index), band{item.left, 0, item.right, GetShownSize().height - 1};
    if (YClipScope clip{drawer, band.Intersected({row.area.left, band.top, row.area.right, band.bottom})}) {
        GetStyle().PaintMenuBarItem(*this, drawer, band, index == hot_, GetItem(index).enabled);
        PaintItemContent(drawer, index, row.CaptionRect(item));
    }
}

void YMenuBar::PaintItemContent(YDrawer& drawer, int32_t index, const YRect& rect) {
    GetItem(index).content.Paint(drawer, rect);
}

// --- the menus ---

YMenu* YMenuBar::HotMenu() const {
    return hot_ >= 0 && hot_ < Count() && GetItem(hot_).enabled ? GetItem(hot_).menu.Get() : nullptr;
}

void YMenuBar::HideHotMenu() {
    if (std::exchange(flags.has_open_menu, false) && HotMenu()) HotMenu()->HideChain();
}

void YMenuBar::SetHot(int32_t index) {
    if (index != hot_ || !open_) HideHotMenu();
    if (std::exchange(hot_, index) != index) {
        Invalidate();
        PostNotify();
    }
    if (!open_ || flags.has_open_menu || !HotMenu()) return;
    flags.has_open_menu = true;
    const YPoint below{GetItemRect(hot_).left, GetShownSize().height};
    HotMenu()->ShowDropDown(GetScreenOrigin() + below, *this);
}

void YMenuBar::CloseBar(int32_t hot) {
    open_ = false;
    SetHot(hot);
}

// --- input ---

bool YMenuBar::OnMessage(const YSystemEvent& event) {
    switch (event.kind) {
        case YSystemEvent::LeftButtonDown:
        case YSystemEvent::MouseMove: OnPointer(event); return true;
        case YSystemEvent::MenuEnded:
            OnMenuEnded(static_cast<YMenu&>(*event.control), static_cast<YModalValue>(event.value));
            return true;
        case YSystemEvent::KeyDown:
        case YSystemEvent::KeyUp:
            if (OnKey(event)) return true;
            [[fallthrough]];
        case YSystemEvent::FocusGained:
            if (hot_ < 0) SetHot(0);
            break;
        case YSystemEvent::MouseLeave:
            if (!HasFocus() && !open_) SetHot(-1);
            break;
        case YSystemEvent::FocusLost:
            if (!flags.has_open_menu) CloseBar(-1);  // else it is the menu that has taken it
            break;
        default:
            if (event.IsWithdrawal()) CloseBar(-1);
    }
    return YControl::OnMessage(event);
}

void YMenuBar::OnPointer(const YSystemEvent& event) {
    const int32_t index = ItemAt({ToControl(event.position).x, GetRectangle().Center().y});
    if (!event.IsButtonDown()) return SetHot(index);
    if (index >= 0 && !GetItem(index).menu) {
        YMenuBarItem& button = GetItem(index);
        button.OnActivate.Post({.sender = &button});
        OnMenu.Post({.sender = this, .item = &button});
        return CloseBar(-1);
    }
    open_ = !open_;
    SetHot(index);
}

bool YMenuBar::OnKey(const YSystemEvent& event) {
    const int32_t step = (event.key_code == YKey::Right) - (event.key_code == YKey::Left);
    if (step == 0 && event.key_code != YKey::Return) return false;
    if (event.kind == YSystemEvent::KeyUp) return true;
    if (step == 0) {  // Return drops the menu down
        open_ = true;
        SetHot(hot_);
    } else {
        SetHot(std::clamp(hot_ + step, 0, std::max(Count() - 1, 0)));
    }
    return true;
}

void YMenuBar::OnMenuEnded(YMenu& menu, YModalValue value) {
    const bool chosen = value != YModalValue::Cancel;
    if (chosen) chosen_.Post({.menu = &menu, .item = menu.ChosenItem()});
    CloseBar(chosen ? -1 : hot_);
}
