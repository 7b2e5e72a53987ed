/*
 * Keeps the editor dialogs' fields, their arrows and the values behind them in step, and adds
 * helpers for files, colours, lists and tabbed pages. A value exists in three forms: the number
 * that the caller handles, the position of the arrows, and the text. SetMeasure writes text and
 * position and remembers the pair of text and value in mShown; PeekMeasure gives that value back
 * while the text is unchanged, and TakeMeasure adds limits and messages. Typing arrives in
 * OnCommand, which moves the arrows, whereas arrows and keys go through SetMeasure and end in
 * OnStepped. OnInitDialog has to run before a dialog sets values, as it gives the arrows their
 * ranges.
 */
#include "editors/dialogs/dialog_kit.h"

#include "forms/controller.h"
#include "forms/form.h"

#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "base/text/number_texts.h"
#include "resources/texts/editor_dialogs.h"
#include "services/drag_drop_edit.h"
#include "services/file_helpers.h"

#include "platform/dialog/choices.h"
#include "platform/framework/gdi_objects.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/window/input.h"
#include "platform/window/scrolling.h"

#include <algorithm>
#include <cmath>

namespace client {

namespace {

char16_t GetSeparator(DialogCountry country)
{
    return country ? country->decimalSeparator : u'.';
}

// Replaces the first occurrence only. The mark must be in the text, because replace throws
// std::out_of_range for a position of npos.
std::u16string Fill(std::u16string text, std::u16string_view mark, const std::u16string& value)
{
    return text.replace(text.find(mark), mark.size(), value);
}

} // namespace

// The stored folder replaces whatever the caller put into question.folder. A new one is stored
// only after a file was chosen, so cancelling leaves the setting alone.
bool AskForFile(FileQuestion& question, const char16_t* setting)
{
    question.folder = RegReadStringValue(kUserSettings, setting).GetView();
    if (!ChooseFile(question))
        return false;
    const C_StringU folder = GetPathDirectoryPart(C_StringU(std::u16string_view(question.path)));
    RegWriteStringValue(setting, kUserSettings, folder.GetText());
    return true;
}

const C_LaenderCache_Eintrag& GetOwnCountry()
{
    C_Client__Controller* const controller = C_Client__Controller::GetCurrent();
    // Without a controller the built-in entry serves, so a dialog gets a country in either case.
    return controller ? controller->GetCountryEntry(0) : C_LaenderCache_Eintrag::GetBuiltin();
}

// --- Lengths --------------------------------------------------------------------------------------------------------

int32_t RoundToInt(double value)
{
    const double whole = std::trunc(value);
    const double rest = value - whole;
    // The comparisons differ on purpose: a rest of exactly -0.5 does not count as down, so halves
    // go upwards on both sides of zero, while -2.6 still gives -3.
    const int up = rest >= 0.5;
    const int down = rest < -0.5;
    // Limited before the cast, because casting a double that does not fit into int32_t is
    // undefined. A typed 1e12 ends as 2147483647.
    return static_cast<int32_t>(std::clamp(whole + up - down, -2147483648.0, 2147483647.0));
}

int32_t CmToTwips(double centimetres)
{
    // The product is a double from the start, so 100 / 254 is never an integer division. 1 cm
    // gives 566.93 and thus 567.
    return RoundToInt(centimetres * kTwipsOfInch * 100 / 254);
}

int32_t PtToTwips(double points)
{
    return RoundToInt(points * 20);
}

double TwipsToCm(int32_t twips)
{
    return twips * 2.54 / kTwipsOfInch;
}

std::u16string FormatMeasure(double value, DialogCountry country)
{
    C_StringA number; // with a point, whatever the country
    number.Format("%.02f", value);
    std::u16string text;
    for (const char* c = number.GetText(); *c; ++c)
        text += *c == '.' ? GetSeparator(country) : static_cast<char16_t>(*c);
    // Small negative values would otherwise show a sign before zero: -1 twip is -0.0018 cm, which
    // is written as -0.00 and returned as 0.00.
    return text == u"-0" + std::u16string(1, GetSeparator(country)) + u"00" ? text.substr(1) : text;
}

std::optional<double> ParseMeasure(std::u16string_view text, DialogCountry country)
{
    std::u16string number(text);
    // Only the country's own separator is replaced, so a point works everywhere: with a comma as
    // separator, 1,5 and 1.5 both become 1.5.
    std::ranges::replace(number, GetSeparator(country), u'.');
    if (!IsNumberTextW(number.c_str()))
        return std::nullopt;
    return ParseDoubleW(number.c_str());
}

// --- Dialogs --------------------------------------------------------------------------------------------------------

C_EditorDialog::C_EditorDialog(const DialogTemplate& dialog, HWND owner, DialogCountry country,
                               std::vector<S_Measure> measures)
    : CDialog(dialog, CWnd::FromHandle(owner))
    , mOwner(owner)
    , mCountry(country ? *country : GetOwnCountry())
    , mMeasures(std::move(measures))
{
}

bool C_EditorDialog::IsEditorThere() const
{
    // A dialog can belong to another editor dialog, so the question goes up the chain. It ends at
    // an owner of another kind or at none, and each window on the way must still exist.
    if (!mOwner)
        return true;
    const auto* const outer = dynamic_cast<const C_EditorDialog*>(CWnd::FromHandlePermanent(mOwner));
    return platform::IsWindow(mOwner) && (!outer || outer->IsEditorThere());
}

BOOL C_EditorDialog::OnInitDialog()
{
    C_DragDropEdit::TakeFieldsOf(m_hWnd);
    // SetUnit writes each entry onto itself here, so only the arrows change. They need their
    // ranges before the first SetMeasure, since UDM_SETPOS32 cuts a position to the range.
    for (const S_Measure& measure : mMeasures)
        SetUnit(measure);
    return CDialog::OnInitDialog();
}

void C_EditorDialog::Enable(int id, bool enabled)
{
    platform::EnableWindow(Item(id), enabled);
    if (FindMeasure(id))
        platform::EnableWindow(Item(id + kArrowsOf), enabled);
}

// Returns null for a control that is not in the list. SetMeasure, PeekMeasure and TakeMeasure do
// not check for that, so they may only be called for listed fields.
const S_Measure* C_EditorDialog::FindMeasure(int field) const
{
    const auto found = std::ranges::find(mMeasures, field, &S_Measure::field);
    return found == mMeasures.end() ? nullptr : &*found;
}

// Changes the limits and the unit, but neither the text nor the entry in mShown. Until the next
// SetMeasure the field shows the old text, and PeekMeasure returns the value remembered for it. A
// field that is not listed is not added.
void C_EditorDialog::SetUnit(const S_Measure& measure)
{
    std::ranges::replace_if(
        mMeasures, [&](const S_Measure& own) { return own.field == measure.field; }, measure);
    Ask(measure.field + kArrowsOf, UDM_SETRANGE32, static_cast<WPARAM>(measure.least), measure.most);
}

// For centimetres 250 means 2.5 cm and gives 1417 twips; for points 49 means 12.25 and gives 245
// twips. Lines and counts have the same number as value and as position.
int32_t C_EditorDialog::FromPosition(const S_Measure& measure, double position) const
{
    switch (measure.unit) {
    case MeasureUnit::Centimetres: return CmToTwips(position / 100);
    case MeasureUnit::Points: return PtToTwips(position / 4);
    default: return static_cast<int32_t>(position);
    }
}

// The result is not rounded, so that Step can add a quarter to a point size that lies between two
// steps: 243 twips are 48.6, and one step up gives 49.6, which is 248 twips.
double C_EditorDialog::ToPosition(const S_Measure& measure, int32_t value) const
{
    switch (measure.unit) {
    case MeasureUnit::Centimetres: return TwipsToCm(value) * 100;
    case MeasureUnit::Points: return value * 4.0 / kTwipsOfPoint;
    default: return value;
    }
}

std::u16string C_EditorDialog::ToText(const S_Measure& measure, int32_t value) const
{
    switch (measure.unit) {
    case MeasureUnit::Count: return platform::Format(u"%d", value);
    case MeasureUnit::Lines: return FormatMeasure(value / 100.0, &mCountry);
    case MeasureUnit::Points: return FormatMeasure(value / double{kTwipsOfPoint}, &mCountry);
    default: return FormatMeasure(TwipsToCm(value), &mCountry);
    }
}

void C_EditorDialog::SetMeasure(int field, int32_t value)
{
    const S_Measure& measure = *FindMeasure(field);
    // Must be stored before the text is set: that sends EN_CHANGE, and OnCommand then calls
    // PeekMeasure, which should find the exact value already.
    mShown[field] = {ToText(measure, value), value};
    SetDlgItemText(field, mShown[field].text.c_str());
    Ask(field + kArrowsOf, UDM_SETPOS32, 0, RoundToInt(ToPosition(measure, value)));
}

std::optional<int32_t> C_EditorDialog::PeekMeasure(int field) const
{
    const S_Measure& measure = *FindMeasure(field);
    const std::u16string text = GetDlgItemText(field);
    // Two decimals of a centimetre are coarser than a twip: 100 twips read 0.18, and parsing that
    // would give 102. Without this comparison, confirming a dialog would shift values that nobody
    // touched.
    if (const auto shown = mShown.find(field); shown != mShown.end() && shown->second.text == text)
        return shown->second.value;
    if (measure.unit == MeasureUnit::Count)
        return ParseInt(text);
    const std::optional<double> number = ParseMeasure(text, &mCountry);
    if (!number)
        return std::nullopt;
    switch (measure.unit) {
    case MeasureUnit::Centimetres: return CmToTwips(*number);
    case MeasureUnit::Points: return PtToTwips(*number);
    default: return RoundToInt(*number * 100);
    }
}

bool C_EditorDialog::TakeMeasure(int field, int32_t& value)
{
    const S_Measure& measure = *FindMeasure(field);
    const std::optional<int32_t> said = PeekMeasure(field);
    // An empty field is let through here and ends at the messages below, which name the limits.
    // `value` is written only on success.
    if (!said && !GetDlgItemText(field).empty())
        return Complain(field, texts::kNoMeasurement.ForThread());
    // A value that came from the document may be outside of the limits, as long as the user has not touched it.
    const auto shown = mShown.find(field);
    const bool isUntouched = shown != mShown.end() && shown->second.text == GetDlgItemText(field);
    // The limits are converted just as a typed number is, so both are rounded alike: a limit of
    // 100 is 567 twips, and a typed 1.00 is 567 as well.
    if (said && (isUntouched ||
                 (*said >= FromPosition(measure, measure.least) && *said <= FromPosition(measure, measure.most)))) {
        value = *said;
        return true;
    }
    if (measure.unit == MeasureUnit::Centimetres)
        return ComplainAboutRange(field, measure.least, measure.most, true);
    if (measure.unit == MeasureUnit::Points)
        return Complain(field,
                        platform::Format(texts::kPointsOutOfRange.ForThread(), measure.least / 4, measure.most / 4));
    // Limits for lines are in hundredths, so 50 to 500 would lack a division; counts are shown as
    // they are.
    const int32_t parts = measure.unit == MeasureUnit::Lines ? 100 : 1;
    return Complain(
        field, platform::Format(texts::kNumberOutOfRange.ForThread(), measure.least / parts, measure.most / parts));
}

bool C_EditorDialog::ComplainAboutRange(int field, int32_t least, int32_t most, bool isNumber)
{
    if (!isNumber)
        return Complain(field, texts::kNoMeasurement.ForThread());
    const std::u16string text =
        Fill(texts::kCentimetresOutOfRange.ForThread(), u"%1", FormatMeasure(least / 100.0, &mCountry));
    return Complain(field, Fill(text, u"%2", FormatMeasure(most / 100.0, &mCountry)));
}

bool C_EditorDialog::Complain(int field, const std::u16string& message)
{
    ShowMessage(m_hWnd, C_StringU(std::u16string_view(message)), texts::kProgramName.ForThread(), MB_ICONEXCLAMATION);
    return Refuse(field);
}

bool C_EditorDialog::Refuse(int field)
{
    platform::SetFocus(Item(field));
    // Selects the whole text, so that the next key replaces it.
    Ask(field, EM_SETSEL, 0, -1);
    return false;
}

void C_EditorDialog::Step(const S_Measure& measure, int32_t direction)
{
    // The keys lead to whole millimetres and tenths of a line. Points change by a quarter, whatever they were.
    const std::optional<int32_t> value = PeekMeasure(measure.field);
    // If the text is no number, the step starts from the last position of the arrows, which
    // OnCommand leaves alone in that case.
    double position =
        value ? ToPosition(measure, *value) : static_cast<double>(Ask(measure.field + kArrowsOf, UDM_GETPOS32));
    // Rounds to the nearest ten first and then steps: 1.23 cm is position 123, becomes 12, and
    // goes up to 1.30 or down to 1.10.
    if (measure.unit == MeasureUnit::Centimetres || measure.unit == MeasureUnit::Lines)
        position = (RoundToInt(position / 10) + direction) * 10;
    else
        position += direction;
    // A value from the document that lies beyond the limits is brought to the nearest one by the
    // first step.
    SetMeasure(measure.field, FromPosition(measure, std::clamp<double>(position, measure.least, measure.most)));
    Ask(measure.field, EM_SETSEL, 0, -1);
    OnStepped(measure.field);
}

BOOL C_EditorDialog::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_KEYDOWN && (message->wParam == VK_UP || message->wParam == VK_DOWN)) {
        const S_Measure* const measure = FindMeasure(platform::GetDlgCtrlID(message->hwnd));
        // The handles are compared too, since a window elsewhere can have the same id. TRUE keeps
        // the key from the edit control, where it would move the caret.
        if (measure && message->hwnd == Item(measure->field)) {
            Step(*measure, message->wParam == VK_UP ? 1 : -1);
            return TRUE;
        }
    }
    return CDialog::PreTranslateMessage(message);
}

