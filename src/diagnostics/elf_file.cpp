/*
 * Maps an ELF file into memory for reading and finds its sections by address or name, their
 * content and the build ID. The constructor checks the header and the section table once, and the
 * other methods build on that. If a check fails, there are no sections and the lookups return null
 * or empty results. What they return points into the mapping and ends with the object.
 */
#include "diagnostics/elf_file.h"

#include <cstring>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace client {

C_ElfFile::C_ElfFile(const char* realPath)
{
    const int file = open(realPath, O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return;
    struct stat data
    {
    };
    void* view = MAP_FAILED;
    if (fstat(file, &data) == 0 && data.st_size > static_cast<off_t>(sizeof(Elf64_Ehdr)))
        view = mmap(nullptr, static_cast<size_t>(data.st_size), PROT_READ, MAP_PRIVATE, file, 0);
    // The mapping stays valid without the descriptor.
    close(file);
    if (view == MAP_FAILED)
        return;
    mFile = {static_cast<const uint8_t*>(view), static_cast<size_t>(data.st_size)};
    const auto* header = reinterpret_cast<const Elf64_Ehdr*>(mFile.data());
    // The table is read in place, so its entries must have the size of Elf64_Shdr and its offset
    // must be suitably aligned.
    const bool isElf = std::memcmp(header->e_ident, ELFMAG, SELFMAG) == 0 && header->e_ident[EI_CLASS] == ELFCLASS64 &&
                       header->e_shentsize == sizeof(Elf64_Shdr) && header->e_shoff % alignof(Elf64_Shdr) == 0;
    // Dividing the remaining bytes avoids an overflow. With 640 bytes after e_shoff, ten headers
    // of 64 bytes fit.
    if (isElf && header->e_shoff < mFile.size() &&
        (mFile.size() - header->e_shoff) / sizeof(Elf64_Shdr) >= header->e_shnum)
        mSections = {reinterpret_cast<const Elf64_Shdr*>(mFile.data() + header->e_shoff), header->e_shnum};
}

C_ElfFile::~C_ElfFile()
{
    if (!mFile.empty())
        munmap(const_cast<uint8_t*>(mFile.data()), mFile.size());
}

const Elf64_Shdr* C_ElfFile::FindSection(uint64_t address) const
{
    // The end is exclusive: a section at 0x1000 of size 0x200 contains 0x11FF, but not 0x1200.
    for (const Elf64_Shdr& section : mSections)
        if ((section.sh_flags & SHF_ALLOC) && address >= section.sh_addr && address - section.sh_addr < section.sh_size)
            return &section;
    return nullptr;
}

const Elf64_Shdr* C_ElfFile::FindSection(std::string_view name) const
{
    for (const Elf64_Shdr& section : mSections)
        if (GetName(section) == name)
            return &section;
    return nullptr;
}

std::span<const uint8_t> C_ElfFile::GetContent(const Elf64_Shdr* section) const
{
    // SHT_NOBITS sections such as .bss have no bytes in the file. The offset is tested first, so
    // the subtraction cannot wrap.
    if (!section || section->sh_type == SHT_NOBITS || section->sh_offset > mFile.size() ||
        section->sh_size > mFile.size() - section->sh_offset)
        return {};
    return mFile.subspan(section->sh_offset, section->sh_size);
}

std::string_view C_ElfFile::GetName(const Elf64_Shdr& section) const
{
    // Needs a mapped file, which is certain for a section out of mSections.
    const size_t namesIndex = reinterpret_cast<const Elf64_Ehdr*>(mFile.data())->e_shstrndx;
    const auto names = namesIndex < mSections.size() ? GetContent(&mSections[namesIndex]) : std::span<const uint8_t>();
    if (section.sh_name >= names.size())
        return {};
    const auto* name = reinterpret_cast<const char*>(names.data()) + section.sh_name;
    // strnlen stops at the table's end if a name has no terminator.
    return {name, strnlen(name, names.size() - section.sh_name)};
}

std::span<const uint8_t> C_ElfFile::GetBuildId() const
{
    const auto note = GetContent(FindSection(".note.gnu.build-id"));
    constexpr size_t kHead = sizeof(Elf64_Nhdr) + 4; // includes the owner's name, "GNU"
    if (note.size() < kHead)
        return {};
    Elf64_Nhdr header;
    std::memcpy(&header, note.data(), sizeof header);
    // The head takes 12 + 4 bytes. A note of 36 bytes thus leaves room for an ID of 20; a longer
    // n_descsz gives an empty result.
    return header.n_descsz <= note.size() - kHead ? note.subspan(kHead, header.n_descsz) : std::span<const uint8_t>();
}

} // namespace client
