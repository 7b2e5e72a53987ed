// Window words, texts and properties, and the functions that walk through the tree.
#include "platform/system/errors.h"
#include "platform/system/process.h"
#include "platform/system/text.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

#include <algorithm>

namespace platform {

namespace {

// Appends the handles depth first: each child, then all that is below it, then its next lower
// sibling. Handles are kept instead of pointers because the visit comes after the lock is
// released, when a window may already be gone. The caller holds the TreeLock.
void CollectBelow(const Window* window, std::vector<HWND>& handles)
{
    for (const Window* child = window->children.top; child; child = child->lower) {
        handles.push_back(child->handle);
        CollectBelow(child, handles);
    }
}

HWND HandleOf(const Window* window)
{
    return window ? window->handle : 0;
}

// Calls `visit` for the windows that still exist, until it returns false.
BOOL VisitAll(const std::vector<HWND>& handles, WNDENUMPROC visit, LPARAM data)
{
    // A visit may destroy windows that come later in the list, so each handle is tested just
    // before its turn. One that has gone is skipped and does not end the round.
    for (const HWND handle : handles)
        if (IsWindow(handle) && !visit(handle, data))
            return FALSE;
    // An empty list gives FALSE, just like a visit that stopped the round. A list whose windows
    // have all gone in the meantime still gives TRUE.
    return !handles.empty();
}

} // namespace

HWND GetParent(HWND handle)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    if (!window)
        return 0;
    return window->parent ? window->parent->handle : window->owner;
}

// Whether the other window belongs to this one, directly or through others. If this one were put into it, searches for
// the last owner would go round for ever.
static bool Owns(const Window* window, Window* other)
{
    // Each round climbs from `other` to its root and on to that root's owner. For example, if this
    // window owns a dialog and `other` is a button in it, the root is the dialog, its owner is
    // this window, and the answer is true.
    while (Window* const owner = FindWindowObject(RootOf(other)->owner)) {
        if (IsInside(owner, window))
            return true;
        other = owner;
    }
    return false;
}

// This sends no messages, so that a window can be moved into one of another thread while that thread is busy.
HWND SetParent(HWND handle, HWND parentHandle)
{
    // These three outlive the locked block, because the display is told only after the lock is
    // released, and by then only the handle may be used.
    HWND former = 0;
    bool wasTop = false;
    bool becomesTop = false;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        becomesTop = parentHandle == 0 || parentHandle == GetDesktopWindow();
        Window* parent = becomesTop ? nullptr : FindWindowObject(parentHandle);
        // A parent inside the window would close the tree into a ring. A parent handle that is
        // neither 0 nor the desktop, but finds no window, fails too and does not make the window
        // top-level.
        if (!window || window->isBeingDestroyed || (!parent && !becomesTop) ||
            (parent && (IsInside(parent, window) || Owns(window, parent)))) {
            SetLastError(ERROR_INVALID_HANDLE);
            return 0;
        }
        // For a top-level window this is the desktop, not its owner as GetParent would return.
        former = window->parent ? window->parent->handle : GetDesktopWindow();
        // With the same parent nothing is touched, not even the order among the siblings. Both are
        // null when a top-level window is to stay one.
        if (window->parent == parent)
            return former;
        // This has to come before the unlinking, while the window still has its former parent and
        // the place there that must be painted again.
        if (window->IsVisible() && window->parent)
            MarkUncovered(window->parent, window->rect);
        wasTop = window->IsTopLevel();
        UnlinkWindow(window);
        if (becomesTop) {
            // Only top-level windows carry this part. It starts with the present size, and the
            // other branch discards it when the window becomes a child.
            window->top = std::make_shared<TopLevel>(handle, window->Width(), window->Height());
            LinkOnTop(window);
        } else {
            window->top.reset();
            LinkWindow(window, parent, nullptr);
        }
        MarkWhole(window);
    }
    if (wasTop && !becomesTop) {
        GetDisplay().Destroy(handle);
        ForgetGuestPlaces(handle);
    }
    if (becomesTop && !wasTop)
        CreateOnDisplay(handle);
    return former;
}

