// A random user types into an edit line for texts, numbers, amounts or dates. Meanwhile its owner changes the format,
// the value and the window, and uses the clipboard.
#include "tests/graphics/painted_sheet.h"
#include "tests/gui/random_scene.h"
#include "tests/random_rows.h"

#include "base/values/country_entry.h"
#include "gui/currency_edit.h"
#include "gui/date_edit.h"
#include "gui/edit_menu.h"
#include "gui/masked_edit.h"
#include "gui/number_edit.h"

#include "platform/exchange/clipboard.h"

namespace client::random_widgets {
namespace {

// Drives edit lines for masked texts, numbers, amounts and dates through random steps and reports
// their state after each one. C_LineOwner supplies the window and a second field that can take the
// focus. C_LineScene adds the line, the common steps and the common report, and its subclasses
// fill in ChangeValue and TellValue; C_Dates stands beside it with a line and report of its own.
// Both pick from kActs, functions that treat the line as a plain CWnd. Change acts first and tells
// afterwards, so a report shows the result of its step.
constexpr const char16_t* kTexts[] = {
    u"", u"7", u"-12,5", u"12 -45", u"abc \u00E4  ", u"24.12.2024\r\n", u"\uFF11x", u"a\xD83D\xDE00"};

// Control id of the field below the line. LeaveForAWhile finds the field by it, so it must differ
// from the id of the line itself, which is 1 or 4 here.
constexpr UINT kOtherField = 9;

// --- What owners do to all lines ---

void SendClipboardMessage(Dice& dice, CWnd& line)
{
    line.SendMessage(dice.Pick(std::initializer_list<UINT>{WM_CUT, WM_COPY, WM_PASTE, WM_CLEAR, WM_UNDO}));
}

// Opens no menu: the line gets the WM_COMMAND that choosing an entry would send.
void ChooseFromMenu(Dice& dice, CWnd& line)
{
    constexpr UINT kCommands[] = {ID_EDIT_UNDO,  ID_EDIT_CUT, ID_EDIT_COPY,
                                  ID_EDIT_PASTE, kEditDelete, ID_EDIT_SELECT_ALL};
    line.SendMessage(WM_COMMAND, dice.Pick(kCommands));
}

void PressKey(Dice& dice, CWnd&)
{
    constexpr int kKeys[] = {VK_INSERT, VK_DELETE, VK_BACK, VK_HOME, VK_END, VK_LEFT, VK_RIGHT, VK_UP, 'A', 'Z'};
    const int key = dice.Pick(kKeys);
    if (dice.OneIn(2))
        Screen().Key(key);
    else
        Screen().Key(key, {dice.Pick(std::initializer_list<int>{VK_CONTROL, VK_SHIFT, VK_MENU})});
}

void PressClipboardKey(Dice& dice, CWnd&)
{
    // The older clipboard keys: 0 gives Shift+Delete for cut, 1 gives Ctrl+Insert for copy, and
    // the rest give Shift+Insert for paste.
    const int what = dice.UpTo(3);
    Screen().Key(what == 0 ? VK_DELETE : VK_INSERT, {what == 1 ? VK_CONTROL : VK_SHIFT});
}

void FillClipboard(Dice& dice, CWnd&)
{
    SetClipboardText(dice.Pick(kTexts));
}

// Letters of other languages come so from input methods.
void SendLetters(Dice& dice, CWnd& line)
{
    // Goes through UTF-16 units, not characters: the last text, a letter and an emoji, arrives as
    // three messages, two of them halves of a surrogate pair. The empty text sends nothing.
    for (const char16_t letter : std::u16string_view(dice.Pick(kTexts)))
        line.SendMessage(WM_CHAR, letter);
}

// Some lines are created before they have a size.
void PlaceLine(Dice& dice, CWnd& line)
{
    // Drawn before the call, since the height is drawn among its arguments and their order of
    // evaluation is not fixed.
    const int width = dice.OneIn(5) ? 0 : dice.Between(30, 250);
    line.SetWindowPos(0, 10, 10, width, dice.Between(10, 40), SWP_NOZORDER);
}

void ChangeWindow(Dice& dice, CWnd& line)
{
    // The first two cases toggle, so a line can stay disabled or hidden through later steps until
    // the same case is drawn again.
    const int what = dice.UpTo(5);
    if (what == 0)
        line.EnableWindow(!line.IsWindowEnabled());
    else if (what == 1)
        line.ShowWindow(line.IsWindowVisible() ? SW_HIDE : SW_SHOW);
    else
        PlaceLine(dice, line);
}

// Into the window around the line, or into the field below it.
void LeaveForAWhile(Dice& dice, CWnd& line)
{
    // The focus really leaves the line and comes back, and in half of the cases the clipboard has
    // new content by then.
    const HWND around = platform::GetParent(line.m_hWnd);
    platform::SetFocus(dice.OneIn(2) ? around : GetDlgItem(around, kOtherField));
    if (dice.OneIn(2))
        FillClipboard(dice, line);
    line.SetFocus();
}

// One signature for all, so acts that need no line leave that parameter unnamed. The position in
// the table decides which act a draw yields, so adding or moving an entry changes the course of
// the scenes.
constexpr void (*kActs[])(Dice&, CWnd&) = {SendClipboardMessage, ChooseFromMenu, PressKey,     PressClipboardKey,
                                           FillClipboard,        SendLetters,    ChangeWindow, LeaveForAWhile};

// --- The lines ---

// Has another field below the line, and is small, so that the user mostly clicks into them.
class C_LineOwner : public C_Scene
{
public:
    static constexpr RECT kScreen{0, 0, 220, 70};

