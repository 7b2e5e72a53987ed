// The menu that opens where the right mouse button was pressed. The server decides what is in it: the element asks, and
// the answer is an update of its menu. It opens when the whole answer has been read.
#pragma once

#include "base/client.h"
#include "platform/system/types.h"

#include <functional>

namespace client {

class C_Buffer;
class C_Gui__BmpMenuBase;
class C_Client__Element;
class C_Client__MenuElement;

// A base of elements with such a menu.
class C_Client__ContextMenu
{
public:
    explicit C_Client__ContextMenu(C_Client__Element& element);
    explicit C_Client__ContextMenu(C_Client__MenuElement& menu); // for a menu that belongs to no element
    virtual ~C_Client__ContextMenu();
    C_Client__ContextMenu(const C_Client__ContextMenu&) = delete;
    C_Client__ContextMenu& operator=(const C_Client__ContextMenu&) = delete;

    // Asks the server for the menu. `point` is on the screen; -1, -1 stands for a place near the cursor. `addFields`
    // tells the server what is at the point. False: nothing can be sent now.
    bool SendMenuRequest(POINT point, const std::function<void(C_Buffer&)>& addFields = nullptr);
    bool IsRequested() const { return mbRequested; }
    const C_Client__MenuElement& GetMenu() const { return mMenu; }

    // Builds the menu. A message to the main frame then shows it with ShowPendingContextMenu.
    bool Open();
    static bool ShowPendingContextMenu();
    // Called at the end of an exchange: a server that had no answer until then has no menu.
    static void SkipUnanswered();
    // The menu that the calling thread shows now, or null.
    static C_Client__MenuElement* GetTrackedMenu();

protected:
    // For kinds that write the request themselves.
    void ExpectMenuAt(POINT point);
    // The server has answered: ShowTracked shows the menu, SkipTracked is called if there is none.
    virtual void ShowTracked();
    virtual void SkipTracked() {}
    // What the client itself adds below the server's entries.
    virtual void AppendOwnMenu(C_Gui__BmpMenuBase& /*menu*/) const {}
    void ShowOwnMenu(POINT point); // without the server's entries
    const POINT& GetRequestedPoint() const { return mPoint; }
    // Returns when the menu has closed; false if this object was deleted meanwhile. `window` gets the chosen command,
    // unless `command` takes it.
    bool TrackPopup(HWND window, const POINT& point, UINT* command = nullptr);

private:
    bool ShowSoon();

    C_Client__MenuElement& mMenu;
    C_Client__Element* const mElement;
    POINT mPoint;
    bool mbRequested = false;
};

} // namespace client
