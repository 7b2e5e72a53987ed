/*
 * Reads, writes, finds and copies the entries of a font table. An entry's name and number are
 * taken out of what is read, and the rest is held in mKept and written back from there. The table
 * owns its fonts through pointers, so a font that was handed out stays where it is when the table
 * grows. New entries go through Add, which keeps mHighestNumber up to date for AddCopy to number
 * the next one.
 */
#include "rtf/fonts.h"

#include "rtf/document.h"
#include "rtf/entries.h"

#include <algorithm>

namespace client {

// --- One font -------------------------------------------------------------------------------------------------------

C_RtfFont::C_RtfFont(const C_RtfFont& other)
    : name(other.name)
    , number(other.number)
    , mKept(CloneElements(other.mKept))
{
}

bool C_RtfFont::Parse(C_RtfInput& input)
{
    S_RtfEntryParts parts;
    // The result tells ReadRtfEntry whether the word was used here. A negative number is not
    // taken, so it can't replace the -1 that stands for none.
    parts.takeWord = [this](const C_RtfControl& word) {
        const bool isNumber = word.NameIs("f") && word.GetParameter() >= 0;
        if (isNumber)
            number = word.GetParameter();
        return isNumber;
    };
    parts.takeText = [this](std::string_view raw) { AppendRtfName(name, raw); };
    return ReadRtfEntry(input, mKept, parts);
}

void C_RtfFont::Write(C_RtfSink& sink) const
{
    sink.EmitRtfString("{");
    sink.EmitIndex("f", number);
    WriteElements(mKept, sink);
    EmitRtfName(sink, name);
}

bool C_RtfFont::IsEqual(const C_RtfFont& other) const
{
    // The order of the kept elements doesn't matter: with equal counts, each element here needs an
    // equal one anywhere in the other font.
    return mKept.size() == other.mKept.size() && std::ranges::all_of(mKept, [&](const RtfElementPtr& mine) {
               return std::ranges::any_of(other.mKept,
                                          [&](const RtfElementPtr& theirs) { return mine->IsEqual(*theirs); });
           });
}

// --- All fonts ------------------------------------------------------------------------------------------------------

C_RtfFont* C_RtfFontTable::FindByNumber(int32_t number) const
{
    const auto found = std::ranges::find_if(mFonts, [=](const auto& font) { return font->number == number; });
    return number < 0 || found == mFonts.end() ? nullptr : found->get();
}

std::unique_ptr<C_RtfDefTable> C_RtfFontTable::Clone() const
{
    auto copy = std::make_unique<C_RtfFontTable>();
    for (const auto& font : mFonts)
        copy->Add(std::make_unique<C_RtfFont>(*font));
    return copy;
}

void C_RtfFontTable::Add(std::unique_ptr<C_RtfFont> font)
{
    // A third font without a number gets 2. The copies that Clone adds have their numbers already
    // and keep them.
    if (font->number < 0)
        font->number = static_cast<int32_t>(mFonts.size());
    mHighestNumber = std::max(mHighestNumber, font->number);
    mFonts.push_back(std::move(font));
}

int32_t C_RtfFontTable::AddCopy(const C_RtfDef& entry)
{
    auto copy = std::make_unique<C_RtfFont>(dynamic_cast<const C_RtfFont&>(entry));
    // One above the highest is free even where numbers have gaps: after 0 and 5 the copy gets 6.
    // Add then raises mHighestNumber to 6, which is the number returned.
    copy->number = mHighestNumber + 1;
    Add(std::move(copy));
    return mHighestNumber;
}

int32_t C_RtfFontTable::FindByName(const C_RtfDef& entry) const
{
    const C_StringU& name = dynamic_cast<const C_RtfFont&>(entry).name;
    const auto found = std::ranges::find_if(mFonts, [&](const auto& font) { return font->name == name; });
    return found == mFonts.end() ? -1 : (*found)->number;
}

C_RtfDefTable* C_RtfFontTable::GetTableOf(const C_RtfDocHeader& header) const
{
    return header.fonts.get();
}

void C_RtfFontTable::FindAllByName(const C_StringU& name, T_PtrArray<C_RtfFont>& fonts) const
{
    for (const auto& font : mFonts)
        if (!name.IsEmpty() && font->name.CompareNoCase(name) == 0)
            fonts.Add(font.get());
}

C_RtfFont* C_RtfFontTable::FindFontByName(const C_StringU& name) const
{
    T_PtrArray<C_RtfFont> fonts;
    FindAllByName(name, fonts);
    return fonts.GetAt(0);
}

C_RtfFont& C_RtfFontTable::AddFont(const C_StringU& name)
{
    C_RtfFont font;
    font.name = name;
    return *FindByNumber(AddCopy(font));
}

C_RtfFont& C_RtfFontTable::GetFontLike(const C_RtfFont& font, const C_StringU& name)
{
    T_PtrArray<C_RtfFont> fonts;
    FindAllByName(name, fonts);
    for (C_RtfFont* candidate : fonts)
        if (candidate->IsEqual(font))
            return *candidate;
    // The new entry takes over the kept elements of the given font. Its number is copied too, but
    // AddCopy replaces it.
    C_RtfFont copy(font);
    copy.name = name;
    return *FindByNumber(AddCopy(copy));
}

bool C_RtfFontTable::IsSameFont(int32_t number, const C_RtfFontTable& other, int32_t otherNumber) const
{
    const C_RtfFont* mine = FindByNumber(number);
    const C_RtfFont* theirs = other.FindByNumber(otherNumber);
    return mine && theirs && mine->name == theirs->name && mine->IsEqual(*theirs);
}

} // namespace client
