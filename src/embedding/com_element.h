// An object that the server drives: by its id, through calls, properties and events. Controls, automation objects,
// documents and records derive from it; objects that calls hand out get one as it is.
#pragma once

#include "embedding/activex_controller.h"
#include "embedding/event_data.h"
#include "embedding/event_sink.h"

#include <deque>

namespace client {

class C_Fe_ActiveXElement : public C_LibID, protected I_ComEvents
{
public:
    // From a command of the server, whose next field is the id.
    C_Fe_ActiveXElement(C_Buffer& reader, C_ActivexController* owner);
    // For objects that calls and events bring. They get one user more.
    C_Fe_ActiveXElement(IDispatch* object, ITypeInfo* typeInfo, int32_t id, C_ActivexController* owner);
    C_Fe_ActiveXElement(IUnknown* object, int32_t id, C_ActivexController* owner);
    // The record is copied.
    C_Fe_ActiveXElement(IRecordInfo* type, const void* record, int32_t id, C_ActivexController* owner);
    ~C_Fe_ActiveXElement() override;
    C_Fe_ActiveXElement(const C_Fe_ActiveXElement&) = delete;
    C_Fe_ActiveXElement& operator=(const C_Fe_ActiveXElement&) = delete;

    C_ActivexController* GetOwner() const { return mOwner; }
    ComPtr<IDispatch> GetDispatch() const { return mDispatch; }
    ComPtr<IUnknown> GetUnknown() const { return mUnknown; }
    // The record stays the element's.
    ComPtr<IRecordInfo> GetRecord(void** record) const
    {
        *record = mRecord;
        return mRecord ? mRecordInfo : nullptr;
    }
    ITypeInfo* GetTypeInfo() const { return mTypeInfo.Get(); }

    // --- What the server asks for ---

    // One reference less; the last one lets the object go.
    void Release();
    void AddServerReference() { ++mServerReferences; }
    int32_t GetServerReferences() const { return mServerReferences; }
    void AXSetProperty(C_Buffer& reader, int32_t requestId, C_StringU* trace);
    void AXGetProperty(C_Buffer& reader, int32_t requestId, C_StringU* trace);
    void AXCall(C_Buffer& reader, int32_t requestId, C_StringU* trace);
    // Lets the object go whatever the server still holds, and answers.
    virtual void DestroyObject(int32_t requestId);
    // The element may be gone afterwards.
    virtual void FinalDestroyObject() {}
    virtual void DeleteUnreferenced() { delete this; }
    // For a command whose id is taken.
    void RefuseCreation(int32_t requestId) { AnswerCreation(requestId, E_FAIL, 0, E_FAIL); }
    // Events that ask whether the object may save or close: from then on it may not.
    void RefuseSaving(int32_t event) { mSaveEventId = event; }
    void RefuseClosing(int32_t event) { mCloseEventId = event; }

    // --- What the object tells ---

    // Writes what waits into the command buffer, as far as it may go yet.
    virtual void SendQueuedNotifications(int32_t protocol);
    bool HasQueuedClose() const;
    // Null when an argument has no place.
    std::unique_ptr<S_DispEventData> BuildDispEventData(DISPID event, const DISPPARAMS* parameters,
                                                        const C_StringA& name, int16_t kind = 0);

    bool IsDestroyed() const { return mbDestroyed; }
    bool IsListed() const { return mbListed; } // false: the id was taken

protected:
    // Hears the events that the server wants; the trace tells when the object will not report them.
    void ListenTo(IUnknown* object, const GUID& events, C_StringU* trace = nullptr);
    void StopListening();
    void GetWantedEvents(C_IntList& ids, C_StringListA& names) override;
    int32_t GetSaveEventId() const override { return mSaveEventId; }
    int32_t GetCloseEventId() const override { return mCloseEventId; }
    HRESULT QueueEvent(DISPID event, const DISPPARAMS* parameters, const C_StringA& name) override;
    virtual int32_t GetEventCode() const; // of the records that tell them

    void LetObjectGo();
    void Queue(int32_t code, std::unique_ptr<S_EventData> data);
    // The end of a command that creates an object. Without it the element is of no use and goes.
    void AnswerCreation(int32_t requestId, HRESULT result, int32_t errorCode, HRESULT reason);
    void ReadWantedEvents(C_Buffer& reader);
    static void WriteEvent(C_Buffer& buffer, const S_DispEventData& event, int32_t protocol);
    static void ReleaseArguments(S_EventData* data, C_ActivexController* owner);

    C_ActivexController* const mOwner;
    ComPtr<IDispatch> mDispatch;
    ComPtr<IUnknown> mUnknown; // for objects that have no members
    ComPtr<IRecordInfo> mRecordInfo;
    void* mRecord = nullptr;
    ComPtr<ITypeInfo> mTypeInfo; // calls go through it when there is one
    std::deque<S_EventEntry> mNotifications;
    C_IntList mEventIds; // that the server wants, with their names
    C_StringListA mEventNames;
    ComPtr<C_EventSink> mSink;
    bool mbDestroyed = false;
    bool mbCreationAnswered = true; // only commands of the server make this wait
    bool mbCreationFailed = false;

private:
    bool WriteNotification(C_Buffer& buffer, const S_EventEntry& entry, int32_t protocol) const;

    int32_t mSaveEventId = -1;
    int32_t mCloseEventId = -1;
    int32_t mServerReferences = 1;
    bool mbListed = false;
};

} // namespace client