void C_EditorDialog::OnVScroll(UINT code, UINT, CWnd* bar)
{
    const S_Measure* const measure = bar ? FindMeasure(platform::GetDlgCtrlID(bar->m_hWnd) - kArrowsOf) : nullptr;
    // The arrows also send SB_ENDSCROLL after a click, which must not set the value again. `bar`
    // is null for a scroll bar of the window itself.
    if (!measure || code != SB_THUMBPOSITION)
        return;
    // The position is asked from the arrows because the message carries just 16 bits of it. It is
    // not rounded to tens as in Step, so the mouse can reach single hundredths.
    SetMeasure(measure->field, FromPosition(*measure, static_cast<int32_t>(bar->SendMessage(UDM_GETPOS32))));
    platform::SetFocus(Item(measure->field));
    OnStepped(measure->field);
}

BOOL C_EditorDialog::OnCommand(WPARAM wParam, LPARAM lParam)
{
    const int id = LOWORD(wParam);
    const UINT code = HIWORD(wParam);
    const S_Measure* const measure = lParam ? FindMeasure(id) : nullptr;
    if (measure && code == EN_CHANGE) {
        // Lets the next click on the arrows start from the typed number. The text is not rewritten
        // by this, since Arrows are made without UDS_SETBUDDYINT.
        if (const std::optional<int32_t> value = PeekMeasure(id))
            Ask(id + kArrowsOf, UDM_SETPOS32, 0, RoundToInt(ToPosition(*measure, *value)));
    }
    // A menu or an accelerator comes with an lParam of 0 and is no control. OK and Cancel are left
    // to CDialog.
    if (lParam && id != IDOK && id != IDCANCEL)
        OnItem(id, code);
    return CDialog::OnCommand(wParam, lParam);
}

