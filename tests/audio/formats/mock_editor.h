#pragma once

#include <gmock/gmock.h>

#include "audio/plugin/editor_host.h"

struct MockEditor : YEditorHost {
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
    MOCK_METHOD(bool, HoldsMouse, (), (override));
    MOCK_METHOD(YKeyFlags, KeyState, (), (override));
    MOCK_METHOD(bool, SendCharacter, (char16_t), (override));
    MOCK_METHOD(bool, SendKey, (int32_t, bool), (override));
};

// It opens.
inline std::unique_ptr<MockEditor> MakeMockEditor() {
    auto editor = std::make_unique<testing::NiceMock<MockEditor>>();
    ON_CALL(*editor, CreateEditor).WillByDefault(testing::Return(true));
    ON_CALL(*editor, Size).WillByDefault(testing::Return(YEditorSize{100, 100}));
    ON_CALL(*editor, Open).WillByDefault(testing::Return(true));
    return editor;
}
