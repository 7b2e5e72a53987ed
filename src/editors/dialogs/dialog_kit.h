// What the dialogs of the rich-text editor are made of: fields for lengths with arrows, pages behind tabs, and messages
// about wrong values.
//
// The engine and the dialogs count lengths in twips; only the fields show other units.
#pragma once

#include "editors/dialogs/dialogs.h"

#include "base/values/country_entry.h"
#include "resources/texts/common.h"

#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/controls/list_box.h"
#include "platform/controls/static.h"
#include "platform/controls/tab.h"
#include "platform/controls/up_down.h"
#include "platform/dialog/message_box.h"
#include "platform/framework/dialog.h"

#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace client {

int32_t RoundToInt(double value); // 2.5 gives 3, -2.5 gives -2
int32_t CmToTwips(double centimetres);
int32_t PtToTwips(double points);
double TwipsToCm(int32_t twips);

// Returns the user's own country, as the server tells it.
const C_LaenderCache_Eintrag& GetOwnCountry();

// Writes two decimals as the country does; without a country with a point.
std::u16string FormatMeasure(double value, DialogCountry country);
std::optional<double> ParseMeasure(std::u16string_view text, DialogCountry country);

// --- Tables of controls ---------------------------------------------------------------------------------------------

// In a dialog with tabs, controls with numbers from kPage to 1999 stand on the first page, from 2000 to 2999 on the
// second one.
inline constexpr int kPage = 1000;
inline constexpr int kTabs = 90;
inline constexpr int kArrowsOf = 500; // added to a field's id for that of its arrows

constexpr DialogItem Label(int x, int y, int width, UiText text, int id = -1)
{
    return {id, WC_STATIC, 0, static_cast<short>(x), static_cast<short>(y + 2), static_cast<short>(width), 10, text};
}
constexpr DialogItem Control(int id, const WCHAR* kind, DWORD style, int x, int y, int width, int height,
                             UiText text = {})
{
    return {id,
            kind,
            style,
            static_cast<short>(x),
            static_cast<short>(y),
            static_cast<short>(width),
            static_cast<short>(height),
            text};
}
constexpr DialogItem Group(int x, int y, int width, int height, UiText text, int id = -1)
{
    return Control(id, WC_BUTTON, BS_GROUPBOX, x, y, width, height, text);
}
// The field's arrows must be the next control.
constexpr DialogItem Field(int id, int x, int y, int width = 48)
{
    return Control(id, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, x, y, width, 13);
}
constexpr DialogItem Arrows(int field)
{
    return Control(field + kArrowsOf, UPDOWN_CLASS, UDS_ALIGNRIGHT | UDS_AUTOBUDDY, 0, 0, 0, 0);
}
constexpr DialogItem Choices(int id, int x, int y, int width, int height = 90)
{
    return Control(id, WC_COMBOBOX, WS_TABSTOP | CBS_DROPDOWNLIST, x, y, width, height);
}
constexpr DialogItem Check(int id, int x, int y, int width, UiText text)
{
    return Control(id, WC_BUTTON, WS_TABSTOP | BS_AUTOCHECKBOX, x, y, width, 11, text);
}
constexpr DialogItem Radio(int id, int x, int y, int width, UiText text, bool isFirst = false)
{
    return Control(id, WC_BUTTON, BS_AUTORADIOBUTTON | (isFirst ? WS_TABSTOP | WS_GROUP : 0u), x, y, width, 11, text);
}
constexpr DialogItem Button(int id, int x, int y, int width, UiText text)
{
    return Control(id, WC_BUTTON, WS_TABSTOP | WS_GROUP, x, y, width, 14, text);
}
constexpr DialogItem OkButton(int x, int y, UiText text = texts::kOk)
{
    return Control(IDOK, WC_BUTTON, WS_TABSTOP | WS_GROUP | BS_DEFPUSHBUTTON, x, y, 50, 14, text);
}
constexpr DialogItem CancelButton(int x, int y)
{
    return Button(IDCANCEL, x, y, 50, texts::kCancel);
}

// --- Dialogs --------------------------------------------------------------------------------------------------------

enum class MeasureUnit : uint8_t { Centimetres, Points, Lines, Count }; // Lines: in hundredths of a line

