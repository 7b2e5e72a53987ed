#include "embedding/web/page_box.h"

#include "base/process/message_box.h"
#include "resources/texts/connection.h"
#include "resources/texts/elements.h"

#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/dialog/message_box.h"
#include "platform/window/typed_ahead.h"

#include <algorithm>

namespace client {

namespace {

constexpr int kMessage = 100;
constexpr int kEntry = 101;
constexpr int kNoMore = 102;
constexpr int kPassword = 103;

constexpr short kWidth = 240;
constexpr short kMargin = 7;
constexpr short kInside = kWidth - 2 * kMargin;
constexpr short kLine = 8;
constexpr int kMostLines = 10; // longer messages get a scroll bar
constexpr int kLineLength = 50;

int CountLines(const C_StringU& text)
{
    int lines = 1;
    int length = 0;
    for (const char16_t unit : text.GetView())
        if (unit == u'\n' || ++length > kLineLength) {
            ++lines;
            length = 0;
        }
    return lines;
}

} // namespace

C_PageBox::C_PageBox(S_Question question, std::function<void(const S_Answer& answer)> onAnswer)
    : mQuestion(std::move(question))
    , mOnAnswer(std::move(onAnswer))
{
    const int lines = CountLines(mQuestion.message);
    short y = kMargin;
    const auto add = [&](int id, const WCHAR* kind, DWORD style, short height, const UiText& text = {}) {
        mItems.push_back({id, kind, style, kMargin, y, kInside, height, text});
        y = static_cast<short>(y + height + kMargin);
    };
    add(kMessage, WC_EDIT, ES_MULTILINE | ES_READONLY | (lines > kMostLines ? WS_VSCROLL | WS_BORDER : 0u),
        static_cast<short>((std::min(lines, kMostLines) + 1) * kLine));
    const bool isLogin = mQuestion.kind == pages::DialogKind::Login;
    if (isLogin)
        add(-1, WC_STATIC, 0, kLine, texts::kUserName);
    if (isLogin || mQuestion.kind == pages::DialogKind::Text)
        add(kEntry, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, 14);
    if (isLogin) {
        add(-1, WC_STATIC, 0, kLine, texts::kPassword);
        add(kPassword, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL | ES_PASSWORD, 14);
    }
    if (mQuestion.isAnother)
        add(kNoMore, WC_BUTTON, WS_TABSTOP | BS_AUTOCHECKBOX, 10, texts::kNoMorePageBoxes);
    constexpr short kButton = 50;
    const auto addButton = [&](int id, DWORD style, int place, const UiText& text) {
        const auto x = static_cast<short>(kWidth - place * (kButton + 4) - 3);
        mItems.push_back({id, WC_BUTTON, WS_TABSTOP | style, x, y, kButton, 14, text});
    };
    const bool hasChoice = mQuestion.kind != pages::DialogKind::Message;
    addButton(IDOK, BS_DEFPUSHBUTTON, hasChoice ? 2 : 1, texts::kOk);
    if (hasChoice)
        addButton(IDCANCEL, 0, 1, texts::kCancel);
    mTemplate.width = kWidth;
    mTemplate.height = static_cast<short>(y + 14 + kMargin);
    mTemplate.items = mItems;
}

void C_PageBox::Open(const CWnd& page)
{
    mbOpen = true;
    mFormer = platform::GetActiveWindow();
    if (!Create(mTemplate, page.GetTopLevelParent()))
        return Answer(false);
    ShowWindow(SW_SHOWNORMAL);
    platform::NoteQuestion(m_hWnd);
}

// The title comes from the program, so that a page can't imitate the program's own dialogs.
BOOL C_PageBox::OnInitDialog()
{
    const C_StringU title = texts::kWebPage.ForThread();
    SetWindowText((mQuestion.server.IsEmpty() ? title : title.Concat(u" ").Concat(mQuestion.server)).GetText());
    SetDlgItemText(kMessage, mQuestion.message.LfToCrLf().GetText());
    SetDlgItemText(kEntry, mQuestion.proposal.GetText());
    return TRUE;
}

void C_PageBox::Answer(bool isConfirmed)
{
    if (!std::exchange(mbOpen, false))
        return;
    const S_Answer answer{isConfirmed, m_hWnd && IsDlgButtonChecked(kNoMore) == BST_CHECKED,
                          m_hWnd ? C_StringU(GetDlgItemText(kEntry).c_str()) : C_StringU(),
                          m_hWnd ? C_StringU(GetDlgItemText(kPassword).c_str()) : C_StringU()};
    // The box closes last. Otherwise the form would get the keyboard in between, and might keep it from another box.
    if (m_hWnd && platform::GetActiveWindow() == m_hWnd && platform::IsWindowVisible(mFormer) &&
        platform::IsWindowEnabled(mFormer))
        platform::SetActiveWindow(mFormer);
    if (m_hWnd)
        EndDialog(IDOK);
    mOnAnswer(answer);
}

} // namespace client
