// Which nodes of a graph the user has selected, and what the server knows of that.
#pragma once

#include "forms/unsent_choice.h"
#include "views/pgv/view.h"

#include <functional>
#include <optional>
#include <vector>

namespace client {

class C_Feme_PGV;

class C_GraphSelection
{
public:
    C_GraphSelection(C_Feme_PGV& viewer, C_Fe__PGVView& view);

    int32_t GetFocusNode() const { return mFocusNode; } // the node the user chose last, or -1
    std::vector<int32_t> GetIds() const;                // the node clicked last comes first
    void Select(C_Fe__PGVGrafikNode& node);             // in addition to the others
    void DeselectAll();
    bool SelectNext(bool backwards); // returns false if there is no other node to select
    void Replace(const C_Fe__PGVView::Nodes& nodes, int32_t focusNode);
    void Show(); // updates the panels and the canvas

    bool Tell(); // returns false if the server knows this selection
    void WriteTold(C_Buffer& buffer) const;
    // Takes what the server says by `read`, which reads all nodes.
    void ReadNodes(const std::function<void()>& read);

private:
    using Node = C_Fe__PGVGrafikNode;
    void InvalidateSelected(const Node& node);

    C_Feme_PGV& mViewer;
    C_Fe__PGVView& mView;
    int32_t mFocusNode = -1;
    std::optional<std::vector<int32_t>> mTold; // empty before the first
    std::vector<int32_t> mShown;
    C_UnsentChoice mUnsent;
};

int32_t GetNodeModifiers(); // the keys that are held, as events about nodes tell them

} // namespace client
