// A random parameter of a message to a control, with the memory to which it may point.
#pragma once

#include "tests/platform/control_messages.h"
#include "tests/platform/drawing_dice.h"
#include "tests/platform/story.h"

#include "platform/controls/image_list.h"
#include "platform/draw/pictures.h"

#include <array>
#include <functional>

namespace platform::any_controls {

// Makes the value of one message parameter from dice, and keeps the memory it points to. The
// constructor draws two numbers and a text and shapes them by the kind asked for; after the
// message, Tell writes into the story what the value or the memory now holds. A Parameter
// therefore has to live from before the message until after Tell. These texts serve as captions,
// items, typed input and date formats alike, and so include line breaks, a tab, an ampersand and
// characters of several units.
inline constexpr const char16_t* kTexts[] = {u"",
                                             u"a",
                                             u"&Save",
                                             u"one two three",
                                             u"12",
                                             u"x\r\ny\nz",
                                             u"Banana",
                                             u"dd.MM.yyyy",
                                             u"HH:mm",
                                             u"ddd, d. MMMM yy",
                                             u"24.12.25",
                                             u"ab",
                                             u"a long line of words",
                                             u"B\tc",
                                             u"-7,5",
                                             u"\U0001F600 e\u0301 \U0001F600"};

// What messages can name.
struct Things
{
    // The font and the images are only borrowed; Desk creates and destroys them.
    HFONT font = 0;
    HIMAGELIST images = 0;
    // Must hold at least one window before a Sibling is asked for.
    std::vector<HWND> controls;
};

class Parameter
{
public:
    // The numbers and the text are drawn even when the kind has no use for them, so every kind
    // takes the same draws, except Sibling with one more.
    Parameter(Is what, DrawingDice& dice, const Things& things)
        : mIs(what)
    {
        const auto [first, second] = dice.Numbers<2>(0, 99);
        const WCHAR* const text = dice.Pick(kTexts);
        switch (mIs) {
        case Is::Nothing: break;
        case Is::Flag: value = first % 2; break;
        // Gives -1 to 6: 0 becomes -1, 7 becomes 6 and 8 starts again at -1.
        case Is::Index: value = first % 8 - 1; break;
        case Is::Number: value = first; break;
        // The first number fills the low half: 5 and 7 give 5 + 7 * 65536 = 458757.
        case Is::Pair: value = MAKELPARAM(first, second); break;
        case Is::Text: value = reinterpret_cast<LPARAM>(text); break;
        case Is::Buffer: PointTo(mBuffer); break;
        // Less than the 64 characters of mBuffer.
        case Is::Size: value = 60; break;
        case Is::Numbers:
            // Read as a rectangle this is never empty: 10 and 40 give 10, 40, 40, 60. The other
            // entries are zero.
            mNumbers = {first, second, first + 30, second + 20};
            PointTo(mNumbers);
            break;
        case Is::Sibling: value = static_cast<LPARAM>(dice.Pick(things.controls)); break;
        case Is::Font: value = first % 2 ? static_cast<LPARAM>(things.font) : 0; break;
        case Is::Icon: value = static_cast<LPARAM>(LoadIcon(0, IDI_WARNING)); break;
        case Is::Pictures: value = first % 3 ? static_cast<LPARAM>(things.images) : 0; break;
        case Is::Tab: MakeTab(first, second, text); break;
        case Is::Button: MakeButton(first, second, text); break;
        case Is::ScrollInfo: MakeScrollInfo(first, second); break;
        case Is::Time: MakeTime(first, second); break;
        case Is::WayBack: PointTo(wayBack); break;
        }
    }
    // A copy would still point into the memory of the original.
    Parameter(const Parameter&) = delete;
    Parameter& operator=(const Parameter&) = delete;

