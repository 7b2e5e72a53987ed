#include "editors/rich_text_editor.h"

#include "base/packing/digests.h"
#include "base/process/client_settings.h"
#include "base/text/number_texts.h"
#include "base/text/text_sniffing.h"
#include "base/values/country_entry.h"
#include "base/xml/xml_string.h"
#include "comm/commands.h"
#include "editors/document_orders.h"
#include "editors/engine/placeholders.h"
#include "editors/style_list.h"
#include "forms/element_commands.h"
#include "forms/form.h"
#include "forms/layout/geometry.h"
#include "forms/shortcuts.h"
#include "forms/window_owners.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/values/bitmap_value.h"
#include "gui/lengths.h"
#include "gui/thread_resources.h"
#include "platform/exchange/global_memory.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/window/look.h"
#include "rich_text/html_reader.h"
#include "rich_text/hyphenation.h"
#include "rich_text/rtf_reader.h"

#include <algorithm>
#include <array>

namespace client {

namespace {

// Some servers put a text for older clients in front of the document, and the document into a buffer of its own.
constexpr bool SendsTextForOldClients(int32_t protocol)
{
    return protocol >= since::kTextsForOldClients;
}

std::u16string ToWide(const C_MultiString& text)
{
    return std::u16string(text.GetU().GetView());
}

// Servers write "^n" for the end of a line, which becomes one here.
std::string ReplaceLineMarks(std::string text)
{
    size_t length = 0;
    for (size_t place = 0; place < text.size(); ++place) {
        const bool isMark = text[place] == '^' && place + 1 < text.size() && (text[place + 1] | 0x20) == 'n';
        text[length++] = isMark ? '\n' : text[place];
        place += isMark;
    }
    text.resize(length);
    return text;
}

constexpr S_WidgetCommand kRichTextCommands[] = {
    Change<&C_Feme_RTFEdit::InsertText>(15),
    Change<&C_Feme_RTFEdit::SetFieldTexts>(38),
    Change<&C_Feme_RTFEdit::InsertNamedPlace>(43),
    Change<&C_Feme_RTFEdit::InsertField>(51),
    Change<&C_Feme_RTFEdit::SetFieldText, true>(53),
    Change<&C_Feme_RTFEdit::TurnFieldIntoText, true>(54),
    Change<&C_Feme_RTFEdit::RenameField, true>(55),
    Order<&C_Feme_RTFEdit::OfferLanguages>(57),
    Change<&C_Feme_RTFEdit::InsertGraphic, -1>(59),
    Order<&C_Feme_RTFEdit::GoToBookmark>(133),
    Change<&C_Feme_RTFEdit::SetTextColours, -1>(143),
    Change<&C_Feme_RTFEdit::ReadStyles>(152),
    Order<&C_Feme_RTFEdit::SetEditorOption>(158),
    Change<&C_Feme_RTFEdit::SetBookmark>(164),
    Order<&C_Feme_RTFEdit::SetViewByName>(187),
    Order<&C_Feme_RTFEdit::SetZoom>(215),
    Switch<&C_Feme_RTFEdit::ShowRuler>(1),
    Switch<&C_Feme_RTFEdit::ShowToolbar>(2),
    Switch<&C_Feme_RTFEdit::ShowMenuBar>(26),
    Query<&C_Feme_RTFEdit::QueryRuler>(1),
    Query<&C_Feme_RTFEdit::QueryDocument>(29),
    Query<&C_Feme_RTFEdit::QuerySelectedText>(35),
    Query<&C_Feme_RTFEdit::QueryFields>(56),
    Query<&C_Feme_RTFEdit::QueryZoom>(215),
};

} // namespace

constinit const S_WidgetCommands C_Feme_RTFEdit::kCommands{kRichTextCommands};

C_Feme_RTFEdit::C_Feme_RTFEdit(C_Buffer& reader, C_Client__Form* form)
    : T_WindowContainer(reader, form, COLOR_WINDOWTEXT, COLOR_WINDOW, true)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
    , mEdit(*this)
    , mMenuBar(this)
    , mToolbar(mEdit)
    , mRuler(mEdit)
    , mPreviewBar(mEdit)
{
    ReadChildAttributes(reader);
    ReadPanelExtras(kAllGroups, reader);
    GetController()->RegisterFormatElement(this);
}

void C_Feme_RTFEdit::CreateElementWindow()
{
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

// --- Documents ------------------------------------------------------------------------------------------------------

void C_Feme_RTFEdit::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    if (groups & kContentGroup && ReadDocument(reader)) {
        const TextPlace caret = mEdit.GetEngine().GetCaret();
        const DocumentBytes& bytes = *mContent.GetText();
        if (mContent.GetContentFlag()) {
            std::u16string text(bytes.size() / sizeof(char16_t), u'\0');
            std::copy_n(bytes.data(), text.size() * sizeof(char16_t), reinterpret_cast<uint8_t*>(text.data()));
            text.resize(std::u16string_view(text.c_str()).size());
            SetWideText(text);
        } else {
            SetDocumentText({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, mContent.GetText());
        }
        if (IsUserHere()) // he may be typing, so the caret stays
            mEdit.GetEngine().SetCaret(std::min(caret, mEdit.GetEngine().GetLastPlace()));
        else // the wheel may have scrolled the former document without a click
            mEdit.ScrollToStart();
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
    if (groups & kPreviewGroup && GetProtocol() >= since::kLetterPreviews)
        ReadPreview(reader);
}

void C_Feme_RTFEdit::ReadPreview(C_Buffer& reader)
{
    enum Flag { kOpen = 0x1, kMayPrint = 0x2, kMayClose = 0x4, kClose = 0x8 };
    const int32_t flags = reader.ReadInt8Or(0);
    if (flags & kClose) {
        mEdit.ShowPreview(false);
    } else if (flags & kOpen) {
        mPreviewPrints = flags & kMayPrint;
        mPreviewCloses = flags & kMayClose;
        mEdit.ShowPreview(true);
        mEdit.SetPrintingAllowed(*mPreviewPrints);
        mPreviewBar.SetPreviewButtons(*mPreviewPrints, mPreviewCloses);
    }
}

// The preview shows a bar of its own in place of toolbar and ruler.
void C_Feme_RTFEdit::OnPreviewChanged()
{
    const bool isShown = mEdit.IsPreviewShown();
    const bool hadFocus = IsOwnWindow(platform::GetFocus());
    if (!isShown) {
        mPreviewPrints.reset();
        mPreviewCloses = true;
    }
    mEdit.SetPrintingAllowed(mPreviewPrints.value_or(!(mAttributeWord & kOffersNoPrinting)));
    if (isShown) {
        mHadToolbar = HasToolbar();
        mHadRuler = HasRuler();
        mToolbar.DestroyWindow();
        mRuler.DestroyWindow();
        mPreviewBar.CreateBar(*this, kPreviewBarId);
        mPreviewBar.SetPreviewButtons(mPreviewPrints.value_or(!(mAttributeWord & kOffersNoPrinting)), mPreviewCloses);
    } else {
        mPreviewBar.DestroyWindow();
        ShowToolbar(mHadToolbar);
        ShowRuler(mHadRuler);
    }
    PlaceWindows();
    if (!isShown && hadFocus)
        mEdit.SetFocus();
}

bool C_Feme_RTFEdit::ReadDocument(C_Buffer& reader)
{
    if (mUnsentDocument.IsThere()) { // the server's document is older than the one here
        C_EditorContentSync older = mContent;
        ReadContent(reader, older);
        return false;
    }
    return ReadContent(reader, mContent) && !IsUserWriting();
}

// What the user has written since the server heard of the document is newer, and goes out when he leaves.
bool C_Feme_RTFEdit::IsUserWriting() const
{
    const C_RichTextEngine& engine = mEdit.GetEngine();
    return engine.IsModified() && engine.CountChanges() != mKnownChanges && IsUserHere() && !IsInsideReadOnly();
}

// True also while one of the editor's dialogs or another program has the keyboard.
bool C_Feme_RTFEdit::IsUserHere() const
{
    return GetController()->GetFocusedElement() == this;
}

void C_Feme_RTFEdit::ChangeForServer(const std::function<void()>& change)
{
    const bool isWriting = IsUserWriting();
    change();
    if (!isWriting)
        mKnownChanges = mEdit.GetEngine().CountChanges();
}

bool C_Feme_RTFEdit::ReadContent(C_Buffer& reader, C_EditorContentSync& content) const
{
    if (!SendsTextForOldClients(GetProtocol()))
        return content.ReadContent(reader);
    C_StringA textForOldClients;
    reader.ReadStringA(textForOldClients);
    C_Buffer document;
    return reader.ReadSubBuffer(document) && content.ReadContent(document);
}

void C_Feme_RTFEdit::SetDocumentText(std::string_view text, std::shared_ptr<const void>)
{
    text = text.substr(0, text.find('\0'));
    if (IsRtf(text))
        mEdit.GetEngine().LoadBytes(text);
    else
        mEdit.GetEngine().LoadBytes(ReplaceLineMarks(std::string(text)));
}

bool C_Feme_RTFEdit::SendContent(bool force, C_Client__Element* cause)
{
    C_RichTextEngine& engine = mEdit.GetEngine();
    if (!force) {
        mbHasNotedChanges = mbHasNotedChanges || engine.IsModified();
        return true;
    }
    C_Buffer* buffer = GetController()->GetConnection().GetComBuffer(true, -1);
    if (!buffer)
        return false;
    mbHasNotedChanges = false;
    if (engine.IsModified())
        WriteDocument(*buffer);
    return SendOutTrigger(buffer, cause, false, true);
}

void C_Feme_RTFEdit::WriteDocument(C_Buffer& buffer)
{
    const std::string text = ExportDocument();
    mContent.SetText({reinterpret_cast<const uint8_t*>(text.c_str()), text.size() + 1});
    WriteUpdateElementRecord(buffer);
    if (!GetController()->GetConnection().GetRules().MayWrite()) // an answer with another document may be on its way
        mContent.SendWhole();
    mContent.WriteContent(buffer);
    mUnsentDocument.Note();
    NoteKnownContent();
    GetController()->RecordValue(buffer, *this, C_StringU(WideFromAnsi(text)));
}

bool C_Feme_RTFEdit::SendChangedValue(C_Client__Element* cause, bool commit, bool)
{
    const CWnd* formWindow = GetForm()->GetFormWindow();
    if ((!commit && formWindow && !formWindow->IsWindowEnabled()) || !IsInsideEnabled())
        return false;
    const bool isReadOnly = IsInsideReadOnly();
    if (mEdit.GetEngine().IsModified()) {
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
    if (commit)
        return true;
    return SendOutTrigger(GetController()->GetConnection().GetComBuffer(true, -1), cause, false, hadNoted);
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
    if (IsRtfWithoutContent(mEdit.GetEngine().GetRtfText().c_str(), true))
        return C_StringA(std::string(40, '0'));
    C_Buffer content;
    content.WriteStringA(C_StringA(ExportDocument()));
    return ComputeContentDigest(content);
}

void C_Feme_RTFEdit::NoteKnownContent()
{
    mKnownChanges = mEdit.GetEngine().CountChanges();
    if (GetController()->GetRecorder())
        mKnownContent = DescribeContent();
}

void C_Feme_RTFEdit::WriteXmlContent(C_XmlString& xml) const
{
    const bool isTyping = mEdit.GetEngine().IsModified() && !mKnownContent.IsEmpty();
    xml.WriteElementA(u"D", isTyping ? mKnownContent : DescribeContent());
}

bool C_Feme_RTFEdit::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action != ShortcutAction::SetValue)
        return false;
    TakeFocusForAction(*this);
    SetDocumentText(AnsiFromWide(entry.text.GetView()), nullptr);
    mEdit.GetEngine().SetModified(true);
    if (C_Buffer* buffer = GetController()->GetConnection().GetComBuffer(true, -1))
        WriteDocument(*buffer);
    mEdit.GetEngine().SetModified(false);
    return true;
}

// --- Window ---------------------------------------------------------------------------------------------------------

bool C_Feme_RTFEdit::IsOwnWindow(HWND window) const
{
    // The fields of the toolbar belong to the editor: a user who chooses a font there has not left the document.
    return T_WindowContainer::IsOwnWindow(window) || (window && platform::IsChild(CWnd::m_hWnd, window));
}

void C_Feme_RTFEdit::OnDestroy()
{
    UnregisterElementWindow(mEdit.m_hWnd, WindowRole::Inner);
    T_WindowContainer::OnDestroy();
}

void C_Feme_RTFEdit::OnEditorFocus()
{
    if (GetController() && GetController()->AreFocusReportsOn())
        OnFocusChange(nullptr);
}

void C_Feme_RTFEdit::OnSize(UINT, int, int)
{
    PlaceWindows();
    if (HasContentEdge()) // the window is as high as the text, so nothing may be scrolled away
        mEdit.ScrollToStart();
}

void C_Feme_RTFEdit::PlaceWindows()
{
    if (!mEdit.m_hWnd)
        return;
    const CRect area = CWnd::ClientRect();
    int32_t top = 0;
    if (mMenuBar.m_hWnd) {
        mMenuBar.MoveWindow(0, 0, area.Width(), C_Gui__MenuBar::GetRowHeight());
        top = mMenuBar.GetRowCount() * C_Gui__MenuBar::GetRowHeight();
        mMenuBar.MoveWindow(0, 0, area.Width(), top);
    }
    if (mToolbar.m_hWnd) {
        const int32_t height = mToolbar.GetBarHeight(area.Width());
        mToolbar.MoveWindow(0, top, area.Width(), height);
        top += height;
    }
    if (mRuler.m_hWnd) {
        mRuler.MoveWindow(0, top, area.Width(), C_RteRuler::GetBarHeight());
        top += C_RteRuler::GetBarHeight();
    }
    if (mPreviewBar.m_hWnd) {
        mPreviewBar.MoveWindow(0, top, area.Width(), C_RtePreviewBar::GetBarHeight());
        top += C_RtePreviewBar::GetBarHeight();
    }
    mEdit.MoveWindow(0, top, area.Width(), std::max(area.Height() - top, 0));
}

void C_Feme_RTFEdit::ShowMenuBar(bool show)
{
    if (show == HasMenuBar())
        return;
    if (show) {
        mMenu.Attach(BuildMenu());
        if (mMenuBar.CreateBar(CWnd::m_hWnd, kMenuBarId)) {
            auto colours = S_MenuBarColours::Light(static_cast<COLORREF>(g_ClientSettings.rtfToolbarTextColour),
                                                   static_cast<COLORREF>(g_ClientSettings.rtfToolbarBackColour));
            constexpr COLORREF kAsItIs = 0xFFFFFFFF;
            colours.Change(std::array{kAsItIs, kAsItIs, look::kMenu, look::kMenu, look::kChosenEntry,
                                      look::kChosenEntry, look::kMenuLine});
            mMenuBar.SetColours(colours);
            mMenuBar.SetMenu(mMenu.m_hMenu, true, GetEditorGraphic);
        }
    } else {
        mMenuBar.DestroyWindow();
        mMenu.DestroyMenu();
    }
    PlaceWindows();
}

void C_Feme_RTFEdit::ShowToolbar(bool show)
{
    if (mEdit.IsPreviewShown()) {
        mHadToolbar = show;
        return;
    }
    if (show == HasToolbar())
        return;
    if (show)
        mToolbar.CreateBar(*this, kToolbarId);
    else
        mToolbar.DestroyWindow();
    PlaceWindows();
}

void C_Feme_RTFEdit::ShowRuler(bool show)
{
    if (mEdit.IsPreviewShown()) {
        mHadRuler = show;
        return;
    }
    if (show == HasRuler())
        return;
    if (show)
        mRuler.CreateBar(*this, kRulerId);
    else
        mRuler.DestroyWindow();
    PlaceWindows();
}

void C_Feme_RTFEdit::OnEditorChanged()
{
    mToolbar.Update();
    mRuler.Update();
    mPreviewBar.Update();
}

void C_Feme_RTFEdit::OnEditorScrolled()
{
    mRuler.Update();
    mPreviewBar.Update();
}

void C_Feme_RTFEdit::UpdateMenuItem(HMENU menu, int position)
{
    mEdit.UpdateMenuItem(menu, position);
}

// After choosing a command the user goes on writing in the text, also when a dialog comes first. While that is open,
// the server may choose another field.
void C_Feme_RTFEdit::OnMenuCommand(int32_t command)
{
    if (mEdit.IsWindowVisible() && IsInsideEnabled())
        mEdit.SetFocus();
    mEdit.ExecuteCommand(static_cast<uint32_t>(command));
}

BOOL C_Feme_RTFEdit::OnEraseBkgnd(CDC*)
{
    return TRUE; // the editor covers the whole window
}

void C_Feme_RTFEdit::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__Element::ApplyStyles(oldAttributes);
    if (!mEdit.m_hWnd)
        return;
    mEdit.SetScrollBars(GetScrollBars());
    mEdit.GetEngine().SetReadOnly(IsInsideReadOnly() || !IsInsideEnabled());
    mEdit.SetFreePages(mAttributeWord & kBreaksPages);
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
    if (std::exchange(mEdit.GetPaintOptions().textColour, text) != text || mEdit.GetBackground() != background)
        mEdit.SetBackground(background);
}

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
    if (const std::u16string face = ToWide(font.face); !face.empty()) {
        format.face = face;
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
        mPreviewBar.SetPreviewButtons(mEdit.IsCommandEnabled(kEditorPrint), mPreviewCloses);
        PlaceWindows();
    }
    SetLanguage();
}

