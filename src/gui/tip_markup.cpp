/*
 * Lays out the text of a tip with its tags, first to measure and then to draw it. Both go through
 * the same Pass, which reads runs and tags in turn and moves a pen. Measuring records the width,
 * height and percentage of each line in mLines; drawing needs them to align lines and to set text
 * on their bottom edge. So Measure must come before Draw, and a handler must end the same lines in
 * both passes, or the records no longer match. Text waits in mPieces until something fixes its
 * place.
 */
#include "gui/tip_markup.h"

#include "gui/monitors.h"
#include "gui/tip_reader.h"

#include "base/values/font_description.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/drawing/shared_objects.h"
#include "graphics/gdi/gdi_image.h"
#include "gui/lengths.h"

#include "platform/draw/text.h"
#include "platform/draw/text_order.h"
#include "platform/framework/geometry.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/window/input.h"

#include <algorithm>
#include <array>
#include <memory>

namespace client {

namespace {

// Limits for the numbers in tags, as servers may send any number.
constexpr uint32_t kMostSteps = 200;
constexpr uint32_t kLargestPicture = 4096;
// Advance and EndLine stop the pen here, so that many large steps cannot add up beyond the range
// of int32_t.
constexpr int32_t kFarthest = 1'000'000;

// The comparison is done unsigned, before the cast: 4294967295 becomes the limit and not -1.
int32_t Limited(uint32_t value, uint32_t limit)
{
    return static_cast<int32_t>(std::min(value, limit));
}

// For numbers that are decimal even if they begin with 0.
uint32_t ParseDecimal(std::u16string_view text)
{
    // Leading zeros are cut off, so "010" is read as "10". Of a text with nothing but zeros an
    // empty one is left, and the inner min keeps substr within its range.
    return ParseTipNumber(text.substr(std::min(text.find_first_not_of(u'0'), text.size())));
}

SIZE TipExtent(HDC dc, std::u16string_view text)
{
    SIZE size{0, 0};
    GetTextExtentPoint32(dc, text.data(), static_cast<int>(text.size()), &size);
    return size;
}

// Breaks a very long text into lines of about 180 characters. Each ends behind a blank or, if none comes soon, behind a
// punctuation mark.
std::vector<std::u16string_view> WrapLongRun(std::u16string_view run)
{
    constexpr size_t kLine = 180;
    constexpr size_t kLeastRest = 36;
    constexpr size_t kSearched = 32;
    std::vector<std::u16string_view> lines;
    // With more than 216 characters left, a line takes at most 212, so the last line is not empty.
    while (run.size() > kLine + kLeastRest) {
        const std::u16string_view next = run.substr(kLine, kSearched);
        size_t length = kLine;
        // The order of the marks is their rank: a blank anywhere in the searched part wins over a
        // nearer comma. A blank at position 190 is found at 10 and gives a line of 191 characters.
        // With no mark at all the line is cut at 180.
        for (const char16_t mark : std::u16string_view(u" ,.]>}")) {
            if (const size_t found = next.find(mark); found != next.npos) {
                length += found + 1;
                break;
            }
        }
        lines.push_back(run.substr(0, length));
        run.remove_prefix(length);
    }
    lines.push_back(run);
    return lines;
}

// Draws a tab step as an arrow, for authors who are looking for the right tab stops.
void DrawTabArrow(HDC dc, int32_t from, int32_t to, int32_t y)
{
    const auto line = [dc](int32_t x1, int32_t y1, int32_t x2, int32_t y2) {
        MoveToEx(dc, x1, y1, nullptr);
        LineTo(dc, x2, y2);
    };
    const int32_t tip = to - 1;
    const int32_t bar = ScaleWidgetSize(5), head = ScaleWidgetSize(4);
    line(from, y - bar, from, y + bar);
    if (tip > from)
        line(from, y, tip, y);
    // A short step gets no head, as it would reach back over the starting bar. Unscaled, the step
    // must be 8 pixels or more.
    if (tip - from > head + ScaleWidgetSize(2)) {
        line(tip, y, tip - head, y - head);
        line(tip, y, tip - head, y + head);
    }
}

} // namespace

// Goes through the text once, to measure or to draw it.
class C_TipMarkup::Pass
{
public:
    Pass(C_TipMarkup& markup, HDC dc, const RECT& rect, S_TipLook& look, bool measures);
    // Runs before the members are destroyed, so the fonts are no longer selected when they are
    // deleted.
    ~Pass() { RestoreDC(mDC, mSaved); }
    Pass(const Pass&) = delete;
    Pass& operator=(const Pass&) = delete;
    SIZE Run();

private:
    using Handler = void (Pass::*)(const S_TipTag& tag);
    struct S_Entry
    {
        std::u16string_view name;
        Handler handler;
    };
    static std::span<const S_Entry> GetEntries();
    static Handler FindHandler(std::u16string_view name);

