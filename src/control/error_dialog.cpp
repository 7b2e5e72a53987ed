#include "control/error_dialog.h"

#include "control/test_recording.h"

#include "base/process/registry_access.h"
#include "base/text/number_texts.h"
#include "base/values/country_entry.h"
#include "base/values/date.h"
#include "comm/communicator.h"
#include "diagnostics/error_file.h"
#include "diagnostics/memory_report.h"
#include "forms/form.h"
#include "forms/windows/keep_with_forms.h"
#include "graphics/drawing/frames.h"
#include "gui/bitmap_menu.h"
#include "gui/lengths.h"
#include "gui/monitors.h"
#include "resources/pictures.h"
#include "resources/texts/errors.h"
#include "services/mail/sending.h"

#include "platform/controls/toolbar.h"
#include "platform/dialog/choices.h"
#include "platform/dialog/message_box.h"
#include "platform/menu/menu.h"
#include "platform/system/files.h"
#include "platform/system/formatting.h"
#include "platform/system/resources.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"

namespace client {

namespace {

enum ErrorCommand : UINT {
    kClose = 233,
    kMail = 235,
    kSave = 236,
    kEndApplication = 238,
};
constexpr UINT kButtons[] = {kClose, kEndApplication, ID_SEPARATOR, kSave, kMail};

constexpr int32_t kClosed = 0;
constexpr int32_t kEndsApplication = 4; // ends the application at once

constexpr UINT_PTR kPatienceTimer = 15;
constexpr WCHAR kPlaceSetting[] = u"FeErrWin";
constexpr WCHAR kRecipientSetting[] = u"ErrorMailRecipient"; // used when the server names no recipient
constexpr WCHAR kLine[] = u"___________________________________________________________________\r\n\r\n";

constexpr MenuItem kMenu[] = {{texts::kCopy, ID_EDIT_COPY}, {}, {texts::kSelectAll, ID_EDIT_SELECT_ALL}};

std::optional<C_StringU> ChoosePath(const C_StringU& folder, const C_StringU& name, const char16_t* extension,
                                    const char16_t* filter)
{
    FileQuestion question;
    question.save = true;
    question.owner = GetActiveWindow();
    question.folder = folder.GetText();
    question.path = name.GetText();
    question.defaultExtension = extension;
    question.filter = filter;
    return ChooseFile(question) ? std::optional(C_StringU(question.path.c_str())) : std::nullopt;
}

std::u16string Trim(std::u16string_view text)
{
    while (!text.empty() && text.front() <= u' ')
        text.remove_prefix(1);
    while (!text.empty() && text.back() <= u' ')
        text.remove_suffix(1);
    return std::u16string(text);
}

} // namespace

// --- Creation -------------------------------------------------------------------------------------------------------

C_Fe__ErrorDlg::C_Fe__ErrorDlg(C_Client__Controller& controller, const S_ServerError& error,
                               const C_StringU& mailSubject, Answer answer)
    : mController(controller)
    , mError(error)
    , mMailSubject(mailSubject)
    , mAnswer(std::move(answer))
    , mRecipients(error.recipients)
{
    if (mRecipients.IsEmpty())
        mRecipients = RegReadStringValue(kMachineSettings, kRecipientSetting).ToStringA();
}

C_Fe__ErrorDlg* C_Fe__ErrorDlg::Show(C_Client__Controller& controller, const S_ServerError& error,
                                     const C_StringU& mailSubject, Answer answer)
{
    constexpr DWORD kStyle = WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_CLIPCHILDREN;
    auto* dialog = new C_Fe__ErrorDlg(controller, error, mailSubject, std::move(answer));
    if (!dialog->CreateEx(0, nullptr, u"", kStyle, 0, 0, 0, 0, 0, 0))
        return nullptr; // the failed creation has already deleted it
    dialog->Place();
    KeepWithForms(controller, dialog->m_hWnd);
    dialog->ShowWindow(SW_SHOW);
    dialog->mComment.SetFocus();
    return dialog;
}

int C_Fe__ErrorDlg::OnCreate(CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1)
        return -1;
    constexpr UINT kSmallIcon = 216, kLargeIcon = 111, kToolBarPictures = 232;
    constexpr DWORD kChild = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS;
    SetIcon(LoadIcon(0, kSmallIcon), FALSE);
    SetIcon(LoadIcon(0, kLargeIcon), TRUE);
    SetWindowText(texts::kRuntimeError.ForThread());
    mToolBar.Create(this, WS_CHILD | WS_VISIBLE);
    mToolBar.SetBorders();
    constexpr int32_t kPicturesWidth = 64;
    const UINT larger = FindPictureAtWidth(kToolBarPictures, ScaleWidgetSize(kPicturesWidth));
    if (larger)
        mToolBar.SetSizes({ScaleWidgetSize(23), ScaleWidgetSize(22)}, {ScaleWidgetSize(16), ScaleWidgetSize(15)});
    mToolBar.SetBitmap(LoadBitmap(0, larger ? larger : kToolBarPictures));
    mToolBar.SetButtons(kButtons);
    mTips.AddTool(mToolBar.m_hWnd, kTipRestarts);

