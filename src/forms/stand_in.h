// Kinds of elements that the client reads but cannot show yet: a framed window with the name of the kind in the
// element's place. Their records are read to the end, so everything behind them on the form appears.
#pragma once

#include "forms/window_element.h"

namespace client {

void PaintStandIn(const C_Client__Element& element, CWnd& window);

template <class Base> class T_StandIn : public Base
{
public:
    using Base::Base;

    void CreateElementWindow() override { this->CreateWindowOfClass(nullptr, 0, this->GetId()); }

protected:
    void OnPaint() override { PaintStandIn(*this, *this); }
    void ApplyStyles(uint32_t oldAttributes) override
    {
        Base::ApplyStyles(oldAttributes);
        this->ApplyWindowStyles(C_Client__Element::FrameStyle::None);
    }
};

using C_StandInElement = T_StandIn<T_WindowElement<CWnd>>;
using C_StandInContainer = T_StandIn<T_WindowContainer<CWnd>>;

} // namespace client
