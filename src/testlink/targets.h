// Finds the elements of a recorded step again, by the way from the element up to its form: the tag, or for lack of one
// the caption, and the place among the neighbours, level by level. Their ids may change from run to run; what was open
// when the step was recorded tells which id of now stands for which of then.
#pragma once

#include "testlink/step_package.h"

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

    // What was open when the step was recorded: says which element is which.
    void ReadSession(const C_StringU& xml);

    C_Client__Element* Find(const std::vector<C_Client__qTDGUID>& path, S_TargetError& error) const;
    // Tables can have an element in each row; then a later event of the step tells the row by its texts, wherever it
    // stands now. False for targets that are in no such cell; true without an element when the row is missing.
    bool FindInCell(const C_Client__qTDEvent& event, const C_QTDPackage& package, C_Client__Element*& target) const;

    int32_t GetCurrentId(int32_t recordedId) const; // the same where the recording does not know it
    int32_t GetRecordedId(int32_t currentId) const; // -1 where it does not
    // Children of a container that were there when the step was recorded, by their ids of that time.
    std::vector<int32_t> GetMissing(int32_t containerId) const;
    S_TargetError FindError(int32_t recordedId) const; // of an element that is known by its id only

private:
    class C_SessionReader;
    using Path = std::vector<C_Client__qTDGUID>;

    struct S_RecordedForm
    {
        int32_t id = -1;
        C_StringU title;
    };
    struct S_RecordedElement
    {
        int32_t id = -1;
        Path path; // itself first
        C_StringU scrolled;
    };

    C_Client__Form* FindFormByXml(const S_RecordedForm& recorded) const;
    // Up to the form, or to the cell of a table: rows may stand elsewhere.
    S_TargetError VerifyElementPath(const C_Client__Element& element, const Path& path,
                                    const C_Client__Element* cell = nullptr) const;
    bool HasRecordedPlace(const C_Client__Element& element, const C_Client__qTDGUID& step) const;
    // Of the element that the path names at `at`, inwards.
    C_Client__Element* FindBelow(C_Client__Element& top, const Path& path, size_t at, S_TargetError& error,
                                 const C_Client__Element* cell = nullptr) const;

    C_Client__Controller& mController;
    int32_t mRecordedProtocol = 0; // 0: not known
    std::vector<S_RecordedForm> mForms;
    std::vector<S_RecordedElement> mElements; // containers before what they hold
    std::map<int32_t, int32_t> mFormIds;      // recorded id to the current one
    std::map<int32_t, int32_t> mElementIds;
    std::map<int32_t, int32_t> mRecordedIds; // of both, the other way round
};

} // namespace client
