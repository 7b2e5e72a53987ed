// Draws documents: on the screen at any size, on paper, into pictures.
#pragma once

#include "graphics/gdi/owned.h"
#include "rich_text/layout.h"
#include "rich_text/measures.h"

#include <functional>
#include <span>

namespace client {

struct S_PaintOptions
{
    std::vector<S_TextRange> selection; // several parts if the selection consists of cells
    COLORREF selectionColour = 0;
    COLORREF selectedTextColour = 0xFFFFFF;
    COLORREF textColour = 0; // used where the document states no colour
    COLORREF protectedBackground = kAutomaticColour;
    COLORREF gapColour = 0x9C9C9C; // of the gaps between pages
    COLORREF paperBorder = kAutomaticColour;
    COLORREF linkColour = kAutomaticColour;              // automatic: as the document says
    int32_t linkStyle = -1;                              // bits of CharacterStyle; -1: as the document says
    bool showsMarks = false;                             // shows the ends of paragraphs, blanks and tabs
    bool showsGrid = true;                               // shows where cells without borders are
    std::function<void(const S_Paragraph&)> onParagraph; // called before each paragraph is painted
    // Returns the words with a mistake, as offsets in the paragraph.
    std::function<std::vector<std::pair<int32_t, int32_t>>(const S_Paragraph&)> findMistakes;

    // Links look as the server wants; without its wish they are blue and underlined, but in pages of the web as the
    // page says.
    void SetLinkLook(bool isWebPage);
};

class C_DocumentPainter
{
public:
    // `dpi` is the device's, times the zoom.
    C_DocumentPainter(HDC dc, double dpi, const S_PaintOptions& options);
    ~C_DocumentPainter();

    // Paints all that touches the clip. The document's top left corner is at this point of the device.
    void Paint(C_DocumentLayout& layout, int32_t x, int32_t y, const RECT& clip);
    // Paints one page with its headers and notes, as on paper.
    void PaintPage(C_DocumentLayout& layout, size_t page, int32_t x, int32_t y);

private:
    // How letters are painted.
    struct S_Ink
    {
        const S_CharacterFormat& format;
        S_FontMeasures font;
        COLORREF colour;
        int32_t baseline;
    };

    int32_t Pixels(int32_t twips) const;
    void Fill(int32_t left, int32_t top, int32_t right, int32_t bottom, COLORREF colour);

    // --- Pages ---

    void PaintWithoutPages(C_DocumentLayout& layout, int32_t x, int32_t y);
    void PaintPages(C_DocumentLayout& layout, int32_t x, int32_t y);
    void PaintAroundPage(const S_Page& page, int32_t widest);
    void PaintPageContent(C_DocumentLayout& layout, const S_Page& page, int32_t x, int32_t y);
    void PaintHeaders(const S_Page& page, int32_t x, int32_t y, S_LayoutContext numbers);
    void PaintPageBorders(const S_SectionFormat& section);
    void PaintLinesBetweenColumns(const S_Page& page);
    void PaintPart(const C_FlowLayout& flow, const S_PagePart& part, int32_t pageWidth, int32_t x, int32_t y);
    void PaintNotes(C_DocumentLayout& layout, std::span<const S_TextObject* const> notes, int32_t x, int32_t y,
                    const S_LayoutContext& numbers);
    void PaintStory(const C_TextDocument& document, const TextStory& story, int32_t width, int32_t x, int32_t y,
                    const S_LayoutContext* numbers);

    // --- Blocks ---

    void PaintFlow(const C_FlowLayout& flow, int32_t x, int32_t y, int32_t from, int32_t to);
    void PaintBlocks(const C_FlowLayout& flow, int32_t x, int32_t y, int32_t from, int32_t to);
    // Paints objects that belong to paragraphs between these heights: those behind the text, or those in front of it.
    void PaintPlacedObjects(const C_FlowLayout& flow, int32_t x, int32_t y, int32_t from, int32_t to,
                            bool isBehindText);
    S_TextRange FindSelected(TextPlace begin, TextPlace end) const; // the selected part of a stretch of the body
    void FrameSelected(int32_t left, int32_t top, int32_t right, int32_t bottom);

    // --- Tables and borders ---

    void PaintTable(const S_FlowBlock& block, int32_t x, int32_t y, int32_t from, int32_t to);
    void PaintCell(const S_FlowBlock& table, const S_RowLayout& row, size_t index, int32_t x, int32_t y, int32_t from,
                   int32_t to);
    void PaintGrid(const S_FlowBlock& table, const S_RowLayout& row, size_t index, int32_t x, int32_t y);
    void PaintBorders(const S_RowLayout& row, size_t index, int32_t x, int32_t y);
    static int32_t BorderWidth(const S_Border& border);
    void PaintBorder(const S_Border& border, int32_t left, int32_t top, int32_t right, int32_t bottom);

