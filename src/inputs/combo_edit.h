// The edit part of a combo box: an edit line of any kind that knows the keys of the list.
#pragma once

#include "inputs/field_element.h"
#include "inputs/text_drag.h"

#include "gui/edit_menu.h"

namespace client {

// The combo box, as its edit part sees it.
class I_Fe__ComboboxListener
{
public:
    virtual ~I_Fe__ComboboxListener() = default;

    virtual C_Client__Element& GetElement() = 0;
    virtual bool IsListOnly() const = 0; // nothing can be typed, only chosen
    // True: the edit line must not handle the key or character itself.
    virtual bool HandleKey(UINT key) = 0;
    virtual bool HandleCharacter(UINT character) = 0;
    virtual void OnTyped(const C_StringU& text) = 0; // called after the edit line has changed its text
    virtual void BeforePaste() {}
    virtual void OpenDropDown(bool pressed) = 0;
    virtual void OnEditFocus(bool gained, HWND other) = 0;
    virtual void OnEditContextMenu(CPoint point) = 0;
    virtual HBRUSH PaintEditBackground(CDC& dc, UINT kind) = 0;
};

template <class EditLine> class T_ComboEdit : public T_ShortcutFirst<EditLine>, public C_TextDragDrop
{
public:
    explicit T_ComboEdit(I_Fe__ComboboxListener& owner)
        : C_TextDragDrop(owner.GetElement(), *this)
        , mOwner(owner)
    {
    }

    std::optional<RECT> GetNonClientInsets() const override
    {
        const S_Rect4* insets = mOwner.GetElement().GetInsets();
        return insets ? std::optional(RECT{insets->left, insets->top, insets->right, insets->bottom}) : std::nullopt;
    }

    void OnKeyDown(UINT key, UINT repeat, UINT flags) override
    {
        if (!mOwner.HandleKey(key))
            Edit([&] { EditLine::OnKeyDown(key, repeat, flags); });
    }
    void OnSysKeyDown(UINT key, UINT repeat, UINT flags) override
    {
        if (key != VK_DOWN || !mOwner.HandleKey(VK_F4))
            EditLine::OnSysKeyDown(key, repeat, flags);
    }
    void OnChar(UINT character, UINT repeat, UINT flags) override
    {
        if (mOwner.HandleCharacter(character))
            return;
        Edit([&] { EditLine::OnChar(character, repeat, flags); });
    }
    void Cut() override
    {
        Edit([this] { T_ShortcutFirst<EditLine>::Cut(); });
    }
    void Paste() override
    {
        mOwner.BeforePaste();
        Edit([this] { T_ShortcutFirst<EditLine>::Paste(); });
    }
    void Clear() override
    {
        Edit([this] { T_ShortcutFirst<EditLine>::Clear(); });
    }
    using EditLine::PlaceCaretBehindText;
    void OnContextMenu(CWnd*, CPoint point) override { mOwner.OnEditContextMenu(point); }
    void ShowOwnMenu(CPoint point) { EditLine::OnContextMenu(this, point); }
    void AppendOwnMenu(C_Gui__BmpMenuBase& menu) const { AppendEditCommands(menu, *this, GetEditMenuItems()); }

    void OnLButtonDown(UINT flags, CPoint point) override
    {
        if (mOwner.IsListOnly())
            mOwner.OpenDropDown(true);
        else if (flags & MK_SHIFT || !HoldPress(point))
            EditLine::OnLButtonDown(flags, point);
    }
    void OnMouseMove(UINT flags, CPoint point) override
    {
        if (!TrackDrag(flags, point))
            EditLine::OnMouseMove(flags, point);
    }
    void OnLButtonUp(UINT flags, CPoint point) override
    {
        EndPress(flags, point);
        EditLine::OnLButtonUp(flags, point);
    }

protected:
    C_Client__Element& GetFieldElement() override { return mOwner.GetElement(); }
    CWnd* GetDragWindow() const override { return const_cast<T_ComboEdit*>(this); }
    bool TakesText() const override { return !mOwner.IsListOnly() && C_TextDragDrop::TakesText(); }
    bool IsLocalDrop() const override { return false; } // the server is sent the new value, not the drop
    void OnTextDropped(const C_StringU& text, const POINT& point) override
    {
        this->DropText(text, point);
        mOwner.GetElement().SendChangedValue(nullptr, ValueTime::WhenLeft);
    }
    int OnCreate(CREATESTRUCT* create) override
    {
        SetDropWindow(this);
        return EditLine::OnCreate(create);
    }
    void OnSetFocus(CWnd* former) override
    {
        EditLine::OnSetFocus(former);
        mOwner.OnEditFocus(true, former ? former->m_hWnd : 0);
    }
    void OnKillFocus(CWnd* next) override
    {
        EditLine::OnKillFocus(next);
        ForgetDrag();
        mOwner.OnEditFocus(false, next ? next->m_hWnd : 0);
    }
    // The server's menu items send their commands to the edit part, but the combo box handles them.
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override
    {
        constexpr UINT kFirst = 0x4000, kLast = 0x7FFF;
        if (LOWORD(wParam) < kFirst || LOWORD(wParam) > kLast)
            return EditLine::OnCommand(wParam, lParam);
        this->GetParent()->PostMessage(WM_COMMAND, wParam, lParam);
        return TRUE;
    }
    HBRUSH OnReflectedCtlColor(CDC* dc, UINT kind) override { return mOwner.PaintEditBackground(*dc, kind); }
    void OnPaint() override
    {
        CPaintDC dc(this);
        this->DefWindowProc(WM_PAINT, dc.m_hDC, 0);
        PaintFocusCorner(dc.m_hDC, this->m_hWnd, mOwner.GetElement());
    }
    void OnNcPaint() override
    {
        CWindowDC dc(this);
        mOwner.PaintEditBackground(dc, CTLCOLOR_EDIT);
        this->PaintInsets(dc.m_hDC, GetBkColor(dc.m_hDC));
    }

private:
    // Runs `change` and calls OnTyped if the text is another one afterwards, so that the list follows.
    template <class Change> void Edit(Change change)
    {
        const std::u16string before = this->GetWindowText();
        change();
        if (const std::u16string text = this->m_hWnd ? this->GetWindowText() : before; text != before)
            mOwner.OnTyped(C_StringU(std::u16string_view(text)));
    }

    I_Fe__ComboboxListener& mOwner;
};

} // namespace client
