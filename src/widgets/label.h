// A caption: one text, aligned, wrapped or cut to the space that it has.
#pragma once

#include "forms/context_menu.h"
#include "gui/text_fit.h"
#include "widgets/hover_element.h"

namespace client {

// Joins the hover behaviour of T_HoverElement with the context menu. The window is a plain CWnd,
// so the text, its vertical place and its shortening are all worked out in PaintText.
class C_Feme_Label : public T_HoverElement<CWnd>, public C_Client__ContextMenu
{
public:
    C_Feme_Label(C_Buffer& reader, C_Client__Form* form);
    static const S_WidgetCommands kCommands;

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

    C_StringU GetCaption() const override { return mCaption; }
    C_StringU GetLabelText() const override { return mCaption; }
    C_StringU GetTooltipText() const override;
    bool UpdateFont() override;
    void Redraw() override;
    void WriteXmlContent(C_XmlString& xml) const override;
    bool UsesGivenSize() const override;
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;
    void SetHorizontalAlignment(int32_t alignment);
    void SetVerticalAlignment(int32_t alignment);

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    void OnPaint() override;
    void OnWindowPosChanged(WINDOWPOS* position) override;
    // Nothing is erased, because OnPaint covers the whole client area itself; erasing first would
    // only flicker.
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnNcPaint() override { PaintFrame(kGenericColours); }
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnRButtonDown(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
    bool HasHoverLook() const override;
    void OnHoverChanged(bool starts) override;
    bool UsesHoverLook() const override;
    void OnContextMenu(CWnd* window, CPoint point) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;

public:
    // Draws the text without a background. A picture under the label calls this when it paints.
    void PaintText(HDC dc);

private:
    bool IsOnGraphic() const;
    C_StringU CutToFit(HDC dc, const RECT& rect);
    RECT GetTextRect() const; // the rectangle inside the margins
    void Click();
    void ReportClick();
    void RecordIdleClick();
    void SendDoubleClick(const POINT& point);

    C_StringU mCaption;
    // Holds DrawText flags. It starts from the attribute word, but the alignment commands change
    // it without changing that word, so the two may differ.
    UINT mFormat; // how the text is drawn
    // Holds for one caption, font and format. It is cleared when the caption arrives, the font is
    // updated, the attributes give another format or hovering starts or ends; new code that
    // changes the text or font must clear it, too.
    S_TextFitCache mFit;
    // Set by each PaintText and read by GetTooltipText, so it describes the last painting.
    bool mbCaptionCut = false;
};

} // namespace client
