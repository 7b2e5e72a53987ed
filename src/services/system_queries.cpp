/*
 * Turns requests for classes of system objects into one XML text. QuerySystemInfoXml splits the
 * request, then has a C_WMI object write one element for each class and, if asked, a dump of
 * registry keys. The object opens the root element when it is made and closes it in Finish, so
 * everything else must be written in between. GetOSCaption and GetOSArchitectureText skip the XML
 * and pick a single fact from the first object of a class.
 */
#include "services/system_queries.h"

#include "base/process/registry_access.h"
#include "base/xml/xml_string.h"

#include <algorithm>

namespace client {

namespace {

// The first fact with exactly this name counts. A missing fact gives an empty text, which callers
// cannot tell from a fact that is empty.
C_StringU FindFact(const SystemObjectFacts& facts, std::u16string_view name)
{
    const auto found = std::ranges::find(facts, name, [](const auto& fact) { return std::u16string_view(fact.first); });
    return found == facts.end() ? C_StringU() : C_StringU(std::u16string_view(found->second));
}

// Builds the answer as it goes: the constructor writes the declaration and the opening root tag,
// and mQueried remembers which classes have been written.
class C_WMI : public C_XmlString
{
public:
    C_WMI()
    {
        C_StringU host;
        // The objects are copied into a variable so that they outlive the loop. The result is
        // dereferenced untested, so QuerySystemClass must know this class.
        const std::vector<SystemObjectFacts> computers = *QuerySystemClass(u"Win32_ComputerSystem");
        for (const SystemObjectFacts& computer : computers)
            host = FindFact(computer, u"Name").ConcatChar(u'.').Concat(FindFact(computer, u"Domain"));
        C_StringA lower = host.ToStringA();
        lower.MakeLower();
        Write(u"<?xml version=\"1.0\" encoding=\"utf-8\"?>\r");
        Open(u"QuarnAnalyzer", u"HostName", lower.ToStringU());
        WriteChar(u'\r');
    }

    void QueryClass(const C_StringU& name, const C_StringList& properties)
    {
        // A class that is named twice, even in different case, is answered only once.
        if (mQueried.IndexOfNoCaseU(name) >= 0)
            return;
        mQueried.Add(name);
        const auto things = QuerySystemClass(name);
        WriteStartTag(GetTagName(name).GetView());
        WriteChar(u'\r');
        // An unknown class still gets its element, with a message in place of entries. The loop
        // below then runs over an empty list.
        if (!things)
            WriteMultiString(name.Concat(u" : query not supported"));
        for (const SystemObjectFacts& thing : things.value_or(std::vector<SystemObjectFacts>())) {
            Write(u"<Entry>\r");
            for (const auto& [property, value] : thing) {
                const C_StringU known{std::u16string_view(property)};
                // An empty list of properties lets all of them through. Properties without a value
                // are left out in either case.
                if (value.empty() || (!properties.IsEmpty() && properties.IndexOfNoCaseU(known) < 0))
                    continue;
                WriteElementU(property, C_StringU(std::u16string_view(value)), true);
                WriteChar(u'\r');
            }
            Write(u"</Entry>\r");
        }
        WriteEndTag(GetTagName(name).GetView());
        if (!things)
            WriteChar(u'\r');
    }

    void DumpProductRegistry()
    {
        constexpr char16_t kDump[] = u"Registry_Software_Quarn.";
        WriteStartTag(kDump);
        for (const char16_t* root : {u"HKEY_LOCAL_MACHINE", u"HKEY_CURRENT_USER"}) {
            const C_StringU path = C_StringU(root).Concat(u"\\Software\\Quarn.\\");
            Open(u"Root", u"Name", path);
            // WriteKey takes over the handle and closes it. If the key cannot be opened, it writes
            // nothing and the Root element stays empty.
            WriteKey(OpenRegistryKeyPath(path, KEY_READ));
            WriteEndTag(u"Root");
        }
        WriteEndTag(kDump);
    }

    // Must be the last call, since it closes the root element.
    C_StringU Finish()
    {
        WriteEndTag(u"QuarnAnalyzer");
        return GetString();
    }

private:
    void Open(const char16_t* tag, const char16_t* attribute, const C_StringU& value)
    {
        C_StringList attributes;
        attributes.Add(attribute);
        attributes.Add(value);
        WriteStartTagWithAttributes(tag, attributes);
    }

