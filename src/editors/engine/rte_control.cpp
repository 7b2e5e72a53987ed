#include "editors/engine/rte_control.h"

#include "base/registry_access.h"
#include "editors/dialogs/dialogs.h"
#include "editors/engine/placeholders.h"
#include "graphics/drawing/fonts.h"
#include "platform/dialog/choices.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/message_box.h"
#include "platform/draw/pictures.h"
#include "platform/system/files.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "rich_text/html_writer.h"
#include "rich_text/rtf_reader.h"
#include "services/file_helpers.h"
#include "services/printing/document_printing.h"

#include <algorithm>
#include <cstdio>

namespace client {

namespace {

// The setting remembers the last folder.
bool AskForFile(FileQuestion& question, const char16_t* setting = u"RtfDir")
{
    question.folder = RegReadStringValue(kUserSettings, setting).GetView();
    if (!ChooseFile(question))
        return false;
    const C_StringU folder = GetPathDirectoryPart(C_StringU(std::u16string_view(question.path)));
    RegWriteStringValue(setting, kUserSettings, folder.GetText());
    return true;
}

// The former file stays until the new one is whole.
bool WriteFileSafely(const std::u16string& path, std::string_view bytes)
{
    const std::u16string temporary = path + u".part";
    const HANDLE file = CreateFile(temporary.c_str(), GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, 0, 0);
    if (file == INVALID_HANDLE_VALUE)
        return false;
    DWORD written = 0;
    const bool isWhole =
        WriteFile(file, bytes.data(), static_cast<DWORD>(bytes.size()), &written, nullptr) && written == bytes.size();
    CloseHandle(file);
    const bool isInPlace = isWhole && std::rename(MapPath(temporary).c_str(), MapPath(path).c_str()) == 0;
    if (!isInPlace)
        DeleteFile(temporary.c_str());
    return isInPlace;
}

bool EndsWith(const std::u16string& path, std::u16string_view extension)
{
    return path.size() > extension.size() &&
           std::ranges::equal(std::u16string_view(path).substr(path.size() - extension.size()), extension,
                              [](char16_t a, char16_t b) { return (a | 0x20) == (b | 0x20); });
}

} // namespace

C_BaseRteEditCtrl::~C_BaseRteEditCtrl()
{
    if (mSearchDialog)
        platform::DestroyWindow(mSearchDialog);
}

// --- Commands -------------------------------------------------------------------------------------------------------

struct C_BaseRteEditCtrl::S_Command
{
    uint32_t id;
    enum Needs : uint8_t { kNothing = 0, kWritable = 1, kTable = 2, kPrinting = 4 } needs;
    void (*run)(C_BaseRteEditCtrl&);
};

template <auto Dialog> void C_BaseRteEditCtrl::Show(C_BaseRteEditCtrl& editor)
{
    Dialog(editor.m_hWnd, editor.GetEngine(), editor.GetCountryEntry());
    editor.SetFocus();
}

const C_BaseRteEditCtrl::S_Command* C_BaseRteEditCtrl::FindControlCommand(uint32_t command)
{
    using View = C_DocumentLayout::View;
    using R = C_BaseRteEditCtrl;
    constexpr auto kNothing = S_Command::kNothing;
    constexpr auto kWritable = S_Command::kWritable;
    constexpr auto kInTable = static_cast<S_Command::Needs>(S_Command::kWritable | S_Command::kTable);
    static constexpr S_Command kCommands[] = {
        {kEditorSaveAs, S_Command::kPrinting, [](R& r) { r.SaveAs(); }},
        {kEditorBack, kNothing, [](R& r) { r.GoBack(); }},
        {kEditorPreview, kNothing, [](R& r) { r.ShowPreview(!r.IsPreviewShown()); }},
        {kEditorPrint, S_Command::kPrinting, [](R& r) { r.Print(); }},
        {kEditorContents, kWritable, [](R& r) { r.RunCommand(kRteDelete); }},
        {kEditorFind, kNothing, [](R& r) { r.OpenSearch(false); }},
        {kEditorReplace, kWritable, [](R& r) { r.OpenSearch(true); }},
        {kEditorNormalView, kNothing, [](R& r) { r.SetView(View::Continuous); }},
        {kEditorMenuBar, kNothing, [](R& r) { r.ShowMenuBar(!r.IsMenuBarShown()); }},
        {kEditorPicture, kWritable, [](R& r) { r.ChoosePicture(); }},
        {kEditorInsertFile, kWritable, [](R& r) { r.InsertFile(); }},
        {kEditorFileLink, kWritable, [](R& r) { r.InsertFileLink(); }},
        {kEditorParagraph, kWritable, Show<ShowParagraphDialog>},
        {kEditorTabs, kWritable, Show<ShowTabStopDialog>},
        {kEditorBullets, kWritable, Show<ShowBulletDialog>},
        {kEditorBorders, kWritable, Show<ShowBordersDialog>},
        {kEditorDeleteStyle, kWritable, Show<ShowDeleteStyleDialog>},
        {kEditorPageSetup, kWritable, Show<ShowLayoutDialog>},
        {kEditorColumns, kWritable, Show<ShowColumnsDialog>},
        {kEditorTableProperties, kInTable, Show<ShowTablePropertiesDialog>},
        {kEditorDate, kWritable, Show<ShowDateTimeDialog>},
        {kEditorGoTo, kNothing, Show<ShowGoToDialog>},
        {kRteFont, kWritable, [](R& r) { r.ChooseTextFont(); }},
        {kEditorInsertTable, kWritable, Show<ShowInsertTableDialog>},
        {kEditorRowBelow, kInTable, [](R& r) { r.GetEngine().InsertRow(true); }},
        {kEditorColumnRight, kInTable, [](R& r) { r.GetEngine().InsertColumn(true); }},
        {kEditorDeleteCells, kInTable, [](R& r) { r.GetEngine().DeleteCells(CellScope::Cells); }},
        {kEditorDeleteRows, kInTable, [](R& r) { r.GetEngine().DeleteCells(CellScope::Row); }},
        {kEditorDeleteColumns, kInTable, [](R& r) { r.GetEngine().DeleteCells(CellScope::Column); }},
        {kEditorDeleteTable, kInTable, [](R& r) { r.GetEngine().DeleteCells(CellScope::Table); }},
        {kEditorSelectTable, kInTable, [](R& r) { r.GetEngine().SelectCells(CellScope::Table); }},
        {kEditorSelectColumn, kInTable, [](R& r) { r.GetEngine().SelectCells(CellScope::Column); }},
        {kEditorSelectRow, kInTable, [](R& r) { r.GetEngine().SelectCells(CellScope::Row); }},
        {kEditorMergeCells, kInTable, [](R& r) { r.GetEngine().MergeCells(); }},
        {kEditorSplitCell, kInTable, [](R& r) { r.GetEngine().SplitCell(2); }},
    };
    const auto found = std::ranges::find(kCommands, command, &S_Command::id);
    return found == std::end(kCommands) ? nullptr : &*found;
}

bool C_BaseRteEditCtrl::IsEditorCommandEnabled(uint32_t command)
{
    const S_Command* own = FindControlCommand(command);
    if (IsPreviewShown() && command != kEditorPreview && !(own && own->needs & S_Command::kPrinting))
        return false;
    if (!own)
        return IsCommandAvailable(command);
    if (command == kEditorBack)
        return CanGoBack();
    return m_hWnd && !(own->needs & S_Command::kWritable && GetEngine().IsReadOnly()) &&
           !(own->needs & S_Command::kTable && !GetEngine().GetCell()) &&
           !(own->needs & S_Command::kPrinting && !mbPrintingAllowed);
}

bool C_BaseRteEditCtrl::IsEditorCommandChecked(uint32_t command)
{
    if (command == kEditorNormalView)
        return GetView() == C_DocumentLayout::View::Continuous;
    if (command == kEditorPreview)
        return IsPreviewShown();
    return command == kEditorMenuBar ? IsMenuBarShown() : IsCommandChecked(command);
}

void C_BaseRteEditCtrl::ExecuteCommand(uint32_t command)
{
    if (!IsEditorCommandEnabled(command))
        return;
    if (const S_Command* own = FindControlCommand(command))
        own->run(*this);
    else
        RunCommand(command);
}

void C_BaseRteEditCtrl::UpdateMenu(HMENU menu)
{
    for (int position = 0; position < GetMenuItemCount(menu); ++position) {
        if (const HMENU inner = GetSubMenu(menu, position)) {
            UpdateMenu(inner);
            continue;
        }
        const UINT command = GetMenuItemID(menu, position);
        if (command == 0 || command == static_cast<UINT>(-1))
            continue;
        EnableMenuItem(menu, command, MF_BYCOMMAND | (IsEditorCommandEnabled(command) ? MF_ENABLED : MF_GRAYED));
        CheckMenuItem(menu, command, MF_BYCOMMAND | (IsEditorCommandChecked(command) ? MF_CHECKED : MF_UNCHECKED));
    }
}

void C_BaseRteEditCtrl::ShowPreview(bool show)
{
    if (show == IsPreviewShown())
        return;
    if (show) {
        mFormerView = GetView();
        SetView(C_DocumentLayout::View::Pages);
    } else {
        SetView(*mFormerView);
        mFormerView.reset();
    }
    OnPreviewChanged();
}

void C_BaseRteEditCtrl::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    constexpr UINT kSearchAgain = VK_F1 + 2;
    const bool isControl = GetKeyState(VK_CONTROL) < 0 && GetKeyState(VK_MENU) >= 0;
    const uint32_t command = !isControl   ? 0
                             : key == 'F' ? uint32_t{kEditorFind}
                             : key == 'G' ? uint32_t{kEditorGoTo}
                             : key == 'H' ? uint32_t{kEditorReplace}
                             : key == 'P' ? uint32_t{kEditorPrint}
                                          : 0;
    if (command)
        ExecuteCommand(command);
    else if (key == VK_ESCAPE && IsPreviewShown())
        ShowPreview(false);
    else if (key == kSearchAgain && !mFoundText.empty())
        Find(std::u16string(mFoundText), mFoundOptions | (GetKeyState(VK_SHIFT) < 0 ? uint32_t{kFindBackwards} : 0));
    else
        CRte::OnKeyDown(key, repeat, flags);
}

