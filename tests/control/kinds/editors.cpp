/*
 * Supplies the sample records for the editor kinds. The rich text and HTML kinds carry their
 * content as a nested Document behind the panel fields, while the other two write it as plain text
 * into the record itself.
 */
#include "tests/control/kinds.h"

#include "base/records/buffer.h"
#include "base/records/since.h"

using namespace client;

// A whole document, as it is sent for the first time.
struct Document : C_ArchivObject
{
    bool Write(C_Buffer& buffer) override
    {
        constexpr char kText[] = "Dear Anna";
        // The length is 10, the nine letters of "Dear Anna" and the terminating zero, and the same
        // 10 bytes follow. Both must come from sizeof, or length and content disagree.
        buffer.WriteInt32(1) && buffer.WriteInt16(0) && buffer.WriteInt32(sizeof kText);
        return buffer.WriteBytes(kText, sizeof kText);
    }
    bool Read(C_Buffer&) override { return false; }
};

static void WriteRichTextFields(Writer& record)
{
    WritePanelFields(record);
    // From this protocol on, a narrow text comes first and the document follows as a buffer, so it
    // is written into a Writer of its own with the same protocol. Before that, the document stands
    // directly in the record.
    if (record.GetProtocol() >= since::kTextsForOldClients) {
        Writer document(record.GetProtocol());
        record.Narrow("For old clients").Buffer(document.Value(Document()));
    } else {
        record.Value(Document());
    }
    record.Int8(0, 160);
}

static void WriteHtmlFields(Writer& record)
{
    WritePanelFields(record);
    record.Value(Document());
}

std::span<const S_KindRecord> GetEditorKinds()
{
    static constexpr S_KindRecord kKinds[] = {
        {COM_CreateRTFEdit, 0, WriteRichTextFields},
        {COM_CreateRTFErgebnis, 0, WriteRichTextFields},
        {COM_CreateHTMLEdit, 0, WriteHtmlFields},
        {COM_CreateHTMLErgebnis, 0, WriteHtmlFields},
        {COM_CreateAsciiEditor, 0,
         [](Writer& record) {
             record.Int32({1, 1, 1, 1}, 810).Text("Dear Anna").Int32({-1}, 155);
         }},
        {COM_CreateSyntaxEditor, 0,
         [](Writer& record) {
             record.Narrow("if while").Int32({1, 1, 1, 1}, 810).Value(Texts({"3 ms"}), 225).Text("while 1");
         }},
    };
    return kKinds;
}
