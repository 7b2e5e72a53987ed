/*
 * Shows a web page in a window of the client by exchanging messages with a page of the helper
 * program. Show remembers the content and sends it, and Page creates the link when it is first
 * needed. Messages come back through kNews, TakeNews and Take, which calls an event or a handler;
 * while Ask waits, the page's questions take the same way through Take. Events may destroy the
 * window or replace the page, so code that runs after them tests the window or mPage again. After
 * a crash, mProblem blocks questions until Show starts again.
 */
#include "embedding/web/web_browser_control.h"

#include "base/process/temporary_files.h"
#include "embedding/web/addresses.h"
#include "forms/web_page.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/gdi/snapshot_flag.h"
#include "gui/dialogs/input_string_dialog.h"
#include "resources/texts/elements.h"

#include "platform/draw/scaled.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"

#include <algorithm>
#include <map>

namespace client {

using pages::Message;
using pages::Say;

namespace {

constexpr UINT kNews = WM_USER + 2;
constexpr UINT kRunLogin = WM_USER + 3;
constexpr int kNormalDpi = 96;
// A script may take long, and the program has to start first. After a page has failed to answer once, the next waits
// are short.
constexpr std::chrono::milliseconds kPatience{10000};
constexpr std::chrono::milliseconds kLittlePatience{100};

C_StringU Wide(const std::string& text)
{
    return C_StringU(WideFromUtf8(text));
}

std::string Narrow(const C_StringU& text)
{
    return Utf8FromWide(text.GetView());
}

} // namespace

C_WebBrowserCtrl::~C_WebBrowserCtrl()
{
    // The files stay until the control ends, because a click after a crash loads the last address
    // again.
    for (const C_StringU& path : mTemporaryFiles)
        DeleteFile(path.GetText());
}

// --- Requests of the program ----------------------------------------------------------------------------------------

C_PageLink& C_WebBrowserCtrl::Page()
{
    // The window must exist by now, since its size and handle go into the link. Show sets
    // mShownHow and mShown first, so that a new page learns the address whose login it will have;
    // a written document has no address.
    if (!mPage) {
        const CRect area = ClientRect();
        mPage = std::make_unique<C_PageLink>(m_hWnd, kNews, area.Width(), area.Height(),
                                             mShownHow == Say::Navigate ? Narrow(mShown) : std::string(),
                                             [this] { return TakesMouse(); });
        // 96 dpi is a zoom of 100 percent, so 144 dpi gives 100 * 144 / 96 = 150.
        if (const int dpi = GetScreenDpi(); dpi != kNormalDpi)
            mPage->Send(Say::Zoom, {MulDiv(100, dpi, kNormalDpi)});
    }
    return *mPage;
}

void C_WebBrowserCtrl::Show(Say how, const C_StringU& text)
{
    // The content is stored before the test for a window, so it is remembered even when nothing
    // can be sent yet.
    mShownHow = how;
    mShown = text;
    if (!m_hWnd)
        return;
    if (!mProblem.IsEmpty()) {
        mProblem = {};
        mPage.reset();
        Invalidate();
    }
    // Open dialogs belong to the former content. The new ticket makes Take ignore a late Completed
    // of that content: after requests 1 and 2, only a Completed with ticket 2 is reported.
    mBoxes.clear();
    Page().Send(how, {}, {Narrow(text)}, ++mWish);
}

void C_WebBrowserCtrl::Navigate(const C_StringU& address)
{
    // The login of a page can't be changed, so another user needs a new page.
    if (const std::optional<S_WebAddress> parts = SplitWebAddress(address); parts && !parts->user.empty())
        mPage.reset();
    Show(Say::Navigate, address);
}

void C_WebBrowserCtrl::OpenBlankDocument()
{
    // Only the collected text is emptied. The page keeps its content until WriteDocument sends
    // something new.
    mWritten = {};
}

void C_WebBrowserCtrl::WriteDocument(const C_StringU& text)
{
    // Each call sends the whole text collected so far, not just the addition: after "<p>a" and
    // "<p>b" the page gets "<p>a<p>b".
    mWritten += text;
    if (mPage || !mWritten.IsEmpty()) // an empty page needs no helper program
        Show(Say::Show, mWritten);
}

void C_WebBrowserCtrl::NavigateToTempFile(const C_StringU& text)
{
    const bool isXml = text.StartsWith(u"<?xml");
    const C_StringU path = MakeUniqueTempFileName(u"qwb", isXml ? u"xml" : u"html");
    // CREATE_NEW fails when the file already exists, so no existing file is overwritten. In that
    // case the page stays as it is.
    const HANDLE file = CreateFile(path.GetText(), GENERIC_WRITE, 0, nullptr, CREATE_NEW, 0, 0);
    if (file == INVALID_HANDLE_VALUE)
        return;
    mTemporaryFiles.push_back(path);
    // XML is written as the UTF-16 units that are in memory, two bytes each, while other text is
    // converted to UTF-8.
    const std::u16string_view wide = text.GetView();
    const std::string bytes =
        isXml ? std::string(reinterpret_cast<const char*>(wide.data()), wide.size() * sizeof(char16_t)) : Narrow(text);
    DWORD written = 0;
    WriteFile(file, bytes.data(), static_cast<DWORD>(bytes.size()), &written, nullptr);
    CloseHandle(file);
    Navigate(Wide("file://" + MapPath(path.GetView())));
}

// --- Questions to the page ------------------------------------------------------------------------------------------

std::optional<Message> C_WebBrowserCtrl::Ask(Say what, const C_StringU& text)
{
    // A dialog of the page blocks its scripts, so a question could not be answered before the user
    // closes it.
    if (!m_hWnd || !mProblem.IsEmpty() || IsAsking())
        return {};
    // Without content there is still a page to ask, because a blank one is loaded first.
    if (!mPage)
        Show(Say::Navigate, u"about:blank");
    // The handle is copied because a question taken during the wait may destroy this window.
    // Afterwards the copy is tested before any member is used.
    const HWND window = m_hWnd;
    const std::optional<Message> answer = mPage->Ask(what, {Narrow(text)}, mbAnswersLate ? kLittlePatience : kPatience,
                                                     [this, window](const Message& question) {
                                                         if (IsWindow(window))
                                                             Take(question);
                                                     });
    // A dialog that opened meanwhile explains a missing answer, so it does not make the page count
    // as late.
    if (!IsWindow(window) || IsAsking())
        return {};
    // One missed answer cuts the next wait from 10 seconds to 100 milliseconds; one answer in time
    // restores the long wait.
    mbAnswersLate = !answer;
    return answer;
}

// While a script waits for the user, the client does not wait for it: otherwise the form could not be closed. Later
// scripts are queued behind it.
bool C_WebBrowserCtrl::ExecScript(const C_StringU& script)
{
    if (IsAsking()) {
        mPage->AskLater(Say::RunScript, {Narrow(script)});
        return true;
    }
    const HWND window = m_hWnd;
    const std::optional<Message> answer = Ask(Say::RunScript, script);
    // An answer tells whether the script ran. Without one, the script counts as successful only if
    // it is now waiting in a dialog. IsWindow comes first, since IsAsking reads members.
    return answer ? answer->numbers[0] != 0 : IsWindow(window) && IsAsking();
}

C_StringU C_WebBrowserCtrl::GetPageVariable(const C_StringU& name)
{
    const std::optional<Message> answer = Ask(Say::GetVariable, QuoteForScript(name));
    return answer ? Wide(answer->Text()) : C_StringU();
}

C_StringU C_WebBrowserCtrl::GetPageSelection()
{
    // Without a page nothing can be selected, and Ask would start one just to find that out.
    const std::optional<Message> answer = mPage ? Ask(Say::GetSelection) : std::nullopt;
    return answer ? Wide(answer->Text()) : C_StringU();
}

// --- Messages of the page -------------------------------------------------------------------------------------------

void C_WebBrowserCtrl::TakeNews()
{
    // Each handler may destroy the window or show another page.
    for (const HWND window = m_hWnd; IsWindow(window) && mPage;) {
        // One wake-up takes all waiting messages, so a later one may find none and simply returns.
        const std::optional<Message> message = mPage->TakeNews();
        if (!message)
            return;
        Take(*message);
    }
}

void C_WebBrowserCtrl::Take(const Message& message)
{
    // These events return at once without touching a member, because they may have destroyed the
    // window.
    switch (message.say) {
    case Say::Downloaded: OnDownloadComplete(); return;
    case Say::Completed:
        if (message.ticket == mWish) // otherwise another page was requested meanwhile
            OnDocumentComplete(Wide(message.Text()));
        return;
    case Say::Data: OnExternalDataReceived(Wide(message.Text())); return;
    default: break;
    }
    static const std::map<Say, NewsHandler> handlers = {
        {Say::Answer, &C_WebBrowserCtrl::TakeAnswer},  {Say::AskNavigation, &C_WebBrowserCtrl::TakeQuestion},
        {Say::Dialog, &C_WebBrowserCtrl::TakeDialog},  {Say::Pressed, &C_WebBrowserCtrl::TakePress},
        {Say::Changed, &C_WebBrowserCtrl::TakeChange}, {Say::OpenOutside, &C_WebBrowserCtrl::TakeOutsideAddress},
        {Say::Crashed, &C_WebBrowserCtrl::TakeCrash},
    };
    if (const auto found = handlers.find(message.say); found != handlers.end())
        (this->*found->second)(message);
}

void C_WebBrowserCtrl::TakeQuestion(const Message& message)
{
    const std::string& posted = message.Text(2);
    // The event returns true to stay, while the page expects 1 for permission to go, hence the
    // negation. The posted bytes are only a view into the message and are valid just during the
    // call.
    const bool stays = OnBeforeNavigate(Wide(message.Text(0)), Wide(message.Text(1)),
                                        {reinterpret_cast<const uint8_t*>(posted.data()), posted.size()}, {});
    if (mPage)
        mPage->Send(Say::Allow, {!stays}, {}, message.ticket);
}

void C_WebBrowserCtrl::TakeDialog(const Message& message)
{
    const C_PageBox::S_Question question{.kind = static_cast<pages::DialogKind>(message.numbers[0]),
                                         .server = Wide(message.Text(2)),
                                         .message = Wide(message.Text(0)),
                                         .proposal = Wide(message.Text(1)),
                                         .isAnother = message.numbers[1] != 0};
    // The ticket is copied, because the user answers long after the message is gone. The page may
    // be gone by then too.
    const auto take = [this, ticket = message.ticket](const C_PageBox::S_Answer& answer) {
        if (mPage)
            mPage->Send(Say::CloseDialog, {answer.isConfirmed, answer.isLast},
                        {Narrow(answer.text), Narrow(answer.password)}, ticket);
    };
    // Closed boxes stay in the list until the next dialog comes or the list is cleared. That is
    // why IsAsking looks for an open box instead of testing whether the list is empty.
    std::erase_if(mBoxes, [](const auto& box) { return !box->IsOpen(); });
    mBoxes.push_back(std::make_unique<C_PageBox>(question, take));
    mBoxes.back()->Open(*this);
    if (question.kind == pages::DialogKind::Login)
        PostMessage(kRunLogin, mBoxes.back()->m_hWnd); // not now, as the server may wait for a script of the page
}

bool C_WebBrowserCtrl::IsAsking() const
{
    return std::ranges::any_of(mBoxes, [](const auto& box) { return box->IsOpen(); });
}

// Reports the press to the parent windows, as if the page were a child window.
void C_WebBrowserCtrl::TakePress(const Message& message)
{
    static constexpr UINT kPresses[] = {WM_LBUTTONDOWN, WM_MBUTTONDOWN, WM_RBUTTONDOWN};
    // Buttons count from 1, so button 3 becomes kPresses[2], the right one. Other buttons are not
    // reported.
    const int button = message.numbers[0];
    if (button < 1 || button > 3)
        return;
    const HWND top = GetAncestor(m_hWnd, GA_ROOT);
    // The message comes late: meanwhile another window may be in front, or the page may be hidden.
    if (!platform::IsWindowVisible(m_hWnd))
        return;
    // A disabled window anywhere up to the top one, as during a modal dialog, swallows the press.
    // The walk stops at the top window, because GetParent could go on from there to its owner.
    for (HWND window = m_hWnd; window; window = window == top ? 0 : platform::GetParent(window))
        if (!platform::IsWindowEnabled(window))
            return;
    if (!TakesMouse())
        return;
    if (platform::GetForegroundWindow() != top)
        platform::SetForegroundWindow(top);
    POINT point;
    GetCursorPos(&point);
    // The control itself gets the message first, then each window above it, with the point in that
    // window's own coordinates.
    for (HWND window = m_hWnd; window && window != GetDesktopWindow(); window = platform::GetParent(window)) {
        POINT inside = point;
        platform::ScreenToClient(window, &inside);
        platform::SendMessage(window, WM_PARENTNOTIFY, kPresses[button - 1], MAKELPARAM(inside.x, inside.y));
    }
}

void C_WebBrowserCtrl::TakeOutsideAddress(const Message& message)
{
    // The page chooses this address, so only the kinds that IsForUsersPrograms accepts leave the
    // client.
    if (const C_StringU address = Wide(message.Text()); IsForUsersPrograms(address))
        OpenUrl(address.GetView());
}

void C_WebBrowserCtrl::TakeCrash(const Message& message)
{
    // A crash without a text concerns this page only, and the user is told how to show it again.
    // With a text there is no helper, and the text gives the reason.
    const bool isPageAlone = message.texts.empty();
    mProblem = (isPageAlone ? texts::kPageEnded : texts::kNoBrowser).ForThread();
    mProblemReason = isPageAlone ? C_StringU(texts::kShowPageAgain.ForThread()) : Wide(message.Text());
    mPicture.reset();
    mBoxes.clear();
    // Without the link no more news is taken. The last content stays in mShown, from which a click
    // creates a new page.
    mPage.reset();
    Invalidate();
}

// --- Pictures, where there is no display ----------------------------------------------------------------------------

void C_WebBrowserCtrl::TakeChange(const Message&)
{
    // The page reports a change only once until its picture is requested, so every report needs a
    // request, or later changes would go unnoticed.
    mPictureTicket = mPage->AskLater(Say::GetPicture);
}

void C_WebBrowserCtrl::TakeAnswer(const Message& message)
{
    // Answers to scripts that ExecScript has queued arrive here as well and are dropped by the
    // same test.
    if (message.ticket != mPictureTicket)
        return; // a newer picture has been requested
    KeepPicture(message);
    Invalidate(FALSE);
}

void C_WebBrowserCtrl::KeepPicture(const Message& picture)
{
    const int width = picture.numbers[0];
    const int height = picture.numbers[1];
    // The size must fit exactly, as GDI+ reads the pixels without knowing where they end: a
    // picture of 2 by 3 needs 24 bytes.
    if (width <= 0 || height <= 0 ||
        picture.Text().size() != size_t{4} * static_cast<size_t>(width) * static_cast<size_t>(height))
        return;
    // The bitmap does not copy the pixels, so mPixels must stay unchanged for as long as mPicture
    // is drawn. The format ignores the alpha byte.
    mPixels = picture.Text();
    GpBitmap* bitmap = nullptr;
    GdipCreateBitmapFromScan0(width, height, width * 4, PixelFormat32bppRGB,
                              reinterpret_cast<const BYTE*>(mPixels.data()), &bitmap);
    mPicture.reset(bitmap);
}

void C_WebBrowserCtrl::PaintProblem(CDC& dc, const RECT& area) const
{
    SetBkMode(dc.m_hDC, TRANSPARENT);
    SetTextColor(dc.m_hDC, GetSysColor(COLOR_GRAYTEXT));
    // In an area 200 high, the reason starts at 100 and the problem stands Scaled(20) above it.
    const int middle = area.bottom / 2;
    TextOut(dc.m_hDC, Scaled(10), middle - Scaled(20), mProblem.GetText(), mProblem.GetLength());
    TextOut(dc.m_hDC, Scaled(10), middle, mProblemReason.GetText(), mProblemReason.GetLength());
}

void C_WebBrowserCtrl::OnPaint()
{
    // On a display the page draws itself. For a snapshot of this window, a picture of the page is requested.
    const bool isPicture = t_SnapshotRendering || GetCurrentMessage()->wParam;
    // The picture is fetched before painting begins, since Ask waits and may run handlers. If no
    // answer comes, the area stays white.
    if (isPicture && mPage && mPage->IsOnDisplay())
        if (const std::optional<Message> picture = Ask(Say::GetPicture))
            KeepPicture(*picture);
    CPaintDC dc(this);
    const RECT area = ClientRect();
    FillSolid(dc.m_hDC, area, RGB(255, 255, 255));
    if (!mProblem.IsEmpty())
        return PaintProblem(dc, area);
    if (!mPicture)
        return;
    GpGraphics* graphics = nullptr;
    GdipCreateFromHDC(dc.m_hDC, &graphics);
    GdipDrawImageI(graphics, mPicture.get(), 0, 0);
    GdipDeleteGraphics(graphics);
    // On a display the picture serves one snapshot only; kept longer, it would be painted again
    // when outdated. Without a display it is kept for every repaint until a newer one comes.
    if (mPage && mPage->IsOnDisplay())
        mPicture.reset();
}

// --- The window -----------------------------------------------------------------------------------------------------

LRESULT C_WebBrowserCtrl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case kNews: TakeNews(); return 0;
    case kRunLogin: // the form waits for a login, so that no part of a password gets into it
        platform::RunDialogWindow(static_cast<HWND>(wParam), ModalDialog() ? ModalDialog() : m_hWnd);
        return 0;
    default: return CWnd::WindowProc(message, wParam, lParam);
    }
}

