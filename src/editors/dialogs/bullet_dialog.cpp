// Asks for the bullets or numbers of a list.
#include "editors/dialogs/dialog_kit.h"

#include "graphics/drawing/fonts.h"
#include "resources/texts/paragraphs.h"

#include <algorithm>

namespace client {

namespace {

// The ids of the pictures carry their meaning: the id less kFirstBullet or kFirstNumber is the
// index in kBullets or kNumberStyles, and the choice of no list comes right before. OnOK and
// ShowBulletDialog rely on this, and on the ids of numbers being above those of bullets.
enum {
    kNoBullet = kPage,
    kFirstBullet,

    kWithoutNumber = 2 * kPage,
    kFirstNumber,
    kRestart = 2 * kPage + 20,
    kContinue,
};

constexpr int32_t kBulletKind = 23; // the kind of bullets in S_ListLevel
constexpr const WCHAR* kBullets[] = {u"\u2022", u"\u25CB", u"\u25A0", u"\u25C6", u"\u27A2", u"\u2713", u"\u2013"};
constexpr std::pair<int32_t, const WCHAR*> kNumberStyles[] = {{0, u"1. 2. 3."}, {3, u"A. B. C."}, {4, u"a. b. c."}};

// BS_PUSHLIKE makes a radio button look like a push button. isFirst starts a group, within which
// one choice clears the others.
constexpr DialogItem Picture(int id, int x, int y, UiText text, bool isFirst = false)
{
    return Control(id, WC_BUTTON, BS_AUTORADIOBUTTON | BS_PUSHLIKE | (isFirst ? WS_TABSTOP | WS_GROUP : 0u), x, y, 48,
                   22, text);
}
constexpr UiText kListPageTitles[] = {texts::kBulleted, texts::kNumbered};

constexpr DialogItem kBulletItems[] = {
    Picture(kNoBullet, 14, 28, texts::kNoneTitle, true),
    Picture(kFirstBullet, 66, 28, {kBullets[0]}),
    Picture(kFirstBullet + 1, 118, 28, {kBullets[1]}),
    Picture(kFirstBullet + 2, 170, 28, {kBullets[2]}),
    Picture(kFirstBullet + 3, 14, 54, {kBullets[3]}),
    Picture(kFirstBullet + 4, 66, 54, {kBullets[4]}),
    Picture(kFirstBullet + 5, 118, 54, {kBullets[5]}),
    Picture(kFirstBullet + 6, 170, 54, {kBullets[6]}),

    Picture(kWithoutNumber, 14, 28, texts::kNoneTitle, true),
    Picture(kFirstNumber, 66, 28, {kNumberStyles[0].second}),
    Picture(kFirstNumber + 1, 118, 28, {kNumberStyles[1].second}),
    Picture(kFirstNumber + 2, 170, 28, {kNumberStyles[2].second}),
    Radio(kRestart, 14, 56, 200, texts::kRestartNumbering, true),
    Radio(kContinue, 14, 69, 200, texts::kContinuePreviousList),

    OkButton(121, 92),
    CancelButton(175, 92),
    Control(kTabs, WC_TABCONTROL, WS_TABSTOP | WS_CLIPSIBLINGS, 7, 7, 218, 79),
};
constexpr DialogTemplate kBulletDialog{texts::kBulletsAndNumberingTitle, 0, 232, 113, kBulletItems};

// Returns the picture in the dialog that shows a list level; 0: none does.
int FindPicture(const S_ListLevel& level)
{
    // A level that matches no picture gets the first one of its kind: a numberKind of 7 gives
    // kFirstNumber. ShowBulletDialog keeps such a level as it is if the picture is not changed.
    if (level.numberKind != kBulletKind) {
        const auto found = std::ranges::find(kNumberStyles, level.numberKind, &std::pair<int32_t, const WCHAR*>::first);
        return kFirstNumber + (found == std::end(kNumberStyles) ? 0 : static_cast<int>(found - kNumberStyles));
    }
    const auto found = std::ranges::find(kBullets, level.text, [](const WCHAR* text) { return std::u16string(text); });
    return kFirstBullet + (found == std::end(kBullets) ? 0 : static_cast<int>(found - kBullets));
}

// The two pages are two groups of radio buttons, each with its own choice, and the page shown when
// the user presses OK decides which one counts. mPicture carries the old choice in and the new one
// out.
class C_RtfBulletDlg : public C_EditorDialog
{
public:
    // `picture` is that of the paragraph's list; 0: it is in none.
    C_RtfBulletDlg(HWND owner, int picture, DialogCountry country)
        : C_EditorDialog(kBulletDialog, owner, country)
        , mPicture(picture)
    {
    }

