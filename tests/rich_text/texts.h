// Helpers that read properties of documents for the tests.
#pragma once

#include "rich_text/document.h"

namespace client {

inline std::u16string TextOf(const C_TextDocument& document)
{
    return document.GetText(0, document.GetLength());
}

} // namespace client
