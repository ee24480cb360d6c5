/*
 * Reads the attributes and images of a style's package for the code that builds tables from them.
 * Pixels and zooms are clamped as they are read, and most readers have a fallback for what is
 * missing, so that an incomplete description can still be used.
 */
#include "ui/styles/description.h"

#include "base/core/boundary.h"
#include "ui/graphics/alpha_mask.h"

const YXMLItem& YChildOrEmpty(const YXMLItem& element, const YString& name) {
    // One static element stands in for each missing child, so the reference stays valid after the
    // call and lookups can be chained without null checks.
    static const YXMLItem empty;
    const YXMLItem* child = element.FindSubItem(name);
    return child ? *child : empty;
}

bool YHasAttribute(const YXMLItem& element, const YString& name) { return element.FindAttributeIndex(name) >= 0; }

int YReadPixels(const YXMLItem& element, const YString& name, int fallback) {
    // The fallback isn't clamped, which lets YListStylesForScreen pass INT32_MAX for no limit.
    return YHasAttribute(element, name) ? YReadRequiredPixels(element, name) : fallback;
}

int YReadRequiredPixels(const YXMLItem& element, const YString& name) {
    constexpr int64_t kMaxPixels = 32767;
    // Clamped in 64 bits, before the cast: 3000000000 gives 32767, while casting first would make
    // it negative and give -32767.
    return static_cast<int>(std::clamp(element.GetRequiredAttribute(name).ToInteger(), -kMaxPixels, kMaxPixels));
}

uint8_t YReadByte(const YXMLItem& element, const YString& name, uint8_t fallback) {
    // Larger numbers wrap instead of being clamped: 300 gives 44, and -1 gives 255.
    return YHasAttribute(element, name) ? static_cast<uint8_t>(element.GetAttribute(name).ToInteger()) : fallback;
}

double YReadReal(const YXMLItem& element, const YString& name, double fallback) {
    return YHasAttribute(element, name) ? element.GetAttribute(name).ToDouble() : fallback;
}

double YReadZoom(const YXMLItem& element, const YString& name) {
    const YString text = element.GetAttribute(name);
    const double zoom = text.ToDouble();
    const bool is_number = zoom != 0 || text.Find("0") == 0;  // what is none, or none that is finite, reads as 0 too
    // "0" is a number and is raised to 0.5, "9" is lowered to 4, and "abc" gives 1.
    return is_number ? std::clamp(zoom, 0.5, 4.0) : 1;
}

YBitmap YLoadStyleBitmap(const YResources& package, const YString& id) {
    if (!package.HasResource(id)) return YBitmap({1, 1}, kYTransparent);
    YMemoryStream file = package.GetResource(id).OpenStream();
    YBitmap bitmap;
    try {
        bitmap.LoadTGA(file);
    } catch (const YException&) {
        // The failed attempt has moved the read position, and the JPEG has to be read from the
        // start.
        file.Seek(0);
        bitmap.LoadJPEG(file);
    }
    return bitmap;
}

YAlphaMask YLoadStyleMask(const YResources& package, const YString& id) {
    YAlphaMask mask;
    // The lookup is inside the guard too, so a missing mask is treated like a broken one and
    // loading goes on. YLoadStyleBitmap lets a broken image throw.
    YGuardBoundary([&] {
        YMemoryStream file = package.GetResource(id).OpenStream();
        mask.Load(file);
        mask.BuildSpans();
    });
    return mask;
}
