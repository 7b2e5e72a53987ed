/*
 * Offers style, typeface and size in three combo boxes and draws the remaining buttons itself.
 * Update copies the state at the caret from the engine into the boxes and repaints; OnPaint asks
 * the engine again which buttons are on. In the other direction, OnCommand and OnLButtonDown
 * change the engine, return the focus to the editor and call Update. Buttons have no windows:
 * their index in GetButtons identifies them for drawing, hit testing and highlighting, so their
 * places come from GetButtonRect alone.
 */
#include "editors/engine/rte_toolbar.h"

#include "base/process/client_settings.h"
#include "forms/font_cache.h"
#include "graphics/drawing/fonts.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/draw/scaled.h"
#include "platform/system/text.h"

#include <algorithm>
#include <array>
#include <charconv>

namespace client {

namespace {

enum : int { kStyleBox = 11, kFaceBox = 12, kSizeBox = 13 };

// The %g drops needless zeros, so 220 twips give "11" and 225 give "11.25". The list entries and
// the text looked up by Update both come from here, so that they match exactly.
std::u16string PointsText(int32_t twips)
{
    return platform::Format(u"%g", twips / double{kTwipsOfPoint}); // pages of the web also have sizes like 11.25
}

S_ListLevel Bullets()
{
    S_ListLevel level;
    level.text = u"\u2022";
    return level;
}

S_ListLevel Numbers()
{
    S_ListLevel level;
    level.numberKind = 0;
    // Built from single characters because a string literal would end at its leading zero
    // character and lose the full stop.
    level.text = std::u16string{u'\0', u'.'};
    return level;
}

} // namespace

// The sign decides which other fields count: letter and style for Letter, alignment for Lines. An
// entry written as {} is a gap, which takes up room but can't be clicked.
struct C_RteToolbar::S_Button
{
    enum Sign : uint8_t { Letter, Lines, Bullet, Number, Gap } sign = Gap;
    const char16_t* letter = u"";
    uint32_t style = 0; // the style of characters that the button switches
    TextAlignment alignment = TextAlignment::Left;
};

std::span<const C_RteToolbar::S_Button> C_RteToolbar::GetButtons()
{
    static constexpr S_Button kButtons[] = {
        {S_Button::Letter, u"B", kBold},
        {S_Button::Letter, u"I", kItalic},
        {S_Button::Letter, u"U", kUnderlined},
        {},
        {S_Button::Lines, u"", 0, TextAlignment::Left},
        {S_Button::Lines, u"", 0, TextAlignment::Centre},
        {S_Button::Lines, u"", 0, TextAlignment::Right},
        {S_Button::Lines, u"", 0, TextAlignment::Justified},
        {},
        {S_Button::Bullet},
        {S_Button::Number},
    };
    return kButtons;
}

// Gives the height for one row, or for two if the buttons don't fit beside the boxes. The buttons'
// extent is a difference of two places, so it doesn't depend on mRow and OnSize may call this to
// set mRow. At a scale of 1 the extent is 222; with boxes that end at 312, a bar narrower than 312
// + 222 + 8 = 542 gets two rows.
int32_t C_RteToolbar::GetBarHeight(int32_t width) const
{
    const RECT last = GetButtonRect(GetButtons().size() - 1);
    const int32_t buttons = last.right - GetButtonRect(0).left;
    return Scaled(mBoxesRight + buttons + Scaled(8) > width ? 54 : 28);
}

void C_RteToolbar::OnSize(UINT, int cx, int)
{
    // GetButtonRect reads this flag, so it has to be renewed with each new width, before painting
    // and hit testing.
    mRow = GetBarHeight(cx) > Scaled(28);
    Invalidate(FALSE);
}

BOOL C_RteToolbar::CreateBar(CWnd& parent, int32_t id)
{
    if (!CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, RECT{0, 0, 0, 0}, &parent, id))
        return FALSE;
    int32_t left = Scaled(4);
    const HFONT font = GetDefaultFont();
    // Each call moves left past the new box, so the order of the calls is the order on screen, and
    // the final value becomes mBoxesRight. The list height is part of the height of the window.
    const auto AddBox = [&](int box, int32_t width) {
        constexpr ScreenLength kListHeight{240};
        const HWND window = CreateWindowEx(0, WC_COMBOBOX, u"", WS_CHILD | WS_VISIBLE | WS_VSCROLL | CBS_DROPDOWNLIST,
                                           left, Scaled(3), width, kListHeight, m_hWnd, box, 0, nullptr);
        platform::SendMessage(window, WM_SETFONT, font, 0);
        left += width + Scaled(4);
        return window;
    };
    // The widths come from the settings; the limits keep a box from vanishing or pushing the
    // others far out of the bar.
    mStyle = AddBox(kStyleBox, Scaled(std::clamp<int32_t>(g_ClientSettings.rtfStyleBoxWidth, 20, 400)));
    mFace = AddBox(kFaceBox, Scaled(std::clamp<int32_t>(g_ClientSettings.rtfTypefaceBoxWidth, 20, 400)));
    mSize = AddBox(kSizeBox, Scaled(46));
    mBoxesRight = left;
    for (const std::u16string& face : FontFaces())
        platform::SendMessage(mFace, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(face.c_str()));
    // Only the common sizes; Update adds another one when the text at the caret has it.
    for (const int32_t points : {8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72})
        platform::SendMessage(mSize, CB_ADDSTRING, 0,
                              reinterpret_cast<LPARAM>(PointsText(points * kTwipsOfPoint).c_str()));
    Update();
    return TRUE;
}

