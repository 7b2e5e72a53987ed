#include "forms/web_page.h"

namespace client {

C_StringU QuoteForScript(const C_StringU& text)
{
    std::u16string quoted = u"'";
    char16_t last = 0;
    for (const char16_t unit : text.GetView()) {
        switch (unit) {
        case u'\n': quoted += u"\\n"; break;
        case u'\r': quoted += u"\\r"; break;
        case 0x2028: quoted += u"\\u2028"; break; // ends a line, too
        case 0x2029: quoted += u"\\u2029"; break;
        case u'/': quoted += last == u'<' ? u"\\/" : u"/"; break; // "</script>" ends it in a document
        case u'\'':
        case u'"':
        case u'\\': quoted += u'\\'; [[fallthrough]];
        default: quoted += unit;
        }
        last = unit;
    }
    return C_StringU(quoted + u'\'');
}

} // namespace client
