// Menu bars, menus, tips, scrolled views and dialogs with random options, used by a random user.
#include "tests/gui/random_scene.h"

#include "gui/bitmap_menu.h"
#include "gui/dialogs/certificate_dialog.h"
#include "gui/dialogs/input_string_dialog.h"
#include "gui/dialogs/login_dialog.h"
#include "gui/menu_bar.h"
#include "gui/scroll_view.h"
#include "gui/tooltip.h"

namespace client::random_widgets {
namespace {

// Builds one random HMENU tree and uses it twice: mBar shows it as a menu bar, and mMenu gets a
// converted copy that Track opens on a click of either button. Change then alters colours and the
// state of the bar. The menu's callbacks report through Tell. RequestWholeMenu also draws from
// mDice, so how often the menu asks shifts the random choices that follow.
class C_Menus : public C_Scene, public I_Gui_StandaloneMenuListener
{
public:
    explicit C_Menus(Dice& dice)
        : C_Scene(dice)
    {
        mSource = CreateMenu();
        Fill(mSource, 0);
        mBar.CreateBar(m_hWnd, 7);
        // The function turns a command into a number from 100 to 104: command 7 gives 100 + 7 % 5
        // = 102. The one passed to ConvertToBitmapMenu starts at 99, so there the same command
        // gives 101.
        mBar.SetMenu(mSource, !mDice.OneIn(4), [](UINT command) { return 100 + static_cast<int32_t>(command % 5); });
        mBar.SetWindowPos(0, 0, 0, mDice.Between(60, 290), 2 * C_Gui__MenuBar::GetRowHeight(), SWP_NOZORDER);
        mMenu->CreatePopupMenu();
        ConvertToBitmapMenu(
            nullptr, [](UINT command) { return 99 + static_cast<int32_t>(command % 5); }, mSource, *mMenu);
        // Has to follow the conversion, because it walks mItems and nothing else in this class
        // puts entries there.
        ChangeItems();
        Change();
    }
    // The bar goes first because it still refers to mSource. DestroyMenu also destroys submenus,
    // so the popups that Fill attached need no call of their own. The default palette is put back
    // because Change may have set another one that would outlast this scene.
    ~C_Menus() override
    {
        mBar.DestroyWindow();
        DestroyMenu(mSource);
        SetMenuPalette({});
    }
    void Change() override
    {
        // Both colours are drawn even if the default scheme below ignores them. Removing the
        // unused draws would change the random choices that come after.
        const COLORREF text = AnyColour(mDice), background = AnyColour(mDice);
        S_MenuBarColours colours = mDice.OneIn(3) ? S_MenuBarColours()
                                   : Maybe()      ? S_MenuBarColours::Light(text, background)
                                                  : S_MenuBarColours::Flat(text, background);
        if (Maybe()) {
            COLORREF others[7];
            for (COLORREF& colour : others)
                colour = mDice.OneIn(4) ? 0xFC000000 : AnyColour(mDice);
            colours.Change(others);
        }
        mBar.SetColours(colours);
        SetMenuPalette(Maybe() ? colours.menus : S_MenuPalette());
        // Cases 0 to 3 act and the other two numbers leave the bar alone. The calls are made
        // whatever state the bar is in, so CloseCurrent can come with no menu open. The letter f
        // belongs to the text "&File".
        switch (mDice.UpTo(6)) {
        case 0: mBar.EnterKeyboardMode(); break;
        case 1: mBar.OpenByLetter(u'f'); break;
        case 2: mBar.OpenCompleted(); break;
        case 3: mBar.CloseCurrent(); break;
        default: break;
        }
        Tell("rows ", mBar.GetRowCount());
        Tell("keyboard ", mBar.IsInKeyboardMode());
    }

private:
    // Adds random entries to the menu and calls itself for submenus. The top level starts from at
    // least three entries and deeper ones from at least one. Popups are made only at depths 0 and
    // 1, so entries at depth 2 are plain or separators and the recursion ends. mCommand counts up
    // across the whole tree, which gives commands from 1 on without duplicates.
    void Fill(HMENU menu, int depth)
    {
        constexpr const char16_t* kTexts[] = {u"&File", u"&Edit^Ctrl+E",   u"Save &all\tF12",
                                              u"Plain", u"Something long", u"&Quit"};
        for (int count = mDice.Between(depth ? 1 : 3, 6); count > 0; --count) {
            constexpr UINT kFlags[] = {0, 0, 0, MF_DISABLED, MF_CHECKED, MF_DISABLED | MF_CHECKED};
            // Flags and text are drawn before the kind of entry is known, so a separator uses up
            // these two draws as well. Three of the six flag values are 0, which leaves about half
            // of the entries enabled and unchecked.
            const UINT flags = mDice.Pick(kFlags);
            const char16_t* const text = mDice.Pick(kTexts);
            if (mDice.OneIn(6)) {
                AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
            } else if (depth < 2 && mDice.OneIn(depth ? 4 : 2)) {
                const HMENU below = CreatePopupMenu();
                Fill(below, depth + 1);
                AppendMenu(menu, MF_POPUP | flags, below, text);
            } else {
                AppendMenu(menu, MF_STRING | flags, static_cast<UINT>(++mCommand), text);
            }
        }
    }
    // The exclusive or flips only the kImageAtOwnSize bit, so a second hit on the same item takes
    // it back and other state bits stay. RefreshStates comes after the loop, once the items have
    // their new values.
    void ChangeItems()
    {
        for (C_Gui__BmpMenuItem* item : mItems) {
            if (mDice.OneIn(4))
                item->state ^= C_Gui__BmpMenuItem::kImageAtOwnSize;
            if (mDice.OneIn(3))
                item->description = u"Says more about it";
            if (mDice.OneIn(3))
                item->disabledGraphicId = C_PictureThread::AnyId(mDice);
        }
        mMenu->RefreshStates();
    }
    // Runs as the initializer of mMenu, before the constructor's body. It may use only the base
    // class and members declared above mMenu, which mDice and mItems are.
    std::unique_ptr<C_Gui__BmpMenuBase> MakeMenu()
    {
        switch (mDice.UpTo(3)) {
        case 0: return std::make_unique<C_Gui__BmpMenu>(mItems);
        case 1: return std::make_unique<C_Gui__BmpMenuC164463>(mItems);
        default: return std::make_unique<C_Gui__BmpMenuC263391>(mItems);
        }
    }
    void OnMenuCommand(int32_t command) override { Tell("chosen ", command); }
    bool RequestWholeMenu() override
    {
        Tell("asked");
        return Maybe();
    }
    void ShowMenuTip(const C_StringU& text) override { Tell("tip " + Utf8FromWide(text.GetView())); }
    void OnRButtonDown(UINT, CPoint point) override { Track(point); }
    void OnLButtonDown(UINT, CPoint point) override { Track(point); }
    // The excluded rectangle ends at the clicked point: for (100, 50) it reaches from (80, 40) to
    // (100, 50). The flags have a statement of their own, since the order in which two draws
    // within one argument list run is not fixed.
    void Track(CPoint point)
    {
        const RECT exclude{point.x - 20, point.y - 10, point.x, point.y};
        const UINT flags = Maybe() ? 0U : TPM_RIGHTALIGN;
        mMenu->Track(flags, point, this, Maybe() ? &exclude : nullptr);
    }
    // The bitmap menus see a message first, and the scene gets it only if they did not handle it.
    // The result is dereferenced at once, so it must not be null.
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override
    {
        return HandleBmpMenuMessage(message, wParam, lParam, *result) ||
               C_Scene::OnWndMsg(message, wParam, lParam, result);
    }

