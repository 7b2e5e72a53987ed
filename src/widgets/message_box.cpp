/*
 * Shows a message with an icon and one to three buttons, and hands the user's answer to a
 * callback. Show creates the box: the constructor reads the looks and prepares the buttons,
 * Measure works out the sizes, and CreateBox makes the windows. Keys arrive at the focused button,
 * which passes them to OnKey and TakeCharacter. Clicks, keys and closing all lead to
 * EndWithResult, which accepts one result, calls the callback and destroys the window. An mResult
 * of 0 means that no answer has been taken yet.
 */
#include "widgets/message_box.h"

#include "base/process/input_state.h"
#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "base/records/buffer.h"
#include "base/values/country_entry.h"
#include "forms/form.h"
#include "forms/windows/keep_with_forms.h"
#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/fonts.h"
#include "gui/button.h"
#include "resources/pictures.h"
#include "resources/texts/common.h"
#include "services/data_conversions.h"

#include "platform/controls/button.h"
#include "platform/controls/static.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/message_box.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/scaled.h"
#include "platform/system/letters.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/window/keep_with.h"
#include "platform/window/typed_ahead.h"
#include "platform/window/underlined.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kLongestText = 10240;
constexpr uint32_t kSystemFrame = 0x10;
constexpr uint32_t kOwnFrame = 0x800;

// Either of the two lowest bits is enough: MB_YESNOCANCEL is 3, but 1, 2 and 5 give three buttons
// as well.
constexpr bool HasThreeButtons(uint32_t style)
{
    return style & 3;
}
// MB_YESNO is 4. A style with none of the three lowest bits, such as 0, leaves a box with just OK.
constexpr bool HasTwoButtons(uint32_t style)
{
    return !HasThreeButtons(style) && style & 4;
}

// A style without icon bits gets the question icon too.
UINT GetIconId(uint32_t style)
{
    switch (style & MB_ICONMASK) {
    case MB_ICONSTOP: return kStopIcon;
    case MB_ICONEXCLAMATION: return kExclamationIcon;
    case MB_ICONINFORMATION: return kInformationIcon;
    default: return kQuestionIcon;
    }
}

// A text of 10240 characters stays whole; one of 10241 loses its last character and gets the mark.
// The constructor stores the result, so Ctrl+C copies the shortened text as well.
C_StringU ShownText(const C_StringU& text)
{
    if (text.GetLength() <= kLongestText)
        return text;
    return C_StringU(text.GetView().substr(0, kLongestText)).Concat(u"          [truncated]");
}

} // namespace

// The fields must be read in the order in which they were sent. The version is read just to get
// past it. A font id that can't be read keeps its former value, and NextRecord moves on to the
// next look.
void C_KelvaneSysEleProperties::Read(C_Buffer& reader)
{
    int32_t version;
    reader.ReadInt32(version);
    for (int32_t* field : {&foreColour, &backColour, &frameColour, &flags})
        reader.ReadInt32(*field);
    fontId = reader.ReadInt16Or(static_cast<int16_t>(fontId));
    reader.NextRecord();
}

// --- Buttons --------------------------------------------------------------------------------------------------------

class C_Fe__MessageBox::Button : public C_Gui_Button
{
public:
    // The box owns its buttons, so the reference stays valid as long as the button exists.
    Button(C_Fe__MessageBox& box, int32_t result, C_StringU caption)
        : mBox(box)
        , mResult(result)
        , mCaption(std::move(caption))
    {
    }

    int32_t GetResult() const { return mResult; }
    C_StringU GetCaption() const override { return mCaption; }

protected:
    S_ButtonLook GetLook() const override { return mBox.GetButtonLook(); }
    BOOL OnReflectedCommand(UINT code) override
    {
        // This may destroy the box and the button with it, so no member may be used afterwards.
        if (code == BN_CLICKED)
            mBox.EndWithResult(mResult);
        return TRUE;
    }
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override
    {
        // Space goes to the button class, which presses the button. Other keys are for the box, so
        // that arrows and Tab move the focus.
        if (key == VK_SPACE)
            C_Gui_Button::OnKeyDown(key, repeat, flags);
        else
            mBox.OnKey(key);
    }
    void OnChar(UINT character, UINT repeat, UINT flags) override
    {
        if (!mBox.TakeCharacter(static_cast<char16_t>(character)))
            C_Gui_Button::OnChar(character, repeat, flags);
    }
    // Letters also work with Alt.
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // The limit leaves Alt+Space to Windows, which opens the system menu with it.
        const bool isLetter = message == WM_SYSCHAR && wParam > VK_SPACE;
        return C_Gui_Button::WindowProc(isLetter ? WM_CHAR : message, wParam, lParam);
    }
    void OnSetFocus(CWnd* former) override
    {
        const auto isThis = [this](const auto& button) { return button.get() == this; };
        // Kept up to date here, so that Enter and the arrows start from the right button even
        // after the focus was moved with the mouse.
        mBox.mFocused = static_cast<size_t>(std::ranges::find_if(mBox.mButtons, isThis) - mBox.mButtons.begin());
        C_Gui_Button::OnSetFocus(former);
    }

