// Growable lists of strings and multi-strings, with splitting one text into entries and joining them again.
#pragma once

#include "base/multi_string.h"

#include <vector>

namespace client {

template <class String> class T_StringList
{
public:
    using Char = typename String::Character;

    int32_t GetCount() const { return static_cast<int32_t>(mEntries.size()); }
    bool IsEmpty() const { return mEntries.empty(); }
    const String& operator[](int32_t index) const { return mEntries[static_cast<size_t>(index)]; }
    String& operator[](int32_t index) { return mEntries[static_cast<size_t>(index)]; }
    auto begin() const { return mEntries.begin(); }
    auto end() const { return mEntries.end(); }

    void Add(const String& string) { mEntries.push_back(string); }

    // Any other index appends.
    void InsertAt(int32_t index, const String& string)
    {
        const bool inside = index >= 0 && index < GetCount();
        mEntries.insert(inside ? mEntries.begin() + index : mEntries.end(), string);
    }

    void InsertAfterFirst(const String& string) { InsertAt(1, string); }

    int32_t RemoveAt(int32_t index)
    {
        if (index >= 0 && index < GetCount())
            mEntries.erase(mEntries.begin() + index);
        return GetCount();
    }

    void RemoveAll() { mEntries.clear(); }
    void Copy(const T_StringList& other) { mEntries = other.mEntries; }

    int32_t IndexOfNoCase(const String& string) const
    {
        return IndexWhere([&](const String& entry) { return entry.CompareNoCase(string) == 0; });
    }

    int32_t IndexOfExact(const String& string) const
    {
        return IndexWhere([&](const String& entry) { return entry.Compare(string) == 0; });
    }

    void RemoveBlankEntries() { std::erase_if(mEntries, IsBlank); }

    void TrimTrailingBlankEntries()
    {
        while (!mEntries.empty() && IsBlank(mEntries.back()))
            mEntries.pop_back();
    }

    String Join(const Char* separator) const
    {
        String result;
        for (int32_t i = 0; i < GetCount(); ++i) {
            if (i > 0)
                result.AppendText(separator);
            result.Append(mEntries[static_cast<size_t>(i)]);
        }
        return result;
    }

    // Every entry is followed by a semicolon, the last one too.
    String JoinSemicolon() const
    {
        String result;
        for (const String& entry : mEntries) {
            result.Append(entry);
            result.AppendChar(Char(';'));
        }
        return result;
    }

    String JoinLines() const
    {
        constexpr Char kLineFeed[] = {'\n', 0};
        return Join(kLineFeed);
    }

    // Any character of the set separates. All splits empty the list first.

    // Only pieces that are not empty.
    void Split(const String& text, const Char* separators) { SplitInto(text, separators, Pieces::NotEmpty); }
    // Empty pieces too, but none behind a last separator.
    void SplitTokens(const String& text, const Char* separators) { SplitInto(text, separators, Pieces::Ended); }
    // Every piece.
    void SplitAll(const String& text, const Char* separators) { SplitInto(text, separators, Pieces::All); }
    // Narrow lists keep empty lines; UTF-16 lists keep only those at the start.
    void SplitLines(const String& text);

private:
    enum class Pieces { NotEmpty, Ended, All };

    template <class Test> int32_t IndexWhere(Test test) const
    {
        const auto found = std::find_if(mEntries.begin(), mEntries.end(), test);
        return found == mEntries.end() ? -1 : static_cast<int32_t>(found - mEntries.begin());
    }

    static bool IsBlank(const String& entry)
    {
        constexpr Char kBlank[] = {' ', 0};
        return entry.GetView().find_first_not_of(kBlank) == String::View::npos;
    }

    void SplitInto(const String& text, const Char* separators, Pieces wanted)
    {
        using View = typename String::View;
        const String keep = text; // the text may be an entry of this list
        mEntries.clear();
        View rest = keep.GetView();
        if (rest.empty())
            return;
        while (true) {
            const size_t end = rest.find_first_of(separators);
            const View piece = rest.substr(0, end);
            const bool isLast = end == View::npos;
            const bool counts = !piece.empty() || wanted == Pieces::All || (wanted == Pieces::Ended && !isLast);
            if (counts)
                mEntries.push_back(String(piece));
            if (isLast)
                return;
            rest.remove_prefix(end + 1);
        }
    }

    std::vector<String> mEntries;
};

using C_StringList = T_StringList<C_StringU>;
using C_StringListA = T_StringList<C_StringA>;

struct S_StringPair
{
    C_StringA first;
    C_StringA second;
};

template <class String> void T_StringList<String>::SplitLines(const String& text)
{
    constexpr Char kLineFeed[] = {'\n', 0};
    if constexpr (sizeof(Char) == 1) {
        SplitAll(text, kLineFeed);
    } else {
        const auto view = text.GetView();
        const size_t leading = std::min(view.find_first_not_of(u'\n'), view.size());
        Split(text, kLineFeed);
        mEntries.insert(mEntries.begin(), leading, String());
    }
}

class C_MultiStringList
{
public:
    int32_t GetCount() const { return static_cast<int32_t>(mEntries.size()); }
    const C_MultiString& operator[](int32_t index) const { return mEntries[static_cast<size_t>(index)]; }
    C_MultiString& operator[](int32_t index) { return mEntries[static_cast<size_t>(index)]; }
    auto begin() const { return mEntries.begin(); }
    auto end() const { return mEntries.end(); }

    void Add(const C_MultiString& string) { mEntries.push_back(string); }
    void RemoveAll() { mEntries.clear(); }
    void Copy(const C_MultiStringList& other) { mEntries = other.mEntries; }

    // UTF-16 when any entry is.
    C_MultiString JoinLines() const;
    void SplitLines(const C_MultiString& text);
    void SplitLinesSkipEmpty(const C_MultiString& text);

private:
    void SplitInto(const C_MultiString& text, bool withEmpty);

    std::vector<C_MultiString> mEntries;
};

} // namespace client
