// Carries out the records of a metafile on a context.
#pragma once

#include "platform/draw/gdi.h"

#include <algorithm>
#include <span>
#include <string>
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
    // Short points have coordinates of 16 bits.
    POINT ReadPoint(size_t at, bool isShort) const
    {
        return isShort ? POINT{Read<int16_t>(at), Read<int16_t>(at + 2)} : Read<POINT>(at);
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

    // These convert from the units of the records to those of the context.
    POINT Place(POINT point) const;
    int Length(int units, bool across) const;
    RECT Box(const MetafileRecord& record) const;
    std::vector<POINT> Points(const MetafileRecord& record, bool shortPoints) const;
    std::vector<std::vector<POINT>> FiguresOf(const MetafileRecord& record, bool shortPoints) const;

    void SetWindowExtent(const MetafileRecord& record) { mUnits.windowExtent = record.Read<SIZE>(8); }
    void SetWindowOrigin(const MetafileRecord& record) { mUnits.windowOrigin = record.Read<POINT>(8); }
    void SetViewportExtent(const MetafileRecord& record) { mUnits.viewportExtent = record.Read<SIZE>(8); }
    void SetViewportOrigin(const MetafileRecord& record) { mUnits.viewportOrigin = record.Read<POINT>(8); }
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

    void SaveState(const MetafileRecord& record);
    void RestoreState(const MetafileRecord& record);
    void SetTransform(const MetafileRecord& record);
    void ModifyTransform(const MetafileRecord& record);
    void ClipTo(const MetafileRecord& record);

    void MoveTo(const MetafileRecord& record);
    void DrawLine(const MetafileRecord& record);
    void DrawRectangle(const MetafileRecord& record);
    void DrawEllipse(const MetafileRecord& record);
    void DrawRoundRectangle(const MetafileRecord& record);
    void DrawPixel(const MetafileRecord& record);
    // 0: open, 1: closed by a line, 2: closed through the centre
    template <int Kind> void DrawArc(const MetafileRecord& record);
    template <bool IsClosed, bool IsShort> void DrawFigure(const MetafileRecord& record);
    template <bool IsClosed, bool IsShort> void DrawFigures(const MetafileRecord& record);
    template <bool Continues, bool IsShort> void DrawCurve(const MetafileRecord& record);
    template <bool IsShort> void DrawLinesOn(const MetafileRecord& record);

    // Between the beginning and the end of a path shapes are only collected.
    void BeginPath(const MetafileRecord& record);
    void EndPath(const MetafileRecord&) { mIsInPath = false; }
    void CloseFigure(const MetafileRecord& record);
    template <bool Fills, bool Strokes> void PaintPath(const MetafileRecord& record);
    void Put(const std::vector<std::vector<POINT>>& figures, bool isClosed);
    void Paint(const std::vector<std::vector<POINT>>& figures, bool fills, bool strokes, bool isClosed);

    template <size_t InfoAt, size_t PlaceAt, size_t SizeAt> void DrawPicture(const MetafileRecord& record);
    void DrawText(const MetafileRecord& record);
    void DrawNarrowText(const MetafileRecord& record);
    void PutText(const MetafileRecord& record, const std::u16string& text);

    struct Transform // in the order of the records
    {
        float m11 = 1, m12 = 0, m21 = 0, m22 = 1, dx = 0, dy = 0;
    };
    struct Units
    {
        POINT windowOrigin;
        POINT viewportOrigin;
        SIZE windowExtent = {1, 1};
        SIZE viewportExtent; // none: the file's units are those of its bounds
        Transform transform;
    };

    HDC mDC;
    RECT mBounds;
    RECT mTarget;
    Units mUnits;
    std::vector<Units> mSavedUnits;
    POINT mPoint; // where the last line ended, in the units of the records
    std::vector<std::vector<POINT>> mPath;
    bool mIsInPath = false;
    bool mIsOpen = false;          // the last figure of the path can be continued
    std::vector<HGDIOBJ> mObjects; // by the numbers that the records use
};

} // namespace drawing

} // namespace platform
