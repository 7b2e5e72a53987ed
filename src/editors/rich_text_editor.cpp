/*
 * Joins the rich text editor to its form element: creates the windows, shows documents from the
 * server and sends back what the user has written. An arriving document passes through ReadGroups
 * and ReadDocument, which decides whether it may replace the one on screen, and then
 * ShowReadDocument loads it. The way back leads from SendChangedValue through SendContent to
 * WriteDocument. Three things keep the two directions apart: mContent holds the bytes last
 * exchanged, mUnsentDocument tells that a written one is still on its way, and mKnownChanges is
 * the change count that the server is taken to know.
 */
#include "editors/rich_text_editor.h"

#include "base/packing/digests.h"
#include "base/process/client_settings.h"
#include "base/text/text_sniffing.h"
#include "base/xml/xml_string.h"
#include "comm/commands.h"
#include "forms/form.h"
#include "forms/layout/geometry.h"
#include "forms/shortcuts.h"
#include "forms/window_owners.h"
#include "gui/lengths.h"
#include "platform/system/code_pages.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/window/typed_ahead.h"
#include "rich_text/rtf_reader.h"

#include <algorithm>

namespace client {

namespace {

// Some servers put a text for older clients in front of the document, and the document into a buffer of its own.
constexpr bool SendsTextForOldClients(int32_t protocol)
{
    return protocol >= since::kTextsForOldClients;
}

// Servers write "^n" for the end of a line, which becomes one here.
std::string ReplaceLineMarks(std::string text)
{
    // Works in place, as the write position never overtakes the read position. "a^nb" becomes an
    // "a", a line end and a "b", with length 3. Setting bit 0x20 lets "^N" count too, and a "^" at
    // the very end stays.
    size_t length = 0;
    for (size_t place = 0; place < text.size(); ++place) {
        const bool isMark = text[place] == '^' && place + 1 < text.size() && (text[place + 1] | 0x20) == 'n';
        text[length++] = isMark ? '\n' : text[place];
        place += isMark;
    }
    text.resize(length);
    return text;
}

// Only some servers write the zero at the end.
bool IsSameText(const DocumentBytes& first, const DocumentBytes& second)
{
    const auto textOf = [](const DocumentBytes& bytes) {
        const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        // For bytes that are all zero, find_last_not_of gives npos, and npos + 1 is 0, so the text
        // is empty.
        return text.substr(0, text.find_last_not_of('\0') + 1);
    };
    return textOf(first) == textOf(second);
}

} // namespace

C_Feme_RTFEdit::C_Feme_RTFEdit(C_Buffer& reader, C_Client__Form* form)
    : T_WindowContainer(reader, form, COLOR_WINDOWTEXT, COLOR_WINDOW, true)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
    , mEdit(*this)
    , mMenuBar(this)
    , mToolbar(mEdit)
    , mRuler(mEdit)
    , mPreviewBar(mEdit)
{
    // Each call takes up the reader where the one before stopped, so these calls and the base
    // class must keep the order of the data.
    ReadChildAttributes(reader);
    ReadPanelExtras(kAllGroups, reader);
    GetController()->RegisterFormatElement(this);
}

void C_Feme_RTFEdit::CreateElementWindow()
{
    // The element's own window comes first because it is the parent of the editor's window, and
    // the bars come last because they work with the editor.
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
    const CRect area = CWnd::ClientRect();
    mEdit.CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | GetScrollBars(), area, this, 1);

    RegisterElementWindow(mEdit.m_hWnd, this, WindowRole::Inner); // so that the element gets its keys

    const S_ClientSettings& settings = g_ClientSettings;
    S_PaintOptions& options = mEdit.GetPaintOptions();
    options.showsGrid = settings.rtfShowTableGrid != 0;
    options.showsMarks = settings.rtfShowParagraphMarker != 0;
    options.SetLinkLook(IsHtml());
    mEdit.GetEngine().GetLayout().ShowHeaders(settings.rtfShowAutoHeaderFooter != 0);
    // A colour that is not set leaves the paint option at its own default.
    if (settings.rtfProtectedBackColour != S_ClientSettings::kNoColour)
        options.protectedBackground = static_cast<COLORREF>(settings.rtfProtectedBackColour);
    if (settings.rtfPageBackColour != S_ClientSettings::kNoColour)
        options.gapColour = static_cast<COLORREF>(settings.rtfPageBackColour);
    if (settings.rtfPageBorderColour != S_ClientSettings::kNoColour)
        options.paperBorder = static_cast<COLORREF>(settings.rtfPageBorderColour);
    if (settings.rtfShowPageLayout != 0)
        mEdit.SetView(C_DocumentLayout::View::Pages);
    ShowToolbar(mAttributeWord & kHasToolbar);
    ShowRuler(mAttributeWord & kHasRuler);
    ShowMenuBar(mAttributeWord & kHasMenuBar);
}

