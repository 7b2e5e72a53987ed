// The tree that the parser makes of a page. Each part of it knows where it stands in the page.
#pragma once

#include "rich_text/html_nodes.h"
#include "rich_text/html_source.h"

#include <cstddef>
#include <string_view>

namespace client {

class C_HtmlTree
{
public:
    explicit C_HtmlTree(std::string_view page);
    ~C_HtmlTree();
    C_HtmlTree(const C_HtmlTree&) = delete;
    C_HtmlTree& operator=(const C_HtmlTree&) = delete;

    const xmlNode& GetRoot() const { return mRoot; } // an element around the whole page
    size_t FindBegin(const xmlNode& node) const;
    size_t FindEnd(const xmlNode& element) const; // where its content ends: at its closing tag, if it has one

private:
    const S_PreparedPage mPage;
    xmlNode mRoot{};
    xmlDoc* mDocument = nullptr;
};

// Gives each piece its part of the story and of `bytes`. That is the page as it came: equal to `page`, or with one byte
// for each letter.
void CutPage(std::string_view page, std::string_view bytes, std::span<const ParagraphPtr> story, HtmlPieces& pieces);

} // namespace client
