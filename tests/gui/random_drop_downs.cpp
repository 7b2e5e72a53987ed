// Lists, calendars and forms that drop down, with random options and a random user.
#include "tests/gui/random_scene.h"

#include "base/values/country_entry.h"
#include "gui/drop_calendar.h"
#include "gui/drop_dialog.h"
#include "gui/drop_list.h"

namespace client::random_widgets {
namespace {

// Three scenes let dice play the user of a drop-down list, a calendar and a form, and note through
// Tell what happens. Each scene is also the owner of its control, so calls run both ways: the
// scene opens and drives the control, while the control asks the scene for items, country or
// placement and reports choices or closing. Change makes one random step from outside and opens
// the control if it is closed. Random choices come from mDice, so the order of the draws is part
// of the behaviour.
class C_Lists : public C_Scene, public I_Gui_DropListOwner
{
public:
    explicit C_Lists(Dice& dice)
        : C_Scene(dice)
    {
        AddItems();
        SetFocus();
    }
    void Change() override
    {
        if (!mList.IsOpen()) {
            OnLButtonDown(0, AnyPlace());
            return;
        }
        // The items change under an open list. ShowNewItems comes after that, and the highlight is
        // told last because an old index may now stand for another item.
        AddItems();
        Tell("shown ", mList.ShowNewItems());
        Tell("highlighted ", mList.GetHighlighted());
    }

    bool IsClosed() const override { return !mList.IsOpen(); }

private:
    // Inserts while there are at most eight items and erases once there are nine, so the list
    // never grows beyond nine. The same city can occur several times.
    void AddItems()
    {
        constexpr const char16_t* kCities[] = {
            u"Aachen", u"Berlin", u"Bern", u"Bonn", u"Dresden", u"Essen", u"Ulm", u"Wien", u"A city with a long name"};
        for (int count = mDice.UpTo(7); count > 0; --count) {
            // The + 1 also allows a place behind the last item, and place 0 fits an empty list.
            // With nine items, place % 8 always hits an existing one: place 9 erases item 1.
            const int place = mDice.UpTo(mItems.size() + 1);
            if (mItems.size() > 8)
                mItems.erase(mItems.begin() + place % 8);
            else
                mItems.insert(mItems.begin() + place, mDice.Pick(kCities));
        }
    }
    int32_t GetItemCount() const override { return static_cast<int32_t>(mItems.size()); }
    // Has no range check, so the index must lie between 0 and GetItemCount() - 1.
    C_StringU GetItemText(int32_t index) const override { return mItems[static_cast<size_t>(index)]; }
    void OnItemChosen(int32_t index) override { Tell("chosen ", index); }
    void OnListClosed() override { Tell("closed"); }
    bool LetsPressThrough(const POINT& point) override { return point.x % 2; }
    void DrawItemPicture(HDC dc, int32_t index, const POINT& place) const override
    {
        if (C_GDIImage* image = GetThreadImageRepresentation(100 + index % 2))
            image->Draw(dc, place.x, place.y);
    }
    void OnListResized(const SIZE& size) override { Tell("width ", size.cx); }
    void OnLButtonDown(UINT, CPoint point) override
    {
        // Braced initialisers are evaluated from left to right, so these draws keep a fixed order.
        // As arguments of a function call they would not.
        S_DropListLook look{.font = Font(),
                            .fore = AnyColour(mDice),
                            .back = AnyColour(mDice),
                            .frame = AnyColour(mDice),
                            .rows = mDice.Between(1, 8)};
        look.pictureWidth = Maybe() ? 0 : 18;
        look.opensByClick = Maybe();
        if (mDice.OneIn(3))
            look.size = {mDice.Between(40, 200), mDice.Between(30, 120)};
        const RECT anchor{point.x, point.y, point.x + mDice.Between(30, 150), point.y + 20};
        Tell("opened ", mList.Open(anchor, look, Maybe()));
        if (Maybe())
            Tell("found ",
                 mList.ShowText(mDice.Pick(std::initializer_list<const char16_t*>{u"Be", u"ulm", u"Bernau", u"x"})));
    }
    void OnKeyDown(UINT key, UINT, UINT) override
    {
        if (!mList.IsOpen())
            return;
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
        // Also reached after Return has closed the list and after keys without a case of their
        // own.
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

    // Declared before mList and so destroyed after it: the items outlast the list that shows them.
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
        // One draw for the whole scene settles two answers, the first day of the week and whether
        // presses go through.
        mBeginsWithSunday = Maybe();
        ChangeLook();
    }
    void Change() override
    {
        ChangeLook();
        if (!mCalendar.IsOpen())
            OnLButtonDown(0, AnyPlace());
        else if (Maybe())
            mCalendar.SelectDate(AnyDate());
        Tell("pages ", mCalendar.CountPages());
    }

