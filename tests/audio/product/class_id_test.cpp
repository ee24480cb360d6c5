#include <gtest/gtest.h>

#include "audio/formats/vst3/factory.h"
#include "audio/product/edition.h"

// Projects find the plug-in by these: VST 3 by all of it, VST 2 by the last four characters. They never change.
TEST(ClassId, IsThatOfTheProjects) {
    Vst3::PluginFactory factory(kYProductName, kYProductCode, CreatePluginObject);
    Vst3::PClassInfo info;
    ASSERT_EQ(factory.getClassInfo(0, &info), Vst3::kResultOk);
    EXPECT_EQ(std::string(info.cid, sizeof info.cid), kLinearPhaseEdition ? "Korvane VT~2VT~2" : "Korvane VTz~VTz~");
}
