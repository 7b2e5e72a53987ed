/*
 * Keeps the clipboard as a list of entries that hold either data or a function that makes it on
 * request. An offer of another program is turned into such entries when the clipboard is opened or
 * its formats are listed, and content set here is offered to the display in return. Board chooses
 * the state to work on: the common clipboard, or a private one while the thread pastes marked
 * text. Rendering runs without the lock, so Fetch looks afterwards whether the content is still
 * the same. Returned handles stay the property of the clipboard and last until its content is
 * replaced.
 */
#include "platform/exchange/clipboard.h"

#include "platform/display/marked_text.h"
#include "platform/draw/gdi.h"
#include "platform/draw/metafile.h"
#include "platform/exchange/marked_text.h"
#include "platform/exchange/other_programs.h"
#include "platform/system/code_pages.h"
#include "platform/system/errors.h"
#include "platform/system/text.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"
#include "platform/window/window.h"

#include <algorithm>
#include <mutex>
#include <span>
#include <utility>

namespace platform {

namespace {

// The position in the list of names is added to this: the third name becomes 0xC002.
constexpr UINT kFirstRegistered = 0xC000;
// Not 0, because the clipboard can also be opened without a window, and then `openFor` is 0.
constexpr HWND kNobody = INVALID_HANDLE_VALUE;

// Both lists own their handles, and ClearBoard frees them. An entry without data is a promise that
// Fetch fulfils.
struct Clipboard
{
    std::recursive_mutex lock; // never held while a window or a render function runs
    std::vector<ClipboardEntry> entries;
    std::vector<ClipboardEntry> converted; // made from the entries by GetClipboardData
    HWND openFor = kNobody;
    DWORD thread = 0; // the thread that renders data on request; 0: the thread that asks for it
    DWORD sequence = 1;
    std::shared_ptr<const DataOffer> foreign; // the offer of another program for which the entries stand
};

// Only the pasting thread sees the replacement; all other threads go on using the common
// clipboard.
thread_local Clipboard* t_MarkedText = nullptr; // replaces the clipboard while a window pastes marked text

Clipboard& Board()
{
    static Clipboard board;
    return t_MarkedText ? *t_MarkedText : board;
}

// The names of registered formats.
struct FormatNames
{
    std::mutex lock;
    std::vector<std::u16string> names;
};

FormatNames& RegisteredFormats()
{
    static FormatNames formats;
    return formats;
}

void Free(const ClipboardEntry& entry)
{
    // An entry that was only promised has nothing to free.
    if (!entry.data)
        return;
    if (entry.format == CF_BITMAP)
        DeleteObject(entry.data);
    else if (entry.format == CF_ENHMETAFILE)
        DeleteEnhMetaFile(entry.data);
    else
        GlobalFree(entry.data);
}

// Handles that were given out become invalid here. The new sequence number tells a Fetch that is
// still rendering that its result comes too late. The caller holds the lock if other threads can
// reach the board.
void ClearBoard(Clipboard& board)
{
    for (const auto* list : {&board.entries, &board.converted})
        for (const ClipboardEntry& entry : *list)
            Free(entry);
    board.entries.clear();
    board.converted.clear();
    ++board.sequence;
}

auto FindStored(std::vector<ClipboardEntry>& list, UINT format)
{
    return std::ranges::find(list, format, &ClipboardEntry::format);
}

bool IsText(UINT format)
{
    return format == CF_TEXT || format == CF_UNICODETEXT;
}

HGLOBAL WriteConverted(UINT format, const std::u16string& text)
{
    if (format == CF_UNICODETEXT)
        return GlobalFromText(text);
    const std::string narrow = AnsiFromWide(text);
    // The additional byte is the terminating zero: "abc" takes four bytes.
    return GlobalFromBytes(std::as_bytes(std::span(narrow.c_str(), narrow.size() + 1)));
}

// Returns the stored data. Data that was only promised is made now.
HANDLE Fetch(UINT format)
{
    Clipboard& board = Board();
    std::function<HANDLE()> render;
    DWORD thread = 0;
    {
        const std::lock_guard guard(board.lock);
        const auto entry = FindStored(board.entries, format);
        if (entry == board.entries.end())
            return 0;
        if (entry->data)
            return entry->data;
        // A copy, because the entry can be removed while the function runs without the lock.
        render = entry->render;
        thread = board.thread;
    }
    const DWORD sequence = GetClipboardSequenceNumber();
    if (!render)
        return 0;
    // The data is made on the thread that promised it, because the program's windows are there. If that thread does not
    // respond in time, there is no data.
    constexpr DWORD kRenderTimeout = 10'000;
    // Shared with the function that is sent to the other thread. After a timeout that function may
    // still run and write its result, when this call has long returned.
    const auto made = std::make_shared<HANDLE>(0);
    const bool isMade = RunOnThread(
        thread ? thread : GetCurrentThreadId(), [=] { *made = render(); }, kRenderTimeout);
    const HANDLE data = isMade ? *made : 0;
    const std::lock_guard guard(board.lock);
    const auto entry = FindStored(board.entries, format);
    // Either the content was replaced or another thread delivered the same data first. This result
    // is then superfluous, and the caller gets what the entry holds now.
    if (sequence != board.sequence || entry == board.entries.end() || entry->data) {
        Free({format, data, {}}); // the content has changed meanwhile
        return entry == board.entries.end() ? 0 : entry->data;
    }
    // A null result leaves the entry a promise, so the next request renders again.
    return entry->data = data;
}

// When another program has copied something, its offer replaces the content. The data itself is only fetched when it is
// needed.
void TakeForeignOffer()
{
    // Copying in another program must not disturb the private clipboard of a paste.
    if (t_MarkedText)
        return;
    // Asked before locking, because threads of the display take the same lock in ReadForOthers.
    const std::shared_ptr<const DataOffer> foreign = GetDisplay().ForeignClipboard();
    Clipboard& board = Board();
    const std::lock_guard guard(board.lock);
    // The same offer keeps its entries and the data already fetched for them. While the clipboard
    // is open its content stays, so that handles in use remain valid.
    if (foreign == board.foreign || board.openFor != kNobody)
        return;
    ClearBoard(board);
    // Reading from another program needs none of the windows here, so it may run on the thread
    // that asks.
    board.thread = 0;
    board.foreign = foreign;
    // Each function holds a copy of the shared pointer, which keeps the offer alive as long as its
    // entries.
    if (foreign)
        for (const UINT format : FormatsOf(*foreign))
            board.entries.push_back(
                {format, 0, [=] { return MakeFromBlock(format, ReadFromOthers(*foreign, format)); }});
}

// Called on a thread of the display. The content may be replaced at any time, so this works with copies.
std::string ReadForOthers(const std::string& type)
{
    std::vector<HGLOBAL> copies;
    const auto copy = [&](UINT format) -> HANDLE {
        // The handle itself is not used: it could be freed before the lock is taken. The entry is
        // looked up again below and copied under the lock.
        if (!Fetch(format))
            return 0;
        Clipboard& board = Board();
        const std::lock_guard guard(board.lock);
        const auto entry = FindStored(board.entries, format);
        return entry == board.entries.end() ? 0 : copies.emplace_back(CopyToBlock(format, entry->data));
    };
    std::string written = WriteForOthers(type, copy);
    // The copies must last until WriteForOthers has finished with them.
    for (const HGLOBAL block : copies)
        GlobalFree(block);
    return written;
}

void OfferToDisplay()
{
    if (t_MarkedText)
        return;
    // The formats are collected in a scope of their own, so that the lock is released before the
    // display is called. Promised formats are listed without being rendered.
    std::vector<UINT> formats;
    {
        Clipboard& board = Board();
        const std::lock_guard guard(board.lock);
        // The content is the program's own now. As long as the display reports no foreign offer,
        // TakeForeignOffer finds both null and leaves it alone.
        board.foreign = nullptr;
        for (const ClipboardEntry& entry : board.entries)
            formats.push_back(entry.format);
    }
    GetDisplay().OwnClipboard(std::make_shared<const DataOffer>(DataOffer{TypesForOthers(formats), ReadForOthers}));
}

} // namespace

// --- Formats --------------------------------------------------------------------------------------------------------

UINT RegisterClipboardFormat(const WCHAR* name)
{
    if (!name || !*name) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    auto& [lock, names] = RegisteredFormats();
    const std::lock_guard guard(lock);
    // Upper and lower case do not matter: "Html" and "HTML" get the same number, and the first
    // spelling is kept.
    const std::u16string upper = ToUpper(std::u16string(name));
    for (size_t i = 0; i < names.size(); ++i)
        if (ToUpper(names[i]) == upper)
            return kFirstRegistered + static_cast<UINT>(i);
    names.emplace_back(name);
    return kFirstRegistered + static_cast<UINT>(names.size() - 1);
}

std::u16string ClipboardFormatName(UINT format)
{
    auto& [lock, names] = RegisteredFormats();
    const std::lock_guard guard(lock);
    // Below the first registered format the subtraction wraps around, so the index counts only
    // together with the test of the format.
    const size_t index = format - kFirstRegistered;
    return format >= kFirstRegistered && index < names.size() ? names[index] : std::u16string();
}

// --- Step by step ---------------------------------------------------------------------------------------------------

BOOL OpenClipboard(HWND owner)
{
    // This must come before the clipboard is marked as open, because an open clipboard takes no
    // foreign offers.
    TakeForeignOffer();
    Clipboard& board = Board();
    const std::lock_guard guard(board.lock);
    // When the window that has opened the clipboard is destroyed, the clipboard counts as closed.
    if (board.openFor != kNobody && board.openFor != owner && (board.openFor == 0 || IsWindow(board.openFor))) {
        SetLastError(ERROR_ACCESS_DENIED);
        return FALSE;
    }
    // The same owner may open it repeatedly; a single CloseClipboard ends that.
    board.openFor = owner;
    return TRUE;
}

BOOL CloseClipboard()
{
    Clipboard& board = Board();
    const std::lock_guard guard(board.lock);
    // Fails if the clipboard was not open.
    return std::exchange(board.openFor, kNobody) != kNobody;
}

HANDLE GetClipboardData(UINT format)
{
    Clipboard& board = Board();
    if (const HANDLE data = Fetch(format))
        return data;
    // Only the two text formats can be made from each other; others exist as stored or not at all.
    if (!IsText(format))
        return 0;
    {
        const std::lock_guard guard(board.lock);
        if (const auto known = FindStored(board.converted, format); known != board.converted.end())
            return known->data;
    }
    const UINT other = format == CF_TEXT ? CF_UNICODETEXT : CF_TEXT;
    const HANDLE source = Fetch(other);
    if (!source)
        return 0;
    const HANDLE made = WriteConverted(format, ReadClipboardText(other, source));
    const std::lock_guard guard(board.lock);
    // Kept beside the entries, so that later requests find it and ClearBoard frees it, while
    // ClipboardFormats does not list it.
    board.converted.push_back({format, made, {}});
    return made;
}

HGLOBAL CopyToBlock(UINT format, HANDLE data)
{
    if (format == CF_ENHMETAFILE) {
        // The first call only asks for the size, the second fills the buffer.
        std::vector<BYTE> bytes(GetEnhMetaFileBits(data, 0, nullptr));
        GetEnhMetaFileBits(data, static_cast<UINT>(bytes.size()), bytes.data());
        return bytes.empty() ? 0 : GlobalFromBytes(std::as_bytes(std::span(bytes)));
    }
    // Bitmaps are not memory blocks and cannot be copied this way; they give 0, as missing data
    // does.
    const auto* const bytes = data && format != CF_BITMAP ? static_cast<const std::byte*>(GlobalLock(data)) : nullptr;
    return bytes ? GlobalFromBytes({bytes, GlobalSize(data)}) : 0;
}

HANDLE MakeFromBlock(UINT format, HGLOBAL block)
{
    // Takes over the block. For most formats it is the result itself; for a metafile it is freed
    // once the file has been made from it.
    if (!block || format != CF_ENHMETAFILE)
        return block;
    const HENHMETAFILE file =
        SetEnhMetaFileBits(static_cast<UINT>(GlobalSize(block)), static_cast<const BYTE*>(GlobalLock(block)));
    GlobalFree(block);
    return file;
}

BOOL IsClipboardFormatAvailable(UINT format)
{
    const std::vector<UINT> formats = ClipboardFormats();
    const auto has = [&](UINT wanted) { return std::ranges::find(formats, wanted) != formats.end(); };
    // Either text format is enough for both, because GetClipboardData converts between them.
    return has(format) || (IsText(format) && (has(CF_TEXT) || has(CF_UNICODETEXT)));
}

std::vector<UINT> ClipboardFormats()
{
    TakeForeignOffer();
    Clipboard& board = Board();
    const std::lock_guard guard(board.lock);
    std::vector<UINT> formats;
    // Promised formats count as well, and listing them renders nothing.
    for (const ClipboardEntry& entry : board.entries)
        formats.push_back(entry.format);
    return formats;
}

DWORD GetClipboardSequenceNumber()
{
    Clipboard& board = Board();
    const std::lock_guard guard(board.lock);
    return board.sequence;
}

// --- The whole content in one step ----------------------------------------------------------------------------------

void SetClipboard(std::vector<ClipboardEntry> entries)
{
    {
        // The entries' handles pass to the clipboard, so the caller must not free them.
        Clipboard& board = Board();
        const std::lock_guard guard(board.lock);
        ClearBoard(board);
        // Promises in the new entries will be kept on this thread.
        board.thread = GetCurrentThreadId();
        board.entries = std::move(entries);
    }
    // Outside the scope above, so the lock is free when the display is called.
    OfferToDisplay();
}

void SetClipboardText(std::u16string_view text)
{
    // One format is enough, since CF_TEXT is converted when somebody asks for it.
    SetClipboard({{CF_UNICODETEXT, GlobalFromText(text), {}}});
}

bool GetClipboardText(std::u16string& text)
{
    TakeForeignOffer();
    const HANDLE data = GetClipboardData(CF_UNICODETEXT);
    // Without text the caller's string stays as it was.
    if (!data)
        return false;
    text = ReadClipboardText(CF_UNICODETEXT, data);
    return true;
}

// --- Marked text ----------------------------------------------------------------------------------------------------

namespace {

// The text that the user has marked in this program.
class OwnMarkedText
{
public:
    static std::u16string Get()
    {
        // The result is copied under the lock, because an offer can be read while another text is
        // being marked.
        const std::lock_guard guard(sLock);
        return sText;
    }

