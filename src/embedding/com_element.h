// An object that the server uses by its id, with calls, properties and events. Controls, automation objects, documents
// and records derive from this class; objects that calls return use it directly.
#pragma once

#include "embedding/activex_controller.h"
#include "embedding/event_data.h"
#include "embedding/event_sink.h"

#include <deque>

namespace client {

class C_Fe_ActiveXElement : public C_LibID, protected I_ComEvents
{
public:
    // For a command of the server; the next field of the record is the id.
    C_Fe_ActiveXElement(C_Buffer& reader, C_ActivexController* owner);
    // For objects that calls and events return. The element holds a reference to the object.
    C_Fe_ActiveXElement(IDispatch* object, ITypeInfo* typeInfo, int32_t id, C_ActivexController* owner);
    C_Fe_ActiveXElement(IUnknown* object, int32_t id, C_ActivexController* owner);
    // Keeps a copy of the record.
    C_Fe_ActiveXElement(IRecordInfo* type, const void* record, int32_t id, C_ActivexController* owner);
    ~C_Fe_ActiveXElement() override;
    C_Fe_ActiveXElement(const C_Fe_ActiveXElement&) = delete;
    C_Fe_ActiveXElement& operator=(const C_Fe_ActiveXElement&) = delete;

    C_ActivexController* GetOwner() const { return mOwner; }
    ComPtr<IDispatch> GetDispatch() const { return mDispatch; }
    ComPtr<IUnknown> GetUnknown() const { return mUnknown; }
    // The element still owns the record.
    ComPtr<IRecordInfo> GetRecord(void** record) const
    {
        *record = mRecord;
        return mRecord ? mRecordInfo : nullptr;
    }
    ITypeInfo* GetTypeInfo() const { return mTypeInfo.Get(); }

    // --- For the server's commands ---

    // Removes one of the server's references. With the last one the object is released.
    void Release();
    void AddServerReference() { ++mServerReferences; }
    int32_t GetServerReferences() const { return mServerReferences; }
    void AXSetProperty(C_Buffer& reader, int32_t requestId, C_StringU* trace);
    void AXGetProperty(C_Buffer& reader, int32_t requestId, C_StringU* trace);
    void AXCall(C_Buffer& reader, int32_t requestId, C_StringU* trace);
    // Releases the object regardless of the server's references, and answers the request.
    virtual void DestroyObject(int32_t requestId);
    // May delete the element.
    virtual void FinalDestroyObject() {}
    virtual void DeleteUnreferenced() { delete this; }
    // Answers a command whose id is already in use.
    void RefuseCreation(int32_t requestId) { AnswerCreation(requestId, E_FAIL, 0, E_FAIL); }
    // Names events by which the object asks whether it may save or close. They are then answered with "no".
    void RefuseSaving(int32_t event) { mSaveEventId = event; }
    void RefuseClosing(int32_t event) { mCloseEventId = event; }

    // --- Events of the object ---

    // Writes the waiting events into the command buffer, except those that must still wait.
    virtual void SendQueuedNotifications(int32_t protocol);
    bool HasQueuedClose() const;
    // Null when a named argument has no valid place.
    std::unique_ptr<S_DispEventData> BuildDispEventData(DISPID event, const DISPPARAMS* parameters,
                                                        const C_StringA& name, int16_t kind = 0);

    bool IsDestroyed() const { return mbDestroyed; }
    bool IsListed() const { return mbListed; } // false: the id was already in use

protected:
    // Subscribes to the events that the server wants. An error is written to `trace`.
    void ListenTo(IUnknown* object, const GUID& events, C_StringU* trace = nullptr);
    void StopListening();
    void GetWantedEvents(C_IntList& ids, C_StringListA& names) override;
    int32_t GetSaveEventId() const override { return mSaveEventId; }
    int32_t GetCloseEventId() const override { return mCloseEventId; }
    HRESULT QueueEvent(DISPID event, const DISPPARAMS* parameters, const C_StringA& name) override;
    virtual int32_t GetEventCode() const; // the code of the records that report the events

    void LetObjectGo();
    void Queue(int32_t code, std::unique_ptr<S_EventData> data);
    // Answers a command that creates an object. After a failure the element is marked as destroyed.
    void AnswerCreation(int32_t requestId, HRESULT result, int32_t errorCode, HRESULT reason);
    void ReadWantedEvents(C_Buffer& reader);
    static void WriteEvent(C_Buffer& buffer, const S_DispEventData& event, int32_t protocol);
    static void ReleaseArguments(S_EventData* data, C_ActivexController* owner);

    C_ActivexController* const mOwner;
    ComPtr<IDispatch> mDispatch;
    ComPtr<IUnknown> mUnknown; // set for objects without members
    ComPtr<IRecordInfo> mRecordInfo;
    void* mRecord = nullptr;
    ComPtr<ITypeInfo> mTypeInfo; // when set, calls are made through it
    std::deque<S_EventEntry> mNotifications;
    C_IntList mEventIds; // ids and names of the events that the server wants
    C_StringListA mEventNames;
    ComPtr<C_EventSink> mSink;
    bool mbDestroyed = false;
    bool mbCreationAnswered = true; // false only while a command of the server creates the object
    bool mbCreationFailed = false;

private:
    bool WriteNotification(C_Buffer& buffer, const S_EventEntry& entry, int32_t protocol) const;

    int32_t mSaveEventId = -1;
    int32_t mCloseEventId = -1;
    int32_t mServerReferences = 1;
    bool mbListed = false;
};

} // namespace client
