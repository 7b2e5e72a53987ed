// Asks for indents, gaps, line spacing, page breaks and tab stops of paragraphs.
#include "editors/dialogs/dialog_kit.h"

#include "resources/texts/paragraphs.h"

#include <algorithm>
#include <cstdlib>

namespace client {

namespace {

// --- Paragraphs -----------------------------------------------------------------------------------------------------

enum {
    kAlignment = 101,
    kLeftIndent,
    kRightIndent,
    kSpecial,
    kBy,
    kBefore,
    kAfter,
    kSpacing,
    kAt,
    kAtLabel,
    kWidows,
    kWithNext,
    kTogether,
    kBreakBefore,
    kTabsButton,
};
enum Special { kNoSpecial, kFirstLine, kHanging };
// OnOK takes each value from kAtLeast on as one that needs the field kAt, so kinds without a
// number belong before it.
enum Spacing { kSingle, kDouble, kAtLeast, kExactly, kMultiple };

// The row is cast to TextAlignment when the wishes are applied, so the texts must follow the order
// of that enum.
constexpr UiText kAlignments[] = {texts::kLeft, texts::kCentered, texts::kRight, texts::kJustified};
constexpr UiText kSpecials[] = {texts::kNone, texts::kFirstLine, texts::kHanging};
constexpr UiText kSpacings[] = {texts::kSingle, texts::kDouble, texts::kAtLeast, texts::kExactly, texts::kMultiple};

constexpr DialogItem kParagraphItems[] = {
    Label(7, 7, 66, texts::kAlignmentLabel),
    Choices(kAlignment, 75, 7, 66),
    Group(7, 26, 284, 46, texts::kIndentation),
    Label(13, 37, 60, texts::kLeftCm),
    Field(kLeftIndent, 75, 37),
    Arrows(kLeftIndent),
    Label(13, 54, 60, texts::kRightCm),
    Field(kRightIndent, 75, 54),
    Arrows(kRightIndent),
    Label(145, 37, 70, texts::kSpecial),
    Choices(kSpecial, 217, 37, 68),
    Label(145, 54, 70, texts::kByCm),
    Field(kBy, 217, 54),
    Arrows(kBy),
    Group(7, 77, 284, 46, texts::kSpacing),
    Label(13, 88, 60, texts::kBeforeCm),
    Field(kBefore, 75, 88),
    Arrows(kBefore),
    Label(13, 105, 60, texts::kAfterCm),
    Field(kAfter, 75, 105),
    Arrows(kAfter),
    Label(145, 88, 70, texts::kLineSpacing),
    Choices(kSpacing, 217, 88, 68),
    Label(145, 105, 70, texts::kAtCm, kAtLabel),
    Field(kAt, 217, 105),
    Arrows(kAt),
    Check(kWidows, 13, 129, 136, texts::kWidowOrphanControl),
    Check(kWithNext, 13, 143, 136, texts::kKeepWithNext),
    Check(kTogether, 153, 129, 138, texts::kKeepLinesTogether),
    Check(kBreakBefore, 153, 143, 138, texts::kPageBreakBefore),
    Button(kTabsButton, 7, 162, 70, texts::kTabs),
    OkButton(187, 162),
    CancelButton(241, 162),
};
constexpr DialogTemplate kParagraph{texts::kParagraphTitle, 0, 298, 183, kParagraphItems};

// The field kAt has two measures, and OnSpacing switches between them: up to 3.53 cm for a height,
// and 1 to 132 lines for a multiple.
constexpr S_Measure kAtHeight = {kAt, 0, 353};
constexpr S_Measure kAtMultiple = {kAt, 100, 13200, MeasureUnit::Lines};

// The sign of `first` carries the kind of indent: above 0 the first line is moved in, below 0 it
// hangs out to the left.
Special FindSpecial(const S_ParagraphFormat& format)
{
    if (format.first == 0)
        return kNoSpecial;
    return format.first < 0 ? kHanging : kFirstLine;
}

Spacing FindSpacing(const S_ParagraphFormat& format)
{
    // A height takes precedence over a multiple, and its sign tells the kind: below 0 exact, above
    // 0 at least.
    if (format.lineHeight != 0)
        return format.lineHeight < 0 ? kExactly : kAtLeast;
    switch (format.lineMultiple) {
    case 0:
    case kLineParts: return kSingle;
    case 2 * kLineParts: return kDouble;
    default: return kMultiple;
    }
}

int32_t FindMultiple(const S_ParagraphFormat& format) // in hundredths of a line
{
    // 1.5 * kLineParts gives 150; an unset multiple of 0 gives 100.
    return format.lineMultiple ? RoundToInt(format.lineMultiple * 100.0 / kLineParts) : 100;
}

int32_t FindBegin(const S_ParagraphFormat& format) // of the line that begins furthest to the left
{
    // With left 720 and first -360 the hanging line begins at 360. With first 360 the result is
    // 720, since the other lines begin there.
    return format.left + std::min(format.first, 0);
}

// What the user wants for all paragraphs. A value in which they differ stays so until the user enters another one.
struct S_ParagraphWishes
{
    using Number = std::optional<int32_t>;
    // An empty optional means no wish. `begin` is the value of FindBegin, not of `left`.
    Number begin, right, before, after;
    // `by` is a size without a sign; Apply makes it negative for a hanging indent.
    Number special, by; // `special` is a value of Special
    Number spacing, at; // `spacing` is a value of Spacing
    Number alignment;
    std::optional<bool> widows, withNext, together, breakBefore;

