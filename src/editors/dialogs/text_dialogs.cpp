// Small dialogs about the text: a style to delete, a date to insert, a line to go to.
#include "editors/dialogs/dialog_kit.h"

#include "base/values/date.h"
#include "base/values/date_patterns.h"

#include "graphics/drawing/fonts.h"
#include "platform/dialog/choices.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "resources/texts/editor_dialogs.h"
#include "syntax/dictionaries.h"

#include <algorithm>

namespace client {

namespace {

// The dialogs with a list share this id, so that C_ListDialog can fill and read the list of
// whichever template it is given.
enum { kChoices = 101 };

// --- Styles ---------------------------------------------------------------------------------------------------------

constexpr DialogItem kStyleItems[] = {
    Control(kChoices, WC_LISTBOX, WS_TABSTOP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 7, 7, 146, 90),
    OkButton(49, 104, texts::kDeleteTitle),
    CancelButton(103, 104),
};
constexpr DialogTemplate kStyleDialog{texts::kDeleteStyleTitle, 0, 160, 125, kStyleItems};

constexpr DialogItem kDateItems[] = {
    Label(7, 5, 200, texts::kAvailableFormats),
    Control(kChoices, WC_LISTBOX, WS_TABSTOP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 7, 18, 206, 90),
    OkButton(109, 115),
    CancelButton(163, 115),
};
constexpr DialogTemplate kDateDialog{texts::kDateAndTimeTitle, 0, 220, 136, kDateItems};

constexpr DialogItem kLanguageItems[] = {
    Control(kChoices, WC_LISTBOX, WS_TABSTOP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 7, 7, 146, 90),
    OkButton(49, 104),
    CancelButton(103, 104),
};
constexpr DialogTemplate kLanguageDialog{texts::kLanguageTitle, 0, 160, 125, kLanguageItems};

constexpr DialogItem kPasteItems[] = {
    Label(7, 5, 146, texts::kPasteAs),
    Control(kChoices, WC_LISTBOX, WS_TABSTOP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 7, 18, 146, 50),
    OkButton(49, 75),
    CancelButton(103, 75),
};
constexpr DialogTemplate kPasteDialog{texts::kPasteContentsTitle, 0, 160, 96, kPasteItems};

// A dialog with a list of texts, of which the user chooses one.
class C_ListDialog : public C_EditorDialog
{
public:
    C_ListDialog(const DialogTemplate& dialog, HWND owner, const std::vector<std::u16string>& entries,
                 DialogCountry country, std::optional<size_t> chosen = {})
        : C_EditorDialog(dialog, owner, country)
        , mEntries(entries)
        , mChosen(chosen)
    {
    }

    size_t GetChosen() const { return *mChosen; } // only after the user has chosen OK

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        for (const std::u16string& entry : mEntries)
            Ask(kChoices, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(entry.c_str()));
        if (mChosen)
            Ask(kChoices, LB_SETCURSEL, *mChosen);
        // Without a choice OK stays disabled, so that GetChosen() has a value after IDOK.
        Enable(IDOK, mChosen.has_value());
        return TRUE;
    }

    void OnItem(int id, UINT code) override
    {
        if (id != kChoices)
            return;
        // LB_GETCURSEL is negative while nothing is selected. Each message of the list leads to a
        // fresh check.
        Enable(IDOK, Ask(kChoices, LB_GETCURSEL) >= 0);
        if (code == LBN_DBLCLK)
            OnOK();
    }

