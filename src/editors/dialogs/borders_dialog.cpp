// Asks for borders and shading of paragraphs, of cells, or of a whole table.
#include "editors/dialogs/border_look.h"
#include "editors/dialogs/dialog_kit.h"
#include "gui/lengths.h"
#include "resources/texts/paragraphs.h"

#include "platform/framework/gdi_objects.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace client {

namespace {

// The ids from kPage on belong to the border page, those from 2 * kPage on to the shading page.
// kNone to kCustom must stay in a row, because OnItem and ChooseSetting treat them as a range.
enum {
    kTarget = 101,

    kNone = kPage,
    kBox,
    kGrid, // a grid in cells; around paragraphs a double box
    kCustom,
    kPreview = kPage + 20,
    kStyle,
    kLineWidth,
    kColourSample,
    kChooseColour,
    kBorderText = kPage + 400,

    kFillPage = 2 * kPage,
    kChooseShading,
    kPercent,
    kShadingText = 2 * kPage + 400,
};

constexpr int kFirstEdge = kPage + 10; // the buttons of the edges follow in the order of BorderEdge

constexpr UiText kBorderPageTitles[] = {texts::kBorders, texts::kShading};
// In the order of BorderTarget, since the chosen index becomes the target.
constexpr UiText kTargets[] = {texts::kParagraphTitle, texts::kCell, texts::kTableTitle};
constexpr UiText kStyles[] = {{u" \u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014\u2014 "},
                              {u" \u2550\u2550\u2550\u2550\u2550\u2550\u2550\u2550\u2550\u2550 "}};

struct S_Width
{
    // A twip is a twentieth of a point, so 15 is three quarters of a point.
    int32_t twips;
    UiText text;
};
// Both width lists must be in ascending order, as FillLists takes the first entry that is wide
// enough.
constexpr S_Width kCellWidths[] = {{5, {u"   \u00BC pt"}}, {10, {u"   \u00BD pt"}}, {15, {u"   \u00BE pt"}},
                                   {20, {u"    1 pt"}},    {30, {u"1 \u00BD pt"}},  {45, {u"2 \u00BC pt"}},
                                   {60, {u"    3 pt"}}};
constexpr S_Width kParagraphWidths[] = {{15, {u"   \u00BE pt"}}, {30, {u"1 \u00BD pt"}}};

// The two pages share one area of the dialog, so their coordinates overlap. SS_NOTIFY makes the
// preview report clicks, which OnItem waits for.
constexpr DialogItem kBorderItems[] = {
    Group(14, 26, 78, 74, texts::kSetting, kBorderText),
    Radio(kNone, 20, 38, 68, texts::kNoneChoice, true),
    Radio(kBox, 20, 53, 68, texts::kBox),
    Radio(kGrid, 20, 68, 68, texts::kGrid),
    Radio(kCustom, 20, 83, 68, texts::kCustom),
    Check(kFirstEdge + kTopEdge, 188, 28, 104, texts::kTopBorder),
    Check(kFirstEdge + kBottomEdge, 188, 40, 104, texts::kBottomBorder),
    Check(kFirstEdge + kLeftEdge, 188, 52, 104, texts::kLeftBorderChoice),
    Check(kFirstEdge + kRightEdge, 188, 64, 104, texts::kRightBorder),
    Check(kFirstEdge + kAcross, 188, 76, 104, texts::kInsideHorizontal),
    Check(kFirstEdge + kDown, 188, 88, 104, texts::kInsideVertical),
    Control(kPreview, WC_STATIC, SS_OWNERDRAW | SS_NOTIFY, 100, 30, 80, 68),
    Label(14, 107, 40, texts::kBorderStyleLabel, kBorderText),
    Choices(kStyle, 56, 107, 84, 50),
    Label(14, 125, 40, texts::kBorderWidthLabel, kBorderText),
    Choices(kLineWidth, 56, 125, 84, 110),
    Label(150, 107, 36, texts::kBorderColorLabel, kBorderText),
    Control(kColourSample, WC_STATIC, SS_OWNERDRAW | WS_BORDER, 188, 107, 60, 13),
    Button(kChooseColour, 252, 106, 18, {u"..."}),

    Label(14, 30, 70, texts::kFill, kShadingText),
    Control(kFillPage, WC_STATIC, SS_OWNERDRAW | WS_BORDER, 86, 30, 60, 13),
    Button(kChooseShading, 150, 29, 18, {u"..."}),
    Label(14, 49, 70, texts::kShadingLabel, kShadingText),
    Field(kPercent, 86, 49),
    Arrows(kPercent),

    Label(7, 154, 62, texts::kApplyTo),
    Choices(kTarget, 71, 154, 80, 60),
    OkButton(200, 154),
    CancelButton(254, 154),
    Control(kTabs, WC_TABCONTROL, WS_TABSTOP | WS_CLIPSIBLINGS, 7, 7, 297, 140),
};
constexpr DialogTemplate kBorderDialog{texts::kBordersAndShadingTitle, 0, 311, 175, kBorderItems};

// mLook holds the look that the dialog was given until OnOK replaces it with the result. In
// between, the controls work on mEdges, mColour and mFill, where a mixed line has no sign of its
// own and looks like no line. mTouched and the missing values in mLook let OnOK tell a mixed line
// that was left alone from one that the user removed.
class C_RtfParaBorderDlg : public C_EditorDialog
{
public:
    // Outside of tables, the dialog only offers the paragraph.
    C_RtfParaBorderDlg(HWND owner, const S_BorderLook& look, BorderTarget target, DialogCountry country)
        : C_EditorDialog(kBorderDialog, owner, country, {{kPercent, 0, 100, MeasureUnit::Count}})
        , mLook(look)
        , mIsInTable(target != kParagraph)
        , mTarget(target)
    {
    }

