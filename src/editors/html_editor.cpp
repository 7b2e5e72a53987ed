#include "editors/html_editor.h"

#include "base/process/client_settings.h"
#include "base/text/number_texts.h"
#include "editors/engine/embedded_documents.h"
#include "editors/engine/html_commands.h"
#include "forms/form.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/message_box.h"
#include "platform/system/code_pages.h"
#include "platform/system/process.h"
#include "resources/texts/editor_menus.h"
#include "resources/texts/elements.h"
#include "rich_text/html_reader.h"
#include "rich_text/html_writer.h"
#include "services/file_helpers.h"

#include <algorithm>

namespace client {

void C_Feme_HTMLEdit::SetDocumentText(std::string_view text)
{
    mEdit.GetEngine().SetHtmlText(text.substr(0, text.find('\0')));
}

void C_Feme_HTMLEdit::SetWideText(std::u16string_view text)
{
    SetDocumentText(Utf8FromWide(text));
}

HMENU C_Feme_HTMLEdit::BuildMenu() const
{
    return BuildHtmlMenu(IsResult());
}

void C_Feme_HTMLEdit::Browse(bool on)
{
    if (std::exchange(mIsBrowsing, on) == on)
        return;
    S_PaintOptions& options = mEdit.GetPaintOptions();
    if (on)
        mFormerMarks = {options.showsGrid, options.showsMarks};
    options.showsGrid = !on && mFormerMarks.first;
    options.showsMarks = !on && mFormerMarks.second;
    mEdit.GetEngine().SetReadOnly(on || IsInsideReadOnly());
    mEdit.Invalidate(FALSE);
}

void C_Feme_HTMLEdit::ApplyStyles(uint32_t oldAttributes)
{
    C_Feme_RTFEdit::ApplyStyles(oldAttributes);
    if (mIsBrowsing && mEdit.m_hWnd)
        mEdit.GetEngine().SetReadOnly(true);
}

std::string C_Feme_HTMLEdit::ExportDocument() const
{
    std::string page = WriteHtml(mEdit.GetEngine().GetDocument());
    const size_t body = page.find("<body");
    if (g_ClientSettings.htmlWhiteBackground != 0 && body != std::string::npos &&
        page.substr(body, page.find('>', body) - body).find("bgcolor") == std::string::npos)
        page.insert(body + 5, " bgcolor=\"#ffffff\"");
    return page;
}

bool C_Feme_HTMLEdit::SendContent(bool withTrigger, C_Client__Element* cause)
{
    C_Buffer* buffer = GetController()->GetConnection().GetComBuffer(true, -1);
    if (!buffer)
        return false;
    if (mEdit.GetEngine().IsModified()) {
        WriteDocument(*buffer);
        if (HasContentEdge())
            InvalidateLayout();
    }
    return !withTrigger || SendOutTrigger(buffer, cause, true, true);
}

bool C_Feme_HTMLEdit::SendChangedValue(C_Client__Element* cause, bool commit, bool)
{
    const CWnd* formWindow = GetForm()->GetFormWindow();
    if ((!commit && formWindow && !formWindow->IsWindowEnabled()) || IsInsideReadOnly() || !IsInsideEnabled())
        return false;
    if (mEdit.GetEngine().IsModified())
        return SendContent(true, cause);
    return commit || SendOutTrigger(GetController()->GetConnection().GetComBuffer(true, -1), cause, false, false);
}

namespace {

// What a browser or a mail program shows. Other addresses could start programs.
bool IsForDesktop(const std::u16string& target)
{
    static constexpr std::u16string_view kSchemes[] = {u"http://", u"https://", u"mailto:"};
    return std::ranges::any_of(kSchemes, [&](std::u16string_view scheme) {
        return C_StringU(target.substr(0, scheme.size())).CompareNoCase(C_StringU(scheme)) == 0;
    });
}

} // namespace

void C_Feme_HTMLEdit::OnLinkClicked(const std::u16string& target)
{
    if (!IsInsideEnabled())
        return;
    if (IsForDesktop(target))
        OpenUrl(target);
    else if (const std::u16string path = target.substr(0, target.find(u'#')); IsDocumentName(path))
        OpenUrl(GetFileAddress(C_StringU(path)).GetView());
}

void C_Feme_HTMLEdit::ReplaceSelectedText(const C_MultiString& text)
{
    constexpr int32_t kFirstWithTexts = 113; // older servers mean a field
    if (GetProtocol() < kFirstWithTexts)
        InsertNamedPlace(text);
    else
        C_Feme_RTFEdit::ReplaceSelectedText(text);
}

void C_Feme_HTMLEdit::InsertNamedPlace(const C_MultiString& name)
{
    const std::u16string text(name.GetU().GetView());
    if (!std::ranges::all_of(text, HasAnsi))
        return;
    C_RichTextEngine& engine = mEdit.GetEngine();
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    const TextPlace begin = engine.GetSelection().begin;
    engine.InsertLink(kFieldLink, u"{" + text + u"}");
    engine.ChangeCharacterFormat(S_TextRange{begin, engine.GetCaret()},
                                 [](S_CharacterFormat& format) { format.style |= kProtectedText; });
}

// --- Results --------------------------------------------------------------------------------------------------------

void C_Feme_HTMLErgebnis::CreateElementWindow()
{
    C_Feme_HTMLEdit::CreateElementWindow();
    Browse(true);
}

void C_Feme_HTMLErgebnis::OnLinkClicked(const std::u16string& target)
{
    if (IsForDesktop(target)) {
        C_Feme_HTMLEdit::OnLinkClicked(target);
        return;
    }
    if (!IsInsideEnabled() || target.empty() || target == kFieldLink)
        return;
    std::string former = ExportDocument();
    if (OpenFile(target))
        mFormerPages.push_back(std::move(former));
}

void C_Feme_HTMLErgebnis::GoBack()
{
    const std::string page = std::move(mFormerPages.back());
    mFormerPages.pop_back();
    ShowPage(page);
}

void C_Feme_HTMLErgebnis::ShowPage(std::string_view html)
{
    SetDocumentText(html);
    mEdit.GetEngine().ForgetSteps();
    mEdit.GetEngine().SetModified(false);
    mEdit.GetEngine().SetCaret(0);
    mEdit.ScrollToStart();
}

// The path may end with a place on the page: "page.htm#name", or "page.htm?0,20" for its end.
bool C_Feme_HTMLErgebnis::OpenFile(std::u16string path)
{
    const auto CutBehind = [&](char16_t sign) {
        const size_t place = path.rfind(sign);
        if (place == std::u16string::npos || place == 0)
            return std::u16string();
        std::u16string rest = path.substr(place + 1);
        path.resize(place);
        return rest;
    };
    constexpr int kLastOfTop = 15;
    const std::u16string numbers = CutBehind(u'?');
    const size_t comma = numbers.find(u',');
    const bool isAtEnd =
        comma != std::u16string::npos && ParseInt(std::u16string_view(numbers).substr(comma + 1)) > kLastOfTop;
    const std::u16string name = CutBehind(u'#');

    bool isWhole = false;
    const C_StringA page = ReadWholeFile(C_StringU(path), &isWhole);
    if (!isWhole || page.GetView().find('\0') != std::string_view::npos) {
        MessageBox(mEdit.m_hWnd, (isWhole ? texts::kPageNotRead : texts::kPageNotFound).ForThread(), path.c_str(),
                   MB_OK | MB_ICONERROR);
        return false;
    }
    ShowPage(page.GetView());
    C_RichTextEngine& engine = mEdit.GetEngine();
    if (const auto place = engine.FindBookmark(name); place && !name.empty())
        mEdit.ScrollTo(*place);
    else if (isAtEnd && name.empty())
        mEdit.ScrollTo(engine.GetLastPlace());
    return true;
}

HMENU C_Feme_HTMLErgebnis::BuildMenu() const
{
    const HMENU menu = C_Feme_HTMLEdit::BuildMenu();
    AppendMenu(GetSubMenu(menu, 0), MF_STRING, kEditorPreview, texts::kPrintPreviewTitle.ForThread());
    AppendMenu(GetSubMenu(menu, 0), MF_STRING, kEditorBack, texts::kPageBefore.ForThread());
    return menu;
}

} // namespace client