    HMENU mSource = 0;
    int mCommand = 0;
    // Must stay above mMenu: MakeMenu passes this list on while members are being initialized, and
    // members are destroyed in reverse order, so the list outlives the menu.
    C_Gui__BmpMenuItemList mItems;
    std::unique_ptr<C_Gui__BmpMenuBase> mMenu = MakeMenu();
    C_Gui__MenuBar mBar{this};
};

class C_Views : public C_Scene
{
public:
    explicit C_Views(Dice& dice)
        : C_Scene(dice)
    {
        constexpr C_Gui_ScrollView::ScrollBarKind kKinds[] = {
            C_Gui_ScrollView::ScrollBarKind::Own, C_Gui_ScrollView::ScrollBarKind::Sibling,
            C_Gui_ScrollView::ScrollBarKind::Sibling, C_Gui_ScrollView::ScrollBarKind::Unseen};
        // Set before any other call on the view, because OnScrolled uses the pointer without a
        // null check and later calls may scroll.
        mView->scene = this;
        mView->SetScrollBarKind(dice.Pick(kKinds));
        mView->CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, 10, 10,
                        dice.Between(80, 280), dice.Between(80, 200), m_hWnd, 0);
        mView->SetFocus();
        // Larger than the biggest view made above, 280 by 200, so there is something to scroll in
        // both directions from the start.
        mView->SetScrollSizes({1000, 500});
        mChild.CreateEx(0, WC_BUTTON, u"inside", WS_CHILD | WS_VISIBLE, 40, 50, 60, 20, mView->m_hWnd, 5);
    }
    void Change() override
    {
        switch (mDice.UpTo(6)) {
        case 0: {
            const SIZE total{mDice.Between(0, 1200), mDice.Between(0, 900)}, page{mDice.UpTo(200), mDice.UpTo(100)};
            mView->SetScrollSizes(total, page, {mDice.UpTo(20), mDice.UpTo(20)});
            break;
        }
        // Targets may lie before the start or past the end: with a height of 500 in a view 200
        // high, scrolling ends near 300, yet 900 may be asked for. The position told below shows
        // what the view made of it.
        case 1: mView->ScrollToPosition({mDice.Between(-10, 900), mDice.Between(-10, 900)}); break;
        case 2: {
            // Drawn in its own statement to fix the order of the two draws; as arguments of one
            // call they could run either way round.
            const int dx = mDice.Between(-99, 99);
            mView->OnScrollBy(dx, mDice.Between(-99, 99));
            break;
        }
        case 3: {
            const int bar = Maybe() ? SB_HORZ : SB_VERT;
            mView->EaseTo(bar, mDice.UpTo(300));
            break;
        }
        case 4: {
            const int width = mDice.Between(40, 280);
            mView->SetWindowPos(0, 10, 10, width, mDice.Between(40, 200), SWP_NOZORDER);
            break;
        }
        default: break;
        }
        Tell("x ", mView->GetScrollPosition().x);
        Tell("y ", mView->GetScrollPosition().y);
        // Packs two answers into one number: 1 is horizontal only, 2 vertical only, 3 both and 0
        // neither.
        Tell("scrolls ", mView->CanScroll(SB_HORZ) + 2 * mView->CanScroll(SB_VERT));
    }

private:
    struct C_Content : C_Gui_ScrollView
    {
        BOOL OnEraseBkgnd(CDC* dc) override
        {
            FillSolid(dc->m_hDC, ClientRect(), 0xFFFFFF);
            return TRUE;
        }
        void OnDraw(CDC* dc) override
        {
            // Sixty tiles go down a diagonal, the last at (1180, 649). The factor adds 4, 1 and 2
            // to the three colour bytes, and 59 * 4 = 236 still fits into a byte, so no two tiles
            // share a colour and a wrong scroll offset shows.
            for (int i = 0; i < 60; ++i)
                FillSolid(dc->m_hDC, 20 * i, 11 * i, 15, 9, static_cast<COLORREF>(0x40102 * i));
        }
        void OnScrolled(int dx, int dy) override
        {
            scene->Tell("moved ", dx);
            scene->Tell("down ", dy);
        }
        C_Views* scene = nullptr;
    };
    // Only lets the sibling bars follow the mouse. FALSE sends the message on to its window as
    // usual.
    BOOL PreTranslateMessage(MSG* message) override
    {
        if (message->message == WM_MOUSEMOVE || message->message == WM_MOUSELEAVE || message->message == WM_LBUTTONUP)
            C_Gui_SiblingBars::FollowMouse();
        return FALSE;
    }

