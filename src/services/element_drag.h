// The base class of elements that can be dragged. The element passes on its mouse messages:
//
//     WM_LBUTTONDOWN on something that can be dragged: PrepareDrag(point)
//     WM_MOUSEMOVE: if (TrackDrag(keys, point)) return;
//     WM_LBUTTONUP, WM_KILLFOCUS: ForgetDrag()
//
// It also supplies the dragged data, at least by GetDragText. When its event mask says so, the server supplies them
// instead.
#pragma once

#include "services/drag_source.h"

namespace client {

class C_Client__Element;

class C_Fe_DelayedRenderDrop;
class C_Fe_DelayedRenderDrag;

// An element whose inner part takes part in drags, such as a combo box with its edit line.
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
    static C_Fe_DelayedRenderDrag* Of(C_Client__Element* element); // null: it can't be dragged

    explicit C_Fe_DelayedRenderDrag(C_Client__Element& element)
        : mElement(element)
    {
    }

    // True: the move belongs to a drag, and the element may have been deleted.
    bool TrackDrag(UINT keys, const POINT& point);

    // --- What the element supplies ---

    virtual bool HasLocalDragData() const;  // true: the element supplies the data; depends on its event mask
    virtual bool CanDragFromServer() const; // true: the server supplies the data
    // Adds the formats of the data and returns the allowed effects. Base: a text that can be copied.
    virtual DROPEFFECT GetLocalDragFormats(std::vector<UINT>& formats) const;
    virtual bool GetDragText(C_StringU& /*text*/) const { return false; }
    virtual bool GetDragImage(HGLOBAL& /*packedBitmap*/) const { return false; }
    virtual bool GetDragMetafile(C_StringA& /*bytes*/) const { return false; }
    // For servers that are told of a drop only afterwards: writes the element and the dragged part of it. False: the
    // element's id is enough.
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
