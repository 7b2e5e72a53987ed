// Which radio button of a group is the chosen one.
#pragma once

namespace client {

class I_RadioState
{
public:
    virtual ~I_RadioState() = default;
    virtual bool IsChecked() const = 0;
};

} // namespace client
