// Internal: the hooks that may answer a question in place of the user.
#pragma once

#include "platform/dialog/choices.h"

namespace platform {

ChoiceHooks& CurrentChoiceHooks();

template <class Question> Choice AskHook(const std::function<Choice(Question&)>& hook, Question& question)
{
    return hook ? hook(question) : Choice::Ask;
}

} // namespace platform
