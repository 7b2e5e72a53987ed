#include "diagnostics/memory_dump.h"

#include "base/process/registry_access.h"
#include "base/process/temporary_files.h"
#include "diagnostics/modules.h"
#include "diagnostics/private_files.h"
#include "diagnostics/report_facts.h"
#include "diagnostics/stack_walker.h"

#include "platform/system/clock.h"
#include "platform/system/code_pages.h"
#include "platform/system/paths.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <elf.h>
#include <fcntl.h>
#include <sys/procfs.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/uio.h>
#include <ucontext.h>
#include <unistd.h>

#if defined(__x86_64__)
#include <asm/prctl.h>
#endif

namespace client {

namespace {

constexpr size_t kPage = 4096;
constexpr size_t kLongestPath = 1024;

// --- The parts of the memory ----------------------------------------------------------------------------------------

std::array<Elf64_Phdr, 8192> parts; // the first one describes the notes
size_t partCount = 1;

void AddArea(const Elf64_Phdr& area)
{
    constexpr uint64_t kReserved = uint64_t{4} << 30; // larger areas are only reserved addresses
    if (area.p_flags & PF_R && area.p_memsz < kReserved && partCount < parts.size())
        parts[partCount++] = area;
}

// Reads the kernel's list, with lines such as "55d0c000-55d0e000 r-xp ...".
void FindAreas()
{
    enum { kBegin, kEnd, kAccess, kRest } field = kBegin;
    uint64_t numbers[2] = {};
    Elf64_Phdr area{};
    char buffer[4096];
    const int list = open("/proc/self/maps", O_RDONLY | O_CLOEXEC);
    for (ssize_t size; list >= 0 && (size = read(list, buffer, sizeof buffer)) > 0;) {
        for (const char c : std::string_view(buffer, static_cast<size_t>(size))) {
            if (c == '\n') {
                area.p_type = PT_LOAD;
                area.p_vaddr = numbers[kBegin];
                area.p_memsz = numbers[kEnd] - numbers[kBegin];
                area.p_filesz = area.p_flags & PF_X ? 0 : area.p_memsz; // debuggers read the code from the program file
                area.p_align = kPage;
                AddArea(area);
                numbers[kBegin] = numbers[kEnd] = 0;
                area = {};
                field = kBegin;
            } else if (field < kAccess) {
                if (c == '-' || c == ' ')
                    field = field == kBegin ? kEnd : kAccess;
                else
                    numbers[field] = numbers[field] << 4 | static_cast<uint64_t>(c <= '9' ? c - '0' : c - 'a' + 10);
            } else if (field == kAccess) {
                switch (c) {
                case 'r': area.p_flags |= PF_R; break;
                case 'w': area.p_flags |= PF_W; break;
                case 'x': area.p_flags |= PF_X; break;
                case ' ': field = kRest; break;
                default: break;
                }
            }
        }
    }
    close(list);
}

// --- Notes: the registers, and what the kernel told the process about itself ----------------------------------------

struct S_NoteHead
{
    Elf64_Nhdr sizes;
    char owner[8];
};
elf_prstatus processStatus;
Elf64_auxv_t values[64];
constexpr S_NoteHead kStateHead{{5, sizeof processStatus, NT_PRSTATUS}, "CORE"};
constexpr S_NoteHead kValuesHead{{5, sizeof values, NT_AUXV}, "CORE"};
constexpr size_t kNotesSize = sizeof kStateHead + sizeof processStatus + sizeof kValuesHead + sizeof values;

void KeepRegisters(const void* context)
{
    const mcontext_t& machine = static_cast<const ucontext_t*>(context)->uc_mcontext;
#if defined(__x86_64__)
    constexpr int kOrder[] = {REG_R15, REG_R14, REG_R13, REG_R12, REG_RBP, REG_RBX, REG_R11, REG_R10,
                              REG_R9,  REG_R8,  REG_RAX, REG_RCX, REG_RDX, REG_RSI, REG_RDI};
    elf_greg_t* target = processStatus.pr_reg;
    for (const int index : kOrder)
        *target++ = static_cast<elf_greg_t>(machine.gregs[index]);
    *target++ = static_cast<elf_greg_t>(-1); // means that no system call was running
    const auto segments = static_cast<uint64_t>(machine.gregs[REG_CSGSFS]);
    *target++ = static_cast<elf_greg_t>(machine.gregs[REG_RIP]);
    *target++ = segments & 0xFFFF;
    *target++ = static_cast<elf_greg_t>(machine.gregs[REG_EFL]);
    *target++ = static_cast<elf_greg_t>(machine.gregs[REG_RSP]);
    *target++ = segments >> 48;
    syscall(SYS_arch_prctl, ARCH_GET_FS, target); // the base address of the thread-local variables
#elif defined(__aarch64__)
    std::copy_n(machine.regs, 31, processStatus.pr_reg);
    processStatus.pr_reg[31] = machine.sp;
    processStatus.pr_reg[32] = machine.pc;
    processStatus.pr_reg[33] = machine.pstate;
#endif
}

void FillNotes(const void* context, pid_t failed)
{
    processStatus.pr_pid = failed;
    KeepRegisters(context);
    const int list = open("/proc/self/auxv", O_RDONLY | O_CLOEXEC);
    [[maybe_unused]] const ssize_t size = read(list, values, sizeof values);
    close(list);
}

// --- The file -------------------------------------------------------------------------------------------------------

// Empty pages are not written and become holes in the file.
bool WriteArea(int file, const Elf64_Phdr& area)
{
    static char piece[16 * kPage];
    static constexpr char kEmpty[kPage] = {};
    for (uint64_t done = 0; done < area.p_filesz; done += sizeof piece) {
        const size_t wanted = std::min<uint64_t>(sizeof piece, area.p_filesz - done);
        const iovec local{piece, wanted};
        const iovec remote{reinterpret_cast<void*>(area.p_vaddr + done), wanted};
        const ssize_t read = process_vm_readv(getpid(), &local, 1, &remote, 1, 0);
        for (ssize_t at = 0; at + static_cast<ssize_t>(kPage) <= read; at += kPage) {
            const auto place = static_cast<off_t>(area.p_offset + done) + at;
            if (std::memcmp(piece + at, kEmpty, kPage) != 0 && pwrite(file, piece + at, kPage, place) != kPage)
                return false;
        }
    }
    return true;
}

bool WriteNotes(int file)
{
    return WriteWhole(file, &kStateHead, sizeof kStateHead) && WriteWhole(file, &processStatus, sizeof processStatus) &&
           WriteWhole(file, &kValuesHead, sizeof kValuesHead) && WriteWhole(file, values, sizeof values);
}

static Elf64_Ehdr MakeFileHead()
{
    Elf64_Ehdr head{};
    std::memcpy(head.e_ident, ELFMAG, SELFMAG);
    head.e_ident[EI_CLASS] = ELFCLASS64;
    head.e_ident[EI_DATA] = ELFDATA2LSB;
    head.e_ident[EI_VERSION] = EV_CURRENT;
    head.e_type = ET_CORE;
#if defined(__x86_64__)
    head.e_machine = EM_X86_64;
#elif defined(__aarch64__)
    head.e_machine = EM_AARCH64;
#endif
    head.e_version = EV_CURRENT;
    head.e_phoff = head.e_ehsize = sizeof head;
    head.e_phentsize = sizeof(Elf64_Phdr);
    head.e_phnum = static_cast<Elf64_Half>(partCount);
    return head;
}

bool WriteDump(int file, const void* context, pid_t failed)
{
    FindAreas();
    FillNotes(context, failed);
    const Elf64_Ehdr head = MakeFileHead();
    const size_t tableSize = partCount * sizeof(Elf64_Phdr);
    parts[0] = {.p_type = PT_NOTE, .p_offset = sizeof head + tableSize, .p_filesz = kNotesSize, .p_align = 4};
    uint64_t offset = parts[0].p_offset + kNotesSize;
    offset = (offset + kPage - 1) / kPage * kPage;
    for (size_t i = 1; i < partCount; ++i) {
        parts[i].p_offset = offset;
        offset += parts[i].p_filesz;
    }
    bool isWritten =
        WriteWhole(file, &head, sizeof head) && WriteWhole(file, parts.data(), tableSize) && WriteNotes(file);
    for (size_t i = 1; i < partCount && isWritten; ++i)
        isWritten = WriteArea(file, parts[i]);
    return isWritten && ftruncate(file, static_cast<off_t>(offset)) == 0;
}

// --- The copy of the process ----------------------------------------------------------------------------------------

// The copy closes all files, so that the server and the display do not mistake it for the client. It sends the number
// of the failed process, and then waits for the path of the dump or for the end of the connection.
[[noreturn]] void ServeDump(int line, const void* context, pid_t failed)
{
    dup2(line, 0);
    syscall(SYS_close_range, 1u, ~0u, 0u);
    WriteWhole(0, &failed, sizeof failed);
    char path[kLongestPath + 1] = {};
    const ssize_t length = read(0, path, kLongestPath);
    if (length > 0) {
        ucontext_t here;
        if (!context)
            getcontext(&here);
        const int file = OpenPrivateFile(path, O_WRONLY | O_CREAT | O_EXCL);
        const char answer = file >= 0 && WriteDump(file, context ? context : &here, failed);
        [[maybe_unused]] const ssize_t written = write(0, &answer, 1);
    }
    _exit(0);
}

// Returns the folder and creates it if needed.
C_StringU GetDumpFolder()
{
    const C_StringU installation = GetInstallationDirectory();
    const C_StringU folder = installation.Concat(u"\\_ProcDumps\\");
    return !installation.IsEmpty() && MakePrivateFolders(folder) ? folder : GetTempDirectory();
}

// The path of a dump up to its time and process number.
C_StringU MakeDumpStem()
{
    const std::string program = GetProgramPath();
    return GetDumpFolder().Concat(WideFromUtf8(program.substr(program.rfind('/') + 1)).c_str());
}

void AppendDumpName(C_ReportText& path, int process)
{
    SYSTEMTIME now;
    GetSystemTime(&now);
    path.Format("_%04i%02i%02i%02i%02i%02i_%i.dmp", now.wYear, now.wMonth, now.wDay, now.wHour, now.wMinute,
                now.wSecond, process);
}

// Lets the frozen copy at the other end write the dump.
bool HaveDumpWritten(int line, std::string_view realPath)
{
    char isWritten = 0;
    return realPath.size() <= kLongestPath && send(line, realPath.data(), realPath.size(), MSG_NOSIGNAL) > 0 &&
           read(line, &isWritten, 1) == 1 && isWritten;
}

} // namespace

int LeaveFrozenCopy(const void* context)
{
    int line[2];
    if (socketpair(AF_UNIX, SOCK_STREAM, 0, line) != 0)
        return -1;
    // The plain fork takes locks, which a failed thread may hold.
    const pid_t failed = getpid();
    const pid_t copy = _Fork();
    if (copy == 0)
        ServeDump(line[1], context, failed);
    close(line[1]);
    if (copy > 0)
        return line[0];
    close(line[0]);
    return -1;
}

// --- Dumps without a question to the user ---------------------------------------------------------------------------

namespace {

char triggers[1024];
char dumpStem[kLongestPath];
char dumpPath[kLongestPath];

// Searches the stacks for a place, and discards the text that the walk writes.
class C_PlaceFinder : public StackWalker
{
public:
    bool IsFound() const { return mbFound; }

protected:
    void ReportStackHeader(C_ReportText&) override {}
    void ReportStackEntry(const S_StackEntry& entry, C_ReportText& output) override
    {
        output.Clear();
        if (!*entry.symbol.file)
            return;
        const std::string_view function(entry.symbol.function);
        output.Format(":%i", entry.symbol.line);
        for (std::string_view rest(triggers); !rest.empty() && !mbFound;) {
            const std::string_view place = rest.substr(0, rest.find(';'));
            rest.remove_prefix(std::min(place.size() + 1, rest.size()));
            const std::string_view name = place.substr(0, place.rfind(':'));
            const bool isFunction = name == function || name == function.substr(0, function.find('('));
            mbFound = isFunction && place.substr(name.size()) == output.GetView();
        }
    }

private:
    bool mbFound = false;
};

bool IsAwaited(const S_StackStart& start)
{
    for (std::string_view rest(triggers); !rest.empty();
         rest.remove_prefix(std::min(rest.find(';'), rest.size() - 1) + 1))
        if (rest.substr(0, rest.find(';')) == "*")
            return true;
    static char scratch[4096];
    C_ReportText nowhere(scratch);
    C_PlaceFinder finder;
    if (*triggers)
        DumpThreadList(finder, nowhere, start);
    return finder.IsFound();
}

} // namespace

void PrepareAwaitedDump()
{
    constexpr char16_t kTriggers[] = u"10\\MSJEH-MiniDumpException";
    KeepText(triggers, RegReadStringValue(kMachineSettings, kTriggers).ToStringA().GetView());
    if (*triggers)
        KeepText(dumpStem, MapPath(MakeDumpStem().GetView()));
}

void WriteAwaitedDump(const void* context, const S_StackStart& start)
{
    if (!IsAwaited(start))
        return;
    C_ReportText path(dumpPath);
    path.Append(dumpStem);
    AppendDumpName(path, getpid());
    const int line = LeaveFrozenCopy(context);
    pid_t failed;
    if (line < 0 || read(line, &failed, sizeof failed) != sizeof failed || !HaveDumpWritten(line, path.GetView()))
        path.Clear();
    if (line >= 0)
        close(line);
}

const char* GetAwaitedDumpPath()
{
    return dumpPath;
}

// --- Dumps with the user's consent ----------------------------------------------------------------------------------

C_FrozenCopy::C_FrozenCopy(int line)
    : mLine(line)
{
    if (!IsThere())
        return;
    fcntl(mLine, F_SETFD, FD_CLOEXEC); // programs that are started from now on must not keep the connection open
    if (read(mLine, &mProcess, sizeof mProcess) != sizeof mProcess)
        close(std::exchange(mLine, -1));
}

C_FrozenCopy::~C_FrozenCopy()
{
    if (IsThere())
        close(mLine);
}

C_StringU C_FrozenCopy::WriteMiniDump(std::string_view report)
{
    char name[64];
    C_ReportText ending(name);
    AppendDumpName(ending, mProcess);
    const C_StringU path = MakeDumpStem().Concat(C_StringA(ending.GetView()).ToStringU());
    if (!IsThere() || !HaveDumpWritten(mLine, MapPath(path.GetText())))
        return {};
    const C_StringU text = path.Concat(u".txt");
    const int file = OpenPrivateFile(text, O_WRONLY | O_CREAT | O_TRUNC);
    const bool hasText = file >= 0 && WriteWhole(file, report.data(), report.size());
    if (file >= 0)
        close(file);
    return hasText ? text : path;
}

} // namespace client
