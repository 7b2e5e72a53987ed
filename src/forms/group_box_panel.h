// Group boxes that hold their elements. The older kind has a group box element as its frame; the newer one paints its
// frame itself, around the client area, as a windowless element in it says.
#pragma once

#include "forms/panel.h"

namespace client {

class C_Feme_GroupboxV12Border;

class C_Feme_GroupboxPanel : public C_Feme_Panel
{
public:
    using C_Feme_Panel::C_Feme_Panel;
    void Complete(C_Buffer& reader) override;

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    bool MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height) override;

protected:
    void ApplyStyles(uint32_t oldAttributes) override;
    WindowFrame GetWindowFrame() const override;

private:
    bool IsBare() const; // without an edge of its own
};

class C_Feme_GroupboxV12 : public C_Feme_Panel
{
public:
    using C_Feme_Panel::C_Feme_Panel;
    ~C_Feme_GroupboxV12() override;
    void Complete(C_Buffer& reader) override;

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    bool HasFrameStyle() const override;
    bool GetFrameMargins(S_Rect4& margins) const override;
    bool MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height) override;
    void WriteXmlContent(C_XmlString& xml) const override;

    void SetBorder(C_Feme_GroupboxV12Border* border);
    void SetCaptionFont(HFONT font, int32_t captionHeight);
    void RecalcFrame(); // after the frame came, went or changed its size

protected:
    void ApplyStyles(uint32_t oldAttributes) override;
    void OnNcCalcSize(BOOL whole, NCCALCSIZE_PARAMS* sizes) override;
    void OnNcPaint() override;

private:
    void DrawGroupFrame(HDC dc) const;
    void DrawEtchedFrame(HDC dc, int32_t top, int32_t width, int32_t height) const;

    C_Feme_GroupboxV12Border* mBorder = nullptr; // deleted with the panel or before it
    HFONT mCaptionFont = 0;
    int32_t mCaptionHeight = 0;
};

// The windowless element with the caption, the kind of frame, its colours and its font.
class C_Feme_GroupboxV12Border : public C_Client__Element
{
public:
    C_Feme_GroupboxV12Border(C_Buffer& reader, C_Client__Form* form);
    ~C_Feme_GroupboxV12Border() override;
    void Complete(C_Buffer& reader) override;

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    bool UpdateFont() override;
    void QueueRedraw() override;

    const C_StringU& GetCaptionText() const { return mCaption; }
    void ForgetPanel() { mPanel = nullptr; }

protected:
    void ApplyStyles(uint32_t oldAttributes) override;

private:
    void ReadCaption(C_Buffer& reader);

    C_Feme_GroupboxV12* mPanel = nullptr;
    C_StringU mCaption; // with a blank at each end
};

} // namespace client
