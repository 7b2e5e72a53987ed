// Data that travels by clipboard or by dragging: who offers it, how it is read, and windows on which it can be dropped.
#pragma once

#include "platform/exchange/clipboard.h"
#include "platform/exchange/global_memory.h"
#include "platform/framework/wnd.h"

#include <memory>
#include <vector>

namespace platform {

using DROPEFFECT = DWORD;
inline constexpr DROPEFFECT DROPEFFECT_NONE = 0;
inline constexpr DROPEFFECT DROPEFFECT_COPY = 1;
inline constexpr DROPEFFECT DROPEFFECT_MOVE = 2;
inline constexpr DROPEFFECT DROPEFFECT_LINK = 4;
inline constexpr DROPEFFECT DROPEFFECT_SCROLL = 0x80000000;

class COleDropSource; // drag_drop.h

// Offers data in one or several formats, at once or made when somebody asks. Made with std::make_shared, since the
// clipboard keeps it for as long as it may be asked.
class COleDataSource : public std::enable_shared_from_this<COleDataSource>
{
public:
    COleDataSource() = default;
    COleDataSource(const COleDataSource&) = delete;
    COleDataSource& operator=(const COleDataSource&) = delete;
    virtual ~COleDataSource();

    void CacheGlobalData(UINT format, HGLOBAL block); // which belongs to the source then
    void DelayRenderData(UINT format);
    void Empty();

    // Replaces the clipboard's content; a source without data empties it.
    void SetClipboard();
    // Lets the person drag the data to a window of this or another program, with a mouse button down, and answers what
    // the drop did. Messages go on meanwhile. Nothing happens as long as the mouse stays in `start`, a rectangle on the
    // screen.
    DROPEFFECT DoDragDrop(DROPEFFECT allowed, const RECT* start = nullptr, COleDropSource* source = nullptr);

    const std::vector<UINT>& Formats() const { return mFormats; }
    // A block for the reader, who frees it; 0 when there is no such data. Never converts.
    HGLOBAL Render(UINT format);

protected:
    // Makes the data of a format that was promised. May run a message loop.
    virtual BOOL OnRenderGlobalData(UINT format, HGLOBAL* block);

private:
    std::vector<UINT> mFormats; // in the order in which they were offered
    std::vector<std::pair<UINT, HGLOBAL>> mBlocks;
};

// Reads what is offered. What it gives, the reader frees.
class COleDataObject
{
public:
    COleDataObject() = default; // the clipboard
    explicit COleDataObject(std::shared_ptr<COleDataSource> source)
        : mSource(std::move(source))
    {
    }

    void AttachClipboard() { mSource = nullptr; }
    void Attach(std::shared_ptr<COleDataSource> source) { mSource = std::move(source); }

    std::vector<UINT> Formats() const; // only what was offered
    BOOL IsDataAvailable(UINT format) const;
    HGLOBAL GetGlobalData(UINT format) const;

private:
    std::shared_ptr<COleDataSource> mSource; // none: the clipboard
};

// What happens when something is dragged over a window. Points are in its client area, key states are MK_ flags.
class COleDropTarget
{
public:
    COleDropTarget() = default;
    COleDropTarget(const COleDropTarget&) = delete;
    COleDropTarget& operator=(const COleDropTarget&) = delete;
    virtual ~COleDropTarget() { Revoke(); }

    // One target a window, one window a target.
    BOOL Register(CWnd* window);
    void Revoke();
    // Of the window or the nearest one around it that has one.
    static COleDropTarget* Find(HWND window);
    HWND Window() const { return mWindow; }

    virtual DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point);
    virtual DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point);
    virtual BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point);
    virtual void OnDragLeave(CWnd* window);
    virtual DROPEFFECT OnDragScroll(CWnd* window, DWORD keyState, CPoint point);

private:
    HWND mWindow = 0;
};

} // namespace platform
