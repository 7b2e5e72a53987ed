// The client as other programs see it: a module with one control, its properties, functions and an event.
//
// The first control of a process has the connection; forms fill the control or open beside it. Further controls only
// show their background.
#pragma once

#include "control/main_frame.h"

#include "platform/com/type_info.h"
#include "platform/framework/control.h"

namespace client {

inline constexpr char16_t kControlProgId[] = u"QUARNDESKFRONT.QuarnDeskFrontCt04.1";
inline constexpr char16_t kPropertyPageProgId[] = u"QUARNDESKFRONT.QuarnDeskFrontPropPage.1";
inline constexpr GUID kControlClass{0x5B2D7A10, 0x91C4, 0x4E3B, {0xA6, 0x0F, 0x3C, 0x71, 0xD8, 0x2E, 0x94, 0x5D}};
inline constexpr GUID kPropertyPageClass{0x5B2D7A13, 0x91C4, 0x4E3B, {0xA6, 0x0F, 0x3C, 0x71, 0xD8, 0x2E, 0x94, 0x5D}};

// Describes the functions of the control, for hosts that ask before they call.
inline constexpr TLIBATTR kControlTypes{
    .guid = {0x5B2D7A14, 0x91C4, 0x4E3B, {0xA6, 0x0F, 0x3C, 0x71, 0xD8, 0x2E, 0x94, 0x5D}}, .lcid = 0x409};
ComPtr<ITypeLib> DescribeControl();
inline constexpr DWORD kControlStatus = OLEMISC_RECOMPOSEONRESIZE | OLEMISC_CANTLINKINSIDE | OLEMISC_INSIDEOUT |
                                        OLEMISC_ACTIVATEWHENVISIBLE | OLEMISC_SETCLIENTSITEFIRST;

// The numbers of the functions and of the event.
inline constexpr DISPID kCallMember = 0x10001;
inline constexpr DISPID kGetEventDataMember = 0x10002;
inline constexpr DISPID kOnEvent = 2;

class CQuarnDeskFrontCtrl : public COleControl
{
public:
    CQuarnDeskFrontCtrl();

    void OnDraw(CDC* dc, const CRect& bounds, const CRect& invalid) override;
    void DoPropExchange(CPropExchange* exchange) override;
    BOOL OnSetExtent(const SIZE* size) override;
    DWORD GetMiscStatus() const override { return kControlStatus; }
    ComPtr<ITypeInfo> DescribeMembers() const override;

    C_OCXMainFrame* GetFrame() const { return mFrame.get(); }
    COLORREF GetBackground() const { return mBackground; }

protected:
    ~CQuarnDeskFrontCtrl() override;
    void* GetInterfaceHook(const GUID& iid) override;
    int OnCreate(CREATESTRUCT* create) override;
    void OnDestroy() override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnSetFocus(CWnd* former) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    class Safety;
    class Pages;

    void AboutBox();
    // Sends an expression to the server. False without a connection.
    bool Call(const C_StringU& expression);
    void SetBackground(const std::u16string& text);
    static LRESULT OnMessageTaken(int code, WPARAM removed, LPARAM message);

    std::unique_ptr<Safety> mSafety;
    std::unique_ptr<Pages> mPages;
    std::unique_ptr<C_OCXMainFrame> mFrame; // only in the first control
    COLORREF mBackground = 0xFFFFFF;
    HHOOK mHook = 0;
};

class CQuarnDeskFrontApp : public COleControlModule
{
public:
    CQuarnDeskFrontApp();
    ~CQuarnDeskFrontApp() override;
    static CQuarnDeskFrontApp* Current();

    BOOL InitInstance() override;
    BOOL PreTranslateMessage(MSG* message) override;

    // Tells the host of an event. The text can be read until the next event.
    void FireOnEvent(const C_StringU& text);
    const C_StringU& GetEventData() const { return mEventData; }

    // The control that was created last; it raises the event.
    void SetControl(CQuarnDeskFrontCtrl* control) { mControl = control; }
    void ForgetControl(const CQuarnDeskFrontCtrl* control)
    {
        if (mControl == control)
            mControl = nullptr;
    }
    // True when the control is part of another program, which continues after the session and keeps its own title. The
    // client's own program ends with the session and takes the title of the form.
    static bool IsGuest();

    // The frame of the first control.
    void SetFrame(C_OCXMainFrame* frame) { mFrame = frame; }
    C_OCXMainFrame* GetFrame() const { return mFrame; }
    // Called when the frame's control closes. A frame that is still at work is deleted later.
    void DismissFrame(std::unique_ptr<C_OCXMainFrame> frame);

private:
    static void DeleteLeftFrames(HWND, UINT, UINT_PTR timer, DWORD);

    C_StringU mEventData;
    CQuarnDeskFrontCtrl* mControl = nullptr;
    C_OCXMainFrame* mFrame = nullptr;
    std::vector<std::unique_ptr<C_OCXMainFrame>> mLeftFrames;
};

} // namespace client