    // --- The tags ---

    void OnBold(const S_TipTag& tag);
    void OnItalic(const S_TipTag& tag) { SetFontFlag(mFont.lfItalic, tag); }
    void OnUnderline(const S_TipTag& tag) { SetFontFlag(mFont.lfUnderline, tag); }
    void OnStrikeOut(const S_TipTag& tag) { SetFontFlag(mFont.lfStrikeOut, tag); }
    void OnFont(const S_TipTag& tag);
    // No number and 0 both mean one break.
    void OnLineBreak(const S_TipTag& tag) { EndLine(Limited(std::max(tag.GetNumber(1), 1U), kMostSteps)); }
    void OnTab(const S_TipTag& tag);
    void OnTabStops(const S_TipTag& tag);
    void OnTabWidth(const S_TipTag& tag);
    void OnTabDebug(const S_TipTag& tag) { mbShowsTabs = tag.GetNumber(0) != 0; }
    void OnTextColour(const S_TipTag& tag) { SetTextColor(mDC, tag.GetNumber(GetSysColor(COLOR_INFOTEXT))); }
    void OnTextBackground(const S_TipTag& tag);
    void OnLeft(const S_TipTag&) { mAlignment = DT_LEFT; }
    void OnCentre(const S_TipTag&) { mAlignment = DT_CENTER; }
    void OnRight(const S_TipTag&) { mAlignment = DT_RIGHT; }
    void OnRule(const S_TipTag& tag);
    void OnPicture(const S_TipTag& tag);
    template <COLORREF S_TipLook::*Colour> void OnLookColour(const S_TipTag& tag);
    template <int32_t S_TipLook::*Margin> void OnMargin(const S_TipTag& tag);

    // --- Steps ---

    // Text that waits until its line is complete: where letters of both directions are mixed, only then their order is
    // known.
    struct S_Piece
    {
        // A copy, as the run it comes from ends with its turn of the loop in Run.
        std::u16string text;
        // Shared, so that a font lives on for waiting text after a tag has selected another.
        std::shared_ptr<const GdiObjectOwner> font;
        COLORREF fore;
        COLORREF back;
        int backMode;
    };

    void SelectFont();
    void SetFontFlag(BYTE& flag, const S_TipTag& tag);
    void Place(std::u16string_view run);
    void DrawPieces();
    void EndLine(int32_t count);
    void Align();
    void Advance(int32_t width) { mPen.x = std::min(mPen.x + width, kFarthest); }
    void FillBehind(int32_t left);
    // What measuring found for the current line; null beyond the last one, where nothing is drawn.
    const S_Line* GetLine() const { return mLine < mMarkup.mLines.size() ? &mMarkup.mLines[mLine] : nullptr; }
    // Null while measuring, so the handlers use it as the test for whether to draw.
    const S_Line* GetDrawnLine() const { return mbMeasures ? nullptr : GetLine(); }

    C_TipMarkup& mMarkup;
    const HDC mDC;
    const RECT mRect;
    S_TipLook& mLook;
    const bool mbMeasures;