    const S_BorderLook& GetLook() const { return mLook; }
    BorderTarget GetTarget() const { return mTarget; }

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        FillChoices(kTarget, std::span(kTargets).first(mIsInTable ? 3 : 1), mTarget);
        for (size_t edge = 0; edge < kEdges; ++edge) {
            mEdges[edge] = mLook.edges[edge].value_or(S_Edge{});
            // mColour becomes the colour that the visible lines share, or the automatic one as
            // soon as two differ.
            if (mEdges[edge].style != BorderStyle::None) {
                if (!mColour)
                    mColour = mEdges[edge].colour;
                else if (mColour != mEdges[edge].colour)
                    mColour = kAutomaticColour;
            }
        }
        // The lists come after the edges, since the width is taken from them. One double line is
        // enough to ask for the double style.
        FillLists(CommonBorderWidth(),
                  std::ranges::any_of(mEdges, [](const S_Edge& edge) { return edge.style == BorderStyle::Double; }));
        // From here on mFill has a value, so OnDrawItem can use it without a test. The percent
        // field stays empty if the shading is mixed.
        mFill = mLook.fill.value_or(kAutomaticColour);
        if (mLook.percent)
            SetMeasure(kPercent, *mLook.percent);
        CheckDlgButton(FindSetting(), TRUE);
        ShowEdges();
        AddPages(kBorderPageTitles, sLastPage);
        return TRUE;
    }

    void OnPageShown() override
    {
        sLastPage = GetPage();
        // Paragraphs have no line between columns, so the button is hidden for them even on the
        // border page. OnChoice calls this again when the target changes.
        const bool hasColumns = sLastPage == 0 && mTarget != kParagraph;
        platform::ShowWindow(Item(kFirstEdge + kDown), hasColumns ? SW_SHOW : SW_HIDE);
    }

    void OnItem(int id, UINT code) override
    {
        if (code == CBN_SELCHANGE)
            OnChoice(id);
        if (code != BN_CLICKED) // clicks on the preview have this code, too
            return;
        if (id >= kNone && id <= kGrid)
            ApplySetting(id);
        else if (id >= kFirstEdge && id < kFirstEdge + kEdges)
            SetEdge(id - kFirstEdge, IsChecked(id));
        else if (id == kPreview)
            OnPreviewClicked();
        else if (id == kChooseColour && Choose(mColour, RGB(0, 0, 0))) {
            // The new colour goes to the lines that the setting governs: all for a paragraph or a
            // grid, the four outer ones for a box. With custom lines in cells, it is used for
            // lines that are set later.
            const bool isAll = mTarget == kParagraph || IsChecked(kGrid);
            for (size_t edge = 0; edge < kEdges; ++edge) {
                if (isAll || (IsChecked(kBox) && edge < kAcross))
                    mEdges[edge].colour = *mColour;
            }
        } else if (id == kChooseShading)
            Choose(mFill, RGB(255, 255, 255));
        ShowEdges();
    }

