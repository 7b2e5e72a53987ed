#include "forms/stand_in.h"

#include "comm/commands.h"
#include "graphics/drawing/frames.h"

#include "platform/system/system_values.h"

namespace client {

void PaintStandIn(const C_Client__Element& element, CWnd& window)
{
    constexpr std::string_view kCreates = "COM_Create";
    CPaintDC dc(&window);
    RECT area = window.ClientRect();
    FillSolid(dc.m_hDC, area, GetSysColor(COLOR_BTNFACE));
    DrawRectFrame(dc.m_hDC, 0, 0, area.right, area.bottom, GetSysColor(COLOR_BTNSHADOW));
    std::string name(GetComCommandName(element.GetTypeCode()).GetText());
    if (name.starts_with(kCreates))
        name.erase(0, kCreates.size());
    const HGDIOBJ former = SelectObject(dc.m_hDC, element.GetFont());
    SetBkMode(dc.m_hDC, TRANSPARENT);
    SetTextColor(dc.m_hDC, GetSysColor(COLOR_GRAYTEXT));
    DrawText(dc.m_hDC, C_StringA(name).ToStringU().GetText(), -1, &area,
             DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS);
    SelectObject(dc.m_hDC, former);
}

} // namespace client
