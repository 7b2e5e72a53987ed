// Writes the text of paragraphs as HTML. Each text stands in the elements that it came from, and only what looks
// different from them gets a style.
#pragma once

#include "rich_text/document.h"
#include "rich_text/html_source.h"

#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace client {

// These add "name:value;" to a style.
void AddColour(std::string& style, const char* name, COLORREF colour);
void AddPoints(std::string& style, const char* name, int32_t twips);
void AddNumber(std::string& style, const char* format, double number);

// Changes a look as an element does for the text in it.
void TakeLook(const S_HtmlElement& element, S_CharacterFormat& look);

class C_HtmlWords
{
public:
    // `isOfPage`: the text is written into the elements of the page that it came from.
    C_HtmlWords(std::string& html, const C_TextDocument& document, bool isOfPage)
        : mHtml(html)
        , mDocument(document)
        , mIsOfPage(isOfPage)
        , mIsXml(isOfPage && document.source->front().isXml)
    {
    }

    // `around` is the look that text has there by itself, `own` the paragraph's element in the page.
    void Write(const S_Paragraph& paragraph, const S_CharacterFormat& around, const S_HtmlElement* own = nullptr);
    void Text(std::u16string_view text, const S_HtmlElement* element = nullptr);
    // Returns the tag with all its attributes. Its name in the page is written only once.
    S_HtmlTag Open(const S_HtmlElement& element);
    void Put(const S_HtmlTag& tag) { mHtml += tag.Write(mIsXml); }
    std::string StyleOfFace(const std::u16string& face); // with the fonts that may take its place
    void PutBreak() { mHtml += mIsXml ? "<br />" : "<br>"; }

private:
    struct S_Open
    {
        const S_HtmlElement* element = nullptr; // null: a link that the page did not have
        const S_TextField* link = nullptr;
        std::string end;
    };

    std::vector<S_Open> FindWanted(const S_HtmlElement* innermost, const S_TextField* link,
                                   const S_CharacterFormat& text, std::string& names);
    S_CharacterFormat Enter(const HtmlElementPtr& element, const S_TextField* link, const S_CharacterFormat& text);
    void Leave(size_t count);
    void Marks(const S_Paragraph& paragraph, size_t& mark, int32_t place);
    void Run(std::u16string_view text, const S_CharacterFormat& look, const S_CharacterFormat& around);
    void Picture(const S_TextObject& picture, const S_HtmlElement* element);
    std::string FontOfField(const S_TextField& field, const S_CharacterFormat& look);
    std::string Escaped(std::u16string_view text);

    std::string& mHtml;
    const C_TextDocument& mDocument;
    const bool mIsOfPage;
    const bool mIsXml;
    std::vector<S_Open> mOpen;
    std::set<const S_HtmlElement*> mNamed; // the elements whose names have been written
    S_CharacterFormat mBase;
    bool mIsAfterBlank = true;
    bool mKeepsBlanks = false;
};

} // namespace client