    mDetails.CreateEx(WS_EX_CLIENTEDGE, nullptr, nullptr, kChild | WS_TABSTOP, 0, 0, 300, 300, m_hWnd, 0);
    ShowDetails();
    mLabelFont.CreateFont(-ScaleWidgetSize(13), FW_NORMAL, u"Consolas");
    mLabel.Create(texts::kDescribeError.ForThread(), kChild, {}, this);
    mLabel.SendMessage(WM_SETFONT, static_cast<WPARAM>(mLabelFont.m_hObject), FALSE);
    constexpr int32_t kTwelvePoints = 240;
    mComment.Create(kChild | WS_TABSTOP | WS_VSCROLL | WS_BORDER, {}, this, 0);
    mComment.SetView(C_DocumentLayout::View::Window);
    mComment.GetEngine().SetDefaultFormat({.face = u"Consolas", .size = kTwelvePoints});
    if (mError.patience > 0)
        SetTimer(kPatienceTimer, static_cast<UINT>(std::min(mError.patience, 1000000)) * 1000);
    return 0;
}

void C_Fe__ErrorDlg::ShowDetails()
{
    constexpr int32_t kTabWidth = 2;
    const bool isOpen = mError.showsText;
    mDetails.SetupLanguage(isOpen ? mError.keywords : C_StringA(), kTabWidth, isOpen, isOpen);
    mDetails.SetFontDescription("Consolas 10 A");
    mDetails.SetText(C_MultiString(isOpen ? mError.text : C_StringU(texts::kErrorNotice.ForThread())));
    if (!isOpen) {
        mDetails.SetBackground(GetSysColor(COLOR_BTNFACE));
        mDetails.EnableWindow(FALSE);
    }
    for (uintptr_t margin = 0; margin < 3; ++margin)
        mDetails.Call(SCI_SETMARGINWIDTHN, margin, 0);
    mDetails.SetReadOnly(true);
}

