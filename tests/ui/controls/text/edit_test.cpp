#include "ui/controls/text/edit.h"

#include <random>
#include <set>

#include "base/streams/clipboard.h"
#include "base/streams/xml/xml_item.h"
#include "support/screen/controls_test.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/containers/collapsable_container.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/text/combo_edit.h"
#include "ui/controls/text/keyboard_control.h"

namespace {

constexpr YKeyFlags kCtrl = YKeyFlag::Ctrl, kShift = YKeyFlag::Shift;
constexpr char16_t kSmiley[] = u"\U0001F600";

class Edit : public ControlsTest {
protected:
    Edit() { unsetenv("DISPLAY"); }  // the process then has a clipboard of its own

    // With the focus, and room for ten characters and the caret in each of its lines.
    template <typename Kind = YEdit, typename... Arguments>
    Kind& Show(Arguments... arguments) {
        Kind& made = window.Add<Kind>("Name", arguments...);
        edit = &made;
        edit->position = {10, 30};
        edit->OnNotify.AddHandler(window, [this] { ++changes; });
        window.flags.auto_save_state = false;
        window.minimal_client_size = {300, 200};
        Open(window);
        edit->SetSize(edit->GetSize() - edit->GetTextRect().Size() +
                      YSize{10 * BlockFont::kWidth + 1, (edit->IsMultiLine() ? 3 : 1) * BlockFont::kHeight});
        edit->SetFocus();
        return made;
    }

    YPoint AtCell(int column, int row = 0) const {
        return At(*edit,
                  edit->GetTextRect().TopLeft() + YPoint{column * BlockFont::kWidth + 4, row * BlockFont::kHeight + 4});
    }
    std::string Text() const { return edit->GetText().UTF8(); }
    std::string Selected() const {
        return edit->GetText().Mid(edit->GetSelection().begin, edit->GetSelection().Length()).UTF8();
    }
    std::string Lines() const {
        std::string lines;
        for (int i = 0; i < edit->Lines().Count(); ++i) {
            lines += edit->GetText().Mid(edit->Lines()[i].begin, edit->Lines()[i].Length()).UTF8() + "|";
        }
        return lines;
    }
    YMenu& OpenContextMenu() {
        Click(AtCell(0), YKeyFlag::RightButton);
        return dynamic_cast<YMenu&>(*TopWindow());
    }
    void ChooseRow(int index) {
        Key(YKey::Home);
        for (int row = 0; row < index; ++row) Key(YKey::Down);
        Key(YKey::Return);
        Tick(2);
    }
    static YButton* KeyShowing(YControl& within, const YString& text) {
        if (auto* key = dynamic_cast<YButton*>(&within); key && key->GetContent().GetText() == text) return key;
        for (YControl* child : within.Children()) {
            if (YButton* key = KeyShowing(*child, text)) return key;
        }
        return nullptr;
    }

