// What every top-level window of a form has beside the form itself: a toolbar made of menu items, and an icon in the
// tray.
#pragma once

#include "base/client.h"
#include "base/strings.h"

#include "platform/dialog/tray_icon.h"
#include "platform/framework/frame.h"

#include <vector>

namespace client {

class C_Client__MenuItemV700;
class C_GDIImage;

// Its buttons, from the server's list of menu items.
struct S_ToolbarButton
{
    static constexpr int32_t kSeparator = 0x40000000;

    int32_t item = kSeparator;
    int32_t dropDownItem = -1; // whose menu the arrow beside the button opens
    friend bool operator==(const S_ToolbarButton&, const S_ToolbarButton&) = default;
};

// A negative value belongs to the last button before it; the separators between the two go.
std::vector<S_ToolbarButton> ArrangeToolbar(const std::vector<int32_t>& description);

class C_DeskfrontFrameWnd : public CFrameWnd
{
public:
    ~C_DeskfrontFrameWnd() override;

    void BuildToolbar(std::vector<S_ToolbarButton> buttons, bool largeButtons);
    int32_t GetToolbarDockHeight() const;
    CToolBar* GetToolbar() { return mToolbar.m_hWnd ? &mToolbar : nullptr; }

    void ShowTrayIcon(const C_StringU& tip);
    void ShowTrayBalloon(C_StringU title, C_StringU text);
    void RemoveTrayIcon();

protected:
    static constexpr UINT kTrayMessage = WM_USER + 67;
    static constexpr int32_t kToolbarCommand = 110; // of the system menu: shows the toolbar again

    // --- What the form knows ---

    virtual const C_Client__MenuItemV700* FindToolbarItem(int32_t item) const = 0;
    virtual C_GDIImage* GetToolbarImage(int32_t graphicId, int32_t width, int32_t height) = 0;
    virtual int32_t GetTrayIconId() const = 0;
    virtual void ShowToolbarDropDownMenu(int32_t /*item*/, const RECT& /*button*/) {}

    void OnTrayBalloonGone();
    void OnDestroy() override;
    void OnSysCommand(UINT id, LPARAM lParam) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;

private:
    void BuildToolbarImageLists();
    HBITMAP DrawButtonImage(const C_Client__MenuItemV700& item);
    NOTIFYICONDATA MakeTrayIcon(UINT flags) const;

    CToolBar mToolbar;
    std::vector<S_ToolbarButton> mButtons;
    CSize mImageSize{16, 16};
    HIMAGELIST mImages = 0;
    bool mbTrayIconShown = false; // for itself, not only for a balloon
};

} // namespace client
