// Buttons, check boxes, tabs and bands of buttons with random options, used by a random user.
#include "tests/gui/random_scene.h"

#include "gui/button.h"
#include "gui/radio_button.h"
#include "gui/ribbon_renderer.h"
#include "gui/tab_strip.h"

namespace client::random_widgets {
namespace {

// Fills scenes with buttons, check boxes, tabs and a button band, and gives them random options.
// Each scene builds its widgets in the constructor, and Change() alters some of them and writes
// down with Tell what they report, such as sizes, cut captions and values. Events of the widgets
// go into the same record. The options are drawn in turn from the Dice of the scene, so an added,
// removed or moved draw changes what comes after it.
class C_Buttons : public C_Scene
{
public:
    explicit C_Buttons(Dice& dice)
        : C_Scene(dice)
    {
        for (int i = 0; i < 4; ++i) {
            // Set before the window is created, since GetButtonImage goes through this pointer and
            // may be needed for the first painting.
            mButtons[i].scene = this;
            // Two columns 145 apart and two rows 100 apart: button 3 starts at 150, 105. With at
            // most 140 by 90 the buttons never overlap.
            const RECT rect{5 + i % 2 * 145, 5 + i / 2 * 100, 5 + i % 2 * 145 + dice.Between(20, 140),
                            5 + i / 2 * 100 + dice.Between(14, 90)};
            mButtons[i].Create(dice.Pick(kCaptions), WS_CHILD | WS_VISIBLE, rect, this, i + 1);
            ChangeLook(mButtons[i]);
        }
    }
    void Change() override
    {
        // UpTo(4) gives 0 to 3, so its argument is the number of choices and not the largest one.
        C_Widget& button = mButtons[mDice.UpTo(4)];
        ChangeLook(button);
        Tell("cut ", button.IsCaptionCut());
        Tell("picture ", button.GetImageSize().cx);
    }

private:
    struct C_Widget : C_Gui_Button
    {
        // The button asks for its look and keeps none of its own here, so a change of look shows
        // only after Invalidate.
        S_ButtonLook GetLook() const override { return look; }
        C_GDIImage* GetButtonImage(bool asIcon, bool greyed) const override
        {
            // Icons come from the graphics table at 16 by 16, other pictures as the thread's
            // representation of the same id. Both ways have a greyed variant.
            C_Fe__GrafikCache& graphics = scene->mThread.GetGraphicTable();
            const int32_t size = asIcon ? 16 : 0;
            if (asIcon)
                return greyed ? graphics.GetDisabledGDIImage(graphic, size, size)
                              : graphics.GetGDIImage(graphic, size, size);
            return greyed ? GetThreadDisabledImageRepresentation(graphic) : GetThreadImageRepresentation(graphic);
        }
        S_ButtonLook look;
        int32_t graphic = 0;
        C_Buttons* scene = nullptr;
    };

    void ChangeLook(C_Widget& button)
    {
        S_ButtonLook& look = button.look;
        // Starts from the defaults, so that an option which is not drawn this time does not
        // survive from the last look.
        look = {};
        look.font = Maybe() ? Font() : C_Font("Arial", 7, kFontBold).GetFont();
        look.fore = AnyColour(mDice);
        look.back = AnyColour(mDice);
        // Each of these colours keeps its default unless Maybe() says otherwise, so the button's
        // own fallbacks are used too.
        for (COLORREF* colour : {&look.frame, &look.disabledFore, &look.disabledBack, &look.lower, &look.around})
            if (Maybe())
                *colour = AnyColour(mDice);
        for (bool* option : {&look.hasEdgeFrame, &look.hasFrame, &look.isTwoTone, &look.usesEllipsis,
                             &look.hidesFocusRect, &look.isDropDown, &look.hidesDropDownLine})
            *option = mDice.OneIn(3);
        // Four flags in bits 4 to 7, in any combination: a draw of 5 gives 0x50, and 0 gives none.
        look.frameSides = mDice.OneIn(3) ? static_cast<uint32_t>(mDice.UpTo(16)) << 4 : 0;
        look.imagePlace = static_cast<ImagePlace>(mDice.UpTo(5));
        look.alignment = static_cast<ContentAlignment>(mDice.UpTo(3));
        // Draws inside braces run from left to right. As arguments of a function they would have
        // no fixed order.
        if (mDice.OneIn(3))
            look.padding = {mDice.UpTo(9), mDice.UpTo(9), mDice.UpTo(9), mDice.UpTo(9)};
        if (mDice.OneIn(3))
            look.contentOffset = {mDice.UpTo(5), mDice.UpTo(5)};
        button.graphic = C_PictureThread::AnyId(mDice);
        button.EnableWindow(!mDice.OneIn(4));
        // The look lies outside the window's own state, so nothing else would ask for a new
        // painting.
        button.Invalidate();
    }