    // What the memory holds after the message, too.
    void Tell(Story& story) const
    {
        // Handles and addresses are left out, as they may differ between runs while the story has
        // to stay the same.
        switch (mIs) {
        case Is::Flag:
        case Is::Index:
        case Is::Number:
        case Is::Pair: story << value; break;
        case Is::Text: story << reinterpret_cast<const WCHAR*>(value); break;
        // Ends at the first zero. The buffer starts as zeros, so a message that writes nothing
        // tells an empty text.
        case Is::Buffer: story << std::u16string(mBuffer.data()); break;
        case Is::Numbers:
            // Covers the four sides of a rectangle and the largest count given to LB_GETSELITEMS.
            for (size_t i = 0; i < 6; ++i)
                story << mNumbers[i];
            break;
        case Is::Button: story << mButton.iBitmap << mButton.idCommand << mButton.fsState << mButton.fsStyle; break;
        case Is::ScrollInfo:
            story << mScroll.nMin << mScroll.nMax << mScroll.nPage << mScroll.nPos << mScroll.nTrackPos;
            break;
        case Is::Time:
            // The day of the week is not set by MakeTime, so a value here comes from the control.
            story << mTime.wYear << mTime.wMonth << mTime.wDay << mTime.wHour << mTime.wMinute << mTime.wDayOfWeek;
            break;
        default: break;
        }
    }

    // Wide enough for an address. Left at zero if the kind is Nothing.
    LPARAM value = 0;
    std::function<void()> wayBack; // given by a control that can undo what is typed next

private:
    template <class Memory> void PointTo(Memory& memory) { value = reinterpret_cast<LPARAM>(&memory); }

    void MakeTab(int first, int second, const WCHAR* text)
    {
        mTab.mask = TCIF_TEXT | TCIF_PARAM | (first % 2 ? TCIF_IMAGE : 0);
        mTab.pszText = const_cast<WCHAR*>(text);
        // Desk makes three images, so 3 names one that does not exist.
        mTab.iImage = first % 4;
        mTab.lParam = second;
        PointTo(mTab);
    }
    void MakeButton(int first, int second, const WCHAR* text)
    {
        constexpr BYTE kStyles[] = {TBSTYLE_BUTTON, TBSTYLE_SEP,      TBSTYLE_CHECK,
                                    TBSTYLE_GROUP,  TBSTYLE_DROPDOWN, TBSTYLE_CHECK | TBSTYLE_GROUP};
        // Four of five buttons are simply enabled. Multiples of five get a mixture of states: 35
        // gives 3, 40 gives 8.
        const int state = first % 5 ? TBSTATE_ENABLED : first % 32;
        mButton = {first % 4,
                   second % 8,
                   static_cast<BYTE>(state),
                   kStyles[(first + second) % 6],
                   0,
                   second % 3 ? text : nullptr};
        PointTo(mButton);
    }
    void MakeScrollInfo(int first, int second)
    {
        // Multiples of three choose an arbitrary set of fields, such as 33 with only bit 1, so
        // that partial updates occur.
        mScroll.fMask = static_cast<UINT>(first % 3 ? SIF_ALL : first % 32);
        mScroll.nMax = second;
        mScroll.nPage = static_cast<UINT>(first % 20);
        // May lie beyond the end of the range, as with a position of 80 and a maximum of 20.
        mScroll.nPos = first;
        PointTo(mScroll);
    }
    void MakeTime(int first, int second)
    {
        mTime.wYear = static_cast<WORD>(1960 + first);
        mTime.wMonth = static_cast<WORD>(second % 12 + 1);
        // Stops at 28, so the day exists in every month: 50 gives 23 March.
        mTime.wDay = static_cast<WORD>(second % 28 + 1);
        mTime.wHour = static_cast<WORD>(first % 24);
        mTime.wMinute = static_cast<WORD>(second % 60);
        PointTo(mTime);
    }

    const Is mIs;
    std::array<char16_t, 64> mBuffer{};
    std::array<int, 64> mNumbers{};
    TCITEM mTab;
    TBBUTTON mButton;
    SCROLLINFO mScroll;
    SYSTEMTIME mTime{};
};

} // namespace platform::any_controls