bool C_Feme_RTFEdit::MeasureContentSize(bool, bool, int32_t givenWidth, int32_t, int32_t& width, int32_t& height)
{
    constexpr WidgetLength kAround{8};
    const int32_t frame = HasFrameStyle() ? 4 : 0;
    width = givenWidth > 0
                ? givenWidth
                : MulDiv(mEdit.GetEngine().GetLayout().GetWidth(), GetScreenDpi(), 1440) + 2 * kAround + frame;
    height = mEdit.MeasureHeight(width - frame) + frame;
    ClampContentSize(*this, width, height);
    return true;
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
    return GetKeyState(VK_CONTROL) < 0 ? !KeepsCtrlTab() : mAttributeWord & kTabLeaves || IsInsideReadOnly();
}

bool C_Feme_RTFEdit::KeepsCtrlTab() const
{
    return !IsHtml() && mEdit.IsCommandEnabled(kRteTabCharacter) && mEdit.GetEngine().GetCell();
}

void C_Feme_RTFEdit::OnEditorContextMenu(CPoint point)
{
    if (IsInsideEnabled() && (!IsInsideReadOnly() || mAttributeWord & kBreaksPages))
        SendContent(false, this);
    if (!SendMenuRequest(point))
        ShowOwnMenu(point);
}

