#pragma once

#include "sample/documents.h"
#include "sample/element.h"

namespace sample {

// An editor for letters and other documents in RTF, or a read-only view of them.
class RichText : public ElementOf<RichText>
{
public:
    static constexpr Look<RichText> kScrollsAcross{0x100}, kScrollsDown{0x200}; // editors have kScrollsDown by default
    // The tab key goes to the next field, and does not write a tab.
    static constexpr Look<RichText> kTabLeaves{0x1000};
    static constexpr Look<RichText> kBreaksPages{0x2000}; // shows pages also in a read-only view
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

    // Wraps lines at the width of the window, not of the paper.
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
