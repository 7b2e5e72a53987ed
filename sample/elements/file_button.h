#pragma once

#include "sample/element.h"

namespace sample {

// A button with which the user chooses a file and sends it to the server; S_Event::IsFileOf receives it. The client
// sets the button's caption.
class FileButton : public ElementOf<FileButton>
{
public:
    explicit FileButton(int32_t id)
        : ElementOf(id, client::COM_CreateUploadWidget)
    {
        Framed().Colours(kNone, kButtonBack, kButtonLine);
    }

    void WriteOwnFields(C_Buffer&) const {}
};

} // namespace sample
