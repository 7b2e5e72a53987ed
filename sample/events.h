// What the client tells the server, taken apart into values.
#pragma once

#include "base/buffer.h"

#include <map>
#include <ostream>
#include <string>
#include <vector>

namespace sample {

struct S_Event
{
    int32_t form = 0;
    int32_t element = 0;
    int32_t code = 0;
    std::vector<int64_t> numbers;
    std::vector<std::string> texts;

    friend bool operator==(const S_Event&, const S_Event&) = default;
    friend std::ostream& operator<<(std::ostream& out, const S_Event& event);
};

// Records have no lengths: the fields of some codes depend on the kind of the element.
using ElementTypes = std::map<int32_t, uint16_t>;

// The events of one package body, up to the first that is not understood. Questions of the server are answered by
// events, too.
std::vector<S_Event> ReadEvents(const client::C_Buffer& body, const ElementTypes& types);

} // namespace sample
