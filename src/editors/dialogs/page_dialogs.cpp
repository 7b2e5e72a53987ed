// Paper, margins and columns of the section with the caret.
#include "editors/dialogs/dialog_kit.h"

#include "platform/system/text.h"

#include <algorithm>
#include <cstdlib>

namespace client {

namespace {

constexpr int32_t kWidest = 5587; // hundredths of a centimetre

// --- Page set-up ----------------------------------------------------------------------------------------------------

enum { kTop = 101, kBottom, kLeft, kRight, kHeaderTop, kFooterBottom, kPortrait, kLandscape, kPaper };

constexpr int32_t Inch(double inches)
{
    return static_cast<int32_t>(inches * 1440 + 0.5);
}
constexpr int32_t Mm(double millimetres)
{
    return Inch(millimetres / 25.4);
}

// In portrait.
struct S_Paper
{
    DialogText name;
    int32_t width;
    int32_t height;
};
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
    {{u"10x14 inch", u"10x14 Zoll", u"10x14 pouces", u"10x14 pollici", u"10x14 pulgadas"}, Inch(10), Inch(14)},
    {{u"Envelope #9", u"Umschlag #9", u"Enveloppe n\u00BA 9", u"Busta n. 9", u"Sobre n.\u00BA 9"},
     Inch(3.875),
     Inch(8.875)},
    {{u"Envelope #10", u"Umschlag #10", u"Enveloppe n\u00BA 10", u"Busta n. 10", u"Sobre n.\u00BA 10"},
     Inch(4.125),
     Inch(9.5)},
    {{u"Envelope #11", u"Umschlag #11", u"Enveloppe n\u00BA 11", u"Busta n. 11", u"Sobre n.\u00BA 11"},
     Inch(4.5),
     Inch(10.375)},
    {{u"Envelope #12", u"Umschlag #12", u"Enveloppe n\u00BA 12", u"Busta n. 12", u"Sobre n.\u00BA 12"},
     Inch(4.75),
     Inch(11)},
    {{u"Envelope #14", u"Umschlag #14", u"Enveloppe n\u00BA 14", u"Busta n. 14", u"Sobre n.\u00BA 14"},
     Inch(5),
     Inch(11.5)},
    {{u"C size sheet", u"Blatt C", u"Feuille C", u"Foglio C", u"Hoja C"}, Inch(17), Inch(22)},
    {{u"D size sheet", u"Blatt D", u"Feuille D", u"Foglio D", u"Hoja D"}, Inch(22), Inch(34)},
    {{u"E size sheet", u"Blatt E", u"Feuille E", u"Foglio E", u"Hoja E"}, Inch(34), Inch(44)},
    {{u"Envelope DL", u"Umschlag DL", u"Enveloppe DL", u"Busta DL", u"Sobre DL"}, Mm(110), Mm(220)},
    {{u"Envelope C5", u"Umschlag C5", u"Enveloppe C5", u"Busta C5", u"Sobre C5"}, Mm(162), Mm(229)},
    {{u"Envelope C3", u"Umschlag C3", u"Enveloppe C3", u"Busta C3", u"Sobre C3"}, Mm(324), Mm(458)},
    {{u"Envelope C4", u"Umschlag C4", u"Enveloppe C4", u"Busta C4", u"Sobre C4"}, Mm(229), Mm(324)},
    {{u"Envelope C6", u"Umschlag C6", u"Enveloppe C6", u"Busta C6", u"Sobre C6"}, Mm(114), Mm(162)},
    {{u"Envelope C65", u"Umschlag C65", u"Enveloppe C65", u"Busta C65", u"Sobre C65"}, Mm(114), Mm(229)},
    {{u"Envelope B5", u"Umschlag B5", u"Enveloppe B5", u"Busta B5", u"Sobre B5"}, Mm(176), Mm(250)},
    {{u"Envelope B6", u"Umschlag B6", u"Enveloppe B6", u"Busta B6", u"Sobre B6"}, Mm(176), Mm(125)},
    {{u"Envelope Italy", u"Umschlag Italien", u"Enveloppe Italie", u"Busta Italia", u"Sobre Italia"}, Mm(110), Mm(230)},
    {{u"Envelope Monarch", u"Umschlag Monarch", u"Enveloppe Monarch", u"Busta Monarch", u"Sobre Monarch"},
     Inch(3.875),
     Inch(7.5)},
    {{u"Envelope Personal", u"Umschlag Personal", u"Enveloppe personnelle", u"Busta personale", u"Sobre personal"},
     Inch(3.625),
     Inch(6.5)},
    {{u"US Std Fanfold", u"US Std Endlos", u"US Std en continu", u"US Std continuo", u"US Std continuo"},
     Inch(14.875),
     Inch(11)},
    {{u"German Std Fanfold", u"Deutsch Std Endlos", u"Allemand Std en continu", u"Tedesco Std continuo",
      u"Alem\u00E1n Std continuo"},
     Inch(8.5),
     Inch(12)},
    {{u"B4 (ISO)"}, Mm(250), Mm(353)},
    {{u"Japanese Postcard", u"Japanische Postkarte", u"Carte postale japonaise", u"Cartolina giapponese",
      u"Postal japonesa"},
     Mm(100),
     Mm(148)},
    {{u"9x11 inch", u"9x11 Zoll", u"9x11 pouces", u"9x11 pollici", u"9x11 pulgadas"}, Inch(9), Inch(11)},
    {{u"10x11 inch", u"10x11 Zoll", u"10x11 pouces", u"10x11 pollici", u"10x11 pulgadas"}, Inch(10), Inch(11)},
    {{u"15x11 inch", u"15x11 Zoll", u"15x11 pouces", u"15x11 pollici", u"15x11 pulgadas"}, Inch(15), Inch(11)},
    {{u"Envelope Invite", u"Umschlag Einladung", u"Enveloppe invitation", u"Busta invito", u"Sobre invitaci\u00F3n"},
     Mm(220),
     Mm(220)},
    {{u"Letter Extra"}, Inch(9.5), Inch(12)},
    {{u"Legal Extra"}, Inch(9.5), Inch(15)},
    {{u"Tabloid Extra"}, Inch(11.69), Inch(18)},
    {{u"A4 Extra"}, Inch(9.27), Inch(12.69)},
    {{u"Letter Transverse", u"Letter quer", u"Letter horizontal", u"Letter trasversale", u"Letter transversal"},
     Inch(8.5),
     Inch(11)},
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
    Group(7, 5, 220, 46,
          {u"Margins (cm)", u"R\u00E4nder (cm)", u"Marges (cm)", u"Margini (cm)", u"M\u00E1rgenes (cm)"}),
    Label(13, 16, 46, {u"&Top:", u"&Oben:", u"&Haut :", u"&Superiore:", u"&Superior:"}),
    Field(kTop, 60, 16),
    Arrows(kTop),
    Label(13, 33, 46, {u"&Bottom:", u"&Unten:", u"&Bas :", u"&Inferiore:", u"&Inferior:"}),
    Field(kBottom, 60, 33),
    Arrows(kBottom),
    Label(121, 16, 48, {u"&Left:", u"&Links:", u"&Gauche :", u"Si&nistro:", u"I&zquierdo:"}),
    Field(kLeft, 171, 16),
    Arrows(kLeft),
    Label(121, 33, 48, {u"&Right:", u"&Rechts:", u"&Droite :", u"&Destro:", u"&Derecho:"}),
    Field(kRight, 171, 33),
    Arrows(kRight),
    Group(7, 56, 220, 29,
          {u"Headers and footers, from edge (cm)", u"Kopf- und Fu\u00DFzeile, Abstand vom Rand (cm)",
           u"En-t\u00EAtes et pieds de page, \u00E0 partir du bord (cm)",
           u"Intestazioni e pi\u00E8 di pagina, dal bordo (cm)",
           u"Encabezados y pies de p\u00E1gina, desde el borde (cm)"}),
    Label(13, 67, 46, {u"&Header:", u"&Kopfzeile:", u"&En-t\u00EAte :", u"In&testazione:", u"&Encabezado:"}),
    Field(kHeaderTop, 60, 67),
    Arrows(kHeaderTop),
    Label(121, 67, 48,
          {u"&Footer:", u"&Fu\u00DFzeile:", u"&Pied de page :", u"&Pi\u00E8 di pagina:", u"&Pie de p\u00E1gina:"}),
    Field(kFooterBottom, 171, 67),
    Arrows(kFooterBottom),
    Group(7, 90, 220, 44, {u"Paper", u"Papier", u"Papier", u"Carta", u"Papel"}),
    Radio(kPortrait, 13, 101, 80, {u"P&ortrait", u"&Hochformat", u"P&ortrait", u"&Verticale", u"&Vertical"}, true),
    Radio(kLandscape, 121, 101, 80, {u"L&andscape", u"&Querformat", u"P&aysage", u"&Orizzontale", u"&Horizontal"}),
    Label(13, 115, 46, {u"&Papersize:", u"For&mat:", u"&Format :", u"&Formato:", u"&Tama\u00F1o:"}),
    Choices(kPaper, 60, 115, 159, 160),
    OkButton(123, 141),
    CancelButton(177, 141),
};
constexpr DialogTemplate kLayoutDialog{
    {u"Page Setup", u"Seite einrichten", u"Mise en page", u"Imposta pagina", u"Configurar p\u00E1gina"},
    0,
    234,
    162,
    kLayoutItems};

class C_RtfLayoutDlg : public C_EditorDialog
{
public:
    C_RtfLayoutDlg(HWND owner, const S_SectionFormat& section, DialogCountry country)
        : C_EditorDialog(kLayoutDialog, owner, country,
                         {{kTop, 0, kWidest},
                          {kBottom, 0, kWidest},
                          {kLeft, 0, kWidest},
                          {kRight, 0, kWidest},
                          {kHeaderTop, 0, kWidest},
                          {kFooterBottom, 0, kWidest}})
        , mSection(section)
    {
    }

