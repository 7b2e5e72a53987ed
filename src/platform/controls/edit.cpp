/*
 * Runs a text field of one or more lines: it turns messages, keys and mouse input into selections
 * and changes of mText, which holds the text, the caret and the undo state. Typed and pasted text
 * goes through Insert, which applies the length limit, and then through Replace; deletions go to
 * Replace directly. Replace, Undo and SetText all end in OnTextChanged, which tells the parent.
 * Changes of the selection mostly go through Select, which also forgets the column wanted for
 * moving up and down. The parent may destroy the window while it is notified or the focus moves,
 * so IsGone is asked before work goes on.
 */
#include "platform/controls/edit.h"

#include "platform/controls/edit_control.h"
#include "platform/draw/characters.h"
#include "platform/draw/scaled.h"
#include "platform/exchange/clipboard.h"
#include "platform/exchange/marked_text.h"
#include "platform/system/letters.h"
#include "platform/system/system_values.h"
#include "platform/window/key_use.h"

#include <algorithm>

namespace platform {

namespace {

constexpr ULONG_PTR kDragTimer = 0x7FF2; // scrolls while the user holds the mouse still outside of the field

bool IsDown(int key)
{
    // The high bit means that the key is down; the low bit would only tell whether it is toggled.
    return GetKeyState(key) & 0x8000;
}

// Converts bare line feeds to carriage return and line feed, which this control stores.
std::u16string WithFullLineEnds(std::u16string_view text)
{
    // "a\nb" becomes "a\r\nb", while "a\r\nb" and a single "\r" stay as they are.
    std::u16string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == u'\n' && (i == 0 || text[i - 1] != u'\r'))
            result += u'\r';
        result += text[i];
    }
    return result;
}

} // namespace

// Joins the lines with one space each. Line ends at both edges and empty lines leave nothing
// behind: "\r\na\r\n\r\nb\r\n" becomes "a b".
std::u16string InOneLine(std::u16string_view text)
{
    constexpr std::u16string_view kEnds = u"\r\n\u2028\u2029";
    std::u16string line;
    for (size_t start = text.find_first_not_of(kEnds); start != text.npos;) {
        const size_t end = std::min(text.find_first_of(kEnds, start), text.size());
        line.append(line.empty() ? u"" : u" ").append(text.substr(start, end - start));
        start = text.find_first_not_of(kEnds, end);
    }
    return line;
}

EditControl::EditControl(HWND window)
    : Control(window)
{
    mText.Set(Cased(StoredText()), IsMultiline()); // takes the text with which the window was created
    if (Style() & ES_PASSWORD)
        mPassword = u'*';
}