DWORD C_Feme_RTFEdit::GetScrollBars() const
{
    return (mAttributeWord & kScrollsAcross ? WS_HSCROLL : 0) | (mAttributeWord & kScrollsDown ? WS_VSCROLL : 0);
}

void C_Feme_RTFEdit::OnDestroy()
{
    // The handle is still valid here, because Windows destroys child windows after the parent has
    // had WM_DESTROY. This undoes the registration in CreateElementWindow.
    UnregisterElementWindow(mEdit.m_hWnd, WindowRole::Inner);
    T_WindowContainer::OnDestroy();
}

void C_Feme_RTFEdit::OnSize(UINT, int, int)
{
    PlaceWindows();
    if (HasContentEdge()) // the window is as high as the text, so nothing may be scrolled away
        mEdit.ScrollToStart();
}

BOOL C_Feme_RTFEdit::OnEraseBkgnd(CDC*)
{
    return TRUE; // the editor covers the whole window
}

bool C_Feme_RTFEdit::IsOwnWindow(HWND window) const
{
    // The fields of the toolbar belong to the editor: a user who chooses a font there has not left the document.
    return T_WindowContainer::IsOwnWindow(window) || (window && platform::IsChild(CWnd::m_hWnd, window));
}

// --- Documents ------------------------------------------------------------------------------------------------------

void C_Feme_RTFEdit::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    // The group must be tested before ReadDocument runs, since that call consumes data. The
    // preview follows in the same reader, so the document is read to its end first, even if it is
    // not shown.
    if (groups & kContentGroup && ReadDocument(reader))
        ShowReadDocument();
    if (groups & kPreviewGroup && GetProtocol() >= since::kLetterPreviews)
        ReadPreview(reader);
}

// Returns whether the document just read should be shown. While one is on its way to the server,
// or when reading fails, the answer is no. If the user is writing, only a text that differs from
// the known one is shown, and it then replaces his.
bool C_Feme_RTFEdit::ReadDocument(C_Buffer& reader)
{
    if (mUnsentDocument.IsThere()) { // the server's document is older than the one here
        // The data is read into a copy: the reader has to get past it, but mContent must keep what
        // was last written.
        C_EditorContentSync older = mContent;
        ReadContent(reader, older);
        return false;
    }
    // Fetched before ReadContent puts the new text into mContent, as the comparison below needs
    // the former one.
    const auto known = mContent.GetText();
    if (!ReadContent(reader, mContent))
        return false;
    if (!IsUserWriting())
        return true;
    if (IsSameText(*mContent.GetText(), *known))
        return false;
    platform::NoteQuestion(mEdit.m_hWnd); // what he types on is not meant for another document, either
    return true;
}

