#include "audio/formats/shell/plugin_instance.h"

#include <gmock/gmock.h>

#include <future>

#include "support/eventually.h"

namespace {

struct Editor : YEditorHost {
    MOCK_METHOD(bool, CreateEditor, (), (override));
    MOCK_METHOD(bool, RecreateEditor, (), (override));
    MOCK_METHOD(void, DestroyEditor, (), (override));
    MOCK_METHOD(void, ActualiseGUIAfterStore, (), (override));
    MOCK_METHOD(bool, Open, (uintptr_t), (override));
    MOCK_METHOD(void, Close, (), (override));
    MOCK_METHOD(bool, IsOpen, (), (const, override));
    MOCK_METHOD(std::optional<YEditorSize>, Size, (), (override));
    MOCK_METHOD(std::optional<YEditorSize>, MinimalSize, (), (override));
    MOCK_METHOD(void, SetSize, (YEditorSize), (override));
    MOCK_METHOD(YKeyFlags, KeyState, (), (override));
    MOCK_METHOD(bool, SendCharacter, (char16_t), (override));
    MOCK_METHOD(bool, SendKey, (int32_t, bool), (override));
};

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
    auto editor = std::make_unique<testing::NiceMock<Editor>>();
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
