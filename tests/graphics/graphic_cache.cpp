// The graphics of a connection: what the server sends, what elements get, and what the next session finds in the cache.
#include "graphics/cache/graphic_cache.h"
#include "base/records/buffer.h"
#include "graphics/decoders/system_images.h"
#include "graphics/gdi/owned.h"
#include "tests/data.h"

#include "platform/draw/gdi.h"
#include "platform/system/clock.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include "platform/system/resources.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <optional>
#include <string>

namespace client {

namespace {

namespace fs = std::filesystem;

// Passes the length along, since the files are binary and may contain zero bytes.
C_StringA ReadData(const char* name)
{
    const std::string bytes = ReadTestData(std::string("graphics/data/") + name);
    return C_StringA::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size()));
}

// Writes COM_UpdateGrafikCache2 as the server does.
class Update
{
public:
    // The count goes out first and is not compared with the entries that follow, so it must equal
    // the number of Bytes, Value and Name calls chained before Send.
    explicit Update(int32_t count) { mRecord.WriteInt32(count); }

    Update& Bytes(int32_t id, const char* name, const C_StringA& bytes)
    {
        Head(id, name, C_FLib__GrafikSignature::kRawBytes, true);
        mRecord.WriteBlobA(bytes);
        return *this;
    }
    Update& Value(int32_t id, const char* name, C_BitmapValue value)
    {
        Head(id, name, C_FLib__GrafikSignature::kImageValue, true);
        // The guard must stay in scope while the nested value is written.
        const C_NestedLevel deeper(mRecord);
        value.WriteNested(mRecord);
        return *this;
    }
    // Announces a graphic without its data, which the cache then has to find on disk. The tests
    // pass kind 2 for graphics that were first sent as bytes and 1 for those sent as values.
    Update& Name(int32_t id, const char* name, int32_t kind)
    {
        Head(id, name, kind, false);
        return *this;
    }
    // Ends the record with the ids to remove; without any, a count of 0 is still written.
    void Send(C_Fe__GrafikCache& cache, std::vector<int32_t> removed = {})
    {
        mRecord.WriteInt32(static_cast<int32_t>(removed.size()));
        mRecord.WriteInt32Array(removed.data(), static_cast<int32_t>(removed.size()));
        // A written record is copied before it is read, here and in the tests below.
        C_Buffer record = mRecord;
        cache.UpdateCache(record);
    }

private:
    // Writes the part common to all entries. The last flag announces whether data follows, so a
    // caller that passes true must write it next.
    void Head(int32_t id, const char* name, int32_t kind, bool hasData)
    {
        mRecord.WriteInt32(id);
        mRecord.WriteStringA(name);
        mRecord.WriteInt32(kind);
        mRecord.WriteBoolByte(hasData);
    }
    C_Buffer mRecord;
};

// Gives each test an empty cache folder of its own, by mapping drive C to a fresh temporary
// directory. GoogleTest builds a new fixture for each test, so only what a test does itself can be
// found in the folder.
class GraphicCache : public testing::Test
{
protected:
    GraphicCache()
    {
        RegisterImageDecoders();
        // mkdtemp replaces the six X in place, so this must be a writable array and not a pointer
        // to a literal.
        char name[] = "/tmp/graphic_cache_XXXXXX";
        mRoot = mkdtemp(name);
        // Has to be read before SetDrive changes it, because the destructor puts it back.
        mFormerDrive = DriveFolder('C');
        SetDrive('C', mRoot);
        SetRegistryFile("");
        HKEY key = 0;
        const char16_t folder[] = u"C:\\";
        RegCreateKeyEx(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Quarn.\\Quarn.Mendro", 0, nullptr, 0, KEY_WRITE, nullptr, &key,
                       nullptr);
        // The size is in bytes and includes the terminating zero, as REG_SZ expects. The value is
        // written before InitCacheDirectory runs, and the first session starts only after that.
        RegSetValueEx(key, u"FeCacheDir", 0, REG_SZ, reinterpret_cast<const BYTE*>(folder), sizeof folder);
        RegCloseKey(key);
        C_GrafikCacheFolder::InitCacheDirectory([](const C_StringU&) {});
        StartSession();
    }

    ~GraphicCache() override
    {
        SetDrive('C', mFormerDrive);
        fs::remove_all(mRoot);
        // Drops the resources that a test registered, so that later tests do not find them.
        ClearResources();
    }

    // Destroys the former cache and builds a new one, so everything held in memory is lost while
    // the files stay. The reported lines in mLines are kept across sessions.
    void StartSession()
    {
        mCache.emplace([this](const C_StringU& line) { mLines.push_back(line); });
    }

