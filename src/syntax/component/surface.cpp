// The component draws, measures and asks about windows through operations that each platform has to provide. These use
// the client's own drawing, so the component also paints into pictures without a display.

#include "syntax/component/component_headers.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/text.h"
#include "platform/framework/gdi_objects.h"
#include "platform/system/code_pages.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/window.h"

namespace Scintilla::Internal {

namespace {

// The component passes device contexts and windows as pointers.
template <class Handle> Handle FromPointer(void* pointer)
{
    // A pointer cannot be cast to a handle directly, so the value passes through an integer.
    return static_cast<Handle>(reinterpret_cast<uintptr_t>(pointer));
}

int ToPixel(XYPOSITION position)
{
    // Halves round away from zero: 2.5 becomes 3 and -2.5 becomes -3.
    return static_cast<int>(std::lround(position));
}

// Rounds each edge by itself rather than the width, so neighbours that share an edge still meet: 0
// to 10.4 and 10.4 to 20 both use 10.
platform::RECT ToRect(PRectangle rc)
{
    return {ToPixel(rc.left), ToPixel(rc.top), ToPixel(rc.right), ToPixel(rc.bottom)};
}

// Drops the alpha. Whoever draws a translucent colour has to go through Blend instead.
platform::COLORREF ToColour(ColourRGBA colour)
{
    return static_cast<platform::COLORREF>(colour.OpaqueRGB());
}

// Returns a context without a window, for measuring. Each thread has one.
platform::HDC MeasuringContext()
{
    // Made on the thread's first use and then kept. Callers share it, so they must put back what
    // they select.
    static thread_local platform::CDC context;
    if (!context.m_hDC)
        context.CreateCompatibleDC(0);
    return context.m_hDC;
}

class C_ComponentFont final : public Font
{
public:
    // Takes all measurements once, so that metrics and the widths of ASCII texts later need no
    // device context.
    explicit C_ComponentFont(const FontParameters& parameters)
    {
        platform::LOGFONT description;
        // A negative height asks for the size of the letters without the internal leading. At
        // least 1 is used, because 0 would mean a default size.
        description.lfHeight = -std::max(ToPixel(parameters.size), 1);
        description.lfWeight = static_cast<platform::LONG>(parameters.weight);
        description.lfItalic = parameters.italic;
        description.lfCharSet = platform::DEFAULT_CHARSET;
        const std::u16string face = platform::WideFromUtf8(parameters.faceName ? parameters.faceName : "");
        // Cuts a long name so that the last place stays free for the closing zero.
        std::copy_n(face.data(), std::min(face.size(), std::size(description.lfFaceName) - 1), description.lfFaceName);
        mFont.CreateFontIndirect(&description);
        const platform::HDC dc = MeasuringContext();
        const platform::HGDIOBJ former = platform::SelectObject(dc, mFont);
        platform::GetTextMetrics(dc, &mMetrics);
        // Fills the table from the blank to 0x7E. The entries below the blank stay 0 and are never
        // read, since MeasureEnglish rejects those characters.
        for (char16_t letter = ' '; letter < std::size(mWidths); ++letter) {
            platform::SIZE size;
            platform::GetTextExtentPoint32(dc, &letter, 1, &size);
            mWidths[letter] = size.cx;
        }
        // The context outlives this call and serves other fonts, so it must not keep this one
        // selected.
        platform::SelectObject(dc, former);
    }

    // Finds where each character of an ASCII text ends. It must be fast, since lines of megabytes are measured after
    // each key. False for other texts.
    bool MeasureEnglish(std::string_view text, XYPOSITION* positions) const
    {
        XYPOSITION end = 0;
        for (size_t i = 0; i < text.size(); ++i) {
            const auto letter = static_cast<unsigned char>(text[i]);
            // Earlier places may already be written when this gives up, so the caller has to fill
            // them all again, as MeasureWidths does.
            if (letter < ' ' || letter >= std::size(mWidths))
                return false;
            // Adds up the widths of single characters: widths of 7 and 8 give the places 7 and 15.
            positions[i] = end += mWidths[letter];
        }
        return true;
    }