    C_Content* const mView = new C_Content; // deletes itself with its window
    CWnd mChild;
};

// Four overlapping tools and one with several tips share mTip, which calls back into this class
// for texts, fonts, delays and permission. PreTranslateMessage feeds it the messages, while Change
// moves the hand and then alters one setting, so a setting takes effect on the moves of the next
// call.
class C_Tips : public C_Scene, public C_Gui_TooltipLister
{
public:
    explicit C_Tips(Dice& dice)
        : C_Scene(dice)
    {
        for (int i = 0; i < 4; ++i) {
            mTools[i].CreateEx(0, WC_BUTTON, u"tool", WS_CHILD | WS_VISIBLE, 10 + 60 * i, 20 + 30 * i, 70, 40, m_hWnd,
                               static_cast<UINT>(i + 1));
            AddTool(i);
        }
        mParts.CreateEx(0, WC_BUTTON, u"parts", WS_CHILD | WS_VISIBLE, 10, 100, 100, 60, m_hWnd, 5);
        mTip.AddTool(mParts.m_hWnd);
    }
    void Change() override
    {
        for (int i = 0; i < 4; ++i)
            MoveHand();
        switch (mDice.UpTo(10)) {
        case 0: {
            const POINT place = AnyPlace();
            const C_StringU text = AnyText();
            mTip.ShowTipAt(text, place, Maybe());
            break;
        }
        case 1: mTip.SetBalloonLayout(Maybe()); break;
        case 2: mTip.SetHidesOnKey(Maybe()); break;
        // The tool may have been removed already, and case 4 may add one that is still there. Both
        // are wanted here, and the result of a removal is told.
        case 3: Tell("removed ", mTip.RemoveTool(mTools[mDice.UpTo(4)].m_hWnd)); break;
        case 4: AddTool(mDice.UpTo(4)); break;
        case 5: mAllowed = !mDice.OneIn(4); break;
        case 6: mTip.HideTip(); break;
        case 7: mTip.ShowMenuTip(AnyText()); break;
        case 8: mAutoPopTime = Maybe() ? 0 : 900; break;
        default: break;
        }
        Tell("shown ", mTip.IsShown());
    }

private:
    // It moves a bit or goes elsewhere. Tips come while it rests.
    void MoveHand()
    {
        const int dx = mDice.Between(-5, 5), dy = mDice.Between(-5, 5);
        mMouse = mDice.OneIn(3) ? AnyPlace() : POINT{mMouse.x + dx, mMouse.y + dy};
        // Two of the waits, 50 and 170, are shorter than the 200 from GetTipDelay, while 250 and
        // 1000 outlast it. So the hand sometimes moves on before a tip is due.
        Screen().Move(mMouse).Wait(mDice.Pick(std::initializer_list<DWORD>{50, 170, 250, 250, 1000}));
        Tell("shown ", mTip.IsShown() ? mTip.WindowRect().Width() : 0);
    }
    void AddTool(int tool)
    {
        constexpr uint32_t kBehaviours[] = {
            0, 0, kTipRestarts, kTipStaysInside, kTipStaysUnderMouse, kTipNeverEnds, kTipStaysInside | kTipNeverEnds};
        mTip.AddTool(mTools[tool].m_hWnd, mDice.Pick(kBehaviours));
    }
    C_StringU AnyText()
    {
        return mDice.Pick(std::initializer_list<const char16_t*>{
            u"", u"Tea", u"<b>Fresh</b><br>every <ct=0x0000b0>morning", u"<bg=0xC0F0F0><bg_b=0x90D0D0><img=102>picture",
            u"<mg_x=12><mg_y=9><bd=0xFF>one\ntwo"});
    }
    HWND GetTipParent() const override { return m_hWnd; }
    C_StringU GetTipText(HWND) override { return AnyText(); }
    C_GDIImage* GetTipImage(int32_t id, const SIZE&) override { return GetThreadImageRepresentation(id); }
    C_StringU GetTipPrefix() const override { return mAllowed ? u"" : u"<i>"; }
    bool AreTipsAllowed() const override { return mAllowed; }
    UINT GetTipDelay() const override { return 200; }
    UINT GetAutoPopTime() const override { return mAutoPopTime; }
    // Claims the strip above y = 15 for the last tool, although the tools' windows begin at y =
    // 20. A tip can thus belong to a tool whose window is not under the mouse.
    HWND GetToolAt(const POINT& point) const override { return point.y < 15 ? mTools[3].m_hWnd : 0; }
    bool GetTipFont(HWND tool, LOGFONT& font) override
    {
        if (tool != mTools[2].m_hWnd)
            return false;
        font.lfHeight = -20;
        return true;
    }
    void CompleteTip(S_ToolTipInfo& tip, const POINT&) override
    {
        tip.textPlace = mDice.Pick(std::initializer_list<UINT>{DT_TOP, DT_VCENTER, DT_BOTTOM});
        tip.iconPlace = mDice.Pick(std::initializer_list<UINT>{DT_TOP, DT_VCENTER, DT_BOTTOM});
        if (mDice.OneIn(3))
            tip.icon = LoadImage(0, kQuestionIcon, IMAGE_ICON, 32, 32, 0);
        if (mDice.OneIn(3))
            tip.corner = CPoint(mDice.UpTo(250), 40);
    }
    BOOL PreTranslateMessage(MSG* message) override
    {
        mTip.RelayEvent(*message);
        return FALSE;
    }

