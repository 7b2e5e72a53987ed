// Collects the facts for system queries, mostly from files of the kernel and of the distribution.

#include "services/system_queries.h"

#include "services/system_information.h"

#include "platform/print/printers.h"
#include "platform/system/clock.h"
#include "platform/system/formatting.h"
#include "platform/system/machine.h"
#include "platform/system/paths.h"
#include "platform/system/text.h"

#include <fstream>
#include <map>
#include <sys/statvfs.h>
#include <sys/utsname.h>
#include <unistd.h>
#include <utility>

namespace client {

namespace {

std::u16string FirstLineOf(const char* path)
{
    std::ifstream file(path);
    std::string line;
    std::getline(file, line);
    return WideFromUtf8(line);
}

// Reads lines like NAME="value".
std::map<std::string, std::string> ReadRelease()
{
    std::map<std::string, std::string> values;
    std::ifstream file("/etc/os-release");
    for (std::string line; std::getline(file, line);) {
        const size_t equals = line.find('=');
        if (equals == line.npos)
            continue;
        std::string value = line.substr(equals + 1);
        if (value.size() >= 2 && value.front() == '"' && value.back() == '"')
            value = value.substr(1, value.size() - 2);
        values[line.substr(0, equals)] = value;
    }
    return values;
}

std::u16string Number(uint64_t value)
{
    return WideFromUtf8(std::to_string(value));
}

// Example: "20240305151000.000000+060": local time, and minutes east of UTC.
std::u16string TimeText(int64_t unixTime)
{
    const std::tm calendar = LocalCalendar(unixTime);
    return FormatTime(u"%Y%m%d%H%M%S.000000", calendar) + Format(u"%+04d", static_cast<int>(calendar.tm_gmtoff / 60));
}

std::vector<SystemObjectFacts> DescribeComputer()
{
    std::u16string host = FirstLineOf("/proc/sys/kernel/hostname");
    std::u16string domain;
    if (const size_t point = host.find(u'.'); point != host.npos) {
        domain = host.substr(point + 1);
        host.resize(point);
    }
    MEMORYSTATUSEX memory;
    GlobalMemoryStatusEx(&memory);
    return {{
        {u"Domain", domain},
        {u"Manufacturer", FirstLineOf("/sys/class/dmi/id/sys_vendor")},
        {u"Model", FirstLineOf("/sys/class/dmi/id/product_name")},
        {u"Name", host},
        {u"NumberOfLogicalProcessors", Number(GetProcessorCount())},
        {u"SystemType", u"x64-based PC"},
        {u"TotalPhysicalMemory", Number(memory.ullTotalPhys)},
        {u"UserName", AccountName()},
    }};
}

std::vector<SystemObjectFacts> DescribeSystem()
{
    std::map<std::string, std::string> release = ReadRelease();
    utsname kernel{};
    uname(&kernel);
    MEMORYSTATUSEX memory;
    GlobalMemoryStatusEx(&memory);
    timespec running{};
    clock_gettime(CLOCK_BOOTTIME, &running);
    constexpr uint64_t kKilobyte = 1024;
    return {{
        {u"BuildNumber", WideFromUtf8(kernel.release)},
        {u"Caption", WideFromUtf8(release["PRETTY_NAME"])},
        {u"CSName", WideFromUtf8(kernel.nodename)},
        {u"FreePhysicalMemory", Number(memory.ullAvailPhys / kKilobyte)},
        {u"LastBootUpTime", TimeText(UnixTime() - running.tv_sec)},
        {u"LocalDateTime", TimeText(UnixTime())},
        {u"Manufacturer", WideFromUtf8(release["NAME"])},
        {u"OSArchitecture", u"64-bit"},
        {u"TotalVisibleMemorySize", Number(memory.ullTotalPhys / kKilobyte)},
        {u"Version", WideFromUtf8(release["VERSION_ID"])},
    }};
}

// Finds input devices that the kernel treats as keyboards and that have letters; power buttons have none. The file has
// a paragraph for each device:
//     I: Bus=0003 Vendor=046d Product=c31c Version=0110
//     N: Name="Logitech USB Keyboard"
//     H: Handlers=sysrq kbd event3 leds
//     B: KEY=1000000000007 ff9f207ac14057ff febeffdfffefffff fffffffffffffffe
std::vector<SystemObjectFacts> DescribeKeyboards()
{
    std::vector<SystemObjectFacts> keyboards;
    std::ifstream file("/proc/bus/input/devices");
    unsigned bus = 0, vendor = 0, product = 0;
    std::string name;
    bool isKeyboard = false;
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with("I: ")) {
            isKeyboard = false;
            sscanf(line.c_str(), "I: Bus=%x Vendor=%x Product=%x", &bus, &vendor, &product);
        } else if (line.starts_with("N: Name=")) {
            name = line.substr(9, line.size() - 10);
        } else if (line.starts_with("H: ")) {
            isKeyboard = line.find(" kbd") != line.npos || line.find("=kbd") != line.npos;
        } else if (line.starts_with("B: KEY=") && isKeyboard) {
            // The last number has a bit for each of the keys 0 to 63. Q to P are the keys 16 to 25.
            constexpr uint64_t kTopRow = 0x3FF0000;
            const uint64_t keys = strtoull(line.c_str() + line.find_last_of(" =") + 1, nullptr, 16);
            if ((keys & kTopRow) != kTopRow)
                continue;
            constexpr unsigned kUsb = 3;
            const std::u16string id = bus == kUsb ? Format(u"USB\\VID_%04X&PID_%04X", vendor, product)
                                                  : Format(u"HID\\BUS_%04X&DEV_%04X", bus, product);
            keyboards.push_back({{u"Description", WideFromUtf8(name)}, {u"DeviceID", id}});
        }
    }
    return keyboards;
}

