/*
 * Converts a Value to and from the byte layout in which components and databases exchange it. A
 * value travels as a header with type, element count and kind, then its payload, then a closing
 * number. WriteValue and the pair ReadNested and ReadPayload keep the same order of fields, so a
 * change on one side needs the same change on the other. Lists recurse: an element is again a
 * complete value with its own header.
 */
#include "sample/values.h"

#include "base/text/string_u.h"

#include "platform/system/code_pages.h"

namespace sample {

namespace {

// The numbers that are sent for each kind.
enum Kind : int32_t {
    kNumber = 1,
    kText = 2,
    kDate = 3,
    kCurrency = 4,
    kObject = 5,
    kArray = 6,
    kEmpty = 7,
    kFont = 8,
    kBytes = 9
};
constexpr int32_t kNotSet = INT32_MIN;
constexpr uint16_t kAnyType = 1;
constexpr uint16_t kArrayOfAny = 0x200C;
// Bounds the recursion between ReadPayload and ReadNested: the elements of a list at this depth
// are not read, and that list comes back empty.
constexpr int kDeepest = 20;

Value ReadNested(C_Buffer& reader, int depth);

// The count matters for lists alone. An unknown kind reads nothing and gives an empty value.
Value ReadPayload(C_Buffer& reader, int32_t kind, int32_t count, int depth)
{
    double number = 0;
    int64_t amount = 0;
    C_StringU text;
    client::C_StringA bytes;
    switch (kind) {
    case kNumber:
    case kDate: reader.ReadDouble(number); return number;
    // Amounts travel as whole ten-thousandths: 12500 becomes 1.25.
    case kCurrency: reader.ReadInt64(amount); return static_cast<double>(amount) / 10000;
    case kText: reader.ReadStringU(text); return platform::Utf8FromWide(text.GetView());
    case kObject: return Value::Object{reader.ReadInt32Or(0)};
    case kFont:
        reader.ReadStringU(text);
        // Read to move past the number behind the font's name; the value itself is dropped.
        reader.ReadInt32Or(0);
        return platform::Utf8FromWide(text.GetView());
    case kBytes:
        reader.ReadBlobA(bytes);
        return Bytes{std::string(bytes.GetDataBytes(), static_cast<size_t>(bytes.GetByteLength()))};
    case kArray: {
        std::vector<Value> elements;
        // The count comes from the data, so the end of the record also stops the loop. A negative
        // count gives an empty list.
        while (count-- > 0 && depth < kDeepest && !reader.IsRecordUsedUp())
            elements.push_back(ReadNested(reader, depth + 1));
        Value list;
        list.content = std::move(elements);
        return list;
    }
    default: return {};
    }
}

Value ReadNested(C_Buffer& reader, int depth)
{
    reader.ReadInt16Or(0); // the type
    reader.ReadInt32Or(0);
    reader.ReadInt32Or(0); // the first index
    // Read in a statement of its own because the order in which arguments are evaluated is
    // unspecified, and the count precedes the kind in the data.
    const int32_t count = reader.ReadInt32Or(0);
    Value value = ReadPayload(reader, reader.ReadInt32Or(0), count, depth);
    reader.ReadInt32Or(0); // flags
    return value;
}

} // namespace

Value::Value(std::string text)
{
    // Bytes that are not valid UTF-8 do not survive the way to wide characters and back, so a
    // difference shows that the content must be kept as bytes.
    if (platform::Utf8FromWide(platform::WideFromUtf8(text)) == text)
        content = std::move(text);
    else
        content = Bytes{std::move(text)};
}

double Value::Number() const
{
    if (const auto* whole = std::get_if<int64_t>(&content))
        return static_cast<double>(*whole);
    const auto* number = std::get_if<double>(&content);
    return number ? *number : 0;
}

std::string Value::Text() const
{
    if (const auto* text = std::get_if<std::string>(&content))
        return *text;
    if (const auto* bytes = std::get_if<Bytes>(&content))
        return bytes->content;
    if (const auto* number = std::get_if<double>(&content))
        return TextOf(*number);
    if (const auto* whole = std::get_if<int64_t>(&content))
        return std::to_string(*whole);
    std::string joined;
    if (const auto* elements = std::get_if<std::vector<Value>>(&content)) {
        for (const Value& element : *elements)
            joined += (joined.empty() ? "" : ", ") + element.Text();
    }
    return joined;
}

void WriteValue(C_Buffer& buffer, const Value& value)
{
    const auto* elements = std::get_if<std::vector<Value>>(&value.content);
    // Indexed by the position of the alternative in Value::content, so both must keep the same
    // order. Both double and int64_t go out as kNumber, and a whole number therefore comes back as
    // a double.
    constexpr int32_t kKinds[] = {kEmpty, kNumber, kNumber, kText, kBytes, kObject, kArray};
    buffer.WriteInt16(elements ? kArrayOfAny : kAnyType);
    buffer.WriteInt32(0);
    buffer.WriteInt32(0);
    buffer.WriteInt32(elements ? static_cast<int32_t>(elements->size()) : 0);
    buffer.WriteInt32(kKinds[value.content.index()]);
    if (kKinds[value.content.index()] == kNumber)
        buffer.WriteDouble(value.Number());
    else if (const auto* bytes = std::get_if<Bytes>(&value.content))
        buffer.WriteBlobA(
            client::C_StringA::FromBytes(bytes->content.data(), static_cast<int32_t>(bytes->content.size())));
    else if (const auto* text = std::get_if<std::string>(&value.content))
        buffer.WriteStringU(Text(*text));
    else if (const auto* object = std::get_if<Value::Object>(&value.content))
        buffer.WriteInt32(object->id);
    else if (elements)
        for (const Value& element : *elements)
            WriteValue(buffer, element);
    buffer.WriteInt32(kNotSet);
}

Value ReadValue(C_Buffer& reader)
{
    return ReadNested(reader, 0);
}

} // namespace sample
