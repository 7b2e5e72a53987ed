// A server fills, asks and empties the graphic cache at random, over several sessions.
#include "tests/data.h"
#include "tests/graphics/painted_sheet.h"
#include "tests/graphics/random_pictures.h"

#include "base/process/client_settings.h"
#include "base/records/buffer.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/decoders/system_images.h"

#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace client::random_cache {
namespace {

// An empty folder for the cached files of one test.
class C_CacheStage
{
public:
    C_CacheStage()
    {
        RegisterImageDecoders();
        char name[] = "/tmp/random_cache_XXXXXX";
        mRoot = mkdtemp(name);
        SetDrive('C', mRoot);
        SetRegistryFile("");
        HKEY key = 0;
        const char16_t folder[] = u"C:\\";
        RegCreateKeyEx(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Quarn.\\Quarn.Mendro", 0, nullptr, 0, KEY_WRITE, nullptr, &key,
                       nullptr);
        RegSetValueEx(key, u"FeCacheDir", 0, REG_SZ, reinterpret_cast<const BYTE*>(folder), sizeof folder);
        RegCloseKey(key);
        C_GrafikCacheFolder::InitCacheDirectory([](const C_StringU&) {});
    }
    ~C_CacheStage()
    {
        SetDrive('C', mFormerDrive);
        std::filesystem::remove_all(mRoot);
    }

private:
    const std::string mFormerDrive = DriveFolder('C');
    std::string mRoot;
};

constexpr const char* kFiles[] = {"plain.png",   "clear.png", "half.png",  "plain.gif", "moving.gif",
                                  "plain24.bmp", "half.tif",  "plain.jpg", "make.sh"};
constexpr const char* kNames[] = {"logo", "photo", "film", "a", "", "../x", "no/slash", "Big"};

class C_Server
{
public:
    explicit C_Server(Dice& dice)
        : mDice(dice)
    {
    }
    std::string Work()
    {
        constexpr void (C_Server::*kActs[])() = {&C_Server::Update,       &C_Server::Update,         &C_Server::Update,
                                                 &C_Server::Remove,       &C_Server::AskForPresence, &C_Server::Forget,
                                                 &C_Server::BeginSession, &C_Server::LoadByName,     &C_Server::Find};
        BeginSession();
        for (int i = 0; i < 10; ++i) {
            Look();
            const int act = mDice.UpTo(std::size(kActs));
            mStory += ' ' + std::to_string(act);
            (this->*kActs[act])();
        }
        return mStory;
    }

private:
    int32_t AnyId() { return mDice.OneIn(9) ? -1 : mDice.Between(100, 103); }
    void Tell(const auto&... values) { mStory += ' ' + ShownAll(values...); }

    void Update()
    {
        C_Buffer record;
        const int count = mDice.Between(1, 4);
        record.WriteInt32(count);
        for (int entry = 0; entry < count; ++entry) {
            const std::string file = ReadTestData(std::string("graphics/data/") + mDice.Pick(kFiles));
            record.WriteInt32(AnyId());
            record.WriteStringA(mDice.Pick(kNames));
            record.WriteInt32(C_FLib__GrafikSignature::kRawBytes);
            const bool hasData = !mDice.OneIn(3);
            record.WriteBoolByte(hasData);
            if (hasData)
                record.WriteBlobA(C_StringA::FromBytes(file.data(), static_cast<int32_t>(file.size())));
        }
        record.WriteInt32(mDice.UpTo(2));
        record.WriteInt32(AnyId());
        C_Buffer received = record;
        mCache->UpdateCache(received);
    }
    void Remove()
    {
        C_Buffer record;
        record.WriteInt32(1);
        record.WriteInt32(AnyId());
        record.WriteInt32(0);
        C_Buffer received = record;
        Tell("removed", mCache->RemoveGraphics(received));
    }
    void AskForPresence()
    {
        C_Buffer record;
        record.WriteInt32(std::size(kNames));
        for (const char* name : kNames)
            record.WriteStringA(name);
        C_Buffer received = record, answer;
        mCache->CheckPresence(answer, received);
        Tell("known", DigestOf(answer.GetData(), answer.GetBytes().size()));
    }
    void Forget() { mCache->ForgetIdlePixels(0); }
    void BeginSession()
    {
        mCache = std::make_unique<C_Fe__GrafikCache>(mReport);
        Update();
        Update();
    }
    void LoadByName()
    {
        C_BitmapValue value;
        mCache->LoadBitmapByName(value, mDice.Pick(kNames));
        C_StringA marker;
        const bool isStored = !value.IsEmpty() && mCache->StoreBitmapInCache(value, marker);
        Tell("loaded", value.GetWidth(), isStored, marker.GetView());
    }
    void Find() { Tell("found", mCache->FindImageByName(mDice.Pick(kNames)).GetRepresentation().GetWidth()); }

    // One graphic, at a size of its own.
    void Look()
    {
        const int32_t id = AnyId();
        const int width = mDice.Between(0, 40), height = mDice.Between(0, 20);
        C_PaintedSheet sheet;
        for (C_GDIImage* image :
             {mCache->GetGDIImage(id, width, height), mCache->GetDisabledGDIImage(id, width, height)})
            if (image)
                image->Draw(sheet, 2, 3);
        const C_StringA* const data = mCache->GetLoadedData(id);
        Tell(id, width, height, mCache->GetGraphicName(id).GetView(), data ? data->GetByteLength() : -1,
             sheet.Digest());
    }

    Dice& mDice;
    const C_CacheStage mStage;
    std::string mStory;
    const std::function<void(const C_StringU&)> mReport = [this](const C_StringU& line) {
        Tell("line", line.GetView());
    };
    std::unique_ptr<C_Fe__GrafikCache> mCache;
};

constexpr S_RandomRow kRows[] = {{"graphics in the cache", [](Dice& dice) { return C_Server(dice).Work(); }}};

TEST(RandomCache, GivesTheSameGraphicsAsBefore)
{
    const TestStage stage(true);
    ExpectRows("graphics/outcomes.txt", kRows, 100);
}

} // namespace
} // namespace client::random_cache
