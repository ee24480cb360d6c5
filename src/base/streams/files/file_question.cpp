#include "base/streams/files/file_question.h"

#include <algorithm>
#include <deque>
#include <future>
#include <list>

#include "base/core/boundary.h"
#include "base/core/path.h"
#include "base/core/system_path.h"
#include "base/core/threads/gui_thread.h"
#include "base/core/threads/lock.h"
#include "base/platform/clock.h"
#include "base/platform/folders.h"
#include "base/platform/fork.h"
#include "base/platform/thread.h"
#include "base/streams/files/mounts.h"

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
        bool for_later;               // its asker waits on the GUI thread, in its loop
        std::string crowded_mount{};  // on the way to the path, when it was last tried
    };

    void Add(Question question) {
        const YLockGuard lock(lock_);
        ForgetThreadsOfParent();
        std::erase_if(waiting_, [](const Question& other) { return other.answer.expired(); });
        waiting_.push_back(std::move(question));
        StartThread();
    }

    // How much of that time it makes sense to wait for an answer. The first moments of waiting tell where the path leads.
    int32_t LimitPatience(const YString& path, int32_t milliseconds) {
        constexpr int32_t kSuspicion = 4;
        const YLockGuard lock(lock_);
        const int64_t now = YSystemClock::Milliseconds();
        const std::string mount = MountOf(path);
        int32_t limit = milliseconds;
        for (const Asked& asked : asked_) {
            if (now - asked.since < milliseconds) continue;
            if (asked.Concerns(path) || (!mount.empty() && asked.mount == mount)) return 0;
            limit = milliseconds / kSuspicion;
        }
        return limit;
    }

private:
    static constexpr size_t kMostThreads = 64;
    // Of them: a dead mount holds up no other, and all mounts of a dead server no local disk.
    static constexpr int kMostInOneMount = 8, kMostInMounts = 48;

    struct Asked {
        YString path;
        int64_t since;
        std::string mount{};  // the slow one that it may be waiting for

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
            return !IsCrowded(question.crowded_mount) &&
                   std::ranges::none_of(asked_, [&](const Asked& asked) { return asked.Concerns(question.path); });
        });
    }

    // As far as it is known by now.
    std::string MountOf(const YString& path) const {
        const auto asked = std::ranges::find(asked_, path, &Asked::path);
        if (asked != asked_.end()) return asked->mount;
        const auto question = std::ranges::find(waiting_, path, &Question::path);
        return question != waiting_.end() ? question->crowded_mount : std::string();
    }

    bool IsCrowded(const std::string& mount) const {
        if (mount.empty()) return false;
        const auto in_mounts = std::ranges::count_if(asked_, [](const Asked& asked) { return !asked.mount.empty(); });
        return in_mounts >= kMostInMounts || std::ranges::count(asked_, mount, &Asked::mount) >= kMostInOneMount;
    }

    // Before the question itself: goes as far along its path as there is room, and answers with the mount that has none.
    std::string FindCrowdOnTheWay(Asked& asked) {
        const std::string path = YToSystemPath(asked.path);
        YUntrustedMounts mounts(YSlowSystemMounts());
        for (auto mount = mounts.FindOn(path); !mount.empty(); mount = mounts.FindOn(path)) {
            const YLockGuard lock(lock_);
            asked.mount.clear();  // it has got through that one
            if (IsCrowded(mount)) return mount;
            asked.mount = mount;
            mounts.Trust(mount);
        }
        return {};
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
            Question question = std::move(*next);
            waiting_.erase(next);
            const auto asked = asked_.insert(asked_.end(), {question.path, YSystemClock::Milliseconds()});
            StartThread();  // this one may never come back for the others
            lock_.Unlock();
            question.crowded_mount = YGuardBoundary(std::string(), [&] { return FindCrowdOnTheWay(*asked); });
            if (question.crowded_mount.empty()) Answer(question);
            lock_.Lock(-1);
            asked_.erase(asked);
            if (!question.crowded_mount.empty()) waiting_.push_back(std::move(question));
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
    std::list<Asked> asked_;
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
    for (int i = 0; i < kSteps; ++i) {
        const std::chrono::milliseconds step(YFileQuestionDesk::Get().LimitPatience(path, milliseconds) / kSteps);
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
