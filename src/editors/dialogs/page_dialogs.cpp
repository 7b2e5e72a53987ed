// Asks for paper, margins and columns of the section with the caret.
#include "editors/dialogs/dialog_kit.h"

#include "resources/texts/pages_and_tables.h"

#include "platform/system/text.h"

#include <algorithm>
#include <cstdlib>

namespace client {

namespace {

constexpr int32_t kWidest = 5587; // in hundredths of a centimetre

// --- Page set-up ----------------------------------------------------------------------------------------------------

enum { kPageTop = 101, kPageBottom, kPageLeft, kPageRight, kHeaderTop, kFooterBottom, kPortrait, kLandscape, kPaper };

// Converts to twips, 1440 to the inch, rounded to the nearest: 8.5 inches give 12240. The rounding
// is meant for sizes that are not negative, as the cast cuts off fractions.
constexpr int32_t Inch(double inches)
{
    return static_cast<int32_t>(inches * 1440 + 0.5);
}
// 210 mm are 11905.5 twips and become 11906.
constexpr int32_t Mm(double millimetres)
{
    return Inch(millimetres / 25.4);
}

// Sizes of paper in portrait.
struct S_Paper
{
    UiText name;
    int32_t width;
    int32_t height;
};
// The index here is also the row in the list of the dialog, and FindPaper returns the first match,
// so the order matters: a page of 8.5 by 11 inches is shown as Letter, not as the later entry of
// the same size. Some entries, such as Ledger, are wider than high without being turned.
constexpr S_Paper kPapers[] = {
    {{u"Letter"}, Inch(8.5), Inch(11)},
    {{u"Tabloid"}, Inch(11), Inch(17)},
    {{u"Ledger"}, Inch(17), Inch(11)},
    {{u"Legal"}, Inch(8.5), Inch(14)},
    {{u"Statement"}, Inch(5.5), Inch(8.5)},
    {{u"Executive"}, Inch(7.25), Inch(10.5)},
    {{u"A3"}, Mm(297), Mm(420)},
    {{u"A4"}, Mm(210), Mm(297)},
    {{u"A5"}, Mm(148), Mm(210)},
    {{u"B4 (JIS)"}, Mm(257), Mm(364)},
    {{u"B5 (JIS)"}, Mm(182), Mm(257)},
    {{u"Folio"}, Inch(8.5), Inch(13)},
    {{u"Quarto"}, Mm(215), Mm(275)},
    {texts::kPaper10x14, Inch(10), Inch(14)},
    {texts::kEnvelope9, Inch(3.875), Inch(8.875)},
    {texts::kEnvelope10, Inch(4.125), Inch(9.5)},
    {texts::kEnvelope11, Inch(4.5), Inch(10.375)},
    {texts::kEnvelope12, Inch(4.75), Inch(11)},
    {texts::kEnvelope14, Inch(5), Inch(11.5)},
    {texts::kCSizeSheet, Inch(17), Inch(22)},
    {texts::kDSizeSheet, Inch(22), Inch(34)},
    {texts::kESizeSheet, Inch(34), Inch(44)},
    {texts::kEnvelopeDL, Mm(110), Mm(220)},
    {texts::kEnvelopeC5, Mm(162), Mm(229)},
    {texts::kEnvelopeC3, Mm(324), Mm(458)},
    {texts::kEnvelopeC4, Mm(229), Mm(324)},
    {texts::kEnvelopeC6, Mm(114), Mm(162)},
    {texts::kEnvelopeC65, Mm(114), Mm(229)},
    {texts::kEnvelopeB5, Mm(176), Mm(250)},
    {texts::kEnvelopeB6, Mm(176), Mm(125)},
    {texts::kEnvelopeItaly, Mm(110), Mm(230)},
    {texts::kEnvelopeMonarch, Inch(3.875), Inch(7.5)},
    {texts::kEnvelopePersonal, Inch(3.625), Inch(6.5)},
    {texts::kUSStdFanfold, Inch(14.875), Inch(11)},
    {texts::kGermanStdFanfold, Inch(8.5), Inch(12)},
    {{u"B4 (ISO)"}, Mm(250), Mm(353)},
    {texts::kJapanesePostcard, Mm(100), Mm(148)},
    {texts::kPaper9x11, Inch(9), Inch(11)},
    {texts::kPaper10x11, Inch(10), Inch(11)},
    {texts::kPaper15x11, Inch(15), Inch(11)},
    {texts::kEnvelopeInvite, Mm(220), Mm(220)},
    {{u"Letter Extra"}, Inch(9.5), Inch(12)},
    {{u"Legal Extra"}, Inch(9.5), Inch(15)},
    {{u"Tabloid Extra"}, Inch(11.69), Inch(18)},
    {{u"A4 Extra"}, Inch(9.27), Inch(12.69)},
    {texts::kLetterTransverse, Inch(8.5), Inch(11)},
    {{u"Super A"}, Mm(227), Mm(356)},
    {{u"Super B"}, Mm(305), Mm(487)},
    {{u"Letter Plus"}, Inch(8.5), Inch(12.69)},
    {{u"A4 Plus"}, Mm(210), Mm(330)},
    {{u"A3 Extra"}, Mm(322), Mm(445)},
    {{u"A5 Extra"}, Mm(174), Mm(235)},
    {{u"B5 (ISO) Extra"}, Mm(201), Mm(276)},
    {{u"A2"}, Mm(420), Mm(594)},
};

constexpr DialogItem kLayoutItems[] = {
    Group(7, 5, 220, 46, texts::kMarginsCm),
    Label(13, 16, 46, texts::kTop),
    Field(kPageTop, 60, 16),
    Arrows(kPageTop),
    Label(13, 33, 46, texts::kBottom),
    Field(kPageBottom, 60, 33),
    Arrows(kPageBottom),
    Label(121, 16, 48, texts::kLeftLabel),
    Field(kPageLeft, 171, 16),
    Arrows(kPageLeft),
    Label(121, 33, 48, texts::kRightLabel),
    Field(kPageRight, 171, 33),
    Arrows(kPageRight),
    Group(7, 56, 220, 29, texts::kHeaderDistancesCm),
    Label(13, 67, 46, texts::kHeaderLabel),
    Field(kHeaderTop, 60, 67),
    Arrows(kHeaderTop),
    Label(121, 67, 48, texts::kFooter),
    Field(kFooterBottom, 171, 67),
    Arrows(kFooterBottom),
    Group(7, 90, 220, 44, texts::kPaper),
    Radio(kPortrait, 13, 101, 80, texts::kPortrait, true),
    Radio(kLandscape, 121, 101, 80, texts::kLandscape),
    Label(13, 115, 46, texts::kPapersize),
    Choices(kPaper, 60, 115, 159, 160),
    OkButton(123, 141),
    CancelButton(177, 141),
};
constexpr DialogTemplate kLayoutDialog{texts::kPageSetupTitle, 0, 234, 162, kLayoutItems};

// The dialog works on its own copy of the section. mSection keeps the former page until OnOK has
// accepted everything, since FindPaper measures the page in it; callers fetch the result through
// GetSection after IDOK.
class C_RtfLayoutDlg : public C_EditorDialog
{
public:
    // A page not marked as landscape counts as such if it is wider than high and matches no paper
    // as it stands. A4 turned, 16838 by 11906 twips, is thus taken as landscape, while 24480 by
    // 15840 matches Ledger and stays as it is.
    C_RtfLayoutDlg(HWND owner, const S_SectionFormat& section, DialogCountry country)
        : C_EditorDialog(kLayoutDialog, owner, country,
                         {{kPageTop, 0, kWidest},
                          {kPageBottom, 0, kWidest},
                          {kPageLeft, 0, kWidest},
                          {kPageRight, 0, kWidest},
                          {kHeaderTop, 0, kWidest},
                          {kFooterBottom, 0, kWidest}})
        , mSection(section)
    {
        // Some programs do not say that a page is in landscape.
        mSection.landscape |= section.pageWidth > section.pageHeight && FindPaper() < 0;
    }