    int GetPicture() const { return mPicture; } // kNoBullet and kWithoutNumber: the user wants no list
    bool Restarts() const { return mRestarts; }

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        for (int picture = 0; picture < std::ssize(kBullets); ++picture)
            platform::SendMessage(Item(kFirstBullet + picture), WM_SETFONT, mSymbolFont.GetFont(), FALSE);
        const bool isNumber = mPicture >= kWithoutNumber;
        // The page that does not show the list gets its choice of no list. Both pages do so if
        // mPicture is 0.
        CheckDlgButton(isNumber ? kNoBullet : kWithoutNumber, TRUE);
        CheckDlgButton(mPicture ? mPicture : kNoBullet, TRUE);
        // Must follow the choices above, since ChooseStart looks at kWithoutNumber. A list that
        // exists is continued by default, a new one starts anew.
        ChooseStart(mPicture == 0);
        AddPages(kListPageTitles, isNumber);
        platform::SetFocus(Item(mPicture ? mPicture : kNoBullet));
        // FALSE keeps the focus that was just set; with TRUE, the system would set it to its
        // default control.
        return FALSE;
    }

    void OnItem(int id, UINT code) override
    {
        if (code != BN_CLICKED || id >= kRestart)
            return;
        // Having no list is one state for both pages, so either of these buttons clears the
        // pictures on both.
        if (id == kNoBullet || id == kWithoutNumber) {
            for (int picture = kFirstBullet; picture < kFirstBullet + std::ssize(kBullets); ++picture)
                CheckDlgButton(picture, FALSE);
            for (int picture = kFirstNumber; picture < kFirstNumber + std::ssize(kNumberStyles); ++picture)
                CheckDlgButton(picture, FALSE);
            CheckDlgButton(kNoBullet, TRUE);
            CheckDlgButton(kWithoutNumber, TRUE);
        }
        // Picking a number style preselects to continue, and picking none disables both choices.
        if (id >= kWithoutNumber)
            ChooseStart(id == kWithoutNumber);
    }

    void OnOK() override
    {
        const int first = GetPage() == 0 ? kNoBullet : kWithoutNumber;
        const int count = static_cast<int>(GetPage() == 0 ? std::ssize(kBullets) : std::ssize(kNumberStyles));
        // Runs through the choice of no list and the pictures after it, so 7 bullets make 8 ids.
        for (int picture = first; picture <= first + count; ++picture) {
            if (IsChecked(picture))
                mPicture = picture;
        }
        mRestarts = first == kWithoutNumber && IsChecked(kRestart);
        EndDialog(IDOK);
    }

private:
    void ChooseStart(bool restarts)
    {
        CheckDlgButton(kRestart, restarts);
        CheckDlgButton(kContinue, !restarts);
        const bool isNumbered = !IsChecked(kWithoutNumber);
        Enable(kRestart, isNumbered);
        Enable(kContinue, isNumbered);
    }

    // A member because WM_SETFONT does not copy the font, which must exist as long as the buttons
    // use it.
    const C_Font mSymbolFont{C_MultiString(C_StringA("Arial")), 14, 0};
    int mPicture;
    bool mRestarts = false;
};

// Returns the level of the paragraph where the selection begins, or of the one above, whose list can be continued.
std::optional<S_ListLevel> FindLevel(const C_RichTextEngine& engine)
{
    if (const S_ListLevel* const own = engine.GetList())
        return *own;
    const C_TextDocument& document = engine.GetDocument();
    const size_t paragraph = document.FindParagraph(engine.GetSelection().begin);
    if (paragraph == 0)
        return std::nullopt;
    const S_ParagraphFormat& above = *document.GetParagraph(paragraph - 1).format;
    const auto list = document.lists.find(above.list);
    // The paragraph above may be in no list, or name one that the document does not have.
    if (above.list == 0 || list == document.lists.end())
        return std::nullopt;
    return list->second.levels[static_cast<size_t>(std::clamp<int>(above.listLevel, 0, 8))];
}

} // namespace

void ShowBulletDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    if (engine.IsReadOnly())
        return;
    const std::optional<S_ListLevel> old = FindLevel(engine);
    const int oldPicture = old ? FindPicture(*old) : 0;
    C_RtfBulletDlg dialog(owner, oldPicture, country);
    if (dialog.DoModal() != IDOK)
        return;
    const int picture = dialog.GetPicture();
    const auto formats = engine.GetParagraphFormats();
    const bool isOneList = std::ranges::all_of(formats, [&](const ParagraphFormatPtr& format) {
        return format->list == formats[0]->list && format->listText == formats[0]->listText;
    });
    // There is nothing to do only if the selection already is in one list. The test of GetList is
    // needed because the old level may come from the paragraph above, and then the list still has
    // to be extended to this one.
    if (picture == oldPicture && !dialog.Restarts() && engine.GetList() && isOneList)
        return;
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    if (picture == kNoBullet || picture == kWithoutNumber) {
        engine.SetList(std::nullopt);
        return;
    }
    S_ListLevel level;
    if (picture == oldPicture) { // the level must be exactly the same, so that the list goes on
        // old has a value here, since oldPicture is 0 without it and no picture has that id.
        level = *old;
    } else if (picture >= kFirstNumber) {
        level.numberKind = kNumberStyles[picture - kFirstNumber].first;
        // The text is two characters, a zero and a period. The zero is made by count, because a
        // string made from a plain literal would end at it.
        level.text = std::u16string(1, u'\0') + u".";
    } else {
        level.text = kBullets[picture - kFirstBullet];
    }
    engine.SetList(level, dialog.Restarts());
}

} // namespace client
