// Asks how a picture, a text box or a shape looks.
#include "editors/dialogs/dialog_kit.h"

#include "resources/texts/editor_dialogs.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <limits>

namespace client {

namespace {

// Both templates use the ids for height, width and the ratio box, so the same code serves pictures
// and shapes.
enum {
    kObjectHeight = 101,
    kObjectWidth,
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

constexpr DialogItem kPictureItems[] = {
    Label(7, 7, 70, texts::kHeightCm),
    Field(kObjectHeight, 79, 7, 56),
    Arrows(kObjectHeight),
    Label(7, 25, 70, texts::kWidthCm),
    Field(kObjectWidth, 79, 25, 56),
    Arrows(kObjectWidth),
    Check(kKeepsRatio, 7, 44, 146, texts::kLockAspectRatio),
    OkButton(49, 62),
    CancelButton(103, 62),
};
constexpr DialogTemplate kPictureDialog{texts::kFormatPicture, 0, 160, 83, kPictureItems};

constexpr DialogItem kShapeItems[] = {
    Group(7, 5, 220, 31, texts::kFillTitle),
    Label(13, 16, 44, texts::kFillColorLabel),
    Control(kFill, WC_STATIC, SS_OWNERDRAW | WS_BORDER, 59, 16, 56, 13),
    Button(kChooseFill, 118, 15, 18, {u"..."}),
    Check(kTransparent, 142, 17, 80, texts::kTransparency),
    Group(7, 41, 220, 50, texts::kDrawnLine),
    Label(13, 52, 44, texts::kLineColorLabel),
    Control(kLineColour, WC_STATIC, SS_OWNERDRAW | WS_BORDER, 59, 52, 56, 13),
    Button(kChooseLine, 118, 51, 18, {u"..."}),
    Label(13, 71, 44, texts::kLineStyleLabel),
    Choices(kLineStyle, 59, 71, 75, 60),
    Label(142, 52, 78, texts::kWeightPt),
    Field(kWeight, 142, 71),
    Arrows(kWeight),
    Group(7, 96, 220, 50, texts::kSizeTitle),
    Label(13, 107, 52, texts::kHeightCm),
    Field(kObjectHeight, 67, 107),
    Arrows(kObjectHeight),
    Label(121, 107, 56, texts::kWidthCm),
    Field(kObjectWidth, 178, 107, 44),
    Arrows(kObjectWidth),
    Check(kKeepsRatio, 13, 128, 150, texts::kLockAspectRatio),
    Label(13, 153, 52, texts::kZOrder),
    Field(kOrder, 67, 153),
    Arrows(kOrder),
    OkButton(123, 173),
    CancelButton(177, 173),
};
constexpr DialogTemplate kShapeDialog{texts::kFormatAutoShape, 0, 234, 194, kShapeItems};

// The index of an entry is cast to S_TextObject::LineStyle, so the order must match that enum.
// Lines are offered the list without its first entry, and mIsLine makes up for the shift.
constexpr UiText kLineStyles[] = {{u""},
                                  {u" \u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014 "},
                                  {u" \u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7"
                                   u"\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7\u00B7 "}};

constexpr int32_t kLargest = 5587;  // in hundredths of a centimetre
constexpr int32_t kHeaviest = 6336; // in quarters of points

// The dialog edits `object`, a copy of what is shown. Picked colours go into it at once because
// the colour boxes are painted from it, whereas the other fields are read in OnOK. After Cancel it
// may thus hold a new colour, so a caller may use it only after IDOK.
class C_RtfDrawingObjParamsDlg : public C_EditorDialog
{
public:
    // The base is built before mIsPicture has a value, so its arguments test shown.kind
    // themselves. mIsLine reads mIsPicture, which must therefore stay declared before it.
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
        SetMeasure(kObjectHeight, object.height);
        SetMeasure(kObjectWidth, object.width);
        // Reads the two fields, so it has to follow their SetMeasure calls.
        TakeRatio();
        CheckDlgButton(kKeepsRatio, mRatio > 0 && !mIsLine);
        if (mIsPicture)
            return TRUE;
        SetWindowText(
            (object.shape == S_TextObject::TextBox ? texts::kFormatTextBox : texts::kFormatAutoShape).ForThread());
        CheckDlgButton(kTransparent, object.fill == kAutomaticColour);
        // A line must have a line style, or it would be invisible.
        FillChoices(kLineStyle, std::span(kLineStyles).subspan(mIsLine), object.lineStyle - mIsLine);
        SetMeasure(kWeight, object.lineWidth);
        SetMeasure(kOrder, object.order);
        EnableFields();
        return TRUE;
    }

    void OnStepped(int field) override { Follow(field); }

