// Widgets with random options, each in a window of its own. A random user works there, while the owner changes options.
#include "tests/gui/random_thread.h"
#include "tests/outcomes.h"

#include "base/values/country_entry.h"
#include "graphics/drawing/frames.h"
#include "gui/bitmap_menu.h"
#include "gui/button.h"
#include "gui/currency_edit.h"
#include "gui/date_edit.h"
#include "gui/dialogs/certificate_dialog.h"
#include "gui/dialogs/input_string_dialog.h"
#include "gui/dialogs/login_dialog.h"
#include "gui/drop_calendar.h"
#include "gui/drop_dialog.h"
#include "gui/drop_list.h"
#include "gui/masked_edit.h"
#include "gui/menu_bar.h"
#include "gui/number_edit.h"
#include "gui/radio_button.h"
#include "gui/ribbon_renderer.h"
#include "gui/scroll_view.h"
#include "gui/tab_strip.h"
#include "gui/tooltip.h"

#include "platform/controls/controls.h"
#include "platform/framework/thread.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/testing/answers.h"
#include "platform/testing/random_user.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace client::random_widgets {
namespace {

// Plays sessions in which a random user works on one kind of widget, and compares the text of each
// session with a recorded outcome. Play sets up the stage, builds a scene and starts the user with
// the same seed as the dice. After the user's steps it collects a digest of the pixels and the
// notes that the scene gathered through Tell, and now and then calls Change to alter options.
// Scene and Play share one Dice, so an added, removed or reordered draw shifts what follows in
// that session and with it the recorded text.
constexpr const char16_t* kCaptions[] = {u"",           u"Save",       u"&Open", u"A long caption with words",
                                         u"Two\nlines", u"\u00C4ndern"};

HFONT Font()
{
    return C_Font("Arial", 9).GetFont();
}

// A COLORREF keeps red in its lowest byte: 0x804020 is red 0x20, green 0x40 and blue 0x80, so a
// dark blue.
COLORREF AnyColour(Dice& dice)
{
    return dice.Pick(std::initializer_list<COLORREF>{0, 0xFFFFFF, 0x804020, 0x2040C0, 0x90D0F0, 0xC0C0C0});
}

// The window around the widgets, which notes what they tell.
class C_Scene : public CWnd
{
public:
    // Play makes the monitor as large as this window. The window starts at 0, 0 and has no frame,
    // so a client point is also a screen point; the scenes that open lists, calendars and menus at
    // a mouse position build on that.
    static constexpr RECT kScreen{0, 0, 300, 220};

    // The window already exists when a derived constructor begins, so that constructor can create
    // children in it. Messages sent during CreateEx still reach the handlers of this class, not
    // the overrides of a derived scene, whose members are not built yet.
    explicit C_Scene(Dice& dice)
        : mDice(dice)
    {
        RegisterControls();
        CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, kScreen, nullptr, 0);
    }
    // A scene that keeps this empty version, as C_Dialogs does, changes by the user's actions
    // alone.
    virtual void Change() {}                        // by the owner
    virtual bool IsClosed() const { return false; } // then the owner opens something
    // The exchange empties the notes, so each report holds just what was told since the one
    // before.
    std::string TakeHeard() { return std::exchange(mHeard, {}); }

protected:
    void Tell(const std::string& what) { mHeard += what + "; "; }
    void Tell(const char* what, int32_t number) { Tell(what + std::to_string(number)); }
    bool Maybe() { return mDice.OneIn(2); }
    POINT AnyPlace()
    {
        // x is drawn in a statement of its own and y after it, which fixes the order of the two
        // draws.
        const int x = mDice.UpTo(kScreen.right);
        return {x, mDice.UpTo(kScreen.bottom)};
    }
    // The digest covers the space between the widgets too, so the whole client area gets one fixed
    // colour. TRUE tells the framework that the background is done.
    BOOL OnEraseBkgnd(CDC* dc) override
    {
        FillSolid(dc->m_hDC, ClientRect(), 0xE8F0F0);
        return TRUE;
    }
    // Notes the whole wParam: the id is in the low word, the notification code in the high one. A
    // click on button 3 has code 0 and gives "command 3", while EN_CHANGE (0x0300) from a field
    // with id 10 gives 50331658.
    BOOL OnCommand(WPARAM wParam, LPARAM) override
    {
        Tell("command ", static_cast<int32_t>(wParam));
        return FALSE;
    }

    // The same object that Play throws to decide whether Change runs, so draws in a scene also
    // shift the times of later changes.
    Dice& mDice;
    // As a member of the base class it is built before the widgets of a derived scene and
    // destroyed after them, so the pictures outlast the widgets that draw them.
    C_PictureThread mThread;

private:
    std::string mHeard;
};

// --- Buttons ---

class C_Buttons : public C_Scene
{
public:
    // Lays out two columns 145 apart and two rows 100 apart: i = 3 starts at 150, 105. With at
    // most 140 by 90 pixels the buttons neither overlap nor leave the window. The ids 1 to 4 show
    // up in the "command" notes.
    explicit C_Buttons(Dice& dice)
        : C_Scene(dice)
    {
        for (int i = 0; i < 4; ++i) {
            // Set before Create, because GetButtonImage reaches the pictures through this pointer
            // as soon as the button wants to draw.
            mButtons[i].scene = this;
            const RECT rect{5 + i % 2 * 145, 5 + i / 2 * 100, 5 + i % 2 * 145 + dice.Between(20, 140),
                            5 + i / 2 * 100 + dice.Between(14, 90)};
            mButtons[i].Create(dice.Pick(kCaptions), WS_CHILD | WS_VISIBLE, rect, this, i + 1);
            ChangeLook(mButtons[i]);
        }
    }
    void Change() override
    {
        // UpTo(4) gives 0 to 3, thus a valid index. The notes below describe the button after its
        // new look, with the cut caption as 0 or 1.
        C_Widget& button = mButtons[mDice.UpTo(4)];
        ChangeLook(button);
        Tell("cut ", button.IsCaptionCut());
        Tell("picture ", button.GetImageSize().cx);
    }

private:
    struct C_Widget : C_Gui_Button
    {
        S_ButtonLook GetLook() const override { return look; }
        // An icon is asked for at 16 by 16 from the scene's own table; otherwise the picture comes
        // in its own size through the thread functions. Both ways have a greyed variant.
        C_GDIImage* GetButtonImage(bool asIcon, bool greyed) const override
        {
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
        // Starts from the defaults, so that options not drawn below don't keep values from the
        // look before.
        look = {};
        look.font = Maybe() ? Font() : C_Font("Arial", 7, kFontBold).GetFont();
        look.fore = AnyColour(mDice);
        look.back = AnyColour(mDice);
        // Each of these colours keeps its default about half the time, which lets seeds cover both
        // the default and a chosen colour.
        for (COLORREF* colour : {&look.frame, &look.disabledFore, &look.disabledBack, &look.lower, &look.around})
            if (Maybe())
                *colour = AnyColour(mDice);
        for (bool* option : {&look.hasEdgeFrame, &look.hasFrame, &look.isTwoTone, &look.usesEllipsis,
                             &look.hidesFocusRect, &look.isDropDown, &look.hidesDropDownLine})
            *option = mDice.OneIn(3);
        // Moves four random bits to bits 4 to 7: a draw of 5 becomes 0x50. Otherwise no side is
        // set.
        look.frameSides = mDice.OneIn(3) ? static_cast<uint32_t>(mDice.UpTo(16)) << 4 : 0;
        // The casts check nothing, so the bounds 5 and 3 have to go along with the values that the
        // two enums have.
        look.imagePlace = static_cast<ImagePlace>(mDice.UpTo(5));
        look.alignment = static_cast<ContentAlignment>(mDice.UpTo(3));
        // Inside braces the four draws run from left to right, which the arguments of a function
        // call would not promise.
        if (mDice.OneIn(3))
            look.padding = {mDice.UpTo(9), mDice.UpTo(9), mDice.UpTo(9), mDice.UpTo(9)};
        if (mDice.OneIn(3))
            look.contentOffset = {mDice.UpTo(5), mDice.UpTo(5)};
        button.graphic = C_PictureThread::AnyId(mDice);
        button.EnableWindow(!mDice.OneIn(4));
        // The look was written straight into a field, which the button can't notice, so it has to
        // be told to paint again.
        button.Invalidate();
    }

