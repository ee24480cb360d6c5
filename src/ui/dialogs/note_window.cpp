/*
 * Collects a note and an e-mail address in a form, and posts them to a server as fields of an HTTP
 * request. Send copies both texts on the GUI thread and hands them to PostNote in the background.
 * PostNote uses no control, so it can also be called without a form. Success is an accepted
 * request with an empty reply; anything else ends in an exception.
 */
#include "ui/dialogs/note_window.h"

#include "base/core/exception.h"
#include "base/core/text/case_folding.h"
#include "base/streams/codecs/md5.h"
#include "base/streams/network/http_stream.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/prompts/background_work.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/gui/layout/layouts.h"

namespace {

constexpr YSize kNoteSize{300, 300};
constexpr int32_t kLongestReply = 300;  // characters of the server's that an error box shows

YString CheckValue(const YString& text) {
    YMD5Stream md5;
    for (int32_t i = 0; i < text.Length(); ++i) {
        // Folding makes the digest the same for upper and lower case. The cast keeps the low eight
        // bits of each character, so a folded 0x142 goes in as 0x42.
        const auto byte = static_cast<uint8_t>(YFoldCharacter(text[i]));
        md5.Write(&byte, 1);
    }
    md5.Finish();
    return md5.GetDigestHex();
}

// No more is read than is shown, however much the server sends.
YString ReadReply(YHTTPStream& http) {
    YMemoryStream reply;
    char byte;
    // The loop ends after 300 bytes or at the first read that brings none, whichever comes first.
    for (int32_t i = 0; i < kLongestReply && http.Read(&byte, 1) == 1; ++i) reply.Write(&byte, 1);
    return reply.ReadText(true);
}

}  // namespace

YNoteWindow::YNoteWindow(YControl* parent, const YString& id, const YString& title, const YContent* explanation)
    : YWindow(parent, id, title.IsEmpty() ? YTranslate("Enter your note") : title) {
    flags.save_values = false;          // neither the address nor the note is left on the disk
    flags.close_on_deactivate = false;  // the user may look something up for it
    SetHelp(YTranslate("<name>Note window</name> sends a message to the maker when you press Ok. Give your e-mail "
                       "address if you would like an answer."));
    if (explanation) {
        YControl& info = AddLayout<YLayoutTop>().Add(Add<YStaticMultiLine>("info", *explanation));
        info.flags.plastic_adapt_size = true;
        info.plastic_aspect_factor = 2;
        info.flags.upper_case_text = false;
    }
    email_ = &Add<YEdit>("email");
    AddLayout<YLayoutGrid>(2);
    AddWithLabel(*this, YLineOfText(YTranslate("E-mail")), *email_);
    note_ = &Add<YMultiLineEdit>("text");
    note_->minimal_client_size = kNoteSize;
    SetClientControl(note_);
    YOkCancelButtonBar{*this};
}

YString YNoteWindow::GetEmail() const { return email_->GetText(); }

YString YNoteWindow::GetText() const { return note_->GetText(); }

// On a thread of its own: the host's calls wait for the GUI thread, and a server may take long.
void YNoteWindow::Send(const YString& server_address, const YString& subject, const YString& key_text) {
    if (GetText().IsEmpty()) throw YException(YTranslate("You did not specify any note."));
    // The owner window is preferred as parent because the form itself may already be closed. Note
    // and address are copied here, since the worker thread must not read the controls; the other
    // arguments are captured by reference, which holds because this call waits for the work.
    YRunInBackground(YTranslate("Posting your note"), GetOwnerWindow() ? *GetOwnerWindow() : *this,
                     [&, note = GetText(), email = GetEmail()](const YReportProgress&) {
                         PostNote(server_address, subject, key_text, note, email);
                     });
}

void YNoteWindow::PostNote(const YString& server_address, const YString& subject, const YString& key_text,
                           const YString& note, const YString& email, const YString& attachment_name,
                           const YString& attachment) {
    if (server_address.IsEmpty()) throw YException(YTranslate("No contact server is set up, so nothing was sent."));
    std::vector<YAttribute> fields = {
        {"email", email}, {"text", note}, {"subject", subject}, {"hash", CheckValue(key_text + subject + email)}};
    if (!attachment_name.IsEmpty()) {
        fields.push_back({"attachementname", attachment_name});  // as the server spells them
        fields.push_back({"attachement", attachment});
    }

    const YHTTPStream::URL url = YHTTPStream::ParseURL(server_address);
    YHTTPStream http;
    http.Open(url.host, url.path, fields, url.port);
    const bool accepted = http.SendHTTPRequest(0);
    // The reply is looked at before the status: any text from the server is taken as an error
    // message, even when the request was accepted.
    if (const YString reply = ReadReply(http); !reply.IsEmpty()) throw YException(reply);
    if (accepted) return;
    // With an empty reply the status has to serve as the message, such as "404 Not Found".
    throw YException(YString::FromInt(http.GetStatus()) + " " + http.GetStatusText().Mid(0, kLongestReply));
}
