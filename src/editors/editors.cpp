#include "editors/editors.h"

#include "editors/html_editor.h"
#include "editors/plain_text_editor.h"
#include "editors/rich_text_editor.h"
#include "editors/syntax_editor.h"
#include "forms/element_kinds.h"

namespace client {

void RegisterEditors()
{
    constexpr auto kLeaf = ContainerKind::None;
    constexpr auto kHost = ContainerKind::Other; // a panel whose only content is the editor's window
    static constexpr S_ElementType kTypes[] = {
        {COM_CreateRTFEdit, CreateElement<C_Feme_RTFEdit>, kHost, kOneTabStop | kEditsText | kTakesText},
        {COM_CreateRTFErgebnis, CreateElement<C_Feme_RTFErgebnis>, kHost, kOneTabStop | kEditsText},
        {COM_CreateHTMLEdit, CreateElement<C_Feme_HTMLEdit>, kHost, kOneTabStop | kEditsText | kTakesText},
        {COM_CreateHTMLErgebnis, CreateElement<C_Feme_HTMLErgebnis>, kHost, kOneTabStop | kEditsText},
        {COM_CreateAsciiEditor, CreateElement<C_Feme_AsciiEditor>, kLeaf, kEditsText | kTakesText},
        {COM_CreateSyntaxEditor, CreateElement<C_Feme_SyntaxEditor>, kLeaf, kEditsText | kTakesText},
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
