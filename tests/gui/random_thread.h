// A connection's thread without a connection: it has the client's own pictures, and some that a server could have sent.
#pragma once

#include "tests/dice.h"

#include "base/records/buffer.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/fonts.h"
#include "gui/thread_resources.h"
#include "resources/pictures.h"

namespace client {

// Gives widgets their pictures, font and language with no server behind them. The constructor
// draws four small images, encodes them as PNG into an update record and passes that to the
// graphic cache. From then on the getters serve widgets from this cache, so each id used in a
// scene depends on what the constructor put there.
class C_PictureThread : public C_Gui__ThreadIcons
{
public:
    static constexpr int32_t kPictures = 4; // with the ids from 100 on: 16, 12, 32 and 48 pixels wide

    C_PictureThread()
    {
        RegisterPictures();
        C_Buffer update;
        update.WriteInt32(kPictures);
        for (int32_t i = 0; i < kPictures; ++i) {
            constexpr int32_t kWidths[kPictures] = {16, 12, 32, 48};
            // Sizes are 16x16, 12x10, 32x28 and 48x42, each filled with the grey 60 * i that then
            // becomes transparent. The block in rows 2 to 8 stays visible and fits even the 10
            // rows of the second picture.
            C_RawImage image(kWidths[i], kWidths[i] - 2 * i, static_cast<uint8_t>(60 * i));
            for (int32_t y = 2; y < 9; ++y)
                for (int32_t x = 1; x < 8 + i; ++x)
                    image.Row(y)[3 * x + i % 3] = 255;
            image.SetTransparentColour(static_cast<uint8_t>(60 * i), static_cast<uint8_t>(60 * i),
                                       static_cast<uint8_t>(60 * i));
            std::vector<uint8_t> file;
            image.WritePng(file);
            update.WriteInt32(100 + i);
            update.WriteStringA(std::to_string(i).c_str());
            update.WriteInt32(C_FLib__GrafikSignature::kRawBytes);
            update.WriteBoolByte(true);
            update.WriteBlobA(C_StringA::FromBytes(file.data(), static_cast<int32_t>(file.size())));
        }
        update.WriteInt32(0);
        C_Buffer record = update;
        mGraphics.UpdateCache(record);
    }
    C_Fe__GrafikCache& GetGraphicTable() override { return mGraphics; }
    HFONT GetFontById(uint16_t) override { return C_Font("Arial", 9).GetFont(); }
    uint16_t GetLanguage() override { return 44; }

    // Two of the six ids, -1 and 0, lie outside the range that the constructor fills.
    static int32_t AnyId(Dice& dice) { return dice.Pick(std::initializer_list<int32_t>{-1, 0, 100, 101, 102, 103}); }
    // Null for some.
    C_GDIImage* GetAny(Dice& dice) { return mGraphics.GetImageRepresentation(AnyId(dice)); }

private:
    C_Fe__GrafikCache mGraphics;
};

} // namespace client