void C_BaseRteEditCtrl::SelectWholePlaceholders()
{
    const S_TextRange selection = GetEngine().GetSelection();
    if (const S_TextRange whole = ExtendOverPlaceholders(GetEngine(), selection); whole != selection)
        GetEngine().Select(whole.begin, whole.end);
}

void C_BaseRteEditCtrl::OnLButtonUp(UINT flags, CPoint point)
{
    CRte::OnLButtonUp(flags, point);
    SelectWholePlaceholders();
}

void C_BaseRteEditCtrl::OnLButtonDblClk(UINT flags, CPoint point)
{
    CRte::OnLButtonDblClk(flags, point);
    SelectWholePlaceholders();
}

// --- Files ----------------------------------------------------------------------------------------------------------

void C_BaseRteEditCtrl::SaveAs()
{
    FileQuestion question;
    question.save = true;
    question.owner = m_hWnd;
    question.filter = IsHtml()
                          ? u"HTML (*.htm)|*.htm|Adobe PDF-files (*.pdf)|*.pdf|All files (*.*)|*.*||"
                          : u"Rich Text Format (*.rtf)|*.rtf|Adobe PDF-Files (*.pdf)|*.pdf|All Files (*.*)|*.*||";
    question.defaultExtension = IsHtml() ? u"htm" : u"rtf";
    question.flags = OFN_OVERWRITEPROMPT | OFN_HIDEREADONLY | OFN_ENABLESIZING;
    if (!AskForFile(question, IsHtml() ? u"HtmlDir" : u"RtfDir"))
        return;
    C_StringA bytes;
    if (EndsWith(question.path, u".pdf")) {
        C_StringListA documents;
        documents.Add(C_StringA(GetEngine().ExportRtf()));
        bytes = ConvertToPdf(documents);
    } else {
        bytes = C_StringA(IsHtml() ? WriteHtml(GetEngine().GetDocument()) : GetEngine().ExportRtf());
    }
    if (bytes.IsEmpty() || !WriteFileSafely(question.path, bytes.GetView()))
        MessageBox(m_hWnd, u"The file could not be saved!", u"Save Error", MB_OK | MB_ICONERROR);
}

