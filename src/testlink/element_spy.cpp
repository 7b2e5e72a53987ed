#include "testlink/element_spy.h"

#include "testlink/scene_window.h"

#include "base/process/input_state.h"
#include "base/text/number_texts.h"
#include "forms/panel_base.h"
#include "forms/window_owners.h"
#include "resources/pictures.h"

#include "platform/exchange/clipboard.h"
#include "platform/window/thread_calls.h"

#include <atomic>

namespace client {

namespace {

C_UISpyWnd* g_Spy = nullptr;                  // used only on the thread of the window
std::atomic<DWORD> g_SpyThread{0};            // 0 while the spy is off
std::atomic<S_ElementAddress> g_Selected{{}}; // keeps its thread even when no element is selected

constexpr COLORREF kSelected = RGB(255, 216, 163);
constexpr DWORD kFlash = 75; // ms

enum SpyCommand : UINT {
    kHighlight = 1,
    kParent = 2,
    kFirstChild = 4,
    kNext = 5,
    kPrevious = 6,
    kCopy = 7,
    kIdField = 8,
    kReferenceLines = 9,
    kDebugBreak = 10,
    kScene = 21,
    kPlay = 22,
    kPlayNext = 23,
    kPlayCurrent = 24,
    kPlayPrevious = 25,
};

struct S_Button
{
    SpyCommand command;
    const char16_t* text;
    RECT rect;
};

constexpr S_Button kButtons[] = {
    {kHighlight, u"HiLight", {100, 2, 175, 23}},
    {kParent, u"Parent", {175, 2, 250, 23}},
    {kFirstChild, u"1. Child", {250, 2, 325, 23}},
    {kNext, u"Next", {325, 2, 400, 23}},
    {kPrevious, u"Prev", {400, 2, 475, 23}},
    {kCopy, u"Clpbrd", {475, 2, 550, 23}},
    {kReferenceLines, u"RefLines", {550, 2, 625, 23}},
    {kDebugBreak, u"DbgBreak", {625, 2, 700, 23}},
    {kScene, u"X3D", {100, 25, 175, 48}},
    {kPlay, u"Play Geo", {175, 25, 250, 48}},
    {kPlayNext, u"PG Next", {250, 25, 325, 48}},
    {kPlayCurrent, u"PG Cur", {325, 25, 400, 48}},
    {kPlayPrevious, u"PG Prev", {400, 25, 475, 48}},
};

} // namespace

// --- The window -----------------------------------------------------------------------------------------------------

bool C_UISpyWnd::IsOn()
{
    return g_SpyThread != 0;
}

void C_UISpyWnd::Toggle()
{
    if (g_Spy) {
        g_Spy->DestroyWindow();
        return;
    }
    g_Spy = new C_UISpyWnd; // deletes itself with its window
    g_Selected = S_ElementAddress{GetCurrentThreadId()};
    g_SpyThread = GetCurrentThreadId();
    if (g_Spy->Create(nullptr, u"", WS_OVERLAPPEDWINDOW, {64, 64, 896, 599})) {
        g_Spy->ShowWindow(SW_SHOWNOACTIVATE);
        return;
    }
    g_Spy = nullptr;
    g_SpyThread = 0;
}

void C_UISpyWnd::RunOnSpy(std::function<void(C_UISpyWnd& spy)> visit)
{
    platform::RunOnThread(
        g_SpyThread,
        [visit = std::move(visit)] {
            if (g_Spy)
                visit(*g_Spy);
        },
        0);
}

void C_UISpyWnd::ShowForWindow(HWND window)
{
    const bool isLocked = IsCtrlDown();
    RunOnSpy([isLocked](C_UISpyWnd& spy) {
        if (isLocked == spy.mbHintShown)
            spy.Invalidate(FALSE);
    });
    if (isLocked)
        return;
    if (const C_Client__Element* element = FindElementOfWindow(window))
        SelectElement(*element);
}

int C_UISpyWnd::OnCreate(CREATESTRUCT* create)
{
    if (CFrameWnd::OnCreate(create) == -1)
        return -1;
    ShowWindowIcon(m_hWnd, kSpyIcon);
    mId.Create(WS_CHILD | WS_VISIBLE | WS_BORDER, {25, 2, 101, 23}, this, kIdField);
    for (const S_Button& button : kButtons) {
        mButtons.push_back(std::make_unique<CButton>());
        mButtons.back()->Create(button.text, WS_CHILD | WS_VISIBLE, button.rect, this, button.command);
    }
    return 0;
}

void C_UISpyWnd::OnDestroy()
{
    g_Spy = nullptr;
    g_SpyThread = 0;
    CFrameWnd::OnDestroy();
}

void C_UISpyWnd::OnPaint()
{
    constexpr COLORREF kHint = RGB(240, 205, 205);
    constexpr int kLine = 16;
    CPaintDC dc(this);
    CRect area = ClientRect();
    for (const auto& button : mButtons) {
        CRect rect = button->WindowRect();
        platform::MapWindowPoints(0, m_hWnd, reinterpret_cast<POINT*>(&rect), 2);
        dc.ExcludeClipRect(rect);
    }
    dc.FillSolidRect(&area, RGB(255, 255, 255));
    dc.SetBkMode(TRANSPARENT);
    area = {10, 55, area.right - 10, area.bottom - 5};
    mbHintShown = !IsCtrlDown();
    if (mbHintShown) {
        dc.SetTextColor(kHint);
        CRect line{area.left, area.bottom - kLine, area.right, area.bottom};
        dc.DrawText(u"Press CONTROL to lock output...   ", line, DT_RIGHT | DT_SINGLELINE);
    }
    dc.SetTextColor(RGB(0, 0, 0));
    const HGDIOBJ former = dc.SelectStockObject(ANSI_FIXED_FONT); // the text is arranged in columns
    dc.DrawText(mInfo.ToStringU().GetText(), area, DT_NOCLIP | DT_NOPREFIX);
    dc.SelectObject(former);
}

BOOL C_UISpyWnd::OnCommand(WPARAM wParam, LPARAM lParam)
{
    const S_ElementAddress selected = g_Selected;
    const S_ElementAddress typed = GetTypedElement();
    switch (LOWORD(wParam)) {
    case kHighlight: VisitElement(typed, [](C_Client__Element& element) { FlashElement(&element); }); return TRUE;
    case kParent:
        VisitElement(selected, [](C_Client__Element& element) { FlashElement(element.GetParentElement()); });
        return TRUE;
    case kFirstChild:
        VisitElement(selected, [](C_Client__Element& element) {
            const C_Client__PanelBase* panel = element.AsPanel();
            FlashElement(panel && !panel->GetChildren().IsEmpty() ? panel->GetChildren()[0] : nullptr);
        });
        return TRUE;
    case kNext:
    case kPrevious:
        VisitElement(selected, [distance = LOWORD(wParam) == kNext ? 1 : -1](C_Client__Element& element) {
            FlashElement(FindNeighbour(element, distance));
        });
        return TRUE;
    case kCopy:
        VisitElement(selected, [](C_Client__Element& element) {
            platform::SetClipboardText(DescribeForClipboard(element).ToStringU().GetView());
        });
        return TRUE;
    case kReferenceLines: platform::RunOnThread(selected.thread, FlashReferenceLines, 0); return TRUE;
    case kScene: ShowScene(); return TRUE;
    case kPlay: RecordSteps(&C_UISpyWnd::PlayAll); return TRUE;
    case kPlayNext:
        if (mGeometry.empty())
            RecordSteps(&C_UISpyWnd::PlayNext);
        else
            PlayNext(typed);
        return TRUE;
    case kPlayCurrent: PlayStep(mStep); return TRUE;
    case kPlayPrevious: PlayPrevious(); return TRUE;
    default: return CFrameWnd::OnCommand(wParam, lParam);
    }
}

S_ElementAddress C_UISpyWnd::GetTypedElement() const
{
    return {g_Selected.load().thread, ParseInt(mId.GetWindowText())};
}

void C_UISpyWnd::Show(int32_t id, const C_StringA& description)
{
    C_StringU text;
    text.Format(u"%d", id);
    mId.SetWindowText(text.GetText());
    mInfo = description;
    Invalidate(FALSE);
    UpdateWindow(); // the text must appear before the element flashes
}

// --- Elements -------------------------------------------------------------------------------------------------------

void C_UISpyWnd::SelectElement(const C_Client__Element& element, S_Sides sides)
{
    if (!element.GetHwnd() && !element.FindNearestWindow())
        return;
    DrawElementFrame(element, kSelected, sides);
    if (g_Selected.exchange(AddressOf(element)) == AddressOf(element))
        return;
    RunOnSpy([id = element.GetId(), text = DescribeForSpy(element)](C_UISpyWnd& spy) {
        spy.Show(id, spy.DescribeStep() + text);
    });
}

void C_UISpyWnd::FlashElement(const C_Client__Element* element)
{
    if (!element)
        return;
    const bool isFirst = g_Selected.load().id == -1;
    SelectElement(*element);
    FlashElementFrame(*element, isFirst ? kFlashBlue : kFlashGreen, {}, kFlash);
}

void C_UISpyWnd::FlashReferenceLines()
{
    const DWORD thread = GetCurrentThreadId();
    for (const int32_t id : FindReferenceLines()) {
        VisitElement({thread, id}, [](C_Client__Element& line) {
            SelectElement(line);
            FlashElementFrame(line, kFlashBlue, {}, kFlash);
        });
    }
    g_Selected = S_ElementAddress{thread};
    RunOnSpy([](C_UISpyWnd& spy) {
        spy.mInfo.Clear();
        spy.mId.SetWindowText(u"");
        spy.Invalidate(FALSE);
    });
}

void C_UISpyWnd::ShowScene() const
{
    VisitElement(GetTypedElement(), [window = GetCurrentThreadId()](C_Client__Element& element) {
        C_UIX3DWnd::ShowElement(element, element.GetNameA().ToStringU(), window);
    });
}

// --- How the borders were found -------------------------------------------------------------------------------------

C_StringA C_UISpyWnd::DescribeStep() const
{
    constexpr const char* kEdges[] = {"Left", "Top", "Right", "Bottom"};
    C_StringA text;
    if (mStep < 0 || static_cast<size_t>(mStep) >= mGeometry.size())
        return text;
    const S_GeometryStep& step = mGeometry[static_cast<size_t>(mStep)];
    text.Format("Geometry-Trace\n          Step: %d / %d\n          Path: %d.%d\n       Element: %d       '%s'\n"
                "   Needed Edge: %s\n\n",
                mStep, static_cast<int>(mGeometry.size()), step.border.pass, step.border.calculation,
                step.border.elementId, step.elementName.GetText(), kEdges[step.border.edge]);
    return text;
}

// Records the steps on the thread of the element, then calls `next`.
void C_UISpyWnd::RecordSteps(void (C_UISpyWnd::*next)(const S_ElementAddress& element))
{
    mGeometry.clear();
    mStep = kNoStep;
    VisitElement(GetTypedElement(), [next](C_Client__Element& element) {
        RunOnSpy([next, address = AddressOf(element), steps = RecordGeometry(element)](C_UISpyWnd& spy) {
            spy.mGeometry = steps;
            (spy.*next)(address);
        });
    });
}

int32_t C_UISpyWnd::FindStep(int32_t elementId) const
{
    const auto found = std::ranges::find(mGeometry, elementId, [](const auto& step) { return step.border.elementId; });
    return found == mGeometry.end() ? 0 : static_cast<int32_t>(found - mGeometry.begin());
}

void C_UISpyWnd::PlayStep(int32_t index)
{
    if (index < 0 || static_cast<size_t>(index) >= mGeometry.size())
        return;
    constexpr DWORD kQuick = 10;
    mStep = index;
    const S_CalcPathEntry border = mGeometry[static_cast<size_t>(index)].border;
    VisitElement({g_Selected.load().thread, border.elementId}, [index, border](C_Client__Element& element) {
        const S_Sides side = S_Sides::Only(border.edge);
        g_Selected = AddressOf(element);
        DrawElementFrame(element, kFlashBlue, side);
        RunOnSpy([index, id = border.elementId, text = DescribeForSpy(element)](C_UISpyWnd& spy) {
            spy.mStep = index;
            spy.Show(id, spy.DescribeStep() + text);
        });
        FlashElementFrame(element, kFlashBlue, side, kQuick);
    });
}

void C_UISpyWnd::PlayAll(const S_ElementAddress& element)
{
    for (int32_t i = FindStep(element.id); i < static_cast<int32_t>(mGeometry.size()); ++i)
        PlayStep(i);
    VisitElement(element, [](C_Client__Element& played) { SelectElement(played); });
}

void C_UISpyWnd::PlayNext(const S_ElementAddress& element)
{
    const auto count = static_cast<int32_t>(mGeometry.size());
    if (count > 0)
        PlayStep(mStep == kNoStep ? FindStep(element.id) : (mStep + 1) % count);
}

void C_UISpyWnd::PlayPrevious()
{
    if (mStep > 0)
        PlayStep(mStep - 1);
    else
        mStep = kNoStep;
}

} // namespace client
