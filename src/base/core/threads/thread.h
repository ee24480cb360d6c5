#pragma once

#include <atomic>

#include "base/core/events/event.h"
#include "base/core/text/name_index.h"
#include "base/platform/thread.h"

class YThread;

struct YOnThreadNotifyParams {
    YEventProcessor* processor = nullptr;
    YThread* thread = nullptr;
};

// A thread whose work is the handlers of OnRun, or Run in a derived class. Nothing can end it from outside: long work
// asks StopRequested now and then, and sleeps there.
//
// A class whose Run uses its own members calls Terminate first in its destructor.
class YThread : public YObject {
public:
    using Priority = YThreadPriority;
    static constexpr YEnumNameIndex kPriorityNames{"Idle", "Lowest", "Low", "Normal", "High", "Highest", "Critical"};
    static constexpr int32_t kNoResult = INT32_MIN;
    static constexpr int32_t kFailed = -1;  // the work threw an exception

    YThread() = default;
    ~YThread() override;  // ends the work and waits for it

    void Start();
    bool Wait();  // until the work is done; the thread may then be started again
    void AskToStop();
    void Terminate();  // asks the work to end and waits

    // For a thread that nobody waits for any more: the object goes when its work is done.
    static void LetGo(std::unique_ptr<YThread> thread);

    void SetPriority(Priority priority);  // also before Start
    static void SetCurrentThreadHighest() { YSystemThread::SetPriority(0, Priority::Highest); }

    static bool IsAnyCurrent();          // whether the calling thread is one of these
    static bool IsCurrentAskedToStop();  // for code that waits and doesn't know its thread; false on foreign ones
    static void EndIfAskedToStop();      // the same, by an exception

    bool IsCurrent() const { return id_ == YSystemThread::CurrentId(); }
    int32_t Result() const { return result_; }  // kNoResult until the work is done, and again after Wait

    YEvent<YOnThreadNotifyParams> OnRun;       // on the new thread, before Run
    YEvent<YOnThreadNotifyParams> OnFinished;  // on the module's tick

protected:
    virtual int32_t Run() { return 0; }
    virtual void OnWorkDone() {}  // on the new thread, also after an exception

    // True when the work is to end. Sleeps up to that long before it answers; Terminate and Wake end the sleep.
    bool StopRequested(int32_t milliseconds = 0);
    void Wake() { wake_.Unlock(); }

private:
    static void* ThreadProc(void* thread);
    void Work();

    YMutex creation_;  // Start, Wait, Terminate and destruction, one at a time
    YSystemThread thread_;
    YSemaphore wake_;
    std::atomic<int32_t> result_ = kNoResult;
    std::atomic<Priority> priority_ = Priority::Normal;
    std::atomic<uint32_t> id_ = 0;  // of the system's thread, while it works
    std::atomic<bool> stop_ = false;
    std::atomic<bool> left_ = false;  // by the work or by the owner: the other one deletes the object
};
