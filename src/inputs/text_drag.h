// Texts that are dragged out of an edit line, and texts that are dropped on it.
#pragma once

#include "gui/edit_line.h"
#include "services/element_drag.h"
#include "services/element_drop.h"

namespace client {

class C_TextDragDrop : public C_Fe_DelayedRenderDrag, public C_Fe_DelayedRenderDrop
{
public:
    // The element is the edit line itself, or the combo box around it.
    C_TextDragDrop(C_Client__Element& element, C_Gui_EditLineBase& line)
        : C_Fe_DelayedRenderDrag(element)
        , C_Fe_DelayedRenderDrop(element)
        , mElement(element)
        , mLine(line)
    {
    }

    // A press on selected text may become a drag. True: the edit line must not see the press yet. If the mouse does not
    // move, EndPress passes the press on before the release.
    bool HoldPress(const POINT& point);
    void EndPress(UINT keys, const POINT& point);

    bool GetDragText(C_StringU& text) const override;
    DROPEFFECT OnSimpleDragOver(const std::vector<UINT>& formats, DROPEFFECT effect, const POINT& point) override;
    DROPEFFECT OnLocalDragOver(const std::vector<UINT>& formats, DROPEFFECT effect, const POINT& point) override;
    bool OnSimpleDrop(const COleDataObject& data, DROPEFFECT effect, const POINT& point) override;

protected:
    virtual bool TakesText() const; // whether the user may change the value
    virtual void OnTextDropped(const C_StringU& text, const POINT& point) = 0;

private:
    C_Client__Element& mElement;
    C_Gui_EditLineBase& mLine;
    bool mbIsClick = false;
};

} // namespace client
