// The program's own command line and environment, and the quoting rules of command lines.
#include "platform/system/errors.h"
#include "platform/system/files.h"
#include "platform/system/machine.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/text.h"
#include "platform/system/whole_file.h"

#include <cstdlib>
#include <iterator>
#include <mutex>
#include <optional>
#include <utility>

extern char** environ;

namespace platform {

namespace {

// Guards gCommandLine, which is either set by SetCommandLine or filled at the first request.
std::mutex gCommandLineLock;
std::u16string gCommandLine;

// Quotes each argument so that CommandLineArguments can split the text into the same arguments
// again.
std::u16string Join(const std::vector<std::string>& arguments)
{
    std::u16string result;
    for (const std::string& argument : arguments) {
        if (!result.empty())
            result += u' ';
        result += QuoteArgument(WideFromUtf8(argument));
    }
    return result;
}

std::vector<std::string> KernelArguments()
{
    const std::string all = RealFileContent("/proc/self/cmdline");
    std::vector<std::string> arguments;
    // Each argument ends with a zero byte, where the construction from a C string stops. For "a",
    // zero, "bc", zero, the starts are 0 and 2, and the next one, 5, ends the loop. Empty
    // arguments are kept.
    for (size_t start = 0; start < all.size(); start += arguments.back().size() + 1)
        arguments.emplace_back(all.c_str() + start);
    return arguments;
}

// --- Variables ------------------------------------------------------------------------------------------------------

std::u16string TempFolder()
{
    WCHAR folder[MAX_PATH] = {};
    const DWORD length = GetTempPath(MAX_PATH, folder);
    return std::u16string(folder, length > 0 && length < MAX_PATH ? length - 1 : 0); // without the last backslash
}

// Taking the function as a template argument makes each instance a plain function without
// parameters, as the table below needs. A failed call gives an empty text.
template <auto GetName> std::u16string Name()
{
    WCHAR name[256] = {};
    DWORD size = 256;
    return GetName(name, &size) ? std::u16string(name) : std::u16string();
}

// Paths from outside the client use these variables, which the environment of this system does not have.
constexpr struct
{
    const WCHAR* name;
    // A function instead of a value, so that a folder or name is looked up only when asked for.
    // For a home folder C:\a, HOMEDRIVE gives C: and HOMEPATH gives \a.
    std::u16string (*get)();
} kUsualVariables[] = {
    {u"TEMP", TempFolder},
    {u"TMP", TempFolder},
    {u"USERPROFILE", [] { return UnmapPath(HomeFolder()); }},
    {u"HOMEDRIVE", [] { return UnmapPath(HomeFolder()).substr(0, 2); }},
    {u"HOMEPATH", [] { return UnmapPath(HomeFolder()).erase(0, 2); }},
    {u"APPDATA", [] { return UnmapPath(UserFolder("XDG_CONFIG_HOME", ".config")); }},
    {u"LOCALAPPDATA", [] { return UnmapPath(UserFolder("XDG_DATA_HOME", ".local/share")); }},
    {u"USERNAME", Name<GetUserName>},
    {u"COMPUTERNAME", Name<GetComputerName>},
};

// Finds a variable, whatever the letter case of its name; the exact name wins.
std::optional<std::u16string> FindVariable(std::u16string_view name)
{
    const std::string exact = Utf8FromWide(name);
    if (const char* value = getenv(exact.c_str()))
        return WideFromUtf8(value);
    for (char** entry = environ; entry && *entry; ++entry) {
        const std::string_view text(*entry);
        const size_t end = text.find('=');
        if (end != text.npos && EqualNoCase(WideFromUtf8(text.substr(0, end)), name))
            return WideFromUtf8(text.substr(end + 1));
    }
    // These come last, so a variable that is really set overrides the built-in one, even if its
    // letter case differs.
    for (const auto& [usual, get] : kUsualVariables)
        if (EqualNoCase(usual, name))
            return get();
    // Differs from an empty value: ExpandEnvironmentStrings leaves unknown names as they stand but
    // replaces empty variables with nothing.
    return std::nullopt;
}

} // namespace

void SetCommandLine(int count, char** arguments)
{
    std::lock_guard lock(gCommandLineLock);
    gCommandLine = Join({arguments, arguments + count});
}

const WCHAR* GetCommandLine()
{
    std::lock_guard lock(gCommandLineLock);
    if (gCommandLine.empty())
        gCommandLine = Join(KernelArguments());
    // The pointer refers to the shared text, so it is good only until SetCommandLine replaces that
    // text.
    return gCommandLine.c_str();
}

std::vector<std::u16string> CommandLineArguments(std::u16string_view text)
{
    std::vector<std::u16string> words;
    std::u16string word;
    // inWord tells an empty argument from none: a pair of quotes alone gives one empty word, while
    // blanks alone give nothing.
    bool inWord = false, quoted = false;
    for (size_t i = 0; i < text.size(); ++i) {
        size_t slashes = 0;
        // Backslashes are counted first, because their meaning depends on whether a quote follows
        // the run.
        while (i < text.size() && text[i] == '\\') {
            ++slashes;
            ++i;
        }
        const WCHAR character = i < text.size() ? text[i] : u'\0';
        if (character == '"') {
            // Before a quote, two backslashes stand for one, and an odd one makes the quote an ordinary character.
            word.append(slashes / 2, u'\\');
            inWord = true;
            // An odd backslash makes the quote literal. Inside quotes, a doubled quote gives one
            // quote and the quoting goes on, so "a""b" reads as a"b. Any other quote switches
            // quoting on or off.
            if (slashes % 2)
                word += u'"';
            else if (quoted && i + 1 < text.size() && text[i + 1] == '"')
                word += text[++i];
            else
                quoted = !quoted;
            continue;
        }
        // Without a quote after them, backslashes stand for themselves, also at the very end of
        // the text. That is why the check for the end comes only after this.
        word.append(slashes, u'\\');
        inWord |= slashes > 0;
        if (i >= text.size())
            break;
        if (!quoted && (character == ' ' || character == '\t')) {
            if (inWord)
                words.push_back(std::exchange(word, {}));
            inWord = false;
            continue;
        }
        word += character;
        inWord = true;
    }
    // Takes the last word even if its closing quote is missing.
    if (inWord)
        words.push_back(word);
    return words;
}

std::u16string QuoteArgument(std::u16string_view argument)
{
    // Backslashes alone need no quoting. An empty argument does, or it would vanish when the line
    // is split.
    if (!argument.empty() && argument.find_first_of(u" \t\"") == argument.npos)
        return std::u16string(argument);
    std::u16string result = u"\"";
    size_t slashes = 0;
    for (WCHAR character : argument) {
        // The run of backslashes is already in the result. As many again double it, and one more
        // escapes the quote: a\"b is written as a\\\"b within the outer quotes.
        if (character == '"')
            result.append(slashes + 1, u'\\');
        slashes = character == '\\' ? slashes + 1 : 0;
        result += character;
    }
    // Doubles the backslashes at the end, which would otherwise escape the closing quote.
    result.append(slashes, u'\\');
    return result + u"\"";
}

std::u16string EnvironmentVariable(std::u16string_view name)
{
    return FindVariable(name).value_or(std::u16string());
}

std::u16string ExpandEnvironmentStrings(std::u16string_view text)
{
    std::u16string result;
    for (size_t i = 0; i < text.size(); ++i) {
        const size_t end = text[i] == '%' ? text.find(u'%', i + 1) : text.npos;
        const auto value = end == text.npos ? std::nullopt : FindVariable(text.substr(i + 1, end - i - 1));
        if (value) {
            result += *value;
            // Continues after the closing percent sign, so percent signs within the inserted value
            // are not expanded again.
            i = end;
        } else {
            // Only this one character is copied, so the closing percent sign of an unknown name
            // can still open the next: in %no%TEMP%, TEMP is expanded if "no" is unknown.
            result += text[i];
        }
    }
    return result;
}

} // namespace platform
