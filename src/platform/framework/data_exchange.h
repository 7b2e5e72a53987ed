// Data for the clipboard and for dragging: how programs offer and read it, and windows on which it can be dropped.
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

// Offers data in one or several formats, which is stored or created on request. A source must be created with
// std::make_shared, because the clipboard keeps it as long as programs may request its data.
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
    // the drop did. Meanwhile, messages are still handled. The drag begins when the mouse leaves `start`, a rectangle
    // on the screen.
    DROPEFFECT DoDragDrop(DROPEFFECT allowed, const RECT* start = nullptr, COleDropSource* source = nullptr);

    const std::vector<UINT>& Formats() const { return mFormats; }
    // Returns a block, which the reader frees; 0 when there is no such data. Formats are not converted.
    HGLOBAL Render(UINT format);

protected:
    // Creates the data of a format that DelayRenderData has announced. May run a message loop.
    virtual BOOL OnRenderGlobalData(UINT /*format*/, HGLOBAL* /*block*/) { return FALSE; }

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

    virtual DROPEFFECT OnDragEnter(CWnd*, COleDataObject*, DWORD /*keyState*/, CPoint) { return DROPEFFECT_NONE; }
    virtual DROPEFFECT OnDragOver(CWnd*, COleDataObject*, DWORD /*keyState*/, CPoint) { return DROPEFFECT_NONE; }
    virtual BOOL OnDrop(CWnd*, COleDataObject*, DROPEFFECT, CPoint) { return FALSE; }
    virtual void OnDragLeave(CWnd*) {}
    virtual DROPEFFECT OnDragScroll(CWnd*, DWORD /*keyState*/, CPoint) { return DROPEFFECT_NONE; }

private:
    HWND mWindow = 0;
};

} // namespace platform
