#include "testlink/element_spy.h"

#include "testlink/scene_window.h"

#include "base/input_state.h"
#include "comm/message_slice.h"
#include "forms/element_description.h"
#include "forms/form.h"

#include "platform/exchange/clipboard.h"

namespace client {

namespace {

C_UISpyWnd* g_Spy = nullptr; // belongs to the thread of the control
bool g_IsOn = false;

constexpr COLORREF kSelected = RGB(255, 216, 163);
constexpr COLORREF kGreen = RGB(0, 255, 0);
constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kBlue = RGB(0, 0, 255);
constexpr int32_t kFarAway = 10000; // reference lines have no end
constexpr DWORD kFlash = 75;        // ms

enum Command : UINT {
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
    Command command;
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

C_Client__Element* FindElement(int32_t id)
{
    const C_Client__Controller* controller = C_Client__Controller::GetCurrent();
    return controller ? controller->FindElement(id) : nullptr;
}

bool IsUpright(const C_Client__Element& line)
{
    return line.GetStyle(false) & kVerticalLayout;
}

// In the client area of the nearest window.
RECT GetShownRect(const C_Client__Element& element, HWND window)
{
    RECT rect;
    if (element.GetHwnd() == window) {
        platform::GetClientRect(window, &rect);
        return rect;
    }
    const S_Rect4 place = element.ToParentCoordinates(element.GetWindowRect());
    rect = {place.left, place.top, place.right, place.bottom};
    if (element.GetTypeCode() == COM_CreateReferenceLine) {
        rect.right = IsUpright(element) ? rect.left + 1 : rect.left + kFarAway;
        rect.bottom = IsUpright(element) ? rect.top + kFarAway : rect.top + 1;
    }
    return rect;
}

} // namespace

// --- The window -----------------------------------------------------------------------------------------------------

bool C_UISpyWnd::IsOn()
{
    return g_IsOn;
}

void C_UISpyWnd::Toggle()
{
    g_IsOn = !g_IsOn;
    if (g_IsOn)
        ShowForWindow(0);
    else if (g_Spy)
        g_Spy->DestroyWindow();
}

void C_UISpyWnd::ShowForWindow(HWND window)
{
    if (!g_Spy) {
        auto* spy = new C_UISpyWnd; // deletes itself with its window
        g_Spy = spy;
        if (!spy->Create(nullptr, u"", WS_OVERLAPPEDWINDOW, {64, 64, 896, 599})) {
            g_Spy = nullptr;
            return;
        }
        spy->ShowWindow(SW_SHOWNOACTIVATE);
    }
    const bool isLocked = IsCtrlDown();
    if (isLocked == g_Spy->mbHintShown)
        g_Spy->Invalidate(FALSE);
    if (isLocked || window == 0 || platform::GetAncestor(window, GA_ROOT) == g_Spy->m_hWnd)
        return;
    if (C_Client__Element* element = FindElementOfWindow(window))
        g_Spy->SelectElement(*element);
}

int C_UISpyWnd::OnCreate(CREATESTRUCT* create)
{
    if (CFrameWnd::OnCreate(create) == -1)
        return -1;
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
    g_IsOn = false;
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
    const HGDIOBJ former = dc.SelectStockObject(ANSI_FIXED_FONT); // the text has columns
    dc.DrawText(mInfo.ToStringU().GetText(), area, DT_NOCLIP | DT_NOPREFIX);
    dc.SelectObject(former);
}

BOOL C_UISpyWnd::OnCommand(WPARAM wParam, LPARAM lParam)
{
    C_Client__Element* const typed = GetTypedElement();
    C_Client__Element* const selected = FindElement(mSelected);
    C_Client__PanelBase* const panel = selected ? selected->AsPanel() : nullptr;
    switch (LOWORD(wParam)) {
    case kHighlight: FlashSelected(typed); return TRUE;
    case kParent: FlashSelected(selected ? selected->GetParentElement() : nullptr); return TRUE;
    case kFirstChild:
        FlashSelected(panel && !panel->GetChildren().IsEmpty() ? panel->GetChildren()[0] : nullptr);
        return TRUE;
    case kNext: FlashSelected(GetNeighbour(1)); return TRUE;
    case kPrevious: FlashSelected(GetNeighbour(-1)); return TRUE;
    case kCopy: CopyDump(); return TRUE;
    case kReferenceLines: FlashReferenceLines(); return TRUE;
    case kScene: ShowScene(); return TRUE;
    case kPlay: PlayGeometry(); return TRUE;
    case kPlayNext: PlayNext(); return TRUE;
    case kPlayCurrent: PlayGeometryStep(mStep); return TRUE;
    case kPlayPrevious: PlayPrevious(); return TRUE;
    default: return CFrameWnd::OnCommand(wParam, lParam);
    }
}

// --- Elements -------------------------------------------------------------------------------------------------------

C_Client__Element* C_UISpyWnd::GetTypedElement() const
{
    return FindElement(std::atoi(C_StringU(std::u16string_view(mId.GetWindowText())).ToStringA().GetText()));
}

C_Client__Element* C_UISpyWnd::GetNeighbour(int32_t distance) const
{
    const C_Client__Element* selected = FindElement(mSelected);
    const C_Client__PanelBase* parent = selected ? selected->GetParentElement() : nullptr;
    const int32_t index = selected ? selected->GetChildIndex() + distance : -1;
    return parent && index >= 0 && index < parent->GetChildren().GetCount() ? parent->GetChildren()[index] : nullptr;
}

void C_UISpyWnd::WriteId(int32_t id)
{
    C_StringU text;
    text.Format(u"%d", id);
    mId.SetWindowText(text.GetText());
}

void C_UISpyWnd::SelectElement(C_Client__Element& element, S_Sides sides)
{
    const HWND window = element.GetHwnd() ? element.GetHwnd() : element.FindNearestWindow();
    if (!window)
        return;
    const int32_t former = std::exchange(mSelected, element.GetId());
    mSelectedRect = GetShownRect(element, window);
    platform::MapWindowPoints(window, 0, reinterpret_cast<POINT*>(&mSelectedRect), 2);
    DrawElementFrame(kSelected, sides);
    if (former == mSelected)
        return;
    UpdateInfoText(element);
    WriteId(mSelected);
}

void C_UISpyWnd::DrawElementFrame(COLORREF colour, S_Sides sides) const
{
    const C_Client__Element* element = FindElement(mSelected);
    const C_Client__Form* form = element ? element->GetForm() : nullptr;
    CWnd* window = form ? form->GetFormWindow() : nullptr;
    if (!window)
        return;
    CRect rect = mSelectedRect;
    const CRect frame = window->WindowRect();
    rect.OffsetRect(-frame.left, -frame.top);
    CWindowDC dc(window);
    const std::pair<bool, RECT> lines[] = {
        {sides.left, {rect.left, rect.top, rect.left + 1, rect.bottom}},
        {sides.top, {rect.left, rect.top, rect.right, rect.top + 1}},
        {sides.right, {rect.right - 1, rect.top, rect.right, rect.bottom}},
        {sides.bottom, {rect.left, rect.bottom - 1, rect.right, rect.bottom}},
    };
    for (const auto& [isWanted, line] : lines) {
        if (isWanted)
            dc.FillSolidRect(&line, colour);
    }
}

void C_UISpyWnd::FlashElement(C_Client__Element& element, COLORREF finalColour, S_Sides sides, DWORD interval)
{
    SelectElement(element, sides);
    constexpr int kTimes = 3;
    for (int i = 0; i < kTimes; ++i) {
        for (const COLORREF colour : {kGreen, kRed}) {
            DrawElementFrame(colour, sides);
            platform::Sleep(interval);
        }
    }
    platform::Sleep(interval);
    DrawElementFrame(finalColour, sides);
}

void C_UISpyWnd::FlashSelected(C_Client__Element* element)
{
    if (element)
        FlashElement(*element, mSelected == -1 ? kBlue : kGreen, {}, kFlash);
}

void C_UISpyWnd::FlashReferenceLines()
{
    const C_Client__Controller* controller = C_Client__Controller::GetCurrent();
    if (!controller)
        return;
    std::vector<int32_t> lines;
    for (C_Client__Form* form : controller->GetForms()) {
        T_PtrArray<C_Client__Element> all;
        std::vector<C_Client__PanelBase*> open{form->GetRootPanel()};
        while (!open.empty()) {
            const C_Client__PanelBase* panel = open.back();
            open.pop_back();
            for (C_Client__Element* child : panel ? panel->GetChildren() : all) {
                if (child->GetTypeCode() == COM_CreateReferenceLine)
                    lines.push_back(child->GetId());
                if (child->AsPanel())
                    open.push_back(child->AsPanel());
            }
        }
    }
    for (const int32_t id : lines) {
        if (C_Client__Element* line = FindElement(id))
            FlashElement(*line, kBlue, {}, kFlash);
    }
    mInfo.Clear();
    mSelected = -1;
    mId.SetWindowText(u"");
    Invalidate(FALSE);
}

void C_UISpyWnd::UpdateInfoText(C_Client__Element& element)
{
    constexpr const char* kEdges[] = {"Left", "Top", "Right", "Bottom"};
    mInfo.Clear();
    if (mStep >= 0 && static_cast<size_t>(mStep) < mGeometry.size()) {
        const S_CalcPathEntry& step = mGeometry[static_cast<size_t>(mStep)];
        mInfo.AppendFormat("Geometry-Trace\n          Step: %d / %d\n          Path: %d.%d\n       Element: %d", mStep,
                           static_cast<int>(mGeometry.size()), step.pass, step.calculation, step.elementId);
        if (const C_Client__Element* named = FindElement(step.elementId))
            mInfo.AppendFormat("       '%s'", named->GetNameA().GetText());
        mInfo.AppendFormat("\n   Needed Edge: %s\n\n", kEdges[step.edge]);
    }
    int32_t counter = 0;
    mInfo += DumpElement(element, {}, counter);
    Invalidate(FALSE);
}

// Without the indentation that the first line has.
void C_UISpyWnd::CopyDump()
{
    const C_Client__Element* element = FindElement(mSelected);
    if (!element)
        return;
    int32_t counter = 0;
    C_StringListA lines;
    lines.SplitLinesA(DumpElement(*element, {}, counter));
    const std::string_view first = lines.IsEmpty() ? std::string_view() : lines[0].GetView();
    const size_t indentation = std::min(first.find_first_not_of(' '), first.size());
    for (int32_t i = 0; i < lines.GetCount(); ++i) {
        const std::string_view line = lines[i].GetView();
        lines[i] = C_StringA(line.substr(std::min({line.find_first_not_of(' '), indentation, line.size()})));
    }
    C_StringA title;
    title.Format("Element %4d: '%s'", element->GetId(), GetNamePath(*element).GetText());
    lines.InsertAt(0, title);
    platform::SetClipboardText(lines.JoinA("\n").ToStringU().GetView());
}

void C_UISpyWnd::ShowScene()
{
    if (const C_Client__Element* element = GetTypedElement())
        C_UIX3DWnd::ShowElement(*element, element->GetNameA().ToStringU());
}

// --- How the borders were found -------------------------------------------------------------------------------------

void C_UISpyWnd::RecordGeometry(C_Client__Element& element)
{
    mGeometry.clear();
    mStep = -1;
    C_Client__PanelBase* root = element.GetForm() ? element.GetForm()->GetRootPanel() : nullptr;
    if (!root)
        return;
    SetCalcPath(&mGeometry);
    root->RecalcFormGeometry(true);
    SetCalcPath(nullptr);
}

size_t C_UISpyWnd::FindStep(int32_t elementId) const
{
    const auto found = std::ranges::find(mGeometry, elementId, &S_CalcPathEntry::elementId);
    return found == mGeometry.end() ? 0 : static_cast<size_t>(found - mGeometry.begin());
}

void C_UISpyWnd::PlayGeometryStep(int32_t index)
{
    if (index < 0 || static_cast<size_t>(index) >= mGeometry.size())
        return;
    constexpr DWORD kQuick = 10;
    mStep = index;
    const S_CalcPathEntry step = mGeometry[static_cast<size_t>(index)];
    C_Client__Element* element = FindElement(step.elementId);
    if (!element)
        return;
    const S_Sides side = S_Sides::Only(step.edge);
    SelectElement(*element, side);
    WriteId(step.elementId);
    UpdateInfoText(*element);
    PumpSlice(m_hWnd, WM_PAINT, WM_PAINT, [](const MSG& message) { platform::DispatchMessage(&message); });
    FlashElement(*element, kBlue, side, kQuick);
}

void C_UISpyWnd::PlayGeometry()
{
    C_Client__Element* element = GetTypedElement();
    if (!element)
        return;
    const int32_t id = element->GetId();
    RecordGeometry(*element);
    for (size_t i = FindStep(id); i < mGeometry.size(); ++i)
        PlayGeometryStep(static_cast<int32_t>(i));
    WriteId(id);
    if (C_Client__Element* played = FindElement(id))
        UpdateInfoText(*played);
}

void C_UISpyWnd::PlayNext()
{
    C_Client__Element* element = GetTypedElement();
    if (mGeometry.empty() && element)
        RecordGeometry(*element);
    if (mGeometry.empty())
        return;
    const bool begins = mStep == -1;
    const size_t next = begins ? FindStep(element ? element->GetId() : -1) : static_cast<size_t>(mStep) + 1;
    PlayGeometryStep(static_cast<int32_t>(next % mGeometry.size()));
}

void C_UISpyWnd::PlayPrevious()
{
    if (mStep > 0)
        PlayGeometryStep(mStep - 1);
    else
        mStep = -1;
}

} // namespace client
