#pragma once

#include "sample/element.h"

namespace sample {

// The frame of some pages, with a tab for each. Pages stand in it with Element::In.
class TabControl : public ElementOf<TabControl>
{
public:
    static constexpr Look<TabControl> kAtBottom{0x1000}, kSeveralRows{0x2000}, kSystemLook{0x10};
    // Draws the tabs with the server's pictures.
    static constexpr Look<TabControl> kStrip{0x40000};
    static constexpr Look<TabControl> kEqualWidths{0x4000}, kWithMenu{0x80000}; // options for kStrip

    static constexpr S_EventFields kEvents[] = {{client::COM_Reg_TabSelect, "page:i", Happening::Page},
                                                {client::COM_RequestCloseDialog, "page:i"}};

    explicit TabControl(int32_t id, int32_t firstPage = kNone)
        : ElementOf(id, client::COM_CreateRegister)
        , mFirstPage(firstPage)
    {
        With(kSystemLook);
    }

    static S_Change Page(int32_t page)
    {
        constexpr uint32_t kPageGroup = 0x10000;
        return {kPageGroup, [page](C_Buffer& buffer) { WritePage(buffer, page); }};
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteContainerFields(buffer);
        WritePage(buffer, mFirstPage);
        WriteEmptyStyleSheet(buffer);
        buffer.WriteInt32(kNone); // no limits for the tabs
    }

private:
    static void WritePage(C_Buffer& buffer, int32_t page)
    {
        buffer.WriteInt32(page);
        buffer.WriteBoolByte(true); // the client shows the page without asking the server
    }

    int32_t mFirstPage;
};

} // namespace sample
