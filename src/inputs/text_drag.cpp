#include "inputs/text_drag.h"

#include "forms/form.h"
#include "services/data_conversions.h"
#include "services/data_formats.h"
#include "services/drag_exchange.h"

#include "comm/communicator.h"

namespace client {

bool C_TextDragDrop::HoldPress(const POINT& point)
{
    const S_Selection selection = mLine.GetSelection();
    const int place = mLine.CharFromPos(point);
    const int character = place < 0 ? -1 : place & 0xFFFF;
    if (mbIsClick || selection.IsEmpty() || character < selection.start || character >= selection.end ||
        !PrepareDrag(point))
        return false;
    mLine.SetCapture(); // the mouse soon leaves such a low field, and its moves must still arrive
    return true;
}

void C_TextDragDrop::EndPress(UINT keys, const POINT& point)
{
    mbIsClick = IsDragPrepared();
    ForgetDrag();
    if (CWnd::GetCapture() == &mLine)
        ReleaseCapture(); // also when there was nothing to drag, as with passwords
    if (!mbIsClick)
        return;
    mLine.SendMessage(WM_LBUTTONDOWN, keys | MK_LBUTTON, MAKELPARAM(point.x, point.y));
    mbIsClick = false;
}

bool C_TextDragDrop::GetDragText(C_StringU& text) const
{
    text = mLine.GetSelectedText();
    return !text.IsEmpty();
}

bool C_TextDragDrop::TakesText() const
{
    return mElement.IsInsideEnabled() && !mElement.IsInsideReadOnly();
}

DROPEFFECT C_TextDragDrop::OnSimpleDragOver(const std::vector<UINT>& formats, DROPEFFECT effect, const POINT&)
{
    // Moving a text within its own field would replace the rest of the value, so the text can only be copied there.
    const bool isOwn = mElement.GetController()->GetDragDropController().GetDragElement() == mElement.GetId();
    const bool inserts = effect == DROPEFFECT_COPY;
    return TakesText() && OffersText(formats) && (!isOwn || inserts) ? effect : DROPEFFECT_NONE;
}

DROPEFFECT C_TextDragDrop::OnLocalDragOver(const std::vector<UINT>&, DROPEFFECT, const POINT&)
{
    constexpr int kEffectBits = 27; // the server says in its event mask which effects it can do
    constexpr DROPEFFECT kAll = DROPEFFECT_COPY | DROPEFFECT_MOVE;
    if (!TakesText())
        return DROPEFFECT_NONE;
    const DROPEFFECT possible = mElement.GetEventMask() >> kEffectBits & kAll;
    return possible ? possible : kAll;
}

bool C_TextDragDrop::OnSimpleDrop(const COleDataObject& data, DROPEFFECT, const POINT& point)
{
    C_StringU text;
    if (!TakesText() || !GetDataObjectText(data, text))
        return false;
    const PassingScope passing(mElement.GetController()->GetConnection().GetRules());
    OnTextDropped(text, point);
    return true;
}

} // namespace client
