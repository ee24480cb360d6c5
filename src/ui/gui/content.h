#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <variant>

#include "ui/graphics/fitted_image.h"
#include "ui/gui/names.h"

class YContent;
class YSTML;
class YXMLItem;
struct YValueContent;

// Something of a kind of its own that a content shows. Its sizes are without the content's borders.
class YContentObject : public YObject {
public:
    virtual void Paint(const YContent& content, YDrawer& drawer, const YRect& rect) const = 0;
    virtual YSize ComputeSize(const YContent& content, YDrawer& drawer) const = 0;

    // Unless overridden, all of these answer with the natural size.
    virtual int GetWidth(const YContent& content, YDrawer& drawer) const;
    virtual int GetHeight(const YContent& content, YDrawer& drawer) const;
    virtual int GetWidthForHeight(const YContent& content, YDrawer& drawer, int height) const;
    virtual int GetHeightForWidth(const YContent& content, YDrawer& drawer, int width, int& line_width) const;
    virtual bool CanWrap() const { return false; }
};

// Where the image stands, seen from the text.
enum class YImageArrangement { Right, Left, Below, Above };

inline constexpr YStdColor kYExplicitColor{-1};

// Of the things that are set, a content shows the first: paint callback, custom object, mark-up, text and image.
struct YContentData {
    using ImageProvider = std::function<const YBitmap*(const YContent&, YDrawer&)>;
    // Masks and icons are tinted. What is pointed to is not owned: see `attachment`.
    using Image = std::variant<std::monostate, const YBitmap*, const YAlphaMask*, YStdIcon, YStdBitmap, ImageProvider>;

    void Clear();  // all but the border's size, the alignment and the explicit colour
    void SetText(YString new_text);
    void SetSTML(const YString& source);  // clears first, but stays single-line; throws for broken mark-up
    bool HasText() const { return text || text_provider; }
    bool HasImage() const { return !std::holds_alternative<std::monostate>(image); }

    std::optional<YString> text;  // an empty one still takes the height of a line
    std::function<YString()> text_provider;
    YTextFlags text_flags = TextVCenter;
    YStdFont font = kYFontOfControl;
    YStdColor color = YStdColor::Text;  // or kYExplicitColor
    YColor explicit_color{255, 255, 255, 255};
    uint8_t alpha = 255;

    Image image;
    YImageFlags image_flags = ImageCenter;
    YStdColor image_color = YStdColor::Shape;
    uint8_t image_alpha = 255;
    YImageArrangement arrangement = YImageArrangement::Left;
    int space_between_text_and_image = 0;  // at least the style's

    std::shared_ptr<const YSTML> markup;
    std::shared_ptr<const YContentObject> object;
    std::function<void(const YContent&, YDrawer&, const YRect&)> paint_callback;  // asks for no room

    YSize border{0, 0};  // on each side; in place of the style's where own_border says so
    bool own_border_x = false;
    bool own_border_y = false;
    YAlignment alignment = YAlignment::LeftTop;  // of the whole block. LeftTop gives it all of the rectangle

    std::shared_ptr<const void> attachment;  // lives as long as the content and its copies
};

// What a control, a menu item or a label shows: text, an image, both, or mark-up. A value that is cheap to copy, since
// copies share their data until one of them is edited.
//
//     YContent label("Save", YStdIcon::Save);
//     label.Edit().font = YStdFont::Bold;
//
// Measuring and painting need a drawer that is bound to a style, and happen on the GUI thread.
class YContent {
public:
    YContent() = default;
    YContent(YString text, YTextFlags flags = TextVCenter);
    template <size_t N>
    YContent(const char (&literal)[N], YTextFlags flags = TextVCenter) : YContent(YString::Widen(literal), flags) {}
    YContent(YStdIcon icon, YImageFlags flags = ImageCenter);
    YContent(YStdBitmap bitmap, YImageFlags flags = ImageCenter);
    explicit YContent(const YBitmap* bitmap, YImageFlags flags = ImageCenter);
    explicit YContent(const YAlphaMask* mask, YImageFlags flags = ImageCenter);
    YContent(YString text, YContentData::Image image);  // the image left of the text
    explicit YContent(std::shared_ptr<const YSTML> markup);
    YContent(const YValueContent& content);

    static YContent FromSTML(const YString& source, YTextFlags flags = TextVCenter);  // see ui/gui/markup/stml.h
    static YContent Notice(YString text) { return {std::move(text), YStdBitmap::Notice}; }

    const YContentData& Data() const;
    YContentData& Edit();  // don't keep the reference beyond the next copy
    void SetText(YString text) { Edit().SetText(std::move(text)); }
    void SetImage(YContentData::Image image, YImageFlags flags = ImageCenter);
    void SetSTML(const YString& source) { Edit().SetSTML(source); }
    // "stml" or "text", "icon" or "bitmap", "font", "alignment", "borderx", "bordery", "spacebetweentextandbitmap".
    void LoadFromXml(const YXMLItem& element);

    YString GetText() const;                           // empty for mark-up
    const YBitmap* GetBitmap(YDrawer& drawer) const;   // null unless the image is drawn in its own colours
    const YAlphaMask* GetMask(YDrawer& drawer) const;  // null unless it is tinted
    bool IsEmpty() const;
    bool CanWrap() const;  // whether more height can save width

    // All sizes include the borders.
    YSize ComputeSize(YDrawer& drawer) const;  // when nothing wraps
    int GetWidth(YDrawer& drawer) const;       // the narrowest that cuts no word
    int GetHeight(YDrawer& drawer) const;      // when nothing wraps
    int GetWidthForHeight(YDrawer& drawer, int height) const;
    int GetHeightForWidth(YDrawer& drawer, int width, int* line_width = nullptr) const;

    void Paint(YDrawer& drawer, const YRect& rect) const;  // and nothing outside it

private:
    YRect PlaceIn(YDrawer& drawer, YRect rect) const;  // what lies inside the borders

    std::shared_ptr<YContentData> data_;  // null while it has never been edited
};

// A text that never wraps.
inline YContent YLineOfText(YString text) { return {std::move(text), TextVCenter | TextSingleLine}; }
