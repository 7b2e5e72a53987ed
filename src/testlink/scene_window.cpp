#include "testlink/scene_window.h"

#include "base/process/registry_access.h"
#include "base/process/temporary_files.h"
#include "forms/element_description.h"
#include "resources/pictures.h"

#include "platform/window/thread_calls.h"

namespace client {

namespace {

C_UIX3DWnd* g_Window = nullptr; // belongs to the thread of the control

constexpr char16_t kPlace[] = u"FeX3DWin";
constexpr int kBarHeight = 23;
enum SceneCommand : UINT { kRefresh = 1, kDelayed = 2, kOpen = 3 };
enum Timer : UINT_PTR { kCountdownTimer = 22, kPageTimer = 23 };

// Returns the last place of the window, or one near the mouse.
RECT GetPlace()
{
    int top, left, bottom, right;
    const C_StringA text = RegReadStringValue(kUserSettings, kPlace).ToStringA();
    if (std::sscanf(text.GetText(), "%d, %d, %d, %d", &top, &left, &bottom, &right) == 4)
        return {left, top, right, bottom};
    POINT mouse;
    platform::GetCursorPos(&mouse);
    return {mouse.x + 64, mouse.y + 64, mouse.x + 896, mouse.y + 599};
}

} // namespace

void C_X3DWebBrowserCtrl::OnDownloadComplete()
{
    if (g_Window)
        g_Window->EndWaiting();
}

void C_UIX3DWnd::ShowElement(const C_Client__Element& element, const C_StringU& title, DWORD windowThread)
{
    const auto runOnSceneThread = [windowThread](auto visit) {
        platform::RunOnThread(
            windowThread,
            [visit] {
                if (C_UIX3DWnd* window = EnsureWindow())
                    visit(*window);
            },
            0);
    };
    // "Please wait" is shown while the page is written.
    runOnSceneThread([](C_UIX3DWnd& window) { window.StartWaiting(); });
    runOnSceneThread([address = AddressOf(element), page = WriteX3DPage(element), title](C_UIX3DWnd& window) {
        window.ShowPage(address, page, title);
    });
}

// --- The window -----------------------------------------------------------------------------------------------------

C_UIX3DWnd* C_UIX3DWnd::EnsureWindow()
{
    if (g_Window)
        return g_Window;
    auto* window = new C_UIX3DWnd; // deletes itself with its window
    g_Window = window;
    if (!window->Create(nullptr, u"", WS_OVERLAPPEDWINDOW, GetPlace())) {
        g_Window = nullptr;
        return nullptr;
    }
    window->ShowWindow(SW_SHOW);
    return window;
}

int C_UIX3DWnd::OnCreate(CREATESTRUCT* create)
{
    if (CFrameWnd::OnCreate(create) == -1)
        return -1;
    ShowWindowIcon(m_hWnd, kSpyIcon);
    constexpr DWORD kStyle = WS_CHILD | WS_VISIBLE;
    mRefresh.Create(u"Refresh", kStyle, {8, 2, 83, 21}, this, kRefresh);
    mDelayed.Create(u"Delayed", kStyle, {83, 2, 158, 21}, this, kDelayed);
    // Opens the page in the user's browser, whichever that is.
    mOpen.Create(u"Open in IE", kStyle, {158, 2, 233, 21}, this, kOpen);
    const CRect area = ClientRect();
    return mBrowser.CreateEx(0, nullptr, u"X3DWBC", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, 0, 0, area.Width(),
                             area.Height(), m_hWnd, 0)
               ? 0
               : -1;
}

void C_UIX3DWnd::OnDestroy()
{
    const CRect place = WindowRect();
    C_StringU text;
    text.Format(u"%i, %i, %i, %i", int{place.top}, int{place.left}, int{place.bottom}, int{place.right});
    RegWriteStringValue(kPlace, kUserSettings, text.GetText());
    mBrowser.DestroyWindow();
    g_Window = nullptr;
    CFrameWnd::OnDestroy();
}

void C_UIX3DWnd::OnSize(UINT type, int cx, int cy)
{
    CFrameWnd::OnSize(type, cx, cy);
    LayOut();
}

// While the page is loading, the browser stays outside the visible area.
void C_UIX3DWnd::LayOut()
{
    if (!mBrowser.m_hWnd)
        return;
    const CRect area = ClientRect();
    const int height = std::max<int>(area.Height() - kBarHeight, 0);
    mBrowser.MoveWindow(0, mbWaiting ? -height : kBarHeight, area.Width(), height);
}

void C_UIX3DWnd::OnPaint()
{
    constexpr COLORREF kWaits = RGB(249, 249, 249);
    constexpr COLORREF kText = RGB(160, 160, 160);
    CPaintDC dc(this);
    CRect area = ClientRect();
    dc.FillSolidRect(&area, mbWaiting ? kWaits : RGB(255, 255, 255));
    if (!mbWaiting)
        return;
    CFont font;
    // The size in points is a tenth of the window's height.
    font.CreateFont(-area.Height() * 96 / 720, FW_NORMAL, u"Arial");
    const HGDIOBJ former = dc.SelectObject(font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(kText);
    dc.DrawText(u"Please wait ...", area, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    dc.SelectObject(former);
}

// --- The page -------------------------------------------------------------------------------------------------------

void C_UIX3DWnd::StartWaiting()
{
    if (mbWaiting || !mBrowser.m_hWnd)
        return;
    mbWaiting = true;
    LayOut();
    UpdateWindow();
}

void C_UIX3DWnd::EndWaiting()
{
    constexpr UINT kAfterwards = 500; // the page still builds its content after loading
    SetTimer(kPageTimer, kAfterwards);
}

void C_UIX3DWnd::ShowPage(const S_ElementAddress& element, const C_StringA& page, const C_StringU& title)
{
    mElement = element;
    mPage = page;
    SetWindowText((C_StringU(u"X3D:   ") + title).GetText());
    C_StringU text;
    C_StringU::FromUtf8(page.GetText(), page.GetLength(), text);
    mBrowser.NavigateToTempFile(text);
}

void C_UIX3DWnd::Refresh()
{
    VisitElement(mElement, [window = GetCurrentThreadId()](C_Client__Element& element) {
        ShowElement(element, element.GetNameA().ToStringU(), window);
    });
}

// Gives the user time to bring the form into the state that the page should show.
void C_UIX3DWnd::StartCountdown()
{
    constexpr int32_t kSeconds = 10;
    mCountdown = kSeconds;
    SetTimer(kCountdownTimer, 1000);
}

void C_UIX3DWnd::CountDown()
{
    if (--mCountdown > 0) {
        C_StringU left;
        left.Format(u"%d ...", mCountdown);
        mDelayed.SetWindowText(left.GetText());
        return;
    }
    KillTimer(kCountdownTimer);
    mDelayed.SetWindowText(u"Delayed");
    Refresh();
}

void C_UIX3DWnd::OnTimer(UINT_PTR timer)
{
    if (timer == kCountdownTimer)
        CountDown();
    if (timer != kPageTimer)
        return;
    KillTimer(kPageTimer);
    mbWaiting = false;
    LayOut();
    Invalidate(FALSE);
}

void C_UIX3DWnd::OpenInBrowser() const
{
    OpenAsTemporaryFile(u"X3Dom", u"html", mPage);
}

BOOL C_UIX3DWnd::OnCommand(WPARAM wParam, LPARAM lParam)
{
    switch (LOWORD(wParam)) {
    case kRefresh: Refresh(); return TRUE;
    case kDelayed: StartCountdown(); return TRUE;
    case kOpen: OpenInBrowser(); return TRUE;
    default: return CFrameWnd::OnCommand(wParam, lParam);
    }
}

} // namespace client