LRESULT EditControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    const POINT point = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    // A character that the field does not take is not claimed here, and OnChar will not insert it
    // either.
    if (message != WM_CHAR || wParam < ' ' || TakesCharacter(static_cast<char16_t>(wParam)))
        UseEditingKey(message, wParam, IsReadOnly());
    switch (message) {
    case WM_SETTEXT: SetText(TextAt(lParam)); return TRUE;
    case WM_GETTEXT: return CopyText(mText.Text(), lParam, wParam);
    case WM_GETTEXTLENGTH: return mText.Length();
    case WM_SETFONT:
        Control::OnMessage(message, wParam, lParam);
        // The horizontal offset is in pixels of the old font's widths, so it begins at 0 again.
        // The caret is made anew because its height comes from the font.
        ScrollTo(0, mTopLine);
        if (HasFocus())
            MakeCaret();
        return 0;
    case WM_SIZE: ScrollTo(mScrollX, mTopLine); return 0;

    case WM_KEYDOWN: OnKeyDown(static_cast<int>(wParam)); return 0;
    case WM_SYSKEYDOWN:
        if (IsPart() && (wParam == VK_UP || wParam == VK_DOWN)) // Alt and an arrow open the list around this field
            return SendMessage(mListener, message, wParam, lParam);
        break;
    case WM_CHAR: OnChar(static_cast<char16_t>(wParam)); return 0;
    case WM_GETDLGCODE:
        // With a message in lParam, the question is about one certain key, and the listener has a
        // say because OnKeyDown passes some keys on to it.
        if (IsPart() && lParam)
            return DLGC_HASSETSEL | SendMessage(mListener, message, wParam, lParam);
        // Return belongs to the field only if it has several lines and ES_WANTRETURN; otherwise
        // the dialog may use it.
        return DLGC_WANTCHARS | DLGC_WANTARROWS | DLGC_HASSETSEL |
               ((Style() & (ES_MULTILINE | ES_WANTRETURN)) == (ES_MULTILINE | ES_WANTRETURN) ? DLGC_WANTALLKEYS : 0);

    case WM_LBUTTONDOWN: OnButtonDown(point, wParam & MK_SHIFT); return 0;
    case WM_LBUTTONDBLCLK: OnDoubleClick(point); return 0;
    case WM_MOUSEMOVE:
        if (mbDragging)
            OnDrag(point);
        return 0;
    case WM_TIMER:
        if (wParam == kDragTimer && mbDragging) {
            // A timer message carries no mouse position, so the present one is fetched and
            // converted to the client area.
            POINT now;
            GetCursorPos(&now);
            ScreenToClient(mWindow, &now);
            OnDrag(now);
            return 0;
        }
        break;
    // Releasing the capture sends WM_CAPTURECHANGED, and the drag ends there. A capture lost to
    // another window takes the same way.
    case WM_LBUTTONUP:
        if (mbDragging)
            ReleaseCapture();
        return 0;
    case WM_MBUTTONDOWN:
        SetFocus(mWindow);
        if (!IsGone()) {
            // The caret goes to the clicked place first, so that the marked text lands there and
            // does not replace the former selection.
            const auto position = static_cast<WPARAM>(PositionAt(point));
            SendMessage(mWindow, EM_SETSEL, position, static_cast<LPARAM>(position));
            PasteMarkedText(mWindow);
        }
        return 0;
    case WM_CAPTURECHANGED:
        KillTimer(mWindow, kDragTimer);
        mbDragsWords = false;
        // The exchange makes sure that the selection is offered once per drag, and not if SetText
        // has already ended it.
        if (std::exchange(mbDragging, false))
            OfferSelection();
        return 0;
    case WM_MOUSEWHEEL:
        // Where there is nothing to scroll, the message goes on to the base class.
        if (!IsMultiline() || mText.LineCount() <= VisibleLines())
            break;
        // One notch is WHEEL_DELTA and moves 3 lines. The cast keeps the sign: turning the wheel
        // up is positive and lowers mTopLine.
        ScrollTo(mScrollX, mTopLine - static_cast<int16_t>(HIWORD(wParam)) * 3 / WHEEL_DELTA);
        return 0;
    case WM_HSCROLL:
    case WM_VSCROLL: OnScroll(message == WM_VSCROLL, LOWORD(wParam), HIWORD(wParam)); return 0;

    case WM_SETFOCUS: OnFocus(true); return 0;
    case WM_KILLFOCUS: OnFocus(false); return 0;

    // In a read-only field, Cut still copies; only the removal below is left out.
    case WM_CUT: Copy(); [[fallthrough]];
    case WM_CLEAR:
        if (!IsReadOnly())
            Replace({});
        return 0;
    case WM_COPY: Copy(); return 0;
    case WM_PASTE: Paste(); return 0;
    case WM_UNDO: Undo(); return 0;
    default:
        if (message >= EM_GETSEL && message <= EM_CHARFROMPOS)
            return OnEditMessage(message, wParam, lParam);
    }
    return Control::OnMessage(message, wParam, lParam);
}

