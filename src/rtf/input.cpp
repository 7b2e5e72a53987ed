#include "rtf/input.h"

#include "rtf/control_word.h"

namespace client {

bool IsTextEscape(C_RtfInput& input)
{
    if (input.place + 2 >= input.text.size())
        return input.Fail(u"Unexpected end of RTF string");
    const char next = input.Peek(1);
    const char behind = input.Peek(2);
    return std::string_view("'\\{}~").find(next) != std::string_view::npos ||
           (next == 'u' && (behind == '-' || (behind >= '0' && behind <= '9')));
}

std::string_view ReadRawText(C_RtfInput& input)
{
    while (input.Peek() == '\r' || input.Peek() == '\n')
        ++input.place;
    const size_t begin = input.place;
    while (!input.IsAtEnd()) {
        input.place = std::min(input.text.find_first_of("\\{}", input.place), input.text.size());
        if (input.Peek() != '\\' || !IsTextEscape(input))
            break;
        input.place += 2;
    }
    size_t end = input.place;
    while (end > begin && (input.text[end - 1] == '\r' || input.text[end - 1] == '\n'))
        --end;
    return input.text.substr(begin, end - begin);
}

} // namespace client
