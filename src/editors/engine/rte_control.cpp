/*
 * Turns the user's keys, mouse clicks, timer ticks and dialog answers into operations on the rich
 * text engine that the editor wraps. Keys are first looked up as commands. What remains goes to
 * the preview while it is open, and otherwise to the repeated search or to the base class. An
 * engaged mFormerView is what marks the preview as open, and typing, spelling marks and resizing
 * depend on it. Searching runs through a modeless dialog whose wishes arrive as a registered
 * window message. Printing and the spelling menu wait for the user while the window may be
 * destroyed, so the window is tested afterwards before members are used again.
 */
#include "editors/engine/rte_control.h"

#include "base/process/client_settings.h"
#include "base/text/text_sniffing.h"
#include "base/text/written_numbers.h"
#include "editors/dialogs/dialogs.h"
#include "editors/engine/placeholders.h"
#include "editors/engine/story_dialog.h"
#include "graphics/drawing/fonts.h"
#include "gui/bitmap_menu.h"
#include "gui/lengths.h"
#include "gui/monitors.h"
#include "platform/dialog/choices.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/message_box.h"
#include "platform/draw/pictures.h"
#include "platform/system/resources.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/window/key_use.h"
#include "resources/texts/common.h"
#include "resources/texts/editor_dialogs.h"
#include "rich_text/html_writer.h"
#include "rich_text/rtf_reader.h"
#include "rich_text/rtf_writer.h"
#include "services/file_helpers.h"
#include "services/printing/document_printing.h"
#include "syntax/dictionaries.h"
#include "syntax/spell_menu.h"

#include <algorithm>
#include <tuple>