    explicit C_LineOwner(Dice& dice)
        : C_Scene(dice)
    {
        // PlaceLine puts the line at y 10 with a height of at most 40. It therefore ends at 50 or
        // above and never covers this field, which begins at 54.
        mOther.CreateEx(0, WC_EDIT, u"other", WS_CHILD | WS_VISIBLE, 10, 54, 60, 14, m_hWnd, kOtherField);
    }

private:
    CWnd mOther;
};

// Turns questions the line asks through virtual methods into plain fields that a scene can set.
// selectsAll answers two of them at once, and empty insets mean that the scene prescribes none.
template <class Line> struct C_Widget : WithEditMenu<Line>
{
    bool IsSelectAllOnFocus() const override { return selectsAll; }
    bool OffersUndo() const override { return selectsAll; }
    std::optional<RECT> GetNonClientInsets() const override { return insets; }
    bool selectsAll = false;
    std::optional<RECT> insets;
};

template <class Line> class C_LineScene : public C_LineOwner
{
public:
    explicit C_LineScene(Dice& dice)
        : C_LineOwner(dice)
    {
        // The repeated zeros make a line without an extra style more frequent: three of the nine
        // entries.
        constexpr DWORD kStyles[] = {0, 0, 0, ES_READONLY, ES_RIGHT, ES_CENTER, WS_BORDER, ES_UPPERCASE, ES_LOWERCASE};
        constexpr int32_t kPlacements[] = {C_Gui_EditLineBase::kTop, C_Gui_EditLineBase::kCentre,
                                           C_Gui_EditLineBase::kBottom};
        // Placement, caret and answers are set before CreateEx, because a window already receives
        // messages while it is being created.
        mLine.SetVerticalPlacement(dice.Pick(kPlacements));
        mLine.SetOwnCaret(Maybe());
        mLine.selectsAll = Maybe();
        if (Maybe())
            mLine.insets = {dice.UpTo(4), dice.UpTo(3), dice.UpTo(4), dice.UpTo(3)};
        const DWORD style = WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL | dice.Pick(kStyles);
        mLine.CreateEx(dice.OneIn(3) ? WS_EX_CLIENTEDGE : 0, u"EDIT", u"", style, 0, 0, 0, 0, m_hWnd, 1);
        mLine.SetFont(Font());
        mLine.SetFocus();
        PlaceLine(dice, mLine);
    }
    void Change() override
    {
        // Draws below 3 change the value, 3 to 6 perform one of the shared acts, and 7 works on
        // the selection or the place of the text. The report below follows in every case.
        const int what = mDice.UpTo(8);
        if (what < 3)
            ChangeValue();
        else if (what < 7)
            mDice.Pick(kActs)(mDice, mLine);
        else
            ChangeSelection();
        const S_Selection selection = mLine.GetSelection();
        Tell("from ", selection.start);
        Tell("to ", selection.end);
        Tell("selected " + Shown(mLine.GetSelectedText().GetView()));
        Tell("typed ", mLine.IsTyped());
        // Starts as zeros, so the report has defined numbers even if GetTextInsets fills in
        // nothing.
        RECT insets{};
        Tell("has insets ", mLine.GetTextInsets(insets));
        // The frame is painted onto a sheet in memory, and only its digest enters the report.
        C_PaintedSheet frame(260, 50);
        mLine.PaintInsets(frame, 0x2040C0);
        Tell(ShownAll(insets.left, insets.top, frame.Digest()));
        TellValue();
    }

protected:
    // Both are pure virtual, so the constructor of C_LineScene must not call them. The subclasses
    // therefore set their first format in their own constructors.
    virtual void ChangeValue() = 0;
    virtual void TellValue() = 0;

    C_Widget<Line> mLine;

private:
    void DropText(const char16_t* text)
    {
        // Holding Ctrl turns a drop from moving into copying. The choice is kept because the key
        // has to be let go afterwards, or it would still be down for the next steps.
        const bool copies = Maybe();
        if (copies)
            Screen().HoldKey(VK_CONTROL);
        mLine.DropText(text, {mDice.UpTo(60), 5});
        if (copies)
            Screen().LetKeyGo(VK_CONTROL);
    }
    void ChangeSelection()
    {
        const int what = mDice.UpTo(5);
        if (what == 0) {
            mLine.SetHorizontalPlacement(mDice.Pick(std::initializer_list<DWORD>{ES_LEFT, ES_CENTER, ES_RIGHT}));
        } else if (what == 1) {
            mLine.SelectForFocus(mDice.UpTo(3), 3);
        } else if (what == 2) {
            mLine.ForgetFocus();
        } else if (what == 3) {
            DropText(mDice.Pick(kTexts));
        } else {
            // The place is taken in the former text and used in the new one, which may be shorter
            // or have another format.
            const C_Gui_EditLineBase::S_Place place = mLine.GetPlace();
            ChangeValue();
            mLine.GoTo(place);
        }
    }
};

class C_Texts : public C_LineScene<C_MaskEdit>
{
public:
    explicit C_Texts(Dice& dice)
        : C_LineScene(dice)
    {
        ChangeFormat();
    }

private:
    void ChangeFormat()
    {
        constexpr const char16_t* kMasks[] = {u"",    u"*",    u"###-##", u"##.##.####",
                                              u"XXX", u"^A##", u"XX/ZZ ", u"xxxxxx"};
        mLine.SetFormat(mDice.Pick(kMasks));
    }
    void ChangeValue() override
    {
        const int what = mDice.UpTo(6);
        const C_StringU text = mDice.Pick(kTexts);
        if (what == 0) {
            ChangeFormat();
        } else if (what == 1) {
            Tell("new ", mLine.SetValueText(text, mDice.Between(-1, 3)));
        } else if (what == 2) {
            mLine.NoteTyping();
            mLine.ShowTypedText(text);
            mLine.GoOnTyping();
        } else if (what == 3) {
            mLine.ReplaceSelection(text);
        } else if (what == 4) {
            // The cast to void gives both branches of the conditional the same type, as the
            // language demands when one of them is void.
            Maybe() ? mLine.MoveCaretToEnd() : void(mLine.OnDropData(COleDataObject())); // from the clipboard
        } else {
            mLine.InsertText(text.GetView());
        }
    }
    // Even the report draws from the dice, so leaving it out would change all steps after it.
    void TellValue() override { Tell("text " + Shown(mLine.BuildDisplayText(Maybe()).GetView())); }
};

class C_Numbers : public C_LineScene<C_NumEditline>
{
public:
    explicit C_Numbers(Dice& dice)
        : C_LineScene(dice)
    {
        ChangeFormat();
    }

private:
    void ChangeFormat()
    {
        constexpr const char16_t* kFormats[] = {u".#(10).##", u"#", u"0###", u"#.", u"#.ZZ", u"+#().#"};
        C_Format format;
        // Drawn before the call to Set, whose arguments contain another draw, to keep the order of
        // the two fixed.
        const C_StringU name = mDice.Pick(kFormats);
        format.Set(name, mDice.OneIn(3) ? "km" : "", &C_LaenderCache_Eintrag::GetBuiltin());
        mLine.SetFormat(format);
    }
    void ChangeValue() override
    {
        const int what = mDice.UpTo(6);
        if (what == 0)
            ChangeFormat();
        else if (what == 1)
            mLine.SetOverrideText(!mLine.HasOverrideText(), u"*****");
        else if (what == 2)
            mLine.SetEmptyText(mDice.Pick(kTexts));
        else if (what == 3)
            mLine.SetCaretByDigits(mDice.UpTo(4), mLine.selectsAll);
        else if (what == 4)
            mLine.InsertText(mDice.Pick(kTexts));
        else
            mLine.SetValue(mDice.Between(-9999, 9999) / 8.0);
    }
    void TellValue() override { Tell("number " + Shown(mLine.GetValue())); }
};

class C_Amounts : public C_LineScene<C_CurrencyEdit>
{
public:
    explicit C_Amounts(Dice& dice)
        : C_LineScene(dice)
    {
        ChangeFormat();
    }

private:
    void ChangeFormat()
    {
        // Starts from a new format each time, so a colour that is not drawn falls back to its
        // default instead of staying from the former format.
        C_CurrencyFormat format;
        format.decimals = mDice.UpTo(4);
        format.groupSeparator = Maybe() ? u'.' : u'\0';
        format.negativePattern = mDice.UpTo(16);
        if (Maybe())
            format.negativeColour = 0x0000FF;
        if (Maybe())
            format.positiveColour = 0x008000;
        if (Maybe())
            format.backgroundColour = 0xE0F0E0;
        mLine.SetFormat(format);
    }
    void ChangeValue() override
    {
        const int what = mDice.UpTo(4);
        if (what == 0)
            ChangeFormat();
        else if (what == 1)
            mLine.InsertText(mDice.Pick(kTexts));
        else
            mLine.SetValue(mDice.Between(-9999, 9999) / 4.0);
    }
    void TellValue() override { Tell("amount " + Shown(mLine.GetValue())); }
};

class C_Dates : public C_LineOwner
{
public:
    explicit C_Dates(Dice& dice)
        : C_LineOwner(dice)
    {
        // The line's answers and its way back to the scene are set before CreateLine. OnEmptied
        // uses the scene pointer without a check, so it must be set before the line can call it.
        mLine.isEditable = !dice.OneIn(6);
        mLine.scene = this;
        mLine.CreateLine(*this, 4, dice.OneIn(2));
        mLine.SetWindowPos(0, 10, 10, dice.Between(60, 250), 24, SWP_NOZORDER | SWP_SHOWWINDOW);
        mLine.SetFont(Font());
        ChangeFormat();
        ChangeValue();
        mLine.SetFocus();
    }
    void Change() override
    {
        if (Maybe())
            ChangeValue();
        else
            mDice.Pick(kActs)(mDice, mLine);
        const C_DateTime date = mLine.GetValue(), former = mLine.GetFormerValue();
        // Date and time are told in full, because a format such as HH:mm or MM/yyyy shows only a
        // part of the value.
        Tell("date ", date.ToPacked());
        Tell("time ", date.ToPackedTime());
        Tell("former ", former.ToPacked());
        Tell("typed ", mLine.IsTyped());
        Tell("shown " + Shown(mLine.GetShownText().GetView()));
    }

private:
    struct C_DateLine : C_Gui__DateTimePickerEditline
    {
        const C_LaenderCache_Eintrag& GetDateCountry() const override { return C_LaenderCache_Eintrag::GetBuiltin(); }
        bool IsEditable() const override { return isEditable; }
        void OnEmptied() override { scene->Tell("emptied"); }
        bool isEditable = true;
        C_Dates* scene = nullptr;
    };

