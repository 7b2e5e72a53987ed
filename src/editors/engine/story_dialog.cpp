/*
 * Runs the modal windows in which headers, footers and the texts of boxes are edited, in a small
 * rich text control with its own toolbar. The two entry points at the end copy what they need from
 * the engine, run a dialog on the copies and write back only after OK. The base class lays out the
 * window and loads one story at a time, while the derived classes keep the result for the entry
 * point. The dialog's tables go to the engine before the new text, which may use styles and lists
 * from them.
 */
#include "editors/engine/story_dialog.h"

#include "editors/dialogs/dialog_kit.h"
#include "editors/engine/rte_control.h"
#include "editors/engine/rte_toolbar.h"
#include "gui/lengths.h"
#include "resources/texts/pages_and_tables.h"

#include <algorithm>
#include <array>

namespace client {

namespace {

enum { kWhich = 101, kArea, kPageButton, kPagesButton, kToday, kEditor = 200, kToolbar };

constexpr UiText kWhichTexts[] = {
    texts::kHeaderTitle,          texts::kFooterTitle,       texts::kHeaderOfTheFirstPage,
    texts::kFooterOfTheFirstPage, texts::kHeaderOfLeftPages, texts::kFooterOfLeftPages,
};
// Index for index the same order as kWhichTexts. The kinds for left pages stand last, so the first
// four entries are what a document without facing pages offers.
constexpr HeaderKind kStoryKinds[] = {kHeader, kFooter, kFirstHeader, kFirstFooter, kLeftHeader, kLeftFooter};

constexpr int kStoryWidth = 390;
// The hidden kArea only reserves room; OnInitDialog measures it and puts the toolbar and the
// editor there.
constexpr DialogItem kStoryItems[] = {
    Choices(kWhich, 7, 7, 140),
    Control(kArea, WC_STATIC, kDialogItemHidden, 7, 25, kStoryWidth - 14, 110),
    Button(kPageButton, 7, 141, 72, texts::kPageNumberChoice),
    Button(kPagesButton, 82, 141, 72, texts::kNumberOfPagesChoice),
    Button(kToday, 157, 141, 60, texts::kDateCommand),
    OkButton(kStoryWidth - 111, 141),
    CancelButton(kStoryWidth - 57, 141),
};
constexpr DialogTemplate kStoryDialog{texts::kHeaderAndFooterTitle, 0, kStoryWidth, 162, kStoryItems};

class C_StoryDialog : public C_EditorDialog
{
public:
    C_StoryDialog(HWND owner, const C_TextDocument& document, const S_SectionFormat& paper)
        : C_EditorDialog(kStoryDialog, owner, nullptr)
        , mDocument(document)
        , mPaper(paper)
        , mToolbar(mEditor)
    {
    }

    const C_TextDocument& GetTables() const { return mEditor.GetEngine().GetDocument(); }

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        // The toolbar takes the top of the area and the editor gets the rest. The height of the
        // bar depends on the width, as its buttons may need a row of their own.
        RECT area;
        platform::GetWindowRect(Item(kArea), &area);
        ScreenToClient(&area);
        mToolbar.CreateBar(*this, kToolbar);
        const int32_t bar = mToolbar.GetBarHeight(area.right - area.left);
        mToolbar.MoveWindow(area.left, area.top, area.right - area.left, bar);
        area.top += bar;
        mEditor.Create(WS_CHILD | WS_VISIBLE | WS_BORDER | WS_VSCROLL | WS_HSCROLL | WS_TABSTOP, area, this, kEditor);
        return TRUE;
    }

    // Enter and Tab write into the text; with Ctrl they do what they do in other dialogs.
    BOOL PreTranslateMessage(MSG* message) override
    {
        const bool isKey = message->message == WM_KEYDOWN && message->hwnd == mEditor.m_hWnd;
        if (isKey && message->wParam == VK_ESCAPE) {
            OnCancel();
            return TRUE;
        }
        if (isKey && GetKeyState(VK_CONTROL) < 0 && message->wParam == VK_RETURN) {
            OnOK();
            return TRUE;
        }
        if (isKey && GetKeyState(VK_CONTROL) < 0 && message->wParam == VK_TAB) {
            // With Shift held the first argument is true, which moves the focus to the previous
            // control instead of the next.
            SendMessage(WM_NEXTDLGCTL, GetKeyState(VK_SHIFT) < 0);
            return TRUE;
        }
        return C_EditorDialog::PreTranslateMessage(message);
    }

