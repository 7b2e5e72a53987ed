#pragma once

#include "sample/elements/rich_text.h"

namespace sample {

// Like RichText, but its documents are in HTML.
class HtmlText : public ElementOf<HtmlText>
{
public:
    static constexpr Look<HtmlText> kToolbar{RichText::kToolbar.attributes}, kRuler{RichText::kRuler.attributes};
    static constexpr EventFields kEvents = RichText::kEvents;

    HtmlText(int32_t id, std::string_view html, bool isResult = false)
        : ElementOf(id, isResult ? client::COM_CreateHTMLErgebnis : client::COM_CreateHTMLEdit)
        , mDocument(html)
    {
        Framed().With(Look<HtmlText>{RichText::kScrollsDown.attributes});
    }

    static S_Change Value(const std::string& html)
    {
        return {0x10000, [html](C_Buffer& buffer) { WriteDocument(buffer, html); }, {.document = html}};
    }

    S_Shared GetShared() const { return {.document = mDocument}; }
    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteContainerFields(buffer);
        WriteDocument(buffer, mDocument);
    }

private:
    std::string mDocument;
};

} // namespace sample