    void OnOK() override
    {
        const LRESULT chosen = Ask(kChoices, LB_GETCURSEL);
        // A double click calls this directly, without the disabled button in between, so the
        // choice is checked again here.
        if (chosen < 0)
            return;
        mChosen = static_cast<size_t>(chosen);
        EndDialog(IDOK);
    }

private:
    // Only a reference, so the vector must outlive the dialog; a temporary would not do for a
    // dialog kept in a variable.
    const std::vector<std::u16string>& mEntries;
    std::optional<size_t> mChosen;
};

// --- Places ---------------------------------------------------------------------------------------------------------

enum { kNumber = kChoices + 1, kGo };

// Indexed by C_RtfGotoDlg::Place, so the order must match that enum.
constexpr UiText kPlaces[] = {texts::kTextLine, texts::kPage};

// The default button has its own id instead of IDOK, and the dialog handles it in OnItem, which
// leaves the dialog open for the next jump.
constexpr DialogItem kGoToItems[] = {
    Label(7, 5, 70, texts::kGoToLabel),
    Control(kChoices, WC_LISTBOX, WS_TABSTOP | WS_BORDER | LBS_NOTIFY, 7, 18, 70, 40),
    Label(86, 5, 90, texts::kNumberLabel),
    Control(kNumber, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL | ES_NUMBER, 86, 18, 90, 13),
    Control(kGo, WC_BUTTON, WS_TABSTOP | WS_GROUP | BS_DEFPUSHBUTTON, 72, 66, 50, 14, texts::kGoToChoice),
    Button(IDCANCEL, 126, 66, 50, texts::kCloseTitle),
};
constexpr DialogTemplate kGoToDialog{texts::kGoToTitle, 0, 183, 87, kGoToItems};

void GoToLine(C_RichTextEngine& engine, int32_t number)
{
    engine.SetCaret(engine.GetLayout().FindLine(number));
}

// The number counts from 1 and must not be less, or the subtraction would wrap round. A number
// past the end leads to the last page: 12 of 5 pages gives index 4. There must be at least one
// page with one part.
void GoToPage(C_RichTextEngine& engine, int32_t number)
{
    C_DocumentLayout& layout = engine.GetLayout();
    const std::vector<S_Page>& pages = layout.GetPages();
    const S_Page& page = pages[std::min(static_cast<size_t>(number), pages.size()) - 1];
    const S_PagePart& first = page.parts.front();
    engine.SetCaret(layout.FindPlace(first.left + C_DocumentLayout::kPageGap, page.top + first.top));
}

// A dialog that stays open beside the editor. Each editor has one of its own.
class C_RtfGotoDlg : public C_EditorDialog
{
public:
    static void Open(HWND editor, C_RichTextEngine& engine, DialogCountry country)
    {
        const auto open = std::ranges::find(sOpen, editor, &C_RtfGotoDlg::mEditor);
        C_RtfGotoDlg* dialog = open == sOpen.end() ? nullptr : *open;
        if (!dialog) {
            dialog = new C_RtfGotoDlg(editor, engine, country);
            if (!dialog->Create(kGoToDialog, CWnd::FromHandle(editor)))
                return; // the dialog has deleted itself
        }
        // Done at each opening, also for a dialog that is already there, because the view may have
        // changed since.
        dialog->Refresh();
        platform::ShowWindow(dialog->m_hWnd, SW_SHOWNORMAL);
        platform::BringWindowToTop(dialog->m_hWnd);
        platform::SetFocus(dialog->Item(kNumber));
    }

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        Enable(kGo, false);
        // The dialog is not modal and may outlast the editor, so it looks four times a second
        // whether the editor is still there.
        platform::SetTimer(m_hWnd, kWatch, 250, nullptr);
        // FALSE tells Windows not to set the focus itself; Open gives it to the number field.
        return FALSE;
    }

    void OnItem(int id, UINT code) override
    {
        const double said = ParseMeasure(GetDlgItemText(kNumber), nullptr).value_or(0);
        // The limit keeps the conversion within int32_t, whose greatest value is 2147483647. An
        // entry of 9999999999 becomes 2000000000, and an empty or unreadable one becomes 0, which
        // disables the button.
        const auto number = static_cast<int32_t>(std::min(said, 2e9));
        if (id == kNumber && code == EN_CHANGE)
            Enable(kGo, number > 0);
        // The editor is checked here too, because it may have gone since the last tick of the
        // timer, and mEngine would then refer to nothing.
        if (id != kGo || code != BN_CLICKED || number <= 0 || !IsEditorThere())
            return;
        // With nothing selected the first row counts. The row must be translated through mPlaces,
        // because pages come first in the list when offered, while kOnPage has the value 1.
        const LRESULT chosen = std::max<LRESULT>(Ask(kChoices, LB_GETCURSEL), 0);
        (mPlaces[static_cast<size_t>(chosen)] == kOnPage ? GoToPage : GoToLine)(mEngine, number);
    }

    void OnTimer(ULONG_PTR timer) override
    {
        if (timer == kWatch && !IsEditorThere())
            DestroyWindow();
    }

    // A dialog that is not modal has to be destroyed, not ended. The focus goes back to the editor
    // first, while this window still exists.
    void OnCancel() override
    {
        platform::SetFocus(mEditor);
        DestroyWindow();
    }

    // This is the last call for the window, so nothing may use the object afterwards. It also
    // means that the object must come from new, which the private constructor leaves to Open.
    void PostNcDestroy() override { delete this; }

private:
    enum Place : size_t { kInLine, kOnPage };
    static constexpr ULONG_PTR kWatch = 1; // a timer that checks whether the editor still exists

