// Finds the elements of a recorded step again. Their ids change from run to run; the way from an element up to its form
// does not: the tag, or for lack of one the caption, and the place among the neighbours, level by level.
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

    // What was open when the step was recorded: says which element is which, and where the forms stood.
    void ReadSession(const C_StringU& xml);
    void Clear();

    int32_t GetCurrentId(int32_t recordedId) const; // -1 for one that is not known
    C_Client__Element* FindByPath(const std::vector<C_Client__qTDGUID>& path, S_TargetError& error);
    S_TargetError VerifyElementPath(const C_Client__Element& element, const std::vector<C_Client__qTDGUID>& path) const;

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

    C_Client__Form* FindForm(const std::vector<C_Client__qTDGUID>& path) const;
    C_Client__Form* FindFormByXml(const S_RecordedForm& recorded) const;
    bool Matches(const C_Client__Element& element, const C_Client__qTDGUID& step) const;

    C_Client__Controller& mController;
    int32_t mRecordedProtocol = 0;
    std::map<int32_t, int32_t> mElements; // recorded id to the current one
    std::map<int32_t, int32_t> mForms;
    std::map<int32_t, RECT> mPlaces;
};

} // namespace client