HWND GetAncestor(HWND handle, UINT which)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window)
        return 0;
    if (which == GA_PARENT)
        return window->parent ? window->parent->handle : GetDesktopWindow();
    window = RootOf(window);
    // GA_ROOT, like any unknown value, skips this loop and returns the root. An owner may itself
    // be a child, so each step goes on to the root of the owner.
    while (which == GA_ROOTOWNER && window->owner) {
        Window* owner = FindWindowObject(window->owner);
        // When the owner no longer exists, the climb ends with the last root that was found.
        if (!owner)
            break;
        window = RootOf(owner);
    }
    return window->handle;
}

HWND GetWindow(HWND handle, UINT which)
{
    const TreeLock lock;
    // The desktop is handled before the lookup and answers only GW_CHILD, with the topmost
    // top-level window.
    if (handle == GetDesktopWindow())
        return which == GW_CHILD ? HandleOf(TopLevels().top) : 0;
    const Window* window = FindWindowObject(handle);
    if (!window)
        return 0;
    switch (which) {
    case GW_HWNDFIRST: return HandleOf(SiblingsIn(window->parent).top);
    case GW_HWNDLAST: return HandleOf(SiblingsIn(window->parent).bottom);
    case GW_HWNDNEXT: return HandleOf(window->lower);
    case GW_HWNDPREV: return HandleOf(window->higher);
    case GW_OWNER: return window->owner;
    case GW_CHILD: return HandleOf(window->children.top);
    default: return 0;
    }
}

BOOL IsChild(HWND ancestor, HWND handle)
{
    const TreeLock lock;
    const Window* above = FindWindowObject(ancestor);
    const Window* window = FindWindowObject(handle);
    return above && window && window != above && IsInside(window, above);
}

HWND GetDlgItem(HWND handle, int id)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    // Looks only at direct children, from the top down, so of several with the same id the topmost
    // one wins.
    for (const Window* child = window ? window->children.top : nullptr; child; child = child->lower)
        if (static_cast<int>(child->id) == id)
            return child->handle;
    return 0;
}

int GetDlgCtrlID(HWND handle)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    // A top-level window gives 0, as does an unknown handle, so 0 need not mean that a child has
    // the id 0.
    return window && window->parent ? static_cast<int>(window->id) : 0;
}

BOOL EnumChildWindows(HWND parent, WNDENUMPROC visit, LPARAM data)
{
    if (!visit)
        return Fail(ERROR_INVALID_PARAMETER);
    std::vector<HWND> handles;
    {
        const TreeLock lock;
        // Only 0 and the desktop stand for the top-level windows. Another unknown handle leaves
        // the list empty, and the call returns FALSE.
        if (const Window* window = FindWindowObject(parent))
            CollectBelow(window, handles);
        else if (parent == 0 || parent == GetDesktopWindow())
            handles = TopLevelHandles();
    }
    // The lock is released by now, so `visit` does not run under the one taken here.
    return VisitAll(handles, visit, data);
}

BOOL EnumThreadWindows(DWORD thread, WNDENUMPROC visit, LPARAM data)
{
    if (!visit)
        return Fail(ERROR_INVALID_PARAMETER);
    std::vector<HWND> handles;
    {
        const TreeLock lock;
        for (const Window* window = TopLevels().top; window; window = window->lower)
            if (window->queue->threadId == thread)
                handles.push_back(window->handle);
    }
    return VisitAll(handles, visit, data);
}

DWORD GetWindowThreadProcessId(HWND handle, DWORD* process)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    // For an unknown window, `*process` keeps its former value.
    if (process && window)
        *process = GetCurrentProcessId();
    return window ? window->queue->threadId : 0;
}

// --- Words ----------------------------------------------------------------------------------------------------------

LONG_PTR GetWindowLong(HWND handle, int index)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    if (!window) {
        SetLastError(ERROR_INVALID_HANDLE);
        return 0;
    }
    switch (index) {
    case GWL_WNDPROC: return reinterpret_cast<LONG_PTR>(window->procedure);
    case GWL_ID: return window->id;
    // Returned as signed 32-bit numbers, because callers compare them with ints.
    case GWL_STYLE: return static_cast<LONG>(window->style);
    // With the highest bit set, 0x80000000 comes back as -2147483648.
    case GWL_EXSTYLE: return static_cast<LONG>(window->exStyle);
    case GWL_USERDATA: return window->userData;
    default: return 0;
    }
}

