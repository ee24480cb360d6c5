/*
 * Runs the changes that file lists and trees make: first the user is asked, then the work starts
 * under YRunCommand, and the disk is touched on a thread that can be abandoned. Each step that
 * lets messages through is followed by a check that the owner still exists. Errors travel as
 * exceptions from the job through the display update to the command.
 */
#include "ui/dialogs/files/file_commands.h"

#include <atomic>
#include <exception>
#include <memory>

#include "base/core/text/format.h"
#include "base/streams/files/file_system.h"
#include "base/streams/files/safe_file.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/prompts/background_work.h"
#include "ui/controls/prompts/edit_text_dialog.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/prompts/run_command.h"
#include "ui/controls/rows/row_item.h"
#include "ui/gui/layout/layout.h"

namespace {

bool IsNestedName(const YString& name) {
    YStringList pieces;
    name.Split(u'/', pieces);
    // The test for emptiness is needed because all_of holds for no pieces at all. "a/b" passes,
    // "a/../b" doesn't.
    return !pieces.IsEmpty() && std::ranges::all_of(pieces, YIsPlainFileName);
}

// For before what can't be undone: waits for a user who is being asked whether to cancel, and throws if he does.
using Decide = std::function<void()>;

void RunChange(
    YControl& owner, const YString& path, const std::function<void(const Decide&)>& change,
    const std::function<void()>& show = [] {}) {
    const YWeak alive(&owner);
    // Shared with the job, which may go on after this function has returned.
    const auto is_done = std::make_shared<std::atomic<bool>>(false);
    std::exception_ptr failure;
    try {
        YRunAbandonably(path, owner, [=](const YReportProgress& report) {
            // The result doesn't matter, only that the call returns. The report after it is where
            // a cancellation made during the wait takes effect, before anything is changed.
            YFile::Exists(path);  // where a dead mount hangs
            report(path, 0);
            change([&] { report(path, 1); });
            *is_done = true;
        });
    } catch (...) {
        if (!*is_done) failure = std::current_exception();  // a cancellation may have come too late
    }
    // Checked before `show`, which works on the owner. `show` in turn comes before the rethrow, so
    // the display is right even when the change failed halfway.
    if (!alive) throw YException("Cancelled.");
    show();
    if (failure) std::rethrow_exception(failure);
}

}  // namespace

YButton& YAddListButton(YControl& owner, const YString& id, YContent content, const YString& usage) {
    YButton& button = owner.LastLayout()->Add(owner.Add<YButton>(id, std::move(content)));
    button.flags.tab_stop = false;
    button.usage = YTranslate(usage);
    return button;
}

void YLoadTreeThenList(YControl& tree, YControl& list, const std::function<void()>& load,
                       const std::function<void()>& fill_list) {
    const auto load_without = [&](YControl& left_out) {
        left_out.flags.enable_save_state = false;
        load();
        left_out.flags.enable_save_state = true;
    };
    // The first run restores the tree, whose folder then fills the list; the second restores the
    // list and leaves the tree alone.
    load_without(list);
    fill_list();
    load_without(tree);
}

bool YIsPlainFileName(const YString& name) {
    return !name.IsEmpty() && name != "." && name != ".." && name.Find("/") < 0;
}

void YAskNameAndDo(YControl& owner, const YString& prompt, const YString& former_name, bool nested,
                   const std::function<void(const YString& name)>& work) {
    const YWeak alive(&owner);
    YString name = former_name;
    if (!YEditTextDialog::EditText(YLineOfText(prompt), name, &owner) || !alive) return;
    // An empty name never counts as unchanged, so it goes on to the error below. The test runs
    // twice: before trimming, so that an untouched " a" isn't renamed to "a", and after it, so
    // that "a " typed for "a" does nothing.
    const auto is_unchanged = [&] { return name == former_name && !name.IsEmpty(); };
    if (!is_unchanged()) name.Trim();
    if (is_unchanged()) return;
    YRunCommand(owner, [&] {
        if (!(nested ? IsNestedName(name) : YIsPlainFileName(name))) {
            throw YException(YFormat(YTranslate("\"{0}\" cannot be used as a name."), name));
        }
        work(name);
    });
}

void YConfirmAndDo(YControl& owner, const YString& question, const std::function<void()>& work) {
    const YWeak alive(&owner);
    if (!YMessageDialogWindow::AskQuestion(YLineOfText(question), &owner, false) || !alive) return;
    YRunCommand(owner, work);
}

void YChangeFiles(YControl& owner, const YString& path, const std::function<void()>& change,
                  const std::function<void()>& show) {
    // The change gets no means to ask about a cancellation, so once begun it isn't stopped from
    // here.
    RunChange(
        owner, path, [change](const Decide&) { change(); }, show);
}

void YSaveChosenFile(YControl& owner, const YString& path, const std::function<void(YStream&)>& write) {
    // `decide` goes along into the saving, so that a cancellation can still stop it before the
    // existing file is replaced.
    RunChange(owner, path, [=](const Decide& decide) { YSaveFile(path, write, decide); });
}
