/*
 * Writes paragraphs of a story as HTML, reusing the elements of the page they came from. Write
 * splits each run at the marks inside it; for each part, Enter closes and opens elements until the
 * right ones are open and returns the look they give. Run then adds just what still differs from
 * that look. The open elements, the elements already written once and whether the last character
 * was a blank are shared by these methods, so the calls have to follow the order of the text.
 */
#include "rich_text/html_words.h"

#include "base/values/font_description.h"
#include "platform/system/code_pages.h"
#include "rich_text/html_pictures.h"
#include "rich_text/html_reader.h"
#include "rich_text/html_styles.h"

#include <algorithm>
#include <cstdio>

namespace client {

// A COLORREF has red in its lowest byte, so the bytes are written from the lowest up: 0x0000FF
// becomes "#ff0000".
void AddColour(std::string& style, const char* name, COLORREF colour)
{
    char text[48];
    std::snprintf(text, sizeof text, "%s:#%02x%02x%02x;", name, colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF);
    style += text;
}

// A point has 20 twips. "%g" leaves out needless zeros: 240 gives "12pt", 250 gives "12.5pt".
void AddPoints(std::string& style, const char* name, int32_t twips)
{
    char text[48];
    std::snprintf(text, sizeof text, "%s:%gpt;", name, twips / 20.0);
    style += text;
}

// The format must take exactly one double. Results of more than 47 characters are cut off.
void AddNumber(std::string& style, const char* format, double number)
{
    char text[48];
    std::snprintf(text, sizeof text, format, number);
    style += text;
}

// Writes plain ASCII, which every reader understands, whatever character set it assumes.
void C_HtmlWords::Text(std::u16string_view text, const S_HtmlElement* element)
{
    // A break that comes from a "br" element of the page is written as that element, with its
    // attributes.
    const bool isOfPage = mIsOfPage && element && element->name == "br";
    for (size_t place = 0; place < text.size(); ++place) {
        uint32_t character = text[place];
        // Joins the two halves of a character beyond 16 bits: 0xD83D and 0xDE00 give 0x1F600,
        // written as "&#128512;".
        if (character >= 0xD800 && character < 0xDC00 && place + 1 < text.size())
            character = 0x10000 + ((character & 0x3FF) << 10 | (text[++place] & 0x3FF));
        const bool isBreak = character == kLineBreak;
        const bool isBlank = character == ' ' || isBreak;
        switch (character) {
        case '&': mHtml += "&amp;"; break;
        case '<': mHtml += "&lt;"; break;
        case '>': mHtml += "&gt;"; break;
        case '\t': mHtml += mKeepsBlanks ? "\t" : "&nbsp;&nbsp;&nbsp; "; break;
        case kLineBreak:
            if (isOfPage)
                Put(Open(*element));
            else if (mKeepsBlanks)
                mHtml += '\n';
            else
                PutBreak();
            break;
        case kPageBreak:
        // These breaks write nothing.
        case kColumnBreak: break;
        // Browsers show only the first of several blanks.
        case ' ': mHtml += mIsAfterBlank && !mKeepsBlanks ? "&nbsp;" : " "; break;
        case 0xA0: mHtml += mKeepsBlanks ? "&#160;" : "&nbsp;"; break;
        default:
            if (character < 0x80)
                mHtml += static_cast<char>(character);
            else
                mHtml += "&#" + std::to_string(character) + ";";
        }
        // Outlives the call, so a blank at the start of the next run still knows about one at the
        // end of this run.
        mIsAfterBlank = isBlank;
    }
}

// Makes a text fit for an attribute in double quotes. It borrows Text by emptying mHtml for a
// while, and puts back everything that Text changes. Blanks are kept during this, so that no
// "&nbsp;" or "br" gets into the value.
std::string C_HtmlWords::Escaped(std::u16string_view text)
{
    std::string former = std::exchange(mHtml, {});
    const bool keptBlanks = std::exchange(mKeepsBlanks, true);
    const bool wasAfterBlank = mIsAfterBlank;
    Text(text);
    mKeepsBlanks = keptBlanks;
    mIsAfterBlank = wasAfterBlank;
    // Text leaves quotes as they are. The replacement contains none itself, so the search comes to
    // an end.
    for (size_t place = 0; (place = mHtml.find('"', place)) != std::string::npos;)
        mHtml.replace(place, 1, "&quot;");
    // Puts the page back into mHtml and leaves the escaped text in `former`.
    std::swap(former, mHtml);
    return former;
}

// An element may be opened several times, for instance when its text is split by another link.
// From the second time on, its copy loses what may occur only once in a page.
S_HtmlTag C_HtmlWords::Open(const S_HtmlElement& element)
{
    S_HtmlTag tag = element;
    if (!mNamed.insert(&element).second) {
        tag.Remove("id");
        if (tag.name == "a")
            tag.Remove("name");
        if (tag.name == "li") // a further item gets the next number
            tag.Remove("value");
    }
    return tag;
}

// Closes from the innermost element outwards until `count` are left, which keeps the tags properly
// nested.
void C_HtmlWords::Leave(size_t count)
{
    for (; mOpen.size() > count; mOpen.pop_back())
        mHtml += mOpen.back().end;
}

// Applies to a look what the element changed on its page, not the whole look that it had there.
// Parts that the element left alone thus keep their value from `look`.
void TakeLook(const S_HtmlElement& element, S_CharacterFormat& look)
{
    const S_CharacterFormat& before = *element.around;
    const S_CharacterFormat& behind = *element.inside;
    const auto Take = [&](auto S_CharacterFormat::*part) {
        if (before.*part != behind.*part)
            look.*part = behind.*part;
    };
    Take(&S_CharacterFormat::face);
    // These sizes are relative: if the element went from 200 to 160, a look of 240 becomes 192.
    // The lower bound of 1 avoids a division by zero.
    if (element.name == "small" || element.name == "big")
        look.size = static_cast<int32_t>(int64_t{look.size} * behind.size / std::max(before.size, 1));
    else
        Take(&S_CharacterFormat::size);
    Take(&S_CharacterFormat::colour);
    Take(&S_CharacterFormat::background);
    // Marks the bits that the element switched on or off. Only these are taken over.
    const uint32_t changed = before.style ^ behind.style;
    look.style = (look.style & ~changed) | (behind.style & changed);
}

namespace {

constexpr uint32_t kForAll = kUnderlined | kStruckOut | kHiddenText; // elements inside can't switch these styles off

// Elements inside a link have its field too, but share it with what is around them. Only the
// element that brings in the field is the link.
bool IsLink(const S_HtmlElement& element)
{
    return element.inside->field && element.inside->field != element.around->field;
}

} // namespace

// Returns the elements in which a text must stand, the outermost first. `names` gets the places with names inside the
// link, which are written in front of it, since both are "a" elements.
std::vector<C_HtmlWords::S_Open> C_HtmlWords::FindWanted(const S_HtmlElement* innermost, const S_TextField* link,
                                                         const S_CharacterFormat& text, std::string& names)
{
    std::vector<S_Open> wanted;
    // Walks outwards and inserts at the front, so the outermost element ends up first.
    for (const S_HtmlElement* element = innermost; element; element = element->outer.get()) {
        // The styles that the element switches on although the text does not have them.
        const uint32_t added = element->inside->style & ~element->around->style & ~text.style;
        // A link element is left out if the text is no longer in a link. Another element is left
        // out if it adds an unwanted style and either can't be overruled from inside or has no
        // attributes to lose. For text no longer bold, a plain "b" element disappears, while one
        // with a class stays and Run writes "font-weight:normal" inside it.
        const bool isUnwanted = IsLink(*element) ? !link : added && (added & kForAll || element->attributes.empty());
        if (link && element->name == "a" && !IsLink(*element)) {
            const std::string_view name = element->Get(element->Get("id").empty() ? "name" : "id");
            // The insertion makes sure that a name is written once, even if the link's text
            // consists of several runs.
            if (mNamed.insert(element).second && !name.empty())
                names = "<a name=\"" + std::string(name) + "\"></a>" + names;
        } else if (!isUnwanted && !element->WriteEnd().empty()) {
            // Elements without a closing tag can't stand around a text and are skipped.
            wanted.insert(wanted.begin(), {element, IsLink(*element) ? link : nullptr, {}});
        }
    }
    // No element of the page carries this link, so it gets an "a" of its own. It goes outermost,
    // except when an element's style sets the text decoration: then it goes innermost, so that its
    // look applies after that of the element.
    if (link && std::ranges::none_of(wanted, [](const S_Open& open) { return open.link; })) {
        const auto hidesLine = [](const S_Open& open) {
            return open.element->Get("style").find("text-decoration") != std::string_view::npos;
        };
        wanted.insert(std::ranges::any_of(wanted, hidesLine) ? wanted.end() : wanted.begin(), {nullptr, link, {}});
    }
    return wanted;
}

// Opens the elements in which a text stands and closes others. Returns how text looks there.
S_CharacterFormat C_HtmlWords::Enter(const HtmlElementPtr& innermost, const S_TextField* link,
                                     const S_CharacterFormat& text)
{
    std::string names;
    std::vector<S_Open> wanted = FindWanted(mIsOfPage ? innermost.get() : nullptr, link, text, names);
    // The elements that are already open and still wanted stay open. Links are compared by
    // address, so neighbouring runs with the same field share one "a".
    size_t common = 0;
    while (common < std::min(wanted.size(), mOpen.size()) && wanted[common].element == mOpen[common].element &&
           wanted[common].link == mOpen[common].link)
        ++common;
    // With names to write, everything is closed first, because they must not end up inside a link
    // that is still open.
    Leave(names.empty() ? common : common = 0);
    mHtml += names;
    // The look is built up through all wanted elements, including those that were open before and
    // are not written again.
    S_CharacterFormat look = mBase;
    for (size_t index = 0; index < wanted.size(); ++index) {
        S_Open& open = wanted[index];
        if (!open.element) {
            // Browsers show a link without a style of its own underlined and coloured, so Run has
            // to start from that look.
            look.style |= kUnderlined;
            look.colour = kLinkColour;
        } else {
            TakeLook(*open.element, look);
        }
        if (index < common)
            continue;
        if (open.element) {
            S_HtmlTag tag = Open(*open.element);
            // The element is the page's, but its target has been replaced. It keeps its other
            // attributes.
            if (open.link && open.link != open.element->inside->field.get())
                tag.Set("href", Escaped(open.link->GetLinkTarget()));
            Put(tag);
            open.end = tag.WriteEnd();
        } else {
            mHtml += "<a href=\"" + Escaped(open.link->GetLinkTarget()) + "\"" + FontOfField(*open.link, text) +
                     Utf8FromWide(open.link->attributes) + ">";
            open.end = "</a>";
        }
        mOpen.push_back(std::move(open));
    }
    return look;
}

// Returns the font of a field, which servers expect right behind the target.
std::string C_HtmlWords::FontOfField(const S_TextField& field, const S_CharacterFormat& look)
{
    // Attributes that begin with " data-" came from the page and are written by Enter, so the font
    // must not be added again.
    if (field.GetLinkTarget() != kFieldLink || field.attributes.starts_with(u" data-"))
        return {};
    constexpr uint32_t kStyles = kUnderlined | kBold | kItalic | kStruckOut;
    const C_StringU font = FormatFontDescription(C_MultiString(C_StringU(look.face)), look.size / 20,
                                                 static_cast<int16_t>(look.style & kStyles));
    return " data-font=\"" + Escaped(std::u16string(font.GetView())) + "\"";
}

// Writes the marks up to and including `place`. `mark` goes on counting between calls, so each
// mark is handled once; the marks must be sorted by place.
void C_HtmlWords::Marks(const S_Paragraph& paragraph, size_t& mark, int32_t place)
{
    for (; mark < paragraph.marks.size() && paragraph.marks[mark].place <= place; ++mark) {
        const S_TextMark& own = paragraph.marks[mark];
        // Looks for the name as an attribute's value in markup that was kept, such as name="top".
        // The bookmark would otherwise be written twice.
        const auto HasName = [&](const S_TextMark& other) {
            return other.kind == S_TextMark::Kept && other.name.find(u"=\"" + own.name + u'"') != std::u16string::npos;
        };
        // A bookmark gets an anchor only if neither an element of the page nor kept markup already
        // supplies its name.
        const bool isName = own.kind == S_TextMark::BookmarkStart && !(mIsOfPage && own.element) &&
                            std::ranges::none_of(paragraph.marks, HasName);
        if (!isName && !(own.kind == S_TextMark::Kept && own.name.starts_with(u'<')))
            continue;
        // An "a" element with a name must not stand in a link, which is one as well.
        const S_CharacterFormat& around = own.element && !isName ? *own.element->inside : mBase;
        // A name leaves the page's elements first; kept markup goes back into the element where it
        // stood.
        Enter(isName ? nullptr : own.element, around.field.get(), around);
        mHtml += isName ? "<a name=\"" + Escaped(own.name) + "\"></a>" : Utf8FromWide(own.name);
        mIsAfterBlank = mIsAfterBlank && isName;
    }
}

// `around` is the look that the place gives by itself, and `own` the page's element of the
// paragraph, or null. An element opened here is also closed here.
void C_HtmlWords::Write(const S_Paragraph& paragraph, const S_CharacterFormat& around, const S_HtmlElement* own)
{
    mBase = around;
    mKeepsBlanks = own && own->keepsBlanks;
    mIsAfterBlank = true;
    size_t mark = 0;
    int32_t begin = 0;
    const auto length = static_cast<int32_t>(paragraph.text.size());
    for (const S_TextRun& run : paragraph.runs) {
        const S_CharacterFormat& format = *run.format;
        const S_TextField* const link =
            format.field && !format.field->GetLinkTarget().empty() ? format.field.get() : nullptr;
        while (begin < run.end) {
            // Takes all marks up to `begin`, so the next one lies behind it and each round of the
            // loop moves on.
            Marks(paragraph, mark, begin);
            // Cuts the run at the next mark: a run from 0 to 10 with a mark at 4 is written as 0
            // to 4, the mark, then 4 to 10.
            const int32_t end =
                mark < paragraph.marks.size() ? std::min(run.end, paragraph.marks[mark].place) : run.end;
            const S_CharacterFormat look = Enter(format.element, link, format);
            std::u16string text = paragraph.text.substr(static_cast<size_t>(begin), static_cast<size_t>(end - begin));
            // Markup that is still to come would stand behind the blank, so the text would not be
            // the last of its line.
            const bool isLast =
                end == length && !mKeepsBlanks &&
                std::none_of(paragraph.marks.begin() + static_cast<ptrdiff_t>(mark), paragraph.marks.end(),
                             [](const S_TextMark& own) { return own.kind == S_TextMark::Kept; });
            if (isLast && text.ends_with(u' ')) // a blank at the end of a line would be lost
                text.back() = 0xA0;
            if (format.object && format.object->kind == S_TextObject::Picture)
                Picture(*format.object, mIsOfPage ? format.element.get() : nullptr);
            else if (format.object) {
                // Text inside an object is written without the page's elements and measured
                // against the look reached here.
                for (const ParagraphPtr& inner : format.object->story)
                    C_HtmlWords(mHtml, mDocument, false).Write(*inner, look);
            } else
                Run(text, format, look);
            // A break at the very end only ends the line, so it is written twice.
            if (end == length && text.ends_with(kLineBreak))
                Text(std::u16string_view(&kLineBreak, 1));
            begin = end;
        }
    }
    // Gives back the blank that C_HtmlReader::AddParagraph dropped at the end, in the element
    // where it stood, so that an unchanged paragraph keeps it.
    if (own && own->endsWithBlank && mark == paragraph.marks.size() && !paragraph.text.empty()) {
        const S_CharacterFormat& look = own->lastBlank ? *own->lastBlank->inside : mBase;
        Enter(own->lastBlank, look.field.get(), look);
        mHtml += ' ';
    }
    // Catches the marks at the very end. In a paragraph without runs, all its marks are written
    // here.
    Marks(paragraph, mark, INT32_MAX);
    Leave(0);
}

// The face stands in single quotes, as the style itself is put in double ones. Known replacements
// follow behind a comma.
std::string C_HtmlWords::StyleOfFace(const std::u16string& face)
{
    const auto others = mDocument.otherFaces.find(face);
    return "font-family:'" + Escaped(face) + "'" +
           (others == mDocument.otherFaces.end() ? "" : "," + Escaped(others->second)) + ";";
}

// Looks that have an element of their own ("b", "sup") get it, which keeps pages short. The others become a style.
void C_HtmlWords::Run(std::u16string_view text, const S_CharacterFormat& look, const S_CharacterFormat& around)
{
    std::string style;
    // Each part of the style ends with a semicolon, which the writing of the "span" below relies
    // on.
    if (look.face != around.face)
        style += StyleOfFace(look.face);
    if (look.size != around.size)
        AddPoints(style, "font-size", look.size);
    // The automatic colour has no value of its own to write and becomes black.
    if (look.colour != around.colour)
        AddColour(style, "color", look.colour == kAutomaticColour ? 0 : look.colour);
    if (look.background != around.background) {
        if (look.background == kAutomaticColour)
            style += "background-color:transparent;";
        else
            AddColour(style, "background-color", look.background);
    }
    static constexpr struct
    {
        uint32_t bit;
        const char* element; // null: a style
        const char* on;
        const char* off;
    } kStyles[] = {{kBold, "b", "", "font-weight:normal;"},
                   {kItalic, "i", "", "font-style:normal;"},
                   {kUnderlined, "u", "", "text-decoration:none;"},
                   {kStruckOut, "s", "", "text-decoration:none;"},
                   {kSuperscript, "sup", "", "vertical-align:baseline;"},
                   {kSubscript, "sub", "", "vertical-align:baseline;"},
                   {kCapitals, nullptr, "text-transform:uppercase;", "text-transform:none;"},
                   {kSmallCapitals, nullptr, "font-variant:small-caps;", "font-variant:normal;"},
                   {kHiddenText, nullptr, "display:none;", "display:inline;"}};
    const uint32_t seen = look.GetSeenStyle();
    std::string begin, end;
    for (const auto& entry : kStyles) {
        // Skips styles that the surrounding look already has in the same state, whether on or off.
        if (!((seen ^ around.style) & entry.bit))
            continue;
        if (!(seen & entry.bit)) {
            style += entry.off;
        } else if (!entry.element) {
            style += entry.on;
        } else {
            // Opening tags are added at the end and closing ones at the front, so they nest: bold
            // and italic give "<b><i>", then "</i></b>".
            begin += std::string("<") + entry.element + ">";
            end = std::string("</") + entry.element + ">" + end;
        }
    }
    // Cuts off the last semicolon, which needs a style that is not empty.
    if (!style.empty())
        mHtml += "<span style=\"" + style.substr(0, style.size() - 1) + "\">";
    mHtml += begin;
    Text(text, look.element.get());
    mHtml += end;
    if (!style.empty())
        mHtml += "</span>";
}

void C_HtmlWords::Picture(const S_TextObject& picture, const S_HtmlElement* element)
{
    // Only an "img" element of the page can be written again as it was.
    const S_TextObject* const former = element && element->name == "img" ? element->inside->object.get() : nullptr;
    mIsAfterBlank = false;
    const auto isSame = [&](auto S_TextObject::*part) { return former && former->*part == picture.*part; };
    // The size is left out of this test, because a new one can be set in the page's own tag.
    if (isSame(&S_TextObject::data) && isSame(&S_TextObject::instruction) && isSame(&S_TextObject::place) &&
        isSame(&S_TextObject::inLine) && isSame(&S_TextObject::cropping)) {
        S_HtmlTag tag = Open(*element);
        if (!isSame(&S_TextObject::width) || !isSame(&S_TextObject::height)) {
            const std::string width = std::to_string(picture.width / kPixelTwips);
            const std::string height = std::to_string(picture.height / kPixelTwips);
            tag.Set("width", width);
            tag.Set("height", height);
            // A size in the element's style would outweigh the attributes, so the new one is added
            // there too; among equal declarations the later one counts.
            if (!tag.Get("style").empty())
                tag.AddStyle("width:" + width + "px;height:" + height + "px;");
        }
        Put(tag);
        return;
    }
    std::string source;
    // The instruction comes first; the data is turned into an address only when there is none.
    if (!picture.instruction.empty())
        source = Escaped(picture.instruction);
    else if (!picture.data.empty())
        source = MakeAddressOfPicture(picture);
    std::string align;
    if (picture.place && picture.place->side != S_ObjectPlace::AtX)
        align = picture.place->side == S_ObjectPlace::Right ? " align=\"right\"" : " align=\"left\"";
    else if (picture.inLine != S_TextObject::OnLine)
        align = picture.inLine == S_TextObject::Middle ? " align=\"middle\"" : " align=\"top\"";
    // The kept attributes can follow as they are, since C_HtmlReader::Picture left out the four
    // that may be written here: source, width, height and alignment.
    mHtml += "<img src=\"" + source + "\" width=\"" + std::to_string(picture.width / kPixelTwips) + "\" height=\"" +
             std::to_string(picture.height / kPixelTwips) + "\"" + align + Utf8FromWide(picture.attributes) +
             (mIsXml ? " />" : ">");
}

} // namespace client
