/*
 * Makes web pages fit for libxml2's HTML parser and writes parsed nodes back as markup. Before
 * parsing, a page is copied in one pass from front to back, with tags and characters added or
 * replaced on the way, and a table of places is kept so that a place in the result can be traced
 * to the page. After parsing, nodes become tags whose attribute values stay escaped, so they can
 * be changed and written again as they are. Both halves share the substitute for colons in names:
 * it must go in before parsing and come out when names are read. The remaining functions classify
 * names and search the chain of elements for a look.
 */
#include "rich_text/html_source.h"

#include "platform/system/code_pages.h"
#include "rich_text/character_names.h"
#include "rich_text/html_styles.h"

#include <algorithm>
#include <libxml/HTMLparser.h>
#include <span>
#include <string_view>
#include <utility>

namespace client {

namespace {

// The parser has null where a node has no name or content, which reads as empty here. The view
// points into the tree, so it must not outlive the node.
std::string_view TextOf(const xmlChar* text)
{
    return text ? reinterpret_cast<const char*>(text) : "";
}

bool IsOneOf(std::string_view tag, std::span<const std::string_view> tags)
{
    return std::ranges::find(tags, tag) != tags.end();
}

constexpr std::string_view kColon = ".."; // stands for a colon in names, since the parser would drop the part before it

// Undoes what the preparation did to names with a colon: "o..p" becomes "o:p" again. Only the
// first pair of dots is replaced.
std::string TagName(const xmlNode& element)
{
    std::string name(TextOf(element.name));
    if (const size_t place = name.find(kColon); place != std::string::npos)
        name.replace(place, kColon.size(), ":");
    return name;
}

// The result is pure ASCII, since characters from 0x80 on are written as decimal numbers. Quotes
// are only escaped for attributes, which are written between double quotes.
std::string Escaped(std::string_view utf8, bool isAttribute, bool isPreformatted = false)
{
    std::string html;
    const std::u16string text = WideFromUtf8(utf8);
    for (size_t place = 0; place < text.size(); ++place) {
        uint32_t character = text[place];
        // Characters beyond 0xFFFF come as two units that must be joined, or two meaningless
        // numbers would be written. 0xD83D and 0xDE00 give 0x10000 + (0x3D << 10 | 0x200) =
        // 0x1F600, written as "&#128512;". The second unit is skipped by the increment inside.
        if (character >= 0xD800 && character < 0xDC00 && place + 1 < text.size())
            character = 0x10000 + ((character & 0x3FF) << 10 | (text[++place] & 0x3FF));
        if (character == '&')
            html += "&amp;";
        else if (character == '<')
            html += "&lt;";
        else if (character == '>')
            html += "&gt;";
        else if (character == '"' && isAttribute)
            html += "&quot;";
        else if (character == 0xA0 && !isPreformatted) // in preformatted text some programs lose "&nbsp;"
            html += "&nbsp;";
        else if (character < 0x80)
            html += static_cast<char>(character);
        else
            html += "&#" + std::to_string(character) + ";";
    }
    return html;
}

// True for scripts and style sheets, whose content is no text of the page.
bool IsRaw(const xmlNode* element)
{
    const std::string_view name = element ? TextOf(element->name) : "";
    return name == "script" || name == "style";
}

// Looks at the element itself and everything around it, so text in a "b" within a "pre" counts as
// well. The pointer is null, and so false, if the walk passes the outermost element.
bool IsPreformatted(const xmlNode* element)
{
    while (element && TextOf(element->name) != "pre")
        element = element->parent;
    return element;
}

// Appends the node with all it contains, calling itself for children. Types without a case write
// nothing, and that includes the document node, so a caller has to pass the nodes below it.
void Write(const xmlNode& node, std::string& html, bool isXml)
{
    switch (node.type) {
    case XML_TEXT_NODE:
        // Scripts and style sheets are written as they are, because browsers do not resolve
        // entities in them: an escaped "<" would change the code.
        html += IsRaw(node.parent) ? std::string(TextOf(node.content))
                                   : Escaped(TextOf(node.content), false, IsPreformatted(node.parent));
        break;
    case XML_CDATA_SECTION_NODE: html += TextOf(node.content); break;
    case XML_COMMENT_NODE: html.append("<!--").append(TextOf(node.content)).append("-->"); break;
    case XML_PI_NODE:
        html.append("<?").append(TextOf(node.name)).append(" ").append(TextOf(node.content)).append(">");
        break;
    case XML_DTD_NODE: {
        // libxml2 lays out the beginning of xmlDtd like xmlNode, with the type first, so the type
        // checked above makes this cast valid.
        const auto& type = reinterpret_cast<const xmlDtd&>(node);
        html.append("<!DOCTYPE ").append(TextOf(type.name));
        if (type.ExternalID)
            html.append(" PUBLIC \"").append(TextOf(type.ExternalID)).append("\"");
        // The word SYSTEM is only written without a public identifier; behind one, the second
        // string follows directly.
        if (type.SystemID)
            html.append(type.ExternalID ? " \"" : " SYSTEM \"").append(TextOf(type.SystemID)).append("\"");
        html += ">\n";
        break;
    }
    case XML_ELEMENT_NODE:
        html += ReadTag(node).Write(isXml);
        for (const xmlNode* child = node.children; child; child = child->next)
            Write(*child, html, isXml);
        html += S_HtmlTag{TagName(node), {}}.WriteEnd();
        break;
    default: break;
    }
}

// Many pages have lists right in lists, between the items. The parser would end the outer one there, so the inner one
// becomes a part of the item before it, or of an element without a number where there is none.
class C_InnerLists
{
public:
    explicit C_InnerLists(std::string& page)
        : mPage(page)
    {
    }

