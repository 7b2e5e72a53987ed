/*
 * Keeps one table of pens and one of brushes, each with its own lock and with the colour as key.
 * Pens stay for the life of the process, while brushes are counted and deleted with their last
 * user.
 */
#include "graphics/drawing/shared_objects.h"

#include "diagnostics/process_end.h"

#include <memory>
#include <mutex>
#include <unordered_map>

namespace client {

namespace {

// Never destroyed, because windows may be destroyed while the process ends.
struct S_Pens
{
    std::mutex lock;
    std::unordered_map<COLORREF, HPEN> pens;
};
S_Pens& Pens()
{
    static S_Pens& pens = *new S_Pens;
    return pens;
}

struct S_Brushes
{
    std::mutex lock;
    std::unordered_map<COLORREF, std::unique_ptr<C_SysColorHandler::C_SCHBrush>> brushes;
};
S_Brushes& Brushes()
{
    static S_Brushes& brushes = *new S_Brushes;
    return brushes;
}

} // namespace

HPEN C_Pen_::GetPen(COLORREF colour)
{
    S_Pens& table = Pens();
    const std::scoped_lock guard(table.lock);
    // A new colour gets a null entry here, which is then filled; a failed creation is tried again
    // at the next request.
    HPEN& pen = table.pens[colour];
    if (!pen)
        pen = CreatePen(PS_SOLID, 1, colour);
    return pen;
}

C_SysColorHandler::C_SCHBrush* C_SysColorHandler::GetBrush(COLORREF colour, C_SCHBrush* held)
{
    if (held && held->colour == colour)
        return held;
    // Must come before the lock is taken, because ReleaseBrush locks the same mutex, which is not
    // recursive.
    ReleaseBrush(held);
    S_Brushes& table = Brushes();
    const std::scoped_lock guard(table.lock);
    std::unique_ptr<C_SCHBrush>& entry = table.brushes[colour];
    if (!entry)
        entry = std::make_unique<C_SCHBrush>(C_SCHBrush{colour, CreateSolidBrush(colour), 0});
    ++entry->references;
    return entry.get();
}

void C_SysColorHandler::ReleaseBrush(C_SCHBrush* held)
{
    if (!held || g_ProcessTerminating)
        return;
    S_Brushes& table = Brushes();
    const std::scoped_lock guard(table.lock);
    if (--held->references > 0)
        return;
    // The entry owns the structure behind `held`, so the brush is deleted first and the pointer is
    // invalid after the erase.
    DeleteObject(held->brush);
    table.brushes.erase(held->colour);
}

} // namespace client
