/*
 * Checks YClipboard against a real X server and other clients of it: xclip, a slow owner that
 * sends its text in pieces, and a program that keeps what was copied. The fixture starts one
 * server for all its tests and names it in DISPLAY, which the child processes inherit. The tests
 * share that clipboard, so each puts there what it needs. The last test works without the fixture
 * and without a display, where text has to stay within the process.
 */
#include "base/streams/clipboard.h"

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <atomic>
#include <csignal>
#include <cstdlib>

#include "base/platform/linux/x11/connection.h"
#include "base/streams/command.h"
#include "base/streams/documents.h"
#include "base/streams/failure.h"
#include "base/streams/temporary_folder.h"
#include "support/eventually.h"

namespace {

// A display of the test's own, so that nobody's clipboard is touched.
class Clipboard : public testing::Test {
protected:
    // With -displayfd the server picks a free display itself and writes its number to the pipe
    // once it is ready. Reading the number therefore also waits for the start, and "99" becomes
    // ":99".
    static void SetUpTestSuite() {
        int ready[2];
        ASSERT_EQ(pipe(ready), 0);
        server_ = fork();
        if (server_ == 0) {
            close(ready[0]);
            const std::string descriptor = std::to_string(ready[1]);
            execlp("Xvfb", "Xvfb", "-displayfd", descriptor.c_str(), "-nolisten", "tcp", "-noreset", nullptr);
            // Reached only if the server can't be started. _exit skips the exit handlers copied
            // from the test process, and the closed pipe leaves display_ empty, so SetUp fails
            // each test.
            _exit(1);
        }
        // While this process held the writing end, the read below would not see the end of the
        // pipe if the child failed.
        close(ready[1]);
        // To the end of the line: the server writes that by itself, and ends when nobody reads it.
        std::string number;
        for (char digit; read(ready[0], &digit, 1) == 1 && digit != '\n';) number += digit;
        close(ready[0]);
        if (!number.empty()) display_ = ":" + number;
        setenv("DISPLAY", display_.c_str(), 1);
    }
    static void TearDownTestSuite() {
        kill(server_, SIGTERM);
        // Collects the ended child, which would otherwise remain as a zombie.
        waitpid(server_, nullptr, 0);
        unsetenv("DISPLAY");
    }
    void SetUp() override { ASSERT_FALSE(display_.empty()) << "Xvfb does not start"; }