    // --- Texts ---

    void PaintParagraph(const S_FlowBlock& block, const S_FlowBlock* before, const S_FlowBlock* after, int32_t x,
                        int32_t y, int32_t from, int32_t to);
    void PaintAroundParagraph(const S_FlowBlock& block, const S_FlowBlock* before, const S_FlowBlock* after, int32_t x,
                              int32_t y, int32_t from);
    void PaintNumber(const S_ParagraphLayout& text, int32_t x, int32_t baseline);
    void PaintLine(const S_ParagraphLayout& text, const S_TextLine& line, int32_t x, int32_t y);
    void PaintStretch(const S_ParagraphLayout& text, const S_TextLine& line, const S_TextStretch& stretch,
                      const S_TextRange& selected, int32_t x, int32_t y);
    void PaintPiece(const S_ParagraphLayout& text, const S_TextLine& line, int32_t begin, int32_t end, int32_t left,
                    int32_t right, int32_t y, bool isSelected);
    void PaintParagraphEnd(const S_ParagraphLayout& text, const S_TextRange& selected, int32_t x, int32_t y);
    void PaintMistakes(const S_ParagraphLayout& text, const S_TextLine& line, int32_t x, int32_t baseline);
    COLORREF BackgroundOf(const S_CharacterFormat& format) const;
    void PaintLeftwards(const S_ParagraphLayout& text, const S_TextLine& line, const S_TextStretch& stretch, int32_t x,
                        int32_t y, int32_t selectedFrom, int32_t selectedTo);
    void PaintSignsLeftwards(const S_ParagraphLayout& text, const S_TextStretch& stretch,
                             const S_CharacterFormat& format, int32_t x, int32_t baseline, bool isSelected);
    void PaintText(const S_ParagraphLayout& text, const S_TextLine& line, int32_t begin, int32_t end,
                   const S_CharacterFormat& format, int32_t x, int32_t baseline, bool isSelected);
    int32_t PaintLetters(std::u16string_view letters, std::span<const uint16_t> widths, int32_t x, const S_Ink& ink);
    void PaintTab(const S_ParagraphFormat& paragraph, int32_t place, int32_t left, int32_t right, const S_Ink& ink);
    void PaintSign(char16_t sign, int32_t x, const S_Ink& ink);
    void PaintSmallCapitals(const S_ParagraphLayout& text, const S_TextLine& line, int32_t begin, int32_t end,
                            const S_CharacterFormat& format, int32_t x, int32_t baseline, bool isSelected);
    void PaintUnderline(const S_CharacterFormat& format, int32_t left, int32_t right, int32_t baseline,
                        COLORREF colour);
    void PaintWave(int32_t left, int32_t right, int32_t top, int32_t thick, COLORREF colour);
    void PaintFrame(const S_ParagraphLayout& text, const S_TextLine& line, int32_t begin, int32_t end, int32_t left,
                    int32_t right, int32_t baseline);
    COLORREF ColourOf(const S_CharacterFormat& format, bool isSelected) const;
    uint32_t StyleOf(const S_CharacterFormat& format) const;
    LOGFONT DescribeFont(const S_CharacterFormat& format) const;
    HFONT FindFont(const S_CharacterFormat& format);

    // --- Objects ---

    void PaintObject(const S_TextObject& object, const S_CharacterFormat& format, int32_t x, int32_t baseline,
                     int32_t width);
    void PaintShape(const S_TextObject& shape, int32_t left, int32_t top, int32_t right, int32_t bottom);
    void PaintOutline(const S_TextObject& shape, int32_t left, int32_t top, int32_t right, int32_t bottom);
    void PaintTurnedCaption(const S_TextObject& shape, int32_t left, int32_t top, int32_t right, int32_t bottom);
    void PaintBoxText(const S_TextObject& box, int32_t left, int32_t top, int32_t right, int32_t bottom);
    void PaintTurned(S_TextObject::TextDirection direction, int32_t left, int32_t top, int32_t right, int32_t bottom,
                     const std::function<void(C_DocumentPainter&)>& paint);

    HDC mDC;
    double mScale; // how many pixels a twip has
    const S_PaintOptions& mOptions;
    int32_t mX = 0; // the document's corner on the device, in pixels
    int32_t mY = 0;
    RECT mClip;
    const C_TextDocument* mDocument = nullptr;
    const S_LayoutContext* mNumbers = nullptr;
    size_t mParagraph = 0; // the one that is being painted
    bool mIsBody = false;  // the body is being painted, whose places are those of the document
    std::map<const S_CharacterFormat*, std::pair<CharacterFormatPtr, GdiObjectOwner>> mFonts;
};

} // namespace client