    C_RtfGotoDlg(HWND editor, C_RichTextEngine& engine, DialogCountry country)
        : C_EditorDialog(kGoToDialog, editor, country)
        , mEditor(editor)
        , mEngine(engine)
    {
        sOpen.push_back(this);
    }
    ~C_RtfGotoDlg() override { std::erase(sOpen, this); }

    // Offers pages only in the view that has them.
    void Refresh()
    {
        const bool hasPages = mEngine.GetLayout().GetView() == C_DocumentLayout::View::Pages;
        mPlaces = hasPages ? std::vector{kOnPage, kInLine} : std::vector{kInLine};
        // The old rows must go first, since Refresh runs again for an open dialog. The rows are
        // then added in the order of mPlaces, on which OnItem relies.
        Ask(kChoices, LB_RESETCONTENT);
        for (const Place place : mPlaces)
            Ask(kChoices, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(kPlaces[place].ForThread()));
        Ask(kChoices, LB_SETCURSEL, 0);
    }

    // Each thread has its own list, as a window belongs to the thread that created it.
    static inline thread_local std::vector<C_RtfGotoDlg*> sOpen;
    const HWND mEditor;
    C_RichTextEngine& mEngine;
    std::vector<Place> mPlaces;
};

} // namespace

namespace {

// False for the styles on which all others are based.
bool MayBeDeleted(int32_t number, const S_TextStyle& style)
{
    return number != 0 && style.name != u"Default Paragraph Font";
}

// Takes two letters from a four-letter year, so "dd.MM.yyyy" becomes "dd.MM.yy". A pattern without
// such a year comes back unchanged; ShowDateTimeDialog then drops the double entry.
C_StringU WithShortYear(const C_StringU& pattern)
{
    std::u16string text(pattern.GetView());
    for (const char16_t* year : {u"yyyy", u"JJJJ"}) {
        if (const size_t found = text.find(year); found != text.npos)
            text.erase(found, 2);
    }
    return C_StringU(std::u16string_view(text));
}

} // namespace

bool HasStylesToDelete(const C_RichTextEngine& engine)
{
    return std::ranges::any_of(engine.GetDocument().styles,
                               [](const auto& entry) { return MayBeDeleted(entry.first, entry.second); });
}

void ShowDeleteStyleDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    if (engine.IsReadOnly())
        return;
    std::vector<std::u16string> names;
    // Runs parallel to names, as the numbers of styles may have gaps and some styles are left out.
    // The row chosen is an index into both.
    std::vector<int32_t> numbers;
    for (const auto& [number, style] : engine.GetDocument().styles) {
        if (!MayBeDeleted(number, style))
            continue;
        names.push_back(style.name);
        numbers.push_back(number);
    }
    if (names.empty())
        return;
    C_ListDialog dialog(kStyleDialog, owner, names, country);
    if (dialog.DoModal() == IDOK)
        engine.DeleteStyle(numbers[dialog.GetChosen()]);
}

// Also serves C_StylesDialog, which passes a sample engine and reads the result from it. So the
// outcome must end up in the engine alone, and Cancel must leave it unchanged.
void ShowFontDialog(HWND owner, C_RichTextEngine& engine, DialogCountry)
{
    if (engine.IsReadOnly())
        return;
    const S_CharacterFormat now = engine.GetCharacterFormat();
    FontQuestion question;
    question.owner = owner;
    question.withEffects = true;
    // The font dialog needs a real colour, so the automatic one is shown as black. The text stays
    // automatic unless the user chooses a colour.
    question.colour = now.colour == kAutomaticColour ? 0 : now.colour;
    // A negative height asks Windows for the height of the characters without the inner leading.
    // At 96 dots per inch, 12 points give 12 * 96 / 72 = 16 and so -16.
    question.font.lfHeight = -MulDiv(now.size, GetScreenDpi(), 72 * kTwipsOfPoint);
    question.font.lfWeight = now.style & kBold ? FW_BOLD : FW_NORMAL;
    question.font.lfItalic = (now.style & kItalic) != 0;
    question.font.lfUnderline = (now.style & kUnderlined) != 0;
    question.font.lfStrikeOut = (now.style & kStruckOut) != 0;
    // One place of lfFaceName is left for the closing zero, so a longer name is cut.
    std::copy_n(now.face.begin(), std::min(now.face.size(), std::size(question.font.lfFaceName) - 1),
                question.font.lfFaceName);
    const LONG height = question.font.lfHeight;
    if (!ChooseFont(question) || question.chosen == 0)
        return;
    const LOGFONT& font = question.font;
    // The font's size in pixels can't tell every size, so an unchanged size is kept.
    const int32_t size =
        font.lfHeight == height ? now.size : MulDiv(std::abs(font.lfHeight), 72, GetScreenDpi()) * kTwipsOfPoint;
    // Where the selected texts differ, only what the user chose is changed.
    engine.ChangeCharacterFormat([&](S_CharacterFormat& format) {
        // Changes one bit of the style, and only if the user touched the part to which it belongs.
        // Bold and italic share one part, so a choice there sets both.
        const auto Set = [&](FontQuestion::Part part, uint32_t style, bool isOn) {
            if (question.chosen & part)
                format.style = (format.style & ~style) | (isOn ? style : 0);
        };
        if (question.chosen & FontQuestion::Face)
            format.face = font.lfFaceName;
        if (question.chosen & FontQuestion::Size)
            format.size = size;
        if (question.chosen & FontQuestion::Colour)
            format.colour = question.colour;
        // 550 lies halfway between FW_NORMAL, 400, and FW_BOLD, 700. A weight of 600 thus counts
        // as bold and one of 500 does not.
        Set(FontQuestion::Style, kBold, font.lfWeight > 550);
        Set(FontQuestion::Style, kItalic, font.lfItalic);
        Set(FontQuestion::Underline, kUnderlined, font.lfUnderline);
        Set(FontQuestion::StrikeOut, kStruckOut, font.lfStrikeOut);
    });
}

