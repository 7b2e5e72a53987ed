// A random user types into fields for texts, numbers, amounts and dates, while their formats and values change.
#include "tests/gui/random_scene.h"
#include "tests/random_rows.h"

#include "base/values/country_entry.h"
#include "gui/currency_edit.h"
#include "gui/date_edit.h"
#include "gui/masked_edit.h"
#include "gui/number_edit.h"

namespace client::random_widgets {
namespace {

class C_Fields : public C_Scene
{
public:
    explicit C_Fields(Dice& dice)
        : C_Scene(dice)
    {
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
        for (int i = 0; i < 8; ++i)
            Change();
        mText.SetFocus();
    }
    void Change() override
    {
        constexpr void (C_Fields::*kChanges[])() = {&C_Fields::ChangeText, &C_Fields::ChangeNumber,
                                                    &C_Fields::ChangeAmount, &C_Fields::ChangeDate};
        (this->*mDice.Pick(kChanges))();
        Tell("text " + Utf8FromWide(mText.BuildDisplayText(Maybe()).GetView()));
        Tell("number " + Shown(mNumber.GetValue()));
        Tell("amount " + Shown(mAmount.GetValue()));
        const C_DateTime date = mDate.GetValue(), former = mDate.GetFormerValue();
        Tell("date ", date.ToPacked());
        Tell("time ", date.ToPackedTime());
        Tell("former ", former.ToPacked());
        Tell("date " + Utf8FromWide(mDate.GetShownText().GetView()));
    }

private:
    template <class Line> struct C_Widget : Line
    {
        bool IsSelectAllOnFocus() const override { return this->GetDlgCtrlID() % 3; }
        std::optional<RECT> GetNonClientInsets() const override
        {
            return this->GetStyle() & WS_BORDER ? std::optional(RECT{3, 1, 5, 2}) : std::nullopt;
        }
    };
    struct C_DateLine : C_Gui__DateTimePickerEditline
    {
        const C_LaenderCache_Eintrag& GetDateCountry() const override { return C_LaenderCache_Eintrag::GetBuiltin(); }
    };

    void ChangeText()
    {
        constexpr const char16_t* kMasks[] = {u"", u"", u"###-##", u"##.##.####", u"XXX", u"*", u"^A##"};
        constexpr const char16_t* kTexts[] = {u"", u"123", u"12 -45", u"abc \u00E4", u"24.12.2024"};
        const int what = mDice.UpTo(3);
        if (what == 0) {
            mText.SetFormat(mDice.Pick(kMasks));
        } else if (what == 1) {
            const C_StringU value = mDice.Pick(kTexts);
            mText.SetValueText(value, mDice.Between(-1, 3));
        } else {
            mText.NoteTyping();
            mText.ShowTypedText(u"other");
            mText.GoOnTyping();
        }
    }
    void ChangeNumber()
    {
        constexpr const char16_t* kFormats[] = {u".#(10).##", u"#", u"0###", u"#.", u"#.ZZ", u"+#().#"};
        const int what = mDice.UpTo(4);
        if (what == 0) {
            C_Format format;
            const C_StringU name = mDice.Pick(kFormats);
            format.Set(name, mDice.OneIn(3) ? "km" : "", &C_LaenderCache_Eintrag::GetBuiltin());
            mNumber.SetFormat(format);
        } else if (what == 1) {
            mNumber.SetValue(mDice.Between(-9999, 9999) / 8.0);
        } else if (what == 2) {
            mNumber.SetOverrideText(mDice.OneIn(3), u"*****");
        } else {
            const C_Gui_EditLineBase::S_Place place = mNumber.GetPlace();
            mNumber.SetValue(7);
            mNumber.GoTo(place);
        }
    }
    void ChangeAmount()
    {
        if (Maybe()) {
            mAmount.SetValue(mDice.Between(-9999, 9999) / 4.0);
            return;
        }
        C_CurrencyFormat format;
        format.decimals = mDice.UpTo(4);
        format.groupSeparator = Maybe() ? u'.' : u'\0';
        format.negativePattern = mDice.UpTo(16);
        if (Maybe())
            format.negativeColour = 0x0000FF;
        if (Maybe())
            format.backgroundColour = 0xE0F0E0;
        mAmount.SetFormat(format);
    }
    void ChangeDate()
    {
        constexpr const char16_t* kFormats[] = {u"dd.MM.yyyy", u"dddd, d. MMMM yyyy", u"HH:mm", u"dd.MM.yy HH:mm:ss",
                                                u"MM/yyyy",    u"yyyy-MM-dd"};
        const int what = mDice.UpTo(3);
        if (what == 0) {
            mDate.SetFormat(mDice.Pick(kFormats));
        } else if (what == 1) {
            const int32_t hour = mDice.UpTo(24);
            mDate.SetValue(C_DateTime(C_Date::FromYmd(2024, 2, mDice.Between(1, 29)), hour, 5, 30000));
        } else {
            mDate.ShowUpDown(Maybe());
        }
    }

    C_Widget<C_Gui_MaskEditline> mText;
    C_Widget<C_Gui_NumEditline> mNumber;
    C_Widget<C_Gui_CurrencyEditline> mAmount;
    C_DateLine mDate;
};

TEST(RandomFields, BehaveAsBefore)
{
    ExpectScenes<C_Fields>("fields");
}

} // namespace
} // namespace client::random_widgets