namespace client {

namespace {

// Returns the path of a file that the user wants to insert; empty: none.
std::u16string AskForFileToInsert(HWND owner, const char16_t* filter, const char16_t* extension = u"")
{
    FileQuestion question;
    question.owner = owner;
    question.filter = filter;
    question.defaultExtension = extension;
    // With OFN_FILEMUSTEXIST the dialog itself refuses names of files that do not exist.
    question.flags = OFN_HIDEREADONLY | OFN_FILEMUSTEXIST;
    return AskForFile(question, u"RtfDir") ? question.path : std::u16string();
}

bool EndsWith(const std::u16string& path, std::u16string_view extension)
{
    // A path that consists of the extension alone does not count. Setting bit 0x20 makes ASCII
    // capitals small, so 'P' (0x50) and 'p' (0x70) compare as equal and "A.PDF" ends with ".pdf".
    return path.size() > extension.size() &&
           std::ranges::equal(std::u16string_view(path).substr(path.size() - extension.size()), extension,
                              [](char16_t a, char16_t b) { return (a | 0x20) == (b | 0x20); });
}

} // namespace

C_BaseRteEditCtrl::~C_BaseRteEditCtrl()
{
    // The dialog works with the FINDREPLACE in mSearch and reports to this window, so it has to go
    // before the members do.
    CloseSearch();
}

// --- Preview --------------------------------------------------------------------------------------------------------

void C_BaseRteEditCtrl::ShowPreview(bool show)
{
    // Opening twice would overwrite mFormerView with the preview's own view, and closing twice
    // would read an empty optional.
    if (show == IsPreviewShown())
        return;
    if (show) {
        mFormerView = GetView();
        mFormerZoom = GetZoom();
        // A negative setting, such as kPageWidth, becomes kWholePage here, while a percentage such
        // as 75 is kept.
        mPreviewZoom = std::max<int32_t>(g_ClientSettings.rtfPreviewZoom, kWholePage);
        // The preview shows pages as on paper: without grid and marks.
        S_PaintOptions& options = GetPaintOptions();
        mFormerOptions = {options.showsGrid, options.showsMarks};
        options.showsGrid = options.showsMarks = false;
        // This also drops a selection, leaving the caret at its beginning.
        GetEngine().SetCaret(GetEngine().GetSelection().begin);
        SetView(C_DocumentLayout::View::Pages);
        OnPreviewChanged(); // the preview's bar leaves less room for the pages
        SetPreviewZoom(mPreviewZoom);
        // Zero steps stay on the shown page but scroll its upper edge to the top of the window.
        TurnPage(0);
        return;
    }
    // Emptying mFormerView first ends the preview, so a change of size during the following calls
    // no longer fits the pages to the window.
    const C_DocumentLayout::View view = *std::exchange(mFormerView, std::nullopt);
    std::tie(GetPaintOptions().showsGrid, GetPaintOptions().showsMarks) = mFormerOptions;
    SetZoom(mFormerZoom);
    SetView(view);
    ScrollToCaret();
    OnPreviewChanged();
}

void C_BaseRteEditCtrl::ChooseView(C_DocumentLayout::View view)
{
    // During the preview the choice is only stored, and ShowPreview applies it on closing.
    if (mFormerView)
        mFormerView = view;
    else
        SetView(view);
}

void C_BaseRteEditCtrl::SetPreviewZoom(int32_t zoom)
{
    // The member keeps the special values 0 and -1, while the local zoom becomes a real percentage
    // below. OnSize needs the special value to fit the pages again.
    mPreviewZoom = zoom;
    // The page has to be read before the zoom changes, because the same scroll position may then
    // lie on another page.
    const int32_t shown = GetShownPage().first;
    if (zoom <= 0) {
        // A bar that comes or goes must not change the size of the pages, since they decide whether it is needed.
        const SIZE room = GetInnerSize();
        // Computes the percentage at which the longest page side, with a gap at both ends, fills
        // the given pixels. 800 pixels at 96 dpi are 12000 twips, so if side and gaps add up to
        // 12000 twips the result is 100, and for 24000 it is 50. The longest side of all pages
        // counts, so that a single landscape page fits too. The product is formed in 64 bits,
        // since it would overflow 32 bits from about 15000 pixels on.
        const auto Fitting = [&](int32_t pixels, int32_t S_SectionFormat::*side) {
            int32_t longest = 0;
            for (const S_Page& page : GetEngine().GetLayout().GetPages())
                longest = std::max(longest, (*page.section).*side);
            return static_cast<int32_t>(int64_t{pixels} * 100 * 1440 / GetScreenDpi() /
                                        (longest + 2 * C_DocumentLayout::kPageGap));
        };
        zoom = Fitting(room.cx - GetSystemMetrics(SM_CXVSCROLL), &S_SectionFormat::pageWidth);
        // A whole page must fit in both directions, so the smaller value wins: 120 for the width
        // and 60 for the height give 60.
        if (mPreviewZoom == kWholePage)
            zoom = std::min(zoom, Fitting(room.cy, &S_SectionFormat::pageHeight));
    }
    SetZoom(zoom);
    // If page 5 was shown and the new zoom has brought page 3 into view, this turns two pages
    // forward again.
    TurnPage(shown - GetShownPage().first);
}

std::pair<int32_t, int32_t> C_BaseRteEditCtrl::GetShownPage()
{
    const std::vector<S_Page>& pages = GetEngine().GetLayout().GetPages();
    // The page that counts is the one a third of the way down the window, not the one whose last
    // lines are still visible at the top.
    const int32_t y = ToTwips(GetScrollY() + ClientRect().Height() / 3);
    // The pages must be sorted by their tops. The index of the first page that begins below y
    // equals the one-based number of the page before it: with tops at 0, 17000 and 34000 and y at
    // 20000, next has index 2, so page 2 is shown. A point above the first page would give 0,
    // which is raised to 1.
    const auto next = std::ranges::upper_bound(pages, y, {}, &S_Page::top);
    return {std::max(static_cast<int32_t>(next - pages.begin()), 1), static_cast<int32_t>(pages.size())};
}

void C_BaseRteEditCtrl::TurnPage(int32_t steps)
{
    const auto [page, count] = GetShownPage();
    // The layout must have at least one page, since the upper limit of the clamp may not be below
    // 1. Steps that lead too far end at the first or last page: from page 3 of 5, five steps
    // forward give page 5, which has index 4.
    const auto wanted = static_cast<size_t>(std::clamp(page + steps, 1, count) - 1);
    // ScrollBy takes a distance, hence the current position is subtracted from the wanted one.
    ScrollBy(0, ToPixels(GetEngine().GetLayout().GetPages()[wanted].top - C_DocumentLayout::kPageGap) - GetScrollY());
}

void C_BaseRteEditCtrl::OnSize(UINT type, int cx, int cy)
{
    CRte::OnSize(type, cx, cy);
    // Only the fitted sizes depend on the window; a fixed percentage stays as it is.
    if (IsPreviewShown() && mPreviewZoom <= 0)
        SetPreviewZoom(mPreviewZoom);
}

static uint32_t CommandOfKey(UINT key) // 0: none
{
    // Windows reports AltGr as Ctrl and Alt together. Excluding Alt keeps characters that are
    // typed with AltGr from starting commands.
    const bool isControl = GetKeyState(VK_CONTROL) < 0 && GetKeyState(VK_MENU) >= 0;
    if (key == VK_F7)
        return kEditorSpelling;
    if (!isControl)
        return 0;
    switch (key) {
    // With Shift, the key is no command here and takes the usual way through OnKeyDown.
    case VK_RETURN: return GetKeyState(VK_SHIFT) >= 0 ? uint32_t{kRtePageBreak} : 0;
    case 'F': return kEditorFind;
    case 'G': return kEditorGoTo;
    case 'H': return kEditorReplace;
    case 'P': return kEditorPrint;
    default: return 0;
    }
}

void C_BaseRteEditCtrl::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    // Commands come before the test for the preview, so their keys reach ExecuteCommand there as
    // well.
    if (const uint32_t command = CommandOfKey(key)) {
        platform::UseKey();
        ExecuteCommand(command);
        return;
    }
    // The repeated search gets a copy of mFoundText, because Find assigns to that member while it
    // still holds a view of the text it was given. mFoundOptions contains no direction, so Shift
    // alone decides it.
    if (IsPreviewShown())
        OnPreviewKey(key);
    else if (key == VK_F3 && !mFoundText.empty())
        Find(std::u16string(mFoundText), mFoundOptions | (GetKeyState(VK_SHIFT) < 0 ? uint32_t{kFindBackwards} : 0));
    else
        CRte::OnKeyDown(key, repeat, flags);
}

