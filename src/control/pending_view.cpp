/*
 * Carries out the stored wishes in a fixed order: panes get their sizes first, and only then are
 * elements scrolled into view, since new sizes could move them out again.
 */
#include "control/pending_view.h"

#include "forms/containers/splitter.h"

namespace client {

void S_PendingView::Apply(C_Client__Controller& controller) const
{
    for (const C_Buffer& pairs : splitPositions)
        SetSplitPositions(controller, pairs);
    for (const C_StringA& text : splitterTreeLayouts) {
        controller.GetMainFrame()->SetStatusText((C_StringA("SetSplitterTreeLayout : ") + text).ToStringU());
        SetSplitterTreeLayout(controller, text);
    }
    // Reading uses up the buffer, so a const method needs a copy.
    C_Buffer record = ensureVisible;
    int32_t id;
    while (record.ReadInt32(id)) {
        C_StringA options;
        record.ReadStringA(options);
        if (C_Client__Element* element = controller.FindElement(id))
            element->ScrollIntoView(options);
    }
}

} // namespace client