    void LoadStory(const TextStory* story)
    {
        C_RichTextEngine& engine = mEditor.GetEngine();
        // Copied before LoadStory replaces the document. Each load starts again from mDocument, so
        // the tables used until now are put back afterwards; otherwise styles changed while
        // writing one header would be missing in the next. The first load has nothing to carry
        // over.
        const C_TextDocument former = engine.GetDocument();
        const bool isFirst = std::exchange(mIsFirst, false);
        engine.LoadStory(mDocument, story ? *story : TextStory());
        if (!isFirst)
            engine.TakeTables(former);
        engine.SetSection(mPaper);
        // The zoom is chosen so that a whole line is seen.
        const int32_t line = mEditor.ToPixels(mPaper.pageWidth - mPaper.left - mPaper.right) * 100 / mEditor.GetZoom();
        constexpr WidgetLength kAround{36};
        // The line was measured as at 100 percent zoom. With 600 pixels of room, a line of 800
        // gets 75 percent, one of 1200 would get 50 but is held at 60, and a short one is not
        // enlarged beyond 100.
        mEditor.SetZoom(std::clamp((mEditor.ClientRect().Width() - kAround) * 100 / std::max(line, 1), 60, 100));
        engine.ForgetSteps();
        // Loading must not count as a change, because Keep asks IsModified whether to store the
        // story.
        engine.SetModified(false);
        mToolbar.Update();
    }
    // Returns null for an empty text.
    std::shared_ptr<const TextStory> GetStory() const
    {
        const C_RichTextEngine& engine = mEditor.GetEngine();
        return engine.GetLastPlace() > 0 ? std::make_shared<const TextStory>(engine.GetDocument().GetParagraphs())
                                         : nullptr;
    }

    void OnItem(int id, UINT code) override
    {
        if (code != BN_CLICKED || id == kWhich)
            return;
        if (id == kToday) {
            ShowDateTimeDialog(m_hWnd, mEditor.GetEngine(), GetCountry());
        } else if (id == kPageButton || id == kPagesButton) {
            S_TextObject number;
            number.kind = id == kPageButton ? S_TextObject::PageNumber : S_TextObject::PageCount;
            mEditor.GetEngine().InsertObject(number);
        }
        mEditor.SetFocus();
    }

    // Declared before mToolbar, which is constructed with a reference to it.
    C_BaseRteEditCtrl mEditor;

private:
    const C_TextDocument mDocument; // a copy with styles and lists, since the server can take the editor away
    S_SectionFormat mPaper;
    C_RteToolbar mToolbar;
    bool mIsFirst = true;
};

// --- Headers --------------------------------------------------------------------------------------------------------

class C_HeaderDialog : public C_StoryDialog
{
public:
    // The editor gets the paper without headers, while the full section is kept here for the
    // result. mShown becomes an index into kStoryKinds, for example 2 for kFirstHeader.
    C_HeaderDialog(HWND owner, const C_RichTextEngine& engine, HeaderKind first)
        : C_StoryDialog(owner, engine.GetDocument(), WithoutHeaders(engine.GetSection()))
        , section(engine.GetSection())
        , mShown(std::ranges::find(kStoryKinds, first) - kStoryKinds)
        , mCount(engine.GetDocument().hasFacingPages ? std::size(kStoryKinds) : 4)
    {
    }

    S_SectionFormat section;

protected:
    BOOL OnInitDialog() override
    {
        C_StoryDialog::OnInitDialog();
        FillChoices(kWhich, std::span(kWhichTexts).first(mCount), static_cast<int>(mShown));
        LoadStory(section.headers[kStoryKinds[mShown]].get());
        // Returning FALSE afterwards keeps this focus; TRUE would let the system give it to the
        // first control.
        mEditor.SetFocus();
        return FALSE;
    }

