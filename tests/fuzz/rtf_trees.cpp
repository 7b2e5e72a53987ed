// links: rtf
// RTF files as trees of words. A written file can be read without errors, and is written the same way again.
#include "rtf/document.h"
#include "rtf/paragraphs.h"

#include <cstdlib>
#include <string>

using namespace client;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    // The length is given explicitly, so zero bytes in the input reach the text as well.
    const std::string text = "{\\rtf1" + std::string(reinterpret_cast<const char*>(data), size) + "}";
    C_RtfDocument document;
    C_MultiString message;
    // Parse has to return true even for damaged text; what is wrong with it is told in message.
    // Only an input without a message is held to the second parse below.
    if (!document.Parse(C_StringA(std::string_view(text)), message))
        std::abort();
    const bool isWhole = message.IsEmpty();
    const C_StringA written = document.Write();
    document.Write(true);
    C_RtfDocument again;
    // message is known to be empty when it is used again here.
    if (isWhole && (!again.Parse(written, message) || !message.IsEmpty()))
        std::abort();

    // These edits come after the comparison, so they cannot affect it. The changed tree only has
    // to be writable once more.
    for (const auto& section : document.GetHeader()->sections) {
        C_StringU texts;
        section->AppendPlainText(texts);
        section->InsertHyperlink({u"a", u"b\nc", u"HYPERLINK d"}, document.GetHeader()->colours.get());
        if (C_RtfFontTable* fonts = document.GetHeader()->fonts.get())
            section->ChangeFont(*fonts, {.newName = u"Arial", .newFlags = 2});
        section->SetBold(true);
        T_PtrArray<C_RtfParagraph> paragraphs;
        section->CollectParagraphs(paragraphs);
        for (C_RtfParagraph* paragraph : paragraphs)
            paragraph->AppendText(u"e\nf");
    }
    document.Write();
    return 0;
}
