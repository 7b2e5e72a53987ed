// Functions that write the fields of records.
#pragma once

#include "base/records/buffer.h"
#include "base/values/date.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace sample {

using client::C_Buffer;
using client::C_StringU;

inline constexpr int32_t kNone = -1;
inline constexpr int32_t kColourNotGiven = static_cast<int32_t>(0xFC000000); // the client uses its own colour

// Writes fields into a record. It is a function and not a buffer, since some values end the record and begin a new one,
// and can't be copied from buffer to buffer.
using Fields = std::function<void(C_Buffer& buffer)>;

struct S_Change;

// A node of a tree as it is sent.
struct S_SentNode
{
    static constexpr uint32_t kOpen = 0x4000000;
    int32_t key;
    std::optional<bool> isOpen; // without a value, the node stays as the user has left it
    uint32_t state = 0;         // the other bits of its state
    int32_t place = 0;          // the offset of the word with all these bits, if the sender must fill it in
};

// The state that the client's events refer to. Events have only the index of an entry, and only the changes of
// selections and documents.
struct S_Shared
{
    std::optional<std::vector<std::string>> entries{};
    std::optional<std::vector<int32_t>> selection{};
    std::optional<std::string> document{};
    std::shared_ptr<std::vector<S_SentNode>> nodes{}; // in the client's order
    std::optional<int32_t> firstRecord{};             // the first record of a database table that the client has loaded
    std::optional<std::vector<int32_t>> order{};      // the columns of a table, from left to right
    // For columns in which the client shows what the user has chosen only after the server has written it back.
    std::function<S_Change(int32_t row, const std::string& chosen)> writesBack{};
    std::vector<int32_t> named{}; // columns that must belong to the table
    bool isValue = false;         // the element's value, where that is not in the first group of its own
};

// A change of one element in an update: the groups of fields that it contains as bits, then the fields.
struct S_Change
{
    uint32_t groups = 0;
    Fields fields;
    S_Shared shared{};
};

C_StringU Text(std::string_view utf8);
// For captions that come from data: "Smith & Sons" as it stands. Otherwise "&" marks the access key behind it.
std::string Plain(std::string_view text);
// The shortest text that gives the same number when it is read; "nan" for no number.
std::string TextOf(double number);
double PackDate(const client::C_DateTime& date); // for lists; an empty date gives NaN
void WriteText(C_Buffer& buffer, std::string_view utf8);
void WriteInt32s(C_Buffer& buffer, std::initializer_list<int32_t> values);
// The first fields of containers: the size for which their content was made, the scroll bars, and no snap points.
void WriteContainerFields(C_Buffer& buffer, int32_t designWidth = kNone, int32_t designHeight = kNone,
                          int32_t bars = kNone);
void WriteEmptyStyleSheet(C_Buffer& buffer);
// Appends the values of one record to another.
void Append(C_Buffer& target, const C_Buffer& values);

} // namespace sample
