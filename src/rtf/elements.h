// A document as a tree that mirrors RTF: control words, text, and groups, which hold others. Everything that a group
// may be, from a run to a section, derives from C_RtfGroup.
#pragma once

#include "base/records/containers.h"
#include "rtf/control_word.h"
#include "rtf/input.h"
#include "rtf/output.h"
#include "rtf/words.h"

#include <functional>
#include <memory>
#include <vector>

namespace client {

class C_RtfGroup;
class C_RtfHasRunPr;
class C_RtfParagraph;
class C_RtfSect;
class C_RtfColorTable;
class C_RtfFontTable;

class C_RtfElemBase
{
public:
    C_RtfElemBase() = default;
    C_RtfElemBase(const C_RtfElemBase&) {} // a copy belongs to no group yet
    C_RtfElemBase& operator=(const C_RtfElemBase&) { return *this; }
    virtual ~C_RtfElemBase() = default;

    virtual std::unique_ptr<C_RtfElemBase> Clone() const = 0;
    virtual void WriteRtf(C_RtfSink& sink) const = 0;
    virtual bool IsEqual(const C_RtfElemBase& other) const = 0;

    C_RtfGroup* GetParent() const { return mParent; }
    C_RtfElemBase* GetPrevious() const { return mPrevious; } // the one before it in the same group

private:
    friend class C_RtfGroup;
    C_RtfGroup* mParent = nullptr;
    C_RtfElemBase* mPrevious = nullptr;
};

using RtfElementPtr = std::unique_ptr<C_RtfElemBase>;
using RtfElements = std::vector<RtfElementPtr>;

RtfElements CloneElements(const RtfElements& elements);
void WriteElements(const RtfElements& elements, C_RtfSink& sink);
bool AreEqual(const RtfElements& first, const RtfElements& second);

template <class T, class Element> auto RtfCast(Element* element)
{
    return dynamic_cast<std::conditional_t<std::is_const_v<Element>, const T, T>*>(element);
}
template <class T> T* RtfCast(const RtfElementPtr& element)
{
    return dynamic_cast<T*>(element.get());
}

// Names and digits lie in the document's source, which lives as long as its tree.
class C_RtfControl final : public C_RtfElemBase
{
public:
    explicit C_RtfControl(const S_RtfWord& word)
        : mWord(word)
        , mKind(GetRtfWordKind(word.name))
    {
    }
    explicit C_RtfControl(const char* constantName)
        : C_RtfControl(S_RtfWord{constantName, {}, {}})
    {
    }

    // Reads a word from its backslash. If the text ends within the word, returns null and sets the input's message.
    static std::unique_ptr<C_RtfControl> Parse(C_RtfInput& input);

    RtfElementPtr Clone() const override { return std::make_unique<C_RtfControl>(*this); }
    void WriteRtf(C_RtfSink& sink) const override { sink.EmitWord(mWord.name, mWord.digits); }
    bool IsEqual(const C_RtfElemBase& other) const override;
    bool operator==(const C_RtfControl& other) const
    {
        return mWord.name == other.mWord.name && mWord.number == other.mWord.number;
    }

    std::string_view GetName() const { return mWord.name; }
    bool NameIs(std::string_view name) const { return mWord.name == name; }
    int32_t GetParameter(int32_t missing = -1) const { return mWord.number.value_or(missing); }
    bool IsOn() const { return mWord.number != 0; } // a word without a number switches on
    RtfWordKind GetKind() const { return mKind; }
    size_t GetLength() const { return mWord.name.size() + mWord.digits.size(); }

private:
    S_RtfWord mWord;
    RtfWordKind mKind;
};

// Raw text: its escapes stand as they were written.
class C_RtfText final : public C_RtfElemBase
{
public:
    explicit C_RtfText(std::string_view source = {}) // `source` must outlive the element
        : mText(source)
    {
    }
    explicit C_RtfText(const C_StringA& text) { SetText(text); }

    RtfElementPtr Clone() const override { return std::make_unique<C_RtfText>(*this); }
    void WriteRtf(C_RtfSink& sink) const override { sink.EmitText(mText); }
    bool IsEqual(const C_RtfElemBase& other) const override;

