/*
 * Wraps a Scintilla component in a window and steers its looks, keys, margins and completion list.
 * Messages pass the editor's own handlers first and reach the component if these leave them; its
 * notices come back through OnNotice. A change of the text resets the remembered view there, and
 * the next WM_PAINT lets UpdateView bring braces, highlights, scroll width and completion list up
 * to date. Looks are laid in layers: a general font or background goes to whole ranges of styles,
 * then ApplyAppearance puts the user's styles on top, so it has to come last.
 */
#include "syntax/syntax_editor.h"

#include "syntax/appearance.h"

#include "base/process/client_settings.h"
#include "base/process/registry_access.h"
#include "base/values/font_description.h"
#include "gui/edit_menu.h"

#include "platform/controls/edit.h"
#include "platform/draw/scaled.h"
#include "platform/system/code_pages.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

constexpr int kFirstStyles = 36; // the styles of words and those that the component uses itself
// Number 3 is taken by kProfilerMargin from the header. SetupLanguage closes the margins from 0 up
// to kFoldingMargin, so that one has to remain the highest.
constexpr int kNumbersMargin = 0;
constexpr int kMarksMargin = 1;
constexpr int kDistanceMargin = 2;
constexpr int kFoldingMargin = 4;
constexpr ScreenLength kFoldingWidth{12};

constexpr char kOperators[] = "<-> + - * / ^ := ++ -- += -= *= /= & of << >>";
constexpr char kJavaScriptWords[] =
    "await break case catch class const continue debugger default delete do else export extends finally for function "
    "if import in instanceof new return super switch this throw try typeof var void while with yield implements "
    "package protected interface private public";
constexpr char kJavaScriptOperators[] =
    "... < > <= >= == != === !== + - * / ^ := ++ -- += -= *= /= %= **= <<= >>= >>>= &= |= ^= => & of << >> >>> ";

// GetKeyState sets the highest bit for a pressed key, which makes its 16-bit answer negative. The
// state is that at the time of the message being handled, not of this very moment.
bool IsDown(int key)
{
    return GetKeyState(key) < 0;
}

// The words of the language for the completion list. They stay as the first editor got them.
thread_local std::vector<C_StringU> g_CompletionWords;

// Cuts the keywords at blanks and fills the list once per thread; later calls return at once. The
// comparison with the hidden names is exact, so a name in small letters would not be held back.
void ReadCompletionWords(const C_StringA& keywords)
{
    constexpr std::string_view kHidden[] = {"GETDESCRIPTION",         "GETMYCOMPDESCRIPTION",  "GETUNITOFQUANTITY",
                                            "GETUNITOFQUANTITYGROUP", "GETUNITOFQUANTITYNAME", "OBJSETDESCRIPTION",
                                            "SYSGETDESCRIPTION",      "WINSETBUBBLEHELP",      "WINSETORDER"};
    if (!g_CompletionWords.empty())
        return;
    std::string_view rest = keywords.GetView();
    while (!rest.empty()) {
        const size_t end = std::min(rest.find(' '), rest.size());
        const std::string_view word = rest.substr(0, end);
        // Two blanks in a row give an empty word, which is skipped here.
        if (!word.empty() && !word.starts_with("KELVANE") && std::ranges::find(kHidden, word) == std::end(kHidden))
            g_CompletionWords.emplace_back(WideFromAnsi(word));
        // Takes the word and the blank behind it. The last word has no blank, so the length is
        // limited to what is left.
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
}

} // namespace

// --- Creation and destruction ---------------------------------------------------------------------------------------

int C_SyntaxEditor::OnCreate(CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1)
        return -1;
    mComponent = MakeEditingComponent(*this, [this](const S_EditorNotice& notice) { OnNotice(notice); });
    mComponent->SetClipboardFilters([this](std::string text) { return ToExport(std::move(text)); },
                                    [this](const std::string& text) { return ToDisplay(text); });
    // Bytes from 128 on count as parts of words, because letters outside ASCII consist of such
    // bytes in UTF-8: ä is C3 A4 and must not split a word. Byte 0 is left out, since the list is
    // passed as a string that ends with it.
    std::string wordCharacters;
    for (int byte = 1; byte < 256; ++byte) {
        const bool isWord = (byte >= '0' && byte <= '9') || (byte >= 'A' && byte <= 'Z') ||
                            (byte >= 'a' && byte <= 'z') || byte == '_' || byte >= 128;
        if (isWord)
            wordCharacters += static_cast<char>(byte);
    }
    CallText(SCI_SETWORDCHARS, wordCharacters);
    ReadBraceSetting();
    return 0;
}

