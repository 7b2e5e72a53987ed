/*
 * Shows words at the caret in a drop list and turns keys into moves, a choice or a close. Open
 * takes over the words and sizes the list from the user's setting, and ShowPrefix then moves the
 * highlight to fit a text. A new size is kept in mSize until the list closes, when it is written
 * back.
 */
#include "syntax/completion_list.h"

#include "base/process/registry_access.h"
#include "base/text/number_texts.h"
#include "graphics/gdi/gdi_image.h"
#include "gui/lengths.h"

#include "platform/system/text.h"

#include <algorithm>

namespace client {

namespace {

constexpr char16_t kSizeSetting[] = u"3\\ACSize";
constexpr WidgetLength kPicture{16}, kBesidePicture{2};

// The list keeps its size on a screen of another resolution, so the setting has the lengths for 96 dots per inch.
int32_t Unscaled(int32_t dots)
{
    // Scaling 960 shows the present factor, which the division undoes: if it becomes 1440, then
    // 600 dots give 400.
    constexpr int32_t kWhole = 960;
    return MulDiv(dots, kWhole, ScaleWidgetSize(kWhole));
}

SIZE ReadSize()
{
    constexpr int kLeast = 100, kMost = 2000;
    SIZE size{400, 500};
    C_StringList numbers;
    numbers.SplitU(RegReadStringValue(kUserSettings, kSizeSetting), u"x");
    // A setting without exactly two parts leaves the usual size. Numbers out of range are clamped
    // before they are scaled.
    if (numbers.GetCount() == 2)
        size = {ParseInt(numbers[0].GetView()), ParseInt(numbers[1].GetView())};
    return {ScaleWidgetSize(std::clamp<int32_t>(size.cx, kLeast, kMost)),
            ScaleWidgetSize(std::clamp<int32_t>(size.cy, kLeast, kMost))};
}

} // namespace

void C_CompletionList::Open(std::vector<S_Completion> words, const RECT& caret, HFONT font)
{
    constexpr WidgetLength kRow{16}, kAround{12};
    mList.Close();
    mWords = std::move(words);
    // OnListClosed writes nothing while the width is 0, so a list that is not resized leaves the
    // setting alone.
    mSize = {};
    S_DropListLook look;
    look.font = font;
    look.chosen = 0xF7DFCE;
    look.chosenText = 0;
    look.size = ReadSize();
    look.size.cy =
        std::min<LONG>(look.size.cy, kRow * static_cast<int>(std::min<size_t>(mWords.size(), 1000)) + kAround);
    if (std::ranges::any_of(mWords, [](const S_Completion& word) { return word.picture >= 0; }))
        look.pictureWidth = kPicture + kBesidePicture;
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
    text.Format(u"%dx%d", Unscaled(mSize.cx), Unscaled(mSize.cy));
    RegWriteStringValue(kSizeSetting, kUserSettings, text.GetText());
}

void C_CompletionList::ShowPrefix(const C_StringU& prefix)
{
    // This relies on words sorted without regard to case: among "abs", "begin" and "case", the
    // prefix "BE" finds "begin".
    const auto found =
        std::ranges::find_if(mWords, [&](const S_Completion& entry) { return entry.word.CompareNoCase(prefix) >= 0; });
    mList.Highlight(found == mWords.end() ? -1 : static_cast<int32_t>(found - mWords.begin()));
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
        // The index is read before the list closes. With nothing highlighted the list closes all
        // the same, but false lets the key do its usual work.
        const int32_t chosen = mList.GetHighlighted();
        mList.Close();
        if (chosen >= 0)
            OnItemChosen(chosen);
        return chosen >= 0;
    }
    case VK_ESCAPE: mList.Close(); return true;
    default: return false;
    }
}

} // namespace client
