/*
 * Starts a virtual X server with a window manager, plays the user through xdotool, and reads
 * windows and pixels back over one xcb connection. The first Get builds all this, and its order
 * matters: DISPLAY is set before the connection is opened and before openbox and xdotool start,
 * since they find the server through it. Input ends with Settle, which waits until the manager has
 * caught up. The questions about windows ask the server anew each time, and a window that is gone
 * gives an empty answer, not an error.
 */
#include "support/desktop/x_desktop.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <unistd.h>
#include <xcb/xtest.h>

#include <mutex>
#include <stdexcept>

#include "support/eventually.h"

using X11::Await;

namespace {

// It ends with the thread that starts it, however that ends.
void StartServant(std::vector<const char*> arguments) {
    arguments.push_back(nullptr);
    // The parent goes on at once and learns nothing of a failed start; callers notice that by
    // waiting for a sign of life.
    if (fork() != 0) return;
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    const int nowhere = open("/dev/null", O_WRONLY);
    dup2(nowhere, STDOUT_FILENO);
    dup2(nowhere, STDERR_FILENO);
    execvp(arguments[0], const_cast<char**>(arguments.data()));
    // Reached only when execvp fails. Returning would let the child run the tests a second time,
    // and exit would run the parent's cleanup in it.
    _exit(127);
}

}  // namespace

// Xvfb chooses a free display itself and writes its number and a newline to the given descriptor
// once it is ready: "7\n" becomes ":7". The pipe is inherited under the same number, which is why
// that can be passed as text.
std::string XDesktop::StartServer(std::vector<const char*> options) {
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("There is no pipe.");
    const std::string answer = std::to_string(ends[1]);
    options.insert(options.begin(), {"Xvfb", "-displayfd", answer.c_str(), "-noreset", "-extension", "GLX"});
    StartServant(options);
    // While this end stayed open here, the read below would wait forever for a server that has
    // died; now it meets the end of the pipe, and the name stays ":".
    close(ends[1]);
    std::string name = ":";
    for (char digit; read(ends[0], &digit, 1) == 1 && digit != '\n';) name += digit;
    close(ends[0]);
    if (name == ":") throw std::runtime_error("Xvfb doesn't start.");
    return name;
}

#ifdef __SANITIZE_ADDRESS__
// The emulated OpenGL driver doesn't free the errors that it gets for a window that is gone.
extern "C" [[gnu::visibility("default")]] const char* __lsan_default_suppressions() { return "leak:libxcb.so"; }
#endif

XDesktop& XDesktop::Get() {
    static XDesktop desktop;
    return desktop;
}

XDesktop::XDesktop() {
    setenv("DISPLAY", StartServer({"-screen", "0", "1600x1000x24"}).c_str(), 1);
    setenv("LP_NUM_THREADS", "0", 1);  // the thread sanitizer finds races among the emulated OpenGL driver's threads
#ifdef __SANITIZE_ADDRESS__
    // Unloaded with its last context, that driver would leave what its globals hold as leaks.
    dlopen("/usr/lib/x86_64-linux-gnu/dri/swrast_dri.so", RTLD_LAZY | RTLD_NODELETE);
#endif
    x_ = std::make_unique<X11::Connection>();
    unmapped_ = xcb_generate_id(*x_);
    xcb_create_window(*x_, 0, unmapped_, x_->root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, 0, 0, nullptr);
    // It manages windows only when it has begun to run its start-up command.
    StartServant({"openbox", "--sm-disable", "--startup", "xprop -root -f READY 8s -set READY yes"});
    const xcb_atom_t ready = X11::AwaitAtom(*x_, X11::AskAtom(*x_, "READY"));
    // The start-up command sets this property on the root window, so any content in it means that
    // openbox is running.
    if (!Eventually([&] { return !x_->Bytes(x_->root, ready).empty(); })) {
        throw std::runtime_error("openbox doesn't start.");
    }
    Run("xdotool key Shift_L");  // at the server's first key, openbox lets go of its shortcuts and takes them anew
    Settle();
}

std::string XDesktop::Run(const std::string& command) {
    FILE* program = popen(command.c_str(), "r");
    std::string output;
    for (int c; program && (c = fgetc(program)) != EOF;) output += static_cast<char>(c);
    // pclose waits for the program to end, so its effects on the server have been requested when
    // Run returns.
    if (!program || pclose(program) != 0) throw std::runtime_error(command + " has failed.");
    return output;
}

// The manager holds the pointer at each press, but not the keyboard.
void XDesktop::User(const std::string& commands) {
    // Splits the commands at the first key or text after a press. "click 1 key Return" runs "click
    // 1", settles, and then calls itself with " key Return", where no press is left and all runs
    // at once. Without a press, both positions are npos and nothing is split.
    const size_t press = std::min(commands.find("click "), commands.find("mousedown "));
    const size_t keys = std::min(commands.find(" key", press), commands.find(" type ", press));
    const bool typed = commands.find("type ") < press;  // all that follows is text
    Run("xdotool " + (typed ? commands : commands.substr(0, keys)));
    Get().Settle();
    if (!typed && keys != commands.npos) User(commands.substr(keys));
}