void C_Feme_RTFEdit::AppendOwnMenu(C_Gui__BmpMenuBase& menu) const
{
    const HMENU source = BuildContextMenu();
    mEdit.UpdateMenuPopup(source);
    ConvertToBitmapMenu(nullptr, GetEditorGraphic, source, menu);
    DestroyMenu(source);
}

BOOL C_Feme_RTFEdit::OnCommand(WPARAM wParam, LPARAM lParam)
{
    if (lParam || HIWORD(wParam) || !mEdit.IsCommandEnabled(LOWORD(wParam)))
        return T_WindowContainer::OnCommand(wParam, lParam);
    OnMenuCommand(LOWORD(wParam));
    return TRUE;
}

// --- Commands of the server -----------------------------------------------------------------------------------------

namespace {

// Returns a graphic of the server as the bytes of a file; empty if it is not there.
std::string GraphicFile(C_Client__Controller& controller, int32_t id)
{
    if (const C_StringA* drawing = controller.GetGraphicTable().GetEmfData(id)) // drawings stay sharp at any size
        return std::string(drawing->GetView());
    C_ImageValueRepresentation* image = controller.GetGraphicTable().GetImageRepresentation(id);
    const COLORREF transparent = g_ClientSettings.rtfTransparentColour != S_ClientSettings::kNoColour
                                     ? static_cast<COLORREF>(g_ClientSettings.rtfTransparentColour)
                                     : 0xFFFFFF;
    const HGLOBAL block = image ? image->CreatePackedDib(transparent) : 0;
    if (!block)
        return {};
    const auto* bytes = static_cast<const uint8_t*>(GlobalLock(block));
    const std::vector<uint8_t> file = PackedDIBToBmpFileImage(std::vector<uint8_t>(bytes, bytes + GlobalSize(block)));
    GlobalUnlock(block);
    GlobalFree(block);
    return {file.begin(), file.end()};
}

} // namespace