LRESULT EditControl::OnEditMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    const int first = static_cast<int>(wParam);
    const int second = static_cast<int>(lParam);
    switch (message) {
    case EM_GETSEL:
        if (auto* start = reinterpret_cast<DWORD*>(wParam))
            *start = static_cast<DWORD>(mText.Start());
        if (auto* end = reinterpret_cast<DWORD*>(lParam))
            *end = static_cast<DWORD>(mText.End());
        // The result has 16 bits for each position. Those above 65535 arrive whole only through
        // the two pointers.
        return MAKELONG(mText.Start(), mText.End());
    case EM_SETSEL:
        // A negative start drops the selection and leaves the caret where it is. A negative end
        // means the end of the text, so 0 and -1 select everything.
        if (first < 0)
            Select(mText.Caret(), mText.Caret());
        else
            Select(first, second < 0 ? mText.Length() : second);
        return 1;
    case EM_REPLACESEL: Insert(TextAt(lParam), wParam != 0); return 1;

    case EM_GETRECT:
        if (auto* rect = reinterpret_cast<RECT*>(lParam))
            *rect = TextRect();
        return 0;
    case EM_SETRECT:
        mGivenRect = lParam ? *reinterpret_cast<const RECT*>(lParam) : RECT();
        ScrollTo(mScrollX, mTopLine);
        Invalidate();
        return 0;
    case EM_SETMARGINS: {
        const int average = FontMeasure(CurrentFont()).Average();
        // EC_USEFONTINFO, as wParam or as the value of one side, stands for the average width of a
        // character.
        const auto margin = [&](WORD value) {
            return wParam == EC_USEFONTINFO || value == EC_USEFONTINFO ? average : value;
        };
        if (wParam & EC_LEFTMARGIN)
            mLeftMargin = margin(LOWORD(lParam));
        if (wParam & EC_RIGHTMARGIN)
            mRightMargin = margin(HIWORD(lParam));
        ScrollTo(mScrollX, mTopLine);
        Invalidate();
        return 0;
    }

    case EM_SETREADONLY:
        SetWindowLong(mWindow, GWL_STYLE,
                      static_cast<LONG_PTR>(wParam ? Style() | ES_READONLY : Style() & ~ES_READONLY));
        Invalidate();
        return 1;
    // 0 shows the text itself. Any other character also keeps Copy and OfferSelection from giving
    // the text away.
    case EM_SETPASSWORDCHAR:
        mPassword = static_cast<char16_t>(wParam);
        ScrollTo(mScrollX, mTopLine);
        Invalidate();
        return 1;
    case EM_GETPASSWORDCHAR: return mPassword;
    // 0 and negative values remove the limit. It holds for what Insert adds; SetText does not
    // apply it, and a longer text is not cut.
    case EM_LIMITTEXT: mLimit = first > 0 ? first : INT_MAX; return 1;

    case EM_CANUNDO: return mText.CanUndo();
    case EM_UNDO: Undo(); return 1;

    // With one line, the answer is the first visible character instead of a line.
    case EM_GETFIRSTVISIBLELINE: return IsMultiline() ? mTopLine : PositionAt({TextRect().left, TextRect().top});
    case EM_LINESCROLL:
        // The program may pass any int, so the product is formed in 64 bits, where it cannot
        // overflow.
        ScrollTo(Limited(mScrollX + int64_t{first} * FontMeasure(CurrentFont()).Average()), Sum(mTopLine, second));
        return IsMultiline();
    case EM_SCROLLCARET: ScrollToCaret(); return 1;
    case EM_POSFROMCHAR: {
        // The length itself is allowed: it is the place behind the last character.
        if (first < 0 || first > mText.Length())
            return -1;
        const POINT point = PointOf(first);
        return MAKELONG(point.x, point.y);
    }
    case EM_CHARFROMPOS: {
        const POINT point = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        const RECT client = ClientRect();
        if (!PtInRect(&client, point))
            return -1;
        const int position = PositionAt(point);
        return MAKELONG(position, mText.LineOf(position));
    }
    default: return 0;
    }
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void UseEditingKey(UINT message, WPARAM key, bool isLocked)
{
    // Ctrl and a letter arrive as the characters 1 to 26.
    static constexpr struct
    {
        UINT message;
        WPARAM key;
        // Marks the keys that do nothing in a locked field. Cut is not among them, because it
        // still copies there.
        bool changes;
    } kKeys[] = {
        {WM_KEYDOWN, VK_LEFT, false},  {WM_KEYDOWN, VK_RIGHT, false},
        {WM_KEYDOWN, VK_HOME, false},  {WM_KEYDOWN, VK_END, false},
        {WM_KEYDOWN, VK_DELETE, true}, {WM_KEYDOWN, VK_BACK, true},
        {WM_CHAR, 'A' - 64, false},    {WM_CHAR, 'C' - 64, false},
        {WM_CHAR, 'X' - 64, false},    {WM_CHAR, 'V' - 64, true},
        {WM_CHAR, 'Z' - 64, true},     {WM_CHAR, VK_BACK, true},
        {WM_COPY, 0, false},           {WM_CUT, 0, false},
        {WM_PASTE, 0, true}, // some forms send these
    };
    const auto* const known =
        std::ranges::find_if(kKeys, [&](const auto& entry) { return entry.message == message && entry.key == key; });
    const bool isText = message == WM_CHAR && key >= ' ';
    // A listed key is used unless it changes the text of a locked field. Of the others, only
    // printable characters in an unlocked field count, so function keys, for example, are left to
    // others.
    if (known != std::end(kKeys) ? !known->changes || !isLocked : isText && !isLocked)
        UseKey();
}