    C_Widget mButtons[4];
};

// Four boxes that are either given new options or set to another value. Values are drawn from 0 to
// 2 whatever the options of the box say, so a box without a third state can be given a 2 as well.
class C_CheckBoxes : public C_Scene
{
public:
    explicit C_CheckBoxes(Dice& dice)
        : C_Scene(dice)
    {
        for (int i = 0; i < 4; ++i) {
            mBoxes[i].scene = this;
            // Boxes 0 and 3 are 74 high and have room for several lines. Boxes 1 and 2 are 14
            // high, which leaves room for one small line at best.
            mBoxes[i].CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 5 + i % 2 * 145, 5 + i / 2 * 100,
                               dice.Between(30, 140), 14 + 60 * (i % 3 == 0), m_hWnd, static_cast<UINT>(i + 1));
            ChangeLook(mBoxes[i]);
        }
    }
    void Change() override
    {
        C_Widget& box = mBoxes[mDice.UpTo(4)];
        // Either the options or the value change in one turn, not both, so a value also meets
        // options from an earlier turn.
        if (Maybe())
            ChangeLook(box);
        else
            box.SetValue(mDice.UpTo(3));
        Tell("cut ", box.IsCaptionCut());
        Tell("next ", box.NextValue());
    }

private:
    // Returns the drawn options from the overrides through which the box asks for them. The using
    // lines make NextValue and SetValue public, so that the scene can call them.
    struct C_Widget : C_Gui_RadioButton
    {
        S_RadioButtonLook GetLook() const override { return look; }
        C_StringU GetCaption() const override { return caption; }
        // Written into the scene's record, where the order of the changes among the other entries
        // counts too.
        void OnValueChanged() override { scene->Tell("value ", GetValue()); }
        bool IsLocked() const override { return isLocked; }
        C_GDIImage* GetOwnImage(bool normalLook) const override
        {
            return normalLook ? GetThreadImageRepresentation(graphic) : GetThreadDisabledImageRepresentation(graphic);
        }
        // Draws the flags that are members of the box itself and not part of its look. ForgetFit
        // follows them, because the caption may have to fit in another way now.
        void SetOptions(Dice& dice)
        {
            for (bool* option : {&mbCheckBox, &mbThreeStates, &mbMultiLine, &mbEllipsis})
                *option = dice.OneIn(2);
            ForgetFit();
        }
        using C_Gui_RadioButton::NextValue;
        using C_Gui_RadioButton::SetValue;
        S_RadioButtonLook look;
        C_StringU caption;
        int32_t graphic = 0;
        bool isLocked = false;
        C_CheckBoxes* scene = nullptr;
    };

    void ChangeLook(C_Widget& box)
    {
        S_RadioButtonLook& look = box.look;
        look = {};
        look.indicator = static_cast<IndicatorLook>(mDice.UpTo(3));
        look.fore = AnyColour(mDice);
        look.back = AnyColour(mDice);
        look.font = Font();
        if (Maybe())
            look.frame = AnyColour(mDice);
        // The vertical sides stay below 5, as the lowest boxes are only 14 high: 4 above and 4
        // below still leave 6.
        if (mDice.OneIn(3))
            look.padding = {mDice.UpTo(9), mDice.UpTo(5), mDice.UpTo(9), mDice.UpTo(5)};
        look.verticalAlignment = mDice.Pick(std::initializer_list<UINT>{DT_TOP, DT_VCENTER, DT_BOTTOM});
        look.hidesFocusRect = mDice.OneIn(4);
        look.usesThemeImages = Maybe();
        if (mDice.OneIn(3))
            look.disabledFore = AnyColour(mDice);
        box.caption = mDice.Pick(kCaptions);
        box.graphic = Maybe() ? 0 : C_PictureThread::AnyId(mDice);
        box.isLocked = mDice.OneIn(6);
        // Comes after the look and the caption, so that the ForgetFit inside covers these changes
        // too.
        box.SetOptions(mDice);
        box.EnableWindow(!mDice.OneIn(4));
        box.Invalidate();
    }