// Lists the paragraph and character styles of the document, followed by the usual ones it doesn't
// have yet.
void C_RteToolbar::FillStyles()
{
    std::vector<std::u16string> names;
    for (const auto& [number, style] : mEditor.GetEngine().GetDocument().styles) {
        if (style.kind == S_TextStyle::Paragraph || style.kind == S_TextStyle::Character)
            names.push_back(style.name);
    }
    for (const std::u16string_view name : C_RichTextEngine::GetUsualStyles()) {
        if (mEditor.GetEngine().FindStyle(name) < 0)
            names.emplace_back(name);
    }
    // This runs with every Update, so the box is refilled only if the names differ. A refill also
    // clears the selection, which is why Update calls this before it selects a style.
    if (names == mKnownStyles)
        return;
    mKnownStyles = std::move(names);
    platform::SendMessage(mStyle, CB_RESETCONTENT, 0, 0);
    for (const std::u16string& name : mKnownStyles)
        platform::SendMessage(mStyle, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(name.c_str()));
}

void C_RteToolbar::Update()
{
    if (!m_hWnd)
        return;
    FillStyles();
    const C_RichTextEngine& engine = mEditor.GetEngine();
    const S_CharacterFormat& format = engine.GetCharacterFormat();
    // A text that is missing in the list is added, so that the box always shows how the text looks.
    const auto Select = [](HWND box, const std::u16string& text) {
        // An empty text clears the selection, and no blank entry is added to the list.
        if (text.empty()) {
            platform::SendMessage(box, CB_SETCURSEL, static_cast<WPARAM>(-1), 0);
            return;
        }
        // The start index -1 searches the whole list from the top. The comparison ignores case, so
        // "arial" finds "Arial".
        LRESULT index = platform::SendMessage(box, CB_FINDSTRINGEXACT, static_cast<WPARAM>(-1),
                                              reinterpret_cast<LPARAM>(text.c_str()));
        if (index < 0)
            index = platform::SendMessage(box, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str()));
        platform::SendMessage(box, CB_SETCURSEL, static_cast<WPARAM>(index), 0);
    };
    const auto& styles = engine.GetDocument().styles;
    // A character style takes precedence over the style of the paragraph; 0 means that the text
    // has none.
    const int32_t number = format.styleNumber ? format.styleNumber : engine.GetParagraphFormat().styleNumber;
    const auto style = styles.find(number);
    // Stays empty, and so leaves the box blank, if a number other than 0 is unknown to the
    // document. Number 0 without an entry shows the first of the usual styles.
    std::u16string styleName;
    if (style != styles.end())
        styleName = style->second.name;
    else if (number == 0)
        styleName = C_RichTextEngine::GetUsualStyles().front();
    Select(mStyle, styleName);
    Select(mFace, format.face);
    Select(mSize, PointsText(format.size));
    const bool isEnabled = !engine.IsReadOnly();
    for (const HWND box : {mStyle, mFace, mSize}) {
        // Asks first, so that boxes already in the right state are not switched again with every
        // move of the caret.
        if (platform::IsWindowEnabled(box) != static_cast<BOOL>(isEnabled))
            platform::EnableWindow(box, isEnabled);
    }
    Invalidate(FALSE);
}

