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

    const xmlNode& GetRoot() const { return mRoot; } // stands around the page
    size_t FindBegin(const xmlNode& node) const;
    size_t FindEnd(const xmlNode& element) const; // of what is in it: its closing tag, where it has one

private:
    const S_PreparedPage mPage;
    xmlNode mRoot{};
    xmlDoc* mDocument = nullptr;
};

// Gives the pieces of a page what is theirs. `bytes`: of the same page, with one for each letter where there are fewer.
void CutPage(std::string_view page, std::string_view bytes, HtmlPieces& pieces);

} // namespace client
