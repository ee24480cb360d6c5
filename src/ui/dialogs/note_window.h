#pragma once

#include "ui/gui/control/control.h"

class YEdit;

// The contact form: a note to the maker, and an e-mail address for the answer. The window only collects them:
//
//     YNoteWindow form(&editor, "note", {}, &explanation);
//     if (form.ShowModal() == YModalValue::Ok)
//         form.Send(YMakerServer::Get().Address(YNoteWindow::kPath), subject, key_text);
class YNoteWindow : public YWindow {
public:
    static constexpr char kPath[] = "/submitnoteprog.php";

    // An empty title is "Enter your note"; the explanation may be null.
    YNoteWindow(YControl* parent, const YString& id, const YString& title, const YContent* explanation);

    YString GetEmail() const;
    YString GetText() const;

    // Both wait for the server's answer, and throw a YException whose message is plain text for the user. An empty
    // address sends nothing and says so. The key text goes into the check value by which the server knows our requests.
    // Send shows a progress window meanwhile, so any control may be gone afterwards; PostNote blocks its thread.
    void Send(const YString& server_address, const YString& subject, const YString& key_text);
    static void PostNote(const YString& server_address, const YString& subject, const YString& key_text,
                         const YString& note, const YString& email, const YString& attachment_name = {},
                         const YString& attachment = {});

private:
    YEdit* email_ = nullptr;
    YEdit* note_ = nullptr;
};
