/*
 * Splits a command into the id of a page and a script, and runs the script in the form element
 * with that id.
 */
#include "embedding/web/script_command.h"

#include "forms/controller.h"
#include "forms/form.h"
#include "forms/web_page.h"

#include "base/text/number_texts.h"

#include "platform/system/text.h"

namespace client {

bool RunJavaScriptCommand(const C_Client__Controller& controller, const C_StringU& text)
{
    constexpr std::u16string_view kMark = u"[JAVASCRIPT:";
    if (!text.StartsWith(C_StringU(kMark)))
        return false;
    const std::u16string_view rest = text.GetView().substr(kMark.size());
    // Only the first bracket ends the id, so a script may contain others: "42]a[0]=1" gives end =
    // 2 and the script "a[0]=1".
    const size_t end = rest.find(u']');
    if (end == rest.npos)
        return false;
    auto* const page = dynamic_cast<I_FLibBS_WebBrowser*>(controller.FindElement(ParseInt(rest, -1)));
    return page && page->RunScript(C_StringU(rest.substr(end + 1)));
}

} // namespace client
