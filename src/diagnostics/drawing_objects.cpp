/*
 * Keeps a record of each bitmap, context and brush made while the watch is on, to find those that
 * are never released. The platform reports creation and removal to the single C_QuarnHook, which
 * stores raw stack frames under its lock. GetHookedObjects copies these records and only then
 * turns the frames into text, as that is slow. From this text an item derives its location key on
 * demand, so leaks from the same place can be grouped.
 */
#include "diagnostics/drawing_objects.h"

#include "diagnostics/frames.h"
#include "diagnostics/log_file.h"
#include "diagnostics/stack_walker.h"

#include "base/packing/digests.h"

#include "platform/draw/gdi.h"
#include "platform/draw/object_watch.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <vector>

namespace client {

// --- Records --------------------------------------------------------------------------------------------------------

const C_StringA& C_QuarnHookItem::GetLocationKey()
{
    // The key is computed once and kept, so stackLines must be complete before the first call that
    // finds any.
    if (!mLocationKey.IsEmpty() || stackLines.IsEmpty())
        return mLocationKey;
    constexpr size_t kLength = 10;
    const C_StringA lines = stackLines.JoinA("\n");
    // Ten hexadecimal digits of the digest are enough as a name. In the loop, 0 to 9 become g to
    // p, which cannot collide with a to f: 3 turns into j.
    std::string key(ComputeRipemd160Hex(lines.GetLength(), lines.GetText()).GetView().substr(0, kLength));
    // The key consists of letters only, because it becomes part of file names.
    for (char& character : key)
        if (character <= '9')
            character = static_cast<char>(character - '0' + 'g');
    mLocationKey = C_StringA(key);
    return mLocationKey;
}

C_StringA C_QuarnHookItem::Describe()
{
    C_StringA text;
    text.Format("Item      : %s\nLocation  : %s\nHandle    : 0x%08X\nAge       : %d sec.\n\n",
                kind == kBitmap    ? "Bitmap"
                : kind == kContext ? "DC"
                                   : "unknown",
                GetLocationKey().GetText(), handle, static_cast<int>(std::time(nullptr) - created));
    return text + stackLines.JoinA("\n");
}

// --- The watch ------------------------------------------------------------------------------------------------------

namespace {

// Where an object was created. The names of the functions are only looked up when the records are read.
struct S_Place
{
    // Frames beyond the first 24 are dropped, which bounds the size of each record.
    static constexpr size_t kDepth = 24;
    std::array<S_Frame, kDepth> frames;
    size_t count = 0;
    C_QuarnHookItem item;
};

// Works on a copied place, without the lock of C_QuarnHook. The lines come back in the order in
// which ShowFrames writes them.
C_StringListA NameFrames(const S_Place& place)
{
    S_Frames frames;
    for (size_t i = 0; i < place.count; ++i)
        frames.Add(place.frames[i]);
    std::vector<char> memory(1 << 16);
    C_ReportText text(memory.data(), memory.size());
    StackWalker walker;
    walker.SetErrorOutput(false);
    const std::lock_guard lock(g_StackWalkLock);
    walker.ShowFrames(frames, text);
    C_StringListA lines;
    lines.SplitA(C_StringA(text.GetView()), "\n");
    return lines;
}

class C_QuarnHook : public platform::I_DrawingObjectWatch
{
public:
    void OnObjectMade(HGDIOBJ handle, DWORD type) override
    {
        // Types other than the three watched ones give 0 and are ignored.
        const C_QuarnHookItem::Kind kind = KindOf(type);
        if (!kind)
            return;
        // The stack is captured before the lock is taken, so that threads creating objects hold
        // each other up only for the insertion.
        S_Frames frames;
        CaptureFrames(frames);
        S_Place place;
        place.count = std::min(frames.GetStored(), S_Place::kDepth);
        for (size_t i = 0; i < place.count; ++i)
            place.frames[i] = frames.Get(i);
        place.item.handle = static_cast<uint32_t>(handle);
        place.item.kind = kind;
        place.item.created = std::time(nullptr);
        place.item.thread = GetCurrentThreadId();
        const std::lock_guard lock(mLock);
        // If a handle is used again while an old record still exists, the new record replaces it.
        mPlaces.insert_or_assign({handle, kind}, std::move(place));
    }
    void OnObjectGone(HGDIOBJ handle, DWORD type) override
    {
        const std::lock_guard lock(mLock);
        // Erasing an unknown key does nothing, so objects made before the watch began or of
        // another type need no check.
        mPlaces.erase({handle, KindOf(type)});
    }

    C_HookItemTree GetObjects()
    {
        // Copying keeps the lock short. With the lock held during NameFrames, each thread that
        // makes or deletes an object would have to wait for it. The names go into the copies only,
        // so every call looks them up again.
        std::vector<S_Place> places;
        {
            const std::lock_guard lock(mLock);
            for (const auto& [key, place] : mPlaces)
                places.push_back(place);
        }
        C_HookItemTree tree;
        for (S_Place& place : places) {
            place.item.stackLines = NameFrames(place);
            tree.Add(std::move(place.item));
        }
        return tree;
    }
    void Forget()
    {
        const std::lock_guard lock(mLock);
        mPlaces.clear();
    }

private:
    static C_QuarnHookItem::Kind KindOf(DWORD type)
    {
        return type == OBJ_BITMAP  ? C_QuarnHookItem::kBitmap
               : type == OBJ_DC    ? C_QuarnHookItem::kContext
               : type == OBJ_BRUSH ? C_QuarnHookItem::kBrush
                                   : C_QuarnHookItem::Kind{};
    }

    std::mutex mLock;
    std::map<std::pair<HGDIOBJ, C_QuarnHookItem::Kind>, S_Place> mPlaces;
};

C_QuarnHook& Hook()
{
    static C_QuarnHook& hook = *new C_QuarnHook; // never deleted: threads may outlive main
    return hook;
}

std::atomic<bool> isHooked{false};

void LogLine(const char* text)
{
    if (const auto log = g_APIHookLog.Get())
        log->Log(text);
}

} // namespace

bool IsAPIHookingGDI()
{
    return isHooked;
}

void StartAPIHookingGDI()
{
    isHooked = true;
    platform::WatchDrawingObjects(&Hook());
}

void StopAPIHookingGDI()
{
    LogLine("Stopping API hooking for GDI32...");
    // The watch ends before the records are deleted; otherwise objects made in between would leave
    // new ones behind.
    platform::WatchDrawingObjects(nullptr);
    isHooked = false;
    Hook().Forget();
    LogLine("...Succeeded. API hooking for GDI32 is disabled now.");
}

C_HookItemTree GetHookedObjects()
{
    return Hook().GetObjects();
}

} // namespace client