void C_Feme_RTFEdit::ShowReadDocument()
{
    const TextPlace caret = mEdit.GetEngine().GetCaret();
    const DocumentBytes& bytes = *mContent.GetText();
    if (mContent.GetContentFlag()) {
        // An odd last byte is dropped, so 7 bytes give 3 characters. They are copied because a
        // byte buffer need not be aligned for char16_t.
        std::u16string text(bytes.size() / sizeof(char16_t), u'\0');
        std::copy_n(bytes.data(), text.size() * sizeof(char16_t), reinterpret_cast<uint8_t*>(text.data()));
        // Cuts the text at its first zero, since a view made from a plain pointer ends there.
        text.resize(std::u16string_view(text.c_str()).size());
        SetWideText(text);
    } else {
        SetDocumentText({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, mContent.GetText());
    }
    if (IsUserHere()) // he may be typing, so the caret stays
        mEdit.GetEngine().SetCaret(std::min(caret, mEdit.GetEngine().GetLastPlace()));
    else // the wheel may have scrolled the former document without a click
        mEdit.ScrollToStart();
    // Marking fields and applying styles can change the document, so they run before the steps are
    // forgotten and the modified flag is cleared. NoteKnownContent follows last and takes the
    // final change count; noted earlier, our own edits would look like the user's.
    MarkFieldTexts({});
    SetLanguage();
    PrepareResultView();
    mEdit.GetEngine().ForgetSteps();
    mEdit.GetEngine().SetModified(false);
    NoteKnownContent();
    if (mEdit.IsPreviewShown()) // the new document's pages may have another size
        mEdit.SetPreviewZoom(mEdit.GetPreviewZoom());
    if (HasContentEdge())
        InvalidateLayout();
}

bool C_Feme_RTFEdit::ReadContent(C_Buffer& reader, C_EditorContentSync& content) const
{
    if (!SendsTextForOldClients(GetProtocol()))
        return content.ReadContent(reader);
    C_StringA textForOldClients;
    // The text itself is not used, but it must be read to reach the buffer with the document
    // behind it.
    reader.ReadStringA(textForOldClients);
    C_Buffer document;
    return reader.ReadSubBuffer(document) && content.ReadContent(document);
}

// Loads text up to the first zero, or all of it if there is none. Line marks are replaced only
// outside RTF, which is loaded as it stands. The second argument is not used.
void C_Feme_RTFEdit::SetDocumentText(std::string_view text, std::shared_ptr<const void>)
{
    text = text.substr(0, text.find('\0'));
    if (IsRtf(text))
        mEdit.GetEngine().LoadBytes(text);
    else
        mEdit.GetEngine().LoadBytes(ReplaceLineMarks(std::string(text)));
}

// What the user has written since the server heard of the document is newer than the document that the server had
// then, and goes out when he leaves.
bool C_Feme_RTFEdit::IsUserWriting() const
{
    const C_RichTextEngine& engine = mEdit.GetEngine();
    // The modified flag alone is not enough: QueryDocument notes the count without clearing the
    // flag, and then only later typing counts as writing.
    return engine.IsModified() && engine.CountChanges() != mKnownChanges && IsUserHere() && !IsInsideReadOnly();
}

// True also while one of the editor's dialogs or another program has the keyboard.
bool C_Feme_RTFEdit::IsUserHere() const
{
    return GetController()->GetFocusedElement() == this;
}

void C_Feme_RTFEdit::ChangeForServer(const std::function<void()>& change)
{
    // This must be asked before the change, which raises the count itself. With known and present
    // count at 7 and a change that leads to 9, 9 becomes known and nothing seems written. If the
    // user was writing, the old count stays, so his text still counts as new.
    const bool isWriting = IsUserWriting();
    change();
    if (!isWriting)
        mKnownChanges = mEdit.GetEngine().CountChanges();
}

// Decides what happens to the content at the given moment. A modified document goes to
// SendContent, which only takes note of it if the element is read-only. An unmodified one sends
// nothing except, when the element is left, the trigger, which is told whether changes had been
// noted earlier.
bool C_Feme_RTFEdit::SendChangedValue(C_Client__Element* cause, ValueTime time)
{
    const CWnd* formWindow = GetForm()->GetFormWindow();
    if ((time == ValueTime::WhenLeft && formWindow && !formWindow->IsWindowEnabled()) || !IsInsideEnabled())
        return false;
    const bool isReadOnly = IsInsideReadOnly();
    if (mEdit.GetEngine().IsModified()) {
        // A read-only document can still be modified if kBreaksPages is set. Otherwise a
        // modification here is not reported.
        if (isReadOnly && !(mAttributeWord & kBreaksPages))
            return false;
        const bool isDone = SendContent(!isReadOnly, cause);
        if (HasContentEdge())
            InvalidateLayout();
        return isDone;
    }
    if (isReadOnly)
        return false;
    const bool hadNoted = std::exchange(mbHasNotedChanges, false);
    if (time != ValueTime::WhenLeft)
        return true;
    return SendOutTrigger(GetController()->GetConnection().GetComBuffer(), cause, false, hadNoted);
}

bool C_Feme_RTFEdit::SendContent(bool force, C_Client__Element* cause)
{
    C_RichTextEngine& engine = mEdit.GetEngine();
    // Without force nothing is sent; the change is only remembered for a later trigger.
    if (!force) {
        mbHasNotedChanges = mbHasNotedChanges || engine.IsModified();
        return true;
    }
    C_Buffer* buffer = GetController()->GetConnection().GetComBuffer();
    if (!buffer)
        return false;
    // Cleared only once there is a buffer, so that a failed attempt does not lose the note.
    mbHasNotedChanges = false;
    if (engine.IsModified())
        WriteDocument(*buffer);
    return SendOutTrigger(buffer, cause, false, true);
}

void C_Feme_RTFEdit::WriteDocument(C_Buffer& buffer)
{
    const std::string text = ExportDocument();
    // The size includes the closing zero, which QueryDocument relies on when it compares.
    mContent.SetText({reinterpret_cast<const uint8_t*>(text.c_str()), text.size() + 1});
    WriteUpdateElementRecord(buffer);
    if (!GetController()->GetConnection().GetRules().MayWrite()) // an answer with another document may be on its way
        mContent.SendWhole();
    mContent.WriteContent(buffer);
    // From here on ReadDocument sets arriving documents aside, until this one is no longer noted
    // as under way.
    mUnsentDocument.Note();
    NoteKnownContent();
    GetController()->RecordValue(buffer, *this, C_StringU(WideFromAnsi(text)));
}

C_StringU C_Feme_RTFEdit::GetText() const
{
    return C_StringU(WideFromAnsi(ExportDocument()));
}

C_StringU C_Feme_RTFEdit::GetSelectedText() const
{
    return C_StringU(mEdit.GetEngine().GetSelectedText());
}

C_StringA C_Feme_RTFEdit::DescribeContent() const
{
    // Documents without content all get the same 40 zeros, whatever formats their RTF carries.
    if (IsRtfWithoutContent(mEdit.GetEngine().GetRtfText().c_str(), true))
        return C_StringA(std::string(40, '0'));
    C_Buffer content;
    content.WriteStringA(C_StringA(ExportDocument()));
    return ComputeContentDigest(content);
}

void C_Feme_RTFEdit::NoteKnownContent()
{
    mKnownChanges = mEdit.GetEngine().CountChanges();
    // The description needs an export of the whole document, so it is made only while something is
    // being recorded.
    if (GetController()->GetRecorder())
        mKnownContent = DescribeContent();
}

void C_Feme_RTFEdit::WriteXmlContent(C_XmlString& xml) const
{
    // During typing the state last noted is written instead of the half-finished one. If none was
    // noted, the present content is described.
    const bool isTyping = mEdit.GetEngine().IsModified() && !mKnownContent.IsEmpty();
    xml.WriteElementA(u"D", isTyping ? mKnownContent : DescribeContent());
}

bool C_Feme_RTFEdit::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action != ShortcutAction::SetValue)
        return false;
    TakeFocusForAction(*this);
    // Takes the same way as a document from the server, so RTF is recognised and "^n" ends a line
    // here too.
    SetDocumentText(AnsiFromWide(entry.text.GetView()), nullptr);
    mEdit.GetEngine().SetModified(true);
    if (C_Buffer* buffer = GetController()->GetConnection().GetComBuffer())
        WriteDocument(*buffer);
    mEdit.GetEngine().SetModified(false);
    return true;
}

