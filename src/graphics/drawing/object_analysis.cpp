#include "graphics/drawing/object_analysis.h"

#include "graphics/drawing/snapshot.h"
#include "graphics/values/bitmap_value.h"

#include "base/process/clock.h"
#include "diagnostics/drawing_objects.h"
#include "diagnostics/log_file.h"
#include "diagnostics/private_files.h"

#include "platform/system/paths.h"
#include "platform/window/thread_calls.h"

#include <fstream>
#include <unistd.h>

namespace client {

namespace {

constexpr char kFrame[] = "** **********************************************************************";

void Log(const char* format, auto... values)
{
    C_StringA line;
    line.Format(format, values...);
    if (const auto log = g_APIHookLog.Get())
        log->Log(line.GetView());
}

void WriteFile(const C_StringU& path, const void* bytes, size_t size)
{
    std::ofstream file(platform::MapPath(path.GetText()), std::ios::binary);
    file.write(static_cast<const char*>(bytes), static_cast<std::streamsize>(size));
}

// Writes a picture of the first 512 pixels of a context. This runs on the context's own thread, which may be drawing
// into it.
void DumpContext(const C_QuarnHookItem& item, const C_StringU& folder)
{
    constexpr DWORD kPatience = 1000; // in ms
    const auto dump = [item = item, folder]() mutable {
        constexpr int32_t kSide = 512;
        C_Gui__Snapshot picture(kSide, kSide);
        picture.Fill(RGB(128, 128, 128));
        // Fails when the context was deleted meanwhile.
        if (BitBlt(picture.m_hDC, 0, 0, kSide, kSide, static_cast<HDC>(item.handle), 0, 0, SRCCOPY))
            DumpHookedBitmap(picture.DetachBitmap(), item, folder);
    };
    platform::RunOnThread(item.thread, dump, kPatience);
}

void DumpBrush(C_QuarnHookItem& item, const C_StringU& folder)
{
    constexpr RECT kArea{0, 0, 128, 64};
    C_Gui__Snapshot picture(kArea.right, kArea.bottom);
    FillRect(picture.m_hDC, &kArea, static_cast<HBRUSH>(item.handle));
    DumpHookedBitmap(picture.DetachBitmap(), item, folder);
}

} // namespace

C_StringU CreateAPIHookDumpFolder()
{
    C_StringU name;
    name.Format(u"Debug\\APIHook_%s_%d\\", FormatCurrentTime(u"_%Y.%m.%d_%H.%M.%S").GetText(), int{getpid()});
    return MakeLogFolder(name);
}

void DumpHookedBitmap(HBITMAP bitmap, C_QuarnHookItem& item, const C_StringU& folder)
{
    const std::vector<uint8_t> file = PackedDIBToBmpFileImage(BitmapToPackedDIB(bitmap));
    C_BitmapValue value;
    std::vector<uint8_t> png;
    if (value.Load(file.data(), file.size()))
        value.GetImage()->WritePng(png);
    C_StringA size = "0x0_";
    if (!value.IsEmpty())
        size.Format("%dx%d_", value.GetWidth(), value.GetHeight());
    C_StringA name;
    name.Format("img_%s_%s0x%08X.png", item.GetLocationKey().GetText(), size.GetText(), item.handle);
    const C_StringU path = folder + name.ToStringU();
    const C_StringA description = item.Describe();
    WriteFile(path, png.data(), png.size());
    WriteFile(path + u".txt", description.GetText(), static_cast<size_t>(description.GetByteLength()));
}

void AnalyseGDIObjects()
{
    for (const char* line : {kFrame, "**", "** Starting analysis of GDI32 objects ...", "**", "**"})
        Log("%s", line);
    const C_StringU folder = CreateAPIHookDumpFolder();
    if (folder.IsEmpty())
        return Log("%s", "There is no place for them.");
    const auto subfolder = [&folder](const char16_t* name) {
        const C_StringU path = folder + name;
        MakePrivateFolders(path);
        return path;
    };
    const C_StringU bitmapFolder = subfolder(u"Bitmap\\"), contextFolder = subfolder(u"DC\\"),
                    brushFolder = subfolder(u"Brush\\");
    // The pictures made here are drawing objects too, so the list is taken before them.
    C_HookItemTree objects = GetHookedObjects();
    int bitmaps = 0, contexts = 0, brushes = 0;
    for (C_QuarnHookItem* item = objects.FindFirst(); item; item = objects.FindNext(*item)) {
        C_StringA place;
        place.Format("   age: %d sec.   at: %s", static_cast<int>(std::time(nullptr) - item->created),
                     item->GetLocationKey().GetText());
        switch (item->kind) {
        case C_QuarnHookItem::kBitmap:
            ++bitmaps;
            Log("Found Bitmap 0x%08X%s", item->handle, place.GetText());
            DumpHookedBitmap(static_cast<HBITMAP>(item->handle), *item, bitmapFolder);
            break;
        case C_QuarnHookItem::kContext:
            ++contexts;
            Log("    Found DC 0x%08X%s", item->handle, place.GetText());
            DumpContext(*item, contextFolder);
            break;
        case C_QuarnHookItem::kBrush:
            ++brushes;
            Log(" Found Brush 0x%08X%s", item->handle, place.GetText());
            DumpBrush(*item, brushFolder);
            break;
        }
    }
    Log("%s", "");
    Log("Total:  %d", bitmaps + contexts + brushes);
    Log("Bitmap: %d", bitmaps);
    Log("DC:     %d", contexts);
    Log("Brush:  %d", brushes);
    for (const char* line : {"", "**", "... Analysis of GDI32 objects completed", "**", kFrame})
        Log("%s", line);
}

} // namespace client