void C_BaseRteEditCtrl::OnPreviewKey(UINT key)
{
    constexpr WidgetLength kLine{40};
    // The range from VK_PRIOR to VK_DOWN covers the paging keys, Home, End and the four arrows,
    // thus also Left and Right, which the switch below does not handle. Escape is included only if
    // it may close the preview.
    if (key == VK_ESCAPE ? MayClosePreview() : key >= VK_PRIOR && key <= VK_DOWN)
        platform::KeepKey();
    // Home and End turn by the number of all pages and rely on TurnPage to stop at the first or
    // last one.
    const int32_t count = GetShownPage().second;
    switch (key) {
    case VK_ESCAPE:
        if (MayClosePreview())
            ShowPreview(false);
        break;
    case VK_PRIOR: TurnPage(-1); break;
    case VK_NEXT: TurnPage(1); break;
    case VK_HOME: TurnPage(-count); break;
    case VK_END: TurnPage(count); break;
    case VK_UP: ScrollBy(0, -kLine); break;
    case VK_DOWN: ScrollBy(0, kLine); break;
    default: break;
    }
}

void C_BaseRteEditCtrl::OnLButtonUp(UINT flags, CPoint point)
{
    CRte::OnLButtonUp(flags, point);
    // This has to follow the base class, which handles the click first, so that the adjustment
    // applies to the selection as the click left it.
    SelectWholePlaceholders(GetEngine());
}

void C_BaseRteEditCtrl::OnLButtonDblClk(UINT flags, CPoint point)
{
    CRte::OnLButtonDblClk(flags, point);
    SelectWholePlaceholders(GetEngine());
}

// --- Files ----------------------------------------------------------------------------------------------------------

