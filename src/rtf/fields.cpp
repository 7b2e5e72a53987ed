/*
 * Turns the raw groups of fields and shapes into elements that can be edited, and writes them back
 * as RTF. In both, the children are the text a reader sees, made by a group parser, while
 * instructions, places and properties are held beside them. The constructors that take a raw group
 * move pieces out of it, so it is of no further use afterwards.
 */
#include "rtf/fields.h"

#include "rtf/group_parser.h"
#include "rtf/paragraphs.h"
#include "rtf/text_codec.h"

#include <algorithm>

namespace client {

// --- Fields ---------------------------------------------------------------------------------------------------------

C_RtfField::C_RtfField(C_RtfGroup& group, const S_RtfContext& context)
{
    // Drops the leading word field, which WriteRtf adds again.
    group.DeleteLeading(0);
    for (RtfElementPtr& element : group.DetachAll()) {
        auto* part = RtfCast<C_RtfGroup>(element);
        if (!part || !part->IsDestination("fldrslt")) {
            mInstruction.push_back(std::move(element));
            continue;
        }
        part->DeleteLeading(0);
        C_RtfGroupParser parser(context);
        parser.ParseGroup(*part);
        // The first result may stay as bare runs; once there are children, what a further result
        // leaves over is asked for as a paragraph.
        AppendChildren(parser.TakeResult(GetChildren().empty() ? RtfRest::AsRuns : RtfRest::AsParagraph));
    }
}

// Builds the group {\*\fldinst ...} in the shape that reading would give it, so WriteRtf needs no
// second case. Line ends in the instruction become line words.
C_RtfField::C_RtfField(const C_StringU& instruction, RtfElementPtr result)
{
    auto group = std::make_unique<C_RtfGroup>();
    group->AppendChild(std::make_unique<C_RtfControl>("*"));
    group->AppendChild(std::make_unique<C_RtfControl>("fldinst"));
    group->AppendTextLines(RtfEncodeText(instruction));
    mInstruction.push_back(std::move(group));
    AppendChild(std::move(result));
}

C_RtfField::C_RtfField(const C_RtfField& other)
    : C_RtfGroup(other)
    , mInstruction(CloneElements(other.mInstruction))
{
}

void C_RtfField::WriteRtf(C_RtfSink& sink) const
{
    sink.EmitRtfString("{\\field");
    WriteElements(mInstruction, sink);
    sink.EmitRtfString("{\\fldrslt");
    WriteContent(sink);
    sink.EmitRtfString("}}");
}

// Keeps one former element to carry the formatting and drops the others. The first element decides
// the kind: if it is a run, the last run is kept, otherwise the last paragraph. If there is none,
// as in an empty result, the former children go back and `text` is not used.
void C_RtfField::SetResultText(const C_StringU& text)
{
    RtfElements former = DetachAll();
    const auto IsLikeFirst = [isRun = !former.empty() && RtfCast<C_RtfRun>(former.front())](const auto& element) {
        return isRun ? RtfCast<C_RtfRun>(element) != nullptr : RtfCast<C_RtfParagraph>(element) != nullptr;
    };
    const auto last = std::find_if(former.rbegin(), former.rend(), IsLikeFirst);
    if (last == former.rend()) {
        AppendChildren(std::move(former));
        return;
    }
    C_RtfElemBase* kept = last->get();
    AppendChild(std::move(*last));
    if (auto* run = RtfCast<C_RtfRun>(kept)) {
        // The emptied run stays as the first child and serves as the pattern for the runs that
        // follow it.
        run->DetachAll();
        AppendChildren(SplitTextIntoRuns(*run, text));
    } else if (auto* paragraph = RtfCast<C_RtfParagraph>(kept)) {
        paragraph->ClearText();
        paragraph->AppendText(text);
    }
}

// --- Shapes ---------------------------------------------------------------------------------------------------------

namespace {

// The order matters: a word's position here is its index in mPlaces, both when reading and when
// writing.
constexpr std::string_view kPlaceWords[] = {"shpleft", "shpright", "shptop", "shpbottom"};

} // namespace

C_RtfShape::C_RtfShape(C_RtfGroup& group, const S_RtfContext& context)
{
    for (const RtfElementPtr& child : group.GetChildren()) {
        auto* instruction = RtfCast<C_RtfGroup>(child);
        if (!instruction || !instruction->IsDestination("shpinst"))
            continue;
        // Two children go, the * and the word shpinst; WriteRtf adds both again.
        instruction->DeleteLeading(1); // removes the group's name
        for (const RtfElementPtr& element : instruction->DetachAll()) {
            // Words about places go to mPlaces and other words to mKept. Of the groups, sp and
            // shptxt are used; other groups and loose text are dropped.
            if (const auto* word = RtfCast<C_RtfControl>(element)) {
                const auto place = std::ranges::find(kPlaceWords, word->GetName());
                if (place == std::end(kPlaceWords))
                    mKept.Add(*word);
                else
                    mPlaces[place - std::begin(kPlaceWords)] = word->GetParameter();
            } else if (auto* part = RtfCast<C_RtfGroup>(element); part && part->IsDestination("sp")) {
                ReadProperty(*part);
            } else if (part && part->IsDestination("shptxt")) {
                part->DeleteLeading(0);
                S_RtfContext inner = context;
                inner.section = nullptr; // words about pages mean nothing in a box
                C_RtfGroupParser parser(inner);
                parser.ParseGroup(*part);
                AppendChildren(parser.TakeResult(RtfRest::AsParagraph));
            }
        }
    }
}

C_RtfShape::C_RtfShape(const C_RtfShape& other)
    : C_RtfGroup(other)
    , mKept(other.mKept)
{
    std::ranges::copy(other.mPlaces, mPlaces);
    // Properties own their elements and have to be cloned one by one. The name is present in each,
    // but the value may be null.
    for (const S_ShapePr& property : other.mProperties)
        mProperties.push_back({property.name->Clone(), property.value ? property.value->Clone() : nullptr});
}

// Expects {\sp{\sn name}{\sv value}}, where child 0 is the word sp and children 1 and 2 are the
// groups. Without a name the property is skipped. An empty sv group is accepted, since DetachAt
// then gives null, which WriteRtf writes as an empty group again.
void C_RtfShape::ReadProperty(C_RtfGroup& group)
{
    auto* name = group.GetChildAs<C_RtfGroup>(1);
    auto* value = group.GetChildAs<C_RtfGroup>(2);
    if (!name || !name->IsDestination("sn") || !name->GetChildAs<C_RtfText>(1) || !value || !value->IsDestination("sv"))
        return;
    mProperties.push_back({name->DetachAt(1), value->DetachAt(1)});
}

void C_RtfShape::WriteRtf(C_RtfSink& sink) const
{
    // Outside a paragraph, or without any parent, the shape first resets the paragraph formatting.
    if (!RtfCast<C_RtfParagraph>(GetParent()))
        sink.EmitWord("pard");
    sink.EmitRtfString("\n{\\shp{\\*\\shpinst");
    // Places that were not read have no value and are left out, which keeps them distinct from a
    // place of 0.
    for (size_t place = 0; place < std::size(mPlaces); ++place)
        if (mPlaces[place])
            sink.EmitWord(kPlaceWords[place], *mPlaces[place]);
    mKept.Write(sink);
    sink.EmitRtfString("\n");
    for (const S_ShapePr& property : mProperties) {
        sink.EmitRtfString("{\\sp{\\sn");
        property.name->WriteRtf(sink);
        sink.EmitRtfString("}{\\sv");
        if (property.value)
            property.value->WriteRtf(sink);
        sink.EmitRtfString("}}\n");
    }
    if (!GetChildren().empty()) {
        sink.EmitRtfString("{\\shptxt");
        WriteContent(sink);
        sink.EmitRtfString("}");
    }
    sink.EmitRtfString("}}");
}

} // namespace client
