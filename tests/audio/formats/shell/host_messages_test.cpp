#include "audio/formats/shell/host_messages.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

std::vector<std::string> Take(YHostMessages& messages, int64_t now) {
    constexpr const char* kNames[] = {"begin ", "perform ", "end ", "latency ", "state "};
    std::vector<std::string> texts;
    for (const YHostMessages::Message& message : messages.Take(now)) {
        texts.push_back(kNames[static_cast<int>(message.kind)] + std::to_string(message.id));
    }
    return texts;
}

TEST(HostMessages, EndAGestureASecondAfterItsLastValue) {
    YHostMessages messages;
    messages.Turn(7, 0);  // nobody listens yet
    messages.SetListening(true);
    messages.Turn(7, 100);
    EXPECT_THAT(Take(messages, 100), ElementsAre("begin 7", "perform 7"));
    messages.Turn(7, 600);
    messages.Turn(7, 600);
    EXPECT_THAT(Take(messages, 1599), ElementsAre("perform 7"));
    EXPECT_THAT(Take(messages, 1600), ElementsAre("end 7"));

    messages.Turn(7, 9999);
    messages.Change(7);
    messages.LatencyChanged();
    messages.LatencyChanged();
    messages.EndGestures();
    EXPECT_THAT(Take(messages, 9999), ElementsAre("begin 7", "perform 7", "latency 0", "end 7"));
}

TEST(HostMessages, PutWhatACommandChangesIntoAGestureOfOneStep) {
    YHostMessages messages;
    messages.SetListening(true);
    messages.Change(7);
    messages.Change(7);
    messages.StateChanged();
    EXPECT_THAT(Take(messages, 0), ElementsAre("begin 7", "perform 7", "end 7", "state 0"));
    messages.Turn(7, 0);
    Take(messages, 0);
    messages.Change(7);
    EXPECT_THAT(Take(messages, 0), ElementsAre("perform 7"));
}

}  // namespace