void C_SyntaxEditor::OnNcDestroy()
{
    // OnWndMsg may still hold a reference while the window goes away, so dropping mComponent alone
    // might leave the component alive. Close ends its work in any case. Afterwards Call answers 0.
    if (mComponent)
        mComponent->Close();
    mComponent.reset();
    CWnd::OnNcDestroy();
}

// --- Looks ----------------------------------------------------------------------------------------------------------

void C_SyntaxEditor::SetupLanguage(const C_StringA& keywords, int32_t tabWidth, bool scrollsAcross, bool scrollsDown)
{
    Call(SCI_SETSELFORE, 1, 0xFFFFFF);
    Call(SCI_SETSELBACK, 1, 0x000000);
    Call(SCI_STYLESETFORE, STYLE_DEFAULT, 0);
    // Copies the default style to all others, and so has to follow the default colour and precede
    // whatever gives single styles a look.
    Call(SCI_STYLECLEARALL);
    Call(SCI_SETTABWIDTH, static_cast<uintptr_t>(tabWidth));
    Call(SCI_SETMARGINLEFT, 0, Scaled(1));
    Call(SCI_SETEOLMODE, SC_EOL_LF);
    // Starts with all margins closed. Plain text keeps them so, while scripts open those they need
    // further down.
    for (uintptr_t margin = 0; margin <= kFoldingMargin; ++margin)
        Call(SCI_SETMARGINWIDTHN, margin, 0);

    // Must be set before SetLexerLanguage, because ApplyAppearance at its end leaves out the part
    // for scripts otherwise.
    mIsScript = !keywords.IsEmpty();
    if (mIsScript) {
        ReadCompletionWords(keywords);
        // All editors of a process share the words that the first one was given.
        static const std::string kKeywords = [&keywords] {
            std::string words(keywords.GetView());
            // Changes only A to Z, whatever the locale: 'I' is 73 and becomes 105, 'i'. Digits,
            // blanks and other bytes stay.
            std::ranges::transform(words, words.begin(),
                                   [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; });
            return words;
        }();
        SetLexerLanguage(5, g_ClientSettings.editorFolding != 0);
        CallText(SCI_SETKEYWORDS, kKeywords, 5);
        CallText(SCI_SETKEYWORDS, kOperators, 6);
        Call(SCI_SETMARGINTYPEN, kNumbersMargin, SC_MARGIN_NUMBER);
        Call(SCI_SETMARGINTYPEN, kMarksMargin, SC_MARGIN_SYMBOL);
        Call(SCI_SETMARGINMASKN, kMarksMargin, 0xFE); // markers 1 to 7
        Call(SCI_SETMARGINSENSITIVEN, kMarksMargin, 1);
        Call(SCI_SETMARGINWIDTHN, kMarksMargin, Scaled(16));
        // With an empty mask this margin shows no markers and merely keeps the text away from the
        // marks.
        Call(SCI_SETMARGINMASKN, kDistanceMargin, 0);
        Call(SCI_SETMARGINWIDTHN, kDistanceMargin, Scaled(10));
        Call(SCI_SETMARGINMASKN, kProfilerMargin, 0);
        DefineMarkers();
    }
    SetScrolling(scrollsAcross, scrollsDown);
    Call(SCI_EMPTYUNDOBUFFER);
}

