#include "rich_text/html_reader.h"

#include "base/text/base64.h"
#include "base/text/number_texts.h"
#include "base/values/font_description.h"
#include "platform/draw/flat.h"
#include "platform/system/code_pages.h"
#include "platform/system/loaded_library.h"
#include "rich_text/charsets.h"
#include "rich_text/html_bytes.h"
#include "rich_text/html_source.h"
#include "rich_text/html_styles.h"
#include "rich_text/html_tables.h"
#include "rich_text/links.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <cmath>
#include <libxml/HTMLparser.h>
#include <memory>
#include <optional>
#include <span>
#include <utility>

namespace client {

namespace {

constexpr int kDeepest = 200;

// Loaded with the first page.
class HtmlLibrary : public platform::LoadedLibrary
{
public:
    HtmlLibrary()
        : LoadedLibrary("libxml2.so.2")
    {
    }
    static const HtmlLibrary& Get()
    {
        static const HtmlLibrary library;
        return library;
    }

    decltype(&::htmlReadMemory) const htmlReadMemory = Find("htmlReadMemory");
    decltype(&::xmlFreeDoc) const xmlFreeDoc = Find("xmlFreeDoc");
};

bool IsOneOf(std::string_view name, std::span<const std::string_view> names)
{
    return std::ranges::find(names, name) != names.end();
}

// Not for reading, or nothing that a document of text could show. They come back as they were.
bool IsForeign(std::string_view name)
{
    static constexpr std::string_view kNames[] = {
        "script",   "style", "link",  "meta", "base",   "object", "iframe", "input",  "select",  "button",
        "textarea", "video", "audio", "svg",  "canvas", "map",    "embed",  "applet", "template"};
    return IsOneOf(name, kNames);
}

// Has a part that stands on lines of its own.
bool HoldsBlocks(const xmlNode& node)
{
    const std::string_view name = NameOf(node);
    if (name == "html" || name == "body" || name == "table" || name == "ul" || name == "ol")
        return true;
    if (name.empty() || IsForeign(name))
        return false;
    for (const xmlNode* child = node.children; child; child = child->next) {
        if (IsBlock(NameOf(*child)) || HoldsBlocks(*child))
            return true;
    }
    return false;
}

bool IsBlankText(const xmlNode& node)
{
    return node.type == XML_TEXT_NODE && Trimmed(reinterpret_cast<const char*>(node.content)).empty();
}

// --- The document ---------------------------------------------------------------------------------------------------

struct S_Look
{
    S_CharacterFormat character;
    S_ParagraphFormat paragraph;
    bool keepsBlanks = false;
    int32_t list = 0; // of the document
    int32_t listDepth = -1;
    int32_t listLeft = 0; // of what is around the outermost one
    HtmlElementPtr box;   // around paragraphs
};

class C_HtmlReader
{
public:
    C_HtmlReader(C_TextDocument& document, const S_PageOrigin& origin)
        : mDocument(document)
        , mOrigin(origin)
    {
        mLook.character = *document.defaultFormat;
    }

    void Read(const xmlNode* root, const S_PageText& page)
    {
        HtmlPieces source;
        mIsXml = IsXml(page.text);
        mPieces = &source;
        Parts(root);
        EndParagraph();
        if (mStory.empty())
            AddParagraph(ParagraphEnd::Paragraph);
        size_t end = mStory.size();
        FinishPieces(source, end);
        const size_t count = mStory.size();
        RepairTables(mStory);
        if (mStory.size() == count + 1) { // there must be one behind a table
            HtmlPieces* pieces = &source;
            const auto FindLast = [&pieces] {
                return std::ranges::find_if(pieces->rbegin(), pieces->rend(),
                                            [](const S_HtmlPiece& piece) { return piece.kind != S_HtmlPiece::Markup; });
            };
            while (FindLast() != pieces->rend() && FindLast()->kind == S_HtmlPiece::Box)
                pieces = &FindLast()->parts;
            pieces->insert(FindLast().base(), {.kind = S_HtmlPiece::Text, .paragraphs = {mStory.back()}});
        }
        TakeBytes(source, page.text, !page.keepsBytes);
        if (mIsXml && !source.empty())
            source.front().isXml = true;
        FillListLevels();
        mDocument.Replace(0, mDocument.GetParagraphs().size(), std::move(mStory));
        if (!Trimmed(page.text).empty()) // else it is written as a new one
            mDocument.source = std::make_shared<const HtmlPieces>(std::move(source));
    }

private:
    // --- The page as it came ---

    void KeepMarkup(std::string html)
    {
        if (mPieces)
            mPieces->push_back({.html = std::move(html)});
    }

    // Of an element that holds paragraphs. Each part that makes some is kept with them.
    void Parts(const xmlNode* parent)
    {
        if (!mPieces)
            return Children(parent);
        if (mDepth >= kDeepest) { // nobody reads it, but it comes back
            for (const xmlNode* child = parent->children; child; child = child->next)
                KeepMarkup(WriteMarkup(*child));
            return;
        }
        ++mDepth;
        bool isInText = false; // several parts make one paragraph
        for (const xmlNode* child = parent->children; child; child = child->next) {
            const std::string_view name = NameOf(*child);
            if (HoldsBlocks(*child)) {
                EndText(name);
                isInText = false;
                Node(child);
                continue;
            }
            if (name == "head") {
                Head(child);
                continue;
            }
            const bool isSeen =
                (child->type == XML_TEXT_NODE && !IsBlankText(*child)) || (!name.empty() && !IsForeign(name));
            if (!isInText && !isSeen) {
                TakeRules(*child);
                KeepMarkup(WriteMarkup(*child));
                continue;
            }
            if (!isInText || IsBlock(name)) {
                EndText(name);
                BeginText(IsBlock(name) ? child : nullptr);
            }
            mPieces->back().html += WriteMarkup(*child);
            HtmlPieces* const pieces = std::exchange(mPieces, nullptr);
            Node(child);
            mPieces = pieces;
            isInText = !IsBlock(name);
        }
        --mDepth;
    }

    // The number of an item stands before its first text, or by itself where a list or table begins the item.
    void EndText(std::string_view next)
    {
        const bool isOnlyNumber = mHasNumber && Current().text.empty();
        if (isOnlyNumber && next != "ul" && next != "ol" && next != "table" && next != "hr")
            return;
        if (isOnlyNumber)
            BeginText(nullptr);
        EndParagraph();
    }

    // Of one paragraph. A block that holds no others is its element.
    void BeginText(const xmlNode* block)
    {
        if (mCurrent) // they stand before it
            std::erase_if(mCurrent->marks, [](const S_TextMark& mark) { return mark.kind == S_TextMark::Kept; });
        mIsAfterBlank = true;
        mText = std::make_shared<S_HtmlElement>();
        if (block)
            static_cast<S_HtmlTag&>(*mText) = ReadTag(*block);
        mTextNode = block;
        mText->outer = mLook.box;
        mText->around = mText->inside = Share(mLook.character);
        mText->outerParagraph = std::make_shared<const S_ParagraphFormat>(mLook.paragraph);
        mPieces->push_back({.kind = S_HtmlPiece::Text, .element = mText, .begin = mStory.size()});
    }

