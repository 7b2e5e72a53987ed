// Header lines and content type of a web request, as servers send them in records.
#pragma once

#include "base/records/archive.h"

namespace client {

class C_HTTP_Header : public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    // Servers append " FORCEASCII" or " FORCEUNICODE" for the encoding they want. The mark is taken off and becomes a
    // flag.
    void SetContentType(const C_StringA& text);

    C_StringListA lines; // "Name: value"
    C_StringA contentType;
    bool forceUnicode = false;
    bool forceAscii = true;
};

} // namespace client