// If there is no scrolling sideways, lines that are wider than the window are wrapped.
void C_SyntaxEditor::SetScrolling(bool scrollsAcross, bool scrollsDown)
{
    // Starts as narrow as possible. Tracking then widens the area to the longest line painted so
    // far, but does not shrink it; that is left to UpdateScrollWidth.
    Call(SCI_SETSCROLLWIDTH, 1);
    Call(SCI_SETSCROLLWIDTHTRACKING, 1);
    Call(SCI_SETHSCROLLBAR, scrollsAcross);
    Call(SCI_SETVSCROLLBAR, scrollsDown);
    Call(SCI_SETWRAPMODE, scrollsAcross ? SC_WRAP_NONE : SC_WRAP_WORD);
    if (!scrollsAcross) {
        // Wrapped lines take several rows, so Home and End are bound to the ends of the row
        // instead of those of the whole line. The upper 16 bits of a key definition hold the
        // modifiers: Home with Shift is 304 + 65536 = 65840.
        constexpr uintptr_t kHome = 304, kEnd = 305, kWithShift = 1 << 16;
        Call(SCI_ASSIGNCMDKEY, kHome, SCI_HOMEDISPLAY);
        Call(SCI_ASSIGNCMDKEY, kHome | kWithShift, SCI_HOMEDISPLAYEXTEND);
        Call(SCI_ASSIGNCMDKEY, kEnd, SCI_LINEENDDISPLAY);
        Call(SCI_ASSIGNCMDKEY, kEnd | kWithShift, SCI_LINEENDDISPLAYEXTEND);
    }
}

// Accepts 1, 3, 5, 7 and 9. Any other number, such as 4 or 11, leaves the former language and its
// looks in place. Language 1 has no folding, even if `folds` is true.
void C_SyntaxEditor::SetLexerLanguage(int language, bool folds)
{
    if (!mComponent || language < 1 || language > 9 || (language > 1 && language % 2 == 0))
        return;
    mLanguage = language;
    mFolds = folds && language != 1;
    mComponent->SetLanguage(language);
    // The component takes property values as strings, so the switch is passed as "1" or "0" and
    // not as a number.
    for (const char* property : {"fold", "fold.html"})
        Call(SCI_SETPROPERTY, reinterpret_cast<uintptr_t>(property), reinterpret_cast<intptr_t>(mFolds ? "1" : "0"));
    // The margin is also closed again here if an earlier language had opened it.
    Call(SCI_SETMARGINWIDTHN, kFoldingMargin, mFolds ? kFoldingWidth : 0);
    if (mFolds) {
        Call(SCI_SETMARGINTYPEN, kFoldingMargin, SC_MARGIN_SYMBOL);
        Call(SCI_SETMARGINMASKN, kFoldingMargin, static_cast<intptr_t>(SC_MASK_FOLDERS));
        Call(SCI_SETMARGINSENSITIVEN, kFoldingMargin, 1);
        constexpr uintptr_t kLineBelowFolded = 16;
        Call(SCI_SETFOLDFLAGS, kLineBelowFolded);
        const auto face = static_cast<intptr_t>(GetSysColor(COLOR_3DFACE));
        Call(SCI_SETFOLDMARGINCOLOUR, 1, face);
        Call(SCI_SETFOLDMARGINHICOLOUR, 1, face);
    }
    if (language == 7) {
        CallText(SCI_SETKEYWORDS, kJavaScriptWords, 7);
        CallText(SCI_SETKEYWORDS, kJavaScriptOperators, 8);
    }
    // The table of styles depends on mLanguage, so the looks are read anew after each accepted
    // change of language.
    ApplyAppearance();
}

// Reads the user's styles for the current language and lays them over what the styles have
// already. Callers that overwrite many styles at once call this afterwards, or the user's choices
// would be lost until the next change of looks.
void C_SyntaxEditor::ApplyAppearance()
{
    const C_StringU userStyles = RegReadStringValue(kUserSettings, u"3\\SyntaxHighlighting");
    const std::vector<S_SyntaxAppearance> styles = ParseStyleTable(mLanguage, userStyles.ToStringA().GetView());
    for (uintptr_t number = 0; number < styles.size(); ++number) {
        const S_SyntaxAppearance& style = styles[number];
        // A style that is not set keeps the general font and colours.
        if (!style.isSet)
            continue;
        if (style.foreground != S_SyntaxAppearance::kNone)
            Call(SCI_STYLESETFORE, number, static_cast<intptr_t>(style.foreground & 0xFFFFFF));
        if (style.background != S_SyntaxAppearance::kNone)
            Call(SCI_STYLESETBACK, number, static_cast<intptr_t>(style.background & 0xFFFFFF));
        // Unlike the colours, these three have no value for "unchanged": a style that is set also
        // switches off bold type that came from the general font.
        Call(SCI_STYLESETBOLD, number, style.isBold);
        Call(SCI_STYLESETITALIC, number, style.isItalic);
        Call(SCI_STYLESETUNDERLINE, number, style.isUnderlined);
    }
    if (!mIsScript)
        return;
    // The lexer only looks for operators if the user has given them a look of their own.
    constexpr size_t kOperator = 5;
    // The table may be shorter than this number, so its size is tested before the element is read.
    const bool hasOperators = styles.size() > kOperator && styles[kOperator].IsVisible();
    Call(SCI_SETPROPERTY, reinterpret_cast<uintptr_t>("operators"),
         reinterpret_cast<intptr_t>(hasOperators ? "1" : "0"));
    // Identifiers of the server cannot be edited. If they have a name, only that is shown.
    constexpr uintptr_t kIdentifier = 9, kHiddenIdentifier = 10, kName = 11, kNameInComment = 19;
    for (const uintptr_t number : {kIdentifier, kHiddenIdentifier, kName, kNameInComment})
        Call(SCI_STYLESETCHANGEABLE, number, 0);
    Call(SCI_STYLESETVISIBLE, kHiddenIdentifier, 0);
    Call(SCI_STYLESETFORE, STYLE_LINENUMBER, 0);
    // Colours are written as blue, green, red: FF E7 CC is a light blue for matching braces, and
    // CE CE FF below a light red for those without a partner.
    Call(SCI_STYLESETBACK, STYLE_BRACELIGHT, 0xFFE7CC);
    Call(SCI_STYLESETBACK, STYLE_BRACEBAD, 0xCECEFF);
}

