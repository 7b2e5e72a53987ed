// Words that the editor offers below the caret while the user types, perhaps with pictures. The editor keeps the focus.
// If the user makes the list larger, later lists are as large.
#pragma once

#include "gui/drop_list.h"

#include <functional>
#include <vector>

namespace client {

class C_GDIImage;

struct S_Completion
{
    C_StringU word;
    int32_t picture = -1; // the server's number for it; -1: none
};

class C_CompletionList : private I_Gui_DropListOwner
{
public:
    using Choose = std::function<void(const C_StringU& word)>;
    using FindPicture = std::function<C_GDIImage*(int32_t id)>;

    C_CompletionList(Choose choose, FindPicture findPicture)
        : mChoose(std::move(choose))
        , mFindPicture(std::move(findPicture))
    {
    }

    // Opens the list above or below the caret, whose rectangle is one on the screen.
    void Open(std::vector<S_Completion> words, const RECT& caret, HFONT font);
    void Close() { mList.Close(); }
    bool IsOpen() const { return mList.IsOpen(); }
    void ShowPrefix(
        const C_StringU& prefix); // highlights the first word that does not come before this text, if there is one
    // Handles a key if it moves in the list, chooses a word or closes the list.
    bool HandleKey(UINT key);

private:
    int32_t GetItemCount() const override { return static_cast<int32_t>(mWords.size()); }
    C_StringU GetItemText(int32_t index) const override { return mWords[static_cast<size_t>(index)].word; }
    void OnItemChosen(int32_t index) override { mChoose(C_StringU(mWords[static_cast<size_t>(index)].word)); }
    void DrawItemPicture(HDC dc, int32_t index, const POINT& place) const override;
    void OnListResized(const SIZE& size) override { mSize = size; }
    void OnListClosed() override;

    Choose mChoose;
    FindPicture mFindPicture;
    std::vector<S_Completion> mWords;
    SIZE mSize{}; // as the user has made it; 0: the usual size
    C_Gui_DropList mList{*this};
};

} // namespace client
