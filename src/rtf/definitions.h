// Tables of a document whose entries have numbers, which its elements refer to: fonts and styles.
#pragma once

#include "rtf/properties.h"

namespace client {

class C_RtfDocHeader;

class C_RtfDef // an entry of such a table
{
public:
    virtual ~C_RtfDef() = default;
};

class C_RtfDefTable
{
public:
    virtual ~C_RtfDefTable() = default;

    virtual C_RtfDef* FindByNumber(int32_t number) const = 0; // null if there is none, or for negative numbers
    virtual std::unique_ptr<C_RtfDefTable> Clone() const = 0;
    // Adds a copy of an entry, which may belong to another document. Returns the number that the copy gets.
    virtual int32_t AddCopy(const C_RtfDef& entry) = 0;
    virtual int32_t FindByName(const C_RtfDef& entry) const = 0; // the number of the entry of exactly that name, or -1
    virtual RtfReference GetReferenceKind() const = 0;
    // Returns the table of the same kind in another document.
    virtual C_RtfDefTable* GetTableOf(const C_RtfDocHeader& header) const = 0;

    bool IsReferenceWord(const C_RtfControl& word) const { return IsRtfReference(word.GetName(), GetReferenceKind()); }
};

} // namespace client
