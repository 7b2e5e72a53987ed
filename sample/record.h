// Writes the fields that records are made of.
#pragma once

#include "base/records/buffer.h"
#include "base/values/date.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace sample {

using client::C_Buffer;
using client::C_StringU;

inline constexpr int32_t kNone = -1;
inline constexpr int32_t kColourNotGiven = static_cast<int32_t>(0xFC000000); // the client's own is taken

// Writes fields into a record. Some values close the record and open the next, so they are not copied from buffer to
// buffer.
using Fields = std::function<void(C_Buffer& buffer)>;

// What the client's events refer to without saying it: they bring the place of an entry, and of selections and
// documents only what changed.
struct S_Shared
{
    std::optional<std::vector<std::string>> entries{};
    std::optional<std::vector<int32_t>> selection{};
    std::optional<std::string> document{};
    std::optional<std::vector<int32_t>> nodes{}; // their keys, in the order in which the client counts them
    std::optional<int32_t> firstRecord{};        // of those that the client has of a database table
};

// What an update says about one element: its groups as bits, then their fields.
struct S_Change
{
    uint32_t groups = 0;
    Fields fields;
    S_Shared shared{};
};

C_StringU Text(std::string_view utf8);
// The shortest text that reads as the same number; "nan" for none.
std::string TextOf(double number);
double PackDate(const client::C_DateTime& date); // as lists have it; no number for an empty one
void WriteText(C_Buffer& buffer, std::string_view utf8);
void WriteInt32s(C_Buffer& buffer, std::initializer_list<int32_t> values);
// What containers begin with: the size for which their content was made, the bars that scroll it, and no snap points.
void WriteContainerFields(C_Buffer& buffer, int32_t designWidth = kNone, int32_t designHeight = kNone,
                          int32_t bars = kNone);
void WriteEmptyStyleSheet(C_Buffer& buffer);
// Joins the values of one record to another.
void Append(C_Buffer& target, const C_Buffer& values);

} // namespace sample