    platform::HFONT GetHandle() const { return mFont.m_hObject; }
    const platform::TEXTMETRIC& GetMetrics() const { return mMetrics; }

private:
    platform::CFont mFont;
    platform::TEXTMETRIC mMetrics;
    int mWidths[0x7F] = {}; // for the characters from the blank on
};

// The cast is unchecked. It holds because Font::Allocate makes no other class; the font must not
// be null.
const C_ComponentFont& ToFont(const Font* font)
{
    return static_cast<const C_ComponentFont&>(*font);
}

// Draws on a device context that is either lent through Init or, for surfaces from AllocatePixMap,
// its own with a bitmap selected. Both ways save the context's state first, and Release returns to
// it, which undoes the fonts, colours, alignment and clipping set in between. Opaque fills go
// straight to the context, while translucent ones pass through Blend and BlendBitmap. Other
// surfaces handed in must be of this class, since they are cast without a check.
class C_ComponentSurface final : public Surface
{
public:
    C_ComponentSurface() = default;
    ~C_ComponentSurface() override { Release(); }

    // With no context to paint on, the surface works on the thread's measuring context, which is
    // enough to measure text.
    void Init(WindowID) override { Init(reinterpret_cast<void*>(uintptr_t{MeasuringContext()}), nullptr); }
    void Init(SurfaceID context, WindowID) override
    {
        // A surface may be initialised again, so the context it had is first brought back to its
        // saved state.
        Release();
        mDc = FromPointer<platform::HDC>(context);
        // The depth is kept because SetClip saves further states on top. Restoring to this number
        // also drops those that were not popped.
        mDepth = platform::SaveDC(mDc);
        // Draw passes the baseline as the vertical position, which is right only with this
        // alignment.
        platform::SetTextAlign(mDc, platform::TA_BASELINE);
    }

    std::unique_ptr<Surface> AllocatePixMap(int width, int height) override
    {
        auto surface = std::make_unique<C_ComponentSurface>();
        surface->mOwnContext.CreateCompatibleDC(mDc);
        // Compatible with the context drawn on, not with the new one: a fresh memory context holds
        // a monochrome bitmap and would give a monochrome copy. The size is at least 1 each way.
        surface->mBitmap.CreateCompatibleBitmap(mDc, std::max(width, 1), std::max(height, 1));
        surface->mDc = surface->mOwnContext.m_hDC;
        // Saved before the bitmap is selected, so that restoring takes the bitmap out again and it
        // can be deleted.
        surface->mDepth = platform::SaveDC(surface->mDc);
        // Never 0, because FillRectangle steps by this size when it tiles a pattern and would not
        // end otherwise.
        surface->mSize = {std::max(width, 1), std::max(height, 1)};
        platform::SelectObject(surface->mDc, surface->mBitmap);
        platform::SetTextAlign(surface->mDc, platform::TA_BASELINE);
        return surface;
    }

    void SetMode(SurfaceMode) override {} // texts are always UTF-8

    void Release() noexcept override
    {
        // Restoring comes first, as it frees the bitmap from the context before both are deleted.
        // A context lent through Init is restored but not deleted, and clearing mDc lets a second
        // call skip this.
        if (mDc)
            platform::RestoreDC(mDc, mDepth);
        mDc = 0;
        mOwnContext.DeleteDC();
        mBitmap.DeleteObject();
    }

    int SupportsFeature(Supports) noexcept override { return 0; }
    bool Initialised() override { return mDc != 0; }
    int LogPixelsY() override { return platform::GetDeviceCaps(mDc, platform::LOGPIXELSY); }
    int PixelDivisions() override { return 1; }
    // Turns points into pixels; the 36 is half of 72 and rounds to the nearest. At 96 pixels per
    // inch, 11 points give (1056 + 36) / 72 = 15.
    int DeviceHeightFont(int points) override { return (points * LogPixelsY() + 36) / 72; }

    // --- Lines and shapes ---

    void LineDraw(Point start, Point end, Stroke stroke) override
    {
        const Point points[] = {start, end};
        PolyLine(points, 2, stroke);
    }

    // Needs at least one point, as the first is read before the count is looked at. LineTo leaves
    // out the pixel it ends on.
    void PolyLine(const Point* points, size_t count, Stroke stroke) override
    {
        const C_Tool pen(mDc, PenFor(stroke));
        platform::MoveToEx(mDc, ToPixel(points[0].x), ToPixel(points[0].y), nullptr);
        for (size_t index = 1; index < count; ++index)
            platform::LineTo(mDc, ToPixel(points[index].x), ToPixel(points[index].y));
    }

