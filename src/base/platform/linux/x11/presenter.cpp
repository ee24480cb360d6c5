/*
 * Sends parts of a picture to windows, through memory shared with the server if the connection
 * allows it, and otherwise in strips over the socket. Present chooses the way and falls back on
 * strips for good once Share has failed. PutShared fills the shared memory from front to back over
 * several calls, with used_ as the mark. PutInStrips ends with a request for a reply, kept in
 * arrival_, by which NoticeArrival learns that the server has got through the strips.
 */
#include "base/platform/linux/x11/presenter.h"

#include <sys/mman.h>
#include <sys/socket.h>
#include <unistd.h>
#include <xcb/shm.h>
#include <xcb/xcbext.h>

#include <algorithm>

namespace X11 {

namespace {

// A descriptor can only be passed over a local socket; trying it on another breaks the connection.
bool CanShareMemory(const Connection& x) {
    sockaddr_storage address{};
    socklen_t length = sizeof address;
    getsockname(xcb_get_file_descriptor(x), reinterpret_cast<sockaddr*>(&address), &length);
    // If getsockname fails, the family is still zero, and the memory isn't shared.
    if (address.ss_family != AF_UNIX || !x.Has(xcb_shm_id)) return false;
    const auto version = Await(x, xcb_shm_query_version_reply, xcb_shm_query_version(x));
    // Attaching by descriptor came with version 1.2 of the extension.
    return version && (version->major_version > 1 || version->minor_version >= 2);
}

size_t Area(YPixelRect part) { return static_cast<size_t>(part.width) * static_cast<size_t>(part.height); }

// Opaque, for a window that has alpha.
void Pack(YPixelView picture, YPixelRect part, uint32_t* target) {
    for (ptrdiff_t y = part.y; y < part.y + part.height; ++y) {
        // With a stride of 800, a part at 10, 2 starts at pixel 1610. The target has no gaps
        // between rows, so its stride is the part's width.
        const uint32_t* row = picture.pixels + y * picture.stride + part.x;
        target = std::transform(row, row + part.width, target, [](uint32_t pixel) { return pixel | 0xFF000000; });
    }
}

}  // namespace

Presenter::Presenter(const Connection& x) : x_(x), can_share_(CanShareMemory(x)) {}

void Presenter::Present(xcb_window_t window, YPixelView picture, YPixelRect part) {
    if (part.width < 1 || part.height < 1) return;
    if (context_ == XCB_NONE) {  // on a pixmap, since the window may be gone already
        const xcb_pixmap_t sample = xcb_generate_id(x_);
        xcb_create_pixmap(x_, x_.depth, sample, x_.root, 1, 1);
        context_ = xcb_generate_id(x_);
        // A graphics context fits any drawable of the same root and depth, so this one is kept for
        // later calls.
        xcb_create_gc(x_, context_, sample, 0, nullptr);
        xcb_free_pixmap(x_, sample);
    }
    // Makes room for the whole picture, not just the part, so that other parts of it need no new
    // memory: 800 by 600 takes 480,000 pixels.
    if (can_share_ && Area(part) > capacity_) can_share_ = Share(Area({0, 0, picture.width, picture.height}));
    if (can_share_) {
        PutShared(window, picture, part);
    } else {
        PutInStrips(window, picture, part);
    }
    xcb_flush(x_);
}

bool Presenter::Share(size_t pixels) {
    Unshare();
    const size_t bytes = pixels * sizeof(uint32_t);
    const int file = memfd_create("pixels", MFD_CLOEXEC);
    if (file < 0) return false;
    const bool sized = ftruncate(file, static_cast<off_t>(bytes)) == 0;
    void* memory = sized ? mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_SHARED, file, 0) : MAP_FAILED;
    if (memory == MAP_FAILED) {
        close(file);
        return false;
    }
    shared_ = static_cast<uint32_t*>(memory);
    capacity_ = pixels;
    segment_ = xcb_generate_id(x_);
    // Checked, which costs a round trip, since a refusal must be known before the memory is used.
    // The last argument lets the server only read.
    const Reply<xcb_generic_error_t> refusal(  // XCB closes the file
        xcb_request_check(x_, xcb_shm_attach_fd_checked(x_, segment_, file, 1)));
    if (refusal) Unshare();
    return !refusal;
}

void Presenter::Unshare() {
    if (!shared_) return;
    // The server works in order, so it has read the earlier pictures before it detaches, and its
    // own mapping outlasts ours until then.
    xcb_shm_detach(x_, segment_);
    munmap(shared_, capacity_ * sizeof(uint32_t));
    shared_ = nullptr;
    capacity_ = used_ = 0;
}

void Presenter::PutShared(xcb_window_t window, YPixelView picture, YPixelRect part) {
    // The server reads the memory some time after the request, so the start can be written again
    // only after Sync. With 480,000 pixels, 400,000 of them used, a part of 100,000 has to wait.
    if (used_ + Area(part) > capacity_) {
        x_.Sync();
        used_ = 0;
    }
    Pack(picture, part, shared_ + used_);
    const auto width = static_cast<uint16_t>(part.width), height = static_cast<uint16_t>(part.height);
    xcb_shm_put_image(x_, window, context_, width, height, 0, 0, width, height, static_cast<int16_t>(part.x),
                      static_cast<int16_t>(part.y), x_.depth, XCB_IMAGE_FORMAT_Z_PIXMAP, 0, segment_,
                      static_cast<uint32_t>(used_ * sizeof(uint32_t)));
    used_ += Area(part);
}

void Presenter::PutInStrips(xcb_window_t window, YPixelView picture, YPixelRect part) {
    constexpr int32_t kStripPixels = 60'000;  // fits a request on every server
    // A part 800 wide goes 75 rows at a time, so 200 rows make strips of 75, 75 and 50.
    const int32_t rows = kStripPixels / part.width;
    std::vector<uint32_t> packed(kStripPixels);
    for (int32_t done = 0; done < part.height; done += rows) {
        const YPixelRect strip{part.x, part.y + done, part.width, std::min(rows, part.height - done)};
        Pack(picture, strip, packed.data());
        xcb_put_image(x_, XCB_IMAGE_FORMAT_Z_PIXMAP, window, context_, static_cast<uint16_t>(strip.width),
                      static_cast<uint16_t>(strip.height), static_cast<int16_t>(strip.x), static_cast<int16_t>(strip.y),
                      0, x_.depth, static_cast<uint32_t>(Area(strip) * sizeof(uint32_t)),
                      reinterpret_cast<const uint8_t*>(packed.data()));
    }
    // The newest strips are the ones to wait for. A former reply, still due, is given up so that
    // it doesn't stay in XCB.
    if (IsSending()) xcb_discard_reply(x_, arrival_.sequence);
    arrival_ = xcb_get_input_focus(x_);
}

void Presenter::NoticeArrival() {
    void* reply = nullptr;
    // Doesn't block. An error counts as an arrival too: reply is then null, which free accepts.
    if (!IsSending() || !xcb_poll_for_reply(x_, arrival_.sequence, &reply, nullptr)) return;
    std::free(reply);
    arrival_ = {};
}

}  // namespace X11
