/*
 * Implements the common part of form elements: their ties to form, parent and controller, the
 * states they inherit, and their colours. An element reaches its controller through its form, so
 * without a form it queues no repainting and has no font. What the containers above impose is not
 * stored but found by walking up the parents at each question. Colours are resolved when they are
 * set, and exchanged for those of the state when they are asked for. The colour setters end in
 * QueueRedraw, which does nothing once DetachFromForm has run.
 */
#include "base/records/buffer.h"
#include "forms/context_menu.h"
#include "forms/form.h"
#include "forms/window_element.h"
#include "forms/windows/form_tooltip.h"

#include "platform/system/system_values.h"

namespace client {

// --- Creation and destruction ---------------------------------------------------------------------------------------

C_Client__Element::C_Client__Element(C_Buffer& reader, C_Client__Form* form, bool focusable)
    : mForm(form)
    , mbFocusable(focusable)
{
    ReadRecord(reader);
}

C_Client__Element::C_Client__Element(C_Client__Form* form)
    : mForm(form)
    , mbFocusable(form != nullptr)
{
    SetLibId(0);
    mFocusFore = mFocusBack = kColourNotSet;
    mForeAsRead = mBackAsRead = kNoColourWord; // no record brought colours, so the kind's defaults hold
    if (!form)
        return;
    // The root panel's id follows that of its form.
    constexpr int32_t kRootPanelTag = -11;
    SetLibId(form->GetId() + 1);
    mTag = kRootPanelTag;
    // Only the size is taken over, not the position of the form.
    mServerRect.value[kRight] = form->GetServerRect().Size(kHorizontal);
    mServerRect.value[kBottom] = form->GetServerRect().Size(kVertical);
    GetController()->RegisterElement(this);
}

// Focus, form, controller and parent must let go of the element before its memory goes. A form has
// itself as mForm: it is not asked to forget itself and is not unregistered here.
C_Client__Element::~C_Client__Element()
{
    DetachFromForm();
    if (mForm && mForm != this)
        mForm->ForgetElement(*this);
    if (C_Client__Controller* controller = GetController()) {
        controller->ForgetFocusOf(this);
        if (mForm != this)
            controller->UnregisterElement(this);
    }
    if (mParent)
        mParent->RemoveChild(this);
}

C_Client__Controller* C_Client__Element::GetController() const
{
    return mForm ? &mForm->GetOwnerController() : nullptr;
}

int32_t C_Client__Element::GetProtocol() const
{
    const C_Client__Controller* controller = GetController();
    return controller ? controller->GetConnection().GetProtocolVersion() : 0;
}

void C_Client__Element::DetachFromForm()
{
    if (mbDetached)
        return;
    // Set before the focus is taken away, so that a repaint asked for meanwhile is no longer
    // queued and a second call, such as the one from the destructor, returns at once.
    mbDetached = true;
    if (!mForm || mForm == this)
        return;
    mForm->ForgetFocusOf(this);
    C_Client__Controller& controller = *GetController();
    if (controller.GetFocusedElement() == this)
        controller.SetFocusedElement(nullptr);
}

// --- Relations ------------------------------------------------------------------------------------------------------

bool C_Client__Element::IsAncestorId(int32_t id) const
{
    // The walk begins with the element itself, so its own id counts as well.
    for (const C_Client__Element* element = this; element; element = element->mParent) {
        if (element->GetId() == id)
            return true;
    }
    return false;
}

C_Client__PanelBase* C_Client__Element::GetParentPanel()
{
    return mParent ? mParent : AsPanel();
}

// --- State ----------------------------------------------------------------------------------------------------------

uint32_t C_Client__Element::GetStyle(bool effective) const
{
    // Only the returned copy loses the bit. The stored word keeps the element's own setting, which
    // counts again as soon as the container above is enabled.
    return effective && !IsInsideEnabled() ? mAttributeWord & ~kEnabled : mAttributeWord;
}

bool C_Client__Element::IsVisibleChain() const
{
    // Asks for the attribute only: an element hidden by its hover state still counts as visible.
    // Unlike the walks below, this one does not skip tab controls.
    for (const C_Client__Element* element = this; element; element = element->mParent) {
        if (!element->IsVisible())
            return false;
    }
    return true;
}

// The enabled and read-only states of a tab control do not reach its pages; those of the containers around it do.
static const C_Client__Element* StateParent(const C_Client__Element& element)
{
    // For a page in a tab control in a panel, this gives the panel. The tab control's own state
    // still counts when the walk begins at the tab control.
    const C_Client__PanelBase* parent = element.GetParentElement();
    return parent && parent->GetContainerKind() == ContainerKind::TabControl ? parent->GetParentElement() : parent;
}

bool C_Client__Element::IsInsideEnabled() const
{
    for (const C_Client__Element* element = this; element; element = StateParent(*element)) {
        if (!(element->mAttributeWord & kEnabled))
            return false;
    }
    return true;
}

bool C_Client__Element::IsInsideReadOnly() const
{
    // An element with kOwnReadOnly ends the walk before its kReadOnly bit is looked at, so neither
    // that bit nor the containers above it make anything below read-only.
    for (const C_Client__Element* element = this; element && !element->HasStyle(kOwnReadOnly);
         element = StateParent(*element)) {
        const C_Client__PanelBase* panel = element->AsPanel();
        if (element->mAttributeWord & kReadOnly || (panel && panel->QueryReadOnly()))
            return true;
    }
    return false;
}

void C_Client__Element::SetShownInHoverState(bool shown)
{
    if (mbShownInHoverState == shown)
        return;
    mbShownInHoverState = shown;
    // The word is the same as before; the call is there to carry the new hover state to the window
    // styles and to repaint.
    ApplyStyles(mAttributeWord);
}

// --- Colours --------------------------------------------------------------------------------------------------------

COLORREF C_Client__Element::ResolveColour(COLORREF colour, COLORREF defaultIndex) const
{
    constexpr COLORREF kSystemColour = 0xFD000000;
    constexpr COLORREF kIndexBits = 0xFFFFFF;
    if (defaultIndex == kColourNotSet || colour == kColourNotSet)
        return colour;
    // This must come before the mask at the end, which would turn the -1 for "no colour" into
    // white.
    if (colour == kNoColourWord && defaultIndex != kNoColourWord)
        return GetSysColor(static_cast<int>(defaultIndex));
    // The top byte 0xFD marks an index instead of a colour: 0xFD00000F gives system colour 15,
    // while 0x00123456 is taken as it is.
    if ((colour & ~kIndexBits) == kSystemColour)
        return GetSysColor(static_cast<int>(colour & kIndexBits));
    return colour & kIndexBits;
}

COLORREF C_Client__Element::OrDefault(COLORREF colour, COLORREF defaultIndex) const
{
    constexpr COLORREF kRgb = 0xFFFFFF;
    // If the default is kColourNotSet too, ResolveColour hands back kNoColourWord unmasked. The
    // mask leaves 0xFFFFFF of it, so callers still get a colour they can draw with.
    return colour == kColourNotSet ? ResolveColour(kNoColourWord, defaultIndex) & kRgb : colour;
}

COLORREF C_Client__Element::ResolveFrameColour(COLORREF colour) const
{
    // A frame has no default system colour, so kNoColourWord is passed as the index to switch that
    // replacement off.
    return colour == kNoColourWord ? colour : ResolveColour(colour, kNoColourWord);
}

void C_Client__Element::SetForeColor(COLORREF colour)
{
    mFore = ResolveColour(colour, mDefaultForeIndex);
    QueueRedraw();
}

void C_Client__Element::SetBackColor(COLORREF colour)
{
    mBack = ResolveColour(colour, mDefaultBackIndex);
    QueueRedraw();
}

void C_Client__Element::SetFrameColor(COLORREF colour)
{
    mFrameColour = ResolveFrameColour(colour);
    QueueRedraw();
}

void C_Client__Element::SetDefaultColours(COLORREF foreIndex, COLORREF backIndex)
{
    mDefaultForeIndex = foreIndex;
    mDefaultBackIndex = backIndex;
    // Starts from the colours of the record, because mFore and mBack are resolved already and no
    // longer show whether a default was wanted. Colours set since then through SetForeColor or
    // SetBackColor are lost.
    SetForeColor(mForeAsRead);
    SetBackColor(mBackAsRead);
}

S_Colours C_Client__Element::GetStateColors(ColourClass colourClass) const
{
    const S_Colours own{GetForeColor(), GetBackColor(), mFrameColour};
    const S_StateColours& states = StateColoursOf(colourClass);
    // Disabled goes before read-only: an element that is both gets the disabled colours.
    if (!IsInsideEnabled())
        return states.disabled.Or(own);
    // The colours are tested first, which saves the walk up the containers for classes without
    // read-only colours.
    if (states.readOnly.IsAnySet() && IsInsideReadOnly())
        return states.readOnly.Or(own);
    return own;
}

COLORREF C_Client__Element::GetStateForeColor(ColourClass colourClass) const
{
    return GetStateColors(colourClass).fore;
}

COLORREF C_Client__Element::GetStateBackColor(ColourClass colourClass) const
{
    return GetStateColors(colourClass).back;
}

COLORREF C_Client__Element::GetStateFrameColor(ColourClass colourClass) const
{
    return GetStateColors(colourClass).frame;
}

// --- Repainting -----------------------------------------------------------------------------------------------------

void C_Client__Element::QueueRedraw()
{
    // The queue gets the id, not a pointer, so the request itself does not tie it to the life of
    // the element.
    if (C_Client__Controller* controller = GetController(); controller && !mbDetached)
        static_cast<C_Client__ScreenUpdate*>(controller)->QueueRedraw(GetId());
}

void C_Client__Element::Redraw()
{
    // Only marks the window; Windows paints it with a later WM_PAINT. Without RDW_FRAME the border
    // outside the client area would keep its old look.
    if (const HWND window = GetHwnd())
        platform::RedrawWindow(window, nullptr, 0, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME);
}

void C_Client__Element::ApplyStyles(uint32_t)
{
    QueueRedraw();
    ApplyWindowStyles();
}

bool C_Client__Element::UpdateFont()
{
    QueueRedraw();
    return false;
}

HFONT C_Client__Element::GetFont() const
{
    const C_Client__Controller* controller = GetController();
    return controller ? const_cast<C_Client__Controller*>(controller)->GetFontCache().GetFont(GetStyleId()) : 0;
}

void C_Client__Element::ApplyFont(HFONT font, CWnd* frameWindow)
{
    if (const HWND window = GetHwnd())
        platform::SendMessage(window, WM_SETFONT, font, TRUE);
    if (frameWindow && frameWindow->m_hWnd) {
        // SWP_FRAMECHANGED makes Windows work out the frame anew for the new font. The other flags
        // keep place, size, order and activation, so the zeros are ignored.
        platform::SetWindowPos(*frameWindow, 0, 0, 0, 0, 0,
                               SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
}

} // namespace client
