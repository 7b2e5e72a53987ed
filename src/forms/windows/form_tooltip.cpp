/*
 * Supplies the form's tooltip window with what it asks for: the tool under the mouse, its text,
 * and font, picture and times from the controller's settings and caches. GetToolAt maps a point to
 * a window, and GetTipText maps that window back to an element or to the toolbar. Asking for a
 * text also tells the server where the mouse rests, so these calls have an effect outside the
 * client.
 */
#include "forms/windows/tooltip_requests.h"

#include "forms/window_owners.h"
#include "forms/windows/form_base.h"

#include "graphics/cache/graphic_cache.h"
#include "gui/lengths.h"
#include "gui/monitors.h"

namespace client {

void ShowTipAtMouse(I_FormToolTip& tooltip, const C_StringU& text)
{
    constexpr WidgetLength kBesideMouse{2};
    POINT place;
    if (!GetCursorPos(&place))
        return;
    const RECT area = GetMonitorWorkAreaAt(place);
    // The right and bottom edges lie just outside the work area. With an edge at 1920, a mouse at
    // 1919 keeps its tip at 1919.
    place.x = std::min<LONG>(place.x + kBesideMouse, area.right - 1);
    place.y = std::min<LONG>(place.y + kBesideMouse, area.bottom - 1);
    tooltip.ShowTipAt(text, place, true);
}

HWND C_FormToolTip::GetTipParent() const
{
    const CWnd* window = mForm.GetFormWindow();
    return window ? window->m_hWnd : 0;
}

C_StringU C_FormToolTip::GetTipText(HWND tool)
{
    // The toolbar is one window with many buttons and stands for no element, so the mouse position
    // decides which text applies.
    if (tool == mForm.GetToolbar().m_hWnd) {
        POINT point;
        GetCursorPos(&point);
        return mForm.GetToolbar().GetTipAt(point);
    }
    C_Client__Element* element = FindElementOfWindow(tool);
    if (!element)
        return {};
    // The server is told where the mouse rests, and may show a tip of its own.
    POINT point;
    GetCursorPos(&point);
    if (auto* asker = dynamic_cast<I_TooltipAsker*>(element))
        asker->AskForTooltip(point);
    else
        element->SendTooltipTrigger(point);
    return element->GetTooltipText();
}

void C_FormToolTip::CompleteTip(S_ToolTipInfo& tip, const POINT& place)
{
    // Only windows with a permanent wrapper that offers tip parts are completed, and a text that
    // is already there is left alone. The server hears of it only if a part had something to add.
    auto* parts = dynamic_cast<I_Gui_TipParts*>(CWnd::FromHandlePermanent(tip.window));
    if (!parts || tip.text || !parts->CompleteTip(tip))
        return;
    if (C_Client__Element* element = FindElementOfWindow(tip.window))
        element->SendTooltipTrigger(place);
}

bool C_FormToolTip::GetTipFont(HWND, LOGFONT& font)
{
    constexpr uint16_t kNotSet = 0xFFFF;
    C_Client__Controller& controller = mForm.GetOwnerController();
    const uint16_t id = controller.GetDefaultFontId();
    // An unset font id or a failed query gives false, and the font is then not to be used.
    return id != kNotSet && GetObject(controller.GetFontCache().GetFont(id), sizeof font, &font) > 0;
}

C_GDIImage* C_FormToolTip::GetTipImage(int32_t id, const SIZE& size)
{
    C_Fe__GrafikCache& graphics = mForm.GetOwnerController().GetGraphicTable();
    // A width of 0 asks for the picture in its own size; the height is not looked at.
    if (size.cx)
        return graphics.GetGDIImage(id, size.cx, size.cy);
    const C_ImageValue* value = graphics.GetImageValue(id);
    return value ? &value->GetRepresentation() : nullptr;
}

C_StringU C_FormToolTip::GetTipPrefix() const
{
    return mForm.GetOwnerController().GetTooltipSettings().prefix;
}

UINT C_FormToolTip::GetTipDelay() const
{
    return mForm.GetOwnerController().GetTooltipSettings().delay;
}

UINT C_FormToolTip::GetAutoPopTime() const
{
    return mForm.GetOwnerController().GetTooltipSettings().autoPopTime;
}

bool C_FormToolTip::AreTipsAllowed() const
{
    // A docked form is a child window, so its root is compared with the active window. No tips
    // appear while no window of this thread is active.
    const HWND window = GetAncestor(GetTipParent(), GA_ROOT);
    const HWND active = GetActiveWindow();
    return active &&
           (active == window || active == platform::GetWindow(window, GW_OWNER) || // the form may float over its owner
            IsDropDownWithTips(active, window));
}

// Disabled elements have tips, too, although no mouse message reaches them.
HWND C_FormToolTip::GetToolAt(const POINT& point) const
{
    const HWND window = WindowFromPoint(point);
    const HWND form = GetTipParent();
    const bool hasDroppedDown = IsDropDownWithTips(GetAncestor(window, GA_ROOT), form);
    // A dropped-down list lies outside the form's window tree but still belongs to one of its
    // elements.
    if (window != form && !IsChild(form, window) && !hasDroppedDown)
        return 0;
    const C_Client__Element* element = FindElementOfWindow(window);
    if (element && element->GetForm() != &mForm)
        return 0; // docked forms have tips of their own
    // A panel may have disabled elements under the mouse.
    if (!hasDroppedDown && (!element || element->AsPanel()))
        element = mForm.ElementFromPoint(point);
    // An element without a window of its own is represented by the nearest one that has one.
    return element ? element->FindNearestWindow() : 0;
}

} // namespace client
