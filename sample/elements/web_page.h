#pragma once

#include "sample/element.h"

namespace sample {

// Shows a web page or a text in HTML. A script in the page can call callHTMLClient(text): the server gets an event with
// that text in GetText(1).
class WebPage : public ElementOf<WebPage>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_ExternalDataReceived, "a text:t", Happening::Value},
                                                {client::COM_HyperlinkClicked, "t", Happening::Page}};
    static constexpr Report<WebPage> kOtherPages{0x40000};

    WebPage(int32_t id, std::string_view addressOrText)
        : ElementOf(id, client::COM_CreateWebBrowser)
        , mContent(addressOrText)
    {
    }

    WebPage& User(std::string_view name, std::string_view password)
    {
        mName = name;
        mPassword = password;
        return *this;
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteText(buffer, mContent);
        buffer.WriteBoolByte(!mName.empty());
        buffer.WriteStringA(mName.c_str());
        buffer.WriteStringA(mPassword.c_str());
        buffer.WriteInt32(0);
    }

    static S_Change Content(std::string addressOrText)
    {
        constexpr uint32_t kGroup = 0x10000;
        return {kGroup, [addressOrText](C_Buffer& buffer) { WriteText(buffer, addressOrText); }};
    }

    // Runs a script in the page, with Commands::Ask and COM_OOB_Call.
    static Fields Script(int32_t id, const std::string& script)
    {
        return
            [text = "[JAVASCRIPT:" + std::to_string(id) + "]" + script](C_Buffer& buffer) { WriteText(buffer, text); };
    }

private:
    std::string mContent;
    std::string mName;
    std::string mPassword;
};

} // namespace sample
