// Lets the server read and change the registry of this machine. Keys are full paths, "HKEY_CURRENT_USER\Software\T",
// which may begin with the wanted view, "[CLIENT:64KEY]". A command that fails is answered with 0, -1 or no data.

#include "services/services.h"

#include "base/process/registry_access.h"
#include "base/records/buffer.h"
#include "base/text/server_texts.h"
#include "comm/commands.h"
#include "diagnostics/command_trace.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

namespace client {

namespace {

// --- Paths ----------------------------------------------------------------------------------------------------------

struct S_KeyPath
{
    C_StringU text;
    HKEY root = 0;
    C_StringList keys; // below the root
    DWORD view = 0;
};

DWORD AccessBits(RegistryView view)
{
    switch (view) {
    case RegistryView::Bits32: return KEY_WOW64_32KEY;
    case RegistryView::Bits64: return KEY_WOW64_64KEY;
    case RegistryView::Default: break;
    }
    return 0;
}

S_KeyPath ParseKeyPath(C_MultiString text)
{
    // The server's prefixes are for scripts that run on both sides; here they mean the same as the client's.
    RegistryView view;
    ParseSideKeyPrefix(text, &view);
    S_KeyPath path;
    path.text = text.GetU();
    path.view = AccessBits(view);
    path.keys.SplitU(path.text, u"\\");
    if (!path.keys.IsEmpty()) {
        path.root = GetRootKeyFromName(path.keys[0]);
        path.keys.RemoveAt(0);
    }
    return path;
}

class C_OpenKey
{
public:
    enum class E_Missing { Fails, IsMade }; // IsMade: with all missing levels

    C_OpenKey(const S_KeyPath& path, DWORD access, E_Missing missing = E_Missing::Fails)
    {
        const C_StringU keys = path.keys.JoinU(u"\\");
        if (!path.root || (missing == E_Missing::IsMade && keys.IsEmpty()))
            return;
        if (missing == E_Missing::IsMade)
            RegCreateKeyEx(path.root, keys.GetText(), 0, nullptr, 0, access | path.view, nullptr, &mKey, nullptr);
        else
            RegOpenKeyEx(path.root, keys.GetText(), 0, access | path.view, &mKey);
    }
    ~C_OpenKey()
    {
        if (mKey)
            RegCloseKey(mKey);
    }
    C_OpenKey(const C_OpenKey&) = delete;
    C_OpenKey& operator=(const C_OpenKey&) = delete;

