// Elements that look different while the mouse is over them: other colours and another font, by the server's choice.
#pragma once

#include "forms/window_element.h"

#include "base/records/buffer.h"
#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/frames.h"
#include "graphics/gdi/snapshot_flag.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"

namespace client {

// What is not set stays as it is.
struct S_HoverLook
{
    static constexpr uint16_t kOwnFont = 0xFFFF;

    S_Colours colours;
    uint16_t styleId = kOwnFont;
};

// The element keeps its own look underneath, so that changes of the server show when the mouse leaves.
template <class Window> class T_HoverElement : public T_WindowElement<Window>
{
public:
    using T_WindowElement<Window>::T_WindowElement;

    S_Colours GetStateColors(ColourClass colourClass) const override
    {
        const S_Colours own = T_WindowElement<Window>::GetStateColors(colourClass);
        return ShowsHoverLook() && this->IsInsideEnabled() ? mHoverLook->colours.Or(own) : own;
    }
    HFONT GetFont() const override
    {
        if (ShowsHoverLook() && mHoverLook->styleId != S_HoverLook::kOwnFont && this->GetController())
            return this->GetController()->GetFontCache().GetFont(mHoverLook->styleId);
        return C_Client__Element::GetFont();
    }

protected:
    // Whether the element reacts when the mouse is over it.
    virtual bool HasHoverLook() const = 0;
    virtual void OnHoverChanged(bool /*starts*/) {}
    virtual bool UsesHoverLook() const { return true; } // the server may switch it off

    bool IsHovering() const { return mbHovering && !t_SnapshotRendering; }
    const S_HoverLook* GetHoverLook() const { return mHoverLook.get(); }

    // Reads the font's number, then the colours. -1 stands for the default, and system colours are resolved.
    void ReadHoverLook(C_Buffer& reader, COLORREF defaultFore, COLORREF defaultBack, bool withFrame)
    {
        auto look = std::make_unique<S_HoverLook>();
        reader.ReadUInt16(look->styleId);
        look->colours.fore = ReadColour(reader, defaultFore);
        look->colours.back = ReadColour(reader, defaultBack);
        if (withFrame)
            look->colours.frame = ReadColour(reader, kNoColourWord);
        mHoverLook = std::move(look);
        if (mbHovering)
            ShowHoverChange(true);
    }

    // Mouse moves over child windows do not arrive here. Elements that have such windows call this from OnSetCursor,
    // too.
    void NoteMouse()
    {
        if (mbHovering || !HasHoverLook() || !IsUnderMouse())
            return;
        AwaitMouseLeave(this->m_hWnd);
        this->SetTimer(kHoverTimer, kHoverPeriod);
        SetHovering(true);
    }
    // Draws the frame of a field that lights up under the mouse.
    void PaintHoverFrame(HDC dc) const
    {
        const CRect window = this->WindowRect();
        if (IsHovering() && this->IsInsideEnabled())
            DrawRectFrame(dc, 0, 0, window.Width(), window.Height(), GetSysColor(COLOR_HIGHLIGHT));
    }

    void OnMouseMove(UINT flags, CPoint point) override
    {
        NoteMouse();
        T_WindowElement<Window>::OnMouseMove(flags, point);
    }
    void OnMouseLeave() override
    {
        T_WindowElement<Window>::OnMouseLeave();
        if (mbHovering && !IsUnderMouse())
            SetHovering(false);
    }

    // No message tells that an element was hidden, scrolled away or covered under a resting mouse, so a timer looks.
    void OnTimer(UINT_PTR id) override
    {
        if (id != kHoverTimer)
            T_WindowElement<Window>::OnTimer(id);
        else if (mbHovering && !IsUnderMouse())
            SetHovering(false);
    }

private:
    static constexpr UINT_PTR kHoverTimer = 12;
    static constexpr UINT kHoverPeriod = 100;

    bool IsUnderMouse() const
    {
        POINT cursor;
        return GetCursorPos(&cursor) && this->IsOwnWindow(WindowFromPoint(cursor));
    }

    bool ShowsHoverLook() const { return mHoverLook && UsesHoverLook() && IsHovering(); }

    static COLORREF ReadColour(C_Buffer& reader, COLORREF defaultIndex)
    {
        COLORREF word = kColourNotSet;
        reader.ReadUInt32(word);
        return word == kNoColourWord && defaultIndex == kNoColourWord ? kColourNotSet
                                                                      : ResolveColorWord(word, defaultIndex, true);
    }

    void SetHovering(bool starts)
    {
        const HFONT former = this->GetFont();
        mbHovering = starts;
        if (!starts)
            this->KillTimer(kHoverTimer);
        ShowHoverChange(this->GetFont() != former);
        OnHoverChanged(starts);
    }

    void ShowHoverChange(bool hasOtherFont)
    {
        this->Redraw();
        if (!hasOtherFont || !this->HasContentEdge())
            return;
        this->InvalidateLayout();
        this->GetForm()->SetPendingGeometry(true);
    }

    std::unique_ptr<S_HoverLook> mHoverLook; // most elements have none
    bool mbHovering = false;
};

} // namespace client
