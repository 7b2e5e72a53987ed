/*
 * Carries a rich text document to and from the server as HTML, and shows finished pages in a small
 * browser view. Received text goes into the engine of mEdit; SendContent writes the document out
 * only if the engine counts as modified, and ExportDocument makes HTML of it. The browser view
 * follows links to files: OpenFile finds and checks a page, ShowPage puts it into the engine, and
 * the page left behind goes onto a stack for GoBack. Both views share mFolder, from which relative
 * addresses count, so it has to match the page on show.
 */
#include "editors/html_editor.h"

#include "base/process/client_settings.h"
#include "base/text/number_texts.h"
#include "editors/document_orders.h"
#include "editors/engine/embedded_documents.h"
#include "editors/engine/html_commands.h"
#include "embedding/web/addresses.h"
#include "forms/element_commands.h"
#include "forms/form.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/message_box.h"
#include "platform/system/code_pages.h"
#include "platform/system/process.h"
#include "resources/texts/editor_menus.h"
#include "resources/texts/elements.h"
#include "rich_text/html_pictures.h"
#include "rich_text/html_reader.h"
#include "rich_text/html_writer.h"
#include "services/file_helpers.h"

#include <algorithm>
#include <charconv>

namespace client {

static constexpr S_WidgetCommand kHtmlCommands[] = {
    Change<&C_Feme_HTMLEdit::InsertText>(15),   Change<&C_Feme_HTMLEdit::InsertNamedPlace>(43),
    Switch<&C_Feme_HTMLEdit::ShowRuler>(1),     Switch<&C_Feme_HTMLEdit::ShowToolbar>(2),
    Switch<&C_Feme_HTMLEdit::ShowMenuBar>(26),  Query<&C_Feme_HTMLEdit::QueryRuler>(1),
    Query<&C_Feme_HTMLEdit::QueryDocument>(29),
};
constinit const S_WidgetCommands C_Feme_HTMLEdit::kCommands{kHtmlCommands};

void C_Feme_HTMLEdit::SetDocumentText(std::string_view text, std::shared_ptr<const void> owner)
{
    // The text ends at its first zero byte. Without one, find gives npos and substr takes
    // everything.
    mEdit.GetEngine().SetHtmlText(text.substr(0, text.find('\0')), {.owner = std::move(owner)});
}

void C_Feme_HTMLEdit::SetWideText(std::u16string_view text)
{
    mEdit.GetEngine().SetHtmlText(Utf8FromWide(text.substr(0, text.find(u'\0'))), {.isConverted = true});
}

HMENU C_Feme_HTMLEdit::BuildMenu() const
{
    return BuildHtmlMenu(IsResult());
}

void C_Feme_HTMLEdit::Browse(bool on)
{
    // A repeated call with the same value has to end here: a second Browse(true) would store the
    // marks that are already hidden as the former ones, and they would never come back.
    if (std::exchange(mIsBrowsing, on) == on)
        return;
    S_PaintOptions& options = mEdit.GetPaintOptions();
    if (on)
        mFormerMarks = {options.showsGrid, options.showsMarks};
    options.showsGrid = !on && mFormerMarks.first;
    options.showsMarks = !on && mFormerMarks.second;
    // Leaving the browser view does not make the text writable if the element itself is read only.
    mEdit.GetEngine().SetReadOnly(on || IsInsideReadOnly());
    mEdit.Invalidate(FALSE);
}

void C_Feme_HTMLEdit::ApplyStyles(uint32_t oldAttributes)
{
    // The order matters: browsing has the last word on read only, whatever the attributes say.
    C_Feme_RTFEdit::ApplyStyles(oldAttributes);
    if (mIsBrowsing && mEdit.m_hWnd)
        mEdit.GetEngine().SetReadOnly(true);
}

std::string C_Feme_HTMLEdit::ExportDocument() const
{
    std::string page = WriteHtml(mEdit.GetEngine().GetDocument(), g_ClientSettings.htmlWhiteBackground != 0);
    // For the server, lines end with \n alone.
    size_t length = 0;
    // Removes each \r that stands before \n, in place: "a\r\nb" becomes "a\nb", and length ends at
    // 3. length never overtakes place, so no unread character is overwritten. For the last
    // character, page[place + 1] is the terminating zero, which std::string allows to be read. A
    // lone \r stays.
    for (size_t place = 0; place < page.size(); ++place) {
        if (page[place] != '\r' || page[place + 1] != '\n')
            page[length++] = page[place];
    }
    page.resize(length);
    if (g_ClientSettings.htmlEmbedsPictures == 0)
        return page;
    return EmbedPictures(page, [this](const std::u16string& name) {
        return std::string(ReadWholeFile(FindBesidePage(name)).GetView());
    });
}

C_StringU C_Feme_HTMLEdit::FindBesidePage(const std::u16string& source) const
{
    constexpr std::u16string_view kFile = u"file://";
    const std::string address = Utf8FromWide(source.starts_with(kFile) ? source.substr(kFile.size()) : source);
    std::string path;
    // Decodes %XX byte by byte in UTF-8, so "%C3%A4" first gives two bytes, which WideFromUtf8
    // then joins into one letter. With the folder "C:\docs\", "my%20pic.png" gives "C:\docs\my
    // pic.png".
    for (size_t place = 0; place < address.size(); ++place) {
        unsigned int byte = 0;
        const char* const begin = address.data() + place + 1;
        // Both characters behind the % must be hexadecimal digits, which holds only if from_chars
        // stops behind the second. "%2" at the end and "%zz" stay as they are, and so does "%00",
        // since byte is 0.
        const bool isCode = address[place] == '%' && place + 2 < address.size() &&
                            std::from_chars(begin, begin + 2, byte, 16).ptr == begin + 2;
        path += isCode && byte ? static_cast<char>(byte) : address[place];
        place += isCode && byte ? 2 : 0;
    }
    // A leading slash or backslash, or a colon in second place as in "C:", makes the path whole;
    // mFolder is then left out.
    const bool isWhole = path.starts_with('/') || path.starts_with('\\') || path.find(':') == 1;
    return (isWhole ? C_StringU() : mFolder) + C_StringU(std::u16string_view(WideFromUtf8(path)));
}

bool C_Feme_HTMLEdit::SendContent(bool withTrigger, C_Client__Element* cause)
{
    C_Buffer* buffer = GetController()->GetConnection().GetComBuffer();
    if (!buffer)
        return false;
    // An unmodified document is not written, but the trigger below still goes out if it is asked
    // for. Without a trigger the result is true as soon as there is a buffer.
    if (mEdit.GetEngine().IsModified()) {
        WriteDocument(*buffer);
        if (HasContentEdge())
            InvalidateLayout();
    }
    return !withTrigger || SendOutTrigger(buffer, cause, true, true);
}

bool C_Feme_HTMLEdit::SendChangedValue(C_Client__Element* cause, ValueTime time)
{
    // While the form's window is disabled, losing the keyboard does not count as leaving the
    // element, and nothing is sent.
    const CWnd* formWindow = GetForm()->GetFormWindow();
    if ((time == ValueTime::WhenLeft && formWindow && !formWindow->IsWindowEnabled()) || IsInsideReadOnly() ||
        !IsInsideEnabled())
        return false;
    if (mEdit.GetEngine().IsModified())
        return SendContent(true, cause);
    // Nothing was changed: leaving still sends a trigger, without content, while at other times
    // there is nothing to do and that counts as success.
    return time != ValueTime::WhenLeft ||
           SendOutTrigger(GetController()->GetConnection().GetComBuffer(), cause, false, false);
}

namespace {

// Empty when the user's programs must not get the address.
std::u16string AddressForDesktop(const std::u16string& target)
{
    const C_StringU address(target);
    if (IsForUsersPrograms(address))
        return target;
    if (address.StartsWith(u"www."))
        return u"http://" + target;
    return address.StartsWith(u"//") ? u"https:" + target : std::u16string();
}

} // namespace

void C_Feme_HTMLEdit::OnLinkClicked(const std::u16string& target)
{
    if (!IsInsideEnabled())
        return;
    // The part before # decides between a place on this page and a document: "#total" leaves an
    // empty path and scrolls to "total". The min keeps substr from throwing when the target is
    // empty.
    const std::u16string path = target.substr(0, target.find(u'#'));
    if (const std::u16string address = AddressForDesktop(target); !address.empty())
        OpenUrl(address);
    else if (path.empty())
        GoToName(target.substr(std::min<size_t>(target.size(), 1)));
    else if (IsDocumentName(path))
        OpenUrl(GetFileAddress(C_StringU(path)).GetView());
}

bool C_Feme_HTMLEdit::GoToName(const std::u16string& name)
{
    const auto place = name.empty() ? std::nullopt : mEdit.GetEngine().FindBookmark(name);
    if (place)
        mEdit.ScrollTo(*place);
    return place.has_value();
}

void C_Feme_HTMLEdit::InsertText(const C_MultiString& text)
{
    // For servers with an older protocol this same command inserts a named place instead of plain
    // text.
    if (GetProtocol() < since::kHtmlTexts)
        InsertNamedPlace(text);
    else
        C_Feme_RTFEdit::InsertText(text);
}

void C_Feme_HTMLEdit::InsertNamedPlace(const C_MultiString& name)
{
    const std::u16string text(name.GetU().GetView());
    // One character that fails the test rejects the whole name; nothing is inserted then.
    if (!std::ranges::all_of(text, HasAnsi))
        return;
    C_RichTextEngine& engine = mEdit.GetEngine();
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    // Taken before the insertion, because afterwards the caret stands behind the new text. From
    // here to the caret is exactly the inserted piece: "Total" at 10 becomes "{Total}", and 10 to
    // 17 gets the link and the protection.
    const TextPlace begin = engine.GetSelection().begin;
    engine.InsertText(u"{" + text + u"}");
    engine.Select(begin, engine.GetCaret());
    engine.MakeLink(kFieldLink);
    engine.ChangeCharacterFormat([](S_CharacterFormat& format) { format.style |= kProtectedText; });
    // Drops the selection, so that further typing goes behind the field and does not replace it.
    engine.SetCaret(engine.GetSelection().end);
}

// --- Results --------------------------------------------------------------------------------------------------------

void C_Feme_HTMLErgebnis::CreateElementWindow()
{
    C_Feme_HTMLEdit::CreateElementWindow();
    Browse(true);
}

void C_Feme_HTMLErgebnis::OnLinkClicked(const std::u16string& target)
{
    if (!AddressForDesktop(target).empty() || target.starts_with(u'#')) {
        C_Feme_HTMLEdit::OnLinkClicked(target);
        return;
    }
    // Fields made by InsertNamedPlace carry kFieldLink as their target; it names no file, so a
    // click on one does nothing here.
    if (!IsInsideEnabled() || target.empty() || target == kFieldLink)
        return;
    // Must be taken before OpenFile, which replaces both the document and mFolder. It goes onto
    // the stack only if the new page opened, so a broken link adds no step back.
    S_Page former{ExportDocument(), mFolder};
    if (OpenFile(target))
        mFormerPages.push_back(std::move(former));
}

void C_Feme_HTMLErgebnis::GoBack()
{
    // The stack must not be empty; CanGoBack tells. The page is moved out first, since pop_back
    // destroys the entry.
    const S_Page page = std::move(mFormerPages.back());
    mFormerPages.pop_back();
    ShowPage(page);
}

void C_Feme_HTMLErgebnis::ShowPage(const S_Page& page)
{
    // Set before SetHtmlText, because ReadFile resolves the page's sources against the new folder.
    mFolder = page.folder;
    const auto ReadFile = [this](const std::u16string& source) {
        // Only relative sources are read, and only if the page has a folder. Others, and those of
        // pages from the server, give an empty text.
        const bool isBeside = source.find(u':') == std::u16string::npos && !source.starts_with(u'/') &&
                              !source.starts_with(u'\\') && !mFolder.IsEmpty();
        return isBeside ? std::string(ReadWholeFile(FindBesidePage(source)).GetView()) : std::string();
    };
    mEdit.GetEngine().SetHtmlText(page.html, {.files = ReadFile});
    // Loading must not look like the user's work: the page can't be undone, and SendContent does
    // not take it for a change.
    mEdit.GetEngine().ForgetSteps();
    mEdit.GetEngine().SetModified(false);
    mEdit.GetEngine().SetCaret(0);
    mEdit.ScrollToStart();
}

// Opens a page. The path may end with a place on it: "page.htm#name", or "page.htm?0,20" for its end.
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
    // Cut before the #, so "page.htm#name?0,20" yields both parts and leaves "page.htm". The
    // number behind the comma is 20, above kLastOfTop, so the page opens at its end; with "?0,10"
    // it opens at the top.
    const std::u16string numbers = CutBehind(u'?');
    const size_t comma = numbers.find(u',');
    const bool isAtEnd =
        comma != std::u16string::npos && ParseInt(std::u16string_view(numbers).substr(comma + 1)) > kLastOfTop;
    const std::u16string name = CutBehind(u'#');

