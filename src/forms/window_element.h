// An element that is a window: what connects the two, once for all kinds.
#pragma once

#include "forms/form.h"

#include "graphics/gdi/snapshot_flag.h"
#include "platform/controls/edit.h"

namespace client {

// To be called when the focus comes to an element or leaves it, as the elements around it may show that.
inline void UpdateFocusMarks(C_Client__Element& innermost)
{
    for (C_Client__Element* element = &innermost; element; element = element->GetParentElement())
        element->UpdateFocusMark();
}

// The element is deleted with its window. Base is C_Client__Element, or C_Client__PanelBase for elements that hold
// others; the constructor passes its arguments on to Base.
template <class Window, class Base = C_Client__Element> class T_WindowElement : public Window, public Base
{
public:
    template <class... Arguments>
    explicit T_WindowElement(Arguments&&... arguments)
        : Base(std::forward<Arguments>(arguments)...)
    {
    }

    CWnd* GetWindow() const override { return const_cast<T_WindowElement*>(this); }
    using Base::GetFont; // the font that the server chose

    // Reads the fields of the kind, at its creation and in every update.
    virtual void ReadGroups(C_Buffer& /*reader*/, uint32_t /*groups*/) {}
    uint32_t ApplyServerUpdate(C_Buffer& reader) override
    {
        const uint32_t groups = Base::ApplyServerUpdate(reader);
        if (groups & kOwnGroups)
            ReadGroups(reader, groups);
        return groups;
    }

    void Complete(C_Buffer& reader) override
    {
        CreateElementWindow();
        this->UpdateFont();
        ReadGroups(reader, kAllGroups);
        this->FinishWindow(this->GetHwnd());
    }
    virtual void CreateElementWindow() = 0;
    // A window inside that takes the focus in place of the element's own, and reports it. Null: none.
    virtual CWnd* GetFocusPart() { return nullptr; }

protected:
    // Without a class name, the window is a plain one.
    void CreateWindowOfClass(const WCHAR* className, DWORD style = 0, int32_t id = 0)
    {
        const HWND parent = this->GetParentElement() ? this->GetParentElement()->FindNearestWindow() : 0;
        const RECT place = this->GetFirstPlace();
        this->CheckCreated(Window::CreateEx(0, className, nullptr, WS_CHILD | WS_CLIPSIBLINGS | style, place.left,
                                            place.top, place.right - place.left, place.bottom - place.top, parent,
                                            id ? id : this->GetForm()->TakeControlId()));
        this->mExtraWindowStyle |= style;
    }

    // Makes a new window, for styles that a window can only have from its creation. It gets the former one's place,
    // order, text, font and focus. Lists and selections are left to the kind of element.
    void MakeWindowAgain()
    {
        const HWND former = Window::m_hWnd;
        if (!former)
            return CreateElementWindow();
        const bool hadFocus = platform::GetFocus() == former;
        const std::u16string text = WindowText(former);
        const HWND above = platform::GetWindow(former, GW_HWNDPREV);
        RECT place;
        platform::GetWindowRect(former, &place);
        MapWindowPoints(0, platform::GetParent(former), &place);

        const bool reports = this->GetController()->SetFocusReports(false);
        mbMakingAgain = true;
        Window::DestroyWindow();
        this->mExtraWindowStyle = 0;
        CreateElementWindow();
        mbMakingAgain = false;
        Window::SetWindowText(text.c_str());
        platform::SetWindowPos(Window::m_hWnd, above ? above : HWND_TOP, place.left, place.top,
                               place.right - place.left, place.bottom - place.top, SWP_NOACTIVATE);
        this->UpdateFont();
        this->FinishWindow(Window::m_hWnd);
        if (hadFocus)
            platform::SetFocus(Window::m_hWnd);
        this->GetController()->SetFocusReports(reports);
    }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (LRESULT result = 0; this->HandleMenuMessage(message, wParam, lParam, result))
            return result;
        switch (message) {
        case WM_DESTROY:
            if (mbMakingAgain)
                this->ForgetWindow(Window::m_hWnd);
            else
                this->OnWindowDestroyed(Window::m_hWnd);
            break;
        case WM_MOUSEMOVE: this->OnPointerMove(); break;
        case WM_PAINT: { // wParam is a surface if this is for a picture, perhaps of another thread, whose flag is not
                         // seen here
            const bool wasRendering = std::exchange(t_SnapshotRendering, t_SnapshotRendering || wParam);
            const LRESULT result = Window::WindowProc(message, wParam, lParam);
            t_SnapshotRendering = wasRendering;
            return result;
        }
        case WM_KILLFOCUS: UpdateFocusMarks(*this); break;
        case WM_COMMAND: // an edit line inside may have got or lost the focus
            if (HIWORD(wParam) == EN_SETFOCUS || HIWORD(wParam) == EN_KILLFOCUS)
                UpdateFocusMarks(*this);
            break;
        case WM_SETFOCUS: {
            if (const CWnd* const part = GetFocusPart(); part && part->m_hWnd) {
                platform::SetFocus(part->m_hWnd);
                return 0;
            }
            UpdateFocusMarks(*this);
            const LRESULT result = Window::WindowProc(message, wParam, lParam);
            if (this->GetController() && this->GetController()->AreFocusReportsOn())
                this->OnFocusChange(nullptr);
            return result;
        }
        default: break;
        }
        return Window::WindowProc(message, wParam, lParam);
    }

    void PostNcDestroy() override
    {
        if (!mbMakingAgain)
            delete this;
    }

private:
    bool mbMakingAgain = false;
};

// A container whose whole client area is for the elements in it.
template <class Window>
class T_WindowContainer : public T_WindowElement<Window, C_Client__PanelBase>, protected I_Client__PanelWndAccessor
{
public:
    T_WindowContainer(C_Buffer& reader, C_Client__Form* form, COLORREF foreIndex, COLORREF backIndex, bool focusable)
        : T_WindowElement<Window, C_Client__PanelBase>(static_cast<I_Client__PanelWndAccessor*>(this), reader, form,
                                                       foreIndex, backIndex, focusable)
    {
    }

    HWND GetPanelWindow() const override { return this->m_hWnd; }
    SIZE GetPanelClientSize() const override
    {
        RECT area{0, 0, 0, 0};
        if (this->m_hWnd)
            platform::GetClientRect(this->m_hWnd, &area);
        return {area.right, area.bottom};
    }
};

} // namespace client
