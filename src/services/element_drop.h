// The base class of elements on which data can be dropped. The element calls SetDropWindow with its window and says
// what it accepts. Its event mask decides how a drop is handled:
//
//     neither bit         the element takes the data itself ("simple"): OnSimpleDragOver, OnSimpleDrop
//     kReportsDrop        the server is told of the drop and its source afterwards ("local"): OnLocalDragOver
//     kServerTakesDrops   the server is asked at each step, and fetches the data
#pragma once

#include "services/drop_target.h"

#include "base/text/strings.h"

namespace client {

class C_Buffer;
class C_Client__Element;

enum DragEvent : uint32_t {
    kReportsDrag = 0x200, // the server supplies the data of a drag from this element
    kServerTakesDrops = 0x400,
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

    // --- What the element decides ---

    virtual bool IsSimpleDrop() const;
    virtual bool IsLocalDrop() const;
    // Returns the effect that a drop would have: none, copy or move. When OffersText(formats), a text can be dropped.
    virtual DROPEFFECT OnSimpleDragOver(const std::vector<UINT>& /*formats*/, DROPEFFECT, const POINT&) { return 0; }
    virtual DROPEFFECT OnLocalDragOver(const std::vector<UINT>& formats, DROPEFFECT effect, const POINT& point);
    virtual bool OnSimpleDrop(const COleDataObject& /*data*/, DROPEFFECT, const POINT&) { return false; }
    // Writes the place within the element for the server. `place` gets the same place in the units of the feedback
    // areas.
    struct S_Place
    {
        double x = -1;
        double y = -1;
        friend bool operator==(const S_Place&, const S_Place&) = default;
    };
    virtual void WriteDropTarget(C_Buffer& buffer, const POINT& point, S_Place& place);
    // Scrolls while a drag is held near an edge. It is not called at the drop: the user means what is under the mouse
    // then.
    virtual void ScrollUnderDrag(const POINT& /*point*/, bool /*hasJustCome*/) {}
    virtual void OnDropFeedback() {} // called when a drag arrives, moves or leaves

    // Reads the areas in which the server wants another picture beside the mouse. They take the rest of the buffer.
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
    DROPEFFECT mEffect = DROPEFFECT_COPY | DROPEFFECT_MOVE; // from the server's last answer
    C_StringA mAsked;                                       // the question to which that answer belongs
    int32_t mFeedbackImage = -1;
    bool mbIsSimple = false;
    bool mbIsLocal = false;
};

} // namespace client
