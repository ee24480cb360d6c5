#pragma once

#include <functional>

#include "base/core/list.h"

YString YPercentEncode(const YString& text);  // keeps it from becoming another part of an address

// Starts other programs. The host's current folder stays what it is.
namespace YFile {

// Runs a program, or opens a document with the one that the desktop has for it. Returns the program's exit code when it
// was to wait for it, else 0. Throws when the path is neither. A program may be given by its bare name. No shell
// reads the arguments: they take no quotes.
int32_t Execute(const YString& path, const YStringList& arguments = {}, const YString& folder = {}, bool wait = false);

// Shows a page in the browser. Only http and https are opened; any other address is taken for one without "http://".
// Failures stay unseen. Local pages are documents for Execute.
void ExecuteWWW(const YString& address);

// Begins a mail in the user's mail program. Throws nothing. Where there is none, `on_failure` runs: at once, or a
// little later on another thread.
void ExecuteMail(
    const YString& address, const YString& subject = {}, const std::function<void()>& on_failure = [] {});

}  // namespace YFile
