// What the system menu of a form offers beyond the form itself, and only higher folders can do.
#pragma once

namespace client {

class I_UserTools
{
public:
    virtual ~I_UserTools() = default;
    virtual void ImportDictionaries() = 0; // for spelling; asks for what it needs
};

} // namespace client
