// Helpers that read properties of documents for the tests.
#pragma once

#include "rich_text/engine.h"
#include "rich_text/html_reader.h"
#include "rich_text/html_writer.h"
#include "rich_text/rtf_reader.h"

#include <gtest/gtest.h>

namespace client {

inline std::u16string TextOf(const C_TextDocument& document)
{
    return document.GetText(0, document.GetLength());
}

inline std::u16string All(const C_RichTextEngine& engine)
{
    return engine.GetText({0, engine.GetLastPlace()});
}

inline C_TextDocument ReadLetter(std::string_view rtf)
{
    C_TextDocument document;
    EXPECT_TRUE(ReadRtf(rtf, document));
    return document;
}

inline C_TextDocument ReadPage(std::string_view html)
{
    C_TextDocument document;
    ReadHtml(html, document);
    return document;
}

// Without its source, the whole document is written as if every part had been changed.
inline std::string WriteAnew(C_TextDocument& document)
{
    document.source = nullptr;
    return WriteHtml(document);
}

} // namespace client
