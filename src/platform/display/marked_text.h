// An additional interface of back ends that share marked text (the primary selection) with other programs.
#pragma once

#include "platform/display/display.h"

namespace platform {

class MarkedTextExchange
{
public:
    virtual ~MarkedTextExchange() = default;

    virtual void OwnMarkedText(std::shared_ptr<const DataOffer> data) = 0;
    virtual std::shared_ptr<const DataOffer> ForeignMarkedText() = 0; // null while this program owns it
};

} // namespace platform
