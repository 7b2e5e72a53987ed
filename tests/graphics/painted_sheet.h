// A small surface to draw on, half of it dark, whose pixels belong to an outcome.
#pragma once

#include "tests/outcomes.h"

#include "graphics/drawing/frames.h"
#include "graphics/drawing/offscreen.h"

#include <vector>

namespace client {

class C_PaintedSheet : public C_OffscreenDC
{
public:
    explicit C_PaintedSheet(int width = 40, int height = 30)
    {
        CreateDrawingSurface(width, height);
        Fill(RGB(200, 210, 220));
        FillSolid(*this, width / 2, 0, width, height / 2, 0);
    }
    std::string Digest() const
    {
        std::vector<COLORREF> pixels;
        for (int y = 0; y < GetHeight(); ++y)
            for (int x = 0; x < GetWidth(); ++x)
                pixels.push_back(GetPixel(x, y));
        return DigestOf(pixels.data(), pixels.size() * sizeof pixels[0]);
    }
};

} // namespace client
