/*
 * Shows a form with one button and counts in a label how often it has been pressed.
 */
#include "sample/elements/label.h"
#include "sample/elements/push_button.h"
#include "sample/server.h"

#include <iostream>

using namespace sample;

int main()
{
    enum { kForm = 100, kText = 201, kButton = 202 };
    const Form form = Form(kForm, "Hello")
                          .Size(300, 100)
                          .Add(Label(kText, "Nobody has pressed yet").At(20, 20, 260, 18))
                          .Add(PushButton(kButton, "&Press").At(20, 50, 90, 26));
    int count = 0;
    // The form and the count are taken by reference. They live in main, which stays in WaitForEnd
    // while the server uses them.
    const auto answer = [&](const S_Event& event, Commands& commands) {
        if (event.IsClick(kButton))
            commands.Change(Update(kForm).Caption(kText, "Pressed " + std::to_string(++count) + " times"));
        if (event.IsCloseRequest())
            commands.CloseClient();
    };
    Server server([&] { return Commands().Show(form); }, answer);
    std::cout << server.GetStartText() << std::endl;
    server.WaitForEnd();
}
