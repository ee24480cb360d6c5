#include "base/core/events/event.h"

#include <gmock/gmock.h>

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <thread>

#include "base/core/threads/gui_thread.h"
#include "support/eventually.h"

namespace {

using testing::ElementsAre;

struct Record {
    YEventProcessor* processor = nullptr;
    int value = 0;
};

// Writes down what it hears: its name and the record's value.
class Listener : public YEventTarget {
public:
    Listener(std::string name, std::vector<std::string>& log, std::function<void()> then = {})
        : name_(std::move(name)), log_(log), then_(std::move(then)) {}
    ~Listener() override { StopEvents(); }

    void Hear(const Record& record) {
        log_.push_back(name_ + std::to_string(record.value));
        if (then_) then_();
    }
    void HearPlainly() { log_.push_back(name_); }

private:
    std::string name_;
    std::vector<std::string>& log_;
    std::function<void()> then_;
};

void RaiseOrPost(YEvent<Record>& event, bool post, const Record& record = {}) {
    if (post) {
        event.Post(record);
    } else {
        event.Raise(record);
    }
}

class Events : public testing::Test {
protected:
    std::vector<std::string> log;
    YEvent<Record> event;
};

TEST_F(Events, RunHandlersInTheOrderInWhichTheyWereAdded) {
    Listener a("a", log), b("b", log);
    event.Raise({.value = 1});  // nobody hears it
    event.AddHandler<&Listener::Hear>(a);
    event.AddHandler<&Listener::HearPlainly>(b);
    event.AddHandler<&Listener::Hear>(a);
    event.Raise({.value = 2});
    EXPECT_THAT(log, ElementsAre("a2", "b", "a2"));
}

TEST_F(Events, ForgetADestroyedTargetAndKeepTheOthersInOrder) {
    Listener a("a", log), c("c", log);
    YEvent<Record> other;
    {
        Listener b("b", log);
        for (Listener* listener : {&a, &b, &c, &b}) event.AddHandler<&Listener::Hear>(*listener);
        other.AddHandler<&Listener::Hear>(b);
    }
    event.Raise({.value = 1});
    other.Raise({.value = 2});
    EXPECT_FALSE(other.Post({.value = 2}));
    EXPECT_THAT(log, ElementsAre("a1", "c1"));
}

TEST_F(Events, DeliverPostedRecordsInTheOrderOfPostingAcrossEvents) {
    Listener a("a", log), b("b", log);
    YEvent<Record> other;
    event.AddHandler<&Listener::Hear>(a);
    other.AddHandler<&Listener::Hear>(b);
    EXPECT_TRUE(event.Post({.value = 1}));
    EXPECT_TRUE(other.Post({.value = 2}));
    event.Raise({.processor = &YEventProcessor::Global(), .value = 3});
    {
        YEvent<Record> shortlived;
        shortlived.AddHandler<&Listener::Hear>(a);
        shortlived.Post({.value = 4});
    }
    EXPECT_TRUE(log.empty());
    YEventProcessor::ProcessPostedEvents();
    YEventProcessor::ProcessPostedEvents();
    EXPECT_THAT(log, ElementsAre("a1", "b2", "a3"));
}

// Else a parameter that the host automates with every block would keep the GUI thread for good.
TEST_F(Events, AreDeliveredForATickAtMost) {
    struct Clock final : YGuiThread::Driver {
        Clock() { YGuiThread::SetDriver(this); }
        ~Clock() { YGuiThread::SetDriver(nullptr); }
        int64_t Now() override { return now; }
        void Sleep(int64_t) override {}

        int64_t now = 0;
    } clock;
    int left = 100;
    Listener slow("", log, [&] {
        clock.now += 10;
        if (--left > 0) event.Post({.value = left});
    });
    event.AddHandler<&Listener::Hear>(slow);
    event.Post({.value = left});
    YEventProcessor::ProcessPostedEvents();
    EXPECT_THAT(log, ElementsAre("100", "99", "98"));
    YEventProcessor::ProcessPostedEvents();
    EXPECT_THAT(log, ElementsAre("100", "99", "98", "97", "96", "95"));
}

TEST_F(Events, ForwardToAnotherEvent) {
    Listener a("a", log);
    auto destination = std::make_unique<YEvent<Record>>();
    destination->AddHandler<&Listener::Hear>(a);
    event.AddForwardTo(*destination);
    event.Raise({.value = 1});
    event.Post({.value = 2});
    YEventProcessor::ProcessPostedEvents();
    destination.reset();
    event.Raise({.value = 3});
    EXPECT_THAT(log, ElementsAre("a1", "a2"));
}

TEST_F(Events, CallHandlersAddedMeanwhileOnlyInADirectRaise) {
    for (const bool posted : {false, true}) {
        log.clear();
        YEvent<Record> changing;
        Listener late("late", log);
        Listener first("first", log, [&] { changing.AddHandler<&Listener::Hear>(late); });
        changing.AddHandler<&Listener::Hear>(first);
        RaiseOrPost(changing, posted, {.value = 1});
        YEventProcessor::ProcessPostedEvents();
        EXPECT_EQ(log.size(), posted ? 1u : 2u);
    }
}

TEST_F(Events, SurviveHandlersThatDestroyTheTargetOrTheEvent) {
    for (const bool posted : {false, true}) {
        log.clear();
        auto doomed = std::make_unique<YEvent<Record>>();
        auto target = std::make_unique<Listener>("target", log);
        Listener destroyer("destroyer", log, [&] {
            target.reset();
            if (log.size() == 2) doomed.reset();
        });
        Listener last("last", log);
        doomed->AddHandler<&Listener::Hear>(destroyer);
        doomed->AddHandler<&Listener::Hear>(*target);
        doomed->AddHandler<&Listener::Hear>(destroyer);
        doomed->AddHandler<&Listener::Hear>(last);
        RaiseOrPost(*doomed, posted);
        YEventProcessor::ProcessPostedEvents();
        EXPECT_THAT(log, ElementsAre("destroyer0", "destroyer0"));
    }
}

TEST_F(Events, ReachEveryHandlerAfterOneThatDestroysItsOwnOrAnEarlierTarget) {
    for (const bool posted : {false, true}) {
        log.clear();
        YEvent<Record> changing;
        auto a = std::make_unique<Listener>("a", log);
        auto b = std::make_unique<YEventTarget>();
        Listener c("c", log), d("d", log);
        changing.AddHandler<&Listener::HearPlainly>(*a);
        changing.AddHandler(*b, [&, name = std::string(40, 'b')] {
            a.reset();
            b.reset();
            log.push_back(name.substr(0, 1));  // what the running handler has captured is still there
        });
        changing.AddHandler<&Listener::HearPlainly>(c);
        changing.AddHandler<&Listener::HearPlainly>(d);
        RaiseOrPost(changing, posted);
        YEventProcessor::ProcessPostedEvents();
        EXPECT_THAT(log, ElementsAre("a", "b", "c", "d"));
    }
}

TEST_F(Events, WithdrawPostedRecordsAndKeepTheOrderOfTheRest) {
    Listener a("a", log), b("b", log);
    YEvent<Record> other;
    event.AddHandler<&Listener::Hear>(a);
    other.AddHandler<&Listener::Hear>(b);
    for (int value = 1; value <= 3; ++value) {
        event.Post({.value = value});
        other.Post({.value = value});
    }
    event.CancelPosted([](const Record& record) { return record.value == 2; });
    YEventProcessor::ProcessPostedEvents();
    event.Post({.value = 4});
    event.CancelPosted();
    YEventProcessor::ProcessPostedEvents();
    EXPECT_THAT(log, ElementsAre("a1", "b1", "b2", "a3", "b3"));
}

TEST_F(Events, CallOnlyHandlersWhoseDataMatches) {
    struct Divisor {
        int divisor;
        bool Matches(const Record& record) const { return record.value % divisor == 0; }
    };
    YEvent<Record, Divisor> choosy;
    Listener two("two", log), three("three", log);
    choosy.AddHandler<&Listener::Hear>(two, {2});
    choosy.AddHandler<&Listener::Hear>(three, {3});
    EXPECT_FALSE(choosy.Post({.value = 5}));
    EXPECT_TRUE(choosy.Post({.value = 3}));
    EXPECT_TRUE(choosy.Post({.value = 6}));
    YEventProcessor::ProcessPostedEvents();
    choosy.RemoveHandlersOf(three);
    EXPECT_FALSE(choosy.HasHandlerFor({.value = 3}));
    EXPECT_THAT(log, ElementsAre("three3", "two6", "three6"));
}

TEST_F(Events, DeliverAVeryLongQueueInOrder) {
    YEventTarget target;
    int expected = 0;
    event.AddHandler(target, [&](const Record& record) { expected += record.value == expected; });
    for (int value = 0; value < 300'000; ++value) event.Post({.value = value});
    for (int tick = 0; tick < 1000 && expected < 300'000; ++tick) YEventProcessor::ProcessPostedEvents();
    EXPECT_EQ(expected, 300'000);
}

// An editor closes while the tick delivers to it.
TEST_F(Events, DestroyATargetOnlyWhenItsHandlerHasReturned) {
    std::atomic<bool> running = false, finished = false;
    auto target = std::make_unique<Listener>("t", log, [&] {
        running = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        finished = true;
    });
    event.AddHandler<&Listener::Hear>(*target);
    event.Post({});
    std::thread tick([] { YEventProcessor::ProcessPostedEvents(); });
    while (!running) std::this_thread::yield();
    target.reset();
    EXPECT_TRUE(finished);
    tick.join();
}

TEST_F(Events, ComeFromManyThreadsWhileTargetsComeAndGo) {
    std::atomic<bool> stop = false;
    std::atomic<int> heard = 0;
    struct Counter : YEventTarget {
        explicit Counter(std::atomic<int>& count) : count(count) {}
        ~Counter() override { StopEvents(); }
        void Hear() { ++count; }
        std::atomic<int>& count;
    } steady(heard);
    event.AddHandler<&Counter::Hear>(steady);

    std::thread tick([&] {
        while (!stop) YEventProcessor::ProcessPostedEvents();
    });
    std::thread guests([&] {
        std::atomic<int> ignored = 0;
        while (!stop) {
            Counter guest(ignored);
            event.AddHandler<&Counter::Hear>(guest);
        }
    });
    std::vector<std::thread> posters;
    for (int i = 0; i < 3; ++i) {
        posters.emplace_back([&] {
            for (int n = 0; n < 2000; ++n) RaiseOrPost(event, n % 2 == 1);
        });
    }
    for (auto& poster : posters) poster.join();
    stop = true;
    tick.join();
    guests.join();
    EXPECT_TRUE(Eventually([&] {  // one call takes 25 ms at most
        YEventProcessor::ProcessPostedEvents();
        return heard == 6000;
    }));
}

}  // namespace
