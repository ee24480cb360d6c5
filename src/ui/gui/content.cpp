#include "ui/gui/content.h"

#include "base/streams/xml/xml_item.h"
#include "base/values/content.h"
#include "ui/graphics/alpha_mask.h"
#include "ui/graphics/text/aligned_text.h"
#include "ui/graphics/text/font.h"
#include "ui/gui/markup/stml.h"

namespace {

// The text and the image of a content, in the room inside its borders.
class TextAndImage {
public:
    TextAndImage(const YContent& content, YDrawer& drawer)
        : data_(content.Data()),
          drawer_(drawer),
          text_(content.GetText()),
          font_(data_.HasText() ? &drawer.GetFont(data_.font) : nullptr),
          bitmap_(content.GetBitmap(drawer)),
          mask_(content.GetMask(drawer)),
          beside_(data_.arrangement == YImageArrangement::Left || data_.arrangement == YImageArrangement::Right) {
        if (bitmap_) image_ = bitmap_->Size();
        if (mask_) image_ = mask_->Size();
        if (data_.HasText() && data_.HasImage()) {
            const int least = drawer.GetMetric(beside_ ? YStdMetric::XSpaceInContent : YStdMetric::YSpaceInContent);
            gap_ = std::max(data_.space_between_text_and_image, least);
        }
    }

    YSize ComputeSize() const {
        if (!font_) return image_;
        return WithImage(text_.IsEmpty() ? YSize{0, font_->LineHeight()} : font_->MeasureText(text_));
    }

    int GetWidth() const {
        if (!font_) return image_.width;
        const bool single_line = data_.text_flags & TextSingleLine;
        const int width =
            single_line ? font_->MeasureText(text_).width : YAlignedText::GetLongestWordWidth(*font_, text_);
        return WithImage({width, 0}).width;
    }

    int GetHeight() const { return font_ ? WithImage(font_->MeasureText(text_)).height : image_.height; }

    int GetWidthForHeight(int height) const {
        if (text_.IsEmpty()) return image_.width;
        if (!beside_) height -= image_.height + gap_;
        return WithImage({YAlignedText::GetWidthForHeight(*font_, text_, height, data_.text_flags), 0}).width;
    }

    YSize GetSizeForWidth(int width) const {
        if (text_.IsEmpty()) return image_;
        if (beside_) width -= image_.width + gap_;
        const YRect column = YRect::Of({width, YAlignedText::kUnbounded.Height()});
        return WithImage(YAlignedText(*font_, text_, column, data_.text_flags).Size());
    }

    void Paint(const YRect& rect, YColor text_color) const {
        YRect text = rect, image = rect;
        if (data_.HasText() && data_.HasImage()) Divide(text, image);
        if (font_) drawer_.AlignedTextOut(*font_, text, text_, data_.text_flags, text_color);
        if (bitmap_) {
            // A picture fades with the shapes of a disabled control.
            const uint8_t opacity = drawer_.GetColor(YStdColor::Shape).Faded(data_.image_alpha).a;
            YBlitBitmapFitted(drawer_, image, *bitmap_, YRect::Of(image_), data_.image_flags, opacity,
                              YColorOp::Alphablend);
        } else if (mask_) {
            const YColor tint = drawer_.GetColor(data_.image_color).Faded(data_.image_alpha);
            YDrawBitmapFitted(drawer_, image, *mask_, YRect::Of(image_), data_.image_flags, tint);
        }
    }

private:
    YSize WithImage(YSize text) const {
        if (beside_) return {image_.width + gap_ + text.width, std::max(image_.height, text.height)};
        return {std::max(image_.width, text.width), image_.height + gap_ + text.height};
    }

    void Divide(YRect& text, YRect& image) const {
        switch (data_.arrangement) {
            case YImageArrangement::Right:
                image.left = image.right - image_.width + 1;
                text.right = image.left - gap_ - 1;
                break;
            case YImageArrangement::Left:
                image.right = image.left + image_.width - 1;
                text.left = image.right + gap_ + 1;
                break;
            case YImageArrangement::Below:
                image.top = image.bottom - image_.height + 1;
                text.bottom = image.top - gap_ - 1;
                break;
            case YImageArrangement::Above:
                image.bottom = image.top + image_.height - 1;
                text.top = image.bottom + gap_ + 1;
                break;
        }
    }

    const YContentData& data_;
    YDrawer& drawer_;
    YString text_;
    YFont* font_;            // null without text
    const YBitmap* bitmap_;  // at most one of these two is set
    const YAlphaMask* mask_;
    YSize image_;
    bool beside_;
    int gap_ = 0;
};

// On each side.
YSize Border(const YContentData& data, YDrawer& drawer) {
    return {data.own_border_x ? data.border.width : drawer.GetMetric(YStdMetric::XBorderInContent),
            data.own_border_y ? data.border.height : drawer.GetMetric(YStdMetric::YBorderInContent)};
}

// Narrows the span from `first` to `last` for a block of that length.
void Align(int& first, int& last, int length, bool at_start, bool at_end) {
    const int free = last - first + 1 - length;
    if (free <= 0) return;
    if (!at_start) first += at_end ? free : free / 2;
    last = first + length - 1;
}

}  // namespace

