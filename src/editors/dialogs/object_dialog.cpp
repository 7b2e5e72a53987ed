// How a picture, a text box or a shape looks.
#include "editors/dialogs/dialog_kit.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <limits>

namespace client {

namespace {

enum {
    kHeight = 101,
    kWidth,
    kKeepsRatio,
    kFill,
    kChooseFill,
    kTransparent,
    kLineColour,
    kChooseLine,
    kLineStyle,
    kWeight,
    kOrder,
};

constexpr DialogText kPictureTitle = {u"Format Picture", u"Grafik formatieren", u"Format de l'image",
                                      u"Formato immagine", u"Formato de imagen"};
constexpr DialogText kTextBoxTitle = {u"Format Text Box", u"Textfeld formatieren", u"Format de la zone de texte",
                                      u"Formato casella di testo", u"Formato de cuadro de texto"};
constexpr DialogText kShapeTitle = {u"Format AutoShape", u"Form formatieren", u"Format de la forme", u"Formato forma",
                                    u"Formato de autoforma"};

constexpr DialogText kHeightText = {u"&Height (cm):", u"&H\u00F6he (cm):", u"&Hauteur (cm) :", u"&Altezza (cm):",
                                    u"&Alto (cm):"};
constexpr DialogText kWidthText = {u"Wi&dth (cm):", u"&Breite (cm):", u"&Largeur (cm) :", u"&Larghezza (cm):",
                                   u"A&ncho (cm):"};
constexpr DialogText kRatioText = {u"Lock &aspect ratio", u"&Seitenverh\u00E4ltnis beibehalten",
                                   u"Conserver les &proportions", u"&Mantieni proporzioni", u"&Mantener proporciones"};

constexpr DialogItem kPictureItems[] = {
    Label(7, 7, 70, kHeightText),
    Field(kHeight, 79, 7, 56),
    Arrows(kHeight),
    Label(7, 25, 70, kWidthText),
    Field(kWidth, 79, 25, 56),
    Arrows(kWidth),
    Check(kKeepsRatio, 7, 44, 146, kRatioText),
    OkButton(49, 62),
    CancelButton(103, 62),
};
constexpr DialogTemplate kPictureDialog{kPictureTitle, 0, 160, 83, kPictureItems};

constexpr DialogItem kShapeItems[] = {
    Group(7, 5, 220, 31, {u"Fill", u"F\u00FCllung", u"Remplissage", u"Riempimento", u"Relleno"}),
    Label(13, 16, 44, {u"&Color:", u"&Farbe:", u"&Couleur :", u"&Colore:", u"&Color:"}),
    Control(kFill, WC_STATIC, SS_OWNERDRAW | WS_BORDER, 59, 16, 56, 13),
    Button(kChooseFill, 118, 15, 18, {u"..."}),
    Check(kTransparent, 142, 17, 80,
          {u"&Transparency", u"&Durchsichtig", u"&Transparent", u"&Trasparente", u"&Transparente"}),
    Group(7, 41, 220, 50, {u"Line", u"Linie", u"Ligne", u"Linea", u"L\u00EDnea"}),
    Label(13, 52, 44, {u"C&olor:", u"F&arbe:", u"C&ouleur :", u"C&olore:", u"C&olor:"}),
    Control(kLineColour, WC_STATIC, SS_OWNERDRAW | WS_BORDER, 59, 52, 56, 13),
    Button(kChooseLine, 118, 51, 18, {u"..."}),
    Label(13, 71, 44, {u"&Style:", u"A&rt:", u"&Style :", u"&Stile:", u"&Estilo:"}),
    Choices(kLineStyle, 59, 71, 75, 60),
    Label(142, 52, 78, {u"&Weight (pt):", u"Stär&ke (pt):", u"\u00C9p&aisseur (pt) :", u"S&pessore (pt):",
                        u"&Grosor (pt):"}),
    Field(kWeight, 142, 71),
    Arrows(kWeight),
    Group(7, 96, 220, 50, {u"Size", u"Gr\u00F6\u00DFe", u"Taille", u"Dimensioni", u"Tama\u00F1o"}),
    Label(13, 107, 52, kHeightText),
    Field(kHeight, 67, 107),
    Arrows(kHeight),
    Label(121, 107, 56, kWidthText),
    Field(kWidth, 178, 107, 44),
    Arrows(kWidth),
    Check(kKeepsRatio, 13, 128, 150, kRatioText),
    Label(13, 153, 52, {u"&Z-Order:", u"&Z-Folge:", u"Ordre &Z :", u"Ordine &Z:", u"Orden &Z:"}),
    Field(kOrder, 67, 153),
    Arrows(kOrder),
    OkButton(123, 173),
    CancelButton(177, 173),
};
constexpr DialogTemplate kShapeDialog{kShapeTitle, 0, 234, 194, kShapeItems};

constexpr DialogText kLineStyles[] = {{u""},
                                      {u" \u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014 "},
                                      {u" \u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7"
                                       u"\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7 "}};

constexpr int32_t kLargest = 5587;  // hundredths of a centimetre
constexpr int32_t kHeaviest = 6336; // quarters of points

class C_RtfDrawingObjParamsDlg : public C_EditorDialog
{
public:
    C_RtfDrawingObjParamsDlg(HWND owner, const S_TextObject& shown, DialogCountry country)
        : C_EditorDialog(shown.kind == S_TextObject::Picture ? kPictureDialog : kShapeDialog, owner, country,
                         Measures(shown.kind == S_TextObject::Picture))
        , object(shown)
        , mIsPicture(shown.kind == S_TextObject::Picture)
        , mIsLine(!mIsPicture && shown.shape == S_TextObject::Line)
    {
    }