    C_BitmapValue Picture(const char* name)
    {
        const C_StringA bytes = ReadData(name);
        C_BitmapValue value;
        value.Load(bytes.GetDataBytes(), static_cast<size_t>(bytes.GetByteLength()));
        return value;
    }

    std::string mRoot;
    std::string mFormerDrive;
    std::vector<C_StringU> mLines;
    std::optional<C_Fe__GrafikCache> mCache;
};

} // namespace

TEST_F(GraphicCache, NextSessionNeedsOnlyNames)
{
    Update(3)
        .Bytes(100, "logo", ReadData("clear.png"))
        .Value(101, "photo", Picture("half.png"))
        .Bytes(102, "film", ReadData("moving.gif"))
        .Send(*mCache);
    // The first two letters of a name become folders and the rest names the file: "logo" is stored
    // at l/o/go.
    EXPECT_TRUE(fs::exists(mRoot + "/_V10/l/o/go.t"));
    EXPECT_TRUE(fs::exists(mRoot + "/_V10/p/h/oto.t")); // bitmap values have a mask beside their alpha channel
    // The first round checks graphics whose data just arrived. Then a new session is told only
    // their names, so the second round passes only if the files on disk suffice.
    for (int session = 0; session < 2; ++session) {
        EXPECT_EQ(mCache->GetGraphicName(100), "logo");
        for (int32_t id : {100, 101}) {
            ASSERT_NE(mCache->GetImageValue(id), nullptr) << id;
            EXPECT_EQ(mCache->GetImageRepresentation(id)->GetWidth(), 20);
        }
        EXPECT_NE(mCache->GetImageValue(102), nullptr);
        EXPECT_EQ(*mCache->GetLoadedData(102), ReadData("moving.gif")); // players of animations get the original file
        StartSession();
        Update(3).Name(100, "logo", 2).Name(101, "photo", 1).Name(102, "film", 2).Send(*mCache);
    }
}

TEST_F(GraphicCache, ANewPictureUnderAnOldNameHasItsOwnTransparency)
{
    Update(1).Bytes(100, "logo", ReadData("plain.png")).Send(*mCache);
    StartSession();
    // The name already has files on disk from the opaque picture of the session before. If what
    // was stored about its transparency were used again, the new picture would have no mask.
    Update(1).Bytes(100, "logo", ReadData("clear.png")).Send(*mCache);
    EXPECT_NE(mCache->GetImageRepresentation(100)->GetMask(), 0u);
}

TEST_F(GraphicCache, ElementsGetImagesAtTheirSize)
{
    std::string start(48, ' ');
    // Builds the least that counts as an enhanced metafile: record type 1 at the start and the
    // signature at offset 40. The first replacement needs its explicit length, since the text
    // would otherwise end at its first zero byte.
    start.replace(0, 4, "\1\0\0\0", 4).replace(40, 4, " EMF");
    const C_StringA metafile = C_StringA::FromBytes(start.data(), 48);
    Update(2).Bytes(100, "logo", ReadData("plain.png")).Bytes(101, "emf", metafile).Send(*mCache);
    // 20 x 10 is the picture's own size, so the original is handed out and no scaled copy is made.
    C_GDIImage* original = mCache->GetGDIImage(100, 20, 10);
    EXPECT_EQ(original, mCache->GetImageRepresentation(100));
    C_GDIImage* twice = mCache->GetGDIImage(100, 40, 20);
    EXPECT_EQ(twice->GetWidth(), 40);
    // A scaled copy is kept, so asking again for the same size gives the same object.
    EXPECT_EQ(mCache->GetGDIImage(100, 40, 20), twice);
    // A size of zero gives the shared empty image, not null, unlike an unknown id below.
    EXPECT_EQ(mCache->GetGDIImage(100, 0, 20), GetEmptyImage());
    EXPECT_NE(mCache->GetDisabledGDIImage(100, 20, 10), original);
    EXPECT_EQ(mCache->GetDisabledImageValue(100), mCache->GetDisabledImageValue(100));
    // A metafile has no pixels to offer, so the image getters answer null and only GetEmfData has
    // something for it.
    EXPECT_EQ(mCache->GetGDIImage(101, 20, 20), nullptr);
    EXPECT_EQ(mCache->GetImageValue(101), nullptr);
    EXPECT_EQ(mCache->GetEmfData(101)->GetByteLength(), 48);
    // Ids without a graphic lead to null or an empty name, so callers have to check for null
    // before they use a result.
    for (int32_t unknown : {0, -1, 46, 99}) {
        EXPECT_EQ(mCache->GetGDIImage(unknown, 20, 10), nullptr);
        EXPECT_EQ(mCache->GetImageValue(unknown), nullptr);
        EXPECT_TRUE(mCache->GetGraphicName(unknown).IsEmpty());
    }
}

