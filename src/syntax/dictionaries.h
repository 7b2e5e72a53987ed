// Finds the dictionaries that there are, checks words with the one in use, and keeps the user's own words. Dictionaries
// lie in a folder of the user or in that of the system. Each is a pair of files, .aff and .dic.
//
// The checker is loaded when the first word is checked, and stays until another language is chosen.
#pragma once

#include "base/text/strings.h"

#include <string>
#include <string_view>
#include <vector>

namespace client {

inline constexpr char16_t kDefaultSetting[] = u"Dictionaries\\DefaultLanguage";

void ScanDictionaries();
void ImportDictionaries(); // asks the user for a folder
std::vector<C_StringU> ListDictionaryNames();
std::vector<C_StringU> ListDictionaryFiles();     // without the endings .aff and .dic
std::string GetOwnDictionaryFolder();             // empty if the user has no such folder
const C_StringU& GetDefaultDictionary();          // empty if there is no dictionary
bool SetDefaultDictionary(const C_StringU& name); // false if the name is unknown
void ShowNoDictionariesMessage();

// Loads the checker if that has not been tried yet.
bool HasSpellChecker();
void UnloadSpellChecker(); // the user's words stay known

// Without a checker every word is correct.
bool IsWordCorrect(std::u16string_view word);
std::vector<std::u16string> SuggestWords(std::u16string_view word);
void AddUserWord(std::u16string_view word);

// Tests use these folders in place of the usual ones. The first one is the user's.
void SetDictionaryFolders(std::vector<std::string> folders);

} // namespace client