    // Static, because a new fixture object is made for each test while the server runs through all
    // of them.
    static inline pid_t server_;
    static inline std::string display_;
};

xcb_atom_t AtomOf(const X11::Connection& x, std::string_view name) { return X11::AwaitAtom(x, X11::AskAtom(x, name)); }

// A selection is owned by a window, so this makes a tiny one that is never shown. The ownership
// lasts as long as the connection, and the caller has to keep that open.
void TakeSelection(const X11::Connection& x, std::string_view name) {
    const xcb_window_t window = xcb_generate_id(x);
    xcb_create_window(x, 0, window, x.root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, 0,
                      nullptr);
    xcb_set_selection_owner(x, window, AtomOf(x, name), XCB_CURRENT_TIME);
    x.Sync();
}

// Another program that has the clipboard. It hands its text over as GTK does with a long one: first the least size, then
// piece after piece, each when the last one was taken.
class OtherProgram {
public:
    OtherProgram(std::string piece, int count, std::chrono::milliseconds pause = {})
        : piece_(std::move(piece)), count_(count), pause_(pause) {
        TakeSelection(x_, "CLIPBOARD");
    }
    ~OtherProgram() {
        // The thread looks at this flag between events, and has to be joined before its members
        // go. A pause in SendPiece is waited out first.
        ended_ = true;
        thread_.join();
    }

private:
    void Serve() {
        while (!ended_) {
            // Polls instead of blocking, so that the end is noticed even if no further event
            // arrives.
            const X11::Reply<xcb_generic_event_t> event(xcb_poll_for_event(x_));
            const int kind = event ? event->response_type & ~X11::kSentFlag : 0;
            if (kind == XCB_SELECTION_REQUEST) {
                Begin(reinterpret_cast<const xcb_selection_request_event_t&>(*event));
            } else if (kind == XCB_PROPERTY_NOTIFY) {
                const auto& change = reinterpret_cast<const xcb_property_notify_event_t&>(*event);
                // Deleting the property is how the receiver says that it took the last piece. The
                // deletion of the first announcement asks for the first piece in the same way.
                if (change.state == XCB_PROPERTY_DELETE) SendPiece(change.window, change.atom);
            } else {
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        }
    }

    void Begin(const xcb_selection_request_event_t& request) {
        // Text is only handed over as UTF8_STRING. Any other request is answered with no property,
        // which means a refusal.
        const bool is_offered = request.target == x_.atoms.utf8_string;
        if (is_offered) {
            const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
            // The deletions happen on the receiver's window and are only reported after this. It
            // has to come before the announcement, or the first deletion could be missed.
            xcb_change_window_attributes(x_, request.requestor, XCB_CW_EVENT_MASK, &events);
            x_.SetNumbers(request.requestor, request.property, AtomOf(x_, "INCR"), {0x41414141});
        }
        alignas(4) char event[32] = {};  // the protocol's events have this size
        new (event) xcb_selection_notify_event_t{
            .response_type = XCB_SELECTION_NOTIFY,
            .pad0 = 0,
            .sequence = 0,
            .time = request.time,
            .requestor = request.requestor,
            .selection = request.selection,
            .target = request.target,
            .property = is_offered ? request.property : xcb_atom_t{XCB_ATOM_NONE},
        };
        xcb_send_event(x_, 0, request.requestor, 0, event);
        xcb_flush(x_);
    }

    void SendPiece(xcb_window_t window, xcb_atom_t property) {
        std::this_thread::sleep_for(pause_);
        // An empty piece marks the end: a count of 3 gives three pieces and then the empty one.
        // The count isn't set back, so one object serves one transfer.
        x_.SetBytes(window, property, x_.atoms.utf8_string, count_-- > 0 ? piece_ : "");
        xcb_flush(x_);
    }

    const X11::Connection x_;
    const std::string piece_;
    int count_;
    const std::chrono::milliseconds pause_;
    std::atomic<bool> ended_ = false;
    // Declared last because the thread starts at once and uses the members above, which are
    // initialised in the order of their declaration.
    std::thread thread_{&OtherProgram::Serve, this};
};

const std::string kText = "Gain \u00E9 \u20AC \U0001F600\nline";

TEST_F(Clipboard, GivesTextToOtherPrograms) {
    YClipboard::PutText(Text(kText));
    EXPECT_EQ(OutputOf("xclip -o -selection clipboard -t UTF8_STRING"), kText);
    // STRING is Latin-1, which has the accented letter but not the euro sign. The last character
    // is a surrogate pair in UTF-16 and turns into two question marks.
    EXPECT_EQ(OutputOf("xclip -o -selection clipboard -t STRING"), "Gain \xE9 ? ??\nline");
    EXPECT_EQ(YClipboard::GetText(), Text(kText));
}

// As a clipboard manager does, which keeps each text for itself.
TEST_F(Clipboard, GivesTextToAProgramThatTakesTheClipboardOverAtOnce) {
    const X11::Connection x;
    const xcb_window_t window = xcb_generate_id(x);
    xcb_create_window(x, 0, window, x.root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, 0,
                      nullptr);
    const xcb_atom_t clipboard = AtomOf(x, "CLIPBOARD");
    for (int round = 0; round < 50; ++round) {
        YClipboard::PutText(Text(kText));
        // The server handles the requests of one connection in order, so the old owner is asked
        // for its text and loses the clipboard right afterwards. It still has to answer. The
        // property that receives the text has the same name as its format.
        xcb_convert_selection(x, window, clipboard, x.atoms.utf8_string, x.atoms.utf8_string, XCB_CURRENT_TIME);
        xcb_set_selection_owner(x, window, clipboard, XCB_CURRENT_TIME);
        xcb_flush(x);
        ASSERT_TRUE(Eventually([&] { return x.Bytes(window, x.atoms.utf8_string) == kText; })) << round;
        // Without this the next round would find the text of this one and pass at once.
        xcb_delete_property(x, window, x.atoms.utf8_string);
    }
}

TEST_F(Clipboard, TakesTextFromOtherPrograms) {
    const TemporaryFolder folder;
    const auto arrives = [&](const std::string& bytes, const std::string& form, const YString& expected) {
        folder.Store("text", bytes);
        // xclip stays in the background to serve its text and would keep the output open, so that
        // is sent elsewhere for OutputOf to come to its end.
        OutputOf("xclip -selection clipboard -t " + form + " " + (folder.path / "text").native() + " >/dev/null");
        // xclip returns a little before it has taken the clipboard; until then there may be none, or the last text
        return Eventually([&] {
            YString text;
            return FailureOf([&] { text = YClipboard::GetText(); }).empty() && text == expected;
        });
    };
    EXPECT_TRUE(arrives(kText, "UTF8_STRING", Text(kText)));
    EXPECT_TRUE(arrives("caf\xE9", "STRING", Text("caf\u00E9")));
    const std::string large(3'000'000, 'x');  // comes in pieces
    EXPECT_TRUE(arrives(large, "UTF8_STRING", Text(large)));
}

TEST_F(Clipboard, TakesTextInPiecesButWaitsForNoProgramThatNeverEnds) {
    EXPECT_TRUE(Eventually([] {
        // Each attempt makes a new owner, since the pieces of an earlier one may already be used
        // up.
        const OtherProgram brief("piece ", 3);
        YString text;
        return FailureOf([&] { text = YClipboard::GetText(); }).empty() && text == "piece piece piece ";
    }));
    const std::string no_data = "No data present in clipboard. ";
    {
        // Each piece follows within 0.7 seconds, but nine take 6.3 seconds before the end is sent.
        // GetText has to give up rather than wait for as long as something arrives.
        const OtherProgram slow("piece ", 9, std::chrono::milliseconds(700));
        EXPECT_EQ(FailureOf([] { YClipboard::GetText(); }).substr(0, no_data.size()), no_data);
    }
    // The pieces come without a pause here, but a hundred of 1 MiB each would have to be taken
    // before the end.
    const OtherProgram endless(std::string(1 << 20, 'x'), 100);
    EXPECT_EQ(FailureOf([] { YClipboard::GetText(); }).substr(0, no_data.size()), no_data);
}

// Desktops have a program that keeps what was copied. It has to be asked before the host ends.
TEST_F(Clipboard, IsOfferedToWhoeverKeepsIt) {
    const X11::Connection keeper;
    // The keeper must own this selection before the text is put, since it waits for a request that
    // PutText causes.
    TakeSelection(keeper, "CLIPBOARD_MANAGER");
    YClipboard::PutText("kept");
    X11::Reply<xcb_generic_event_t> event;
    ASSERT_TRUE(Eventually([&] {
        event.reset(xcb_poll_for_event(keeper));
        return event != nullptr;
    }));
    ASSERT_EQ(event->response_type & ~X11::kSentFlag, XCB_SELECTION_REQUEST);
    const auto& request = reinterpret_cast<const xcb_selection_request_event_t&>(*event);
    EXPECT_EQ(request.target, AtomOf(keeper, "SAVE_TARGETS"));
    // The property of the request lists the forms to be kept, and the comparison includes their
    // order.
    EXPECT_EQ(keeper.Numbers(request.requestor, request.property),
              (std::vector<uint32_t>{keeper.atoms.utf8_string, XCB_ATOM_STRING}));
}

TEST_F(Clipboard, CarriesSettingsUnderTheirName) {
    const uint32_t format = YClipboard::RegisterFormat("YEqualizerSettings");
    const uint32_t other = YClipboard::RegisterFormat("YAnalyzerSpectrum");
    EXPECT_EQ(YClipboard::RegisterFormat("YEqualizerSettings"), format);
    EXPECT_NE(other, format);

    const auto bands = Loaded("<bands><Band Gain=\"1\"/></bands>");
    YClipboard::PutXML(format, *bands);
    YClipboard::PutStream(other, YMemoryStream());  // nothing: the bands stay
    // The registered name is also the name under which other programs find the data, here as the
    // saved XML.
    EXPECT_EQ(OutputOf("xclip -o -selection clipboard -t YEqualizerSettings"), Saved(*bands, false));
    YXMLItem pasted;
    EXPECT_TRUE(YClipboard::GetXML(format, pasted));
    EXPECT_EQ(Brief(pasted), Brief(*bands));
    EXPECT_EQ(FailureOf([&] { YClipboard::GetXML(other, pasted); }).substr(0, 30), "No data present in clipboard. ");
}

TEST_F(Clipboard, SaysThatItHoldsNothingForAWindowWhateverElseIsThere) {
    const uint32_t presets = YClipboard::RegisterFormat("YPresetManager");
    // Ways to leave the clipboard without settings for this window. Two of them use the right
    // format: one holds a different root element, the other XML that breaks off. All must end in
    // the same message.
    const std::pair<const char*, std::function<void()>> contents[] = {
        {"nothing", [] { TakeSelection(X11::Connection(), "CLIPBOARD"); }},  // its owner has gone
        {"text", [] { YClipboard::PutText("text"); }},
        {"another format", [] { YClipboard::PutXML(YClipboard::RegisterFormat("EqBand"), YXMLItem("YADSR")); }},
        {"another window's", [&] { YClipboard::PutXML(presets, YXMLItem("YArp")); }},
        {"damaged", [&] { YClipboard::PutData(presets, YBuffer("<YADSR")); }},
    };
    YXMLItem pasted;
    for (const auto& [content, put] : contents) {
        put();
        EXPECT_EQ(FailureOf([&] { YClipboard::GetSettings(presets, pasted, "YADSR"); }),
                  "The clipboard holds nothing that can be pasted here.")
            << content;
    }
    // The counterpart: with the right format and root element there is no failure, so the message
    // above isn't given for everything.
    YClipboard::PutXML(presets, YXMLItem("YADSR"));
    EXPECT_EQ(FailureOf([&] { YClipboard::GetSettings(presets, pasted, "YADSR"); }), "");
}

// Hosts also run where nobody looks, and copying from one plug-in to the next still works.
TEST(ClipboardWithoutDesktop, StaysInTheProcess) {
    // The variable may still be set when this test runs alone, and the text would then go to the
    // clipboard of that desktop.
    unsetenv("DISPLAY");
    YClipboard::PutText("kept");
    EXPECT_EQ(YClipboard::GetText(), YString("kept"));
}

}  // namespace
