// XML texts, and the calls that objects get for them.

#include "services/xml_parser.h"

#include <gmock/gmock.h>

using namespace client;
using ::testing::HasSubstr;

namespace {

// Records its calls. Child elements get objects of their own.
class Listener : public C_XmlObject
{
public:
    explicit Listener(const char16_t* name = u"")
        : mName(name)
    {
    }
    C_StringU GetName() const override { return mName; }
    bool OnStartRoot(const C_StringPairList& attributes, C_XmlStack& stack) override
    {
        heard += "[";
        // OnStartElement returns false here, so the call goes on to C_XmlObject::OnStartRoot,
        // whose answer is the one returned.
        return OnStartElement(u"", attributes, stack) || C_XmlObject::OnStartRoot(attributes, stack);
    }
    bool OnStartElement(const C_StringU& name, const C_StringPairList& attributes, C_XmlStack&) override
    {
        heard += name.ToStringA().GetText();
        for (int32_t i = 0; i < attributes.GetPairCount(); ++i)
            heard += std::string(" ") + attributes.GetKeyAt(i).ToStringA().GetText() + "=" +
                     attributes.GetValueAt(i).ToStringA().GetText();
        heard += "(";
        return false;
    }
    bool OnOtherEndElement(const C_StringU&, const C_StringU& text, C_XmlStack&) override
    {
        heard += std::string(text.ToStringA().GetText()) + ")";
        return true;
    }

    std::string heard;

private:
    const C_StringU mName;
};

TEST(XmlParser, ObjectsGetTheirElements)
{
    const struct
    {
        // Root is also found as <root>, and below another element: in the second case d and f
        // stand outside it and go unheard.
        const char16_t* name;
        const char16_t* text;
        // In the first case the value attribute x goes before the text y, so b ends with "xy". The
        // end of the root is heard only where the listener has an empty name.
        const char* heard;
    } cases[] = {
        {u"Root", u"<root a='1'><b value='x'>y</b><c/></root>", "[ a=1(b value=x(xy)c()"},
        {u"Root", u"<Other><d/><Root><e/></Root><f/></Other>", "[(e()"},
        {u"", u"<any t='a &amp;lt; b'>\u00E4&#38;</any>", "[ t=a < b(\xE4&)"},
        {u"Root", u"<root><b>1</b><c></root>", "[(b(1)c("},
    };
    for (const auto& [name, text, heard] : cases) {
        Listener listener(name);
        C_XmlSaxParser parser(&listener);
        parser.Parse(text);
        EXPECT_EQ(listener.heard, heard);
        // Only the last text is broken, as c is left open. Its record ends with "c(", so an error
        // is demanded there and none in the other cases.
        EXPECT_EQ(parser.GetErrors().empty(), listener.heard.ends_with(")"));
    }
}

TEST(XmlParser, NothingIsFetchedAndNothingExplodes)
{
    Listener listener;
    C_XmlSaxParser parser(&listener);
    // The reference to the external entity must add nothing, which leaves "()" as the text.
    parser.Parse(u"<!DOCTYPE a [<!ENTITY file SYSTEM 'file:///etc/passwd'>]><a>(&file;)</a>");
    EXPECT_EQ(listener.heard, "[(())");

    std::u16string bomb = u"<!DOCTYPE a [<!ENTITY e0 'x'>";
    for (int i = 1; i < 10; ++i) {
        // Ten references to the entity before, so &e9; would grow to 10^9 letters. Ending at 9
        // keeps each number a single digit.
        const std::u16string before = u"&e" + std::u16string(1, static_cast<char16_t>(u'0' + i - 1)) + u";";
        bomb += u"<!ENTITY e" + std::u16string(1, static_cast<char16_t>(u'0' + i)) + u" '";
        for (int j = 0; j < 10; ++j)
            bomb += before;
        bomb += u"'>";
    }
    // The listener is the same as above, so the limit of 100 includes the five characters already
    // heard.
    parser.Parse(C_StringU(std::u16string_view(bomb + u"]><a>&e9;</a>")));
    ASSERT_FALSE(parser.GetErrors().empty());
    EXPECT_LT(listener.heard.size(), 100u);
}

} // namespace
