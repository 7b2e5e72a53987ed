// A window from which a text can be dragged, and one that accepts texts.
#pragma once

#include "platform/framework/drag_drop.h"
#include "platform/system/text.h"
#include "platform/window/input.h"

#include <string>

namespace platform {

// A left press in the giver offers a fixed Unicode text and runs the drag to its end, then keeps
// the resulting effect. The taker becomes a drop target through Open, answers with a copy effect,
// and writes enter, leave and drop into one log, so the order of the calls can be compared as
// text.
class TextGiver : public CWnd
{
public:
    DROPEFFECT result = 99;

protected:
    void OnLButtonDown(UINT, CPoint) override
    {
        const auto data = std::make_shared<COleDataSource>();
        data->CacheGlobalData(CF_UNICODETEXT, GlobalFromText(u"Gr\u00FC\u00DFe"));
        POINT at;
        GetCursorPos(&at);
        const RECT start = {at.x - 5, at.y - 5, at.x + 5, at.y + 5};
        result = data->DoDragDrop(DROPEFFECT_COPY | DROPEFFECT_MOVE, &start);
    }
};

class TextTaker : public CWnd, COleDropTarget
{
public:
    std::string log;
    void Open() { Register(this); }

protected:
    DROPEFFECT OnDragEnter(CWnd*, COleDataObject* data, DWORD, CPoint) override
    {
        log += data->IsDataAvailable(CF_UNICODETEXT) ? "enter " : "no text ";
        return DROPEFFECT_COPY;
    }
    // Not logged, since the number of these calls depends on how the mouse moves and would make
    // the log vary.
    DROPEFFECT OnDragOver(CWnd*, COleDataObject*, DWORD, CPoint) override { return DROPEFFECT_COPY; }
    void OnDragLeave(CWnd*) override { log += "leave "; }
    BOOL OnDrop(CWnd*, COleDataObject* data, DROPEFFECT, CPoint) override
    {
        const HGLOBAL block = data->GetGlobalData(CF_UNICODETEXT);
        log += "drop " + Utf8FromWide(static_cast<const WCHAR*>(GlobalLock(block)));
        GlobalFree(block);
        return TRUE;
    }
};

} // namespace platform
