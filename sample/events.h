// What the client tells the server, taken apart into values.
#pragma once

#include "sample/keys.h"

#include "base/records/buffer.h"

#include <cstdlib>
#include <map>
#include <ostream>
#include <span>
#include <string>
#include <vector>

namespace sample {

struct S_Event
{
    int32_t form = 0;
    int32_t element = 0;
    int32_t code = 0; // client::COM_...
    std::vector<int64_t> numbers;
    std::vector<std::string> texts;

    bool IsClick(int32_t id) const; // on a button, a check box or a radio button
    bool IsMenuItem(int32_t item) const;
    bool IsValueOf(int32_t id) const;    // GetText: what somebody typed into the field
    bool IsCellOf(int32_t column) const; // GetNumber: the row; GetText, GetDouble: what somebody entered
    bool IsShortcut(Key key) const;
    bool IsMenuRequest() const;  // Update::Menu answers it
    bool IsCloseRequest() const; // somebody closes the form: the server does it, or not
    bool IsAnswer(int32_t request, int32_t answer) const;

    // What is not there is -1, and an empty text.
    int64_t GetNumber(size_t index = 0) const { return index < numbers.size() ? numbers[index] : -1; }
    std::string GetText(size_t index = 0) const { return index < texts.size() ? texts[index] : std::string(); }
    double GetDouble() const { return std::strtod(GetText().c_str(), nullptr); } // the value of a number field

    friend bool operator==(const S_Event&, const S_Event&) = default;
    friend std::ostream& operator<<(std::ostream& out, const S_Event& event);
};

// The fields of one event. i: 32 bits, b: 16 bits, c: 8 bits, v: numbers behind their count, l: how many there are in a
// list of which only the changes come, d: a double, V: values of a component, t: a text with its kind, B: bytes, R: a
// document, D: a date (packed, as C_Date::ToPacked does it), T: a date and a time, P: a place and a size, or one of
// them.
struct S_EventFields
{
    int32_t code;
    const char* fields;
};
using EventFields = std::span<const S_EventFields>;

// Records have no lengths, and some codes bring other fields from other kinds of elements.
using ElementEvents = std::map<int32_t, EventFields>;

// The events of one package body, up to the first that is not understood. Questions of the server are answered by
// events, too.
std::vector<S_Event> ReadEvents(const client::C_Buffer& body, const ElementEvents& elements);

// The mouse buttons and keys that the package says are down; those of before where it says nothing.
int32_t ReadInputState(const client::C_Buffer& body, int32_t before);

} // namespace sample
