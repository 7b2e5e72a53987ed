/*
 * Checks the texts of a dialog's controls while it is open. ExpectReadable measures each visible
 * label and button with the control's own font, and remembers the underlined letters to find one
 * that is used twice. ExpectReadableInAllLanguages repeats this for each language: it queues the
 * check as the answer to a dialog, then lets the caller show that dialog. So it needs the hooks
 * that Answers().Begin() installs.
 */
#include "platform/testing/captions.h"

#include "platform/controls/button.h"
#include "platform/controls/static.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/message_box.h"
#include "platform/draw/text.h"
#include "platform/system/code_pages.h"
#include "platform/system/letters.h"
#include "platform/system/resources.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/underlined.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <map>

namespace platform {

namespace {

// Only direct children are listed; controls inside of another control are not checked.
std::vector<HWND> VisibleItems(HWND dialog)
{
    std::vector<HWND> items;
    for (HWND item = GetWindow(dialog, GW_CHILD); item; item = GetWindow(item, GW_HWNDNEXT))
        if (IsWindowVisible(item))
            items.push_back(item);
    return items;
}

// Buttons have only one line, and a check box needs space beside it. Labels break their lines.
bool Fits(HWND item, const std::u16string& text)
{
    // Room in pixels beside the text. A text 60 wide needs 64 in a push button and 77 in a check
    // box.
    constexpr LONG kBox = 17, kFrame = 4;
    const bool isLabel = SendMessage(item, WM_GETDLGCODE, 0, 0) & DLGC_STATIC;
    const auto style = static_cast<DWORD>(GetWindowLong(item, GWL_STYLE));
    // Means something for buttons only. Labels use the same style bits differently: SS_LEFT is 0,
    // just like BS_PUSHBUTTON.
    const bool isPush = (style & BS_TYPEMASK) == BS_PUSHBUTTON || (style & BS_TYPEMASK) == BS_DEFPUSHBUTTON;
    const bool breaks = isLabel && !(style & SS_CENTERIMAGE);
    RECT client;
    GetClientRect(item, &client);
    // With DT_WORDBREAK, the calculation keeps the given width and changes the height, so it must
    // start from the client area. With DT_SINGLELINE, it sets the width of the text.
    RECT needed = client;
    const HDC dc = GetDC(item);
    // A fresh device context has the default font, which would give wrong sizes.
    SelectObject(dc, static_cast<HGDIOBJ>(SendMessage(item, WM_GETFONT, 0, 0)));
    DrawText(dc, text.c_str(), static_cast<int>(text.size()), &needed,
             DT_CALCRECT | (breaks ? DT_WORDBREAK : DT_SINGLELINE));
    ReleaseDC(item, dc);
    if (!isLabel)
        needed.right += isPush ? kFrame : kBox;
    return needed.right <= client.right && (!breaks || needed.bottom <= client.bottom);
}

} // namespace

void ExpectReadable(HWND dialog, const std::string& name)
{
    std::map<WCHAR, std::u16string> keys;
    for (const HWND item : VisibleItems(dialog)) {
        const std::u16string text = WindowText(item);
        // Edit fields, lists and the like hold contents rather than captions.
        if (text.empty() || !(SendMessage(item, WM_GETDLGCODE, 0, 0) & (DLGC_STATIC | DLGC_BUTTON)))
            continue;
        EXPECT_TRUE(Fits(item, text)) << name << ": \"" << Utf8FromWide(text) << "\" is cut";
        const WCHAR key = UnderlinedLetter(text);
        if (!key)
            continue;
        // emplace keeps the first entry. If "&Save" and "&Send" share a letter, `other` points to
        // "&Save", and the message can name both.
        const auto [other, isNew] = keys.emplace(key, text);
        EXPECT_TRUE(isNew) << name << ": one key for \"" << Utf8FromWide(other->second) << "\" and \""
                           << Utf8FromWide(text) << '"';
    }
    if (const char* folder = std::getenv("DIALOG_PICTURES"))
        Screen().Run().Picture(folder + ("/" + name) + ".png", dialog);
}

void ForEachLanguage(const std::function<void(const std::string& ending)>& use)
{
    constexpr std::pair<LANGID, const char*> kLanguages[] = {{LANG_GERMAN, "-de"},
                                                             {LANG_FRENCH, "-fr"},
                                                             {LANG_ITALIAN, "-it"},
                                                             {LANG_SPANISH, "-es"},
                                                             {LANG_ENGLISH, "-en"}};
    // The language is not set back, so the thread stays with the last one, English.
    for (const auto& [language, ending] : kLanguages) {
        SetThreadUILanguage(language);
        use(ending);
    }
}

void ExpectReadableInAllLanguages(const std::string& name, const std::function<void()>& show,
                                  const std::function<void(HWND, const std::string&)>& look)
{
    ForEachLanguage([&](const std::string& ending) {
        // Must be queued before `show`, which returns only when the dialog has closed. That is
        // also why the references stay valid. `show` has to open one dialog each time, as one
        // answer is queued.
        Answers().Dialog([&](HWND dialog) {
            look(dialog, name + ending);
            EndDialog(dialog, IDCANCEL);
        });
        show();
    });
}

} // namespace platform