void C_Feme_RTFEdit::InsertGraphic(int32_t graphicId)
{
    if (const std::string file = GraphicFile(*GetController(), graphicId); !file.empty())
        mEdit.GetEngine().InsertPicture(file);
}

void C_Feme_RTFEdit::InsertNamedPlace(const C_MultiString& name)
{
    if (const std::u16string text = ToWide(name); std::ranges::all_of(text, HasAnsi))
        InsertPlaceholder(mEdit.GetEngine(), text);
}

void C_Feme_RTFEdit::InsertText(const C_MultiString& text)
{
    const std::u16string wide = ToWide(text);
    C_RichTextEngine& engine = mEdit.GetEngine();
    engine.SetCaret(engine.GetCaret()); // what is selected is not replaced
    if (const std::string narrow = AnsiFromWide(wide); IsRtf(narrow)) {
        engine.InsertRtf(narrow);
    } else if (LooksLikeHtmlW(wide.c_str())) {
        C_TextDocument html;
        html.defaultFormat = engine.GetDocument().defaultFormat;
        ReadHtmlPart(Utf8FromWide(wide), html);
        engine.InsertDocument(html);
    } else {
        engine.InsertText(wide);
    }
}

// Longer texts are marked first, so that a short one does not split them.
void C_Feme_RTFEdit::SetFieldTexts(const C_MultiStringList& texts)
{
    std::vector<C_MultiString> sorted(texts.begin(), texts.end());
    std::ranges::stable_sort(sorted, std::greater(), [](const C_MultiString& text) { return text.GetU().GetLength(); });
    const C_MultiStringList former = std::exchange(mFieldTexts, {});
    for (const C_MultiString& text : sorted)
        mFieldTexts.Add(text);
    MarkFieldTexts(former);
}