    void OnOK() override
    {
        S_BorderLook look;
        // An empty percent field leaves the shading percentage as it is. If TakeMeasure refuses
        // the number, the dialog stays open.
        if (!GetDlgItemText(kPercent).empty() && !TakeMeasure(kPercent, look.percent.emplace()))
            return;
        for (size_t edge = 0; edge < kEdges; ++edge) {
            // An edge goes into the result if it had a common value, was touched, or is visible
            // now. What remains is a mixed line that was not changed; it stays missing, so
            // ApplyBorders leaves the cells their own lines.
            const bool wasTouched = mLook.edges[edge] || mTouched[edge];
            if (wasTouched || mEdges[edge].style != BorderStyle::None)
                look.edges[edge] = mEdges[edge];
        }
        // A mixed fill likewise stays missing while the colour is still automatic.
        if (mLook.fill || mFill != kAutomaticColour)
            look.fill = mFill;
        mLook = look;
        EndDialog(IDOK);
    }

    void OnDrawItem(int id, DRAWITEMSTRUCT* item) override
    {
        if (id == kPreview) {
            CDC dc(item->hDC);
            DrawPreview(dc, item->rcItem);
            return;
        }
        DrawColour(item, id == kFillPage ? *mFill : mColour.value_or(kAutomaticColour));
    }

private:
    static constexpr int32_t kThin = 15; // width of the lines inside a grid

    // An index in the width list only makes sense with the list of the same target, so FillLists
    // has to follow each change of mTarget.
    std::span<const S_Width> GetWidths() const
    {
        return mTarget == kParagraph ? std::span<const S_Width>(kParagraphWidths) : kCellWidths;
    }
    int32_t GetWidth() const
    {
        const int chosen = GetChoice(kLineWidth);
        return chosen < 0 ? kThin : GetWidths()[static_cast<size_t>(chosen)].twips;
    }
    BorderStyle GetStyle() const { return GetChoice(kStyle) == 1 ? BorderStyle::Double : BorderStyle::Single; }

    int32_t CommonBorderWidth() const
    {
        int32_t common = 0;
        for (const S_Edge& edge : mEdges) {
            // Edges without a width are skipped. Widths of 15 and 30 have nothing in common, and
            // the result is then 10, half a point.
            if (common && edge.width && edge.width != common)
                return 10;
            common = std::max(common, edge.width);
        }
        const int32_t usual = mTarget == kParagraph ? kThin : 10;
        return common ? common : usual;
    }

    void FillLists(int32_t width, bool isDouble)
    {
        const std::span<const S_Width> widths = GetWidths();
        Ask(kLineWidth, CB_RESETCONTENT);
        for (const S_Width& entry : widths)
            Ask(kLineWidth, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(entry.text.ForThread()));
        // Takes the first entry that is not narrower, or the last if all are. In cells, 12 selects
        // 15 and 100 selects 60.
        const auto found = std::ranges::find_if(widths, [&](const S_Width& entry) { return entry.twips >= width; });
        SetChoice(kLineWidth, static_cast<int>(std::min<ptrdiff_t>(found - widths.begin(), std::ssize(widths) - 1)));
        const bool isParagraph = mTarget == kParagraph;
        FillChoices(kStyle, std::span(kStyles).first(isParagraph ? 2 : 1), isParagraph && isDouble);
        SetDlgItemText(kGrid, (isParagraph ? texts::kDoubleChoice : texts::kGrid).ForThread());
    }

    int FindSetting() const
    {
        const auto isOn = [&](size_t edge) { return mEdges[edge].style != BorderStyle::None; };
        // A mixed edge rules out a plain setting, although mEdges shows it as no line, so this
        // test comes first.
        if (std::ranges::any_of(mLook.edges, [](const auto& edge) { return !edge; }))
            return kCustom;
        const bool isInside = isOn(kAcross) || isOn(kDown);
        if (!isInside && !isOn(kTopEdge) && !isOn(kBottomEdge) && !isOn(kLeftEdge) && !isOn(kRightEdge))
            return kNone;
        for (const size_t edge : {kTopEdge, kBottomEdge, kLeftEdge, kRightEdge}) {
            if (!isOn(edge) || mEdges[edge].width != mEdges[kTopEdge].width ||
                mEdges[edge].style != mEdges[kTopEdge].style)
                return kCustom;
        }
        // For cells, a grid is an even frame with both inner lines kThin wide. For paragraphs, the
        // same button means a double frame without a line between.
        const bool hasThinInside = mEdges[kAcross].width == kThin && mEdges[kDown].width == kThin;
        const bool isDouble = !isInside && mEdges[kTopEdge].style == BorderStyle::Double;
        if (mTarget == kParagraph ? isDouble : hasThinInside)
            return kGrid;
        return isInside ? kCustom : kBox;
    }

