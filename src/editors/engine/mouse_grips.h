// What the mouse can take hold of in a document: pictures and shapes beside the text, the lower right corner of a
// selected one, edges between the columns of tables, and selected text.
#pragma once

#include "rich_text/engine.h"

namespace client {

class C_MouseGrip
{
public:
    struct S_Point // a place in the layout
    {
        int32_t x = 0;
        int32_t y = 0;
    };

    // Returns null where there is only text. What is at most `reach` away counts as hit.
    static std::unique_ptr<C_MouseGrip> Find(C_RichTextEngine& engine, S_Point point, int32_t reach);

    virtual ~C_MouseGrip() = default;

    // These do nothing if something else has changed the document meanwhile.
    void DragTo(S_Point point); // a mere click moves nothing
    void Drop(bool copies);
    void GiveUp(); // puts everything back as it was before the drag
    virtual uint32_t GetCursor() const = 0;
    virtual bool IsText() const { return false; } // true: selected text, which stays when it is dropped outside
    // A place between letters, where the drag would drop.
    virtual std::optional<TextPlace> GetTarget() const { return std::nullopt; }

protected:
    C_MouseGrip(C_RichTextEngine& engine, S_Point from)
        : mEngine(engine)
        , mFrom(from)
        , mChanges(engine.CountChanges())
    {
    }

    virtual void OnDragged(int32_t dx, int32_t dy) = 0; // the distance from where it was taken
    virtual void OnDropped(bool /*copies*/) {}

    C_RichTextEngine& mEngine;
    const S_Point mFrom;

private:
    uint32_t mChanges; // the document's count, including the grip's own changes
    const uint32_t mFormerChanges = mChanges;
    std::unique_ptr<C_EditStep> mStep; // so that the whole drag is undone at once
};

} // namespace client