    void Polygon(const Point* points, size_t count, FillStroke look) override
    {
        std::vector<platform::POINT> corners;
        for (size_t index = 0; index < count; ++index)
            corners.push_back({ToPixel(points[index].x), ToPixel(points[index].y)});
        const C_Tool pen(mDc, PenFor(look.stroke));
        const C_Tool brush(mDc, platform::CreateSolidBrush(ToColour(look.fill.colour)));
        // Joins the last corner to the first by itself, so the points need not repeat the start.
        platform::Polygon(mDc, corners.data(), static_cast<int>(corners.size()));
    }

    void RectangleDraw(PRectangle rc, FillStroke look) override
    {
        // The frame comes second, since the fill covers the whole rectangle, edges included.
        FillRectangle(rc, look.fill);
        RectangleFrame(rc, look.stroke);
    }

    void RectangleFrame(PRectangle rc, Stroke stroke) override
    {
        const platform::RECT rect = ToRect(rc);
        const platform::CBrush brush(ToColour(stroke.colour));
        // FrameRect draws inside the rectangle with a border one unit thick, whatever the width of
        // the stroke.
        platform::FrameRect(mDc, &rect, brush);
    }

    void FillRectangle(PRectangle rc, Fill fill) override
    {
        const platform::RECT rect = ToRect(rc);
        // Blend hands opaque colours back to this method, and this one hands it only translucent
        // ones, so the two never call each other in a circle.
        if (!fill.colour.IsOpaque())
            return Blend(rect, fill.colour);
        platform::SetBkColor(mDc, ToColour(fill.colour));
        // An empty text with ETO_OPAQUE fills the rectangle with the background colour, without a
        // brush to create and delete.
        platform::ExtTextOut(mDc, rect.left, rect.top, platform::ETO_OPAQUE, &rect, u"", 0, nullptr);
    }

    void FillRectangleAligned(PRectangle rc, Fill fill) override { FillRectangle(rc, fill); }

    // Repeats the pattern from the top left corner and cuts the last tiles: a width of 20 with
    // tiles of 8 gives 8, 8 and 4. The pattern must come from AllocatePixMap, which alone sets
    // mSize.
    void FillRectangle(PRectangle rc, Surface& pattern) override
    {
        const auto& source = static_cast<C_ComponentSurface&>(pattern);
        const platform::RECT rect = ToRect(rc);
        for (int y = rect.top; y < rect.bottom; y += source.mSize.cy) {
            for (int x = rect.left; x < rect.right; x += source.mSize.cx)
                platform::BitBlt(mDc, x, y, std::min(source.mSize.cx, rect.right - x),
                                 std::min(source.mSize.cy, rect.bottom - y), source.mDc, 0, 0, platform::SRCCOPY);
        }
    }

    void RoundedRectangle(PRectangle rc, FillStroke look) override
    {
        // The full width and height of the corner's ellipse, so the radius is 4.
        constexpr int kCorner = 8;
        const platform::RECT rect = ToRect(rc);
        const C_Tool pen(mDc, PenFor(look.stroke));
        const C_Tool brush(mDc, platform::CreateSolidBrush(ToColour(look.fill.colour)));
        platform::RoundRect(mDc, rect.left, rect.top, rect.right, rect.bottom, kCorner, kCorner);
    }

    // Lays the fill over everything, then blends four sides one pixel thick. From two pixels each
    // way the sides do not overlap, since a pixel blended twice would stand out. For 0, 0, 10, 6
    // the top and bottom rows take the corners, and the left and right columns run only from 1 to
    // 5.
    void AlphaRectangle(PRectangle rc, XYPOSITION, FillStroke look) override
    {
        const platform::RECT rect = ToRect(rc);
        Blend(rect, look.fill.colour);
        const int right = std::max(rect.right - 1, rect.left);
        const int bottom = std::max(rect.bottom - 1, rect.top);
        Blend({rect.left, rect.top, rect.right, std::min(rect.top + 1, rect.bottom)}, look.stroke.colour);
        Blend({rect.left, bottom, rect.right, rect.bottom}, look.stroke.colour);
        Blend({rect.left, rect.top + 1, std::min(rect.left + 1, rect.right), bottom}, look.stroke.colour);
        Blend({right, rect.top + 1, rect.right, bottom}, look.stroke.colour);
    }

