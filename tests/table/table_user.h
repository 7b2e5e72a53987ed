// A user of one table, who knows where its cells, captions and borders are. The same number always does the same, as
// long as the table looks the same.
#pragma once

#include "table/grid.h"
#include "tests/dice.h"

#include "platform/system/system_values.h"
#include "platform/testing/screen.h"

#include <string>

namespace client {

class TableUser
{
public:
    TableUser(C_Gui_Table& table, uint32_t seed)
        : mTable(table)
        , mDice(seed)
    {
    }
    std::string Act(); // returns what he did

private:
    CPoint AnyCell();
    CPoint AnyCaption();
    CPoint AnyBorder(); // between two captions
    CPoint AnyPartOfScrollBars();
    TestScreen& PointAt(CPoint at);
    void Leave() { Screen().Move(OnScreen(mTable.m_hWnd, {-3, -3})); }
    std::string Click(CPoint at, int times = 1, int button = VK_LBUTTON);
    std::string Drag(CPoint from, CPoint to);
    std::string Type();
    std::string PressKey();
    std::string ActWithMouse();

    C_Gui_Table& mTable;
    Dice mDice;
};

// --- Places ---------------------------------------------------------------------------------------------------------

inline CPoint TableUser::AnyCell()
{
    const CRect& rows = mTable.GetDataRect();
    return {rows.left + mDice.UpTo(std::max(rows.Width(), 1)), rows.top + mDice.UpTo(std::max(rows.Height(), 1))};
}

inline CPoint TableUser::AnyCaption()
{
    const CRect& rows = mTable.GetDataRect();
    return {rows.left + mDice.UpTo(std::max(rows.Width(), 1)), mDice.UpTo(std::max<LONG>(rows.top, 1))};
}

inline CPoint TableUser::AnyBorder()
{
    const C_Gui_TabHeaderInfo& entry = *mTable.GetHeader().GetEntry(mDice.UpTo(mTable.GetColumnCount()));
    return {entry.paintedX.value_or(0) + entry.GetWidth() - 1, mTable.GetDataRect().top / 2};
}

inline CPoint TableUser::AnyPartOfScrollBars()
{
    const CRect all = mTable.ClientRect();
    return mDice.OneIn(2) ? CPoint(all.right - 6, mDice.UpTo(std::max(all.Height(), 1)))
                          : CPoint(mDice.UpTo(std::max(all.Width(), 1)), all.bottom - 6);
}

// --- Steps ----------------------------------------------------------------------------------------------------------

inline std::string Say(const char* what, CPoint at)
{
    return what + (' ' + std::to_string(at.x)) + ' ' + std::to_string(at.y);
}

// Tips appear before the next step, and after it the pointer leaves the table. Otherwise it would depend on the time
// whether there is a tip.
inline TestScreen& TableUser::PointAt(CPoint at)
{
    return Screen().Move(OnScreen(mTable.m_hWnd, at)).Wait(600);
}

// The button goes up only after the server has answered what the press has caused, and a key as well. Otherwise it
// would depend on the time whether that happens while the client still waits.
inline std::string TableUser::Click(CPoint at, int times, int button)
{
    PointAt(at);
    for (int i = 0; i < times; ++i)
        Screen().Press(button).Release(button);
    Leave();
    return Say("click", at) + " times " + std::to_string(times);
}

inline std::string TableUser::Drag(CPoint from, CPoint to)
{
    const CPoint middle{(from.x + to.x) / 2, (from.y + to.y) / 2};
    PointAt(from).Press();
    Screen().Move(OnScreen(mTable.m_hWnd, middle)).Move(OnScreen(mTable.m_hWnd, to)).Release();
    Leave();
    return Say("drag", from) + Say(" to", to);
}

inline std::string TableUser::Type()
{
    static constexpr std::u16string_view kTexts[] = {u"t", u"tea", u"co", u"1", u"17", u"2,5", u"-3", u"1503", u"x y"};
    const std::u16string_view text = mDice.Pick(kTexts);
    for (const char16_t letter : text)
        Screen().Type({&letter, 1});
    return "type " + std::string(text.begin(), text.end());
}

inline std::string TableUser::PressKey()
{
    constexpr int kKeys[] = {VK_UP,    VK_DOWN,     VK_DOWN,   VK_LEFT,  VK_RIGHT,  VK_RIGHT,  VK_HOME, VK_END,
                             VK_PRIOR, VK_TAB,      VK_RETURN, VK_SPACE, VK_F1 + 1, VK_F4,     VK_BACK, VK_MULTIPLY,
                             VK_ADD,   VK_SUBTRACT, 'A',       'C',      'V',       VK_ESCAPE, VK_NEXT, VK_DELETE};
    const int key = mDice.Pick(kKeys);
    Screen().HoldKey(key).LetKeyGo(key);
    return "key " + std::to_string(key);
}

inline std::string TableUser::ActWithMouse()
{
    switch (mDice.UpTo(12)) {
    case 0: return Click(AnyCell(), 2);
    case 1: return Click(AnyCell(), 1, VK_RBUTTON);
    case 2: return Drag(AnyCell(), AnyCell());
    case 3: return Click(AnyCaption());
    case 4: return Drag(AnyCaption(), AnyCaption());
    case 5: return Click(AnyBorder(), 2);
    case 6: {
        const CPoint border = AnyBorder();
        return Drag(border, {border.x - 60 + mDice.UpTo(120), border.y});
    }
    case 7: return Click(AnyPartOfScrollBars());
    case 8: {
        const CPoint place = mDice.OneIn(2) ? AnyCell() : AnyCaption();
        PointAt(place);
        return Say("move", place);
    }
    case 9: {
        PointAt(AnyCell());
        const int notches = mDice.OneIn(2) ? 1 : -1;
        Screen().Wheel(notches);
        return "wheel " + std::to_string(notches);
    }
    default: return Click(AnyCell());
    }
}

inline std::string TableUser::Act()
{
    const int what = mDice.UpTo(10);
    if (what == 0)
        return Type();
    constexpr int kHeld[] = {0, 0, 0, VK_SHIFT, VK_CONTROL};
    const int held = mDice.Pick(kHeld);
    if (held)
        Screen().HoldKey(held);
    const std::string step = what < 4 ? PressKey() : ActWithMouse();
    if (held)
        Screen().LetKeyGo(held);
    return step + " with " + std::to_string(held);
}

} // namespace client
