#include "platform/system/resources.h"

#include "platform/system/errors.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <mutex>
#include <shared_mutex>

namespace platform {

namespace {

constexpr LANGID kMainLanguage = 0x3FF; // mask

std::shared_mutex gResourcesLock;
LANGID gProcessLanguage = LANG_ENGLISH;
thread_local int tLanguage = -1;

// Entries of one kind and number, by language.
template <class Entry> using ResourceTable = std::map<UINT, std::map<LANGID, Entry>>;

std::map<ResourceKind, ResourceTable<Resource>> gResources;

template <class Entry> const Entry* Choose(const ResourceTable<Entry>& table, UINT id, LANGID language)
{
    const auto found = table.find(id);
    if (found == table.end() || found->second.empty())
        return nullptr;
    const auto& entries = found->second;
    const LANGID main = language & kMainLanguage;
    const auto isOfMain = [main](const auto& entry) { return (entry.first & kMainLanguage) == main; };
    auto entry = entries.find(language);
    if (entry == entries.end())
        entry = entries.find(main);
    if (entry == entries.end())
        entry = std::ranges::find_if(entries, isOfMain);
    if (entry == entries.end())
        entry = entries.find(LANG_NEUTRAL);
    if (entry == entries.end())
        entry = entries.find(LANG_ENGLISH);
    return entry == entries.end() ? &entries.begin()->second : &entry->second;
}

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
    const auto known = std::ranges::find(kKnown, locale.substr(0, locale.find_first_of("_.@")),
                                         &std::pair<std::string_view, LANGID>::first);
    return known == std::end(kKnown) ? LANG_NEUTRAL : known->second;
}

void RegisterResource(ResourceKind kind, UINT id, const Resource& resource, LANGID language)
{
    std::unique_lock lock(gResourcesLock);
    gResources[kind][id][language] = resource;
}

const Resource* FindResource(ResourceKind kind, UINT id)
{
    const LANGID language = GetThreadUILanguage();
    std::shared_lock lock(gResourcesLock);
    const auto table = gResources.find(kind);
    return table == gResources.end() ? nullptr : Choose(table->second, id, language);
}

void ClearResources()
{
    std::unique_lock lock(gResourcesLock);
    gResources.clear();
}

} // namespace platform