void EditControl::OnKeyDown(int key)
{
    if (IsPart() && (key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT || key == VK_F4 ||
                     key == VK_RETURN || key == VK_ESCAPE)) {
        // These keys serve the control around the field, and the field itself does nothing with
        // them.
        SendMessage(mListener, WM_KEYDOWN, static_cast<WPARAM>(key), 0);
        return;
    }
    const bool shift = IsDown(VK_SHIFT);
    const bool control = IsDown(VK_CONTROL);
    const int caret = mText.Caret();
    const int line = mText.LineOf(caret);
    const bool lines = IsMultiline();
    if (key == VK_UP || key == VK_DOWN) {
        if (!lines && GetKeyUse() == KeyUse::Wanted)
            return; // in one line these keys only do what Left and Right do
        UseKey();
    }
    switch (key) {
    case VK_LEFT:
        // Without Shift and Ctrl, an arrow only leaves the selection: from 2 to 5, Left goes to 2
        // and Right to 5, not one character further.
        if (mText.HasSelection() && !shift && !control)
            return MoveCaret(mText.Start(), false);
        return MoveCaret(control ? mText.WordBefore(caret) : mText.Before(caret), shift);
    case VK_RIGHT:
        if (mText.HasSelection() && !shift && !control)
            return MoveCaret(mText.End(), false);
        return MoveCaret(control ? mText.WordAfter(caret) : mText.After(caret), shift);
    case VK_UP: return lines ? MoveLines(-1, shift) : MoveCaret(mText.Before(caret), shift);
    case VK_DOWN: return lines ? MoveLines(1, shift) : MoveCaret(mText.After(caret), shift);
    case VK_PRIOR: return lines ? MoveLines(-VisibleLines(), shift) : void();
    case VK_NEXT: return lines ? MoveLines(VisibleLines(), shift) : void();
    case VK_HOME: return MoveCaret(control ? 0 : mText.LineStart(line), shift);
    case VK_END: return MoveCaret(control ? mText.Length() : mText.LineEnd(line), shift);
    case VK_DELETE:
        // Cut does its own check for read-only fields, so it is sent in any case.
        if (shift)
            SendMessage(mWindow, WM_CUT, 0, 0);
        else if (!IsReadOnly())
            DeleteTo(control ? mText.WordAfter(caret) : mText.After(caret));
        return;
    case VK_INSERT:
        // Ctrl and Insert copy, Shift and Insert paste; both or neither do nothing.
        if (control != shift)
            SendMessage(mWindow, control ? WM_COPY : WM_PASTE, 0, 0);
        return;
    default: Default(WM_KEYDOWN, static_cast<WPARAM>(key), 0);
    }
}

void EditControl::OnChar(char16_t character)
{
    // Ctrl and a letter arrive as the characters 1 to 26.
    switch (character) {
    case 'A' - 64: Select(0, mText.Length()); return OfferSelection();
    case 'C' - 64: SendMessage(mWindow, WM_COPY, 0, 0); return;
    case 'V' - 64: SendMessage(mWindow, WM_PASTE, 0, 0); return;
    case 'X' - 64: SendMessage(mWindow, WM_CUT, 0, 0); return;
    case 'Z' - 64: SendMessage(mWindow, WM_UNDO, 0, 0); return;
    default: break;
    }
    // Stands behind the letters with Ctrl, so that selecting all and copying also work in a
    // read-only field.
    if (IsReadOnly())
        return;
    if (character == VK_BACK)
        return DeleteTo(mText.Before(mText.Caret()));
    if (character == 127) // arrives for Ctrl and Backspace
        return DeleteTo(mText.WordBefore(mText.Caret()));
    // Both characters become the full line end that the text stores. In a field of one line, the
    // next check drops them.
    if (IsMultiline() && (character == u'\r' || character == u'\n')) {
        UseKey();
        return Insert(u"\r\n");
    }
    if (character < u' ' && !(IsMultiline() && character == u'\t'))
        return;
    if (!TakesCharacter(character))
        return;
    // The first half of a surrogate pair waits in mHalf, so that the text never gets it alone from
    // here. For U+1F600, 0xD83D is kept and the following 0xDE00 completes it.
    if ((character & 0xFC00) == 0xD800) {
        mHalf = character;
        return;
    }
    // The exchange empties mHalf in any case: a half that is not followed by its partner is
    // dropped, and the new character goes in alone.
    const char16_t both[] = {std::exchange(mHalf, u'\0'), character};
    const bool isPair = both[0] && (character & 0xFC00) == 0xDC00;
    Insert(isPair ? std::u16string_view(both, 2) : std::u16string_view(both + 1, 1));
}

