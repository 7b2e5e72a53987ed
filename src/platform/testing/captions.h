// Whether people can read a dialog, and use its keys, in every language.
#pragma once

#include "platform/window/window.h"

#include <functional>
#include <string>

namespace platform {

// Fails the test for labels and buttons that are too small for their texts, and for letters that choose two controls.
// With DIALOG_PICTURES=folder in the environment the dialog is written there as NAME.png.
void ExpectReadable(HWND dialog, const std::string& name);

// Calls the function with "-de", "-fr" and so on while the thread speaks that language.
void ForEachLanguage(const std::function<void(const std::string& ending)>& use);
// Shows a dialog in all languages; each time it is looked at and ends. `look` does more than ExpectReadable.
void ExpectReadableInAllLanguages(const std::string& name, const std::function<void()>& show,
                                  const std::function<void(HWND, const std::string&)>& look = ExpectReadable);

} // namespace platform
