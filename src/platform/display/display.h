// What shows the surfaces of top-level windows and reports what the person does. Two back ends exist: `memory` for tests and
// pictures, `x11` for a real screen.
#pragma once

#include "platform/draw/region.h"
#include "platform/draw/surface.h"
#include "platform/system/types.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace platform {

enum class DisplayWindowKind { Normal, Popup /* never gets the display's focus */, Layered };
enum class MouseButton { Left, Right, Middle };

// Called on any thread, with no lock held. All points are on the screen.
class DisplayListener
{
public:
    virtual ~DisplayListener() = default;
    virtual void OnMouseMove(POINT point) = 0;
    virtual void OnMouseButton(MouseButton button, bool down, POINT point) = 0;
    virtual void OnMouseWheel(int delta, POINT point) = 0;
    // Text is what the key types, empty for none; an input method may report text without a key (key 0).
    virtual void OnKey(int virtualKey, bool down, std::u16string_view text, bool repeated) = 0;
    virtual void OnCloseRequest(HWND window) = 0;
    virtual void OnPlaced(HWND window, const RECT& rect) = 0; // by the window manager
    virtual void OnFocusChanged(HWND window) = 0;             // of the display; 0: another program has it
    virtual void OnMonitorsChanged() = 0;
};

class DisplayBackEnd
{
public:
    virtual ~DisplayBackEnd() = default;

    virtual void SetListener(DisplayListener* listener) = 0;

    // The rectangle of a window is its surface's size at a place on the screen. Windows have no decoration but their own.
    virtual void Create(HWND window, DisplayWindowKind kind, HWND owner, const RECT& rect) = 0;
    virtual void Destroy(HWND window) = 0;
    virtual void Place(HWND window, const RECT& rect) = 0;
    virtual void Restack(HWND window, HWND above) = 0; // directly below that window; 0: on top
    virtual void Show(HWND window, bool visible) = 0;
    virtual void Activate(HWND window) = 0;
    virtual void SetTitle(HWND window, std::u16string_view title) = 0;
    virtual void SetIcon(HWND window, HICON icon) = 0;
    virtual void SetShape(HWND window, const Region* shape) = 0; // null: the whole rectangle

    // The area of the window's picture (ReadWindowPicture) changed.
    virtual void Present(HWND window, const Region& area) = 0;

    virtual void SetCursor(HCURSOR cursor) = 0;
    virtual void SetPointer(POINT point) = 0;
    virtual POINT GetPointer() = 0;
    virtual void Beep() = 0;

    // Texts between programs. A back end without a clipboard of its own keeps none.
    virtual void OwnClipboard(std::function<std::u16string()> /* text on request */) {}
    virtual bool AskClipboard(std::u16string& /* text */) { return false; }
};

// Replaces the back end; without a call it is `memory`. Only before the first window is made, or in tests.
void SetDisplay(std::shared_ptr<DisplayBackEnd> display);
DisplayBackEnd& GetDisplay();

// The pixels of a top-level window as they are to be shown, with caret and bands: rows of 32 bits, `stride` bytes apart. The
// area is in the window's own coordinates and lies inside it. False for a window that is gone.
bool ReadWindowPicture(HWND window, const RECT& area, uint32_t* pixels, ptrdiff_t stride);

} // namespace platform