private:
    C_Fe__MessageBox& mBox;
    const int32_t mResult;
    const C_StringU mCaption;
};

// --- The box --------------------------------------------------------------------------------------------------------

struct C_Fe__MessageBox::S_Layout
{
    SIZE button;
    SIZE text;
    // The whole window with its caption and frame, as CreateEx takes it.
    SIZE window;
    // Serves as the distance from the left and from the top; CreateBox moves the icon further down
    // beside a tall text.
    int iconPlace = Scaled(11);
    int textLeft = Scaled(58);
    int textTop = Scaled(13);
    bool HasTallText() const { return text.cy >= Scaled(31); }
};

// Gives null if the window or one of its buttons can't be created. The callback runs later, from
// EndWithResult, not before Show returns a box.
C_Fe__MessageBox* C_Fe__MessageBox::Show(C_Client__Controller& controller, const S_Request& request, Answer answer)
{
    auto* box = new C_Fe__MessageBox(controller, request, std::move(answer));
    return box->CreateBox() ? box : nullptr; // a box whose window cannot be created has already deleted itself
}

// The result for Escape and for closing the window: 3 gives IDCANCEL, 4 gives IDNO and 0 gives
// IDOK.
int32_t C_Fe__MessageBox::GetDismissal(uint32_t style)
{
    if (HasThreeButtons(style))
        return IDCANCEL;
    return HasTwoButtons(style) ? IDNO : IDOK;
}

C_Fe__MessageBox::C_Fe__MessageBox(C_Client__Controller& controller, const S_Request& request, Answer answer)
    : mController(controller)
    , mRequest(request)
    , mAnswer(std::move(answer))
{
    mRequest.text = ShownText(request.text);
    // Must come before FindFont, which needs the font ids from the looks.
    ReadLooks(request.looks);
    mTextFont = FindFont(mTextLook);
    mButtonFont = FindFont(mButtonLook);
    // The server's captions come first, because it may know a language that the client does not speak.
    const auto& given = controller.GetCountryEntry(controller.GetLanguage()).buttons;
    const UiText* const own[] = {&texts::kYes, &texts::kNo, &texts::kCancel, &texts::kOk};
    // The order is yes, no, cancel, OK, and the indexes below rely on it. All four are filled,
    // even for a box with one button, because Measure looks at them all.
    for (size_t i = 0; i < mCaptions.size(); ++i)
        mCaptions[i] = given[i].IsEmpty() ? C_StringU(own[i]->ForThread()) : given[i].GetU();
    const auto add = [this](int32_t result, const C_StringU& caption) {
        // The order of the buttons here is also their order on the screen and for the arrow keys.
        mButtons.push_back(std::make_unique<Button>(*this, result, caption));
    };
    if (!HasTwoButtons(mRequest.style) && !HasThreeButtons(mRequest.style)) {
        add(IDOK, mCaptions[3]);
        return;
    }
    add(IDYES, mCaptions[0]);
    add(IDNO, mCaptions[1]);
    if (HasThreeButtons(mRequest.style))
        add(IDCANCEL, mCaptions[2]);
}

// Defined here, where Button is complete, because the unique_ptrs must be able to delete it.
C_Fe__MessageBox::~C_Fe__MessageBox() = default;

void C_Fe__MessageBox::ReadLooks(C_Buffer reader)
{
    // Nothing beyond the header means that the server sent no looks; window and buttons then have
    // the system's frame. Otherwise three records follow, for the window, the text and the
    // buttons.
    if (reader.GetDataLength() > int32_t{C_Buffer::kHeader}) {
        const C_NestedLevel deeper(reader);
        for (C_KelvaneSysEleProperties* look : {&mWindowLook, &mTextLook, &mButtonLook})
            look->Read(reader);
    } else {
        mWindowLook.flags = mButtonLook.flags = kSystemFrame;
    }
    // A colour of -1 is not set and becomes the system's, so later code can use both colours
    // without a test. The frame colour has no such replacement.
    for (C_KelvaneSysEleProperties* look : {&mWindowLook, &mTextLook, &mButtonLook}) {
        if (look->backColour == -1)
            look->backColour = static_cast<int32_t>(GetSysColor(COLOR_BTNFACE));
        if (look->foreColour == -1)
            look->foreColour = static_cast<int32_t>(GetSysColor(COLOR_BTNTEXT));
    }
}

