#include "sample/record.h"

#include "base/records/archived_values.h"
#include "platform/system/code_pages.h"

namespace sample {

using namespace client;

C_StringU Text(std::string_view utf8)
{
    return C_StringU(std::u16string_view(WideFromUtf8(utf8)));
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

void WriteDifferences(C_Buffer& buffer, const std::vector<int32_t>& values)
{
    C_IntDifferenceArray array;
    for (size_t i = 0; i < values.size(); ++i)
        array.SetAt(static_cast<int32_t>(i), ~values[i]); // nobody knows what the client has
    for (size_t i = 0; i < values.size(); ++i)
        array.SetAt(static_cast<int32_t>(i), values[i]);
    array.SetCount(static_cast<int32_t>(values.size())); // zeros at the end are no difference
    array.Write(buffer);
}

void WriteDifferences(C_Buffer& buffer, const std::vector<double>& values)
{
    C_DoubleDifferenceArray array;
    for (size_t i = 0; i < values.size(); ++i)
        array.SetAt(static_cast<int32_t>(i), values[i]);
    array.SetCount(static_cast<int32_t>(values.size()));
    array.Write(buffer);
}

void WriteDifferences(C_Buffer& buffer, const std::vector<std::string>& texts)
{
    C_DifferenceMultiStringArray array;
    for (size_t i = 0; i < texts.size(); ++i)
        array.SetAt(static_cast<int32_t>(i), Text(texts[i]));
    array.Write(buffer);
}

void Append(C_Buffer& target, const C_Buffer& values)
{
    if (const int32_t length = values.GetDataLength() - int32_t{C_Buffer::kHeader}; length > 0)
        target.WriteBytes(values.GetData() + C_Buffer::kHeader, length);
}

} // namespace sample
