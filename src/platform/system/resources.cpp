/*
 * Holds the table of registered pictures and picks the language for texts. One shared lock guards
 * the table and the process's language, so readers do not block each other, while a thread's own
 * language is thread-local and needs no lock.
 */
#include "platform/system/resources.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <mutex>
#include <shared_mutex>

namespace platform {

namespace {

std::shared_mutex gResourcesLock;
LANGID gProcessLanguage = LANG_ENGLISH;
// A negative number means that the thread has not chosen a language; LANGID is unsigned and 16
// bits wide, so no real one collides with it.
thread_local int tLanguage = -1;

std::map<std::pair<ResourceKind, UINT>, std::span<const std::byte>> gResources;

} // namespace

LANGID GetThreadUILanguage()
{
    std::shared_lock lock(gResourcesLock);
    return tLanguage < 0 ? gProcessLanguage : static_cast<LANGID>(tLanguage);
}

LANGID SetThreadUILanguage(LANGID language)
{
    tLanguage = language;
    return language;
}

void SetProcessUILanguage(LANGID language)
{
    std::unique_lock lock(gResourcesLock);
    gProcessLanguage = language;
}

LANGID GetLocaleLanguage(std::string_view locale)
{
    // The first variable that is set and not empty wins, since an empty one leaves `locale` empty
    // for the next round.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(name); locale.empty() && value)
            locale = value;
    constexpr LANGID kAmericanEnglish = 0x0409;
    constexpr std::pair<std::string_view, LANGID> kKnown[] = {
        {"", LANG_ENGLISH},  {"C", LANG_ENGLISH}, {"POSIX", LANG_ENGLISH}, {"en", LANG_ENGLISH},
        {"de", LANG_GERMAN}, {"fr", LANG_FRENCH}, {"it", LANG_ITALIAN},    {"es", LANG_SPANISH},
    };
    if (locale.starts_with("en_US"))
        return kAmericanEnglish;
    // "de_DE.UTF-8" is cut at the underscore to "de" and gives LANG_GERMAN. "en_GB" becomes plain
    // LANG_ENGLISH; only "en_US" keeps its country.
    const auto known = std::ranges::find(kKnown, locale.substr(0, locale.find_first_of("_.@")),
                                         &std::pair<std::string_view, LANGID>::first);
    return known == std::end(kKnown) ? LANG_NEUTRAL : known->second;
}

void RegisterResource(ResourceKind kind, UINT id, std::span<const std::byte> file)
{
    std::unique_lock lock(gResourcesLock);
    // Registering the same kind and number again replaces the earlier entry.
    gResources[{kind, id}] = file;
}

std::span<const std::byte> FindResource(ResourceKind kind, UINT id)
{
    std::shared_lock lock(gResourcesLock);
    const auto found = gResources.find({kind, id});
    return found == gResources.end() ? std::span<const std::byte>() : found->second;
}

void ClearResources()
{
    std::unique_lock lock(gResourcesLock);
    gResources.clear();
}

} // namespace platform