    // An item that ended just before is opened again: its "</li>" becomes "</xx>", and the real
    // end is kept for ListEnded to write behind the inner list. The length stays the same, so
    // places noted earlier remain right. If only blanks follow the outer list's own tag, there is
    // no item to use, and a "div" is put around the inner list instead. In other cases an empty
    // end is stored, so that each beginning has its entry.
    void ListBegins() // called before the list's tag is copied
    {
        constexpr std::string_view kOwnElement = "</div>";
        std::string end;
        if (mPartBegin != kNone && IsBlankFrom(mPartEnd)) {
            end = mPage.substr(mPartBegin, mPartEnd - mPartBegin);
            std::fill_n(mPage.begin() + static_cast<ptrdiff_t>(mPartBegin) + 2, end.size() - 3,
                        'x'); // the closing tag gets an unknown name, so it ends nothing
        } else if (mListBegin != kNone && IsBlankFrom(std::min(mPage.find('>', mListBegin), mPage.size() - 1) + 1)) {
            end = kOwnElement;
            mPage += "<div>";
        }
        mEnds.push_back(std::move(end)); // of the element into which the list was put
        mListBegin = mPage.size();
        // Items before this list must not be taken for items in it.
        mPartBegin = kNone;
    }
    // Called after the list's closing tag is copied, so that the end of the element around it
    // comes behind that tag. A closing tag without a list finds no entry and changes nothing.
    void ListEnded()
    {
        mListBegin = kNone;
        if (mEnds.empty())
            return;
        const size_t end = mPage.size();
        mPage += mEnds.back();
        // The end just written counts as the end of an item. A second list right behind the first
        // therefore goes into the same item.
        if (!mEnds.back().empty())
            ItemEnded(end);
        mEnds.pop_back();
    }
    void ItemEnded(size_t tag)
    {
        mPartBegin = tag;
        mPartEnd = mPage.size();
    }

private:
    static constexpr size_t kNone = std::string::npos;

    bool IsBlankFrom(size_t place) const { return mPage.find_first_not_of(" \t\r\n", place) == std::string::npos; }

