// Text fields of the client's own dialogs. They take dropped text and have a context menu with the usual commands; the
// server is not involved.
#pragma once

#include "base/client.h"

#include "platform/controls/edit.h"
#include "platform/framework/controls.h"
#include "platform/framework/data_exchange.h"

namespace client {

// A window that decides itself what may be dropped on it.
class C_DragDropCtrl
{
public:
    C_DragDropCtrl()
        : mTarget(*this)
    {
    }
    virtual ~C_DragDropCtrl() = default;
    C_DragDropCtrl(const C_DragDropCtrl&) = delete;
    C_DragDropCtrl& operator=(const C_DragDropCtrl&) = delete;

protected:
    virtual UINT GetAcceptableFormat(const COleDataObject& data) const = 0; // 0: the data have no format that it takes
    // `moves` tells whether the pressed keys ask for a move; the window may change it.
    virtual bool CanDrop(UINT format, bool& moves) const = 0;
    virtual bool DropData(const COleDataObject& data, const POINT& point, bool moves) = 0;

    class C_CtrlDropTarget : public COleDropTarget
    {
    public:
        explicit C_CtrlDropTarget(C_DragDropCtrl& owner)
            : mOwner(owner)
        {
        }

        DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point) override;
        DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point) override;
        BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point) override;

    private:
        C_DragDropCtrl& mOwner;
        UINT mFormat = 0; // of the data that are dragged over the window
    };
    C_CtrlDropTarget mTarget;
};

class C_DragDropEdit : public CEdit, public C_DragDropCtrl
{
public:
    // Gives the text fields of a dialog this behaviour. The objects are deleted with their windows.
    static void TakeFieldsOf(HWND dialog);

    bool CanPaste() const;
    bool CanUndo() const { return IsWritable() && CEdit::CanUndo(); }
    bool CanCut() const { return IsWritable() && HasSelection(); }
    bool HasSelection() const;

protected:
    UINT GetAcceptableFormat(const COleDataObject& data) const override;
    bool CanDrop(UINT format, bool& moves) const override;
    bool DropData(const COleDataObject& data, const POINT& point, bool moves) override;

    void PreSubclassWindow() override;
    void OnDestroy() override;
    void OnContextMenu(CWnd* window, CPoint point) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    bool IsWritable() const { return !(GetStyle() & ES_READONLY) && IsWindowEnabled(); }
    void Paste();
};

} // namespace client
