// A connection's list of the objects that its server uses.
#pragma once

#include "comm/connection.h"

namespace client {

class C_Buffer;
class C_Fe_ActiveXElement;

class C_ActivexController
{
public:
    explicit C_ActivexController(C_Connection& connection);
    C_ActivexController(const C_ActivexController&) = delete;
    C_ActivexController& operator=(const C_ActivexController&) = delete;
    ~C_ActivexController();

    C_Connection& GetConnection() const { return mConnection; }
    C_Fe_ActiveXElement* FindObject(int32_t id) const;
    const T_IdList<C_Fe_ActiveXElement>& GetObjects() const { return mObjects; }
    // Called by the elements themselves. False when the id is taken.
    bool AddObject(C_Fe_ActiveXElement* element);
    void RemoveObject(const C_Fe_ActiveXElement* element);

    // For objects that the server did not request, such as arguments of events.
    int32_t TakeAutomaticId() { return mNextAutomaticId--; }

    void SendQueuedNotifications();

private:
    C_Connection& mConnection;
    T_IdList<C_Fe_ActiveXElement> mObjects; // the destructor deletes those that are left
    int32_t mNextAutomaticId = INT32_MAX;
};

// Carries out one of the commands 117, 118, 120 to 125, 135, 163, 417, 418 and 500 and answers it. The reader must
// stand after the request's id. `trace` collects text for the log of hosted objects; it may be null.
void HandleActiveXCommand(C_ActivexController& controller, uint16_t code, C_Buffer& reader, int32_t requestId,
                          C_StringU* trace);

} // namespace client