    void Apply(S_ParagraphFormat& format) const
    {
        // Must be read before `first` changes, because FindBegin depends on it.
        const int32_t line = begin.value_or(FindBegin(format));
        if (special) {
            format.first = special == kNoSpecial ? 0 : by.value_or(std::abs(format.first));
            if (special == kHanging)
                format.first = -format.first;
        }
        format.left = line - std::min(format.first, 0);
        format.right = right.value_or(format.right);
        format.before = before.value_or(format.before);
        format.after = after.value_or(format.after);
        if (spacing)
            ApplySpacing(format);
        format.alignment = alignment ? static_cast<TextAlignment>(*alignment) : format.alignment;
        format.widowControl = widows.value_or(format.widowControl);
        format.keepWithNext = withNext.value_or(format.keepWithNext);
        format.keepLines = together.value_or(format.keepLines);
        format.pageBreakBefore = breakBefore.value_or(format.pageBreakBefore);
    }

private:
    void ApplySpacing(S_ParagraphFormat& format) const
    {
        // Read before lineHeight is overwritten, so that an empty field keeps the height of each
        // paragraph. For kMultiple the number is not used as a height.
        const int32_t height = at.value_or(std::abs(format.lineHeight));
        // A multiple that still reads the same in hundredths is left alone, so that pressing OK
        // does not round it. An entry of 150 becomes 1.5 * kLineParts.
        if (spacing == kMultiple && at && *at != FindMultiple(format)) // the field rounds what the paragraph has
            format.lineMultiple = RoundToInt(*at * kLineParts / 100.0);
        else if (spacing != kMultiple)
            format.lineMultiple = spacing == kDouble ? 2 * kLineParts : 0;
        // For the other kinds the height must be 0, or FindSpacing would go on reporting a height.
        format.lineHeight = spacing == kAtLeast || spacing == kExactly ? height : 0;
        if (spacing == kExactly)
            format.lineHeight = -height;
    }
};

// Shows what the given paragraphs have in common and collects what the user wants as
// S_ParagraphWishes; it does not change a paragraph itself. Values in which they differ appear as
// empty fields, lists without a choice or undecided boxes, and each stays an empty wish unless the
// user enters something. There must be at least one format, because Common reads the first.
class C_RtfParaDlg : public C_EditorDialog
{
public:
    C_RtfParaDlg(HWND owner, std::vector<ParagraphFormatPtr> formats, DialogCountry country)
        : C_EditorDialog(kParagraph, owner, country,
                         {{kLeftIndent, 0, 1524},
                          {kRightIndent, 0, 1524},
                          {kBy, 0, 1524},
                          {kBefore, 0, 882},
                          {kAfter, 0, 882},
                          kAtHeight})
        , mFormats(std::move(formats))
    {
    }

