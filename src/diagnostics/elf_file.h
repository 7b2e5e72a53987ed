// Reads a program or library file: its sections, and the id of its debug information. It uses no heap, and it checks
// the sizes in the file.
#pragma once

#include "base/client.h"

#include <elf.h>
#include <span>
#include <string_view>

namespace client {

class C_ElfFile
{
public:
    explicit C_ElfFile(const char* realPath);
    ~C_ElfFile();
    C_ElfFile(const C_ElfFile&) = delete;
    C_ElfFile& operator=(const C_ElfFile&) = delete;

    bool IsOpen() const { return !mSections.empty(); }

    // Both return null when there is no such section. The address is the one in the file, not in memory.
    const Elf64_Shdr* FindSection(uint64_t address) const;
    const Elf64_Shdr* FindSection(std::string_view name) const;
    int GetNumber(const Elf64_Shdr* section) const { return static_cast<int>(section - mSections.data()); }

    std::span<const uint8_t> GetContent(const Elf64_Shdr* section) const;
    std::span<const uint8_t> GetBuildId() const; // the file with the debug information has the same id

private:
    std::string_view GetName(const Elf64_Shdr& section) const;

    std::span<const uint8_t> mFile;
    std::span<const Elf64_Shdr> mSections;
};

} // namespace client