// --- Colours --------------------------------------------------------------------------------------------------------

void C_EditorDialog::DrawColour(DRAWITEMSTRUCT* item, COLORREF colour) const
{
    CDC dc(item->hDC);
    const bool isAutomatic = colour == kAutomaticColour;
    dc.FillSolidRect(&item->rcItem, isAutomatic ? platform::GetSysColor(COLOR_BTNFACE) : colour);
    if (!isAutomatic)
        return;
    const HGDIOBJ former = dc.SelectObject(static_cast<HGDIOBJ>(SendMessage(WM_GETFONT)));
    dc.SetBkMode(TRANSPARENT);
    dc.DrawText(texts::kAutomatic.ForThread(), &item->rcItem, DT_SINGLELINE | DT_VCENTER | DT_CENTER);
    // The device context is only lent for this drawing, so it has to go back with its former font.
    dc.SelectObject(former);
}

bool C_EditorDialog::ChooseColour(COLORREF& colour, COLORREF first)
{
    ColorQuestion question{m_hWnd, colour != kAutomaticColour ? colour : first};
    if (!ChooseColor(question))
        return false;
    colour = question.colour;
    return true;
}

// --- Lists and pages ------------------------------------------------------------------------------------------------

void C_EditorDialog::FillChoices(int id, std::span<const UiText> texts, int chosen)
{
    // Emptied first, so the list can be filled again later. GetChoice returns the index in
    // `texts`, which works because Choices makes boxes without CBS_SORT. A `chosen` of -1 selects
    // nothing.
    Ask(id, CB_RESETCONTENT);
    for (const UiText& text : texts)
        Ask(id, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.ForThread()));
    SetChoice(id, chosen);
}

