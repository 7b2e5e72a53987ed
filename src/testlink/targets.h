// Finds the elements of a recorded step again. Their ids may change from run to run, and their places and captions from
// release to release: what was open when the step was recorded tells which is which (recorded_siblings.h). Whatever
// came later is found by the way from the element up to its form: the tag, or for lack of one the caption, and the
// place among the neighbours, level by level.
#pragma once

#include "testlink/recorded_siblings.h"

#include <map>
#include <vector>

namespace client {

class C_Client__Controller;
class C_Client__Element;
class C_Client__Form;

// Why an element was not found, as the test tool numbers it; 0 for none.
struct S_TargetError
{
    int32_t code = 0;
    C_StringA message;
};

class C_QTDTargets
{
public:
    explicit C_QTDTargets(C_Client__Controller& controller)
        : mController(controller)
    {
    }

    // What was open when the step was recorded: says which element is which, and where the forms stood.
    void ReadSession(const C_StringU& xml);
    // The server may have made or renamed elements since.
    void CompareAgain();

    int32_t GetCurrentId(int32_t recordedId) const; // -1 for one that is not known
    bool IsRenamed(int32_t recordedId) const { return mRenamed.contains(recordedId); }
    bool IsMissing(int32_t recordedId) const; // it was in a container that is still there
    int32_t GetRecordedId(int32_t currentId) const;
    // Children of a container that were there when the step was recorded, by their ids of that time.
    const std::vector<int32_t>& GetMissing(int32_t containerId) const;
    C_Client__Element* FindByPath(const std::vector<C_Client__qTDGUID>& path, S_TargetError& error) const;
    // The texts by which a table finds a row, for the columns that it has now.
    C_StringA GetCurrentRowTexts(const C_Client__qTDEvent& event) const;
    int32_t GetCurrentColumn(int32_t tableId, int32_t column) const; // counted as the server does; -1 for a lost one
    // Tables can have an element in each row; then a later event of the step tells the row by its texts, wherever it
    // stands now. False for targets that are in no such cell; true without an element when the row is missing.
    bool FindInCell(const C_Client__qTDEvent& event, const C_QTDPackage& package, C_Client__Element*& target) const;

    // The places of forms when the step was recorded, by the ids of the forms that are open now.
    const RECT* GetRecordedPlace(int32_t formId) const;

private:
    class C_SessionReader;
    struct S_RecordedForm
    {
        int32_t id = -1;
        C_StringU title;
        RECT place{};
    };

    using Path = std::vector<C_Client__qTDGUID>;

    void Clear();
    void CompareChildren(int32_t containerId, const std::vector<const S_RecordedElement*>& children);
    C_Client__Element* FindKnown(int32_t recordedId) const;
    C_Client__Form* FindForm(const Path& path) const;
    C_Client__Form* FindFormByXml(const S_RecordedForm& recorded) const;
    bool Matches(const C_Client__Element& element, const C_Client__qTDGUID& step) const;
    S_TargetError VerifyElementPath(const C_Client__Element& element, const Path& path) const;
    bool HasRecordedPlace(const C_Client__Element& element, const C_Client__qTDGUID& step) const;
    // From the element that the path names at `at` inwards.
    C_Client__Element* FindBelow(C_Client__Element& top, const Path& path, size_t at, S_TargetError& error) const;

    C_Client__Controller& mController;
    int32_t mRecordedProtocol = 0; // 0: not known
    std::vector<S_RecordedForm> mSessionForms;
    std::vector<S_RecordedElement> mSession; // containers before what they hold
    std::map<int32_t, int32_t> mElements;    // recorded id to the current one
    std::map<int32_t, int32_t> mRenamed;     // the same, of those that have another name in their path
    std::map<int32_t, int32_t> mForms;
    std::map<int32_t, int32_t> mRecordedIds; // of both, the other way round
    std::map<int32_t, std::vector<int32_t>> mMissing;
    std::map<int32_t, std::vector<int32_t>> mColumns; // recorded, of recorded tables
    std::map<int32_t, C_StringU> mScrolled;           // by recorded id
    std::map<int32_t, RECT> mPlaces;
};

} // namespace client
