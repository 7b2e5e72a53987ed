#include "editors/html_editor.h"

#include "forms/form.h"
#include "platform/system/code_pages.h"
#include "platform/system/process.h"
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

bool C_Feme_HTMLEdit::SendContent(bool withTrigger, C_Client__Element* cause)
{
    C_Buffer* buffer = GetController()->GetConnection().GetComBuffer(true, -1);
    if (!buffer)
        return false;
    if (mEdit.GetEngine().IsModified()) {
        WriteDocument(*buffer);
        if (HasContentEdge())
            InvalidateLayout();
    }
    return !withTrigger || SendOutTrigger(buffer, cause, true, true);
}

bool C_Feme_HTMLEdit::SendChangedValue(C_Client__Element* cause, bool commit, bool)
{
    const CWnd* formWindow = GetForm()->GetFormWindow();
    if ((formWindow && !formWindow->IsWindowEnabled()) || IsInsideReadOnly() || !IsInsideEnabled())
        return false;
    if (mEdit.GetEngine().IsModified())
        return SendContent(true, cause);
    return commit || SendOutTrigger(GetController()->GetConnection().GetComBuffer(true, -1), cause, false, false);
}

// Only what a browser or a mail program shows. Files could be programs.
void C_Feme_HTMLEdit::OnLinkClicked(const std::u16string& target)
{
    static constexpr std::u16string_view kSchemes[] = {u"http://", u"https://", u"mailto:"};
    const bool isKnown = std::ranges::any_of(kSchemes, [&](std::u16string_view scheme) {
        return C_StringU(target.substr(0, scheme.size())).CompareNoCase(C_StringU(scheme)) == 0;
    });
    if (isKnown && IsInsideEnabled())
        OpenUrl(target);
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
