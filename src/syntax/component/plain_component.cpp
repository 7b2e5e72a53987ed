// A plain edit control in place of the editing component. It has all but colours, marks and folding.
#include "syntax/component/component.h"

#include "syntax/component/messages.h"

#include "base/text/character_maps.h"
#include "platform/controls/edit.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/code_pages.h"

#include <algorithm>
#include <cstring>

namespace client {

namespace {

// Serves the editing component's SCI_ messages with an ordinary multiline edit control. The text
// lives in the control; the class keeps only the control's style, the search flags, the target and
// one copy lent to callers. Callers count positions in UTF-8 bytes with \n line ends, so
// ToPosition and ToUnits translate at each crossing by reading the whole text again. Searching
// needs the flags and the target set first, and leaves the place found as the target for
// SCI_REPLACETARGET. Messages of the surrounding window come in through HandleMessage, which also
// reports edits to the listener.
class C_PlainComponent final : public I_EditingComponent
{
public:
    C_PlainComponent(CWnd& window, Listener listener)
        : mWindow(window)
        , mListener(std::move(listener))
    {
        MakeControl(true);
    }

    intptr_t Call(unsigned message, uintptr_t first, intptr_t second) override
    {
        // Only the messages that take text read through this pointer; for the others the second
        // value is a plain number.
        const auto* text = reinterpret_cast<const char*>(second);
        switch (message) {
        case SCI_GETLENGTH: return static_cast<intptr_t>(GetText().size());
        case SCI_GETTEXT: return Copy(GetText(), second);
        // The pointer holds until the next such call replaces mCopy. Later edits do not show in
        // it.
        case SCI_GETCHARACTERPOINTER: mCopy = GetText(); return reinterpret_cast<intptr_t>(mCopy.c_str());
        case SCI_GETCHARAT: return CharacterAt(first);
        case SCI_SETTEXT: SetText(WideFromUtf8(text)); return 0;
        case SCI_CLEARALL: SetText({}); return 0;
        case SCI_REPLACESEL: Replace(WideFromUtf8(text)); return 0;
        case SCI_SETREADONLY: mEdit.SendMessage(EM_SETREADONLY, first); return 0;
        case SCI_GETREADONLY: return (mEdit.GetStyle() & ES_READONLY) != 0;

        case SCI_GETSELECTIONSTART: return ToPosition(GetSelection().first);
        // The control reports its selection in ascending order, so the end counts as the caret and
        // the start as the anchor, even if the user selected backwards.
        case SCI_GETSELECTIONEND:
        case SCI_GETCURRENTPOS: return ToPosition(GetSelection().second);
        case SCI_GETANCHOR: return ToPosition(GetSelection().first);
        // A negative end selects to the end of the text, since ToUnits turns it into the full
        // length.
        case SCI_SETSEL: Select(ToUnits(static_cast<intptr_t>(first)), ToUnits(second)); return 0;
        case SCI_GOTOPOS:
        case SCI_SETEMPTYSELECTION:
            Select(ToUnits(static_cast<intptr_t>(first)), ToUnits(static_cast<intptr_t>(first)));
            return 0;
        case SCI_SELECTALL: Select(0, -1); return 0;
        case SCI_SCROLLCARET: return mEdit.SendMessage(EM_SCROLLCARET);

        case SCI_COPY: return mEdit.SendMessage(WM_COPY);
        case SCI_CUT: return mEdit.SendMessage(WM_CUT);
        case SCI_PASTE: return mEdit.SendMessage(WM_PASTE);
        case SCI_CLEAR: return mEdit.SendMessage(WM_CLEAR);
        case SCI_CANPASTE: return !(mEdit.GetStyle() & ES_READONLY) && IsClipboardFormatAvailable(CF_UNICODETEXT);
        case SCI_UNDO:
        case SCI_REDO: return mEdit.SendMessage(EM_UNDO); // the control redoes a change by undoing it again
        // Undo and redo are one switch in this control, so both questions have the same answer.
        case SCI_CANUNDO:
        case SCI_CANREDO: return mEdit.SendMessage(EM_CANUNDO);
        case SCI_EMPTYUNDOBUFFER: return mEdit.SendMessage(EM_EMPTYUNDOBUFFER);

        // EM_GETLINECOUNT would count wrapped rows, so the line ends are counted instead: "a\nb"
        // has 2 lines and an empty text has 1.
        case SCI_GETLINECOUNT: return static_cast<intptr_t>(std::ranges::count(GetText(), '\n')) + 1;
        case SCI_LINEFROMPOSITION: return LineOf(static_cast<intptr_t>(first));
        case SCI_POSITIONFROMLINE: return StartOf(static_cast<intptr_t>(first));
        case SCI_GETLINEENDPOSITION: return std::max<intptr_t>(StartOf(static_cast<intptr_t>(first) + 1) - 1, 0);
        case SCI_GETFIRSTVISIBLELINE: return mEdit.SendMessage(EM_GETFIRSTVISIBLELINE);
        case SCI_SETFIRSTVISIBLELINE:
            return mEdit.SendMessage(EM_LINESCROLL, 0,
                                     static_cast<intptr_t>(first) - mEdit.SendMessage(EM_GETFIRSTVISIBLELINE));
        case SCI_POSITIONFROMPOINT:
        case SCI_CHARPOSITIONFROMPOINT:
            return ToPosition(LOWORD(static_cast<uint64_t>(mEdit.SendMessage(
                EM_CHARFROMPOS, 0,
                static_cast<LPARAM>(MAKELONG(static_cast<unsigned>(first), static_cast<unsigned>(second)))))));
        // The control packs x and y into 16 bits each. The cast to SHORT keeps the sign of a point
        // scrolled out of view, so 0xFFF0 becomes -16.
        case SCI_POINTXFROMPOSITION: return static_cast<SHORT>(LOWORD(PointOf(second)));
        case SCI_POINTYFROMPOSITION: return static_cast<SHORT>(HIWORD(PointOf(second)));

        case SCI_SETSEARCHFLAGS: mFlags = static_cast<unsigned>(first); return 0;
        case SCI_SETTARGETRANGE: mTarget = {static_cast<intptr_t>(first), second}; return 0;
        case SCI_GETTARGETSTART: return mTarget.first;
        case SCI_GETTARGETEND: return mTarget.second;
        case SCI_SEARCHINTARGET: return Search({text, first});
        case SCI_REPLACETARGET:
            // The control can replace only its selection, so the target is selected first and the
            // user's selection moves with it.
            Select(ToUnits(mTarget.first), ToUnits(mTarget.second));
            Replace(WideFromUtf8({text, first == static_cast<uintptr_t>(-1) ? std::strlen(text) : first}));
            return static_cast<intptr_t>(first);
        case SCI_SETWRAPMODE: MakeControl(first != SC_WRAP_NONE); return 0;
        // The control has no marks.
        case SCI_MARKERNEXT:
        case SCI_MARKERPREVIOUS:
        case SCI_MARKERADD:
        case SCI_MARKERLINEFROMHANDLE:
        case SCI_BRACEMATCH: return -1;
        // A message without a counterpart is dropped, and the 0 reads as an empty or negative
        // answer.
        default: return 0;
        }
    }

