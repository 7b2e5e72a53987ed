// Splits the client's packages into events. The records have no lengths, and the same code has different fields for
// different kinds of elements. Some fields only hold what changed since the last event. So the reader keeps the state
// of all elements.
#pragma once

#include "sample/events.h"
#include "sample/languages.h"
#include "sample/record.h"

#include "base/records/difference_arrays.h"

#include <map>
#include <optional>
#include <set>
#include <span>
#include <utility>

namespace sample {

// The fields of one event. i: 32 bits, k: the same, but counted from 1, b: 16 bits, c: 8 bits, v: a list of numbers, d:
// a double, V: values of a component, t: a text with a byte for its kind, a: a narrow text, B: bytes, R: a document, D:
// a packed date (C_Date::ToPacked), T: date and time, P: place, size or both, r: the only selected row, w: a row of
// those that the client has loaded, s: the source of a drop, which is nothing for another program. Selections come as
// changes to the last one: l, L without a record of its own, S for database tables, N for graphs.
//
// A field with a name in S_Event is a word of its own: "i row:i column:i ii".
struct S_EventFields
{
    int32_t code;
    const char* fields;
    Happening happening = Happening::Other;
};
using EventFields = std::span<const S_EventFields>;

// What the reader must know about an element in a package that goes to the client.
struct S_ElementNews
{
    int32_t id = 0;
    std::optional<EventFields> events{}; // for a new element
    int32_t form = 0;                    // for a new element: its form and its container
    int32_t container = 0;
    std::optional<int32_t> table{}; // for a new column: its table, or 0
    bool isRemoved = false;
    bool hasNewValue = false;
    bool getsFocus = false;
    bool hasMenu = false; // the package answers the request for a context menu
    // If the id is 0, the news is about the client itself: a form that closes, a font or format that it gets, its new
    // language, or nothing of these for a message box, which needs the current language at `place`.
    int32_t closedForm = 0;
    struct S_Numbered
    {
        std::string_view kind;
        int32_t number = 0;
        std::string text{};
    } numbered{};
    int16_t language = 0;
    std::optional<uint32_t> attributes{}; // all attributes at once
    // Attributes that an update switches on or off. The record must contain all of them, so the reader writes the
    // complete word at `place`.
    uint32_t switchedOn = 0, switchedOff = 0;
    int32_t place = 0; // the offset of that word in the record
    S_Shared shared{};
};
using ElementNews = std::vector<S_ElementNews>;
void MovePlaces(S_ElementNews& news, int32_t bytes); // its record now begins later in the package
inline S_ElementNews& AddTo(ElementNews& news, int32_t id)
{
    S_ElementNews& added = news.emplace_back();
    added.id = id;
    return added;
}

class EventReader
{
public:
    // Returns the words that must be filled into the record, with their offsets.
    using Words = std::vector<std::pair<int32_t, uint32_t>>;
    Words Learn(const ElementNews& news);
    void SetLanguage(int16_t country); // as the client reports it when it connects
    // Returns the events of one package, up to the first unknown one. Answers to questions are events, too.
    std::vector<S_Event> Read(const client::C_Buffer& body);
    // What the user has chosen in the last package, where the client shows it only after the server has written it
    // back.
    struct S_Choice
    {
        int32_t form, element;
        S_Change change;
    };
    std::vector<S_Choice> TakeChoices() { return std::exchange(mChoices, {}); }

private:
    struct S_Known
    {
        EventFields events;
        uint32_t attributes = 0;
        int32_t form = 0; // 0: the element is gone
        int32_t container = 0;
        int32_t table = 0; // for a column: its table
        std::vector<int32_t> columns;
        std::vector<int32_t> order; // the same from left to right
        std::vector<int32_t> nodes;
        std::set<int32_t> closedNodes;
        // The state that both client and server have.
        std::vector<std::string> entries;
        client::C_IntDifferenceArray selection;
        std::string document;
        int32_t firstRecord = 0;
        std::function<S_Change(int32_t row, const std::string& chosen)> writesBack;
    };

    static void TakeSelection(client::C_IntDifferenceArray& selection, const std::vector<int32_t>& numbers);
    void LearnOfClient(const S_ElementNews& news);
    void Forget(int32_t element);
    void LearnOfNewElement(S_Known& known, const S_ElementNews& news);
    void WriteBack(const S_Event& event);
    uint32_t Switch(S_Known& known, const S_ElementNews& news);
    void LearnNodes(const std::vector<S_SentNode>& nodes, S_Known& tree, Words& words);
    void NameNodes(S_Event& event);
    std::vector<S_Event> ReadRecords(client::C_Buffer& reader);
    std::vector<S_Event> Repeat(std::vector<S_Event> events);
    void ReadFields(const char* fields, client::C_Buffer& reader, S_Event& event);
    int64_t ReadField(char kind, client::C_Buffer& reader, S_Event& event);

    std::map<int32_t, S_Known> mElements;
    int16_t mLanguage = kEnglish;
    std::map<std::pair<std::string_view, int32_t>, std::string> mNumbered; // the client's fonts and formats
    std::vector<S_Choice> mChoices;
    // The last values that fields sent, and those that the server refused by setting the focus back. The client does
    // not send a refused value again when the user leaves the field unchanged, so Repeat does it.
    std::map<int32_t, S_Event> mValues, mRefused;
};

// The mouse buttons and keys that are down; if the package does not say it, the state before.
int32_t ReadInputState(const client::C_Buffer& body, int32_t before);

} // namespace sample