void C_BaseRteEditCtrl::SaveAs()
{
    FileQuestion question;
    question.save = true;
    question.owner = m_hWnd;
    question.filter = IsHtml() ? u"HTML (*.htm)|*.htm|Adobe PDF-files (*.pdf)|*.pdf|All files (*.*)|*.*||"
                               : u"Rich Text Format (*.rtf)|*.rtf|Adobe PDF-Files (*.pdf)|*.pdf|All Files (*.*)|*.*||";
    question.defaultExtension = IsHtml() ? u"htm" : u"rtf";
    question.flags = OFN_OVERWRITEPROMPT | OFN_HIDEREADONLY | OFN_ENABLESIZING;
    if (!AskForFile(question, IsHtml() ? u"HtmlDir" : u"RtfDir"))
        return;
    C_StringA bytes;
    // The name decides the format, not the filter that was chosen: "letter.PDF" becomes a PDF file
    // under either filter. Any other extension gets HTML or RTF, depending on IsHtml.
    if (EndsWith(question.path, u".pdf")) {
        C_MultiStringList documents;
        // The PDF is made from the RTF text, even if the document is a web page. The converter
        // takes a list, which has a single entry here.
        documents.Add(C_MultiString(C_StringA(GetEngine().GetRtfText())));
        bytes = RtfListToPdf(documents, IsHtml());
    } else {
        bytes = C_StringA(IsHtml() ? WriteHtml(GetEngine().GetDocument()) : GetEngine().GetRtfText());
    }
    // Empty output counts as a failure, and WriteWholeFile is then not called, so an existing file
    // is not replaced by an empty one.
    if (bytes.IsEmpty() || !WriteWholeFile(question.path.c_str(), bytes.GetBytes()))
        MessageBox(m_hWnd, texts::kNotSaved.ForThread(), texts::kSaveErrorTitle.ForThread(), MB_OK | MB_ICONERROR);
}

void C_BaseRteEditCtrl::Print()
{
    const C_RichTextEngine& engine = GetEngine();
    S_PrintJob job;
    // The printer and tray of the last successful job are handed in again, and the job returns
    // those that were used this time.
    job.formerPrinter = mLastPrinter;
    job.formerTray = mLastTray;
    job.isWebPage = IsHtml();
    C_StringA selection;
    // Without a selection the string stays empty; the whole document is passed in either case.
    if (engine.HasSelection())
        TakeSelection([&](const C_RichTextEngine& source, S_TextRange range) {
            selection = C_StringA(WriteRtf(source.GetDocument(), range.begin, range.end));
        });
    // The handle is copied because the editor's own members may be gone when PrintRichText
    // returns.
    const HWND window = m_hWnd;
    const bool isPrinted = PrintRichText(job, C_StringA(engine.GetRtfText()), window, selection);
    if (!isPrinted || !platform::IsWindow(window)) // the server may have closed the form meanwhile
        return;
    mLastPrinter = job.printer;
    mLastTray = job.paper.tray;
    OnPrinted(job.copies);
}

void C_BaseRteEditCtrl::InsertFile()
{
    const std::u16string path =
        AskForFileToInsert(m_hWnd, u"Rich Text Format (*.rtf)|*.rtf|Alle Dateien (*.*)|*.*||", u"rtf");
    if (path.empty())
        return;
    bool isWhole = false;
    const C_StringA bytes = ReadWholeFile(C_StringU(std::u16string_view(path)), &isWhole);
    // RTF that the engine refuses falls through to the message below, since the second test
    // excludes RTF. Its control words are thus not inserted as plain text.
    if (isWhole && IsRtf(bytes.GetView()) && GetEngine().PasteRtf(bytes.GetView()))
        return;
    // No text has the character 0, but pictures and the letters of most word processors do.
    const std::u16string text = DecodePlainText(bytes.GetView());
    if (isWhole && !IsRtf(bytes.GetView()) && text.find(u'\0') == std::u16string::npos)
        GetEngine().InsertText(text);
    else
        MessageBox(m_hWnd, texts::kReadError.ForThread(), u"", MB_OK | MB_ICONERROR);
}

