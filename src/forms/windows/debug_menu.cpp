// What the system menu of a form offers beside moving and closing: tools for finding faults, and settings for the
// places of forms.

#include "forms/element_description.h"
#include "forms/panel.h"
#include "forms/user_tools.h"
#include "forms/windows/docking_form.h"
#include "forms/windows/frame_form.h"

#include "base/process/clock.h"
#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "base/process/temporary_files.h"
#include "base/records/buffer.h"
#include "base/values/country_codes.h"
#include "comm/commands.h"
#include "diagnostics/log_file.h"
#include "graphics/drawing/frames.h"
#include "graphics/drawing/object_analysis.h"
#include "graphics/drawing/screen_view.h"
#include "graphics/drawing/snapshot.h"
#include "resources/texts/tools.h"

#include "platform/dialog/message_box.h"
#include "platform/framework/menu.h"
#include "platform/system/files.h"
#include "platform/system/process.h"

namespace client {

namespace {

// Commands that are in no menu come from shortcuts and tests.
enum DebugCommand : UINT {
    kShowToolbar = 110,
    kAbortClient = 29985,
    kLogMessageFlow = 29986,
    kDockedIntoSight = 29987,
    kShowTree = 29988,
    kProfileOnClient = 29989,
    kTimeSnapshots = 29990,
    kProfileOnServer = 29991,
    kRecorderSwitch = 29992,
    kRepeatSnapshots = 29993,
    kDescribeAndShow = 29994,
    kOptimisePlaces = 29995,
    kNotAlwaysOnTop = 29996,
    kImportDictionaries = 29997,
    kShowMainFrame = 29998,
    kShowSnapshot = 29999,
    kSpy = 30003,
    kDescribeForm = 30004,
    kAnalyseDrawingObjects = 30005,
};

struct S_Switch
{
    int32_t root;
    const WCHAR* setting;