void C_BaseRteEditCtrl::Print()
{
    S_PrintJob job;
    if (PrintRichText(job, C_StringA(GetEngine().ExportRtf()), m_hWnd))
        OnPrinted(1);
}

void C_BaseRteEditCtrl::InsertFile()
{
    FileQuestion question;
    question.owner = m_hWnd;
    question.filter = u"Rich Text Format (*.rtf)|*.rtf|Alle Dateien (*.*)|*.*||";
    question.defaultExtension = u"rtf";
    question.flags = OFN_HIDEREADONLY | OFN_FILEMUSTEXIST;
    if (!AskForFile(question))
        return;
    bool isWhole = false;
    const C_StringA bytes = ReadWholeFile(C_StringU(std::u16string_view(question.path)), &isWhole);
    if (isWhole && IsRtf(bytes.GetView()) && GetEngine().PasteRtf(bytes.GetView()))
        return;
    if (isWhole && !IsRtf(bytes.GetView()))
        GetEngine().InsertText(WideFromAnsi(bytes.GetView()));
    else
        MessageBox(m_hWnd, u"Error while reading the file!", u"", MB_OK | MB_ICONERROR);
}

// A name in braces, for which the server puts the file.
void C_BaseRteEditCtrl::InsertFileLink()
{
    FileQuestion question;
    question.owner = m_hWnd;
    question.filter = u"Bitmap Files(*.BMP)|*.BMP|Metafiles(*.WMF)|*.WMF|Jpeg Files(*.JPG)|*.JPG|PNG Files(*.PNG)|*.PNG"
                      u"|Rich Text Format (*.rtf)|*.rtf||";
    question.defaultExtension = u"rtf";
    question.flags = OFN_HIDEREADONLY | OFN_FILEMUSTEXIST;
    if (AskForFile(question))
        InsertPlaceholder(GetEngine(), u"[" + question.path + u"]");
}

