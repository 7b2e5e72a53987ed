// Says whether a radio button is the chosen one of its group.
#pragma once

namespace client {

class I_RadioState
{
public:
    virtual ~I_RadioState() = default;
    virtual bool IsChecked() const = 0;
};

} // namespace client
