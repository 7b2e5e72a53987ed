// Every element and form of a connection by id, and the elements that want to be called at the end of an exchange.
#pragma once

#include "base/records/containers.h"

#include <vector>

namespace client {

class C_Buffer;
class C_Client__Element;
class C_Client__Form;

class C_Client__ElementFactory
{
public:
    C_Client__ElementFactory() = default;
    virtual ~C_Client__ElementFactory() = default;

    C_Client__Element* FindElement(int32_t id) const { return mElements.LookupById(id); }
    C_Client__Form* FindForm(int32_t id) const { return mForms.LookupById(id); }
    const T_IdList<C_Client__Element>& GetElements() const { return mElements; }
    const T_IdList<C_Client__Form>& GetForms() const { return mForms; }

    void RegisterElement(C_Client__Element* element);
    void UnregisterElement(C_Client__Element* element); // from every list
    void RegisterForm(C_Client__Form* form);
    // The form lives on for 5 seconds: one of its handlers may still wait for the server.
    virtual void UnregisterForm(C_Client__Form* form);
    void DeleteLeftForms();
    int32_t CountLeftForms() const { return static_cast<int32_t>(mLeftForms.size()); }
    void DeleteAllLeftForms(); // also those that left just now

    // Elements with work for OnCreated, new or not.
    void RegisterNewElement(C_Client__Element* element) { mNewElements.InsertSorted(element); }
    void UnregisterNewElement(C_Client__Element* element) { mNewElements.TakeById(IdOf(element)); }
    // Elements that report their rectangle with the next package.
    void RegisterGeometryReport(C_Client__Element* element) { mGeometryReports.InsertSorted(element); }
    void UnregisterGeometryReport(C_Client__Element* element) { mGeometryReports.TakeById(IdOf(element)); }
    // Elements that show formatted values.
    void RegisterFormatElement(C_Client__Element* element) { mFormatElements.InsertSorted(element); }
    void UnregisterFormatElement(C_Client__Element* element) { mFormatElements.TakeById(IdOf(element)); }
    // Elements whose position and size the server keeps in its cache.
    void RegisterCachedValueHolder(C_Client__Element* element) { mCachedValueHolders.InsertSorted(element); }
    const T_IdList<C_Client__Element>& GetCachedValueHolders() const { return mCachedValueHolders; }

    // Calls FlushPendingUpdates for one form while the server's stream still runs, then handles window messages for 16
    // ms.
    void FlushNewElementsAndPump(int32_t formId);
    void ApplyFormat2All();
    void WriteGeometryReportsOf(C_Buffer& buffer);
    // Formats are read anew at the end of the exchange.
    void RequestFormatRefresh() { mbFormatRefresh = true; }
    void RequestApplyFormatAll() { mbApplyFormat = true; }
    // Carries out both requests, then calls OnCreated of all elements that registered.
    void RunPendingElementWork(bool uiChanged);

protected:
    T_IdList<C_Client__Element> mElements;
    T_IdList<C_Client__Form> mForms;

private:
    static int32_t IdOf(const C_Client__Element* element);
    // Calls visit for each entry; entries may leave the list meanwhile.
    template <class Visit> static void ForEach(const T_IdList<C_Client__Element>& list, Visit visit);

    struct S_LeftForm
    {
        C_Client__Form* form;
        int64_t deletionTime; // seconds
    };

    std::vector<S_LeftForm> mLeftForms;
    T_IdList<C_Client__Element> mNewElements;
    T_IdList<C_Client__Element> mGeometryReports;
    T_IdList<C_Client__Element> mFormatElements;
    T_IdList<C_Client__Element> mCachedValueHolders;
    bool mbFormatRefresh = false;
    bool mbApplyFormat = false;
};

} // namespace client
