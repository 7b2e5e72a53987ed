/*
 * Turns texts, numbers and dates into the forms that records take, and writes groups of fields
 * that several records share. The writers only append, so the order of the calls is the order of
 * the fields.
 */
#include "sample/record.h"

#include "base/records/archived_values.h"
#include "platform/system/code_pages.h"

#include <charconv>
#include <cmath>

namespace sample {

using namespace client;

C_StringU Text(std::string_view utf8)
{
    return C_StringU(std::u16string_view(WideFromUtf8(utf8)));
}

std::string Plain(std::string_view text)
{
    std::string plain;
    // "A & B" becomes "A && B"; other characters are copied once.
    for (const char character : text)
        plain.append(character == '&' ? 2 : 1, character);
    return plain;
}

std::string TextOf(double number)
{
    char digits[400]; // enough for any number without an exponent
    // Replaces a NaN with the positive one, since to_chars writes "-nan" when the sign bit is set.
    const double value = std::isnan(number) ? std::nan("") : number;
    return {digits, std::to_chars(digits, std::end(digits), value, std::chars_format::fixed).ptr};
}

double PackDate(const C_DateTime& date)
{
    return date.IsEmpty() ? std::nan("") : date.ToDouble(false);
}

void WriteText(C_Buffer& buffer, std::string_view utf8)
{
    buffer.WriteStringAutoU(Text(utf8), true);
}

void WriteInt32s(C_Buffer& buffer, std::initializer_list<int32_t> values)
{
    for (const int32_t value : values)
        buffer.WriteInt32(value);
}

void WriteContainerFields(C_Buffer& buffer, int32_t designWidth, int32_t designHeight, int32_t bars)
{
    WriteInt32s(buffer, {designWidth, designHeight, bars, 0});
    buffer.WriteInt16(0);
    buffer.WriteInt16(0);
}

void WriteEmptyStyleSheet(C_Buffer& buffer)
{
    C_FLib__StyleSheet().WriteNested(buffer);
}

void Append(C_Buffer& target, const C_Buffer& values)
{
    // The length includes the buffer's own header, which must not land among the target's fields.
    // A buffer without values adds nothing.
    if (const int32_t length = values.GetDataLength() - int32_t{C_Buffer::kHeader}; length > 0)
        target.WriteBytes(values.GetData() + C_Buffer::kHeader, length);
}

} // namespace sample