BOOL C_RteToolbar::OnCommand(WPARAM wParam, LPARAM lParam)
{
    const HWND box = LOWORD(wParam) == kStyleBox ? mStyle : LOWORD(wParam) == kFaceBox ? mFace : mSize;
    if (HIWORD(wParam) == CBN_SETFOCUS)
        mEditor.OnBarFocus();
    // Gives the focus back when a list closes, even if nothing new was chosen. If the focus has
    // already moved elsewhere, it is left there.
    if (HIWORD(wParam) == CBN_CLOSEUP && platform::GetFocus() == box)
        mEditor.SetFocus();
    // While the list is open, arrow keys choose nothing yet.
    if (HIWORD(wParam) != CBN_SELCHANGE || platform::SendMessage(box, CB_GETDROPPEDSTATE, 0, 0))
        return CWnd::OnCommand(wParam, lParam);
    const std::u16string text = [&] {
        const LRESULT index = platform::SendMessage(box, CB_GETCURSEL, 0, 0);
        // One more character than the reported length leaves room for the final zero. A failed
        // query gives -1, which counts as 0, so the buffer still holds that zero and the text is
        // empty.
        std::u16string chosen(static_cast<size_t>(std::max<LRESULT>(
                                  platform::SendMessage(box, CB_GETLBTEXTLEN, static_cast<WPARAM>(index), 0), 0)) +
                                  1,
                              u'\0');
        platform::SendMessage(box, CB_GETLBTEXT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(chosen.data()));
        return std::u16string(chosen.c_str());
    }();
    C_RichTextEngine& engine = mEditor.GetEngine();
    if (LOWORD(wParam) == kStyleBox) {
        // The list also offers usual styles that the document lacks, so a chosen one may have to
        // be made first.
        engine.ApplyStyle(engine.FindOrMakeStyle(text));
    } else if (LOWORD(wParam) == kFaceBox) {
        engine.ChangeCharacterFormat([&](S_CharacterFormat& format) { format.face = text; });
    } else {
        const std::string digits = AnsiFromWide(text);
        double points = 0;
        // Reads "11.25" as 11.25, stored as 225 twips. If the text is no number, points stays 0
        // and the size is left unchanged.
        std::from_chars(digits.data(), digits.data() + digits.size(), points);
        if (points > 0)
            engine.ChangeCharacterFormat(
                [&](S_CharacterFormat& format) { format.size = static_cast<int32_t>(points * kTwipsOfPoint); });
    }
    mEditor.SetFocus();
    Update();
    return TRUE;
}

// --- Buttons --------------------------------------------------------------------------------------------------------

RECT C_RteToolbar::GetButtonRect(size_t index) const
{
    // The buttons begin beside the boxes, or at the left edge of the second row. A button takes 23
    // with the space after it and a gap 8, so the first alignment button, index 4, lies 3 * 23 + 8
    // = 77 after the first button.
    int32_t left = (mRow ? 0 : mBoxesRight) + Scaled(4);
    const int32_t top = Scaled(mRow ? 29 : 3);
    for (size_t before = 0; before < index; ++before)
        left += GetButtons()[before].sign == S_Button::Gap ? Scaled(8) : Scaled(23);
    return {left, top, left + Scaled(22), top + Scaled(22)};
}