// --- Looks ----------------------------------------------------------------------------------------------------------

void C_Feme_RTFEdit::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__Element::ApplyStyles(oldAttributes);
    // Styles may be applied before the window exists. CreateElementWindow passes the scroll bars
    // itself.
    if (!mEdit.m_hWnd)
        return;
    mEdit.SetScrollBars(GetScrollBars());
    mEdit.GetEngine().SetReadOnly(IsInsideReadOnly() || !IsInsideEnabled());
    mEdit.SetFreePages(mAttributeWord & kBreaksPages);
    // A choice made for the preview outweighs the element's attribute, even if it forbids
    // printing.
    mEdit.SetPrintingAllowed(mPreviewPrints.value_or(!(mAttributeWord & kOffersNoPrinting)));
    mEdit.EnableWindow(IsInsideEnabled());
    TakeColours();
    OnEditorChanged(); // the bars then offer what is allowed now
}

void C_Feme_RTFEdit::QueueRedraw()
{
    T_WindowContainer<CWnd>::QueueRedraw();
    TakeColours();
}

void C_Feme_RTFEdit::TakeColours()
{
    const COLORREF text = GetStateForeColor(kEditorColours);
    const COLORREF background = GetStateBackColor(kEditorColours);
    // The exchange stands on the left so that the text colour is stored in any case. A new text
    // colour alone also leads to SetBackground, while equal colours cost nothing, which matters as
    // each QueueRedraw comes through here.
    if (std::exchange(mEdit.GetPaintOptions().textColour, text) != text || mEdit.GetBackground() != background)
        mEdit.SetBackground(background);
}

