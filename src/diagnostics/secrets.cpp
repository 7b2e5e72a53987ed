#include "diagnostics/secrets.h"

#include "platform/system/code_pages.h"

#include <algorithm>
#include <deque>
#include <mutex>
#include <string>

namespace client {

namespace {

std::mutex lock;
std::deque<std::string> secrets; // as UTF-16 bytes and as narrow text

} // namespace

void KeepOutOfLogs(const C_StringU& secret)
{
    constexpr size_t kMost = 64;
    if (secret.IsEmpty())
        return;
    const std::u16string_view wide = secret.GetView();
    const std::scoped_lock guard(lock);
    for (const std::string& form : {std::string(reinterpret_cast<const char*>(wide.data()), wide.size() * 2),
                                    std::string(secret.ToStringA().GetText())}) {
        if (std::ranges::find(secrets, form) == secrets.end())
            secrets.push_back(form);
    }
    while (secrets.size() > kMost)
        secrets.pop_front();
}

std::string WithoutLogins(std::string text)
{
    for (size_t end; (end = text.rfind('@')) != text.npos;) {
        const size_t word = text.find_last_of(" \"", end) + 1; // 0 when there is none
        size_t begin = word;
        for (const std::string_view before : {"=", "://"}) {
            if (const size_t found = text.find(before, begin); found < end)
                begin = found + before.size();
        }
        text.erase(begin, end + 1 - begin);
    }
    return text;
}

C_StringU WithoutLogins(const C_StringU& text)
{
    return C_StringU(WideFromUtf8(WithoutLogins(Utf8FromWide(text.GetView()))));
}

void HideSecrets(std::span<uint8_t> bytes)
{
    const std::scoped_lock guard(lock);
    for (const std::string& secret : secrets) {
        const auto isSame = [](uint8_t byte, char letter) { return byte == static_cast<uint8_t>(letter); };
        for (auto place = bytes.begin();
             (place = std::search(place, bytes.end(), secret.begin(), secret.end(), isSame)) != bytes.end();)
            place = std::fill_n(place, secret.size(), uint8_t{'*'});
    }
}

} // namespace client
