/*
 * Prints an enhanced metafile in its natural size, spread over a grid of sheets when it is larger
 * than the paper. The page maker works out the size in twips and from it the rows and columns; for
 * each sheet it plays the whole drawing, shifted so that the right part falls on the paper.
 * PrintMetafile owns the metafile handle and lends it to the page maker, so it deletes the handle
 * only when Print has returned.
 */
#include "services/printing/document_printing.h"

#include "platform/draw/gdi.h"
#include "platform/draw/metafile.h"
#include "platform/draw/text.h"
#include "platform/print/print_document.h"

#include <algorithm>

namespace client {

namespace {

class C_MetafilePages : public I_PrintPages
{
public:
    C_MetafilePages(PrintDocument& paper, HENHMETAFILE file)
        : mPaper(paper)
        , mFile(file)
    {
        constexpr int64_t kTwips = 1440, kPerInch = 2540, kScreen = 96;
        ENHMETAHEADER header;
        GetEnhMetaFileHeader(file, sizeof header, &header);
        // Some programs write only the size on the screen.
        const bool hasFrame =
            header.rclFrame.right > header.rclFrame.left && header.rclFrame.bottom > header.rclFrame.top;
        // The frame is in hundredths of a millimetre, the bounds are in pixels, taken here as 96
        // to the inch. A frame 21000 wide gives 11905 twips, bounds 960 wide give 14400. The clamp
        // keeps an empty drawing at 1 twip and limits a huge one.
        const RECT& size = hasFrame ? header.rclFrame : header.rclBounds;
        const auto toTwips = [hasFrame](int64_t from, int64_t to) {
            return static_cast<int>(
                std::clamp<int64_t>((to - from) * kTwips / (hasFrame ? kPerInch : kScreen), 1, kLongest));
        };
        mWidth = toTwips(size.left, size.right);
        mHeight = toTwips(size.top, size.bottom);
        const SIZE page = paper.PaperSize();
        constexpr int kSliver = 20; // a rest of this width gets no sheet of its own
        // Rounds up after taking off the sliver. On paper 11906 wide, a drawing of 11926 twips
        // still fits one column and one of 11927 needs two. The minimum of 1 also matters to
        // MakePage, which divides by the columns.
        mColumns = std::max((mWidth - kSliver + page.cx - 1) / page.cx, 1);
        mRows = std::max((mHeight - kSliver + page.cy - 1) / page.cy, 1);
    }

    bool IsAtEnd() const override { return mPage >= mColumns * mRows; }

    // The pages show the parts of the drawing row by row.
    void MakePage(bool isPrinted) override
    {
        // With three columns, page 4 is row 1, column 1, all counted from 0.
        const int row = mPage / mColumns, column = mPage % mColumns;
        ++mPage;
        if (!isPrinted)
            return;
        mPaper.Paint([&](HDC dc, double dotsPerInch) {
            const SIZE page = mPaper.PaperSize();
            const auto toDots = [dotsPerInch](int twips) { return static_cast<int>(twips * dotsPerInch / 1440); };
            // The rectangle holds the whole drawing as seen from this sheet, so its corner is
            // negative beyond the first row or column. In column 1 of paper 11906 wide, at 600
            // dots per inch, the left edge is -4960.
            const RECT all{toDots(-column * page.cx), toDots(-row * page.cy), toDots(mWidth - column * page.cx),
                           toDots(mHeight - row * page.cy)};
            PlayEnhMetaFile(dc, mFile, &all);
            // Drawn after the metafile, so that the drawing doesn't cover it. A single sheet needs
            // no label.
            if (mColumns * mRows > 1)
                DrawLabel(dc, row, column, {0, 0, toDots(page.cx), toDots(page.cy)}, dotsPerInch);
        });
    }

private:
    static constexpr int64_t kLongest = 1440 * 200; // 5 m

    void DrawLabel(HDC dc, int row, int column, RECT page, double dotsPerInch) const
    {
        LOGFONT description;
        // A negative height asks for the size of the characters without their leading: 8 points,
        // or -66 at 600 dots per inch.
        description.lfHeight = static_cast<LONG>(-8 * dotsPerInch / 72);
        std::u16string_view(u"Arial").copy(description.lfFaceName, 31);
        const HFONT font = CreateFontIndirect(&description);
        const HGDIOBJ former = SelectObject(dc, font);
        SetTextColor(dc, 0xA0A0A0);
        SetBkMode(dc, TRANSPARENT);
        C_StringU label;
        // Row before column, counted from 1: the first sheet of the second row in a grid of three
        // rows and two columns reads "2/3 : 1/2".
        label.Format(u"%i/%i : %i/%i", row + 1, mRows, column + 1, mColumns);
        DrawText(dc, label.GetText(), -1, &page, DT_SINGLELINE | DT_RIGHT | DT_BOTTOM);
        // A font must not be deleted while a device context uses it, so the former one goes back
        // first.
        SelectObject(dc, former);
        DeleteObject(font);
    }

    PrintDocument& mPaper;
    const HENHMETAFILE mFile;
    int mWidth = 0; // in twips
    int mHeight = 0;
    int mColumns = 1;
    int mRows = 1;
    int mPage = 0;
};

} // namespace

bool PrintMetafile(S_PrintJob& job, const C_StringA& bytes, HWND owner)
{
    const HENHMETAFILE file = SetEnhMetaFileBits(static_cast<UINT>(bytes.GetByteLength()),
                                                 reinterpret_cast<const BYTE*>(bytes.GetDataBytes()));
    // Bytes that are no metafile end here, before any dialog, and leave no text in job.failure.
    if (!file)
        return false;
    job.title = u"Quarn.Kelvane EMF printout";
    // If the named printer is missing, the job fails with a note instead of asking the user for
    // another.
    job.mustFindPrinter = true;
    const bool isPrinted =
        Print(job, owner, [file](PrintDocument& paper) { return std::make_unique<C_MetafilePages>(paper, file); });
    DeleteEnhMetaFile(file);
    return isPrinted;
}

} // namespace client
