// Marks the editors that lie over a part of their parent, such as a cell or a caption, while the user types there.
#pragma once

namespace client {

class I_Gui_InPlaceEditor
{
public:
    virtual ~I_Gui_InPlaceEditor() = default;
};

} // namespace client
