// The text of paragraphs as HTML. It stands in the elements that it came from, and says only what looks otherwise than
// these do.
#pragma once

#include "rich_text/document.h"
#include "rich_text/html_source.h"

#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace client {

// "name:value;", as styles have it.
void AddColour(std::string& style, const char* name, COLORREF colour);
void AddPoints(std::string& style, const char* name, int32_t twips);
void AddNumber(std::string& style, const char* format, double number);

// What an element does to the look of the text around it.
void TakeLook(const S_HtmlElement& element, S_CharacterFormat& look);

class C_HtmlWords
{
public:
    // `isOfPage`: the elements of the text count.
    C_HtmlWords(std::string& html, const C_TextDocument& document, bool isOfPage)
        : mHtml(html)
        , mDocument(document)
        , mIsOfPage(isOfPage)
        , mIsXml(isOfPage && document.source->front().isXml)
    {
    }

    // `around`: how text there looks by itself.
    // `own`: the element that the paragraph has in the page.
    void Write(const S_Paragraph& paragraph, const S_CharacterFormat& around, const S_HtmlElement* own = nullptr);
    void Text(std::u16string_view text, const S_HtmlElement* element = nullptr);
    // The tag with all it had; its name in the page only once.
    S_HtmlTag Open(const S_HtmlElement& element);
    void Put(const S_HtmlTag& tag) { mHtml += tag.Write(mIsXml); }
    std::string StyleOfFace(const std::u16string& face); // with those that may take its place
    void PutBreak() { mHtml += mIsXml ? "<br />" : "<br>"; }

private:
    struct S_Open
    {
        const S_HtmlElement* element = nullptr; // null: a link that the page had not
        const S_TextField* link = nullptr;
        std::string end;
    };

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
    std::set<const S_HtmlElement*> mNamed; // those whose names are written
    S_CharacterFormat mBase;
    bool mIsAfterBlank = true;
    bool mKeepsBlanks = false;
};

} // namespace client