    C_Widget mButtons[4];
};

class C_CheckBoxes : public C_Scene
{
public:
    explicit C_CheckBoxes(Dice& dice)
        : C_Scene(dice)
    {
        // Boxes 0 and 3 are 74 pixels high and boxes 1 and 2 only 14, because i % 3 == 0 adds 60.
        // So captions meet both plenty of room and hardly any.
        for (int i = 0; i < 4; ++i) {
            mBoxes[i].scene = this;
            mBoxes[i].CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 5 + i % 2 * 145, 5 + i / 2 * 100,
                               dice.Between(30, 140), 14 + 60 * (i % 3 == 0), m_hWnd, static_cast<UINT>(i + 1));
            ChangeLook(mBoxes[i]);
        }
    }
    void Change() override
    {
        // Either the options change or the value, not both in one step. SetValue gets 0 to 2
        // whether or not the box currently has three states.
        C_Widget& box = mBoxes[mDice.UpTo(4)];
        if (Maybe())
            ChangeLook(box);
        else
            box.SetValue(mDice.UpTo(3));
        Tell("cut ", box.IsCaptionCut());
        Tell("next ", box.NextValue());
    }

private:
    struct C_Widget : C_Gui_RadioButton
    {
        S_RadioButtonLook GetLook() const override { return look; }
        C_StringU GetCaption() const override { return caption; }
        // The value goes into the notes from here, so a session shows at which point of the user's
        // work it changed.
        void OnValueChanged() override { scene->Tell("value ", GetValue()); }
        bool IsLocked() const override { return isLocked; }
        C_GDIImage* GetOwnImage(bool normalLook) const override
        {
            return normalLook ? GetThreadImageRepresentation(graphic) : GetThreadDisabledImageRepresentation(graphic);
        }
        // Lives in the widget because the options are members of its base class. ForgetFit comes
        // last, when all four have their new values.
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
        if (mDice.OneIn(3))
            look.padding = {mDice.UpTo(9), mDice.UpTo(5), mDice.UpTo(9), mDice.UpTo(5)};
        // One of three placements that exclude each other. DT_TOP is 0, so it adds no flag.
        look.verticalAlignment = mDice.Pick(std::initializer_list<UINT>{DT_TOP, DT_VCENTER, DT_BOTTOM});
        look.hidesFocusRect = mDice.OneIn(4);
        look.usesThemeImages = Maybe();
        if (mDice.OneIn(3))
            look.disabledFore = AnyColour(mDice);
        box.caption = mDice.Pick(kCaptions);
        // Half the boxes get 0 at once, and AnyId gives 100 to 103 in four of six cases, so about
        // one box in three has an id of the test's own pictures.
        box.graphic = Maybe() ? 0 : C_PictureThread::AnyId(mDice);
        box.isLocked = mDice.OneIn(6);
        // Comes after the caption and the look, and before the box is told to paint again.
        box.SetOptions(mDice);
        box.EnableWindow(!mDice.OneIn(4));
        box.Invalidate();
    }

    C_Widget mBoxes[4];
};

// --- Tabs ---

