// What the server can tell or ask one element. Each kind lists its own commands in its .cpp:
//
//     constexpr S_WidgetCommand kLampCommands[] = {
//         Order<&C_Feme_Lamp::SetBrightness>(216),
//         Switch<&C_Feme_Lamp::Blink>(167),
//         Query<&C_Feme_Lamp::WriteTemperature>(216),
//     };
//     constinit const S_WidgetCommands C_Feme_Lamp::kCommands{kLampCommands};
//
// The parameters of an operation say what is read for it, in their order. A function whose first parameter is the
// element does as well.
#pragma once

#include "forms/element.h"

#include "base/records/buffer.h"
#include "base/records/containers.h"

#include <functional>
#include <tuple>

namespace client {

struct S_WidgetCall
{
    C_Buffer* arguments = nullptr; // of orders and queries
    C_Buffer* answer = nullptr;    // of queries
    bool isOn = false;             // of switches
};

struct S_WidgetCommand
{
    // Orders, switches and queries count their codes apart.
    enum Form : uint8_t {
        kOrder,  // with arguments
        kSwitch, // on or off; some have no state
        kQuery,
    };

    Form form;
    int32_t code;
    void (*run)(C_Client__Element& element, const S_WidgetCall& call);
};

struct S_WidgetCommands
{
    std::span<const S_WidgetCommand> own;
    const S_WidgetCommands* inherited = nullptr; // of the class that this one builds on
};

// Runs one command. Missing arguments take their defaults; a command that the kind does not know does nothing.
void Dispatch(C_Client__Element& element, int32_t code, C_Buffer& arguments);
void DispatchSwitch(C_Client__Element& element, int32_t code, bool isOn);
C_Buffer AnswerQuery(C_Client__Element& element, int32_t code, C_Buffer& request);

// --- How rows are made ----------------------------------------------------------------------------------------------

// `missing` is the value for arguments that the record does not hold. A colour of -1 is none, and counts as missing.
void ReadArgument(C_Buffer& arguments, int32_t missing, int32_t& value);
void ReadArgument(C_Buffer& arguments, int32_t missing, COLORREF& value);
void ReadArgument(C_Buffer& arguments, int32_t missing, bool& value);
void ReadArgument(C_Buffer& arguments, int32_t missing, C_StringA& value);
void ReadArgument(C_Buffer& arguments, int32_t missing, C_MultiString& value);
void ReadArgument(C_Buffer& arguments, int32_t missing, C_IntList& value);
void ReadArgument(C_Buffer& arguments, int32_t missing, C_StringListA& value);
void ReadArgument(C_Buffer& arguments, int32_t missing, C_MultiStringList& value);
void ReadArgument(C_Buffer& arguments, int32_t missing, C_Buffer& value); // all that is left

template <class Operation> struct T_Operation;
template <class Class, class... Arguments> struct T_Operation<void (Class::*)(Arguments...)>
{
    using Values = std::tuple<std::remove_cvref_t<Arguments>...>;
    static constexpr size_t kCount = sizeof...(Arguments);

    static Class& In(C_Client__Element& element)
    {
        if constexpr (std::derived_from<Class, C_Client__Element>)
            return static_cast<Class&>(element);
        else
            return dynamic_cast<Class&>(element); // the operation belongs to another base of the element, such as its
                                                  // window class
    }
};
template <class Class, class... Arguments>
struct T_Operation<void (Class::*)(Arguments...) const> : T_Operation<void (Class::*)(Arguments...)>
{
};
template <class Class, class... Arguments>
struct T_Operation<void (*)(Class&, Arguments...)> : T_Operation<void (Class::*)(Arguments...)>
{
};

template <auto operation, auto missing = 0> constexpr S_WidgetCommand Order(int32_t code)
{
    return {S_WidgetCommand::kOrder, code, [](C_Client__Element& element, const S_WidgetCall& call) {
                using Operation = T_Operation<decltype(operation)>;
                typename Operation::Values values;
                const auto run = [&](auto&... value) {
                    (ReadArgument(*call.arguments, static_cast<int32_t>(missing), value), ...);
                    std::invoke(operation, Operation::In(element), value...);
                };
                std::apply(run, values);
            }};
}

// Calls the operation once for each number in the record.
template <auto operation> constexpr S_WidgetCommand OrderForEach(int32_t code)
{
    return {S_WidgetCommand::kOrder, code, [](C_Client__Element& element, const S_WidgetCall& call) {
                int32_t value;
                while (call.arguments->ReadInt32(value))
                    std::invoke(operation, T_Operation<decltype(operation)>::In(element), value);
            }};
}

// The operation takes whether the switch is on, or nothing.
template <auto operation> constexpr S_WidgetCommand Switch(int32_t code)
{
    return {S_WidgetCommand::kSwitch, code, [](C_Client__Element& element, const S_WidgetCall& call) {
                using Operation = T_Operation<decltype(operation)>;
                if constexpr (Operation::kCount == 0)
                    std::invoke(operation, Operation::In(element));
                else
                    std::invoke(operation, Operation::In(element), call.isOn);
            }};
}

// The operation writes the answer. If it has two parameters, the first one is the question.
template <auto operation> constexpr S_WidgetCommand Query(int32_t code)
{
    return {S_WidgetCommand::kQuery, code, [](C_Client__Element& element, const S_WidgetCall& call) {
                using Operation = T_Operation<decltype(operation)>;
                if constexpr (Operation::kCount == 1)
                    std::invoke(operation, Operation::In(element), *call.answer);
                else
                    std::invoke(operation, Operation::In(element), *call.arguments, *call.answer);
            }};
}

} // namespace client
