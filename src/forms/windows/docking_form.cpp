#include "forms/windows/docking_form.h"

#include "forms/panel.h"

#include "base/process/input_state.h"
#include "base/records/buffer.h"
#include "graphics/drawing/colour_words.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

// Form flags for sides, four bits each in the order of the CBRS_ALIGN_ bits: where the form may dock, and where it
// docks at first.
constexpr uint32_t kSidesShift = 5;
constexpr uint32_t kFirstSideShift = 9;

enum SizeOption : uint8_t {
    kNotBelowContent = 0x1,
    kAnySize = 0x2, // without both, it floats only in the size of its content
};

} // namespace

// --- Creation -------------------------------------------------------------------------------------------------------

void C_Fe_DockingForm::ReadCreateRecord(C_Buffer& reader, CFrameWnd& owner)
{
    mOwnerFormId = ReadHead(reader);
    ReadPlacement(reader);
    FollowFlags();
    const CSize content(mContentRect.right, mContentRect.bottom);
    CheckCreated(Create(mCaption.GetText(), owner, content, static_cast<uint16_t>(GetId())));
    GetPanel()->CreateRootWindow(*this);
    ReadMenuAndToolbar(reader);
    UpdateToolbar();
    mBarRoom = mBars.Place(content.cx, mToolbar);
    reader.ReadBoolOr(false);
    const uint8_t options = ReadTail(reader);
    SetFormIcon(mIconId);

    const bool atCursor = OpensAtCursor();
    const S_Placement placement = ComputePlacement();
    S_Rect4 place = mPlacement.windowRect.value;
    if (atCursor)
        place = PlaceAtCursor(place, true);
    SetPlacement(place);
    if (!(options & kAnySize) || options & kNotBelowContent)
        SetMinimumSize({content.cx, content.cy + mBarRoom});
    FixFloatingSize(!(options & (kNotBelowContent | kAnySize)));
    for (const DWORD side : {CBRS_ALIGN_LEFT, CBRS_ALIGN_TOP, CBRS_ALIGN_RIGHT, CBRS_ALIGN_BOTTOM}) {
        if (mFormFlags >> kFirstSideShift & side) {
            Dock(side);
            break;
        }
    }
    if (std::exchange(mPendingOperation, -1) == kIntoVisibleArea) // other operations do not count, as the server has
                                                                  // placed the form itself
        ExecuteWindowOperation(kIntoVisibleArea);
    C_Client__Controller& controller = GetOwnerController();
    controller.QueueShow(GetId(), placement.maximise ? SW_SHOWMAXIMIZED : SW_SHOWNORMAL);
    controller.RegisterGeometryReport(this);
    controller.RegisterNewElement(this);
}

void C_Fe_DockingForm::OnCreated(bool)
{
    if (mPendingOperation != -1)
        ExecuteWindowOperation(std::exchange(mPendingOperation, -1));
    FocusWantedElement();
    GetOwnerController().UnregisterNewElement(this);
}

// --- Places ---------------------------------------------------------------------------------------------------------

S_WindowFrame C_Fe_DockingForm::MeasureFrame() const
{
    const CRect around = CMiniDockFrameWnd::AroundContent({});
    return {{-around.left, -around.top + mBarRoom}, {around.Width(), around.Height() + mBarRoom}};
}

S_Placement C_Fe_DockingForm::ComputePlacement()
{
    return client::ComputePlacement(mPlacement, MeasureFrame(), GetPlacementWish());
}

void C_Fe_DockingForm::SetSizes(CSize content)
{
    const C_Client__Form* owner = FindOwnerForm();
    const CSize whole = owner ? owner->GetFormWindow()->WindowRect().Size() : content;
    content.cy += mBarRoom;
    SetFloatingSize(content);
    SetDockedSizes({whole.cx, content.cy}, {content.cx, whole.cy});
}

void C_Fe_DockingForm::SetPlacement(const S_Rect4& window, bool hasSize)
{
    const S_WindowFrame frame = MeasureFrame();
    if (hasSize)
        SetSizes({window.right - frame.extra[0], window.bottom - frame.extra[1]});
    Float({window.left, window.top});
    if (window.left == -1 || window.top == -1) // the server knows no place
        ExecuteWindowOperation(kCentreWindow);
    RememberPlace();
}

void C_Fe_DockingForm::FollowPlacement()
{
    const S_Placement placement = ComputePlacement();
    SetPlacement(mPlacement.windowRect.value, placement.hasSize);
}

void C_Fe_DockingForm::FollowFlags()
{
    EnableDocking(mFormFlags >> kSidesShift);
    if (m_hWnd && GetDockedSide() && !GetDockingSides())
        Float();
}

void C_Fe_DockingForm::FitFormToContent(int32_t width, int32_t height)
{
    const CSize now = GetPanel()->WindowRect().Size();
    const CSize content(width == kNoValue ? now.cx : width, height == kNoValue ? now.cy : height);
    SetMinimumSize({content.cx, content.cy + mBarRoom});
    if (content != now)
        SetSizes(content);
}