// Gives one font to all styles and then restores the user's own. mFont keeps the description as it
// came, even if it names no face and the default font is used instead.
void C_SyntaxEditor::SetFontDescription(const C_StringA& description)
{
    mFont = description;
    C_FontDescription font(description);
    if (font.face.IsEmpty())
        font = C_FontDescription(C_StringA("Consolas 10 A"));
    C_StringA face;
    font.face.ToUtf8(face);
    Call(SCI_SETFONTQUALITY,
         font.rendering & kFontSmooth ? SC_EFF_QUALITY_LCD_OPTIMIZED : SC_EFF_QUALITY_NON_ANTIALIASED);
    // All styles get the font, even unused ones, since the highest of them says how far lines are apart.
    constexpr uintptr_t kLastStyle = 255;
    for (uintptr_t style = 0; style <= kLastStyle; ++style) {
        Call(SCI_STYLESETSIZE, style, font.size);
        Call(SCI_STYLESETFONT, style, reinterpret_cast<intptr_t>(face.GetText()));
        Call(SCI_STYLESETBOLD, style, (font.style & kFontBold) != 0);
        Call(SCI_STYLESETITALIC, style, (font.style & kFontItalic) != 0);
        Call(SCI_STYLESETUNDERLINE, style, (font.style & kFontUnderline) != 0);
    }
    // Another font changes the width of every line, so the scroll width has to be measured again.
    // Resetting mShown makes sure that the next painting does so.
    mMayBeNarrower = true;
    mShown = {};
    ApplyAppearance();
}

// Colours the text itself only in language 1, where no lexer styles compete with it. For other
// languages the colour is just kept in mFore.
void C_SyntaxEditor::SetTextColour(COLORREF colour)
{
    mFore = colour;
    if (mLanguage != 1)
        return;
    for (uintptr_t style = 0; style < kFirstStyles; ++style)
        Call(SCI_STYLESETFORE, style, static_cast<intptr_t>(colour & 0xFFFFFF));
    Call(SCI_SETCARETFORE, colour & 0xFFFFFF);
}

void C_SyntaxEditor::SetBackground(COLORREF colour)
{
    mBack = colour;
    for (uintptr_t style = 0; style < kFirstStyles; ++style) {
        // The margin with the line numbers keeps its own background.
        if (style != STYLE_LINENUMBER)
            Call(SCI_STYLESETBACK, style, static_cast<intptr_t>(colour & 0xFFFFFF));
    }
    // The loop has also overwritten the backgrounds of the user's styles and of the braces, which
    // are restored here.
    ApplyAppearance();
}

void C_SyntaxEditor::ShowLineNumbers(bool show)
{
    mShowsLineNumbers = show;
    UpdateLineNumberWidth();
}

