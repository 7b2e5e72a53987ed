// A frame with a caption in its upper edge, behind the elements that it keeps together.
#pragma once

#include "forms/window_element.h"

#include "platform/framework/controls.h"

namespace client {

class C_Feme_Groupbox : public T_WindowElement<CButton>
{
public:
    C_Feme_Groupbox(C_Buffer& reader, C_Client__Form* form);
    void Complete(C_Buffer& reader) override;

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool UpdateFont() override;
    void WriteXmlContent(C_XmlString& xml) const override;

protected:
    WindowFrame GetWindowFrame() const override { return HasOldLook() ? WindowFrame::ClientEdge : WindowFrame::None; }
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    HBRUSH OnReflectedCtlColor(CDC* dc, UINT kind) override;

private:
    bool HasOldLook() const
    {
        return GetProtocol() < since::kOwnGroupFrames;
    } // the look that the system gives to group boxes
    void PaintFrame(HDC dc, int32_t top) const;
    void PaintCaption(HDC dc) const;

    C_StringU mCaption;
};

} // namespace client
