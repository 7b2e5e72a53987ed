// Connects signals of the toolkit to C++ functions.
#pragma once

#include <functional>
#include <glib-object.h>
#include <type_traits>

namespace pages {

// Calls `handler` with the arguments of the signal as long as the object exists. Returns the number for disconnecting
// it.
template <class Signature> struct Signal;
template <class Result, class... Arguments> struct Signal<Result(Arguments...)>
{
    template <class Handler> static gulong Connect(void* object, const char* name, Handler handler, bool after = false)
    {
        using Function = std::function<Result(Arguments...)>;
        constexpr auto call = +[](void*, Arguments... arguments, void* function) -> Result {
            return (*static_cast<Function*>(function))(arguments...);
        };
        constexpr auto forget = +[](void* function, GClosure*) { delete static_cast<Function*>(function); };
        return g_signal_connect_data(object, name, G_CALLBACK(call), new Function(std::move(handler)), forget,
                                     after ? G_CONNECT_AFTER : static_cast<GConnectFlags>(0));
    }
};

} // namespace pages
