// The order that a test tool watches, its server, and how a client finds both.
#pragma once

#include "tests/client_run.h"
#include "tests/testlink/test_tool.h"

#include <gtest/gtest.h>

namespace session_test {

using namespace client;
using namespace sample;

enum { kForm = 100, kName = 201, kSave = 202, kDone = 203 };

inline Form Order()
{
    return Form(kForm, "Order")
        .Size(300, 120)
        .Add(MaskEdit(kName, "Name", 0).At(10, 10, 200, 20).Reports(MaskEdit::kLeaving))
        .Add(PushButton(kSave, "&Save").At(10, 40, 90, 26))
        .Add(Label(kDone, "").At(10, 80, 200, 20));
}

inline void Answer(const S_Event& event, Commands& commands)
{
    if (event.IsClick(kSave))
        commands.Change(Update(kForm).Caption(kDone, "Saved"));
}

inline C_StringU StartText(const Server& server, const Tool& tool)
{
    return C_StringA(server.GetStartText() + tool.GetStartText()).ToStringU();
}

inline Commands Start(const Form& form)
{
    return Commands().Formats({{2, "1*"}}).Show(form);
}

} // namespace session_test
