// Takes the client's packages apart into events. Records have no lengths, some codes bring other fields from other
// kinds of elements, and much is said as the difference to what both sides have: so it remembers the client's elements.
#pragma once

#include "sample/events.h"
#include "sample/languages.h"
#include "sample/record.h"

#include "base/records/difference_arrays.h"

#include <map>
#include <optional>
#include <span>

namespace sample {

// The fields of one event. i: 32 bits, k: the same, counted from 1, b: 16 bits, c: 8 bits, v: numbers behind their
// count, d: a double, V: values of a component, t: a text with its kind, a: a narrow one, B: bytes, R: a document, D: a
// date (packed, as C_Date::ToPacked does it), T: a date and a time, P: a place and a size, or one of them, r: the only
// row that is selected, w: one among the records that the client has. Selections of which only the changes come: l, L
// without a record of its own, S of a database table, N of a graph.
//
// A field that S_Event has a name for stands alone: "i row:i column:i ii".
struct S_EventFields
{
    int32_t code;
    const char* fields;
    Happening happening = Happening::Other;
};
using EventFields = std::span<const S_EventFields>;

// What a package for the client says of one element.
struct S_ElementNews
{
    int32_t id = 0;
    std::optional<EventFields> events{}; // of a new one
    int32_t table = 0;                   // of a new column
    bool isRemoved = false;
    bool hasNewValue = false;
    bool getsFocus = false;
    bool hasMenu = false; // the answer to who asked for one
    int16_t language = 0; // of the client itself, when its id is 0; without one, a message asks which one that is
    std::optional<uint32_t> attributes{}; // all of them
    // Or some of them: the record has room for all, and whoever sends it knows the others.
    uint32_t switchedOn = 0, switchedOff = 0;
    int32_t place = 0; // in the record
    S_Shared shared{};
};
using ElementNews = std::vector<S_ElementNews>;
inline S_ElementNews& AddTo(ElementNews& news, int32_t id)
{
    S_ElementNews& added = news.emplace_back();
    added.id = id;
    return added;
}

class EventReader
{
public:
    // Answers the words that the record still lacks, with their places.
    std::vector<std::pair<int32_t, uint32_t>> Learn(const ElementNews& news);
    void SetLanguage(int16_t country) { mLanguage = country; } // as the client says when it comes
    // The events of one package, up to the first that is not understood. Questions of the server are answered by
    // events, too.
    std::vector<S_Event> Read(const client::C_Buffer& body);

private:
    struct S_Known
    {
        EventFields events;
        uint32_t attributes = 0;
        int32_t table = 0; // of a column
        std::vector<int32_t> columns;
        std::vector<int32_t> nodes;
        // As client and server both have them.
        std::vector<std::string> entries;
        client::C_IntDifferenceArray selection;
        std::string document;
        int32_t firstRecord = 0;
    };

    uint32_t Switch(S_Known& known, const S_ElementNews& news);
    void NameNodes(S_Event& event);
    std::vector<S_Event> ReadRecords(client::C_Buffer& reader);
    std::vector<S_Event> Repeat(std::vector<S_Event> events);
    void ReadFields(const char* fields, client::C_Buffer& reader, S_Event& event);
    int64_t ReadField(char kind, client::C_Buffer& reader, S_Event& event);

    std::map<int32_t, S_Known> mElements;
    int16_t mLanguage = kEnglish;
    // What fields told last; and of those, what the server would not have, so that the focus went back. The client
    // tells a value once, but people may leave it there again.
    std::map<int32_t, S_Event> mValues, mRefused;
};

// The mouse buttons and keys that the package says are down; those of before where it says nothing.
int32_t ReadInputState(const client::C_Buffer& body, int32_t before);

} // namespace sample