    // Draws one line of a single colour for each pixel along the direction, and nothing if there
    // are no stops.
    void GradientRectangle(PRectangle rc, const std::vector<ColourStop>& stops, GradientOptions options) override
    {
        const platform::RECT rect = ToRect(rc);
        const bool isAcross = options == GradientOptions::leftToRight;
        const int length = isAcross ? rect.right - rect.left : rect.bottom - rect.top;
        for (int step = 0; step < length && !stops.empty(); ++step) {
            const XYPOSITION place = static_cast<XYPOSITION>(step) / length;
            size_t next = 0;
            // Ends at the first stop that is not before this place, or at the last stop if all
            // are.
            while (next + 1 < stops.size() && stops[next].position < place)
                ++next;
            const ColourStop& from = stops[next ? next - 1 : 0];
            const ColourStop& to = stops[next];
            const XYPOSITION span = to.position - from.position;
            // Before the first stop and on it, both stops are the same and the span is 0, so its
            // colour is taken without a division. Past the last stop the clamp holds the part at
            // 1.
            const XYPOSITION part = span > 0 ? std::clamp((place - from.position) / span, 0.0, 1.0) : 0.0;
            // The difference may be negative, hence the signed numbers. From 0 to 200 at a part of
            // 0.25 the result is 50.
            const auto Mix = [part](int first, int second) {
                return static_cast<unsigned>(std::lround(first + (second - first) * part));
            };
            const ColourRGBA colour(
                Mix(from.colour.GetRed(), to.colour.GetRed()), Mix(from.colour.GetGreen(), to.colour.GetGreen()),
                Mix(from.colour.GetBlue(), to.colour.GetBlue()), Mix(from.colour.GetAlpha(), to.colour.GetAlpha()));
            if (isAcross)
                Blend({rect.left + step, rect.top, rect.left + step + 1, rect.bottom}, colour);
            else
                Blend({rect.left, rect.top + step, rect.right, rect.top + step + 1}, colour);
        }
    }

    void DrawRGBAImage(PRectangle rc, int width, int height, const unsigned char* pixels) override
    {
        platform::BITMAPINFO info;
        info.bmiHeader.biWidth = width;
        // A negative height stores the top row first, in the order in which the pixels arrive.
        info.bmiHeader.biHeight = -height;
        info.bmiHeader.biBitCount = 32;
        void* bits = nullptr;
        platform::CBitmap bitmap;
        bitmap.Attach(platform::CreateDIBSection(mDc, &info, platform::DIB_RGB_COLORS, &bits));
        // Without memory for the pixels there is nothing to fill, and the image is left out.
        if (!bits)
            return;
        auto* target = static_cast<unsigned char*>(bits);
        for (int pixel = 0; pixel < width * height; ++pixel, pixels += 4, target += 4) {
            const int alpha = pixels[3];
            // The bitmap wants blue first, and AlphaBlend wants colours already multiplied by
            // their alpha: 200 at alpha 128 becomes 200 * 128 / 255 = 100.
            target[0] = static_cast<unsigned char>(pixels[2] * alpha / 255);
            target[1] = static_cast<unsigned char>(pixels[1] * alpha / 255);
            target[2] = static_cast<unsigned char>(pixels[0] * alpha / 255);
            target[3] = pixels[3];
        }
        const platform::RECT rect = ToRect(rc);
        // The image is centred, not stretched: 16 pixels in a width of 20 start 2 from the left. A
        // larger image reaches out evenly on both sides.
        const int x = rect.left + (rect.right - rect.left - width) / 2;
        const int y = rect.top + (rect.bottom - rect.top - height) / 2;
        // With 255 for the whole bitmap, only the alpha of each pixel counts.
        BlendBitmap({x, y, x + width, y + height}, bitmap, {width, height}, 255, platform::AC_SRC_ALPHA);
    }

    void Ellipse(PRectangle rc, FillStroke look) override
    {
        const platform::RECT rect = ToRect(rc);
        const C_Tool pen(mDc, PenFor(look.stroke));
        const C_Tool brush(mDc, platform::CreateSolidBrush(ToColour(look.fill.colour)));
        platform::Ellipse(mDc, rect.left, rect.top, rect.right, rect.bottom);
    }

