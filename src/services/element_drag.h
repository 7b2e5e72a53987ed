// What makes an element draggable. It takes the base and hands over the mouse:
//
//     WM_LBUTTONDOWN on something that can be dragged: PrepareDrag(point)
//     WM_MOUSEMOVE: if (TrackDrag(keys, point)) return;
//     WM_LBUTTONUP, WM_KILLFOCUS: ForgetDrag()
//
// and it says what is dragged, GetDragText at least. Where the server wants to decide, it is asked instead.
#pragma once

#include "services/drag_source.h"

namespace client {

class C_Client__Element;

class C_Fe_DelayedRenderDrop;
class C_Fe_DelayedRenderDrag;

// An element in which a part of it is dragged and dropped on: a combo box with its edit line.
class I_DragDropPart
{
public:
    virtual ~I_DragDropPart() = default;
    virtual C_Fe_DelayedRenderDrag* GetDragPart() = 0;
    virtual C_Fe_DelayedRenderDrop* GetDropPart() = 0;
};

class C_Fe_DelayedRenderDrag : public C_DelayedRenderDrag
{
public:
    static C_Fe_DelayedRenderDrag* Of(C_Client__Element* element); // null: it cannot be dragged

    explicit C_Fe_DelayedRenderDrag(C_Client__Element& element)
        : mElement(element)
    {
    }

    // True: the move belongs to a drag, and the element may be gone.
    bool TrackDrag(UINT keys, const POINT& point);

    // --- What the element says ---

    virtual bool HasLocalDragData() const;  // the element has the data; by its event mask
    virtual bool CanDragFromServer() const; // the server has them
    // In which formats, and what may be done with them: a copy of a text.
    virtual DROPEFFECT GetLocalDragFormats(std::vector<UINT>& formats) const;
    virtual bool GetDragText(C_StringU& /*text*/) const { return false; }
    virtual bool GetDragRichText(C_StringA& /*text*/) const { return false; }
    virtual bool GetDragImage(HGLOBAL& /*packedBitmap*/) const { return false; }
    virtual bool GetDragMetafile(C_StringA& /*bytes*/) const { return false; }
    // For servers that hear of a drop only afterwards: the element and what of it was dragged. False: the element's id
    // says enough.
    virtual bool WriteLocalDragSource(C_Buffer& /*buffer*/) const { return false; }

    // --- For the controller ---

    void OnServerBeginDrag(C_Buffer& reader);

protected:
    CWnd* GetDragWindow() const override;
    bool BeginDrag() override;
    void OnDragFinished(C_Buffer& result) override;
    HCURSOR ChooseCursor(DROPEFFECT effect, HCURSOR cursor) override;
    bool RenderStringA(C_StringA& text) override;
    bool RenderStringU(C_StringU& text) override;
    bool RenderRtf(C_StringA& text) override;
    bool RenderGraphic(HGLOBAL& packedBitmap) override;
    bool RenderEmf(C_StringA& bytes) override;
    bool RenderBlob(int32_t index, C_StringA& bytes) override;

private:
    C_Client__Element& mElement;
    bool mbIsLocal = false;
};

} // namespace client