    void ChangeFormat()
    {
        constexpr const char16_t* kFormats[] = {u"dd.MM.yyyy", u"dddd, d. MMMM yyyy", u"HH:mm", u"dd.MM.yy HH:mm:ss",
                                                u"MM/yyyy",    u"yyyy-MM-dd"};
        mLine.SetFormat(mDice.Pick(kFormats));
    }
    void ChangeValue()
    {
        const int what = mDice.UpTo(6);
        if (what == 0) {
            ChangeFormat();
        } else if (what == 1) {
            mLine.ShowUpDown(Maybe());
        } else if (what == 2) {
            mLine.DropTyping();
        } else {
            // Drawn ahead of the day, which is drawn inside the constructor call below. All days
            // up to 29 are valid, as February 2024 has 29.
            const int32_t hour = mDice.UpTo(24);
            mLine.SetValue(C_DateTime(C_Date::FromYmd(2024, 2, mDice.Between(1, 29)), hour, 5, 30000));
        }
        // Told after each change of value, whichever case was drawn, so the effect of ShowUpDown
        // on the width is seen as well.
        Tell("arrows ", mLine.GetArrowWidth());
    }

    C_DateLine mLine;
};

TEST(RandomFields, TakeTextsAsBefore)
{
    ExpectScenes<C_Texts>("texts", 50);
}

TEST(RandomFields, TakeNumbersAsBefore)
{
    ExpectScenes<C_Numbers>("numbers");
}

TEST(RandomFields, TakeAmountsAsBefore)
{
    ExpectScenes<C_Amounts>("amounts");
}

TEST(RandomFields, TakeDatesAsBefore)
{
    ExpectScenes<C_Dates>("dates");
}

} // namespace
} // namespace client::random_widgets
