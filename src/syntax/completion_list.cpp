#include "syntax/completion_list.h"

#include "base/process/registry_access.h"
#include "base/text/number_texts.h"
#include "graphics/gdi/gdi_image.h"

#include <algorithm>

namespace client {

namespace {

constexpr char16_t kSizeSetting[] = u"3\\ACSize";
constexpr int32_t kPicture = 16;

SIZE ReadSize()
{
    constexpr int kLeast = 100, kMost = 2000;
    SIZE size{400, 500};
    C_StringList numbers;
    numbers.SplitU(RegReadStringValue(kUserSettings, kSizeSetting), u"x");
    if (numbers.GetCount() == 2)
        size = {ParseInt(numbers[0].GetView()), ParseInt(numbers[1].GetView())};
    return {std::clamp<LONG>(size.cx, kLeast, kMost), std::clamp<LONG>(size.cy, kLeast, kMost)};
}

} // namespace

void C_CompletionList::Open(std::vector<S_Completion> words, const RECT& caret, HFONT font)
{
    constexpr LONG kRow = 16, kAround = 12;
    mList.Close();
    mWords = std::move(words);
    mSize = {};
    S_DropListLook look;
    look.font = font;
    look.chosen = 0xF7DFCE;
    look.chosenText = 0;
    look.size = ReadSize();
    look.size.cy = std::min(look.size.cy, kRow * static_cast<LONG>(std::min<size_t>(mWords.size(), 1000)) + kAround);
    if (std::ranges::any_of(mWords, [](const S_Completion& word) { return word.picture >= 0; }))
        look.pictureWidth = kPicture + 2;
    // The list's left edge is at the caret.
    const RECT anchor{caret.left, caret.top, caret.left + look.size.cx + 2, caret.bottom};
    if (!mWords.empty() && mList.Open(anchor, look, false))
        mList.Highlight(0);
}

void C_CompletionList::DrawItemPicture(HDC dc, int32_t index, const POINT& place) const
{
    const int32_t id = mWords[static_cast<size_t>(index)].picture;
    if (C_GDIImage* picture = id >= 0 ? mFindPicture(id) : nullptr)
        picture->Draw(dc, place.x, place.y);
}

void C_CompletionList::OnListClosed()
{
    if (!mSize.cx)
        return;
    C_StringU text;
    text.Format(u"%dx%d", static_cast<int>(mSize.cx), static_cast<int>(mSize.cy));
    RegWriteStringValue(kSizeSetting, kUserSettings, text.GetText());
}

void C_CompletionList::ShowPrefix(const C_StringU& prefix)
{
    const auto found =
        std::ranges::find_if(mWords, [&](const S_Completion& entry) { return entry.word.CompareNoCase(prefix) >= 0; });
    if (found != mWords.end())
        mList.Highlight(static_cast<int32_t>(found - mWords.begin()));
}

bool C_CompletionList::HandleKey(UINT key)
{
    if (!mList.IsOpen())
        return false;
    switch (key) {
    case VK_UP: mList.MoveHighlight(-1); return true;
    case VK_DOWN: mList.MoveHighlight(1); return true;
    case VK_PRIOR: mList.MoveHighlight(-mList.GetPage()); return true;
    case VK_NEXT: mList.MoveHighlight(mList.GetPage()); return true;
    case VK_RETURN:
    case VK_SPACE:
    case VK_TAB: {
        const int32_t chosen = mList.GetHighlighted();
        mList.Close();
        if (chosen >= 0)
            OnItemChosen(chosen);
        return true;
    }
    case VK_ESCAPE: mList.Close(); return true;
    default: return false;
    }
}

} // namespace client
