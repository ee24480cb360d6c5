#include "base/streams/files/file_question.h"

#include <algorithm>
#include <deque>
#include <future>
#include <vector>

#include "base/core/boundary.h"
#include "base/core/path.h"
#include "base/core/threads/gui_thread.h"
#include "base/core/threads/lock.h"
#include "base/platform/clock.h"
#include "base/platform/fork.h"
#include "base/platform/thread.h"

struct YFileQuestion::Answer {
    std::promise<Delivery> given;
    std::future<Delivery> delivery = given.get_future();
};

// All questions of the process, and the threads on which they are asked.
class YFileQuestionDesk {
public:
    static YFileQuestionDesk& Get() {
        static auto& desk = *new YFileQuestionDesk;  // its threads may hang until the process has ended
        return desk;
    }

    struct Question {
        YString path;
        YFileQuestion::Inquiry inquiry;
        std::weak_ptr<YFileQuestion::Answer> answer;
        bool for_later;  // its asker waits on the GUI thread, in its loop
    };

    void Add(Question question) {
        const YLockGuard lock(lock_);
        ForgetThreadsOfParent();
        std::erase_if(waiting_, [](const Question& other) { return other.answer.expired(); });
        waiting_.push_back(std::move(question));
        StartThread();
    }

    // How much of that time it makes sense to wait for an answer.
    int32_t LimitPatience(const YString& path, int32_t milliseconds) {
        constexpr int32_t kSuspicion = 4;
        const YLockGuard lock(lock_);
        const int64_t now = YSystemClock::Milliseconds();
        int32_t limit = milliseconds;
        for (const Asked& asked : asked_) {
            if (now - asked.since < milliseconds) continue;
            if (asked.Concerns(path)) return 0;
            limit = milliseconds / kSuspicion;
        }
        return limit;
    }

private:
    static constexpr size_t kMostThreads = 64;

    struct Asked {
        YString path;
        int64_t since;

        bool Concerns(const YString& other) const {
            return other == path || (!path.IsEmpty() && other.Find(YFile::CombinePath(path, "/")) == 0);
        }
    };

    void ForgetThreadsOfParent() {
        if (std::exchange(process_, {}).IsHere()) return;
        asked_.clear();
        thread_count_ = 0;
    }

    std::deque<Question>::iterator FindNext() {
        return std::ranges::find_if(waiting_, [this](const Question& question) {
            return std::ranges::none_of(asked_, [&](const Asked& asked) { return asked.Concerns(question.path); });
        });
    }

    // One that finds nothing to do ends at once.
    void StartThread() {
        if (thread_count_ == kMostThreads || FindNext() == waiting_.end()) return;
        const auto run = [](void* desk) -> void* {
            static_cast<YFileQuestionDesk*>(desk)->Run();
            return nullptr;
        };
        if (YSystemThread().Start(run, this)) ++thread_count_;
    }

    void Run() {
        lock_.Lock(-1);
        for (auto next = FindNext(); next != waiting_.end(); next = FindNext()) {
            const Question question = std::move(*next);
            waiting_.erase(next);
            asked_.push_back({question.path, YSystemClock::Milliseconds()});
            StartThread();  // this one may never come back for the others
            lock_.Unlock();
            Answer(question);
            lock_.Lock(-1);
            asked_.erase(std::ranges::find(asked_, question.path, &Asked::path));
        }
        --thread_count_;
        lock_.Unlock();
    }

    static void Answer(const Question& question) {
        auto deliver = YGuardBoundary(YFileQuestion::Delivery(), question.inquiry);
        if (const auto answer = question.answer.lock()) answer->given.set_value(std::move(deliver));
        if (!question.for_later || question.answer.expired()) return;
        YGuardBoundary([&] {
            YGuiThread::Post([awaited = question.answer] {
                if (const auto answer = awaited.lock()) YFileQuestion::Deliver(*answer);
            });
        });
    }

    YLock lock_;
    std::deque<Question> waiting_;
    std::vector<Asked> asked_;
    size_t thread_count_ = 0;
    YProcessMark process_;  // that has these threads
};

void YFileQuestion::Start(const YString& path, Inquiry inquiry, bool for_later) {
    answer_ = std::make_shared<Answer>();
    YFileQuestionDesk::Get().Add({path, std::move(inquiry), answer_, for_later});
}

// One dialog has many questions, so a host that waits for the GUI thread waits for no more than a part of each.
bool YFileQuestion::AwaitAnswer(const YString& path, int32_t milliseconds) {
    constexpr int kSteps = 8;
    const std::chrono::milliseconds step(YFileQuestionDesk::Get().LimitPatience(path, milliseconds) / kSteps);
    for (int i = 0; i < kSteps; ++i) {
        if (answer_->delivery.wait_for(step) == std::future_status::ready) return true;
        if (YGuiThread::IsCurrent() && YGuiThread::IsAwaited()) return false;
    }
    return false;
}

bool YFileQuestion::IsOpen() const { return answer_ && answer_->delivery.valid(); }

// The asker may be gone afterwards.
void YFileQuestion::Deliver(Answer& answer) {
    if (!answer.delivery.valid()) return;
    if (const Delivery deliver = answer.delivery.get()) deliver();
}
