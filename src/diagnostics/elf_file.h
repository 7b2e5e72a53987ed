// Looks into a program or library file: its sections, and how it names its debug information. Uses no heap; sizes in
// the file are not trusted.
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

    // By the file's own numbers, which begin at 1. Null when no section holds the address (as the file counts it) or
    // has the name.
    const Elf64_Shdr* FindSection(uint64_t address) const;
    const Elf64_Shdr* FindSection(std::string_view name) const;
    int GetNumber(const Elf64_Shdr* section) const { return static_cast<int>(section - mSections.data()); }

    std::span<const uint8_t> GetContent(const Elf64_Shdr* section) const;
    std::span<const uint8_t> GetBuildId() const; // the same in the file with its debug information

private:
    std::string_view GetName(const Elf64_Shdr& section) const;

    std::span<const uint8_t> mFile;
    std::span<const Elf64_Shdr> mSections;
};

} // namespace client
