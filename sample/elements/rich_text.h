#pragma once

#include "sample/documents.h"
#include "sample/element.h"

namespace sample {

// An editor for letters and other documents, or a view for them that nobody changes. Both speak RTF.
class RichText : public ElementOf<RichText>
{
public:
    static constexpr Look<RichText> kScrollsAcross{0x100},
        kScrollsDown{0x200};                              // with bars; the second from the beginning
    static constexpr Look<RichText> kTabLeaves{0x1000};   // for the next field, in place of writing one
    static constexpr Look<RichText> kBreaksPages{0x2000}; // also where nobody may write
    static constexpr Look<RichText> kToolbar{0x8000}, kRuler{0x10000}, kMenuBar{0x20000};
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "R", Happening::Value},
                                                {client::COM_HyperlinkClicked, "t", Happening::Click},
                                                {client::COM_CopiesPrinted, "i"}};

    RichText(int32_t id, std::string_view rtf, bool isResult = false)
        : ElementOf(id, isResult ? client::COM_CreateRTFErgebnis : client::COM_CreateRTFEdit)
        , mDocument(rtf)
    {
        Framed().With(kScrollsDown);
    }

    static S_Change Value(const std::string& rtf)
    {
        return {0x10000, [rtf](C_Buffer& buffer) { WriteContent(buffer, rtf); }, {.document = rtf}};
    }

    // Lines end where the window does, however wide the paper is.
    static S_Change AsWideAsWindow()
    {
        return {0x8000, [](C_Buffer& buffer) {
                    C_Buffer name;
                    name.WriteStringA("WEB-LAYOUT");
                    buffer.WriteInt32(187 | 0x20000000);
                    buffer.WriteBlob(name);
                    buffer.WriteInt32(-1);
                }};
    }

    S_Shared GetShared() const { return {.document = mDocument}; }
    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteContainerFields(buffer);
        WriteContent(buffer, mDocument);
        buffer.WriteInt8(0); // no print preview
    }

private:
    static void WriteContent(C_Buffer& buffer, const std::string& rtf);

    std::string mDocument;
};

} // namespace sample