void C_Feme_RTFEdit::MarkFieldTexts(const C_MultiStringList& former)
{
    C_RichTextEngine& engine = mEdit.GetEngine();
    const S_TextRange selection = engine.GetSelection();
    const auto ForEach = [&](const C_MultiString& text, const auto& change) {
        const std::u16string wanted = ToWide(text);
        TextPlace place = 0;
        while (const auto found = engine.Find(wanted, kFindWord, place)) {
            change(*found, wanted);
            place = found->end;
        }
    };
    const auto Free = [&](const C_MultiString& text) {
        ForEach(text, [&](const S_TextRange& range, const std::u16string& name) {
            const auto field = engine.FindField(range.begin);
            if (field && field->field->isNamed && field->field->instruction == name)
                engine.ConvertFieldToText(*field);
        });
    };
    const auto Mark = [&](const C_MultiString& text) {
        ForEach(text, [&](const S_TextRange& range, const std::u16string& name) {
            if (!engine.FindField(range.begin)) {
                engine.Select(range.begin, range.end);
                engine.InsertField(name, engine.GetText(range)); // the text in the document may have other capitals
            }
        });
    };
    engine.ChangeTogether([&] {
        const uint32_t changes = engine.CountChanges();
        std::ranges::for_each(former, Free);
        std::ranges::for_each(mFieldTexts, Mark);
        if (engine.CountChanges() != changes) // selecting anew would end a selection of cells
            engine.Select(selection.begin, selection.end);
    });
}

