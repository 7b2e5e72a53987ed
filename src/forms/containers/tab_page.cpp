/*
 * Keeps one page of a tab control: a panel whose caption, icon, colours and place come from the
 * server, while the control paints the tab and decides which page is in front. Records are read on
 * completion and with later updates; changes that concern the tabs are passed on through
 * OnTabsChanged, and the control makes the tabs anew later. When it paints, it asks the page for
 * its colours and icon. Focus requests and recorded actions go from the page to the control. The
 * control is found through the parent at each use, and a page without one behaves like a plain
 * panel.
 */
#include "forms/containers/tab_page.h"

#include "forms/containers/tab_control.h"
#include "forms/element_description.h"
#include "forms/element_queries.h"
#include "forms/shortcuts.h"

#include "base/process/input_state.h"
#include "base/text/base64.h"
#include "base/xml/xml_string.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/colour_words.h"
#include "graphics/values/colours.h"
#include "graphics/values/image_kind.h"
#include "gui/lengths.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr uint32_t kClosable = 0x20000; // attribute
// Also used in SetGraphic, so that the frames of an animated icon have the same ground as a
// selected tab that is brightened from the page's colour.
constexpr int32_t kBrighter = 25;

} // namespace

// --- Creation and records -------------------------------------------------------------------------------------------

C_Feme_Registerseite::C_Feme_Registerseite(C_Buffer& reader, C_Client__Form* form)
    : C_Feme_Panel(reader, form)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
    , mbWasVisible(IsVisible())
{
}

// The panel reads its part of the record first, as both take their values from the same reader.
// The control hears of the page last, when its caption and index are known.
void C_Feme_Registerseite::Complete(C_Buffer& reader)
{
    C_Feme_Panel::Complete(reader);
    ReadPageAttributes(reader, kAllGroups);
    if (C_Feme_Register* control = GetTabControl())
        control->OnPageCreated(*this);
}

// Null if there is no parent or if it is another kind of element; callers have to allow for that.
C_Feme_Register* C_Feme_Registerseite::GetTabControl() const
{
    return dynamic_cast<C_Feme_Register*>(GetParentElement());
}

uint32_t C_Feme_Registerseite::ApplyServerUpdate(C_Buffer& reader)
{
    // The panel reads the groups and its own values before the page goes on from the same position
    // in the reader.
    const uint32_t groups = C_Feme_Panel::ApplyServerUpdate(reader);
    if (groups & kOwnGroups)
        ReadPageAttributes(reader, groups);
    return groups;
}

// The groups must be read in this order, which is that of the record. Leaving out a group that was
// sent would make the following ones read the wrong bytes. The control is told in any case, so the
// tabs are made anew even if just one group came.
void C_Feme_Registerseite::ReadPageAttributes(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kCaptionGroup = 0x10000;
    constexpr uint32_t kIndexGroup = 0x20000;
    constexpr uint32_t kGraphicGroup = 0x40000;
    constexpr uint32_t kSelectedColourGroup = 0x100000;
    constexpr uint32_t kStyleSheetGroup = 0x200000;
    if (groups & kCaptionGroup)
        reader.ReadMultiStringU(mCaption);
    if (groups & kIndexGroup) {
        const int32_t index = reader.ReadInt32Or(-1);
        // A hidden page has no place, whatever index was sent.
        mTabIndex = IsVisible() ? index : -1;
        // An index from the server settles the place of a page that is shown again, so the mark is
        // cleared. With -1 the mark stays as it was, and the control still has to find a place.
        mbComesBack &= index == -1;
    }
    if (groups & kGraphicGroup) {
        int32_t id = mGraphicId;
        reader.ReadInt32(id);
        SetGraphic(id);
    }
    if (groups & kSelectedColourGroup && GetProtocol() >= since::kTabColours) {
        // The text colour comes first, then that of the tab. The word for no colour is kept
        // unresolved, because GetTextColour and GetTabColour test for it to choose their defaults.
        for (COLORREF* colour : {&mSelectedTextColour, &mSelectedTabColour}) {
            reader.ReadUInt32(*colour);
            if (*colour != kNoColourWord)
                *colour = ResolveColorWord(*colour, kNoColourWord, true);
        }
    }
    if (groups & kStyleSheetGroup && GetProtocol() >= since::kTabStyleSheets)
        mStyleSheet.ReadNested(reader);
    if (C_Feme_Register* control = GetTabControl())
        control->OnTabsChanged();
}