    const S_ParagraphWishes& GetWishes() const { return mWishes; }
    bool WantsTabs() const { return mbWantsTabs; }

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        FillChoices(kAlignment, kAlignments, FindChoice([](const auto& format) { return format.alignment; }));
        FillChoices(kSpecial, kSpecials, FindChoice(FindSpecial));
        Show(kLeftIndent, FindBegin);
        Show(kRightIndent, [](const auto& format) { return format.right; });
        Show(kBefore, [](const auto& format) { return format.before; });
        Show(kAfter, [](const auto& format) { return format.after; });
        FillChoices(kSpacing, kSpacings, FindChoice(FindSpacing));
        // Both calls read the choices made above and fill kBy and kAt, so they come after the
        // lists.
        OnSpecial();
        OnSpacing();
        ShowSwitch(kWidows, &S_ParagraphFormat::widowControl);
        ShowSwitch(kWithNext, &S_ParagraphFormat::keepWithNext);
        ShowSwitch(kTogether, &S_ParagraphFormat::keepLines);
        ShowSwitch(kBreakBefore, &S_ParagraphFormat::pageBreakBefore);
        return TRUE;
    }

    void OnItem(int id, UINT code) override
    {
        if (id == kSpecial && code == CBN_SELCHANGE)
            OnSpecial();
        if (id == kSpacing && code == CBN_SELCHANGE)
            OnSpacing();
        if (id == kTabsButton && code == BN_CLICKED) {
            mbWantsTabs = true; // the wish is kept while the user corrects a wrong field
            // Takes the same path as the OK button, so the caller applies the paragraph settings
            // before it asks for tabs.
            OnOK();
        }
    }

    void OnOK() override
    {
        S_ParagraphWishes wishes;
        // These two come first because they decide whether kBy and kAt are read at all. If the
        // kind is undecided, its number is skipped as well.
        wishes.special = GetWish(kSpecial);
        wishes.spacing = GetWish(kSpacing);
        if (!Take(kLeftIndent, wishes.begin) || !Take(kRightIndent, wishes.right) || !Take(kBefore, wishes.before) ||
            !Take(kAfter, wishes.after) ||
            (wishes.special.value_or(kNoSpecial) != kNoSpecial && !Take(kBy, wishes.by)) ||
            (wishes.spacing.value_or(kSingle) >= kAtLeast && !Take(kAt, wishes.at)))
            return;
        wishes.alignment = GetWish(kAlignment);
        wishes.widows = GetState(kWidows);
        wishes.withNext = GetState(kWithNext);
        wishes.together = GetState(kTogether);
        wishes.breakBefore = GetState(kBreakBefore);
        mWishes = wishes;
        EndDialog(IDOK);
    }

private:
    // Returns the value that all paragraphs have in common.
    template <class Get> auto Common(Get get) const
    {
        // The first format serves as the sample, and one that differs makes the result empty: gaps
        // of 120, 120 and 240 give nothing, three times 120 gives 120.
        const std::optional first = get(*mFormats[0]);
        const bool isCommon =
            std::ranges::all_of(mFormats, [&](const ParagraphFormatPtr& format) { return get(*format) == *first; });
        return isCommon ? first : std::nullopt;
    }

    template <class Get> int FindChoice(Get get) const
    {
        const auto common = Common(get);
        // -1 chooses no row, and GetWish turns it back into an empty wish.
        return common ? static_cast<int>(*common) : -1;
    }
    std::optional<int32_t> GetWish(int id) const
    {
        const int choice = GetChoice(id);
        return choice < 0 ? std::nullopt : std::optional(choice);
    }