// Gives -1 for gaps and for the narrow space between buttons, as PtInRect leaves out the right and
// bottom edges.
int32_t C_RteToolbar::FindButton(CPoint point) const
{
    for (size_t index = 0; index < GetButtons().size(); ++index) {
        const RECT rect = GetButtonRect(index);
        if (GetButtons()[index].sign != S_Button::Gap && PtInRect(&rect, point))
            return static_cast<int32_t>(index);
    }
    return -1;
}

// The first two numbers of a list, each as five rows of three dots.
static constexpr std::array<uint8_t, 5> kDigits[] = {{0b010, 0b110, 0b010, 0b010, 0b111},
                                                     {0b110, 0b001, 0b010, 0b100, 0b111}};

// Goes through the 15 dots row by row. Dot 4 is row 1, column 1, and is tested with 4 >> 1 = 2, so
// the highest of the three bits is the left dot.
static void DrawDigit(HDC dc, const std::array<uint8_t, 5>& rows, POINT corner, int32_t pixel, HBRUSH brush)
{
    for (int32_t dot = 0; dot < 15; ++dot) {
        const int32_t x = corner.x + dot % 3 * pixel, y = corner.y + dot / 3 * pixel;
        const RECT place = {x, y, x + pixel, y + pixel};
        if (rows[static_cast<size_t>(dot / 3)] & (4 >> dot % 3))
            FillRect(dc, &place, brush);
    }
}

