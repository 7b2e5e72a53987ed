// The program and the libraries that are loaded, and what stands at an address. Uses no heap.
#pragma once

#include "base/client.h"

#include <string_view>

namespace client {

struct S_ModuleInfo
{
    const char* path = "";
    uintptr_t base = 0;
    size_t size = 0;
    uintptr_t bias = 0; // add it to the file's own addresses

    std::string_view GetName() const; // without folders
};

// The lowest one above that address; in a loop from 0 on, all of them in order. False after the last one.
bool FindNextModule(uintptr_t above, S_ModuleInfo& module);
bool FindModuleAt(uintptr_t address, S_ModuleInfo& module);
bool IsCode(uintptr_t address);

const char* GetProgramPath(); // as the kernel knows it

// "-exported-" and the like: what a module tells about its functions.
const char* GetSymbolType(const S_ModuleInfo& module);

// One function at an address. Functions that were compiled into others have the same address, the innermost first.
struct S_SymbolInfo
{
    const char* function = ""; // readable, with its parameters where they are known; empty when unknown
    const char* file = "";     // empty when unknown
    int line = 0;
    bool isInlined = false;
};

using SymbolVisitor = void (*)(const S_SymbolInfo& symbol, void* data);
void FindSymbols(uintptr_t address, SymbolVisitor visit, void* data);
void PrepareSymbols(); // once, early

} // namespace client
