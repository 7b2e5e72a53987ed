// What a window shows of a document. After a change it tells which stripe of the window looks different, so that a key
// paints one paragraph and not the whole page.
#pragma once

#include "rich_text/engine.h"

#include <optional>
#include <vector>

namespace client {

class C_ShownBlocks
{
public:
    // Heights in the document or in the stack of its pages, in twips. The stripe is empty when nothing looks different.
    struct S_Stripe
    {
        int32_t top = 0;
        int32_t bottom = 0;
    };
    // Takes what the document shows now between these heights, scrolled to that point. Returns what differs from the
    // last time; nothing if all may differ.
    std::optional<S_Stripe> Update(C_RichTextEngine& engine, int32_t top, int32_t bottom, POINT scroll);

private:
    struct S_Block
    {
        std::shared_ptr<const void> layout; // another one as soon as anything in the block has changed
        int32_t top = 0;                    // where the block is shown, as far as it is on this page
        int32_t height = 0;
        int32_t inFlow = 0;    // its top in the flow, on which the rounding of its lines to pixels depends
        S_TextRange selection; // counted from the block's first place
        bool hasCells = false; // the selection consists of cells, not of all text between two places
        TextPlace caret = -1;
        bool isTyped = false; // the user is typing at the caret, so a mistake there is not marked yet
        bool isInside = true; // the block paints nothing above or below itself

        bool IsSame(const S_Block& other) const
        {
            return layout && layout == other.layout && top == other.top && height == other.height &&
                   inFlow == other.inFlow && selection == other.selection && hasCells == other.hasCells &&
                   caret == other.caret && isTyped == other.isTyped;
        }
    };
    // What is painted around the text of a page depends on these.
    struct S_Paper
    {
        SectionFormatPtr section;
        int32_t top = 0;
        int32_t number = 0;
        size_t pageCount = 0;
        bool operator==(const S_Paper&) const = default;
    };
    struct S_Shown
    {
        std::vector<S_Block> blocks; // empty: the window also shows what is no block
        std::vector<S_Paper> papers; // only in the view of pages
    };
    static S_Shown Find(C_RichTextEngine& engine, int32_t top, int32_t bottom);
    static void AddBlocks(std::vector<S_Block>& found, C_RichTextEngine& engine, int32_t from, int32_t to,
                          int32_t moved);

    S_Shown mShown;
    POINT mScroll{};
};

} // namespace client
