#include "base/streams/clipboard.h"

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <csignal>
#include <cstdlib>

#include "base/streams/command.h"
#include "base/streams/documents.h"
#include "base/streams/failure.h"
#include "base/streams/temporary_folder.h"
#include "support/eventually.h"

namespace {

// A display of the test's own, so that nobody's clipboard is touched.
class Clipboard : public testing::Test {
protected:
    static void SetUpTestSuite() {
        int ready[2];
        ASSERT_EQ(pipe(ready), 0);
        server_ = fork();
        if (server_ == 0) {
            close(ready[0]);
            const std::string descriptor = std::to_string(ready[1]);
            execlp("Xvfb", "Xvfb", "-displayfd", descriptor.c_str(), "-nolisten", "tcp", "-noreset", nullptr);
            _exit(1);
        }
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
        waitpid(server_, nullptr, 0);
        unsetenv("DISPLAY");
    }
    void SetUp() override { ASSERT_FALSE(display_.empty()) << "Xvfb does not start"; }

    static inline pid_t server_;
    static inline std::string display_;
};

const std::string kText = "Gain \u00E9 \u20AC \U0001F600\nline";

TEST_F(Clipboard, GivesTextToOtherPrograms) {
    YClipboard::PutText(Text(kText));
    EXPECT_EQ(OutputOf("xclip -o -selection clipboard -t UTF8_STRING"), kText);
    EXPECT_EQ(OutputOf("xclip -o -selection clipboard -t STRING"), "Gain \xE9 ? ??\nline");
    EXPECT_EQ(YClipboard::GetText(), Text(kText));
}

TEST_F(Clipboard, TakesTextFromOtherPrograms) {
    const TemporaryFolder folder;
    const auto arrives = [&](const std::string& bytes, const std::string& form, const YString& expected) {
        folder.Store("text", bytes);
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

TEST_F(Clipboard, CarriesSettingsUnderTheirName) {
    const uint32_t format = YClipboard::RegisterFormat("YEqualizerSettings");
    const uint32_t other = YClipboard::RegisterFormat("YAnalyzerSpectrum");
    EXPECT_EQ(YClipboard::RegisterFormat("YEqualizerSettings"), format);
    EXPECT_NE(other, format);

    const auto bands = Loaded("<bands><Band Gain=\"1\"/></bands>");
    YClipboard::PutXML(format, *bands);
    YClipboard::PutStream(other, YMemoryStream());  // nothing: the bands stay
    EXPECT_EQ(OutputOf("xclip -o -selection clipboard -t YEqualizerSettings"), Saved(*bands, false));
    YXMLItem pasted;
    EXPECT_TRUE(YClipboard::GetXML(format, pasted));
    EXPECT_EQ(Brief(pasted), Brief(*bands));
    EXPECT_EQ(FailureOf([&] { YClipboard::GetXML(other, pasted); }).substr(0, 30), "No data present in clipboard. ");
}

// Hosts also run where nobody looks, and copying from one plug-in to the next still works.
TEST(ClipboardWithoutDesktop, StaysInTheProcess) {
    unsetenv("DISPLAY");
    YClipboard::PutText("kept");
    EXPECT_EQ(YClipboard::GetText(), YString("kept"));
}

}  // namespace