// --- Hardware -------------------------------------------------------------------------------------------------------

// Returns one entry per processor chip. The kernel lists each thread of a chip as a paragraph.
std::vector<SystemObjectFacts> DescribeProcessors()
{
    std::map<std::string, std::map<std::string, std::string>> processors;
    std::map<std::string, std::string> thread;
    std::ifstream file("/proc/cpuinfo");
    for (std::string line; std::getline(file, line);) {
        const size_t colon = line.find(':');
        if (colon != line.npos)
            thread[line.substr(0, line.find_last_not_of(" \t", colon - 1) + 1)] =
                line.substr(std::min(colon + 2, line.size()));
        else
            processors.emplace(thread["physical id"], std::exchange(thread, {}));
    }
    std::vector<SystemObjectFacts> facts;
    for (auto& [id, values] : processors) {
        const std::string speed = values["cpu MHz"];
        facts.push_back({
            {u"AddressWidth", u"64"},
            {u"DeviceID", u"CPU" + Number(facts.size())},
            {u"Manufacturer", WideFromUtf8(values["vendor_id"])},
            {u"MaxClockSpeed", WideFromUtf8(speed.substr(0, speed.find('.')))},
            {u"Name", WideFromUtf8(values["model name"])},
            {u"NumberOfCores", WideFromUtf8(values["cpu cores"])},
            {u"NumberOfLogicalProcessors", WideFromUtf8(values["siblings"])},
        });
    }
    return facts;
}

std::vector<SystemObjectFacts> DescribeFirmware()
{
    return {{
        {u"Manufacturer", FirstLineOf("/sys/class/dmi/id/bios_vendor")},
        {u"Name", FirstLineOf("/sys/class/dmi/id/bios_version")},
        {u"SMBIOSBIOSVersion", FirstLineOf("/sys/class/dmi/id/bios_version")},
    }};
}

std::vector<SystemObjectFacts> DescribeDrives()
{
    std::vector<SystemObjectFacts> facts;
    for (char letter = 'A'; letter <= 'Z'; ++letter) {
        struct statvfs space = {};
        if (!(GetLogicalDrives() >> (letter - 'A') & 1) || statvfs(DriveFolder(letter).c_str(), &space) != 0)
            continue;
        const std::u16string name = {static_cast<char16_t>(letter), u':'};
        facts.push_back({
            {u"DeviceID", name},
            {u"DriveType", Number(GetDriveType((name + u"\\").c_str()))},
            {u"FreeSpace", Number(uint64_t{space.f_bavail} * space.f_frsize)},
            {u"Name", name},
            {u"Size", Number(uint64_t{space.f_blocks} * space.f_frsize)},
        });
    }
    return facts;
}

std::vector<SystemObjectFacts> DescribePrinters()
{
    std::vector<SystemObjectFacts> facts;
    for (const Printer& printer : Printers()) {
        facts.push_back({
            {u"Default", printer.isDefault ? u"True" : u"False"},
            {u"DeviceID", printer.name},
            {u"HorizontalResolution", printer.dotsPerInch ? Number(static_cast<uint64_t>(printer.dotsPerInch)) : u""},
            {u"Name", printer.name},
        });
    }
    return facts;
}

constexpr struct
{
    const char16_t* name;
    std::vector<SystemObjectFacts> (*describe)();
} kClasses[] = {
    {u"Win32_ComputerSystem", DescribeComputer}, {u"Win32_OperatingSystem", DescribeSystem},
    {u"Win32_Keyboard", DescribeKeyboards},      {u"Win32_Processor", DescribeProcessors},
    {u"Win32_BIOS", DescribeFirmware},           {u"Win32_LogicalDisk", DescribeDrives},
    {u"Win32_Printer", DescribePrinters},
};

} // namespace

std::optional<std::vector<SystemObjectFacts>> QuerySystemClass(const C_StringU& name)
{
    for (const auto& [known, describe] : kClasses) {
        if (name.CompareNoCase(known) == 0)
            return describe();
    }
    return std::nullopt;
}

} // namespace client
