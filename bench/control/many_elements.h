// Forms with many elements, and a connected client that shows them.
#pragma once

#include "control/main_frame.h"

#include "forms/form.h"
#include "forms/windows/form_reader.h"
#include "sample/elements/choices.h"
#include "sample/elements/label.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/push_button.h"
#include "sample/server.h"

namespace client {

// Builds forms of many small elements and connects a client in this process to a sample server to
// show them. ManyScreen starts the client inside a host window and then applies records directly
// to its controller, without sending them through the server. Each change ends with handling the
// waiting messages, so that a caller who measures it also measures the layout and painting that it
// leaves in the queue.
inline constexpr int kManyForm = 100;
inline constexpr int kFirstOfMany = 110;
inline constexpr SIZE kManySize{1900, 1000};

// Returns as soon as the queue is empty and does not wait for later messages.
inline void HandleMessages()
{
    MSG message;
    while (PeekMessage(&message, 0, 0, 0, PM_REMOVE))
        DispatchMessage(&message);
}

// The kinds alternate: a label, a button, a choice and a field.
inline sample::Element OneOfMany(int i)
{
    // The ids follow the index: element 0 is the label 110 and element 1 the button 111.
    // Benchmarks address elements by such ids, so the order of the kinds matters to them.
    const int id = kFirstOfMany + i;
    const std::string text = "Element " + std::to_string(i);
    sample::Element element = i % 4 == 0   ? sample::Element(sample::Label(id, text))
                              : i % 4 == 1 ? sample::Element(sample::PushButton(id, text))
                              : i % 4 == 2 ? sample::Element(sample::RadioButton(id, text))
                                           : sample::Element(sample::MaskEdit(id, text));
    return element.Tip("About element " + std::to_string(i));
}

// Any number of elements fills the form.
inline sample::Form ManyElements(int count, int columns)
{
    sample::Form form(kManyForm, "Many");
    form.Size(kManySize.cx, kManySize.cy);
    const int width = kManySize.cx / columns - 1;
    // Multiplies first, since 25 / 1000 would be 0. For 1000 elements in 25 columns the width is
    // 75 and the height 24: the cells are 76 by 25 pixels, the elements 74 by 23, and 40 rows fill
    // the 1000 pixels.
    const int height = kManySize.cy * columns / count - 1;
    for (int i = 0; i < count; ++i)
        form.Add(OneOfMany(i).At(i % columns * (width + 1), i / columns * (height + 1), width - 1, height - 1));
    return form;
}

// A connected client whose first form fills a window.
class ManyScreen
{
public:
    explicit ManyScreen(const sample::Server& server)
    {
        // The host must exist before the frame, which is created with its handle.
        mHost.CreateEx(0, nullptr, u"Host", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, kManySize.cx, kManySize.cy,
                       0, 0);
        mFrame.CreateFrame(mHost.m_hWnd);
        mFrame.SetStartText(C_StringA(server.GetStartText().c_str()).ToStringU());
        mFrame.StartByText();
        HandleMessages();
    }
    ~ManyScreen() { mFrame.Close(); }
    C_DeskFrontController& Controller() { return *mFrame.GetController(); }
    // Requires that the form is shown; after Hide there is none to refer to.
    C_Client__Form& Form() { return *Controller().FindForm(kManyForm); }

    // Does the same as the command loop.
    void Show(const C_Buffer& record)
    {
        // Works on a copy, because reading changes the buffer. The caller can thus show the same
        // record again and again.
        C_Buffer reader = record;
        C_Client__Form* form = CreateDialog(Controller(), reader);
        form->InvalidateLayoutFrom(nullptr);
        Finish();
    }
    void Change(const C_Buffer& update)
    {
        C_Buffer reader = update;
        UpdateDialog(Controller(), reader);
        Finish();
    }
    void Hide()
    {
        Form().DestroyFormWindow();
        Controller().DeleteAllLeftForms();
        HandleMessages();
    }

private:
    void Finish()
    {
        Controller().WaitWithMessagePump(true, false);
        HandleMessages();
    }

    CWnd mHost;
    C_OCXMainFrame mFrame;
};

} // namespace client