void EditControl::MoveCaret(int position, bool extend)
{
    Select(extend ? mText.Anchor() : position, position);
    ScrollToCaret();
    // During a drag the selection changes all the time; it is offered when the drag ends.
    if (!mbDragging)
        OfferSelection();
}

void EditControl::MoveLines(int lines, bool extend)
{
    const POINT now = PointOf(mText.Caret());
    // The wanted place includes the scroll offset, so it stays valid when the field scrolls. It
    // lets the caret return to its column after passing a shorter line.
    const int wanted = mWantedX >= 0 ? mWantedX : now.x + mScrollX;
    const int height = FontMeasure(CurrentFont()).Height();
    const int line = std::clamp(mText.LineOf(mText.Caret()) + lines, 0, mText.LineCount() - 1);
    const int y = TextRect().top + (line - mTopLine) * height;
    MoveCaret(PositionAt({wanted - mScrollX, y}), extend);
    // MoveCaret has set this to -1 through Select, so it must be stored again afterwards.
    mWantedX = wanted;
}

void EditControl::Select(int anchor, int caret)
{
    const bool had = mText.HasSelection();
    mText.Select(anchor, caret);
    mWantedX = -1;
    // A caret that moves without a selection before or after needs no redrawing.
    if (had || mText.HasSelection())
        Invalidate();
    PlaceCaret();
}

// --- Changes --------------------------------------------------------------------------------------------------------

std::u16string EditControl::Cased(std::u16string_view text) const
{
    const DWORD style = Style();
    if (style & ES_UPPERCASE)
        return ToUpper(std::u16string(text));
    return style & ES_LOWERCASE ? ToLower(std::u16string(text)) : std::u16string(text);
}

void EditControl::SetText(std::u16string_view text)
{
    // Clearing mbDragging before the capture is released also keeps WM_CAPTURECHANGED from
    // offering a selection.
    if (std::exchange(mbDragging,
                      false)) // otherwise the mouse would now select a part of a text that the user has not seen
        ReleaseCapture();
    mText.Set(Cased(text), IsMultiline());
    mScrollX = 0;
    mTopLine = 0;
    mWantedX = -1;
    OnTextChanged();
}

void EditControl::Insert(std::u16string_view text, bool undoable)
{
    std::u16string wanted = Cased(IsMultiline() ? WithFullLineEnds(text) : std::u16string(text));
    const size_t full = wanted.size();
    // The selected text will be replaced and does not count: with a limit of 10, a length of 8 and
    // 3 selected, there is room for 5.
    const int room = mLimit - (mText.Length() - static_cast<int>(mText.Selected().size()));
    // Looking back from one place behind the room finds the last character border that still fits,
    // so that no surrogate pair is split.
    if (static_cast<int>(full) > room)
        wanted.resize(room <= 0 ? 0 : PreviousCharacter(wanted, static_cast<size_t>(room) + 1));
    // Fits is asked again after each character taken from the end, until the rest is accepted or
    // nothing remains.
    while (!wanted.empty() && !Fits(wanted))
        wanted.resize(PreviousCharacter(wanted, wanted.size()));
    if (wanted.size() < full && wanted.ends_with(u'\r')) // half of a line end
        wanted.pop_back();
    // An empty text given by the caller deletes the selection. If nothing of a longer text fits,
    // the selection stays.
    if (!wanted.empty() || full == 0)
        Replace(wanted, undoable);
    // The parent was already notified in Replace and may have destroyed the window.
    if (wanted.size() < full && !IsGone())
        Notify(EN_MAXTEXT);
}

void EditControl::Replace(std::u16string_view text, bool undoable)
{
    // Nothing would change, so the parent gets no notice either.
    if (text.empty() && !mText.HasSelection())
        return;
    mText.Replace(text, undoable);
    mWantedX = -1;
    ScrollToCaret();
    OnTextChanged();
}

void EditControl::DeleteTo(int position)
{
    // A selection goes before the given position: Backspace then removes just the selected text.
    // Otherwise the stretch up to the position is selected for Replace to remove.
    if (!mText.HasSelection())
        mText.Select(mText.Caret(), position);
    Replace({});
}

