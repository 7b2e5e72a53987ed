// A window that describes the element under the mouse: what it is, where it lies, and how its place was computed. It is
// meant for authors of applications and for those who support them. While the user holds Control, the window keeps
// showing the same element. It also shows elements of forms in parallel processes.
#pragma once

#include "testlink/spied_elements.h"

#include "platform/framework/controls.h"
#include "platform/framework/frame.h"

#include <memory>

namespace client {

class C_UISpyWnd : public CFrameWnd
{
public:
    static bool IsOn();
    static void Toggle(); // the window belongs to the calling thread
    // Shows the element of `window`. Called on any thread for each mouse move while the spy is on.
    static void ShowForWindow(HWND window);

protected:
    int OnCreate(CREATESTRUCT* create) override;
    void OnDestroy() override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    static constexpr int32_t kNoStep = -1;

    // These four functions run on the thread of the elements.
    static void RunOnSpy(std::function<void(C_UISpyWnd& spy)> visit);
    static void SelectElement(const C_Client__Element& element, S_Sides sides = {});
    static void FlashElement(const C_Client__Element* element);
    static void FlashReferenceLines();

    S_ElementAddress GetTypedElement() const; // the element whose id is in the text field
    void Show(int32_t id, const C_StringA& description);
    C_StringA DescribeStep() const;
    void ShowScene() const;

    // How the borders of a form were computed, one by one
    void RecordSteps(void (C_UISpyWnd::*next)(const S_ElementAddress& element));
    int32_t FindStep(int32_t elementId) const; // the first step of that element, or 0 if it has none
    void PlayStep(int32_t index);
    void PlayAll(const S_ElementAddress& element);
    void PlayNext(const S_ElementAddress& element);
    void PlayPrevious();

    std::vector<S_GeometryStep> mGeometry;
    int32_t mStep = kNoStep;
    bool mbHintShown = true;
    C_StringA mInfo;
    CEdit mId;
    std::vector<std::unique_ptr<CButton>> mButtons;
};

} // namespace client
