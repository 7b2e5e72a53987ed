// A small surface with a context, whose pixels can be compared as rows of letters.
#pragma once

#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/draw/surface.h"
#include "platform/draw/text.h"

#include <map>
#include <string>
#include <vector>

namespace platform {

class Canvas
{
public:
    Canvas(int width, int height, COLORREF ground = 0xFFFFFF)
        : surface(std::make_shared<Surface>(width, height))
        , dc(CreateSurfaceDC(surface, {}, surface->Rect()))
    {
        Fill(surface->Rect(), ground);
    }
    ~Canvas() { DeleteDC(dc); }
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    void Fill(const RECT& rect, COLORREF colour)
    {
        const HBRUSH brush = CreateSolidBrush(colour);
        FillRect(dc, &rect, brush);
        DeleteObject(brush);
    }

    // One letter for each pixel: "." white, "#" black, "R", "G", "B" the pure colours, "?" any other.
    std::vector<std::string> Rows() const
    {
        const std::map<uint32_t, char> letters = {
            {0xFFFFFF, '.'}, {0, '#'}, {0xFF0000, 'R'}, {0x00FF00, 'G'}, {0x0000FF, 'B'}};
        std::vector<std::string> rows;
        for (int y = 0; y < surface->Height(); ++y) {
            std::string row;
            for (int x = 0; x < surface->Width(); ++x) {
                const auto letter = letters.find(surface->Pixels(y)[x] & 0xFFFFFF);
                row += letter == letters.end() ? '?' : letter->second;
            }
            rows.push_back(row);
        }
        return rows;
    }

    // The smallest rectangle around all pixels that are not white.
    RECT Inked() const
    {
        RECT inked;
        for (int y = 0; y < surface->Height(); ++y)
            for (int x = 0; x < surface->Width(); ++x)
                if ((surface->Pixels(y)[x] & 0xFFFFFF) != 0xFFFFFF)
                    inked = Bounds(inked, {x, y, x + 1, y + 1});
        return inked;
    }

    std::shared_ptr<Surface> surface;
    HDC dc;
};

using Rows = std::vector<std::string>;

inline constexpr COLORREF kRed = RGB(255, 0, 0);
inline constexpr COLORREF kGreen = RGB(0, 255, 0);
inline constexpr COLORREF kBlue = RGB(0, 0, 255);

} // namespace platform
