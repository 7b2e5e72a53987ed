// The dialogs that choose a colour or a font.
#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/controls/list_box.h"
#include "platform/controls/static.h"
#include "platform/controls/up_down.h"
#include "platform/dialog/choice_hooks.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/dialog_texts.h"
#include "platform/dialog/message_box.h"
#include "platform/draw/surface.h"
#include "platform/draw/text.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/window/input.h"
#include "platform/window/look.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"

#include <algorithm>
#include <iterator>
#include <map>

namespace platform {

namespace {

// --- Colour ---------------------------------------------------------------------------------------------------------

enum ColourItem { kPalette = 100, kPreview, kRedField, kGreenField = kRedField + 2, kBlueField = kGreenField + 2 };

// The number of colours must be a multiple of this, because CellOf divides to get the rows: 48 / 8
// = 6. A 49th colour would lie below the area.
constexpr int kColumns = 8;
// A COLORREF has red in its lowest byte, so 0x0000FF is red and 0xFF0000 blue. 0x400040 occurs
// twice, and both cells are marked when it is the chosen colour.
constexpr COLORREF kPaletteColours[] = {
    0x8080FF, 0x80FFFF, 0x80FF80, 0x80FF00, 0xFFFF80, 0xFF8000, 0xC080FF, 0xFF80FF, 0x0000FF, 0x00FFFF,
    0x00FF80, 0x40FF00, 0xFFFF00, 0xC08000, 0xC08080, 0xFF00FF, 0x404080, 0x4080FF, 0x00FF00, 0x808000,
    0x804000, 0xFF8080, 0x400080, 0x8000FF, 0x000080, 0x0080FF, 0x008000, 0x408000, 0xFF0000, 0xA00000,
    0x800080, 0xFF0080, 0x000040, 0x004080, 0x004000, 0x404000, 0x800000, 0x400000, 0x400040, 0x800040,
    0x000000, 0x008080, 0x408080, 0x808080, 0x808040, 0xC0C0C0, 0x400040, 0xFFFFFF,
};

// Each pair of arrows must directly follow its number field, because UDS_AUTOBUDDY takes the
// control created before it. Its id must be that of the field plus 1, which the code below uses to
// reach it. The palette needs SS_NOTIFY to report clicks.
const DialogItem kColourItems[] = {
    {kPalette, WC_STATIC, SS_OWNERDRAW | SS_NOTIFY, 7, 7, 144, 90},
    {-1, WC_STATIC, 0, 160, 9, 30, 10, texts::kRed},
    {kRedField, WC_EDIT, kTab | WS_BORDER, 195, 7, 35, 13},
    {kRedField + 1, UPDOWN_CLASS, UDS_SETBUDDYINT | UDS_AUTOBUDDY | UDS_ALIGNRIGHT, 0, 0, 0, 0},
    {-1, WC_STATIC, 0, 160, 27, 30, 10, texts::kGreen},
    {kGreenField, WC_EDIT, kTab | WS_BORDER, 195, 25, 35, 13},
    {kGreenField + 1, UPDOWN_CLASS, UDS_SETBUDDYINT | UDS_AUTOBUDDY | UDS_ALIGNRIGHT, 0, 0, 0, 0},
    {-1, WC_STATIC, 0, 160, 45, 30, 10, texts::kBlue},
    {kBlueField, WC_EDIT, kTab | WS_BORDER, 195, 43, 35, 13},
    {kBlueField + 1, UPDOWN_CLASS, UDS_SETBUDDYINT | UDS_AUTOBUDDY | UDS_ALIGNRIGHT, 0, 0, 0, 0},
    {kPreview, WC_STATIC, SS_OWNERDRAW, 160, 65, 70, 32},
    {IDOK, WC_BUTTON, kTab | BS_DEFPUSHBUTTON, 126, 105, 50, 14, texts::kOk},
    {IDCANCEL, WC_BUTTON, kTab, 180, 105, 50, 14, texts::kCancel},
};

// Edits a copy of the colour, through the palette or the three numbers. Both ways change mColour
// and then repaint; the question receives it only after OK.
class ColourDialog
{
public:
    // Only the lower 24 bits are the colour. A set bit above them would keep mColour from
    // equalling any palette entry.
    explicit ColourDialog(ColorQuestion& question)
        : mQuestion(question)
        , mColour(question.colour & 0xFFFFFF)
    {
    }