void C_WebBrowserCtrl::OnDestroy()
{
    // The boxes and the page were made for this window, so they go before the base class finishes
    // its destruction.
    mBoxes.clear();
    mPage.reset(); // also ends the page's timers
    CWnd::OnDestroy();
}

void C_WebBrowserCtrl::OnSize(UINT type, int cx, int cy)
{
    CWnd::OnSize(type, cx, cy);
    // An empty size is not sent, so the page keeps its last one while the window has no area.
    if (mPage && cx > 0 && cy > 0)
        mPage->Send(Say::Resize, {cx, cy});
}

void C_WebBrowserCtrl::OnSetFocus(CWnd* former)
{
    CWnd::OnSetFocus(former);
    // A negative key state means that the key is down. Tab enters the page at its first element
    // (1), Shift+Tab at its last (-1), and any other way leaves the page's focus unchanged (0).
    const bool byTab = GetKeyState(VK_TAB) < 0;
    const int32_t direction = GetKeyState(VK_SHIFT) < 0 ? -1 : 1;
    if (mPage)
        mPage->Send(Say::TakeFocus, {byTab ? direction : 0});
}

void C_WebBrowserCtrl::SendMouse(pages::MouseStep step, CPoint point)
{
    // On a display the page gets the mouse directly, so sending it here as well would double each
    // step. The last number is the left button, the only one that is forwarded.
    if (mPage && !mPage->IsOnDisplay())
        mPage->Send(Say::Mouse, {static_cast<int32_t>(step), point.x, point.y, 1});
}

void C_WebBrowserCtrl::OnMouseMove(UINT, CPoint point)
{
    SendMouse(pages::MouseStep::Move, point);
}

void C_WebBrowserCtrl::OnLButtonDown(UINT, CPoint point)
{
    // While a problem is shown, a click repeats the last request instead of reaching a page; Show
    // then removes the problem.
    if (!mProblem.IsEmpty())
        Show(mShownHow, mShown);
    else
        SendMouse(pages::MouseStep::Press, point);
}

void C_WebBrowserCtrl::OnLButtonUp(UINT, CPoint point)
{
    SendMouse(pages::MouseStep::Release, point);
}

} // namespace client
