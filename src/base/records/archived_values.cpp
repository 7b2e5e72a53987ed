/*
 * Moves rectangles, font entries, form sizes, style sheets and picture signatures through a
 * C_Buffer, field by field, and builds readable names for keys. Where a type has both Write and
 * Read here, the two must keep the same order of fields, so a change to one needs the same change
 * in the other. Parts that are archive values themselves go through WriteNested and ReadNested.
 */
#include "base/records/archived_values.h"

#include "base/records/buffer.h"

namespace client {

bool g_Html5Emulation = false;

bool C_Rect::Write(C_Buffer& buffer)
{
    return buffer.WriteRect(*this);
}

bool C_Rect::Read(C_Buffer& buffer)
{
    return buffer.ReadRect(*this);
}

namespace {

bool WriteSentRect(C_Buffer& buffer, T_Sent<S_Rect4>& rectangle)
{
    // Settle must come first, because `sent` is what gets written, and not `value`.
    rectangle.Settle();
    C_Rect sent(rectangle.sent);
    return sent.WriteNested(buffer);
}

void ReadSentRect(C_Buffer& buffer, T_Sent<S_Rect4>& rectangle)
{
    C_Rect read(rectangle.value);
    read.ReadNested(buffer);
    rectangle.value = read;
    rectangle.Settle();
}

} // namespace

bool C_FLib__FontCacheEntry::Write(C_Buffer& buffer)
{
    buffer.WriteInt16(GetId());
    return buffer.WriteMultiString(*this);
}

bool C_FLib__FontCacheEntry::Read(C_Buffer& buffer)
{
    int16_t id;
    // The id has no initial value, so it is only used when the read succeeded.
    if (buffer.ReadInt16(id))
        SetLibId(id);
    return buffer.ReadMultiString(*this);
}

bool C_FLib__FormSize::Write(C_Buffer& buffer)
{
    buffer.WriteBoolByte(positionIsContent);
    buffer.WriteBoolByte(sizeIsContent);
    return WriteSentRect(buffer, contentRect) && WriteSentRect(buffer, windowRect);
}

bool C_FLib__FormSize::Read(C_Buffer& buffer)
{
    buffer.ReadBool(positionIsContent);
    buffer.ReadBool(sizeIsContent);
    ReadSentRect(buffer, contentRect);
    ReadSentRect(buffer, windowRect);
    return true;
}

bool C_FLib__StyleSheet::Write(C_Buffer& buffer)
{
    graphicsA.WriteNested(buffer);
    graphicsB.WriteNested(buffer);
    values.WriteNested(buffer);
    valueA.Settle();
    buffer.WriteInt16(valueA.sent);
    valueB.Settle();
    buffer.WriteInt16(valueB.sent);
    // Ends the style sheet's own record. The parts above were written one level deeper, and Read
    // matches this call with NextRecord.
    buffer.EndRecord();
    return true;
}

bool C_FLib__StyleSheet::Read(C_Buffer& buffer)
{
    graphicsA.ReadNested(buffer);
    graphicsB.ReadNested(buffer);
    values.ReadNested(buffer);
    buffer.ReadInt16(valueA.value);
    buffer.ReadInt16(valueB.value);
    return buffer.NextRecord();
}

bool C_FLib__GrafikSignature::Read(C_Buffer& buffer)
{
    // Both stay -1 unless the emulation flag is set and the code below gets as far as reading
    // them.
    sizeA = sizeB = -1;
    int32_t id;
    if (buffer.ReadInt32(id))
        SetId(id);
    buffer.ReadStringA(name);
    buffer.ReadInt32(dataKind);
    if (dataKind == 3) // also means raw bytes
        dataKind = kRawBytes;
    if (buffer.ReadBoolOr(false)) {
        // An image clears the raw bytes, and raw bytes drop the representation, so after new data
        // of either kind only one of the two is filled.
        if (dataKind == kImageValue) {
            rawData.Clear();
            representation = CreateRepresentation();
            representation->ReadNested(buffer);
        }
        // Leaves before the sizes: they are read only after raw bytes, or when no data follows.
        if (dataKind != kRawBytes)
            return true;
        representation.reset();
        buffer.ReadBlobA(rawData);
    }
    if (g_Html5Emulation) {
        buffer.ReadInt32(sizeA);
        buffer.ReadInt32(sizeB);
    }
    return true;
}

C_StringU FormatKeyName(uint32_t keyCode, char16_t character)
{
    static constexpr struct
    {
        uint16_t key;
        const char16_t* name;
    } kNames[] = {
        {8, u"[BACKSPACE]"},  {13, u"[RETURN]"},  {27, u"[ESCAPE]"},    {32, u"[SPACE]"},  {37, u"[LEFT]"},
        {38, u"[UP]"},        {39, u"[RIGHT]"},   {40, u"[DOWN]"},      {45, u"[INSERT]"}, {46, u"[DELETE]"},
        {106, u"[MULTIPLY]"}, {107, u"[ADD]"},    {109, u"[SUBTRACT]"}, {187, u"[PLUS]"},  {188, u"[COMMA]"},
        {189, u"[MINUS]"},    {190, u"[PERIOD]"},
    };
    // The key is the low 16 bits, while the modifiers are tested on the full code. The three
    // special keys return before any modifier is added.
    const uint32_t key = keyCode & 0xFFFF;
    if (key == kKeyAnyCharacter)
        return u"[ANYCHAR]";
    if (key == kKeyMenuDelete)
        return u"[MENUDELETE]";
    if (key == kKeyAny)
        return u"[ANYKEY]";

    C_StringU text;
    if (keyCode & kKeyShift)
        text += u"<SHIFT>";
    if (keyCode & kKeyCtrl)
        text += u"<CTRL>";
    if (keyCode & kKeyAlt)
        text += u"<ALT>";
    // Names from the table go before function keys, and these before the character. With kKeyCtrl,
    // 13 gives "<CTRL>[RETURN]" whatever the character is.
    for (const auto& named : kNames)
        if (named.key == key)
            return text += named.name;
    // 112 to 135 are F1 to F24: 116 - 111 gives "[F5]". A zero character leaves "[]" for other
    // keys.
    if (key >= 112 && key <= 135)
        text.AppendFormat(u"[F%d]", static_cast<int>(key) - 111);
    else if (character)
        text.AppendFormat(u"[%c]", character);
    else
        text += u"[]";
    return text;
}

} // namespace client
