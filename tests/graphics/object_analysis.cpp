// Finds drawing objects that were never deleted, and shows each with its picture.
#include "graphics/drawing/object_analysis.h"

#include "base/process/registry_access.h"
#include "diagnostics/drawing_objects.h"
#include "diagnostics/log_file.h"
#include "graphics/drawing/offscreen.h"
#include "graphics/gdi/owned.h"

#include "platform/draw/bitmap.h"
#include "platform/system/paths.h"
#include "platform/testing/screen.h"
#include "platform/window/queue.h"

#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <set>
#include <thread>
#include <unistd.h>

using namespace client;

namespace {

int CountObjects(C_QuarnHookItem::Kind kind)
{
    C_HookItemTree objects = GetHookedObjects();
    int count = 0;
    for (const C_QuarnHookItem* item = objects.FindFirst(); item; item = objects.FindNext(*item))
        count += item->kind == kind;
    return count;
}

// A thread that creates drawing objects, and then only handles its messages.
class Painter
{
public:
    Painter()
        : mThread([this] {
            const HDC context = CreateCompatibleDC(0);
            MSG message;
            PeekMessage(&message, 0, 0, 0, PM_NOREMOVE);
            mbStands = true;
            while (!mbEnds) {
                MsgWaitForMultipleObjects(0, nullptr, FALSE, 10, QS_ALLINPUT);
                PeekMessage(&message, 0, 0, 0, PM_REMOVE);
            }
            DeleteDC(context);
        })
    {
        while (!mbStands)
            std::this_thread::yield();
    }
    ~Painter()
    {
        mbEnds = true;
        mThread.join();
    }

private:
    std::atomic<bool> mbStands{false}, mbEnds{false};
    std::thread mThread;
};

TEST(ObjectAnalysis, LeavesAPictureOfWhatIsForgotten)
{
    const TestStage stage;
    const auto folder = std::filesystem::temp_directory_path() / ("drawing-objects-" + std::to_string(getpid()));
    SetInstallationDirectory(C_StringU(UnmapPath(folder.string())));
    { // The first one leaves objects that all later ones share.
        const Painter first;
    }
    StartAPIHookingGDI();
    {
        const Painter painter;
        const GdiObjectOwner forgotten(CreateBitmap(20, 10, 1, 32, nullptr)), brush(CreateSolidBrush(RGB(255, 0, 0)));
        DeleteObject(CreateBitmap(5, 5, 1, 32, nullptr));
        EXPECT_EQ(CountObjects(C_QuarnHookItem::kBitmap), 1);
        EXPECT_EQ(CountObjects(C_QuarnHookItem::kBrush), 1);
        const auto log = std::make_shared<C_QuarnDebugfile>(kApiHookLog, kLogDebug);
        g_APIHookLog.Set(log);
        AnalyseGDIObjects();
        g_APIHookLog.Set(nullptr);
        std::ifstream file(MapPath(log->GetPath().GetView()));
        const std::string text(std::istreambuf_iterator<char>(file), {});
        EXPECT_NE(text.find("Found Bitmap 0x"), text.npos);
        EXPECT_NE(text.find("   age: "), text.npos) << "since when it is forgotten";
    }
    EXPECT_EQ(CountObjects(C_QuarnHookItem::kBitmap), 0);
    StopAPIHookingGDI();
    {
        const GdiObjectOwner later(CreateBitmap(20, 10, 1, 32, nullptr));
        EXPECT_EQ(CountObjects(C_QuarnHookItem::kBitmap), 0) << "the records would fill the memory";
    }

    std::set<std::string> found;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        const std::string name = entry.path().filename();
        if (entry.is_regular_file() && name.ends_with(".png"))
            found.insert(entry.path().parent_path().filename().string() + name.substr(14, name.rfind('_') - 14));
    }
    EXPECT_EQ(found, (std::set<std::string>{"Bitmap_20x10", "Brush_128x64", "DC_512x512"}));
    EXPECT_EQ(std::filesystem::status(folder).permissions(), std::filesystem::perms::owner_all);
    std::filesystem::remove_all(folder);
    SetInstallationDirectory({});
}

TEST(ObjectAnalysis, PaintingOverTheScreenLeavesNothingBehind)
{
    const TestStage stage;
    StartAPIHookingGDI();
    C_OffscreenDC surface;
    surface.CreateDrawingSurface(10, 10);
    const int before = CountObjects(C_QuarnHookItem::kContext);
    surface.CopyScreenBehind(0);
    EXPECT_EQ(CountObjects(C_QuarnHookItem::kContext), before);
    StopAPIHookingGDI();
}

} // namespace