    void OnItem(int id, UINT code) override
    {
        // Waits until the user leaves the field; following each keystroke would scale the other
        // length to half-typed numbers.
        if (code == EN_KILLFOCUS)
            Follow(id);
        // Ticking the box again adopts the present proportions, which the user may have changed
        // while it was clear.
        if (id == kKeepsRatio && code == BN_CLICKED && IsChecked(kKeepsRatio))
            TakeRatio();
        // An object with an order of 0 or more may not be moved below 0. An empty optional also
        // compares as less than 0, so a field without a readable number gets 0 too.
        if (id == kOrder && code == EN_CHANGE && object.order >= 0 && PeekMeasure(kOrder) < 0)
            SetMeasure(kOrder, 0);
        if (id == kLineStyle && code == CBN_SELCHANGE)
            EnableFields();
        if (code != BN_CLICKED)
            return;
        // A picked colour means that the object is filled, so the box for transparency is cleared.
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
        Follow(platform::GetDlgCtrlID(platform::GetFocus())); // the Enter key does not leave the field
        // The fields are read into a copy, so that a refused one leaves `object` as it was and the
        // dialog open.
        S_TextObject changed = object;
        if (!mIsPicture) {
            // No choice gives -1, which counts as the first row. For a line that row is entry 1 of
            // kLineStyles: 0 + 1 = 1.
            changed.lineStyle = static_cast<S_TextObject::LineStyle>(std::max(GetChoice(kLineStyle), 0) + mIsLine);
            if (changed.lineStyle != S_TextObject::NoLine && !TakeMeasure(kWeight, changed.lineWidth))
                return;
            // kAutomaticColour stands for no fill. If the box is cleared without picking a colour,
            // the fill becomes white, as otherwise the object would stay transparent.
            if (IsChecked(kTransparent))
                changed.fill = kAutomaticColour;
            else if (changed.fill == kAutomaticColour)
                changed.fill = 0xFFFFFF;
        }
        if (!TakeMeasure(kObjectHeight, changed.height) || !TakeMeasure(kObjectWidth, changed.width) ||
            (!mIsPicture && !TakeMeasure(kOrder, changed.order)))
            return;
        // The fields accept 0, but a stored length is at least 1.
        changed.width = std::max(changed.width, 1);
        changed.height = std::max(changed.height, 1);
        object = changed;
        EndDialog(IDOK);
    }

private:
    // Static, because it runs as an argument for the base class, before this object's members
    // exist. Fields that the picture template lacks get no entry.
    static std::vector<S_Measure> Measures(bool isPicture)
    {
        std::vector<S_Measure> measures = {{kObjectHeight, 0, kLargest}, {kObjectWidth, 0, kLargest}};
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

    // A field that is empty or 0 gives the ratio 0, which means that there is none and stops
    // Follow. Example: 1000 high and 1500 wide give 1.5.
    void TakeRatio()
    {
        const int32_t high = PeekMeasure(kObjectHeight).value_or(0);
        const int32_t wide = PeekMeasure(kObjectWidth).value_or(0);
        mRatio = high > 0 && wide > 0 ? static_cast<double>(wide) / high : 0;
        Enable(kKeepsRatio, !mIsLine && mRatio > 0);
    }

    // Changes the other length in proportion.
    void Follow(int field)
    {
        if ((field != kObjectHeight && field != kObjectWidth) || !IsChecked(kKeepsRatio) || mRatio <= 0)
            return;
        const std::optional<int32_t> value = PeekMeasure(field);
        const int other = field == kObjectHeight ? kObjectWidth : kObjectHeight;
        const std::optional<int32_t> former = PeekMeasure(other);
        if (!value || *value <= 0)
            return;
        // With a ratio of 1.5, a height of 1000 gives a width of 1500, and a width of 1500 gives a
        // height of 1000. Fractions are cut off.
        const auto next = static_cast<int32_t>(field == kObjectHeight ? *value * mRatio : *value / mRatio);
        // Leaving a field untouched must not alter the other one: 1500 against 1496 stays, 1500
        // against 1493 is replaced.
        if (!former || std::abs(*former - next) > 6) // a smaller difference only comes from rounding
            SetMeasure(other, next);
    }

    const bool mIsPicture;
    const bool mIsLine;
    double mRatio = 0; // width divided by height
};

} // namespace

std::optional<TextPlace> FindDrawingObject(const C_RichTextEngine& engine)
{
    const TextPlace place = engine.GetSelection().begin;
    // The object after the caret comes first, then the one before it, so a caret on either side
    // finds it. At the start of the text the second candidate is -1, which must not reach
    // GetObject.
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
    const auto former = engine.GetDocument().GetFormat(*place)->object;
    C_RtfDrawingObjParamsDlg dialog(owner, *former, country);
    if (dialog.DoModal() != IDOK || dialog.object == *former)
        return;
    // The place is looked up again, as the one found before the dialog ran may no longer be that
    // of the object. If the object is gone, nothing is replaced.
    if (const auto now = engine.FindObject(former))
        engine.ReplaceObject(*now, dialog.object);
}

} // namespace client
