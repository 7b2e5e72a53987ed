/*
 * Keeps blocks of bytes in one table for the whole process and hands out handles for them.
 * Functions that look into a block go through WithBlock, which finds it under the table's lock;
 * the lock covers the lookup but not later use of an address from GlobalLock. The functions that
 * take bytes, text or file names build on GlobalAlloc and GlobalLock, and they count on a new
 * block being all zeros, which gives texts their terminator.
 */
#include "platform/exchange/global_memory.h"

#include "platform/system/errors.h"
#include "platform/system/handles.h"

#include <cstring>
#include <mutex>
#include <vector>

namespace platform {

namespace {

using Block = std::vector<std::byte>;

struct BlockTable
{
    std::mutex lock;
    HandleTable<std::unique_ptr<Block>> blocks;
};

BlockTable& Blocks()
{
    // The table is never deleted, because the clipboard frees its blocks when the process ends.
    static BlockTable* const table = new BlockTable;
    return *table;
}

// Calls `work` with the block, if it exists, while the lock is held.
template <class Work> auto WithBlock(HGLOBAL handle, Work work) -> decltype(work(std::declval<Block&>()))
{
    // The lock is not recursive, so `work` must not call another function that uses this table.
    const std::lock_guard guard(Blocks().lock);
    if (std::unique_ptr<Block>* block = Blocks().blocks.Find(handle))
        return work(**block);
    SetLastError(ERROR_INVALID_HANDLE);
    // An unknown handle thus gives a null address, FALSE or a size of 0, depending on what `work`
    // returns.
    return {};
}

} // namespace

HGLOBAL GlobalAlloc(UINT, size_t size)
{
    auto block = std::make_unique<Block>(size);
    const std::lock_guard guard(Blocks().lock);
    return Blocks().blocks.Add(std::move(block));
}

HGLOBAL GlobalFree(HGLOBAL handle)
{
    const std::lock_guard guard(Blocks().lock);
    return Blocks().blocks.Remove(handle) ? 0 : handle;
}

void* GlobalLock(HGLOBAL handle)
{
    return WithBlock(handle, [](Block& block) -> void* { return block.data(); });
}

BOOL GlobalUnlock(HGLOBAL handle)
{
    return WithBlock(handle, [](Block&) -> BOOL { return TRUE; });
}

size_t GlobalSize(HGLOBAL handle)
{
    return WithBlock(handle, [](Block& block) { return block.size(); });
}

HGLOBAL GlobalFromBytes(std::span<const std::byte> bytes)
{
    const HGLOBAL handle = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
    if (!bytes.empty())
        std::memcpy(GlobalLock(handle), bytes.data(), bytes.size());
    return handle;
}

HGLOBAL GlobalFromText(std::u16string_view text)
{
    const HGLOBAL handle = GlobalAlloc(GMEM_MOVEABLE, (text.size() + 1) * sizeof(char16_t));
    text.copy(static_cast<char16_t*>(GlobalLock(handle)), text.size());
    return handle;
}

HGLOBAL GlobalFromFiles(std::span<const std::u16string> files)
{
    std::u16string list;
    for (const std::u16string& file : files)
        list.append(file).push_back(u'\0');
    return GlobalFromText(list); // an empty name ends the list
}

std::vector<std::u16string> FilesFromGlobal(HGLOBAL block)
{
    std::vector<std::u16string> files;
    std::u16string_view list(static_cast<const char16_t*>(GlobalLock(block)), GlobalSize(block) / sizeof(char16_t));
    // From "a", 0, "b", 0, 0 the loop takes "a" and "b", then finds a zero in first place and
    // stops. A list without a final zero ends the loop too.
    for (size_t end = list.find(u'\0'); end != list.npos && end > 0; end = list.find(u'\0')) {
        files.emplace_back(list.substr(0, end));
        list.remove_prefix(end + 1);
    }
    return files;
}

} // namespace platform
