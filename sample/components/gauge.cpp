// A component with a window: a gauge whose needle the server and the user can turn. It sends an event when the user has
// done so.
//
// The library offers the entry points that every component has. It is linked without the platform layer, which it takes
// from the program that loads it.

#include "platform/com/libraries.h"
#include "platform/draw/flat.h"
#include "platform/framework/control.h"
#include "platform/framework/menu.h"

#include <algorithm>
#include <cmath>

using namespace platform;

namespace {

constexpr GUID kClass{0x6A1D5E10, 0x3C7F, 0x4B52, {0x9E, 0x21, 0x0C, 0x5A, 0x7B, 0x11, 0x42, 0x01}};
constexpr GUID kEvents{0x6A1D5E10, 0x3C7F, 0x4B52, {0x9E, 0x21, 0x0C, 0x5A, 0x7B, 0x11, 0x42, 0x02}};
enum : DISPID { kValue = 1, kLowest = 2, kHighest = 3, kUnit = 4, kTurned = 1 };

constexpr float kPi = 3.14159265f;
constexpr float kStart = 150, kSweep = 240; // degrees, clockwise from three o'clock

// A pen or brush that lives for one drawing call.
struct Ink
{
    explicit Ink(ARGB colour) { GdipCreateSolidFill(colour, &brush); }
    Ink(ARGB colour, float width) { GdipCreatePen1(colour, width, 2, &pen); }
    ~Ink()
    {
        GdipDeleteBrush(brush);
        GdipDeletePen(pen);
    }
    GpBrush* brush = nullptr;
    GpPen* pen = nullptr;
};

class Gauge : public COleControl
{
public:
    Gauge()
        : COleControl(kClass, kEvents)
    {
        AddNumber(kValue, u"Value", mValue);
        AddNumber(kLowest, u"Lowest", mLowest);
        AddNumber(kHighest, u"Highest", mHighest);
        AddMember({kUnit, u"Unit", DISPATCH_PROPERTYGET, {}, [this](auto, VARIANT* result) {
                       Variant(mUnit).MoveTo(result);
                       return S_OK;
                   }});
        AddMember({kUnit, u"Unit", DISPATCH_PROPERTYPUT, {VT_BSTR}, [this](auto arguments, VARIANT*) {
                       mUnit = BstrView(arguments[0].bstrVal);
                       InvalidateControl();
                       return S_OK;
                   }});
    }

protected:
    void OnDraw(CDC* dc, const CRect& bounds, const CRect&) override
    {
        const float width = static_cast<float>(bounds.Width()), height = static_cast<float>(bounds.Height());
        dc->FillSolidRect(&bounds, 0xFFFFFF);
        GpGraphics* graphics = nullptr;
        if (GdipCreateFromHDC(dc->m_hDC, &graphics) != GpStatus::Ok)
            return;
        constexpr int kSmooth = 4;
        GdipSetSmoothingMode(graphics, kSmooth);
        const float radius = Radius();
        const float x = width / 2, y = height / 2 + radius * 0.12f;
        const float share = Share();
        const auto arc = [&](ARGB colour, float from, float sweep) {
            GdipDrawArc(graphics, Ink(colour, radius * 0.14f).pen, x - radius * 0.9f, y - radius * 0.9f, radius * 1.8f,
                        radius * 1.8f, kStart + from * kSweep, sweep * kSweep);
        };
        arc(0xFFE3E8ED, 0, 1);
        if (share > 0)
            arc(share > 0.8f ? 0xFFD9542C : 0xFF3B7DBB, 0, share);
        constexpr int kMarks = 10;
        for (int i = 0; i <= kMarks; ++i) {
            const float angle = Angle(static_cast<float>(i) / kMarks);
            const float inner = i % 5 == 0 ? 0.66f : 0.72f;
            GdipDrawLine(graphics, Ink(0xFF8A949E, radius * (i % 5 == 0 ? 0.02f : 0.01f)).pen,
                         x + std::cos(angle) * radius * inner, y + std::sin(angle) * radius * inner,
                         x + std::cos(angle) * radius * 0.78f, y + std::sin(angle) * radius * 0.78f);
        }
        const float angle = Angle(share);
        GdipDrawLine(graphics, Ink(0xFF2B3640, radius * 0.03f).pen, x, y, x + std::cos(angle) * radius * 0.62f,
                     y + std::sin(angle) * radius * 0.62f);
        const float hub = radius * 0.06f;
        GdipFillEllipse(graphics, Ink(0xFF2B3640).brush, x - hub, y - hub, 2 * hub, 2 * hub);
        GdipDeleteGraphics(graphics);

        const std::u16string text = Variant(std::round(mValue * 10) / 10).Text() + (mUnit.empty() ? u"" : u" ") + mUnit;
        CRect line = bounds;
        line.top = static_cast<int>(y + radius * 0.45f);
        dc->SetBkMode(TRANSPARENT);
        dc->SetTextColor(0x40362B);
        dc->DrawText(text, &line, DT_CENTER | DT_SINGLELINE | DT_NOPREFIX);
        if (platform::GetFocus() == m_hWnd)
            DrawFocusRect(dc->m_hDC, &bounds);
    }

