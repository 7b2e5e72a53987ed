// An element that is a window: what the two halves have to tell each other, once for all kinds.
#pragma once

#include "forms/form.h"

namespace client {

// The element dies with its window.
template <class Window> class T_WindowElement : public Window, public C_Client__Element
{
public:
    T_WindowElement(C_Buffer& reader, C_Client__Form* form, bool focusable)
        : C_Client__Element(reader, form, focusable)
    {
    }

    CWnd* GetWindow() const override { return const_cast<T_WindowElement*>(this); }

    // The fields of the kind, at its creation and in every update.
    virtual void ReadGroups(C_Buffer& /*reader*/, uint32_t /*groups*/) {}
    uint32_t ApplyServerUpdate(C_Buffer& reader) override
    {
        const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
        if (groups & kOwnGroups)
            ReadGroups(reader, groups);
        return groups;
    }

protected:
    // Of a window class, or a plain one without a name.
    void CreateWindowOfClass(const WCHAR* className, DWORD style = 0, int32_t id = 0)
    {
        const HWND parent = GetParentElement() ? GetParentElement()->FindNearestWindow() : 0;
        const RECT place = GetFirstPlace();
        CheckCreated(Window::CreateEx(0, className, nullptr, WS_CHILD | WS_CLIPSIBLINGS | style, place.left, place.top,
                                      place.right - place.left, place.bottom - place.top, parent,
                                      id ? id : GetForm()->TakeControlId()));
        mExtraWindowStyle |= style;
    }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (LRESULT result = 0; HandleMenuMessage(message, wParam, lParam, result))
            return result;
        switch (message) {
        case WM_DESTROY: OnWindowDestroyed(Window::m_hWnd); break;
        case WM_MOUSEMOVE: StartHoverTimer(); break;
        case WM_SETFOCUS: {
            const LRESULT result = Window::WindowProc(message, wParam, lParam);
            if (GetController() && GetController()->AreFocusReportsOn())
                OnFocusChange(nullptr);
            return result;
        }
        default: break;
        }
        return Window::WindowProc(message, wParam, lParam);
    }

    void PostNcDestroy() override { delete this; }
};

} // namespace client