    operator HKEY() const { return mKey; } // 0: the key could not be opened

private:
    HKEY mKey = 0;
};

// --- Values ---------------------------------------------------------------------------------------------------------

constexpr struct
{
    const char* name;
    DWORD type;
} kTypes[] = {
    {"Binary", REG_BINARY}, {"Number", REG_DWORD},           {"Number64", REG_QWORD},
    {"String", REG_SZ},     {"ExpandString", REG_EXPAND_SZ},
};

std::optional<DWORD> GetValueType(HKEY key, const C_StringU& name)
{
    DWORD type = 0;
    return RegQueryValueEx(key, name.GetText(), nullptr, &type, nullptr, nullptr) == 0 ? std::optional(type)
                                                                                       : std::nullopt;
}

bool SetValue(HKEY key, const C_StringU& name, DWORD type, const void* data, int64_t size)
{
    return RegSetValueEx(key, name.GetText(), 0, type, static_cast<const BYTE*>(data), static_cast<DWORD>(size)) == 0;
}

// Numbers out of range become the nearest possible one. A negative number keeps its lower 32 bits in a 32-bit value.
int64_t ToInteger(double value)
{
    constexpr double kLimit = 9223372036854775808.0;
    if (std::isnan(value))
        return 0;
    if (value >= kLimit)
        return INT64_MAX;
    return value < -kLimit ? INT64_MIN : static_cast<int64_t>(value);
}

void WriteValue(HKEY key, const C_StringU& name, C_Buffer& answer)
{
    constexpr int32_t kNone = -1;
    DWORD type = 0, size = 0;
    if (!key || RegQueryValueEx(key, name.GetText(), nullptr, &type, nullptr, &size) != 0) {
        answer.WriteInt32(kNone);
        return;
    }
    std::vector<BYTE> data(size + 2);
    if (RegQueryValueEx(key, name.GetText(), nullptr, &type, data.data(), &size) != 0)
        return;
    const auto writeNumber = [&](auto value, auto write) {
        const bool fits = size == sizeof value;
        answer.WriteInt32(fits ? static_cast<int32_t>(type) : kNone);
        if (fits) {
            std::memcpy(&value, data.data(), sizeof value);
            write(value);
        }
    };
    switch (type) {
    case REG_SZ:
    case REG_EXPAND_SZ:
        answer.WriteInt32(static_cast<int32_t>(type));
        answer.WriteStringU(C_StringU(reinterpret_cast<const char16_t*>(data.data()), static_cast<int32_t>(size / 2)));
        break;
    case REG_BINARY:
        answer.WriteInt32(REG_BINARY);
        answer.WriteInt32(static_cast<int32_t>(size));
        answer.WriteBytes(data.data(), size);
        break;
    case REG_DWORD: writeNumber(int32_t{}, [&answer](int32_t value) { answer.WriteInt32(value); }); break;
    case REG_QWORD:
        writeNumber(int64_t{}, [&answer](int64_t value) { answer.WriteDouble(static_cast<double>(value)); });
        break;
    default: break;
    }
}

// A value that the server wants to store. The server may offer it in several forms.
struct S_NewValue
{
    std::optional<C_StringA> bytes;
    std::optional<double> number;
    std::optional<C_StringU> text;
};

S_NewValue ReadNewValue(C_Buffer& reader)
{
    enum { kBinary = 1, kNumber, kString, kNumberAndString };
    const int32_t kind = reader.ReadInt32Or(-1);
    S_NewValue value;
    if (kind == kBinary) {
        value.bytes.emplace();
        reader.ReadBlobA(*value.bytes);
    }
    if (kind == kNumber || kind == kNumberAndString) {
        value.number = 0;
        reader.ReadDouble(*value.number);
    }
    if (kind == kString || kind == kNumberAndString) {
        value.text.emplace();
        reader.ReadMultiStringU(*value.text);
    }
    return value;
}

// An existing value keeps its type.
bool StoreValue(HKEY key, const C_StringU& name, const S_NewValue& value)
{
    const std::optional<DWORD> type = GetValueType(key, name);
    if (value.bytes && type.value_or(REG_BINARY) == REG_BINARY)
        return SetValue(key, name, REG_BINARY, value.bytes->GetDataBytes(), value.bytes->GetByteLength());
    if (value.number && (type.value_or(REG_DWORD) == REG_DWORD || type == REG_QWORD)) {
        const int64_t number = ToInteger(*value.number);
        return SetValue(key, name, type.value_or(REG_DWORD), &number, type == REG_QWORD ? 8 : 4);
    }
    if (value.text) {
        const DWORD fresh = value.text->FindChar(u'%') >= 0 ? REG_EXPAND_SZ : REG_SZ;
        const DWORD wanted = type.value_or(fresh);
        if (wanted == REG_SZ || wanted == REG_EXPAND_SZ)
            return SetValue(key, name, wanted, value.text->GetText(), (value.text->GetLength() + int64_t{1}) * 2);
    }
    return false;
}

// --- Commands -------------------------------------------------------------------------------------------------------

S_KeyPath ReadKeyPath(C_Buffer& reader)
{
    C_StringU text;
    reader.ReadMultiStringU(text);
    S_KeyPath path = ParseKeyPath(text);
    TraceCommand("   '%s'", path.text);
    return path;
}

struct S_ValuePath
{
    S_KeyPath key;
    C_StringU name;
};

S_ValuePath ReadValuePath(C_Buffer& reader)
{
    C_StringU text, name;
    reader.ReadMultiStringU(text);
    reader.ReadMultiStringU(name);
    S_ValuePath value{ParseKeyPath(text), name};
    TraceCommand("   '%s', '%s'", value.key.text, name);
    return value;
}

void OnCreateValue(C_ServerCommand& command)
{
    const auto [path, name] = ReadValuePath(command.reader);
    C_StringA typeName;
    command.reader.ReadStringA(typeName);
    const auto* const type = std::ranges::find_if(
        kTypes, [&typeName](const auto& entry) { return typeName.CompareNoCase(entry.name) == 0; });
    if (type == std::end(kTypes)) {
        command.Answer(0);
        return;
    }
    constexpr int32_t kZero = 0; // the initial value of numbers; all other types begin empty
    const C_OpenKey key(path, KEY_SET_VALUE, C_OpenKey::E_Missing::IsMade);
    command.Answer(key && SetValue(key, name, type->type, &kZero, type->type == REG_DWORD ? sizeof kZero : 0));
}

void OnCreateKey(C_ServerCommand& command)
{
    const C_OpenKey key(ReadKeyPath(command.reader), KEY_READ, C_OpenKey::E_Missing::IsMade);
    command.Answer(key != 0);
}

void OnDeleteValue(C_ServerCommand& command)
{
    const auto [path, name] = ReadValuePath(command.reader);
    const C_OpenKey key(path, KEY_SET_VALUE);
    command.Answer(key && RegDeleteValue(key, name.GetText()) == 0);
}

// A key with subkeys is not deleted.
void OnDeleteKey(C_ServerCommand& command)
{
    S_KeyPath path = ReadKeyPath(command.reader);
    if (path.keys.IsEmpty()) {
        command.Answer(0);
        return;
    }
    const int32_t last = path.keys.GetCount() - 1;
    const C_StringU name = path.keys[last];
    path.keys.RemoveAt(last);
    const C_OpenKey parent(path, KEY_ALL_ACCESS);
    command.Answer(parent && RegDeleteKey(parent, name.GetText()) == 0);
}

template <class Next> void AnswerNames(C_ServerCommand& command, DWORD access, Next next)
{
    const C_OpenKey key(ReadKeyPath(command.reader), access);
    C_StringList names;
    WCHAR name[261];
    for (DWORD index = 0; key && next(key, index, name, static_cast<DWORD>(std::size(name))) == 0; ++index)
        names.Add(C_StringU(name));
    C_Buffer answer;
    answer.WriteStringArrayU(names);
    command.Answer(answer);
}

void OnGetNames(C_ServerCommand& command)
{
    AnswerNames(command, KEY_QUERY_VALUE, [](HKEY key, DWORD index, WCHAR* name, DWORD size) {
        return RegEnumValue(key, index, name, &size, nullptr, nullptr, nullptr, nullptr);
    });
}

void OnGetKeys(C_ServerCommand& command)
{
    AnswerNames(command, KEY_ENUMERATE_SUB_KEYS,
                [](HKEY key, DWORD index, WCHAR* name, DWORD size) { return RegEnumKey(key, index, name, size); });
}

void OnGetType(C_ServerCommand& command)
{
    const auto [path, name] = ReadValuePath(command.reader);
    const C_OpenKey key(path, KEY_QUERY_VALUE);
    const std::optional<DWORD> type = key ? GetValueType(key, name) : std::nullopt;
    C_Buffer answer;
    if (type) {
        const auto* const known = std::ranges::find(kTypes, *type, [](const auto& entry) { return entry.type; });
        answer.WriteMultiString(known == std::end(kTypes) ? C_MultiString()
                                                          : C_MultiString(C_StringA(known->name).ToStringU()));
    }
    command.Answer(answer);
}

void OnGetValue(C_ServerCommand& command)
{
    const auto [path, name] = ReadValuePath(command.reader);
    const C_OpenKey key(path, KEY_QUERY_VALUE);
    C_Buffer answer;
    WriteValue(key, name, answer);
    command.Answer(answer);
}

// Creates a missing value, but no missing key.
void OnSetValue(C_ServerCommand& command)
{
    const auto [path, name] = ReadValuePath(command.reader);
    const C_OpenKey key(path, KEY_QUERY_VALUE | KEY_SET_VALUE);
    const S_NewValue value = ReadNewValue(command.reader);
    command.Answer(key && StoreValue(key, name, value));
}

using E = S_CommandEntry;
constexpr E kCommands[] = {
    {COM_OOB_Reg_CreateName, E::kRequest, OnCreateValue}, {COM_OOB_Reg_CreateSubkey, E::kRequest, OnCreateKey},
    {COM_OOB_Reg_DeleteName, E::kRequest, OnDeleteValue}, {COM_OOB_Reg_DeleteSukey, E::kRequest, OnDeleteKey},
    {COM_OOB_Reg_GetNames, E::kRequest, OnGetNames},      {COM_OOB_Reg_GetSubkeys, E::kRequest, OnGetKeys},
    {COM_OOB_Reg_GetType, E::kRequest, OnGetType},        {COM_OOB_Reg_GetValue, E::kRequest, OnGetValue},
    {COM_OOB_Reg_SetValue, E::kRequest, OnSetValue},
};

} // namespace

std::span<const S_CommandEntry> GetRegistryCommands()
{
    return kCommands;
}

} // namespace client
