// The graph as seen from one side: where the nodes lie on the canvas, which are in front, and which are under the
// mouse. This class uses no windows.
#pragma once

#include "views/pgv/node.h"

#include <functional>

namespace client {

class C_Fe__PGVView
{
public:
    using Nodes = std::vector<C_Fe__PGVGrafikNode*>;
    // Returns the natural size of a graphic, which is used for nodes without a size of their own.
    using GraphicSize = std::function<SIZE(int32_t graphicId)>;

    explicit C_Fe__PGVView(GraphicSize graphicSize = nullptr)
        : mGraphicSize(std::move(graphicSize))
    {
    }

    C_Fe__PGVGrafikNode& GetRoot() { return mRoot; }
    const C_Fe__PGVGrafikNode& GetRoot() const { return mRoot; }
    C_Fe__PGVGrafikNode* FindNode(int32_t id) const;

    // --- Side and scale. Changes take effect with Relayout. ---

    void SetViewpoint(int32_t viewpoint);
    int32_t GetViewpoint() const { return mViewpoint; }
    void SetAxisDirections(const bool (&directions)[3]) { std::copy_n(directions, 3, mbAxisDir); }
    bool GetAxisDirection(int axis) const { return mbAxisDir[axis]; }
    void SetScale(const C_Point3D& scale); // in pixels per unit; scales all nodes as well
    const C_Point3D& GetScale() const { return mScale; }
    double GetHorzFaceScale() const { return mScale[mCanvas.axes.across.axis]; }
    double GetVertFaceScale() const { return mScale[mCanvas.axes.down.axis]; }
    void SetCutDistance(double distance) { mCutDistance = distance; }
    double GetCutDistance() const; // returns the scaled distance
    void SetClientSize(const SIZE& size);

    void Relayout();
    const S_Canvas& GetCanvas() const { return mCanvas; }
    SIZE GetContentSize() const { return mContent; }
    void TakeNaturalSize(const C_Fe__PGVGrafikNode& node, C_Point3D& size) const;

    // --- Order of the nodes ---

    const Nodes& GetPaintOrder() const { return mPaintOrder; } // nearest first
    const Nodes& GetAllNodes() const { return mAllNodes; }     // each node comes before its children
    // Returns whether the node is painted in this part of the canvas.
    static bool Touches(const C_Fe__PGVGrafikNode& node, const RECT& area);

    // --- Nodes under the mouse, nearest first. Nodes with a panel are in front of all others. ---

    enum class HitOrder { ByDepth, SelectedFirst };
    Nodes HitTest(const POINT& point, HitOrder order) const;
    Nodes HitTestRect(const RECT& rect, bool whole) const;
    static C_Fe__PGVGrafikNode* FindMarked(const Nodes& hits); // the first one, or null
    static C_Fe__PGVGrafikNode* FindSelectable(const Nodes& hits);
    // Returns the next node in a stack that can be selected and is not selected yet, or null if there is none.
    static C_Fe__PGVGrafikNode* PickNextStacked(const Nodes& hits, const C_Fe__PGVGrafikNode* node);
    // Returns whether the image of a node is transparent at a point.
    using PixelTest = std::function<bool(const C_Fe__PGVGrafikNode& node, const POINT& inNode)>;
    void SetPixelTest(PixelTest test) { mPixelTest = std::move(test); }

    // --- Selection ---

    void SelectNode(C_Fe__PGVGrafikNode& node); // also brings the node to the front
    void DeselectNode(C_Fe__PGVGrafikNode& node);
    void DeselectAll();
    const Nodes& GetMarkedNodes() const { return mRaised; } // the node selected last comes first

private:
    void UpdateMarks();
    void SortByDepth();
    void UpdatePaintOrder();
    void ProjectAll();

    const GraphicSize mGraphicSize;
    PixelTest mPixelTest;
    int32_t mViewpoint = kFromFront;
    bool mbAxisDir[3] = {true, false, true};
    C_Point3D mScale{1, 1, 1};
    double mCutDistance = kNoUpper;
    SIZE mClient{0, 0};
    SIZE mContent{0, 0};
    S_Canvas mCanvas;
    C_Fe__PGVGrafikNode mRoot{nullptr, *this};
    Nodes mAllNodes;
    Nodes mDepthOrder;
    Nodes mPaintOrder;
    Nodes mRaised;
};

} // namespace client
