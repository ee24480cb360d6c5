#include "base/core/threads/gui_thread.h"

#include "base/core/threads/gui_loop.h"

bool YGuiThread::IsCurrent() { return YGuiLoop::IsCurrent(); }

int64_t YGuiThread::Now() { return YGuiLoop::Get().Now(); }

void YGuiThread::Call(const Work& work) {
    YGuiLoop::Call call{work};
    YGuiLoop::Get().Serve(call);
}

void YGuiThread::CallUnwound(const void* editor, const Work& work) {
    YGuiLoop::Call call{.work = work, .unwinds = true, .editor = editor};
    YGuiLoop::Get().Serve(call);
}

bool YGuiThread::IsAwaited() { return YGuiLoop::Get().IsAwaited(); }

void YGuiThread::Post(Work work) { YGuiLoop::Get().Post(std::move(work)); }

void YGuiThread::ResumeAfterFork() { YGuiLoop::Get().ResumeAfterFork(); }

void YGuiThread::RunUntil(const std::function<bool()>& done) { YGuiLoop::Get().RunUntil(done); }

int32_t YGuiThread::RunPending() { return YGuiLoop::Get().RunPending(); }

bool YGuiThread::IsUnwinding() { return YGuiLoop::Get().IsUnwinding(); }

void YGuiThread::SetSource(Source* source) { YGuiLoop::Get().SetSource(source); }

void YGuiThread::SetDriver(Driver* driver) { YGuiLoop::Get().SetDriver(driver); }

YModalRun::YModalRun(const void* editor, std::function<void()> cancel) : editor_(editor), cancel_(std::move(cancel)) {
    YGuiLoop::Get().Add(*this);
}

YModalRun::~YModalRun() { YGuiLoop::Get().Remove(*this); }

void YModalRun::CancelAll() { YGuiLoop::Get().CancelRunsFrom(0); }
