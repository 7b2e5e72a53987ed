// The small values that client and server share: rectangles, form sizes, style sheets, font cache entries, graphics.
#pragma once

#include "base/records/difference_arrays.h"
#include "base/records/rect4.h"

#include <memory>

namespace client {

// Written as four int32 values. It closes no record.
class C_Rect : public C_ArchivObject, public S_Rect4
{
public:
    C_Rect() = default;
    C_Rect(int32_t l, int32_t t, int32_t r, int32_t b)
        : S_Rect4{l, t, r, b}
    {
    }
    C_Rect(const S_Rect4& rectangle)
        : S_Rect4(rectangle)
    {
    }

    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;
};

// An id and the text of a font. It closes no record.
class C_FLib__FontCacheEntry : public C_MultiString, public C_LibID, public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;
};

// A value, and the copy that the other side has.
template <class T> struct T_Sent
{
    T value{};
    T sent{};
    bool changed = false;

    void Set(const T& next)
    {
        value = next;
        changed = !(value == sent);
    }

    // Called after the value was sent or received, when both sides have it.
    void Settle()
    {
        sent = value;
        changed = false;
    }
};

// Where a form is: the rectangles of its content and of its whole window, each as x, y, width and height. The flags say
// which of the two gives the position and which the size. It closes no record.
class C_FLib__FormSize : public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    T_Sent<S_Rect4> contentRect;
    T_Sent<S_Rect4> windowRect{{-1, -1, -1, -1}, {}, false};
    bool positionIsContent = false;
    bool sizeIsContent = true;
};

// Closes a record of its own.
class C_FLib__StyleSheet : public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    C_GrafikIDDifferenceArray graphicsA;
    C_GrafikIDDifferenceArray graphicsB;
    C_IntDifferenceArray values;
    T_Sent<int16_t> valueA{-1, -1, false};
    T_Sent<int16_t> valueB{-1, -1, false};
};

// One graphic as the server sends it: an image value, or the bytes of a file. It closes no record.
class C_FLib__GrafikSignature : public C_ArchivObject, public C_FLib__GrafikID
{
public:
    enum DataKind : int32_t { kNone = 0, kImageValue = 1, kRawBytes = 2 };

    bool Write(C_Buffer&) override { return true; } // the client sends none
    bool Read(C_Buffer& buffer) override;

    C_StringA name;
    int32_t dataKind = kNone;
    C_StringA rawData;
    std::unique_ptr<C_ArchivObject> representation;
    int32_t sizeA = -1;
    int32_t sizeB = -1;

protected:
    // Creates an empty image value, which can then read itself.
    virtual std::unique_ptr<C_ArchivObject> CreateRepresentation() const = 0;
};

// True when the client presents itself to the server as the HTML5 client, whose server texts have two more sizes.
extern bool g_Html5Emulation;

// Bits above the key in a shortcut's code.
inline constexpr uint32_t kKeyCtrl = 0x10000;
inline constexpr uint32_t kKeyAlt = 0x20000;
inline constexpr uint32_t kKeyShift = 0x40000;
inline constexpr uint32_t kKeyAnyCharacter = 0xFFFD;
inline constexpr uint32_t kKeyMenuDelete = 0xFFFE;
inline constexpr uint32_t kKeyAny = 0xFFFF;

// Returns a text like "<SHIFT><CTRL>[F1]".
C_StringU FormatKeyName(uint32_t keyCode, char16_t character);

} // namespace client
