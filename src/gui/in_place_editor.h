// Marks the editors that lie over a part of their parent for as long as somebody types there: over a cell, a caption.
#pragma once

namespace client {

class I_Gui_InPlaceEditor
{
public:
    virtual ~I_Gui_InPlaceEditor() = default;
};

} // namespace client
