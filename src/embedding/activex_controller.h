// A connection's list of the objects that its server uses, and the ways to send to that server.
#pragma once

#include "base/records/containers.h"

namespace client {

class C_Buffer;
class C_Client__Controller;
class C_Fe_ActiveXElement;

class C_ActivexController
{
public:
    C_ActivexController() = default;
    C_ActivexController(const C_ActivexController&) = delete;
    C_ActivexController& operator=(const C_ActivexController&) = delete;
    virtual ~C_ActivexController();

    // Null for a controller without hosted objects.
    static C_ActivexController* Of(C_Client__Controller* controller);

    virtual int32_t GetMPFID() const = 0;
    virtual int32_t GetProtocolVersion() const = 0;
    virtual C_Buffer* GetComBuffer(bool secondBuffer, int32_t delay) = 0;
    virtual bool SendOOBReturnBuffer(const C_Buffer& value, int32_t answerId) = 0;
    virtual bool SendOOBReturnLong(int32_t value, int32_t answerId) = 0;
    virtual bool SendOOBReturnInt(int32_t value, int32_t answerId) = 0;

    C_Fe_ActiveXElement* FindObject(int32_t id) const;
    const T_IdList<C_Fe_ActiveXElement>& GetObjects() const { return mObjects; }
    // Called by the elements themselves. False when the id is taken.
    bool AddObject(C_Fe_ActiveXElement* element);
    void RemoveObject(const C_Fe_ActiveXElement* element);

    // For objects that the server did not request, such as arguments of events.
    int32_t TakeAutomaticId() { return mNextAutomaticId--; }

    void SendQueuedNotifications();

private:
    T_IdList<C_Fe_ActiveXElement> mObjects; // the destructor deletes those that are left
    int32_t mNextAutomaticId = INT32_MAX;
};

// Carries out one of the commands 117, 118, 120 to 125, 135, 163, 417, 418 and 500 and answers it. The reader must
// stand after the request's id. `trace` collects text for the log of hosted objects; it may be null.
void HandleActiveXCommand(C_ActivexController& controller, uint16_t code, C_Buffer& reader, int32_t requestId,
                          C_StringU* trace);

} // namespace client