    S_TextObject object;

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        SetMeasure(kHeight, object.height);
        SetMeasure(kWidth, object.width);
        TakeRatio();
        CheckDlgButton(kKeepsRatio, mRatio > 0 && !mIsLine);
        if (mIsPicture)
            return TRUE;
        SetWindowText((object.shape == S_TextObject::TextBox ? kTextBoxTitle : kShapeTitle).ForThread());
        CheckDlgButton(kTransparent, object.fill == kAutomaticColour);
        // A line without a line would be nothing.
        FillChoices(kLineStyle, std::span(kLineStyles).subspan(mIsLine), object.lineStyle - mIsLine);
        SetMeasure(kWeight, object.lineWidth);
        SetMeasure(kOrder, object.order);
        EnableFields();
        return TRUE;
    }

    void OnStepped(int field) override { Follow(field); }

    void OnItem(int id, UINT code) override
    {
        if (code == EN_KILLFOCUS)
            Follow(id);
        if (id == kKeepsRatio && code == BN_CLICKED && IsChecked(kKeepsRatio))
            TakeRatio();
        if (id == kLineStyle && code == CBN_SELCHANGE)
            EnableFields();
        if (code != BN_CLICKED)
            return;
        if (id == kChooseFill && ChooseColour(object.fill, RGB(255, 255, 255)))
            CheckDlgButton(kTransparent, FALSE);
        if (id == kChooseLine)
            ChooseColour(object.lineColour, RGB(0, 0, 0));
        for (const int colour : {kFill, kLineColour})
            platform::InvalidateRect(Item(colour), nullptr, TRUE);
    }

    void OnDrawItem(int id, DRAWITEMSTRUCT* item) override
    {
        DrawColour(item, id == kFill ? object.fill : object.lineColour);
    }

    void OnOK() override
    {
        Follow(platform::GetDlgCtrlID(platform::GetFocus())); // Enter leaves no field
        S_TextObject changed = object;
        if (!mIsPicture) {
            changed.lineStyle = static_cast<S_TextObject::LineStyle>(std::max(GetChoice(kLineStyle), 0) + mIsLine);
            if (changed.lineStyle != S_TextObject::NoLine && !TakeMeasure(kWeight, changed.lineWidth))
                return;
            if (IsChecked(kTransparent))
                changed.fill = kAutomaticColour;
            else if (changed.fill == kAutomaticColour)
                changed.fill = 0xFFFFFF;
        }
        if (!TakeMeasure(kHeight, changed.height) || !TakeMeasure(kWidth, changed.width) ||
            (!mIsPicture && !TakeMeasure(kOrder, changed.order)))
            return;
        changed.width = std::max(changed.width, 1);
        changed.height = std::max(changed.height, 1);
        object = changed;
        EndDialog(IDOK);
    }

private:
    static std::vector<S_Measure> Measures(bool isPicture)
    {
        std::vector<S_Measure> measures = {{kHeight, 0, kLargest}, {kWidth, 0, kLargest}};
        if (!isPicture) {
            measures.push_back({kWeight, 0, kHeaviest, MeasureUnit::Points});
            measures.push_back({kOrder, 0, std::numeric_limits<int32_t>::max(), MeasureUnit::Count});
        }
        return measures;
    }

    void EnableFields()
    {
        const int style = GetChoice(kLineStyle) + mIsLine;
        Enable(kChooseFill, !mIsLine);
        Enable(kTransparent, object.shape == S_TextObject::TextBox);
        Enable(kChooseLine, style != S_TextObject::NoLine);
        Enable(kWeight, style == S_TextObject::Solid);
    }

    void TakeRatio()
    {
        const int32_t high = PeekMeasure(kHeight).value_or(0);
        const int32_t wide = PeekMeasure(kWidth).value_or(0);
        mRatio = high > 0 && wide > 0 ? static_cast<double>(wide) / high : 0;
        Enable(kKeepsRatio, !mIsLine && mRatio > 0);
    }

    // The other length goes along.
    void Follow(int field)
    {
        if ((field != kHeight && field != kWidth) || !IsChecked(kKeepsRatio) || mRatio <= 0)
            return;
        const std::optional<int32_t> value = PeekMeasure(field);
        const int other = field == kHeight ? kWidth : kHeight;
        const std::optional<int32_t> former = PeekMeasure(other);
        if (!value || *value <= 0)
            return;
        const auto next = static_cast<int32_t>(field == kHeight ? *value * mRatio : *value / mRatio);
        if (!former || std::abs(*former - next) > 6) // else it is rounded already
            SetMeasure(other, next);
    }

    const bool mIsPicture;
    const bool mIsLine;
    double mRatio = 0; // width by height
};

} // namespace

std::optional<TextPlace> FindDrawingObject(const C_RichTextEngine& engine)
{
    const TextPlace place = engine.GetSelection().begin;
    for (const TextPlace candidate : {place, place - 1}) {
        const S_TextObject* object = candidate < 0 ? nullptr : engine.GetObject(candidate);
        if (object && (object->kind == S_TextObject::Picture || object->kind == S_TextObject::Shape))
            return candidate;
    }
    return std::nullopt;
}

void ShowDrawingObjectDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    const auto place = FindDrawingObject(engine);
    if (engine.IsReadOnly() || !place)
        return;
    const S_TextObject former = *engine.GetObject(*place);
    C_RtfDrawingObjParamsDlg dialog(owner, former, country);
    if (dialog.DoModal() == IDOK && !(dialog.object == former))
        engine.ReplaceObject(*place, dialog.object);
}

} // namespace client