namespace {

LONG_PTR ReplaceWord(HWND handle, int index, LONG_PTR value)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window) {
        SetLastError(ERROR_INVALID_HANDLE);
        return 0;
    }
    // GetWindowLong takes the TreeLock again while it is held here, so the lock must allow the
    // same thread to nest it.
    const LONG_PTR former = GetWindowLong(handle, index);
    switch (index) {
    case GWL_WNDPROC:
        // Null is ignored and the window keeps its procedure, which is still returned.
        if (value)
            window->procedure = reinterpret_cast<WNDPROC>(value);
        break;
    case GWL_ID: window->id = static_cast<int32_t>(value); break;
    case GWL_STYLE:
        window->style = static_cast<DWORD>(value);
        // The exclusive or leaves the bits that differ: 0x40000000 and 0x50000000 give 0x10000000,
        // which is WS_VISIBLE. Only showing or hiding a child counts here.
        if ((former ^ value) & WS_VISIBLE && window->parent)
            Input().rearranged = true;
        break;
    case GWL_EXSTYLE:
        window->exStyle = static_cast<DWORD>(value);
        // The parent's mark is only ever set here. Taking the style from the child again does not
        // clear it.
        if (window->parent)
            window->parent->transparentBelow |= (window->exStyle & WS_EX_TRANSPARENT) != 0;
        break;
    case GWL_USERDATA: window->userData = value; break;
    default: break;
    }
    return former;
}

} // namespace

LONG_PTR SetWindowLong(HWND handle, int index, LONG_PTR value)
{
    const LONG_PTR former = ReplaceWord(handle, index, value);
    // Runs after ReplaceWord has released its lock, and only when a style word has really changed.
    if ((index == GWL_STYLE || index == GWL_EXSTYLE) && former != value)
        UpdateTraits(handle);
    return former;
}

void SetWindowObject(HWND handle, void* object)
{
    const TreeLock lock;
    if (Window* window = FindWindowObject(handle))
        window->object = object;
}

void* GetWindowObject(HWND handle)
{
    const ThreadQueue& own = ThreadQueue::Current();
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    // Only the thread that owns the window gets the object. For others the result is null, as if
    // none had been set.
    return window && window->queue == &own ? window->object : nullptr;
}

BOOL SetProp(HWND handle, const WCHAR* name, LONG_PTR value)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window || !name)
        return FALSE;
    window->properties[name] = value;
    return TRUE;
}

LONG_PTR GetProp(HWND handle, const WCHAR* name)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window || !name)
        return 0;
    const auto entry = window->properties.find(std::u16string_view(name));
    // A stored 0 looks the same as a missing entry.
    return entry == window->properties.end() ? 0 : entry->second;
}

LONG_PTR RemoveProp(HWND handle, const WCHAR* name)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window || !name)
        return 0;
    // Takes the entry out of the map and keeps its value for the result. Without such an entry the
    // node is empty.
    const auto entry = window->properties.extract(name);
    return entry ? entry.mapped() : 0;
}

// --- Texts ----------------------------------------------------------------------------------------------------------

BOOL SetWindowText(HWND window, const WCHAR* text)
{
    // A null text is sent as an empty one, so the handler gets a valid pointer.
    return IsWindow(window) && SendMessage(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text ? text : u"")) != 0;
}

int GetWindowTextLength(HWND window)
{
    return static_cast<int>(SendMessage(window, WM_GETTEXTLENGTH, 0, 0));
}

int GetWindowText(HWND window, WCHAR* text, int size)
{
    if (!text || size <= 0)
        return 0;
    // The buffer holds an empty text even if no handler writes to it.
    text[0] = 0;
    return static_cast<int>(SendMessage(window, WM_GETTEXT, static_cast<WPARAM>(size), reinterpret_cast<LPARAM>(text)));
}

std::u16string WindowText(HWND window)
{
    const int length = GetWindowTextLength(window);
    if (length <= 0)
        return {};
    // One more for the closing zero: a length of 5 makes 6 places, and GetWindowText then reports
    // 5. The text may change between the two messages, so the second count decides the final size.
    std::u16string text(static_cast<size_t>(length) + 1, u'\0');
    text.resize(static_cast<size_t>(GetWindowText(window, text.data(), static_cast<int>(text.size()))));
    return text;
}

} // namespace platform