// Changes the field at the caret, or all fields of that name. `change` returns where to go on.
bool C_Feme_RTFEdit::ForEachField(const C_StringA& name, bool all,
                                  const std::function<TextPlace(const S_FoundField&)>& change)
{
    C_RichTextEngine& engine = mEdit.GetEngine();
    const std::u16string wanted = WideFromAnsi(name.GetView());
    const auto IsWanted = [&](const std::optional<S_FoundField>& field) {
        return field && field->field->isNamed && field->field->instruction == wanted;
    };
    S_TextRange selection = engine.GetSelection();
    if (!all) {
        auto field = engine.FindField(selection.begin);
        if (!IsWanted(field) && selection.begin > 0)
            field = engine.FindField(selection.begin - 1);
        if (!IsWanted(field))
            return false;
        change(*field);
        return true;
    }
    bool isAny = false;
    engine.ChangeTogether([&] {
        const uint32_t changes = engine.CountChanges();
        for (auto field = engine.FindNextField(0); field;) {
            const TextPlace end = field->range.end;
            const TextPlace next = IsWanted(field) ? change(*field) : end;
            for (TextPlace* edge : {&selection.begin, &selection.end}) // the selection stays at its letters
                *edge = *edge >= end ? *edge + next - end : std::min(*edge, next);
            isAny = isAny || IsWanted(field);
            field = engine.FindNextField(std::max(next, field->range.begin + 1));
        }
        if (engine.CountChanges() != changes) // selecting anew would end a selection of cells
            engine.Select(selection.begin, selection.end);
    });
    return isAny;
}

void C_Feme_RTFEdit::InsertField(const C_MultiString& text, const C_StringA& name)
{
    C_RichTextEngine& engine = mEdit.GetEngine();
    S_TextRange shown = engine.GetSelection();
    if (shown.IsEmpty())
        shown = GetWordAtCaret(engine);
    std::u16string display = engine.GetText(shown);
    if (!engine.HasSelection() && shown.end <= engine.GetCaret()) { // there is no word, or it ends at the caret
        shown = engine.GetSelection();
        display = ToWide(text);
    }
    if (display.empty())
        return;
    engine.Select(shown.begin, shown.end);
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    engine.InsertField(WideFromAnsi(name.GetView()), display);
    const TextPlace end = engine.GetCaret();
    engine.ChangeCharacterFormat({end - static_cast<TextPlace>(display.size()), end},
                                 [](S_CharacterFormat& format) { format.style |= kProtectedText; });
}

void C_Feme_RTFEdit::SetFieldText(const C_MultiString& text, const C_StringA& name, bool all)
{
    const std::u16string wide = ToWide(text);
    C_RichTextEngine& engine = mEdit.GetEngine();
    ForEachField(name, all, [&](const S_FoundField& field) {
        return engine.GetFieldText(field) == wide ? field.range.end : engine.SetFieldText(field, wide);
    });
}

void C_Feme_RTFEdit::TurnFieldIntoText(const C_StringA& name, bool all)
{
    ForEachField(name, all, [&](const S_FoundField& field) {
        const TextPlace length = mEdit.GetEngine().GetLastPlace();
        mEdit.GetEngine().ConvertFieldToText(field);
        return field.range.end + mEdit.GetEngine().GetLastPlace() - length; // a field without text is gone
    });
}

void C_Feme_RTFEdit::RenameField(const C_StringA& name, const C_StringA& newName, bool all)
{
    if (name.GetView() == newName.GetView())
        return;
    ForEachField(name, all, [&](const S_FoundField& field) {
        mEdit.GetEngine().RenameField(field, WideFromAnsi(newName.GetView()));
        mEdit.GetEngine().ChangeCharacterFormat(field.range,
                                                [](S_CharacterFormat& format) { format.style |= kProtectedText; });
        return field.range.end;
    });
}

void C_Feme_RTFEdit::GoToBookmark(const C_StringA& name)
{
    if (const auto place = mEdit.GetEngine().FindBookmark(WideFromAnsi(name.GetView()))) {
        mEdit.GetEngine().SetCaret(*place);
        mEdit.ScrollTo(*place);
    }
}

void C_Feme_RTFEdit::SetBookmark(const C_StringA& name)
{
    mEdit.GetEngine().SetBookmark(WideFromAnsi(name.GetView()));
}

void C_Feme_RTFEdit::SetTextColours(int32_t foreground, int32_t background)
{
    if (!mEdit.GetEngine().HasSelection())
        return;
    const auto Colour = [](int32_t colour) { return colour < 0 ? kAutomaticColour : static_cast<COLORREF>(colour); };
    mEdit.GetEngine().ChangeCharacterFormat([&](S_CharacterFormat& format) {
        format.colour = Colour(foreground);
        format.background = Colour(background);
    });
}

void C_Feme_RTFEdit::ReadStyles(C_Buffer& styles)
{
    GetRtfStyleList().ReadNested(styles);
    SetLanguage();
}

void C_Feme_RTFEdit::OfferLanguages(bool on)
{
    if (!mEdit.GetEngine().IsReadOnly())
        mEdit.OfferLanguages(on);
}

