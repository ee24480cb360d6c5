/*
 * Cuts pictures of controls out of the window's screenshot, saves them as PNG files and answers
 * img tags for the page. Both public methods end in Save, which finds a free file name and builds
 * the tag. A caption button that has no control of its own is painted into a bitmap instead. An
 * empty answer means that no file was written.
 */
#include "ui/gui/documentation/manual_pictures.h"

#include "base/core/path.h"
#include "base/core/text/format.h"
#include "base/streams/files/file_system.h"
#include "base/streams/files/programs.h"
#include "ui/graphics/bitmap.h"
#include "ui/graphics/drawer_to_bitmap.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/control/control.h"
#include "ui/gui/drawer_using_style.h"
#include "ui/gui/style.h"

namespace {

constexpr int32_t kPageWidth = 900;
// Counted in UTF-8. Many file systems allow 255 bytes for a name, and a number and ".png" still
// have to follow.
constexpr size_t kLongestName = 200;  // bytes
constexpr int32_t kMaxNamesakes = 1000;

// What a scroller hides of it is not in the screenshot.
YRect RectInWindow(const YControl& control) { return control.GetVisibleRect().Moved(control.GetWindowOrigin()); }

// With its label; of a container without a face, only what its children cover.
YRect AreaOf(const YControl& control) {
    const YRect own = RectInWindow(control);
    // The label is looked at first, so a labelled container keeps its whole area even if it has no
    // face.
    if (control.linked_control) return own.United(RectInWindow(*control.linked_control));
    if (control.GetControlType() != YControlType::Empty || control.Children().empty()) return own;
    YRect covered;
    for (const YControl* child : control.Children()) covered = covered.United(RectInWindow(*child));
    // Children that reach beyond the container are clipped to it. One without children has already
    // been answered with its own area.
    return own.Intersected(covered);
}

// Shortens by whole characters, never inside one: 150 letters of two bytes each are cut down to
// 100. Different names can become equal here, which Save has to expect.
YString FileStem(YString name) {
    name.ReplaceCharacter(u'/', {});
    while (name.UTF8().size() > kLongestName) name.Delete(name.Length() - 1, 1);
    return name;
}

}  // namespace

YString YManualPictures::SaveControlImage(const YControl& control, const YString& prefix,
                                          const YString& attributes) const {
    // The area is clipped to the screenshot, so that the copy reads only pixels that exist.
    // Without a screenshot it is empty.
    const YRect area = screenshot ? AreaOf(control).Intersected(YRect::Of(screenshot->Size())) : YRect();
    if (area.IsEmpty()) return {};
    YBitmap picture(area.Size());
    picture.CopyRect(YRect::Of(area.Size()), *screenshot, area.TopLeft());
    return Save(picture, prefix + control.GetIDPath(), attributes);
}

YString YManualPictures::SaveCaptionButtonImage(const YControl& owner, const YCaptionButton& button) const {
    if (!screenshot || screenshot->Size().IsEmpty()) return {};
    YStyle& style = owner.GetStyle();
    // If the style shows the button as a control, that is already in the screenshot.
    if (const YControl* control = style.GetCaptionButtonControl(button)) return SaveControlImage(*control);

    YMeasuringDrawer measuring(nullptr, style);
    // The content is measured first because the bitmap must have its final size before a drawer is
    // made for it. No control is bound, so both drawers use the default state.
    const YSize size = button.content.ComputeSize(measuring);
    if (size.IsEmpty()) return {};
    YBitmap picture(size);
    YDrawerUsingStyle<YDrawerToYBitmap> drawer(YStyleBinding(nullptr, style), picture);
    button.content.Paint(drawer, YRect::Of(size));
    return Save(picture, owner.GetIDPath() + "_" + button.GetID(), {});
}

YString YManualPictures::Save(const YBitmap& picture, const YString& name, const YString& attributes) const {
    const YString stem = folder_ + "/" + FileStem(name);
    // The first picture of a name has no number, its namesakes do: "gain.png", "gain0.png",
    // "gain1.png".
    const YString path = YFile::Exists(stem + ".png") ? YNumberedPicturePath(stem, kMaxNamesakes) : stem + ".png";
    picture.SavePNGFile(path);

    // The attributes follow "<img" directly, so they must be empty or begin with a space. The
    // source is relative: the page has to lie beside the "images" folder.
    YString tag = "<img" + attributes + " src=\"images/" + YPercentEncode(YFile::GetFileName(path)) + "\" ";
    // Only the width is given, so a browser keeps the proportions: 1800 by 600 is shown as 900 by
    // 300.
    if (picture.Size().width > kPageWidth) tag += YFormat("width=\"{0}\" ", kPageWidth);
    return tag + "/>";
}

YString YNumberedPicturePath(const YString& stem, int32_t count) {
    for (int32_t number = 0;; ++number) {
        YString path = stem + YString::FromInt(number) + ".png";
        // The last number is answered without a look at the disk, which ends the loop. A count of
        // 1 or less gives number 0.
        if (number + 1 >= count || !YFile::Exists(path)) return path;
    }
}