// Makes room for one digit and adds some for each further one. With 250 lines the loop runs for
// 250 and 25 and stops at 2, so the width is 20 + 2 * 8 = 36 before scaling.
void C_SyntaxEditor::UpdateLineNumberWidth()
{
    constexpr ScreenLength kOneDigit{20}, kMoreDigits{8};
    int width = mShowsLineNumbers ? kOneDigit : 0;
    for (intptr_t lines = Call(SCI_GETLINECOUNT); mShowsLineNumbers && lines >= 10; lines /= 10)
        width += kMoreDigits;
    // Runs whenever the number of lines changes, but the digits rarely change with it, so an equal
    // width is not set again.
    if (Call(SCI_GETMARGINWIDTHN, kNumbersMargin) != width)
        Call(SCI_SETMARGINWIDTHN, kNumbersMargin, width);
}

// After a long line is gone, the scroll bar only reaches as far as the lines around the caret. Painting makes it longer
// again.
void C_SyntaxEditor::UpdateScrollWidth()
{
    constexpr intptr_t kAround = 256;
    // The flag is cleared first, even if the width turns out to fit. Thus the lines are not
    // measured again until text is deleted or the font changes.
    if (!std::exchange(mMayBeNarrower, false) || Call(SCI_GETSCROLLWIDTH) <= ClientRect().Width())
        return;
    const intptr_t caret = Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(Call(SCI_GETCURRENTPOS)));
    const intptr_t last = std::min(caret + kAround, Call(SCI_GETLINECOUNT) - 1);
    S_EditorRange longest;
    for (intptr_t line = std::max<intptr_t>(caret - kAround, 0); line <= last; ++line) {
        const S_EditorRange range{Call(SCI_POSITIONFROMLINE, static_cast<uintptr_t>(line)),
                                  Call(SCI_GETLINEENDPOSITION, static_cast<uintptr_t>(line))};
        // Compares lengths in bytes, which is cheap, and lets the component measure just the
        // winner. With a proportional font this is an estimate, which painting corrects upwards.
        if (range.end - range.begin > longest.end - longest.begin)
            longest = range;
    }
    // Both places are measured from the window, so their difference stays right when the text is
    // scrolled sideways.
    const intptr_t width =
        Call(SCI_POINTXFROMPOSITION, 0, longest.end) - Call(SCI_POINTXFROMPOSITION, 0, longest.begin);
    // Empty lines give a width of 0, but the component needs at least 1.
    Call(SCI_SETSCROLLWIDTH, static_cast<uintptr_t>(std::max<intptr_t>(width, 1)));
}

void C_SyntaxEditor::SetMaximumLength(int32_t characters)
{
    if (mComponent)
        mComponent->SetMaximumLength(characters);
}

// --- Messages -------------------------------------------------------------------------------------------------------

BOOL C_SyntaxEditor::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    LRESULT own = 0;
    // A key that OnKey has used must not reach the component, which would act on it a second time.
    if (message == WM_KEYDOWN && OnKey(static_cast<UINT>(wParam)))
        return TRUE;
    // A blank that chose a completion is still followed by its WM_CHAR, which would write it into
    // the text. The first WM_CHAR clears the flag, whatever its character, so a later blank is not
    // lost.
    if (message == WM_CHAR && std::exchange(mSwallowsSpace, false) && wParam == ' ')
        return TRUE;
    if (OnClipboardMessage(message))
        return TRUE;
    if (message == WM_KILLFOCUS)
        mCompletionList.Close();
    // Comes before the component paints, so that this very painting shows the new highlights.
    if (message == WM_PAINT)
        UpdateView();
    // The key may close the form, so the component is held here.
    const std::shared_ptr<I_EditingComponent> component = mComponent;
    if (component && component->HandleMessage(message, wParam, lParam, &own)) {
        if (result)
            *result = own;
        return TRUE;
    }
    return CWnd::OnWndMsg(message, wParam, lParam, result);
}

// Updates what depends on the text and the caret, once for all changes since the last time.
void C_SyntaxEditor::UpdateView()
{
    const S_Shown shown{GetSelection(), Call(SCI_GETFIRSTVISIBLELINE), Call(SCI_LINESONSCREEN)};
    // OnNotice forces an update by resetting mShown to its initial values of -1, which no real
    // view has.
    if (!mComponent || mShown == shown)
        return;
    // Stored before the updates: if one of them changed the text, OnNotice would reset mShown, and
    // storing it later would undo that.
    mShown = shown;
    UpdateScrollWidth();
    UpdateBraceHighlight();
    UpdateHighlights();
    if (mCompletionList.IsOpen()) {
        const S_EditorRange word = GetIdentifierAt(shown.selection.end);
        // While the user types on, the word still begins at the same place: a list opened for a
        // word at 20 stays open with the caret at 23 and shows what fits the longer prefix.
        if (word.begin == mCompletedFrom)
            mCompletionList.ShowPrefix(C_StringU(WideFromUtf8(GetBytes(word))));
        else
            mCompletionList.Close(); // the user has ended the word or gone elsewhere
    }
    OnViewUpdate();
}

