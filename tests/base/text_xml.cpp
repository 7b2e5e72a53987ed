// XML documents are written as text, and read by objects that stand for their elements.
#include "base/xml/xml_object.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(XmlString, WritesWhatItIsTold)
{
    C_XmlString xml;
    // Before anything is written the string is null, not merely empty.
    EXPECT_TRUE(xml.GetString().IsNull());
    xml.WriteXmlDeclaration();
    C_StringList attributes;
    // Names and values take turns in the list. The last name has no value and is left out of the
    // tag.
    for (const char16_t* text : {u"id", u"7", u"text", u"a<\"b\"&'c'>", u"alone"})
        attributes.Add(text);
    xml.WriteStartTagWithAttributes(u"run", attributes);
    // One-byte text is converted to Unicode. The literal is split because "e" would otherwise be
    // read as part of the escape \xDF. Quotes stay as they are in element text, though not in
    // attributes, and an "&" is escaped even where it already begins a reference.
    xml.WriteElementA(u"name", "Gr\xFC\xDF"
                               "e & \"more\" &#38;");
    // This call writes no element at all for an empty text, whereas WriteElementTextU writes an
    // empty pair of tags.
    xml.WriteElementU(u"gone", u"");
    xml.WriteElementTextU(u"empty", u"");
    xml.WriteElementInt(u"n", -1);
    // The number is written unsigned: the same bits as an int would read -1.
    xml.WriteNumberElement(0xFFFFFFFF);
    xml.WriteMultiString(C_MultiString("1 > \x80"));
    xml.WriteEndTag(u"run", true);
    EXPECT_EQ(xml.GetString(), u"<?xml version=\"1.0\"?><run id=\"7\" text=\"a&#60;&#34;b&#34;&#38;'c'&#62;\">"
                               u"<name>Gr\u00FC\u00DFe &#38; \"more\" &#38;#38;</name><empty></empty><n>-1</n>"
                               u"<Number>4294967295</Number>1 &#62; \u20AC</run>");

    C_XmlString declared;
    // Null and empty arguments both leave their attribute out.
    declared.WriteXmlDeclaration(u"UTF-8", nullptr);
    declared.WriteXmlDeclaration(u"", u"yes");
    EXPECT_EQ(declared.GetString(),
              u"<?xml version=\"1.0\" encoding=\"UTF-8\" ?><?xml version=\"1.0\" standalone=\"yes\" ?>");

    C_StringU text(u"<&\">");
    EscapeXmlText(text);
    EXPECT_EQ(text, u"&#60;&#38;\"&#62;");

    // Characters that are not allowed in XML, as word processors and broken files have them, don't make a document
    // unreadable.
    C_StringU wild(u"a\vb\x01\tc\xFFFF"
                   u"d\xD83D\xDE00"
                   u"e\xD83D");
    // Each forbidden unit, including a high surrogate without its partner, becomes one U+FFFD. The
    // tab and the complete surrogate pair stay.
    EscapeXmlText(wild);
    EXPECT_EQ(wild, u"a\xFFFD"
                    u"b\xFFFD\tc\xFFFD"
                    u"d\xD83D\xDE00"
                    u"e\xFFFD");
    // A low surrogate without a high one before it is replaced as well.
    C_StringU half(u"\xDE00z");
    EscapeXmlText(half);
    EXPECT_EQ(half, u"\xFFFDz");
    // Case does not matter, but the declaration must be the very first thing in the text.
    EXPECT_TRUE(IsXmlDocumentText(u"<?XML version"));
    EXPECT_FALSE(IsXmlDocumentText(u" <?xml"));
}

TEST(XmlString, GrowsInItsSteps)
{
    C_XmlString text;
    EXPECT_EQ(text.GetCapacity(), 0);
    for (int i = 0; i < 16383; ++i)
        text.WriteChar(u'x');
    // The buffer keeps one place beyond the text: 16383 characters just fill 16384, and the next
    // one doubles it. A requested size is rounded up in the same doublings, so 102400 becomes
    // 131072.
    EXPECT_EQ(text.GetCapacity(), 16384);
    text.WriteChar(u'y');
    EXPECT_EQ(text.GetCapacity(), 32768);
    EXPECT_EQ(text.GetString().GetLength(), 16384);
    EXPECT_EQ(C_XmlString(102400).GetCapacity(), 131072);
}

// Counts its living instances in a variable of the test, which must outlive them, so that the test
// can see when the stack deletes one. DeleteWhenPopped hands the ownership to the stack, hence the
// bare new in the test.
class Item : public C_XmlObject
{
public:
    explicit Item(int& alive)
        : mAlive(alive)
    {
        ++mAlive;
    }
    ~Item() override { --mAlive; }
    C_StringU GetName() const override { return u"item"; }
    void WriteContent(C_XmlString& xml) const override { xml.WriteChar(u'7'); }
    bool DeleteWhenPopped() const override { return true; }

private:
    int& mAlive;
};

TEST(XmlObject, LeavesTheStackWithItsEndTag)
{
    int alive = 0;
    {
        C_XmlStack stack;
        // Belongs to this block, not to the stack: the base class does not ask to be deleted when
        // popped.
        C_XmlObject plain;
        plain.PushOnStack(stack);
        C_XmlObject* item = new Item(alive);
        item->PushOnStack(stack);
        (new Item(alive))->PushOnStack(stack);

        // With line feeds, one is written before each start tag and each end tag, so even the
        // first element begins with one.
        for (const bool lineFeeds : {false, true}) {
            C_XmlString xml(0, lineFeeds);
            item->WriteXml(xml);
            item->WriteXml(xml, u"a");
            EXPECT_EQ(xml.GetString(), lineFeeds ? u"\n<item>7\n</item>\n<item name=\"a\">7\n</item>"
                                                 : u"<item>7</item><item name=\"a\">7</item>");
        }
        // An end tag with another name leaves the object on the stack. A matching one, in whatever
        // case, removes it, and the upper item is deleted at once.
        EXPECT_FALSE(stack.GetLast()->OnEndElement(u"other", {}, stack));
        EXPECT_TRUE(stack.GetLast()->OnEndElement(u"ITEM", {}, stack));
        EXPECT_EQ(alive, 1);
        // Null is returned for an object that the stack has just deleted, so it does not mean that
        // the stack is empty: the plain object is still there and comes back from the next call.
        EXPECT_EQ(stack.Pop(), nullptr);
        EXPECT_EQ(alive, 0);
        EXPECT_EQ(stack.Pop(), &plain);
        EXPECT_EQ(stack.Pop(), nullptr);
        (new Item(alive))->PushOnStack(stack);
    }
    // The item that was still on the stack at the end of the block was deleted by the stack's
    // destructor.
    EXPECT_EQ(alive, 0);
}

} // namespace
} // namespace client