    std::string_view GetText() const { return mText; }
    void SetText(const C_StringA& text)
    {
        mOwnText = text;
        mText = mOwnText.GetView();
    }

private:
    std::string_view mText;
    C_StringA mOwnText;
};

struct S_RtfHyperlink
{
    C_StringU searchText; // each place with this text becomes a field
    C_StringU displayText;
    C_StringU instruction;
    bool matchCase = false;
};

// Which text changes its font, and how. Empty names, sizes of 0 and flags of -1 mean "any" or "as before".
struct S_RtfFontChange
{
    C_StringU oldName;
    int32_t oldSize = 0;
    int32_t oldFlags = -1;
    C_StringU newName;
    int32_t newSize = 0;
    int32_t newFlags = -1;
};

class C_RtfGroup : public C_RtfElemBase
{
public:
    C_RtfGroup() = default;
    C_RtfGroup(const C_RtfGroup& other); // copies all elements in the group
    C_RtfGroup& operator=(const C_RtfGroup& other);

    // Reads from behind the opening brace to behind the closing one. A section break inside is taken out and reported
    // in `hasSectionBreak`. What was read before an error stays.
    bool ReadRaw(C_RtfInput& input, bool& hasSectionBreak);

    RtfElementPtr Clone() const override { return std::make_unique<C_RtfGroup>(*this); }
    void WriteRtf(C_RtfSink& sink) const override;
    virtual void WriteContent(C_RtfSink& sink) const;
    bool IsEqual(const C_RtfElemBase& other) const override;

    virtual void AppendPlainText(C_StringU& text) const;
    virtual C_RtfSect* GetSection();

    // --- Children -----------------------------------------------------------------------------------------------

    const RtfElements& GetChildren() const { return mChildren; }
    C_RtfElemBase* GetChild(int32_t index) const; // -1 is the last one; null if there is none
    int32_t IndexOf(const C_RtfElemBase* child) const;
    template <class T> T* GetChildAs(int32_t index) const { return RtfCast<T>(GetChild(index)); }

    virtual void AppendChild(RtfElementPtr element);
    void AppendChildren(RtfElements elements);
    void InsertChild(int32_t index, RtfElementPtr element); // any other index appends
    void InsertChildren(int32_t index, RtfElements elements);
    RtfElementPtr DetachAt(int32_t index);
    RtfElements DetachRange(int32_t first, int32_t last); // in their order
    RtfElements DetachAll() { return std::exchange(mChildren, {}); }
    void DeleteLeading(int32_t lastIndex) { DetachRange(0, lastIndex); }
    void AppendTextLines(const C_StringA& text); // each line end becomes a "line" word

    // --- What kind of group it is -------------------------------------------------------------------------------

    std::string_view DestinationName() const;
    bool IsDestination(std::string_view name) const { return DestinationName() == name; }
    bool IsKeptDestination() const; // true for groups that stay as they are, since their words are no formatting

    // --- All elements within a group ----------------------------------------------------------------------------

    // Collects the words and the formatted elements that refer to a table of the document.
    virtual void GatherControls(RtfReference kind, T_PtrArray<C_RtfControl>& controls,
                                T_PtrArray<C_RtfGroup>& elements);
    virtual void CollectListIds(C_IntList& ids) const;
    virtual void CollectParagraphs(T_PtrArray<C_RtfParagraph>& paragraphs);
    // If there is a table of colours, links become blue.
    virtual void InsertHyperlink(const S_RtfHyperlink& link, C_RtfColorTable* colours);
    virtual void ChangeFont(C_RtfFontTable& fonts, const S_RtfFontChange& change);

    // Calls `change` for the look of each run and of each list level.
    virtual void ForEachLook(const std::function<void(C_RtfHasRunPr&)>& change);
    void SetColor(int32_t index);
    void SetFont(int32_t number);
    void SetBold(bool isOn);
    void SetItalic(bool isOn);
    void SetStrike(bool isOn);
    void SetUnderline(bool isOn);
    void SetDoubleUnderline(bool isOn);
    // These change what is unset or equals the old value.
    void ReplaceFontSize(int32_t old, int32_t next);
    void ReplaceColor(int32_t old, int32_t next);
    void ReplaceFont(int32_t old, int32_t next);

private:
    void Link(size_t index);
    void CopyChildren(const C_RtfGroup& other);
    void ForEachGroup(const std::function<void(C_RtfGroup&)>& function) const;

    RtfElements mChildren;
};

} // namespace client
