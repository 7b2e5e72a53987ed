// Owners of drawing objects, and contexts with the drawing operations as members.
//
// An owner's destructor deletes its object. Operations take and return plain handles, to which every owner converts
// implicitly: HGDIOBJ former = dc.SelectObject(pen); ... dc.SelectObject(former);
#pragma once

#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/draw/text.h"
#include "platform/framework/geometry.h"
#include "platform/window/painting.h"

#include <string_view>
#include <utility>

namespace platform {

// Wraps handles of drawing objects and contexts so that they are released when the wrapper goes
// out of scope. Pens, brushes, fonts, bitmaps and regions share one owner class, whose Attach
// replaces the object held, and their Create operations all go through it. A context keeps a flag
// beside its handle that tells whether it must delete it. Objects are selected into a context as
// plain handles, so an object must be selected out again before its owner goes away.
class CWnd;

// Holds one object or 0. It can be moved but not copied, because two owners would delete the same
// object twice. The destructor is not virtual, so an owner must not be deleted through a pointer
// to this class.
class CGdiObject
{
public:
    CGdiObject() = default;
    CGdiObject(CGdiObject&& other) noexcept
        : m_hObject(other.Detach())
    {
    }
    ~CGdiObject() { DeleteObject(); }
    CGdiObject& operator=(CGdiObject&& other) noexcept
    {
        if (this != &other)
            Attach(other.Detach());
        return *this;
    }

    // The former object is deleted. True when there is one now.
    BOOL Attach(HGDIOBJ object)
    {
        // The argument must not be the object already held: it would be deleted here and its dead
        // handle kept.
        DeleteObject();
        m_hObject = object;
        return object != 0;
    }
    HGDIOBJ Detach() { return std::exchange(m_hObject, 0); }
    // Detach clears the member first, so a second call finds 0, returns FALSE and deletes nothing.
    BOOL DeleteObject() { return m_hObject && platform::DeleteObject(Detach()); }
    int GetObject(int size, void* record) const { return platform::GetObject(m_hObject, size, record); }
    // The handle still belongs to the owner. One taken from a temporary is dead at the end of the
    // statement.
    operator HGDIOBJ() const { return m_hObject; }

    HGDIOBJ m_hObject = 0;
};

class CPen : public CGdiObject
{
public:
    CPen() = default;
    // A constructor returns nothing, so a failure shows only in a handle of 0.
    CPen(int style, int width, COLORREF colour) { CreatePen(style, width, colour); }
    // The new pen is created before Attach deletes the former one. If that fails, the former one
    // is gone as well and the result is FALSE.
    BOOL CreatePen(int style, int width, COLORREF colour) { return Attach(platform::CreatePen(style, width, colour)); }
};

class CBrush : public CGdiObject
{
public:
    CBrush() = default;
    // Explicit, so that a colour is not silently turned into a brush.
    explicit CBrush(COLORREF colour) { CreateSolidBrush(colour); }
    BOOL CreateSolidBrush(COLORREF colour) { return Attach(platform::CreateSolidBrush(colour)); }
    BOOL CreateHatchBrush(int hatch, COLORREF colour) { return Attach(platform::CreateHatchBrush(hatch, colour)); }
    BOOL CreatePatternBrush(HBITMAP bitmap) { return Attach(platform::CreatePatternBrush(bitmap)); }
};

class CFont : public CGdiObject
{
public:
    BOOL CreateFontIndirect(const LOGFONT* font) { return Attach(platform::CreateFontIndirect(font)); }
    BOOL CreateFont(int height, int weight, const WCHAR* face)
    {
        // A width of 0 lets the system choose one that suits the height. A negative height
        // measures the characters, a positive one the whole line cell.
        return Attach(platform::CreateFont(height, 0, 0, 0, weight, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, face));
    }
};

class CBitmap : public CGdiObject
{
public:
    BOOL CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits)
    {
        return Attach(platform::CreateBitmap(width, height, planes, bitsPerPixel, bits));
    }
    BOOL CreateCompatibleBitmap(HDC dc, int width, int height)
    {
        // Pass the context of a window or the screen here. A new memory context contains a
        // monochrome bitmap, and one compatible with it would be monochrome too.
        return Attach(platform::CreateCompatibleBitmap(dc, width, height));
    }
};

class CRgn : public CGdiObject
{
public:
    BOOL CreateRectRgn(int l, int t, int r, int b) { return Attach(platform::CreateRectRgn(l, t, r, b)); }
};

// A context. One made from a handle only borrows it; Attach and the Create operations take it over.
class CDC
{
public:
    CDC() = default;
    explicit CDC(HDC borrowed)
        : m_hDC(borrowed)
    {
    }
    // A copy would delete the same context a second time.
    CDC(const CDC&) = delete;
    CDC& operator=(const CDC&) = delete;
    virtual ~CDC() { DeleteDC(); }

