// Growable lists of strings and multi-strings, which can split a text into entries and join them again.
#pragma once

#include "base/text/multi_string.h"

#include <vector>

namespace client {

// The common part of the lists of narrow and of UTF-16 strings.
template <class String> class T_StringList
{
public:
    int32_t GetCount() const { return static_cast<int32_t>(mEntries.size()); }
    bool IsEmpty() const { return mEntries.empty(); }
    const String& operator[](int32_t index) const { return mEntries[static_cast<size_t>(index)]; }
    String& operator[](int32_t index) { return mEntries[static_cast<size_t>(index)]; }
    auto begin() const { return mEntries.begin(); }
    auto end() const { return mEntries.end(); }

    void Add(const String& string) { mEntries.push_back(string); }

    // An index outside the list appends.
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

protected:
    using Char = typename String::Character;
    // Which pieces a split keeps: those with characters; all except an empty one behind the last separator; all.
    enum class Pieces { NotEmpty, Ended, All };

    template <class Test> int32_t IndexWhere(Test test) const
    {
        const auto found = std::find_if(mEntries.begin(), mEntries.end(), test);
        return found == mEntries.end() ? -1 : static_cast<int32_t>(found - mEntries.begin());
    }

    String Join(const Char* separator) const
    {
        String result;
        for (int32_t i = 0; i < GetCount(); ++i) {
            if (i > 0)
                result.AppendText(separator);
            result.Append((*this)[i]);
        }
        return result;
    }

    void Split(const String& text, const Char* separators, Pieces wanted)
    {
        using View = typename String::View;
        const String keep = text; // `text` may be an entry of this list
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

// All split operations empty the list first. Each character of `separators` separates. Split only keeps pieces that are
// not empty. SplitTokens also keeps empty ones, except one behind the last separator.

class C_StringListA : public T_StringList<C_StringA>
{
public:
    int32_t IndexOfNoCase(const C_StringA& string) const;
    void RemoveBlankEntries();
    void TrimTrailingBlankEntries();

    C_StringA JoinA(const char* separator) const { return Join(separator); }
    C_StringA JoinSemicolonA() const; // writes a semicolon behind every entry, also the last one

    void SplitA(const C_StringA& text, const char* separators) { Split(text, separators, Pieces::NotEmpty); }
    void SplitTokensA(const C_StringA& text, const char* separators) { Split(text, separators, Pieces::Ended); }
    void SplitLinesA(const C_StringA& text) { Split(text, "\n", Pieces::All); }
};

class C_StringList : public T_StringList<C_StringU>
{
public:
    int32_t IndexOfNoCaseU(const C_StringU& string) const;
    int32_t IndexOfExactU(const C_StringU& string) const;

    C_StringU JoinU(const char16_t* separator) const { return Join(separator); }
    C_StringU JoinLinesU() const { return Join(u"\n"); }

    void SplitU(const C_StringU& text, const char16_t* separators) { Split(text, separators, Pieces::NotEmpty); }
    void SplitTokensU(const C_StringU& text, const char16_t* separators) { Split(text, separators, Pieces::Ended); }
    void SplitAllU(const C_StringU& text, const char16_t* separators) { Split(text, separators, Pieces::All); }
    void SplitLinesU(const C_StringU& text); // drops empty lines, except those at the start
};

struct S_StringPair
{
    C_StringA first;
    C_StringA second;
};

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

    // The result is UTF-16 when any entry is.
    C_MultiString JoinLines() const;
    void SplitLines(const C_MultiString& text);
    void SplitLinesSkipEmpty(const C_MultiString& text);

private:
    template <class List> void Take(const List& lines);

    std::vector<C_MultiString> mEntries;
};

} // namespace client
