/*
 * Hands the element factory one table with six kinds of editor, each row coupling a class with its
 * creation command, a name, a container kind, flags and a window frame.
 */
#include "editors/editors.h"

#include "editors/html_editor.h"
#include "editors/plain_text_editor.h"
#include "editors/rich_text_result.h"
#include "editors/syntax_editor.h"
#include "forms/element_kinds.h"

#include "comm/commands.h"

namespace client {

void RegisterEditors()
{
    constexpr auto kLeaf = ContainerKind::None;
    constexpr auto kHost = ContainerKind::Other; // a panel whose only content is the editor's window
    constexpr auto kEdge = WindowFrame::ClientEdge;
    // C_Feme_RTFErgebnis and C_Feme_HTMLErgebnis get kEditsText alone, so kTakesText is what sets
    // the other four apart from them.
    constexpr uint32_t kEditor = kEditsText | kTakesText;
    // Static storage keeps the rows valid after the function returns.
    static constexpr S_ElementType kTypes[] = {
        Kind<C_Feme_RTFEdit>(COM_CreateRTFEdit, "RTFEditor", kHost, kOneTabStop | kEditor | kComesAlone, kEdge),
        Kind<C_Feme_RTFErgebnis>(COM_CreateRTFErgebnis, "RTFDocumtn", kHost, kOneTabStop | kEditsText | kComesAlone,
                                 kEdge),
        Kind<C_Feme_HTMLEdit>(COM_CreateHTMLEdit, "HTMLEditor", kHost, kOneTabStop | kEditor | kComesAlone, kEdge),
        Kind<C_Feme_HTMLErgebnis>(COM_CreateHTMLErgebnis, "HTMLDate", kHost, kOneTabStop | kEditsText | kComesAlone,
                                  kEdge),
        Kind<C_Feme_AsciiEditor>(COM_CreateAsciiEditor, "StringEditor", kLeaf, kEditor, kEdge),
        Kind<C_Feme_SyntaxEditor>(COM_CreateSyntaxEditor, "SyntaxEditor", kLeaf, kEditor, kEdge),
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