    // The kind of ends is not told apart; the corners are those of any rounded rectangle.
    void Stadium(PRectangle rc, FillStroke look, Ends) override { RoundedRectangle(rc, look); }

    void Copy(PRectangle rc, Point from, Surface& source) override
    {
        const platform::RECT rect = ToRect(rc);
        platform::BitBlt(mDc, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top,
                         static_cast<C_ComponentSurface&>(source).mDc, ToPixel(from.x), ToPixel(from.y),
                         platform::SRCCOPY);
    }

    // The component then only shows text that runs to the right.
    std::unique_ptr<IScreenLineLayout> Layout(const IScreenLine*) override { return nullptr; }

    // --- Text ---

    void DrawTextNoClip(PRectangle rc, const Font* font, XYPOSITION base, std::string_view text, ColourRGBA fore,
                        ColourRGBA back) override
    {
        // ETO_OPAQUE fills the whole rectangle with the back colour before the letters are drawn.
        Draw(rc, font, base, text, fore, back, platform::ETO_OPAQUE);
    }
    void DrawTextClipped(PRectangle rc, const Font* font, XYPOSITION base, std::string_view text, ColourRGBA fore,
                         ColourRGBA back) override
    {
        Draw(rc, font, base, text, fore, back, platform::ETO_OPAQUE | platform::ETO_CLIPPED);
    }
    void DrawTextTransparent(PRectangle rc, const Font* font, XYPOSITION base, std::string_view text,
                             ColourRGBA fore) override
    {
        // Without this mode the letters would bring their own background along. The fore colour
        // passed as back below therefore does not show.
        platform::SetBkMode(mDc, platform::TRANSPARENT);
        Draw(rc, font, base, text, fore, fore, 0);
        // The other text methods count on the opaque mode, so it is put back at once.
        platform::SetBkMode(mDc, platform::OPAQUE);
    }

    // Tries the font's table first. Other texts are measured in UTF-16, and the places are then
    // spread over the UTF-8 bytes: an "é" of width 7 gives 7 for both its bytes.
    void MeasureWidths(const Font* font, std::string_view text, XYPOSITION* positions) override
    {
        if (ToFont(font).MeasureEnglish(text, positions))
            return;
        const std::u16string wide = platform::WideFromUtf8(text);
        std::vector<int> widths(wide.size() + 1);
        platform::SIZE size;
        UseFont(font);
        // The huge limit and the null count make the call fill in the width up to each unit,
        // however long the text is.
        platform::GetTextExtentExPoint(mDc, wide.data(), static_cast<int>(wide.size()), 0x7FFFFFFF, nullptr,
                                       widths.data(), &size);
        // All bytes of a character get the place where it ends.
        size_t unit = 0;
        int last = 0;
        for (size_t byte = 0; byte < text.size();) {
            const auto lead = static_cast<unsigned char>(text[byte]);
            // The lead byte tells how many bytes the character has. A stray continuation byte
            // counts as one, so the loop always moves on.
            const size_t bytes = lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
            // Characters of four bytes take two units in UTF-16, and the place after the second
            // one is where they end.
            unit += bytes == 4 ? 2 : 1;
            // Malformed text may give fewer units than are counted here. The last known place is
            // then repeated instead of reading past the widths.
            if (unit <= wide.size())
                last = widths[unit - 1];
            // A character cut off at the end of the text must not write past the positions.
            for (size_t end = std::min(byte + bytes, text.size()); byte < end; ++byte)
                positions[byte] = last;
        }
    }

    XYPOSITION WidthText(const Font* font, std::string_view text) override
    {
        const std::u16string wide = platform::WideFromUtf8(text);
        platform::SIZE size;
        UseFont(font);
        platform::GetTextExtentPoint32(mDc, wide.data(), static_cast<int>(wide.size()), &size);
        return size.cx;
    }

