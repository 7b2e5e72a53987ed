// Requests of the server that fill, clear and query the cache.
#include "graphics/cache/graphic_cache.h"

#include "base/packing/digests.h"
#include "base/records/buffer.h"

namespace client {

void C_Fe__GrafikCache::UpdateCache(C_Buffer& record)
{
    // These ids come from the previous update. They are removed before the new graphics are
    // inserted, because an id that is still in the list would keep its old graphic. The exchange
    // empties the list for the ids appended below.
    for (const int32_t id : std::exchange(mPendingRemovals, {}))
        Remove(id);

    const int32_t signatures = record.ReadCount(1);
    for (int32_t i = 0; i < signatures && !record.IsRecordUsedUp(); ++i) {
        // The unique_ptr gives up the entry only if the list took it; a rejected one is deleted at
        // the end of the round, though its file may already have been written.
        auto signature = std::make_unique<C_Fe__GrafikSignature>(mFolder);
        signature->dataKind = C_Fe__GrafikSignature::kRawBytes;
        signature->ReadNested(record);
        // An entry may arrive without data; its picture is then taken from the folder.
        if (signature->HasData())
            signature->SaveToDiskCache();
        else
            signature->LoadFromDiskCache(mReport);
        // An existing graphic is not replaced.
        if (mSignatures.InsertSorted(signature.get()))
            signature.release();
    }
    const int32_t removals = record.ReadCount(4);
    for (int32_t i = 0; i < removals; ++i)
        mPendingRemovals.push_back(record.ReadInt32Or(-1));
}

void C_Fe__GrafikCache::CheckPresence(C_Buffer& answer, C_Buffer& record) const
{
    const int32_t count = record.ReadCount(1);
    C_StringA name;
    for (int32_t i = 0; i < count && record.ReadStringA(name); ++i) {
        uint32_t transparency;
        // Sets transparency to kTransparencyUnknown if there is no file. The answer gets one 1 or
        // 0 per name, in the order of the names.
        mFolder.BuildCacheFilePath(name, transparency);
        answer.WriteInt16(transparency != kTransparencyUnknown);
    }
}

bool C_Fe__GrafikCache::RemoveGraphics(C_Buffer& record)
{
    const int32_t count = record.ReadCount(8);
    for (int32_t i = 0; i < count; ++i) {
        T_CoupleAO<int, int> pair;
        pair.ReadNested(record);
        // Takes effect at once, unlike the removals in UpdateCache. The second number of the pair
        // is read but not used.
        Remove(pair.first);
    }
    return count > 0;
}

void C_Fe__GrafikCache::LoadBitmapByName(C_BitmapValue& value, const C_StringA& name) const
{
    // A temporary entry that does not join mSignatures. Its kind matters only if LoadById fails.
    C_Fe__GrafikSignature signature(mFolder, name, C_Fe__GrafikSignature::kImageValue);
    if (!signature.LoadById(signature.GetId()))
        signature.LoadFromDiskCache(mReport); // also deletes a damaged file
    // If the file held raw bytes, there is no bitmap value; the result is emptied here and then
    // loaded from the bytes.
    value = signature.GetBitmapValue() ? *signature.GetBitmapValue() : C_BitmapValue();
    if (!signature.rawData.IsEmpty())
        value.Load(signature.rawData.GetDataBytes(), static_cast<size_t>(signature.rawData.GetByteLength()));
}

bool C_Fe__GrafikCache::StoreBitmapInCache(C_BitmapValue& value, C_StringA& marker) const
{
    if (!mFolder.IsWritable())
        return false;
    C_Buffer buffer;
    value.WriteNested(buffer);
    // The name is a hash of the content, so equal snapshots share one file.
    const C_StringA name = ComputeRipemd160Hex(buffer.GetDataLength(), buffer.GetData());
    if (!mFolder.WriteFile(name, kOpaque, buffer.GetBytes()))
        return false;
    // Set only after the file was written, so a failure leaves the marker untouched.
    marker = S_CacheMarker::Make(value.GetWidth(), value.GetHeight(), name);
    return true;
}

} // namespace client
