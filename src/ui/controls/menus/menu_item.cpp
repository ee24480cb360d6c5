/*
 * Builds the rows of a menu and answers for them when they are chosen. The constructors that take
 * texts fill one of two table templates, and MakeRow parses the result into the content that the
 * base class shows. The icon's cell has its width from the template, not from the icon, which
 * keeps the texts aligned. A sub-menu is always reached through the weak pointer; a second, owning
 * pointer is set only when the item has to destroy the menu itself.
 */
#include "ui/controls/menus/menu_item.h"

#include "base/core/text/format.h"
#include "ui/controls/menus/menu.h"
#include "ui/graphics/drawer.h"
#include "ui/gui/markup/stml.h"

namespace {

constexpr YString kRow = "<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX padding=3>"
                         "<center>{0}</center></td><td valign=center><left>{1}</td></tr>";
constexpr YString kRowWithDescription =
    "<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX padding=3>"
    "<center>{0}</center></td><td valign=center autosize=1 padding=4><left><b>{1}</b><p>{2}</td></tr>";

YString IconCell(YStdIcon icon) {
    if (icon == kYNoIcon) return {};
    return YFormat("<img icon={0} align=center valign=center>", kYStdIconNames.ToIdentifier(icon));
}

YContent MakeRow(const YString& source, std::shared_ptr<const YBitmap> picture = nullptr) {
    auto markup = std::make_shared<YSTML>();
    // The picture is registered as number 0 before parsing, because the mark-up refers to it by
    // that number. Only a raw pointer is passed here; the attachment below keeps the bitmap alive
    // as long as the content.
    if (picture) markup->SetBitmap(0, picture.get());
    markup->Parse(source);
    YContent row(std::move(markup));
    YContentData& data = row.Edit();
    data.own_border_x = data.own_border_y = true;
    data.attachment = std::move(picture);
    return row;
}

}  // namespace

YMenuItem::YMenuItem(YContent content, int64_t id) : YListBoxItem(std::move(content)), id(id) {}

YMenuItem::YMenuItem(const YString& text, YStdIcon icon, int64_t id)
    : YMenuItem(MakeRow(YFormat(kRow, IconCell(icon), text)), id) {}

YMenuItem::YMenuItem(const YString& title, const YString& description, YStdIcon icon, int64_t id)
    : YMenuItem(MakeRow(YFormat(kRowWithDescription, IconCell(icon), title, description)), id) {}

YMenuItem::YMenuItem(const YString& text, std::shared_ptr<const YBitmap> picture, int64_t id)
    : YMenuItem(MakeRow(YFormat(kRow, "<img number=0 align=center valign=center>", text), std::move(picture)), id) {}

YMenuItem::~YMenuItem() = default;

int64_t YMenuItem::Activate() {
    OnActivate.Post({.sender = this});
    return id;
}

YMenu* YMenuItem::GetSubMenu() const { return sub_menu_; }

YMenu& YMenuItem::SetSubMenu(std::unique_ptr<YMenu> menu) {
    // Taken before the move, which leaves the parameter null.
    sub_menu_ = menu.get();
    owned_sub_menu_ = std::move(menu);
    return *owned_sub_menu_;
}

void YMenuItem::SetSubMenu(YMenu* menu) {
    sub_menu_ = menu;
    // Passing the item's own menu again keeps it. Another menu, or null, destroys the owned one.
    if (menu != owned_sub_menu_.get()) owned_sub_menu_.reset();
}

YMenuSeparator::YMenuSeparator() : YMenuItem(YContent(), 0) {
    // YMenu::ActivateCurrent turns away disabled rows, so a click on the line leaves the menu
    // open.
    features.enabled = features.has_check_box = false;
    content.Edit().paint_callback = [](auto&, YDrawer& drawer, const YRect& row) {
        constexpr uint8_t kOpacity = 40;
        const YColor color = drawer.GetColor(YStdColor::Shape).WithAlpha(kOpacity);
        drawer.HorizontalLine(row.left, row.Center().y, row.right, color, YColorOp::Alphablend);
    };
}