    // Elements in a row often have the same look.
    CharacterFormatPtr Share(S_CharacterFormat look)
    {
        look.element = nullptr;
        if (!mShared || *mShared != look)
            mShared = std::make_shared<const S_CharacterFormat>(std::move(look));
        return mShared;
    }

    void Head(const xmlNode* head)
    {
        KeepMarkup(WriteMarkup(*head));
        for (const xmlNode* child = head->children; child; child = child->next) {
            if (NameOf(*child) == "title")
                Node(child);
            TakeRules(*child);
        }
    }

    void TakeRules(const xmlNode& node)
    {
        if (NameOf(node) != "style")
            return;
        ReadStyleRules(TextIn(node.children), mRules);
    }

    // Its own, behind what the page says about its kind.
    std::string StyleOf(const xmlNode& node) const
    {
        std::string style;
        for (const S_StyleRule& rule : mRules) {
            if (IsOfKind(node, rule.kind) && StandsIn(node, rule.around))
                style += rule.style + ';';
        }
        return style + AttributeOf(node, "style");
    }

    static bool IsOfKind(const xmlNode& node, const S_StyleKind& kind)
    {
        return (kind.element.empty() || kind.element == NameOf(node)) &&
               (kind.ofClass.empty() ||
                (' ' + AttributeOf(node, "class") + ' ').find(' ' + kind.ofClass + ' ') != std::string::npos) &&
               (kind.id.empty() || kind.id == AttributeOf(node, "id"));
    }

    static bool StandsIn(const xmlNode& node, const std::vector<S_StyleKind>& around)
    {
        const xmlNode* outer = node.parent;
        for (const S_StyleKind& kind : around) {
            while (outer && !kind.isParent && !IsOfKind(*outer, kind))
                outer = outer->parent;
            if (!outer || !IsOfKind(*outer, kind))
                return false;
            outer = outer->parent;
        }
        return true;
    }

    // Pieces get the paragraphs from their beginning to the next one's.
    void FinishPieces(HtmlPieces& pieces, size_t& end)
    {
        for (size_t index = pieces.size(); index-- > 0;) {
            S_HtmlPiece& piece = pieces[index];
            if (piece.kind == S_HtmlPiece::Markup)
                continue;
            if (piece.kind == S_HtmlPiece::Box || piece.kind == S_HtmlPiece::List) {
                FinishPieces(piece.parts, end);
                continue;
            }
            const size_t begin = std::exchange(end, piece.begin);
            if (piece.kind == S_HtmlPiece::Text) {
                piece.paragraphs.assign(mStory.begin() + static_cast<ptrdiff_t>(piece.begin),
                                        mStory.begin() + static_cast<ptrdiff_t>(begin));
                if (piece.paragraphs.empty())
                    piece.kind = S_HtmlPiece::Markup;
            } else if (piece.end < begin) { // a cell needs one behind its last table
                pieces.insert(pieces.begin() + static_cast<ptrdiff_t>(index) + 1,
                              {.kind = S_HtmlPiece::Text,
                               .paragraphs = {mStory.begin() + static_cast<ptrdiff_t>(piece.end),
                                              mStory.begin() + static_cast<ptrdiff_t>(begin)}});
            }
        }
    }

    // --- Elements ---

    void Children(const xmlNode* node)
    {
        if (++mDepth <= kDeepest) {
            for (const xmlNode* child = node->children; child; child = child->next)
                Node(child);
        }
        --mDepth;
    }

    // What an element holds that may hold paragraphs.
    void Content(const xmlNode* node)
    {
        if (!mPieces)
            return Words(node);
        const std::string_view name = NameOf(*node);
        const bool isList = (name == "ul" || name == "ol") && mLook.listDepth == 0;
        S_HtmlPiece box{.kind = isList ? S_HtmlPiece::List : S_HtmlPiece::Box};
        auto element = std::make_shared<S_HtmlElement>();
        static_cast<S_HtmlTag&>(*element) = ReadTag(*node);
        element->outer = mLook.box;
        element->around = mAround;
        element->outerParagraph = std::make_shared<const S_ParagraphFormat>(mOuterFormat);
        mLook.box = box.element = element;
        HtmlPieces* const pieces = std::exchange(mPieces, &box.parts);
        KeepMarkup(element->Write());
        mPieces->back().element = element;
        const size_t begin = mStory.size();
        NamePlace(*node, element);
        Parts(node);
        if (name == "body" && mStory.size() == begin && (!mCurrent || mCurrent->text.empty()))
            BeginText(nullptr); // for what somebody writes there
        EndParagraph();
        KeepMarkup(element->WriteEnd());
        mPieces = pieces;
        mPieces->push_back(std::move(box));
    }

    // An element in a paragraph, or the paragraph itself.
    void Words(const xmlNode* node)
    {
        if (node == mTextNode) {
            mText->inside = Share(mLook.character);
            mText->keepsBlanks = mLook.keepsBlanks;
            NamePlace(*node, mText);
            return Children(node);
        }
        if (IsBlock(NameOf(*node)))
            return Children(node);
        const bool isSeen = node->properties || NameOf(*node).find('.') != std::string_view::npos;
        const HtmlElementPtr element = Enter(*node);
        NamePlace(*node, element);
        const size_t length = Current().text.size(), marks = mCurrent->marks.size();
        Children(node);
        if (!isSeen || !mCurrent || mCurrent->text.size() != length || mCurrent->marks.size() != marks)
            return;
        mLook.character.element = element->outer;
        Keep(node); // it may show what a style sheet says
    }

    // Links lead there.
    void NamePlace(const xmlNode& node, const HtmlElementPtr& element)
    {
        const std::string id = AttributeOf(node, "id");
        const std::string name = id.empty() && NameOf(node) == "a" ? AttributeOf(node, "name") : id;
        const auto place = static_cast<int32_t>(name.empty() ? 0 : Current().text.size());
        for (const auto kind : {S_TextMark::BookmarkStart, S_TextMark::BookmarkEnd}) {
            if (!name.empty())
                mCurrent->marks.push_back({place, kind, WideFromUtf8(name), element});
        }
    }

    // What is put behind this stands in the element.
    HtmlElementPtr Enter(const xmlNode& node)
    {
        auto element = std::make_shared<S_HtmlElement>();
        static_cast<S_HtmlTag&>(*element) = ReadTag(node);
        element->outer = mLook.character.element;
        element->around = mAround;
        element->inside = Share(mLook.character);
        return mLook.character.element = element;
    }

    void Node(const xmlNode* node)
    {
        if (node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE) {
            Text(WideFromUtf8(reinterpret_cast<const char*>(node->content)));
            return;
        }
        if (node->type == XML_COMMENT_NODE) {
            Keep(node);
            return;
        }
        if (node->type != XML_ELEMENT_NODE)
            return;
        const S_Look outer = mLook;
        const CharacterFormatPtr outerAround = std::exchange(mAround, Share(mLook.character));
        const S_ParagraphFormat outerFormat = std::exchange(mOuterFormat, mLook.paragraph);
        Element(node, std::string(NameOf(*node)));
        mLook = outer;
        mAround = outerAround;
        mOuterFormat = outerFormat;
    }