    bool Run()
    {
        const DialogTemplate dialog{texts::kColour, 0, 237, 126, kColourItems};
        if (RunDialog(dialog, {mQuestion.owner, ForwardToOwner<ColourDialog>, reinterpret_cast<LPARAM>(this)}) != IDOK)
            return false;
        mQuestion.colour = mColour;
        return true;
    }

    LRESULT OnMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
    {
        switch (message) {
        case WM_INITDIALOG:
            // The arrows start with the range 0 to 100, so this must come before ShowNumbers,
            // which sets values up to 255.
            for (const int id : {kRedField, kGreenField, kBlueField})
                SendDlgItemMessage(window, id + 1, UDM_SETRANGE32, 0, 255);
            ShowNumbers(window);
            return TRUE;
        case WM_DRAWITEM: Draw(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)); return TRUE;
        case WM_COMMAND: return OnCommand(window, LOWORD(wParam), HIWORD(wParam));
        default: return FALSE;
        }
    }

private:
    // Returns the place of a palette cell, for drawing as well as for finding the clicked one.
    // Multiplying before dividing spreads the leftover pixels: at a width of 290, column 0 covers
    // 0 to 33 and column 1 starts at 36. The 3 pixels between them belong to no cell.
    static RECT CellOf(const RECT& area, int index)
    {
        const int rows = static_cast<int>(std::size(kPaletteColours)) / kColumns;
        const int column = index % kColumns;
        const int row = index / kColumns;
        return {area.left + (area.right - area.left) * column / kColumns,
                area.top + (area.bottom - area.top) * row / rows,
                area.left + (area.right - area.left) * (column + 1) / kColumns - 3,
                area.top + (area.bottom - area.top) * (row + 1) / rows - 3};
    }

    void Draw(const DRAWITEMSTRUCT& item) const
    {
        if (item.CtlID == kPreview) {
            look::DrawSurface(item.hDC, item.rcItem, {mColour, look::kField});
            return;
        }
        // The cells leave gaps, so the background is painted first. FillRect takes a system colour
        // in place of a brush as its index plus 1.
        FillRect(item.hDC, &item.rcItem, COLOR_BTNFACE + 1);
        for (int i = 0; i < static_cast<int>(std::size(kPaletteColours)); ++i) {
            const bool chosen = kPaletteColours[i] == mColour;
            look::DrawSurface(item.hDC, CellOf(item.rcItem, i),
                              {kPaletteColours[i], chosen ? look::kHotButton.line : look::kField}, chosen ? 2 : 1);
        }
    }

    // Writes mColour into the three fields; 0x0080FF gives 255, 128 and 0. Each write changes a
    // field's text, which is reported as EN_CHANGE. Without mbFilling, going from black to white
    // would stop at red: after the first write OnCommand would read 255, 0, 0 back into mColour,
    // and green and blue would be set to 0.
    void ShowNumbers(HWND window)
    {
        mbFilling = true;
        for (const auto& [id, shift] : {std::pair{kRedField, 0}, {kGreenField, 8}, {kBlueField, 16}})
            SendDlgItemMessage(window, id + 1, UDM_SETPOS32, 0, static_cast<LPARAM>((mColour >> shift) & 0xFF));
        mbFilling = false;
    }

