// The pictures that random servers have: small and wide ones, one that moves, and one that is drawn by commands.
#pragma once

#include "sample/box_picture.h"
#include "sample/commands.h"
#include "sample/cup_picture.h"

#include "platform/draw/metafile.h"

namespace any {

// Their numbers. -1 is none, and the client never gets 0, 9, 11 and 99.
inline constexpr int32_t kPictures[] = {-1, 0, 3, 5, 7, 9, 11, 14, 99};

// A square that is green, red and blue, for a tenth of a second each, as a GIF file.
inline std::vector<uint8_t> DrawMovingSquare()
{
    std::vector<uint8_t> file = {'G', 'I', 'F', '8', '9', 'a', 16,  0,   16,  0,   0,   0, 0, 0x21, 0xFF, 11,
                                 'N', 'E', 'T', 'S', 'C', 'A', 'P', 'E', '2', '.', '0', 3, 1, 0,    0,    0};
    for (const int colour : {1, 0, 2}) {
        file.insert(file.end(), {0x21, 0xF9, 4, 0, 10, 0, 0, 0, 0x2C, 0, 0, 0, 0, 16, 0, 16, 0, 0x80});
        for (int i = 0; i < 6; ++i)
            file.push_back(i == colour ? 0xC0 : 0);
        file.insert(file.end(),
                    {2, 14, 0x84, 0x8F, 0xA9, 0xCB, 0xED, 15, 0xA3, 0x9C, 0xB4, 0xDA, 0x8B, 0xB3, 0x3E, 5, 0});
    }
    file.push_back(';');
    return file;
}

// An ellipse in a frame, as an enhanced metafile.
inline std::vector<uint8_t> DrawMetafile(int width, int height)
{
    constexpr struct
    {
        uint32_t type, size;
    } kRectangle{43, 24}, kEllipse{42, 24};
    constexpr uint32_t kEnd[] = {14, 20, 0, 16, 20};
    const platform::RECT frame{0, 0, width - 1, height - 1}, inside{4, 4, width - 5, height - 5};
    platform::ENHMETAHEADER header;
    header.rclBounds = frame;
    header.rclFrame = {0, 0, width * 2646 / 100, height * 2646 / 100};
    header.nBytes = header.nSize + kRectangle.size + kEllipse.size + sizeof kEnd;
    header.nRecords = 4;
    header.nHandles = 1;
    header.szlDevice = {1000, 1000};
    header.szlMillimeters = {265, 265};
    std::vector<uint8_t> file;
    const auto add = [&file](const auto&... parts) {
        (file.insert(file.end(), reinterpret_cast<const uint8_t*>(&parts),
                     reinterpret_cast<const uint8_t*>(&parts) + sizeof parts),
         ...);
    };
    add(header, kRectangle, frame, kEllipse, inside, kEnd);
    return file;
}

inline void SendPictures(sample::Commands& commands)
{
    commands.Image(3, "Box", sample::DrawBox(0x80C0F0))
        .Image(5, "Wide", DrawMetafile(120, 24))
        .Image(7, "Cup", sample::DrawCup(0x8B4513))
        .Image(14, "Lamp", DrawMovingSquare());
}

} // namespace any
