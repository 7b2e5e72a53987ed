// How objects and their windows are created, connected and destroyed.
#include "platform/framework/wnd.h"

#include "platform/controls/controls.h"
#include "platform/framework/handling.h"
#include "platform/framework/thread.h"

#include <memory>
#include <unordered_map>
#include <utility>

namespace platform {

namespace {

// Objects for windows that have none of their own. When there are many, those of destroyed windows are deleted.
class PlainObjects
{
public:
    CWnd* Find(HWND window)
    {
        // The lookup inserts an empty entry for an unknown handle, which is filled at once.
        auto& object = mObjects[window];
        if (!object) {
            object = std::make_unique<CWnd>();
            object->m_hWnd = window;
            // The 33rd entry starts the first sweep. The new entry is exempt, because its object
            // is about to be returned.
            if (mObjects.size() > mSweepAt)
                Sweep(window);
        }
        return mObjects[window].get();
    }

private:
    void Sweep(HWND except)
    {
        std::erase_if(mObjects,
                      [except](const auto& entry) { return entry.first != except && !IsWindow(entry.first); });
        // The limit grows with what survived, so sweeps stay rare: after 10 survivors the next one
        // comes when there are more than 52 entries.
        mSweepAt = mObjects.size() * 2 + 32;
    }

    std::unordered_map<HWND, std::unique_ptr<CWnd>> mObjects;
    size_t mSweepAt = 32;
};

} // namespace

void CWnd::Creation::Attach(HWND window, void* self)
{
    auto* creation = static_cast<Creation*>(self);
    // From here on the end of the window leads to PostNcDestroy through OnNcDestroy, so CreateEx
    // must not call it as well.
    creation->isAttached = true;
    creation->wnd->Attach(window);
    creation->wnd->TakeMessages();
    creation->wnd->PreSubclassWindow();
}

CWnd::~CWnd()
{
    Handling::Forget(this);
    // Plain objects carry a handle but are not registered as the window's object, so deleting one
    // leaves the window alone. For a registered object Detach runs before the window is destroyed,
    // so the last messages do not find an object whose derived parts are already gone.
    if (m_hWnd && FromHandlePermanent(m_hWnd) == this)
        platform::DestroyWindow(Detach());
}

CWnd* CWnd::FromHandlePermanent(HWND window)
{
    return static_cast<CWnd*>(GetWindowObject(window));
}

CWnd* CWnd::FromHandle(HWND window)
{
    if (!window)
        return nullptr;
    if (CWnd* object = FromHandlePermanent(window))
        return object;
    // Each thread has its own plain objects, so two threads get different pointers for the same
    // window.
    thread_local PlainObjects plain;
    return plain.Find(window);
}

BOOL CWnd::CreateEx(DWORD exStyle, const WCHAR* className, const WCHAR* text, DWORD style, int x, int y, int width,
                    int height, HWND parent, LONG_PTR idOrMenu, void* parameter)
{
    // The object still has its window here, so this failure does not run PostNcDestroy.
    if (m_hWnd)
        return FALSE;
    CREATESTRUCT create{parameter, 0, static_cast<HMENU>(idOrMenu), parent, height,    width,
                        y,         x, static_cast<LONG>(style),     text,   className, exStyle};
    if (!PreCreateWindow(create)) {
        // This may delete the object, so nothing of it is touched afterwards.
        PostNcDestroy();
        return FALSE;
    }
    if (create.lpszClass)
        RegisterControls();
    Creation creation{this};
    CallAtNextCreation(Creation::Attach, &creation);
    const HWND window = CreateWindowEx(create.dwExStyle, create.lpszClass, create.lpszName,
                                       static_cast<DWORD>(create.style), create.x, create.y, create.cx, create.cy,
                                       create.hwndParent, create.hMenu, create.hInstance, create.lpCreateParams);
    // Without the attachment the callback is still waiting and points to the local variable, so it
    // has to be withdrawn. If the window was attached and creation failed later, OnNcDestroy has
    // already run PostNcDestroy, and the object may be gone; that is why the lines after
    // CreateWindowEx rely on local variables.
    if (!creation.isAttached) {
        CallAtNextCreation(nullptr, nullptr);
        PostNcDestroy();
    }
    return window != 0;
}

BOOL CWnd::CreateEx(DWORD exStyle, const WCHAR* className, const WCHAR* text, DWORD style, const RECT& rect,
                    CWnd* parent, int id, void* parameter)
{
    return CreateEx(exStyle, className, text, style, rect.left, rect.top, rect.right - rect.left,
                    rect.bottom - rect.top, parent ? parent->m_hWnd : 0, id, parameter);
}

BOOL CWnd::Create(const WCHAR* className, const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent, int id,
                  void* parameter)
{
    return CreateEx(0, className, text, style | WS_CHILD, rect, parent, id, parameter);
}

BOOL CWnd::DestroyWindow()
{
    // An object that gets no messages would not notice that its window is gone.
    return platform::DestroyWindow(mOriginal ? m_hWnd : Detach());
}

BOOL CWnd::Attach(HWND window)
{
    // A window has at most one registered object, and an object at most one window. Attach makes
    // the object findable but leaves the window's procedure as it is.
    if (m_hWnd || !IsWindow(window) || FromHandlePermanent(window))
        return FALSE;
    m_hWnd = window;
    SetWindowObject(window, this);
    return TRUE;
}

HWND CWnd::Detach()
{
    const HWND window = std::exchange(m_hWnd, 0);
    const WNDPROC original = std::exchange(mOriginal, nullptr);
    // The members are cleared even when another object, or none, is registered for the window; the
    // window itself then stays as it was.
    if (!window || FromHandlePermanent(window) != this)
        return window;
    SetWindowObject(window, nullptr);
    // Another subclass may have put its procedure before ours, and keeps calling it. Ours has to stay then.
    if (original && reinterpret_cast<WNDPROC>(GetWindowLong(window, GWL_WNDPROC)) == Procedure)
        SetWindowLong(window, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(original));
    return window;
}

void CWnd::TakeMessages()
{
    // SetWindowLong returns the procedure that was there before, which is the one to be run as the
    // original.
    mOriginal = reinterpret_cast<WNDPROC>(SetWindowLong(m_hWnd, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(&Procedure)));
}

BOOL CWnd::SubclassWindow(HWND window)
{
    if (!Attach(window))
        return FALSE;
    // Messages that PreSubclassWindow causes still go to the old procedure alone. In
    // Creation::Attach the order is the other way round.
    PreSubclassWindow();
    TakeMessages();
    return TRUE;
}

void CWnd::OnNcDestroy()
{
    // Default needs the original procedure, which Detach clears, so it has to come first. The
    // thread is told while the object is still whole, because it compares the pointer with its
    // main window.
    Default();
    if (CWinThread* thread = CWinThread::Current())
        thread->OnWindowDestroyed(this);
    Detach();
    PostNcDestroy(); // the object may be gone now
}

BOOL CWnd::WalkPreTranslateTree(HWND stop, MSG* message)
{
    FilteredMessage::Note(*message);
    // GA_PARENT gives the desktop for a top-level window, which ends the walk; owners are not
    // asked.
    for (HWND window = message->hwnd; window && window != GetDesktopWindow(); window = GetAncestor(window, GA_PARENT)) {
        CWnd* object = FromHandlePermanent(window);
        if (object && object->PreTranslateMessage(message))
            return TRUE;
        // The check comes after the question, so the stop window itself is still asked. With 0 the
        // walk goes all the way up.
        if (window == stop)
            break;
    }
    return FALSE;
}

namespace {

BOOL ChangeStyle(HWND window, int word, DWORD remove, DWORD add, UINT flags)
{
    const auto style = static_cast<DWORD>(GetWindowLong(window, word));
    // Bits are removed before others are added, so a bit in both ends up set: 0x5 without 0x4 and
    // with 0x2 gives 0x3.
    const DWORD next = (style & ~remove) | add;
    if (next == style)
        return FALSE;
    SetWindowLong(window, word, next);
    // The added flags keep position, size, order and activation, so just what the caller's flags
    // ask for takes effect.
    if (flags)
        SetWindowPos(window, 0, 0, 0, 0, 0, flags | SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    return TRUE;
}

} // namespace

BOOL CWnd::ModifyStyle(DWORD remove, DWORD add, UINT flags)
{
    return ChangeStyle(m_hWnd, GWL_STYLE, remove, add, flags);
}

BOOL CWnd::ModifyStyleEx(DWORD remove, DWORD add, UINT flags)
{
    return ChangeStyle(m_hWnd, GWL_EXSTYLE, remove, add, flags);
}

} // namespace platform
