// A window for a scene in space. The client keeps the shape of the scene's tree and shows nothing of it.
#pragma once

#include "forms/window_element.h"

#include <vector>

namespace client {

class C_Fe__VRMLTreeNode
{
public:
    void Read(C_Buffer& reader, int32_t depth);

private:
    std::vector<C_Fe__VRMLTreeNode> mChildren;
};

class C_Feme_VRMLTree : public T_WindowElement<CWnd>
{
public:
    C_Feme_VRMLTree(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override { CreateWindowOfClass(nullptr, 0, GetId()); }
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

protected:
    void OnPaint() override;

private:
    C_Fe__VRMLTreeNode mRoot;
};

} // namespace client