    void Keep(const xmlNode* node)
    {
        static constexpr std::string_view kUnseen[] = {"",     "a",    "script", "style",   "link",
                                                       "meta", "base", "map",    "template"};
        Current().marks.push_back({static_cast<int32_t>(Current().text.size()), S_TextMark::Kept,
                                   WideFromUtf8(WriteMarkup(*node, mIsXml)), mLook.character.element});
        mIsAfterBlank = mIsAfterBlank && IsOneOf(NameOf(*node), kUnseen); // blanks before it count
    }

    void Element(const xmlNode* node, const std::string& name)
    {
        if (IsForeign(name))
            return Keep(node);
        if (name == "title") {
            mDocument.info["title"] = WideFromUtf8(TextIn(node->children));
            return;
        }
        const bool isBlock = IsBlock(name) && name != "table" && name != "hr";
        const bool beginsItem = mHasNumber && Current().text.empty() && name != "li" && name != "ul" && name != "ol";
        if (isBlock) {
            if (!beginsItem) // whose number stands before its first text
                EndParagraph();
            mLook.paragraph.before = mLook.paragraph.after = 0;
        }
        mOuterLeft = mLook.paragraph.left;
        mOuterRight = mLook.paragraph.right;
        if (name != "a" || !AttributeOf(*node, "href").empty()) // names look like any text
            TakeDefaults(name);
        if (isBlock) {
            TakeDirection(AttributeOf(*node, "dir"));
            TakeAlignment(AttributeOf(*node, "align"));
        }
        const COLORREF background = mLook.character.background;
        TakeStyle(StyleOf(*node), isBlock);
        if (name == "table" || name == "body" || name == "html") // it is not that of words
            mLook.character.background = background;

        if (name == "br") {
            Enter(*node);
            Put(std::u16string(1, kLineBreak));
        } else if (name == "img") {
            Picture(node);
        } else if (name == "hr") {
            Rule(node);
        } else if (name == "table") {
            Table(node);
        } else if (name == "ul" || name == "ol") {
            List(node, name == "ol");
        } else if (name == "li") {
            Item(node);
        } else if (name == "a") {
            Anchor(node);
        } else {
            if (name == "font")
                Font(node);
            Content(node);
        }
        if (isBlock)
            EndParagraph();
    }

    // --- Looks ---

    void TakeDefaults(const std::string& name)
    {
        static constexpr struct
        {
            std::string_view name;
            uint32_t style;
        } kStyles[] = {
            {"b", kBold},      {"strong", kBold},      {"th", kBold},       {"i", kItalic},        {"em", kItalic},
            {"cite", kItalic}, {"address", kItalic},   {"var", kItalic},    {"u", kUnderlined},    {"ins", kUnderlined},
            {"s", kStruckOut}, {"strike", kStruckOut}, {"del", kStruckOut}, {"sup", kSuperscript}, {"sub", kSubscript},
        };
        for (const auto& entry : kStyles) {
            if (entry.name == name)
                mLook.character.style |= entry.style;
        }
        if (name == "a") {
            mLook.character.style |= kUnderlined;
            mLook.character.colour = kLinkColour;
        }
        if (name == "code" || name == "tt" || name == "kbd" || name == "samp" || name == "pre")
            mLook.character.face = u"Courier New";
        if (name == "small")
            mLook.character.size = mLook.character.size * 5 / 6;
        if (name == "big")
            mLook.character.size = mLook.character.size * 6 / 5;
        if (name == "center")
            mLook.paragraph.alignment = TextAlignment::Centre;
        if (name == "pre")
            mLook.keepsBlanks = true;
        if (name == "blockquote" || name == "dd") {
            mLook.paragraph.left += 600;
            mLook.paragraph.right += name == "dd" ? 0 : 600;
        }
        if (name == "p" || name == "blockquote" || name == "pre")
            mLook.paragraph.before = mLook.paragraph.after = 120;
        if (name.size() == 2 && name[0] == 'h' && name[1] >= '1' && name[1] <= '6') {
            const int level = name[1] - '1';
            mLook.character.size = GetHeadingSize(mDocument.defaultFormat->size, level);
            mLook.character.style |= kBold;
            mLook.paragraph.before = mLook.paragraph.after = mLook.character.size * 2 / 3;
            mLook.paragraph.outlineLevel = static_cast<int16_t>(level);
            mLook.paragraph.keepWithNext = true;
        }
    }

    // Text that runs to the left begins at the right.
    void TakeDirection(std::string_view text)
    {
        const std::string value = Lower(Trimmed(text));
        S_ParagraphFormat& paragraph = mLook.paragraph;
        if ((value != "rtl" && value != "ltr") || paragraph.rightToLeft == (value == "rtl"))
            return;
        const TextAlignment former = paragraph.rightToLeft ? TextAlignment::Right : TextAlignment::Left;
        paragraph.rightToLeft = !paragraph.rightToLeft;
        if (paragraph.alignment == former)
            paragraph.alignment = paragraph.rightToLeft ? TextAlignment::Right : TextAlignment::Left;
    }

    void TakeAlignment(std::string_view text)
    {
        const std::string value = Lower(Trimmed(text));
        if (value == "left" || (value == "start" && !mLook.paragraph.rightToLeft))
            mLook.paragraph.alignment = TextAlignment::Left;
        else if (value == "center")
            mLook.paragraph.alignment = TextAlignment::Centre;
        else if (value == "right" || value == "start" || value == "end")
            mLook.paragraph.alignment = TextAlignment::Right;
        else if (value == "justify")
            mLook.paragraph.alignment = TextAlignment::Justified;
    }