    void OnSetFocus(CWnd* former) override
    {
        COleControl::OnSetFocus(former);
        InvalidateControl();
    }
    void OnKillFocus(CWnd* next) override
    {
        COleControl::OnKillFocus(next);
        InvalidateControl();
    }

    void OnLButtonDown(UINT, CPoint point) override
    {
        SetFocus();
        SetCapture();
        TurnTo(point);
    }
    void OnMouseMove(UINT flags, CPoint point) override
    {
        if (flags & MK_LBUTTON && platform::GetCapture() == m_hWnd)
            TurnTo(point);
    }
    void OnLButtonUp(UINT, CPoint) override
    {
        if (platform::GetCapture() == m_hWnd)
            ReleaseCapture();
    }
    // The capture also ends when another window takes it; the value counts then, too.
    void OnCaptureChanged(CWnd*) override { Tell(); }
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override
    {
        const double step = (mHighest - mLowest) / 20;
        const double move = key == VK_UP || key == VK_RIGHT ? step : key == VK_DOWN || key == VK_LEFT ? -step : 0;
        if (move == 0)
            return COleControl::OnKeyDown(key, repeat, flags);
        SetValue(mValue + move);
        Tell();
    }
    void OnContextMenu(CWnd*, CPoint point) override
    {
        enum { kToLowest = 1, kToHighest };
        CMenu menu;
        menu.CreatePopupMenu();
        menu.AppendMenu(MF_STRING, kToLowest, u"&Lowest");
        menu.AppendMenu(MF_STRING, kToHighest, u"&Highest");
        if (point.x == -1) // the menu was opened by key
            ClientToScreen(&point);
        // The program may release the gauge while its menu is open, so the gauge holds itself.
        ExternalAddRef();
        const UINT chosen =
            static_cast<UINT>(TrackPopupMenu(menu.m_hMenu, TPM_RETURNCMD, point.x, point.y, 0, m_hWnd, nullptr));
        if (chosen && m_hWnd) {
            SetValue(chosen == kToLowest ? mLowest : mHighest);
            Tell();
        }
        ExternalRelease();
    }

private:
    void AddNumber(DISPID id, const WCHAR* name, double& number)
    {
        AddMember({id, name, DISPATCH_PROPERTYGET, {}, [&number](auto, VARIANT* result) {
                       Variant(number).MoveTo(result);
                       return S_OK;
                   }});
        AddMember({id, name, DISPATCH_PROPERTYPUT, {VT_R8}, [this, &number](auto arguments, VARIANT*) {
                       number = arguments[0].dblVal;
                       InvalidateControl();
                       return S_OK;
                   }});
    }

    float Radius() const
    {
        CRect area;
        GetClientRect(&area);
        return static_cast<float>(std::min(area.Width(), area.Height())) / 2 - 4;
    }
    float Share() const
    {
        return mHighest > mLowest ? static_cast<float>(std::clamp((mValue - mLowest) / (mHighest - mLowest), 0.0, 1.0))
                                  : 0;
    }
    static float Angle(float share) { return (kStart + share * kSweep) * kPi / 180; }

    void SetValue(double value)
    {
        mValue = std::clamp(value, mLowest, std::max(mLowest, mHighest));
        InvalidateControl();
    }

    void TurnTo(CPoint point)
    {
        CRect area;
        GetClientRect(&area);
        const float x = static_cast<float>(point.x) - static_cast<float>(area.Width()) / 2;
        const float y = static_cast<float>(point.y) - static_cast<float>(area.Height()) / 2 - Radius() * 0.12f;
        float turn = std::atan2(y, x) * 180 / kPi - kStart;
        if (turn < 0)
            turn += 360;
        // When the mouse is in the gap below the scale, the needle goes to the nearer end.
        constexpr float kGap = 360 - kSweep;
        const float share = turn <= kSweep ? turn / kSweep : turn < kSweep + kGap / 2 ? 1.f : 0.f;
        SetValue(mLowest + static_cast<double>(share) * (mHighest - mLowest));
    }

    void Tell()
    {
        VARIANT value = Variant(mValue);
        FireEvent(kTurned, std::span(&value, 1));
    }

    double mValue = 0;
    double mLowest = 0;
    double mHighest = 100;
    std::u16string mUnit;
};

HRESULT Create(const GUID& iid, void** object)
{
    auto* gauge = new Gauge;
    const HRESULT result = gauge->ExternalQueryInterface(iid, object);
    gauge->ExternalRelease();
    return result;
}

} // namespace

extern "C" HRESULT DllGetClassObject(const GUID& classId, const GUID& iid, void** object)
{
    return classId == kClass ? GetFactory({.id = kClass, .create = Create}, iid, object) : REGDB_E_CLASSNOTREG;
}

extern "C" HRESULT DllRegisterServer(const WCHAR* path)
{
    return RegisterClassOfLibrary(kClass, u"Sample.Gauge", u"Gauge", path);
}