// An icon may be animated. Each state of the tab has its own player, as the frames are drawn on the colour of that
// state.
void C_Feme_Registerseite::SetGraphic(int32_t id)
{
    mGraphicId = id;
    for (S_AnimationHolder& animation : mAnimations)
        animation.Clear();
    // Without loaded data, or with data that is not a GIF, both players stay empty, and
    // DrawTabIcon draws the still picture.
    const C_StringA* bytes = id > 0 ? GetController()->GetGraphicTable().GetLoadedData(id) : nullptr;
    if (!bytes || DetectImageDataKind(bytes->GetDataBytes(), static_cast<size_t>(bytes->GetByteLength())) != kImageGif)
        return;
    for (const bool selected : {false, true}) {
        C_MemoryBitmapSource source(bytes->GetBytes());
        S_AnimationHolder& animation = mAnimations[selected];
        // Load has to report more than one frame for an animation. A single frame, or frames
        // larger than a menu icon, are cleared below, and the still picture is drawn at icon size
        // instead. With a limit of 16, frames of 16 by 16 play, while those of 20 by 16 do not.
        const bool isAnimation =
            animation.Load(source, selected ? BrightenColor(GetBackColor(), kBrighter) : GetBackColor()) > 1;
        const auto largest = static_cast<uint32_t>(GetMenuIconSize());
        if (!isAnimation || animation.frames->width > largest || animation.frames->height > largest)
            animation.Clear();
        animation.playing = true;
    }
    // The control's window is registered, not the page's, since the tabs are painted there. The
    // first player stands for both, as they are loaded from the same bytes under the same limits.
    if (C_Feme_Register* control = mAnimations[0].frames ? GetTabControl() : nullptr)
        GetController()->GetMainFrame()->RegisterWindow(control->m_hWnd);
}

void C_Feme_Registerseite::ApplyStyles(uint32_t oldAttributes)
{
    C_Feme_Register* control = GetTabControl();
    mbClosable = mAttributeWord & kClosable;
    // The visibility is compared with the one stored at the last call, and the new one is stored
    // even without a control. A change in either direction drops the index; a page that appears is
    // marked as coming back, while one that disappears loses the mark.
    const bool wasVisible = std::exchange(mbWasVisible, IsVisible());
    if (control && wasVisible != IsVisible()) {
        mTabIndex = -1;
        mbComesBack = IsVisible();
        control->OnTabsChanged();
    }
    C_Feme_Panel::ApplyStyles(oldAttributes);
}

// The tab has the page's colours, so it is repainted, too.
void C_Feme_Registerseite::QueueRedraw()
{
    C_Feme_Panel::QueueRedraw();
    if (C_Feme_Register* control = GetTabControl())
        control->Invalidate(FALSE);
}

bool C_Feme_Registerseite::ShowsWindow() const
{
    // Behind other pages a page counts as shown but has no visible window. Without a tab control,
    // IsShown alone decides.
    const C_Feme_Register* control = GetTabControl();
    return IsShown() && (!control || control->GetCurrentPage() == this);
}

// -2 stands for the size that the page has in the control's design. Most servers send that.
SIZE C_Feme_Registerseite::GetDesignSize() const
{
    constexpr LONG kAsDesigned = -2;
    constexpr LONG kFrame = 4;
    const SIZE size = C_Feme_Panel::GetDesignSize();
    const C_Feme_Register* control = GetTabControl();
    // Both sides must be -2; a size with just one of them is returned as it is.
    if (!control || size.cx != kAsDesigned || size.cy != kAsDesigned)
        return size;
    const S_ServerRect& design = control->GetServerRect();
    // The page area is worked out as if the control's designed size were its client area. If that
    // leaves 300 by 200, a page with a frame gets 296 by 196. A design too small to leave any area
    // gives 0 by 0 rather than a negative size.
    const RECT area = control->GetPageArea({0, 0, design.Size(kHorizontal), design.Size(kVertical)});
    const SIZE designed{area.right - area.left, area.bottom - area.top};
    if (designed.cx < 1 || designed.cy < 1)
        return {0, 0};
    return HasFrameStyle() ? SIZE{designed.cx - kFrame, designed.cy - kFrame} : designed;
}

