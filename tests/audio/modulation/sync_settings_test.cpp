/*
 * Loads sync settings from XML, compares what they show and saves them again. One StoreSettings
 * call handles either direction, depending on its context. Each row starts from a new object, so
 * missing attributes show the defaults.
 */
#include "audio/modulation/lfo/sync_settings.h"

#include <gtest/gtest.h>

#include "base/streams/documents.h"

namespace {

TEST(SyncSettings, KeepTheirFormat) {
    // The length shown is 2 to the power of -Length, limited to -7 to 7: -7 gives 128, and 20
    // becomes 7, or 1 / 128. Length is written even at 0; the others are left out at their
    // defaults, such as a phase of 0.25.
    const struct {
        const char *loaded, *length, *type;
        double phase;
        const char* saved;
    } cases[] = {
        {"<Sync/>", "1", "Straight", 0.25, R"(<Sync Length="0"/>)"},
        {R"(<Sync Enabled="1" Length="-7" Type="2" Phase="0.5"/>)", "128", "Dotted", 0.5,
         R"(<Sync Enabled="1" Length="-7" Phase="0.5" Type="2"/>)"},
        {R"(<Sync Length="20" Type="-1" Phase="7"/>)", "1 / 128", "Straight", 1, R"(<Sync Length="7" Phase="1"/>)"},
        {R"(<Sync Length="-2147483648" Type="9"/>)", "128", "Tuplets", 0.25, R"(<Sync Length="-7" Type="3"/>)"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.loaded);
        const auto stored = Loaded(c.loaded);
        YXMLItem saved("Sync");
        YSyncSettings sync;
        sync.StoreSettings(YStoreContext::Loading(*stored));
        EXPECT_EQ(sync.length.GetValueText(sync.length.value).UTF8(), c.length);
        EXPECT_EQ(sync.type.GetValueText(sync.type.value).UTF8(), c.type);
        EXPECT_EQ(sync.phase.value, c.phase);
        sync.StoreSettings(YStoreContext::Saving(saved));
        EXPECT_EQ(Brief(saved), c.saved);
    }
}

}  // namespace
