// Texts that are printed stay texts: they are sharp at any size, and a search in the file finds them.
//
// While a PaperTexts exists, everything but texts is drawn on its surface; the texts are kept for the printer.
#pragma once

#include "platform/draw/text.h"

#include <string>
#include <vector>

namespace platform {

class Surface;

struct PaperText
{
    std::u16string text;
    int x = 0; // on the baseline, in pixels of the surface
    int y = 0;
    std::vector<int> advances; // of each UTF-16 unit; empty for a shaped text
    LOGFONT font;
    int size = 0;   // height of the em square, in pixels
    int across = 0; // its width
    COLORREF colour = 0;
};

class PaperTexts
{
public:
    explicit PaperTexts(const Surface& surface);
    ~PaperTexts();
    PaperTexts(const PaperTexts&) = delete;
    PaperTexts& operator=(const PaperTexts&) = delete;

    std::vector<PaperText> texts;

    static PaperTexts* Of(const Surface* surface); // of the calling thread; null for screens and pictures

private:
    const Surface* const mSurface;
    PaperTexts* const mFormer;
};

} // namespace platform
