#include "base/streams/files/documentation.h"

#include <gtest/gtest.h>

#include "base/core/module_identity.h"
#include "base/streams/temporary_folder.h"

TEST(Documentation, IsTheInstalledTextOfATopic) {
    static constexpr YProductIdentity kProduct{"Product", "DocEffects"};
    YSetProductIdentity(kProduct);
    const TemporaryFolder folder;
    folder.Store("Korvane/Data/DocEffects/F_Panic.txt", "<name>Panic</name> stops all notes.\nAt once.");
    const EnvironmentSetting data("XDG_DATA_DIRS", folder.path);
    EXPECT_EQ(YLoadDocumentation("F_Panic").UTF8(), "<name>Panic</name> stops all notes.\nAt once.");
    EXPECT_TRUE(YLoadDocumentation("F_Unknown").IsEmpty());
}