    static void Set(std::u16string_view text)
    {
        const std::lock_guard guard(sLock);
        sText = text;
    }

private:
    static inline std::mutex sLock;
    static inline std::u16string sText;
};

// Replaces the clipboard by one with the marked text, so that a window can paste it like any other text.
class MarkedTextBoard
{
public:
    MarkedTextBoard() { t_MarkedText = &mBoard; }
    ~MarkedTextBoard()
    {
        // The private handles are freed before the former clipboard returns, which may itself be a
        // private one if pastes are nested.
        ClearBoard(mBoard);
        t_MarkedText = mFormer;
    }
    MarkedTextBoard(const MarkedTextBoard&) = delete;
    MarkedTextBoard& operator=(const MarkedTextBoard&) = delete;

private:
    Clipboard mBoard;
    // Initialised before the constructor's body replaces the pointer, so it holds the earlier
    // value.
    Clipboard* const mFormer = t_MarkedText;
};

} // namespace

bool IsPastingMarkedText()
{
    return t_MarkedText != nullptr;
}

void OfferMarkedText(std::u16string_view text)
{
    // An empty text leaves the previously marked one in place.
    if (text.empty())
        return;
    OwnMarkedText::Set(text);
    // Not every display can exchange marked text. Without that, the text can still be pasted
    // within the program.
    auto* const others = dynamic_cast<MarkedTextExchange*>(&GetDisplay());
    if (!others)
        return;
    // Runs when another program asks and takes the text marked at that moment. One block answers
    // every format, because only plain text is offered.
    const auto read = [](const std::string& type) {
        const HANDLE data = GlobalFromText(OwnMarkedText::Get());
        const std::string bytes = WriteForOthers(type, [data](UINT) { return data; });
        GlobalFree(data);
        return bytes;
    };
    others->OwnMarkedText(std::make_shared<const DataOffer>(DataOffer{{kPlainText}, read}));
}

void PasteMarkedText(HWND window)
{
    std::u16string text;
    auto* const others = dynamic_cast<MarkedTextExchange*>(&GetDisplay());
    // A foreign marked text takes precedence over the program's own.
    if (const auto foreign = others ? others->ForeignMarkedText() : nullptr) {
        const HANDLE data = ReadFromOthers(*foreign, CF_UNICODETEXT);
        text = ReadClipboardText(CF_UNICODETEXT, data);
        GlobalFree(data);
    } else {
        text = OwnMarkedText::Get();
    }
    if (text.empty())
        return;
    // Must outlive the message below, during which the window reads the clipboard. The window has
    // to belong to this thread, since others do not see the replacement.
    const MarkedTextBoard board;
    // Goes to the private clipboard, and OfferToDisplay does nothing meanwhile, so the user's
    // copied content survives the paste.
    SetClipboardText(text);
    SendMessage(window, WM_PASTE, 0, 0);
}

} // namespace platform