bool C_Feme_Registerseite::UpdateFont()
{
    ApplyFont(C_Client__Element::GetFont(), nullptr);
    QueueRedraw();
    return false;
}

// --- What the user and recorded steps do ----------------------------------------------------------------------------

// The window with the tabs takes the focus; the server is told that the page has it.
HWND C_Feme_Registerseite::SetFocus(bool quiet)
{
    C_Client__Element* control = GetTabControl();
    return control ? control->SetFocus(quiet) : C_Client__Element::SetFocus(quiet);
}

void C_Feme_Registerseite::ShowMenuAt(const POINT& onScreen)
{
    // The page's window owns the menu, so the messages of the menu arrive in WindowProc below,
    // which offers them to the menu before the panel.
    if (HasMenu() && CreatePopup())
        TrackPopup(m_hWnd, onScreen);
}

LRESULT C_Feme_Registerseite::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    LRESULT result = 0;
    return HandleMenuMessage(message, wParam, lParam, result) ? result
                                                              : C_Feme_Panel::WindowProc(message, wParam, lParam);
}

bool C_Feme_Registerseite::RunShortcutAction(const S_ShortcutEntry& entry)
{
    const bool closes = entry.action == ShortcutAction::Close;
    C_Feme_Register* control = GetTabControl();
    if (!control || (!closes && entry.action != ShortcutAction::SetValue))
        return C_Feme_Panel::RunShortcutAction(entry);
    // The action may be for another page, whose caption was recorded.
    C_Feme_Registerseite* page = this;
    // The caption is recorded in Base64, in the narrow text or, if that is empty, in the wide one.
    // If both are empty, the action is for this page.
    const C_StringA recorded = entry.narrowText.IsEmpty() ? entry.text.ToStringA() : entry.narrowText;
    if (!recorded.IsEmpty()) {
        const C_StringU caption = Base64DecodeToStringU(recorded);
        page = control->FindPageByCaption(caption);
        if (!page) {
            C_StringU error;
            error.Format(u"Cannot find tabpage named '%s'.", caption.GetText());
            entry.ReportError(error);
            // The action counts as handled although it failed: the error is reported, and the
            // panel must not try it as well.
            return true;
        }
    }
    const bool isRightClick = !closes && entry.inputState & kRightButtonDown; // leaves the focus where it is
    // The same order as for a click: the focus first, while the former page is still current, and
    // then the choice.
    if (!isRightClick)
        control->TakeKeyboardFor(*page);
    if (closes) {
        control->SendPageClose(*page);
    } else {
        // Brings the tabs to the recorded scroll position. ScrollToTab ignores a number that no
        // longer fits.
        control->ScrollToTab(entry.GetNumber(0));
        entry.leadsFocus || isRightClick ? control->TurnTo(*page) : control->ChoosePage(*page);
    }
    return true;
}

C_StringU C_Feme_Registerseite::FindContextMenuItem(std::span<const C_StringU> path) const
{
    // An empty path asks for the tab itself, and the answer is its size. Other paths name items of
    // a menu and go to the panel.
    const C_Feme_Register* control = GetTabControl();
    return path.empty() && control ? FormatSizeText(control->GetTabRect(*this))
                                   : C_Feme_Panel::FindContextMenuItem(path);
}

void C_Feme_Registerseite::WriteXmlContent(C_XmlString& xml) const
{
    WriteCaptionXml(*this, xml, mCaption, mGraphicId);
}

// --- The tab --------------------------------------------------------------------------------------------------------