    void SetEdge(int index, bool isOn)
    {
        const auto edge = static_cast<size_t>(index);
        // Clearing a line that is not shown does not count as a change, so a mixed one survives.
        // Checking and then clearing it does count, and OnOK then passes on that there is no line.
        if (isOn || mEdges[edge].style != BorderStyle::None)
            mTouched[edge] = true;
        mEdges[edge] = isOn ? S_Edge{GetStyle(), GetWidth(), mColour.value_or(kAutomaticColour)} : S_Edge{};
        ChooseSetting(kCustom);
    }

    void ChooseSetting(int setting)
    {
        for (int id = kNone; id <= kCustom; ++id)
            CheckDlgButton(id, id == setting);
    }

    void ApplySetting(int setting)
    {
        // SetEdge reads the style from the list, so the list must be set first.
        if (mTarget == kParagraph)
            SetChoice(kStyle, setting == kGrid);
        const bool isGrid = setting == kGrid && mTarget != kParagraph;
        for (int edge = 0; edge < kEdges; ++edge)
            SetEdge(edge, setting != kNone && (edge < kAcross || isGrid));
        mTouched.fill(true); // lines that only some cells have also go when the setting has none there
        // The inner lines of a grid are thin whatever width is chosen: with 60, the frame gets 60
        // and the inside 15.
        if (isGrid)
            mEdges[kAcross].width = mEdges[kDown].width = kThin;
        // Comes last, because SetEdge has switched to kCustom each time.
        ChooseSetting(setting);
    }

    void OnChoice(int id)
    {
        const bool isParagraph = mTarget == kParagraph;
        if (id == kTarget) {
            // Both are read before mTarget changes, since the index belongs to the old list. A
            // width of 30 is entry 4 for a table and entry 1 for a paragraph, counted from 0.
            const int32_t width = GetWidth();
            const bool isDouble = GetStyle() == BorderStyle::Double;
            mTarget = static_cast<BorderTarget>(std::max(GetChoice(kTarget), 0));
            FillLists(width, isDouble);
            for (const int setting : {kNone, kBox, kGrid}) {
                if (IsChecked(setting))
                    ApplySetting(setting);
            }
            OnPageShown();
        }
        for (size_t edge = 0; edge < kEdges; ++edge) {
            if (mEdges[edge].style == BorderStyle::None)
                continue;
            // In cells, only the outer lines of a box or grid follow the list at once. With custom
            // lines, the width is used for those set next.
            if (id == kLineWidth && (isParagraph || (edge < kAcross && (IsChecked(kBox) || IsChecked(kGrid)))))
                mEdges[edge].width = GetWidth();
            if (id == kStyle && isParagraph)
                mEdges[edge].style = GetStyle();
        }
        ShowEdges();
    }

    // A click on a line switches it on, gives it the present look, or switches it off.
    void OnPreviewClicked()
    {
        POINT point;
        platform::GetCursorPos(&point);
        platform::ScreenToClient(Item(kPreview), &point);
        RECT area;
        platform::GetClientRect(Item(kPreview), &area);
        const LONG middleX = area.right / 2, middleY = area.bottom / 2;
        // The line nearest to the click wins, without kDown for paragraphs. In an area 160 wide
        // and 136 high, a click at (150, 60) is 10 from the right side but 8 from the middle
        // height, so it means kAcross.
        const std::pair<int, LONG> distances[] = {{kTopEdge, point.y},
                                                  {kBottomEdge, area.bottom - point.y},
                                                  {kLeftEdge, point.x},
                                                  {kRightEdge, area.right - point.x},
                                                  {kAcross, std::abs(point.y - middleY)},
                                                  {kDown, std::abs(point.x - middleX)}};
        const auto nearest = std::ranges::min(std::span(distances).first(mTarget == kParagraph ? 5 : 6), {},
                                              &std::pair<int, LONG>::second)
                                 .first;
        // If setting the present look changes nothing, the line already had it, and the click
        // switches it off.
        const S_Edge former = mEdges[static_cast<size_t>(nearest)];
        SetEdge(nearest, true);
        if (mEdges[static_cast<size_t>(nearest)] == former)
            SetEdge(nearest, false);
    }

