#include "base/core/threads/thread.h"

#include "base/core/boundary.h"

namespace {

thread_local const YThread* current_thread = nullptr;

}  // namespace

YThread::~YThread() { Terminate(); }

void YThread::Start() {
    const YLockGuard lock(creation_);
    if (thread_.Exists()) return;
    stop_ = left_ = false;
    result_ = kNoResult;
    if (!thread_.Start(ThreadProc, this)) throw YException(YTranslate("Could not create system thread."));
}

bool YThread::Wait() {
    const YLockGuard lock(creation_);
    if (!thread_.Exists()) return true;
    if (!thread_.Join()) return false;
    result_ = kNoResult;
    return true;
}

void YThread::AskToStop() {
    stop_ = true;
    Wake();
}

void YThread::Terminate() {
    AskToStop();
    Wait();
}

void YThread::LetGo(std::unique_ptr<YThread> thread) {
    if (!thread->left_.exchange(true)) static_cast<void>(thread.release());
}

void YThread::SetPriority(Priority priority) {
    priority_ = priority;
    if (const uint32_t id = id_) YSystemThread::SetPriority(id, priority);
}

bool YThread::StopRequested(int32_t milliseconds) {
    if (milliseconds > 0 && !stop_) wake_.Lock(milliseconds);
    return stop_;
}

bool YThread::IsAnyCurrent() { return current_thread != nullptr; }

bool YThread::IsCurrentAskedToStop() { return current_thread && current_thread->stop_; }

void YThread::EndIfAskedToStop() {
    if (IsCurrentAskedToStop()) throw YException(YTranslate("Processing has been cancelled."));
}

void YThread::Work() {
    current_thread = this;
    id_ = YSystemThread::CurrentId();
    YSystemThread::SetPriority(0, priority_);  // whatever the thread had that started this one
    result_ = YGuardBoundary(kFailed, [this] {
        OnRun.Raise({.thread = this});
        return Run();
    });
    YGuardBoundary([this] { OnWorkDone(); });
    OnFinished.Post({.thread = this});
    id_ = 0;
    current_thread = nullptr;
}

void* YThread::ThreadProc(void* argument) {
    auto* thread = static_cast<YThread*>(argument);
    if (!thread->stop_) thread->Work();
    if (thread->left_.exchange(true)) delete thread;
    return nullptr;
}
