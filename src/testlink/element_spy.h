// A window that says of the element under the mouse what it is, where it stands and why. For authors of applications
// and for those who help them. While Control is held, it stays with its element.
#pragma once

#include "forms/element.h"
#include "forms/layout/geometry.h"

#include "platform/framework/controls.h"
#include "platform/framework/frame.h"

namespace client {

// Of an element's frame, those that are drawn.
struct S_Sides
{
    bool left = true;
    bool top = true;
    bool right = true;
    bool bottom = true;
    static S_Sides Only(Edge edge) { return {edge == kLeft, edge == kTop, edge == kRight, edge == kBottom}; }
};

class C_UISpyWnd : public CFrameWnd
{
public:
    static bool IsOn();
    static void Toggle();
    // While it is on, with the window of each move of the mouse; 0 only opens the spy.
    static void ShowForWindow(HWND window);

protected:
    int OnCreate(CREATESTRUCT* create) override;
    void OnDestroy() override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    C_Client__Element* GetTypedElement() const; // whose id stands in the field
    void SelectElement(C_Client__Element& element, S_Sides sides = {});
    void FlashElement(C_Client__Element& element, COLORREF finalColour, S_Sides sides, DWORD interval);
    void FlashSelected(C_Client__Element* element);
    void DrawElementFrame(COLORREF colour, S_Sides sides) const;
    void UpdateInfoText(C_Client__Element& element);
    void WriteId(int32_t id);
    void CopyDump();
    void ShowScene();
    void FlashReferenceLines();
    C_Client__Element* GetNeighbour(int32_t distance) const;

    void RecordGeometry(C_Client__Element& element);
    size_t FindStep(int32_t elementId) const; // the first of the element, or the first of all
    void PlayGeometryStep(int32_t index);
    void PlayGeometry();
    void PlayNext();
    void PlayPrevious();

    std::vector<S_CalcPathEntry> mGeometry;
    int32_t mStep = -1;
    bool mbHintShown = true;
    int32_t mSelected = -1;
    RECT mSelectedRect{}; // on the screen
    C_StringA mInfo;
    CEdit mId;
    std::vector<std::unique_ptr<CButton>> mButtons;
};

} // namespace client
