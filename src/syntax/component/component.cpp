// Connects the editing component with a window: it gets the window's messages, timers, scroll bars and the clipboard.

#include "syntax/component/component.h"

#include "syntax/component/component_headers.h"
#include "syntax/component/lexers.h"
#include "syntax/component/messages.h"
#include "syntax/component/undo_history.h"

#include "platform/exchange/clipboard.h"
#include "platform/exchange/marked_text.h"
#include "platform/system/clock.h"
#include "platform/system/code_pages.h"
#include "platform/system/system_values.h"
#include "platform/window/key_use.h"

namespace client {

namespace {

using Scintilla::KeyMod;
using Scintilla::Keys;
using Scintilla::Message;
using Scintilla::Internal::Point;
using Scintilla::Internal::PRectangle;
using Scintilla::Internal::SelectionPosition;
using Scintilla::Internal::SelectionText;
using Scintilla::Internal::Surface;

// The component's timers have the numbers from kFirstTimer on, in the order of TickReason.
constexpr UINT_PTR kFirstTimer = 0x5C00;
// Lies beyond the numbers of TickReason, so OnTimer can tell it from the component's other timers.
constexpr UINT_PTR kIdleTimer = kFirstTimer + 0x10;
constexpr UINT kIdlePause = 10;

// GetKeyState is negative while a key is down. It goes by the messages taken from the queue so
// far, so the result fits the message that is being handled.
KeyMod GetModifiers()
{
    const int shift = GetKeyState(VK_SHIFT) < 0 ? static_cast<int>(KeyMod::Shift) : 0;
    const int control = GetKeyState(VK_CONTROL) < 0 ? static_cast<int>(KeyMod::Ctrl) : 0;
    const int alt = GetKeyState(VK_MENU) < 0 ? static_cast<int>(KeyMod::Alt) : 0;
    return static_cast<KeyMod>(shift | control | alt);
}

// A key that is not in the table, such as a letter, keeps its virtual key code. The constructor's
// assignment of 'Z' relies on this.
Keys ToKey(UINT key)
{
    static constexpr struct
    {
        int key;
        Keys name;
    } kKeys[] = {
        {VK_DOWN, Keys::Down},     {VK_UP, Keys::Up},         {VK_LEFT, Keys::Left},     {VK_RIGHT, Keys::Right},
        {VK_HOME, Keys::Home},     {VK_END, Keys::End},       {VK_PRIOR, Keys::Prior},   {VK_NEXT, Keys::Next},
        {VK_DELETE, Keys::Delete}, {VK_INSERT, Keys::Insert}, {VK_ESCAPE, Keys::Escape}, {VK_BACK, Keys::Back},
        {VK_TAB, Keys::Tab},       {VK_RETURN, Keys::Return}, {VK_ADD, Keys::Add},       {VK_SUBTRACT, Keys::Subtract},
        {VK_DIVIDE, Keys::Divide},
    };
    // The struct has no name, so its member is reached through the type of an element.
    const auto found = std::ranges::find(kKeys, static_cast<int>(key), &std::remove_cvref_t<decltype(kKeys[0])>::key);
    return found == std::end(kKeys) ? static_cast<Keys>(key) : found->name;
}

// Counts the UTF-16 units of a UTF-8 text without converting it. Bytes from 0x80 to 0xBF continue
// a character and count nothing; a first byte from 0xF0 on stands for a surrogate pair and counts
// 2. Characters of 1, 2 and 4 bytes thus give 1 + 1 + 2 = 4 units.
size_t CountUnits(std::string_view utf8)
{
    size_t units = 0;
    for (const char byte : utf8) {
        const auto value = static_cast<unsigned char>(byte);
        if (value < 0x80 || value >= 0xC0)
            units += value >= 0xF0 ? 2 : 1;
    }
    return units;
}

// A Scintilla editor that lives in a window of the client. HandleMessage brings in the window's
// messages, and Call brings in Scintilla's own numbered messages. In the other direction,
// Scintilla calls the overridden methods when it wants a timer, the mouse, a scroll bar or the
// clipboard, and these use mWindow. Changes of the text come back through NotifyParent, which
// first keeps mHighlights in step and then tells the listener.
class C_EditingComponent final : public I_EditingComponent, private Scintilla::Internal::ScintillaBase
{
public:
    C_EditingComponent(CWnd& window, Listener listener)
        : mWindow(window)
        , mListener(std::move(listener))
    {
        // Scintilla reaches the window through this handle, so the window must have been created
        // by now.
        wMain = reinterpret_cast<void*>(uintptr_t{window.m_hWnd});
        WndProc(Message::SetCodePage, SC_CP_UTF8, 0);
        WndProc(Message::SetCaretPeriod, 0, 0); // the caret does not blink, so that an idle program sleeps
        // Without a buffer of its own the component draws straight into the context that OnPaint
        // hands it.
        WndProc(Message::SetBufferedDraw, 0, 0);
        // AssignCmdKey takes the key in the lower 16 bits and the modifiers above them, where 2 is
        // Control and 1 is Shift.
        constexpr uintptr_t kWithControl = 2 << 16, kWithShift = 1 << 16;
        WndProc(Message::AssignCmdKey, 'Z' | kWithControl | kWithShift, SCI_REDO);
        WndProc(Message::SetAdditionalSelectionTyping, 1, 0); // into all lines of selected columns
    }
    void Close() override { Finalise(); }

