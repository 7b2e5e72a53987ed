// The base of everything on a form, and of the forms themselves.
//
// Its operations come in two halves. The first are the same for all kinds:
//   who and where, state           everybody asks for them
//   geometry                       for `layout/` and the containers, which place the elements
//   colours and painting           for the kinds, when they draw
//   records and reports            for the kinds, when the server must hear something
//   life and window                for containers, forms and `window_element.h`, which make windows and take them down
// The second half is virtual. Each kind overrides what it does in its own way, and forms, containers and the layout
// call it: its record and window, what it shows, its look, its size, the focus with the user's value, and changes
// around it.
//
// Of the bases, `style_words.h` reads the words with the attributes, `menu_element.h` has the menus of an element, and
// `element_for_tests.h` what test tools ask and repeat.
//
// An element is made from its creation record and lives until its container or its form deletes it. Code that has
// waited for the server must look an element up again by its id: a handler that ran meanwhile may have deleted it.
#pragma once

#include "forms/command_queue.h"
#include "forms/element_colours.h"
#include "forms/element_for_tests.h"
#include "forms/element_traits.h"
#include "forms/layout/anchoring.h"
#include "forms/menu_element.h"
#include "forms/style_words.h"
#include "forms/window_owners.h"

#include "base/records/difference_arrays.h"
#include "graphics/drawing/shared_objects.h"
#include "platform/framework/wnd.h"

#include <array>
#include <span>

