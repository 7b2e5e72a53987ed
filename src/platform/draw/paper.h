// Texts that go onto paper stay texts: sharp at any size, and found by whoever searches the file.
//
// While one of these lives, the surface gets everything but its texts, which are kept for the printer.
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
    std::vector<int> advances; // of each unit; empty when the letters shape each other
    LOGFONT font;
    int size = 0; // of the em square, in pixels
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
