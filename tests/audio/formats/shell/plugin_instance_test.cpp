#include "audio/formats/shell/plugin_instance.h"

#include <future>

#include "audio/formats/mock_editor.h"
#include "support/eventually.h"

namespace {

// Its loads last until they are let go.
struct SlowPlugin : YAudioPlugin {
    bool StoreToChunk(std::vector<uint8_t>&) override { return true; }
    bool LoadFromChunk(const uint8_t*, size_t) override {
        loading = true;
        return Eventually([this] { return !loading; });
    }
    void PrepareEffect(int32_t, double) override {}
    void Process(float**, float**, int32_t) override {}

    std::atomic<bool> loading = false;
};

TEST(PluginInstance, TheFirstEditorWaitsForALoadOnAnotherThread) {
    YPluginInstance instance([]() -> std::unique_ptr<YAudioPlugin> { return std::make_unique<SlowPlugin>(); });
    auto& plugin = static_cast<SlowPlugin&>(instance.Plugin());
    auto editor = std::make_unique<testing::NiceMock<MockEditor>>();
    EXPECT_CALL(*editor, CreateEditor).WillOnce([&] {
        EXPECT_FALSE(plugin.loading);
        return true;
    });
    plugin.SetEditorHost(std::move(editor));

    const std::jthread loader([&] { instance.LoadFromChunk({}); });
    ASSERT_TRUE(Eventually([&] { return plugin.loading.load(); }));
    const auto built = std::async(std::launch::async, [&] { instance.BuildEditor(); });
    built.wait_for(std::chrono::milliseconds(100));
    plugin.loading = false;
}

}  // namespace
