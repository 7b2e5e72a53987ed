/*
 * Fills a form from its dialog record and applies later updates to it. The first reading is split
 * into head, placement, menu with toolbar, and tail, while an update is one call that reads a bit
 * mask and then the groups it names. All steps advance one shared reader, so each has to take
 * exactly its own values in the order written here, even those it drops.
 */
#include "forms/windows/form_record.h"

#include "forms/panel.h"
#include "forms/table_keys.h"
#include "forms/windows/form_base.h"
#include "forms/windows/form_tooltip.h"

#include "base/records/buffer.h"
#include "comm/commands.h"
#include "gui/lengths.h"

namespace client {

namespace {

} // namespace

int32_t C_Fe_FormBase::ReadHead(C_Buffer& reader)
{
    // -1 stands for "no form" everywhere, so a form from a broken record gets another number.
    constexpr int32_t kUnnumbered = INT32_MIN;
    const int32_t id = reader.ReadInt32Or(-1);
    SetId(id == -1 ? kUnnumbered : id);
    const int32_t ownerId = reader.ReadInt32Or(-1);
    // The id is already set here, so whatever looks at it during registration finds the final
    // number.
    GetOwnerController().RegisterForm(this);
    mEventMask = ReadEventMask(reader, GetProtocol());
    reader.ReadUInt32(mFormFlags);
    return ownerId;
}

void C_Fe_FormBase::ReadPlacement(C_Buffer& reader)
{
    mContentRect.Read(reader);
    // The last two values are a width and a height, although they sit in right and bottom: 10, 20,
    // 300, 200 means a root panel of 300 by 200. They pass through KeepInReach before the server
    // rectangle and the panel are made from them.
    for (int32_t* value : {&mContentRect.left, &mContentRect.top, &mContentRect.right, &mContentRect.bottom})
        *value = KeepInReach(*value);
    mPlacement.Read(reader);
    reader.ReadMultiStringU(mCaption);
    // x, y, width, height
    SetServerRect({{mContentRect.left, mContentRect.top, mContentRect.right, mContentRect.bottom}}, ReportPlace::Never);
    CreateRootPanel(mContentRect.right, mContentRect.bottom);
}

void C_Fe_FormBase::ReadMenuAndToolbar(C_Buffer& reader)
{
    const int32_t protocol = GetProtocol();
    // Newer protocols have no mark before the menu. For older ones a 16-bit command is read first,
    // and the short circuit keeps that read from taking two bytes of a newer menu.
    if (protocol >= since::kElementMenus || reader.ReadUInt16Or(0) == COM_HasMenu)
        ReadMenu(true, reader, protocol, protocol >= since::kElementMenus && HasExStyle(kMenuVariant));
    if (reader.ReadUInt16Or(0) == COM_HasToolbar)
        mToolbarItems.Read(reader);
}

uint8_t C_Fe_FormBase::ReadTail(C_Buffer& reader)
{
    if (GetProtocol() >= since::kWindowOperations)
        reader.ReadInt32(mPendingOperation);
    reader.SkipMultiString();
    reader.ReadInt32(mIconId);
    uint8_t behaviour = 0;
    reader.ReadUInt8(behaviour);
    reader.ReadInt32(mWantedFocusId);
    // Read only to move the reader on to the item states.
    uint8_t unused;
    reader.ReadUInt8(unused);
    ReadItemStates(reader);
    GetPanel()->ReadShortcuts(reader);
    return behaviour;
}

void C_Fe_FormBase::ApplyDialogUpdate(C_Buffer& reader)
{
    // The groups follow in the order of these tests, not of their bits: 0x202 brings the window
    // operation first, then the placement. An unreadable mask counts as 0, yet the item states are
    // still read.
    const auto groups = static_cast<uint32_t>(reader.ReadInt32Or(0));
    if (groups & kModalUpdate)
        FollowModality(reader.ReadBoolOr(false));
    if (groups & kWindowOperationUpdate && GetProtocol() >= since::kWindowOperations)
        reader.ReadInt32(mPendingOperation);
    if (groups & kPlacementUpdate) {
        mPlacement.Read(reader);
        FollowPlacement();
    }
    if (groups & kCaptionUpdate) {
        reader.ReadMultiStringU(mCaption);
        FollowCaption();
    }
    ReadMenuUpdate(groups, reader);
    // Toolbar buttons hold copies of the menu items' pictures and texts, so a new menu alone also
    // needs this.
    if (groups & (kMenuUpdate | kToolbarUpdate)) {
        UpdateToolbar();
        LayoutBars();
    }
    ReadFocusUpdate(groups, reader);
    if (groups & kIconUpdate) {
        mIconId = reader.ReadInt32Or(-1);
        FollowIcon();
    }
    if (groups & kFlagUpdate && reader.ReadUInt32(mFormFlags))
        FollowFlags();
    ReadItemStates(reader);
    GetOwnerController().RegisterNewElement(this); // the element for the focus may only come now
}

void C_Fe_FormBase::ReadMenuUpdate(uint32_t groups, C_Buffer& reader)
{
    // An answer without a menu says that the menu is complete as it stands.
    const bool isFull = GetProtocol() >= since::kElementMenus;
    if (groups & kMenuUpdate || isFull)
        ReadMenu(groups & kMenuUpdate, reader, GetProtocol(), isFull && HasExStyle(kMenuVariant));
    if (groups & kToolbarUpdate)
        mToolbarItems.Read(reader);
    if (groups & kDroppedTextUpdate)
        reader.SkipMultiString();
}

void C_Fe_FormBase::ReadFocusUpdate(uint32_t groups, C_Buffer& reader)
{
    constexpr WidgetLength kBeside{6};
    if (!(groups & kFocusUpdate))
        return;
    reader.ReadInt32(mWantedFocusId);
    uint8_t showsTip = 0;
    reader.ReadUInt8(showsTip);
    mbCorrects = showsTip;
    if (!showsTip)
        return;
    // Without a text, the last tip is shown again.
    C_StringU& tip = GetOwnerController().GetTooltipSettings().focusTip;
    // The text lives in the controller's settings and so outlasts this update. It is read before
    // the checks below, so that the reader moves on even if no tip can be shown.
    if (reader.ReadBoolOr(false))
        reader.ReadMultiStringU(tip);
    if (tip.IsEmpty() || mWantedFocusId == -1)
        return;
    POINT place;
    GetCursorPos(&place);
    const C_Client__Element* element = GetOwnerController().FindElement(mWantedFocusId);
    if (const HWND window = element ? element->FindNearestWindow() : 0) {
        RECT rect;
        platform::GetWindowRect(window, &rect);
        place = {rect.left, rect.top};
        if (const I_TableKeys* table = TableKeysOf(element->GetParentElement()))
            place = table->GetCurrentCorner();
    }
    GetToolTip()->ShowTipAt(tip, {place.x + kBeside, place.y + kBeside});
}

} // namespace client
