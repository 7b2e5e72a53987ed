// The text form of a recorded step. The test tool stores it and sends it back when the step is to be replayed. It
// consists of a few header lines and a Base64 block of named parts, which contain the events, their values and the
// paths to their elements.
#pragma once

#include "forms/event_recorder.h"
#include "forms/shortcuts.h"

#include <vector>

namespace client {

// --- Writing --------------------------------------------------------------------------------------------------------

struct S_PackageHead
{
    int32_t stepCount = 0;
    int32_t process = 0;     // 0 for the control, otherwise the number of the parallel process
    uint32_t extraValue = 0; // seconds since 1970
};
C_StringA BuildStepPackage(const C_RecordedStep& step, const S_PackageHead& head, const S_QTDPointerData& pointer);

// --- Reading --------------------------------------------------------------------------------------------------------

// Returns the decoded parts and the version of the package. For any other text the result is empty and the version -1.
C_StringU DecodeStepPackageText(const C_StringA& package, int32_t& version);

struct S_ReplayedPointer
{
    S_QTDPointerData data;
    uint32_t extraValue = 0;
};
S_ReplayedPointer ParsePointerData(const C_StringA& text);
C_StringU DecodeReplayXmlText(const C_StringA& text); // unpacks the forms that were recorded with the step

// One level on the path from an element up to its form, as recorded. An element without a tag is identified by its
// name.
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
// Returns a caption as it appears in recorded paths, where quotation marks, separators and line breaks are replaced.
C_StringA GetNameInPath(const C_StringA& caption);

// An event of a recorded step that is to be replayed.
struct C_Client__qTDEvent
{
    bool isInternal = false;  // caused by the server, not by the user
    bool isPostponed = false; // waits until its element exists
    bool isRowMissing = false;
    int32_t elementId = -1;
    bool hasCell = false;
    int32_t cellId = -1; // the element in the cell; row is the server's number of the row
    int32_t row = -1;
    bool rowFlag = false;
    bool isReplaced = false; // the test tool has replaced the recorded texts
    ShortcutAction action = ShortcutAction::SetValue;
    int32_t delay = 0; // milliseconds from the start of the step
    C_StringListA parameters;
    C_StringA narrowValue;
    C_StringU value;
    C_StringA path;
    std::vector<C_Client__qTDGUID> steps;

    int32_t GetNumber(int32_t parameter) const; // 0 if the parameter is missing
    int32_t GetRecordedInputState() const;
    double GetDoubleValue() const;
};

// The changes that the test tool makes to a step. They are separated by ";", and each consists of a name and values
// separated by "^".
struct S_Modification
{
    explicit S_Modification(const C_StringA& text);

    C_StringListA commandLine; // replaces the recorded command line; in Base64
    C_StringListA narrowFlags;
    C_StringListA targets; // the paths of elements to use instead
    C_StringListA values;
    C_StringListA delays;
};

class C_QTDPackage
{
public:
    explicit C_QTDPackage(const C_StringA& package);

    int32_t GetVersion() const { return mVersion; }
    int32_t GetProcess() const; // the process in which the step was recorded
    C_StringU GetCommandLine(const S_Modification& modification) const;
    S_ReplayedPointer GetPointerData() const;
    void BuildEvents(const S_Modification& modification);

    std::vector<C_Client__qTDEvent>& GetEvents() { return mEvents; }
    const std::vector<C_Client__qTDEvent>& GetEvents() const { return mEvents; }
    // Returns the event of the step that selects a row in the table, as every action in a cell also selects its row.
    // Returns null if the row was already selected.
    const C_Client__qTDEvent* FindRowChoice(const C_Client__qTDEvent& event, int32_t tableId) const;
    const C_Client__qTDEvent* FindNext(const C_Client__qTDEvent& event) const; // null: it is the last one

private:
    int32_t FindPart(const char* name) const; // returns the line with the value of the part, or -1
    C_StringA GetPart(const char* name) const;

    int32_t mVersion = -1;
    C_StringListA mLines;
    std::vector<C_Client__qTDEvent> mEvents;
};

} // namespace client