// Restores the last position if that is still on a screen.
void C_Fe__ErrorDlg::Place()
{
    constexpr WidgetLength kWidth{600}, kHeight{450}, kLeastWidth{400}, kLeastHeight{150};
    RECT place{-1, -1, -1, -1};
    C_StringList sides;
    sides.SplitU(RegReadStringValue(kUserSettings, kPlaceSetting), u", ");
    if (sides.GetCount() == 4)
        place = {ParseInt(sides[1].GetView()), ParseInt(sides[0].GetView()), ParseInt(sides[3].GetView()),
                 ParseInt(sides[2].GetView())};
    const bool isNew = place.left == -1 && place.top == -1;
    if (isNew || !mError.showsText) {
        place.right = place.left + kWidth;
        place.bottom = place.top + kHeight;
    }
    place.right = std::max<LONG>(place.right, place.left + kLeastWidth);
    place.bottom = std::max<LONG>(place.bottom, place.top + kLeastHeight);
    const POINT middle{(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    if (isNew || MonitorIndexFromPoint(middle) < 0) {
        const RECT area = GetMonitorWorkArea(0);
        const SIZE size{place.right - place.left, place.bottom - place.top};
        place.left = area.left + std::max<LONG>((area.right - area.left - size.cx) / 2, 0);
        place.top = area.top + std::max<LONG>((area.bottom - area.top - size.cy) / 2, 0);
        place.right = std::min(place.left + size.cx, area.right);
        place.bottom = std::min(place.top + size.cy, area.bottom);
    }
    MoveWindow(place.left, place.top, place.right - place.left, place.bottom - place.top);
}

void C_Fe__ErrorDlg::OnSize(UINT type, int cx, int cy)
{
    constexpr WidgetLength kAround{6}, kBarHeight{30}, kGap{5}, kLabelHeight{16}, kToComment{26};
    constexpr int kNoticeLines = 5;
    CWnd::OnSize(type, cx, cy);
    if (!mComment.m_hWnd)
        return;
    const int width = std::max(cx - 2 * kAround, 0);
    mToolBar.MoveWindow(kAround, kAround, width, kBarHeight);
    const int top = kAround + kBarHeight;
    const int rest = std::max(cy - kAround - top, 0);
    const int notice = kNoticeLines * static_cast<int>(mDetails.Call(SCI_TEXTHEIGHT)) + kAround;
    const int details = mError.showsText ? rest * 2 / 3 : notice;
    mDetails.MoveWindow(kAround, top, width, details);
    mLabel.MoveWindow(kAround, top + details + kGap, width, kLabelHeight);
    mComment.MoveWindow(kAround, top + details + kToComment, width, std::max(rest - details - kToComment, 0));
}

C_StringU C_Fe__ErrorDlg::GetTipText(HWND)
{
    POINT point;
    GetCursorPos(&point);
    mToolBar.ScreenToClient(&point);
    C_StringU text;
    for (int index = 0; index < mToolBar.GetButtonCount(); ++index) {
        RECT rect;
        mToolBar.GetItemRect(index, &rect);
        if (!PtInRect(&rect, point))
            continue;
        switch (mToolBar.GetItemID(index)) {
        case kClose: return texts::kCloseErrorTip.ForThread();
        case kEndApplication: return texts::kEndApplicationTip.ForThread();
        case kSave: return texts::kSaveErrorTip.ForThread();
        case kMail:
            if (mRecipients.IsEmpty())
                return texts::kNoRecipientTip.ForThread();
            text.Format(texts::kMailErrorTip.ForThread(), mRecipients.ToStringU().GetText());
            return text;
        default: return {};
        }
    }
    return {};
}

// --- Actions of the user --------------------------------------------------------------------------------------------

BOOL C_Fe__ErrorDlg::PreTranslateMessage(MSG* message)
{
    mTips.RelayEvent(*message);
    const bool isKey = message->message == WM_KEYDOWN;
    if (isKey &&
        (message->wParam == VK_ESCAPE || (message->wParam == VK_RETURN && platform::GetFocus() != mComment.m_hWnd))) {
        EndWithResult(kClosed);
        return TRUE;
    }
    return CWnd::PreTranslateMessage(message);
}

LRESULT C_Fe__ErrorDlg::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    LRESULT result = 0;
    return HandleBmpMenuMessage(message, wParam, lParam, result) ? result : CWnd::WindowProc(message, wParam, lParam);
}

BOOL C_Fe__ErrorDlg::OnExecuteCommand(UINT id)
{
    switch (id) {
    case kClose: EndWithResult(kClosed); return TRUE;
    case kEndApplication: EndWithResult(kEndsApplication); return TRUE;
    case kSave: Save(); return TRUE;
    case kMail: Mail(); return TRUE;
    case ID_EDIT_COPY:
    case ID_EDIT_SELECT_ALL: mDetails.OnEditorCommand(id); return TRUE;
    default: return CWnd::OnExecuteCommand(id);
    }
}

BOOL C_Fe__ErrorDlg::OnUpdateCommand(CCmdUI* item)
{
    item->Enable(item->m_nID != kMail || !mRecipients.IsEmpty());
    return TRUE;
}

BOOL C_Fe__ErrorDlg::OnEraseBkgnd(CDC* dc)
{
    FillSolid(dc->m_hDC, ClientRect(), GetSysColor(COLOR_BTNFACE));
    return TRUE;
}

void C_Fe__ErrorDlg::OnContextMenu(CWnd* window, CPoint point)
{
    constexpr int32_t kCopyGraphic = 20;
    if (window == &mComment)
        return;
    if (point.x == -1) // opened by the keyboard
        GetCursorPos(&point);
    CMenu source;
    source.Attach(platform::BuildMenu(kMenu));
    source.EnableMenuItem(ID_EDIT_COPY, mDetails.GetSelection().IsEmpty() ? MF_GRAYED : MF_ENABLED);
    C_Gui__BmpMenuItemList items;
    C_Gui__BmpMenu menu(items);
    menu.CreatePopupMenu();
    ConvertToBitmapMenu(
        nullptr, [](UINT id) { return id == ID_EDIT_COPY ? kCopyGraphic : 0; }, source, menu);
    menu.Track(TPM_RIGHTBUTTON, point, this);
}

void C_Fe__ErrorDlg::OnTimer(UINT_PTR id)
{
    if (id != kPatienceTimer)
        return CWnd::OnTimer(id);
    constexpr UINT kRetry = 1000; // in ms; for the next try when an exchange is running
    SetTimer(id, kRetry);
    if (GetComment().empty())
        EndWithResult(kClosed);
    else
        KillTimer(id);
}

void C_Fe__ErrorDlg::OnClose()
{
    EndWithResult(kClosed);
}

bool C_Fe__ErrorDlg::MayDropComment()
{
    if (!mError.showsText || mIsSaved || mIsSent || GetComment().empty())
        return true;
    if (platform::MessageBox(m_hWnd, texts::kAskToDropComment.ForThread(), u"",
                             MB_YESNO | MB_DEFBUTTON2 | MB_CLOSEMEANSNO | MB_ICONERROR) == IDYES)
        return true;
    BringWindowToTop();
    return false;
}

void C_Fe__ErrorDlg::EndWithResult(int32_t result)
{
    // During an exchange the server would take the answer for that of another request.
    if (mHasEnded || mController.GetConnection().GetRules().IsInExchange() || !MayDropComment())
        return;
    mHasEnded = true;
    if (mError.showsText) {
        const RECT place = WindowRect();
        C_StringU text;
        text.Format(u"%i, %i, %i, %i", static_cast<int>(place.top), static_cast<int>(place.left),
                    static_cast<int>(place.bottom), static_cast<int>(place.right));
        RegWriteStringValue(kPlaceSetting, kUserSettings, text.GetText());
    }
    const HWND self = m_hWnd;
    mAnswer(result); // the server may continue for long, and even end the client
    if (IsWindow(self))
        platform::DestroyWindow(self);
}

// --- The report -----------------------------------------------------------------------------------------------------

std::u16string C_Fe__ErrorDlg::GetComment() const
{
    const C_RichTextEngine& engine = mComment.GetEngine();
    return Trim(engine.GetText({0, engine.GetLastPlace()}));
}

S_ErrorReport C_Fe__ErrorDlg::MakeReport() const
{
    S_ErrorReport report;
    report.protocolVersion = mController.GetConnection().GetProtocolVersion();
    report.data = mError.data;
    if (!GetComment().empty())
        report.comment = C_StringA(mComment.GetEngine().GetRtfText());
    if (mController.GetRecorder())
        report.recorderLists = C_TestRecording::Of(mController)->BuildResultLists();
    return report;
}

void C_Fe__ErrorDlg::Save()
{
    const C_StringU name = mController.GetMainFrame()->GetClientName();
    if (SaveErrorFile(MakeReport(), name, ChoosePath))
        mIsSaved = true;
}

void C_Fe__ErrorDlg::Mail()
{
    if (mIsSent || mRecipients.IsEmpty())
        return;
    KillTimer(kPatienceTimer);
    const auto Mark = [this](bool isSent) {
        mIsSent = isSent;
        mComment.GetEngine().SetReadOnly(isSent);
        mToolBar.SendMessage(TB_CHECKBUTTON, kMail, isSent);
    };
    const std::u16string comment = GetComment();
    AppendSystemInformation();
    Mark(true);
    if (SendMail(comment))
        return;
    Mark(false);
    mComment.GetEngine().Undo(); // removes the inserted system information
    platform::MessageBox(m_hWnd, texts::kMailNotSent.ForThread(), u"", MB_ICONERROR);
}

bool C_Fe__ErrorDlg::SendMail(const std::u16string& comment)
{
    const C_DateTime now;
    const auto& country = mController.GetCountryEntry(0xFFFF);
    const C_MultiString pattern = // the server may not have sent its date formats yet
        country.shortDatePattern.IsEmpty() ? C_MultiString("dd.MM.yyyy") : country.shortDatePattern;
    C_StringU head;
    head.Format(texts::kMadeAutomatically.ForThread(), now.Format(&country, pattern).GetU().GetText(),
                now.Format(&country, C_MultiString("HH:mm.ss")).GetU().GetText());
    C_StringU body = head.Concat(u"\r\n\r\n\r\n");
    if (!comment.empty())
        body =
            body.Concat(texts::kCommentHead.ForThread()).Concat(kLine).Concat(comment.c_str()).Concat(u"\r\n\r\n\r\n");
    if (mError.showsText)
        body = body.Concat(texts::kErrorHead.ForThread()).Concat(kLine).Concat(mError.text);

    S_Mail mail;
    mail.recipients = mRecipients;
    C_StringU subject;
    subject.Format(u"%s [%s]",
                   mMailSubject.IsEmpty() ? u"Quarn.Kelvane autogenerated error message." : mMailSubject.GetText(),
                   mError.subjectTag.ToStringU().GetText());
    mail.subject = C_MultiString(subject);
    mail.body = C_MultiString(body);
    const C_StringU file = WriteErrorFileForMail(MakeReport());
    if (file.IsEmpty())
        return false;
    mail.attachments.Add(file);
    if (SendMailViaProgram(mail).IsSent())
        return true; // the file is kept, since the mail program still reads it
    DeleteFile(file.GetText());
    return false;
}

// Appends technical details for the recipient after the user's text.
void C_Fe__ErrorDlg::AppendSystemInformation()
{
    char memory[4000];
    C_ReportText facts(memory);
    constexpr char kIndent[] = "   ";
    for (const auto append :
         {AppendProcessMemoryText, AppendMemoryStatusText, AppendObjectCountsText, AppendProcessTimesText}) {
        append(facts, kIndent);
        facts.Append("\n");
    }
    C_StringU text(u"\r\n\r\n\r\n\r\n\r\n\r\n");
    if (mError.showsText)
        text = text.Concat(texts::kErrorHead.ForThread()).Concat(kLine).Concat(mError.text);
    text = text.Concat(u"\r\n\r\nSystem-Informationen :")
               .Concat(kLine)
               .Concat(u"Client\r\n")
               .Concat(SystemVersionName())
               .Concat(u"\r\n")
               .Concat(Trim(C_StringA(facts.GetText()).ToStringU().GetView()).c_str())
               .Concat(u"\r\n\r\nServer\r\n")
               .Concat(mError.serverInformation.ToStringU());
    std::u16string lines(text.GetView());
    std::erase(lines, u'\r');
    C_RichTextEngine& engine = mComment.GetEngine();
    constexpr int32_t kTenPoints = 200;
    engine.InsertText(engine.GetLastPlace(), lines, {.face = u"Courier New", .size = kTenPoints});
}

} // namespace client