// Servers number the switches of an editor by groups. Groups that are missing here are about things that this editor
// does not have.
void C_Feme_RTFEdit::SetEditorOption(int32_t group, bool on, int32_t mask)
{
    using Set = void (*)(C_Fe__RteEdit&, bool);
    static constexpr struct
    {
        int32_t group;
        uint32_t bit;
        Set set;
    } kSwitches[] = {
        {1, 0x80000000,
         [](C_Fe__RteEdit& edit, bool on) { edit.GetEngine().GetLayout().SetDecimalSeparator(on ? u',' : u'.'); }},
        {2, 0x40000,
         [](C_Fe__RteEdit& edit, bool on) {
             edit.GetEngine().GetLayout().ShowHeaders(!on);
             edit.SetView(edit.GetView());
         }},
        {4, 0x100, [](C_Fe__RteEdit& edit, bool on) { edit.OfferLanguages(on); }},
        {4, 0x40000, [](C_Fe__RteEdit& edit, bool on) { edit.GetEngine().SaveBitmapsAsPng(on); }},
    };
    for (const auto& entry : kSwitches) {
        if (entry.group == group && static_cast<uint32_t>(mask) & entry.bit)
            entry.set(mEdit, on);
    }
}

// Styles and hyphenation follow the element's language.
void C_Feme_RTFEdit::SetLanguage()
{
    auto language = static_cast<int16_t>(GetFormatId());
    if (language == -1)
        language = static_cast<int16_t>(C_Gui__ThreadIcons::GetCurrent()->GetLanguage());
    GetRtfStyleList().ApplyStyleList(mEdit.GetEngine(), language);
    if (const C_LaenderCache_Eintrag* country = mEdit.GetCountryEntry())
        mEdit.GetEngine().GetLayout().SetDecimalSeparator(static_cast<char16_t>(country->decimalSeparator));
    mEdit.GetEngine().GetLayout().SetHyphenator(C_Hyphenator::FindForCountry(language));
    mToolbar.Update();
}

bool C_Feme_RTFEdit::FindText(const C_SyntaxEditor::S_Search& search, int32_t)
{
    const uint32_t options =
        (search.matchesCase ? uint32_t{kFindCase} : 0) | (search.isWholeWord ? uint32_t{kFindWord} : 0);
    return mEdit.Find(search.text.GetView(), options);
}

void C_Feme_RTFEdit::SetViewByName(const C_StringA& name)
{
    static constexpr struct
    {
        const char* name;
        C_DocumentLayout::View view;
    } kViews[] = {
        {"NORMAL", C_DocumentLayout::View::Continuous},
        {"WEB-LAYOUT", C_DocumentLayout::View::Window},
        {"PRINT-LAYOUT", C_DocumentLayout::View::Pages},
    };
    for (const auto& entry : kViews) {
        if (name.CompareNoCase(entry.name) == 0)
            mEdit.ChooseView(entry.view);
    }
}

void C_Feme_RTFEdit::SetZoom(int32_t percent)
{
    if (mEdit.IsPreviewShown())
        mEdit.SetPreviewZoom(percent);
    else
        mEdit.SetZoom(percent);
}

void C_Feme_RTFEdit::QueryZoom(C_Buffer& answer)
{
    answer.WriteInt32(mEdit.GetZoom());
}

void C_Feme_RTFEdit::QueryDocument(C_Buffer& answer)
{
    const std::string text = ExportDocument();
    answer.WriteStringKindA(C_StringA(text));
    mKnownChanges = mEdit.GetEngine().CountChanges();
    const DocumentBytes& written = *mContent.GetText();
    const bool isWritten =
        text.size() + 1 == written.size() && std::equal(text.begin(), text.end(), written.begin(),
                                                        [](char a, uint8_t b) { return a == static_cast<char>(b); });
    if (!mUnsentDocument.IsThere() || isWritten)
        return;
    // An older document is still on its way to the server, so the present one is sent after it.
    if (C_Buffer* buffer = GetController()->GetConnection().GetComBuffer(true, -1))
        WriteDocument(*buffer);
}

void C_Feme_RTFEdit::QuerySelectedText(C_Buffer& answer)
{
    const C_RichTextEngine& engine = mEdit.GetEngine();
    std::u16string text = engine.HasSelection() ? engine.GetSelectedText() : engine.GetText(GetWordAtCaret(engine));
    std::erase(text, kNoTextYet);
    answer.WriteStringAutoU(C_StringU(text), true);
}

// Writes text and name of every field, one pair after the other.
void C_Feme_RTFEdit::QueryFields(C_Buffer& answer)
{
    const C_RichTextEngine& engine = mEdit.GetEngine();
    for (auto field = engine.FindNextField(0); field; field = engine.FindNextField(field->range.end)) {
        if (!field->field->isNamed)
            continue;
        answer.WriteStringA(C_StringA(AnsiFromWide(engine.GetFieldText(*field))));
        answer.WriteStringA(C_StringA(AnsiFromWide(field->field->instruction)));
    }
}

// --- Results --------------------------------------------------------------------------------------------------------