struct S_Measure
{
    int field = 0;
    int32_t least = 0; // in the steps of the arrows: hundredths, quarters of points, or whole numbers
    int32_t most = 0;
    MeasureUnit unit = MeasureUnit::Centimetres;
};

class C_EditorDialog : public CDialog
{
public:
    C_EditorDialog(const DialogTemplate& dialog, HWND owner, DialogCountry country,
                   std::vector<S_Measure> measures = {});

    DialogCountry GetCountry() const { return &mCountry; }

protected:
    bool IsEditorThere() const;
    HWND Item(int id) const { return platform::GetDlgItem(m_hWnd, id); }
    LRESULT Ask(int id, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const
    {
        return platform::SendMessage(Item(id), message, wParam, lParam);
    }
    void Enable(int id, bool enabled); // a field together with its arrows
    bool IsChecked(int id) const { return IsDlgButtonChecked(id) == BST_CHECKED; }
    // Without a state, the things that the dialog is about differ, and they stay so.
    void ShowState(int id, std::optional<bool> state)
    {
        if (state)
            CheckDlgButton(id, *state ? BST_CHECKED : BST_UNCHECKED);
        else
            CheckDlgButton(id, BST_INDETERMINATE);
    }
    std::optional<bool> GetState(int id) const
    {
        const UINT state = IsDlgButtonChecked(id);
        return state == BST_INDETERMINATE ? std::nullopt : std::optional(state == BST_CHECKED);
    }

    // --- Fields with arrows ---

    void SetMeasure(int field, int32_t value);
    void SetUnit(const S_Measure& measure); // used when the field gets another meaning
    // Returns the field's value, even if it is outside of the limits; nothing if it is no number. A text that the user
    // has not touched gives its old value exactly.
    std::optional<int32_t> PeekMeasure(int field) const;
    // Reads the field's value, or complains if it is wrong.
    bool TakeMeasure(int field, int32_t& value);
    // Complains in the same way for fields without arrows. The bounds are in hundredths of a centimetre.
    bool ComplainAboutRange(int field, int32_t least, int32_t most, bool isNumber);
    // Shows the message and moves the focus to the field. Returns false.
    bool Complain(int field, const std::u16string& message);
    bool Refuse(int field); // the same without a message

    // --- Lists ---

    void FillChoices(int id, std::span<const UiText> texts, int chosen);
    int GetChoice(int id) const { return static_cast<int>(Ask(id, CB_GETCURSEL)); }
    void SetChoice(int id, int chosen) { Ask(id, CB_SETCURSEL, static_cast<WPARAM>(chosen)); }

    // --- Colours ---

    // Paints a field that shows a colour.
    void DrawColour(DRAWITEMSTRUCT* item, COLORREF colour) const;
    bool ChooseColour(COLORREF& colour, COLORREF first); // `first` is offered while the colour is automatic

    // --- Pages ---

    void AddPages(std::span<const UiText> titles, int first);
    int GetPage() const { return static_cast<int>(Ask(kTabs, TCM_GETCURSEL)); }
    void TurnTo(int page);
    virtual void OnPageShown() {}

    // Called for each thing that the user does to a control: BN_CLICKED, CBN_SELCHANGE, ...
    virtual void OnItem(int /*id*/, UINT /*code*/) {}
    // Called when arrows or keys have changed a value.
    virtual void OnStepped(int /*field*/) {}

    BOOL OnInitDialog() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnVScroll(UINT code, UINT position, CWnd* bar) override;
    BOOL PreTranslateMessage(MSG* message) override;

private:
    struct S_Shown
    {
        std::u16string text;
        int32_t value = 0;
    };

    const S_Measure* FindMeasure(int field) const;
    // A position counts the steps of the arrows.
    int32_t FromPosition(const S_Measure& measure, double position) const;
    double ToPosition(const S_Measure& measure, int32_t value) const;
    std::u16string ToText(const S_Measure& measure, int32_t value) const;
    void Step(const S_Measure& measure, int32_t direction);

    const HWND mOwner;
    const C_LaenderCache_Eintrag mCountry; // a copy, since the server can send other countries meanwhile
    std::vector<S_Measure> mMeasures;
    std::map<int, S_Shown> mShown;
};

} // namespace client
