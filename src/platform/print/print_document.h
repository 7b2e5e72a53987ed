// Draws pages for a printer or a file. They are drawn as PDF, so that texts can be searched and copied.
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
    // The pages go into a file when there is a path, otherwise to the printer.
    PrintDocument(const Printer& printer, std::u16string_view file);
    ~PrintDocument(); // drops a document that was not ended
    PrintDocument(const PrintDocument&) = delete;
    PrintDocument& operator=(const PrintDocument&) = delete;

    // Only for files; to be called before Start.
    void SetArchive(const ArchivePdf& archive) { mArchive = archive; }

    // These fail with the last error set.
    bool Start(std::u16string_view title);
    bool EndPage();
    bool End(); // only now are the pages sent to the printer
    // What the print server said when End failed; may be empty.
    const std::u16string& GetRefusal() const { return mRefusal; }

    void SetPaperSource(int source); // from the next page on
    void SetCopies(int copies, bool collates);
    SIZE PaperSize() const;
    void SetFont(const char* family, int height);

    int TextWidth(std::u16string_view text) const;
    int LineHeight() const;
    void TextOut(int x, int y, std::u16string_view text); // y is the top of the line

    // Bookmarks, whose levels begin at 0, and links on the current page, for reading the file on a screen.
    void AddBookmark(std::u16string_view title, int level, int y);
    void AddLink(const RECT& place, std::u16string_view target);

    // The size of the next page, in twips. Without it a page has the size of the printer's paper.
    void SetPaperSize(SIZE size);
    // Paints a page with code that can also paint on screens. Its texts are written as texts, everything else becomes a
    // picture.
    void Paint(const std::function<void(HDC dc, double dotsPerInch)>& paint);
    // To be called while Paint runs. The texts that follow are one part of the document, such as "P" or "H1".
    // Screen readers need these parts.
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
        SIZE paper; // size of the printer's paper; 0: unknown
        bool operator==(const Sheet&) const = default;
    };
    SIZE FindPaper() const; // for the current page

    std::vector<Sheet> mSheets; // one for each page
    int mSource = kAutomaticSource;
    int mCopies = 1;
    bool mCollates = true;
    SIZE mPage; // size of the current page; 0: that of the printer's paper
    ArchivePdf mArchive;
    std::u16string mRefusal;
    const PaperTexts* mTexts = nullptr;                 // texts of the page that Paint is painting
    std::vector<std::pair<size_t, std::string>> mParts; // for each part: the number of its first text, and its kind
    std::unique_ptr<Drawing> mDrawing;
};

} // namespace platform