    template <class Get> void Show(int field, Get get)
    {
        const std::optional<int32_t> common = Common(get);
        SetMeasure(field, common.value_or(0));
        // Take uses this to tell an empty field that means "leave it as it is" from one that lacks
        // a number.
        mMayBeEmpty[field] = !common;
        if (!common)
            SetDlgItemText(field, u"");
    }
    // Returns true with an empty `value` if the field is empty and may be so. operator[] adds a
    // missing field as false, so a field that was never shown as mixed may not be empty.
    bool Take(int field, std::optional<int32_t>& value)
    {
        if (mMayBeEmpty[field] && GetDlgItemText(field).empty())
            return true;
        if ((field == kBy || field == kAt) && !PeekMeasure(field))
            return Refuse(field);
        // emplace() puts a 0 into `value` for TakeMeasure to overwrite. After a refusal it is not
        // empty, which does not matter, as OnOK then drops its wishes.
        return TakeMeasure(field, value.emplace());
    }

    void ShowSwitch(int id, bool S_ParagraphFormat::*member)
    {
        const std::optional<bool> common = Common([&](const auto& format) { return format.*member; });
        // Only mixed switches get the third state, so a user cannot click a common value into an
        // undecided one.
        if (!common)
            Ask(id, BM_SETSTYLE, BS_AUTO3STATE);
        ShowState(id, common);
    }

    // These keep what the user has entered while he chooses another kind of indent or spacing.
    void KeepEntered(int field, std::optional<int32_t>& entered) const
    {
        if (const std::optional<int32_t> value = PeekMeasure(field))
            entered = value;
    }
    template <class Get> void ShowAgain(int field, std::optional<int32_t> entered, Get get)
    {
        if (entered)
            SetMeasure(field, *entered);
        else
            Show(field, get);
    }

    void OnSpecial()
    {
        const bool isSpecial = GetChoice(kSpecial) > kNoSpecial;
        // Must run before the field is overwritten. If the user enters 1.5, chooses none and then
        // hanging, mIndent keeps the 1.5 while the field is blank, and it appears again.
        KeepEntered(kBy, mIndent);
        ShowAgain(kBy, mIndent, [](const auto& format) { return std::abs(format.first); });
        if (!isSpecial)
            SetDlgItemText(kBy, u"");
        Enable(kBy, isSpecial);
    }

    void OnSpacing()
    {
        const int spacing = GetChoice(kSpacing);
        const bool isMultiple = spacing == kMultiple;
        const bool isHeight = spacing == kAtLeast || spacing == kExactly;
        // exchange returns which kind of number the field has held up to now, and so picks where
        // to keep it, while mShowsMultiple takes the new kind. This has to happen before SetUnit,
        // since the entry must be read in its old unit.
        KeepEntered(kAt, std::exchange(mShowsMultiple, isMultiple) ? mMultiple : mHeight);
        SetUnit(isMultiple ? kAtMultiple : kAtHeight);
        ShowAgain(kAt, isMultiple ? mMultiple : mHeight, [&](const S_ParagraphFormat& format) {
            return isMultiple ? FindMultiple(format) : std::abs(format.lineHeight);
        });
        if (!isMultiple && !isHeight)
            SetDlgItemText(kAt, u"");
        Enable(kAt, isMultiple || isHeight);
        SetDlgItemText(kAtLabel, (isHeight ? texts::kAtCm : texts::kAtLabel).ForThread());
    }