    C_Widget mBoxes[4];
};

// A tab strip that has no window of its own here. The scene lends it its window, passes painting,
// mouse and menu commands on to it, and is also the listener that the strip reports to. Seven
// pages are made once and live as long as the scene, while the strip shows the first mCount of
// them.
class C_Tabs : public C_Scene, public C_Gui_TabControlListener
{
public:
    explicit C_Tabs(Dice& dice)
        : C_Scene(dice)
    {
        for (int i = 0; i < 7; ++i)
            mPages.push_back(std::make_unique<C_Page>(*this));
        mStrip.SetTabWidths(-1, -1);
        // Needs the pages made above. It chooses at least one, so tab 0 exists for the next line.
        ChoosePages();
        mStrip.SetCurrentTab(0);
    }
    void Change() override
    {
        switch (mDice.UpTo(6)) {
        case 0: ChoosePages(); break;
        // Includes -1, a number that belongs to no tab.
        case 1: mStrip.SetCurrentTab(mDice.Between(-1, mCount - 1)); break;
        case 2: mStrip.SetLook({Maybe(), Maybe(), mDice.OneIn(3), Maybe(), mDice.OneIn(3)}); break;
        case 3: {
            // Drawn in a statement of its own, so that it surely comes before the second width.
            // The two do not depend on each other: 70 may meet 40.
            const int32_t least = mDice.Pick(std::initializer_list<int32_t>{-1, 30, 70});
            mStrip.SetTabWidths(least, mDice.Pick(std::initializer_list<int32_t>{-1, 40, 90}));
            break;
        }
        // Gives 0 to mCount, and so also the number just behind the last tab.
        case 4: mStrip.SetFirstVisible(mDice.UpTo(mCount + 1)); break;
        // Picks among all seven pages, including those that are not in the strip at the moment.
        default: platform::EnableWindow(mPages[static_cast<size_t>(mDice.UpTo(7))]->GetPageWindow(), Maybe()); break;
        }
        // The strip is refreshed before it is asked, so that the area and the first tab belong to
        // the changed state. Enabling a page's window, for one, does not go through the strip at
        // all.
        mStrip.Refresh();
        const RECT area = mStrip.GetPageArea(ClientRect());
        Tell("top ", area.top);
        Tell("bottom ", area.bottom);
        Tell("first ", mStrip.GetFirstVisible());
    }

private:
    class C_Page : public C_Gui_TabPage
    {
    public:
        explicit C_Page(C_Tabs& tabs)
            : mTabs(tabs)
        {
            // The options of a page are drawn once and stay. Later turns change only which pages
            // are shown and whether their windows are enabled.
            Dice& dice = tabs.mDice;
            mCaption = dice.Pick(kCaptions);
            mbClosable = dice.OneIn(2);
            mGraphicId = C_PictureThread::AnyId(dice);
            mFore = AnyColour(dice);
            mBack = AnyColour(dice);
            mMargin = dice.UpTo(12);
            mHasPictures = dice.OneIn(3);
            // Starts hidden and without a size, as WS_VISIBLE is missing.
            mWindow.CreateEx(0, nullptr, u"", WS_CHILD, 0, 0, 0, 0, tabs.m_hWnd, 0);
        }
        HWND GetPageWindow() const override { return mWindow.m_hWnd; }
        HFONT GetTabFont(bool selected) const override
        {
            return selected ? C_Font("Arial", 9, kFontBold).GetFont() : Font();
        }
        // A selected tab gets one pixel more at the second side, 4 instead of 3.
        S_Rect4 GetTabMargins(bool selected) const override { return {mMargin, 3 + selected, mMargin, 3}; }
        C_GDIImage* GetTabImage(bool selected, Part part) const override
        {
            // Gives the ids 100 to 102: an odd part of a selected tab has 102, while an even part
            // of a selected tab and an odd part of another share 101.
            return mHasPictures ? GetThreadImageRepresentation(100 + static_cast<int32_t>(part) % 2 + selected)
                                : nullptr;
        }
        void DrawTabIcon(HDC dc, int32_t x, int32_t y, bool) override
        {
            // No icon is drawn if the table has no picture for the id.
            if (C_GDIImage* image = mTabs.mThread.GetGraphicTable().GetGDIImage(mGraphicId, 16, 16))
                image->Draw(dc, x, y);
        }
        COLORREF GetTextColour(bool selected) const override { return selected ? mFore : 0x606060; }
        COLORREF GetTabColour(bool selected) const override { return selected ? 0xFFFFFF : mBack; }