// Inserts a name in braces, in whose place the server puts the file.
void C_BaseRteEditCtrl::InsertFileLink()
{
    const std::u16string path =
        AskForFileToInsert(m_hWnd,
                           u"Bitmap Files(*.BMP)|*.BMP|Metafiles(*.WMF)|*.WMF|Jpeg Files(*.JPG)|*.JPG|"
                           u"PNG Files(*.PNG)|*.PNG|Rich Text Format (*.rtf)|*.rtf||",
                           u"rtf");
    // The file is not read here; only its path goes into the document, such as "[C:\logo.bmp]".
    // Cancelling inserts nothing.
    if (!path.empty())
        InsertPlaceholder(GetEngine(), u"[" + path + u"]");
}

void C_BaseRteEditCtrl::ChoosePicture()
{
    const std::u16string path = AskForFileToInsert(
        m_hWnd, u"PNG, JPEG, BMP, GIF, TIFF|*.png;*.jpg;*.jpeg;*.bmp;*.gif;*.tif;*.tiff|All Files (*.*)|*.*||");
    if (path.empty())
        return;
    bool isWhole = false;
    const C_StringA picture = ReadWholeFile(C_StringU(std::u16string_view(path)), &isWhole);
    if (isWhole)
        GetEngine().InsertPicture(picture.GetView());
    else
        MessageBox(m_hWnd, texts::kReadError.ForThread(), u"", MB_OK | MB_ICONERROR);
}

void C_BaseRteEditCtrl::InsertDocumentFile()
{
    const std::u16string path = AskForFileToInsert(m_hWnd, u"All Files (*.*)|*.*||");
    // An empty path means that the user cancelled, which must not be reported as a read error.
    if (!path.empty() && !mDocuments.Insert(path))
        MessageBox(m_hWnd, texts::kReadError.ForThread(), u"", MB_OK | MB_ICONERROR);
}

void C_BaseRteEditCtrl::PasteContents()
{
    // The texts follow the values of PasteForm, which start at 1 for this table, so a form finds
    // its text at its value minus one. Keep both in the same order.
    constexpr UiText kTexts[] = {texts::kFormattedText, texts::kUnformattedText, texts::kPictureTitle};
    std::vector<std::u16string> entries;
    std::vector<PasteForm> forms;
    for (const PasteForm form : {PasteForm::RichText, PasteForm::PlainText, PasteForm::Picture}) {
        // Entries and forms grow together, so the index of the chosen entry also fits the forms.
        // If only plain text and a picture can be pasted, index 1 means the picture, although its
        // place in kTexts is 2.
        if (!CanPaste(form))
            continue;
        entries.emplace_back(kTexts[static_cast<size_t>(form) - 1].ForThread());
        forms.push_back(form);
    }
    if (const auto chosen = ShowPasteDialog(m_hWnd, entries))
        Paste(forms[*chosen]);
}

// --- Objects --------------------------------------------------------------------------------------------------------

void C_BaseRteEditCtrl::InsertShape(S_TextObject::ShapeKind shape, S_TextObject::TextDirection direction)
{
    S_TextObject object;
    object.kind = S_TextObject::Shape;
    object.shape = shape;
    object.direction = direction;
    object.width = 2880;
    object.height = shape == S_TextObject::Line ? 30 : 1440;
    // Upright text turns the shape as well: a box of 2880 by 1440 becomes 1440 by 2880.
    if (direction != S_TextObject::Across)
        std::swap(object.width, object.height);
    // The shape goes to the edge of the text, where it disturbs least. The user can drag it anywhere.
    C_RichTextEngine& engine = GetEngine();
    const TextPlace caret = engine.GetCaret();
    engine.SetCaret(caret); // selected text stays
    // The height is measured from the beginning of the caret's paragraph: a caret at 5000 in a
    // paragraph that begins at 4200 gives 800. Text runs past a line but beside the other shapes.
    object.place = S_ObjectPlace{.side = S_ObjectPlace::Right,
                                 .around = shape == S_TextObject::Line ? S_ObjectPlace::Through : S_ObjectPlace::Beside,
                                 .y = engine.GetLayout().GetCaret(caret).y -
                                      engine.GetLayout().GetCaret(engine.GetParagraphRange(caret).begin).y};
    // A text box starts with one empty paragraph, which carries the document's usual format, so
    // there is a place to write in.
    if (shape == S_TextObject::TextBox) {
        auto paragraph = std::make_shared<S_Paragraph>();
        paragraph->format = std::make_shared<const S_ParagraphFormat>();
        paragraph->endFormat = engine.GetDocument().GetUsualFormat();
        object.story.push_back(std::move(paragraph));
    }
    engine.InsertObject(object);
    // The caret stands behind the new object, which occupies one place, so the object is found at
    // the caret minus one.
    if (shape == S_TextObject::TextBox)
        ShowTextBoxDialog(m_hWnd, engine, engine.GetCaret() - 1);
}