    // Text is UTF-8 in every mode, so the UTF8 variants just pass on to the methods above.
    void DrawTextNoClipUTF8(PRectangle rc, const Font* font, XYPOSITION base, std::string_view text, ColourRGBA fore,
                            ColourRGBA back) override
    {
        DrawTextNoClip(rc, font, base, text, fore, back);
    }
    void DrawTextClippedUTF8(PRectangle rc, const Font* font, XYPOSITION base, std::string_view text, ColourRGBA fore,
                             ColourRGBA back) override
    {
        DrawTextClipped(rc, font, base, text, fore, back);
    }
    void DrawTextTransparentUTF8(PRectangle rc, const Font* font, XYPOSITION base, std::string_view text,
                                 ColourRGBA fore) override
    {
        DrawTextTransparent(rc, font, base, text, fore);
    }
    void MeasureWidthsUTF8(const Font* font, std::string_view text, XYPOSITION* positions) override
    {
        MeasureWidths(font, text, positions);
    }
    XYPOSITION WidthTextUTF8(const Font* font, std::string_view text) override { return WidthText(font, text); }

    // This and the next four answer from the metrics stored in the font, so they work without a
    // context.
    XYPOSITION Ascent(const Font* font) override { return ToFont(font).GetMetrics().tmAscent; }
    XYPOSITION Descent(const Font* font) override { return ToFont(font).GetMetrics().tmDescent; }
    XYPOSITION InternalLeading(const Font* font) override { return ToFont(font).GetMetrics().tmInternalLeading; }
    XYPOSITION Height(const Font* font) override { return ToFont(font).GetMetrics().tmHeight; }
    XYPOSITION AverageCharWidth(const Font* font) override { return ToFont(font).GetMetrics().tmAveCharWidth; }

    void SetClip(PRectangle rc) override
    {
        const platform::RECT rect = ToRect(rc);
        // Each clip saves a state, so each call needs its PopClip. Fonts and colours selected in
        // between are undone along with the clip.
        platform::SaveDC(mDc);
        platform::IntersectClipRect(mDc, rect.left, rect.top, rect.right, rect.bottom);
    }
    void PopClip() override { platform::RestoreDC(mDc, -1); }
    void FlushCachedState() override {}
    void FlushDrawing() override {}

private:
    // Selects a pen or brush while one shape is drawn.
    class C_Tool
    {
    public:
        // Takes over the tool and deletes it in the end, so it must be a new object that nobody
        // else holds.
        C_Tool(platform::HDC dc, platform::HGDIOBJ tool)
            : mDc(dc)
            , mFormer(platform::SelectObject(dc, tool))
        {
            mTool.Attach(tool);
        }
        // This body runs before mTool is destroyed. The order matters, because a pen or brush
        // cannot be deleted while a context has it selected.
        ~C_Tool() { platform::SelectObject(mDc, mFormer); }
        // A copy would delete the same tool a second time.
        C_Tool(const C_Tool&) = delete;
        C_Tool& operator=(const C_Tool&) = delete;

    private:
        platform::CGdiObject mTool;
        platform::HDC mDc;
        platform::HGDIOBJ mFormer;
    };

    // The caller owns the pen and gives it to a C_Tool. Thin strokes still show: a width of 0.4
    // rounds to 0 and is raised to 1.
    static platform::HPEN PenFor(const Stroke& stroke)
    {
        return platform::CreatePen(platform::PS_SOLID, std::max(ToPixel(stroke.width), 1), ToColour(stroke.colour));
    }

    // The font stays selected afterwards, until another one follows or a saved state is restored.
    void UseFont(const Font* font) { platform::SelectObject(mDc, ToFont(font).GetHandle()); }

    void Draw(PRectangle rc, const Font* font, XYPOSITION base, std::string_view text, ColourRGBA fore, ColourRGBA back,
              platform::UINT options)
    {
        const std::u16string wide = platform::WideFromUtf8(text);
        const platform::RECT rect = ToRect(rc);
        UseFont(font);
        platform::SetTextColor(mDc, ToColour(fore));
        platform::SetBkColor(mDc, ToColour(back));
        platform::ExtTextOut(mDc, rect.left, ToPixel(base), options, &rect, wide.data(),
                             static_cast<platform::UINT>(wide.size()), nullptr);
    }

