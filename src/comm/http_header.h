// Header lines and content type of a request, as servers hand them over.
#pragma once

#include "base/records/archive.h"

namespace client {

class C_HTTP_Header : public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    // Takes off the mark that servers append for the encoding they want.
    void SetContentType(const C_StringA& text);

    C_StringListA lines; // "Name: value"
    C_StringA contentType;
    bool forceUnicode = false;
    bool forceAscii = true;
};

} // namespace client