    LRESULT OnCommand(HWND window, int id, UINT code)
    {
        if (id == IDOK || id == IDCANCEL) {
            EndDialog(window, id);
        } else if (id == kPalette) {
            // The command does not say where the palette was clicked, so the position comes from
            // the mouse pointer. A click into a gap changes no colour.
            RECT area;
            POINT point;
            const HWND palette = GetDlgItem(window, kPalette);
            GetClientRect(palette, &area);
            GetCursorPos(&point);
            ScreenToClient(palette, &point);
            for (int i = 0; i < static_cast<int>(std::size(kPaletteColours)); ++i) {
                const RECT cell = CellOf(area, i);
                if (PtInRect(&cell, point))
                    mColour = kPaletteColours[i];
            }
            ShowNumbers(window);
        } else if (code == EN_CHANGE && !mbFilling) {
            // Asks the arrows beside the field, which read the number from its text.
            const auto part = [&](int item) {
                return static_cast<unsigned>(SendDlgItemMessage(window, item + 1, UDM_GETPOS32, 0, 0));
            };
            mColour = RGB(part(kRedField), part(kGreenField), part(kBlueField));
        }
        // Either way of choosing changes both the marked cell and the preview.
        for (const int changed : {kPalette, kPreview})
            InvalidateRect(GetDlgItem(window, changed), nullptr, FALSE);
        return TRUE;
    }

    ColorQuestion& mQuestion;
    COLORREF mColour;
    bool mbFilling = false;
};

// --- Font -----------------------------------------------------------------------------------------------------------

enum FontItem { kFace = 100, kStyle, kFontSize, kUnderline, kStrikeOut, kSample, kFontColour };

// Only the faces are sorted by the list box. The styles must keep their order because their line
// number is evaluated, and the sizes are added in ascending order already.
const DialogItem kFontItems[] = {
    {-1, WC_STATIC, 0, 7, 7, 100, 10, texts::kFontLabel},
    {kFace, WC_LISTBOX, kTab | WS_BORDER | WS_VSCROLL | LBS_NOTIFY | LBS_SORT, 7, 18, 110, 74},
    {-1, WC_STATIC, 0, 124, 7, 60, 10, texts::kStyleLabel},
    {kStyle, WC_LISTBOX, kTab | WS_BORDER | LBS_NOTIFY, 124, 18, 70, 40},
    {-1, WC_STATIC, 0, 201, 7, 40, 10, texts::kSizeLabel},
    {kFontSize, WC_LISTBOX, kTab | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 201, 18, 40, 74},
    {kUnderline, WC_BUTTON, kTab | BS_AUTOCHECKBOX, 124, 64, 75, 11, texts::kUnderline},
    {kStrikeOut, WC_BUTTON, kTab | BS_AUTOCHECKBOX, 124, 78, 75, 11, texts::kStrikeout},
    {kSample, WC_STATIC, SS_CENTER | SS_CENTERIMAGE | SS_NOPREFIX | WS_BORDER, 7, 98, 234, 36, {u"AaBbYyZz 123"}},
    {kFontColour, WC_BUTTON, kTab, 7, 141, 60, 14, texts::kFontColour},
    {IDOK, WC_BUTTON, kTab | BS_DEFPUSHBUTTON, 137, 141, 50, 14, texts::kOk},
    {IDCANCEL, WC_BUTTON, kTab, 191, 141, 50, 14, texts::kCancel},
};
// The line number is a sum: 2 for bold and 1 for italic, so bold italic is 3.
const UiText kStyleNames[] = {texts::kRegular, texts::kItalic, texts::kBold, texts::kBoldItalic};
// In points; FillSizes converts them to pixels.
constexpr int kSizes[] = {8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72};

// Edits copies of the font and the colour. After each relevant command TakeOver reads all controls
// into mFont and renews the sample; Run hands the copies over only after OK.
class FontDialog
{
public:
    explicit FontDialog(FontQuestion& question)
        : mQuestion(question)
        , mFont(question.font)
        , mColour(question.colour)
    {
    }
    // Deletes the last sample font. ShowSample has already deleted the ones before it.
    ~FontDialog() { DeleteObject(mSample); }

