#pragma once

#include <cstdint>
#include <functional>

// The one thread on which timers, posted events, input and painting run. It is the library's own, so a menu or a dialog
// can be a function that returns the answer while the host goes on. It starts when there is something to do, and ends
// when no timer runs and no source is set. It never waits for the host.
class YGuiThread {
public:
    using Work = std::function<void()>;

    // --- any thread ---
    static bool IsCurrent();
    static int64_t Now();  // ms. The clock of everything that is seen: tests move it by hand.

    // Runs the work there and waits; at once when already there. Served inside modal loops too. What the work throws
    // is thrown here. The caller holds none of our locks.
    static void Call(const Work& work);
    template <typename Question>
    static auto Ask(Question question) {
        decltype(question()) answer{};
        Call([&] { answer = question(); });
        return answer;
    }
    // Like Call, for work that destroys what an editor's dialogs and menus still use. Before it runs, the modal runs of
    // that editor (null: of all editors) and all that began inside them are cancelled and have returned. On the GUI
    // thread itself they are cancelled, but return only after the work.
    static void CallUnwound(const void* editor, const Work& work);
    static bool IsAwaited();  // somebody waits in Call

    static void Post(Work work);  // runs there soon, in order

    // A host may fork. The child has our timers, but this thread begins there only with the next of the calls above, or
    // with this one.
    static void ResumeAfterFork();

    // --- the GUI thread ---
    static void RunUntil(const std::function<bool()>& done);  // asked after every event, timer and call
    static int32_t RunPending();                              // one round without sleeping; the number of things done
    static bool IsUnwinding();                                // a modal run that began now would be cancelled at once

    // Where input comes from.
    class Source {
    public:
        virtual bool DispatchOne() = 0;      // false: nothing waits, and the descriptor tells when something does
        virtual int Descriptor() const = 0;  // -1: none

    protected:
        ~Source() = default;
    };
    static void SetSource(Source* source);

    // Makes the calling thread the GUI thread, on a clock of its own, until it is given back with null. For tests.
    class Driver {
    public:
        virtual int64_t Now() = 0;
        virtual void Sleep(int64_t milliseconds) = 0;  // a loop has nothing to do for so long; -1: for ever

    protected:
        ~Driver() = default;
    };
    static void SetDriver(Driver* driver);
};

// Marks a scope that keeps the GUI thread in a loop of its own: a dialog, a menu, a progress window. `cancel` must make
// that scope end soon; it is called at most once, from inside the loop.
class YModalRun {
public:
    YModalRun(const void* editor, std::function<void()> cancel);  // null: it counts for all editors
    ~YModalRun();
    YModalRun(const YModalRun&) = delete;
    YModalRun& operator=(const YModalRun&) = delete;

    static void CancelAll();

private:
    friend class YGuiLoop;

    const void* editor_;
    std::function<void()> cancel_;
    int32_t depth_ = 0;  // of the loop whose handler began it
};
