// The graph as it is seen from one side: what lies where on the canvas, what is in front, and what is under the mouse.
// No windows here.
#pragma once

#include "views/pgv/node.h"

#include <functional>

namespace client {

class C_Fe__PGVView
{
public:
    using Nodes = std::vector<C_Fe__PGVGrafikNode*>;
    // How large a graphic is by itself, for nodes without a size of their own.
    using GraphicSize = std::function<SIZE(int32_t graphicId)>;

    explicit C_Fe__PGVView(GraphicSize graphicSize = nullptr)
        : mGraphicSize(std::move(graphicSize))
    {
    }

    C_Fe__PGVGrafikNode& GetRoot() { return mRoot; }
    const C_Fe__PGVGrafikNode& GetRoot() const { return mRoot; }
    C_Fe__PGVGrafikNode* FindNode(int32_t id) const;

    // --- From where, and how large. Relayout makes changes count. ---

    void SetViewpoint(int32_t viewpoint);
    int32_t GetViewpoint() const { return mViewpoint; }
    void SetAxisDirections(const bool (&directions)[3]) { std::copy_n(directions, 3, mbAxisDir); }
    bool GetAxisDirection(int axis) const { return mbAxisDir[axis]; }
    void SetScale(const C_Point3D& scale); // pixels for a unit; nodes follow
    const C_Point3D& GetScale() const { return mScale; }
    double GetHorzFaceScale() const { return mScale[mCanvas.axes.across.axis]; }
    double GetVertFaceScale() const { return mScale[mCanvas.axes.down.axis]; }
    void SetCutDistance(double distance) { mCutDistance = distance; }
    double GetCutDistance() const; // scaled
    void SetClientSize(const SIZE& size);

    void Relayout();
    const S_Canvas& GetCanvas() const { return mCanvas; }
    SIZE GetContentSize() const { return mContent; }
    void TakeNaturalSize(const C_Fe__PGVGrafikNode& node, C_Point3D& size) const;

    // --- What is in front ---

    const Nodes& GetPaintOrder() const { return mPaintOrder; } // the nearest first
    const Nodes& GetAllNodes() const { return mAllNodes; }     // each before its children
    // What is painted in that part of the canvas.
    static bool Touches(const C_Fe__PGVGrafikNode& node, const RECT& area);

    // --- Under the mouse, the nearest first; what lies in windows lies before all else ---

    enum class HitOrder { ByDepth, SelectedFirst };
    Nodes HitTest(const POINT& point, HitOrder order) const;
    Nodes HitTestRect(const RECT& rect, bool whole) const;
    // Walks through a stack: the next one that can be selected and is not. Null when there is none.
    static C_Fe__PGVGrafikNode* PickNextStacked(const Nodes& hits, const C_Fe__PGVGrafikNode* node);
    // Answers whether a node's picture has a hole there.
    using PixelTest = std::function<bool(const C_Fe__PGVGrafikNode& node, const POINT& inNode)>;
    void SetPixelTest(PixelTest test) { mPixelTest = std::move(test); }

    // --- What is selected ---

    void SelectNode(C_Fe__PGVGrafikNode& node); // it comes to the front
    void DeselectNode(C_Fe__PGVGrafikNode& node);
    void DeselectAll();
    const Nodes& GetMarkedNodes() const { return mRaised; } // the last one first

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
