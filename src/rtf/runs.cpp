/*
 * Reads, compares, changes and writes the look of characters, and stores the text of runs. A run
 * offers each property word to its look, which picks a set by writing direction and script and
 * fills it through two tables; words that the look does not know are kept and written behind it. A
 * chosen set stays current until another word changes it, so the order of words matters on reading
 * and is restored on writing. Text is encoded and decoded with the replacement count from the main
 * set.
 */
#include "rtf/runs.h"

#include "rtf/fonts.h"
#include "rtf/text_codec.h"

#include <algorithm>
#include <limits>

namespace client {

namespace {

constexpr int32_t kMostReplacements = 100; // of characters that are written behind each Unicode character
constexpr int32_t kNeverWritten = std::numeric_limits<int32_t>::max(); // the text itself writes these numbers

// Reading and writing both go through this table, and its order is the order of writing. The last
// column decides what is left out: "cf" with 0 is written, as 0 is above -1, but "cb" with 0 is
// not.
constexpr struct
{
    std::string_view word;
    int32_t C_RtfARunPr::*number;
    int32_t unwritten; // values up to this one mean the same as none, so they are not written
} kRunNumbers[] = {
    {"cf", &C_RtfARunPr::colour, -1},
    {"fs", &C_RtfARunPr::size, -1},
    {"f", &C_RtfARunPr::font, -1},
    {"af", &C_RtfARunPr::associatedFont, -1},
    {"uc", &C_RtfARunPr::replacements, kNeverWritten},
    {"cb", &C_RtfARunPr::background, 0},
    {"chcbpat", &C_RtfARunPr::shading, 0},
};

constexpr struct
{
    std::string_view word;
    bool C_RtfARunPr::*flag;
    bool C_RtfARunPr::*rival; // is switched off when the flag is switched on
    // With 0, a font change neither tests nor alters the flag.
    int32_t styleBit;         // the flag's bit in S_RtfFontChange
} kRunFlags[] = {
    {"ul", &C_RtfARunPr::underline, &C_RtfARunPr::doubleUnderline, 0x001},
    {"uldb", &C_RtfARunPr::doubleUnderline, &C_RtfARunPr::underline, 0x100},
    {"strike", &C_RtfARunPr::strike, nullptr, 0x008},
    {"protect", &C_RtfARunPr::isProtected, nullptr, 0},
    {"b", &C_RtfARunPr::bold, nullptr, 0x002},
    {"i", &C_RtfARunPr::italic, nullptr, 0x004},
    {"super", &C_RtfARunPr::superscript, &C_RtfARunPr::subscript, 0x010},
    {"sub", &C_RtfARunPr::subscript, &C_RtfARunPr::superscript, 0x020},
    {"caps", &C_RtfARunPr::capitals, nullptr, 0},
};

bool IsUnderlineWord(const C_RtfControl& word)
{
    // The prefix also catches kinds of lines that kRunFlags lacks, such as "ulwave", which end up
    // among the kept words.
    return word.GetName().starts_with("ul") && !word.NameIs("ulc"); // "ulc" is the line's colour
}

} // namespace

// --- One set --------------------------------------------------------------------------------------------------------

bool C_RtfARunPr::ReadControl(const C_RtfControl& word)
{
    for (const auto& entry : kRunNumbers) {
        if (word.NameIs(entry.word)) {
            this->*entry.number = word.GetParameter();
            // This matters after "uc": a stated 5000 becomes 100. Negative counts pass, and
            // C_RtfRun::WriteContent raises them to 0.
            replacements = std::min(replacements, kMostReplacements);
            return true;
        }
    }
    for (const auto& entry : kRunFlags) {
        if (word.NameIs(entry.word)) {
            this->*entry.flag = word.IsOn();
            // Switching a flag off leaves its rival alone: after "uldb", "ul" changes the double
            // line to a single one, while "ul" with 0 keeps the double line.
            if (entry.rival && word.IsOn())
                this->*entry.rival = false;
            return true;
        }
    }
    if (word.NameIs("ulnone"))
        underline = doubleUnderline = false;
    else if (word.NameIs("nosupersub"))
        superscript = subscript = false;
    else
        return false;
    return true;
}

void C_RtfARunPr::Write(C_RtfSink& sink) const
{
    for (const auto& entry : kRunNumbers) {
        const int32_t number = this->*entry.number;
        if (number > entry.unwritten)
            sink.EmitWord(entry.word, number);
    }
    // Flags that are off leave no word, so the reader has to start from a reset look, which
    // "plain" provides.
    for (const auto& entry : kRunFlags)
        sink.EmitWordIf(this->*entry.flag, entry.word);
}

bool C_RtfARunPr::IsEqual(const C_RtfARunPr& other, const C_RtfFontTable* fonts, const C_RtfFontTable* otherFonts) const
{
    C_RtfARunPr translated = other;
    // Without two different tables the numbers are compared as they stand. Otherwise a font that
    // both tables agree on takes this set's number in the copy, so that 2 here and 5 there do not
    // count as a difference.
    if (fonts && otherFonts && fonts != otherFonts) {
        for (const auto number : {&C_RtfARunPr::font, &C_RtfARunPr::associatedFont})
            if (fonts->IsSameFont(this->*number, *otherFonts, other.*number))
                translated.*number = this->*number;
    }
    return *this == translated;
}

// --- All sets -------------------------------------------------------------------------------------------------------

C_RtfARunPr& C_RtfRunPr::Current()
{
    if (mCurrent == 0)
        return main;
    std::vector<S_Set>& sets = mSets.Change();
    // The search finds its set because mCurrent gets a number other than 0 only in Select, which
    // adds the set if needed. The returned reference holds until the list changes.
    return std::ranges::find(sets, mCurrent, &S_Set::number)->look;
}

void C_RtfRunPr::Select(int8_t number)
{
    mCurrent = number;
    if (std::ranges::find(mSets, number, &S_Set::number) != mSets.end())
        return;
    std::vector<S_Set>& sets = mSets.Change();
    // A new set starts empty, while one that exists keeps its values when it is selected again.
    // Inserting at the lower bound keeps the numbers sorted: 5 goes between 3 and 9.
    sets.insert(std::ranges::lower_bound(sets, number, {}, &S_Set::number), {number, {}});
}

void C_RtfRunPr::CommitDirection()
{
    // The exchange clears the pending direction, so it is used once and a second call does
    // nothing.
    if (const int8_t direction = std::exchange(mPendingDirection, 0))
        Select(mDirection = direction);
}

bool C_RtfRunPr::ReadControl(const C_RtfControl& word)
{
    const std::string_view name = word.GetName();
    if (name == "ltrch" || name == "rtlch") {
        // The direction is only noted here, because the next word decides its meaning: with "fcs"
        // it selects one of the sets 5 to 8, with another word set 1 or 2.
        mPendingDirection = name == "ltrch" ? 1 : 2;
        return true;
    }
    if (name == "fcs") {
        mIsComplex = word.IsOn();
        const int8_t direction = std::exchange(mPendingDirection, 0);
        mDirection = direction ? direction : mDirection;
        // The first index is the complex flag, the second the pending direction, with 0 for none.
        // So "rtlch" and "fcs" with 1 select set 6, "ltrch" and "fcs" with 0 select set 7, and
        // "fcs" with 1 alone selects set 3.
        static constexpr int8_t kSets[2][3] = {{4, 7, 8}, {3, 5, 6}};
        Select(kSets[mIsComplex][direction]);
        return true;
    }
    // This has to come before the script words, which select a set themselves: "ltrch" and then
    // "loch" leaves set 9 current, but set 1 exists and the direction is 1.
    CommitDirection();
    static constexpr std::string_view kScripts[] = {"loch", "hich", "dbch"};
    if (const auto script = std::ranges::find(kScripts, name); script != std::end(kScripts)) {
        Select(static_cast<int8_t>(9 + (script - std::begin(kScripts))));
        return true;
    }
    if (name == "plain") {
        *this = {};
        return true;
    }
    // The current set takes only "f" and words with an initial "a", of which it knows "af". Size,
    // colour and flags go to the main set whichever set is current. In "\ltrch\fcs0\f0\fs24" the
    // font lands in set 7 and the size in the main one.
    return (name == "f" || name.starts_with('a') ? Current() : main).ReadControl(word);
}

void C_RtfRunPr::WriteSet(C_RtfSink& sink, int8_t number) const
{
    // The place of a prefix is the number of its set, so this list must match the numbers that
    // Select is given.
    static constexpr std::string_view kPrefixes[] = {"",
                                                     "\\ltrch",
                                                     "\\rtlch",
                                                     "\\fcs1",
                                                     "\\fcs0",
                                                     "\\ltrch\\fcs1",
                                                     "\\rtlch\\fcs1",
                                                     "\\ltrch\\fcs0",
                                                     "\\rtlch\\fcs0",
                                                     "\\loch",
                                                     "\\hich",
                                                     "\\dbch"};
    const auto set = std::ranges::find(mSets, number, &S_Set::number);
    const bool isDirection = number <= 2; // a direction without fonts is only written if it holds
    if (set == mSets.end() || (isDirection && number != mDirection && set->look == C_RtfARunPr()))
        return;
    sink.EmitRtfString(kPrefixes[number]);
    set->look.Write(sink);
}

void C_RtfRunPr::Write(C_RtfSink& sink, bool withPlain) const
{
    sink.EmitWordIf(withPlain, "plain");
    main.Write(sink);
    if (mSets.empty())
        return;
    // A reader must end with the same current set. So the set's family comes last, and in the family the set itself.
    using Family = std::vector<int8_t>;
    // Each family holds sets that are written together. In the pairs of complex and other sets the
    // complex one stands first, and in the pair of directions right to left does.
    static const Family kFamilies[] = {{11, 10, 9}, {5, 8}, {6, 7}, {3, 4}, {2, 1}};
    const Family* last = nullptr;
    for (const Family& family : kFamilies) {
        if (std::ranges::count(family, mCurrent) > 0) {
            last = &family;
            continue;
        }
        // The set written last in a pair leaves its state with the reader. Turning the pair puts
        // the one that holds at the end: if mIsComplex is set, 5 and 8 are written as 8, 5, and
        // with direction 2 the last pair becomes 1, 2.
        const bool isTurned = family.front() == 2 ? mDirection == 2 : mIsComplex && family.size() == 2;
        for (size_t place = 0; place < family.size(); ++place)
            WriteSet(sink, family[isTurned ? family.size() - 1 - place : place]);
    }
    if (!last)
        return;
    // The family is copied because the table is shared by all calls. With sets 6 and 7 and 7
    // current, 6 is written first and 7 behind it, so the text that follows belongs to set 7
    // again.
    Family others = *last;
    std::ranges::sort(others);
    for (const int8_t number : others)
        if (number != mCurrent)
            WriteSet(sink, number);
    WriteSet(sink, mCurrent);
}

bool C_RtfRunPr::IsEqual(const C_RtfRunPr& other, const C_RtfFontTable* fonts, const C_RtfFontTable* otherFonts) const
{
    // The current set and the direction count too, since they decide where later font words go.
    // The other sets are compared in pairs, which works because both lists are sorted; lists of
    // different length are unequal.
    return mCurrent == other.mCurrent && mDirection == other.mDirection &&
           main.IsEqual(other.main, fonts, otherFonts) &&
           std::ranges::equal(mSets, other.mSets, [&](const S_Set& mine, const S_Set& theirs) {
               return mine.number == theirs.number && mine.look.IsEqual(theirs.look, fonts, otherFonts);
           });
}

void C_RtfRunPr::VisitReferences(RtfReference kind, const C_RtfComplexStruct::IndexVisitor& visit)
{
    // Numbers of -1 are passed on as well, so a visitor has to expect them. For styles nothing is
    // visited, as a look holds no style number.
    const auto VisitSet = [&](C_RtfARunPr& set) {
        if (kind == RtfReference::Fonts) {
            visit(set.font);
            visit(set.associatedFont);
        } else if (kind == RtfReference::Colours) {
            visit(set.colour);
            visit(set.background);
            visit(set.shading);
        }
    };
    VisitSet(main);
    if (!mSets.empty())
        for (S_Set& set : mSets.Change())
            VisitSet(set.look);
}

void C_RtfRunPr::ReplaceFont(int32_t old, int32_t next)
{
    const auto ReplaceIn = [=](C_RtfARunPr& set) {
        // A font that is not set takes the new number too, but an associated font that is not set
        // stays so. With 3 replaced by 7, fonts -1 and 3 become 7 and font 4 stays.
        if (set.font == -1 || set.font == old)
            set.font = next;
        if (set.associatedFont != -1 && set.associatedFont == old)
            set.associatedFont = next;
    };
    if (mSets.empty())
        ReplaceIn(main);
    else
        for (S_Set& set : mSets.Change())
            ReplaceIn(set.look);
}

void C_RtfRunPr::ChangeFont(C_RtfFontTable& fonts, const S_RtfFontChange& change)
{
    int32_t flags = 0;
    for (const auto& entry : kRunFlags)
        if (main.*entry.flag)
            flags |= entry.styleBit;
    // An old size below 1 or negative old flags match any look. Otherwise the flags must match
    // exactly: bold alone (0x002) does not match bold and italic (0x006).
    if ((change.oldSize >= 1 && change.oldSize != main.size) || (change.oldFlags >= 0 && change.oldFlags != flags))
        return;

    // The numbers are collected from all sets before any is changed. An empty old name accepts
    // every font that is set, even one that the table does not know.
    C_IntList numbers;
    VisitReferences(RtfReference::Fonts, [&](const int32_t& number) {
        const C_RtfFont* font = fonts.FindByNumber(number);
        const bool isMeant = change.oldName.IsEmpty() || (font && font->name.CompareNoCase(change.oldName) == 0);
        if (number >= 0 && isMeant && !numbers.Contains(number))
            numbers.AppendInt32(number);
    });
    // Nothing has the wanted font, so size and flags stay as they are too.
    if (!change.oldName.IsEmpty() && numbers.GetCount() == 0)
        return;

    if (!change.newName.IsEmpty()) {
        const auto FindOrAdd = [&]() -> C_RtfFont& {
            C_RtfFont* found = fonts.FindFontByName(change.newName);
            return found ? *found : fonts.AddFont(change.newName);
        };
        // This is reached only with an empty old name and a look without any font.
        if (numbers.GetCount() == 0)
            main.font = FindOrAdd().number;
        // This list runs parallel to the collected numbers, so that the second visit can replace
        // by place. Each number is exchanged once, even if a new number equals one of the old
        // ones.
        C_IntList next;
        for (const int32_t number : numbers) {
            const C_RtfFont* font = fonts.FindByNumber(number);
            next.AppendInt32((font ? fonts.GetFontLike(*font, change.newName) : FindOrAdd()).number);
        }
        VisitReferences(RtfReference::Fonts, [&](int32_t& number) {
            if (const int32_t place = numbers.IndexOf(number); place >= 0)
                number = next[place];
        });
    }
    if (change.newSize > 0)
        main.size = change.newSize;
    // Negative flags leave the look alone, while 0 switches off all flags that have a bit. The
    // others are set exactly: 0x002 turns bold on and italic off, but leaves capitals and
    // protection.
    if (change.newFlags >= 0)
        for (const auto& entry : kRunFlags)
            if (entry.styleBit)
                main.*entry.flag = change.newFlags & entry.styleBit;
}

// --- Elements with a look -------------------------------------------------------------------------------------------

void C_RtfHasRunPr::ReadProperty(const C_RtfControl& word)
{
    // Kept words are written behind the look, so a kept "ulwave" would otherwise win over a later
    // "ul".
    if (IsUnderlineWord(word)) // one kind of line replaces another
        mKept.RemoveIf(IsUnderlineWord);
    // The look resets itself on this word, but the kept words lie outside it.
    if (word.NameIs("plain"))
        mKept = {};
    if (!look.ReadControl(word))
        mKept.Add(word);
}

void C_RtfHasRunPr::WriteProperties(C_RtfSink& sink) const
{
    // Starting with "plain" makes the run independent of the one before. The kept words must come
    // behind it, or it would undo them.
    look.Write(sink, true);
    sink.EmitIndex("cb", mShading);
    mKept.Write(sink);
}

void C_RtfHasRunPr::ForEachLook(const std::function<void(C_RtfHasRunPr&)>& change)
{
    C_RtfGroup::ForEachLook(change); // a link in a run is a group of its own
    change(*this);
}

void C_RtfHasRunPr::ChangeFont(C_RtfFontTable& fonts, const S_RtfFontChange& change)
{
    C_RtfGroup::ChangeFont(fonts, change);
    look.ChangeFont(fonts, change);
}

void C_RtfHasRunPr::VisitReferences(RtfReference kind, const IndexVisitor& visit)
{
    // The base class adds the colours of background and borders, the look those of its sets and
    // the fonts.
    C_RtfComplexStruct::VisitReferences(kind, visit);
    look.VisitReferences(kind, visit);
}

// --- Runs -----------------------------------------------------------------------------------------------------------

std::unique_ptr<C_RtfRun> C_RtfRun::CloneWithoutText() const
{
    // The children are left out, and LooksLike holds between the result and this run.
    auto run = std::make_unique<C_RtfRun>();
    run->look = look;
    run->CopyFrame(*this);
    return run;
}

void C_RtfRun::WriteRtf(C_RtfSink& sink) const
{
    // No group is opened here, so the properties last beyond the run until the next "plain".
    WriteProperties(sink);
    WriteContent(sink);
}

// The number of characters that replace a Unicode character is stated for each run unless it is 1, since no other word
// resets it.
void C_RtfRun::WriteContent(C_RtfSink& sink) const
{
    const bool isUsual = look.main.replacements == 1 || GetChildren().empty();
    // With a count of 2 the run's content stands between "uc" with 2 and "uc" with 1. Going back
    // to 1 lets the following runs with the usual count do without the word.
    if (!isUsual)
        sink.EmitWord("uc", std::max(look.main.replacements, 0));
    C_RtfHasRunPr::WriteContent(sink);
    if (!isUsual)
        sink.EmitWord("uc", 1);
}

bool C_RtfRun::LooksLike(const C_RtfRun& other) const
{
    // Fonts are compared by number, so both runs must use the same font table.
    return look.IsEqual(other.look) && HasSameFrame(other);
}

void C_RtfRun::GetText(C_StringU& text) const
{
    for (const RtfElementPtr& child : GetChildren()) {
        // The count tells the decoder how many replacement characters belong to each Unicode
        // character, so it must be the one that the text was encoded with.
        if (const auto* raw = RtfCast<C_RtfText>(child))
            text.Append(RtfDecodeText(raw->GetText(), look.main.replacements));
        else if (const auto* control = RtfCast<C_RtfControl>(child))
            text.AppendChar(GetRtfCharacter(control->GetName()));
        else if (const auto* group = RtfCast<C_RtfGroup>(child))
            group->AppendPlainText(text);
    }
}

C_RtfText& C_RtfRun::GetTextElement()
{
    for (const RtfElementPtr& child : GetChildren())
        if (auto* text = RtfCast<C_RtfText>(child))
            return *text;
    auto text = std::make_unique<C_RtfText>();
    // The reference is taken before the pointer is moved away, and it stays good because the
    // object itself does not move.
    C_RtfText& added = *text;
    AppendChild(std::move(text));
    return added;
}

void C_RtfRun::AppendText(const C_StringU& text)
{
    C_RtfText& element = GetTextElement();
    element.SetText(C_StringA(element.GetText()).Concat(RtfEncodeText(text, look.main.replacements)));
}

void C_RtfRun::SetText(const C_StringU& text)
{
    // The look and the frame stay. AppendText then adds a new text element, even for an empty
    // text.
    DetachAll();
    AppendText(text);
}

RtfElements SplitTextIntoRuns(C_RtfRun& run, const C_StringU& text)
{
    RtfElements behind;
    std::u16string_view rest = text.GetView();
    C_RtfRun* target = &run;
    while (true) {
        const size_t end = rest.find(u'\n');
        // Without a further line end this takes the whole rest. The text "a\nb\n" gives the run
        // "a" and returns a line, a run with "b", another line and a run with empty text.
        target->AppendText(C_StringU(rest.substr(0, end)));
        if (end == std::u16string_view::npos)
            return behind;
        rest.remove_prefix(end + 1);
        behind.push_back(std::make_unique<C_RtfControl>("line"));
        auto next = run.CloneWithoutText();
        // The raw pointer outlives the move into the list: when the list grows, only the owning
        // pointers move, not the runs.
        target = next.get();
        behind.push_back(std::move(next));
    }
}

} // namespace client
