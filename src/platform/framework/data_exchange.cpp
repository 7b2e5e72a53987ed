// Sources, readers and drop targets.
#include "platform/framework/drag_drop.h"

#include <algorithm>

namespace platform {

namespace {

constexpr const WCHAR* kTargetProperty = u"drop target";

HGLOBAL CopyBlock(HGLOBAL block)
{
    const auto* bytes = static_cast<const std::byte*>(GlobalLock(block));
    const HGLOBAL copy = bytes ? GlobalFromBytes({bytes, GlobalSize(block)}) : 0;
    GlobalUnlock(block);
    return copy;
}

} // namespace

// --- COleDataSource -------------------------------------------------------------------------------------------------

COleDataSource::~COleDataSource()
{
    Empty();
}

void COleDataSource::Empty()
{
    for (const auto& [format, block] : mBlocks)
        GlobalFree(block);
    mBlocks.clear();
    mFormats.clear();
}

void COleDataSource::CacheGlobalData(UINT format, HGLOBAL block)
{
    DelayRenderData(format);
    mBlocks.emplace_back(format, block);
}

void COleDataSource::DelayRenderData(UINT format)
{
    const auto former =
        std::find_if(mBlocks.begin(), mBlocks.end(), [=](const auto& entry) { return entry.first == format; });
    if (former != mBlocks.end()) {
        GlobalFree(former->second);
        mBlocks.erase(former);
    }
    if (std::find(mFormats.begin(), mFormats.end(), format) == mFormats.end())
        mFormats.push_back(format);
}

HGLOBAL COleDataSource::Render(UINT format)
{
    for (const auto& [known, block] : mBlocks)
        if (known == format)
            return CopyBlock(block);
    HGLOBAL made = 0;
    const bool promised = std::find(mFormats.begin(), mFormats.end(), format) != mFormats.end();
    return promised && OnRenderGlobalData(format, &made) ? made : 0;
}

void COleDataSource::SetClipboard()
{
    // Only promised data needs this thread later. The rest can be pasted while the thread is busy, or has ended.
    std::vector<ClipboardEntry> entries;
    for (const UINT format : mFormats) {
        const auto make = [self = shared_from_this(), format] { return MakeFromBlock(format, self->Render(format)); };
        const bool isThere = std::ranges::find(mBlocks, format, &decltype(mBlocks)::value_type::first) != mBlocks.end();
        entries.push_back(isThere ? ClipboardEntry{format, make(), {}} : ClipboardEntry{format, 0, make});
    }
    platform::SetClipboard(std::move(entries));
}

// --- COleDataObject -------------------------------------------------------------------------------------------------

std::vector<UINT> COleDataObject::Formats() const
{
    return mSource ? mSource->Formats() : ClipboardFormats();
}

BOOL COleDataObject::IsDataAvailable(UINT format) const
{
    if (!mSource)
        return IsClipboardFormatAvailable(format);
    const auto& formats = mSource->Formats();
    return std::find(formats.begin(), formats.end(), format) != formats.end();
}

HGLOBAL COleDataObject::GetGlobalData(UINT format) const
{
    if (mSource)
        return mSource->Render(format);
    if (!OpenClipboard(0))
        return 0;
    const HGLOBAL copy = CopyToBlock(format, GetClipboardData(format));
    CloseClipboard();
    return copy;
}

// --- COleDropTarget -------------------------------------------------------------------------------------------------

BOOL COleDropTarget::Register(CWnd* window)
{
    if (!window || IsWindow(mWindow) || GetProp(*window, kTargetProperty))
        return FALSE;
    if (!SetProp(*window, kTargetProperty, reinterpret_cast<LONG_PTR>(this)))
        return FALSE;
    mWindow = *window;
    TakeDragsOfOthers();
    return TRUE;
}

void COleDropTarget::Revoke()
{
    if (const HWND window = std::exchange(mWindow, 0))
        RemoveProp(window, kTargetProperty);
}

COleDropTarget* COleDropTarget::Find(HWND window)
{
    for (; window && window != GetDesktopWindow(); window = GetAncestor(window, GA_PARENT))
        if (const LONG_PTR target = GetProp(window, kTargetProperty))
            return reinterpret_cast<COleDropTarget*>(target);
    return nullptr;
}

} // namespace platform
