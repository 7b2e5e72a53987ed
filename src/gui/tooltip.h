// The tooltip of a form, or of another window whose parts have tips.
//
// Every window with a tip is a tool. The owner passes on all messages that its thread takes (RelayEvent), and the
// tooltip finds out from them when the mouse rests on a tool. Texts are written in the markup of gui/tip_markup.h.
#pragma once

#include "gui/tip_markup.h"

#include "base/text/strings.h"
#include "platform/framework/wnd.h"

#include <map>
#include <optional>

namespace client {

enum TipBehaviour : uint32_t {
    kTipRestarts = 0x1,    // each move inside the tool brings a new tip: for windows with many parts
    kTipStaysInside = 0x4, // the tip stays while the mouse moves inside the tool or over the tip
    kTipStaysUnderMouse = 0x8,
    kTipNeverEnds = 0x10,
};

// One tip, right before it is shown.
struct S_ToolTipInfo
{
    HWND window = 0;               // the tool
    std::optional<C_StringU> text; // none: the owner is asked for the text of the window
    HICON icon = 0;                // left of the text
    uint32_t behaviour = 0;
    UINT textPlace = DT_TOP;      // beside a higher icon
    UINT iconPlace = DT_VCENTER;  // beside a higher text
    std::optional<CPoint> corner; // of the tip on the screen; none: beside the mouse
    std::optional<LOGFONT> font;  // none: the owner's
};

// Implemented by windows with many parts, each of which may have a tip of its own.
class I_Gui_TipParts
{
public:
    virtual ~I_Gui_TipParts() = default;
    // Completes the tip with the text for the part under the mouse. False: the owner is asked for it.
    virtual bool CompleteTip(S_ToolTipInfo& /*tip*/) { return false; }
};

// What a tooltip asks its owner.
class C_Gui_TooltipLister
{
public:
    virtual ~C_Gui_TooltipLister() = default;

    virtual HWND GetTipParent() const = 0; // the window that the tips belong to
    virtual C_StringU GetTipText(HWND tool) = 0;
    virtual bool GetTipFont(HWND /*tool*/, LOGFONT& /*font*/) { return false; } // false: the system's
    virtual C_GDIImage* GetTipImage(int32_t /*id*/, const SIZE& /*size*/) { return nullptr; }
    virtual C_StringU GetTipPrefix() const { return {}; } // markup before every text
    virtual bool AreTipsAllowed() const { return true; }
    virtual UINT GetTipDelay() const { return 500; }     // milliseconds that the mouse has to rest
    virtual UINT GetAutoPopTime() const { return 5000; } // milliseconds that a tip stays; 0: until something happens
    // The tool at a point of the screen; 0: the window there.
    virtual HWND GetToolAt(const POINT& /*point*/) const { return 0; }
    virtual void CompleteTip(S_ToolTipInfo& /*tip*/, const POINT& /*place*/) {} // may change the tip before it is shown
};

// A drop-down window. The tips of the window below go on while one is open, and what it shows may have tips, too.
class C_Gui__TooltipDialogBase
{
public:
    virtual ~C_Gui__TooltipDialogBase() = default;
    virtual bool HasTips() const = 0;
};
// Whether `window` has dropped down from `below`, perhaps out of another one, and what it shows has tips.
bool IsDropDownWithTips(HWND window, HWND below);

class C_Gui_ToolTip : public CWnd
{
public:
    explicit C_Gui_ToolTip(C_Gui_TooltipLister& owner);
    ~C_Gui_ToolTip() override;

    void AddTool(HWND window, uint32_t behaviour = 0) { mTools[window] = behaviour; }
    bool RemoveTool(HWND window);
    void RemoveAllTools() { mTools.clear(); }

    void RelayEvent(const MSG& message);
    void HideTip();
    // Shows a tip at once at a point of the screen, until the mouse moves away. `stays`: it does not end by itself.
    void ShowTipAt(const C_StringU& text, const POINT& place, bool stays = false);
    // Shows a tip for the selected item of an open menu, once the mouse rests there. An empty text takes it away.
    void ShowMenuTip(const C_StringU& text);
    // A tip that shows what the user is typing must not hide when a key is pressed.
    void SetHidesOnKey(bool hides) { mbHidesOnKey = hides; }
    // More room around the text, and a place beside the mouse. Tips that know their corner have neither.
    void SetBalloonLayout(bool on);
    bool IsShown() const { return m_hWnd && IsWindowVisible(); }

protected:
    BOOL PreTranslateMessage(MSG* message) override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnTimer(UINT_PTR id) override;
    void OnKillFocus(CWnd* next) override;

private:
    enum class Kind { None, Tool, Placed, Menu };

    void EnsureWindow();
    void StartTimer(UINT_PTR id, UINT milliseconds);
    void AwaitRest(); // then the tip is shown
    void StopWaiting();
    void HideWindow();
    void Forget();
    HWND FindToolAtPoint(const POINT& point) const;
    bool IsMouseOver() const;

    void OnMouseLeft();
    void OnMouseMoved(const POINT& point);
    void OnMouseMovedInside(const POINT& former);
    void BeginTool(HWND tool);
    void RestartTool();
    void ShowNow();
    void FollowMenu();

    bool ShowTip(const POINT& place);
    bool IsParentInFront() const;
    LOGFONT GetTipLogFont() const;
    void PlaceWindow(const POINT& place, const SIZE& size);

    C_Gui_TooltipLister& mOwner;
    std::map<HWND, uint32_t> mTools; // with their behaviour

    Kind mKind = Kind::None; // of the tip that waits or is shown
    S_ToolTipInfo mTip;
    HWND mShownTool = 0; // has had its tip; another one comes only after the mouse was elsewhere
    CPoint mReference;   // where the mouse rests
    CPoint mMenuPoint;   // where the mouse was when FollowMenu last looked
    HWND mMenuWindow = 0;
    uint64_t mShowTime = 0;
    bool mbHidesOnKey = true;
    bool mbStays = false;

    C_TipMarkup mMarkup;
    S_TipLook mLook;
    SIZE mTextSize{0, 0};
    SIZE mIconSize{0, 0};
    bool mbBalloon = true;
};

} // namespace client
