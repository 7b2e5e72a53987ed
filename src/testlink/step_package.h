// The text form of a recorded step, which the test tool keeps and gives back to have the step done again: a few lines
// of head, and in Base64 a row of named parts with the events, their values and the paths to their elements.
#pragma once

#include "forms/event_recorder.h"
#include "forms/shortcuts.h"

#include <vector>

namespace client {

// --- Writing --------------------------------------------------------------------------------------------------------

struct S_PackageHead
{
    int32_t stepCount = 0;
    int32_t process = 0;     // 0 for the control, else the number of the parallel process
    uint32_t extraValue = 0; // seconds since 1970
};
C_StringA BuildStepPackage(const C_RecordedStep& step, const S_PackageHead& head, const S_QTDPointerData& pointer);

// --- Reading --------------------------------------------------------------------------------------------------------

// The parts as they were before Base64, and the version of the package; empty and -1 for anything else.
C_StringU DecodeStepPackageText(const C_StringA& package, int32_t& version);

struct S_ReplayedPointer
{
    S_QTDPointerData data;
    uint32_t extraValue = 0;
};
S_ReplayedPointer ParsePointerData(const C_StringA& text);

// One step on the way from an element up to its form, as it was recorded. Whoever has no tag carries a name.
struct C_Client__qTDGUID
{
    static constexpr int32_t kForm = -10;
    static constexpr int32_t kNever = -704; // matches no element

    int32_t uid = -1;
    int32_t id = -1;
    int32_t guid = -1;
    C_StringA name;
};
std::vector<C_Client__qTDGUID> ParseUidPath(const C_StringA& path);
// A caption as it comes out of recordings: quotation marks, separators and line breaks are lost on the way.
C_StringA GetNameInPath(const C_StringA& caption);

// An event of a recorded step, to be done again.
struct C_Client__qTDEvent
{
    bool isInternal = false;  // the server's doing
    bool isPostponed = false; // its element is not there yet
    bool isRowMissing = false;
    int32_t elementId = -1;
    bool hasCell = false;
    int32_t cellId = -1; // the element in a cell, the server's number of the row, and a flag
    int32_t row = -1;
    bool rowFlag = false;
    bool isReplaced = false; // the test tool put other texts in
    ShortcutAction action = ShortcutAction::SetValue;
    int32_t delay = 0; // milliseconds from the start of the step
    C_StringListA parameters;
    C_StringA narrowValue;
    C_StringU value;
    C_StringA path;
    std::vector<C_Client__qTDGUID> steps;

    int32_t GetNumber(int32_t parameter) const; // 0 where there is none
    int32_t GetRecordedInputState() const;
    double GetDoubleValue() const;
};

// The changes that a test tool makes to a step: ";" between them, a name and values with "^" between.
struct S_Modification
{
    explicit S_Modification(const C_StringA& text);

    C_StringListA commandLine; // in Base64; it replaces the recorded one
    C_StringListA narrowFlags;
    C_StringListA targets; // paths of other elements
    C_StringListA values;
    C_StringListA delays;
};

class C_QTDPackage
{
public:
    explicit C_QTDPackage(const C_StringA& package);

    int32_t GetVersion() const { return mVersion; }
    int32_t GetProcess() const; // to which it was recorded
    C_StringU GetCommandLine(const S_Modification& modification) const;
    S_ReplayedPointer GetPointerData() const;
    void BuildEvents(const S_Modification& modification);

    std::vector<C_Client__qTDEvent>& GetEvents() { return mEvents; }
    const std::vector<C_Client__qTDEvent>& GetEvents() const { return mEvents; }
    // The choice of a row in a table that belongs to one of these events: whatever was done in a cell has chosen its
    // row as well. Null when the row was the current one.
    const C_Client__qTDEvent* FindRowChoice(const C_Client__qTDEvent& event, int32_t tableId) const;

private:
    int32_t FindPart(const char* name) const; // the line with its value, or -1
    C_StringA GetPart(const char* name) const;

    int32_t mVersion = -1;
    C_StringListA mLines;
    std::vector<C_Client__qTDEvent> mEvents;
};

} // namespace client
