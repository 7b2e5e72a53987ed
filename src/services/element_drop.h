// What makes an element a place to drop data on. It takes the base, calls SetDropWindow with its window, and says what
// it takes. The event mask decides who deals with a drop:
//
//     neither bit       the element takes the data itself ("simple"): OnSimpleDragOver, OnSimpleDrop
//     kReportsDrop      the server hears of the drop afterwards, and what was dragged ("local"): OnLocalDragOver
//     kRefusesDrops     the server is asked at each step, and fetches the data
#pragma once

#include "services/drop_target.h"

#include "base/text/strings.h"

namespace client {

class C_Buffer;
class C_Client__Element;

enum DragEvent : uint32_t {
    kReportsDrag = 0x200, // a drag that begins is the server's
    kRefusesDrops = 0x400,
    kReportsDrop = 0x80000,
};

class C_Fe_DelayedRenderDrop : public C_DelayedRenderDrop
{
public:
    static C_Fe_DelayedRenderDrop* Of(C_Client__Element* element); // null: nothing can be dropped on it

    explicit C_Fe_DelayedRenderDrop(C_Client__Element& element)
        : mElement(element)
    {
    }
    ~C_Fe_DelayedRenderDrop() override;

    // --- What the element says ---

    virtual bool IsSimpleDrop() const;
    virtual bool IsLocalDrop() const;
    // The effect that a drop would have: none, copy, move. Texts are taken when `formats` OffersText.
    virtual DROPEFFECT OnSimpleDragOver(const std::vector<UINT>& /*formats*/, DROPEFFECT, const POINT&) { return 0; }
    virtual DROPEFFECT OnLocalDragOver(const std::vector<UINT>& formats, DROPEFFECT effect, const POINT& point);
    virtual bool OnSimpleDrop(const COleDataObject& /*data*/, DROPEFFECT, const POINT&) { return false; }
    // Where in the element that is, for the server; `place` in the units of the feedback areas.
    struct S_Place
    {
        double x = -1;
        double y = -1;
        friend bool operator==(const S_Place&, const S_Place&) = default;
    };
    virtual void WriteDropTarget(C_Buffer& buffer, const POINT& point, S_Place& place);
    // For drags that are held there, and not for the drop: what is under the mouse then was meant.
    virtual void ScrollUnderDrag(const POINT& /*point*/, bool /*hasJustCome*/) {}
    virtual void OnDropFeedback() {} // a drag came, moved on, or left

    // Where the server wants other pictures beside the mouse. The rest of the buffer is theirs.
    void ReadFeedbackAreas(C_Buffer& buffer);

    // --- For the controller ---

    void ResetFeedbackImage();
    void RenderEmfToServer();
    void RenderBlobToServer(int32_t index);

protected:
    DROPEFFECT OnDragEnter(const std::vector<UINT>& formats, DROPEFFECT effect, const POINT& point) override;
    DROPEFFECT OnDragOver(const std::vector<UINT>& formats, const C_StringA& blobNames, DROPEFFECT effect,
                          const POINT& point) override;
    bool OnDrop(const COleDataObject& data, DROPEFFECT effect, const POINT& point) override;
    void OnDragLeave() override;

private:
    struct S_FeedbackArea
    {
        double x = 0;
        double y = 0;
        double width = 0;
        double height = 0;
        int32_t image = -1;
    };

    void ShowFeedbackImage(int32_t image);
    void DropLocally(DROPEFFECT effect, const POINT& point);

    C_Client__Element& mElement;
    std::vector<S_FeedbackArea> mFeedbackAreas;
    DROPEFFECT mEffect = DROPEFFECT_COPY | DROPEFFECT_MOVE; // as the server last said
    C_StringA mAsked;                                       // what the server said that of
    int32_t mFeedbackImage = -1;
    bool mbIsSimple = false;
    bool mbIsLocal = false;
};

} // namespace client
