/*
 * Writes and reads a header record, with the fields in the same order on both sides, and splits
 * encoding marks from a content type.
 */
#include "comm/http_header.h"

#include "base/records/buffer.h"

namespace client {

bool C_HTTP_Header::Write(C_Buffer& buffer)
{
    buffer.WriteStringArrayA(lines);
    buffer.WriteStringA(contentType);
    buffer.WriteBoolByte(forceUnicode);
    buffer.WriteBoolByte(forceAscii);
    buffer.EndRecord();
    return true;
}

bool C_HTTP_Header::Read(C_Buffer& buffer)
{
    const bool isWhole = buffer.ReadStringArrayA(lines) && buffer.ReadStringA(contentType) &&
                         buffer.ReadBool(forceUnicode) && buffer.ReadBool(forceAscii);
    // Runs after a failed read too, so the buffer still moves on.
    buffer.NextRecord();
    return isWhole;
}

void C_HTTP_Header::SetContentType(const C_StringA& text)
{
    contentType = text;
    const auto takeOff = [this](const char* mark) {
        if (!contentType.EndsWith(mark))
            return false;
        contentType = contentType.Left(contentType.GetLength() - C_StringA(mark).GetLength());
        return true;
    };
    // The last mark comes off first: "text/html FORCEUNICODE FORCEASCII" sets both flags.
    forceAscii = takeOff(" FORCEASCII");
    forceUnicode = takeOff(" FORCEUNICODE");
    contentType.Trim();
}

} // namespace client
