// Reads the fields of a file: their instructions, and the text that shows their result.
#include "rich_text/rtf_parsing.h"
#include "rich_text/rtf_reader.h"

#include <algorithm>

namespace client {

namespace {

// Matches the whole keyword, so PAGE and SECTIONPAGES stay apart. A keyword outside the table
// gives nullopt, on which the callers go on with the field's text.
std::optional<S_TextObject> ObjectOfField(const S_TextField& field)
{
    static constexpr struct
    {
        std::u16string_view keyword;
        S_TextObject::Kind kind;
    } kKinds[] = {
        {u"PAGE", S_TextObject::PageNumber},
        {u"NUMPAGES", S_TextObject::PageCount},
        {u"SECTIONPAGES", S_TextObject::SectionPages},
    };
    const std::u16string keyword = field.GetKeyword();
    for (const auto& entry : kKinds) {
        if (entry.keyword == keyword) {
            S_TextObject object;
            object.kind = entry.kind;
            return object;
        }
    }
    return std::nullopt;
}

std::u16string_view WithoutBlanks(std::u16string_view text)
{
    // In a text of nothing but blanks, both searches give npos: min() then removes the whole text,
    // and npos + 1 wraps to 0, so the result is empty rather than out of range.
    text.remove_prefix(std::min(text.find_first_not_of(u' '), text.size()));
    return text.substr(0, text.find_last_not_of(u' ') + 1);
}

// Returns the text behind the first words.
std::u16string_view BehindWords(std::u16string_view text, int words)
{
    // A round cuts up to the next blank and then the blanks behind it: " MERGEFIELD  Name " with
    // one word leaves "Name". If there are fewer words than asked for, the text runs empty and
    // stays so.
    for (text = WithoutBlanks(text); words > 0; --words) {
        text.remove_prefix(std::min(text.find(u' '), text.size()));
        text = WithoutBlanks(text);
    }
    return text;
}

// A field of the application only keeps its name.
void TakeName(S_TextField& field)
{
    if (field.GetKeyword() != u"MERGEFIELD")
        return;
    field.isNamed = true;
    std::u16string_view name = BehindWords(field.instruction, 1);
    // MERGEFIELD "First Name" \* MERGEFORMAT becomes First Name: the switches go at the first
    // backslash, then quotes and blanks at both ends. Without a backslash, find() gives npos and
    // substr() keeps all of it.
    name = name.substr(0, name.find(u'\\'));
    name.remove_prefix(std::min(name.find_first_not_of(u" \""), name.size()));
    // The instruction now lacks its keyword, so isNamed has to be asked before the keyword, as
    // TextOfEmptyField does.
    field.instruction = std::u16string(name.substr(0, name.find_last_not_of(u" \"") + 1));
}

// Returns the number right behind a word of the file.
std::optional<size_t> NumberBehind(std::string_view source, std::string_view word)
{
    const size_t place = source.find(word);
    if (place == std::string_view::npos || place + word.size() >= source.size())
        return std::nullopt;
    // Takes a single digit, so \ffres25 gives 2.
    const char digit = source[place + word.size()];
    return digit >= '0' && digit <= '9' ? std::optional(static_cast<size_t>(digit - '0')) : std::nullopt;
}

} // namespace

std::u16string TextOfEmptyField(const S_TextField& field)
{
    if (field.isNamed)
        return u"\u00AB" + field.instruction + u"\u00BB";
    const std::u16string keyword = field.GetKeyword();
    if (keyword == u"MACROBUTTON") // the text, such as "Click here", stands behind the name of a macro
        return std::u16string(BehindWords(field.instruction, 2));
    if (keyword == u"FORMTEXT")
        return std::u16string(5, 0x2002);
    if (keyword == u"FORMCHECKBOX") {
        constexpr size_t kAsAtFirst = 25;
        // 1 is checked and 0 is not; another value, or none, leaves the choice to \ffdefres. So
        // \ffres25, read as 2, with \ffdefres1 shows a checked box.
        const size_t own = NumberBehind(field.source, "\\ffres").value_or(kAsAtFirst);
        const bool isChecked = own == 1 || (own != 0 && NumberBehind(field.source, "\\ffdefres") == 1);
        return isChecked ? u"\u2612" : u"\u2610";
    }
    if (const size_t over = field.instruction.find(u"\\o"); keyword == u"EQ" && over != std::u16string::npos) {
        // The field is a word with its reading above it: \o\ad(\s\up 9(reading),word)
        std::u16string_view word = std::u16string_view(field.instruction).substr(over);
        // In the example, the last comma stands in front of "word" and the last bracket behind it,
        // so the reading is dropped. If either is missing or they stand in the wrong order, the
        // field has no text.
        const size_t begin = word.find_last_of(u",;");
        const size_t end = word.rfind(u')');
        if (begin != std::u16string_view::npos && end != std::u16string_view::npos && begin < end)
            return std::u16string(word.substr(begin + 1, end - begin - 1));
    }
    return {};
}

void C_RtfReader::BeginField()
{
    if (IsTaken())
        return;
    // Waiting text must go out while the group still has the outer field, or it would count as
    // part of the new one.
    Flush();
    if (Group().target != RtfTarget::Story && !mFields.empty()) // the field around it computes with this one
        mFields.back().keepsSource = true;
    auto field = std::make_shared<S_TextField>();
    field->outer = Group().field;
    Group().field = field;
    Group().atEnd = RtfGroupEnd::Field;
    mFields.push_back({std::move(field), false, Group().begin});
}

// Marks the innermost open field, so that BeginFieldResult copies its source, in which
// TextOfEmptyField looks for the state of a check box.
void C_RtfReader::KeepFieldSource()
{
    if (!mFields.empty())
        mFields.back().keepsSource = true;
    SkipGroup();
}

// An object is read as a field without an instruction, by which BeginObjectResult knows it.
void C_RtfReader::BeginObject()
{
    if (Group().target == RtfTarget::Story)
        BeginField();
}

void C_RtfReader::BeginObjectResult()
{
    if (mFields.empty() || Group().target != RtfTarget::Story)
        return;
    S_OpenField& open = mFields.back();
    // The result's group must begin behind the object's, since the length taken from the source
    // below would otherwise be zero or wrap around.
    if (open.hasResult || !open.field->instruction.empty() || Group().begin <= open.begin)
        return;
    open.hasResult = true;
    open.resultBegin = HowFar();
    open.field->object = mSource.substr(open.begin, Group().begin - open.begin);
}

// Returns how much text has been read, and how many marks its last paragraph has.
C_RtfReader::S_Reached C_RtfReader::HowFar()
{
    return {mStories.back().paragraphs->size(), Current().text.size(), Current().marks.size()};
}

void C_RtfReader::BeginFieldResult()
{
    // Has to come before HowFar(), so that text in front of the result is not taken for a part of
    // it.
    Flush();
    if (mFields.empty())
        return;
    S_OpenField& open = mFields.back();
    open.hasResult = true;
    open.resultBegin = HowFar();
    S_TextField& field = *open.field;
    if (open.keepsSource && Group().target == RtfTarget::Story)
        field.source = mSource.substr(open.begin, Group().begin - open.begin);
    TakeName(field);
    if (auto object = ObjectOfField(field)) {
        // The object replaces the stored result. It is put under the outer field, so that it does
        // not belong to the field it stands for; then the group gets its own field back and the
        // rest of the result is skipped.
        const std::shared_ptr<S_TextField> own =
            std::exchange(Group().field, std::const_pointer_cast<S_TextField>(field.outer));
        PutObject(std::move(*object));
        Group().field = own;
        SkipGroup();
    }
}

void C_RtfReader::FinishField()
{
    if (mFields.empty())
        return;
    // Removed before the target is checked, since BeginField also pushes an entry for fields
    // outside the story. Otherwise a later result would go to the wrong field.
    const S_OpenField open = std::move(mFields.back());
    mFields.pop_back();
    if (Group().target != RtfTarget::Story)
        return;
    if (!open.hasResult) {
        TakeName(*open.field);
        if (auto object = ObjectOfField(*open.field)) {
            Group().field = std::const_pointer_cast<S_TextField>(open.field->outer);
            PutObject(std::move(*object));
            return;
        }
    } else if (const S_Reached now = HowFar();
               now.paragraphs != open.resultBegin.paragraphs || now.characters != open.resultBegin.characters) {
        // The result has added text or a paragraph, so it stands as read. Marks alone do not
        // count, and such a result is treated as empty.
        return;
    }
    mText = TextOfEmptyField(*open.field);
    if (!mText.empty()) {
        Flush();
        return;
    }
    // The field shows nothing, but it is kept, since the program that opens the file next may know it.
    if (open.hasResult)
        Current().marks.resize(open.resultBegin.marks);
    Keep(open.begin);
}

} // namespace client
