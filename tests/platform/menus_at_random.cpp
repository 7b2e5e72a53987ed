// Random users work with the menus of a window, while the program changes them. What is seen, what the window hears and
// what the calls return is compared with earlier runs.
#include "tests/platform/drawing_dice.h"
#include "tests/platform/random_groups.h"
#include "tests/platform/story.h"

#include "platform/controls/controls.h"
#include "platform/draw/gdi.h"
#include "platform/draw/text.h"
#include "platform/menu/menu.h"
#include "platform/system/system_values.h"
#include "platform/testing/random_user.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"

#include <gtest/gtest.h>

namespace platform::any_menus {

namespace {

// Little larger than the window, which ends at 300, 185. Menus soon meet an edge and have to move,
// turn to the other side or scroll.
constexpr RECT kScreen = {0, 0, 320, 220};
// Save as and a share the letter A, so that one key can match several items. The others bring
// shortcuts after a tab, a doubled ampersand that stands for a real one, and a letter outside
// ASCII.
constexpr const char16_t* kTexts[] = {u"&New",         u"&Open\tCtrl+O", u"Save &as", u"Cut",
                                      u"&Paste && go", u"A long text",   u"&a",       u"&b",
                                      u"One\tF4",      u"\u00E4hnlich"};

constexpr MenuItem kDeep[] = {{{u"&First"}, 61, u"Ctrl+Del"}, {}, {{u"&Second"}, 62, nullptr, {}, MF_CHECKED}};
constexpr MenuItem kTable[] = {{{u"&Table"}, 51, u"Enter"}, {{u"&Deep"}, 0, nullptr, kDeep}, {{u"T&wo"}, 52}};

// One window with a bar and a context menu, both filled by dice. Each choice is drawn from mDice,
// so a seed stands for one course of events. Adding, leaving out or reordering a draw shifts those
// after it, and the results no longer match the stored ones.
class Desk
{
public:
    explicit Desk(uint32_t seed)
        : mDice(seed)
    {
        sDesk = this;
        WNDCLASS windowClass;
        windowClass.lpfnWndProc = Procedure;
        windowClass.lpszClassName = u"menu desk";
        RegisterClass(&windowClass);
        const DWORD style = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_MINIMIZEBOX | WS_MAXIMIZEBOX | WS_VISIBLE |
                            (mDice.OneIn(2) ? WS_THICKFRAME : 0);
        mWindow = CreateWindowEx(mDice.OneIn(2) ? WS_EX_CLIENTEDGE : 0, u"menu desk", u"Desk", style, 10, 5, 290, 180,
                                 0, 0, 0, nullptr);
        // In the bar each entry gets a submenu. In the context menu it is just the third one
        // added.
        for (const HMENU menu : {mBar, mContext}) {
            for (int i = 0; i < 4; ++i)
                Insert(menu, menu == mBar || i == 2);
        }
        mStory << SetMenu(mWindow, mBar);
    }
    ~Desk()
    {
        // The window goes while sDesk is still set, so the messages of its end are heard as well.
        // Afterwards the pointer is cleared, because it would outlive the object.
        DestroyWindow(mWindow);
        DestroyMenu(mBar);
        DestroyMenu(mContext);
        sDesk = nullptr;
    }
    Desk(const Desk&) = delete;
    Desk& operator=(const Desk&) = delete;

    // One step: perhaps a change, then whatever waits in the queue. The result is the story since
    // the last step, with a digest of the screen, and the next step starts with an empty story.
    std::string Go()
    {
        if (mDice.OneIn(2))
            Change(SomeMenu());
        Screen().Run();
        const std::vector<uint32_t> pixels = Screen().Pixels();
        return std::exchange(mStory, {}).Text() + DigestOf(pixels.data(), pixels.size() * sizeof pixels[0]);
    }

private:
    HMENU SomeMenu()
    {
        HMENU menu = mDice.OneIn(2) ? mBar : mContext;
        // Each step tries one random position. If there is no submenu the step is lost, and the
        // walk goes on from the same menu.
        for (int depth = mDice.UpTo(3); depth > 0; --depth)
            if (const HMENU below = GetSubMenu(menu, mDice.UpTo(5)))
                menu = below;
        return menu;
    }