    bool IsClosed() const override { return !mCalendar.IsOpen(); }

private:
    // Day 29 exists in every month of 2024, a leap year. Adding a year to 29 February leads to a
    // year without that day, so PlusYears meets this case too.
    C_Date AnyDate() { return C_Date::FromYmd(2024, mDice.Between(1, 12), 29).PlusYears(mDice.UpTo(3)); }
    void ChangeLook()
    {
        S_CalendarLook& look = mCalendar.GetLook();
        look.days = AnyColour(mDice);
        look.caption = AnyColour(mDice);
        look.captionBack = AnyColour(mDice);
        look.hasWeekNumbers = Maybe();
    }
    const C_LaenderCache_Eintrag& GetCalendarCountry() const override { return C_LaenderCache_Eintrag::GetBuiltin(); }
    bool BeginsWithSunday() const override { return mBeginsWithSunday; }
    void OnDayChosen(const C_Date& date) override { Tell("day ", date.ToPacked()); }
    bool LetsPressThrough() const override { return mBeginsWithSunday; }
    void OnLButtonDown(UINT, CPoint point) override
    {
        const C_Date date = AnyDate();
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
    void Change() override
    {
        if (IsClosed())
            OnLButtonDown(0, AnyPlace());
        else
            Maybe() ? mDialog->RepositionDropDown() : mDialog->EndUnfolding();
    }

    // The dialog object stays after its window has gone, so both the pointer and the window handle
    // have to be checked.
    bool IsClosed() const override { return !mDialog || !mDialog->m_hWnd; }

private:
    void GetDropDownPlacement(RECT& field, SIZE& size) override
    {
        field = mField;
        size = {mDice.Between(20, 150), mDice.Between(20, 90)};
    }
    // Takes the form back from the drop-down. Windows destroys child windows along with their
    // parent, so the form has to belong to the scene again to be used for the next opening.
    void OnDropDownClosed() override
    {
        Tell("closed");
        platform::SetParent(mForm.m_hWnd, m_hWnd);
        mForm.ShowWindow(SW_HIDE);
    }
    bool ClosesWith(const MSG& key) override { return key.wParam == VK_RETURN; }
    // This and the next answer follow from where the click fell: at (21, 40) the form is a list,
    // as 21 is odd, and under glass, as 40 is divisible by 4.
    bool IsList() const override { return mField.left % 2; }
    bool IsUnderGlass() const override { return mField.top % 4 == 0; }
    void OnLButtonDown(UINT, CPoint point) override
    {
        // Assigning mDialog below destroys the former dialog, which must not happen while its
        // window is still open.
        if (mDialog && mDialog->m_hWnd)
            return;
        if (!mForm.m_hWnd)
            mForm.CreateEx(0, WC_EDIT, u"form", WS_CHILD, 0, 0, 10, 10, m_hWnd, 3);
        // Has to be set before ShowDropDown, as the placement, IsList and IsUnderGlass are all
        // answered from mField.
        mField = {point.x, point.y, point.x + 60, point.y + 20};
        mDialog = std::make_unique<C_Gui__ComboLBoxDialog>(*this, mDice.Between(1, 4));
        // Drawn in a statement of its own, because C++ leaves open which of two arguments is
        // evaluated first.
        const COLORREF frame = AnyColour(mDice);
        Tell("opened ", mDialog->ShowDropDown(*this, mForm.m_hWnd, frame, AnyColour(mDice)));
    }

    CWnd mForm;
    RECT mField{};
    // Declared last and so destroyed first, while mForm and mField still exist.
    std::unique_ptr<C_Gui__ComboLBoxDialog> mDialog;
};

TEST(RandomLists, BehaveAsBefore)
{
    ExpectScenes<C_Lists>("lists");
}

TEST(RandomCalendars, BehaveAsBefore)
{
    ExpectScenes<C_Calendars>("calendars");
}

TEST(RandomDropForms, BehaveAsBefore)
{
    ExpectScenes<C_DropForms>("drop-down forms");
}

} // namespace
} // namespace client::random_widgets
