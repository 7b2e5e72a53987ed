// What the user does in a graph between pressing and releasing the mouse button: he selects nodes, moves and resizes
// them, draws a band around them, or drags them out of the viewer. All points are on the canvas.
#pragma once

#include "views/pgv/view.h"

#include <vector>

namespace client {

class C_Feme_PGV;
class C_GraphSelection;

class C_NodeGesture
{
public:
    C_NodeGesture(C_Feme_PGV& viewer, C_Fe__PGVView& view, C_GraphSelection& selection)
        : mViewer(viewer)
        , mView(view)
        , mSelection(selection)
    {
    }

    void Press(const POINT& point);
    void Move(const POINT& point);
    void Release(const POINT& point);
    void End();
    void Lose();
    bool IsUnderWay() const { return mCurrent.mode != Mode::Idle; }
    const std::vector<RECT>& GetOutlines() const { return mCurrent.outlines; } // drawn while nodes move

    void ShowMoveCursor() const;
    void ReadDropAnswer(C_Buffer& reader); // of the server, about dropping at this place
    void FollowMovedNode();                // when the server has moved the node meanwhile

private:
    using Node = C_Fe__PGVGrafikNode;
    enum class Mode {
        Idle,
        PressedAgain, // pressed on a node already selected; a release without a move selects the next one in the stack
        Pressed,
        Moving,
        Resizing,
        Band,
    };
    // Nodes are kept by id, as the server may change the graph meanwhile.
    struct S_Gesture
    {
        Mode mode = Mode::Idle;
        POINT start{0, 0};
        int32_t node = -1;
        int32_t handle = -1;         // of C_Fe__PGVTracker
        std::vector<int32_t> movers; // the ids of the nodes that move; the node under the mouse leads
        RECT from{};                 // the rectangle of the node at the start
        RECT now{};
        std::vector<RECT> outlines;
    };

    void PressNode(Node& node, const POINT& point);
    void BeginMoving();
    void Track(const POINT& point);
    // Ends the move and drags the nodes out of the viewer as data; false while the mouse is still inside.
    bool DragOutside();
    void SetOutlines(std::vector<RECT> outlines);
    void ReleaseOnNode(const POINT& point);
    void MoveNodes(const S_Gesture& gesture);
    void ResizeNodes(const S_Gesture& gesture);
    void SendSelection(const POINT& point);
    void SendDropPossible(const POINT& point);

    C_Feme_PGV& mViewer;
    C_Fe__PGVView& mView;
    C_GraphSelection& mSelection;
    S_Gesture mCurrent;
    int32_t mDropState = 0;
    int32_t mDragImageGraphic = -1;
    bool mbSelectionChanged = false; // and the server must still be told
};

} // namespace client
