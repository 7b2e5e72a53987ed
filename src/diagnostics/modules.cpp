/*
 * Answers which module holds an address, whether the address is code, and which functions lie
 * there. The module questions all go through VisitModules, which asks the dynamic loader anew on
 * each call, so libraries loaded later are found too. Function names come from two sources that
 * FindSymbols joins: the symbol table and the debug information. The program path, the backtrace
 * state and the buffer for demangled names are static. PrepareSymbols fills the first two early,
 * so that a failing process finds them ready.
 */
#include "diagnostics/modules.h"

#include "diagnostics/elf_file.h"
#include "diagnostics/report_text.h"

#include <algorithm>
#include <climits>
#include <link.h>
#include <unistd.h>

// The GCC runtime contains a reader of debug information and a demangler, which both work without heap. They are
// declared here because only the first one has a header, and other compilers do not find it.
extern "C" {
struct backtrace_state;
using BacktraceErrorCallback = void (*)(void* data, const char* message, int error);
using BacktraceFullCallback = int (*)(void* data, uintptr_t address, const char* file, int line, const char* function);
using BacktraceSymbolCallback = void (*)(void* data, uintptr_t address, const char* name, uintptr_t value,
                                         uintptr_t size);
backtrace_state* backtrace_create_state(const char* file, int threaded, BacktraceErrorCallback error, void* data);
int backtrace_pcinfo(backtrace_state*, uintptr_t address, BacktraceFullCallback, BacktraceErrorCallback, void* data);
int backtrace_syminfo(backtrace_state*, uintptr_t address, BacktraceSymbolCallback, BacktraceErrorCallback, void* data);
// Delivers the readable name in pieces through `write` and returns 0 on success.
int __gcclibcxx_demangle_callback(const char* mangled, void (*write)(const char* text, size_t size, void* data),
                                  void* data);
}

namespace client {

namespace {

// Calls `visit` for each module that has an executable segment. The loader's C interface takes a
// plain function without captures, so the visitor travels through the data pointer. The range runs
// from the lowest to the highest address of the loadable segments, and so can include gaps and
// data.
template <class Visit> void VisitModules(Visit visit)
{
    dl_iterate_phdr(
        [](dl_phdr_info* info, size_t, void* data) {
            uintptr_t low = UINTPTR_MAX, high = 0;
            bool isCode = false;
            for (const ElfW(Phdr) & part : std::span(info->dlpi_phdr, info->dlpi_phnum)) {
                if (part.p_type != PT_LOAD)
                    continue;
                low = std::min<uintptr_t>(low, info->dlpi_addr + part.p_vaddr);
                high = std::max<uintptr_t>(high, info->dlpi_addr + part.p_vaddr + part.p_memsz);
                isCode |= (part.p_flags & PF_X) != 0;
            }
            // The loader gives the main program an empty name, so its path comes from the kernel.
            const char* path = info->dlpi_name && *info->dlpi_name ? info->dlpi_name : GetProgramPath();
            if (isCode)
                (*static_cast<Visit*>(data))(S_ModuleInfo{path, low, high - low, info->dlpi_addr}, *info);
            // Any other value would end the walk before the last module.
            return 0;
        },
        &visit);
}

void IgnoreError(void*, const char*, int) {}

// The state is created on the first call and then shared. The 1 tells the library that several
// threads may use it.
backtrace_state* GetState()
{
    static backtrace_state* const state = backtrace_create_state(nullptr, 1, IgnoreError, nullptr);
    return state;
}

// The name is written into static memory: only one report is written at a time, and logs hold the stack-walk lock.
const char* Demangle(const char* name)
{
    static char memory[4000];
    C_ReportText text(memory);
    text.Clear();
    const auto write = [](const char* part, size_t size, void* data) {
        static_cast<C_ReportText*>(data)->Append({part, size});
    };
    const bool isMangled = name && name[0] == '_' && name[1] == 'Z';
    // A name that is not mangled, or that the demangler rejects, is returned unchanged; text
    // already in the buffer is then ignored.
    return isMangled && __gcclibcxx_demangle_callback(name, write, &text) == 0 ? memory : name;
}

struct SymbolSearch
{
    SymbolVisitor visit;
    void* data;
    // A line is only passed on when the next one comes, because the last one is the function that is not inlined.
    S_SymbolInfo pending;
    bool hasPending;
    const char* symbol;

