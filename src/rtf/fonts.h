// The fonts of a document. Only the name of an entry is understood; character set, family and pitch stay as they are.
#pragma once

#include "rtf/definitions.h"

namespace client {

class C_RtfListTable;
class C_RtfListOverrideTable;

class C_RtfFont final : public C_RtfDef
{
public:
    C_RtfFont() = default;
    C_RtfFont(const C_RtfFont& other);

    bool Parse(C_RtfInput& input); // reads from behind the opening brace
    void Write(C_RtfSink& sink) const;
    bool IsEqual(const C_RtfFont& other) const; // compares all but the names and numbers

    C_StringU name;
    int32_t number = -1;

private:
    RtfElements mKept;
};

class C_RtfFontTable final : public C_RtfDefTable
{
public:
    C_RtfFont* FindByNumber(int32_t number) const override;
    std::unique_ptr<C_RtfDefTable> Clone() const override;
    int32_t AddCopy(const C_RtfDef& entry) override;
    int32_t FindByName(const C_RtfDef& entry) const override;
    RtfReference GetReferenceKind() const override { return RtfReference::Fonts; }
    C_RtfDefTable* GetTableOf(const C_RtfDocHeader& header) const override;

    void Add(std::unique_ptr<C_RtfFont> font);              // a font without a number gets its index
    C_RtfFont* FindFontByName(const C_StringU& name) const; // upper and lower case are the same
    void FindAllByName(const C_StringU& name, T_PtrArray<C_RtfFont>& fonts) const;
    C_RtfFont& AddFont(const C_StringU& name);
    // Returns a font of that name that is otherwise like the given one, and adds one if there is none.
    C_RtfFont& GetFontLike(const C_RtfFont& font, const C_StringU& name);
    bool IsSameFont(int32_t number, const C_RtfFontTable& other, int32_t otherNumber) const;

    const std::vector<std::unique_ptr<C_RtfFont>>& GetFonts() const { return mFonts; }

private:
    std::vector<std::unique_ptr<C_RtfFont>> mFonts;
    int32_t mHighestNumber = -1;
};

} // namespace client