    YWindow window{nullptr, "Window", "Window"};
    YEdit* edit = nullptr;
    int changes = 0;
};

TEST_F(Edit, TypedKeysArriveAndNoneReachesTheHost) {
    Show();
    const YString text = YString(u"Gr\u00F6\u00DFe \u00E9 @.-") + kSmiley;
    Type(text);
    Key(YKey::Numpad0);
    Key(YKey::Decimal);
    EXPECT_EQ(edit->GetText().Mid(0, text.Length()), text);
    EXPECT_TRUE(desktop.keys_for_host.empty());
    EXPECT_GT(changes, 0);
}

TEST_F(Edit, KeysMoveAndSelectByCharactersAndWords) {
    Show(YString("foo bar baz"));
    const struct {
        int key;
        YKeyFlags modifiers;
        int caret;
        const char* selected;
    } steps[] = {
        {YKey::Right, kCtrl, 3, ""},
        {YKey::Right, kCtrl | kShift, 7, " bar"},
        {YKey::Left, 0, 3, ""},
        {YKey::Right, 0, 4, ""},
        {YKey::Left, kCtrl | kShift, 0, "foo "},
        {YKey::Right, 0, 4, ""},
        {YKey::End, kShift, 11, "bar baz"},
        {YKey::Home, 0, 0, ""},
        {'A', kCtrl, 11, "foo bar baz"},
    };
    for (const auto& step : steps) {
        Key(step.key, step.modifiers);
        EXPECT_EQ(edit->GetCursorPos(), step.caret);
        EXPECT_EQ(Selected(), step.selected);
        EXPECT_TRUE(IsFullyPainted(window));
    }
    EXPECT_EQ(changes, 0);
}

TEST_F(Edit, TheMouseSelectsAndALongLineFollowsItsCaret) {
    Show(YString(u"fo_caf\u00E9 and a long tail"));
    DoubleClick(AtCell(4));
    EXPECT_EQ(Selected(), "caf\u00E9");
    Drag(AtCell(1), {3 * BlockFont::kWidth, 0});
    EXPECT_EQ(Selected(), "o_c");

    Key(YKey::End);
    Click(AtCell(0));
    EXPECT_EQ(edit->GetCursorPos(), 13);
    EXPECT_EQ(edit->PositionFromPoint(edit->GetTextRect().TopLeft() - YPoint{BlockFont::kWidth + 1, 0}), 11);
    edit->SetText("short");
    Tick();
    Click(AtCell(1));
    EXPECT_EQ(edit->GetCursorPos(), 1);
}

TEST_F(Edit, TheCaretBlinksOnlyWithTheFocus) {
    Show();
    const auto colors_seen = [&] {
        std::set<uint32_t> colors;
        for (int i = 0; i < 4; ++i) {
            Wait(200);
            colors.insert(Pixel(At(*edit, edit->GetTextRect().TopLeft())).ToARGB());
        }
        return colors.size();
    };
    EXPECT_EQ(colors_seen(), 2u);
    ClickOtherProgram();
    EXPECT_EQ(colors_seen(), 1u);
    Click(*edit);
    EXPECT_EQ(colors_seen(), 2u);
}

TEST_F(Edit, FilterAndMaximumHoldForTypingAndPasting) {
    Show();
    edit->SetFilter(&YCharFilter::FloatFilter);
    edit->SetMaxLength(6);
    Type("1,5k");
    YClipboard::PutText("2 345");
    Key('V', kCtrl);
    Type("9");
    EXPECT_EQ(Text(), "1.5234");

    edit->SetFilter(&YCharFilter::AllFilter);
    edit->SelectAll();
    YClipboard::PutText(YString("a\tb\r\n") + "c" + kSmiley);
    Key('V', kCtrl);
    Type(kSmiley);
    EXPECT_EQ(Text(), "a b c");
    edit->SetMaxLength(2);
    EXPECT_EQ(edit->GetCursorPos(), 2);
}

TEST_F(Edit, NumbersFromAWebPageKeepTheirMinusAndNamesTheirDash) {
    Show();
    const struct {
        const YCharFilter& filter;
        const char16_t *text, *accepted;
    } rows[] = {
        {YCharFilter::FloatFilter, u"\u22126.5 dB", u"-6.5"},
        {YCharFilter::FrequencyFilter, u"\u20132k", u"-2k"},
        {YCharFilter::IntegerFilter, u"\u221212", u"-12"},
        {YCharFilter::ValueFilter, u"-2,5 dB", u"-2.5 dB"},  // or with a comma, as other keypads have it
        {YCharFilter::AllFilter, u"A \u2013 \u2212B", u"A \u2013 \u2212B"},
    };
    for (const auto& row : rows) {
        edit->SetFilter(&row.filter);
        edit->SetText({});
        Type(row.text);
        EXPECT_EQ(edit->GetText(), row.accepted);
        YClipboard::PutText(row.text);
        edit->SelectAll();
        Key('V', kCtrl);
        EXPECT_EQ(edit->GetText(), row.accepted);
    }
}

TEST_F(Edit, PastingWithoutATextTellsSoAndKeepsTheSelection) {
    Show(YString("abc"));
    edit->SelectAll();
    YClipboard::PutXML(YClipboard::RegisterFormat("Other"), YXMLItem("Other"));
    YString told;
    Then([&] {
        told = Find<YControlContent>("Info").GetContent().GetText();
        Key(YKey::Return);
    });
    Key('V', kCtrl);
    EXPECT_EQ(told.Find("No data present in clipboard."), 0);
    EXPECT_EQ(Text(), "abc");
    EXPECT_EQ(changes, 0);
}

TEST_F(Edit, AReadOnlyOneCopiesAndAMaskedOneDoesNot) {
    Show(YString("abc"));
    edit->SetReadOnly(true);
    for (const int key : {'A', 'C', 'V'}) Key(key, kCtrl);
    Key(YKey::Backspace);
    Type("x");
    EXPECT_EQ(Text(), "abc");
    EXPECT_EQ(YClipboard::GetText(), YString("abc"));

    edit->SetMaskCharacter(u'*');
    edit->SetText("secret");
    for (const int key : {'A', 'C'}) Key(key, kCtrl);
    YXMLItem state;
    edit->SaveState(state);
    EXPECT_EQ(YClipboard::GetText(), YString("abc"));
    EXPECT_EQ(edit->GetDisplayText(), YString("******"));
    EXPECT_FALSE(state.HasAttribute("text"));
    EXPECT_FALSE(OpenContextMenu().GetItem(0).features.enabled);
}

TEST_F(Edit, ItsMenuCopiesPastesCutsAndClears) {
    Show();
    const struct {
        const char *command, *text, *clipboard;
    } rows[] = {{"Copy", "abcd", "bc"}, {"Paste", "aXYd", "XY"}, {"Cut", "ad", "bc"}, {"Clear", "", "XY"}};
    for (int row = 0; const auto& expected : rows) {
        edit->SetText("abcd");
        edit->SetSelection(3, 1);
        YClipboard::PutText("XY");
        changes = 0;
        OpenContextMenu();
        ChooseRow(row++);
        EXPECT_EQ(Text(), expected.text) << expected.command;
        EXPECT_EQ(YClipboard::GetText().UTF8(), expected.clipboard) << expected.command;
        EXPECT_EQ(changes, Text() == "abcd" ? 0 : 1) << expected.command;
    }
}

TEST_F(Edit, EnterGoesToItsHandlerOrElseToTheDefaultButton) {
    YButton& ok = window.Add<YButton>("OK");
    int clicked = 0, entered = 0;
    ok.SetDefault();
    ok.OnButtonClick.AddHandler(window, [&] { ++clicked; });
    Show();
    Key(YKey::Return);
    edit->OnEnter.AddHandler(window, [&] { ++entered; });
    Key(YKey::Return);
    EXPECT_EQ(clicked, 1);
    EXPECT_EQ(entered, 1);
}

TEST_F(Edit, LinesWrapWithoutHidingACharacter) {
    Show<YMultiLineEdit>(YString("aaaa bbbbb cc\nabcdefghijklm\n"));
    EXPECT_EQ(Lines(), "aaaa bbbbb|cc|abcdefghij|klm||");
    edit->SetWrapLines(false);
    EXPECT_EQ(Lines(), "aaaa bbbbb cc|abcdefghijklm||");

    BlockFont font;
    YTextLines narrow;
    narrow.Wrap(std::u16string(u"a") + kSmiley, font, 1);
    ASSERT_EQ(narrow.Count(), 2);
    EXPECT_EQ(narrow[1], (YTextRange{1, 3}));
}

TEST_F(Edit, SeveralLinesScrollWithCaretAndWheel) {
    Show<YMultiLineEdit>(YString("000\n1\n222\n333\n444\n555\n666"));
    Click(AtCell(2));
    Key(YKey::PageDown);
    EXPECT_EQ(edit->GetCursorPos(), 12);
    Click(AtCell(5));
    EXPECT_EQ(edit->GetCursorPos(), 5);
    Wheel(AtCell(0), -2);
    Click(AtCell(0));
    EXPECT_EQ(edit->GetCaretLine(), 3);
    Key(YKey::Return);
    Key(YKey::Tab, kCtrl);
    EXPECT_EQ(Lines(), "000|1|222||\t333|444|555|666|");
    EXPECT_TRUE(IsFullyPainted(window));
}

TEST_F(Edit, ALineThatIsPartlySeenStaysUnderThePointer) {
    Show<YMultiLineEdit>(YString("000\n1\n222\n3333\n444\n555"));
    edit->SetSize(edit->GetSize() + YSize{0, BlockFont::kHeight / 2});
    MoveTo(AtCell(1, 3));
    Press();
    MoveBy({1, 0});
    EXPECT_EQ(Selected(), "");
    MoveTo(AtCell(2, 3));
    MoveTo(AtCell(3, 3));
    EXPECT_EQ(Selected(), "33");
    MoveTo(AtCell(3, 4));  // below the edit
    MoveTo(AtCell(3, 4));
    EXPECT_EQ(Selected(), "333\n444\n555");
    Release();
}

TEST_F(Edit, IsDescribedAndRestored) {
    Show();
    YXMLItem element, state;
    for (const auto& [name, value] : {YAttribute{"maxlength", "3"},
                                      {"text", "Abcdef"},
                                      {"cursorpos", "5"},
                                      {"selectionstart", "1"},
                                      {"selectionend", "3"},
                                      {"filter", "INT"}}) {
        element.SetAttribute(name, value);
    }
    edit->LoadFromXml(element);
    EXPECT_EQ(Selected(), "bc");
    EXPECT_EQ(&edit->GetFilter(), &YCharFilter::IntegerFilter);
    edit->SetText("abcdef");
    EXPECT_EQ(Text(), "abcdef");

    state.SetAttribute("text", "x");
    edit->LoadState(state);
    EXPECT_EQ(Text(), "x");
    EXPECT_EQ(edit->GetCursorPos(), 1);
    edit->OnAuxiliaryNotify.AddHandler(window, [&] { window.DeleteChild(*edit); });
    edit->LoadState(state);
}

// The model counts whole characters, one of which is a surrogate pair.
TEST_F(Edit, RandomInputLeavesTheTextOfAPlainModel) {
    Show();
    std::u32string model;
    size_t caret = 0, anchor = 0;
    const auto erase_selection = [&] {
        model.erase(std::min(caret, anchor), std::max(caret, anchor) - std::min(caret, anchor));
        caret = anchor = std::min(caret, anchor);
    };
    const auto units = [&](size_t count) {
        std::u16string text;
        for (const char32_t code : model.substr(0, count)) {
            text += code > 0xFFFF ? kSmiley : std::u16string{char16_t(code)};
        }
        return text;
    };
    std::mt19937 random(1);
    for (int step = 0; step < 100000; ++step) {
        const bool shift = random() % 4 == 0;
        const auto send = [&](YSystemEvent event) {
            event.key_flags = shift ? kShift : 0;
            edit->OnMessage(event);
        };
        const auto move = [&](int key, size_t target, size_t from_selection) {
            send({.kind = YSystemEvent::KeyDown, .key_code = key});
            caret = !shift && caret != anchor ? from_selection : target;
            if (!shift) anchor = caret;
        };
        const auto erase = [&](int key, size_t other_end) {
            send({.kind = YSystemEvent::KeyDown, .key_code = key});
            if (caret == anchor) anchor = other_end;
            erase_selection();
        };
        const size_t before = caret - (caret > 0), after = caret + (caret < model.size());
        switch (random() % 12) {
            case 0: move(YKey::Left, before, std::min(caret, anchor)); break;
            case 1: move(YKey::Right, after, std::max(caret, anchor)); break;
            case 2: move(YKey::Home, 0, 0); break;
            case 3: move(YKey::End, model.size(), model.size()); break;
            case 4: erase(YKey::Backspace, before); break;
            case 5: erase(YKey::Delete, after); break;
            case 6: {  // nothing is painted, so nothing scrolls
                const size_t column = random() % 10;
                send(
                    {.kind = YSystemEvent::LeftButtonDown, .position = AtCell(int(column)) - window.GetScreenOrigin()});
                for (caret = 0; caret < model.size() && units(caret + 1).size() <= column;) ++caret;
                if (!shift) anchor = caret;
                break;
            }
            default:
                erase_selection();
                model.insert(caret, 1, U"ab \u0416\U0001F600"[random() % 5]);
                for (const char16_t unit : units(caret + 1).substr(units(caret).size())) {
                    send({.kind = YSystemEvent::Character, .character = unit});
                }
                anchor = ++caret;
        }
        ASSERT_EQ(edit->GetText().UTF16(), units(model.size())) << step;
        ASSERT_EQ(edit->GetCursorPos(), std::ssize(units(caret))) << step;
    }
}

TEST_F(Edit, TheKeyboardWindowTypesSentencesAndHandsThemBack) {
    Show(YString(), true);
    Click("Name_Key");
    YControl& keyboard = *TopWindow();
    ASSERT_NE(&keyboard, &window);
    for (const char16_t* key : {u"H", u"I", u".", u"A", u"B", u"C", u"Backspace"}) Click(*KeyShowing(keyboard, key));
    Click(Find<YCollapsableContainer>("RightPanel").GetButton());
    Click("CapsLock");
    Click(*KeyShowing(keyboard, "Z"));
    EXPECT_EQ(Text(), "");
    Click("Keyboard_Close");
    Tick(2);
    EXPECT_EQ(Text(), "Hi.AbZ");
    EXPECT_EQ(changes, 1);

    Click("Name_Key");
    window.DeleteChild(*edit);
    Tick();
    EXPECT_EQ(TopWindow(), &window);
}

TEST_F(Edit, TheKeyboardsPictureGrowsWithTheZoom) {
    Show(YString(), true);
    auto& button = Find<YButton>("Name_Key");
    const YSize size = button.GetMinimalSize();
    Style().zoom_percent = 200;
    EXPECT_EQ(button.GetMinimalSize(), size + size);
}

TEST_F(Edit, TheKeyboardHasWhatTheFilterAccepts) {
    Show();
    edit->SetFilter(&YCharFilter::IntegerFilter);
    YControl& numbers = edit->CreateKeyboard(window);
    EXPECT_FALSE(KeyShowing(numbers, "A"));
    EXPECT_FALSE(KeyShowing(numbers, ".")->IsEnabled());
    edit->SetFilter(&YCharFilter::IntegerHexaFilter);
    YControl& hexadecimal = edit->CreateKeyboard(window);
    EXPECT_TRUE(KeyShowing(hexadecimal, "F")->IsEnabled());
    EXPECT_FALSE(KeyShowing(hexadecimal, "G")->IsEnabled());
    EXPECT_FALSE(KeyShowing(hexadecimal, "@"));
}

TEST_F(Edit, AComboEditTakesTheChosenTextSilently) {
    YComboEdit& combo = Show<YComboEdit>();
    YXMLItem element;
    for (const char16_t* text : {u"one", u"<two"}) {
        element.GetOrAddSubItem("items")->AddSubItem("ITEM")->SetAttribute("text", text);
    }
    combo.LoadFromXml(element);
    Key(YKey::Down);
    ChooseRow(1);
    EXPECT_EQ(Text(), "<two");
    EXPECT_EQ(changes, 0);
    Key(YKey::Down);
    Key(YKey::Return);
    EXPECT_EQ(Text(), "<two") << "is current in the menu.";

    Click("Name_Menu");
    ASSERT_NE(TopWindow(), &window);
    combo.SetVisible(false);
    EXPECT_EQ(TopWindow(), &window);
}

}  // namespace