    LOGFONT mFont;
    LONG mBaseWeight; // of text that is not bold
    std::shared_ptr<const GdiObjectOwner> mSelectedFont;
    std::vector<S_Piece> mPieces;
    // Where the first waiting piece begins; the others follow it without gaps.
    int32_t mPiecesLeft = 0;
    const int mSaved; // mDC's state, as SaveDC numbers it
    CPoint mPen;
    size_t mLine = 0;
    int32_t mDefaultHeight = 0;
    int32_t mLineHeight = 0;
    // Sum of the rules in this line whose width is a percentage of the tip's.
    int32_t mPercent = 0;
    // Of the lines without their percentage rules.
    int32_t mWidest = 0;
    // Positions on the device, not distances from the left edge; sorted and without duplicates.
    std::vector<int32_t> mTabStops;
    int32_t mDefaultTabWidth = 0;
    int32_t mTabWidth = 0;
    UINT mAlignment = DT_LEFT;
    bool mbShowsTabs = false;
    // Until the first text or picture of the line, which is when Align may move the pen.
    bool mbAtLineStart = true;
};

C_TipMarkup::Pass::Pass(C_TipMarkup& markup, HDC dc, const RECT& rect, S_TipLook& look, bool measures)
    : mMarkup(markup)
    , mDC(dc)
    , mRect(rect)
    , mLook(look)
    , mbMeasures(measures)
    , mFont(markup.mFont)
    , mBaseWeight(markup.mFont.lfWeight)
    , mSaved(SaveDC(dc))
    , mPen(rect.left, rect.top)
{
    // Must come before GetTextMetrics, which describes the selected font. The height and tab width
    // taken from it remain the defaults even when a tag changes the font.
    SelectFont();
    SetTextColor(dc, GetSysColor(COLOR_INFOTEXT));
    SetBkColor(dc, look.top);
    SetBkMode(dc, TRANSPARENT);
    TEXTMETRIC metrics;
    GetTextMetrics(dc, &metrics);
    mDefaultHeight = mLineHeight = metrics.tmHeight;
    mDefaultTabWidth = mTabWidth = 4 * metrics.tmAveCharWidth;
}

SIZE C_TipMarkup::Pass::Run()
{
    C_TipReader reader(mMarkup.mText);
    while (!reader.IsAtEnd()) {
        std::u16string text = reader.ReadRun();
        if (text.empty() && !reader.IsAtEnd()) {
            // The call below uses the found handler without a test for null, so ReadTag must
            // return only tags whose names this accepts. For anything else, what it leaves in text
            // is placed like ordinary text.
            const auto isKnown = [](std::u16string_view name) { return FindHandler(name) != nullptr; };
            if (const std::optional<S_TipTag> tag = reader.ReadTag(isKnown, text)) {
                (this->*FindHandler(tag->name))(*tag);
                continue;
            }
        }
        if (!text.empty())
            Place(text);
    }
    // The last line has no break behind it. Without this its waiting text would not be drawn, nor
    // its size recorded.
    EndLine(1);
    for (S_Line& line : mMarkup.mLines) {
        // Percentages can be resolved only now that the widest line is known: with a widest line
        // of 200, a rule of 50% adds 100 to its own line. The returned width leaves them out, so
        // such a rule does not widen the tip.
        if (mbMeasures)
            line.width += MulDiv(mWidest, line.percent, 100);
    }
    return {mWidest, mPen.y - mRect.top};
}

auto C_TipMarkup::Pass::GetEntries() -> std::span<const S_Entry>
{
    // img and dimg share a handler, which looks at the name again, as only dimg heeds the
    // attribute y.
    static constexpr S_Entry kEntries[] = {
        {u"b", &Pass::OnBold},
        {u"i", &Pass::OnItalic},
        {u"u", &Pass::OnUnderline},
        {u"s", &Pass::OnStrikeOut},
        {u"font", &Pass::OnFont},
        {u"br", &Pass::OnLineBreak},
        {u"t", &Pass::OnTab},
        {u"tabdef", &Pass::OnTabStops},
        {u"tabwidth", &Pass::OnTabWidth},
        {u"tabdebug", &Pass::OnTabDebug},
        {u"ct", &Pass::OnTextColour},
        {u"cb", &Pass::OnTextBackground},
        {u"al", &Pass::OnLeft},
        {u"al_l", &Pass::OnLeft},
        {u"al_c", &Pass::OnCentre},
        {u"al_r", &Pass::OnRight},
        {u"hr", &Pass::OnRule},
        {u"img", &Pass::OnPicture},
        {u"dimg", &Pass::OnPicture},
        {u"bg", &Pass::OnLookColour<&S_TipLook::top>},
        {u"bg_t", &Pass::OnLookColour<&S_TipLook::top>},
        {u"bg_m", &Pass::OnLookColour<&S_TipLook::middle>},
        {u"bg_b", &Pass::OnLookColour<&S_TipLook::bottom>},
        {u"bd", &Pass::OnLookColour<&S_TipLook::border>},
        {u"mg_x", &Pass::OnMargin<&S_TipLook::marginX>},
        {u"mg_y", &Pass::OnMargin<&S_TipLook::marginY>},
    };
    return kEntries;
}

auto C_TipMarkup::Pass::FindHandler(std::u16string_view name) -> Handler
{
    const std::span<const S_Entry> entries = GetEntries();
    const auto found = std::ranges::find(entries, name, &S_Entry::name);
    return found == entries.end() ? nullptr : found->handler;
}

// --- Fonts and colours ----------------------------------------------------------------------------------------------

void C_TipMarkup::Pass::SelectFont()
{
    // The new font is selected before the old one is let go, because GDI does not delete a font
    // that is still selected.
    auto font = std::make_shared<const GdiObjectOwner>(CreateFontIndirect(&mFont));
    SelectObject(mDC, font->Get());
    mSelectedFont = std::move(font);
}

void C_TipMarkup::Pass::SetFontFlag(BYTE& flag, const S_TipTag& tag)
{
    flag = !tag.isClosing;
    SelectFont();
}

void C_TipMarkup::Pass::OnBold(const S_TipTag& tag)
{
    constexpr LONG kHeaviest = 900;
    // Doubles the usual weight: 400 becomes 800, and 700 stops at 900. The closing tag returns to
    // the weight of the last font tag, or of the tip's own font.
    mFont.lfWeight = tag.isClosing ? mBaseWeight : std::min(2 * mBaseWeight, kHeaviest);
    SelectFont();
}

void C_TipMarkup::Pass::OnFont(const S_TipTag& tag)
{
    C_StringU face;
    int32_t points = 0;
    int16_t style = 0;
    int16_t rendering = 0;
    if (tag.value.empty() || !ParseFontDescriptionW(C_StringU(tag.value), face, points, style, rendering))
        return;
    // As a bit pattern, -1 would switch on every style.
    const int16_t flags = style == -1 ? int16_t{0} : style;
    mFont = {};
    // A negative height asks for the height of the characters without the leading above them: 9
    // points at 96 dpi give -12.
    mFont.lfHeight = -MulDiv(points, GetScreenDpi(), 72);
    mFont.lfWeight = mBaseWeight = flags & kFontBold ? FW_BOLD : FW_NORMAL;
    mFont.lfItalic = (flags & kFontItalic) != 0;
    mFont.lfUnderline = (flags & kFontUnderline) != 0;
    mFont.lfStrikeOut = (flags & kFontStrikeOut) != 0;
    // One place stays free for the final zero, which the cleared structure already holds.
    const std::u16string_view name = face.GetView().substr(0, std::size(mFont.lfFaceName) - 1);
    std::ranges::copy(name, mFont.lfFaceName);
    SelectFont();
}

// The colour behind a text reaches to the end of its line, so the closing tag fills the rest with the tip's colour
// again.
void C_TipMarkup::Pass::OnTextBackground(const S_TipTag& tag)
{
    // Waiting text is put in its order and drawn first, so that letters of both directions are not
    // exchanged across the edge of the fill.
    DrawPieces();
    SetBkColor(mDC, tag.GetNumber(mLook.top));
    SetBkMode(mDC, tag.isClosing ? TRANSPARENT : OPAQUE);
    FillBehind(mPen.x);
}

void C_TipMarkup::Pass::FillBehind(int32_t left)
{
    if (const S_Line* line = GetDrawnLine())
        FillSolid(mDC, {left, mPen.y, mRect.right, mPen.y + line->height}, GetBkColor(mDC));
}

// --- The tip's own colours and margins, which only measuring reads ---------------------------------------------------

template <COLORREF S_TipLook::*Colour> void C_TipMarkup::Pass::OnLookColour(const S_TipTag& tag)
{
    // Drawing gets a look that already holds these values.
    if (!mbMeasures)
        return;
    mLook.*Colour = tag.GetNumber(mLook.*Colour);
    // A middle colour decides for three colours whatever came before, while a bottom colour only
    // raises a plain background to two. So the order of the two tags does not matter.
    if (Colour == &S_TipLook::middle)
        mLook.background = S_TipLook::kThreeColours;
    else if (Colour == &S_TipLook::bottom && mLook.background == S_TipLook::kSolid)
        mLook.background = S_TipLook::kTwoColours;
}

template <int32_t S_TipLook::*Margin> void C_TipMarkup::Pass::OnMargin(const S_TipTag& tag)
{
    constexpr uint32_t kWidest = 500;
    // A tag without a value leaves the margin alone; an explicit 0 sets it to nothing.
    if (mbMeasures && !tag.value.empty())
        mLook.*Margin = ScaleWidgetSize(Limited(tag.GetNumber(0), kWidest));
}

// --- Text and lines -------------------------------------------------------------------------------------------------

void C_TipMarkup::Pass::Align()
{
    const S_Line* line = GetDrawnLine();
    // Moves the pen once per line, as a later move would put text over what is already there. An
    // alignment tag in the middle of a line thus works from the next one on. For a line of 200 in
    // a tip of 300, centring starts at 50 and right alignment at 100.
    if (mbAtLineStart && line && mAlignment != DT_LEFT) {
        const int32_t room = mRect.right - mRect.left - line->width;
        mPen.x = mRect.left + (mAlignment == DT_CENTER ? room / 2 : room);
    }
    mbAtLineStart = false;
}

void C_TipMarkup::Pass::Place(std::u16string_view run)
{
    constexpr WidgetLength kWidest{2000};
    SIZE size = TipExtent(mDC, run);
    std::vector<std::u16string_view> pieces{run};
    // A run that is too wide becomes a block of several lines inside one line of the tip: as wide
    // as its widest piece and as high as all of them together.
    if (size.cx > kWidest) {
        pieces = WrapLongRun(run);
        size = {0, 0};
        for (const std::u16string_view piece : pieces) {
            const SIZE extent = TipExtent(mDC, piece);
            size = {std::max(size.cx, extent.cx), size.cy + extent.cy};
        }
    }
    Align();
    mLineHeight = std::max(mLineHeight, size.cy);
    const S_Line* line = GetDrawnLine();
    // An ordinary run only waits here, with the colours and font of this moment, since tags may
    // change them before it is drawn.
    if (line && pieces.size() == 1) {
        if (mPieces.empty())
            mPiecesLeft = mPen.x;
        mPieces.push_back({std::u16string(run), mSelectedFont, GetTextColor(mDC), GetBkColor(mDC), GetBkMode(mDC)});
    } else if (line) {
        // A block is drawn at once, so the text waiting before it has to go first.
        DrawPieces();
        CPoint place(mPen.x, mPen.y + line->height - size.cy);
        for (const std::u16string_view piece : pieces) {
            TextOut(mDC, place.x, place.y, piece.data(), static_cast<int>(piece.size()));
            // Only the first piece starts at the pen; the others begin at the left edge of the
            // tip.
            place = {mRect.left, place.y + TipExtent(mDC, piece).cy};
        }
    }
    Advance(size.cx);
}

void C_TipMarkup::Pass::DrawPieces()
{
    const std::vector<S_Piece> pieces = std::exchange(mPieces, {});
    // Nothing waits while measuring. Pieces are added only when the current line has a record, so
    // GetLine() is not null further down.
    if (pieces.empty())
        return;
    std::u16string text;
    for (const S_Piece& piece : pieces)
        text += piece.text;
    // Waiting pieces bring their own colours and fonts; the state that later tags have set must be
    // back afterwards.
    const int state = SaveDC(mDC);
    int32_t x = mPiecesLeft;
    const auto draw = [&](const S_Piece& piece, std::u16string_view part) {
        SelectObject(mDC, piece.font->Get());
        SetTextColor(mDC, piece.fore);
        SetBkColor(mDC, piece.back);
        SetBkMode(mDC, piece.backMode);
        const SIZE size = TipExtent(mDC, part);
        // Texts of different heights end at the bottom of the line.
        TextOut(mDC, x, mPen.y + GetLine()->height - size.cy, part.data(), static_cast<int>(part.size()));
        x += size.cx;
    };
    // The order is worked out for the joined text, since a change of font or colour in the middle
    // of a sentence must not affect it.
    for (const TextStretch& stretch : StretchesFromLeft(text)) {
        std::vector<std::pair<const S_Piece*, std::u16string_view>> parts;
        size_t begin = 0;
        for (const S_Piece& piece : pieces) {
            // The part that piece and stretch have in common. With pieces of 2 and 3 characters, a
            // stretch from 1 to 4 takes one character of the first and two of the second.
            const size_t from = std::max(begin, stretch.begin), to = std::min(begin + piece.text.size(), stretch.end);
            if (from < to)
                parts.emplace_back(&piece, std::u16string_view(text).substr(from, to - from));
            begin += piece.text.size();
        }
        // In a stretch that runs to the left, the later piece stands further left, while x goes on
        // growing to the right.
        if (stretch.runsLeft)
            std::ranges::reverse(parts);
        for (const auto& [piece, part] : parts)
            draw(*piece, part);
    }
    RestoreDC(mDC, state);
}

void C_TipMarkup::Pass::EndLine(int32_t count)
{
    // Comes first, as it still needs the pen and the number of the line that ends.
    DrawPieces();
    if (mbMeasures) {
        mMarkup.mLines.push_back({mPen.x - mRect.left, mLineHeight, mPercent});
        mWidest = std::max(mWidest, mPen.x - mRect.left);
    }
    // While measuring, this is the record added just above. Several breaks at once make one record
    // and repeat its height: 3 breaks after a line of 15 move the pen down by 45.
    if (const S_Line* line = GetLine())
        mPen.y = std::min(mPen.y + count * line->height, kFarthest);
    ++mLine;
    mPen.x = mRect.left;
    mbAtLineStart = true;
    // A line without text or pictures keeps this height.
    mLineHeight = mDefaultHeight;
    mPercent = 0;
    // Only text with a colour behind it fills its line: otherwise lines would cut stripes out of a background with a
    // gradient.
    if (GetBkMode(mDC) == OPAQUE)
        FillBehind(mRect.left);
}

// --- Tabs -----------------------------------------------------------------------------------------------------------

void C_TipMarkup::Pass::OnTabStops(const S_TipTag& tag)
{
    // The new stops replace the old ones, so a tag without a value removes them all.
    mTabStops.clear();
    std::u16string_view rest = tag.value;
    while (!rest.empty()) {
        const size_t length = std::min(rest.find_first_of(u";, "), rest.size());
        const std::u16string_view piece = rest.substr(0, length);
        // Takes the separator along; behind the last piece there is none, hence the limit.
        rest.remove_prefix(std::min(length + 1, rest.size()));
        if (const int32_t stop = Limited(ParseDecimal(piece), kFarthest))
            mTabStops.push_back(mRect.left + ScaleWidgetSize(stop));
    }
    // OnTab searches with upper_bound, which needs sorted stops. "100;50;100" becomes 50 and 100.
    std::ranges::sort(mTabStops);
    mTabStops.erase(std::unique(mTabStops.begin(), mTabStops.end()), mTabStops.end());
}

void C_TipMarkup::Pass::OnTabWidth(const S_TipTag& tag)
{
    constexpr WidgetLength kNarrowest{8};
    const int32_t width = tag.value.empty() ? mDefaultTabWidth : ScaleWidgetSize(Limited(tag.GetNumber(0), kFarthest));
    // The lower limit also keeps OnTab from dividing by 0.
    mTabWidth = std::max<int32_t>(width, kNarrowest);
}

void C_TipMarkup::Pass::OnTab(const S_TipTag& tag)
{
    // Waiting pieces are drawn side by side, so they must go before the pen jumps, or the gap
    // would be lost.
    DrawPieces();
    const int32_t count = Limited(std::max(tag.GetNumber(1), 1U), kMostSteps);
    for (int32_t i = 0; i < count; ++i) {
        const int32_t from = mPen.x;
        // Looks for a stop strictly right of the pen, so a tab at a stop goes on to the next.
        // Behind the last stop, multiples of the tab width count from the left edge: with a width
        // of 32, a pen at 50 moves to 64, and one at 64 to 96.
        const auto stop = std::ranges::upper_bound(mTabStops, from);
        if (stop != mTabStops.end())
            mPen.x = *stop;
        else if (mTabWidth > 0)
            Advance(mTabWidth - (from - mRect.left) % mTabWidth);
        if (mbShowsTabs && !mbMeasures)
            DrawTabArrow(mDC, from, mPen.x, mPen.y + mDefaultHeight / 2);
    }
}

// --- Rules and pictures ---------------------------------------------------------------------------------------------

void C_TipMarkup::Pass::OnRule(const S_TipTag& tag)
{
    DrawPieces();
    constexpr uint32_t kUsualWidth = 100;
    int32_t width = Limited(tag.GetNumber(kUsualWidth), kFarthest);
    // The width of the tip is not known while measuring, so the percentage is only noted for Run
    // to add at the end. Drawing has the rectangle: 50% of 300 is a rule of 150.
    if (tag.value.ends_with(u'%')) {
        if (mbMeasures) {
            mPercent += std::min(width, 100);
            return;
        }
        width = MulDiv(mRect.right - mRect.left, width, 100);
    } else {
        width = ScaleWidgetSize(width);
    }
    if (const S_Line* line = GetDrawnLine()) {
        const int32_t y = mPen.y + line->height / 2;
        const HGDIOBJ former = SelectObject(mDC, C_Pen_::GetPen(GetTextColor(mDC)));
        MoveToEx(mDC, mPen.x, y, nullptr);
        LineTo(mDC, mPen.x + width, y);
        SelectObject(mDC, former);
    }
    Advance(width);
}

void C_TipMarkup::Pass::OnPicture(const S_TipTag& tag)
{
    DrawPieces();
    constexpr WidgetLength kWithoutLine{16};
    if (tag.value.empty() || !mMarkup.mImages)
        return;
    const auto getLength = [&](std::u16string_view attribute) {
        return ScaleWidgetSize(Limited(tag.GetAttribute(attribute), kLargestPicture));
    };
    SIZE size{getLength(u"cx"), getLength(u"cy")};
    // The image function gets both measures or none.
    if (size.cx == 0 || size.cy == 0)
        size = {0, 0};
    // Called in both passes, and has to give an image of the same size each time, or the recorded
    // lines do not fit what is drawn.
    C_GDIImage* image = mMarkup.mImages(Limited(ParseDecimal(tag.value), INT32_MAX), size);
    if (!image)
        return;
    Align();
    mLineHeight = std::max(mLineHeight, image->GetHeight());
    // Shifts the picture only; the height of the line does not grow with it.
    const int32_t lower = tag.name == u"dimg" ? getLength(u"y") : 0;
    if (GetDrawnLine())
        image->Draw(mDC, mPen.x, mPen.y + lower + 1);
    Advance(mbMeasures || GetLine() ? image->GetWidth() : kWithoutLine);
}

// --- Measuring and drawing -------------------------------------------------------------------------------------------

C_TipMarkup::C_TipMarkup(std::u16string text, const LOGFONT& font, Images images)
    : mText(std::move(text))
    , mFont(font)
    , mImages(std::move(images))
{
}

SIZE C_TipMarkup::Measure(HDC dc, S_TipLook& look)
{
    constexpr WidgetLength kKeptFree{100}; // of the screen
    // The pass appends its lines, so those of an earlier measuring must go. The kind of background
    // is reset too, as tags only raise it.
    mLines.clear();
    look.background = S_TipLook::kSolid;
    if (mText.empty())
        return {0, 0};
    const SIZE size = Pass(*this, dc, {0, 0, 0, 0}, look, true).Run();
    POINT cursor{0, 0};
    GetCursorPos(&cursor);
    const CRect area = GetMonitorWorkAreaAt(cursor);
    // Limits only the size that is returned; the recorded lines keep their full widths. The
    // monitor is the one under the mouse.
    return {std::min(size.cx, area.Width() - kKeptFree), std::min(size.cy, area.Height() - kKeptFree)};
}

void C_TipMarkup::Draw(HDC dc, const RECT& rect, const S_TipLook& look)
{
    // A pass takes a look that it may change, though it does so only while measuring. The caller
    // should hand in the one that Measure filled, as the tags for colours and margins are skipped
    // here.
    S_TipLook unchanged = look;
    if (!mText.empty())
        Pass(*this, dc, rect, unchanged, false).Run();
}

} // namespace client