    std::string& mPage;
    std::vector<std::string> mEnds; // for each open list: the end of the element around it
    size_t mListBegin = kNone;      // where the last open list begins
    size_t mPartBegin = kNone;      // where the last tag begins that ended a part of a list
    size_t mPartEnd = 0;
};

} // namespace

namespace {

constexpr std::string_view kTagsOfHead[] = {"<html", "<head", "</head", "<title",    "</title",
                                            "<meta", "<link", "<base",  "<noscript", "</noscript"};
constexpr std::string_view kLettersOfNames = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";

} // namespace

// Walks outwards from the element of the hidden text, then from that of the paragraph, and takes
// the first look around an element that is not hidden itself. From the first walk the look gets
// the next outer element, from the second none. If both walks fail, the result is a default look
// with the face of the hidden text.
S_CharacterFormat FindSeenLook(const S_Paragraph& paragraph, const S_CharacterFormat& unseen)
{
    for (const HtmlElementPtr& innermost : {unseen.element, paragraph.origin.element}) {
        for (const S_HtmlElement* element = innermost.get(); element && element->around;
             element = element->outer.get()) {
            if (element->around->style & kHiddenText)
                continue;
            S_CharacterFormat look = *element->around;
            look.element = innermost == unseen.element ? element->outer : nullptr;
            return look;
        }
    }
    S_CharacterFormat look;
    look.face = unseen.face;
    return look;
}

// The element that made the link is the one whose field differs inside and around it, so elements
// within the link, such as bold text, are passed over. Without such an element there is no result.
std::optional<S_CharacterFormat> FindLookAroundLink(const S_CharacterFormat& link)
{
    for (const S_HtmlElement* element = link.element.get(); element; element = element->outer.get()) {
        if (element->inside->field == element->around->field)
            continue;
        S_CharacterFormat look = *element->around;
        look.element = element->outer;
        return look;
    }
    return std::nullopt;
}

// The comparison is exact, so the name must be in lower case and without brackets. The same holds
// for IsForeign.
bool IsBlock(std::string_view name)
{
    static constexpr std::string_view kNames[] = {
        "p",     "div",    "h1",      "h2",       "h3",      "h4",         "h5",        "h6",
        "li",    "ul",     "ol",      "pre",      "address", "center",     "dl",        "dt",
        "dd",    "form",   "section", "article",  "header",  "footer",     "main",      "nav",
        "aside", "figure", "table",   "fieldset", "hr",      "figcaption", "blockquote"};
    return IsOneOf(name, kNames);
}

bool IsForeign(std::string_view name)
{
    static constexpr std::string_view kNames[] = {
        "script",   "style", "link",  "meta", "base",   "object", "iframe", "input",  "select",  "button",
        "textarea", "video", "audio", "svg",  "canvas", "map",    "embed",  "applet", "template"};
    return IsOneOf(name, kNames);
}

size_t S_PreparedPage::FindInPage(size_t place) const
{
    // Entries are sorted by their place in the result, as they are added while it grows. The last
    // one at or before the place counts, and the distance from it is the same in both texts. If
    // "<body>" was added at the very beginning, the entry is (6, 0), and place 10 leads to 0 + (10
    // - 6) = 4. Before the first entry both texts agree.
    const auto next = std::ranges::upper_bound(moved, place, {}, [](const auto& entry) { return entry.first; });
    return next == moved.begin() ? place : next[-1].second + (place - next[-1].first);
}

namespace {

// Copies a page part by part, and changes what the parser would read in another way than browsers.
class C_PagePreparation
{
public:
    explicit C_PagePreparation(std::string_view page)
        : mWhole(page)
        , mRest(page)
    {
        mResult.html.reserve(page.size());
    }