    const S_SectionFormat& GetSection() const { return mSection; }

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        for (const auto& [field, member] : kMeasures)
            SetMeasure(field, mSection.*member);
        CheckDlgButton(mSection.landscape ? kLandscape : kPortrait, TRUE);
        // The rows are added in table order, because OnOK uses the row as an index into kPapers.
        for (const S_Paper& paper : kPapers)
            Ask(kPaper, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(paper.name.ForThread()));
        // A size that matches no paper gives -1, and then no row is chosen.
        SetChoice(kPaper, FindPaper());
        return TRUE;
    }

    void OnOK() override
    {
        S_SectionFormat section = mSection;
        // Stops at the first field that is refused; mSection is still untouched then.
        for (const auto& [field, member] : kMeasures) {
            if (!TakeMeasure(field, section.*member))
                return;
        }
        section.landscape = IsChecked(kLandscape);
        // Starts from the former size, so that a page of no listed size survives: the choice and
        // FindPaper are then both -1.
        int32_t width = mSection.pageWidth;
        int32_t height = mSection.pageHeight;
        const int chosen = GetChoice(kPaper);
        if (chosen != FindPaper()) { // the same paper keeps its size, which may differ by a millimetre
            width = kPapers[chosen].width;
            height = kPapers[chosen].height;
            // The table holds unturned sizes, so landscape exchanges the sides: A4 becomes 16838
            // by 11906.
            if (section.landscape)
                std::swap(width, height);
        } else if (section.landscape != mSection.landscape) {
            // The paper is the same but was turned, so its exact sides are exchanged rather than
            // taken from the table.
            std::swap(width, height);
        }
        // 567 twips are about 1 cm.
        constexpr int32_t kNarrowest = 567; // of the text between the margins
        // Uses the new width, after any turn. On upright A4 the left and right margins together
        // may take up to 11906 - 567 = 11339 twips, or 20 cm, which is also the figure in the
        // message.
        if (section.left + section.right + kNarrowest > width) {
            ComplainAboutMargins(kPageLeft, width - kNarrowest);
            return;
        }
        // The distances of header and footer are not part of this sum.
        if (section.top + section.bottom + kNarrowest > height) {
            ComplainAboutMargins(kPageTop, height - kNarrowest);
            return;
        }
        section.pageWidth = width;
        section.pageHeight = height;
        // Comes last, as FindPaper above had to see the former page.
        mSection = section;
        EndDialog(IDOK);
    }

private:
    // Pairs each field with its member, so that filling and reading the dialog cannot get out of
    // step. The order also decides which wrong field is refused first.
    static constexpr std::pair<int, int32_t S_SectionFormat::*> kMeasures[] = {
        {kPageLeft, &S_SectionFormat::left},       {kPageRight, &S_SectionFormat::right},
        {kPageTop, &S_SectionFormat::top},         {kPageBottom, &S_SectionFormat::bottom},
        {kHeaderTop, &S_SectionFormat::headerTop}, {kFooterBottom, &S_SectionFormat::footerBottom}};

