// Which dictionaries there are, the one that is used, and the user's own words. They lie in a folder of the user or in
// that of the system; each is a pair of files, .aff and .dic.
//
// The checker is loaded when the first word is checked, and stays until another language is chosen.
#pragma once

#include "base/text/strings.h"

#include <string>
#include <string_view>
#include <vector>

namespace client {

void ScanDictionaries();
void ImportDictionaries(); // asks the user for a folder
std::vector<C_StringU> ListDictionaryNames();
std::vector<C_StringU> ListDictionaryFiles();     // without their endings
std::string GetOwnDictionaryFolder();             // empty: the user has none
const C_StringU& GetDefaultDictionary();          // empty without any
bool SetDefaultDictionary(const C_StringU& name); // false for an unknown one
void ShowNoDictionariesMessage();

// Loads the checker if that has not been tried yet.
bool HasSpellChecker();
void UnloadSpellChecker(); // keeps the user's words

// Without a checker every word is correct.
bool IsWordCorrect(std::u16string_view word);
std::vector<std::u16string> SuggestWords(std::u16string_view word);
void AddUserWord(std::u16string_view word);

// For tests: folders in place of the usual ones, the user's first.
void SetDictionaryFolders(std::vector<std::string> folders);

} // namespace client