    private:
        C_Tabs& mTabs;
        CWnd mWindow;
        COLORREF mFore, mBack;
        int32_t mMargin;
        bool mHasPictures;
    };

    // Passes plain pointers to the strip, while mPages keeps the ownership. Pages that are left
    // out are not destroyed, so a later turn can show them again.
    void ChoosePages()
    {
        mCount = mDice.Between(1, 7);
        std::vector<C_Gui_TabPage*> pages;
        for (int32_t i = 0; i < mCount; ++i)
            pages.push_back(mPages[static_cast<size_t>(i)].get());
        mStrip.SetPages(pages);
    }
    void GetStripColours(COLORREF& background, COLORREF& frame) const override
    {
        background = 0xF0F0F0;
        frame = 0x804020;
    }
    // Depends on the number of tabs, so ChoosePages changes the frame as well: four tabs blend at
    // the left and the top, three do not.
    uint32_t GetFrameSides() const override { return mCount % 2 ? 0 : kLeftBlends | kTopBlends; }
    // The strip only reports the click, and the tab becomes the current one because the scene says
    // so here. A right click is just written down.
    void OnTabClicked(int32_t tab, bool byRightButton) override
    {
        Tell(byRightButton ? "right " : "tab ", tab);
        if (!byRightButton)
            mStrip.SetCurrentTab(tab);
    }
    // The page stays in the strip, as closing is left to the listener.
    void OnTabCloseClicked(int32_t tab) override { Tell("close ", tab); }
    void OnPaint() override
    {
        // Needed even if nothing were drawn: it marks the window as painted, and without it
        // WM_PAINT would come again and again.
        CPaintDC dc(this);
        mStrip.Paint(dc.m_hDC);
    }
    void OnLButtonDown(UINT, CPoint point) override { mStrip.OnButtonDown(point); }
    // Windows may send the second of two quick presses as a double click. Without this line the
    // strip would miss it.
    void OnLButtonDblClk(UINT, CPoint point) override { mStrip.OnButtonDown(point); }
    void OnRButtonDown(UINT, CPoint point) override { mStrip.OnRightButtonDown(point); }
    void OnMouseMove(UINT, CPoint point) override { mStrip.OnMouseMove(point); }
    void OnMouseLeave() override { mStrip.OnMouseLeave(); }
    // A strip without a window gets no focus messages, so the scene has it painted again when the
    // focus comes.
    void OnSetFocus(CWnd*) override { Invalidate(FALSE); }
    BOOL OnCommand(WPARAM wParam, LPARAM) override
    {
        // The low word of wParam is the id of the chosen menu item.
        mStrip.OnMenuCommand(LOWORD(wParam));
        return TRUE;
    }

    C_Gui_TabControl mStrip{*this, *this};
    std::vector<std::unique_ptr<C_Page>> mPages;
    int32_t mCount = 0;
};

// One band of buttons whose width and contents change, sometimes while the mouse button is held
// down on it. The window is created before the first Change(), which lays the buttons out in it.
class C_Bands : public C_Scene
{
public:
    explicit C_Bands(Dice& dice)
        : C_Scene(dice)
        , mBand(*this)
    {
        mBand.CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 0, 10, dice.Between(60, 300), 95, m_hWnd, 1);
        Change();
    }
    void Change() override
    {
        if (mDice.OneIn(3))
            mBand.SetWindowPos(0, 0, 10, mDice.Between(60, 300), 95, SWP_NOZORDER);
        // Drawn once and kept, so that each Press has its Release.
        const bool isPressed = Maybe();
        if (isPressed)
            Screen().Move(AnyPlace()).Press();
        // The number of buttons may fall from 8 to 1 here, so the band can be left with a pressed
        // index that no longer exists.
        mBand.ChangeButtons(); // also while the user presses one
        if (isPressed)
            Screen().Release();
    }

private:
    class C_Ribbon : public C_Gui_ButtonBand
    {
    public:
        explicit C_Ribbon(C_Bands& scene)
            : mScene(scene)
        {
        }
        // Draws a new number of buttons and new options for each of them, also for those that
        // resize keeps. LayOut comes last, since the old places no longer fit the new kinds and
        // captions.
        void ChangeButtons()
        {
            Dice& dice = mScene.mDice;
            mButtons.resize(static_cast<size_t>(dice.Between(1, 8)));
            for (C_RBButtonInfo& button : mButtons) {
                button.kind = static_cast<C_RBButtonInfo::Kind>(dice.UpTo(6));
                button.isHidden = dice.OneIn(8);
                button.isChecked = dice.OneIn(4);
                button.opensMenu = dice.OneIn(3);
                button.caption = dice.Pick(kCaptions);
            }
            LayOut();
        }