TEST_F(GraphicCache, FreesPixelsThatAreNotShown)
{
    Update(2).Bytes(100, "logo", ReadData("plain.png")).Value(101, "photo", Picture("half.png")).Send(*mCache);
    for (const int32_t id : {100, 101})
        ASSERT_NE(mCache->GetDisabledImageValue(id), nullptr);
    // While the decoded picture is held, the bytes of its file are not. They are available again
    // once the pixels have been dropped.
    EXPECT_EQ(mCache->GetLoadedData(100), nullptr);
    mCache->ForgetIdlePixels(60000);
    EXPECT_EQ(mCache->GetLoadedData(100), nullptr); // the picture was used a moment ago
    // With an allowed idle time of 0 even a picture used just now counts as idle.
    mCache->ForgetIdlePixels(0);
    EXPECT_EQ(*mCache->GetLoadedData(100), ReadData("plain.png"));
    // Both pictures must come back after their pixels were dropped, whichever way they had
    // arrived.
    for (const int32_t id : {100, 101})
        EXPECT_EQ(mCache->GetDisabledImageValue(id)->GetRepresentation().GetWidth(), 20);
}

TEST_F(GraphicCache, ShowsEveryKindOfFile)
{
    for (const char* name : {"plain.png", "plain.gif", "plain.jpg", "plain.tif", "plain24.bmp", "plain.pcx"}) {
        Update(1).Bytes(100, name, ReadData(name)).Send(*mCache);
        const C_GDIImage* image = mCache->GetImageRepresentation(100);
        ASSERT_TRUE(image) << name;
        EXPECT_EQ(image->GetWidth(), 20) << name;
    }
}

TEST_F(GraphicCache, DeletesFilesOfOldVersionsNowAndThen)
{
    constexpr int kFiles = 30;
    // The test moves the time itself, so housekeeping does not depend on how fast the test runs.
    TestClock clock;
    for (int file = 0; file < kFiles; ++file)
        std::ofstream(mRoot + "/_V10/old" + std::to_string(file)) << "x";
    // The folder is set up a second time because the old files were created after the fixture had
    // done so.
    C_GrafikCacheFolder::InitCacheDirectory([](const C_StringU&) {});
    StartSession();
    const auto count = [this] {
        // The iterator does not descend, and folders are skipped, so only files lying directly in
        // the version folder are counted.
        return std::ranges::count_if(fs::directory_iterator(mRoot + "/_V10"),
                                     [](const auto& entry) { return entry.is_regular_file(); });
    };
    ptrdiff_t former = kFiles;
    while (C_GrafikCacheFolder::HasOutdatedFiles()) {
        clock.Advance(2000);
        mCache->OnHousekeepingTick();
        // Each tick after a pause must delete something. The assertion also ends the loop if
        // nothing is deleted any more, which would otherwise go on for ever. A count of 0 is
        // allowed because HasOutdatedFiles may still be true for a round after the last file has
        // gone.
        ASSERT_TRUE(count() < former || former == 0);
        former = count();
        // No time has passed since the tick before, so this one must leave the files alone.
        mCache->OnHousekeepingTick();
        EXPECT_EQ(count(), former) << "not at once";
    }
    EXPECT_EQ(former, 0);
}

TEST_F(GraphicCache, BuiltInGraphicsHaveTransparentTeal)
{
    const C_StringA picture = ReadData("teal.bmp");
    // Resource 10004 is the one that appears as graphic 3, and the id serves as its name.
    RegisterResource(ResourceKind::Bitmap, 10004, std::as_bytes(picture.GetBytes()));
    const C_ImageValueRepresentation* image = mCache->GetImageRepresentation(3);
    ASSERT_NE(image, nullptr);
    EXPECT_EQ(mCache->GetGraphicName(3), "3");
    EXPECT_EQ(GetPixel(BitmapDC(image->GetGdiBitmap()).Get(), 0, 0), RGB(255, 0, 0));
    // A mask pixel other than 0 belongs to the visible picture, here the red corner; 0 at (15, 15)
    // marks a transparent place.
    EXPECT_NE(GetPixel(BitmapDC(image->GetMask()).Get(), 0, 0), 0u);
    EXPECT_EQ(GetPixel(BitmapDC(image->GetMask()).Get(), 15, 15), 0u);
}