    intptr_t Call(unsigned message, uintptr_t first, intptr_t second) override
    {
        const intptr_t result = WndProc(static_cast<Message>(message), first, second);
        if (message == SCI_SETMARGINWIDTHN)
            RefreshStyleData(); // wrapped lines may need another width before the next picture is painted
        return result;
    }
    void SetMaximumLength(int32_t units) override { mMaximumLength = units; }
    void SetLanguage(int language) override
    {
        // Scintilla takes over the new lexer and releases the former one.
        WndProc(Message::SetILexer, 0, reinterpret_cast<intptr_t>(MakeLexer(language, mHighlights)));
    }
    void SetClipboardFilters(Filter out, Filter in) override
    {
        mToClipboard = std::move(out);
        mFromClipboard = std::move(in);
    }
    void SetMarginPainter(Painter painter) override { mMarginPainter = std::move(painter); }
    void SetHighlights(const S_Highlights& highlights) override;
    SIZE MeasureLines(int32_t room) override;
    S_UndoHistory GetUndoHistory() const override { return ReadUndoHistory(*pdoc); }
    bool SetUndoHistory(const S_UndoHistory& history) override { return WriteUndoHistory(*pdoc, history); }

    // Returns whether the message is finished, and only then does `result` matter. False does not
    // mean that nothing was done: changes of focus and mouse moves take effect here and are still
    // left to the window.
    bool HandleMessage(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override
    {
        *result = 0;
        // The casts to SHORT keep the sign. While the mouse is captured, a point may lie left of
        // the window or above it, and 0xFFFB must become -5 and not 65531.
        const auto point = Point::FromInts(static_cast<SHORT>(LOWORD(static_cast<uint64_t>(lParam))),
                                           static_cast<SHORT>(HIWORD(static_cast<uint64_t>(lParam))));
        switch (message) {
        case WM_PAINT: OnPaint(); return true;
        // Reports the background as erased, because painting covers it anyway and erasing first
        // would flicker.
        case WM_ERASEBKGND: *result = 1; return true;
        case WM_SIZE: ChangeSize(); return true;
        case WM_SETFOCUS: SetFocusState(true); return false;
        case WM_KILLFOCUS: SetFocusState(false); return false;
        // In a dialog, Tab, Return, Escape and the arrows would otherwise move between the
        // controls or close it.
        case WM_GETDLGCODE: *result = DLGC_WANTALLKEYS | DLGC_WANTARROWS | DLGC_WANTTAB | DLGC_WANTCHARS; return true;
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN: return OnKey(static_cast<UINT>(wParam)); // with Alt, arrow keys select columns
        case WM_CHAR: OnCharacter(static_cast<char16_t>(wParam)); return true;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: {
            // SetFocus sends messages whose handlers may destroy the window. The handle is copied
            // so that the test afterwards needs no member of this object.
            const HWND window = mWindow.m_hWnd;
            mWindow.SetFocus();
            if (!IsWindow(window)) // the server has closed the form meanwhile
                return true;
        }
            // Text that may not be changed is not dragged, so a press in it selects anew.
            if ((pdoc->IsReadOnly() || SelectionContainsProtected()) && !FlagSet(GetModifiers(), KeyMod::Shift) &&
                !PointInSelMargin(point) && PointInSelection(point))
                SetEmptySelection(PositionFromLocation(point));
            ButtonDownWithModifiers(point, GetMessageTime(), GetModifiers());
            return true;
        case WM_LBUTTONUP:
            // A release after StartDrag ends in Drop instead of Scintilla's own handling, which
            // would not know where the text is to go.
            if (inDragDrop == DragDrop::dragging)
                Drop(point);
            else
                ButtonUpWithModifiers(point, GetMessageTime(), GetModifiers());
            OfferSelection();
            return true;
        case WM_MBUTTONDOWN: {
            const HWND window = mWindow.m_hWnd;
            mWindow.SetFocus();
            if (!IsWindow(window))
                return true;
            const Sci::Position place = PositionFromLocation(point);
            SetEmptySelection(place);
            PasteMarkedText(window);
            return true;
        }
        case WM_CAPTURECHANGED: EndDrag(); return false;
        case WM_MOUSEMOVE: ButtonMoveWithModifiers(point, GetMessageTime(), GetModifiers()); return false;
        case WM_SETCURSOR:
            // Over the frame and the scroll bars the pointer is left to the window.
            if (LOWORD(static_cast<uint64_t>(lParam)) != HTCLIENT)
                return false;
            ShowPointer();
            *result = 1;
            return true;
        case WM_MOUSEWHEEL: return OnWheel(static_cast<SHORT>(HIWORD(wParam)));
        case WM_VSCROLL: OnScroll(SB_VERT, LOWORD(wParam)); return true;
        case WM_HSCROLL: OnScroll(SB_HORZ, LOWORD(wParam)); return true;
        case WM_TIMER: return OnTimer(wParam);
        case WM_SYSCOLORCHANGE:
            UpdateBaseElements();
            InvalidateStyleRedraw();
            return false;
        default: return false;
        }
    }

private:
    // --- Painting ---

    void OnPaint()
    {
        CPaintDC dc(&mWindow);
        const RECT& area = dc.m_ps.rcPaint;
        // While this is `painting`, Scintilla compares what it styles with rcPaint and sets the
        // state to `abandoned` if a change reaches beyond it. rcPaint and paintingAllText must
        // therefore be right before PaintInto is called.
        paintState = PaintState::painting;
        rcPaint = PRectangle::FromInts(area.left, area.top, area.right, area.bottom);
        paintingAllText = rcPaint.Contains(GetClientRectangle());
        PaintInto(dc.m_hDC);
        // Colours have changed outside of the area that was to be painted, so everything is painted.
        const bool isIncomplete = paintState == PaintState::abandoned;
        if (isIncomplete) {
            paintState = PaintState::painting;
            rcPaint = GetClientRectangle();
            paintingAllText = true;
            PaintInto(dc.m_hDC);
        }
        paintState = PaintState::notPainting;
        // The margin is painted last, over the finished text, and when the component no longer
        // counts as painting.
        if (mMarginPainter)
            mMarginPainter(dc.m_hDC);
        // The paint context is clipped to the area that Windows asked for, so the second pass
        // could not show the rest. Another WM_PAINT does that.
        if (isIncomplete)
            mWindow.Invalidate(FALSE);
    }

    void PaintInto(HDC dc)
    {
        // The surface is made anew for each pass, because the context it draws into ends with the
        // paint message.
        const std::unique_ptr<Surface> surface = Surface::Allocate(technology);
        surface->Init(reinterpret_cast<void*>(uintptr_t{dc}), wMain.GetID());
        Paint(surface.get(), rcPaint);
    }

    // --- Keys and mouse ---

    bool OnKey(UINT key)
    {
        // Windows sends WM_CHAR after the key's own message. KeyDownWithModifiers sets this if the
        // key has run a command, and OnCharacter then ignores the character, so that a shortcut
        // does not also type something.
        mSwallowsCharacter = false;
        if (key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU)
            return false;
        // Giving up the mouse brings WM_CAPTURECHANGED, and EndDrag then ends the drag without
        // moving any text.
        if (key == VK_ESCAPE && inDragDrop == DragDrop::dragging) {
            platform::KeepKey();
            SetMouseCapture(false);
            return true;
        }
        // Deleting in a read-only text only ends the selection, which the component would not paint.
        if (pdoc->IsReadOnly())
            InvalidateWholeSelection();
        KeyDownWithModifiers(ToKey(key), GetModifiers(), &mSwallowsCharacter);
        // The codes from VK_PRIOR to VK_DOWN are the paging keys, End, Home and the four arrows.
        const bool isMove = key >= VK_PRIOR && key <= VK_DOWN;
        // In a read-only text only moves and the letters A and C count as a use of the key, even
        // if Scintilla has taken another one. The return value does not follow this distinction.
        if (mSwallowsCharacter && key != VK_ESCAPE && (!pdoc->IsReadOnly() || isMove || key == 'A' || key == 'C'))
            platform::UseKey();
        // A selection made with Shift or Control has no release of the mouse after it, so it is
        // offered here.
        if (GetModifiers() != KeyMod::Norm)
            OfferSelection();
        return mSwallowsCharacter;
    }

    void OnCharacter(char16_t unit)
    {
        if (unit < 0x20 || unit == 0x7F || mSwallowsCharacter) // the key itself has been handled already
            return;
        if (!pdoc->IsReadOnly())
            platform::UseKey();
        // A character beyond 0xFFFF comes in two messages. The first half waits in mHighHalf, and
        // the second completes it: 0xD83D and then 0xDE00 make one character of 4 bytes in UTF-8.
        if (unit >= 0xD800 && unit < 0xDC00) {
            mHighHalf = unit;
            return;
        }
        std::u16string character(1, unit);
        if (unit >= 0xDC00 && unit < 0xE000)
            character.insert(character.begin(), mHighHalf);
        InsertCharacter(Utf8FromWide(character), Scintilla::CharacterSource::DirectInput);
    }

    void InsertCharacter(std::string_view text, Scintilla::CharacterSource source) override
    {
        // The text is typed once for each selection, so one letter typed into 5 selected lines
        // needs room for 5 units. If it does not fit, nothing is typed in any of them.
        if (text.empty() || CountUnits(text) * sel.Count() > GetRoom())
            return;
        const auto IsBlank = [](char letter) { return letter == ' ' || letter == '\t' || letter == '\n'; };
        // A new word begins where a letter follows a blank. With "ab cd" typed in one go, the step
        // ends before the c, so the first undo takes back "cd" and the next one "ab ".
        if (!IsBlank(text.front()) && IsBlank(pdoc->CharAt(CurrentPosition() - 1)))
            EndStep();
        ScintillaBase::InsertCharacter(text, source);
    }

    // Undoing takes back a word or the end of a line, not all that was typed.
    void EndStep()
    {
        // The empty action changes no text, but it keeps Scintilla from joining the next typed
        // character to the ones before.
        pdoc->BeginUndoAction();
        pdoc->EndUndoAction();
    }

    // Returns how many units may still come in place of the selection.
    size_t GetRoom()
    {
        // A negative maximum, as at the start, means that there is no limit.
        if (mMaximumLength < 0)
            return SIZE_MAX;
        const auto length = pdoc->Length();
        const std::string_view text(pdoc->BufferPointer(), static_cast<size_t>(length));
        const auto begin = static_cast<size_t>(SelectionStart().Position());
        const auto end = static_cast<size_t>(SelectionEnd().Position());
        // The selection will be replaced, so its units are free again: with a maximum of 10 and 8
        // units, 3 of them selected, the 5 others leave room for 5.
        const size_t others = CountUnits(text) - CountUnits(text.substr(begin, end - begin));
        const auto maximum = static_cast<size_t>(mMaximumLength);
        // A text may already be longer than the maximum. The comparison gives 0 then, where the
        // unsigned difference would become huge.
        return maximum > others ? maximum - others : 0;
    }

    void ShowPointer()
    {
        // WM_SETCURSOR does not bring the mouse's place with it, so it is asked for here. The
        // arrow over selected text shows that it can be dragged.
        POINT point;
        GetCursorPos(&point);
        mWindow.ScreenToClient(&point);
        const Point place = Point::FromInts(point.x, point.y);
        if (PointInSelMargin(place))
            DisplayCursor(GetMarginCursor(place));
        else if (!SelectionEmpty() && PointInSelection(place))
            DisplayCursor(Scintilla::Internal::Window::Cursor::arrow);
        else
            DisplayCursor(Scintilla::Internal::Window::Cursor::text);
    }

    int KeyCommand(Message command) override
    {
        constexpr Message kErasing[] = {Message::DelWordLeft, Message::DelWordRight, Message::DelWordRightEnd,
                                        Message::DelLineLeft, Message::DelLineRight};
        if (!SelectionEmpty() && std::ranges::find(kErasing, command) != std::end(kErasing))
            return static_cast<int>(WndProc(Message::Clear, 0, 0)); // erases the selection, not the text beside it
        if (command == Message::NewLine)
            EndStep();
        // The component does not paint the selection that Tab begins or ends.
        const bool selects = command == Message::Tab || command == Message::BackTab;
        if (selects)
            InvalidateWholeSelection();
        const int result = ScintillaBase::KeyCommand(command);
        // The caret goes back by columns, so it may have got into an identifier's name.
        if (command == Message::BackTab && SelectionEmpty())
            SetEmptySelection(MovePositionOutsideChar(CurrentPosition(), -1));
        if (selects)
            InvalidateWholeSelection();
        return result;
    }

    // The mouse is released only if this window has it, so that another window's capture is not
    // ended.
    void SetMouseCapture(bool on) override
    {
        if (on)
            mWindow.SetCapture();
        else if (HaveMouseCapture())
            ReleaseCapture();
    }
    bool HaveMouseCapture() override { return GetCapture() == mWindow.m_hWnd; }

    // --- Dragged text ---

    // Selected text can be dragged to another place in the same text.
    void StartDrag() override
    {
        // The drag stays inside the window and uses only the captured mouse. The timer makes
        // Scintilla repeat the last mouse move ten times a second, so the text scrolls on while
        // the mouse rests beyond the edge.
        inDragDrop = DragDrop::dragging;
        SetMouseCapture(true);
        FineTickerStart(TickReason::scroll, 100, 10);
    }

    void Drop(Point point)
    {
        SelectionText text; // as it is now, since the server may have changed it during the drag
        CopySelectionRange(&text);
        const bool copies = FlagSet(GetModifiers(), KeyMod::Ctrl);
        // A drop outside of the text area changes nothing. Inside it, the text is moved unless
        // Control is down.
        if (text.Length() > 0 && GetClientRectangle().Contains(point))
            DropAt(SPositionFromLocation(point, false, false, false), text.Data(), text.Length(), !copies,
                   text.rectangular);
        // This brings WM_CAPTURECHANGED, and EndDrag clears inDragDrop. DropAt still reads that
        // state to know that the text comes from here, so the release must come after it.
        SetMouseCapture(false);
    }

    // Called when the window loses the mouse, for whatever reason.
    void EndDrag()
    {
        // An ordinary selection with the mouse also ends here. The state is reset in each case,
        // but only a real drag has a mark and a timer to remove.
        if (std::exchange(inDragDrop, DragDrop::none) != DragDrop::dragging)
            return;
        SetDragPosition(SelectionPosition(Sci::invalidPosition));
        FineTickerCancel(TickReason::scroll);
    }

    // --- Scrolling ---

    bool OnWheel(int delta)
    {
        if (MaxScrollPos() == 0)
            return false; // the form may scroll instead
        constexpr int kLinesForNotch = 3;
        // Fine wheels report parts of a notch, which is 120. Three turns of 50 make 150, which is
        // 1 notch, and 30 are kept for the next turn. Turning forwards gives a positive number and
        // scrolls up, hence the minus below.
        mWheelRest += delta;
        const int notches = mWheelRest / WHEEL_DELTA;
        mWheelRest %= WHEEL_DELTA;
        ScrollTo(topLine - notches * kLinesForNotch);
        return true;
    }

    void OnScroll(int bar, UINT code)
    {
        SCROLLINFO info;
        info.fMask = SIF_ALL;
        mWindow.GetScrollInfo(bar, &info);
        constexpr int kAcross = 20;
        const int line = bar == SB_VERT ? 1 : kAcross;
        // A page is one line less than what is visible, so that one line stays in sight: of 30
        // lines, 29 go by. In a very small window it is still one line.
        const int page = std::max(static_cast<int>(info.nPage) - line, line);
        int position = bar == SB_VERT ? static_cast<int>(topLine) : xOffset;
        switch (code) {
        case SB_LINEUP: position -= line; break;
        case SB_LINEDOWN: position += line; break;
        case SB_PAGEUP: position -= page; break;
        case SB_PAGEDOWN: position += page; break;
        case SB_TOP: position = 0; break;
        case SB_BOTTOM: position = info.nMax; break;
        // nTrackPos has 32 bits, while the message itself carries only 16, which would not do for
        // long texts.
        case SB_THUMBTRACK:
        case SB_THUMBPOSITION: position = info.nTrackPos; break;
        default: return;
        }
        // ScrollTo keeps the line within the text by itself. The limit across is worked out here:
        // with a maximum of 500 and a page of 200, the last position is 301.
        if (bar == SB_VERT)
            ScrollTo(position);
        else
            HorizontalScrollTo(std::clamp(position, 0, std::max(info.nMax - static_cast<int>(info.nPage) + 1, 0)));
    }

    void SetVerticalScrollPos() override { mWindow.SetScrollPos(SB_VERT, static_cast<int>(topLine)); }
    void SetHorizontalScrollPos() override { mWindow.SetScrollPos(SB_HORZ, xOffset); }

    bool ModifyScrollBars(Sci::Line maximum, Sci::Line page) override
    {
        // Wrapped lines always fit, so they need no bar across. A bar that is not wanted gets the
        // maximum 0 and the page 1, and Windows hides a bar whose page covers its range.
        const bool hasAcross = horizontalScrollBarVisible && !Wrapping();
        const bool isChanged = SetBar(SB_VERT, verticalScrollBarVisible ? static_cast<int>(maximum) : 0,
                                      verticalScrollBarVisible ? static_cast<int>(page) : 1, static_cast<int>(topLine));
        const int across = static_cast<int>(GetTextRectangle().Width()); // the other bar may have changed this width
        if (hasAcross) // the window may have become wider, and the user could not scroll back without a bar
            HorizontalScrollTo(std::min(xOffset, std::max(scrollWidth - across + 1, 0)));
        // SetBar stands before isChanged, because otherwise || would skip this bar once the
        // vertical one has changed.
        return SetBar(SB_HORZ, hasAcross ? scrollWidth : 0, hasAcross ? across : 1, xOffset) || isChanged;
    }

    bool SetBar(int bar, int maximum, int page, int position)
    {
        SCROLLINFO info;
        info.fMask = SIF_ALL;
        mWindow.GetScrollInfo(bar, &info);
        // Showing or hiding a bar resizes the client area, and WM_SIZE then leads back here
        // through ChangeSize. That ends only because an unchanged bar is left alone. A new
        // position alone does not count as a change; SetVerticalScrollPos and
        // SetHorizontalScrollPos show it.
        if (info.nMax == maximum && info.nPage == static_cast<UINT>(page))
            return false;
        info.fMask = SIF_RANGE | SIF_PAGE | SIF_POS;
        info.nMin = 0;
        info.nMax = maximum;
        info.nPage = static_cast<UINT>(std::max(page, 0));
        info.nPos = position;
        mWindow.SetScrollInfo(bar, &info);
        return true;
    }

    // --- Clipboard ---

    void Copy() override
    {
        if (sel.Empty())
            return;
        SelectionText text;
        CopySelectionRange(&text);
        CopyToClipboard(text);
    }
    void CopyToClipboard(const SelectionText& text) override
    {
        // The clipboard gets plain text, which does not tell that it was columns. Paste takes a
        // text equal to this one for columns, and an ordinary copy empties it.
        mCopiedColumns = text.rectangular ? ForClipboard(text) : std::u16string();
        SetClipboardText(ForClipboard(text));
    }
    std::u16string ForClipboard(const SelectionText& text) const
    {
        const std::string bytes(text.Data(), text.Length());
        return WideFromUtf8(mToClipboard ? mToClipboard(bytes) : bytes);
    }
    bool CanPaste() override { return Editor::CanPaste() && IsClipboardFormatAvailable(CF_UNICODETEXT); }

    void Paste() override
    {
        std::u16string text;
        if (!Editor::CanPaste() || !GetClipboardText(text)) // nothing is pasted into the names of identifiers
            return;
        // Lines in the clipboard usually end with \r\n; the text here gets only the \n.
        std::erase(text, u'\r');
        const PasteShape shape = !text.empty() && text == mCopiedColumns ? PasteShape::rectangular : PasteShape::stream;
        if (const size_t room = GetRoom(); text.size() > room) {
            // If the first unit that no longer fits is the second half of a surrogate pair, the
            // first half is cut off too, since it would be no character alone.
            const bool splitsPair = room > 0 && text[room] >= 0xDC00 && text[room] < 0xE000;
            text.resize(room - (splitsPair ? 1 : 0));
        }
        std::string bytes = Utf8FromWide(text);
        if (mFromClipboard)
            bytes = mFromClipboard(std::move(bytes));
        // Joins the erasing of the selection and the insertion, so that one undo takes back both.
        const Scintilla::Internal::UndoGroup step(pdoc);
        ClearSelection(false);
        InsertPasteShape(bytes.data(), static_cast<Sci::Position>(bytes.size()), shape);
        EnsureCaretVisible();
    }

    void OfferSelection()
    {
        if (sel.Empty())
            return;
        SelectionText text;
        CopySelectionRange(&text);
        OfferMarkedText(ForClipboard(text));
    }

    // Nothing is to be done when text is selected: OfferSelection hands it over when the selection is complete.
    void ClaimSelection() override {}

    // --- Timers ---

    void FineTickerStart(TickReason reason, int milliseconds, int) override
    {
        // The bit in mTimers answers FineTickerRunning. OnTimer gets the reason back by
        // subtracting kFirstTimer from the timer's number.
        mWindow.SetTimer(kFirstTimer + static_cast<UINT_PTR>(reason), static_cast<UINT>(milliseconds));
        mTimers |= 1u << static_cast<unsigned>(reason);
    }
    void FineTickerCancel(TickReason reason) override
    {
        if (!FineTickerRunning(reason))
            return;
        mWindow.KillTimer(kFirstTimer + static_cast<UINT_PTR>(reason));
        mTimers &= ~(1u << static_cast<unsigned>(reason));
    }
    bool FineTickerRunning(TickReason reason) override { return mTimers & 1u << static_cast<unsigned>(reason); }

    bool SetIdle(bool on) override
    {
        // Scintilla asks for idle time to wrap and style long texts bit by bit, and a timer
        // provides it. Only a change touches the timer, since setting it again would begin the
        // pause anew.
        if (on != idler.state) {
            idler.state = on;
            if (on)
                mWindow.SetTimer(kIdleTimer, kIdlePause);
            else
                mWindow.KillTimer(kIdleTimer);
        }
        return idler.state;
    }

    bool OnTimer(UINT_PTR id)
    {
        if (id == kIdleTimer) {
            // Idle returns false when no work is left. The timer stops then, so that it does not
            // wake the program for nothing.
            if (!Idle())
                SetIdle(false);
            return true;
        }
        // Other numbers belong to timers of the window itself, which gets them because of the
        // false.
        if (id < kFirstTimer || id > kFirstTimer + static_cast<UINT_PTR>(TickReason::platform))
            return false;
        TickFor(static_cast<TickReason>(id - kFirstTimer));
        return true;
    }

    // --- Texts and reports ---

    std::unique_ptr<Scintilla::Internal::CaseFolder> CaseFolderForEncoding() override
    {
        // With this folder, a search that ignores case also works for letters outside of ASCII.
        return std::make_unique<Scintilla::Internal::CaseFolderUnicode>();
    }
    std::string CaseMapString(const std::string& text, CaseMapping mapping) override
    {
        using Scintilla::Internal::CaseConversion;
        if (mapping == CaseMapping::same)
            return text;
        return CaseConvertString(text, mapping == CaseMapping::upper ? CaseConversion::upper : CaseConversion::lower);
    }
    // The constructor has set UTF-8 as the text's encoding, so neither direction needs a
    // conversion.
    std::string UTF8FromEncoded(std::string_view text) const override { return std::string(text); }
    std::string EncodedFromUTF8(std::string_view text) const override { return std::string(text); }

    void NotifyChange() override {} // the notices that follow say more
    void NotifyParent(Scintilla::NotificationData data) override
    {
        S_EditorNotice notice;
        notice.code = static_cast<int>(data.nmhdr.code);
        notice.position = data.position;
        notice.length = data.length;
        notice.linesAdded = data.linesAdded;
        notice.character = data.ch;
        notice.changes = static_cast<int>(data.modificationType);
        notice.margin = data.margin;
        notice.withControl = static_cast<int>(data.modifiers) & static_cast<int>(KeyMod::Ctrl);
        // The ranges move before the listener hears of the change. If it calls SetHighlights in
        // turn, the old and new ranges both refer to the changed text.
        if (notice.changes & (SC_MOD_INSERTTEXT | SC_MOD_DELETETEXT))
            MoveHighlights(notice);
        mListener(notice);
    }
    void MoveHighlights(const S_EditorNotice& notice);

    intptr_t DefWndProc(Message, uintptr_t, intptr_t) override { return 0; }
    void CreateCallTipWindow(PRectangle) override {} // the client shows tips of its own
    void AddToPopUp(const char*, int, bool) override {}

    CWnd& mWindow;
    Listener mListener;
    Painter mMarginPainter;
    Filter mToClipboard;
    Filter mFromClipboard;
    S_Highlights mHighlights;
    int32_t mMaximumLength = -1;
    bool mSwallowsCharacter = false; // the key that is down has been handled, so its character is ignored
    char16_t mHighHalf = 0;
    std::u16string mCopiedColumns; // pasted as columns while they are in the clipboard
    int mWheelRest = 0;
    unsigned mTimers = 0; // one bit for each reason
};

// Lays out each line as for painting and returns the width of the widest part and the height of
// them all. A `room` of 0 or less means that lines are not wrapped. The time grows with the length
// of the text.
SIZE C_EditingComponent::MeasureLines(int32_t room)
{
    using Scintilla::Internal::LineLayout;
    // The fonts must be measured before a line is laid out, because vs gives the widths and the
    // line height.
    RefreshStyleData();
    const std::unique_ptr<Surface> surface = CreateMeasurementSurface();
    SIZE size{};
    for (Sci::Line line = 0; line < pdoc->LinesTotal(); ++line) {
        // The layout needs room for the line's bytes, its line break included. For the last line,
        // the start of the next one is the end of the text.
        LineLayout layout(line, static_cast<int>(pdoc->LineStart(line + 1) - pdoc->LineStart(line)) + 1);
        view.LayoutLine(*this, surface.get(), vs, &layout, room > 0 ? room : LineLayout::wrapWidthInfinite);
        for (int part = 0; part < layout.lines; ++part) {
            // Positions count from the beginning of the whole line, so a wrapped part from 300 to
            // 450 is 150 wide. The line break is left out.
            const int end = layout.LineLastVisible(part, LineLayout::Scope::visibleOnly);
            const auto width = layout.positions[end] - layout.positions[layout.LineStart(part)];
            size.cx = std::max(size.cx, static_cast<LONG>(std::ceil(width)));
        }
        size.cy += layout.lines * vs.lineHeight;
    }
    return size;
}

// --- Words that stand out -------------------------------------------------------------------------------------------

// Only ranges that change are styled anew. What has no styles yet gets them from the lexer.
void C_EditingComponent::SetHighlights(const S_Highlights& highlights)
{
    if (highlights == mHighlights)
        return;
    std::vector<S_EditorRange> changed;
    // Collects the ranges that are in just one of the two lists, which are those that come or go.
    // Both lists must be sorted for this.
    const auto Compare = [&changed](const std::vector<S_EditorRange>& old, const std::vector<S_EditorRange>& fresh) {
        std::ranges::set_symmetric_difference(old, fresh, std::back_inserter(changed));
    };
    Compare(mHighlights.occurrences, highlights.occurrences);
    if (mHighlights.isBlockComplete == highlights.isBlockComplete) {
        Compare(mHighlights.block, highlights.block);
    } else {
        // The look of the block depends on whether it is complete, so here the old and the new
        // ranges are styled anew even where they are equal.
        changed.insert(changed.end(), mHighlights.block.begin(), mHighlights.block.end());
        changed.insert(changed.end(), highlights.block.begin(), highlights.block.end());
    }
    mHighlights = highlights;
    // StartStyling moves the mark up to which the text counts as styled. It is put back after the
    // loop; otherwise the lexer would go on from the last changed range.
    const Sci::Position styled = pdoc->GetEndStyled();
    for (const S_EditorRange& range : changed) {
        std::string styles;
        // Stops at the styled part: if that ends at 100, a range from 95 to 110 gets 5 styles
        // here. Each goes back to its plain style first, so a range that is no longer highlighted
        // loses its look.
        for (Sci::Position place = range.begin; place < std::min<Sci::Position>(range.end, styled); ++place)
            styles += ToPlainStyle(pdoc->StyleAt(place));
        HighlightStyles(mHighlights, range.begin, styles);
        pdoc->StartStyling(range.begin);
        pdoc->SetStyles(static_cast<Sci::Position>(styles.size()), styles.data());
    }
    pdoc->StartStyling(styled);
}

void C_EditingComponent::MoveHighlights(const S_EditorNotice& notice)
{
    const auto Move = [&notice](std::vector<S_EditorRange>& ranges) {
        for (S_EditorRange& range : ranges) {
            if (notice.changes & SC_MOD_INSERTTEXT) {
                // Text inserted at the beginning of a range pushes it on, and text at its end
                // stays outside. With 2 bytes, a range from 5 to 8 becomes 7 to 10 if they come at
                // 5, becomes 5 to 10 if they come at 6, and stays as it is if they come at 8.
                range.begin += range.begin >= notice.position ? notice.length : 0;
                range.end += range.end > notice.position ? notice.length : 0;
            } else {
                // Each end goes back by as much of the deleted text as lay before it. If 4 bytes
                // are deleted from 3 on, a range from 5 to 8 becomes 3 to 4: its beginning goes
                // back by 2 and its end by 4.
                range.begin -= std::clamp<intptr_t>(range.begin - notice.position, 0, notice.length);
                range.end -= std::clamp<intptr_t>(range.end - notice.position, 0, notice.length);
            }
        }
        // A range whose text has been deleted completely has both ends at the same place and is
        // dropped.
        std::erase_if(ranges, [](const S_EditorRange& range) { return range.IsEmpty(); });
    };
    Move(mHighlights.occurrences);
    Move(mHighlights.block);
}

} // namespace

// The component keeps a reference to the window, which must therefore outlive it.
std::unique_ptr<I_EditingComponent> MakeEditingComponent(CWnd& window, I_EditingComponent::Listener listener)
{
    return std::make_unique<C_EditingComponent>(window, std::move(listener));
}

} // namespace client