    // Each turn copies the text up to the next "<" and then at least one character of what begins
    // there, so the loop ends. CopyTag stops behind a tag's name, which means that attributes and
    // the closing ">" arrive here as text in the next turn.
    S_PreparedPage Run()
    {
        if (constexpr std::string_view kMark = "\xEF\xBB\xBF"; mRest.starts_with(kMark)) { // of UTF-8, which is no text
            mRest.remove_prefix(kMark.size());
            Moved();
        }
        while (!mRest.empty()) {
            const std::string_view next = mRest.substr(0, mRest.find('<'));
            // For "<html lang="en">Hello" the rest after the name is split behind the ">", so
            // "<body>" lands before "Hello" and not inside the tag. Without a ">" the sum wraps
            // around to 0, and all of it is text.
            const size_t text = next.rfind('>') + 1; // text may follow the rest of a tag
            if (!mHasBody && !mIsInTitle && !Trimmed(next.substr(text)).empty()) {
                CopyText(text);
                Put("<body>"); // without it the parser would make the text a paragraph with space around it
                mHasBody = true;
            }
            CopyText(std::min(mRest.find('<'), mRest.size()));
            // Comments are copied whole, because a "<" in them begins no tag.
            if (mRest.starts_with("<!--")) {
                CopyBehind("-->");
            } else if (Begins("<script") || Begins("<style")) {
                Copy(1);
                // Stops behind the next "</", so a "<" or "&" before it is left alone. The
                // remainder of the closing tag is copied as text in the next turn.
                CopyBehind("</");
            } else if (mRest.starts_with("<!") && !mRest.starts_with("<![CDATA[") && !Begins("<!doctype")) {
                HideCondition();
            } else if (mRest.starts_with("<?")) {
                Copy(2);
            } else if (!mRest.empty()) {
                CopyTag();
            }
        }
        return std::move(mResult);
    }

private:
    // Notes that the present end of the result belongs to the first character not copied yet. It
    // must be called when both sides are up to date, after anything that makes their lengths grow
    // apart.
    void Moved() { mResult.moved.emplace_back(mResult.html.size(), mWhole.size() - mRest.size()); }
    void Put(std::string_view added)
    {
        mResult.html += added;
        Moved();
    }
    // The length may exceed the rest: substr cuts it by itself, but remove_prefix needs the limit.
    void Copy(size_t length)
    {
        mResult.html += mRest.substr(0, length);
        mRest.remove_prefix(std::min(length, mRest.size()));
    }
    // Copies everything that is left if the end is not found, as in a comment that is never
    // closed.
    void CopyBehind(std::string_view end)
    {
        const size_t found = mRest.find(end);
        Copy(found == std::string_view::npos ? mRest.size() : found + end.size());
    }
    // Only the page's letters are made small, so the tag must be given in lower case.
    bool Begins(std::string_view tag) const
    {
        const auto Small = [](char letter) {
            return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 0x20) : letter;
        };
        return mRest.size() > tag.size() && std::ranges::equal(mRest.substr(0, tag.size()), tag, {}, Small);
    }

    // The parser only knows the characters that had names in its time, so newer names are replaced here.
    void CopyText(size_t length)
    {
        // Counts from the end of the page, since mRest shrinks from the front while this number
        // stays valid.
        const size_t rest = mRest.size() - std::min(length, mRest.size());
        while (mRest.size() > rest) {
            const std::string_view part = mRest.substr(0, mRest.size() - rest);
            const size_t name = part.find('&');
            Copy(std::min(name, part.size()));
            if (name == std::string_view::npos)
                break;
            const size_t end = std::min(mRest.find_first_not_of(kLettersOfNames, 1), mRest.size());
            const bool isEnded = mRest.substr(end).starts_with(';');
            const std::u32string_view characters = FindNamedCharacters(mRest.substr(1, end - 1));
            const bool isOld = characters.size() == 1 && characters[0] >= 0xA0 && characters[0] <= 0xFF;
            // Without a semicolon only single characters from 0xA0 to 0xFF are replaced, so "&copy
            // 1999" becomes "&#169; 1999". For other names just the "&" is copied, and the search
            // goes on behind it.
            if (characters.empty() || (!isEnded && !isOld)) { // old pages write "&copy 1999"
                Copy(1);
                continue;
            }
            // The name has to go before Put is called, because Put notes the place where mRest
            // begins then.
            mRest.remove_prefix(end + isEnded);
            std::string numbers;
            for (const char32_t character : characters)
                numbers += "&#" + std::to_string(uint32_t{character}) + ";";
            Put(numbers);
        }
    }