    // Class names come from the server and may contain characters that are not allowed in a tag.
    static C_StringU GetTagName(const C_StringU& name)
    {
        C_StringU tag;
        for (const char16_t c : name.GetView()) {
            const bool isLetter = (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z') || c == u'_' || c >= 0xC0;
            const bool mayFollow = (c >= u'0' && c <= u'9') || c == u'-' || c == u'.';
            // Digits, hyphens and dots may not begin a tag, so they count only once something
            // precedes them. "2nd Disk" becomes "_nd_Disk".
            tag.AppendChar(isLetter || (mayFollow && !tag.IsEmpty()) ? c : u'_');
        }
        return tag;
    }

    // Writes all subkeys, then the values, and closes the key.
    void WriteKey(HKEY key)
    {
        if (!key)
            return;
        // Each level of subkeys has its own buffer, so the recursion below cannot overwrite a name
        // that is still in use.
        WCHAR name[1024];
        for (DWORD i = 0; RegEnumKey(key, i, name, static_cast<DWORD>(std::size(name))) == 0; ++i) {
            HKEY subkey = 0;
            // A subkey that cannot be opened is left out, and the enumeration goes on with the
            // next.
            if (RegOpenKeyEx(key, name, 0, KEY_READ, &subkey) != 0)
                continue;
            Open(u"Folder", u"Name", name);
            WriteKey(subkey);
            WriteEndTag(u"Folder");
        }
        DWORD size = static_cast<DWORD>(std::size(name));
        for (DWORD i = 0; RegEnumValue(key, i, name, &size, nullptr, nullptr, nullptr, nullptr) == 0; ++i) {
            // RegEnumValue has replaced the size by the length of the name it found. It must be
            // reset before the next call, or a longer name would not fit and would end the loop.
            // This stands before the continue so that skipped values reset it too.
            size = static_cast<DWORD>(std::size(name));
            const std::optional<C_StringU> text = GetValueText(key, name);
            if (!text)
                continue;
            // The default value of a key has an empty name.
            Open(u"Key", u"Name", *name ? name : u"Standard");
            WriteMultiString(*text);
            WriteEndTag(u"Key");
        }
        RegCloseKey(key);
    }

    // Empty for values that are neither text nor number. Nothing for a value that is too long to be a setting.
    static std::optional<C_StringU> GetValueText(HKEY key, const WCHAR* name)
    {
        WCHAR data[257] = {};
        // The size leaves out the last of the 257 characters. As the array starts as zeros, the
        // text is terminated even when the stored one is not. Data above 512 bytes makes the query
        // fail, and the value is left out.
        DWORD size = sizeof data - sizeof *data, type = 0;
        if (RegQueryValueEx(key, name, nullptr, &type, reinterpret_cast<BYTE*>(data), &size) != 0)
            return std::nullopt;
        C_StringU text;
        if (type == REG_SZ) {
            text = data;
        } else if (type == REG_DWORD && size == sizeof(int32_t)) {
            int32_t number = 0;
            // The bytes are copied into a real integer, not read through a cast pointer. The
            // number is signed: 0xFFFFFFFF shows as -1.
            std::copy_n(reinterpret_cast<const BYTE*>(data), size, reinterpret_cast<BYTE*>(&number));
            text.Format(u"%i", number);
        }
        return text;
    }

    C_StringList mQueried;
};

} // namespace

C_StringU QuerySystemInfoXml(const C_StringU& request, const C_StringU& properties)
{
    constexpr char16_t kPrefix[] = u"WMI:";
    C_StringList classes, wanted;
    // The size of kPrefix includes the closing zero, so 5 - 1 = 4 characters are cut off and
    // "WMI:Win32_Keyboard" leaves "Win32_Keyboard".
    classes.SplitU(request.StartsWith(kPrefix) ? request.Mid(std::size(kPrefix) - 1) : request, u",;:");
    wanted.SplitU(properties, u", ");
    C_WMI answer;
    for (const C_StringU& name : classes)
        answer.QueryClass(name, wanted);
    // This name has also gone through QueryClass like the others. The dump comes in addition.
    if (classes.IndexOfNoCaseU(u"Quarn_Registry") >= 0)
        answer.DumpProductRegistry();
    return answer.Finish();
}

C_StringU GetOSCaption()
{
    // Needs the class to be known and to have at least one object, as neither is tested.
    return FindFact(QuerySystemClass(u"Win32_OperatingSystem")->front(), u"Caption");
}

C_StringA GetOSArchitectureText()
{
    return FindFact(QuerySystemClass(u"Win32_OperatingSystem")->front(), u"OSArchitecture").ToStringA();
}

} // namespace client
