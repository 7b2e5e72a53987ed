/*
 * Reads XML with Xerces and passes what it finds to an I_XmlEvents object. ReadXml sets up a
 * parser for each call, and EventHandler serves it as document handler, error handler and entity
 * resolver at once, translating each callback directly. Problems reach the receiver through
 * OnFault, whether the parser reports them or throws.
 */
#include "services/xml_module/xml_events.h"

#include <mutex>
#include <xercesc/framework/MemBufInputSource.hpp>
#include <xercesc/parsers/SAXParser.hpp>
#include <xercesc/sax/AttributeList.hpp>
#include <xercesc/sax/HandlerBase.hpp>
#include <xercesc/sax/SAXParseException.hpp>
#include <xercesc/util/PlatformUtils.hpp>
#include <xercesc/util/SecurityManager.hpp>

namespace client {

namespace {

// Text and EventHandler cast pointers between the two character types, which needs equal sizes.
static_assert(sizeof(XMLCh) == sizeof(char16_t));

// Null becomes an empty view. The view borrows the parser's memory and must not be kept after the
// callback.
std::u16string_view Text(const XMLCh* text)
{
    return text ? std::u16string_view(reinterpret_cast<const char16_t*>(text)) : std::u16string_view();
}

class EventHandler : public xercesc::HandlerBase
{
public:
    explicit EventHandler(I_XmlEvents& events)
        : mEvents(events)
    {
    }

private:
    void startElement(const XMLCh* const name, xercesc::AttributeList& attributes) override
    {
        I_XmlEvents::Attributes list;
        for (XMLSize_t i = 0; i < attributes.getLength(); ++i)
            list.emplace_back(Text(attributes.getName(i)), Text(attributes.getValue(i)));
        mEvents.OnStart(Text(name), list);
    }
    void characters(const XMLCh* const characters, const XMLSize_t length) override
    {
        // The length is passed on, as one run of text may arrive in several pieces and nothing
        // here relies on a closing zero.
        mEvents.OnCharacters({reinterpret_cast<const char16_t*>(characters), length});
    }
    void endElement(const XMLCh* const name) override { mEvents.OnEnd(Text(name)); }

    // Everything that a document refers to outside itself is replaced by an empty text.
    xercesc::InputSource* resolveEntity(const XMLCh* const, const XMLCh* const) override
    {
        // The parser takes over the returned source and deletes it.
        return new xercesc::MemBufInputSource(reinterpret_cast<const XMLByte*>(""), 0, "Nothing");
    }

    void warning(const xercesc::SAXParseException& exception) override { Report(1, exception); }
    void error(const xercesc::SAXParseException& exception) override { Report(2, exception); }
    // The base class would throw here. Reporting instead gives the receiver the line and column.
    void fatalError(const xercesc::SAXParseException& exception) override { Report(3, exception); }
    // Nothing needs resetting, as faults are passed on at once and not stored.
    void resetErrors() override {}

    void Report(int severity, const xercesc::SAXParseException& exception)
    {
        mEvents.OnFault({severity, Text(exception.getMessage()), static_cast<int32_t>(exception.getLineNumber()),
                         static_cast<int32_t>(exception.getColumnNumber())});
    }

    I_XmlEvents& mEvents;
};

} // namespace

// C linkage keeps the exported name plain, so that the client can find "ReadXml" by its text.
extern "C" void ReadXml(const void* bytes, size_t length, I_XmlEvents& events)
{
    constexpr XMLSize_t kMostEntities = 1000;
    static std::once_flag once; // never undone; the library is used until the process ends
    // Xerces must be initialised before any of its objects is made, and only once even if several
    // threads begin together.
    std::call_once(once, [] { xercesc::XMLPlatformUtils::Initialize(); });
    EventHandler handler(events);
    xercesc::SAXParser parser;
    parser.setValidationScheme(xercesc::SAXParser::Val_Never);
    parser.setDoNamespaces(true);
    parser.setLoadExternalDTD(false);
    parser.setDisableDefaultEntityResolution(true);
    xercesc::SecurityManager limits;
    // Entities that contain others multiply: one reference, nested three deep with ten references
    // each, takes 1 + 10 + 100 + 1000 = 1111 expansions, which is over the limit and gives a
    // fault.
    limits.setEntityExpansionLimit(kMostEntities);
    parser.setSecurityManager(&limits);
    parser.setDocumentHandler(&handler);
    parser.setErrorHandler(&handler);
    parser.setEntityResolver(&handler);
    const auto* const data = static_cast<const XMLByte*>(bytes);
    // The source does not own the bytes, so they must stay valid until parsing ends. The test
    // below sees "<" as 3C 00 in UTF-16LE. UTF-8 text, or text with a byte order mark, has no zero
    // in second place and is left to the parser's own detection.
    xercesc::MemBufInputSource source(data, length, "Memory");
    // Texts of the client are always UTF-16, even when they come from a file whose declaration names another encoding.
    if (length >= 2 && data[0] != 0 && data[1] == 0)
        source.setEncoding(reinterpret_cast<const XMLCh*>(u"UTF-16LE"));
    // The two exception types have no common base, so each needs its handler. They carry no
    // position, hence line and column 0.
    try {
        parser.parse(source);
    } catch (const xercesc::XMLException& exception) {
        events.OnFault({3, Text(exception.getMessage()), 0, 0});
    } catch (const xercesc::SAXException& exception) {
        events.OnFault({3, Text(exception.getMessage()), 0, 0});
    }
}

// The client finds the function by name, which checks no types, so its signature is compared here.
static_assert(std::is_same_v<decltype(ReadXml), ReadXmlFunction>);

} // namespace client
