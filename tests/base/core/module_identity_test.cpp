#include "base/core/module_identity.h"

#include <gtest/gtest.h>

#include "base/core/message_box.h"

TEST(ModuleIdentity, IsTheFilesNameUntilTheProductTellsItsOwn) {
    EXPECT_EQ(YGetProductName().UTF8(), "test_core");
    EXPECT_EQ(YGetDocumentationSet().UTF8(), "Doc");
    static constexpr YProductIdentity kProduct{"Maker Product", "DocEffects"};
    YSetProductIdentity(kProduct);
    EXPECT_EQ(YGetProductName().UTF8(), "Maker Product");
}

TEST(MessageBox, WritesAnExceptionsCodeInHexadecimal) {
    testing::internal::CaptureStderr();
    YShowExceptionCodeMessage(0xC0000005, "help@example.org");
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "An exception has occured in the application, code c0000005. Please make an screenshot and send it to "
              "help@example.org .\n");
}