class C_Tabs : public C_Scene, public C_Gui_TabControlListener
{
public:
    // Makes all seven pages once and then puts a part of them into the strip. The pages keep their
    // captions, colours and windows for the whole session, even while they are not in the strip.
    explicit C_Tabs(Dice& dice)
        : C_Scene(dice)
    {
        for (int i = 0; i < 7; ++i)
            mPages.push_back(std::make_unique<C_Page>(*this));
        mStrip.SetTabWidths(-1, -1);
        ChoosePages();
        mStrip.SetCurrentTab(0);
    }
    void Change() override
    {
        switch (mDice.UpTo(6)) {
        case 0: ChoosePages(); break;
        // Can also pass -1, the number before the first tab.
        case 1: mStrip.SetCurrentTab(mDice.Between(-1, mCount - 1)); break;
        case 2: mStrip.SetLook({Maybe(), Maybe(), mDice.OneIn(3), Maybe(), mDice.OneIn(3)}); break;
        case 3: {
            // Drawn in its own statement, since the order of two draws in one argument list isn't
            // fixed. The first number may exceed the second, as with 70 and 40.
            const int32_t least = mDice.Pick(std::initializer_list<int32_t>{-1, 30, 70});
            mStrip.SetTabWidths(least, mDice.Pick(std::initializer_list<int32_t>{-1, 40, 90}));
            break;
        }
        // The bound is mCount + 1, so the number can be mCount itself, one past the last tab.
        case 4: mStrip.SetFirstVisible(mDice.UpTo(mCount + 1)); break;
        // Chooses among all seven pages, including those that are not in the strip at the moment.
        default: platform::EnableWindow(mPages[static_cast<size_t>(mDice.UpTo(7))]->GetPageWindow(), Maybe()); break;
        }
        // Runs after each of the cases, also after the last one, which touches a page's window and
        // not the strip. The notes are read after it.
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
        // Takes its properties from the scene's dice, so the order of these lines decides which
        // page gets what.
        explicit C_Page(C_Tabs& tabs)
            : mTabs(tabs)
        {
            Dice& dice = tabs.mDice;
            mCaption = dice.Pick(kCaptions);
            mbClosable = dice.OneIn(2);
            mGraphicId = C_PictureThread::AnyId(dice);
            mFore = AnyColour(dice);
            mBack = AnyColour(dice);
            mMargin = dice.UpTo(12);
            mHasPictures = dice.OneIn(3);
            // The scene's window can be the parent here, because the base constructor made it
            // before any page. The page begins hidden and without size.
            mWindow.CreateEx(0, nullptr, u"", WS_CHILD, 0, 0, 0, 0, tabs.m_hWnd, 0);
        }
        HWND GetPageWindow() const override { return mWindow.m_hWnd; }
        HFONT GetTabFont(bool selected) const override
        {
            return selected ? C_Font("Arial", 9, kFontBold).GetFont() : Font();
        }
        // A selected tab gets 4 instead of 3 as its second margin, because true counts as 1.
        S_Rect4 GetTabMargins(bool selected) const override { return {mMargin, 3 + selected, mMargin, 3}; }
        C_GDIImage* GetTabImage(bool selected, Part part) const override
        {
            // The id stays within 100 to 102, all of which C_PictureThread provides: an odd part
            // of a selected tab gives 100 + 1 + 1 = 102.
            return mHasPictures ? GetThreadImageRepresentation(100 + static_cast<int32_t>(part) % 2 + selected)
                                : nullptr;
        }
        void DrawTabIcon(HDC dc, int32_t x, int32_t y, bool) override
        {
            // The page's id may have no picture; then the icon's place stays empty.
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

    // Puts the first mCount pages into the strip. It gets plain pointers, while mPages remains the
    // owner. mCount also bounds the draws in Change and decides the frame in GetFrameSides.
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
    // Depends on the number of pages: an odd count gives no sides, an even one the left and top
    // flags together.
    uint32_t GetFrameSides() const override { return mCount % 2 ? 0 : kLeftBlends | kTopBlends; }
    // The listener itself makes the pressed tab current. A press of the right button is noted and
    // leaves the current tab as it is.
    void OnTabClicked(int32_t tab, bool byRightButton) override
    {
        Tell(byRightButton ? "right " : "tab ", tab);
        if (!byRightButton)
            mStrip.SetCurrentTab(tab);
    }
    void OnTabCloseClicked(int32_t tab) override { Tell("close ", tab); }
    // The strip draws into the window of the scene, which therefore also passes on its mouse
    // events below. CPaintDC marks the area as painted; without that Windows would keep sending
    // paint messages.
    void OnPaint() override
    {
        CPaintDC dc(this);
        mStrip.Paint(dc.m_hDC);
    }
    void OnLButtonDown(UINT, CPoint point) override { mStrip.OnButtonDown(point); }
    // Windows sends this in place of the second press of a double click. Without it the strip
    // would miss that press.
    void OnLButtonDblClk(UINT, CPoint point) override { mStrip.OnButtonDown(point); }
    void OnRButtonDown(UINT, CPoint point) override { mStrip.OnRightButtonDown(point); }
    void OnMouseMove(UINT, CPoint point) override { mStrip.OnMouseMove(point); }
    void OnMouseLeave() override { mStrip.OnMouseLeave(); }
    void OnSetFocus(CWnd*) override { Invalidate(FALSE); }
    // Replaces the version of C_Scene, so commands go to the strip's menu and are not noted here.
    // LOWORD leaves out the notification code.
    BOOL OnCommand(WPARAM wParam, LPARAM) override
    {
        mStrip.OnMenuCommand(LOWORD(wParam));
        return TRUE;
    }

    C_Gui_TabControl mStrip{*this, *this};
    std::vector<std::unique_ptr<C_Page>> mPages;
    int32_t mCount = 0;
};

// --- Lists and calendars that drop down ---

class C_Lists : public C_Scene, public I_Gui_DropListOwner
{
public:
    // The focus goes to the scene, whose key handlers pass the keys on to the list.
    explicit C_Lists(Dice& dice)
        : C_Scene(dice)
    {
        AddItems();
        SetFocus();
    }
    void Change() override
    {
        // A closed list gets opened by the same code as for a press by the user, at a random
        // place.
        if (!mList.IsOpen()) {
            OnLButtonDown(0, AnyPlace());
            return;
        }
        // The list may have become shorter while it is open. ShowNewItems follows at once, because
        // GetItemText uses the index it gets without checking it.
        AddItems();
        Tell("shown ", mList.ShowNewItems());
        Tell("highlighted ", mList.GetHighlighted());
    }

    bool IsClosed() const override { return !mList.IsOpen(); }

private:
    void AddItems()
    {
        constexpr const char16_t* kCities[] = {
            u"Aachen", u"Berlin", u"Bern", u"Bonn", u"Dresden", u"Essen", u"Ulm", u"Wien", u"A city with a long name"};
        for (int count = mDice.UpTo(7); count > 0; --count) {
            // The place can equal the size, which inserts at the end. With nine items one is
            // removed instead, at place % 8: place 9 removes item 1. So the list grows to nine at
            // most.
            const int place = mDice.UpTo(mItems.size() + 1);
            if (mItems.size() > 8)
                mItems.erase(mItems.begin() + place % 8);
            else
                mItems.insert(mItems.begin() + place, mDice.Pick(kCities));
        }
    }
    int32_t GetItemCount() const override { return static_cast<int32_t>(mItems.size()); }
    C_StringU GetItemText(int32_t index) const override { return mItems[static_cast<size_t>(index)]; }
    void OnItemChosen(int32_t index) override { Tell("chosen ", index); }
    void OnListClosed() override { Tell("closed"); }
    // An odd x lets the press through, an even one doesn't, so both answers occur without a draw.
    bool LetsPressThrough(const POINT& point) override { return point.x % 2; }
    void DrawItemPicture(HDC dc, int32_t index, const POINT& place) const override
    {
        if (C_GDIImage* image = GetThreadImageRepresentation(100 + index % 2))
            image->Draw(dc, place.x, place.y);
    }
    void OnListResized(const SIZE& size) override { Tell("width ", size.cx); }
    void OnLButtonDown(UINT, CPoint point) override
    {
        // The members are initialised in the order written, which also fixes the order of the
        // draws for the colours and the rows.
        S_DropListLook look{.font = Font(),
                            .fore = AnyColour(mDice),
                            .back = AnyColour(mDice),
                            .frame = AnyColour(mDice),
                            .rows = mDice.Between(1, 8)};
        // 18 pixels hold picture 100, which is 16 wide, and picture 101, which is 12 wide;
        // DrawItemPicture uses these two in turn.
        look.pictureWidth = Maybe() ? 0 : 18;
        look.opensByClick = Maybe();
        if (mDice.OneIn(3))
            look.size = {mDice.Between(40, 200), mDice.Between(30, 120)};
        const RECT anchor{point.x, point.y, point.x + mDice.Between(30, 150), point.y + 20};
        Tell("opened ", mList.Open(anchor, look, Maybe()));
        // The texts differ in what they can match: "Be" begins both Berlin and Bern, "ulm" differs
        // from Ulm in case, "Bernau" is longer than Bern, and "x" begins no city.
        if (Maybe())
            Tell("found ",
                 mList.ShowText(mDice.Pick(std::initializer_list<const char16_t*>{u"Be", u"ulm", u"Bernau", u"x"})));
    }
    void OnKeyDown(UINT key, UINT, UINT) override
    {
        if (!mList.IsOpen())
            return;
        // Several keys stand for calls that the test wants to reach. Delete, for example, has
        // nothing to do with deleting and hands the list a fixed rectangle to follow.
        switch (key) {
        case VK_UP: mList.MoveHighlight(-1); break;
        case VK_DOWN: mList.MoveHighlight(1); break;
        case VK_NEXT: mList.MoveHighlight(mList.GetPage()); break;
        case VK_HOME: mList.Highlight(0); break;
        case VK_END: mList.Highlight(-1); break;
        case VK_RETURN: mList.Close(); break;
        case VK_DELETE: mList.Follow({20, 30, 100, 50}); break;
        default: break;
        }
        Tell("highlighted ", mList.GetHighlighted());
    }
    void OnChar(UINT character, UINT, UINT) override
    {
        if (mList.IsOpen())
            Tell("typed " + std::to_string(mList.TypeAhead(static_cast<char16_t>(character))) + ' ' +
                 Utf8FromWide(mList.GetTypedText().GetView()));
    }
    BOOL OnMouseWheel(UINT, SHORT delta, CPoint) override
    {
        if (mList.IsOpen())
            mList.Wheel(delta);
        return TRUE;
    }

    std::vector<C_StringU> mItems;
    C_Gui_DropList mList{*this};
};

class C_Calendars : public C_Scene, public I_Gui_DropCalendarOwner
{
public:
    explicit C_Calendars(Dice& dice)
        : C_Scene(dice)
    {
        SetFocus();
        mBeginsWithSunday = Maybe();
        ChangeLook();
    }
    void Change() override
    {
        // The look changes on each call, whether the calendar is open or not. A closed one is then
        // opened, and an open one gets another date half the time.
        ChangeLook();
        if (!mCalendar.IsOpen())
            OnLButtonDown(0, AnyPlace());
        else if (Maybe())
            mCalendar.SelectDate(AnyDate());
        Tell("pages ", mCalendar.CountPages());
    }

    bool IsClosed() const override { return !mCalendar.IsOpen(); }

private:
    // 2024 is a leap year, so the 29th exists in each month. Adding a year to 29 February 2024
    // leads to a day that 2025 lacks, which PlusYears has to settle.
    C_Date AnyDate() { return C_Date::FromYmd(2024, mDice.Between(1, 12), 29).PlusYears(mDice.UpTo(3)); }
    void ChangeLook()
    {
        // A reference to the calendar's own look, so the draws take effect without a setter.
        S_CalendarLook& look = mCalendar.GetLook();
        look.days = AnyColour(mDice);
        look.caption = AnyColour(mDice);
        look.captionBack = AnyColour(mDice);
        look.hasWeekNumbers = Maybe();
    }
    const C_LaenderCache_Eintrag& GetCalendarCountry() const override { return C_LaenderCache_Eintrag::GetBuiltin(); }
    bool BeginsWithSunday() const override { return mBeginsWithSunday; }
    void OnDayChosen(const C_Date& date) override { Tell("day ", date.ToPacked()); }
    // Shares the flag for the first day of the week. It is drawn once, so this answer stays the
    // same for the whole session.
    bool LetsPressThrough() const override { return mBeginsWithSunday; }
    void OnLButtonDown(UINT, CPoint point) override
    {
        const C_Date date = AnyDate();
        // A third of y keeps the field near the top: y = 210 gives 70 to 90 and leaves 130 of the
        // 220 pixels below it for the calendar.
        const RECT anchor{point.x, point.y / 3, point.x + 80, point.y / 3 + 20};
        Tell("opened ", mCalendar.Open(anchor, date, Font()));
    }
    void OnKeyDown(UINT key, UINT, UINT) override
    {
        if (mCalendar.IsOpen())
            Tell("key ", mCalendar.HandleKey(key));
    }

    C_Gui__DateTimeKalenderControl mCalendar{*this};
    bool mBeginsWithSunday = false;
};

// A form that drops down under a field.
class C_DropForms : public C_Scene, public I_Gui__ComboLBoxDialog
{
public:
    explicit C_DropForms(Dice& dice)
        : C_Scene(dice)
    {
        SetFocus();
    }
    // An open form is either placed again, for which GetDropDownPlacement gives a new size, or
    // closed. A closed one is opened.
    void Change() override
    {
        if (IsClosed())
            OnLButtonDown(0, AnyPlace());
        else
            Maybe() ? mDialog->RepositionDropDown() : mDialog->EndUnfolding();
    }

    // The dialog object stays in mDialog after its window has gone, so the pointer alone doesn't
    // tell whether the form is open.
    bool IsClosed() const override { return !mDialog || !mDialog->m_hWnd; }

private:
    void GetDropDownPlacement(RECT& field, SIZE& size) override
    {
        field = mField;
        // Drawn anew for each request, so the number of requests also influences the rest of the
        // session.
        size = {mDice.Between(20, 150), mDice.Between(20, 90)};
    }
    // Takes the form back into the scene and hides it. Windows destroys child windows together
    // with their parent, so a form left in the drop-down would go with it and could not be used
    // for the next opening.
    void OnDropDownClosed() override
    {
        Tell("closed");
        platform::SetParent(mForm.m_hWnd, m_hWnd);
        mForm.ShowWindow(SW_HIDE);
    }
    bool ClosesWith(const MSG& key) override { return key.wParam == VK_RETURN; }
    bool IsList() const override { return mField.left % 2; }
    void OnLButtonDown(UINT, CPoint point) override
    {
        // An open dialog must stay, because the assignment to mDialog below would destroy it while
        // its window is in use.
        if (mDialog && mDialog->m_hWnd)
            return;
        // Created at the first opening and used again later, as long as its window exists.
        if (!mForm.m_hWnd)
            mForm.CreateEx(0, WC_EDIT, u"form", WS_CHILD, 0, 0, 10, 10, m_hWnd, 3);
        mField = {point.x, point.y, point.x + 60, point.y + 20};
        mDialog = std::make_unique<C_Gui__ComboLBoxDialog>(*this, mDice.Between(1, 4));
        // One colour is drawn before the call and the other within it, so the frame gets its draw
        // first.
        const COLORREF frame = AnyColour(mDice);
        Tell("opened ", mDialog->ShowDropDown(*this, mForm.m_hWnd, frame, AnyColour(mDice)));
    }

    CWnd mForm;
    RECT mField{};
    std::unique_ptr<C_Gui__ComboLBoxDialog> mDialog;
};

// --- Fields ---

class C_Fields : public C_Scene
{
public:
    explicit C_Fields(Dice& dice)
        : C_Scene(dice)
    {
        // The vertical position also serves as the control's id, so the three lines get the ids
        // 10, 60 and 110. Placement and caret are chosen before the window is created. The width
        // has a statement of its own, which puts its draw before that of the height.
        const auto create = [&](C_Gui_EditLineBase& line, int y) {
            constexpr DWORD kStyles[] = {0, 0, ES_READONLY, ES_RIGHT, ES_CENTER, WS_BORDER, WS_DISABLED};
            line.SetVerticalPlacement(dice.Pick(std::initializer_list<int32_t>{
                C_Gui_EditLineBase::kTop, C_Gui_EditLineBase::kCentre, C_Gui_EditLineBase::kBottom}));
            line.SetOwnCaret(dice.OneIn(2));
            const DWORD style = WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL | dice.Pick(kStyles);
            const int width = dice.Between(40, 250);
            line.CreateEx(0, u"EDIT", u"", style, 10, y, width, dice.Between(14, 40), m_hWnd, static_cast<UINT>(y));
            line.SetFont(Font());
        };
        create(mText, 10);
        create(mNumber, 60);
        create(mAmount, 110);
        mDate.CreateLine(*this, 4, dice.OneIn(2));
        mDate.SetWindowPos(0, 10, 160, dice.Between(60, 250), 24, SWP_NOZORDER | SWP_SHOWWINDOW);
        mDate.SetFont(Font());
        // Gives the fields some formats and values before the user begins. The notes of these
        // eight calls come out with the first report.
        for (int i = 0; i < 8; ++i)
            Change();
        mText.SetFocus();
    }
    void Change() override
    {
        constexpr const char16_t* kMasks[] = {u"", u"", u"###-##", u"##.##.####", u"XXX", u"*", u"^A##"};
        constexpr const char16_t* kNumbers[] = {u".#(10).##", u"#", u"0###", u"#.", u"#.ZZ", u"+#().#"};
        constexpr const char16_t* kDates[] = {u"dd.MM.yyyy", u"dddd, d. MMMM yyyy", u"HH:mm", u"dd.MM.yy HH:mm:ss",
                                              u"MM/yyyy",    u"yyyy-MM-dd"};
        // Gives 0 to 11; the final else handles 11. Each call changes one thing and then notes the
        // state of all four fields, so effects on another field show as well.
        const int what = mDice.UpTo(12);
        if (what == 0) {
            mText.SetFormat(mDice.Pick(kMasks));
        } else if (what == 1) {
            const C_StringU value = mDice.Pick(
                std::initializer_list<const char16_t*>{u"", u"123", u"12 -45", u"abc \u00E4", u"24.12.2024"});
            mText.SetValueText(value, mDice.Between(-1, 3));
        } else if (what == 2) {
            C_Format format;
            const C_StringU name = mDice.Pick(kNumbers);
            format.Set(name, mDice.OneIn(3) ? "km" : "", &C_LaenderCache_Eintrag::GetBuiltin());
            mNumber.SetFormat(format);
        } else if (what == 3) {
            // Eighths have an exact binary form: -9999 / 8.0 is -1249.875, which the six decimals
            // of std::to_string show without rounding. The quarters for the amount below work the
            // same way.
            mNumber.SetValue(mDice.Between(-9999, 9999) / 8.0);
        } else if (what == 4) {
            C_CurrencyFormat format;
            format.decimals = mDice.UpTo(4);
            format.groupSeparator = Maybe() ? u'.' : u'\0';
            format.negativePattern = mDice.UpTo(16);
            if (Maybe())
                format.negativeColour = 0x0000FF;
            if (Maybe())
                format.backgroundColour = 0xE0F0E0;
            mAmount.SetFormat(format);
        } else if (what == 5) {
            mAmount.SetValue(mDice.Between(-9999, 9999) / 4.0);
        } else if (what == 6) {
            mDate.SetFormat(mDice.Pick(kDates));
        } else if (what == 7) {
            // The hour is drawn before the day; as two arguments of one call they would have no
            // fixed order. 29 February exists in 2024.
            const int32_t hour = mDice.UpTo(24);
            mDate.SetValue(C_DateTime(C_Date::FromYmd(2024, 2, mDice.Between(1, 29)), hour, 5, 30000));
        } else if (what == 8) {
            mNumber.SetOverrideText(mDice.OneIn(3), u"*****");
        } else if (what == 9) {
            mDate.ShowUpDown(Maybe());
        } else if (what == 10) {
            mText.NoteTyping();
            mText.ShowTypedText(u"other");
            mText.GoOnTyping();
        } else {
            // Keeps the place in the former text, replaces the value by 7 and goes back. The
            // former text may have been longer, so the place can lie beyond the new one.
            const C_Gui_EditLineBase::S_Place place = mNumber.GetPlace();
            mNumber.SetValue(7);
            mNumber.GoTo(place);
        }
        Tell("text " + Utf8FromWide(mText.BuildDisplayText(Maybe()).GetView()));
        // Only a NaN differs from itself. It is noted as -0.5, because the text that
        // std::to_string makes of a NaN varies between systems.
        Tell("number " + std::to_string(mNumber.GetValue() == mNumber.GetValue() ? mNumber.GetValue() : -0.5));
        Tell("amount " + std::to_string(mAmount.GetValue() == mAmount.GetValue() ? mAmount.GetValue() : -0.5));
        const C_DateTime date = mDate.GetValue(), former = mDate.GetFormerValue();
        Tell("date ", date.ToPacked());
        Tell("time ", date.ToPackedTime());
        Tell("former ", former.ToPacked());
        Tell("date " + Utf8FromWide(mDate.GetShownText().GetView()));
    }

private:
    template <class Line> struct C_Widget : Line
    {
        // With the ids 10, 60 and 110 the remainders are 1, 0 and 2, so the number field is the
        // one that doesn't select its text on focus. The prefix this-> is needed because the base
        // class is a template parameter.
        bool IsSelectAllOnFocus() const override { return this->GetDlgCtrlID() % 3; }
        // The style is the condition, so just the lines that drew WS_BORDER get insets, with four
        // different values that would reveal swapped sides.
        std::optional<RECT> GetNonClientInsets() const override
        {
            return this->GetStyle() & WS_BORDER ? std::optional(RECT{3, 1, 5, 2}) : std::nullopt;
        }
    };
    struct C_DateLine : C_Gui__DateTimePickerEditline
    {
        const C_LaenderCache_Eintrag& GetDateCountry() const override { return C_LaenderCache_Eintrag::GetBuiltin(); }
    };

    C_Widget<C_Gui_MaskEditline> mText;
    C_Widget<C_Gui_NumEditline> mNumber;
    C_Widget<C_Gui_CurrencyEditline> mAmount;
    C_DateLine mDate;
};

// --- Menus ---

class C_Menus : public C_Scene, public I_Gui_StandaloneMenuListener
{
public:
    // The source menu has to be filled before the bar takes it and before it is converted into the
    // popup. ChangeItems then works on the items, and the first Change sets the colours.
    explicit C_Menus(Dice& dice)
        : C_Scene(dice)
    {
        mSource = CreateMenu();
        Fill(mSource, 0);
        mBar.CreateBar(m_hWnd, 7);
        // Gives the ids 100 to 104, and 104 is not among the four pictures of the thread: command
        // 9 gets 104, command 10 gets 100. The popup below counts from 99, so there the odd one is
        // 99.
        mBar.SetMenu(mSource, !mDice.OneIn(4), [](UINT command) { return 100 + static_cast<int32_t>(command % 5); });
        mBar.SetWindowPos(0, 0, 0, mDice.Between(60, 290), 2 * C_Gui__MenuBar::GetRowHeight(), SWP_NOZORDER);
        mMenu->CreatePopupMenu();
        ConvertToBitmapMenu(
            nullptr, [](UINT command) { return 99 + static_cast<int32_t>(command % 5); }, mSource, *mMenu);
        ChangeItems();
        Change();
    }
    // The bar goes first, as it shows mSource. DestroyMenu also destroys the submenus that Fill
    // attached. The palette is set outside this object and would otherwise reach the next scene.
    ~C_Menus() override
    {
        mBar.DestroyWindow();
        DestroyMenu(mSource);
        SetMenuPalette({});
    }
    void Change() override
    {
        const COLORREF text = AnyColour(mDice), background = AnyColour(mDice);
        // One case in three takes the default colours; the rest is split evenly, so all three
        // kinds are equally frequent.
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
        // Half the time the popups get the palette of the bar, otherwise the default one, so the
        // two also appear with different colours.
        SetMenuPalette(Maybe() ? colours.menus : S_MenuPalette());
        // 4 and 5 leave the bar as it is, so that colours also change while a menu or the keyboard
        // mode is active.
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
    // Calls itself for submenus, at most two levels below the top. The top has 3 to 6 entries and
    // a popup in every second draw; deeper menus have 1 to 6 entries and fewer popups.
    void Fill(HMENU menu, int depth)
    {
        constexpr const char16_t* kTexts[] = {u"&File", u"&Edit^Ctrl+E",   u"Save &all\tF12",
                                              u"Plain", u"Something long", u"&Quit"};
        for (int count = mDice.Between(depth ? 1 : 3, 6); count > 0; --count) {
            constexpr UINT kFlags[] = {0, 0, 0, MF_DISABLED, MF_CHECKED, MF_DISABLED | MF_CHECKED};
            const UINT flags = mDice.Pick(kFlags);
            // Flags and text are drawn even when the entry turns out to be a separator, so a
            // separator uses up these draws too.
            const char16_t* const text = mDice.Pick(kTexts);
            if (mDice.OneIn(6)) {
                AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
            } else if (depth < 2 && mDice.OneIn(depth ? 4 : 2)) {
                const HMENU below = CreatePopupMenu();
                Fill(below, depth + 1);
                AppendMenu(menu, MF_POPUP | flags, below, text);
            } else {
                // The counter runs on through all levels, so each command has a number of its own,
                // beginning with 1.
                AppendMenu(menu, MF_STRING | flags, static_cast<UINT>(++mCommand), text);
            }
        }
    }
    void ChangeItems()
    {
        for (C_Gui__BmpMenuItem* item : mItems) {
            // The exclusive or switches the flag to its opposite and leaves the other state bits
            // alone.
            if (mDice.OneIn(4))
                item->state ^= C_Gui__BmpMenuItem::kImageAtOwnSize;
            if (mDice.OneIn(3))
                item->description = u"Says more about it";
            if (mDice.OneIn(3))
                item->disabledGraphicId = C_PictureThread::AnyId(mDice);
        }
        // Comes after the loop, which writes into the items without telling the menu.
        mMenu->RefreshStates();
    }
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
    // The excluded rectangle has its lower right corner at the mouse: for 100, 50 it spans 80, 40
    // to 100, 50. The flags are drawn before the choice whether to exclude at all.
    void Track(CPoint point)
    {
        const RECT exclude{point.x - 20, point.y - 10, point.x, point.y};
        const UINT flags = Maybe() ? 0U : TPM_RIGHTALIGN;
        mMenu->Track(flags, point, this, Maybe() ? &exclude : nullptr);
    }
    // The menu code sees each message first, and what it doesn't handle goes on to the scene.
    // Without this order the scene could answer messages meant for the drawing of the menus.
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override
    {
        return HandleBmpMenuMessage(message, wParam, lParam, *result) ||
               C_Scene::OnWndMsg(message, wParam, lParam, result);
    }

    HMENU mSource = 0;
    int mCommand = 0;
    C_Gui__BmpMenuItemList mItems;
    // MakeMenu uses mItems and the dice, so mItems must stay declared above this line to be built
    // earlier.
    std::unique_ptr<C_Gui__BmpMenuBase> mMenu = MakeMenu();
    C_Gui__MenuBar mBar{this};
};

// --- Scrolling ---

class C_Views : public C_Scene
{
public:
    explicit C_Views(Dice& dice)
        : C_Scene(dice)
    {
        constexpr C_Gui_ScrollView::ScrollBarKind kKinds[] = {
            C_Gui_ScrollView::ScrollBarKind::Own, C_Gui_ScrollView::ScrollBarKind::Sibling,
            C_Gui_ScrollView::ScrollBarKind::Sibling, C_Gui_ScrollView::ScrollBarKind::Unseen};
        // Set before the window is created, because OnScrolled uses the pointer without checking
        // it.
        mView->scene = this;
        mView->SetScrollBarKind(dice.Pick(kKinds));
        mView->CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, 10, 10,
                        dice.Between(80, 280), dice.Between(80, 200), m_hWnd, 0);
        mView->SetFocus();
        mView->SetScrollSizes({1000, 500});
        // A child of the view and not of the scene, so that the view has a real window on its
        // content as well as painted boxes.
        mChild.CreateEx(0, WC_BUTTON, u"inside", WS_CHILD | WS_VISIBLE, 40, 50, 60, 20, mView->m_hWnd, 5);
    }
    void Change() override
    {
        switch (mDice.UpTo(6)) {
        case 0: {
            // Both totals start at 0, so the content can be smaller than the view and leave
            // nothing to scroll.
            const SIZE total{mDice.Between(0, 1200), mDice.Between(0, 900)}, page{mDice.UpTo(200), mDice.UpTo(100)};
            mView->SetScrollSizes(total, page, {mDice.UpTo(20), mDice.UpTo(20)});
            break;
        }
        // Asks for places before the start and beyond the end too: with the first height of 500, a
        // y of 900 lies outside. The position noted below is read back from the view, not taken
        // from the request.
        case 1: mView->ScrollToPosition({mDice.Between(-10, 900), mDice.Between(-10, 900)}); break;
        case 2: {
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
        // Packs two answers into one number: 1 for horizontal, 2 for vertical, 3 for both and 0
        // for neither.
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
        // Draws a diagonal of boxes, the last at 1180, 649. Each has its own colour, so a wrong
        // offset changes the pixels. The highest colour byte reaches 4 * 59 = 236, so no byte runs
        // over into the next.
        void OnDraw(CDC* dc) override
        {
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
    // Sees the messages for the child windows too, which the mouse handlers of the scene would
    // miss. FALSE lets them go on to their window.
    BOOL PreTranslateMessage(MSG* message) override
    {
        if (message->message == WM_MOUSEMOVE || message->message == WM_MOUSELEAVE || message->message == WM_LBUTTONUP)
            C_Gui_SiblingBars::FollowMouse();
        return FALSE;
    }

    C_Content* const mView = new C_Content; // deletes itself with its window
    CWnd mChild;
};

// --- Tips ---

class C_Tips : public C_Scene, public C_Gui_TooltipLister
{
public:
    explicit C_Tips(Dice& dice)
        : C_Scene(dice)
    {
        // Neighbours overlap by 10 pixels each way: tool 0 ends at 80, 60 and tool 1 begins at 70,
        // 50. So the mouse can pass from one to the next without leaving the tools.
        for (int i = 0; i < 4; ++i) {
            mTools[i].CreateEx(0, WC_BUTTON, u"tool", WS_CHILD | WS_VISIBLE, 10 + 60 * i, 20 + 30 * i, 70, 40, m_hWnd,
                               static_cast<UINT>(i + 1));
            AddTool(i);
        }
    }
    void Change() override
    {
        // Both waits are longer than the 200 of GetTipDelay, so a tip has time to appear.
        Screen().Move(AnyPlace()).Wait(mDice.OneIn(4) ? 1000 : 250); // tips come while the mouse rests
        switch (mDice.UpTo(8)) {
        case 0: {
            // Place, text and the last option are drawn one after the other, in an order that the
            // language fixes.
            const POINT place = AnyPlace();
            const C_StringU text = AnyText();
            mTip.ShowTipAt(text, place, Maybe());
            break;
        }
        case 1: mTip.SetBalloonLayout(Maybe()); break;
        case 2: mTip.SetHidesOnKey(Maybe()); break;
        // May name a tool that was already removed, just as the next case may add one that is
        // still there, perhaps with another behaviour.
        case 3: Tell("removed ", mTip.RemoveTool(mTools[mDice.UpTo(4)].m_hWnd)); break;
        case 4: AddTool(mDice.UpTo(4)); break;
        case 5: mAllowed = !mDice.OneIn(4); break;
        case 6: mTip.HideTip(); break;
        default: break;
        }
        Tell("shown ", mTip.IsShown());
    }

private:
    void AddTool(int tool)
    {
        constexpr uint32_t kBehaviours[] = {
            0, 0, kTipRestarts, kTipStaysInside, kTipStaysUnderMouse, kTipNeverEnds, kTipStaysInside | kTipNeverEnds};
        mTip.AddTool(mTools[tool].m_hWnd, mDice.Pick(kBehaviours));
    }
    // The texts range from an empty one to several tags and a line break. The id in the img tag,
    // 102, is one of the thread's pictures and comes back through GetTipImage.
    C_StringU AnyText()
    {
        return mDice.Pick(std::initializer_list<const char16_t*>{
            u"", u"Tea", u"<b>Fresh</b><br>every <ct=0x0000b0>morning", u"<bg=0xC0F0F0><bg_b=0x90D0D0><img=102>picture",
            u"<mg_x=12><mg_y=9><bd=0xFF>one\ntwo"});
    }
    HWND GetTipParent() const override { return m_hWnd; }
    // Draws a new text for each request, so the number of times the tip asks is part of what the
    // recorded outcome depends on.
    C_StringU GetTipText(HWND) override { return AnyText(); }
    C_GDIImage* GetTipImage(int32_t id, const SIZE&) override { return GetThreadImageRepresentation(id); }
    C_StringU GetTipPrefix() const override { return mAllowed ? u"" : u"<i>"; }
    bool AreTipsAllowed() const override { return mAllowed; }
    UINT GetTipDelay() const override { return 200; }
    UINT GetAutoPopTime() const override { return 900; }
    void CompleteTip(S_ToolTipInfo& tip, const POINT&) override
    {
        tip.textPlace = mDice.Pick(std::initializer_list<UINT>{DT_TOP, DT_VCENTER, DT_BOTTOM});
        tip.iconPlace = mDice.Pick(std::initializer_list<UINT>{DT_TOP, DT_VCENTER, DT_BOTTOM});
        if (mDice.OneIn(3))
            tip.icon = LoadImage(0, kQuestionIcon, IMAGE_ICON, 32, 32, 0);
        if (mDice.OneIn(3))
            tip.corner = CPoint(mDice.UpTo(250), 40);
    }
    // The tip has to follow the mouse over the tools, whose messages go to their own windows. They
    // are passed on here before that, and FALSE lets them arrive.
    BOOL PreTranslateMessage(MSG* message) override
    {
        mTip.RelayEvent(*message);
        return FALSE;
    }

    bool mAllowed = true;
    CWnd mTools[4];
    // Declared after the tools and therefore destroyed before them.
    C_Gui_ToolTip mTip{*this};
};

// --- Bands of buttons, here as a ribbon ---

class C_Bands : public C_Scene
{
public:
    explicit C_Bands(Dice& dice)
        : C_Scene(dice)
        , mBand(*this)
    {
        mBand.CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 0, 10, dice.Between(60, 300), 95, m_hWnd, 1);
        // Gives the band its first buttons; until then it has none.
        Change();
    }
    void Change() override
    {
        if (mDice.OneIn(3))
            mBand.SetWindowPos(0, 0, 10, mDice.Between(60, 300), 95, SWP_NOZORDER);
        mBand.ChangeButtons();
    }

private:
    class C_Ribbon : public C_Gui_ButtonBand
    {
    public:
        explicit C_Ribbon(C_Bands& scene)
            : mScene(scene)
        {
        }
        void ChangeButtons()
        {
            Dice& dice = mScene.mDice;
            // Buttons that stay after the resize keep their other fields; those set in the loop
            // are drawn again for all of them.
            mButtons.resize(static_cast<size_t>(dice.Between(1, 8)));
            for (C_RBButtonInfo& button : mButtons) {
                button.kind = static_cast<C_RBButtonInfo::Kind>(dice.UpTo(6));
                button.isHidden = dice.OneIn(8);
                button.isChecked = dice.OneIn(4);
                button.opensMenu = dice.OneIn(3);
                button.caption = dice.Pick(kCaptions);
            }
            // The places belong to the former buttons, so they are computed again once the new
            // ones are complete.
            LayOut();
        }

    private:
        int32_t GetButtonCount() const override { return static_cast<int32_t>(mButtons.size()); }
        S_BandButton& GetButton(int32_t index) override { return mButtons[static_cast<size_t>(index)]; }
        // Lines can't be used, nor can the buttons 3 and 7, so a band of four or more buttons
        // contains at least one that is not usable.
        bool IsUsable(int32_t index) const override
        {
            const C_RBButtonInfo& button = mButtons[static_cast<size_t>(index)];
            return !button.IsLine() && index % 4 != 3;
        }
        bool OpensMenu(int32_t index) const override
        {
            // A negative index is answered before the vector is touched, where it would turn into
            // a huge position.
            return index >= 0 && mButtons[static_cast<size_t>(index)].opensMenu;
        }
        void PlaceButtons(SIZE) override { mRenderer.LayOut(mButtons); }
        void PaintBand(HDC dc) override
        {
            FillSolid(dc, ClientRect(), 0xF0F0F0);
            for (int32_t i = 0; i < GetButtonCount(); ++i) {
                if (!IsInSight(i))
                    continue;
                const C_RBButtonInfo& button = mButtons[static_cast<size_t>(i)];
                using Light = C_RibbonRenderer::Light;
                // Button 4 asks for id 104, which is not among the thread's four pictures. Pressed
                // is tested before lit, so a button that is both shows the pressed look.
                mRenderer.DrawButton(dc, button, GetThreadImageRepresentation(100 + i % 5), IsUsable(i),
                                     IsPressed(i) ? Light::ArrowOnly
                                     : IsLit(i)   ? Light::Whole
                                                  : Light::Off);
            }
        }
        void PaintMoreButton(HDC dc, const RECT& rect) override
        {
            FillSolid(dc, rect, IsLit(kMoreButton) ? 0x90D0F0 : 0xC0C0C0);
            DrawDownArrow(dc, rect, 0);
        }
        void OnButtonPressed(int32_t index) override { mScene.Tell("pressed ", index); }
        void OnMenuWanted(int32_t index) override
        {
            mScene.Tell("menu ", index);
            // Notes the right edge on the screen, which ties the request for a menu to the layout
            // at that moment.
            mScene.Tell("at ", GetButtonScreenRect(index).right);
        }

        C_Bands& mScene;
        std::vector<C_RBButtonInfo> mButtons;
        C_RibbonRenderer mRenderer{{.background = 0xF0F0F0,
                                    .highlight = 0x90D0F0,
                                    .checked = 0xC0E0FF,
                                    .font = Font(),
                                    .smallFont = Font(),
                                    .padding = 2}};
    };

    C_Ribbon mBand;
};

class C_Dialogs : public C_Scene
{
public:
    // Hides the constant of C_Scene and doesn't replace it: Play reads this one for the monitor,
    // while the base constructor still makes a window of 300 by 220. So the dialogs have more room
    // than the scene.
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
            // Declared before the dialog, which is destroyed first. The choice is a pointer into
            // this vector, so subtracting data() gives its index, and a null pointer is noted as
            // -1.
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

// Stage, monitor and answers come before the scene, whose constructor already creates windows. The
// objects are destroyed in reverse order, so the user goes before the scene and the scene before
// the application.
template <class Scene> std::string Play(uint32_t seed)
{
    const TestStage stage(true);
    SetMonitors({{Scene::kScreen, Scene::kScreen}});
    CWinApp application;
    Answers().LetBoxesAppear();
    Dice dice(seed);
    Scene scene(dice);
    platform::RandomUser user(
        seed,
        [&] {
            const auto look = [] {
                const std::vector<uint32_t> pixels = Screen().Pixels();
                return DigestOf(pixels.data(), pixels.size() * sizeof pixels[0]) + ' ';
            };
            std::string seen = look() + scene.TakeHeard();
            // The dice are thrown only when nothing is closed, because || stops at the first true.
            // The second digest separates the effect of Change from that of the user's step.
            if (scene.IsClosed() || dice.OneIn(3)) {
                scene.Change();
                seen += look() + scene.TakeHeard();
            }
            return seen;
        },
        25);
    return user.Work();
}

// The name is the key under which outcomes are stored, so renaming a scene detaches it from its
// record. With 30 seeds for eleven scenes and 6 for the dialogs, 336 sessions are played.
constexpr struct
{
    const char* name;
    std::string (*play)(uint32_t seed);
    uint32_t count = 30;
} kScenes[] = {
    {"buttons", Play<C_Buttons>},     {"check boxes", Play<C_CheckBoxes>},
    {"tabs", Play<C_Tabs>},           {"lists", Play<C_Lists>},
    {"calendars", Play<C_Calendars>}, {"drop-down forms", Play<C_DropForms>},
    {"fields", Play<C_Fields>},       {"menus", Play<C_Menus>},
    {"views", Play<C_Views>},         {"tool tips", Play<C_Tips>},
    {"bands", Play<C_Bands>},         {"dialogs", Play<C_Dialogs>, 6},
};

class RandomWidgets : public testing::TestWithParam<size_t>
{
};

TEST_P(RandomWidgets, BehaveAsBefore)
{
    const auto& [name, play, count] = kScenes[GetParam()];
    // Seeds start at 1, which gives keys like "tabs 7". The inner parentheses matter: name is a
    // plain pointer, and name + ' ' would move it by 32 characters.
    for (uint32_t seed = 1; seed <= count; ++seed)
        ExpectOutcome("gui/outcomes.txt", name + (' ' + std::to_string(seed)), play(seed));
}

// The end of the range is exclusive, so the parameters are the valid indexes of kScenes, and a new
// entry there is run without a change here.
INSTANTIATE_TEST_SUITE_P(All, RandomWidgets, testing::Range(size_t{0}, std::size(kScenes)));

} // namespace
} // namespace client::random_widgets
