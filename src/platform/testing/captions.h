// Checks whether dialogs can be read and used with the keyboard in all languages.
#pragma once

#include "platform/window/window.h"

#include <functional>
#include <string>

namespace platform {

// Fails the test for labels and buttons that are too small for their texts, and for letters that select two controls.
// When the environment variable DIALOG_PICTURES names a folder, the dialog is saved there as NAME.png.
void ExpectReadable(HWND dialog, const std::string& name);

// Calls the function with "-de", "-fr" and so on, while the thread uses that language.
void ForEachLanguage(const std::function<void(const std::string& ending)>& use);
// Shows a dialog in each language, checks it and closes it. `look` replaces the check, for tests that do more than
// ExpectReadable.
void ExpectReadableInAllLanguages(const std::string& name, const std::function<void()>& show,
                                  const std::function<void(HWND, const std::string&)>& look = ExpectReadable);

} // namespace platform
