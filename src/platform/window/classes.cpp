/*
 * Keeps the window classes by name and hands them out as shared pointers to constant objects.
 * Registration copies a WNDCLASS into such an object and stores it under its upper-case name, in
 * the program's table or in the built-in one. A lookup asks the program's table first, so a
 * program's class hides a built-in one of the same name. FindWindowClass takes no lock itself,
 * while the functions that register, unregister or report a class hold the tree lock.
 */
#include "platform/window/tree.h"

#include "platform/draw/bitmap.h"
#include "platform/system/errors.h"
#include "platform/system/text.h"

#include <map>

namespace platform {

namespace {

struct ClassTable
{
    // The names are in upper case.
    using Names = std::map<std::u16string, std::shared_ptr<const WindowClass>, std::less<>>;
    Names ofProgram;
    Names builtin; // used again when the program unregisters its own class of that name
    WORD nextAtom = 0xC001;

    std::shared_ptr<const WindowClass> Find(std::u16string_view upper) const
    {
        for (const Names* names : {&ofProgram, &builtin})
            if (const auto found = names->find(upper); found != names->end())
                return found->second;
        return nullptr;
    }
};

ClassTable& Classes()
{
    static ClassTable table;
    return table;
}

std::shared_ptr<const WindowClass> MakeClass(const WNDCLASS& source)
{
    auto made = std::make_shared<WindowClass>();
    made->name = source.lpszClassName;
    made->atom = Classes().nextAtom++;
    made->style = source.style;
    made->procedure = source.lpfnWndProc ? source.lpfnWndProc : DefWindowProc;
    made->background = source.hbrBackground;
    made->cursor = source.hCursor;
    made->icon = source.hIcon;
    return made;
}

WORD Register(const WNDCLASS& source, bool builtin)
{
    const TreeLock lock;
    auto& names = builtin ? Classes().builtin : Classes().ofProgram;
    // A new name gets an empty slot here, which is filled below through the reference.
    std::shared_ptr<const WindowClass>& slot = names[ToUpper(std::u16string(source.lpszClassName))];
    // A program must unregister its class before it can use the name again. A built-in class is
    // simply replaced, and whoever still holds the former object keeps it alive.
    if (slot && !builtin) {
        SetLastError(ERROR_ALREADY_EXISTS);
        return 0;
    }
    slot = MakeClass(source);
    return slot->atom;
}

} // namespace

std::shared_ptr<const WindowClass> FindWindowClass(const WCHAR* name)
{
    static const std::shared_ptr<const WindowClass> plain = [] {
        auto made = std::make_shared<WindowClass>();
        made->cursor = LoadCursor(0, IDC_ARROW);
        return made;
    }();
    // No name gives a class with just an arrow cursor, whereas an unknown name gives null.
    if (!name || !*name)
        return plain;
    if (auto found = Classes().Find(name)) // a name in upper case needs no conversion
        return found;
    return Classes().Find(ToUpper(std::u16string(name)));
}

WORD RegisterClass(const WNDCLASS* windowClass)
{
    if (!windowClass || !windowClass->lpszClassName || !*windowClass->lpszClassName) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    return Register(*windowClass, false);
}

WORD RegisterBuiltinClass(const WNDCLASS& windowClass)
{
    return Register(windowClass, true);
}

BOOL UnregisterClass(const WCHAR* name, HINSTANCE)
{
    const TreeLock lock;
    return name && Classes().ofProgram.erase(ToUpper(std::u16string(name))) > 0;
}

BOOL GetClassInfo(HINSTANCE, const WCHAR* name, WNDCLASS* windowClass)
{
    const TreeLock lock;
    // Without this test, a missing name would report the plain class, which nobody has registered.
    const std::shared_ptr<const WindowClass> found = name && *name ? FindWindowClass(name) : nullptr;
    if (!found || !windowClass)
        return FALSE;
    *windowClass = {found->style,      found->procedure,   0, found->icon, found->cursor,
                    found->background, found->name.c_str()};
    return TRUE;
}

std::u16string ClassNameOf(HWND handle)
{
    const TreeLock lock;
    const Window* window = FindWindowObject(handle);
    return window ? window->windowClass->name : std::u16string();
}

} // namespace platform
