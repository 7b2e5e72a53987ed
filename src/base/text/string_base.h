// The common part of the narrow and the UTF-16 string: sharing, growing, editing and cutting. Positions and lengths
// count characters of the class. A null handle is the empty string.
#pragma once

#include "base/fatal.h"
#include "base/text/character_maps.h"
#include "base/text/string_data.h"

#include "platform/system/formatting.h"

#include <algorithm>
#include <cstdarg>
#include <cstring>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace client {

template <class Self, class Char> class T_StringBase
{
public:
    using Character = Char;
    using View = std::basic_string_view<Char>;

    T_StringBase() = default;
    T_StringBase(const T_StringBase& other)
        : mBody(AddStringReference(other.mBody))
    {
    }
    T_StringBase(T_StringBase&& other) noexcept
        : mBody(std::exchange(other.mBody, nullptr))
    {
    }
    ~T_StringBase() { ReleaseStringBody(mBody); }

    T_StringBase& operator=(const T_StringBase& other)
    {
        S_StringData* old = mBody;
        mBody = AddStringReference(other.mBody);
        ReleaseStringBody(old);
        return *this;
    }

    T_StringBase& operator=(T_StringBase&& other) noexcept
    {
        std::swap(mBody, other.mBody);
        return *this;
    }

    // Wraps the text without copying it, so the text must live as long as the program.
    static Self Constant(View text)
    {
        Self result;
        result.mBody = S_StringData::WrapForeign(text.data(), static_cast<uint32_t>(text.size()));
        return result;
    }

    // --- Looking ---

    const Char* GetText() const { return mBody ? Characters() : kNothing; }

    int32_t GetLength() const
    {
        if (!mBody)
            return 0;
        uint32_t length = mBody->length.load(std::memory_order_relaxed) & kLengthMask;
        if (length == 0 && Characters()[0] != 0) {
            length = static_cast<uint32_t>(std::char_traits<Char>::length(Characters()));
            mBody->length.store(length, std::memory_order_relaxed);
        }
        return static_cast<int32_t>(length);
    }

    View GetView() const { return {GetText(), static_cast<size_t>(GetLength())}; }
    bool IsEmpty() const { return !mBody || GetLength() == 0; }
    bool IsNull() const { return !mBody; }
    bool SharesBodyWith(const T_StringBase& other) const { return mBody == other.mBody; }
    Char operator[](int32_t index) const { return GetText()[index]; }

    // --- Comparing and searching ---

    int32_t Compare(const Self& other) const { return SharesBodyWith(other) ? 0 : CompareText(other.GetText()); }
    int32_t CompareText(const Char* text) const { return Fitting(CompareA, CompareW)(GetText(), text); }
    int32_t CompareNoCase(const Self& other) const
    {
        return SharesBodyWith(other) ? 0 : Fitting(CompareNoCaseA, CompareNoCaseW)(GetText(), other.GetText());
    }

    int32_t FindChar(Char character) const { return IndexOf(GetView().find(character)); }
    int32_t Find(const Char* text) const { return FindFrom(text, 0); }
    int32_t FindFrom(const Char* text, int32_t start) const
    {
        return start < 0 || start >= GetLength() ? -1 : IndexOf(GetView().find(text, static_cast<size_t>(start)));
    }

    // --- Making room and making private ---

    void Clear() { ReleaseStringBody(std::exchange(mBody, nullptr)); }

    // An empty body with room for n characters.
    void Reserve(int32_t n)
    {
        Clear();
        mBody = S_StringData::Alloc(int64_t{n} * int64_t{sizeof(Char)});
    }

    // Gives the string a body of its own before a change in place.
    void MakeUnique()
    {
        if (!mBody)
            mBody = S_StringData::Alloc(0);
        else if (mBody->IsShared() || mBody->IsForeign())
            ReplaceBody(GetLength() + int64_t{1});
    }

    // Gives the string a body of its own with room for n characters, terminator included, and keeps the text.
    void Detach(int64_t n)
    {
        if (!mBody)
            mBody = S_StringData::Alloc(n * int64_t{sizeof(Char)});
        else if (mBody->IsShared() || mBody->IsForeign() || int64_t{mBody->capacity} < n * int64_t{sizeof(Char)})
            ReplaceBody(n);
    }

    // --- Whole texts ---

    // Prepares a text of n characters, all of which the caller must then write.
    Char* GetFillBuffer(int32_t n)
    {
        if (!mBody || mBody->IsShared() || mBody->IsForeign() ||
            int64_t{mBody->capacity} < (int64_t{n} + 1) * int64_t{sizeof(Char)})
            Reserve(CheckSizeFitsInt(int64_t{n} + 1));
        Terminate(static_cast<size_t>(n));
        return Characters();
    }

    void AssignText(const Char* text) { AssignView(text ? View(text) : View()); }

    void AssignView(View text)
    {
        if (IsInside(text.data())) {
            Self copy(text);
            std::swap(mBody, copy.mBody);
            return;
        }
        const int64_t needed = static_cast<int64_t>(text.size()) + 1;
        if (!mBody || mBody->IsShared() || mBody->IsForeign() ||
            int64_t{mBody->capacity} < needed * int64_t{sizeof(Char)}) {
            Clear();
            mBody = S_StringData::Alloc(needed * int64_t{sizeof(Char)});
        }
        CopyIn(0, text);
        Terminate(text.size());
    }

    // --- Formatting, as in the C library ---

    void Format(const Char* format, ...)
    {
        va_list arguments;
        va_start(arguments, format);
        FormatV(format, arguments);
        va_end(arguments);
    }

    // The text becomes empty when the format is wrong or gives no characters.
    void FormatV(const Char* format, va_list arguments)
    {
        std::basic_string<Char> text;
        if (platform::AppendFormatV(text, format, arguments) > 0)
            AssignView(text);
        else
            Clear();
    }

    void AppendFormat(const Char* format, ...)
    {
        va_list arguments;
        va_start(arguments, format);
        AppendFormatV(format, arguments);
        va_end(arguments);
    }

    void AppendFormatV(const Char* format, va_list arguments)
    {
        std::basic_string<Char> text;
        if (platform::AppendFormatV(text, format, arguments) > 0)
            AppendView(text);
    }

    // --- Joining ---

    Self Concat(const Self& other) const { return ConcatView(other.GetView()); }
    Self ConcatText(const Char* text) const { return ConcatView(text ? View(text) : View()); }

    Self ConcatView(View other) const
    {
        Self result;
        result.Reserve(CheckSizeFitsInt(int64_t{GetLength()} + static_cast<int64_t>(other.size()) + 1));
        result.AppendView(GetView());
        result.AppendView(other);
        return result;
    }

    // An empty string takes the other's body instead of copying it.
    void Append(const Self& other)
    {
        if (other.IsEmpty())
            return;
        if (IsEmpty())
            *this = other;
        else
            AppendView(other.GetView());
    }

    void AppendText(const Char* text)
    {
        if (text)
            AppendView(View(text));
    }

    void AppendView(View text)
    {
        if (text.empty())
            return;
        // The added text may belong to this string; the copy keeps it alive while the string grows.
        T_StringBase keep;
        if (IsInside(text.data()))
            keep = *this;
        const int32_t length = GetLength();
        Detach(int64_t{length} + static_cast<int64_t>(text.size()) + 1);
        CopyIn(length, text);
        Terminate(static_cast<size_t>(length) + text.size());
    }

    void AppendChar(Char character)
    {
        if (character == 0)
            return;
        const int32_t length = GetLength();
        Detach(int64_t{length} + 2);
        Characters()[length] = character;
        Terminate(static_cast<size_t>(length) + 1);
    }

    void Insert(int32_t index, const Self& text) { InsertView(index, text.GetView()); }
    void InsertText(int32_t index, const Char* text) { InsertView(index, text ? View(text) : View()); }

    void InsertView(int32_t index, View text)
    {
        if (text.empty())
            return;
        if (index < 0 || index >= GetLength()) {
            AppendView(text);
            return;
        }
        Self result;
        result.Reserve(CheckSizeFitsInt(int64_t{GetLength()} + static_cast<int64_t>(text.size()) + 1));
        result.AppendView(GetView().substr(0, static_cast<size_t>(index)));
        result.AppendView(text);
        result.AppendView(GetView().substr(static_cast<size_t>(index)));
        std::swap(mBody, result.mBody);
    }

    // --- Changing in place ---

    void Delete(int32_t index, int32_t n)
    {
        const int32_t length = GetLength();
        if (index < 0 || index >= length || n <= 0)
            return;
        n = std::min(n, length - index);
        MakeUnique();
        Char* text = Characters();
        std::memmove(text + index, text + index + n, static_cast<size_t>(length - index - n) * sizeof(Char));
        Terminate(static_cast<size_t>(length - n));
    }

    // With fill 0 it only makes room.
    void PadRight(Char fill, int32_t n)
    {
        const int32_t length = GetLength();
        if (length >= n)
            return;
        Detach(int64_t{n} + 1);
        if (fill == 0)
            return;
        std::fill(Characters() + length, Characters() + n, fill);
        Terminate(static_cast<size_t>(n));
    }

    void SetLength(int32_t n, Char fill)
    {
        if (n >= GetLength()) {
            PadRight(fill, n);
            return;
        }
        MakeUnique();
        Terminate(static_cast<size_t>(std::max(n, 0)));
    }

    // Pads with blanks up to the index if needed. Writing a 0 shortens the text.
    void SetAt(int32_t index, Char character)
    {
        if (index < 0)
            return;
        PadRight(Char(' '), index + 1);
        if (GetText()[index] == character)
            return;
        MakeUnique();
        Characters()[index] = character;
        mBody->length.store(0, std::memory_order_relaxed);
    }

    void TrimRightSpaces()
    {
        TrimEnd([](Char c) { return c == Char(' '); });
    }
    void TrimLeftSpaces()
    {
        TrimStart([](Char c) { return c == Char(' '); });
    }
    // These remove control characters as well as blanks.
    void TrimRight() { TrimEnd(IsBlankOrControl); }
    void TrimLeft() { TrimStart(IsBlankOrControl); }

    void Trim()
    {
        TrimRight();
        TrimLeft();
    }

    void EnsureTrailingBackslash()
    {
        if (IsEmpty() || GetText()[GetLength() - 1] != Char('\\'))
            AppendChar(Char('\\'));
    }

    // Returns the number of replacements. A 0 in place of the character ends the text there.
    int32_t ReplaceChar(Char old, Char next)
    {
        const View text = GetView();
        const size_t first = text.find(old);
        if (first == View::npos)
            return 0;
        const auto count = static_cast<int32_t>(std::ranges::count(text, old));
        MakeUnique();
        std::replace(Characters() + first, Characters() + text.size(), old, next);
        Terminate(next ? text.size() : first);
        return next || sizeof(Char) == 1 ? count : 1;
    }

    // Returns the number of replacements, or -1 for an empty search text.
    int32_t ReplaceView(View search, View replacement)
    {
        if (search.empty())
            return -1;
        const View text = GetView();
        size_t found = text.find(search);
        if (found == View::npos)
            return 0;
        int64_t count = 0;
        for (size_t at = found; at != View::npos; at = text.find(search, at + search.size()))
            ++count;
        Self result;
        result.Reserve(
            CheckSizeFitsInt(static_cast<int64_t>(text.size()) + 1 +
                             (static_cast<int64_t>(replacement.size()) - static_cast<int64_t>(search.size())) * count));
        size_t from = 0;
        for (; found != View::npos; found = text.find(search, from)) {
            result.AppendView(text.substr(from, found - from));
            result.AppendView(replacement);
            from = found + search.size();
        }
        result.AppendView(text.substr(from));
        std::swap(mBody, result.mBody);
        return static_cast<int32_t>(count);
    }

    int32_t Replace(const Self& search, const Self& replacement)
    {
        return ReplaceView(search.GetView(), replacement.GetView());
    }

    int32_t ReplaceText(const Char* search, const Char* replacement)
    {
        return ReplaceView(search ? View(search) : View(), replacement ? View(replacement) : View());
    }

    // --- Cutting ---

    // A count of -1 means up to the end. When the result is the whole text, it shares the body.
    Self Mid(int32_t start, int32_t count = -1) const
    {
        const int32_t length = GetLength();
        if (start < 0 || start >= length)
            return Self();
        if (count < 0 || count > length - start)
            count = length - start;
        if (count == 0)
            return Self();
        if (start == 0 && count == length)
            return static_cast<const Self&>(*this);
        return Self(GetView().substr(static_cast<size_t>(start), static_cast<size_t>(count)));
    }

    Self Left(int32_t n) const { return n <= 0 ? Self() : Mid(0, n); }

    Self Right(int32_t n) const { return n <= 0 ? Self() : Mid(std::max(GetLength() - n, 0)); }

    // --- Ignoring case ---

    int32_t FindNoCase(const Char* text) const
    {
        const Char* found = IsEmpty() ? nullptr : Fitting(FindNoCaseA, FindNoCaseW)(GetView(), text);
        return found ? static_cast<int32_t>(found - GetText()) : -1;
    }

    bool StartsWith(const Self& other) const { return HasNoCaseAt(0, other); }
    bool EndsWith(const Self& other) const { return HasNoCaseAt(GetLength() - other.GetLength(), other); }

    friend bool operator==(const Self& first, const Self& second)
    {
        return first.mBody == second.mBody || first.GetView() == second.GetView();
    }
    friend bool operator==(const Self& first, const Char* second)
    {
        return second ? first.GetView() == View(second) : first.IsEmpty();
    }
    friend Self operator+(const Self& first, const Self& second) { return first.Concat(second); }

    Self& operator+=(const Self& other)
    {
        Append(other);
        return static_cast<Self&>(*this);
    }

    Self& operator+=(const Char* text)
    {
        AppendText(text);
        return static_cast<Self&>(*this);
    }

protected:
    static constexpr Char kNothing[1] = {0};
    static constexpr uint32_t kLengthMask = sizeof(Char) == 1 ? 0x7FFFFFFF : 0xFFFFFFFF;

    Char* Characters() const { return static_cast<Char*>(mBody->buffer); }

    // Ends the text at n characters and clears the upper-case mark.
    void Terminate(size_t n)
    {
        Characters()[n] = 0;
        mBody->length.store(static_cast<uint32_t>(n), std::memory_order_relaxed);
    }

    void CopyIn(int32_t at, View text) { std::copy(text.begin(), text.end(), Characters() + at); }

    bool IsInside(const Char* pointer) const
    {
        std::less<const void*> before;
        return mBody && !mBody->IsForeign() && !before(pointer, mBody->buffer) &&
               before(pointer, static_cast<const char*>(mBody->buffer) + mBody->capacity);
    }

    static bool IsBlankOrControl(Char character) { return static_cast<std::make_unsigned_t<Char>>(character) <= 0x20; }

    S_StringData* mBody = nullptr;

private:
    // The function of character_maps.h for this kind of character.
    static constexpr auto Fitting(auto narrow, auto wide)
    {
        if constexpr (std::is_same_v<Char, char>)
            return narrow;
        else
            return wide;
    }

    static int32_t IndexOf(size_t found) { return found == View::npos ? -1 : static_cast<int32_t>(found); }

    bool HasNoCaseAt(int32_t start, const Self& other) const
    {
        const int32_t length = other.GetLength();
        return start >= 0 && start + length <= GetLength() &&
               Fitting(CompareNoCaseNA, CompareNoCaseNW)(GetText() + start, other.GetText(), length) == 0;
    }

    void ReplaceBody(int64_t n)
    {
        const int32_t length = GetLength();
        S_StringData* fresh = S_StringData::Alloc(std::max(n, int64_t{length} + 1) * int64_t{sizeof(Char)});
        std::memcpy(fresh->buffer, mBody->buffer, static_cast<size_t>(length) * sizeof(Char));
        ReleaseStringBody(std::exchange(mBody, fresh));
        Terminate(static_cast<size_t>(length));
    }

    template <class Test> void TrimEnd(Test test)
    {
        int32_t length = GetLength();
        const int32_t before = length;
        while (length > 0 && test(GetText()[length - 1]))
            --length;
        if (length != before)
            SetLength(length, 0);
    }

    template <class Test> void TrimStart(Test test)
    {
        const int32_t length = GetLength();
        int32_t leading = 0;
        while (leading < length && test(GetText()[leading]))
            ++leading;
        Delete(0, leading);
    }
};

} // namespace client
