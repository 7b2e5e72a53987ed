#pragma once

#include "sample/element.h"

namespace sample {

// Lets the person choose a file and sends it: S_Event::IsFileOf. The client names the button.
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