    BOOL Attach(HDC dc)
    {
        DeleteDC();
        m_hDC = dc;
        mOwned = dc != 0;
        return mOwned;
    }
    HDC Detach()
    {
        // Whoever calls this takes over the duty to release the handle, if there was one.
        mOwned = false;
        return std::exchange(m_hDC, 0);
    }
    BOOL CreateCompatibleDC(HDC dc) { return Attach(platform::CreateCompatibleDC(dc)); }
    BOOL DeleteDC()
    {
        // The flag must be read before Detach clears it. A borrowed handle is merely forgotten,
        // and the result is FALSE.
        const bool owned = mOwned;
        const HDC dc = Detach();
        return owned && platform::DeleteDC(dc);
    }
    HDC GetSafeHdc() const { return m_hDC; }
    operator HDC() const { return m_hDC; }

    int SaveDC() { return platform::SaveDC(m_hDC); }
    BOOL RestoreDC(int depth) { return platform::RestoreDC(m_hDC, depth); }
    // Returns the object selected before. Keep it and select it again when done, so that the new
    // one can be deleted.
    HGDIOBJ SelectObject(HGDIOBJ object) { return platform::SelectObject(m_hDC, object); }
    HGDIOBJ SelectStockObject(int index) { return SelectObject(GetStockObject(index)); }
    HGDIOBJ GetCurrentObject(UINT type) const { return platform::GetCurrentObject(m_hDC, type); }

    COLORREF SetTextColor(COLORREF colour) { return platform::SetTextColor(m_hDC, colour); }
    COLORREF GetTextColor() const { return platform::GetTextColor(m_hDC); }
    COLORREF SetBkColor(COLORREF colour) { return platform::SetBkColor(m_hDC, colour); }
    int SetBkMode(int mode) { return platform::SetBkMode(m_hDC, mode); }

    CPoint SetViewportOrg(const POINT& to) { return Moved(SetViewportOrgEx, to); }
    CPoint SetViewportOrg(int x, int y) { return SetViewportOrg({x, y}); }

    int ExcludeClipRect(const RECT& r) { return platform::ExcludeClipRect(m_hDC, r.left, r.top, r.right, r.bottom); }

    CPoint MoveTo(int x, int y) { return Moved(MoveToEx, {x, y}); }
    CPoint MoveTo(const POINT& to) { return Moved(MoveToEx, to); }
    BOOL LineTo(int x, int y) { return platform::LineTo(m_hDC, x, y); }
    BOOL LineTo(const POINT& to) { return LineTo(to.x, to.y); }
    COLORREF GetPixel(int x, int y) const { return platform::GetPixel(m_hDC, x, y); }

    void FillRect(const RECT* rect, HBRUSH brush) { platform::FillRect(m_hDC, rect, brush); }
    void FrameRect(const RECT* rect, HBRUSH brush) { platform::FrameRect(m_hDC, rect, brush); }
    void FillSolidRect(const RECT* rect, COLORREF colour);
    void Draw3dRect(const RECT* rect, COLORREF topLeft, COLORREF bottomRight);

    BOOL BitBlt(int x, int y, int width, int height, HDC source, int sourceX, int sourceY, DWORD operation)
    {
        return platform::BitBlt(m_hDC, x, y, width, height, source, sourceX, sourceY, operation);
    }

    BOOL TextOut(int x, int y, std::u16string_view text)
    {
        // The length is passed along, so the text needs no terminating zero and may be part of a
        // longer string.
        return platform::TextOut(m_hDC, x, y, text.data(), static_cast<int>(text.size()));
    }
    int DrawText(std::u16string_view text, RECT* rect, UINT format)
    {
        return platform::DrawText(m_hDC, text.data(), static_cast<int>(text.size()), rect, format);
    }

    HDC m_hDC = 0;

private:
    // Both functions report the former position through a pointer. Returning it lets a caller
    // restore it later with the same operation.
    CPoint Moved(BOOL (*move)(HDC, int, int, POINT*), const POINT& by)
    {
        CPoint former;
        move(m_hDC, by.x, by.y, &former);
        return former;
    }

    // Set by Attach alone. Contexts from BeginPaint or GetDC must stay borrowed, because DeleteDC
    // is the wrong way to release them.
    bool mOwned = false;
};

// The context for WM_PAINT. It is clipped to the area that must be painted, which is then valid. When the message
// contains a context, as for snapshots, this one draws there and validates nothing.
class CPaintDC : public CDC
{
public:
    explicit CPaintDC(CWnd* wnd);
    ~CPaintDC() override;

    // rcPaint is the area to paint; with a borrowed context it is the whole client area.
    PAINTSTRUCT m_ps;

private:
    // Kept as a handle, so the destructor does not need the CWnd object any more.
    const HWND mWindow;
    bool mBorrowed = false;
};

class CClientDC : public CDC
{
public:
    explicit CClientDC(CWnd* wnd); // null: the screen
    ~CClientDC() override;

private:
    // ReleaseDC needs the same window that GetDC was given, 0 for the screen included.
    const HWND mWindow;
};

// The whole window with its frame; the origin is the window's corner.
class CWindowDC : public CDC
{
public:
    explicit CWindowDC(CWnd* wnd);
    ~CWindowDC() override;

private:
    const HWND mWindow;
};

} // namespace platform