    void OnItem(int id, UINT code) override
    {
        C_StoryDialog::OnItem(id, code);
        // While the list is open, arrow keys choose nothing yet.
        if (id != kWhich || code != CBN_SELCHANGE || platform::SendMessage(Item(kWhich), CB_GETDROPPEDSTATE, 0, 0))
            return;
        // Keep stores under the old mShown, so it must run before the new choice is read. A
        // negative choice counts as the first entry.
        Keep();
        mShown = std::max(GetChoice(kWhich), 0);
        LoadStory(section.headers[kStoryKinds[mShown]].get());
        mEditor.SetFocus();
    }

    void OnOK() override
    {
        Keep();
        // A header or footer written for the first page is also shown there.
        section.hasTitlePage = section.hasTitlePage || section.headers[kFirstHeader] || section.headers[kFirstFooter];
        EndDialog(IDOK);
    }

private:
    // Works on its own copy, so the caller's section keeps its headers and columns. With a single
    // column the story runs over the full width between the margins.
    static S_SectionFormat WithoutHeaders(S_SectionFormat section)
    {
        for (auto& header : section.headers)
            header = nullptr;
        section.columns = 1;
        return section;
    }

    void Keep()
    {
        // An untouched story keeps its pointer, so that ShowHeaderDialog can find the section
        // unchanged. An edited one that is now empty is stored as null, which removes the header.
        if (mEditor.GetEngine().IsModified())
            section.headers[kStoryKinds[mShown]] = GetStory();
    }

    ptrdiff_t mShown;
    const size_t mCount;
};

// --- Boxes ----------------------------------------------------------------------------------------------------------

class C_BoxDialog : public C_StoryDialog
{
public:
    C_BoxDialog(HWND owner, const C_TextDocument& document, const S_TextObject& box)
        : C_StoryDialog(owner, document, PaperOf(box))
        , story(box.story)
    {
    }

    TextStory story;

protected:
    BOOL OnInitDialog() override
    {
        C_StoryDialog::OnInitDialog();
        SetWindowText(texts::kTextBoxTitle.ForThread());
        for (const int id : {kWhich, kPageButton, kPagesButton})
            platform::ShowWindow(Item(id), SW_HIDE);
        LoadStory(&story);
        mEditor.SetFocus();
        return FALSE;
    }

    void OnOK() override
    {
        // Unlike a header, an emptied box keeps its paragraphs and does not become null.
        story = mEditor.GetEngine().GetDocument().GetParagraphs();
        EndDialog(IDOK);
    }

private:
    // Returns paper that is as wide as the text in the box.
    static S_SectionFormat PaperOf(const S_TextObject& box)
    {
        S_SectionFormat paper;
        paper.left = paper.right = 0;
        // Text that does not run across has lines that follow the height of the box. A width of
        // 3000 gives 2800; one of 900 would give 700 and is raised to 1000.
        paper.pageWidth = std::max((box.direction == S_TextObject::Across ? box.width : box.height) - 200, 1000);
        return paper;
    }
};

} // namespace

void ShowHeaderDialog(HWND owner, C_RichTextEngine& engine, HeaderKind first)
{
    if (engine.IsReadOnly())
        return;
    C_HeaderDialog dialog(owner, engine, first);
    if (dialog.DoModal() != IDOK || dialog.section == engine.GetSection())
        return;
    engine.TakeTables(dialog.GetTables());
    engine.SetSection(dialog.section);
}

void ShowTextBoxDialog(HWND owner, C_RichTextEngine& engine, TextPlace box)
{
    const auto object = engine.GetDocument().GetFormat(box)->object;
    if (engine.IsReadOnly() || !object || object->kind != S_TextObject::Shape || object->shape != S_TextObject::TextBox)
        return;
    S_TextObject changed = *object;
    C_BoxDialog dialog(owner, engine.GetDocument(), changed);
    if (dialog.DoModal() != IDOK)
        return;
    // The place is asked for again, because the object may have moved or gone while the dialog was
    // open. If it is gone, the edit is dropped.
    const auto place = engine.FindObject(object);
    if (!place)
        return;
    engine.TakeTables(dialog.GetTables());
    changed.story = dialog.story;
    engine.ReplaceObject(*place, changed);
}

} // namespace client