void EditControl::Undo()
{
    if (!mText.CanUndo() || IsReadOnly())
        return;
    mText.Undo();
    ScrollToCaret();
    OnTextChanged();
}

void EditControl::OnTextChanged()
{
    // EN_UPDATE comes before the field is redrawn and EN_CHANGE at the very end, since the handler
    // of either may destroy the window.
    Notify(EN_UPDATE);
    if (IsGone())
        return;
    UpdateBars();
    PlaceCaret();
    Invalidate();
    Notify(EN_CHANGE);
}

void EditControl::Copy() const
{
    // Without a selection, the clipboard keeps what it has.
    if (mText.HasSelection() && !mPassword)
        SetClipboardText(mText.Selected());
}

// Called only for selections that the user makes. Fields also select their text when they get the focus, and that must
// not replace the marked text of other programs.
void EditControl::OfferSelection() const
{
    if (!mPassword)
        OfferMarkedText(mText.Selected());
}

void EditControl::Paste()
{
    std::u16string text;
    if (IsReadOnly() || !GetClipboardText(text))
        return;
    if (!IsMultiline())
        text = InOneLine(text);
    // Line ends alone become an empty text in one line, and Insert would delete the selection for
    // that.
    if (!text.empty())
        Insert(text);
}

// --- Mouse and focus ------------------------------------------------------------------------------------------------

void EditControl::OnButtonDown(POINT point, bool extend)
{
    SetFocus(mWindow);
    if (IsGone())
        return;
    const int position = PositionAt(point);
    // The third press of a triple click arrives as a plain WM_LBUTTONDOWN. It selects the line and
    // starts no drag.
    if (IsThirdClick(point)) {
        const int line = mText.LineOf(position);
        Select(mText.LineStart(line), mText.LineEnd(line));
        return OfferSelection();
    }
    Select(extend ? mText.Anchor() : position, position);
    StartDrag();
}

void EditControl::StartDrag()
{
    SetCapture(mWindow);
    mbDragging = true;
    SetTimer(mWindow, kDragTimer, 100, nullptr);
}

// Dragging after a double click selects whole words.
void EditControl::OnDoubleClick(POINT point)
{
    // Selecting a single word would show where the words of a password end.
    if (mPassword)
        mText.Select(0, mText.Length());
    else
        mText.SelectWord(CharacterAt(point));
    // OnDrag keeps this word selected in whichever direction the mouse goes.
    mFirstWord = {mText.Start(), mText.End()};
    // SelectWord has changed only mText; this redraws the field and places the caret.
    Select(mText.Anchor(), mText.Caret());
    mWordChosenAt = GetMessageTime();
    mWordPlace = point;
    StartDrag();
    mbDragsWords = !mPassword;
}

bool EditControl::IsThirdClick(POINT point) const
{
    // Time and place are compared with those of the double click, for which OnDoubleClick has
    // stored them.
    return GetMessageTime() - mWordChosenAt <= GetDoubleClickTime() &&
           std::abs(point.x - mWordPlace.x) <= GetSystemMetrics(SM_CXDOUBLECLK) &&
           std::abs(point.y - mWordPlace.y) <= GetSystemMetrics(SM_CYDOUBLECLK);
}

void EditControl::OnDrag(POINT point)
{
    if (!mbDragsWords)
        return MoveCaret(PositionAt(point), true);
    mText.SelectWord(CharacterAt(point));
    const auto [first, last] = mFirstWord;
    // The anchor changes sides so that the first word stays inside. If that is 6 to 11, dragging
    // to a word from 0 to 5 selects from 11 back to 0, and dragging to one from 12 to 17 selects 6
    // to 17.
    if (mText.Start() < first)
        Select(last, mText.Start());
    else
        Select(first, std::max(mText.End(), last));
    ScrollToCaret();
}

void EditControl::MakeCaret() const
{
    CreateCaret(mWindow, 0, Scaled(1), FontMeasure(CurrentFont()).Height());
    PlaceCaret();
    // A new caret is hidden until it is shown, so it appears only at its right place.
    ShowCaret(mWindow);
}

void EditControl::OnFocus(bool has)
{
    if (has)
        MakeCaret();
    else
        DestroyCaret();
    if (mText.HasSelection())
        Invalidate();
    // Comes last, because the parent may destroy the window in answer.
    Notify(has ? EN_SETFOCUS : EN_KILLFOCUS);
}

} // namespace platform
