// Pages for a printer or a file. They are drawn as PDF, so that texts stay texts.
//
// Lengths are in twips, 1440 to the inch, from the top left corner of the paper.
#pragma once

#include "platform/print/archive_pdf.h"
#include "platform/print/printers.h"

#include <functional>
#include <memory>

namespace platform {

class PaperTexts;

class PrintDocument
{
public:
    // Where the pages go: to a printer, or into a file when there is a path.
    PrintDocument(const Printer& printer, std::u16string_view file);
    ~PrintDocument(); // gives up what was not ended
    PrintDocument(const PrintDocument&) = delete;
    PrintDocument& operator=(const PrintDocument&) = delete;

    // Of a file, before it starts.
    void SetArchive(const ArchivePdf& archive) { mArchive = archive; }

    // These fail with the last error set.
    bool Start(std::u16string_view title);
    bool EndPage();
    bool End(); // only now does a printer hear of it

    void SetPaperSource(int source); // from the next page on
    void SetCopies(int copies, bool collates);
    SIZE PaperSize() const;
    void SetFont(const char* family, int height);

    int TextWidth(std::u16string_view text) const;
    int LineHeight() const;
    void TextOut(int x, int y, std::u16string_view text); // y is the top of the line

    // For whoever reads the file on a screen: headings to go to, by level from 0, and links. Of the page being made.
    void AddBookmark(std::u16string_view title, int level, int y);
    void AddLink(const RECT& place, std::u16string_view target);

    // Of the page that comes next, in twips; otherwise it is the printer's.
    void SetPaperSize(SIZE size);
    // What paints on screens can paint a page, too. Its texts stay texts, everything else becomes a picture.
    void Paint(const std::function<void(HDC dc, double dotsPerInch)>& paint);
    // Meanwhile: the texts that come next are one part of the document, "P" or "H1", for whoever has it read out.
    void BeginPart(std::string_view kind);

private:
    bool Archive() const;

    struct Drawing;

    const Printer mPrinter;
    const std::u16string mFile;
    std::u16string mTitle;
    struct Sheet
    {
        int source = 0;
        SIZE paper; // as the printer has it
        bool operator==(const Sheet&) const = default;
    };
    SIZE FindPaper() const; // of the page being made

    std::vector<Sheet> mSheets; // of each page
    int mSource = kAutomaticSource;
    int mCopies = 1;
    bool mCollates = true;
    SIZE mPage; // 0: the printer's
    ArchivePdf mArchive;
    const PaperTexts* mTexts = nullptr;                 // of the page that is painted
    std::vector<std::pair<size_t, std::string>> mParts; // from which of them on
    std::unique_ptr<Drawing> mDrawing;
};

} // namespace platform