int YContentObject::GetWidth(const YContent& content, YDrawer& drawer) const {
    return ComputeSize(content, drawer).width;
}

int YContentObject::GetHeight(const YContent& content, YDrawer& drawer) const {
    return ComputeSize(content, drawer).height;
}

int YContentObject::GetWidthForHeight(const YContent& content, YDrawer& drawer, int) const {
    return GetWidth(content, drawer);
}

int YContentObject::GetHeightForWidth(const YContent& content, YDrawer& drawer, int, int& line_width) const {
    line_width = GetWidth(content, drawer);
    return GetHeight(content, drawer);
}

void YContentData::Clear() {
    YContentData cleared;
    cleared.explicit_color = explicit_color;
    cleared.border = border;
    cleared.alignment = alignment;
    *this = std::move(cleared);
}

void YContentData::SetText(YString new_text) {
    text = std::move(new_text);
    text_provider = nullptr;
}

void YContentData::SetSTML(const YString& source) {
    auto document = std::make_shared<YSTML>((text_flags & TextSingleLine) != 0);
    document->Parse(source);
    Clear();
    markup = std::move(document);
}

YContent::YContent(YString text, YTextFlags flags) {
    SetText(std::move(text));
    data_->text_flags = flags;
}

YContent::YContent(YStdIcon icon, YImageFlags flags) { SetImage(icon, flags); }
YContent::YContent(YStdBitmap bitmap, YImageFlags flags) { SetImage(bitmap, flags); }
YContent::YContent(const YBitmap* bitmap, YImageFlags flags) { SetImage(bitmap, flags); }
YContent::YContent(const YAlphaMask* mask, YImageFlags flags) { SetImage(mask, flags); }
YContent::YContent(YString text, YContentData::Image image) : YContent(std::move(text)) { SetImage(std::move(image)); }
YContent::YContent(std::shared_ptr<const YSTML> markup) { Edit().markup = std::move(markup); }

YContent::YContent(const YValueContent& content) {
    if (content.bitmap) {
        SetImage(content.bitmap);
    } else if (content.icon >= 0) {
        SetImage(static_cast<YStdIcon>(content.icon));
    }
    if (!content.text.IsEmpty() || !Data().HasImage()) SetText(content.text);
    data_->text_flags = content.text_flags;
    data_->font = static_cast<YStdFont>(content.font);
}

YContent YContent::FromSTML(const YString& source, YTextFlags flags) {
    YContent content;
    content.Edit().text_flags = flags;
    content.SetSTML(source);
    return content;
}

const YContentData& YContent::Data() const {
    static const YContentData nothing;
    return data_ ? *data_ : nothing;
}

YContentData& YContent::Edit() {
    if (data_.use_count() != 1) data_ = std::make_shared<YContentData>(Data());
    return *data_;
}

void YContent::SetImage(YContentData::Image image, YImageFlags flags) {
    Edit().image = std::move(image);
    data_->image_flags = flags;
}

void YContent::LoadFromXml(const YXMLItem& element) {
    const auto has = [&](const YString& name) { return element.FindAttributeIndex(name) >= 0; };
    const auto read_size = [&](const YString& name, int& size) {
        if (has(name)) size = static_cast<int16_t>(element.GetAttribute(name).ToInteger());
    };
    YContentData& data = Edit();
    if (has("stml")) {
        data.SetSTML(element.GetAttribute("stml"));
    } else if (has("text")) {
        data.SetText(element.GetAttribute("text"));
    }
    if (has("icon")) {
        data.image = kYStdIconNames.ParseIdentifier(element.GetAttribute("icon"));
    } else if (has("bitmap")) {
        data.image = kYStdBitmapNames.ParseIdentifier(element.GetAttribute("bitmap"));
    }
    if (has("font")) data.font = kYStdFontNames.ParseIdentifier(element.GetAttribute("font"));
    if (has("alignment")) data.alignment = YParseAlignment(element.GetAttribute("alignment"));
    read_size("borderx", data.border.width);
    read_size("bordery", data.border.height);
    read_size("spacebetweentextandbitmap", data.space_between_text_and_image);
}

YString YContent::GetText() const {
    const YContentData& data = Data();
    return data.text_provider ? data.text_provider() : data.text.value_or(YString());
}

const YBitmap* YContent::GetBitmap(YDrawer& drawer) const {
    const YContentData::Image& image = Data().image;
    if (const auto* bitmap = std::get_if<const YBitmap*>(&image)) return *bitmap;
    if (const auto* standard = std::get_if<YStdBitmap>(&image)) return drawer.GetBitmap(*standard);
    if (const auto* provider = std::get_if<YContentData::ImageProvider>(&image)) return (*provider)(*this, drawer);
    return nullptr;
}