    // Returns the paper of that size, also turned for landscape; -1: none.
    int FindPaper() const
    {
        // In twips, a little over half a millimetre. Both sides must differ by less than this, so
        // sizes that were rounded in another way still match.
        constexpr int32_t kClose = 30;
        // A landscape page is turned back before the comparison: 16838 by 11906 is looked up as
        // 11906 by 16838.
        const int32_t width = mSection.landscape ? mSection.pageHeight : mSection.pageWidth;
        const int32_t height = mSection.landscape ? mSection.pageWidth : mSection.pageHeight;
        const auto found = std::ranges::find_if(kPapers, [&](const S_Paper& paper) {
            return std::abs(paper.width - width) < kClose && std::abs(paper.height - height) < kClose;
        });
        return found == std::end(kPapers) ? -1 : static_cast<int>(found - kPapers);
    }

    void ComplainAboutMargins(int field, int32_t most)
    {
        // The text must contain %1: without it find returns npos and replace throws. `most` is in
        // twips and is shown in centimetres.
        std::u16string text = texts::kMarginsTooWide.ForThread();
        Complain(field, text.replace(text.find(u"%1"), 2, FormatMeasure(TwipsToCm(most), GetCountry())));
    }

    S_SectionFormat mSection;
};

// --- Columns --------------------------------------------------------------------------------------------------------

enum { kCount = 101, kGap };

constexpr DialogItem kColumnItems[] = {
    Label(7, 7, 92, texts::kNumberOfColumns),
    Field(kCount, 101, 7),
    Arrows(kCount),
    Label(7, 25, 92, texts::kSpacingCm),
    Field(kGap, 101, 25),
    Arrows(kGap),
    OkButton(45, 46),
    CancelButton(99, 46),
};
constexpr DialogTemplate kColumnDialog{texts::kColumnsTitle, 0, 156, 67, kColumnItems};

// mSection refers to the section of the caller, and OnOK writes the fields straight into it. The
// caller therefore passes a copy that outlives the dialog and uses it only after IDOK.
class C_RtfColumnsDlg : public C_EditorDialog
{
public:
    C_RtfColumnsDlg(HWND owner, S_SectionFormat& section, DialogCountry country)
        : C_EditorDialog(kColumnDialog, owner, country, {{kCount, 1, 12, MeasureUnit::Count}, {kGap, 0, kWidest}})
        , mSection(section)
    {
    }

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        SetMeasure(kCount, mSection.columns);
        SetMeasure(kGap, mSection.columnGap);
        return TRUE;
    }

    void OnOK() override
    {
        const std::pair former(mSection.columns, mSection.columnGap);
        if (!TakeMeasure(kCount, mSection.columns) || !TakeMeasure(kGap, mSection.columnGap))
            return;
        if (former != std::pair(mSection.columns, mSection.columnGap))
            mSection.columnShares.clear(); // the columns are equally wide again
        EndDialog(IDOK);
    }

private:
    S_SectionFormat& mSection;
};

// Both dialogs end here. An unchanged section makes no edit step.
void Apply(C_RichTextEngine& engine, const S_SectionFormat& section)
{
    if (section == engine.GetSection())
        return;
    // A named local, so the step lasts until SetSection has returned.
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    engine.SetSection(section);
}

} // namespace

void ShowLayoutDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    if (engine.IsReadOnly())
        return;
    C_RtfLayoutDlg dialog(owner, engine.GetSection(), country);
    if (dialog.DoModal() == IDOK)
        Apply(engine, dialog.GetSection());
}

void ShowColumnsDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    if (engine.IsReadOnly())
        return;
    // The dialog writes into this copy; after Cancel it is dropped and the text keeps its section.
    S_SectionFormat section = engine.GetSection();
    if (C_RtfColumnsDlg(owner, section, country).DoModal() == IDOK)
        Apply(engine, section);
}

} // namespace client