void C_BaseRteEditCtrl::ChoosePicture()
{
    FileQuestion question;
    question.owner = m_hWnd;
    question.filter = u"PNG, JPEG, BMP, GIF, TIFF|*.png;*.jpg;*.jpeg;*.bmp;*.gif;*.tif;*.tiff|All Files (*.*)|*.*||";
    question.flags = OFN_HIDEREADONLY | OFN_FILEMUSTEXIST;
    if (AskForFile(question))
        GetEngine().InsertPicture(ReadWholeFile(C_StringU(std::u16string_view(question.path))).GetView());
}

// --- Looks ----------------------------------------------------------------------------------------------------------

void C_BaseRteEditCtrl::ChooseTextFont()
{
    const S_CharacterFormat now = GetEngine().GetCharacterFormat();
    constexpr int32_t kTwipsOfPoint = 20;
    FontQuestion question;
    question.owner = m_hWnd;
    question.withEffects = true;
    question.colour = now.colour == kAutomaticColour ? 0 : now.colour;
    question.font.lfHeight = -MulDiv(now.size, GetScreenDpi(), 72 * kTwipsOfPoint);
    question.font.lfWeight = now.style & kBold ? FW_BOLD : FW_NORMAL;
    question.font.lfItalic = (now.style & kItalic) != 0;
    question.font.lfUnderline = (now.style & kUnderlined) != 0;
    question.font.lfStrikeOut = (now.style & kStruckOut) != 0;
    std::copy_n(now.face.begin(), std::min(now.face.size(), std::size(question.font.lfFaceName) - 1),
                question.font.lfFaceName);
    if (!ChooseFont(question))
        return;
    const LOGFONT& font = question.font;
    GetEngine().ChangeCharacterFormat([&](S_CharacterFormat& format) {
        format.face = font.lfFaceName;
        format.size = MulDiv(std::abs(font.lfHeight), 72, GetScreenDpi()) * kTwipsOfPoint;
        format.style &= ~(kBold | kItalic | kUnderlined | kStruckOut);
        format.style |= (font.lfWeight > 550 ? uint32_t{kBold} : 0) | (font.lfItalic ? uint32_t{kItalic} : 0) |
                        (font.lfUnderline ? uint32_t{kUnderlined} : 0) | (font.lfStrikeOut ? uint32_t{kStruckOut} : 0);
        if (question.colour != 0 || format.colour != kAutomaticColour)
            format.colour = question.colour;
    });
}

