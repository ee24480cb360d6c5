#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>

#include "base/core/text/string.h"

// A question to the file system for whoever mustn't wait long: a dead network mount answers after minutes, or never.
// One object has one question at a time.
//
//     question_.Ask(path, [path] { return YFile::IsDirectory(path); }, [this](bool is_folder) { Show(is_folder); });
//
// It is asked on a thread of its own, and may still be when the asker, the editor and the plug-in are gone: it owns all
// that it touches. One that throws gets no answer. A question about something in a folder waits for those about that
// folder, and no more than a few threads wait for one network mount, by whatever links the questions lead there: a dead
// one holds up no other question.
class YFileQuestion {
public:
    YFileQuestion() = default;
    YFileQuestion(const YFileQuestion&) = delete;
    YFileQuestion& operator=(const YFileQuestion&) = delete;

    static inline std::atomic<int32_t> patience = 400;  // ms to wait, and less while another question hangs

    // On the GUI thread. `use` gets the answer before this returns when it comes soon, else later. The next question,
    // Withdraw and the destructor drop it.
    template <typename Question, typename Use>
    void Ask(const YString& path, Question question, Use use) {
        Start(path, Join(std::move(question), std::move(use)), true);
        if (AwaitAnswer(path, patience)) Deliver(*answer_);
    }
    // Always later. For painting, which asks about many files.
    template <typename Question, typename Use>
    void AskForLater(const YString& path, Question question, Use use) {
        Start(path, Join(std::move(question), std::move(use)), true);
    }
    void Withdraw() { answer_.reset(); }
    bool IsOpen() const;  // asked, but not answered yet

    // On any thread: the answer, if it comes soon.
    template <typename Question>
    static auto AskSoon(const YString& path, Question question, int32_t milliseconds = patience) {
        std::optional<std::invoke_result_t<Question>> found;
        YFileQuestion asked;
        asked.Start(path, Join(std::move(question), [&found](auto answer) { found = std::move(answer); }), false);
        if (asked.AwaitAnswer(path, milliseconds)) Deliver(*asked.answer_);
        return found;
    }

private:
    friend class YFileQuestionDesk;

    struct Answer;
    using Delivery = std::function<void()>;
    using Inquiry = std::function<Delivery()>;

    template <typename Question, typename Use>
    static Inquiry Join(Question question, Use use) {
        return [question = std::move(question), use = std::move(use)]() -> Delivery {
            return [use, answer = question()] { use(answer); };
        };
    }

    void Start(const YString& path, Inquiry inquiry, bool for_later);
    bool AwaitAnswer(const YString& path, int32_t milliseconds);
    static void Deliver(Answer& answer);  // once

    std::shared_ptr<Answer> answer_;
};