    // Mostly texts, but each kind of item is there.
    void Insert(HMENU menu, bool withMenu)
    {
        // These are drawn even if a submenu is added and the flags go unused. The 0 stands twice,
        // which gives plain items two places out of ten.
        constexpr UINT kFlags[] = {0,
                                   0,
                                   MF_CHECKED,
                                   MF_GRAYED,
                                   MF_DISABLED,
                                   MF_CHECKED | MF_GRAYED,
                                   MF_SEPARATOR,
                                   MF_OWNERDRAW,
                                   MF_OWNERDRAW | MF_GRAYED,
                                   MF_BITMAP};
        const UINT flags = mDice.Pick(kFlags);
        const auto before = static_cast<UINT>(mDice.UpTo(5));
        const WCHAR* const text = mDice.Pick(kTexts);
        // An owner-drawn item carries a number in place of the text: 43 if it goes before 3. It is
        // not an address and must not be read as one; it turns up again as itemData when the item
        // is measured and drawn.
        const WCHAR* const data = flags & MF_OWNERDRAW ? reinterpret_cast<const WCHAR*>(ULONG_PTR{before} + 40) : text;
        if (!withMenu) {
            const auto id = static_cast<ULONG_PTR>(mDice.Between(1, 12));
            // There are so few commands that some occur twice and that Change often hits an
            // existing one. In one case of three MF_BYPOSITION is missing, and before then means a
            // command instead of a position.
            mStory << InsertMenu(menu, before, flags | (mDice.OneIn(3) ? 0 : MF_BYPOSITION), id, data);
            return;
        }
        const HMENU below = mDice.OneIn(3) ? BuildMenu(kTable) : CreatePopupMenu();
        // Fills the new menu by calling Insert again. One item in five has a submenu of its own,
        // so the nesting has no fixed limit but soon ends.
        for (int count = mDice.UpTo(4); count > 0; --count)
            Insert(below, mDice.OneIn(5));
        mStory << AppendMenu(menu, MF_POPUP | (mDice.OneIn(6) ? MF_GRAYED : 0), below, text);
    }

    void Tell(HMENU menu, UINT item, UINT flags)
    {
        MENUITEMINFO info;
        // Too short for a text such as "A long text", so that the story also shows how texts are
        // cut and what length is reported.
        WCHAR text[6] = {};
        info.fMask = MIIM_STRING;
        info.dwTypeData = text;
        info.cch = static_cast<UINT>(std::size(text));
        // The operands of << are evaluated from left to right, so GetMenuItemInfo has filled info
        // before its fields are written.
        mStory << GetMenuItemCount(menu) << GetMenuState(menu, item, flags) << MenuText(menu, item, flags)
               << (GetMenuState(menu, item, flags) & MF_POPUP ? 0 : GetMenuItemID(menu, static_cast<int>(item)))
               << GetMenuItemInfo(menu, item, flags == MF_BYPOSITION, &info) << info.fType << info.fState << info.cch
               << std::u16string(text);
    }

    void Change(HMENU menu)
    {
        const UINT flags = mDice.OneIn(2) ? MF_BYPOSITION : MF_BYCOMMAND;
        // MF_BYCOMMAND is 0, so this draws a position if flags is set and otherwise one of the
        // commands that Insert gives out. The item need not exist; failed calls are part of the
        // story.
        const auto item = static_cast<UINT>(flags ? mDice.UpTo(5) : mDice.Between(1, 12));
        const WCHAR* const text = mDice.Pick(kTexts);
        constexpr UINT kStates[] = {MF_ENABLED, MF_GRAYED, MF_DISABLED, MF_CHECKED};
        const UINT state = mDice.Pick(kStates);
        switch (mDice.UpTo(9)) {
        case 0: Insert(menu, mDice.OneIn(4)); break;
        case 1: mStory << "modify" << ModifyMenu(menu, item, flags | state, item + 1, text); break;
        case 2: mStory << "delete" << DeleteMenu(menu, item, flags); break;
        case 3:
            // RemoveMenu detaches a submenu without destroying it, and nobody would hold its
            // handle any more. DeleteMenu destroys it, so the case above needs no such check.
            // GetSubMenu takes a position, and hence the removal goes by position too, whatever
            // flags says.
            if (!GetSubMenu(menu, static_cast<int>(item)))
                mStory << "remove" << RemoveMenu(menu, item, MF_BYPOSITION);
            break;
        case 4: mStory << "enable" << EnableMenuItem(menu, item, flags | state); break;
        case 5: mStory << "check" << CheckMenuItem(menu, item, flags | state); break;
        case 6: {
            MENUITEMINFO info;
            constexpr UINT kMasks[] = {MIIM_STATE, MIIM_ID, MIIM_DATA, MIIM_STRING, MIIM_STRING | MIIM_STATE,
                                       MIIM_FTYPE};
            // All fields are filled in below, but the mask decides which of them count.
            info.fMask = mDice.Pick(kMasks);
            info.fState = state;
            info.fType = mDice.OneIn(2) ? MF_SEPARATOR : 0;
            info.wID = item + 3;
            info.dwItemData = item;
            info.dwTypeData = const_cast<WCHAR*>(text);
            mStory << "info" << SetMenuItemInfo(menu, item, flags == MF_BYPOSITION, &info);
            break;
        }
        case 7: mStory << "bar" << DrawMenuBar(mWindow); break;
        default: {
            RECT place;
            mStory << "place" << GetMenuItemRect(mWindow, menu, item, &place) << place;
        }
        }
        Tell(menu, item, flags);
    }

