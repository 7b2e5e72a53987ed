// The component that edits the text inside an editor window: keys, mouse, painting, undo. It is asked with numbered
// messages, and tells its window what happened. Texts are UTF-8, positions count bytes.
#pragma once

#include "platform/framework/wnd.h"

#include "base/client.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace client {

struct S_EditorNotice
{
    int code = 0; // one of the codes SCN_...
    intptr_t position = 0;
    intptr_t length = 0; // of the text that was inserted or removed
    intptr_t linesAdded = 0;
    int character = 0;
    int changes = 0; // bits of SC_MOD_...
    int margin = 0;
    bool withControl = false;
};

// A range of bytes in the text.
struct S_EditorRange
{
    intptr_t begin = 0;
    intptr_t end = 0;
    bool IsEmpty() const { return begin >= end; }
    bool operator==(const S_EditorRange&) const = default;
    auto operator<=>(const S_EditorRange&) const = default;
};

// What is highlighted while the caret is at a word: the same word elsewhere, and the keywords of its block.
struct S_Highlights
{
    std::vector<S_EditorRange> occurrences; // sorted by their places, as are these:
    std::vector<S_EditorRange> block;
    bool isBlockComplete = false;
    bool operator==(const S_Highlights&) const = default;
};

// The steps that can be undone and redone.
struct S_UndoHistory
{
    struct S_Step
    {
        enum Kind : int32_t { Insert, Remove, Start }; // Start: the following steps are undone together
        int32_t kind = Start;
        intptr_t position = 0;
        bool mayCoalesce = false; // text that is typed next may join this step
        std::string text;
    };
    std::vector<S_Step> steps;
    int32_t current = 0; // the step up to which the text has got
    int32_t savePoint = 0;
};

class I_EditingComponent
{
public:
    using Listener = std::function<void(const S_EditorNotice&)>;
    using Filter = std::function<std::string(std::string)>;
    using Painter = std::function<void(HDC dc)>;

    virtual ~I_EditingComponent() = default;

    virtual intptr_t Call(unsigned message, uintptr_t first = 0, intptr_t second = 0) = 0;
    // Handles a message of the window. Returns true if nothing else is to be done with it.
    virtual bool HandleMessage(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) = 0;
    // Limits what the user enters, in UTF-16 units; negative: no limit.
    virtual void SetMaximumLength(int32_t units) = 0;
    // Chooses how the text is coloured: 3 XML, 5 scripts, 7 JavaScript, 9 CSS, 1 not at all.
    virtual void SetLanguage(int language) = 0;
    // These change texts on their way to the clipboard and back.
    virtual void SetClipboardFilters(Filter out, Filter in) = 0;
    virtual void SetMarginPainter(Painter painter) = 0; // paints more into the margins; null: nothing
    virtual void SetHighlights(const S_Highlights& highlights) = 0;
    // Returns the size of the text when its lines are wrapped to this width; 0: they are not wrapped.
    virtual SIZE MeasureLines(int32_t room) = 0;
    virtual S_UndoHistory GetUndoHistory() const = 0;
    // Returns false if the history does not fit the text. Then there is nothing to undo.
    virtual bool SetUndoHistory(const S_UndoHistory& history) = 0;
    // Called when the window is about to end. The component may still be handling one of its messages.
    virtual void Close() = 0;
};

// The window must exist already and live longer than the component.
std::unique_ptr<I_EditingComponent> MakeEditingComponent(CWnd& window, I_EditingComponent::Listener listener);

} // namespace client