const YAlphaMask* YContent::GetMask(YDrawer& drawer) const {
    const YContentData::Image& image = Data().image;
    if (const auto* mask = std::get_if<const YAlphaMask*>(&image)) return *mask;
    if (const auto* icon = std::get_if<YStdIcon>(&image)) return drawer.GetIcon(*icon);
    return nullptr;
}

bool YContent::IsEmpty() const {
    const YContentData& data = Data();
    return !data.paint_callback && !data.object && !data.markup && !data.HasImage() && GetText().IsEmpty();
}

bool YContent::CanWrap() const {
    const YContentData& data = Data();
    if (data.paint_callback) return false;
    if (data.object) return data.object->CanWrap();
    if (data.markup) return data.markup->CanWrap();
    return data.HasText() && !(data.text_flags & TextSingleLine);
}

YSize YContent::ComputeSize(YDrawer& drawer) const {
    const YContentData& data = Data();
    const YSize border = Border(data, drawer);
    if (data.paint_callback) return {0, 2 * border.height};
    YSize size;
    if (data.object) {
        size = data.object->ComputeSize(*this, drawer);
    } else if (data.markup) {
        size.height = data.markup->GetMinimalHeight(drawer, data.font);
        size.width = data.markup->GetWidthForHeight(drawer, size.height, data.font);
    } else {
        size = TextAndImage(*this, drawer).ComputeSize();
    }
    return size + YSize{size.width > 0 ? 2 * border.width : 0, 2 * border.height};
}

int YContent::GetWidth(YDrawer& drawer) const {
    const YContentData& data = Data();
    if (data.paint_callback) return 0;
    const int borders = 2 * Border(data, drawer).width;
    if (data.object) return borders + data.object->GetWidth(*this, drawer);
    if (data.markup) return borders + data.markup->GetMinimalWidth(drawer, data.font);
    return borders + TextAndImage(*this, drawer).GetWidth();
}

int YContent::GetHeight(YDrawer& drawer) const {
    const YContentData& data = Data();
    if (data.paint_callback) return 0;
    const int borders = 2 * Border(data, drawer).height;
    if (data.object) return borders + data.object->GetHeight(*this, drawer);
    if (data.markup) return borders + data.markup->GetMinimalHeight(drawer, data.font);
    return borders + TextAndImage(*this, drawer).GetHeight();
}

int YContent::GetWidthForHeight(YDrawer& drawer, int height) const {
    const YContentData& data = Data();
    if (data.paint_callback) return 0;
    const YSize border = Border(data, drawer);
    const int borders = 2 * border.width, inner = height - 2 * border.height;
    if (data.object) return borders + data.object->GetWidthForHeight(*this, drawer, inner);
    if (data.markup) return borders + data.markup->GetWidthForHeight(drawer, inner, data.font);
    return borders + TextAndImage(*this, drawer).GetWidthForHeight(inner);
}

int YContent::GetHeightForWidth(YDrawer& drawer, int width, int* line_width) const {
    const YContentData& data = Data();
    YSize size;
    if (!data.paint_callback) {
        const YSize border = Border(data, drawer);
        const int inner = width - 2 * border.width;
        if (data.object) {
            size.height = data.object->GetHeightForWidth(*this, drawer, inner, size.width);
        } else if (data.markup) {
            size.height = data.markup->GetHeightForWidth(drawer, inner, &size.width, data.font);
        } else {
            size = TextAndImage(*this, drawer).GetSizeForWidth(inner);
        }
        size = size + border + border;
    }
    if (line_width) *line_width = size.width;
    return size.height;
}

YRect YContent::PlaceIn(YDrawer& drawer, YRect rect) const {
    const YAlignment alignment = Data().alignment;
    if (alignment != YAlignment::LeftTop && alignment != YAlignment::Fill) {
        const int height = GetHeightForWidth(drawer, rect.Width());
        Align(rect.left, rect.right, GetWidthForHeight(drawer, height), YTouches(alignment, YAlignment::Left),
              YTouches(alignment, YAlignment::Right));
        Align(rect.top, rect.bottom, height, YTouches(alignment, YAlignment::Top),
              YTouches(alignment, YAlignment::Bottom));
    }
    const YSize border = Border(Data(), drawer);
    return rect.Deflated(border.width, border.height);
}

void YContent::Paint(YDrawer& drawer, const YRect& rect) const {
    const YClipScope clip(drawer, rect);
    if (!clip) return;
    const YContentData& data = Data();
    const YRect inner = PlaceIn(drawer, rect);
    if (data.paint_callback) return data.paint_callback(*this, drawer, inner);
    if (data.object) return data.object->Paint(*this, drawer, inner);

    const bool own_color = data.color == kYExplicitColor;
    const YColor color = (own_color ? data.explicit_color : drawer.GetColor(data.color)).Faded(data.alpha);
    if (data.markup) {
        data.markup->PaintContent(drawer, inner, data.font, own_color ? std::optional(color) : std::nullopt);
    } else {
        TextAndImage(*this, drawer).Paint(inner, color);
    }
}
