// Reads header lines and content types as servers write them.
#include "comm/http_header.h"

#include "base/records/buffer.h"

#include <gtest/gtest.h>

using namespace client;

// Writes a header into a buffer and reads it back, and takes the marks for wide or narrow text off
// content types as they are set.
TEST(HttpHeader, ComesBackAsItWasWritten)
{
    C_HTTP_Header header;
    header.lines.Add("X-Order: 7");
    header.contentType = "text/xml";
    header.forceUnicode = true;
    C_Buffer buffer;
    header.Write(buffer);
    C_Buffer copy = buffer;
    C_HTTP_Header read;
    EXPECT_TRUE(read.Read(copy));
    EXPECT_EQ(read.lines.JoinA("|"), "X-Order: 7");
    EXPECT_EQ(read.contentType, "text/xml");
    EXPECT_TRUE(read.forceUnicode && read.forceAscii);
}

TEST(HttpHeader, MarksBehindContentTypesAreTakenOff)
{
    // Blanks around the type go, and a mark is found in either case of letters. It counts as a
    // mark when a type stands before it; alone, FORCEASCII stays the content type and sets no
    // flag.
    const struct
    {
        const char* text;
        const char* type;
        bool unicode;
        bool ascii;
    } cases[] = {
        {" text/xml  ForceUnicode", "text/xml", true, false},
        {"text/xml FORCEASCII", "text/xml", false, true},
        {"FORCEASCII", "FORCEASCII", false, false},
        {"", "", false, false},
    };
    for (const auto& c : cases) {
        C_HTTP_Header header;
        header.SetContentType(c.text);
        EXPECT_EQ(header.contentType, c.type) << c.text;
        EXPECT_EQ(header.forceUnicode, c.unicode) << c.text;
        EXPECT_EQ(header.forceAscii, c.ascii) << c.text;
    }
}