    const S_SectionFormat& GetSection() const { return mSection; }

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        for (const auto& [field, member] : kMeasures)
            SetMeasure(field, mSection.*member);
        CheckDlgButton(mSection.landscape ? kLandscape : kPortrait, TRUE);
        for (const S_Paper& paper : kPapers)
            Ask(kPaper, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(paper.name.ForThread()));
        SetChoice(kPaper, FindPaper());
        return TRUE;
    }

    void OnOK() override
    {
        S_SectionFormat section = mSection;
        for (const auto& [field, member] : kMeasures) {
            if (!TakeMeasure(field, section.*member))
                return;
        }
        section.landscape = IsChecked(kLandscape);
        int32_t width = mSection.pageWidth;
        int32_t height = mSection.pageHeight;
        const int chosen = GetChoice(kPaper);
        if (chosen != FindPaper()) { // else it may be a millimetre larger than ours
            width = kPapers[chosen].width;
            height = kPapers[chosen].height;
            if (section.landscape)
                std::swap(width, height);
        } else if (section.landscape != mSection.landscape) {
            std::swap(width, height);
        }
        constexpr int32_t kNarrowest = 567; // of a text
        if (section.left + section.right + kNarrowest > width) {
            ComplainAboutMargins(kLeft, width - kNarrowest);
            return;
        }
        if (section.top + section.bottom + kNarrowest > height) {
            ComplainAboutMargins(kTop, height - kNarrowest);
            return;
        }
        section.pageWidth = width;
        section.pageHeight = height;
        mSection = section;
        EndDialog(IDOK);
    }

private:
    static constexpr std::pair<int, int32_t S_SectionFormat::*> kMeasures[] = {
        {kLeft, &S_SectionFormat::left},
        {kRight, &S_SectionFormat::right},
        {kTop, &S_SectionFormat::top},
        {kBottom, &S_SectionFormat::bottom},
        {kHeaderTop, &S_SectionFormat::headerTop},
        {kFooterBottom, &S_SectionFormat::footerBottom}};

