#include "audio/plugin/processing/render_lead.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

TEST(RenderLead, LetsBlocksWaitInAnExportAlone) {
    constexpr double kBlock = 1000 * 64 / 44100.0;  // ms
    YRenderLead lead;
    // A live host with the largest buffer, which it cuts where automation changes
    for (int block = 0; block < 8192 / 64; ++block) lead.CountBlock(kBlock);
    EXPECT_EQ(lead.Patience(), 0);

    for (int block = 0; block < 10 * 44100 / 64; ++block) lead.CountBlock(kBlock);
    EXPECT_GT(lead.Patience(), 1000);

    for (int block = 0; block < 30; ++block) {  // the user plays again
        std::this_thread::sleep_for(std::chrono::milliseconds(6));
        lead.CountBlock(5);
    }
    EXPECT_EQ(lead.Patience(), 0);
}

}  // namespace