    bool Choose(std::optional<COLORREF>& colour, COLORREF first)
    {
        COLORREF chosen = colour.value_or(kAutomaticColour);
        if (!ChooseColour(chosen, first))
            return false;
        colour = chosen;
        return true;
    }

    // Has to follow each change of the edges or colours, as the check marks and the owner-drawn
    // controls do not follow by themselves.
    void ShowEdges()
    {
        for (int edge = 0; edge < kEdges; ++edge)
            CheckDlgButton(kFirstEdge + edge, mEdges[static_cast<size_t>(edge)].style != BorderStyle::None);
        for (const int id : {int{kPreview}, int{kColourSample}, int{kFillPage}})
            platform::InvalidateRect(Item(id), nullptr, TRUE);
    }

    void DrawPreview(CDC& dc, const RECT& area) const
    {
        dc.FillSolidRect(&area, RGB(255, 255, 255));
        constexpr WidgetLength kMargin{8}, kBar{4}, kBeside{6}, kNear{7};
        const RECT box = {area.left + kMargin, area.top + kMargin, area.right - kMargin, area.bottom - kMargin};
        // In the preview, grey bars stand for text.
        const LONG middleX = (box.left + box.right) / 2, middleY = (box.top + box.bottom) / 2;
        for (LONG y = box.top + kMargin; y + kBar < box.bottom; y += 2 * kBar) {
            // Leaves room for the line across the middle; kBeside does this for the one down,
            // which paragraphs do not have.
            if (std::abs(y + kBar / 2 - middleY) < kNear)
                continue;
            const LONG beside = mTarget == kParagraph ? 0 : kBeside;
            for (const auto& [left, right] :
                 {std::pair(box.left + kMargin, middleX - beside), std::pair(middleX + beside, box.right - kMargin)}) {
                const RECT bar = {left, y, right, y + kBar};
                dc.FillSolidRect(&bar, RGB(208, 208, 208));
            }
        }
        const LONG places[kEdges] = {box.top, box.bottom, box.left, box.right, middleY, middleX};
        for (size_t edge = 0; edge < kEdges; ++edge) {
            const S_Edge& line = mEdges[edge];
            if (line.style == BorderStyle::None)
                continue;
            // 15 twips make one pixel before scaling, rounded and at least 1: 5 gives 1, 30 gives
            // 2, 45 gives 3.
            const LONG thickness = ScaleWidgetSize(std::max((line.width + 7) / 15, 1));
            const bool isAcross = edge == kTopEdge || edge == kBottomEdge || edge == kAcross;
            // A double line is two bars with a gap of one pixel: with a thickness of 2, the total
            // is 5 and the bars begin at 0 and 3. A single line ends the loop after one bar.
            const LONG total = line.style == BorderStyle::Double ? 2 * thickness + 1 : thickness;
            for (LONG offset = 0; offset < total; offset += thickness + 1) {
                const LONG place = places[edge] - total / 2 + offset;
                const RECT bar = isAcross ? RECT{box.left, place, box.right, place + thickness}
                                          : RECT{place, box.top, place + thickness, box.bottom};
                dc.FillSolidRect(&bar, line.colour == kAutomaticColour ? RGB(0, 0, 0) : line.colour);
            }
        }
    }

    static inline int sLastPage = 0; // the dialog opens where it was left
    S_BorderLook mLook;
    const bool mIsInTable;
    BorderTarget mTarget;
    std::array<S_Edge, kEdges> mEdges;
    std::array<bool, kEdges> mTouched{};
    std::optional<COLORREF> mColour;
    std::optional<COLORREF> mFill;
};

} // namespace

void ShowBordersDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    if (engine.IsReadOnly())
        return;
    // The target that the dialog returns may differ from the one read here, for example the whole
    // table instead of some cells. The document is only changed after OK.
    const auto [look, target] = ReadBorders(engine);
    C_RtfParaBorderDlg dialog(owner, look, target, country);
    if (dialog.DoModal() != IDOK)
        return;
    ApplyBorders(engine, dialog.GetLook(), dialog.GetTarget());
}

} // namespace client