    // Stretches a bitmap of one pixel over the rectangle, with the colour's alpha for the whole of
    // it.
    void Blend(const platform::RECT& rect, ColourRGBA colour)
    {
        if (colour.IsOpaque())
            return FillRectangle(PRectangle::FromInts(rect.left, rect.top, rect.right, rect.bottom), Fill(colour));
        // Red goes into the high byte, unlike in a COLORREF: 255, 128, 0 becomes 0xFF8000. The
        // colour is not multiplied by its alpha, as the format 0 below applies only the constant
        // one.
        const uint32_t pixel = static_cast<uint32_t>(colour.GetRed()) << 16 |
                               static_cast<uint32_t>(colour.GetGreen()) << 8 | colour.GetBlue();
        platform::CBitmap bitmap;
        bitmap.CreateBitmap(1, 1, 1, 32, &pixel);
        BlendBitmap(rect, bitmap, {1, 1}, colour.GetAlpha(), 0);
    }

    // Stretches the bitmap if its size differs from the rectangle's. With AC_SRC_ALPHA as format
    // the pixels need their colours multiplied beforehand.
    void BlendBitmap(const platform::RECT& rect, platform::HBITMAP bitmap, platform::SIZE size, unsigned char alpha,
                     unsigned char format)
    {
        platform::CDC source;
        source.CreateCompatibleDC(mDc);
        const platform::HGDIOBJ former = source.SelectObject(bitmap);
        platform::AlphaBlend(mDc, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top, source, 0, 0,
                             size.cx, size.cy, {platform::AC_SRC_OVER, 0, alpha, format});
        // Takes the bitmap out again, so that the caller can delete it.
        source.SelectObject(former);
    }

