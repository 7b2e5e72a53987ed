// The script editor in a window of its own, without a server.
#include "syntax/syntax_editor.h"

#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace client {
namespace {

class ScriptEditor : public testing::Test
{
protected:
    ScriptEditor()
    {
        mEditor.CreateEx(0, nullptr, nullptr, WS_POPUP | WS_VISIBLE, 0, 0, 400, 200, 0, 0);
        mEditor.SetupLanguage("IF THEN ELSE ENDIF", 2, true, true);
        mEditor.SetFocus();
        mIsPlain = mEditor.Call(SCI_TEXTHEIGHT) == 0; // where the component's source could not be had
    }
    ~ScriptEditor() override { mEditor.DestroyWindow(); }

    void Show(const char16_t* text, const std::vector<C_MultiString>& elements = {})
    {
        mEditor.SetText(C_MultiString(text), elements);
        mEditor.Call(SCI_EMPTYUNDOBUFFER);
        Screen().Run();
    }
    // The text with a letter for the style of each byte: "a" is style 0.
    std::string GetStyles()
    {
        Screen().Run();
        std::string styles;
        for (intptr_t place = 0; place < mEditor.Call(SCI_GETLENGTH); ++place)
            styles += static_cast<char>('a' + mEditor.Call(SCI_GETSTYLEAT, static_cast<uintptr_t>(place)));
        return styles;
    }

    TestStage mStage;
    C_SyntaxEditor mEditor;
    bool mIsPlain = false;
};

TEST_F(ScriptEditor, WordsThatBelongTogetherStandOut)
{
    if (mIsPlain)
        GTEST_SKIP();
    Show(u"IF sum THEN # sum\n'sum' x\nENDIF");
    const struct
    {
        const char* about;
        intptr_t caret;
        const char* styles;
    } cases[] = {
        {"nothing", 24, "ccaaaaaccccabbbbbaeeeeeaaaccccc"},
        {"a word, in code, comment and text", 4, "ccaoooaccccabbqqqaessseaaaccccc"},
        {"a keyword of a whole block", 1, "mmaaaaammmmabbbbbaeeeeeaaammmmm"},
    };
    for (const auto& c : cases) {
        mEditor.Call(SCI_GOTOPOS, static_cast<uintptr_t>(c.caret));
        EXPECT_EQ(GetStyles(), c.styles) << c.about;
    }
}

TEST_F(ScriptEditor, ItsStateComesBackWithWhatCanBeUndone)
{
    if (mIsPlain)
        GTEST_SKIP();
    Show(u"one");
    Screen().Key(VK_END).Type(u" two").Key(VK_HOME).Type(u"Gr\u00F6\u00DFe ").Key('Z', {VK_CONTROL});
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"one two");
    C_Buffer state;
    mEditor.WriteState(state);

    const auto Restore = [&](C_Buffer& whole) {
        Show(u"something else");
        C_Buffer record;
        record.WriteBlob(whole);
        record.WriteInt16(0);
        C_Buffer received(record);
        mEditor.ReadState(received);
    };
    Restore(state);
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"one two");
    mEditor.Call(SCI_REDO);
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"Gr\u00F6\u00DFe one two");
    mEditor.Call(SCI_UNDO);
    mEditor.Call(SCI_UNDO);
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"one");
    EXPECT_FALSE(mEditor.Call(SCI_CANUNDO));

    C_Buffer foreign; // steps that never led to this text
    for (const int32_t word : {0x37320137, 1})
        foreign.WriteInt32(word);
    foreign.WriteStringKindA("one");
    for (const int32_t word : {3, 2, 0, 0, 2, 0})
        foreign.WriteInt32(word);
    foreign.WriteInt16(0);
    for (const int32_t word : {0, 0, 1000}) // nothing, then a step at a place that is not there
        foreign.WriteInt32(word);
    foreign.WriteInt16(0);
    foreign.WriteInt32(2);
    foreign.WriteBytes("xy", 2);
    Restore(foreign);
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"one");
    EXPECT_FALSE(mEditor.Call(SCI_CANUNDO));
}

} // namespace
} // namespace client