    private:
        int32_t GetButtonCount() const override { return static_cast<int32_t>(mButtons.size()); }
        S_BandButton& GetButton(int32_t index) override { return mButtons[static_cast<size_t>(index)]; }
        bool IsUsable(int32_t index) const override
        {
            const C_RBButtonInfo& button = mButtons[static_cast<size_t>(index)];
            // Lines can't be used, nor can every fourth button, 3 and 7, so that the band also has
            // buttons that do not react.
            return !button.IsLine() && index % 4 != 3;
        }
        bool OpensMenu(int32_t index) const override
        {
            // The index may be negative when no button is meant. The cast would turn it into a
            // huge number, so it is checked first.
            return index >= 0 && mButtons[static_cast<size_t>(index)].opensMenu;
        }
        void PlaceButtons(SIZE) override { mRenderer.LayOut(mButtons); }
        void PaintBand(HDC dc) override
        {
            FillSolid(dc, ClientRect(), 0xF0F0F0);
            for (int32_t i = 0; i < GetButtonCount(); ++i) {
                // Buttons that do not fit into the band are not drawn.
                if (!IsInSight(i))
                    continue;
                const C_RBButtonInfo& button = mButtons[static_cast<size_t>(i)];
                using Light = C_RibbonRenderer::Light;
                // The pictures repeat after five buttons, so button 7 has 102. Being pressed is
                // asked first and wins over being lit, so a button that is both shows the light of
                // its arrow only.
                mRenderer.DrawButton(dc, button, GetThreadImageRepresentation(100 + i % 5), IsUsable(i),
                                     IsPressed(i) ? Light::ArrowOnly
                                     : IsLit(i)   ? Light::Whole
                                                  : Light::Off);
            }
        }
        void PaintMoreButton(HDC dc, const RECT& rect) override
        {
            // The button for the rest has no entry in mButtons. It is known by the index
            // kMoreButton, which IsLit accepts like any other.
            FillSolid(dc, rect, IsLit(kMoreButton) ? 0x90D0F0 : 0xC0C0C0);
            DrawDownArrow(dc, rect, 0);
        }
        void OnButtonPressed(int32_t index) override { mScene.Tell("pressed ", index); }
        void OnMenuWanted(int32_t index) override
        {
            mScene.Tell("menu ", index);
            // Also records the right edge on the screen, so a menu that would open at another
            // place is noticed even if the button is the same.
            mScene.Tell("at ", GetButtonScreenRect(index).right);
        }

        C_Bands& mScene;
        std::vector<C_RBButtonInfo> mButtons;
        // The background is the same colour with which PaintBand fills the band, so the buttons do
        // not stand out as boxes.
        C_RibbonRenderer mRenderer{{.background = 0xF0F0F0,
                                    .highlight = 0x90D0F0,
                                    .checked = 0xC0E0FF,
                                    .font = Font(),
                                    .smallFont = Font(),
                                    .padding = 2}};
    };

    C_Ribbon mBand;
};

// Passes the class and a name, but no object. Each scene class therefore needs a constructor that
// takes just a Dice.
TEST(RandomButtons, BehaveAsBefore)
{
    ExpectScenes<C_Buttons>("buttons");
}

TEST(RandomCheckBoxes, BehaveAsBefore)
{
    ExpectScenes<C_CheckBoxes>("check boxes");
}

TEST(RandomTabs, BehaveAsBefore)
{
    ExpectScenes<C_Tabs>("tabs");
}

TEST(RandomBands, BehaveAsBefore)
{
    ExpectScenes<C_Bands>("bands");
}

} // namespace
} // namespace client::random_widgets