    // True means that the message is dealt with. Only WM_SETFONT writes to the result; the other
    // cases leave it as the caller set it.
    bool HandleMessage(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override
    {
        switch (message) {
        case WM_SIZE:
            mEdit.MoveWindow(0, 0, LOWORD(static_cast<uint64_t>(lParam)), HIWORD(static_cast<uint64_t>(lParam)));
            return true;
        case WM_SETFOCUS: mEdit.SetFocus(); return true;
        case WM_SETFONT: *result = mEdit.SendMessage(message, wParam, lParam); return true;
        case WM_COMMAND:
            if (HIWORD(wParam) != EN_CHANGE)
                return false;
            // EN_CHANGE does not tell what changed, so a fixed description goes out: even a
            // deletion is reported as text inserted by the user.
            mListener({.code = SCN_MODIFIED, .linesAdded = 1, .changes = SC_MOD_INSERTTEXT | SC_PERFORMED_USER});
            return true;
        default: return false;
        }
    }

    void SetMaximumLength(int32_t units) override
    {
        mEdit.SendMessage(EM_LIMITTEXT, units < 0 ? 0x7FFFFFFE : static_cast<WPARAM>(units));
    }
    void SetLanguage(int) override {} // it has no colours
    void Close() override { mEdit.DestroyWindow(); }

private:
    // Wrapping depends on a style that an edit control takes only when it is created, so a change
    // means a new control that gets the old one's text.
    void MakeControl(bool wraps)
    {
        // Without ES_AUTOHSCROLL the control wraps its lines. ES_NOHIDESEL keeps the selection
        // visible while another window has the focus.
        const DWORD style = WS_CHILD | WS_VISIBLE | WS_VSCROLL | ES_MULTILINE | ES_AUTOVSCROLL | ES_WANTRETURN |
                            ES_NOHIDESEL | (wraps ? 0 : ES_AUTOHSCROLL | WS_HSCROLL);
        // Compares with the style last asked for, as the control's own style also shows
        // ES_READONLY once that is set.
        if (mEdit.m_hWnd && mStyle == style)
            return;
        // The text has to be read before the old window is destroyed.
        const std::u16string text = mEdit.m_hWnd ? mEdit.GetWindowText() : std::u16string();
        if (mEdit.m_hWnd)
            mEdit.DestroyWindow();
        mStyle = style;
        mEdit.CreateEx(0, u"Edit", u"", style, mWindow.ClientRect(), &mWindow, 1);
        mEdit.SetWindowText(text);
    }

    // --- The control counts 16-bit units, and ends lines with two characters ---

    std::u16string GetWide() const { return mEdit.GetWindowText(); }
    // Gives the text as callers count it: "a\r\nb" is four units in the control and three bytes
    // here.
    std::string GetText() const
    {
        std::u16string text = GetWide();
        std::erase(text, u'\r');
        return Utf8FromWide(text);
    }

    // Drops each \r and puts one before each \n, so "a\nb" and "a\r\nb" both become "a\r\nb", and
    // applying it twice changes nothing.
    static std::u16string WithLineEnds(const std::u16string& text)
    {
        std::u16string lines;
        for (const char16_t unit : text) {
            if (unit == u'\r')
                continue;
            if (unit == u'\n')
                lines += u'\r';
            lines += unit;
        }
        return lines;
    }
    void SetText(const std::u16string& text) { mEdit.SetWindowText(WithLineEnds(text)); }
    void Replace(const std::u16string& text)
    {
        // TRUE lets the user undo the replacement.
        mEdit.SendMessage(EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(WithLineEnds(text).c_str()));
    }

    // Cuts the control's text at the unit and measures what lies before it. In "ab\r\nc" unit 4
    // becomes position 3; in "éé" unit 2 becomes position 4.
    intptr_t ToPosition(intptr_t units) const
    {
        std::u16string before = GetWide().substr(0, static_cast<size_t>(std::max<intptr_t>(units, 0)));
        std::erase(before, u'\r');
        return static_cast<intptr_t>(Utf8FromWide(before).size());
    }
    // The reverse of ToPosition: in "a\nb" position 2 becomes unit 3, because of the added \r.
    // Negative positions and those past the end give the end of the text.
    intptr_t ToUnits(intptr_t position) const
    {
        const std::string text = GetText();
        const size_t end = position < 0 ? text.size() : std::min(static_cast<size_t>(position), text.size());
        return static_cast<intptr_t>(WithLineEnds(WideFromUtf8(text.substr(0, end))).size());
    }

    std::pair<intptr_t, intptr_t> GetSelection() const
    {
        DWORD first = 0;
        DWORD last = 0;
        // The ends come through pointers, as the message's return value has only 16 bits for each.
        mEdit.SendMessage(EM_GETSEL, reinterpret_cast<WPARAM>(&first), reinterpret_cast<LPARAM>(&last));
        return {first, last};
    }
    void Select(intptr_t first, intptr_t last) { mEdit.SendMessage(EM_SETSEL, static_cast<WPARAM>(first), last); }
    DWORD PointOf(intptr_t position) const
    {
        return static_cast<DWORD>(mEdit.SendMessage(EM_POSFROMCHAR, static_cast<WPARAM>(ToUnits(position))));
    }

    // --- Lines and searching ---

    intptr_t CharacterAt(uintptr_t position) const
    {
        const std::string text = GetText();
        // The cast keeps bytes above 0x7F positive. A negative position arrives as a huge unsigned
        // number and gives 0, like any other past the end.
        return position < text.size() ? static_cast<unsigned char>(text[position]) : 0;
    }
    intptr_t LineOf(intptr_t position) const
    {
        const std::string text = GetText().substr(0, static_cast<size_t>(std::max<intptr_t>(position, 0)));
        return static_cast<intptr_t>(std::ranges::count(text, '\n'));
    }
    intptr_t StartOf(intptr_t line) const
    {
        const std::string text = GetText();
        size_t start = 0;
        for (; line > 0; --line) {
            const size_t end = text.find('\n', start);
            // A line past the last one starts one beyond the length, which SCI_GETLINEENDPOSITION
            // relies on.
            if (end == std::string::npos)
                return static_cast<intptr_t>(text.size()) + 1;
            start = end + 1;
        }
        return static_cast<intptr_t>(start);
    }

    // Searches within the target, which then becomes the place found; backwards if it ends before it begins.
    intptr_t Search(std::string_view wanted)
    {
        // Lowers unit by unit and so keeps the number of units: an index found in the folded text
        // also fits the unfolded one.
        const auto Fold = [this](std::string_view text) {
            std::u16string folded = WideFromUtf8(text);
            if (!(mFlags & SCFIND_MATCHCASE))
                std::ranges::transform(folded, folded.begin(), ToLowerW);
            return folded;
        };
        const std::string text = GetText();
        // Both names refer into mTarget itself, so they must be read before it is assigned below.
        const auto [from, to] = std::minmax(mTarget.first, mTarget.second);
        const size_t first = std::min(static_cast<size_t>(std::max<intptr_t>(from, 0)), text.size());
        const size_t last = std::clamp(static_cast<size_t>(std::max<intptr_t>(to, 0)), first, text.size());
        const std::u16string source = Fold(std::string_view(text).substr(first, last - first));
        const std::u16string folded = Fold(wanted);
        const size_t found = mTarget.first > mTarget.second ? source.rfind(folded) : source.find(folded);
        // A failed search leaves the target as it was.
        if (found == std::u16string::npos)
            return -1;
        // Measures the unfolded text, since folding may change how many bytes a letter takes.
        // Searching "éab" from 0 for "B" finds unit 2; "éa" has 3 bytes, so the target becomes 3
        // to 4.
        const size_t before = Utf8FromWide(WideFromUtf8(text.substr(first, last - first)).substr(0, found)).size();
        const auto place = static_cast<intptr_t>(first + before);
        mTarget = {place, place + static_cast<intptr_t>(wanted.size())};
        return place;
    }

    // Returns the length without the closing zero but writes that zero too, so the target needs
    // one byte more. A null target only asks for the length.
    static intptr_t Copy(const std::string& text, intptr_t target)
    {
        if (target)
            std::memcpy(reinterpret_cast<char*>(target), text.c_str(), text.size() + 1);
        return static_cast<intptr_t>(text.size());
    }

    // Held by reference, so the window must outlive the component.
    CWnd& mWindow;
    CWnd mEdit;
    Listener mListener;
    DWORD mStyle = 0;
    std::string mCopy; // the text that a caller may still be reading
    unsigned mFlags = 0;
    // In bytes. A start greater than the end asks for a backward search.
    std::pair<intptr_t, intptr_t> mTarget;
};

} // namespace

std::unique_ptr<I_EditingComponent> MakePlainComponent(CWnd& window, I_EditingComponent::Listener listener)
{
    return std::make_unique<C_PlainComponent>(window, std::move(listener));
}

#ifndef HAS_EDITING_COMPONENT
// Without the real component the plain control answers to its name, so callers need not know which
// one they get.
std::unique_ptr<I_EditingComponent> MakeEditingComponent(CWnd& window, I_EditingComponent::Listener listener)
{
    return MakePlainComponent(window, std::move(listener));
}
#endif

} // namespace client