// Forms send these messages instead of the keys.
bool C_SyntaxEditor::OnClipboardMessage(UINT message)
{
    UseEditingKey(message, 0, IsReadOnly());
    switch (message) {
    case WM_CUT: Call(SCI_CUT); return true;
    case WM_COPY: Call(SCI_COPY); return true;
    case WM_PASTE: Call(SCI_PASTE); return true;
    case WM_CLEAR: ReplaceSelectionU({}); return true;
    default: return false;
    }
}

// Returns true if the key is used up; the component does not get it then. The completion list
// comes first, so while it is open it can claim keys that have another meaning below.
bool C_SyntaxEditor::OnKey(UINT key)
{
    const bool isControl = IsDown(VK_CONTROL);
    const bool isAlt = IsDown(VK_MENU);
    const bool isShift = IsDown(VK_SHIFT);
    if (mCompletionList.IsOpen())
        UpdateView(); // the user may type faster than the window is painted
    mSwallowsSpace = mCompletionList.HandleKey(key);
    if (mSwallowsSpace)
        return true;
    switch (key) {
    case 'L': return isControl; // without this, the component would cut the line
    case 'F':
        // AltGr arrives as Ctrl and Alt together, so such keys are left alone and can still
        // produce characters.
        if (!isControl || isAlt)
            return false;
        OnFindRequest();
        return true;
    case 'H':
        if (!isControl || isAlt)
            return false;
        OnReplaceRequest();
        return true;
    case VK_F3: OnFindAgain(isShift); return true;
    case VK_F2:
        // F2 goes to the next bookmark, with Shift to the previous one, and with Ctrl sets or
        // removes one. Other combinations go on to the component.
        if (!mIsScript || isAlt || (isControl && isShift))
            return false;
        if (isControl)
            ToggleBookmark();
        else
            GoToBookmark(isShift);
        return true;
    case VK_F9:
        if (mIsScript)
            ToggleBreakpoint();
        return mIsScript;
    default: return false;
    }
}

void C_SyntaxEditor::OnNotice(const S_EditorNotice& notice)
{
    switch (static_cast<unsigned>(notice.code)) {
    case SCN_CHARADDED: mCompletions.clear(); break;
    case SCN_MODIFIED:
        // This notice also comes for changes of styles and markers. Only inserted or deleted text
        // counts as a modification, no matter whether the user or the program caused it.
        if (notice.changes & (SC_MOD_INSERTTEXT | SC_MOD_DELETETEXT)) {
            mIsModified = true;
            // The selection and the visible lines may be the same as before although the text
            // differs, so comparing them would not be enough.
            mShown = {};
            // Inserting cannot shorten a line's need for room in the way deleting can, so
            // insertions leave the flag as it is.
            mMayBeNarrower = mMayBeNarrower || notice.changes & SC_MOD_DELETETEXT;
            if (Call(SCI_GETLENGTH) == 0)
                Invalidate(); // the marks in the margin are gone, too
            if (notice.linesAdded != 0)
                UpdateLineNumberWidth();
            // Comes last, so that derived classes find the flags and the margin already up to
            // date.
            OnTextModified(notice);
        } else if (notice.changes & SC_MOD_CHANGEMARKER && !mIsMarking) {
            OnMarkerChanged();
        }
        break;
    case SCN_MARGINCLICK:
        if (notice.margin == kFoldingMargin) {
            Call(SCI_TOGGLEFOLD,
                 static_cast<uintptr_t>(Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(notice.position))));
        } else if (notice.margin == kMarksMargin) {
            // The two toggles take no position, so the caret is put on the clicked line first.
            Call(SCI_GOTOPOS, static_cast<uintptr_t>(notice.position));
            if (notice.withControl)
                ToggleBookmark();
            else
                ToggleBreakpoint();
        }
        break;
    default: break;
    }
}

