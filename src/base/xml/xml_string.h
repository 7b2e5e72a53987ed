// Writes XML documents as UTF-16 text in memory, and escapes what it writes. All XML of the client is made with it.
#pragma once

#include "base/text/string_list.h"

#include <memory>

namespace client {

// A text that grows by doubling, for documents of many megabytes.
class C_LargeString
{
public:
    C_LargeString() = default;
    C_LargeString(const C_LargeString&) = delete;
    C_LargeString& operator=(const C_LargeString&) = delete;
    virtual ~C_LargeString() = default;

    // Returns everything up to the first zero character. Writing may continue afterwards.
    virtual C_StringU GetString();
    virtual void WriteXmlDeclaration(const char16_t* /*encoding*/, const char16_t* /*standalone*/) {}

    void Reserve(int64_t n); // room for n more characters
    int64_t GetCapacity() const { return mCapacity; }

protected:
    void AppendUnits(const char16_t* units, size_t n)
    {
        if (static_cast<size_t>(mLimit - mEnd) < n) [[unlikely]]
            Reserve(static_cast<int64_t>(n));
        mEnd = std::copy_n(units, n, mEnd);
    }

private:
    int64_t mCapacity = 0;
    std::unique_ptr<char16_t[]> mStart;
    char16_t* mEnd = nullptr;
    char16_t* mLimit = nullptr; // the last character, which is reserved for the terminator
};

// The interface through which the writers output their text.
class I_XmlStream
{
public:
    explicit I_XmlStream(bool lineFeeds)
        : mbLineFeeds(lineFeeds)
    {
    }
    virtual ~I_XmlStream() = default;

    virtual void Write(const char16_t* text, int32_t count = -1) = 0; // -1: up to the terminator
    virtual void WriteChar(char16_t unit) = 0;

protected:
    const bool mbLineFeeds;
};

// The XML writer. With lineFeeds set, a line feed stands before every start tag; no other white space is added. The
// names of tags and attributes are not escaped.
class C_XmlString : public C_LargeString, public I_XmlStream
{
public:
    using Name = std::u16string_view;

    explicit C_XmlString(int32_t expectedLength = 0, bool lineFeeds = false);

    void Write(const char16_t* text, int32_t count = -1) override;
    void WriteChar(char16_t unit) override { AppendUnits(&unit, 1); }

    void WriteXmlDeclaration(const char16_t* encoding = nullptr, const char16_t* standalone = nullptr) override;

    void WriteStartTag(Name tag);
    void WriteStartTagWithAttributes(Name tag, const C_StringList& attributes); // attributes: names and values in turn
    void WriteStartTagWithName(Name tag, const C_StringU& value);               // an empty value writes no attribute
    void WriteEndTag(Name tag, bool lineFeed = false);

    // These write whole elements. An empty text writes nothing unless `force` is set.
    void WriteElementA(Name tag, const C_StringA& text, bool force = false);
    void WriteElementU(Name tag, const C_StringU& text, bool force = false);
    void WriteElementTextA(Name tag, const char* text) { WriteElementA(tag, text, true); }
    void WriteElementTextU(Name tag, const char16_t* text) { WriteElementU(tag, text, true); }
    void WriteElementInt(Name tag, int32_t value, bool isUnsigned = false);
    void WriteNumberElement(uint32_t value) { WriteElementInt(u"Number", static_cast<int32_t>(value), true); }

    void WriteMultiString(const C_MultiString& text); // escaped, without tags

private:
    void WriteView(std::u16string_view text) { Write(text.data(), static_cast<int32_t>(text.size())); }
    void WriteLineFeed();
    void OpenTag(Name tag);
    void WriteAttribute(Name name, const C_StringU& value);
};

// "&", "<" and ">" become numeric references, in attributes the quotation mark too.
void EscapeXmlAttribute(C_StringU& text);
void EscapeXmlText(C_StringU& text);

bool IsXmlDocumentText(const char16_t* text); // true when the text begins with "<?xml", in any case

} // namespace client
