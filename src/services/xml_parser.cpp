#include "services/xml_parser.h"

#include <mutex>
#include <utility>
#include <xercesc/framework/MemBufInputSource.hpp>
#include <xercesc/parsers/SAXParser.hpp>
#include <xercesc/sax/AttributeList.hpp>
#include <xercesc/sax/HandlerBase.hpp>
#include <xercesc/sax/SAXParseException.hpp>
#include <xercesc/util/PlatformUtils.hpp>
#include <xercesc/util/SecurityManager.hpp>

namespace client {

namespace {

static_assert(sizeof(XMLCh) == sizeof(char16_t));

C_StringU Text(const XMLCh* text)
{
    return C_StringU(reinterpret_cast<const char16_t*>(text));
}

// For the life of the process.
void InitXmlPlatform()
{
    static std::once_flag once;
    std::call_once(once, [] { xercesc::XMLPlatformUtils::Initialize(); });
}

// Servers write entities that stand for entities.
void DecodeAgain(C_StringU& value)
{
    constexpr const char16_t* kEntities[][2] = {
        {u"&#34;", u"\""},  {u"&#39;", u"'"},  {u"&#38;", u"&"}, {u"&#60;", u"<"}, {u"&#62;", u">"},
        {u"&quot;", u"\""}, {u"&apos;", u"'"}, {u"&amp;", u"&"}, {u"&lt;", u"<"},  {u"&gt;", u">"},
    };
    if (value.FindChar(u'&') < 0)
        return;
    for (const auto& [entity, character] : kEntities)
        value.ReplaceText(entity, character);
}

} // namespace

class C_XmlSaxParser::C_Handler : public xercesc::HandlerBase
{
public:
    explicit C_Handler(C_XmlObject* root)
        : mRoot(root)
    {
    }
    ~C_Handler() override
    {
        if (mRoot && mRoot->DeleteWhenPopped())
            delete mRoot;
    }

    std::vector<S_Error> errors;

private:
    void startElement(const XMLCh* const name, xercesc::AttributeList& attributes) override
    {
        mText.Clear();
        C_StringPairList list(true);
        for (XMLSize_t i = 0; i < attributes.getLength(); ++i) {
            const C_StringU key = Text(attributes.getName(i));
            C_StringU value = Text(attributes.getValue(i));
            if (key == u"value")
                mText = value;
            DecodeAgain(value);
            list.AddPair(key, value);
        }
        const C_StringU tag = Text(name);
        if (!mStack.IsEmpty()) {
            Top().OnStartElement(tag, list, mStack);
        } else if (mRoot && (mRoot->GetName().IsEmpty() || mRoot->GetName().CompareNoCase(tag) == 0)) {
            C_XmlObject* const root = mRoot;
            if (root->DeleteWhenPopped())
                mRoot = nullptr; // the stack has it now
            root->OnStartRoot(list, mStack);
        }
    }

    void characters(const XMLCh* const characters, const XMLSize_t length) override
    {
        const std::u16string_view text(reinterpret_cast<const char16_t*>(characters), length);
        if (mStack.IsEmpty() || !Top().OnCharacters(text))
            mText.AppendView(text);
    }

    void endElement(const XMLCh* const name) override
    {
        if (!mStack.IsEmpty())
            Top().OnEndElement(Text(name), std::exchange(mText, {}), mStack);
    }

    void resetDocument() override
    {
        mText.Clear();
        mStack.PopAll();
    }

    // What a document names outside of itself is empty.
    xercesc::InputSource* resolveEntity(const XMLCh* const, const XMLCh* const) override
    {
        return new xercesc::MemBufInputSource(reinterpret_cast<const XMLByte*>(""), 0, "Nothing");
    }

    void warning(const xercesc::SAXParseException& exception) override { Add(S_Error::Warning, exception); }
    void error(const xercesc::SAXParseException& exception) override { Add(S_Error::Error, exception); }
    void fatalError(const xercesc::SAXParseException& exception) override { Add(S_Error::Fatal, exception); }
    void resetErrors() override {}

    void Add(S_Error::E_Severity severity, const xercesc::SAXParseException& exception)
    {
        errors.push_back({severity, Text(exception.getMessage()), static_cast<int32_t>(exception.getLineNumber()),
                          static_cast<int32_t>(exception.getColumnNumber())});
    }

    C_XmlObject& Top() { return *mStack[mStack.GetCount() - 1]; }

    C_XmlObject* mRoot;
    C_XmlStack mStack;
    C_StringU mText; // of the open element
};

C_XmlSaxParser::C_XmlSaxParser(C_XmlObject* root)
    : mHandler(std::make_unique<C_Handler>(root))
{
}

C_XmlSaxParser::~C_XmlSaxParser() = default;

const std::vector<C_XmlSaxParser::S_Error>& C_XmlSaxParser::GetErrors() const
{
    return mHandler->errors;
}

void C_XmlSaxParser::ParseMemory(const void* bytes, size_t length)
{
    constexpr XMLSize_t kMostEntities = 1000;
    InitXmlPlatform();
    xercesc::SAXParser parser;
    parser.setValidationScheme(xercesc::SAXParser::Val_Never);
    parser.setDoNamespaces(true);
    parser.setLoadExternalDTD(false);
    parser.setDisableDefaultEntityResolution(true);
    xercesc::SecurityManager limits;
    limits.setEntityExpansionLimit(kMostEntities);
    parser.setSecurityManager(&limits);
    parser.setDocumentHandler(mHandler.get());
    parser.setErrorHandler(mHandler.get());
    parser.setEntityResolver(mHandler.get());
    const auto* const data = static_cast<const XMLByte*>(bytes);
    xercesc::MemBufInputSource source(data, length, "Memory");
    // The client's own texts, whatever their declaration says about the file from which they came.
    if (length >= 2 && data[0] != 0 && data[1] == 0)
        source.setEncoding(reinterpret_cast<const XMLCh*>(u"UTF-16LE"));
    try {
        parser.parse(source);
    } catch (const xercesc::XMLException& exception) {
        mHandler->errors.push_back({S_Error::Fatal, Text(exception.getMessage()), 0, 0});
    } catch (const xercesc::SAXException& exception) {
        mHandler->errors.push_back({S_Error::Fatal, Text(exception.getMessage()), 0, 0});
    }
}

} // namespace client