// Looks the command up in a table and sends the matching message. An unknown number has no effect.
void C_SyntaxEditor::OnEditorCommand(UINT id)
{
    static constexpr struct
    {
        UINT id;
        unsigned message;
    } kCommands[] = {
        {ID_EDIT_COPY, SCI_COPY}, {ID_EDIT_CUT, SCI_CUT},   {ID_EDIT_PASTE, SCI_PASTE},
        {ID_EDIT_UNDO, SCI_UNDO}, {ID_EDIT_REDO, SCI_REDO}, {ID_EDIT_SELECT_ALL, SCI_SELECTALL},
    };
    for (const auto& command : kCommands) {
        if (command.id == id)
            Call(command.message);
    }
    // Goes through ReplaceSelectionU, as WM_CLEAR does, so that its protection of identifiers
    // holds for both.
    if (id == kEditDelete)
        ReplaceSelectionU({});
}

// --- Completion -----------------------------------------------------------------------------------------------------

void C_SyntaxEditor::OpenCompletionList()
{
    std::vector<S_Completion> words;
    for (const C_StringU& word : g_CompletionWords)
        words.push_back({word});
    OpenCompletionList(std::move(words));
}

// Opens the list at the caret and narrows it at once to the word already begun. UpdateView later
// uses mCompletedFrom to tell whether the caret is still in that word.
void C_SyntaxEditor::OpenCompletionList(std::vector<S_Completion> words)
{
    const POINT caret = GetCaretPoint();
    // A strip without width, as high as the line, so that the list knows both edges of the line: a
    // caret at (100, 40) and a height of 16 give 100, 40, 100, 56, which are then turned into
    // screen coordinates.
    RECT place = {caret.x, caret.y, caret.x, caret.y + static_cast<LONG>(Call(SCI_TEXTHEIGHT))};
    ClientToScreen(&place);
    mCompletionList.Open(std::move(words), place, GetFont());
    const S_EditorRange word = GetIdentifierAt(Call(SCI_GETCURRENTPOS));
    mCompletedFrom = word.begin;
    mCompletionList.ShowPrefix(C_StringU(WideFromUtf8(GetBytes(word))));
}

// Puts the chosen word in place of the selection, or of the whole identifier at the caret if
// nothing is selected.
void C_SyntaxEditor::InsertCompletion(const C_StringU& word)
{
    if (IsReadOnly() || word.IsEmpty())
        return;
    const intptr_t caret = Call(SCI_GETCURRENTPOS);
    // At the beginning of a line a blank follows the word.
    if (GetSelection().IsEmpty() && caret == GetLineOf(caret).begin) {
        ReplaceSelectionU(word.Concat(u" "));
        // Steps back over the added blank, so that the caret stands directly behind the word.
        Call(SCI_CHARLEFT);
        return;
    }
    const bool isWhole = GetSelection().IsEmpty();
    S_EditorRange former = isWhole ? GetIdentifierAt(caret) : GetSelection();
    // With the caret in "na;" and the word "name", the range grows from "na" to "na;" and is
    // replaced by "name;". A selection is replaced exactly as it is.
    const bool goesOn = isWhole && Call(SCI_GETCHARAT, static_cast<uintptr_t>(former.end)) == ';';
    former.end += goesOn; // the caret then stands behind the semicolon
    SetSelection(former);
    // A word that brings its own semicolon does not get a second one.
    ReplaceSelectionU(goesOn && !word.GetView().ends_with(u';') ? word.Concat(u";") : word);
}

// --- Pictures -------------------------------------------------------------------------------------------------------

void C_SyntaxEditor::BeginSnapshotState()
{
    // Each call needs its EndSnapshotState before the next one; otherwise the hidden style 0 would
    // be saved here and the caret would stay invisible.
    mCaretStyle = Call(SCI_GETCARETSTYLE);
    Call(SCI_SETCARETSTYLE, 0);
    Call(SCI_HIDESELECTION, 1);
    mComponent->SetHighlights({}); // they belong to the caret, which pictures do not show
}

void C_SyntaxEditor::EndSnapshotState()
{
    Call(SCI_SETCARETSTYLE, static_cast<uintptr_t>(mCaretStyle));
    Call(SCI_HIDESELECTION, 0);
    // Highlights are not saved but worked out again from the current selection.
    UpdateHighlights();
}

} // namespace client
