// A panel whose elements follow one another like the words of a text: in rows, or in columns.
#pragma once

#include "forms/panel.h"

namespace client {

class C_Feme_GridPanel : public C_Feme_Panel
{
public:
    using C_Feme_Panel::C_Feme_Panel;
    void Complete(C_Buffer& reader) override;

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void RecalcLayout(bool adjustScrollSizes, bool includeHidden) override;
    void LayoutGridCells(bool withScrollBars, bool force) override;
    bool MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height) override;
    void SetScrollPosition(int32_t x, int32_t y) override;

protected:
    void AfterScroll(Axis axis, int32_t before, UINT code) override;
    void OnScrolled(int dx, int dy) override;
    void OnHScroll(UINT code, UINT position, CWnd* bar) override;
    void OnVScroll(UINT code, UINT position, CWnd* bar) override;

private:
    void ReadSpacing(C_Buffer& reader);

    Axis GetFlow() const; // the axis along which elements follow each other
    int32_t GetRoom();    // the length that one line of elements has
    bool NeedsScrollBar();
    void MeasureChildren();
    void PlaceChildren();
    void AlignLine(int32_t first, int32_t last, int32_t thickness);
    int32_t GetPositionAcross() const; // the scroll position across the flow
    void ReportLineAt(int32_t position);

    struct S_Line
    {
        int32_t start; // the position across the flow
        int32_t firstChild;
    };
    std::vector<S_Line> mLines;
    int32_t mSpacing[2] = {}; // between elements, by axis
    int32_t mContent[2] = {};
    int32_t mReportedLine = -1;
    bool mbPlacing = false;
    bool mbIgnoresBars = false;
    bool mbThumbMoves = false; // the user drags the thumb of a scroll bar
};

} // namespace client
