// What edits the text inside an editor window: keys, mouse, painting, undo. It is asked with numbered messages, and
// tells its window what happened. Texts are UTF-8, positions count bytes.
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
    int code = 0; // SCN_...
    intptr_t position = 0;
    intptr_t length = 0; // of what came or went
    intptr_t linesAdded = 0;
    int character = 0;
    int changes = 0; // SC_MOD_...
    int margin = 0;
    bool withControl = false;
};

// Of bytes in the text.
struct S_EditorRange
{
    intptr_t begin = 0;
    intptr_t end = 0;
    bool IsEmpty() const { return begin >= end; }
    bool operator==(const S_EditorRange&) const = default;
    auto operator<=>(const S_EditorRange&) const = default;
};

// What stands out while the caret is at a word: the same word elsewhere, and the keywords of its block.
struct S_Highlights
{
    std::vector<S_EditorRange> occurrences; // in their order, and so are these:
    std::vector<S_EditorRange> block;
    bool isBlockComplete = false;
    bool operator==(const S_Highlights&) const = default;
};

// The steps that can be undone and done again.
struct S_UndoHistory
{
    struct S_Step
    {
        enum Kind : int32_t { Insert, Remove, Start }; // Start: the next ones come back together
        int32_t kind = Start;
        intptr_t position = 0;
        bool mayCoalesce = false; // typing goes on with it
        std::string text;
    };
    std::vector<S_Step> steps;
    int32_t current = 0; // where among them the user stands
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
    // A message of the window. True: done, with this result.
    virtual bool HandleMessage(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) = 0;
    // For what the user brings in, in UTF-16 units; negative: no limit.
    virtual void SetMaximumLength(int32_t units) = 0;
    // Colours the text: 3 XML, 5 scripts, 7 JavaScript, 9 CSS, 1 nothing.
    virtual void SetLanguage(int language) = 0;
    // Texts on their way to the clipboard and back.
    virtual void SetClipboardFilters(Filter /*out*/, Filter /*in*/) {}
    virtual void SetMarginPainter(Painter /*painter*/) {} // of what the margins show besides; null: nothing
    virtual void SetHighlights(const S_Highlights& /*highlights*/) {}
    // What the text takes when its lines are as broken as in a window with that much room for them; 0: they are not.
    virtual SIZE MeasureLines(int32_t /*room*/) { return {}; }
    virtual S_UndoHistory GetUndoHistory() const { return {}; }
    // False, and there is nothing to undo, when it does not fit the text.
    virtual bool SetUndoHistory(const S_UndoHistory& /*history*/) { return false; }
    // The window is about to end; a message that it handles may still be on its way through here.
    virtual void Close() = 0;
};

// The window exists already and lives longer.
std::unique_ptr<I_EditingComponent> MakeEditingComponent(CWnd& window, I_EditingComponent::Listener listener);
// What stands in for it where its source could not be fetched.
std::unique_ptr<I_EditingComponent> MakePlainComponent(CWnd& window, I_EditingComponent::Listener listener);

} // namespace client
