// Words that the editor offers below the caret while somebody types. The keyboard stays with the editor.
#pragma once

#include "gui/drop_list.h"

#include <functional>
#include <vector>

namespace client {

class C_CompletionList : private I_Gui_DropListOwner
{
public:
    using Choose = std::function<void(const C_StringU& word)>;

    explicit C_CompletionList(Choose choose)
        : mChoose(std::move(choose))
    {
    }

    // Above or below the caret's rectangle on the screen.
    void Open(std::vector<C_StringU> words, const RECT& caret, HFONT font);
    void Close() { mList.Close(); }
    bool IsOpen() const { return mList.IsOpen(); }
    void ShowPrefix(const C_StringU& prefix); // highlights the first word from there on
    // A key that moves in the list, chooses or closes it.
    bool HandleKey(UINT key);

private:
    int32_t GetItemCount() const override { return static_cast<int32_t>(mWords.size()); }
    C_StringU GetItemText(int32_t index) const override { return mWords[static_cast<size_t>(index)]; }
    void OnItemChosen(int32_t index) override { mChoose(C_StringU(mWords[static_cast<size_t>(index)])); }

    Choose mChoose;
    std::vector<C_StringU> mWords;
    C_Gui_DropList mList{*this};
};

} // namespace client