void XDesktop::DoubleClick(int button) {
    const XDesktop& desktop = Get();
    for (const uint8_t kind : {XCB_BUTTON_PRESS, XCB_BUTTON_RELEASE, XCB_BUTTON_PRESS, XCB_BUTTON_RELEASE}) {
        xcb_test_fake_input(*desktop.x_, kind, static_cast<uint8_t>(button), XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
    }
    // One question for each press: the manager may get to the second only after it has let the
    // first through.
    for (int press = 0; press < 2; ++press) desktop.Settle();
}

// It answers in turn how wide a frame would be.
void XDesktop::Settle() const {
    static std::mutex one_question;
    // All threads share the one window and its property; a second question at the same time could
    // delete the first one's answer or take it for its own.
    const std::lock_guard lock(one_question);
    const auto atom = [this](std::string_view name) { return X11::AwaitAtom(*x_, X11::AskAtom(*x_, name)); };
    const xcb_atom_t answer = atom("_NET_FRAME_EXTENTS");
    // An answer left from the last time would end the wait below at once.
    xcb_delete_property(*x_, unmapped_, answer);
    x_->Send(x_->root, unmapped_, atom("_NET_REQUEST_FRAME_EXTENTS"), {}, XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT);
    if (!Eventually([&] { return !x_->Bytes(unmapped_, answer).empty(); })) {
        throw std::runtime_error("openbox doesn't answer.");
    }
}

std::string XDesktop::MoveTo(YPixelPoint point) {
    return "mousemove " + std::to_string(point.x) + " " + std::to_string(point.y) + " ";
}

std::vector<xcb_window_t> XDesktop::Children(xcb_window_t window) const {
    const auto tree = Await(*x_, xcb_query_tree_reply, xcb_query_tree(*x_, window));
    if (!tree) return {};
    const xcb_window_t* children = xcb_query_tree_children(tree.get());
    return {children, children + tree->children_len};
}

std::vector<xcb_window_t> XDesktop::Named(const std::string& title) const {
    std::vector<xcb_window_t> all = {x_->root};
    // Goes through the tree level by level while the list grows. It needs the index, since
    // push_back may move the elements and would invalidate iterators.
    for (size_t i = 0; i < all.size(); ++i) {
        for (const xcb_window_t child : Children(all[i])) all.push_back(child);
    }
    std::erase_if(all, [&](xcb_window_t window) { return x_->Bytes(window, XCB_ATOM_WM_NAME) != title; });
    return all;
}

xcb_window_t XDesktop::Shown(const std::string& title) const {
    xcb_window_t top = XCB_NONE;
    // The server lists siblings from bottom to top, so the last one that is shown lies above the
    // others.
    for (const xcb_window_t window : Named(title)) top = IsShown(window) ? window : top;
    return top;
}

bool XDesktop::IsShown(xcb_window_t window) const {
    const auto state = Await(*x_, xcb_get_window_attributes_reply, xcb_get_window_attributes(*x_, window));
    // Viewable means that all its ancestors are mapped too; a mapped window within a hidden one
    // doesn't count.
    return state && state->map_state == XCB_MAP_STATE_VIEWABLE;
}

YPixelRect XDesktop::Rect(xcb_window_t window) const {
    const auto size = Await(*x_, xcb_get_geometry_reply, xcb_get_geometry(*x_, window));
    const auto origin = x_->OriginOf(window);
    // Size and origin are two questions, and the window may vanish between them; then the
    // rectangle is empty.
    return size && origin ? YPixelRect{origin->x, origin->y, size->width, size->height} : YPixelRect{};
}

YPixelPoint XDesktop::At(xcb_window_t window, int x, int y) const {
    const YPixelRect rect = Rect(window);
    return {rect.x + x, rect.y + y};
}

uint32_t XDesktop::Pixel(YPixelPoint point) const {
    const auto image = Await(*x_, xcb_get_image_reply,
                             xcb_get_image(*x_, XCB_IMAGE_FORMAT_Z_PIXMAP, x_->root, static_cast<int16_t>(point.x),
                                           static_cast<int16_t>(point.y), 1, 1, ~0u));
    // The mask drops the byte that a depth of 24 leaves unused. Without an image the result is 0,
    // the same as black.
    return image ? *reinterpret_cast<const uint32_t*>(xcb_get_image_data(image.get())) & 0xFFFFFF : 0;
}

xcb_window_t XDesktop::Focus() const {
    const auto reply = Await(*x_, xcb_get_input_focus_reply, xcb_get_input_focus(*x_));
    return reply ? reply->focus : XCB_NONE;
}

bool XDesktop::IsPointerGrabbed() const {
    const auto reply = Await(*x_, xcb_grab_pointer_reply,
                             xcb_grab_pointer(*x_, 0, x_->root, 0, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC, XCB_NONE,
                                              XCB_NONE, XCB_CURRENT_TIME));
    // The only way to learn of a grab is to try one, so a successful try must be given back at
    // once. When another client holds the pointer, this does nothing.
    xcb_ungrab_pointer(*x_, XCB_CURRENT_TIME);
    x_->Sync();
    return reply && reply->status != XCB_GRAB_STATUS_SUCCESS;
}
