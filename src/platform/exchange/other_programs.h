// The clipboard's data as other programs know them: under MIME types, in the bytes that they expect.
#pragma once

#include "platform/exchange/clipboard.h"

#include <span>
#include <string>

namespace platform {

struct ForeignKind
{
    const char* type;
    UINT format;
    std::string (*write)(HANDLE data); // null: other programs do not get it
    HANDLE (*read)(const std::string& bytes);
};

// The best first, for programs that can take several.
std::span<const ForeignKind> ForeignKinds();

std::u16string ReadClipboardText(UINT format, HANDLE data); // CF_TEXT or CF_UNICODETEXT

} // namespace platform
