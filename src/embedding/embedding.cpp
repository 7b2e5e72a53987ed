#include "embedding/embedding.h"

#include "embedding/control_element.h"
#include "embedding/web/web_browser_element.h"
#include "forms/element_kinds.h"

#include "comm/commands.h"

namespace client {

void RegisterEmbedding()
{
    constexpr auto kLeaf = ContainerKind::None;
    static constexpr S_ElementType kTypes[] = {
        Kind<C_Feme_ActiveXControl>(COM_CreateAX_Control, "AXControl", kLeaf, kComesAlone),
        Kind<C_Feme_WebBrowser>(COM_CreateWebBrowser, "HTMLPanel", kLeaf, kComesAlone, WindowFrame::ClientEdge),
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