    DWORD Read(DWORD missing) const { return RegReadDwordValue(root, setting, missing); }
};
constexpr S_Switch kPlacesSwitch{kUserSettings, u"OptFrmPos"};
constexpr S_Switch kRecorder{10, u"Quarn.TrialDepot\\RecordEachDeskFront"}; // the user's settings of all products
constexpr DWORD kMissing = 0xFFFFFFFF;

void AddPopup(CMenu& menu, CMenu& popup, const WCHAR* text)
{
    menu.AppendMenu(MF_POPUP, popup.Detach(), text);
}

void Toggle(const S_Switch& state)
{
    RegWriteDwordValue(state.setting, state.root, state.Read(kMissing) == 0);
}

// Shows a picture of the form on the screen, with a text on it.
void ShowSnapshot(HWND window, const char* format = "", int value = 0, POINT place = {50, 50})
{
    C_Gui__Snapshot snapshot(window, C_Gui__Snapshot::Area::Client);
    C_Gui__SnapshotEle::RenderTree(window, snapshot);
    C_StringA text;
    text.Format(format, value);
    snapshot.TextOut(place.x, place.y, text.ToStringU().GetView());
    ShowBitmapOnScreen(snapshot.DetachBitmap());
}

// Measures how long pictures of the form take. A strip on them grows with the progress.
void TimeSnapshots(HWND window)
{
    constexpr int kPasses = 100;
    constexpr int kStripHeight = 10;
    constexpr COLORREF kStripColour = RGB(0, 120, 215);
    const int64_t start = GetClockMicros();
    for (int pass = 1; pass <= kPasses; ++pass) {
        C_Gui__Snapshot snapshot(window, C_Gui__Snapshot::Area::Client);
        C_Gui__SnapshotEle::RenderTree(window, snapshot);
        FillSolid(snapshot, {0, 0, snapshot.GetWidth() * pass / kPasses, kStripHeight}, kStripColour);
        const HBITMAP picture = snapshot.DetachBitmap();
        for (int time = 0; time < kPasses; ++time)
            ShowBitmapOnScreen(picture);
    }
    ShowSnapshot(window, "took : %d mSec", static_cast<int>((GetClockMicros() - start) / 1000), {5, 15});
}

} // namespace

void C_Fe_Maske::BuildDebugSystemMenu()
{
    CMenu tools;
    tools.CreatePopupMenu();
    tools.AppendMenu(MF_STRING, kSpy, u"Form Element Spy");
    tools.AppendMenu(MF_STRING, kShowTree, u"X3D-Snapshot");
    if (IsGermanSpeakingCountry(GetOwnerController().GetLanguage())) {
        tools.AppendMenu(MF_SEPARATOR);
        tools.AppendMenu(MF_STRING, kLogMessageFlow, u"Log internal message flow");
    }
    CMenu profiling;
    profiling.CreatePopupMenu();
    profiling.AppendMenu(MF_STRING, kProfileOnServer, texts::kStoreOnServer.ForThread());
    if (GetProtocol() >= since::kClientProfiles)
        profiling.AppendMenu(MF_STRING, kProfileOnClient, texts::kStoreOnClient.ForThread());
    profiling.AppendMenu(MF_SEPARATOR);
    AddPopup(profiling, tools, u"Debug-Tools");

    CMenu product;
    product.CreatePopupMenu();
    product.AppendMenu(MF_STRING, kShowMainFrame, texts::kShowLog.ForThread());
    AddPopup(product, profiling, texts::kRecordProfile.ForThread());
    product.AppendMenu(MF_STRING, kImportDictionaries, texts::kImportDictionaries.ForThread());
    product.AppendMenu(MF_STRING, kOptimisePlaces, texts::kOptimizePlaces.ForThread());
    product.AppendMenu(MF_STRING, kDockedIntoSight, texts::kFetchDockedWindows.ForThread());

    CMenu menu(GetSystemMenu(m_hWnd, FALSE));
    menu.InsertMenu(SC_CLOSE, MF_BYCOMMAND | MF_POPUP, product.Detach(), u"Quarn.DeskFront");
    if (kRecorder.Read(0)) {
        CMenu recorder;
        recorder.CreatePopupMenu();
        recorder.AppendMenu(MF_STRING, kRecorderSwitch, texts::kStopExport.ForThread());
        menu.InsertMenu(SC_CLOSE, MF_BYCOMMAND | MF_POPUP, recorder.Detach(), u"Quarn.TrialDepot");
    }
    menu.InsertMenu(SC_CLOSE, MF_BYCOMMAND | MF_SEPARATOR);
}

// The entry comes above the sub-menus with the tools.
static void AddToolbarEntry(CMenu& menu)
{
    int tools = 0;
    while (tools < menu.GetMenuItemCount() && !menu.GetSubMenu(tools))
        ++tools;
    const auto place = static_cast<UINT>(tools);
    menu.InsertMenu(place, MF_BYPOSITION | MF_STRING, kShowToolbar, u"Toolbar");
    menu.InsertMenu(place + 1, MF_BYPOSITION | MF_SEPARATOR);
}

void C_Fe_Maske::UpdateSystemMenu()
{
    CMenu menu(GetSystemMenu(m_hWnd, FALSE));
    if (mToolbar.m_hWnd && menu.GetMenuState(kShowToolbar, MF_BYCOMMAND) == kMissing)
        AddToolbarEntry(menu);
    const auto mark = [&menu](UINT command, bool marked) {
        menu.CheckMenuItem(command, MF_BYCOMMAND | (marked ? MF_CHECKED : MF_UNCHECKED));
    };
    const auto enable = [&menu](UINT command, bool enabled) {
        menu.EnableMenuItem(command, MF_BYCOMMAND | (enabled ? MF_ENABLED : MF_GRAYED));
    };
    mark(kOptimisePlaces, kPlacesSwitch.Read(kMissing) != 0);
    mark(kRecorderSwitch, kRecorder.Read(kMissing) == 0);
    const C_Client__Controller::S_Profiling profiling = GetOwnerController().GetProfiling();
    mark(kProfileOnServer, profiling.isOn && !profiling.onClient);
    mark(kProfileOnClient, profiling.isOn && profiling.onClient);
    enable(kProfileOnServer, !profiling.isOn || !profiling.onClient);
    enable(kProfileOnClient, !profiling.isOn || profiling.onClient);
    mark(kLogMessageFlow, g_MessageFlowLog.IsOn());

    menu.DeleteMenu(kNotAlwaysOnTop, MF_BYCOMMAND);
    if (GetExStyle() & WS_EX_TOPMOST)
        menu.InsertMenu(kImportDictionaries, MF_BYCOMMAND | MF_STRING, kNotAlwaysOnTop, texts::kNotOnTop.ForThread());
}

void C_Fe_Maske::SwitchProfiling(bool onClient)
{
    C_Client__Controller& controller = GetOwnerController();
    const bool isOn = !controller.GetProfiling().isOn;
    controller.SetProfiling({isOn, onClient});
    C_Buffer* buffer = controller.GetConnection().GetComBuffer();
    if (!buffer)
        return;
    buffer->WriteInt32(0);
    buffer->WriteInt32(0);
    buffer->WriteInt16(COM_DebuggerCollectProfileData);
    buffer->WriteBoolByte(isOn);
    if (GetProtocol() >= since::kClientProfiles)
        buffer->WriteBoolByte(onClient);
}

void C_Fe_Maske::RunDebugCommand(UINT command)
{
    C_Client__Controller& controller = GetOwnerController();
    switch (command) {
    case kShowToolbar:
        if (mToolbar.m_hWnd && !IsIconic())
            mToolbar.Dock();
        break;
    case kAbortClient:
        if (C_Buffer* buffer = controller.GetConnection().GetComBuffer()) {
            buffer->WriteInt32(0);
            buffer->WriteInt32(0);
            buffer->WriteInt16(COM_AbortFrontend);
        }
        break;
    case kLogMessageFlow:
        g_MessageFlowLog.Set(g_MessageFlowLog.IsOn() ? nullptr
                                                     : std::make_shared<C_QuarnDebugfile>(kMessageFlowLog, 3));
        break;
    case kDockedIntoSight:
        for (C_Client__Form* form : controller.GetForms()) {
            if (auto* docking = dynamic_cast<C_Fe_DockingForm*>(form))
                docking->KeepOnScreen();
        }
        break;
    case kShowTree: g_UserTools.showScene(*GetPanel(), C_StringU(std::u16string_view(GetWindowText()))); break;
    case kSpy: g_UserTools.toggleUISpyWindow(); break;
    case kDescribeForm: {
        C_XmlString xml;
        WriteElementXml(*this, xml, true);
        C_StringA utf8;
        C_StringU::ToUtf8(xml.GetString(), utf8);
        OpenAsTemporaryFile(u"Form", u"xml", utf8);
        break;
    }
    case kShowSnapshot: ShowSnapshot(GetPanel()->m_hWnd); break;
    case kDescribeAndShow: {
        C_XmlString xml;
        WriteElementXml(*this, xml, true);
        ShowSnapshot(GetPanel()->m_hWnd);
        break;
    }
    case kTimeSnapshots: TimeSnapshots(GetPanel()->m_hWnd); break;
    case kRepeatSnapshots: {
        constexpr int kPasses = 10000;
        for (int pass = 0; pass < kPasses; ++pass)
            ShowSnapshot(GetPanel()->m_hWnd, "Run: %d", pass);
        break;
    }
    case kAnalyseDrawingObjects:
        AnalyseGDIObjects();
        ShowMessage(m_hWnd, u"Analyse durchgeführt", u"", MB_ICONINFORMATION);
        break;
    case kProfileOnClient:
    case kProfileOnServer: SwitchProfiling(command == kProfileOnClient); break;
    case kRecorderSwitch: Toggle(kRecorder); break;
    case kImportDictionaries: g_UserTools.importDictionaries(); break;
    case kOptimisePlaces: Toggle(kPlacesSwitch); break;
    case kNotAlwaysOnTop: SetWindowPos(HWND_NOTOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE); break;
    case kShowMainFrame: {
        const HWND frame = GetAncestor(controller.GetMainFrame()->GetWindow(), GA_ROOT);
        platform::ShowWindow(frame, SW_RESTORE);
        platform::SetForegroundWindow(frame);
        break;
    }
    default: break;
    }
}

} // namespace client