TEST_F(GraphicCache, RemovedGraphicsStayUntilTheNextUpdate)
{
    // Id 100 comes twice in this update and is on its removal list as well. It must still be
    // usable afterwards, and only the next update takes it away.
    Update(2).Bytes(100, "logo", ReadData("plain.png")).Bytes(100, "other", ReadData("plain.gif")).Send(*mCache, {100});
    EXPECT_EQ(mCache->GetGraphicName(100), "logo"); // a graphic keeps its first name
    EXPECT_NE(mCache->GetDisabledImageValue(100), nullptr);
    Update(1).Bytes(101, "more", ReadData("plain.png")).Send(*mCache);
    EXPECT_TRUE(mCache->GetGraphicName(100).IsEmpty());
    EXPECT_EQ(mCache->GetDisabledImageValue(100), nullptr);

    C_Buffer record;
    record.WriteInt32(1);
    record.WriteInt32(101);
    record.WriteInt32(0);
    // The assignment yields the record itself, so the fresh copy can be passed on directly. Unlike
    // the removal list of an update, this call takes effect at once.
    EXPECT_TRUE(mCache->RemoveGraphics(record = C_Buffer(record))) << "the forms must be painted again";
    EXPECT_TRUE(mCache->GetGraphicName(101).IsEmpty());
}

TEST_F(GraphicCache, ReportsItsGraphicsToTheServer)
{
    Update(1).Bytes(100, "logo", ReadData("half.png")).Send(*mCache);
    C_Buffer record, answer;
    // The count is far too high on purpose: reading has to stop at the end of the record.
    record.WriteInt32(1000); // more entries than the record has
    for (const char* name : {"logo", "unknown", "../logo"})
        record.WriteStringA(name);
    record = C_Buffer(record);
    mCache->CheckPresence(answer, record);
    answer = C_Buffer(answer);
    // Only "logo" is present, and a name with a path in it is reported as absent. The final -1 is
    // the fallback of ReadInt16Or, which shows that the answer ends after three entries.
    for (int expected : {1, 0, 0, -1})
        EXPECT_EQ(answer.ReadInt16Or(-1), expected);
}

TEST_F(GraphicCache, SnapshotsTravelAsNames)
{
    C_BitmapValue snapshot = Picture("plain.png");
    C_StringA marker, again;
    ASSERT_TRUE(mCache->StoreBitmapInCache(snapshot, marker));
    // Storing the same picture again must give the same marker.
    ASSERT_TRUE(mCache->StoreBitmapInCache(snapshot, again));
    EXPECT_EQ(marker.GetByteLength(), 53);
    EXPECT_EQ(marker, again);

    // The marker travels like the bytes of any file, but the cache has to follow it to the stored
    // picture, which is 20 wide.
    Update(1).Bytes(100, "snapshot", marker).Send(*mCache);
    EXPECT_EQ(mCache->GetImageRepresentation(100)->GetWidth(), 20);
    C_BitmapValue back;
    mCache->LoadBitmapByName(back, *S_CacheMarker::ReadName(marker.GetBytes()));
    EXPECT_EQ(back.GetHeight(), 10);
    // The target still holds the picture loaded before, so an unknown name has to empty it.
    mCache->LoadBitmapByName(back, "unknown");
    EXPECT_TRUE(back.IsEmpty());
    EXPECT_FALSE(S_CacheMarker::ReadName(marker.GetBytes().first(10))) << "the rest is missing";
    // A picture that the server sent must not be taken for a damaged snapshot.
    Update(1).Bytes(102, "logo", ReadData("half.png")).Send(*mCache);
    mCache->LoadBitmapByName(back, "logo");
    EXPECT_GT(back.GetHeight(), 1);
    // None of the loads so far may have been reported as damage.
    EXPECT_TRUE(mLines.empty());

    std::string forged(reinterpret_cast<const char*>(marker.GetDataBytes()), 53);
    // Overwrites eight bytes within the marker and keeps its length of 53, so only the name it
    // carries changes. Such a marker must lead to an empty picture and not to a path outside the
    // folder.
    forged.replace(12, 8, "../../..");
    Update(1).Bytes(101, "forged", C_StringA(std::string_view(forged))).Send(*mCache);
    EXPECT_EQ(mCache->GetImageRepresentation(101)->GetWidth(), 0);
}

TEST_F(GraphicCache, DamagedFilesAreReportedAndForgotten)
{
    Update(1).Value(100, "photo", Picture("plain.png")).Send(*mCache);
    const std::string path = mRoot + "/_V10/p/h/oto";
    ASSERT_TRUE(fs::exists(path));
    // Cuts the stored file short. The new session below is needed because the running one could
    // still answer from memory.
    fs::resize_file(path, 100);
    StartSession();
    Update(1).Name(100, "photo", 1).Send(*mCache);
    // A damaged file gives a picture of width 1 instead of null, and the file is deleted so that
    // it is not read again.
    EXPECT_EQ(mCache->GetImageRepresentation(100)->GetWidth(), 1);
    EXPECT_FALSE(fs::exists(path));
    // This is an ASSERT because the next line reads the first element.
    ASSERT_EQ(mLines.size(), 3u);
    EXPECT_EQ(mLines[0], u"Locally cached file 'photo' appears to be damaged on disc.");
}

} // namespace client