void C_RteToolbar::DrawSign(HDC dc, const S_Button& button, const RECT& rect, COLORREF colour) const
{
    SetDCBrushColor(dc, colour);
    const auto brush = static_cast<HBRUSH>(GetStockObject(DC_BRUSH));
    const int32_t pixel = Scaled(1);
    if (button.sign == S_Button::Letter) {
        // Bold is added for every letter so that it stays readable; the button's own style then
        // makes the letter slanted or underlined as an example of its effect.
        const C_Font font(C_MultiString(C_StringA("Times New Roman")), 11,
                          static_cast<int16_t>(button.style | kFontBold));
        SelectObject(dc, font.GetFont());
        SetTextColor(dc, colour);
        SetBkMode(dc, TRANSPARENT);
        RECT place = rect;
        DrawText(dc, button.letter, 1, &place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
        return;
    }
    const int32_t width = Scaled(12);
    const int32_t left = (rect.left + rect.right - width) / 2;
    // Four bars, 3 apart, make up the picture. For alignments the second and fourth are 4 shorter:
    // on the right for Left, on the left for Right, and by 2 on both sides for Centre. Justified
    // keeps all four at full width.
    for (int32_t line = 0; line < 4; ++line) {
        const int32_t top = rect.top + Scaled(6 + 3 * line);
        const bool isShort = line % 2 == 1 && button.alignment != TextAlignment::Justified;
        RECT bar = {left, top, left + width, top + pixel};
        if (button.sign == S_Button::Lines) {
            const int32_t missing = isShort ? Scaled(4) : 0;
            const int32_t besideBar = button.alignment == TextAlignment::Centre ? missing / 2 : missing;
            if (button.alignment != TextAlignment::Left)
                bar.left += besideBar;
            if (button.alignment != TextAlignment::Right)
                bar.right -= besideBar;
        } else if (line % 2 == 0) {
            // List signs use only bars 0 and 2, each with a mark before it. The mark begins one
            // pixel above the bar, and a digit two, so that both are centred on it.
            const RECT mark = {left, top - pixel, left + Scaled(3), top - pixel + Scaled(3)};
            if (button.sign == S_Button::Bullet)
                FillRect(dc, &mark, brush);
            else
                DrawDigit(dc, kDigits[line / 2], {left, top - 2 * pixel}, pixel, brush);
            bar.left += Scaled(5);
        } else {
            continue;
        }
        FillRect(dc, &bar, brush);
    }
}

void C_RteToolbar::OnPaint()
{
    CPaintDC dc(this);
    const CRect area = ClientRect();
    // WS_CLIPCHILDREN keeps this fill off the combo boxes; the rest must be covered here.
    dc.FillSolidRect(&area, static_cast<COLORREF>(g_ClientSettings.rtfToolbarBackColour));
    const C_RichTextEngine& engine = mEditor.GetEngine();
    const S_CharacterFormat& format = engine.GetCharacterFormat();
    // Null if the paragraph is in no list, so both list buttons test it before reading its kind.
    const S_ListLevel* list = engine.GetList();
    for (size_t index = 0; index < GetButtons().size(); ++index) {
        const S_Button& button = GetButtons()[index];
        if (button.sign == S_Button::Gap)
            continue;
        const RECT rect = GetButtonRect(index);
        constexpr int32_t kBullet = 23;
        // The number button is lit for a list of any kind other than kBullet, not just for the
        // kind that it sets itself.
        const bool isOn = button.sign == S_Button::Letter   ? (format.style & button.style) != 0
                          : button.sign == S_Button::Lines  ? engine.GetParagraphFormat().alignment == button.alignment
                          : button.sign == S_Button::Bullet ? list && list->numberKind == kBullet
                                                            : list && list->numberKind != kBullet;
        constexpr COLORREF kOn = 0xF7E6CD;
        constexpr COLORREF kHot = 0xFBF3E6;
        // A button that is on keeps its colour under the mouse.
        if (isOn || static_cast<int32_t>(index) == mHot)
            dc.FillSolidRect(&rect, isOn ? kOn : kHot);
        DrawSign(dc.m_hDC, button, rect,
                 engine.IsReadOnly() ? 0x8D8D8D : static_cast<COLORREF>(g_ClientSettings.rtfToolbarTextColour));
    }
    const RECT line = {0, area.bottom - 1, area.right, area.bottom};
    dc.FillSolidRect(&line, static_cast<COLORREF>(g_ClientSettings.rtfToolbarBorderColour));
}

void C_RteToolbar::OnMouseMove(UINT, CPoint point)
{
    const int32_t hot = FindButton(point);
    if (hot == mHot)
        return;
    mHot = hot;
    // Windows reports that the mouse has left only on request; without it the last button would
    // stay highlighted.
    AwaitMouseLeave(m_hWnd);
    Invalidate(FALSE);
}

void C_RteToolbar::OnMouseLeave()
{
    mHot = -1;
    Invalidate(FALSE);
}

void C_RteToolbar::OnLButtonDown(UINT, CPoint point)
{
    const int32_t index = FindButton(point);
    C_RichTextEngine& engine = mEditor.GetEngine();
    if (index < 0 || engine.IsReadOnly())
        return;
    const S_Button& button = GetButtons()[static_cast<size_t>(index)];
    if (button.sign == S_Button::Letter) {
        // Read once before the change, so that the lambda sets or clears the style alike in
        // whatever format it is given, instead of flipping each one.
        const bool isSet = engine.GetCharacterFormat().style & button.style;
        engine.ChangeCharacterFormat([&](S_CharacterFormat& format) {
            format.style = isSet ? format.style & ~button.style : format.style | button.style;
        });
    } else if (button.sign == S_Button::Lines) {
        engine.ChangeParagraphFormat([&](S_ParagraphFormat& format) { format.alignment = button.alignment; });
    } else {
        const S_ListLevel wanted = button.sign == S_Button::Bullet ? Bullets() : Numbers();
        const S_ListLevel* list = engine.GetList();
        // A second click on the same kind of list removes the list; a click on the other button
        // turns it into that kind.
        engine.SetList(list && list->numberKind == wanted.numberKind ? std::nullopt : std::optional(wanted));
    }
    mEditor.SetFocus();
    Update();
}

} // namespace client
