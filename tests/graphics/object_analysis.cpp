// Drawing objects that nobody deletes are found again, each with its picture.
#include "graphics/drawing/object_analysis.h"

#include "base/registry_access.h"
#include "diagnostics/drawing_objects.h"
#include "graphics/gdi/owned.h"

#include "platform/draw/bitmap.h"
#include "platform/system/paths.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <set>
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

TEST(ObjectAnalysis, LeavesAPictureOfWhatIsForgotten)
{
    const TestStage stage;
    const auto folder = std::filesystem::temp_directory_path() / ("drawing-objects-" + std::to_string(getpid()));
    SetInstallationDirectory(C_StringU(UnmapPath(folder.string())));
    StartAPIHookingGDI();
    {
        const GdiObjectOwner forgotten(CreateBitmap(20, 10, 1, 32, nullptr)), brush(CreateSolidBrush(RGB(255, 0, 0)));
        DeleteObject(CreateBitmap(5, 5, 1, 32, nullptr));
        EXPECT_EQ(CountObjects(C_QuarnHookItem::kBitmap), 1);
        EXPECT_EQ(CountObjects(C_QuarnHookItem::kBrush), 1);
        AnalyseGDIObjects();
    }
    EXPECT_EQ(CountObjects(C_QuarnHookItem::kBitmap), 0);
    StopAPIHookingGDI();

    std::set<std::string> found;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        const std::string name = entry.path().filename();
        if (entry.is_regular_file() && name.ends_with(".png"))
            found.insert(entry.path().parent_path().filename().string() + name.substr(14, name.rfind('_') - 14));
    }
    EXPECT_EQ(found, (std::set<std::string>{"Bitmap_20x10", "Brush_128x64"}));
    std::filesystem::remove_all(folder);
    SetInstallationDirectory({});
}

} // namespace
