// Asks the user for one line of text.
#pragma once

#include "base/string_u.h"

#include <functional>

namespace client {

class C_InputStringDlg
{
public:
    C_InputStringDlg(const C_StringU& caption, const C_StringU& prompt, const C_StringU& text = {})
        : mCaption(caption)
        , mPrompt(prompt)
        , mText(text)
    {
    }

    enum Answer : int32_t { kOk = 1, kCancel = 2 };

    // Cancel leaves the text as it was.
    int32_t DoModal(HWND owner = 0);

    const C_StringU& GetCaption() const { return mCaption; }
    const C_StringU& GetPrompt() const { return mPrompt; }
    const C_StringU& GetText() const { return mText; }

private:
    const C_StringU mCaption;
    const C_StringU mPrompt;
    C_StringU mText;
};

// The dialog's template in the resources and its controls.
inline constexpr int32_t kInputStringDialog = 643;
inline constexpr int32_t kInputStringPrompt = 644;
inline constexpr int32_t kInputStringEdit = 645;

// Shows the dialog: the caption, the prompt and the text in the edit. True when OK was pressed, with the text entered
// in `answer`. Whoever has dialogs puts it here, and tests put an answer here; without one the user seems to cancel.
using InputStringWindow = std::function<bool(HWND owner, const C_InputStringDlg& dialog, C_StringU& answer)>;
InputStringWindow SetInputStringWindow(InputStringWindow window); // answers the one that stood there

} // namespace client
