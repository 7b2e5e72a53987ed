// What a profiler measured, beside the lines of a script: how often a line ran, and how long, alone and with all that
// it called. The first rows hold the titles of the columns and the numbers of the whole script.
#include "syntax/syntax_editor.h"

#include "graphics/drawing/frames.h"

#include "platform/draw/scaled.h"
#include "platform/framework/gdi_objects.h"
#include "platform/system/formatting.h"

#include <algorithm>

namespace client {

namespace {

constexpr ScreenLength kWidth{200};
constexpr COLORREF kHeadBack = 0xEAEAEA, kTotalsFore = 0x00008C, kSeparator = 0xD0D0D0;

struct S_Column
{
    const WCHAR* title;
    LONG left;
    LONG width;
    LONG end; // the right end of its numbers
    const WCHAR* format;
    double divisor;
};
constexpr S_Column kColumns[] = {
    {u"Hitcount", 0, 45, 45, u"%.0f", 1},
    {u"t Local", 50, 75, 120, u"%.2f", 100},
    {u"t Total", 125, 75, 195, u"%.2f", 100},
};

} // namespace

void C_SyntaxEditor::SetProfile(Profile kind, const C_IntList& values)
{
    mProfile[kind].assign(values.begin(), values.end());
    const bool isShown = std::ranges::any_of(mProfile, [](const auto& numbers) { return !numbers.empty(); });
    Call(SCI_SETMARGINWIDTHN, kProfilerMargin, isShown ? kWidth : 0);
    if (mComponent)
        mComponent->SetMarginPainter(isShown ? [this](HDC dc) { PaintProfile(dc); } : I_EditingComponent::Painter());
    Invalidate(FALSE);
}

// Index 0 is the whole script, the others are its lines. True only if all three columns have a number there.
bool C_SyntaxEditor::HasProfile(size_t index) const
{
    return std::ranges::all_of(mProfile,
                               [index](const auto& numbers) { return index < numbers.size() && numbers[index] >= 0; });
}

void C_SyntaxEditor::PaintProfile(HDC dc)
{
    constexpr ScreenLength kSevenPoints{-9};
    LONG left = 0;
    for (uintptr_t margin = 0; margin < kProfilerMargin; ++margin)
        left += static_cast<LONG>(Call(SCI_GETMARGINWIDTHN, margin));
    const auto height = static_cast<LONG>(Call(SCI_TEXTHEIGHT));
    const intptr_t top = Call(SCI_GETFIRSTVISIBLELINE);
    // Two rows show titles and totals, unless the first lines have numbers of their own.
    int heads = 0;
    while (heads < 2 && (top >= 2 || !HasProfile(static_cast<size_t>(heads) + 1)))
        ++heads;

    CFont plain, bold;
    plain.CreateFont(kSevenPoints, FW_NORMAL, u"Verdana");
    bold.CreateFont(kSevenPoints, FW_BOLD, u"Verdana");
    const int state = SaveDC(dc);
    SetBkMode(dc, TRANSPARENT);
    SetTextAlign(dc, TA_LEFT | TA_TOP);
    const auto Write = [&](const C_StringU& text, LONG from, LONG to, LONG y, UINT alignment) {
        RECT place{left + Scaled(from), y, left + Scaled(to), y + height};
        DrawText(dc, text.GetText(), text.GetLength(), &place, alignment | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    };
    intptr_t former = -1;
    for (int row = 0; row * height < ClientRect().Height(); ++row) {
        const LONG y = row * height;
        const intptr_t line = Call(SCI_DOCLINEFROMVISIBLE, static_cast<uintptr_t>(top + row));
        const bool isHead = row < heads;
        const bool isTotal = row == 1 && isHead;
        const size_t index = isTotal ? 0 : static_cast<size_t>(line) + 1;
        const bool isNew = std::exchange(former, line) != line; // only the first row of a wrapped line has numbers
        if (isHead)
            FillSolid(dc, {left, y, left + kWidth, y + height}, kHeadBack);
        SelectObject(dc, isHead ? bold : plain);
        SetTextColor(dc, isTotal ? kTotalsFore : 0);
        for (size_t kind = 0; kind < std::size(kColumns); ++kind) {
            const S_Column& column = kColumns[kind];
            if (isHead && !isTotal) {
                Write(column.title, column.left, column.left + column.width, y, DT_CENTER);
            } else if (HasProfile(index) && (isNew || isTotal)) {
                C_StringU number;
                number.Format(column.format, mProfile[kind][index] / column.divisor);
                if (isTotal)
                    Write(C_StringU(u"\u2211 ").Concat(number), column.left, column.left + column.width, y, DT_CENTER);
                else
                    Write(number, column.left, column.end, y, DT_RIGHT);
            }
        }
        for (const LONG separator : {47, 122}) {
            if (!isHead && line < Call(SCI_GETLINECOUNT))
                FillSolid(dc, {left + Scaled(separator), y, left + Scaled(separator) + 1, y + height}, kSeparator);
        }
        if (isHead && row == heads - 1)
            FillSolid(dc, {left, y + height - 1, left + kWidth, y + height}, kSeparator);
    }
    RestoreDC(dc, state);
}

} // namespace client