HFONT C_Fe__MessageBox::FindFont(const C_KelvaneSysEleProperties& look) const
{
    // Font ids start at 1; anything lower means the font of the request.
    return look.fontId >= 1 ? mController.GetFontCache().GetFont(static_cast<uint16_t>(look.fontId)) : mRequest.font;
}

S_ButtonLook C_Fe__MessageBox::GetButtonLook() const
{
    constexpr uint32_t kTwoTone = 0x1000;
    constexpr int32_t kLowerShade = -6;
    const auto flags = static_cast<uint32_t>(mButtonLook.flags);
    S_ButtonLook look;
    look.fore = static_cast<COLORREF>(mButtonLook.foreColour);
    look.back = static_cast<COLORREF>(mButtonLook.backColour);
    look.frame = static_cast<COLORREF>(mButtonLook.frameColour);
    look.lower = ShadeColor(look.back, kLowerShade);
    look.around = static_cast<COLORREF>(mWindowLook.backColour);
    look.hasEdgeFrame = flags & kSystemFrame;
    look.hasFrame = flags & kOwnFrame;
    look.isTwoTone = flags & kTwoTone;
    return look;
}

RECT C_Fe__MessageBox::GetWorkArea() const
{
    POINT centre;
    const C_Client__Form* form = mController.GetCurrentForm();
    const CWnd* window = form ? form->GetFormWindow() : nullptr;
    if (window) {
        RECT rect;
        window->GetWindowRect(&rect);
        // The centre decides on the screen: a form from 1000 to 2200 counts as being at 1600, even
        // if it reaches onto two screens.
        centre = {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    } else if (RegReadDwordValue(kUserSettings, u"OptFrmPos", 1)) {
        GetCursorPos(&centre);
    }
    MONITORINFO monitor;
    GetMonitorInfo(MonitorFromPoint(centre, MONITOR_DEFAULTTONEAREST), &monitor);
    return monitor.rcWork;
}

C_Fe__MessageBox::S_Layout C_Fe__MessageBox::Measure() const
{
    S_Layout layout;
    int widest = 0;
    int tallest = 0;
    // All boxes have buttons of the same size, so all captions are measured, not only those of this box.
    for (const C_StringU& caption : mCaptions) {
        const SIZE size = MeasureTextBlock(caption, mButtonFont, Scaled(1024), TextLines::Single);
        widest = std::max(widest, static_cast<int>(size.cx));
        tallest = std::max(tallest, static_cast<int>(size.cy));
    }
    const int width = widest + Scaled(8);
    const int height = tallest + Scaled(2);
    // Narrow buttons are set to a standard size. Without scaling, a caption 40 wide gives 48,
    // which is under 52 and becomes 60; one of 50 gives 58 and stays so.
    layout.button = {width >= Scaled(52) ? width : Scaled(60), height >= Scaled(21) ? height : Scaled(23)};

    const RECT work = GetWorkArea();
    const int widestText = work.right - work.left - Scaled(100);
    const int tallestBox = work.bottom - work.top - Scaled(50);
    const int buttonWidth = layout.button.cx;
    layout.text = MeasureTextBlock(mRequest.text, mTextFont, Scaled(1024), TextLines::AsWritten);
    // The first pass uses the text unwrapped; if it fits, that is the result. Without scaling, a
    // text 900 wide on a work area of 800 is limited to 700, which makes a window of 790. As 768
    // is less than 900, the text is wrapped at 710 and the second pass works out the new height.
    for (const bool lastPass : {false, true}) {
        const int text = std::min<int>(layout.text.cx, widestText);
        int width = std::max(buttonWidth + Scaled(30), text < Scaled(20) ? Scaled(87) : text + Scaled(67));
        // Several buttons need room side by side: three of 60 make the box at least 200 wide
        // before the borders are added.
        if (mButtons.size() > 1)
            width = std::max(width,
                             static_cast<int>(mButtons.size()) * buttonWidth + Scaled(mButtons.size() == 2 ? 10 : 20));
        // A short text still leaves room for the icon.
        const int content = layout.HasTallText() ? layout.text.cy + Scaled(13) : Scaled(43);
        const int height = std::min<int>(content + layout.button.cy + Scaled(27), tallestBox) + Scaled(35);
        // Both sizes are rounded down to even numbers, so 791 becomes 790.
        layout.window = {(width + Scaled(24)) / 2 * 2, height / 2 * 2};
        if (lastPass || layout.window.cx - Scaled(22) >= layout.text.cx)
            break;
        layout.text = MeasureTextBlock(mRequest.text, mTextFont, layout.window.cx - Scaled(22) - layout.textLeft,
                                       TextLines::Wrapped);
    }
    return layout;
}

bool C_Fe__MessageBox::CreateBox()
{
    const S_Layout layout = Measure();
    const RECT work = GetWorkArea();
    mWindowLook.flags |= kSystemFrame;
    const int left = (work.left + work.right - layout.window.cx) / 2;
    const int top = (work.top + work.bottom - layout.window.cy) / 2;
    if (!CreateEx(WS_EX_TOPMOST, nullptr, mRequest.caption.GetText(), WS_POPUP | WS_CAPTION, left, top,
                  layout.window.cx, layout.window.cy, 0, 0))
        return false;

    RECT area;
    GetClientRect(&area);
    // Places are counted from the bottom of the real client area, so the buttons stay inside it
    // whatever height the caption has.
    const int buttonBottom = area.bottom - Scaled(12);
    const int buttonTop = buttonBottom - layout.button.cy;
    const int iconTop = layout.iconPlace + (layout.HasTallText() ? Scaled(12) : 0);
    const int iconSize = GetSystemMetrics(SM_CXICON);
    mIcon.Create(u"", WS_CHILD | WS_VISIBLE | SS_ICON,
                 {layout.iconPlace, iconTop, layout.iconPlace + iconSize, iconTop + iconSize}, this, 1);
    mIcon.SetIcon(LoadIcon(0, GetIconId(mRequest.style)));
    // A text that is too long for the screen shows as many lines as leave the buttons free.
    const int line = std::max(GetFontHeight(mTextFont), 1);
    const int textHeight = std::min<int>(layout.text.cy, (buttonTop - layout.textTop) / line * line);
    // SS_NOPREFIX shows an & in the message as it is, instead of underlining the next letter.
    mText.Create(mRequest.text.GetText(), WS_CHILD | WS_VISIBLE | SS_NOPREFIX,
                 {layout.textLeft, layout.textTop, layout.textLeft + layout.text.cx, layout.textTop + textHeight}, this,
                 2);
    mText.SendMessage(WM_SETFONT, mTextFont, FALSE);

    const int count = static_cast<int>(mButtons.size());
    const int gap = Scaled(10);
    // Centres the row: in an area 300 wide, two buttons of 60 with a gap of 10 start at 85 and
    // 155.
    int x = (area.right - count * layout.button.cx - (count - 1) * gap) / 2;
    for (int i = 0; i < count; ++i, x += layout.button.cx + gap) {
        Button& button = *mButtons[static_cast<size_t>(i)];
        if (!button.Create(button.GetCaption().GetText(), WS_CHILD | WS_VISIBLE | (count > 1 ? WS_TABSTOP : 0u),
                           {x, buttonTop, x + layout.button.cx, buttonBottom}, this, count > 1 ? i + 1 : 3)) {
            // Takes down the half-built box; Show then returns null.
            DestroyWindow();
            return false;
        }
        button.SendMessage(WM_SETFONT, mButtonFont, FALSE);
    }
    if (const HWND own = ModalDialog()) // a dialog of the client, which waits for this box
        platform::KeepWith(m_hWnd, own);
    else
        KeepWithForms(mController, m_hWnd);
    // The window was created hidden, so the user first sees it with all its parts in place.
    ShowWindow(SW_SHOW);
    platform::NoteQuestion(m_hWnd);
    // If the wanted default is not among the buttons, the first one gets the focus.
    const auto preset =
        std::ranges::find(mButtons, mRequest.defaultResult, [](const auto& button) { return button->GetResult(); });
    (preset == mButtons.end() ? mButtons.front() : *preset)->SetFocus();
    return true;
}

void C_Fe__MessageBox::EndWithResult(int32_t result)
{
    // During an exchange the server would take the answer for one to something else.
    if (mResult || mController.GetConnection().GetRules().IsInExchange())
        return;
    mResult = result;
    const C_Client__Form* form = mController.GetCurrentForm();
    // Done while the box still exists: if the form were still disabled when the box goes, Windows
    // might activate another window instead.
    if (CWnd* window = form ? form->GetFormWindow() : nullptr)
        window->EnableWindow(TRUE);
    // After the callback this object may be gone, so the handle is kept in a local variable.
    const HWND self = m_hWnd;
    mAnswer(result); // hides the box; the server's answer may take long, and may end the program
    if (IsWindow(self))
        platform::DestroyWindow(self);
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void C_Fe__MessageBox::MoveFocus(int step)
{
    const size_t count = mButtons.size();
    // Adding the count keeps the sum from falling below 0: from the first of three, a step of -1
    // gives 0 + 3 - 1 = 2, the last one.
    mButtons[(mFocused + count + static_cast<size_t>(step)) % count]->SetFocus();
}

void C_Fe__MessageBox::OnKey(UINT key)
{
    if (key == VK_TAB)
        MoveFocus(IsShiftDown() ? -1 : 1);
    else if (key == VK_RIGHT || key == VK_DOWN)
        MoveFocus(1);
    else if (key == VK_LEFT || key == VK_UP)
        MoveFocus(-1);
}

// Returns true if the character was used up; otherwise the button class handles it. Underlined
// letters are tried before the fixed ones, so the visible captions win.
bool C_Fe__MessageBox::TakeCharacter(char16_t character)
{
    constexpr char16_t kCtrlC = 3;
    // Once an answer has been taken, further characters are swallowed while the callback is still
    // at work.
    if (mResult)
        return true;
    if (character == kCtrlC) {
        PutDataOnClipboard(mRequest.text);
        return true;
    }
    if (character == VK_RETURN) {
        EndWithResult(mButtons[mFocused]->GetResult());
        return true;
    }
    if (character == VK_ESCAPE) {
        EndWithResult(GetDismissal(mRequest.style));
        return true;
    }
    for (const auto& button : mButtons) {
        if (platform::UnderlinedLetter(button->GetCaption().GetView()) == platform::ToUpper(character)) {
            EndWithResult(button->GetResult());
            return true;
        }
    }
    // These letters work in both languages, whatever the buttons say.
    static constexpr struct
    {
        char16_t letter;
        int32_t result;
    } kLetters[] = {{u'a', IDCANCEL}, {u'c', IDCANCEL}, {u'j', IDYES}, {u'y', IDYES}, {u'n', IDNO}, {u'o', IDOK}};
    for (const auto& [letter, result] : kLetters) {
        const bool isThere = std::ranges::any_of(
            mButtons, [result = result](const auto& button) { return button->GetResult() == result; });
        // Setting 0x20 turns a capital into a small letter, so N (0x4E) becomes n (0x6E). A letter
        // counts only if its button exists: o does nothing in a box with Yes and No.
        if ((character | 0x20) == letter && isThere) {
            EndWithResult(result);
            return true;
        }
    }
    return false;
}

// --- Look -----------------------------------------------------------------------------------------------------------

BOOL C_Fe__MessageBox::OnEraseBkgnd(CDC* dc)
{
    RECT area;
    GetClientRect(&area);
    dc->FillSolidRect(&area, static_cast<COLORREF>(mWindowLook.backColour));
    // Tells Windows that the background is done, so it doesn't erase it again.
    return TRUE;
}

void C_Fe__MessageBox::OnNcPaint()
{
    CWnd::OnNcPaint();
    if (!(static_cast<uint32_t>(mWindowLook.flags) & kOwnFrame))
        return;
    RECT rect;
    GetWindowRect(&rect);
    // The device context of a window starts at the window's corner, so the screen rectangle is
    // moved to 0, 0.
    OffsetRect(&rect, -rect.left, -rect.top);
    const HDC dc = GetWindowDC(m_hWnd);
    FrameRect(dc, &rect, mTextBrush.Get(static_cast<COLORREF>(mWindowLook.frameColour)));
    ReleaseDC(m_hWnd, dc);
}

HBRUSH C_Fe__MessageBox::OnCtlColor(CDC* dc, CWnd* control, UINT)
{
    // The icon and the buttons get the window's colour behind them. Windows uses the returned
    // brush after this call, so it must belong to a member and not to a local variable.
    if (control != &mText)
        return mWindowBrush.Get(static_cast<COLORREF>(mWindowLook.backColour));
    dc->SetTextColor(static_cast<COLORREF>(mTextLook.foreColour));
    dc->SetBkColor(static_cast<COLORREF>(mTextLook.backColour));
    return mTextBrush.Get(static_cast<COLORREF>(mTextLook.backColour));
}

// The forms come to the front with their box.
void C_Fe__MessageBox::OnActivateApp(BOOL active, DWORD thread)
{
    CWnd::OnActivateApp(active, thread);
    if (active)
        mController.GetOpenDialogs().RestoreFormZOrder();
}

void C_Fe__MessageBox::OnClose()
{
    // The base class is not called, so the window stays open when EndWithResult refuses the
    // answer.
    EndWithResult(GetDismissal(mRequest.style));
}

} // namespace client