    bool Run()
    {
        const DialogTemplate dialog{texts::kFont, 0, 248, 162, kFontItems};
        if (RunDialog(dialog, {mQuestion.owner, ForwardToOwner<FontDialog>, reinterpret_cast<LPARAM>(this)}) != IDOK)
            return false;
        mQuestion.font = mFont;
        mQuestion.colour = mColour;
        mQuestion.chosen = mChosen;
        return true;
    }

    LRESULT OnMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
    {
        if (message == WM_INITDIALOG) {
            Fill(window);
            return TRUE;
        }
        // Gives the sample the chosen colour. The brush belongs to the system and must not be
        // deleted.
        if (message == WM_CTLCOLORSTATIC && lParam == GetDlgItem(window, kSample)) {
            SetTextColor(static_cast<HDC>(wParam), mColour);
            SetBkColor(static_cast<HDC>(wParam), GetSysColor(COLOR_WINDOW));
            return GetSysColorBrush(COLOR_WINDOW);
        }
        if (message != WM_COMMAND)
            return FALSE;
        const int id = LOWORD(wParam);
        if (id == IDOK || id == IDCANCEL) {
            EndDialog(window, id);
            return TRUE;
        }
        const bool isList = id == kFace || id == kStyle || id == kFontSize;
        // Lets through a new selection in a list or a click on a button; other notifications, such
        // as those about focus, change nothing.
        if (HIWORD(wParam) != (isList ? LBN_SELCHANGE : BN_CLICKED))
            return TRUE;
        // The ids from kFace to kStrikeOut are in the order of the bits in FontQuestion::Part:
        // kFontSize - kFace is 2, and 1 << 2 is Size. kFontColour does not fit this pattern and is
        // handled apart.
        if (id != kFontColour)
            mChosen |= 1u << (id - kFace);
        else if (ColorQuestion question{window, mColour}; ChooseColor(question)) {
            // Reached only after OK in the colour dialog; a cancel there does not count as a
            // choice.
            mChosen |= FontQuestion::Colour;
            mColour = question.colour;
        }
        TakeOver(window);
        return TRUE;
    }

private:
    // A sorted list may insert the line anywhere, so the data must go to the index that
    // LB_ADDSTRING returns.
    static void Add(HWND window, int id, const WCHAR* text, LPARAM data)
    {
        const LRESULT index = SendDlgItemMessage(window, id, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
        SendDlgItemMessage(window, id, LB_SETITEMDATA, static_cast<WPARAM>(index), data);
    }

    void Fill(HWND window)
    {
        for (const std::u16string& face : FontFaces())
            Add(window, kFace, face.c_str(), 0);
        SendDlgItemMessage(window, kFace, LB_SELECTSTRING, static_cast<WPARAM>(-1),
                           reinterpret_cast<LPARAM>(mFont.lfFaceName));
        for (const UiText& style : kStyleNames)
            Add(window, kStyle, style.ForThread(), 0);
        SendDlgItemMessage(window, kStyle, LB_SETCURSEL, (mFont.lfWeight > 550 ? 2 : 0) + (mFont.lfItalic ? 1 : 0), 0);
        FillSizes(window);
        // Set even if the boxes are hidden below, because TakeOver reads them in any case and
        // would otherwise clear both effects.
        CheckDlgButton(window, kUnderline, mFont.lfUnderline != 0);
        CheckDlgButton(window, kStrikeOut, mFont.lfStrikeOut != 0);
        for (const int id : {kUnderline, kStrikeOut, kFontColour})
            ShowWindow(GetDlgItem(window, id), mQuestion.withEffects ? SW_SHOWNA : SW_HIDE);
        ShowSample(window);
    }

    // Fills the list with the usual sizes, and with the font's own size if it is a different one.
    void FillSizes(HWND window)
    {
        constexpr int kUsualSize = 10;
        // A height of 0 leaves the size to the system. It is replaced by 10 points, which at 96
        // dpi is -13.
        if (mFont.lfHeight == 0)
            mFont.lfHeight = -MulDiv(kUsualSize, ScreenDpi(), 72);
        const int own = std::abs(mFont.lfHeight);
        std::map<int, std::u16string> sizes; // by the height of the font
        const int points = MulDiv(own, 72, ScreenDpi());
        // Tests whether the height comes from whole points. At 96 dpi, 13 pixels give 10 points
        // and back 13, so "10". But 14 pixels give 11 points and back 15, so the text is "10.5".
        const bool isWhole = MulDiv(points, ScreenDpi(), 72) == own;
        if (own > 0)
            sizes[own] = isWhole ? Format(u"%d", points) : Format(u"%d.5", own * 72 / ScreenDpi());
        // Replaces the font's own entry if the height is the same, so no height is listed twice.
        for (const int usual : kSizes)
            sizes[MulDiv(usual, ScreenDpi(), 72)] = Format(u"%d", usual);
        for (const auto& [height, text] : sizes)
            Add(window, kFontSize, text.c_str(), height);
        // The map is ordered by height, as are the lines, so a position in the map is also the
        // line number.
        SendDlgItemMessage(window, kFontSize, LB_SETCURSEL,
                           static_cast<WPARAM>(std::distance(sizes.begin(), sizes.find(own))), 0);
    }

    // Reads all controls, not just the changed one. A weight of 500 therefore becomes FW_NORMAL
    // even if only the size was changed; mChosen tells the caller which parts the user really
    // touched.
    void TakeOver(HWND window)
    {
        const auto chosen = [&](int id) { return SendDlgItemMessage(window, id, LB_GETCURSEL, 0, 0); };
        const LRESULT face = chosen(kFace);
        WCHAR name[256] = {};
        // lfFaceName has room for 31 characters and the final zero. A longer name is skipped and
        // the former face stays.
        if (face >= 0 && SendDlgItemMessage(window, kFace, LB_GETTEXTLEN, static_cast<WPARAM>(face), 0) < 32) {
            SendDlgItemMessage(window, kFace, LB_GETTEXT, static_cast<WPARAM>(face), reinterpret_cast<LPARAM>(name));
            std::copy_n(name, 32, mFont.lfFaceName);
        }
        const LRESULT style = std::max<LRESULT>(chosen(kStyle), 0);
        mFont.lfWeight = style >= 2 ? FW_BOLD : FW_NORMAL;
        mFont.lfItalic = style % 2;
        // The lines hold positive heights. In a LOGFONT a negative height is that of the
        // characters without the extra space above them.
        if (const LRESULT size = chosen(kFontSize); size >= 0)
            mFont.lfHeight =
                -static_cast<LONG>(SendDlgItemMessage(window, kFontSize, LB_GETITEMDATA, static_cast<WPARAM>(size), 0));
        mFont.lfUnderline = IsDlgButtonChecked(window, kUnderline) != 0;
        mFont.lfStrikeOut = IsDlgButtonChecked(window, kStrikeOut) != 0;
        ShowSample(window);
    }

    // The order matters: the control gets the new font before the former one is deleted, so it
    // never holds a deleted font.
    void ShowSample(HWND window)
    {
        const HFONT former = std::exchange(mSample, CreateFontIndirect(&mFont));
        SendDlgItemMessage(window, kSample, WM_SETFONT, mSample, TRUE);
        DeleteObject(former);
        InvalidateRect(GetDlgItem(window, kSample), nullptr, TRUE);
    }

    FontQuestion& mQuestion;
    LOGFONT mFont;
    COLORREF mColour;
    // Starts empty although the question's default is All, so after OK only the parts that the
    // user has touched are reported.
    unsigned mChosen = 0;
    HFONT mSample = 0;
};

} // namespace

// The font dialog calls this too, so a colour hook also answers for its colour button.
bool ChooseColor(ColorQuestion& question)
{
    return AnswerQuestion(CurrentChoiceHooks().colour, question, [&] { return ColourDialog(question).Run(); });
}

bool ChooseFont(FontQuestion& question)
{
    return AnswerQuestion(CurrentChoiceHooks().font, question, [&] { return FontDialog(question).Run(); });
}

} // namespace platform
