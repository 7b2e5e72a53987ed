#include "editors/html_editor.h"

#include "platform/system/code_pages.h"
#include "rich_text/html_reader.h"
#include "rich_text/html_writer.h"

#include <algorithm>

namespace client {

void C_Feme_HTMLEdit::LoadDocument(std::string_view text)
{
    mEdit.GetEngine().LoadHtml(text.substr(0, text.find('\0')));
}

std::string C_Feme_HTMLEdit::ExportDocument() const
{
    return WriteHtml(mEdit.GetEngine().GetDocument());
}

void C_Feme_HTMLEdit::InsertContent(const C_MultiString& name)
{
    const std::u16string text(name.GetU().GetView());
    if (!std::ranges::all_of(text, HasAnsi))
        return;
    C_RichTextEngine& engine = mEdit.GetEngine();
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    const TextPlace begin = engine.GetSelection().begin;
    engine.InsertLink(kFieldLink, u"{" + text + u"}");
    engine.ChangeCharacterFormat(S_TextRange{begin, engine.GetCaret()},
                                 [](S_CharacterFormat& format) { format.style |= kProtectedText; });
}

} // namespace client