namespace client {

class C_Client__Controller;
class C_Client__Form;
class C_Client__PanelBase;
class C_Gui__MenuBar;

// Which user actions the server wants reported.
enum ReportedEvent : uint32_t {
    kReportsLeave = 0x1,
    kReportsSelect = 0x4,
    kReportsMove = 0x100, // forms: moves and sizes, activation, deactivation
    kReportsActivation = 0x800,
    kReportsTooltip = 0x1000,
    kReportsDeactivation = 0x2000,
    kReportsClick = 0x20000,
    kReportsScroll = 0x100000,
    kReportsHover = 0x200000, // by kRestEvent
};
constexpr int32_t kRestEvent = 663;

// Which groups of fields an update record brings; every kind adds its own.
enum UpdateGroup : uint32_t {
    kPanelGroup = 0x1,
    kParentGroup = 0x8,
    kAnchoringGroup = 0x10,
    kStyleWordGroup = 0x20,
    kShortcutGroup = 0x40,
    kAlternateRectGroup = 0x80,
    kTooltipGroup = 0x100,
    kServerRectGroup = 0x200,
    kLegacyAlignmentGroup = 0x400,
    kAttributeGroup = 0x800,
    kColourGroup = 0x1000,
    kStyleIdGroup = 0x2000,
    kMenuGroup = 0x4000,
    kWidgetCommandGroup = 0x8000,
    kOwnGroups = 0xFFFF0007, // their meaning depends on the kind of element
    kAllGroups = 0xFFFFFFFF,
};

// Asks how large a content is: which sizes are wanted, and which ones it has to take as they are. -1: not given.
struct S_AskedSize
{
    bool horizontal = false;
    bool vertical = false;
    int32_t givenWidth = -1;
    int32_t givenHeight = -1;
};

// When an element writes the value that the user has changed.
enum class ValueTime : uint8_t {
    WhenLeft,      // the user goes elsewhere, which the server hears, too
    Now,           // the user stays
    NowWithBlanks, // the same, with the blanks at the end of a masked text
};

// Whether the server hears of a new place.
enum class ReportPlace : uint8_t { Never, IfChanged, Always };

// What a rectangle counts for: only the window, also the next layout, or all later ones, which keep it.
enum class RectFor : uint8_t { Window, Layout, FixedLayout };

class C_Client__Element : public C_LibID,
                          public C_Client__StylesEx,
                          public C_Client__MenuElement,
                          public I_ElementForTests
{
public:
    // The reader stands right behind the type code.
    C_Client__Element(C_Buffer& reader, C_Client__Form* form, bool focusable);
    // For elements that the client itself puts into a form.
    explicit C_Client__Element(C_Client__Form* form);
    ~C_Client__Element() override;
    C_Client__Element(const C_Client__Element&) = delete;
    C_Client__Element& operator=(const C_Client__Element&) = delete;
    static const S_WidgetCommands kCommands; // none; kinds that understand some have their own

    // --- Who and where ---

    C_Client__Form* GetForm() const { return mForm; }
    C_Client__Controller* GetController() const;
    int32_t GetProtocol() const; // of the connection; 0 without a form
    C_Client__PanelBase* GetParentElement() const { return mParent; }
    C_Client__PanelBase* GetParentPanel(); // itself, for a container without a parent
    // The kind of the element. A form's root panel has none and counts as a panel.
    const S_ElementType& GetType() const { return *mType; }
    void SetType(const S_ElementType& type) { mType = &type; }
    bool Is(ElementTrait trait) const { return mType->traits & trait; }
    int32_t GetTypeCode() const { return mType->typeCode; }
    const char* GetTypeName() const { return mType->name; }
    ContainerKind GetContainerKind() const { return mType->container; }
    int32_t GetTag() const { return mTag; }
    int32_t GetChildIndex() const { return mChildIndex; }
    void SetChildIndex(int32_t index) { mChildIndex = index; }
    const C_StringA& GetNameA() const { return mName; }
    const C_StringA& GetAlternateName() const { return mAlternateName; }
    bool IsFocusable() const { return mbFocusable; }
    bool IsAncestorId(int32_t id) const;

    // --- State ---

    // The attribute word; the effective one is not enabled where a container above is disabled.
    uint32_t GetStyle(bool effective) const;
    uint32_t GetEventMask() const { return mEventMask; }
    bool Reports(uint32_t events) const { return mEventMask & events; }
    bool IsVisible() const { return IsVisibleWord(mAttributeWord); }
    bool IsShown() const { return IsVisible() && mbShownInHoverState; }
    bool IsVisibleChain() const;
    bool IsInsideEnabled() const;
    bool IsInsideReadOnly() const;
    bool IsDetached() const { return mbDetached; }
    void SetShownInHoverState(bool shown);

    // --- Geometry ---

    const S_ServerRect& GetServerRect() const { return mServerRect; }
    void SetServerRect(const S_ServerRect& rect, ReportPlace report);
    const S_ServerRect* GetAlternateRect() const { return mAlternateRect.get(); }
    void DropAlternateRect() { mAlternateRect.reset(); }
    bool IsRectChanged() const { return mbRectChanged; } // the client changed it
    S_ElementLayout& GetLayout() { return mLayout; }
    const S_ElementLayout& GetLayout() const { return mLayout; }
    C_Client__MskAlignment* GetAnchoring() const { return mAnchoring.get(); }
    bool HasMinimumWidth() const { return mAnchoring && mAnchoring->GetMinimum(kHorizontal) != -1; }
    EdgeMode GetEdgeMode(Edge edge) const; // old servers' alignment counts where there is no anchoring
    bool HasContentEdge() const { return mAnchoring && mAnchoring->HasContentEdge(); }
    const S_Rect4& GetWindowRect() const { return mWindowRect; }
    S_Rect4 ToParentCoordinates(const S_Rect4& rect) const;
    // Where a new window in a panel will most probably stay; then the layout need not move it. Empty elsewhere: other
    // containers may not show the element at all.
    RECT GetFirstPlace() const;
    void SetWindowRect(const S_Rect4& rect, RectFor use = RectFor::Window);
    // Only notes the place; the window does not move.
    void SetOwnRect(const S_Rect4& rect) { mWindowRect = rect; }
    void SetLayoutEdges(const S_Rect4& rect); // kNoValue leaves an edge open
    const S_Rect4* GetInsets() const { return mInsets.get(); }
    void SetInsets(const S_Rect4& insets); // negative values change nothing
    void ApplyInsets(RECT& rect) const;
    void InvalidateLayout();                // of the whole form, from this element upwards
    void ResetGeometryCache(bool keepSize); // also of the elements in it
    void ScrollIntoView(const C_StringA& options);

    // --- Colours and painting ---

    COLORREF GetForegroundAsRead() const { return mForeAsRead; }
    COLORREF GetBackgroundAsRead() const { return mBackAsRead; }
    COLORREF GetFrameColor() const { return mFrameColour; }
    std::array<COLORREF, 2> GetFocusColours() const { return {mFocusFore, mFocusBack}; } // as read
    COLORREF GetStateForeColor(ColourClass colourClass) const;
    COLORREF GetStateBackColor(ColourClass colourClass) const;
    COLORREF GetStateFrameColor(ColourClass colourClass) const;
    HBRUSH PaintBackground(ColourClass colourClass, CDC& dc, UINT controlKind);
    void PaintChildrenBackground(HWND window, HDC dc, COLORREF colour) const;
    void DrawBorder(ColourClass colourClass, HDC dc, const RECT& rect, HWND focusWindow = 0,
                    COLORREF background = kColourNotSet) const;
    void DrawBorder(ColourClass colourClass, HDC dc, HWND focusWindow = 0) const; // around the window
    void PaintFrame(ColourClass colourClass, HWND focusWindow = 0) const; // the same, if the element has a frame
    SIZE MeasureText(const C_StringU& text, bool singleLine, int32_t maximumWidth, bool withFrame,
                     bool wraps = true) const;
    uint16_t GetStyleId() const { return mStyleId; }
    uint16_t GetFormatId() const { return mFormatId; }
    COLORREF GetForeColor() const { return OrDefault(mFore, mDefaultForeIndex); }
    void SetForeColor(COLORREF colour);
    void SetBackColor(COLORREF colour);
    void SetFrameColor(COLORREF colour);

    // --- Records and reports ---

    // Begins an event of this element and returns where its fields go; null when nothing can be written now. The delay
    // is that of C_Connection::GetComBuffer.
    C_Buffer* BeginEvent(int32_t code, int32_t delay = -1) const;
    // The same for events that may be left out: null while another exchange runs.
    C_Buffer* BeginEventWhenFree(int32_t code) const;
    // Writes nothing and returns false when the server does not want the report.
    bool SendSelectTrigger(uint32_t event = kReportsSelect);
    bool SendTooltipTrigger(const POINT& position);
    bool SendScrollTrigger(C_Buffer* buffer, int32_t x, int32_t y, const C_Buffer& payload);
    void WriteUpdateElementRecord(C_Buffer& buffer) const;
    void WriteEventHead(C_Buffer& buffer, int32_t code) const; // an event of the form itself names no element
    // `ofDocument`: pages and result views send it. `changed`: a value goes with it.
    bool SendOutTrigger(C_Buffer* buffer, C_Client__Element* partner, bool ofDocument, bool changed);
    void ReportPositionSize(C_Buffer& buffer); // if it is not the one that was reported last
    void SetReportedPlace(int32_t hash) { mReportedPlace = hash; }
    void StartHoverTimer();
    void OnPointerMove(); // called also when something came to lie under the pointer

    // --- Life and window ---

    void ReadShortcuts(C_Buffer& reader); // the keys that concern this element
    void ExecuteQueued();                 // the commands that came with the record; each runs once
    void DetachFromForm();
    void DetachFromParent() { mParent = nullptr; }
    C_Client__Element* GetNearestWithWindow();
    HWND FindNearestWindow() const;
    void DefaultPopupPosition(POINT& point) const;
    // Ends the program if the window could not be created.
    static void CheckCreated(BOOL created);
    // To be called after the window was made. Sets up window table, tooltip, queued commands and styles.
    void FinishWindow(HWND window);
    // To be called on WM_DESTROY.
    void OnWindowDestroyed(HWND window);
    void ForgetWindow(HWND window); // the element lives on
    // Handles the messages that an open menu sends to the window. True: done, with this result.
    bool HandleMenuMessage(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result);

    // --- What kinds of elements do themselves: their record and their window ---

    // Reads the fields of the kind, which stand behind those of all, and makes the window.
    virtual void Complete(C_Buffer& /*reader*/) { ExecuteQueued(); }
    virtual uint32_t ApplyServerUpdate(C_Buffer& reader);      // returns the groups that the record had
    virtual C_Client__PanelBase* AsPanel() { return nullptr; } // for those that hold others
    const C_Client__PanelBase* AsPanel() const { return const_cast<C_Client__Element*>(this)->AsPanel(); }
    virtual CWnd* GetWindow() const { return nullptr; }
    HWND GetHwnd() const;
    virtual bool IsOwnWindow(HWND window) const { return window && window == GetHwnd(); }
    virtual C_Client__Element* ElementFromPoint(const POINT& point);

    // --- What they show ---

    virtual C_StringU GetCaption() const { return {}; }
    virtual C_StringU GetLabelText() const { return {}; } // its underlined letter leads to the element behind it
    virtual C_StringU GetText() const;
    virtual C_StringU GetTooltipText() const { return mTooltip; }
    virtual void WriteTooltipTriggerData(C_Buffer& /*buffer*/, const POINT& /*position*/) {}

    // --- How they look ---

    virtual HFONT GetFont() const; // of the style id
    virtual COLORREF GetBackColor() const { return OrDefault(mBack, mDefaultBackIndex); }
    virtual S_Colours GetStateColors(ColourClass colourClass) const;
    virtual bool HasFrameStyle() const { return mAttributeWord & kAnyFrame; }
    virtual void ApplyStyles(uint32_t oldAttributes); // carries out a changed attribute word
    virtual bool UpdateFont();                        // true: the size of the content may have changed
    // Marks for repainting; kinds also hand their colours to their widget here.
    virtual void QueueRedraw();
    virtual void Redraw(); // the repainting itself

    // --- How large their content is ---

    // Kinds that do this can be as large as their content.
    virtual bool MeasureContentSize(const S_AskedSize& /*asked*/, int32_t& /*width*/, int32_t& /*height*/)
    {
        return false;
    }
    bool CanMeasureContent() const { return mType->measuresContent; }
    virtual bool UsesGivenSize() const { return false; } // the height depends on the width given
    virtual const C_IntDifferenceArray* GetDifferenceArray() const { return nullptr; } // for reference lines

    // --- The focus, and what the user has changed ---

    virtual bool AcceptsFocus() const { return !Is(kNeverFocused); } // when it is shown and enabled
    virtual HWND SetFocus(bool quiet);
    virtual C_Gui__MenuBar* GetOwnBar() { return nullptr; } // the one that Alt leads to while the focus is here
    virtual void OnFocusChange(C_Client__Element* previous);
    virtual void UpdateFocusMark() {} // called when the focus comes to the element or into it, and when it leaves
    // Writes a value that the user changed. `cause` is the element that has caused this.
    virtual bool SendChangedValue(C_Client__Element* /*cause*/, ValueTime /*time*/) { return false; }

    // --- Changes around them ---

    // Work left for the end of the exchange, for elements that registered for it.
    virtual void OnCreated(bool /*uiChanged*/) {}
    virtual void FlushPendingUpdates() {}
    virtual void WriteElementInfo(C_Buffer& buffer);
    virtual void OnFormatIdChanged() {} // the country entry changed
    virtual void ApplyFormat() {}       // the currency mode changed
    virtual void ApplyFormat2() {}      // country or number formats changed

protected:
    void ApplyWindowStyles();
    void ApplyFont(HFONT font, CWnd* frameWindow); // the size of that window's frame depends on the font
    virtual WindowFrame GetWindowFrame() const { return mType->frame; }
    virtual bool ShowsWindow() const { return IsShown(); } // pages behind the current one do not

    static uint32_t ReadEventMask(C_Buffer& reader, int32_t protocol);
    bool ReadInsets(C_Buffer& reader, int32_t minimumProtocol);
    void ReadFocusColours(C_Buffer& reader);
    void SetDefaultColours(COLORREF foreIndex, COLORREF backIndex); // applies the colours of the record once more
    void SetId(int32_t id) { SetLibId(id); }
    void SetTag(int32_t tag) { mTag = tag; }

    C_Client__PanelBase* mParent = nullptr;
    C_Client__Form* mForm = nullptr;
    uint32_t mAttributeWord = 0;
    uint32_t mEventMask = 0;
    uint32_t mExtraWindowStyle = 0;
    COLORREF mFocusFore = kNoColourWord; // while the element has the focus; none: the state's
    COLORREF mFocusBack = kNoColourWord;

private:
    void ReadRecord(C_Buffer& reader);
    void ReadColours(C_Buffer& reader, int32_t& carried);
    bool ReadStyleWords(C_Buffer& reader); // false: older servers have none
    void MoveToParent(int32_t parentId);
    void SetForm(C_Client__Form* form); // after a move into another form, with all elements in it
    COLORREF ResolveColour(COLORREF colour, COLORREF defaultIndex) const;
    COLORREF OrDefault(COLORREF colour, COLORREF defaultIndex) const; // the default for a colour that is not set
    COLORREF ResolveFrameColour(COLORREF colour) const;               // kNoColourWord stays as it is
    void CommitPrevious(C_Client__Element& previous);

    S_ServerRect mServerRect;
    S_Rect4 mWindowRect;
    S_ElementLayout mLayout;
    std::unique_ptr<S_ServerRect> mAlternateRect;
    std::unique_ptr<S_Rect4> mInsets;
    std::unique_ptr<C_Client__MskAlignment> mAnchoring;
    SharedBrush mBackgroundBrush;
    C_Client__WidgetCommand mCommands;

    COLORREF mFore = 0;
    COLORREF mBack = 0xFFFFFF;
    COLORREF mFrameColour = kNoColourWord;
    COLORREF mForeAsRead = 0;
    COLORREF mBackAsRead = 0xFFFFFF;
    COLORREF mDefaultForeIndex = kNoColourWord; // system colour for -1
    COLORREF mDefaultBackIndex = kNoColourWord;

    C_StringA mName;
    C_StringA mAlternateName;
    C_StringU mTooltip;
    const S_ElementType* mType = &kNoElementType;
    int32_t mTag = -1;
    int32_t mChildIndex = -1;
    int32_t mReportedPlace = 0; // its checksum; 0: the server does not want to know
    uint16_t mStyleId = 0xFFFF;
    uint16_t mFormatId = 0xFFFF;
    uint8_t mLegacyAlignment = 0;
    bool mbFocusable = false;
    bool mbDetached = false;
    bool mbRectChanged = false;
    bool mbShownInHoverState = true;
};

} // namespace client
