/*
 * Keeps small structures in named shared memory, so that separate processes can read and write
 * them. The objects for a drag and for a wanted blob create their block and hold it open; the free
 * functions open it by name for one access and leave their default result when it is not there. In
 * a drag, the source first writes its process id, the target then adds its own, and finally the
 * target's side replaces both with the result, which the source reads through its own handle.
 */
#include "services/drag_blocks.h"

#include "platform/system/code_pages.h"
#include "platform/system/process.h"
#include "platform/system/shared_memory.h"
#include "platform/system/threads.h"
#include "platform/window/guests.h"

#include <algorithm>
#include <cstring>

namespace client {

namespace {

constexpr const char16_t* kCutDrag = u"QuarnKelvaneClipboard_CutDrag";
constexpr const char16_t* kBlobIndex = u"QuarnKelvaneClipboard_BlobIndex";
constexpr const char16_t* kFeedbackImage = u"QKC_FeedbackImg";

// The result, when there is one, overwrites the two process ids.
struct S_CutDrag
{
    static constexpr size_t kLongestResult = 4093;

    uint16_t resultLength;
    uint16_t unused;
    int32_t source;
    int32_t target;
    uint8_t rest[4084];

    // The result starts right behind the length, at byte 2. Even a result of 3 bytes reaches into
    // `source`, so the ids can't be read any more once it is written.
    uint8_t* Result() { return reinterpret_cast<uint8_t*>(this) + sizeof resultLength; }
};
// Every process that opens the block must see the same layout, so neither the size nor the
// positions may change.
static_assert(sizeof(S_CutDrag) == 4096);

struct S_FeedbackImage
{
    uint64_t unused;
    char name[40];
    uint8_t rest[80];
};
static_assert(sizeof(S_FeedbackImage) == 128);

// Programs that draw into memory, such as tests, are on no desktop and share their drags with nobody.
std::u16string FindBlockName(const char16_t* name)
{
    // A lone process gets names of its own, such as "QKC_FeedbackImg_1234" for process 1234.
    const bool isAlone = GuestDisplay().empty();
    return name + (isAlone ? WideFromUtf8('_' + std::to_string(GetCurrentProcessId())) : std::u16string());
}

template <class Content> HANDLE CreateBlock(const char16_t* name)
{
    // The memory belongs to no file and starts with zeros. If a block of this name exists already,
    // the call opens that one with its old content, so creators must write their own values.
    return CreateFileMapping(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, sizeof(Content),
                             FindBlockName(name).c_str());
}

// Calls `work` with the content of the block; false when there is no such block.
template <class Content, class Work> bool WithContent(HANDLE mapping, Work work)
{
    // A null handle is accepted, which lets callers pass on the result of a failed create or open
    // unchecked.
    void* const view = mapping ? MapViewOfFile(mapping, FILE_MAP_ALL_ACCESS, 0, 0, sizeof(Content)) : nullptr;
    if (!view)
        return false;
    work(*static_cast<Content*>(view));
    UnmapViewOfFile(view);
    return true;
}

template <class Content, class Work> bool WithBlock(const char16_t* name, Work work)
{
    const HANDLE mapping = OpenFileMapping(FILE_MAP_ALL_ACCESS, FALSE, FindBlockName(name).c_str());
    const bool isThere = WithContent<Content>(mapping, work);
    // Closing this handle doesn't remove the block as long as its creator still holds one.
    if (mapping)
        CloseHandle(mapping);
    return isThere;
}

int32_t OwnProcess()
{
    return static_cast<int32_t>(GetCurrentProcessId());
}

} // namespace

// --- The program that drags -----------------------------------------------------------------------------------------

C_CutDrag::C_CutDrag()
    : mMapping(CreateBlock<S_CutDrag>(kCutDrag))
{
    WithContent<S_CutDrag>(mMapping, [](S_CutDrag& drag) {
        // Removes what an earlier drag may have left in an existing block. The length 0 then means
        // that there is no result yet.
        drag = {};
        drag.source = OwnProcess();
    });
}

C_CutDrag::~C_CutDrag()
{
    if (mMapping)
        CloseHandle(mMapping);
}

std::optional<C_Buffer> C_CutDrag::GetResult() const
{
    std::optional<C_Buffer> result;
    WithContent<S_CutDrag>(mMapping, [&](S_CutDrag& drag) {
        // The length comes from another process, so it is checked before that many bytes are
        // copied out of the block.
        if (drag.resultLength > 0 && drag.resultLength <= S_CutDrag::kLongestResult)
            result = C_Buffer::FromBytes(drag.Result(), drag.resultLength);
    });
    return result;
}

int32_t GetDragSourceProcess()
{
    int32_t process = 0;
    WithBlock<S_CutDrag>(kCutDrag, [&](const S_CutDrag& drag) { process = drag.source; });
    return process;
}

int32_t GetDropTargetProcess()
{
    // Tells two cases apart: -1 means that there is no block, 0 that a drag is running but no
    // target has announced itself.
    int32_t process = -1;
    WithBlock<S_CutDrag>(kCutDrag, [&](const S_CutDrag& drag) { process = drag.target; });
    return process;
}

void AnnounceDropTarget()
{
    WithBlock<S_CutDrag>(kCutDrag, [](S_CutDrag& drag) { drag.target = OwnProcess(); });
}

void SetCutDragResult(std::span<const uint8_t> result)
{
    if (result.size() > S_CutDrag::kLongestResult)
        return;
    WithBlock<S_CutDrag>(kCutDrag, [&](S_CutDrag& drag) {
        // Without clearing, a result of fewer than 10 bytes would leave parts of the old ids
        // behind it. An empty result looks to GetResult like none.
        drag = {};
        drag.resultLength = static_cast<uint16_t>(result.size());
        std::ranges::copy(result, drag.Result());
    });
}

// --- Blobs ----------------------------------------------------------------------------------------------------------

C_WantedBlob::C_WantedBlob(int32_t index)
    : mMapping(CreateBlock<int32_t>(kBlobIndex))
{
    WithContent<int32_t>(mMapping, [=](int32_t& wanted) { wanted = index; });
}

C_WantedBlob::~C_WantedBlob()
{
    if (mMapping)
        CloseHandle(mMapping);
}

int32_t C_WantedBlob::Get()
{
    int32_t index = 0;
    WithBlock<int32_t>(kBlobIndex, [&](int32_t wanted) { index = wanted; });
    return index;
}

// --- The picture beside the mouse -----------------------------------------------------------------------------------

C_StringA GetDragFeedbackImageName()
{
    C_StringA name;
    WithBlock<S_FeedbackImage>(kFeedbackImage, [&](const S_FeedbackImage& image) {
        const std::string_view text(image.name, strnlen(image.name, sizeof image.name));
        // A name made only of the digit 0 means no picture, as SetDragFeedbackImage writes it. A
        // new block, full of zero bytes, gives an empty name too.
        if (text.find_first_not_of('0') != text.npos)
            name = C_StringA(text);
    });
    return name;
}

void SetDragFeedbackImage(const C_StringA& name)
{
    // The block is kept, since other clients may read it at any time.
    static const HANDLE block = CreateBlock<S_FeedbackImage>(kFeedbackImage);
    WithContent<S_FeedbackImage>(block, [&](S_FeedbackImage& image) {
        std::ranges::fill(image.name, name.IsEmpty() ? '0' : '\0');
        // Longer names are cut to 40 characters. Such a name fills the field without a zero byte
        // at its end, which is why the reader limits its search for one.
        const std::string_view text = name.GetView().substr(0, sizeof image.name);
        std::ranges::copy(text, image.name);
    });
}

} // namespace client