    // A condition or unknown markup becomes a comment, since browsers pass over it, too.
    void HideCondition()
    {
        // "<![endif]>" becomes "<!--[endif]-->". Without a ">" the whole rest of the page goes
        // into the comment.
        const size_t end = std::min(mRest.find('>'), mRest.size());
        mResult.html.append("<!--").append(mRest.substr(2, end - 2)).append("-->");
        mRest.remove_prefix(std::min(end + 1, mRest.size()));
        Moved();
    }

    // Copies only the tag's name, up to a blank, ">" or colon, except for the closing tags of
    // lists and items, which are copied whole.
    void CopyTag()
    {
        const size_t name = std::min(mRest.find_first_of(" \t\r\n>:"), mRest.size());
        const std::string tag = Lower(mRest.substr(0, name));
        const bool isTag = tag.size() > 1 && (tag[1] == '/' || (tag[1] >= 'a' && tag[1] <= 'z'));
        mIsInTitle = tag == "<title";
        // The first tag that does not belong to the head begins the body. A closing tag gets no
        // "<body>" before it, but none is added later, either. Scripts and style sheets do not
        // come here, so they may stand in the head.
        if (!mHasBody && isTag && !IsOneOf(tag, kTagsOfHead)) {
            if (tag != "<body" && tag[1] != '/')
                Put("<body>"); // the parser would put unknown elements into the head
            mHasBody = true;
        }
        if (tag == "<ul" || tag == "<ol") {
            // This must precede the copying of the tag, since the text before it may be changed or
            // get a "div" added.
            mLists.ListBegins();
            Moved();
        }
        const size_t begin = mResult.html.size();
        Copy(name);
        if (tag == "</ul" || tag == "</ol" || tag == "</li") {
            // The tag has to be complete in the result first: the lists note where it ends and may
            // add another end behind it.
            CopyBehind(">");
            tag == "</li" ? mLists.ItemEnded(begin) : mLists.ListEnded();
            Moved();
        } else if (mRest.starts_with(':') && isTag) {
            // "<o:p>" becomes "<o..p>", and TagName turns it back after parsing.
            mRest.remove_prefix(1);
            Put(kColon);
        }
    }

    const std::string_view mWhole;
    std::string_view mRest; // what is not copied yet
    S_PreparedPage mResult;
    // Refers to the string in mResult and appends to it directly, so Moved has to be called after
    // it was used.
    C_InnerLists mLists{mResult.html};
    // Once set it stays set, so at most one "<body>" is added.
    bool mHasBody = false;
    // True from "<title" to the next tag. The text between them must not begin the body.
    bool mIsInTitle = false;
};

} // namespace

S_PreparedPage PrepareHtml(const std::string_view whole)
{
    return C_PagePreparation(whole).Run();
}

// Only looks at what precedes the end of the "html" tag, for an XML declaration or the XHTML
// namespace. A page without "<html" in small letters counts as HTML.
bool IsXml(std::string_view page)
{
    const size_t begin = page.find("<html");
    const std::string_view head = page.substr(0, begin == std::string_view::npos ? 0 : page.find('>', begin));
    return head.find("<?xml") != std::string_view::npos || head.find("/xhtml\"") != std::string_view::npos;
}

std::string WriteMarkup(const xmlNode& node, bool isXml)
{
    std::string html;
    Write(node, html, isXml);
    return html;
}

// Values are stored escaped, and references the parser kept as nodes of their own are written as
// "&name;" again. An attribute without a value gets an empty one.
S_HtmlTag ReadTag(const xmlNode& element)
{
    S_HtmlTag tag{TagName(element), {}};
    for (const xmlAttr* attribute = element.properties; attribute; attribute = attribute->next) {
        std::string value;
        for (const xmlNode* part = attribute->children; part; part = part->next)
            value += part->type == XML_ENTITY_REF_NODE ? "&" + std::string(TextOf(part->name)) + ";"
                                                       : Escaped(TextOf(part->content), true);
        tag.attributes.emplace_back(TextOf(attribute->name), std::move(value));
    }
    return tag;
}

