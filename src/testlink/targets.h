// Finds the elements of a recorded step again. Ids may differ between runs, so each element is searched by its path up
// to the form: on each level by its tag, or by its caption if it has no tag, and by its position among its siblings.
// The recorded state of the forms tells which current id corresponds to which recorded id.
#pragma once

#include "testlink/step_package.h"

#include <map>
#include <vector>

namespace client {

class C_Client__Controller;
class C_Client__Element;
class C_Client__Form;

// Why an element was not found, with the error numbers of the test tool. 0 means no error.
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

    // Reads the recorded state of the forms, and finds the current element for each one in it.
    void ReadSession(const C_StringU& xml);

    C_Client__Element* Find(const std::vector<C_Client__qTDGUID>& path, S_TargetError& error) const;
    // Tables can have an element in each row. For such an element, another event of the step contains the texts of the
    // row, by which the row is found even if it has moved. Returns false if the target is not in such a cell, and true
    // with a null target if the row is missing.
    bool FindInCell(const C_Client__qTDEvent& event, const C_QTDPackage& package, C_Client__Element*& target) const;

    int32_t GetCurrentId(int32_t recordedId) const; // returns the same id if the recording does not contain it
    int32_t GetRecordedId(int32_t currentId) const; // -1 if the recording does not contain it
    // Returns the recorded ids of the container's children that no longer exist.
    std::vector<int32_t> GetMissing(int32_t containerId) const;
    S_TargetError FindError(int32_t recordedId) const; // for an element of which only the id is known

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
        Path path; // begins with the element itself
        C_StringU scrolled;
    };

    C_Client__Form* FindFormByXml(const S_RecordedForm& recorded) const;
    // Compares the path of the element up to the form, or only up to the cell of a table, as the rows may have moved.
    S_TargetError VerifyElementPath(const C_Client__Element& element, const Path& path,
                                    const C_Client__Element* cell = nullptr) const;
    bool HasRecordedPlace(const C_Client__Element& element, const C_Client__qTDGUID& step) const;
    // Searches the levels of the path below `top`, from `at` down to the element itself.
    C_Client__Element* FindBelow(C_Client__Element& top, const Path& path, size_t at, S_TargetError& error,
                                 const C_Client__Element* cell = nullptr) const;

    C_Client__Controller& mController;
    int32_t mRecordedProtocol = 0; // 0 if unknown
    std::vector<S_RecordedForm> mForms;
    std::vector<S_RecordedElement> mElements; // containers come before their content
    std::map<int32_t, int32_t> mFormIds;      // from the recorded id to the current one
    std::map<int32_t, int32_t> mElementIds;
    std::map<int32_t, int32_t> mRecordedIds; // from current ids to recorded ones, for forms and elements
};

} // namespace client
