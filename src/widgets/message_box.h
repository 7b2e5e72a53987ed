// A question of the server: text, icon and one to three buttons. It is not modal; the answer comes when a button is
// chosen.
#pragma once

#include "forms/controller.h"

#include "base/records/buffer.h"
#include "graphics/drawing/shared_objects.h"
#include "platform/framework/controls.h"

#include <array>
#include <functional>

namespace client {

struct S_ButtonLook;

// The look of one part of a box, by the server's choice.
struct C_KelvaneSysEleProperties
{
    int32_t foreColour = -1;
    int32_t backColour = -1;
    int32_t frameColour = -1;
    int32_t flags = 0;
    int32_t fontId = -1;

    void Read(C_Buffer& reader);
};

class C_Fe__MessageBox : public C_Client__SpecialDialog
{
public:
    struct S_Request
    {
        C_StringU text;
        C_StringU caption;
        uint32_t style = 0; // a combination of MB_ flags
        int32_t defaultResult = 0;
        HFONT font = 0;
        C_Buffer looks; // the looks of window, text and buttons; empty for those of the system
    };
    using Answer = std::function<void(int32_t result)>; // must hide the box as soon as its forms can take the focus

    // Deletes itself after the answer. Null, and no answer, when its windows cannot be made.
    static C_Fe__MessageBox* Show(C_Client__Controller& controller, const S_Request& request, Answer answer);
    // The result when the user closes a box of that style without choosing a button.
    static int32_t GetDismissal(uint32_t style);

    void OnKey(UINT key);
    bool TakeCharacter(char16_t character); // false: it is no answer
    void EndWithResult(int32_t result) override;
    bool HasEnded() const override { return mResult != 0; }
    const C_StringU& GetText() const override { return mRequest.text; }
    bool IsMessageBox() const override { return true; }

protected:
    BOOL OnEraseBkgnd(CDC* dc) override;
    void OnNcPaint() override;
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind) override;
    void OnActivateApp(BOOL active, DWORD thread) override;
    void OnClose() override;
    void PostNcDestroy() override { delete this; }

private:
    class Button;
    struct S_Layout;

    C_Fe__MessageBox(C_Client__Controller& controller, const S_Request& request, Answer answer);
    ~C_Fe__MessageBox() override;
    void ReadLooks(C_Buffer reader);
    HFONT FindFont(const C_KelvaneSysEleProperties& look) const;
    S_ButtonLook GetButtonLook() const;
    bool CreateBox();
    S_Layout Measure() const;
    RECT GetWorkArea() const;
    void MoveFocus(int step);

    C_Client__Controller& mController;
    S_Request mRequest;
    Answer mAnswer;
    int32_t mResult = 0;

    std::array<C_StringU, 4> mCaptions; // yes, no, cancel, OK: the server's words, or else the client's
    C_KelvaneSysEleProperties mWindowLook;
    C_KelvaneSysEleProperties mTextLook;
    C_KelvaneSysEleProperties mButtonLook;
    HFONT mTextFont = 0;
    HFONT mButtonFont = 0;
    SharedBrush mWindowBrush;
    SharedBrush mTextBrush;

    CStatic mIcon;
    CStatic mText;
    std::vector<std::unique_ptr<Button>> mButtons; // in the order of the Tab key
    // The button with the focus, also while another window has the keyboard.
    size_t mFocused = 0;
};

} // namespace client