    // Demangle reuses one buffer, so the function name is valid only until the next call. A
    // visitor that needs it longer must copy it.
    void HandOn(bool isInlined)
    {
        pending.isInlined = isInlined;
        // Only the symbol table has the parameters, but it does not know inlined functions.
        const char* name = isInlined || !symbol ? pending.function : symbol;
        pending.function = name ? Demangle(name) : "";
        visit(pending, data);
    }
};

} // namespace

std::string_view S_ModuleInfo::GetName() const
{
    // Without a slash, rfind returns npos, and npos + 1 is 0, so the whole path is the name.
    const std::string_view whole(path);
    return whole.substr(whole.rfind('/') + 1);
}

const char* GetProgramPath()
{
    static char path[PATH_MAX];
    // readlink writes no terminator, so the returned length is used to set one. A failure returns
    // -1, which becomes 0 and leaves the path empty; the next call then tries again.
    if (!*path)
        path[std::max<ssize_t>(readlink("/proc/self/exe", path, sizeof path - 1), 0)] = 0;
    return path;
}

bool FindNextModule(uintptr_t above, S_ModuleInfo& module)
{
    module = S_ModuleInfo();
    VisitModules([&](const S_ModuleInfo& candidate, const dl_phdr_info&) {
        // The loader's order need not follow the addresses, so each call searches all modules for
        // the smallest base above the limit. With bases 0x1000 and 0x5000, the limits 0, 0x1000
        // and 0x5000 give the first, the second and false. A base of 0 means that nothing was
        // found.
        if (candidate.base > above && (module.base == 0 || candidate.base < module.base))
            module = candidate;
    });
    return module.base != 0;
}

bool FindModuleAt(uintptr_t address, S_ModuleInfo& module)
{
    module = S_ModuleInfo();
    VisitModules([&](const S_ModuleInfo& candidate, const dl_phdr_info&) {
        // Comparing the distance with the size avoids computing the end address, which could
        // overflow.
        if (address >= candidate.base && address - candidate.base < candidate.size)
            module = candidate;
    });
    return module.base != 0;
}

bool IsCode(uintptr_t address)
{
    bool isFound = false;
    VisitModules([&](const S_ModuleInfo& module, const dl_phdr_info& info) {
        if (address < module.base || address - module.base >= module.size)
            return;
        for (const ElfW(Phdr) & part : std::span(info.dlpi_phdr, info.dlpi_phnum))
            isFound |= part.p_type == PT_LOAD && (part.p_flags & PF_X) &&
                       address - info.dlpi_addr - part.p_vaddr < part.p_memsz;
    });
    return isFound;
}

const char* GetSymbolType(const S_ModuleInfo& module)
{
    const C_ElfFile file(module.path);
    // The richest kind is tested first, because a file with line information usually has the
    // poorer tables as well.
    return !file.IsOpen()                    ? "-unknown-"
           : file.FindSection(".debug_line") ? "DWARF"
           : file.FindSection(".symtab")     ? "SYM"
           : file.FindSection(".dynsym")     ? "-exported-"
                                             : "***** NO SYMBOLS ******";
}

void FindSymbols(uintptr_t address, SymbolVisitor visit, void* data)
{
    // The symbol must be looked up first, because HandOn uses it for the outermost function. If A
    // is inlined in B and B in C, the arrival of B hands on A, the arrival of C hands on B, and
    // the final call hands on C as not inlined. Without debug information that final call still
    // happens, so `visit` gets at least one entry, possibly with empty texts.
    SymbolSearch search{visit, data, {}, false, nullptr};
    backtrace_syminfo(
        GetState(), address,
        [](void* target, uintptr_t, const char* name, uintptr_t, uintptr_t) {
            static_cast<SymbolSearch*>(target)->symbol = name;
        },
        IgnoreError, &search);
    backtrace_pcinfo(
        GetState(), address,
        [](void* target, uintptr_t, const char* file, int line, const char* function) {
            auto& found = *static_cast<SymbolSearch*>(target);
            if (found.hasPending)
                found.HandOn(true);
            found.pending = {function, file ? file : "", line, false};
            found.hasPending = true;
            return 0;
        },
        IgnoreError, &search);
    search.HandOn(false);
}

void PrepareSymbols()
{
    GetProgramPath();
    GetState();
}

} // namespace client