void C_Fe_DockingForm::ExecuteWindowOperation(int32_t operation)
{
    if (GetMiniFrame())
        MoveByOperation(*GetMiniFrame(), operation);
    GetOwnerController().RegisterGeometryReport(this);
}

const CWnd* C_Fe_DockingForm::GetOuterWindow() const
{
    return GetMiniFrame() ? static_cast<const CWnd*>(GetMiniFrame()) : GetPanel();
}

void C_Fe_DockingForm::OnNewPlace(bool floating)
{
    SendPlace(floating, true);
}

void C_Fe_DockingForm::QueryFormInfo(C_Buffer& answer) const
{
    WriteFormInfo(GetFrameOrSelf().m_hWnd, answer);
}

void C_Fe_DockingForm::OnSize(UINT type, int cx, int cy)
{
    C_DockingFrameWnd::OnSize(type, cx, cy);
    LayoutBars();
}

void C_Fe_DockingForm::LayoutBars()
{
    const CSize size = ClientRect().Size();
    if (!GetPanel() || !GetPanel()->m_hWnd || size.cx <= 0 || size.cy <= 0)
        return;
    mBarRoom = mBars.Place(size.cx, mToolbar);
    GetPanel()->MoveWindow(0, mBarRoom, size.cx, std::max<int32_t>(size.cy - mBarRoom, 0));
    SetPendingGeometry();
}

void C_Fe_DockingForm::OnMenuChanged()
{
    if (!m_hWnd)
        return;
    mBars.TakeMenu();
    mBars.OpenPending();
    LayoutBars();
}

bool C_Fe_DockingForm::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action == ShortcutAction::MoveAndSize) {
        const S_WindowFrame frame = MeasureFrame();
        SetPlacement({entry.GetNumber(0) - frame.offset[0], entry.GetNumber(1) - frame.offset[1],
                      entry.GetNumber(2) + frame.extra[0], entry.GetNumber(3) + frame.extra[1]});
        OnNewPlace(true);
        return true;
    }
    if (entry.action == ShortcutAction::Close)
        OnCloseRequest();
    else if (entry.action == ShortcutAction::ToTop)
        RepeatActivation(entry.GetNumber(0) == 1);
    else
        return false;
    return true;
}

// --- Focus ----------------------------------------------------------------------------------------------------------

void C_Fe_DockingForm::OnSetFocus(CWnd*)
{
    SetActiveForm();
}

// A click beside the elements gives the form the focus, too.
int C_Fe_DockingForm::OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message)
{
    const int answer = C_DockingFrameWnd::OnMouseActivate(topLevel, hitTest, message);
    POINT mouse;
    GetCursorPos(&mouse);
    C_Client__Element* element = ElementFromPoint(mouse);
    const bool takesFocus = element && !element->AsPanel() && IsFocusCandidate(*element);
    if (m_hWnd && TakesInput() && !takesFocus && !platform::IsChild(m_hWnd, platform::GetFocus()))
        SetActiveForm();
    return answer;
}

void C_Fe_DockingForm::OnFrameActivated(bool active)
{
    C_Client__Controller& controller = GetOwnerController();
    if (active && TakesInput()) {
        BecomeActive();
        controller.SetCurrentDockingForm(this);
    } else if (!active && controller.GetCurrentDockingForm() == this) {
        controller.SetCurrentDockingForm(nullptr);
    }
}

void C_Fe_DockingForm::OnDockingActivation(bool active)
{
    MarkActive(active);
    if (Reports(active ? kReportsActivation : kReportsDeactivation))
        SendActivation(active);
}

// --- Messages -------------------------------------------------------------------------------------------------------

BOOL C_Fe_DockingForm::PreTranslateMessage(MSG* message)
{
    return C_DockingFrameWnd::PreTranslateMessage(message) || FilterInput(*message);
}

bool C_Fe_DockingForm::GetFrameColours(COLORREF& light, COLORREF& dark) const
{
    const COLORREF colour = GetPanel() ? GetPanel()->GetFrameColor() : kNoColourWord;
    if (colour == kNoColourWord)
        return false;
    const bool isSet = colour != kColourNotSet;
    light = isSet ? ResolveColorWord(colour, colour, true) : GetSysColor(COLOR_BTNHIGHLIGHT);
    dark = isSet ? light : GetSysColor(COLOR_BTNSHADOW);
    return true;
}

// --- The end --------------------------------------------------------------------------------------------------------

void C_Fe_DockingForm::DestroyFormWindow()
{
    OnFormWindowGone();
    DestroyWindow();
}

void C_Fe_DockingForm::OnDestroy()
{
    OnFormWindowGone(); // the form below may have closed first
    ClearFormIcon();
    ReleaseMenus();
    if (GetOwnerController().GetCurrentDockingForm() == this)
        GetOwnerController().SetCurrentDockingForm(nullptr);
    C_DockingFrameWnd::OnDestroy();
}

void C_Fe_DockingForm::PostNcDestroy()
{
    ForgetRootPanel();
    GetOwnerController().UnregisterForm(this); // deletes it a while later
}

} // namespace client
