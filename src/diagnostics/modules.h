// The program and its loaded libraries, and the functions at an address. It uses no heap.
#pragma once

#include "base/client.h"

#include <string_view>

namespace client {

struct S_ModuleInfo
{
    const char* path = "";
    uintptr_t base = 0;
    size_t size = 0;
    uintptr_t bias = 0; // address in memory minus address in the file

    std::string_view GetName() const; // without its folders
};

// Finds the module with the lowest address above `above`. Starting with 0, a loop gets all modules in order. Returns
// false after the last one.
bool FindNextModule(uintptr_t above, S_ModuleInfo& module);
bool FindModuleAt(uintptr_t address, S_ModuleInfo& module);
bool IsCode(uintptr_t address);

const char* GetProgramPath(); // the path that the kernel reports

// Returns what kind of symbols the module has, for example "-exported-".
const char* GetSymbolType(const S_ModuleInfo& module);

// One function at an address. Inlined functions share the address of the function that contains them; the innermost
// comes first.
struct S_SymbolInfo
{
    const char* function = ""; // with its parameters where they are known; empty when unknown
    const char* file = "";     // empty when unknown
    int line = 0;
    bool isInlined = false;
};

using SymbolVisitor = void (*)(const S_SymbolInfo& symbol, void* data);
void FindSymbols(uintptr_t address, SymbolVisitor visit, void* data);
void PrepareSymbols(); // must be called once, before something fails

} // namespace client