    const std::vector<ParagraphFormatPtr> mFormats;
    S_ParagraphWishes mWishes;
    std::map<int, bool> mMayBeEmpty; // fields in which the paragraphs differ
    // Heights and multiples are kept apart, so a height does not come back as a number of lines.
    std::optional<int32_t> mIndent, mHeight, mMultiple;
    bool mShowsMultiple = false;
    bool mbWantsTabs = false;
};

// --- Tabs -----------------------------------------------------------------------------------------------------------

enum {
    kPosition = 101,
    kDefaultWidth,
    kStops,
    // The ids from here to kUnderline must stay in one run, because OnItem tests them as a range.
    kLeftStop,
    kCentreStop,
    kRightStop,
    kDecimalStop,
    kNoLeader,
    kDots,
    kHyphens,
    kUnderline,
    kSet,
    kClear,
    kClearAll,
};
constexpr std::pair<int, S_TabStop::Kind> kKinds[] = {{kLeftStop, S_TabStop::Left},
                                                      {kCentreStop, S_TabStop::Centre},
                                                      {kRightStop, S_TabStop::Right},
                                                      {kDecimalStop, S_TabStop::Decimal}};
constexpr std::pair<int, char16_t> kLeaders[] = {{kNoLeader, 0}, {kDots, u'.'}, {kHyphens, u'-'}, {kUnderline, u'_'}};

// The list has no LBS_SORT style, so its rows stay in the order in which they were added and match
// mStops. The field for the position has no entry among the measures; Set reads and checks it
// itself.
constexpr DialogItem kTabItems[] = {
    Label(7, 5, 100, texts::kTabStopPositionCm),
    Control(kPosition, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, 7, 17, 96, 13),
    Control(kStops, WC_LISTBOX, WS_TABSTOP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 7, 32, 96, 76),
    Label(112, 5, 124, texts::kDefaultTabStopsCm),
    Field(kDefaultWidth, 112, 17),
    Arrows(kDefaultWidth),
    Group(112, 34, 124, 36, texts::kAlignment),
    Radio(kLeftStop, 118, 44, 54, texts::kToTheLeft, true),
    Radio(kRightStop, 118, 56, 54, texts::kRightTab),
    Radio(kCentreStop, 174, 44, 56, texts::kCenterTab),
    Radio(kDecimalStop, 174, 56, 56, texts::kDecimal),
    Group(112, 73, 124, 36, texts::kLeader),
    Radio(kNoLeader, 118, 83, 54, texts::kNoLeader, true),
    Radio(kDots, 118, 95, 54, {u"&2 ........"}),
    Radio(kHyphens, 174, 83, 56, {u"&3 --------"}),
    Radio(kUnderline, 174, 95, 56, {u"&4 ____"}),
    Button(kSet, 7, 114, 50, texts::kSetTab),
    Button(kClear, 61, 114, 50, texts::kClearChoice),
    Button(kClearAll, 115, 114, 66, texts::kClearAll),
    OkButton(132, 133),
    CancelButton(186, 133),
};
constexpr DialogTemplate kTabDialog{texts::kTabsTitle, 0, 243, 154, kTabItems};

// Row i of the list always shows mStops[i], so each change is made to both. The field for the
// position leads: Set, Clear and the radio buttons act on the stop that FindStop finds for its
// text, not on the chosen row. Select brings the list, the field and the radio buttons in line
// with one stop.
class C_RtfTabStopDlg : public C_EditorDialog
{
public:
    C_RtfTabStopDlg(HWND owner, std::vector<S_TabStop> stops, int32_t defaultWidth, DialogCountry country)
        : C_EditorDialog(kTabDialog, owner, country, {{kDefaultWidth, 11, 5587}})
        , mStops(std::move(stops))
        , mDefaultWidth(defaultWidth)
    {
    }

    const std::vector<S_TabStop>& GetStops() const { return mStops; }
    int32_t GetDefaultWidth() const { return mDefaultWidth; }

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        SetMeasure(kDefaultWidth, mDefaultWidth);
        for (const S_TabStop& stop : mStops)
            Ask(kStops, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(ToText(stop.place).c_str()));
        Select(0);
        // FALSE tells Windows to leave the focus where Select has put it.
        return FALSE;
    }