HFONT C_Feme_Registerseite::GetTabFont(bool selected) const
{
    // An id of 0 or less means that the style sheet names no font; the element's own font is used
    // then.
    const int16_t id = (selected ? mStyleSheet.valueB : mStyleSheet.valueA).value;
    return id > 0 ? GetController()->GetFontById(static_cast<uint16_t>(id)) : C_Client__Element::GetFont();
}

// Four numbers for usual tabs and four for the selected one: top, left, right, bottom.
S_Rect4 C_Feme_Registerseite::GetTabMargins(bool selected) const
{
    constexpr WidgetLength kAcross{8}, kDown{4};
    if (mStyleSheet.values.GetCount() == 0)
        return {kAcross, kDown, kAcross, kDown};
    const int32_t first = selected ? 4 : 0;
    const auto value = [&](int32_t index) { return mStyleSheet.values.GetAt(first + index); };
    // The list begins with top and left, the result with left and top, so the first two change
    // places. The values 1, 2, 3, 4 become 2, 1, 3, 4. The selected tab reads from index 4 on.
    return {value(1), value(0), value(2), value(3)};
}

C_GDIImage* C_Feme_Registerseite::GetTabImage(bool selected, Part part) const
{
    const C_GrafikIDDifferenceArray& images = selected ? mStyleSheet.graphicsB : mStyleSheet.graphicsA;
    const auto index = static_cast<int32_t>(part);
    // The list may be shorter than the number of parts; a part beyond its end has no picture and
    // gives null.
    return index < images.GetCount() ? GetController()->GetGraphicTable().GetImageRepresentation(images[index].GetId())
                                     : nullptr;
}

void C_Feme_Registerseite::DrawTabIcon(HDC dc, int32_t x, int32_t y, bool selected)
{
    // A player without frames was cleared in SetGraphic or never loaded, and the still picture
    // takes its place.
    if (S_AnimationHolder& animation = mAnimations[selected]; animation.frames)
        animation.Step(dc, x, y);
    else if (C_GDIImage* icon =
                 GetController()->GetGraphicTable().GetGDIImage(mGraphicId, GetMenuIconSize(), GetMenuIconSize()))
        icon->Draw(dc, x, y);
}

COLORREF C_Feme_Registerseite::GetTextColour(bool selected) const
{
    constexpr COLORREF kFormerDisabled = 0xC0C0C0;
    constexpr COLORREF kDisabled = 0x808080;
    const bool isEnabled = IsInsideEnabled();
    // With this protocol a disabled page is grey whatever colours were sent. Otherwise the
    // selected tab has a text colour of its own, and a missing colour becomes that of the system's
    // buttons.
    if (GetProtocol() >= since::kTabColours) {
        if (!isEnabled)
            return kDisabled;
        const COLORREF colour = selected ? mSelectedTextColour : GetForeColor();
        return colour == kNoColourWord || colour == kColourNotSet ? GetSysColor(COLOR_BTNTEXT) : colour;
    }
    // For older servers the page's own colour, once set, comes before the grey of a disabled page.
    // Servers older still are treated as if none were set: a disabled page is light grey, the
    // selected tab takes the control's text colour, and the others are black.
    const COLORREF own = GetProtocol() < since::kTabTextColours ? kColourNotSet : GetForeColor();
    if (own != kColourNotSet)
        return own;
    if (!isEnabled)
        return kFormerDisabled;
    return selected && GetParentElement() ? GetParentElement()->GetForeColor() : 0;
}

COLORREF C_Feme_Registerseite::GetTabColour(bool selected) const
{
    // The element around the tab control, two levels above the page. With older protocols the tabs
    // take its colour; if there is none, that of the page is used.
    const C_Client__Element* around = GetParentElement() ? GetParentElement()->GetParentElement() : nullptr;
    const COLORREF usual = GetProtocol() >= since::kTabColours || !around ? GetBackColor() : around->GetBackColor();
    if (!selected)
        return usual;
    // A colour from the server is used unchanged; without one, the selected tab is a brighter
    // shade of the usual colour.
    return mSelectedTabColour == kNoColourWord ? BrightenColor(usual, kBrighter) : mSelectedTabColour;
}

} // namespace client