// --- Searching ------------------------------------------------------------------------------------------------------

void C_BaseRteEditCtrl::OpenSearch(bool replaces)
{
    if (mSearchDialog) {
        platform::BringWindowToTop(mSearchDialog);
        return;
    }
    mSearch = std::make_unique<FINDREPLACE>();
    mSearch->owner = m_hWnd;
    const std::u16string selected = GetEngine().GetText(GetEngine().GetSelection());
    if (selected.find(u'\n') == std::u16string::npos)
        mSearch->find = selected;
    mSearchDialog = replaces ? ReplaceText(mSearch.get()) : FindText(mSearch.get());
}

LRESULT C_BaseRteEditCtrl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    static const UINT kWish = RegisterWindowMessage(FINDMSGSTRING);
    if (message != kWish)
        return CRte::WindowProc(message, wParam, lParam);
    const auto& wish = *reinterpret_cast<const FINDREPLACE*>(lParam);
    if (wish.flags & FR_DIALOGTERM)
        mSearchDialog = 0;
    else
        Search(wish);
    return 0;
}

bool C_BaseRteEditCtrl::Find(std::u16string_view text, uint32_t options)
{
    C_RichTextEngine& engine = GetEngine();
    const S_TextRange selection = engine.GetSelection();
    const bool isBackwards = options & kFindBackwards;
    auto found = engine.Find(text, options, isBackwards ? selection.begin : selection.end);
    if (!found) // once more from the other end
        found = engine.Find(text, options, isBackwards ? engine.GetLastPlace() : 0);
    if (found) {
        engine.Select(found->begin, found->end);
        mFoundText = text;
        mFoundOptions = options & ~kFindBackwards;
    }
    return found.has_value();
}

void C_BaseRteEditCtrl::ShowSearchFinished()
{
    MessageBox(mSearchDialog ? mSearchDialog : m_hWnd, u"Search finished.", u"", MB_OK | MB_ICONINFORMATION);
}

void C_BaseRteEditCtrl::Search(const FINDREPLACE& wish)
{
    C_RichTextEngine& engine = GetEngine();
    const uint32_t options = (wish.flags & FR_MATCHCASE ? uint32_t{kFindCase} : 0) |
                             (wish.flags & FR_WHOLEWORD ? uint32_t{kFindWord} : 0) |
                             (wish.flags & FR_DOWN ? 0 : uint32_t{kFindBackwards});
    if (wish.flags & FR_REPLACEALL) {
        engine.ReplaceAll(wish.find, wish.replace, options);
        ShowSearchFinished();
        return;
    }
    if (wish.flags & FR_REPLACE) {
        const S_TextRange selection = engine.GetSelection();
        const auto hit = engine.Find(wish.find, options & ~kFindBackwards, selection.begin);
        if (hit && *hit == selection && engine.MayChange(selection))
            engine.InsertText(wish.replace);
    }
    if (!Find(wish.find, options))
        ShowSearchFinished();
}

} // namespace client