void C_BaseRteEditCtrl::OnObjectOpened(TextPlace object)
{
    // Embedded documents get the first chance. Once one is open, the timer looks after it every
    // second until Look returns false; opening another merely restarts the timer, since the
    // identifier is the same.
    if (mDocuments.Open(object)) {
        constexpr UINT kPause = 1000;
        SetTimer(kDocumentTimer, kPause);
        return;
    }
    const S_TextObject& opened = *GetEngine().GetObject(object);
    // A text box that may not be edited takes the same way as the other objects.
    if (opened.kind == S_TextObject::Shape && opened.shape == S_TextObject::TextBox && MayType())
        ShowTextBoxDialog(m_hWnd, GetEngine(), object);
    else
        ExecuteCommand(kEditorObject);
}

void C_BaseRteEditCtrl::OnTimer(UINT_PTR id)
{
    if (id != kDocumentTimer)
        CRte::OnTimer(id);
    else if (!mDocuments.Look())
        KillTimer(kDocumentTimer);
}

void C_BaseRteEditCtrl::OnPaperOpened(bool isFooter)
{
    // While typing is not allowed, as in the preview, the click has no effect.
    if (MayType())
        ShowHeaderDialog(m_hWnd, GetEngine(), isFooter ? kFooter : kHeader);
}

// --- Spelling -------------------------------------------------------------------------------------------------------

void C_BaseRteEditCtrl::SetSpellChecking(bool on)
{
    // Without a dictionary the former state stays as it was.
    if (on && !HasSpellChecker()) {
        ShowNoDictionariesMessage();
        return;
    }
    mIsSpellChecking = on;
    GetPaintOptions().findMistakes = nullptr;
    if (on)
        GetPaintOptions().findMistakes = [this](const S_Paragraph& paragraph) { return FindMistakes(paragraph); };
    Invalidate(FALSE);
}

// Names in braces, links, hidden texts and words with digits never count as mistakes.
const C_BaseRteEditCtrl::MisspeltWords& C_BaseRteEditCtrl::FindMistakes(const S_Paragraph& paragraph)
{
    // The result is a reference to the member and changes with the next paragraph that is checked.
    // Only the address is compared, so mCheckedParagraph must be reset whenever the text may have
    // changed, as OnPaint and ShowSpellMenu do.
    if (mCheckedParagraph == &paragraph)
        return mMisspeltWords;
    mCheckedParagraph = &paragraph;
    mMisspeltWords = IsPreviewShown() ? MisspeltWords() : FindMisspeltWords(paragraph.text);
    const auto IsDigitAt = [&text = paragraph.text](int32_t place) {
        return place >= 0 && place < std::ssize(text) && IsLatinDigit(text[static_cast<size_t>(place)]);
    };
    // A word runs from first up to but not including second, so the characters tested are its
    // neighbours: in "abc1" the word is 0 to 3 and the digit at 3 removes it. IsDigitAt also
    // accepts places outside the text, such as -1. For protected, hidden and linked text, the
    // format of the first letter decides.
    std::erase_if(mMisspeltWords, [&](const auto& word) {
        const S_CharacterFormat& format = *paragraph.GetFormat(word.first);
        return IsDigitAt(word.first - 1) || IsDigitAt(word.second) || format.style & (kProtectedText | kHiddenText) ||
               (format.field && !format.field->GetLinkTarget().empty());
    });
    // A word that is still being typed is not marked yet.
    const C_RichTextEngine& engine = GetEngine();
    const size_t index = engine.GetDocument().FindParagraph(engine.GetCaret());
    if (engine.IsTyping() && &engine.GetDocument().GetParagraph(index) == &paragraph) {
        // Words are counted from the start of the paragraph: a caret at 120 in a paragraph that
        // starts at 100 is place 20, and a word that ends at 20 is left out while the user types.
        const TextPlace caret = engine.GetCaret() - engine.GetDocument().GetStart(index);
        std::erase_if(mMisspeltWords, [&](const auto& word) { return word.second == caret; });
    }
    return mMisspeltWords;
}