void C_EditorDialog::AddPages(std::span<const UiText> titles, int first)
{
    for (const UiText& title : titles) {
        // pszText wants a writable buffer, hence the copy.
        std::u16string text = title.ForThread();
        TCITEM item;
        item.mask = TCIF_TEXT;
        item.pszText = text.data();
        Ask(kTabs, TCM_INSERTITEM, static_cast<WPARAM>(&title - titles.data()), reinterpret_cast<LPARAM>(&item));
    }
    TurnTo(first);
}

void C_EditorDialog::TurnTo(int page)
{
    // TCM_SETCURSEL sends no TCN_SELCHANGE, so this does not come back through OnNotify, and
    // AddPages has to call TurnTo itself.
    Ask(kTabs, TCM_SETCURSEL, static_cast<WPARAM>(page));
    for (HWND item = platform::GetWindow(m_hWnd, GW_CHILD); item; item = platform::GetWindow(item, GW_HWNDNEXT)) {
        // Id 1005 gives 1 and belongs to page 0, id 2005 to page 1; controls below kPage stay
        // visible on all pages. Arrows have their field's id plus 500, so a field on the first
        // page needs an id of at most 1499, or its arrows would count as the second page.
        if (const int id = platform::GetDlgCtrlID(item); id >= kPage)
            platform::ShowWindow(item, id / kPage == page + 1 ? SW_SHOW : SW_HIDE);
    }
    // Called after the controls are switched, so a dialog can hide some of them again.
    OnPageShown();
}

BOOL C_EditorDialog::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    const auto* const notice = reinterpret_cast<const NMHDR*>(lParam);
    if (notice->code != TCN_SELCHANGE)
        return CDialog::OnNotify(wParam, lParam, result);
    // The tab control has already changed its selection when this notice arrives, so GetPage gives
    // the new page.
    TurnTo(GetPage());
    return TRUE;
}

} // namespace client