    const C_StringU beside = FindBesidePage(path);
    // If there is no such file beside the page, the path is tried just as the link gives it,
    // without decoding.
    const C_StringU file = IsExistingFile(beside) ? beside : C_StringU(path);
    bool isWhole = false;
    const C_StringA page = ReadWholeFile(file, &isWhole);
    const std::string_view bytes = page.GetView();
    // UTF-16 text holds zero bytes in ordinary letters, so the test for zeros below applies only
    // to files without a byte order mark.
    const bool isWide = bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF");
    if (!isWhole || (!isWide && bytes.find('\0') != std::string_view::npos)) {
        MessageBox(mEdit.m_hWnd, (isWhole ? texts::kPageNotRead : texts::kPageNotFound).ForThread(), path.c_str(),
                   MB_OK | MB_ICONERROR);
        return false;
    }
    ShowPage({std::string(bytes), GetPathDirectoryPart(file)});
    // A name goes before the numbers. If the name is not on the page, the view stays at the top,
    // where ShowPage left it.
    if (!GoToName(name) && isAtEnd && name.empty())
        mEdit.ScrollTo(mEdit.GetEngine().GetLastPlace());
    return true;
}

HMENU C_Feme_HTMLErgebnis::BuildMenu() const
{
    const HMENU menu = C_Feme_HTMLEdit::BuildMenu();
    // Both entries go into the first submenu. The context menu is built by this method too, so it
    // also has them.
    AppendMenu(GetSubMenu(menu, 0), MF_STRING, kEditorPreview, texts::kPrintPreviewTitle.ForThread());
    AppendMenu(GetSubMenu(menu, 0), MF_STRING, kEditorBack, texts::kPageBefore.ForThread());
    return menu;
}

} // namespace client
