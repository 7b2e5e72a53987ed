// The element side of a form: who has the focus, the way of the Tab key, shortcuts, and when the layout is due.
#pragma once

#include "forms/controller.h"
#include "forms/panel_base.h"
#include "forms/shortcuts.h"

namespace client {

class I_FormToolTip;

class C_Client__Form : public C_Client__Element
{
public:
    explicit C_Client__Form(C_Client__Controller& controller);
    ~C_Client__Form() override;
    static const S_WidgetCommands kCommands;

    C_Client__Controller& GetOwnerController() const { return mController; }
    C_Client__PanelBase* GetRootPanel() const { return mRootPanel; }
    uint32_t GetFormFlags() const { return mFormFlags; }
    C_Client__Form* FindOwnerForm() const;
    int32_t GetTopId() const; // of the owner form, else its own

    // --- Focus ---

    C_Client__Element* GetFocusElement() const { return mFocusElement; }
    C_Client__Element* GetPreviousFocusElement() const { return mPreviousFocusElement; }
    // The element that has the focus as far as the server knows. It is told of a change together with the next event.
    C_Client__Element* GetToldFocusElement() const { return mbFocusChanged ? mToldFocusElement : mFocusElement; }
    // During a replay: the element whose focus the server would have been told of in a visit. A focus that the server
    // has chosen itself is none.
    C_Client__Element* GetUntoldFocusElement() const { return mUntoldFocusElement; }
    // Returns GetTopId.
    int32_t SetFocusElement(C_Client__Element* element, C_Client__Element* previous, bool force);
    void ForgetFocusOf(const C_Client__Element* element);
    void ForgetElement(C_Client__Element& element); // when it is deleted, or moves to another form
    // Writes a focus change, once for each. False: there is none.
    bool SendFocusChange(C_Buffer& buffer, int32_t cause);
    // Called when one of its elements gets the focus, for whatever reason.
    virtual void BecomeActive();
    // The user has come to this form, or it has just opened. After a close, he is back where he was last.
    void NoteVisit();
    virtual void OnDockingActivation(bool /*active*/) {} // the user enters or leaves a docked form
    void CommitFocusedValue(ValueTime time = ValueTime::Now);
    void CommitFocusedValueBeforeClose();

    // --- Tab order ---

    C_Client__Element* NextTabStop(C_Client__Element& element);
    C_Client__Element* PreviousTabStop(C_Client__Element& element);
    static C_Client__Element* FirstOfRadioGroup(C_Client__Element& radio);
    static C_Client__Element* PreviousInRadioGroup(C_Client__Element& radio);
    static C_Client__Element* NextInRadioGroup(C_Client__Element& radio);
    virtual bool IsFocusCandidate(C_Client__Element& element) = 0;
    virtual C_Client__Element* FindCheckedRadio(C_Client__Element& radio) = 0;

    // --- Shortcuts ---

    C__ShortcutList* FindShortcutList(int32_t keyCode) const { return mShortcuts.LookupById(keyCode); }
    void AddShortcut(int32_t keyCode, int32_t elementId);
    void RemoveElementFromShortcuts(const C_Client__Element& element);
    bool HasShortcuts() const { return !mShortcuts.IsEmpty(); }
    bool IsShortcut(char16_t typed) const; // of any element

    // --- Layout ---

    bool IsLayoutPending() const { return mbLayoutPending; }
    // Null: anything may have changed. For an element that is deleted, this is called before.
    void InvalidateLayoutFrom(C_Client__Element* element);
    // Lays the whole form out now.
    void SetPendingGeometry(bool keepTablePosition = false);
    static bool IsTablePositionKept();
    bool RootHasContentEdge(Axis axis) const;
    virtual void FitFormToContent(int32_t /*width*/, int32_t /*height*/) {}
    void SetLayoutTime(int32_t microseconds) { mLayoutTime = microseconds; }
    int32_t GetLayoutTime() const { return mLayoutTime; }

    // --- Windows ---

    virtual CWnd* GetFormWindow() const = 0; // the window around the root panel
    virtual I_FormToolTip* GetToolTip() { return nullptr; }
    virtual void ShowFormWindow(int command) = 0;
    virtual void RedrawFrame(bool withChildren) = 0;
    virtual void SuspendRedrawForUpdate(uint32_t formFlags) = 0;
    virtual bool ResumeRedraw(bool force, bool withChildren) = 0;
    virtual void ApplyDialogUpdate(C_Buffer& reader) = 0; // the form's own part of an update
    virtual void RequestClose(int32_t argument) = 0;      // only asks the server
    virtual void DestroyFormWindow() = 0;
    virtual void ExecuteDelayedContentMove() {}
    bool TakesInput() const { return mbTakesInput; }
    void SetTakesInput(bool takes) { mbTakesInput = takes; }
    uint32_t GetActivationStamp() const { return mActivationStamp; } // of two forms, the later visited one has more
    uint16_t TakeControlId(); // for child windows, 0x3000 to 0x3FFF again and again

    // Panels whose edges the user may drag.
    void SetResizablePanel(C_Client__Element& panel, bool resizable);
    C_Client__Element* FindElementAtBorder(const POINT& point) const;

    C_Client__Element* ElementFromPoint(const POINT& point) override;
    // Appends its elements with this name or tag.
    void CollectByName(const C_StringA& name, T_PtrArray<C_Client__Element>& list) const;
    void CollectByTag(int32_t tag, T_PtrArray<C_Client__Element>& list) const;
    virtual void QueryFormInfo(C_Buffer& answer) const;
    static void WriteFormInfo(HWND window, C_Buffer& answer); // `window` may be invalid

protected:
    C_Client__PanelBase* mRootPanel = nullptr;
    uint32_t mFormFlags = 0;
    int32_t mOwnerFormId = -1;

private:
    C_Client__Element* StepTabStop(C_Client__Element& element, bool forward);

    C_Client__Controller& mController;
    T_D_IdList<C__ShortcutList> mShortcuts;
    T_PtrArray<C_Client__Element> mResizablePanels;
    C_Client__Element* mFocusElement = nullptr;
    C_Client__Element* mPreviousFocusElement = nullptr;
    C_Client__Element* mToldFocusElement = nullptr; // what the server knows, until the change is sent
    C_Client__Element* mUntoldFocusElement = nullptr;
    uint32_t mActivationStamp = 0;
    int32_t mLayoutTime = 0;
    int32_t mLastControlId = 0x2FFF;
    bool mbFocusChanged = false;
    bool mbLayoutPending = false;
    bool mbTakesInput = true;
};

} // namespace client
