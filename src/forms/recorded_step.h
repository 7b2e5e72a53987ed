// What the user did in one step of a recorded test, as texts: each event is one item in five lists that end every item
// with ";". An event's key says which element did what: "4711.2^12~27~3~1024;" is element 4711 of parallel process 2, a
// kind with type code 12, action 27, and two parameters.
#pragma once

#include "base/text/string_list.h"
#include "forms/recorded_action.h"

namespace client {

struct S_RecordedEvent
{
    int32_t elementId = 0;
    int32_t elementKey = 0; // the type code of its kind
    ShortcutAction action = ShortcutAction::SetValue;
    C_StringA parameters; // separated by "~", with ";" at the end
    const C_StringU* value = nullptr;
    const C_StringA* narrowValue = nullptr;
};

class C_RecordedStep
{
public:
    // What surrounds an event in the lists.
    struct S_Origin
    {
        C_StringA processSuffix; // empty in the control's own process
        C_StringA path;          // by which a replay finds the element again
        bool isInternal = false; // an action of the server, not of the user
        bool isReplayed = false; // with a value that replaces the recorded one
    };

    // False: the step has this event already, with the same values. A move of the focus is taken out again when another
    // one, an event of the same element, or the answer to a dialog follows.
    bool Add(const S_RecordedEvent& event, const S_Origin& origin);
    void Clear() { *this = {}; }
    bool IsEmpty() const { return mEvents.IsEmpty(); }

    const C_StringA& GetEvents() const { return mEvents; }
    const C_StringA& GetPaths() const { return mPaths; }
    const C_StringA& GetValues() const { return mValues; }             // Base64 of UTF-16
    const C_StringA& GetNarrowValues() const { return mNarrowValues; } // as they are
    const C_StringA& GetFlags() const { return mFlags; }               // "1" for a replaced value

private:
    bool Holds(const C_StringA& key, const C_StringA& value, const C_StringA& narrowValue) const;
    void DropFormerTextChange(const S_RecordedEvent& next);

    C_StringA mEvents;
    C_StringA mPaths;
    C_StringA mValues;
    C_StringA mNarrowValues;
    C_StringA mFlags;
};

// --- Values as recordings write them ---------------------------------------------------------------------------------

class C_DateTime;

C_StringA FormatDateTimeForRecording(const C_DateTime& value); // the time only when there is one
C_DateTime ParseRecordedDateTime(const C_StringU& text);
C_StringA FormatDoubleForRecording(double value); // "2.5", "2.0", "NOVALUE"
double ParseRecordedDouble(const C_StringU& text);
C_StringA FormatHexIdForRecording(int32_t id); // nothing for -1
C_StringA EncodeBase64U(const C_StringU& text);
C_StringA EncodeBase64ListU(const C_StringList& texts); // with "|" between them
C_StringU DecodeBase64TextU(const C_StringA& text);     // a text that is not Base64 comes back as it is

} // namespace client