    void TakeStyle(std::string_view style, bool isBlock)
    {
        S_CharacterFormat& character = mLook.character;
        S_ParagraphFormat& paragraph = mLook.paragraph;
        const auto Switch = [&](uint32_t bit, bool on) {
            character.style = on ? character.style | bit : character.style & ~bit;
        };
        ForEachStyle(style, [&](const std::string& name, std::string_view value) {
            const std::string word = Lower(value);
            const auto length = ParseLength(value, character.size, name == "font-size" ? character.size : 9000);
            if (name == "color") {
                character.colour = ParseColour(value).value_or(character.colour);
            } else if (name == "background-color" || name == "background") {
                if (const auto colour = ParseColour(value))
                    (isBlock ? paragraph.shading.fill : character.background) = *colour;
            } else if (name == "font-family") {
                std::string_view face = Trimmed(value.substr(0, value.find(',')));
                while (!face.empty() && (face.front() == '"' || face.front() == '\''))
                    face = face.substr(1, face.size() - 1 - (face.size() > 1 && face.back() == face.front()));
                if (!face.empty())
                    character.face = face == "monospace"    ? u"Courier New"
                                     : face == "serif"      ? u"Times New Roman"
                                     : face == "sans-serif" ? u"Arial"
                                                            : WideFromUtf8(face);
            } else if (name == "font-size") {
                static constexpr struct
                {
                    std::string_view name;
                    int32_t size;
                } kSizes[] = {{"xx-small", 140}, {"x-small", 150}, {"small", 200},   {"medium", 240},
                              {"large", 280},    {"x-large", 360}, {"xx-large", 480}};
                const auto named = std::ranges::find(kSizes, word, [](const auto& entry) { return entry.name; });
                if (named != std::end(kSizes))
                    character.size = named->size;
                else if (length && *length > 0)
                    character.size = std::min(*length, 32'000);
            } else if (name == "font-weight") {
                Switch(kBold,
                       word == "bold" || word == "bolder" || (word.size() == 3 && word >= "600" && word <= "900"));
            } else if (name == "font-style") {
                Switch(kItalic, word == "italic" || word == "oblique");
            } else if (name == "text-decoration" || name == "text-decoration-line") {
                Switch(kUnderlined, word.find("underline") != std::string::npos);
                Switch(kStruckOut, word.find("line-through") != std::string::npos);
            } else if (name == "vertical-align") {
                Switch(kSuperscript, word == "super");
                Switch(kSubscript, word == "sub");
            } else if (name == "text-transform") {
                Switch(kCapitals, word == "uppercase");
            } else if (name == "font-variant") {
                Switch(kSmallCapitals, word.find("small-caps") != std::string::npos);
            } else if (name == "display" && word == "none") {
                Switch(kHiddenText, true);
            } else if (name == "white-space") {
                mLook.keepsBlanks = word.starts_with("pre");
            } else if (name == "font") {
                FontShorthand(value);
            } else if (isBlock) {
                TakeBlockStyle(name, value, length);
            }
        });
    }

    // "bold 12px/1.5 Arial, sans-serif"
    void FontShorthand(std::string_view value)
    {
        std::string styles;
        while (!value.empty()) {
            const size_t end = std::min(value.find(' '), value.size());
            const std::string word = Lower(value.substr(0, end));
            value = Trimmed(value.substr(end));
            if (word.find_first_of("0123456789") == 0 && word.find_first_not_of("0123456789") != std::string::npos) {
                styles += "font-size:" + word.substr(0, word.find('/')) + ";font-family:" + std::string(value);
                break;
            }
            styles += word == "italic" ? "font-style:italic;" : "font-weight:" + word + ";";
        }
        TakeStyle(styles, false);
    }

    void TakeBlockStyle(const std::string& name, std::string_view value, std::optional<int32_t> length)
    {
        S_ParagraphFormat& paragraph = mLook.paragraph;
        if (name == "text-align") {
            TakeAlignment(value);
        } else if (name == "direction") {
            TakeDirection(value);
        } else if (name == "margin" || name == "padding") {
            const S_HtmlSides sides = ParseSides(value, mLook.character.size);
            TakeBlockStyle(name + "-left", "", sides.left);
            TakeBlockStyle(name + "-right", "", sides.right);
            TakeBlockStyle(name + "-top", "", sides.top);
            TakeBlockStyle(name + "-bottom", "", sides.bottom);
        } else if (name.starts_with("border")) {
            TakeBorders(name, value, paragraph.borders);
        } else if (!length) {
            return;
        } else if (name == "margin-left") {
            paragraph.left = mOuterLeft + *length;
        } else if (name == "margin-right") {
            paragraph.right = mOuterRight + *length;
        } else if (name == "padding-left") { // a border stands beside it
            paragraph.left += *length;
            paragraph.borders.left.distance = static_cast<int16_t>(std::clamp(*length, 0, 5000));
        } else if (name == "padding-right") {
            paragraph.right += *length;
            paragraph.borders.right.distance = static_cast<int16_t>(std::clamp(*length, 0, 5000));
        } else if (name == "margin-top" || name == "padding-top") {
            paragraph.before = std::max(*length, name[0] == 'm' ? 0 : paragraph.before);
        } else if (name == "margin-bottom" || name == "padding-bottom") {
            paragraph.after = std::max(*length, name[0] == 'm' ? 0 : paragraph.after);
        } else if (name == "text-indent") {
            paragraph.first = *length;
        } else if (name == "line-height") {
            // A factor is of the font's size; the font's own lines are a little higher.
            const bool isPercent = value.ends_with('%');
            const bool isFactor = isPercent || value.find_first_not_of("0123456789.") == std::string_view::npos;
            const double factor = isPercent ? *ParseLength(value, 0, 1000) / 1000.0 : *length * 1.0 / kPixelTwips;
            paragraph.lineMultiple = isFactor ? static_cast<int32_t>(factor * 240.0 / kUsualLine) : 0;
            paragraph.lineHeight = isFactor ? 0 : *length;
        }
    }

    void Font(const xmlNode* node)
    {
        const std::string faces = AttributeOf(*node, "face");
        if (const auto face = Trimmed(std::string_view(faces).substr(0, faces.find(','))); !face.empty())
            mLook.character.face = WideFromUtf8(face);
        mLook.character.colour = ParseColour(AttributeOf(*node, "color")).value_or(mLook.character.colour);
        if (std::string size = AttributeOf(*node, "size"); !size.empty()) {
            static constexpr int32_t kSizes[] = {160, 200, 240, 280, 360, 480, 720};
            const bool isRelative = size[0] == '+' || size[0] == '-';
            const int32_t number = ParseInt(size) + (isRelative ? 3 : 0);
            mLook.character.size = kSizes[std::clamp(number, 1, 7) - 1];
        }
    }

    // --- Text ---

    S_Paragraph& Current()
    {
        if (!mCurrent) {
            mCurrent = std::make_shared<S_Paragraph>();
            mIsAfterBlank = true;
        }
        return *mCurrent;
    }

    void Put(std::u16string_view text)
    {
        if (!mFormat || !(*mFormat == mLook.character))
            mFormat = std::make_shared<const S_CharacterFormat>(mLook.character);
        Current().AppendText(text, mFormat);
        mParagraphFormat = mLook.paragraph;
        if (!text.empty())
            mIsAfterBlank = text.back() == kLineBreak;
    }

    // Blanks of any kind are one, and none at the beginning.
    void Text(std::u16string text)
    {
        if (mLook.keepsBlanks) {
            std::ranges::replace(text, u'\n', kLineBreak);
            std::erase(text, u'\r');
            if (!text.empty())
                Put(text);
            return;
        }
        std::u16string shown;
        bool isAfterBlank = !mCurrent || mIsAfterBlank;
        for (const char16_t character : text) {
            const bool isBlank = character == u' ' || character == u'\n' || character == u'\t' || character == u'\r';
            if (!isBlank)
                shown += character;
            else if (!isAfterBlank)
                shown += u' ';
            isAfterBlank = isBlank;
        }
        if (shown.empty())
            return;
        Put(shown);
        mIsAfterBlank = isAfterBlank;
    }

    void EndParagraph()
    {
        if (!mCurrent || (mCurrent->text.empty() && !mHasNumber))
            return;
        AddParagraph(ParagraphEnd::Paragraph);
    }

    static void DropLast(S_Paragraph& paragraph)
    {
        paragraph.text.pop_back();
        const auto length = static_cast<int32_t>(paragraph.text.size());
        paragraph.runs.back().end = length;
        if (length == (paragraph.runs.size() > 1 ? paragraph.runs.end()[-2].end : 0))
            paragraph.runs.pop_back();
        for (S_TextMark& mark : paragraph.marks)
            mark.place = std::min(mark.place, length);
    }

    void AddParagraph(ParagraphEnd end)
    {
        S_Paragraph& paragraph = Current();
        const char16_t last = paragraph.text.empty() ? u'\0' : paragraph.text.back();
        const bool isBlank = last == u' ' && mIsAfterBlank && !mLook.keepsBlanks;
        const HtmlElementPtr lastElement = paragraph.runs.empty() ? nullptr : paragraph.runs.back().format->element;
        if (isBlank || (last == kLineBreak && mIsAfterBlank)) // the last one only ends the line
            DropLast(paragraph);
        paragraph.endFormat = paragraph.runs.empty() ? std::make_shared<const S_CharacterFormat>(mLook.character)
                                                     : paragraph.runs.back().format;
        if (paragraph.endFormat->object || paragraph.endFormat->field) {
            S_CharacterFormat plain = *paragraph.endFormat;
            plain.object = nullptr;
            plain.field = nullptr;
            paragraph.endFormat = std::make_shared<const S_CharacterFormat>(std::move(plain));
        }
        S_ParagraphFormat format = paragraph.text.empty() ? mLook.paragraph : mParagraphFormat;
        if (std::exchange(mHasNumber, false)) {
            format.list = static_cast<int16_t>(mItemList);
            format.listLevel = static_cast<int16_t>(std::clamp(mItemDepth, 0, 8));
            if (paragraph.text.empty())
                format.left = mItemEdge + mItemMargin;
            format.first = -360;
        }
        if (mText && !mText->paragraph) { // its only one
            mText->paragraph = std::make_shared<const S_ParagraphFormat>(format);
            mText->itemEdge = format.list ? mItemEdge : 0;
            mText->endsWithBlank = isBlank;
            mText->lastBlank = lastElement;
            format.element = mText;
        }
        const bool isSame = !mStory.empty() && *mStory.back()->format == format;
        paragraph.format =
            isSame ? mStory.back()->format : std::make_shared<const S_ParagraphFormat>(std::move(format));
        paragraph.end = end;
        paragraph.depth = static_cast<int16_t>(mTableDepth);
        mStory.push_back(std::exchange(mCurrent, nullptr));
    }

    // --- Elements ---

    void Rule(const xmlNode* node)
    {
        EndParagraph();
        constexpr int32_t kThickest = 100 * kPixelTwips;
        const int32_t width = ParseLength(AttributeOf(*node, "size"), 0, 0).value_or(kRuleWidth);
        mLook.paragraph.borders.bottom = {BorderStyle::Single, static_cast<int16_t>(std::clamp(width, 1, kThickest)), 0,
                                          ParseColour(AttributeOf(*node, "color")).value_or(kRuleColour)};
        mLook.paragraph.after = 120;
        Current();
        AddParagraph(ParagraphEnd::Paragraph);
    }

    void List(const xmlNode* node, bool isNumbered)
    {
        S_ListLevel level;
        level.numberKind = isNumbered ? 0 : 23;
        const std::string type = AttributeOf(*node, "type");
        const std::string style = Lower(StyleOf(*node));
        if (isNumbered) {
            level.numberKind = type == "a" || style.find("lower-alpha") != std::string::npos   ? 4
                               : type == "A" || style.find("upper-alpha") != std::string::npos ? 3
                               : type == "i" || style.find("lower-roman") != std::string::npos ? 2
                               : type == "I" || style.find("upper-roman") != std::string::npos ? 1
                                                                                               : 0;
            level.start = ParseInt(AttributeOf(*node, "start"), level.start);
        }
        ++mLook.listDepth;
        const auto depth = static_cast<size_t>(std::clamp(mLook.listDepth, 0, 8));
        level.text = isNumbered ? std::u16string{static_cast<char16_t>(depth), u'.'} : std::u16string(u"\u2022");
        if (mLook.listDepth == 0)
            mLook.listLeft = mOuterLeft;
        level.left = mLook.listLeft + GetListIndent(mLook.listDepth);
        level.first = -360;
        if (mLook.listDepth == 0 || mLook.list == 0 || HasOther(level, depth)) {
            S_TextList list = mLook.listDepth > 0 ? mDocument.lists[mLook.list] : S_TextList();
            list.id = static_cast<int32_t>(mDocument.lists.size()) + 1;
            mLook.list = mDocument.lists.empty() ? 1 : mDocument.lists.rbegin()->first + 1;
            mDocument.lists[mLook.list] = std::move(list);
        }
        mDocument.lists[mLook.list].levels[depth] = std::move(level);
        mLook.paragraph.before = mLook.paragraph.after = 0;
        Content(node);
    }

    // Somebody may move items to levels that the page has not.
    void FillListLevels()
    {
        for (auto& [number, list] : mDocument.lists) {
            const S_ListLevel* known = nullptr;
            for (const S_ListLevel& level : list.levels)
                known = known || level.text.empty() ? known : &level;
            const int32_t left =
                known ? known->left - GetListIndent(static_cast<int32_t>(known - list.levels.data())) : 0;
            for (int32_t depth = 0; known && depth < static_cast<int32_t>(list.levels.size()); ++depth) {
                S_ListLevel& level = list.levels[static_cast<size_t>(depth)];
                if (level.text.empty()) {
                    const bool isNumbered = known->numberKind != S_ListLevel().numberKind;
                    level = *known;
                    level.start = 1;
                    level.text = isNumbered ? std::u16string{static_cast<char16_t>(depth), u'.'} : known->text;
                    level.left = left + GetListIndent(depth);
                }
                known = &level;
            }
        }
    }

    // The list around this one has another one at this depth, of another kind or right above.
    bool HasOther(const S_ListLevel& level, size_t depth) const
    {
        const S_ListLevel& former = mDocument.lists.at(mLook.list).levels[depth];
        const S_ParagraphFormat* above = mStory.empty() ? nullptr : mStory.back()->format.get();
        return (!former.text.empty() && former != level) ||
               (above && !mHasNumber && above->list == mLook.list && above->listLevel >= static_cast<int>(depth));
    }

    void Item(const xmlNode* node)
    {
        mHasNumber = mLook.list != 0;
        mItemList = mLook.list;
        mItemDepth = mLook.listDepth;
        mItemMargin = mLook.paragraph.left - mOuterLeft; // its own
        mItemEdge = mLook.listLeft + GetListIndent(mItemDepth);
        if (mHasNumber)
            mLook.paragraph.left = mItemEdge + mItemMargin;
        Current();
        Content(node);
    }

    void Anchor(const xmlNode* node)
    {
        if (const std::string target = AttributeOf(*node, "href"); !target.empty()) {
            auto field = std::make_shared<S_TextField>();
            const std::u16string wide = WideFromUtf8(target);
            field->instruction = MakeLinkInstruction(wide);
            field->attributes = WideFromUtf8(WriteAttributes(*node, {"href", "name", "style"}));
            mLook.character.field = std::move(field);
            if (wide == kFieldLink) {
                const C_FontDescription font(C_StringA(AttributeOf(*node, "data-font")));
                if (!font.face.IsEmpty()) {
                    constexpr uint32_t kStyles = kUnderlined | kBold | kItalic | kStruckOut;
                    mLook.character.face = font.face.GetU().GetView();
                    mLook.character.size = font.size > 0 ? font.size * 20 : mLook.character.size;
                    mLook.character.style =
                        (mLook.character.style & ~kStyles) | (static_cast<uint32_t>(font.style) & kStyles);
                }
                mLook.character.style |= kProtectedText;
            }
        }
        Content(node);
    }

    void Picture(const xmlNode* node)
    {
        S_TextObject picture;
        const std::string source = AttributeOf(*node, "src");
        picture.instruction = WideFromUtf8(source);
        picture.attributes = WideFromUtf8(WriteAttributes(*node, {"src", "width", "height", "align"}));
        picture.description = WideFromUtf8(AttributeOf(*node, "alt"));
        // Only what the text brings along; nothing is fetched.
        if (const size_t comma = source.find(";base64,");
            source.starts_with("data:image/") && comma != std::string::npos) {
            C_StringA bytes;
            Base64DecodeLine(std::string_view(source).substr(comma + 8), bytes);
            picture.data = bytes.GetView();
            picture.pictureKind = picture.data.starts_with("\x89PNG")    ? S_TextObject::Png
                                  : picture.data.starts_with("\xFF\xD8") ? S_TextObject::Jpeg
                                                                         : S_TextObject::OtherPicture;
            picture.instruction.clear();
        } else if (mOrigin.files) {
            picture.data = mOrigin.files(picture.instruction);
        }
        const auto Size = [&](const char* name) {
            return std::max(ParseLength(SizeOf(*node, name), mLook.character.size, mWidth).value_or(0), 0);
        };
        picture.width = Size("width");
        picture.height = Size("height");
        if (picture.width == 0 || picture.height == 0)
            TakeOwnSize(picture);
        const std::string place = Lower(SizeOf(*node, "align"));
        const std::string style = Lower(StyleOf(*node));
        const auto Says = [&style](std::string_view word) { return style.find(word) != std::string::npos; };
        const bool isLeft = place == "left" || Says("float:left") || Says("float: left");
        if (isLeft || place == "right" || Says("float:right") || Says("float: right"))
            picture.place = S_ObjectPlace{.side = isLeft ? S_ObjectPlace::Left : S_ObjectPlace::Right};
        picture.inLine = place == "middle" || Says("align:middle") || Says("align: middle") ? S_TextObject::Middle
                         : place == "top" || Says("align:top") || Says("align: top")        ? S_TextObject::Top
                                                                                            : S_TextObject::OnLine;
        mLook.character.object = std::make_shared<const S_TextObject>(std::move(picture));
        Enter(*node);
        Put(std::u16string_view(&kObjectCharacter, 1));
        mFormat = nullptr;
    }

    // Where the page says one length only, the picture keeps its shape.
    static void TakeOwnSize(S_TextObject& picture)
    {
        constexpr int32_t kUnknown = 48 * kPixelTwips;
        GpBitmap* bitmap = nullptr;
        UINT width = 0, height = 0;
        if (GdipCreateBitmapFromBytes(std::as_bytes(std::span(picture.data)), &bitmap) == GpStatus::Ok) {
            GdipGetImageWidth(bitmap, &width);
            GdipGetImageHeight(bitmap, &height);
            GdipDisposeImage(bitmap);
        }
        if (width == 0 || height == 0) {
            picture.width = picture.width ? picture.width : kUnknown;
            picture.height = picture.height ? picture.height : kUnknown;
            return;
        }
        picture.originalWidth = static_cast<int32_t>(width);
        picture.originalHeight = static_cast<int32_t>(height);
        if (picture.width == 0)
            picture.width = picture.height ? MulDiv(picture.height, width, height) : MulDiv(kPixelTwips, width, 1);
        if (picture.height == 0)
            picture.height = MulDiv(picture.width, height, width);
    }

    static int32_t MulDiv(int64_t number, int64_t by, int64_t divisor)
    {
        return static_cast<int32_t>(std::min<int64_t>(number * by / divisor, 100'000));
    }

    // --- Tables ---

    // Above the table and in its middle. In the page it stays in the table.
    void Caption(const xmlNode* node, TextAlignment place, int32_t besideTable)
    {
        if (mPieces)
            BeginText(node);
        HtmlPieces* const pieces = std::exchange(mPieces, nullptr);
        const S_Look outer = mLook;
        mLook.paragraph.alignment = TextAlignment::Centre;
        mLook.paragraph.keepWithNext = true;
        mLook.paragraph.right += place == TextAlignment::Left ? std::max(besideTable, 0) : 0;
        mLook.paragraph.left += place == TextAlignment::Right ? std::max(besideTable, 0) : 0;
        Content(node);
        EndParagraph();
        mLook = outer;
        mPieces = pieces;
    }

    void Table(const xmlNode* node)
    {
        EndParagraph();
        const std::vector<S_HtmlRow> rows = ReadHtmlRows(*node);
        const std::string border = AttributeOf(*node, "border");
        const bool hasBorder = !border.empty() && border != "0";
        const int32_t padding = ParseLength(AttributeOf(*node, "cellpadding"), 0, 0).value_or(kPixelTwips);
        const std::vector<int32_t> edges =
            FindColumnEdges(*node, rows, mWidth, padding, [this](const xmlNode& cell) { return StyleOf(cell); });
        const COLORREF fill = FillOf(*node, kAutomaticColour);
        S_Borders frame;
        ForEachStyle(StyleOf(*node),
                     [&](const std::string& name, std::string_view value) { TakeBorders(name, value, frame); });
        const TextAlignment place = PlaceOf(*node);
        const auto caption = static_cast<ptrdiff_t>(mStory.size());
        for (const xmlNode* child = node->children; child; child = child->next) {
            if (NameOf(*child) == "caption")
                Caption(child, place, mWidth - (edges.empty() ? 0 : edges.back()));
        }
        const TextStory captions(mStory.begin() + caption, mStory.end());
        const HtmlElementPtr captionElement = captions.empty() ? nullptr : captions[0]->format->element;
        const S_Look outer = mLook;
        const int32_t outerWidth = mWidth;
        ++mTableDepth;
        bool isBehindTable =
            !mStory.empty() && mStory.back()->end == ParagraphEnd::Row && mStory.back()->depth == mTableDepth;

        // Each cell keeps the parts of its own text.
        HtmlPieces* const outerPieces = mPieces;
        S_HtmlPiece table{.kind = S_HtmlPiece::Table, .begin = mStory.size()};
        const HtmlElementPtr element = Hold(*node, outer.box, edges.empty() ? 0 : edges.back());
        table.element = element;
        mPieces = mPieces ? &table.parts : nullptr;
        KeepMarkup(WriteOpeningTag(*node));
        for (const xmlNode* child = node->children; child; child = child->next) {
            const std::string_view name = NameOf(*child);
            if (name == "colgroup" || name == "col")
                KeepMarkup(WriteMarkup(*child));
            if (name == "caption" && mPieces)
                mPieces->push_back({.html = WriteMarkup(*child), .element = captionElement, .paragraphs = captions});
        }
        const xmlNode* section = node;
        HtmlElementPtr sectionElement = element;
        const auto EnterSection = [&](const xmlNode* next) {
            if (section != next)
                sectionElement = next == node ? element : Hold(*next, element, 0);
            if (section != node && section != next)
                KeepMarkup(WriteClosingTag(*section));
            if (next != node && section != next)
                KeepMarkup(WriteOpeningTag(*next));
            section = next;
        };
        for (const S_HtmlRow& row : rows) {
            EnterSection(row.node->parent);
            KeepMarkup(WriteOpeningTag(*row.node));
            const COLORREF rowFill = FillOf(*row.node, fill);
            S_RowFormat format;
            format.element = Hold(*row.node, sectionElement, 0);
            format.alignment = place;
            format.paddingLeft = format.paddingRight = format.paddingTop = format.paddingBottom =
                static_cast<int16_t>(std::clamp(padding, 0, 1000));
            format.height = std::clamp(ParseLength(SizeOf(*row.node, "height"), 240, 0).value_or(0), 0, 20'000);
            for (size_t column = 0; column < row.cells.size(); ++column) {
                const S_HtmlCell& cell = row.cells[column];
                if (cell.columns == 0)
                    continue;
                S_CellFormat look;
                look.right = edges[std::min(column + static_cast<size_t>(cell.columns), edges.size()) - 1];
                if (hasBorder) {
                    const S_Border line{BorderStyle::Single, 10, 0, 0x808080};
                    look.borders = {line, line, line, line};
                }
                look.down = !cell.node ? CellMerge::Continued : cell.rowsLeft > 0 ? CellMerge::First : CellMerge::None;
                mWidth = std::max(look.right - (column ? edges[column - 1] : 0) - 2 * padding, 300);
                mLook = outer;
                mLook.paragraph = {};
                TakeDirection(outer.paragraph.rightToLeft ? "rtl" : "ltr");
                TakeDirection(AttributeOf(*node, "dir"));
                mLook.list = 0;
                mLook.listDepth = -1;
                const auto own = Hold(cell.node ? *cell.node : *row.node, format.element,
                                      look.right - (column ? edges[column - 1] : 0));
                mLook.box = own;
                Cell(cell.node, row, rowFill, look, format, *own);
                const auto Frame = [](bool isOutside, const S_Border& line, S_Border& side) {
                    if (isOutside && line && !side)
                        side = line;
                };
                Frame(column == 0, frame.left, look.borders.left);
                Frame(look.right == edges.back(), frame.right, look.borders.right);
                Frame(&row == &rows.front(), frame.top, look.borders.top);
                Frame(&row == &rows.back(), frame.bottom, look.borders.bottom);
                if (cell.node) {
                    own->cell = look;
                    look.element = own;
                }
                format.cells.push_back(std::move(look));
            }
            if (!format.cells.empty()) {
                format.beginsTable = std::exchange(isBehindTable, false);
                AddParagraph(ParagraphEnd::Row);
                auto end = std::make_shared<S_Paragraph>(*mStory.back());
                end->row = std::make_shared<const S_RowFormat>(std::move(format));
                mStory.back() = std::move(end);
                if (mPieces)
                    mPieces->push_back({.kind = S_HtmlPiece::RowEnd, .paragraphs = {mStory.back()}});
            }
            KeepMarkup(WriteClosingTag(*row.node));
        }
        EnterSection(node);
        KeepMarkup(WriteClosingTag(*node));
        mPieces = outerPieces;
        if (mPieces) {
            table.end = mStory.size();
            mPieces->push_back(std::move(table));
        }
        --mTableDepth;
        mLook = outer;
        mWidth = outerWidth;
    }

    static std::shared_ptr<S_HtmlElement> Hold(const xmlNode& node, HtmlElementPtr outer, int32_t width)
    {
        auto element = std::make_shared<S_HtmlElement>();
        static_cast<S_HtmlTag&>(*element) = ReadTag(node);
        element->outer = std::move(outer);
        element->width = width;
        return element;
    }

    // Null: it lies under one from above.
    void Cell(const xmlNode* node, const S_HtmlRow& row, COLORREF fill, S_CellFormat& look, S_RowFormat& format,
              S_HtmlElement& own)
    {
        HtmlPieces* const pieces = mPieces;
        S_HtmlPiece cell{.kind = S_HtmlPiece::Cell, .begin = mStory.size()};
        if (node) {
            KeepMarkup(WriteOpeningTag(*node));
            mPieces = pieces ? &cell.parts : nullptr;
            TakeDefaults(std::string(NameOf(*node)));
            if (NameOf(*node) == "th")
                mLook.paragraph.alignment = TextAlignment::Centre;
            TakeDirection(AttributeOf(*node, "dir"));
            TakeAlignment(AttributeOf(*row.node, "align"));
            TakeAlignment(AttributeOf(*node, "align"));
            const COLORREF background = mLook.character.background;
            TakeStyle(StyleOf(*row.node), false);
            mLook.character.background = background;
            const std::string style = StyleOf(*node);
            mLook.paragraph = {.alignment = mLook.paragraph.alignment, .rightToLeft = mLook.paragraph.rightToLeft};
            mOuterLeft = mOuterRight = 0;
            TakeStyle(style, true);
            look.shading.fill = FillOf(*node, fill);
            mLook.paragraph = {.alignment = mLook.paragraph.alignment,
                               .rightToLeft = mLook.paragraph.rightToLeft,
                               .lineHeight = mLook.paragraph.lineHeight,
                               .lineMultiple = mLook.paragraph.lineMultiple};
            const std::string vertical = SizeOf(*row.node, "valign") + SizeOf(*row.node, "vertical-align");
            TakeCellStyle(style, look, SizeOf(*node, "valign").empty() ? vertical : SizeOf(*node, "valign"));
            const int32_t height = ParseLength(SizeOf(*node, "height"), 240, 0).value_or(0);
            format.height = std::clamp(height, format.height, 20'000);
            own.around = Share(mLook.character);
            own.outerParagraph = std::make_shared<const S_ParagraphFormat>(mLook.paragraph);
            const size_t begin = mStory.size();
            Parts(node);
            if (mPieces && mStory.size() == begin && (!mCurrent || mCurrent->text.empty()) && !mHasNumber)
                BeginText(nullptr); // for what somebody writes there
        }
        EndCell();
        mPieces = pieces;
        if (!mPieces)
            return;
        size_t end = mStory.size();
        FinishPieces(cell.parts, end);
        cell.element = mLook.box;
        mPieces->push_back(std::move(cell));
        if (node)
            KeepMarkup(WriteClosingTag(*node));
    }

    COLORREF FillOf(const xmlNode& node, COLORREF outer) const
    {
        COLORREF fill = ParseColour(AttributeOf(node, "bgcolor")).value_or(outer);
        ForEachStyle(StyleOf(node), [&](const std::string& name, std::string_view value) {
            if (name == "background-color" || name == "background")
                fill = ParseColour(value).value_or(fill);
        });
        return fill;
    }

    // Of a table among the text.
    TextAlignment PlaceOf(const xmlNode& table) const
    {
        const std::string place = Lower(AttributeOf(table, "align"));
        const std::string margin = SizeOf(table, "margin");
        if (place == "center" || margin.find("auto") != std::string::npos)
            return TextAlignment::Centre;
        if (place == "right")
            return TextAlignment::Right;
        // In old pages it follows what is around it, which it doesn't for a style.
        const xmlNode* outer = place.empty() ? table.parent : nullptr;
        while (outer && NameOf(*outer) != "center" && NameOf(*outer) != "table" && AttributeOf(*outer, "align").empty())
            outer = outer->parent;
        const bool isCentred = outer && (NameOf(*outer) == "center" || Lower(AttributeOf(*outer, "align")) == "center");
        return isCentred && NameOf(*outer) != "table" ? TextAlignment::Centre : TextAlignment::Left;
    }

    // The last paragraph ends the cell; after a table in it there must be another one.
    void EndCell()
    {
        const bool isNothingOpen = !mCurrent || (mCurrent->text.empty() && !mHasNumber);
        if (isNothingOpen && !mStory.empty() && mStory.back()->depth == mTableDepth &&
            mStory.back()->end == ParagraphEnd::Paragraph) {
            auto last = std::make_shared<S_Paragraph>(*mStory.back());
            for (const S_TextMark& mark :
                 mCurrent ? std::exchange(mCurrent, nullptr)->marks : std::vector<S_TextMark>())
                last->marks.push_back({static_cast<int32_t>(last->text.size()), mark.kind, mark.name, mark.element});
            last->end = ParagraphEnd::Cell;
            mStory.back() = std::move(last);
            return;
        }
        AddParagraph(ParagraphEnd::Cell);
    }

    void TakeCellStyle(std::string_view style, S_CellFormat& cell, std::string_view vertical) const
    {
        cell.vertical = vertical == "top"                                ? S_CellFormat::Top
                        : vertical == "bottom" || vertical == "baseline" ? S_CellFormat::Bottom
                                                                         : S_CellFormat::Middle; // as browsers do
        const auto Pad = [&](int16_t& side, std::optional<int32_t> length) {
            if (length)
                side = static_cast<int16_t>(std::clamp(*length, 0, 5000));
        };
        ForEachStyle(style, [&](const std::string& name, std::string_view value) {
            const auto length = ParseLength(value, mLook.character.size, 0);
            if (name == "vertical-align")
                cell.vertical = value == "middle"   ? S_CellFormat::Middle
                                : value == "bottom" ? S_CellFormat::Bottom
                                                    : S_CellFormat::Top;
            else if (name.starts_with("border"))
                TakeBorders(name, value, cell.borders);
            else if (name == "padding") {
                const S_HtmlSides sides = ParseSides(value, mLook.character.size);
                Pad(cell.paddingLeft, sides.left);
                Pad(cell.paddingTop, sides.top);
                Pad(cell.paddingRight, sides.right);
                Pad(cell.paddingBottom, sides.bottom);
            } else if (name == "padding-left")
                Pad(cell.paddingLeft, length);
            else if (name == "padding-top")
                Pad(cell.paddingTop, length);
            else if (name == "padding-right")
                Pad(cell.paddingRight, length);
            else if (name == "padding-bottom")
                Pad(cell.paddingBottom, length);
        });
    }

    C_TextDocument& mDocument;
    const S_PageOrigin& mOrigin;
    TextStory mStory;
    S_Look mLook;
    std::shared_ptr<S_Paragraph> mCurrent;
    S_ParagraphFormat mParagraphFormat; // of the text in it
    CharacterFormatPtr mFormat;
    std::vector<S_StyleRule> mRules;
    HtmlPieces* mPieces = nullptr; // of the page or cell; null: inside of a piece
    int32_t mWidth = 9000;         // of the text, where percents are of it
    int32_t mOuterLeft = 0;        // of what is around the element
    int32_t mOuterRight = 0;
    int mDepth = 0;
    int mTableDepth = 0;
    std::shared_ptr<S_HtmlElement> mText; // the last one that began
    const xmlNode* mTextNode = nullptr;   // null: it stands right among blocks
    CharacterFormatPtr mAround;           // what text outside of the element looks like
    S_ParagraphFormat mOuterFormat;       // and paragraphs
    CharacterFormatPtr mShared;
    bool mIsXml = false;
    bool mIsAfterBlank = true;
    bool mHasNumber = false; // the next paragraph is the first one of an item
    int32_t mItemList = 0;
    int32_t mItemDepth = 0;
    int32_t mItemEdge = 0;
    int32_t mItemMargin = 0;
};

} // namespace

void ReadHtml(std::string_view text, C_TextDocument& document, const S_PageOrigin& origin)
{
    S_PageText page = origin.isConverted ? S_PageText{std::string(text), false} : DecodePage(text);
    const std::string source = PrepareHtml(page.text);
    constexpr size_t kMost = 200'000'000;
    const HtmlLibrary& library = HtmlLibrary::Get();
    if (!library.IsThere())
        return;
    const std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> tree(
        library.htmlReadMemory(source.data(), static_cast<int>(std::min(source.size(), kMost)), nullptr, "UTF-8",
                               HTML_PARSE_RECOVER | HTML_PARSE_NOERROR | HTML_PARSE_NOWARNING | HTML_PARSE_NONET |
                                   HTML_PARSE_NODEFDTD),
        library.xmlFreeDoc);
    xmlNode root{};
    if (tree)
        root.children = tree->children;
    if (page.keepsBytes)
        page.text = text;
    C_HtmlReader(document, origin).Read(&root, page);
}

void ReadHtmlPart(std::string_view text, C_TextDocument& document)
{
    constexpr char16_t kEnd = 0x2060; // shows nothing, and the blanks beside it count
    const std::string end = Utf8FromWide(std::u16string_view(&kEnd, 1));
    constexpr std::string_view kLines = "\r\n"; // programs put them around it
    while (!text.empty() && kLines.find(text.front()) != std::string_view::npos)
        text.remove_prefix(1);
    while (!text.empty() && kLines.find(text.back()) != std::string_view::npos)
        text.remove_suffix(1);
    ReadHtml(end + std::string(text) + end, document, {.isConverted = true});
    const TextStory& story = document.GetParagraphs();
    for (const bool isFirst : {false, true}) {
        const size_t mark = isFirst ? 0 : story.size() - 1;
        const bool isAlone = Trimmed(Utf8FromWide(story[mark]->text)) == end; // among blocks
        if (isAlone && story.size() > 1 && (isFirst || story[mark - 1]->end == ParagraphEnd::Paragraph))
            document.Replace(mark, 1, {});
        const size_t index = isFirst ? 0 : story.size() - 1;
        auto changed = std::make_shared<S_Paragraph>(*story[index]);
        const std::u16string& text = changed->text;
        if (!text.empty() && (isFirst ? text.front() : text.back()) == kEnd) {
            const auto length = static_cast<int32_t>(text.size());
            changed = changed->Copy(isFirst ? 1 : 0, isFirst ? length : length - 1);
        }
        // Where a page would lose a blank there is one that doesn't break lines.
        if (changed->text.size() > 1) {
            char16_t& last = isFirst ? changed->text.front() : changed->text.back();
            const char16_t next = isFirst ? changed->text[1] : changed->text.end()[-2];
            if (last == 0xA0 && next != 0xA0 && next != u' ')
                last = u' ';
        }
        document.Replace(index, 1, {std::move(changed)});
    }
}

} // namespace client
