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
    // Heights in the document, in twips. Empty when nothing looks different.
    struct S_Stripe
    {
        int32_t top = 0;
        int32_t bottom = 0;
    };
    // Between these heights the document is shown now, scrolled to that point; answers what differs from the last time.
    // None: anything may.
    std::optional<S_Stripe> Update(C_RichTextEngine& engine, int32_t top, int32_t bottom, POINT scroll);

private:
    struct S_Block
    {
        std::shared_ptr<const void> layout; // another one as soon as anything in the block has changed
        int32_t top = 0;
        int32_t height = 0;
        S_TextRange selection; // from the block's first place
        TextPlace caret = -1;  // a mistake is not marked while it is being typed
        bool isInside = true;  // it paints nothing above or below itself

        bool IsSame(const S_Block& other) const
        {
            return layout && layout == other.layout && top == other.top && selection == other.selection &&
                   caret == other.caret;
        }
    };
    static std::vector<S_Block> FindBlocks(C_RichTextEngine& engine, int32_t top, int32_t bottom);

    std::vector<S_Block> mBlocks; // none: more is shown than blocks
    POINT mScroll{};
};

} // namespace client