// Turns the font of the element's style into a character format. It goes to the selection only if
// the style is new, text is selected and the document is not HTML; otherwise it becomes the
// default format. HTML without a font gets the usual size.
bool C_Feme_RTFEdit::UpdateFont()
{
    const C_Client__FontCache& fonts = GetController()->GetFontCache();
    const bool hasFont = fonts.HasFont(GetStyleId());
    if (!hasFont && !IsHtml())
        return false;
    const C_FontDescription font(hasFont ? fonts.GetFontText(GetStyleId()).GetA() : C_StringA());
    constexpr uint32_t kFontStyles = kUnderlined | kBold | kItalic | kStruckOut;
    constexpr int32_t kUsualSize = 200;
    S_CharacterFormat format;
    format.size = kUsualSize;
    if (const std::u16string face(font.face.GetU().GetView()); !face.empty()) {
        format.face = face;
        // Sizes are kept in twentieths of a point: 12 becomes 240, and zero or less gives the
        // usual 200, which is 10 points.
        format.size = font.size > 0 ? font.size * 20 : kUsualSize;
        format.style = static_cast<uint32_t>(font.style) & kFontStyles;
    }
    const bool isNew = std::exchange(mStyleInUse, GetStyleId()) != GetStyleId();
    if (!isNew || IsHtml() || !mEdit.GetEngine().HasSelection()) {
        mEdit.GetEngine().SetDefaultFormat(format);
        return false;
    }
    mEdit.GetEngine().ChangeCharacterFormat([&](S_CharacterFormat& selected) {
        selected.face = format.face;
        selected.size = format.size;
        // Clears the styles a font decides, and double underlining with them, then sets those of
        // the new font. Other bits of the style survive.
        selected.style = (selected.style & ~(kFontStyles | kDoubleUnderlined)) | format.style;
    });
    return false;
}

void C_Feme_RTFEdit::OnFormatIdChanged()
{
    mEdit.CloseSearch();
    if (HasMenuBar()) { // the menu bar is made anew in the new language
        ShowMenuBar(false);
        ShowMenuBar(true);
    }
    if (mEdit.IsPreviewShown()) {
        mPreviewBar.DestroyWindow();
        mPreviewBar.CreateBar(*this, kPreviewBarId);
        // The bar has been made anew, so its buttons have to be set again.
        mPreviewBar.SetPreviewButtons(mEdit.IsCommandEnabled(kEditorPrint), mPreviewCloses);
        PlaceWindows();
    }
    SetLanguage();
}

bool C_Feme_RTFEdit::MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    const int32_t frame = HasFrameStyle() ? 4 : 0;
    // The width is settled first because the height depends on where lines break. With a frame and
    // a given width of 300, the text is measured at 296 and 4 is added to its height.
    width =
        asked.givenWidth > 0 ? asked.givenWidth : mEdit.MeasureWidth(GetServerRect().Size(kHorizontal) - frame) + frame;
    height = mEdit.MeasureHeight(width - frame) + frame;
    ClampContentSize(*this, width, height);
    return true;
}

// --- The user -------------------------------------------------------------------------------------------------------

void C_Feme_RTFEdit::OnEditorFocus()
{
    if (GetController() && GetController()->AreFocusReportsOn())
        OnFocusChange(nullptr);
}

void C_Feme_RTFEdit::OnLinkClicked(const std::u16string& target)
{
    if (!IsInsideEnabled())
        return;
    if (!IsInsideReadOnly())
        SendContent(false, this);
    if (C_Buffer* event = BeginEvent(COM_HyperlinkClicked))
        event->WriteMultiString(C_MultiString(C_StringU(target)));
}

void C_Feme_RTFEdit::OnCopiesPrinted(int32_t copies)
{
    if (C_Buffer* event = BeginEvent(COM_CopiesPrinted))
        event->WriteInt32(copies);
}

bool C_Feme_RTFEdit::TabLeavesEditor() const
{
    // A negative key state means that Ctrl is down, and then only KeepsCtrlTab decides. Without
    // Ctrl, Tab leaves if the attribute says so or the text is read-only.
    return GetKeyState(VK_CONTROL) < 0 ? !KeepsCtrlTab() : mAttributeWord & kTabLeaves || IsInsideReadOnly();
}

bool C_Feme_RTFEdit::KeepsCtrlTab() const
{
    // Ctrl+Tab stays in the editor only inside a table cell, and only where a tab character may be
    // inserted.
    return !IsHtml() && mEdit.IsCommandEnabled(kRteTabCharacter) && mEdit.GetEngine().GetCell();
}

} // namespace client
