// Carries out the records of a metafile on a context.
#pragma once

#include "platform/draw/gdi.h"

#include <algorithm>
#include <span>
#include <vector>

namespace platform {

inline namespace drawing {

// A record whose length has been checked against the bytes that are there. Reads beyond its end give 0.
class MetafileRecord
{
public:
    explicit MetafileRecord(std::span<const BYTE> bytes)
        : mBytes(bytes)
    {
    }
    template <class T> T Read(size_t at) const
    {
        T value = {};
        if (at <= mBytes.size() && sizeof(T) <= mBytes.size() - at)
            std::copy_n(mBytes.data() + at, sizeof(T), reinterpret_cast<BYTE*>(&value));
        return value;
    }
    size_t Size() const { return mBytes.size(); }

private:
    std::span<const BYTE> mBytes;
};

class MetafilePlayer
{
public:
    MetafilePlayer(HDC dc, const RECT& bounds, const RECT& target)
        : mDC(dc)
        , mBounds(bounds)
        , mTarget(target)
    {
    }
    ~MetafilePlayer();
    MetafilePlayer(const MetafilePlayer&) = delete;
    MetafilePlayer& operator=(const MetafilePlayer&) = delete;

    void Play(std::span<const BYTE> file);

private:
    using Handler = void (MetafilePlayer::*)(const MetafileRecord&);
    struct Entry
    {
        DWORD type;
        size_t shortest;
        Handler handler;
    };
    static const Entry kRecords[];

    // From the units of the records to the context.
    POINT Place(POINT point) const;
    int Length(int units, bool across) const;
    RECT Box(const MetafileRecord& record) const;
    std::vector<POINT> Points(const MetafileRecord& record, bool shortPoints) const;

    void SetWindowExtent(const MetafileRecord& record) { mWindowExtent = record.Read<SIZE>(8); }
    void SetWindowOrigin(const MetafileRecord& record) { mWindowOrigin = record.Read<POINT>(8); }
    void SetViewportExtent(const MetafileRecord& record) { mViewportExtent = record.Read<SIZE>(8); }
    void SetViewportOrigin(const MetafileRecord& record) { mViewportOrigin = record.Read<POINT>(8); }
    void BackMode(const MetafileRecord& record) { SetBkMode(mDC, record.Read<INT>(8)); }
    void FillMode(const MetafileRecord& record) { SetPolyFillMode(mDC, record.Read<INT>(8)); }
    void Rop2(const MetafileRecord& record) { SetROP2(mDC, record.Read<INT>(8)); }
    void TextAlign(const MetafileRecord& record);
    void TextColour(const MetafileRecord& record) { SetTextColor(mDC, record.Read<COLORREF>(8)); }
    void BackColour(const MetafileRecord& record) { SetBkColor(mDC, record.Read<COLORREF>(8)); }

    void MakePen(const MetafileRecord& record);
    void MakeExtendedPen(const MetafileRecord& record);
    void MakeBrush(const MetafileRecord& record);
    void MakeFont(const MetafileRecord& record);
    void Select(const MetafileRecord& record);
    void Delete(const MetafileRecord& record);
    void Keep(DWORD number, HGDIOBJ object);

    void MoveTo(const MetafileRecord& record);
    void DrawLine(const MetafileRecord& record);
    void DrawRectangle(const MetafileRecord& record);
    void DrawEllipse(const MetafileRecord& record);
    void DrawPolygon(const MetafileRecord& record);
    void DrawPolyline(const MetafileRecord& record);
    void DrawShortPolygon(const MetafileRecord& record);
    void DrawShortPolyline(const MetafileRecord& record);
    void DrawText(const MetafileRecord& record);

    HDC mDC;
    RECT mBounds;
    RECT mTarget;
    POINT mWindowOrigin;
    POINT mViewportOrigin;
    SIZE mWindowExtent = {1, 1};
    SIZE mViewportExtent = {1, 1};
    std::vector<HGDIOBJ> mObjects; // by the numbers that the records use
};

} // namespace drawing

} // namespace platform