    void OnItem(int id, UINT code) override
    {
        if (id == kStops && code == LBN_SELCHANGE)
            Select(GetSelected());
        else if (id == kPosition && code == EN_CHANGE) {
            // A typed position no longer belongs to the chosen row, so the choice is dropped. Text
            // that Select itself writes must not do this.
            if (!mbIsSelecting)
                Ask(kStops, LB_SETCURSEL, static_cast<WPARAM>(-1));
            UpdateButtons();
        } else if (id == kDefaultWidth && code == EN_CHANGE)
            UpdateButtons();
        else if (code == BN_CLICKED && id >= kLeftStop && id <= kUnderline) {
            // Changes an existing stop at once. For a new position the look is taken when Set adds
            // the stop.
            if (const int found = FindStop(); found >= 0)
                TakeLook(mStops[static_cast<size_t>(found)]);
        } else if (code == BN_CLICKED && id == kSet)
            Set();
        else if (code == BN_CLICKED && id == kClear)
            Clear();
        else if (code == BN_CLICKED && id == kClearAll) {
            mStops.clear();
            Ask(kStops, LB_RESETCONTENT);
            Select(0);
        }
    }

    BOOL PreTranslateMessage(MSG* message) override
    {
        const bool isUp = message->wParam == VK_UP;
        if (message->message != WM_KEYDOWN || message->hwnd != Item(kPosition) || (!isUp && message->wParam != VK_DOWN))
            return C_EditorDialog::PreTranslateMessage(message);
        const int selected = GetSelected();
        const int neighbour = isUp ? selected - 1 : selected + 1;
        const int next = selected < 0 ? std::max(FindStop(), 0) : neighbour;
        // The check is also needed for std::clamp, whose upper limit would be -1, below the lower
        // one.
        if (!mStops.empty())
            Select(std::clamp(next, 0, static_cast<int>(mStops.size()) - 1));
        // The key is used up, so that the caret in the field does not move.
        return TRUE;
    }

    void OnOK() override
    {
        // A position still in the field is set as if the button had been pressed; if that fails,
        // the dialog stays open.
        if (!TakeMeasure(kDefaultWidth, mDefaultWidth) || (!GetDlgItemText(kPosition).empty() && !Set()))
            return;
        EndDialog(IDOK);
    }

private:
    static constexpr int32_t kFurthest = 5587; // in hundredths of a centimetre

    std::u16string ToText(int32_t place) const { return FormatMeasure(TwipsToCm(place), GetCountry()); }
    int GetSelected() const { return static_cast<int>(Ask(kStops, LB_GETCURSEL)); }

    // Returns the stop at the position in the field; -1: none.
    int FindStop() const
    {
        const std::optional<double> position = ParseMeasure(GetDlgItemText(kPosition), GetCountry());
        if (!position)
            return -1;
        // Stops are compared as displayed text, because the conversion between centimetres and
        // twips rounds and equal positions might miss each other. Formatting the input first makes
        // other spellings of the same number match.
        const std::u16string text = FormatMeasure(*position, GetCountry());
        const auto found = std::ranges::find(mStops, text, [&](const S_TabStop& stop) { return ToText(stop.place); });
        return found == mStops.end() ? -1 : static_cast<int>(found - mStops.begin());
    }

    void Select(int index)
    {
        // Writing into the field sends EN_CHANGE during the call, and OnItem would then remove the
        // row just chosen.
        mbIsSelecting = true;
        const bool exists = index >= 0 && index < static_cast<int>(mStops.size());
        // An index outside the list, such as 0 in an empty list, blanks the field and shows the
        // look of a default stop.
        const S_TabStop stop = exists ? mStops[static_cast<size_t>(index)] : S_TabStop{};
        Ask(kStops, LB_SETCURSEL, static_cast<WPARAM>(exists ? index : -1));
        SetDlgItemText(kPosition, exists ? ToText(stop.place).c_str() : u"");
        for (const auto& [id, kind] : kKinds)
            CheckDlgButton(id, stop.kind == kind);
        for (const auto& [id, leader] : kLeaders)
            CheckDlgButton(id, stop.leader == leader);
        platform::SetFocus(Item(kPosition));
        Ask(kPosition, EM_SETSEL, 0, -1);
        UpdateButtons();
        mbIsSelecting = false;
    }

