// Data that travels by clipboard or by dragging: how it is offered and read, and windows on which it can be dropped.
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

class COleDropSource; // drag_drop.h

// Offers data in one or several formats, ready or made on demand. A source must be made with std::make_shared, because
// the clipboard keeps it for as long as its data may be asked for.
class COleDataSource : public std::enable_shared_from_this<COleDataSource>
{
public:
    COleDataSource() = default;
    COleDataSource(const COleDataSource&) = delete;
    COleDataSource& operator=(const COleDataSource&) = delete;
    virtual ~COleDataSource();

    void CacheGlobalData(UINT format, HGLOBAL block); // the source takes over the block
    void DelayRenderData(UINT format);
    void Empty();

    // Replaces the clipboard's content; a source without data empties it.
    void SetClipboard();
    // Lets the user drag the data to a window of this or another program, with a mouse button down, and returns what
    // the drop did. Messages go on meanwhile. Nothing happens as long as the mouse stays in `start`, a rectangle on the
    // screen.
    DROPEFFECT DoDragDrop(DROPEFFECT allowed, const RECT* start = nullptr, COleDropSource* source = nullptr);

    const std::vector<UINT>& Formats() const { return mFormats; }
    // Returns a block, which the reader frees; 0 when there is no such data. Formats are not converted.
    HGLOBAL Render(UINT format);

protected:
    // Makes the data of a format that was promised. May run a message loop.
    virtual BOOL OnRenderGlobalData(UINT format, HGLOBAL* block);

private:
    std::vector<UINT> mFormats; // in the order in which they were offered
    std::vector<std::pair<UINT, HGLOBAL>> mBlocks;
};

// Reads offered data. The caller frees the blocks that it gets.
class COleDataObject
{
public:
    COleDataObject() = default; // reads the clipboard
    explicit COleDataObject(std::shared_ptr<COleDataSource> source)
        : mSource(std::move(source))
    {
    }

    void Attach(std::shared_ptr<COleDataSource> source) { mSource = std::move(source); }

    std::vector<UINT> Formats() const; // only formats that were offered
    BOOL IsDataAvailable(UINT format) const;
    HGLOBAL GetGlobalData(UINT format) const;

private:
    std::shared_ptr<COleDataSource> mSource; // null: the clipboard
};

// What happens when something is dragged over a window. Points are in its client area, key states are MK_ flags.
class COleDropTarget
{
public:
    COleDropTarget() = default;
    COleDropTarget(const COleDropTarget&) = delete;
    COleDropTarget& operator=(const COleDropTarget&) = delete;
    virtual ~COleDropTarget() { Revoke(); }

    // A window has one target at most, and a target one window.
    BOOL Register(CWnd* window);
    void Revoke();
    // The target of the window, or of the nearest one around it that has a target.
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
