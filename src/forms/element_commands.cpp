#include "forms/element_commands.h"

#include "base/records/buffer.h"

namespace client {

constinit const S_WidgetCommands C_Client__Element::kCommands{};

const S_WidgetCommand* FindWidgetCommand(const S_WidgetCommands* commands, uint8_t form, int32_t code)
{
    for (; commands; commands = commands->inherited) {
        for (const S_WidgetCommand& command : commands->own) {
            if (command.code == code && command.form == form)
                return &command;
        }
    }
    return nullptr;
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