void C_BaseRteEditCtrl::OnPaint()
{
    // The text may have changed since the last painting; within one painting the mistakes are then
    // reused.
    mCheckedParagraph = nullptr;
    CRte::OnPaint();
}

bool C_BaseRteEditCtrl::ShowSpellMenu(POINT point)
{
    if (!mIsSpellChecking || IsPreviewShown())
        return false;
    C_RichTextEngine& engine = GetEngine();
    // The conversion works on a copy, as the menu needs the point in screen coordinates.
    CPoint inside = point;
    ScreenToClient(&inside);
    const TextPlace place = FindPlaceAt(inside);
    const size_t index = engine.GetDocument().FindParagraph(place);
    const S_Paragraph& paragraph = engine.GetDocument().GetParagraph(index);
    const TextPlace start = engine.GetDocument().GetStart(index);
    mCheckedParagraph = nullptr;
    const MisspeltWords words = FindMistakes(paragraph);
    // Both ends count, so a click directly behind the last letter still hits the word.
    const auto word = std::ranges::find_if(
        words, [&](const auto& word) { return word.first <= place - start && place - start <= word.second; });
    if (word == words.end())
        return false;
    const S_TextRange range{start + word->first, start + word->second};
    const HWND window = m_hWnd;
    const std::u16string mistake = engine.GetText(range);
    const S_SpellAnswer answer = AskForSpelling(*this, point, mistake, engine.MayChange(range));
    if (!platform::IsWindow(window)) // the server has closed the form meanwhile
        return true;
    if (answer.choice == S_SpellAnswer::SwitchOff)
        SetSpellChecking(false);
    // The end is compared with the last place first, so that a range beyond a shortened text is
    // not read.
    if (answer.choice == S_SpellAnswer::Replace && range.end <= engine.GetLastPlace() &&
        engine.GetText(range) == mistake) { // else the server has sent another text meanwhile
        engine.Select(range.begin, range.end);
        engine.Type(answer.word);
    }
    Invalidate(FALSE);
    return true;
}

// --- Searching ------------------------------------------------------------------------------------------------------

void C_BaseRteEditCtrl::ShowFindReplace(bool replaces)
{
    // There is one dialog at most; a second request brings it to the front, whichever of the two
    // it is.
    if (mSearchDialog) {
        platform::BringWindowToTop(mSearchDialog);
        return;
    }
    // The modeless dialog keeps using this structure after the method has returned, so it must be
    // a member and not a local variable.
    mSearch = std::make_unique<FINDREPLACE>();
    mSearch->owner = m_hWnd;
    const std::u16string selected = GetEngine().GetText(GetEngine().GetSelection());
    // A selection across paragraphs is not taken over as the text to search for.
    if (selected.find(u'\n') == std::u16string::npos)
        mSearch->find = selected;
    mSearchDialog = replaces ? ReplaceText(mSearch.get()) : FindText(mSearch.get());
    mSearchKeys.Attach(mSearchDialog);
}