std::string WriteAttributes(const xmlNode& element, std::initializer_list<std::string_view> without)
{
    S_HtmlTag tag = ReadTag(element);
    for (const std::string_view name : without)
        tag.Remove(name);
    const std::string written = tag.Write();
    // Cuts off "<" with the name in front and ">" at the end. For a "td" with a class this leaves
    // " class="x"", with the leading blank, so it can directly follow a tag's name; without
    // attributes the result is empty.
    return written.substr(tag.name.size() + 1, written.size() - tag.name.size() - 2);
}

// Values are written as they are, so whoever sets one must have escaped it.
std::string S_HtmlTag::Write(bool isXml) const
{
    std::string html = "<" + name;
    for (const auto& [attribute, value] : attributes) {
        html.append(" ").append(attribute).append("=\"").append(value).append("\"");
    }
    return html + (isXml && WriteEnd().empty() ? " />" : ">");
}

// Elements that cannot have content get no closing tag. Write also uses the empty result to find
// out which tags end in " />" in XML.
std::string S_HtmlTag::WriteEnd() const
{
    static constexpr std::string_view kEmpty[] = {"area",  "base", "br",   "col",   "embed",  "hr",    "img",
                                                  "input", "link", "meta", "param", "source", "track", "wbr"};
    return IsOneOf(name, kEmpty) ? std::string() : "</" + name + ">";
}

// An existing attribute keeps its position, a new one goes to the end.
void S_HtmlTag::Set(std::string_view attribute, std::string value)
{
    const auto found = std::ranges::find(attributes, attribute, &std::pair<std::string, std::string>::first);
    if (found != attributes.end())
        found->second = std::move(value);
    else
        attributes.emplace_back(attribute, std::move(value));
}

void S_HtmlTag::Remove(std::string_view attribute)
{
    std::erase_if(attributes, [&](const auto& own) { return own.first == attribute; });
}

// A missing attribute and an empty one look the same. The view points into the tag, so it must not
// be used after Set or Remove.
std::string_view S_HtmlTag::Get(std::string_view attribute) const
{
    const auto found = std::ranges::find(attributes, attribute, &std::pair<std::string, std::string>::first);
    return found == attributes.end() ? std::string_view() : found->second;
}

namespace {

// Finds the end of a declaration in an attribute. Semicolons of entities and addresses do not end it.
size_t FindDeclarationEnd(std::string_view style)
{
    int depth = 0;
    bool isEntity = false;
    for (size_t place = 0; place < style.size(); ++place) {
        const char letter = style[place];
        depth += (letter == '(') - (letter == ')');
        if (letter == ';' && depth <= 0 && !isEntity)
            return place;
        isEntity = letter == '&' || (isEntity && letter != ';' && letter != ' ');
    }
    return style.size();
}

} // namespace

// New declarations replace former ones of the same name, and the others stay in front. With
// "color:red;margin:0" and the addition "color:blue;" the result is "margin:0;color:blue".
void S_HtmlTag::AddStyle(std::string_view style)
{
    if (style.empty())
        return;
    std::vector<std::string> added;
    ForEachStyle(style, [&](const std::string& own, std::string_view) { added.push_back(own); });
    std::string whole;
    for (std::string_view former = Get("style"); !former.empty();) {
        const size_t end = FindDeclarationEnd(former);
        const std::string_view own = former.substr(0, end);
        former.remove_prefix(std::min(end + 1, former.size()));
        if (!Trimmed(own).empty() &&
            std::ranges::find(added, Lower(Trimmed(own.substr(0, own.find(':'))))) == added.end())
            whole.append(own).append(";");
    }
    whole += style;
    // The last character is cut off, so the added style has to end in a semicolon. Set comes last
    // because the loop above reads the former value in place.
    Set("style", whole.substr(0, whole.size() - 1));
}

} // namespace client
