// Options for the look of elements, and for the events that they send. Both are bits whose meaning depends on the kind
// of element. So each option has the kind as its type, and the compiler refuses an option of another kind.
//
//     Label(201, "Here").With(Label::kFramed | Label::kCentred).Reports(Label::kClicks)
#pragma once

#include <concepts>
#include <cstdint>

namespace sample {

class Element;
struct EveryKind;

// Common options fit every kind, and the general Element takes the options of all kinds.
template <class Kind, class Other>
concept FitsInto = !std::same_as<Kind, Other> && (std::same_as<Kind, EveryKind> || std::same_as<Other, Element>);

template <class Kind = EveryKind> struct Look
{
    uint32_t attributes = 0;
    uint32_t style = 0;
    uint32_t exStyle = 0;

    friend constexpr Look operator|(Look a, Look b)
    {
        return {a.attributes | b.attributes, a.style | b.style, a.exStyle | b.exStyle};
    }
    template <class Other>
    requires FitsInto<Kind, Other>
    constexpr operator Look<Other>() const { return {attributes, style, exStyle}; }
};

template <class Kind = EveryKind> struct Report
{
    uint32_t events = 0;

    friend constexpr Report operator|(Report a, Report b) { return {a.events | b.events}; }
    template <class Other>
    requires FitsInto<Kind, Other>
    constexpr operator Report<Other>() const { return {events}; }
};

} // namespace sample