LRESULT C_BaseRteEditCtrl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    static const UINT kWish = RegisterWindowMessage(FINDMSGSTRING);
    if (LRESULT result = 0; HandleBmpMenuMessage(message, wParam, lParam, result))
        return result;
    if (message != kWish)
        return CRte::WindowProc(message, wParam, lParam);
    const auto& wish = *reinterpret_cast<const FINDREPLACE*>(lParam);
    if (wish.flags & FR_DIALOGTERM) {
        // The editor takes the focus if nothing has it, if a window around the editor has it, or
        // if it is still inside the dialog. A field elsewhere in the form keeps it.
        const HWND focus = platform::GetFocus(); // the focus may have gone to the form already
        const bool isFree = !focus || platform::IsChild(focus, m_hWnd) || platform::IsChild(mSearchDialog, focus);
        if (mSearchDialog && isFree && IsWindowVisible() &&
            IsWindowEnabled()) // the server may have hidden it meanwhile
            SetFocus();
        // mSearch is not released here, because wish refers to it.
        mSearchKeys.Detach();
        mSearchDialog = 0;
    } else {
        OnFindReplace(wish);
    }
    return 0;
}

// Moves the dialog off the text that was found.
void C_BaseRteEditCtrl::MoveSearchAside()
{
    // The found place is converted to screen coordinates, in which GetWindowRect reports the
    // dialog.
    RECT found = GetPlaceRect(GetEngine().GetSelection().begin);
    ClientToScreen(&found);
    RECT dialog;
    if (!mSearchDialog || !platform::GetWindowRect(mSearchDialog, &dialog))
        return;
    MoveOff(dialog, found);
    platform::SetWindowPos(mSearchDialog, 0, dialog.left, dialog.top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void C_BaseRteEditCtrl::CloseSearch()
{
    // The member is cleared before the window is destroyed, so a closing notice that arrives
    // meanwhile does not pull the focus to the editor.
    if (const HWND dialog = std::exchange(mSearchDialog, 0))
        platform::DestroyWindow(dialog);
}

bool C_BaseRteEditCtrl::Find(std::u16string_view text, uint32_t options)
{
    C_RichTextEngine& engine = GetEngine();
    const S_TextRange selection = engine.GetSelection();
    const bool isBackwards = options & kFindBackwards;
    // The search starts behind the selection, or before it when going backwards, so that the
    // current hit is not found again at once.
    auto found = engine.Find(text, options, isBackwards ? selection.begin : selection.end);
    if (!found) // searches again from the other end
        found = engine.Find(text, options, isBackwards ? engine.GetLastPlace() : 0);
    // A search without a hit leaves selection, mFoundText and mFoundOptions alone, so F3 repeats
    // the last successful one.
    if (found) {
        engine.Select(found->begin, found->end);
        MoveSearchAside();
        mFoundText = text;
        mFoundOptions = options & ~kFindBackwards;
    }
    return found.has_value();
}

void C_BaseRteEditCtrl::ShowSearchFinished()
{
    MessageBox(mSearchDialog ? mSearchDialog : m_hWnd, texts::kSearchFinished.ForThread(),
               texts::kProgramName.ForThread(),
               // The editor must wait, too, even if the search dialog is the message's owner.
               MB_OK | MB_ICONINFORMATION | MB_TASKMODAL);
}

void C_BaseRteEditCtrl::OnFindReplace(const FINDREPLACE& wish)
{
    C_RichTextEngine& engine = GetEngine();
    const uint32_t options = (wish.flags & FR_MATCHCASE ? uint32_t{kFindCase} : 0) |
                             (wish.flags & FR_WHOLEWORD ? uint32_t{kFindWord} : 0) |
                             (wish.flags & FR_DOWN ? 0 : uint32_t{kFindBackwards});
    // The message appears even if nothing was replaced.
    if (wish.flags & FR_REPLACEALL) {
        engine.ReplaceAll(wish.find, wish.replace, options);
        ShowSearchFinished();
        return;
    }
    if (wish.flags & FR_REPLACE) {
        const S_TextRange selection = engine.GetSelection();
        // Replaces only if the selection is itself a hit: the search runs forwards from its
        // beginning and must return exactly the same range, such as 10 to 14. Otherwise this click
        // only moves on to the next hit.
        const auto hit = engine.Find(wish.find, options & ~kFindBackwards, selection.begin);
        if (hit && *hit == selection && engine.MayChange(selection))
            engine.InsertText(wish.replace);
    }
    // Both a single replacement and a plain search go on to the next hit.
    if (!Find(wish.find, options))
        ShowSearchFinished();
}

} // namespace client
