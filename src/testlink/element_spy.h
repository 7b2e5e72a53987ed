// A window that says of the element under the mouse what it is, where it stands and why. For authors of applications
// and for those who help them. While Control is held, it stays with its element. It also shows the forms of parallel
// processes.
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
    // While it is on, on any thread, with the window of each move of the mouse.
    static void ShowForWindow(HWND window);

protected:
    int OnCreate(CREATESTRUCT* create) override;
    void OnDestroy() override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    static constexpr int32_t kNoStep = -1;

    // On the thread of the elements.
    static void Tell(std::function<void(C_UISpyWnd& spy)> errand);
    static void SelectElement(const C_Client__Element& element, S_Sides sides = {});
    static void FlashElement(const C_Client__Element* element);
    static void FlashReferenceLines();

    S_ElementAddress GetTypedElement() const; // whose id stands in the field
    void Show(int32_t id, const C_StringA& description);
    C_StringA DescribeStep() const;
    void ShowScene() const;

    // The geometry of a form, border by border
    void RecordSteps(void (C_UISpyWnd::*next)(const S_ElementAddress& element));
    int32_t FindStep(int32_t elementId) const; // the first of the element, or the first of all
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
