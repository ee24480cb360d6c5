/*
 * Tests the X11 side of YDisplay against a running X server: monitors, window places, the pointer,
 * pictures, keys passed to a host, and drags. The tests change the server through command-line
 * tools or connections of their own and then wait with Soon, which keeps reading the display's
 * events until a condition holds. The server is shared between the tests, so several of them put
 * back what they changed. The last test needs no server and checks how a list of dropped addresses
 * is read.
 */
#include <gmock/gmock.h>

#include "base/platform/linux/x11/uri_list.h"
#include "support/desktop/x_desktop.h"
#include "support/eventually.h"

namespace {

using testing::ElementsAre;

class Display : public testing::Test {
protected:
    template <typename Condition>
    bool Soon(Condition condition) {
        // Reads all waiting events before each look at the condition, and counts in placed those
        // that report a new place.
        return Eventually([&] {
            while (const auto event = display->NextEvent()) placed += event->kind == YDisplayEvent::Kind::Configured;
            return condition();
        });
    }

    XDesktop& desktop = XDesktop::Get();
    std::unique_ptr<YDisplay> display = YDisplay::Connect();
    int placed = 0;
};

TEST_F(Display, KnowsTheMonitorsAlsoAfterAChange) {
    EXPECT_EQ(display->WorkArea({}), (YPixelRect{0, 0, 1600, 1000}));
    XDesktop::Run(
        "xrandr --setmonitor left 600/100x1000/100+0+0 screen --setmonitor '*right' 1000/100x800/100+600+0 none");
    XDesktop::Run("xprop -root -f _NET_WORKAREA 32c -set _NET_WORKAREA 0,30,1600,970");
    // The asterisk made right the primary monitor. Its x is expected when no point is given,
    // although 0,0 lies on left.
    EXPECT_TRUE(Soon([&] { return display->WorkArea({}).x == 600; }));
    // Neither this point nor the next lies on a monitor, so the nearest one is expected: left for
    // this one, right for 1500,900, which is 100 pixels below it.
    EXPECT_EQ(display->WorkArea(YPixelPoint{-50, 2000}).width, 600);
    EXPECT_EQ(display->WorkArea(YPixelPoint{1500, 900}).width, 1000);
    XDesktop::Run("xrandr --delmonitor left --delmonitor right");

    // Four numbers for each virtual desktop, so the current desktop selects the first or the
    // second group.
    XDesktop::Run("xprop -root -f _NET_WORKAREA 32c -set _NET_WORKAREA 0,30,1600,970,0,50,1600,950");
    EXPECT_TRUE(Soon([&] { return display->WorkArea({}) == YPixelRect{0, 30, 1600, 970}; }));
    XDesktop::Run("xprop -root -f _NET_CURRENT_DESKTOP 32c -set _NET_CURRENT_DESKTOP 1");
    EXPECT_TRUE(Soon([&] { return display->WorkArea({}) == YPixelRect{0, 50, 1600, 950}; }));
    // Properties of the root window outlast the test.
    XDesktop::Run("xprop -root -f _NET_CURRENT_DESKTOP 32c -set _NET_CURRENT_DESKTOP 0");
}

TEST_F(Display, AWindowIsWhereItWasLastPutUntilSomebodyElseMovesIt) {
    const auto window = display->CreateWindow({100, 100, 200, 100});
    const auto id = static_cast<xcb_window_t>(window->Handle());
    window->Show();
    ASSERT_TRUE(Soon([&] { return desktop.IsShown(id); }));
    for (int i = 1; i <= 50; ++i) {
        const YPixelRect wanted{100 + i, 100, 200 + i / 2, 100};
        window->SetRect(wanted);
        // Handles once whatever has arrived. Late news of an earlier place must not replace the
        // rectangle set last.
        Soon([] { return true; });
        ASSERT_EQ(window->Rect(), wanted);
    }
    EXPECT_TRUE(Soon([&] { return desktop.Rect(id) == window->Rect(); }));
    // The window's own moves are not reported as placements; only the move by another program
    // below is.
    EXPECT_EQ(placed, 0);
    XDesktop::User("windowmove " + std::to_string(id) + " 400 300");
    // The width is the last one set, 200 + 50 / 2 = 225.
    EXPECT_TRUE(Soon([&] { return placed > 0 && window->Rect() == YPixelRect{400, 300, 225, 100}; }));

    window->Minimize();
    EXPECT_TRUE(Soon([&] { return window->IsMinimized(); }));
    window->Show();
    EXPECT_TRUE(Soon([&] { return !window->IsMinimized() && desktop.IsShown(id); }));
}

TEST_F(Display, AClickThatWaitedWhileThePointerWasMovedIsWhereThePointerIs) {
    const auto window = display->CreateWindow({100, 100, 400, 400});
    window->Show();
    ASSERT_TRUE(Soon([&] { return desktop.IsShown(static_cast<xcb_window_t>(window->Handle())); }));
    XDesktop::User(XDesktop::MoveTo({200, 200}) + "click 1");
    window->MovePointer({150, 100});
    std::vector<YPixelPoint> places;
    // Soon would read the button events and drop them, so the events are read here. One click
    // gives two, the press and the release.
    EXPECT_TRUE(Eventually([&] {
        while (const auto event = display->NextEvent()) {
            if (event->button) places.push_back(event->on_screen);
        }
        return places.size() == 2;
    }));
    // Both are expected where the pointer ended, at 200 + 150 and 200 + 100, and not at 200,200
    // where the click was made.
    EXPECT_THAT(places, testing::Each(YPixelPoint{350, 300}));
}

TEST_F(Display, PresentsPartsInOrderAndWithinTheShape) {
    const auto window = display->CreateWindow({50, 50, 400, 400});
    window->SetRole({.menu = true});
    window->SetShape(std::array{YPixelRect{0, 0, 400, 390}});
    window->Show();
    std::vector<uint32_t> pixels(400 * 400);
    for (int32_t i = 0; i < 20; ++i) {
        std::ranges::fill(pixels, 0x102000 + i);
        // Picture i covers all from i,i to the lower right corner, so the pixel at i,i keeps the
        // colour of picture i, and the rest ends with that of picture 19. Parts presented out of
        // order would show in the diagonal checked below.
        window->Present({pixels.data(), 400, 400, 400}, {i, i, 400 - i, 400 - i});
    }
    EXPECT_TRUE(Soon([&] { return desktop.Pixel({100, 100}) == 0x102000 + 19; }));
    for (int32_t i = 0; i < 20; ++i) EXPECT_EQ(desktop.Pixel({50 + i, 50 + i}), 0x102000u + i);
    // Row 445 of the screen is row 395 of the window, below the 390 rows of its shape.
    EXPECT_NE(desktop.Pixel({100, 445}), 0x102000u + 19);
}

TEST_F(Display, ShowsOpaquePicturesOnScreensOfOtherDepthsAndTellsWhenTheyHaveArrived) {
    const std::string former = getenv("DISPLAY");
    for (const char* screen : {"640x480x30", "640x480x16"}) {
        SCOPED_TRACE(screen);
        // Without the MIT-SHM extension the picture cannot go through shared memory and has to be
        // sent over the connection.
        const std::string server = XDesktop::StartServer({"-screen", "0", screen, "-extension", "MIT-SHM"});
        setenv("DISPLAY", server.c_str(), 1);
        // Soon reads from this member, so it must belong to the new server. The window of the pass
        // before is already destroyed, being local to the loop.
        display = YDisplay::Connect();
        ASSERT_TRUE(display);
        const auto window = display->CreateWindow({0, 0, 400, 400});
        window->SetRole({.menu = true});
        window->Show();
        const std::vector<uint32_t> pixels(400 * 400, 0x00102030);
        window->Present({pixels.data(), 400, 400, 400}, {0, 0, 400, 400});
        EXPECT_TRUE(display->IsSendingPicture());
        EXPECT_TRUE(Soon([&] { return !display->IsSendingPicture(); }));
        const X11::Connection x;
        // Reads the last pixel of the picture, at its lower right corner. The pixels were given
        // with an alpha of 0 and must come back with FF, that is, opaque.
        const auto image = X11::Await(x, xcb_get_image_reply,
                                      xcb_get_image(x, XCB_IMAGE_FORMAT_Z_PIXMAP,
                                                    static_cast<xcb_window_t>(window->Handle()), 399, 399, 1, 1, ~0u));
        ASSERT_TRUE(image);
        EXPECT_EQ(*reinterpret_cast<const uint32_t*>(xcb_get_image_data(image.get())), 0xFF102030);
    }
    setenv("DISPLAY", former.c_str(), 1);
}

// Their toolkits drop an event that names another window than the one that listens. GTK 3 shows no event mask for keys.
TEST_F(Display, PassesKeysToTheNearestWindowOfTheHostThatListensElseToItsTopLevel) {
    const X11::Connection host;
    const auto create = [&](xcb_window_t parent, uint32_t events) {
        const xcb_window_t id = xcb_generate_id(host);
        xcb_create_window(host, XCB_COPY_FROM_PARENT, id, parent, 0, 0, 300, 200, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                          XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
        host.Sync();
        return id;
    };
    const xcb_window_t top_level = create(host.root, XCB_EVENT_MASK_KEY_PRESS), around_ours = create(top_level, 0);
    const xcb_window_t listens_too = create(around_ours, XCB_EVENT_MASK_KEY_PRESS);
    const xcb_window_t without_mask = create(host.root, 0), within_it = create(without_mask, 0);
    const auto editor = display->CreateWindow({0, 0, 200, 100});
    // Pairs of the window around the editor and the one that should get the key. around_ours does
    // not listen, so the key goes up to top_level; listens_too takes it itself; above within_it
    // nobody listens, which leaves the top level, without_mask.
    for (const auto& [parent, expected] : {std::pair{top_level, top_level},
                                           {around_ours, top_level},
                                           {listens_too, listens_too},
                                           {within_it, without_mask}}) {
        editor->Embed(parent);
        editor->PassKeyToHost({.kind = YDisplayEvent::Kind::KeyDown, .scan_code = 65});
        X11::Reply<xcb_generic_event_t> event;
        ASSERT_TRUE(Soon([&] {
            event.reset(xcb_poll_for_event(host));
            // Events sent by a program carry an extra flag in their type, which is masked out
            // before comparing. Other events are dropped.
            return event && (event->response_type & ~X11::kSentFlag) == XCB_KEY_PRESS;
        }));
        EXPECT_EQ(reinterpret_cast<xcb_key_press_event_t&>(*event).event, expected);
        EXPECT_EQ(reinterpret_cast<xcb_key_press_event_t&>(*event).detail, 65);
    }
}

// A host on GTK 2 forwards a drag as its own, and ends if it is answered after the desktop has left.
TEST_F(Display, RefusesADragFromTheDesktopsProgramThatAHostForwards) {
    // Separate connections play the window manager, the host and another program. Atoms belong to
    // the server, so those of host serve all three.
    const X11::Connection manager, host, program;
    const X11::Atoms& atoms = host.atoms;
    const auto create = [](const X11::Connection& x) {
        const xcb_window_t id = xcb_generate_id(x);
        xcb_create_window(x, 0, id, x.root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, 0, 0, nullptr);
        x.Sync();
        return id;
    };
    const xcb_window_t managers = create(manager), hosts = create(host), programs = create(program);
    // Kept to be put back at the end, because the tests share the desktop. Throws if no window
    // manager has announced itself.
    const xcb_window_t former = host.Numbers(host.root, atoms.net_supporting_wm_check).at(0);
    const auto name_manager = [&](xcb_window_t window) {
        host.SetNumbers(host.root, atoms.net_supporting_wm_check, XCB_ATOM_WINDOW, {window});
        host.Sync();
    };
    name_manager(managers);
    const auto window = display->CreateWindow({0, 0, 200, 100});
    const auto id = static_cast<xcb_window_t>(window->Handle());

    // Plays a drag over the window: owner holds the drag selection, while x sends the messages and
    // names source as where they come from. True if the answer accepts the drag; no answer in time
    // counts as a refusal.
    const auto is_taken = [&](const std::string& desktops_name, const X11::Connection& owner, xcb_window_t owns,
                              const X11::Connection& x, xcb_window_t source) {
        manager.SetBytes(managers, atoms.net_wm_name, atoms.utf8_string, desktops_name);
        xcb_set_selection_owner(owner, owns, atoms.dnd_selection, XCB_CURRENT_TIME);
        // The server keeps no order between connections, so the name and the owner must have
        // arrived before x sends anything.
        for (const X11::Connection* each : {&manager, &owner}) each->Sync();
        // The highest byte holds the version of the drag protocol, 5.
        x.Send(id, id, atoms.dnd_enter, {source, 5u << 24, atoms.uri_list});
        // The position is packed as x in the upper and y in the lower 16 bits, here 50,50.
        x.Send(id, id, atoms.dnd_position, {source, 0, 50u << 16 | 50, 0, atoms.dnd_action_copy});
        x.Sync();
        X11::Reply<xcb_generic_event_t> answer;
        Soon([&] {
            answer.reset(xcb_poll_for_event(x));
            return answer && (answer->response_type & ~X11::kSentFlag) == XCB_CLIENT_MESSAGE;
        });
        return answer && reinterpret_cast<xcb_client_message_event_t&>(*answer).data.data32[1] & 1;
    };
    // Refused only when GNOME Shell's own drag comes from another window than its own. Each case
    // below changes one part of this: the sender, the owner of the selection, or the name of the
    // desktop.
    EXPECT_FALSE(is_taken("GNOME Shell", manager, managers, host, hosts));
    EXPECT_TRUE(is_taken("GNOME Shell", manager, managers, manager, managers));
    EXPECT_TRUE(is_taken("GNOME Shell", program, programs, host, hosts));
    EXPECT_TRUE(is_taken("KWin", manager, managers, host, hosts));
    name_manager(former);
}

TEST(DroppedAddresses, OnlyPlainPathsOfThisMachineAreTaken) {
    // Taken are addresses with no host or with localhost, also with a single slash and without a
    // final line break. %20 and %21 are decoded, while the incomplete %2 stays as it is. The note,
    // the other machine, http, the encoded zero byte, the relative path and the empty one are left
    // out.
    EXPECT_THAT(X11::LocalFilesOf("# note\r\nfile:///a%20b\r\nfile://localhost/c\nfile:/d%2\r\nfile://elsewhere/e\r\n"
                                  "http://x/f\r\nfile:///g%00h\r\nfile:relative\r\nfile://\r\nfile:///i%21"),
                ElementsAre("/a b", "/c", "/d%2", "/i!"));
}

}  // namespace
