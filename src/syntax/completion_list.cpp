#include "syntax/completion_list.h"

#include <algorithm>

namespace client {

void C_CompletionList::Open(std::vector<C_StringU> words, const RECT& caret, HFONT font)
{
    constexpr int32_t kRows = 12;
    mList.Close();
    mWords = std::move(words);
    S_DropListLook look;
    look.font = font;
    look.rows = kRows;
    if (!mWords.empty() && mList.Open(caret, look, false))
        mList.Highlight(0);
}

void C_CompletionList::ShowPrefix(const C_StringU& prefix)
{
    const auto found =
        std::ranges::find_if(mWords, [&](const C_StringU& word) { return word.CompareNoCase(prefix) >= 0; });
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