bool C_Feme_RTFErgebnis::SendContent(bool force, C_Client__Element* cause)
{
    C_Buffer* buffer = force ? GetController()->GetConnection().GetComBuffer(true, -1) : nullptr;
    return buffer && SendOutTrigger(buffer, cause, true, true);
}

// Puts in graphics in the text, and in the headers and footers of each section.
void C_Feme_RTFErgebnis::PrepareResultView()
{
    C_RichTextEngine& engine = mEdit.GetEngine();
    FillGraphics(engine);
    const C_TextDocument& document = engine.GetDocument();
    const size_t count = document.GetParagraphs().size();
    for (size_t paragraph = 0; paragraph < count; ++paragraph) {
        if (paragraph + 1 < count && !document.GetParagraph(paragraph).section)
            continue;
        engine.SetCaret(document.GetStart(paragraph));
        S_SectionFormat section = engine.GetSection();
        bool isAny = false;
        for (std::shared_ptr<const TextStory>& header : section.headers) {
            if (!header || header->empty())
                continue;
            C_RichTextEngine story;
            story.GetEditor().Replace(0, story.GetDocument().GetParagraphs().size(), *header);
            if (!FillGraphics(story))
                continue;
            header = std::make_shared<const TextStory>(story.GetDocument().GetParagraphs());
            isAny = true;
        }
        if (isAny)
            engine.SetSection(section);
    }
    engine.SetCaret(0);
}

namespace {

// A picture in a text box gets the size of the box, or the largest that fits in.
void FitIntoBox(S_TextObject& picture, const S_TextObject& box)
{
    constexpr int32_t kAround = 200; // the text of a box keeps this distance from its sides
    const int32_t width = std::max(box.width - kAround, 1);
    const int32_t height = std::max(box.height - kAround / 2, 1);
    if (g_ClientSettings.rtfProportionalTextBoxGraphics == 0) {
        picture.width = width;
        picture.height = height;
        return;
    }
    const double ratio =
        std::max(static_cast<double>(picture.width) / width, static_cast<double>(picture.height) / height);
    const bool isDrawing = picture.pictureKind == S_TextObject::EnhancedMetafile;
    if (ratio > 1 || isDrawing) {
        picture.width = std::max(static_cast<int32_t>(picture.width / ratio), 1);
        picture.height = std::max(static_cast<int32_t>(picture.height / ratio), 1);
    }
}

} // namespace

// A graphic in the text of a box fills the box.
bool C_Feme_RTFErgebnis::FillBoxes(C_RichTextEngine& engine)
{
    bool isAny = false;
    for (TextPlace place = 0; place < engine.GetLastPlace(); ++place) {
        const S_TextObject* object = engine.GetObject(place);
        if (!object || object->kind != S_TextObject::Shape || object->story.empty())
            continue;
        C_RichTextEngine story;
        story.GetEditor().Replace(0, story.GetDocument().GetParagraphs().size(), object->story);
        if (!FillGraphics(story, object))
            continue;
        S_TextObject filled = *object;
        filled.story = story.GetDocument().GetParagraphs();
        if (g_ClientSettings.rtfTextBoxGraphicsBorder == 0)
            filled.lineStyle = S_TextObject::NoLine;
        engine.ReplaceObject(place, filled);
        isAny = true;
    }
    return isAny;
}

// Replaces a name such as "{Grafik#12}" by graphic 12.
bool C_Feme_RTFErgebnis::FillGraphics(C_RichTextEngine& engine, const S_TextObject* box)
{
    constexpr std::u16string_view kMark = u"Grafik#";
    bool isAny = false;
    TextPlace place = 0;
    while (const auto run = engine.FindStyledRun(kProtectedText, place)) {
        place = run->end;
        const std::u16string text = engine.GetText(*run);
        const size_t open = text.find(u'{');
        const size_t close = text.find(u'}', open);
        if (open == std::u16string::npos || close == std::u16string::npos)
            continue;
        const std::u16string name = text.substr(open + 1, close - open - 1);
        place = run->begin + static_cast<TextPlace>(close) + 1;
        if (name.size() <= kMark.size() || name.find(kMark) == std::u16string::npos)
            continue;
        const std::string digits = AnsiFromWide(name.substr(kMark.size()));
        if (!IsIntegerTextA(digits.c_str())) // blanks around the number are allowed
            continue;
        int32_t id = 0;
        ParseIntA(digits.c_str(), id);
        const TextPlace begin = run->begin + static_cast<TextPlace>(open);
        engine.Erase({begin, place});
        isAny = true;
        place = begin;
        if (const std::string file = GraphicFile(*GetController(), id); !file.empty()) {
            engine.InsertPicture(file);
            place = engine.GetCaret();
            if (const S_TextObject* picture = box ? engine.GetObject(place - 1) : nullptr) {
                S_TextObject fitting = *picture;
                FitIntoBox(fitting, *box);
                engine.ReplaceObject(place - 1, fitting);
            }
        }
    }
    return FillBoxes(engine) || isAny;
}

} // namespace client
