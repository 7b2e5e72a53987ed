// links: rich_text
// Documents in RTF and HTML, which come from servers, files and the clipboard.
#include "rich_text/engine.h"
#include "rich_text/html_reader.h"
#include "rich_text/html_writer.h"
#include "rich_text/rtf_reader.h"

#include <cstdlib>
#include <string>

using namespace client;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    if (size == 0)
        return 0;
    const std::string_view text(reinterpret_cast<const char*>(data) + 1, size - 1);
    C_RichTextEngine engine;
    if (data[0] & 1) {
        engine.SetHtmlText(text);
    } else {
        if (!engine.LoadBytes("{\\rtf1" + std::string(text)))
            return 0;
    }
    // Every document that could be read can be shown, edited, written and read again.
    engine.GetLayout().SetView(C_DocumentLayout::View::Pages, 0);
    engine.GetLayout().GetPages();
    const std::string written = engine.GetRtfText();
    C_TextDocument again;
    if (!ReadRtf(written, again))
        std::abort();
    const TextPlace middle = engine.GetLastPlace() / 2;
    engine.Select(middle, middle + data[0]);
    engine.DeleteSelection();
    engine.TypeParagraph();
    engine.SelectCells(CellScope::Column);
    engine.InsertColumn(true);
    engine.MergeCells();
    engine.DeleteCells(CellScope::Row);
    engine.GetLayout().GetHeight();
    WriteHtml(engine.GetDocument());
    while (engine.CanUndo())
        engine.Undo();
    if (engine.GetRtfText() != written)
        std::abort();
    return 0;
}