void ShowLanguageDialog(HWND owner, C_RichTextEngine&, DialogCountry country)
{
    const std::vector<C_StringU> languages = ListDictionaryNames();
    // With fewer than two dictionaries there is nothing to choose.
    if (languages.size() < 2)
        return;
    std::vector<std::u16string> names;
    std::optional<size_t> current;
    for (const C_StringU& language : languages) {
        if (language.CompareNoCase(GetDefaultDictionary()) == 0)
            current = names.size();
        names.emplace_back(language.GetView());
    }
    C_ListDialog dialog(kLanguageDialog, owner, names, country, current);
    if (dialog.DoModal() != IDOK)
        return;
    SetDefaultDictionary(languages[dialog.GetChosen()]);
    platform::InvalidateRect(owner, nullptr, FALSE); // other words are marked as mistakes now
}

void ShowDateTimeDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    // Asks about the selection, not the whole document, since the text goes in at that place.
    if (!engine.MayChange(engine.GetSelection()))
        return;
    const C_LaenderCache_Eintrag& entry = country ? *country : GetOwnCountry();
    const C_StringU shortDate = entry.shortDatePattern.GetU();
    const C_StringU longDate =
        entry.longDatePattern.IsEmpty() ? C_StringU(u"dddd, d MMMM yyyy") : entry.longDatePattern.GetU();
    // One moment serves for all the patterns, so the entries can't disagree when a second or a day
    // passes in between.
    const C_DateTime now;
    // The first vector has what is inserted, the second what the list shows, with the pattern in
    // brackets. They must grow together, because the chosen row of one is used for the other.
    std::vector<std::u16string> texts;
    std::vector<std::u16string> entries;
    for (const C_StringU& pattern :
         {shortDate, WithShortYear(shortDate), C_StringU(u"yyyy-MM-dd"), longDate, WithoutWeekday(longDate),
          C_StringU(u"MMMM yyyy"), C_StringU(u"HH:mm"), C_StringU(u"HH:mm:ss")}) {
        const std::u16string text(now.Format(&entry, pattern).GetU().GetView());
        // Different patterns can give the same text, for instance when the short date already has
        // a two-digit year. The first of them stays.
        if (text.empty() || std::ranges::find(texts, text) != texts.end())
            continue;
        texts.push_back(text);
        entries.push_back(text + u"   (" + std::u16string(pattern.GetView()) + u")");
    }
    C_ListDialog dialog(kDateDialog, owner, entries, country);
    if (dialog.DoModal() == IDOK)
        engine.InsertText(texts[dialog.GetChosen()]);
}

// Returns the index in forms, or nothing after Cancel. With no forms the list is empty and OK
// stays disabled.
std::optional<size_t> ShowPasteDialog(HWND owner, const std::vector<std::u16string>& forms)
{
    C_ListDialog dialog(kPasteDialog, owner, forms, nullptr);
    return dialog.DoModal() == IDOK ? std::optional(dialog.GetChosen()) : std::nullopt;
}

// Returns while the dialog is still open, unlike the functions above that wait for DoModal.
void ShowGoToDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    C_RtfGotoDlg::Open(owner, engine, country);
}

} // namespace client
