// What elements and forms need of the connection that they belong to. C_DeskFrontController implements the rest.
//
// Its operations come in four groups:
//   what all forms share          fonts, formats, pictures and settings. `control/` sets them, elements use them
//   forms and dialogs             which are open, which is the current one, and in which windows: for `windows/`
//   what the user does            for `windows/`, which sees his keys and clicks first
//   the test recorder             for elements, which record what they tell the server
//
// Of the bases, `element_factory.h` finds elements by their numbers and knows who waits for the end of an exchange,
// `global_focus.h` knows where the user is, `screen_update.h` holds back the drawing during changes, and
// `gui/thread_resources.h` is what widgets use of all this.
#pragma once

#include "forms/country_cache.h"
#include "forms/element_factory.h"
#include "forms/event_recorder.h"
#include "forms/font_cache.h"
#include "forms/format_cache.h"
#include "forms/global_focus.h"
#include "forms/screen_update.h"
#include "forms/windows/open_dialogs.h"

#include "comm/connection.h"
#include "graphics/cache/graphic_cache.h"
#include "gui/thread_resources.h"

namespace client {

class C_ActivexController;
class C_DragDropController;

class C_Client__Controller : public C_Gui__ThreadIcons,
                             public C_Client__ElementFactory,
                             public C_Client__GlobalFocus,
                             public C_Client__ScreenUpdate
{
public:
    explicit C_Client__Controller(C_Connection& connection);
    ~C_Client__Controller() override;

    // The controller of the calling thread: each connection lives on a user-interface thread of its own.
    static C_Client__Controller* GetCurrent();

    C_Connection& GetConnection() const { return mConnection; }
    I_MainFrame* GetMainFrame() const { return mConnection.GetMainFrame(); }

    // These parts are defined by the folders whose elements use them.
    virtual C_ActivexController& GetActivexController() = 0;   // embedding/
    virtual C_DragDropController& GetDragDropController() = 0; // services/

    // --- What all forms share, and the server sets ---

    C_Client__FontCache& GetFontCache() { return mFontCache; }
    uint16_t GetDefaultFontId() const { return mDefaultFontId; }
    void SetDefaultFontId(uint16_t id) { mDefaultFontId = id; }
    C_Client__FormatCache& GetFormatCache() { return mFormatCache; }
    C_LaenderCache& GetCountryCache() { return mCountryCache; }
    C_Fe__GrafikCache& GetGraphicTable() override { return mGraphicTable; }
    HFONT GetFontById(uint16_t id) override { return mFontCache.GetFont(id); }
    uint16_t GetLanguage() override;
    void SetLanguage(int16_t country);
    // The country with this telephone code; the user's own for an unknown code, and for elements without one.
    const C_LaenderCache_Eintrag& GetCountryEntry(uint16_t formatId)
    {
        return mCountryCache.Get(formatId, GetLanguage());
    }
    bool BeginsWeekWithSunday(uint16_t formatId); // in that country; in the user's own for elements without one
    // The format as that country writes it. The default format follows the user's own country.
    C_Format GetFormat(int32_t formatRef, uint16_t formatId);

    int32_t GetDefaultFormIcon() const { return mDefaultFormIcon; }
    void SetDefaultFormIcon(int32_t graphicId) { mDefaultFormIcon = graphicId; }
    int32_t GetDefaultComboboxIcon() const { return mDefaultComboboxIcon; }
    void SetDefaultComboboxIcon(int32_t graphicId) { mDefaultComboboxIcon = graphicId; }

    struct S_TooltipSettings
    {
        C_StringU prefix;           // markup before every text
        int32_t delay = 500;        // milliseconds that the mouse has to rest
        int32_t autoPopTime = 5000; // milliseconds that a tip stays; 0: until something happens
        C_StringU focusTip;         // beside an element to which the server moves the focus
    };
    S_TooltipSettings& GetTooltipSettings() { return mTooltipSettings; }

    // What the server set for this connection only.
    struct S_Settings
    {
        C_StringU userName;
        C_StringU errorSubject;
        bool graphicFocusFrame = true;
        bool greysGraphicsInDisabledPanels = false;
        int32_t debuggerBlinkDelay = 0;
        int32_t timerDelay = 0; // ms without a key before timers of the server may interrupt a user who types
    };
    S_Settings& GetSettings() { return mSettings; }

    // What the server's profiler records, as the user chose it in a form.
    struct S_Profiling
    {
        bool isOn = false;
        bool onClient = false; // where the data go
    };
    const S_Profiling& GetProfiling() const { return mProfiling; }
    void SetProfiling(const S_Profiling& profiling) { mProfiling = profiling; }

    // --- Forms and dialogs ---

    C_OpenDialogs& GetOpenDialogs() { return mOpenDialogs; }
    const C_OpenDialogs& GetOpenDialogs() const { return mOpenDialogs; }
    void UnregisterForm(C_Client__Form* form) override;
    // The one that was opened or visited last, besides one that closes with its tools.
    C_Client__Form* GetCurrentForm(const C_Client__Form* closing = nullptr) const;
    // The docked or floating form in which the user is; null in any other.
    C_Client__Form* GetCurrentDockingForm() const { return FindForm(mCurrentDockingFormId); }
    void SetCurrentDockingForm(C_Client__Form* form);
    // The window of the control, which the first form fills; 0 for a parallel process.
    HWND GetControlWindow() const { return mControlWindow; }
    void SetControlWindow(HWND window) { mControlWindow = window; }
    // The parent window of new forms.
    HWND GetParentWindow() const { return mParentWindow; }
    void SetParentWindow(HWND window) { mParentWindow = window; }
    bool IsClosing() const { return mConnection.mbCOMCloseReceived || !GetMainFrame() || GetMainFrame()->IsClosing(); }
    bool IsReadingElementList() const { return mbReadingElementList; }
    void SetReadingElementList(bool reading) { mbReadingElementList = reading; }

    // --- What the user does, and what the server hears of it ---

    uint32_t GetLastInputTime() const { return mLastInputTime; }
    void SetLastInputTime(uint32_t time) { mLastInputTime = time; }

    // Grows with every package and every command of the server.
    int32_t GetCommandCount() const { return mCommandCount; }

    // Every open form writes its focus change, if it has one. `cause` is the code of that record: COM_SetFocus, or
    // COM_SetFocus_FromTimer before the events of timers and shortcuts.
    void WriteFocusChanges(C_Buffer& buffer, int32_t cause);

    // --- Test recorder ---

    // Null while nothing is recorded or replayed.
    C_EventRecorder* GetRecorder() const
    {
        return mRecorder && qTD_GetTrialDepotState() != RecorderState::E_qTDOff ? mRecorder : nullptr;
    }
    // For what the server does not hear of, but a recorded test repeats. Null while nothing is recorded.
    C_Buffer* BeginRecord() const { return GetRecorder() ? GetConnection().GetComBuffer() : nullptr; }
    C_EventRecorder* GetAttachedRecorder() const { return mRecorder; }
    void AttachRecorder(C_EventRecorder* recorder) { mRecorder = recorder; }
    bool IsRecorderReplaying() const { return mRecorder && qTD_GetTrialDepotState() == RecorderState::E_qTDReplaying; }
    // A replay is about to begin. Its first recorded step has what forms would report while they open.
    bool IsReplayAhead() const
    {
        return mRecorder && IsReplay() && qTD_GetTrialDepotState() == RecorderState::E_qTDOff;
    }
    // Whether elements tell the server where the user moves the focus, and where the mouse rests. In a replay, only
    // recorded events make them do so.
    bool ReportsMoves() const { return mbReportsMove || !mRecorder || !IsReplay(); }
    template <class Report> void ReportMove(Report report)
    {
        mbReportsMove = true;
        report();
        mbReportsMove = false;
    }
    // Records a value that the user entered, behind the event that tells the server.
    void RecordValue(C_Buffer& message, const C_Client__Element& element, const C_StringU& value, bool secret = false)
    {
        if (C_EventRecorder* recorder = GetRecorder())
            recorder->RecordEventSimple(message, element, value, secret);
    }
    void RecordNumber(C_Buffer& message, const C_Client__Element& element, double value)
    {
        if (C_EventRecorder* recorder = GetRecorder())
            recorder->RecordTestText(message, element, value);
    }

protected:
    const T_IdList<C_Client__Form>& GetItems() const override { return GetForms(); }
    C_Client__Element* FindItem(int32_t elementId) const override { return FindElement(elementId); }

    int32_t mCommandCount = 0;

private:
    C_Connection& mConnection;
    C_Client__FontCache mFontCache;
    C_Client__FormatCache mFormatCache;
    C_LaenderCache mCountryCache;
    C_Fe__GrafikCache mGraphicTable;
    C_OpenDialogs mOpenDialogs{*this};
    S_Settings mSettings;
    S_TooltipSettings mTooltipSettings;
    S_Profiling mProfiling;
    C_EventRecorder* mRecorder = nullptr;
    HWND mControlWindow = 0;
    HWND mParentWindow = 0;
    int32_t mCurrentDockingFormId = -1;
    int32_t mDefaultFormIcon = -1;
    int32_t mDefaultComboboxIcon = -1;
    uint32_t mLastInputTime = 0;
    uint16_t mDefaultFontId = 0xFFFF;
    bool mbReadingElementList = false;
    bool mbReportsMove = false;
};

} // namespace client