    // The one of that size, turned for landscape; -1: none.
    int FindPaper() const
    {
        constexpr int32_t kClose = 30;
        const int32_t width = mSection.landscape ? mSection.pageHeight : mSection.pageWidth;
        const int32_t height = mSection.landscape ? mSection.pageWidth : mSection.pageHeight;
        const auto found = std::ranges::find_if(kPapers, [&](const S_Paper& paper) {
            return std::abs(paper.width - width) < kClose && std::abs(paper.height - height) < kClose;
        });
        return found == std::end(kPapers) ? -1 : static_cast<int>(found - kPapers);
    }

    void ComplainAboutMargins(int field, int32_t most)
    {
        constexpr DialogText kTooWide = {
            u"The margins leave no room for text. Together they may have %1 cm.",
            u"Die R\u00E4nder lassen keinen Platz f\u00FCr Text. Zusammen d\u00FCrfen sie %1 cm haben.",
            u"Les marges ne laissent pas de place au texte. Ensemble, elles peuvent mesurer %1 cm.",
            u"I margini non lasciano spazio al testo. Insieme possono misurare %1 cm.",
            u"Los m\u00E1rgenes no dejan sitio para el texto. Juntos pueden medir %1 cm."};
        std::u16string text = kTooWide.ForThread();
        Complain(field, text.replace(text.find(u"%1"), 2, FormatMeasure(TwipsToCm(most), GetCountry())));
    }

    S_SectionFormat mSection;
};

// --- Columns --------------------------------------------------------------------------------------------------------

enum { kCount = 101, kGap };

constexpr DialogItem kColumnItems[] = {
    Label(7, 7, 92,
          {u"&Number of Columns:", u"&Anzahl der Spalten:", u"&Nombre de colonnes :", u"&Numero di colonne:",
           u"&N\u00FAmero de columnas:"}),
    Field(kCount, 101, 7),
    Arrows(kCount),
    Label(7, 25, 92,
          {u"&Spacing (cm):", u"A&bstand (cm):", u"&Espacement (cm) :", u"&Spaziatura (cm):", u"&Espaciado (cm):"}),
    Field(kGap, 101, 25),
    Arrows(kGap),
    OkButton(45, 46),
    CancelButton(99, 46),
};
constexpr DialogTemplate kColumnDialog{
    {u"Columns", u"Spalten", u"Colonnes", u"Colonne", u"Columnas"}, 0, 156, 67, kColumnItems};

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
            mSection.columnShares.clear(); // equal ones again
        EndDialog(IDOK);
    }

private:
    S_SectionFormat& mSection;
};

void Apply(C_RichTextEngine& engine, const S_SectionFormat& section)
{
    if (section == engine.GetSection())
        return;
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
    S_SectionFormat section = engine.GetSection();
    if (C_RtfColumnsDlg(owner, section, country).DoModal() == IDOK)
        Apply(engine, section);
}

} // namespace client
