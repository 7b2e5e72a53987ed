// Places and draws the buttons of a ribbon: large ones, and columns of up to three rows of small ones, in groups with
// captions below them.
#pragma once

#include "gui/button_band.h"

#include "base/text/strings.h"

#include <span>

namespace client {

class C_GDIImage;

struct C_RBButtonInfo : S_BandButton
{
    enum Kind { kLarge, kWithCaption, kPictureOnly, kRowBreak, kSeparator, kGroupSeparator };

    bool IsLine() const { return kind == kSeparator || kind == kGroupSeparator; }

    Kind kind = kPictureOnly;
    bool isHidden = false;
    bool isChecked = false;
    bool opensMenu = false;
    C_StringU caption; // with "&"
    C_StringU groupCaption;
    int32_t row = 0; // in its column
};

class C_RibbonRenderer
{
public:
    struct S_Look
    {
        COLORREF text = 0;
        COLORREF background = 0xFFFFFF;
        COLORREF separator = 0;
        COLORREF highlight = 0;
        COLORREF label = 0;
        COLORREF checked = 0;
        HFONT font = 0;
        HFONT smallFont = 0; // of the groups' captions
        int32_t padding = 0; // around the content of each button
    };
    enum class Light { Off, Whole, ArrowOnly };

    explicit C_RibbonRenderer(const S_Look& look);
    const S_Look& GetLook() const { return mLook; }

    SIZE LayOut(std::span<C_RBButtonInfo> buttons); // returns the size of the whole
    static int32_t GetImageSize(const C_RBButtonInfo& button);
    // The x at which the arrow's part of the button begins.
    int32_t GetArrowStart(const C_RBButtonInfo& button) const;

    void DrawButton(HDC dc, const C_RBButtonInfo& button, C_GDIImage* image, bool enabled, Light light) const;
    void DrawGroupCaptions(HDC dc, std::span<const C_RBButtonInfo> buttons) const;

private:
    void LayoutNext(std::span<C_RBButtonInfo> buttons, size_t index);
    void FinishColumn(std::span<C_RBButtonInfo> buttons, size_t end);
    int32_t MeasureLarge(const C_RBButtonInfo& button) const;
    int32_t MeasureWithCaption(const C_RBButtonInfo& button) const;
    void DrawBackground(HDC dc, const C_RBButtonInfo& button, Light light) const;
    void DrawCaption(HDC dc, const C_StringU& text, RECT place, HFONT font, COLORREF colour, UINT format) const;

    const S_Look mLook;
    const int32_t mRowHeight;
    const int32_t mHeight; // of a large button

    // Only used while buttons are placed.
    int32_t mX = 0;
    int32_t mRow = 0;
    int32_t mColumnX = 0;
    size_t mColumnStart = 0;
};

} // namespace client