    struct C_Tool : CWnd, I_Gui_TipParts
    {
        bool CompleteTip(S_ToolTipInfo& tip) override
        {
            // The part depends on the cursor's place on the screen, not within the tool. At x = 25
            // the remainder is 5 and the left part answers, at x = 35 it is 15 and the right part
            // does. Rows whose y ends in 7, 8 or 9 return false, though the text is already set.
            POINT mouse;
            GetCursorPos(&mouse);
            tip.text = mouse.x % 20 < 10 ? u"left part" : u"right part";
            return mouse.y % 10 < 7;
        }
    };

    bool mAllowed = true;
    UINT mAutoPopTime = 900;
    POINT mMouse{50, 50};
    C_Tool mParts; // a tool with several tips
    CWnd mTools[4];
    // Declared last so that it is destroyed first, while the tools it was given still exist.
    C_Gui_ToolTip mTip{*this};
};

class C_Dialogs : public C_Scene
{
public:
    static constexpr RECT kScreen{0, 0, 460, 360};
    using C_Scene::C_Scene;

private:
    void OnLButtonDown(UINT, CPoint) override
    {
        EnableWindow(FALSE); // the first two have no owner, and the user could leave them open for good
        ShowDialog(mDice.UpTo(3));
        EnableWindow(TRUE);
    }
    void ShowDialog(int what)
    {
        if (what == 0) {
            C_LoginDlg dialog(u"Proxy");
            Tell("login ", static_cast<int32_t>(dialog.DoModal()));
            Tell(Utf8FromWide(dialog.user) + '/' + Utf8FromWide(dialog.password));
        } else if (what == 1) {
            // Both certificates are default ones and look alike, so the choice is told as an
            // index. It comes from subtracting pointers, which works only while the dialog points
            // into this very vector: the second one gives 1, no choice gives -1.
            const std::vector<StoredCertificate> certificates(2);
            C_CertificateDlg dialog(certificates);
            Tell("certificate ", static_cast<int32_t>(dialog.DoModal()));
            Tell("chosen ", dialog.GetChosen() ? static_cast<int32_t>(dialog.GetChosen() - certificates.data()) : -1);
        } else {
            C_InputStringDlg dialog(u"Dictionary", u"Name", u"old", this);
            Tell("text ", static_cast<int32_t>(dialog.DoModal()));
            Tell(Utf8FromWide(dialog.GetText().GetView()));
        }
    }
};

TEST(RandomMenus, BehaveAsBefore)
{
    ExpectScenes<C_Menus>("menus");
}

TEST(RandomViews, BehaveAsBefore)
{
    ExpectScenes<C_Views>("views");
}

TEST(RandomTips, BehaveAsBefore)
{
    ExpectScenes<C_Tips>("tool tips");
}

TEST(RandomDialogs, BehaveAsBefore)
{
    ExpectScenes<C_Dialogs>("dialogs", 6);
}

} // namespace
} // namespace client::random_widgets