    void UpdateButtons()
    {
        const bool hasPosition = !GetDlgItemText(kPosition).empty();
        Enable(kSet, hasPosition);
        Enable(kClear, hasPosition);
        Enable(IDOK, !GetDlgItemText(kDefaultWidth).empty());
    }

    void TakeLook(S_TabStop& stop) const
    {
        for (const auto& [id, kind] : kKinds) {
            if (IsChecked(id))
                stop.kind = kind;
        }
        for (const auto& [id, leader] : kLeaders) {
            if (IsChecked(id))
                stop.leader = leader;
        }
    }

    // Returns true when the stop exists afterwards, which OnOK needs before it closes. A known
    // position only gets a new look, so it is not added twice.
    bool Set()
    {
        if (const int found = FindStop(); found >= 0) {
            TakeLook(mStops[static_cast<size_t>(found)]);
            Select(found);
            return true;
        }
        const std::optional<double> position = ParseMeasure(GetDlgItemText(kPosition), GetCountry());
        if (!position)
            return Refuse(kPosition);
        if (*position < 0 || *position > kFurthest / 100.0)
            return ComplainAboutRange(kPosition, 0, kFurthest, true);
        S_TabStop stop;
        stop.place = CmToTwips(*position);
        TakeLook(stop);
        // Added at the end like the row below, not in order of place; ShowTabStopDialog sorts the
        // result.
        mStops.push_back(stop);
        Ask(kStops, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(ToText(stop.place).c_str()));
        Select(static_cast<int>(mStops.size()) - 1);
        return true;
    }

    void Clear()
    {
        const int found = FindStop();
        if (found < 0)
            return;
        mStops.erase(mStops.begin() + found);
        Ask(kStops, LB_DELETESTRING, static_cast<WPARAM>(found));
        // Chooses the stop that moved up, or else the new last one: clearing row 2 of rows 0 to 2
        // gives min(2, 1) = 1. When no stop is left, -1 blanks the field.
        Select(std::min(found, static_cast<int>(mStops.size()) - 1));
    }

    std::vector<S_TabStop> mStops; // in the order of the list
    int32_t mDefaultWidth = 0;
    bool mbIsSelecting = false;
};

} // namespace

void ShowParagraphDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    if (engine.IsReadOnly())
        return;
    const std::vector<ParagraphFormatPtr> former = engine.GetParagraphFormats();
    C_RtfParaDlg dialog(owner, former, country);
    if (dialog.DoModal() != IDOK)
        return;
    // Tries the wishes on a copy, so that OK without a real change makes no edit step.
    const auto IsAsWished = [&](const ParagraphFormatPtr& format) {
        S_ParagraphFormat wished = *format;
        dialog.GetWishes().Apply(wished);
        return wished == *format;
    };
    if (!std::ranges::all_of(former, IsAsWished)) {
        const C_EditStep step(engine.GetEditor(), engine.GetCaret());
        engine.ChangeParagraphFormat([&](S_ParagraphFormat& format) { dialog.GetWishes().Apply(format); });
    }
    // The tab dialog opens after the paragraphs have been changed and goes on with the country of
    // the closed dialog.
    if (dialog.WantsTabs())
        ShowTabStopDialog(owner, engine, dialog.GetCountry());
}

void ShowTabStopDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    if (engine.IsReadOnly())
        return;
    C_RtfTabStopDlg dialog(owner, engine.GetParagraphFormat().tabs, engine.GetDocument().defaultTab, country);
    if (dialog.DoModal() != IDOK)
        return;
    std::vector<S_TabStop> stops = dialog.GetStops();
    std::ranges::sort(stops, {}, &S_TabStop::place);
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    engine.SetDefaultTab(dialog.GetDefaultWidth());
    // The dialog started from a single format, so with a selection equal stops do not show that
    // the other paragraphs have them too.
    if (stops != engine.GetParagraphFormat().tabs || engine.HasSelection())
        engine.ChangeParagraphFormat([&](S_ParagraphFormat& format) { format.tabs = stops; });
}

} // namespace client
