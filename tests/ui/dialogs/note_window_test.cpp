#include "ui/dialogs/note_window.h"

#include "base/core/exception.h"
#include "base/streams/command.h"
#include "support/paths.h"
#include "ui/dialogs/skinned_test.h"
#include "ui/gui/content.h"

namespace {

class ContactServer {
public:
    explicit ContactServer(const std::string& status_reply_and_delay)
        : output_(
              popen(("python3 " TESTS "/ui/dialogs/data/contact_server.py " + status_reply_and_delay).c_str(), "r")),
          address(YString::FromUTF8("127.0.0.1:" + ReadLine() + YNoteWindow::kPath)) {}
    ~ContactServer() { pclose(output_); }

    std::string ReadLine() {
        std::string line;
        for (int c; (c = fgetc(output_)) != EOF && c != '\n';) line += static_cast<char>(c);
        return line;
    }

private:
    FILE* output_;

public:
    const YString address;
};

std::string FailureOf(const std::function<void()>& work) {
    try {
        work();
    } catch (const YException& failure) {
        return failure.Message().UTF8();
    }
    return "none";
}

using NoteWindow = SkinnedTest;

TEST_F(NoteWindow, WhatIsTypedReachesTheServerWithItsCheckValueAndIsNotKept) {
    YWindows::CloseOnDeactivate = true;
    const YContent explanation("Tell us what you think. Give your address if you would like an answer.", TextVCenter);
    YNoteWindow form(nullptr, "note", {}, &explanation);
    Then([&] {
        Click("email");
        Type(u"ren\u00E9@example.com");
        Click("text");
        Type("More & better ");
        ClickOtherProgram();
        Click("text");
        Type("= fine");
        Screenshot("note");
        Click("okbutton");
    });
    ASSERT_EQ(form.ShowModal(), YModalValue::Ok);

    ContactServer server("200 '' 0.2");
    form.Send(server.address, "SUBJECT", "4052");
    const std::string hash = OutputOf("printf 4052SUBJECTrene@example.com | md5sum | tr a-f A-F").substr(0, 32);
    EXPECT_EQ(server.ReadLine(), "/submitnoteprog.php|email=" + YString(u"ren\u00E9@example.com").UTF8() +
                                     "|text=More & better = fine|subject=SUBJECT|hash=" + hash);

    YNoteWindow next(nullptr, "note", {}, nullptr);
    Open(next);
    EXPECT_EQ(next.GetEmail() + next.GetText(), YString());
    EXPECT_EQ(FailureOf([&] { next.Send(server.address, {}, {}); }), "You did not specify any note.");
}

TEST_F(NoteWindow, OnlyAnEmptyAnswerWithAGoodStatusCountsAsPosted) {
    const std::pair<std::string, std::string> cases[] = {
        {"200 'Wrong hash' 0", "Wrong hash"},
        {"404 '' 0", "404 Not Found"},
        {"200 " + std::string(900, 'x') + " 0", std::string(300, 'x')},
        {"500 '' 0 " + std::string(900, 'x'), "500 " + std::string(300, 'x')},
    };
    for (const auto& [answer, failure] : cases) {
        ContactServer server(answer);
        EXPECT_EQ(FailureOf([&] { YNoteWindow::PostNote(server.address, "S", "K", "Note", {}, "log", "text"); }),
                  failure);
        EXPECT_THAT(server.ReadLine(), testing::EndsWith("|attachementname=log|attachement=text"));
    }
    EXPECT_THAT(FailureOf([] { YNoteWindow::PostNote({}, "S", "K", "Note", {}); }),
                testing::HasSubstr("nothing was sent"));
}

}  // namespace
