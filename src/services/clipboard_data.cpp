#include "services/clipboard_data.h"

namespace client {

void C_QuarnKelvaneClipboardData::GetText(C_StringA& text) const
{
    text = (kind == 0 ? names : values).JoinA("\n");
}

} // namespace client
