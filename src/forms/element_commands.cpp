#include "forms/element_commands.h"

#include "base/records/buffer.h"

namespace client {

constinit const S_WidgetCommands C_Client__Element::kCommands{};

static void Run(C_Client__Element& element, S_WidgetCommand::Form form, int32_t code, const S_WidgetCall& call)
{
    for (const S_WidgetCommands* known = element.GetType().commands; known; known = known->inherited) {
        for (const S_WidgetCommand& command : known->own) {
            if (command.code == code && command.form == form)
                return command.run(element, call);
        }
    }
}

void Dispatch(C_Client__Element& element, int32_t code, C_Buffer& arguments)
{
    Run(element, S_WidgetCommand::kOrder, code, {.arguments = &arguments});
}

void DispatchSwitch(C_Client__Element& element, int32_t code, bool isOn)
{
    Run(element, S_WidgetCommand::kSwitch, code, {.isOn = isOn});
}

C_Buffer AnswerQuery(C_Client__Element& element, int32_t code, C_Buffer& request)
{
    C_Buffer answer;
    Run(element, S_WidgetCommand::kQuery, code, {.arguments = &request, .answer = &answer});
    return answer;
}

void ReadArgument(C_Buffer& arguments, int32_t missing, int32_t& value)
{
    value = arguments.ReadInt32Or(missing);
}

void ReadArgument(C_Buffer& arguments, int32_t missing, COLORREF& value)
{
    const int32_t colour = arguments.ReadInt32Or(-1);
    value = static_cast<COLORREF>(colour == -1 ? missing : colour);
}

void ReadArgument(C_Buffer& arguments, int32_t missing, bool& value)
{
    value = arguments.ReadBoolOr(missing != 0);
}

void ReadArgument(C_Buffer& arguments, int32_t, C_StringA& value)
{
    arguments.ReadStringA(value);
}

void ReadArgument(C_Buffer& arguments, int32_t, C_MultiString& value)
{
    arguments.ReadMultiString(value);
}

void ReadArgument(C_Buffer& arguments, int32_t, C_IntList& value)
{
    arguments.ReadList(4, [&] { value.AppendInt32(arguments.ReadInt32Or(0)); });
}

void ReadArgument(C_Buffer& arguments, int32_t, C_StringListA& value)
{
    arguments.ReadList(1, [&] {
        C_StringA text;
        arguments.ReadStringA(text);
        value.Add(text);
    });
}

void ReadArgument(C_Buffer& arguments, int32_t, C_MultiStringList& value)
{
    arguments.ReadList(3, [&] {
        C_MultiString text;
        arguments.ReadMultiString(text);
        value.Add(text);
    });
}

void ReadArgument(C_Buffer& arguments, int32_t, C_Buffer& value)
{
    value = arguments;
}

} // namespace client
