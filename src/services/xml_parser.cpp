/*
 * Connects the XML module to the objects that stand for elements. ParseMemory loads the module on
 * its first call and hands it a C_Handler, which receives the events and forwards them to the
 * object on top of its stack. Until the root object has been started the stack is empty, and
 * elements that do not match are passed over.
 */
#include "services/xml_parser.h"

#include "services/xml_module/xml_events.h"

#include "platform/system/helper_program.h"
#include "platform/system/loaded_library.h"

#include <utility>

namespace client {

namespace {

// The base class loads the library before ReadXml is initialised, so the search has something to
// look in. The pointer is null when the module is missing, which Read tests.
class XmlModule : public platform::LoadedLibrary
{
public:
    XmlModule()
        : LoadedLibrary(platform::PathBesideProgram("deskfront-xml.so").c_str())
    {
    }
    ReadXmlFunction* const ReadXml = Find("ReadXml");
};

// Some servers encode entities twice.
void DecodeAgain(C_StringU& value)
{
    // The order matters: "&" is decoded before "<" and ">", so "&amp;lt;" ends as "<", whereas
    // "&amp;quot;" ends as "&quot;".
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

class C_XmlSaxParser::C_Handler final : private I_XmlEvents
{
public:
    explicit C_Handler(C_XmlObject* root)
        : mRoot(root)
    {
    }
    // Deletes the root only if it was never handed to the stack. OnStart clears mRoot at that
    // moment, which prevents a second deletion.
    ~C_Handler()
    {
        if (mRoot && mRoot->DeleteWhenPopped())
            delete mRoot;
    }

    // Drops the text and the open elements of an earlier reading, but keeps its errors, so they
    // add up over several calls.
    void Read(ReadXmlFunction* readXml, const void* bytes, size_t length)
    {
        mText.Clear();
        mStack.PopAll();
        if (readXml)
            readXml(bytes, length, *this);
        else
            errors.push_back({S_Error::Fatal, u"The module deskfront-xml.so is missing", 0, 0});
    }

    std::vector<S_Error> errors;

private:
    void OnStart(std::u16string_view name, const Attributes& attributes) override
    {
        // Text in front of a child element is dropped: an element with "one", a child and then
        // "three" ends with the text "three".
        mText.Clear();
        C_StringPairList list(true);
        for (const auto& [attribute, content] : attributes) {
            const C_StringU key(attribute);
            C_StringU value(content);
            // An attribute named "value" serves as the beginning of the element's text, taken
            // before the second decoding.
            if (key == u"value")
                mText = value;
            DecodeAgain(value);
            list.AddPair(key, value);
        }
        const C_StringU tag(name);
        if (!mStack.IsEmpty()) {
            Top().OnStartElement(tag, list, mStack);
        } else if (mRoot && (mRoot->GetName().IsEmpty() || mRoot->GetName().CompareNoCase(tag) == 0)) {
            // mRoot may be cleared before the call, so the pointer is kept in a local variable.
            C_XmlObject* const root = mRoot;
            if (root->DeleteWhenPopped())
                mRoot = nullptr; // from now on the stack deletes it
            root->OnStartRoot(list, mStack);
        }
    }

    void OnCharacters(std::u16string_view text) override
    {
        // An object that returns true has dealt with the text itself. Otherwise the pieces are
        // collected until the element ends.
        if (mStack.IsEmpty() || !Top().OnCharacters(text))
            mText.AppendView(text);
    }

    void OnEnd(std::u16string_view name) override
    {
        // The exchange leaves mText empty, so the parent does not get its child's text.
        if (!mStack.IsEmpty())
            Top().OnEndElement(C_StringU(name), std::exchange(mText, {}), mStack);
    }

    void OnFault(const S_Fault& fault) override
    {
        // The cast relies on E_Severity using the same numbers 1 to 3 as S_Fault.
        errors.push_back(
            {static_cast<S_Error::E_Severity>(fault.severity), C_StringU(fault.message), fault.line, fault.column});
    }

    // Needs a stack that is not empty. The callers test this first.
    C_XmlObject& Top() { return *mStack[mStack.GetCount() - 1]; }

    C_XmlObject* mRoot;
    C_XmlStack mStack;
    C_StringU mText; // of the open element
};

C_XmlSaxParser::C_XmlSaxParser(C_XmlObject* root)
    : mHandler(std::make_unique<C_Handler>(root))
{
}

// Defined here because unique_ptr needs the complete C_Handler to delete it.
C_XmlSaxParser::~C_XmlSaxParser() = default;

const std::vector<C_XmlSaxParser::S_Error>& C_XmlSaxParser::GetErrors() const
{
    return mHandler->errors;
}

void C_XmlSaxParser::ParseMemory(const void* bytes, size_t length)
{
    // Loaded once and shared by all parsers. A module that was missing at the first call is not
    // looked for again.
    static const XmlModule module;
    mHandler->Read(module.ReadXml, bytes, length);
}

} // namespace client
