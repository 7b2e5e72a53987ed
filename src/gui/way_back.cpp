#include "gui/way_back.h"

#include "gui/menu_bar.h"

#include "platform/window/window.h"

namespace client {

// Other windows, menu bars and the windows around the field have the keyboard for a while only.
static bool HasKeyboardForAWhile(const CWnd* other, const CWnd& field)
{
    return !other || !other->m_hWnd || GetAncestor(other->m_hWnd, GA_ROOT) != GetAncestor(field.m_hWnd, GA_ROOT) ||
           platform::IsChild(other->m_hWnd, field.m_hWnd) || dynamic_cast<const C_Gui__MenuBar*>(other);
}

void C_Gui_WayBack::Leave(const CWnd& field, const CWnd* next, const Way& way)
{
    mWay = HasKeyboardForAWhile(next, field) ? way : nullptr;
    mTopWindow = GetAncestor(field.m_hWnd, GA_ROOT);
}

bool C_Gui_WayBack::Return(const CWnd& field, const CWnd* former)
{
    const Way way = std::exchange(mWay, nullptr);
    // A form that drops down anew is another window each time, and its fields begin anew, too.
    if (!way || mTopWindow != GetAncestor(field.m_hWnd, GA_ROOT) || !HasKeyboardForAWhile(former, field))
        return false;
    way();
    return true;
}

// If the user is away at that moment, the way from there is kept for the return.
void C_Gui_WayBack::Note(const Way& way)
{
    mWay = [this, before = mWay, way] {
        mWay = before;
        way();
    };
}

void C_Gui_WayBack::Go()
{
    if (const Way way = std::exchange(mWay, nullptr))
        way();
}

} // namespace client
