// Puts a control into a window: creates it, sets its properties, shows it, calls its members and receives its events.
//
//     ControlHost host;
//     host.SetProperty(u"CMDLN", u"...");
//     host.Show(u"MODULE.Control.1", window, rect);
#pragma once

#include "platform/com/embedding.h"
#include "platform/framework/geometry.h"

#include <functional>
#include <map>
#include <span>
#include <string>

namespace platform {

class ControlHost
{
public:
    using EventHandler = std::function<void(DISPID event, std::span<VARIANT> arguments)>;

    ControlHost() = default;
    ControlHost(const ControlHost&) = delete;
    ControlHost& operator=(const ControlHost&) = delete;
    ~ControlHost() { Close(); }

    // Must be called before Show. Names ignore letter case.
    void SetProperty(const std::u16string& name, const std::u16string& text);
    void OnEvent(EventHandler handler) { mHandler = std::move(handler); }
    // The handler is called when the control asks for another size. Without a handler the control keeps its size.
    void OnSizeRequest(std::function<void(SIZE size)> handler) { mSizeHandler = std::move(handler); }

    // `className` is a class id as text or a ProgID; the rectangle is in the parent's client area.
    HRESULT Show(const WCHAR* className, HWND parent, const RECT& rect);
    HRESULT Show(const ComPtr<IOleObject>& object, HWND parent, const RECT& rect);
    void Move(const RECT& rect);
    HWND Window() const; // of the control
    void Close();

    // The arguments are in the order of the member's parameters.
    HRESULT Invoke(DISPID member, std::span<const Variant> arguments = {}, VARIANT* result = nullptr);
    HRESULT Invoke(DISPID member, const Variant& argument, VARIANT* result = nullptr)
    {
        return Invoke(member, {&argument, 1}, result);
    }
    IOleObject* Object() const { return mObject.Get(); }

    // The message loop of a program that does nothing but host. It runs until the end of the thread is posted, and
    // returns the exit code.
    static int Run();

private:
    class Site;
    class Sink;

    std::map<std::u16string, std::u16string> mProperties;
    EventHandler mHandler;
    std::function<void(SIZE size)> mSizeHandler;
    ComPtr<IOleObject> mObject;
    ComPtr<IConnectionPoint> mEvents;
    DWORD mCookie = 0;
};

} // namespace platform
