/*
 * Finds the element that belongs to a window handle. Main and inner windows have a table each, and
 * a handle is known only under the role with which it was registered. Registering, removing and
 * finding hold the table's own lock for just that one access.
 */
#include "forms/element_windows.h"

#include "base/hash_tables.h"

#include "platform/window/window.h"

namespace client {

namespace {

using Table = T_NDTSHashtable32<C_Client__Element>;

Table& TableOf(WindowRole role)
{
    static Table mainWindows(false, 401);
    static Table innerWindows(false, 47);
    return role == WindowRole::Main ? mainWindows : innerWindows;
}

// Holds the table's lock for its own lifetime, so each way out of a function releases it.
class Guard
{
public:
    explicit Guard(Table& table)
        : mTable(table)
    {
        EnterCriticalSection(&mTable.lock);
    }
    ~Guard() { LeaveCriticalSection(&mTable.lock); }
    Guard(const Guard&) = delete;
    Guard& operator=(const Guard&) = delete;

private:
    Table& mTable;
};

int32_t KeyOf(HWND window)
{
    return static_cast<int32_t>(window);
}

} // namespace

void RegisterElementWindow(HWND window, C_Client__Element* element, WindowRole role)
{
    Table& table = TableOf(role);
    const Guard guard(table);
    table.SetAt(KeyOf(window), element);
}

C_Client__Element* UnregisterElementWindow(HWND window, WindowRole role)
{
    Table& table = TableOf(role);
    const Guard guard(table);
    return table.RemoveKey(KeyOf(window));
}

C_Client__Element* FindElementOfWindow(HWND window, WindowRole role)
{
    if (!window)
        return nullptr;
    Table& table = TableOf(role);
    const Guard guard(table);
    return table.Lookup(KeyOf(window));
}

// Other frames, which no table knows, may stand lower: two of them would change places for ever.
void PutBehindElements(HWND frame)
{
    // Walks down the stacking order. The frame goes to the bottom as soon as an element's main
    // window turns up below it; if there are only other frames, it stays where it is.
    for (HWND below = GetWindow(frame, GW_HWNDNEXT); below; below = GetWindow(below, GW_HWNDNEXT)) {
        if (FindElementOfWindow(below)) {
            SetWindowPos(frame, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
            return;
        }
    }
}

} // namespace client