    // Zero until Init or AllocatePixMap sets it, and again after Release; Initialised goes by
    // this.
    platform::HDC mDc = 0;
    int mDepth = 0; // of the context's saved state, to which the surface returns
    platform::CBitmap mBitmap;
    platform::CDC mOwnContext; // only for surfaces that are bitmaps
    // Set only by AllocatePixMap, for use as a pattern.
    platform::SIZE mSize;
};

// The client's own lists show completions; the component never opens its own.
class C_NoList final : public ListBox
{
public:
    // The methods here do nothing or answer like an empty list, with -1 for no selection and
    // nothing found.
    void SetFont(const Font*) override {}
    void Create(Window&, int, Point, int, bool, Technology) override {}
    void SetAverageCharWidth(int) override {}
    void SetVisibleRows(int) override {}
    int GetVisibleRows() const override { return 0; }
    PRectangle GetDesiredRect() override { return PRectangle(); }
    int CaretFromEdge() override { return 0; }
    void Clear() noexcept override {}
    void Append(char*, int) override {}
    int Length() override { return 0; }
    void Select(int) override {}
    int GetSelection() override { return -1; }
    int Find(const char*) override { return -1; }
    std::string GetValue(int) override { return {}; }
    void RegisterImage(int, const char*) override {}
    void RegisterRGBAImage(int, int, int, const unsigned char*) override {}
    void ClearRegisteredImages() override {}
    void SetDelegate(IListBoxDelegate*) override {}
    void SetList(const char*, char, char) override {}
    void SetOptions(ListOptions) override {}
};

} // namespace

// ToFont relies on this being the place where fonts are made.
std::shared_ptr<Font> Font::Allocate(const FontParameters& parameters)
{
    return std::make_shared<C_ComponentFont>(parameters);
}

// The new surface has no context yet and cannot draw before one of the Init methods is called.
std::unique_ptr<Surface> Surface::Allocate(Technology)
{
    return std::make_unique<C_ComponentSurface>();
}

// --- Windows --------------------------------------------------------------------------------------------------------

Window::~Window() noexcept = default;

void Window::Destroy() noexcept
{
    if (wid)
        platform::DestroyWindow(FromPointer<platform::HWND>(wid));
    // Forgetting the window makes a second call do nothing.
    wid = nullptr;
}

// In screen coordinates, which SetPositionRelative and GetMonitorRect build on.
PRectangle Window::GetPosition() const
{
    platform::RECT rect;
    platform::GetWindowRect(FromPointer<platform::HWND>(wid), &rect);
    return PRectangle::FromInts(rect.left, rect.top, rect.right, rect.bottom);
}

void Window::SetPosition(PRectangle rc)
{
    const platform::RECT rect = ToRect(rc);
    platform::MoveWindow(FromPointer<platform::HWND>(wid), rect.left, rect.top, rect.right - rect.left,
                         rect.bottom - rect.top, true);
}

void Window::SetPositionRelative(PRectangle rc, const Window* relativeTo)
{
    const PRectangle origin = relativeTo->GetPosition();
    // Moves the rectangle by the other window's corner: a left of 10 beside an origin of 100
    // becomes 110.
    SetPosition(PRectangle(rc.left + origin.left, rc.top + origin.top, rc.right + origin.left, rc.bottom + origin.top));
}

PRectangle Window::GetClientPosition() const
{
    platform::RECT rect;
    if (wid)
        platform::GetClientRect(FromPointer<platform::HWND>(wid), &rect);
    return PRectangle::FromInts(rect.left, rect.top, rect.right, rect.bottom);
}

void Window::Show(bool show)
{
    // Shows the window without activating it, so the focus stays where the user is typing.
    platform::ShowWindow(FromPointer<platform::HWND>(wid), show ? platform::SW_SHOWNOACTIVATE : platform::SW_HIDE);
}

void Window::InvalidateAll()
{
    // The false keeps the old picture until the component paints over it, instead of erasing the
    // background first.
    platform::InvalidateRect(FromPointer<platform::HWND>(wid), nullptr, false);
}

void Window::InvalidateRectangle(PRectangle rc)
{
    const platform::RECT rect = ToRect(rc);
    platform::InvalidateRect(FromPointer<platform::HWND>(wid), &rect, false);
}

void Window::SetCursor(Cursor cursor)
{
    // Cursors without a match here become the arrow.
    const platform::UINT id = cursor == Cursor::text         ? platform::IDC_IBEAM
                              : cursor == Cursor::up         ? platform::IDC_UPARROW
                              : cursor == Cursor::wait       ? platform::IDC_WAIT
                              : cursor == Cursor::horizontal ? platform::IDC_SIZEWE
                              : cursor == Cursor::hand       ? platform::IDC_HAND
                                                             : platform::IDC_ARROW;
    platform::SetCursor(platform::LoadCursor(0, id));
}

// The point and the result are relative to this window, while the system looks up monitors by
// screen position, so the origin is added and then taken off. With the window at 100, a work area
// from 0 to 1920 becomes -100 to 1820.
PRectangle Window::GetMonitorRect(Point point)
{
    const PRectangle origin = GetPosition();
    platform::MONITORINFO info;
    platform::GetMonitorInfo(platform::MonitorFromPoint({ToPixel(point.x + origin.left), ToPixel(point.y + origin.top)},
                                                        platform::MONITOR_DEFAULTTONEAREST),
                             &info);
    // The work area leaves out the taskbar.
    const platform::RECT& rect = info.rcWork;
    return PRectangle(rect.left - origin.left, rect.top - origin.top, rect.right - origin.left,
                      rect.bottom - origin.top);
}

ListBox::ListBox() noexcept = default;
ListBox::~ListBox() noexcept = default;

std::unique_ptr<ListBox> ListBox::Allocate()
{
    return std::make_unique<C_NoList>();
}

// The client has menus of its own.
Menu::Menu() noexcept
    : mid(nullptr)
{
}
void Menu::CreatePopUp() {}
void Menu::Destroy() noexcept {}
void Menu::Show(Point, const Window&) {}

// --- Values of the system -------------------------------------------------------------------------------------------

namespace Platform {

// Both sides keep red in the lowest byte, so the number passes over unchanged.
static ColourRGBA SystemColour(int index)
{
    return ColourRGBA::FromRGB(static_cast<int>(platform::GetSysColor(index)));
}

ColourRGBA Chrome()
{
    return SystemColour(platform::COLOR_3DFACE);
}

ColourRGBA ChromeHighlight()
{
    return SystemColour(platform::COLOR_WINDOW);
}

const char* DefaultFont()
{
    return "Verdana";
}

int DefaultFontSize()
{
    return 8;
}

unsigned int DoubleClickTime()
{
    return platform::GetDoubleClickTime();
}

void DebugDisplay(const char*) noexcept {}
void DebugPrintf(const char*, ...) noexcept {}
bool ShowAssertionPopUps(bool) noexcept
{
    return false;
}
void Assert(const char*, const char*, int) noexcept
{
    // The component calls this once a check has failed, so no condition is tested here and the
    // program ends.
    std::abort();
}

} // namespace Platform

} // namespace Scintilla::Internal