    void OpenContextMenu(POINT point)
    {
        constexpr UINT kPlaces[] = {0,
                                    TPM_CENTERALIGN,
                                    TPM_RIGHTALIGN,
                                    TPM_VCENTERALIGN,
                                    TPM_BOTTOMALIGN,
                                    TPM_RIGHTALIGN | TPM_BOTTOMALIGN,
                                    TPM_VERTICAL,
                                    TPM_RIGHTBUTTON,
                                    TPM_NONOTIFY,
                                    TPM_RETURNCMD,
                                    TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON};
        const UINT flags = mDice.Pick(kPlaces);
        TPMPARAMS exclude;
        // An area of 60 by 18 around the point. In half of the cases the menu is asked to keep
        // clear of it.
        exclude.rcExclude = {point.x - 30, point.y - 9, point.x + 30, point.y + 9};
        // "track" and the flags are written before the call. The menu's loop runs inside it, so
        // what Hear adds meanwhile stands between them and the result.
        mStory << "track" << flags
               << TrackPopupMenuEx(mContext, flags, point.x, point.y, mWindow, mDice.OneIn(2) ? &exclude : nullptr);
    }

    // --- What the window hears ---

    LRESULT Hear(UINT message, WPARAM wParam, LPARAM lParam)
    {
        switch (message) {
        case WM_CONTEXTMENU: OpenContextMenu({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}); return 0;
        case WM_COMMAND: mStory << "command" << wParam; return 0;
        case WM_SYSCOMMAND:
            mStory << "system command" << wParam;
            if (wParam == SC_MINIMIZE)
                return 0; // there would be no more menus
            break;
        // Not passed on, because the default would destroy the window, and the steps that follow
        // still need it.
        case WM_CLOSE: mStory << "close"; return 0;
        case WM_ENTERMENULOOP: mStory << "enter" << wParam; break;
        case WM_EXITMENULOOP: mStory << "exit" << wParam; break;
        case WM_INITMENU: mStory << "begin"; break;
        case WM_INITMENUPOPUP: mStory << "open" << lParam; break;
        case WM_UNINITMENUPOPUP: mStory << "closed"; break;
        case WM_MENUSELECT:
            // The low half is the position of a submenu.
            mStory << "select" << LOWORD(wParam) << HIWORD(wParam);
            break;
        case WM_MENUCHAR: {
            // The dice are thrown while a menu is open, so one letter more or less changes the
            // later course too. The answer is what to do with the item at position 1.
            const LRESULT answer = mDice.UpTo(4);
            mStory << "letter" << LOWORD(wParam) << HIWORD(wParam) << answer;
            return MAKELPARAM(1, answer);
        }
        case WM_MEASUREITEM: {
            auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
            mStory << "measure" << item.CtlType << item.itemID << item.itemHeight << item.itemData;
            item.itemWidth = 50;
            item.itemHeight = 30;
            return TRUE;
        }
        case WM_DRAWITEM: {
            const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
            mStory << "draw" << item.CtlType << item.itemID << item.itemAction << item.itemState << item.rcItem
                   << item.itemData;
            // The brush depends on the state, so a wrong state shows in the pixels as well: 0
            // gives brush 2, a selected item brush 3.
            FillRect(item.hDC, &item.rcItem, static_cast<HBRUSH>(item.itemState + 2));
            return TRUE;
        }
        default: break;
        }
        return DefWindowProc(mWindow, message, wParam, lParam);
    }

    // While CreateWindowEx is running, mWindow is still 0. Hear needs it, so the messages of the
    // creation go straight to the default.
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
    {
        return sDesk && sDesk->mWindow ? sDesk->Hear(message, wParam, lParam)
                                       : DefWindowProc(window, message, wParam, lParam);
    }

    static inline Desk* sDesk = nullptr;
    DrawingDice mDice;
    Story mStory;
    HWND mWindow = 0;
    const HMENU mBar = CreateMenu();
    const HMENU mContext = CreatePopupMenu();
};

} // namespace

class RandomMenus : public testing::TestWithParam<int>
{
};

TEST_P(RandomMenus, BehaveAsBefore)
{
    ExpectGroup("menus", GetParam(), 5, [](uint32_t seed) { return WorkAt<Desk>(kScreen, seed); });
}

// The end of the range is not included: the groups are 0 to 11, each a test of its own.
INSTANTIATE_TEST_SUITE_P(All, RandomMenus, testing::Range(0, 12));

} // namespace platform::any_menus
