#include "rich_text/html_reader.h"

#include "platform/system/code_pages.h"
#include "rich_text/html_parsing.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <span>
#include <utility>

namespace client {

namespace {

constexpr int kDeepest = 200;

// True if the element has a part that stands on lines of its own.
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

} // namespace

C_HtmlReader::C_HtmlReader(C_TextDocument& document, const S_PageOrigin& origin, const C_HtmlTree& tree)
    : mDocument(document)
    , mOrigin(origin)
    , mTree(tree)
{
    mLook.character = *document.defaultFormat;
}

std::pair<HtmlPieces, TextStory> C_HtmlReader::Read(bool isXml)
{
    HtmlPieces source;
    mIsXml = isXml;
    mPieces = &source;
    KeepMarkup(0);
    source.front().isXml = isXml;
    Parts(&mTree.GetRoot());
    EndParagraph();
    if (mStory.empty())
        AddParagraph(ParagraphEnd::Paragraph);
    size_t end = mStory.size();
    FinishPieces(source, end);
    TextStory story = mStory;
    RepairTables(mStory);
    FillListLevels();
    mDocument.Replace(0, mDocument.GetParagraphs().size(), std::move(mStory));
    return {std::move(source), std::move(story)};
}

void C_HtmlReader::KeepMarkup(size_t place)
{
    if (mPieces)
        mPieces->push_back({.place = place});
}

void C_HtmlReader::Parts(const xmlNode* parent)
{
    if (!mPieces)
        return Children(parent);
    if (mDepth >= kDeepest) // too deep to be read; the markup is kept and written back
        return KeepMarkup(parent->children ? mTree.FindBegin(*parent->children) : S_HtmlPiece::kJoined);
    ++mDepth;
    bool isInText = false; // several elements in a row make one paragraph
    for (const xmlNode* child = parent->children; child; child = child->next) {
        const std::string_view name = NameOf(*child);
        if (HoldsBlocks(*child)) {
            EndText(*child);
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
            if (IsBlankText(*child) && !mPieces->empty() && mPieces->back().kind == S_HtmlPiece::Text)
                continue; // it belongs to the text before it
            TakeRules(*child);
            KeepMarkup(mTree.FindBegin(*child));
            continue;
        }
        if (!isInText || IsBlock(name)) {
            EndText(*child);
            BeginText(IsBlock(name) ? child : nullptr, mTree.FindBegin(*child));
        }
        HtmlPieces* const pieces = std::exchange(mPieces, nullptr);
        Node(child);
        mPieces = pieces;
        isInText = !IsBlock(name);
    }
    --mDepth;
}

void C_HtmlReader::EndText(const xmlNode& next)
{
    const std::string_view name = NameOf(next);
    const bool isOnlyNumber = mHasNumber && Current().text.empty();
    if (isOnlyNumber && name != "ul" && name != "ol" && name != "table" && name != "hr")
        return;
    if (isOnlyNumber)
        BeginText(nullptr, mTree.FindBegin(next));
    EndParagraph();
}

void C_HtmlReader::BeginText(const xmlNode* block, size_t place)
{
    if (mCurrent) // markup kept so far belongs to the pieces before this text
        std::erase_if(mCurrent->marks, [](const S_TextMark& mark) { return mark.kind == S_TextMark::Kept; });
    mIsAfterBlank = true;
    mText = std::make_shared<S_HtmlElement>();
    if (block)
        static_cast<S_HtmlTag&>(*mText) = ReadTag(*block);
    mTextNode = block;
    mText->outer = mLook.box;
    mText->around = mText->inside = Share(mLook.character);
    mText->outerParagraph = mParagraphLooks.Share(mLook.paragraph);
    mPieces->push_back({.kind = S_HtmlPiece::Text, .element = mText, .place = place, .begin = mStory.size()});
}

CharacterFormatPtr C_HtmlReader::Share(const S_CharacterFormat& look)
{
    if (!look.element)
        return mLooks.Share(look);
    S_CharacterFormat plain = look;
    plain.element = nullptr;
    return mLooks.Share(plain);
}

void C_HtmlReader::Head(const xmlNode* head)
{
    KeepMarkup(mTree.FindBegin(*head));
    for (const xmlNode* child = head->children; child; child = child->next) {
        if (NameOf(*child) == "title")
            Node(child);
        TakeRules(*child);
    }
}

void C_HtmlReader::TakeRules(const xmlNode& node)
{
    if (NameOf(node) != "style")
        return;
    ReadStyleRules(TextIn(node.children), mRules);
}

std::string C_HtmlReader::StyleOf(const xmlNode& node) const
{
    std::string style;
    for (const S_StyleRule& rule : mRules) {
        if (IsOfKind(node, rule.kind) && StandsIn(node, rule.around))
            style += rule.style + ';';
    }
    return style + AttributeOf(node, "style");
}

bool C_HtmlReader::IsOfKind(const xmlNode& node, const S_StyleKind& kind)
{
    return (kind.element.empty() || kind.element == NameOf(node)) &&
           (kind.ofClass.empty() ||
            (' ' + AttributeOf(node, "class") + ' ').find(' ' + kind.ofClass + ' ') != std::string::npos) &&
           (kind.id.empty() || kind.id == AttributeOf(node, "id"));
}

bool C_HtmlReader::StandsIn(const xmlNode& node, const std::vector<S_StyleKind>& around)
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

void C_HtmlReader::FinishPieces(HtmlPieces& pieces, size_t& end)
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
            piece.end = begin;
            if (piece.begin == piece.end)
                piece.kind = S_HtmlPiece::Markup;
        } else if (piece.end < begin) { // the paragraph that a cell needs behind its last table
            pieces.insert(pieces.begin() + static_cast<ptrdiff_t>(index) + 1,
                          {.kind = S_HtmlPiece::Text, .begin = piece.end, .end = begin});
        }
    }
}

void C_HtmlReader::Children(const xmlNode* node)
{
    if (++mDepth <= kDeepest) {
        for (const xmlNode* child = node->children; child; child = child->next)
            Node(child);
    }
    --mDepth;
}

void C_HtmlReader::Content(const xmlNode* node)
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
    element->outerParagraph = mParagraphLooks.Share(mOuterFormat);
    mLook.box = box.element = element;
    HtmlPieces* const pieces = std::exchange(mPieces, &box.parts);
    const size_t end = mTree.FindEnd(*node);
    KeepMarkup(mTree.FindBegin(*node));
    mPieces->back().element = element;
    const size_t begin = mStory.size();
    NamePlace(*node, element);
    Parts(node);
    const bool isEmpty = mStory.size() == begin && (!mCurrent || mCurrent->text.empty());
    if (isEmpty && (name == "body" || (name == "html" && !mText)))
        BeginText(nullptr, end); // so that the user can type there
    EndParagraph();
    // Text can also be typed behind a last table.
    if (name == "body" && !mStory.empty() && mStory.back()->end == ParagraphEnd::Row) {
        mBeginsPage = false; // there would be nothing on it
        BeginText(nullptr, end);
        AddParagraph(ParagraphEnd::Paragraph);
    }
    KeepMarkup(end);
    mPieces = pieces;
    box.parts.shrink_to_fit();
    mPieces->push_back(std::move(box));
}

void C_HtmlReader::Words(const xmlNode* node)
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
    Keep(node); // a style sheet may make an empty element visible
}

void C_HtmlReader::NamePlace(const xmlNode& node, const HtmlElementPtr& element)
{
    const std::string id = AttributeOf(node, "id");
    const std::string name = id.empty() && NameOf(node) == "a" ? AttributeOf(node, "name") : id;
    const auto place = static_cast<int32_t>(name.empty() ? 0 : Current().text.size());
    for (const auto kind : {S_TextMark::BookmarkStart, S_TextMark::BookmarkEnd}) {
        if (!name.empty())
            mCurrent->marks.push_back({place, kind, WideFromUtf8(name), element});
    }
}

HtmlElementPtr C_HtmlReader::Enter(const xmlNode& node)
{
    S_HtmlElement element;
    static_cast<S_HtmlTag&>(element) = ReadTag(node);
    element.outer = mLook.character.element;
    element.around = mAround;
    element.inside = Share(mLook.character);
    // Long pages have many elements that are alike. They only stay apart where their texts would become one, and where
    // a link may lead to them.
    const auto mayShare = [this](const S_HtmlElement& known) {
        const S_HtmlElement* last =
            mCurrent && !mCurrent->runs.empty() ? mCurrent->runs.back().format->element.get() : nullptr;
        while (last && last != &known)
            last = last->outer.get();
        return !last && known.Get("id").empty() && known.Get("name").empty();
    };
    return mLook.character.element = mWords.Share(element, mayShare);
}

void C_HtmlReader::Node(const xmlNode* node)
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
    S_HtmlLook outer = mLook;
    CharacterFormatPtr outerAround = std::exchange(mAround, Share(mLook.character));
    S_ParagraphFormat outerFormat = std::exchange(mOuterFormat, mLook.paragraph);
    Element(node, std::string(NameOf(*node)));
    mLook = std::move(outer);
    mAround = std::move(outerAround);
    mOuterFormat = std::move(outerFormat);
}

void C_HtmlReader::Keep(const xmlNode* node)
{
    static constexpr std::string_view kUnseen[] = {"",     "a",    "script", "style",   "link",
                                                   "meta", "base", "map",    "template"};
    Current().marks.push_back({static_cast<int32_t>(Current().text.size()), S_TextMark::Kept,
                               WideFromUtf8(WriteMarkup(*node, mIsXml)), mLook.character.element});
    mIsAfterBlank = mIsAfterBlank && std::ranges::find(kUnseen, NameOf(*node)) !=
                                         std::end(kUnseen); // blanks beside a visible element count
}

// `side` is "before" or "after".
static bool BreaksPage(std::string_view style, std::string_view side)
{
    bool isBroken = false;
    ForEachStyle(style, [&](std::string_view name, std::string_view value) {
        constexpr std::string_view kOld = "page-"; // some years ago the names began like this
        name.remove_prefix(name.starts_with(kOld) ? kOld.size() : 0);
        if (name.starts_with("break-") && name.ends_with(side))
            isBroken = value == "always" || value == "page" || value == "left" || value == "right";
    });
    return isBroken;
}

void C_HtmlReader::Element(const xmlNode* node, const std::string& name)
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
        if (!beginsItem) // an item's number stands before its first text
            EndParagraph();
        mLook.paragraph.before = mLook.paragraph.after = 0;
    }
    mOuterLeft = mLook.paragraph.left;
    mOuterRight = mLook.paragraph.right;
    if (name != "a" || !AttributeOf(*node, "href").empty()) // an anchor without a link looks like any text
        TakeDefaults(name);
    if (isBlock) {
        TakeDirection(AttributeOf(*node, "dir"));
        TakeAlignment(AttributeOf(*node, "align"));
    }
    const COLORREF background = mLook.character.background;
    const std::string style = StyleOf(*node);
    TakeStyle(style, isBlock);
    if (BreaksPage(style, "before")) {
        if (name == "table" || name == "hr") // the text before them has not ended yet
            EndParagraph();
        mBeginsPage |= IsBeforeText();
    }
    if (name == "table" || name == "body" || name == "html") // the background of a block is not that of its words
        mLook.character.background = background;

    ContentOf(node, name);
    if (isBlock)
        EndParagraph();
    mBeginsPage |= IsBeforeText() && BreaksPage(style, "after");
}

void C_HtmlReader::ContentOf(const xmlNode* node, const std::string& name)
{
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
}

void ReadHtml(std::string_view text, C_TextDocument& document, const S_PageOrigin& origin)
{
    S_PageText page = origin.isConverted ? S_PageText{std::string(text), false} : DecodePage(text);
    if (!page.keepsBytes)
        page.text = WriteInAscii(page.text);
    const C_HtmlTree tree(page.text);
    auto [pieces, story] = C_HtmlReader(document, origin, tree).Read(IsXml(page.text));
    if (Trimmed(page.text).empty()) // an empty page is written as a new one
        return;
    std::shared_ptr<const void> owner = origin.owner;
    if (!owner || !page.keepsBytes) {
        const auto copy = std::make_shared<const std::string>(page.keepsBytes ? text : page.text);
        text = *copy;
        owner = copy;
    }
    CutPage(page.text, text, story, pieces);
    struct S_Source
    {
        std::shared_ptr<const void> owner; // of the text in the pieces
        TextStory story;                   // from which they have their paragraphs
        HtmlPieces pieces;
    };
    const auto kept = std::make_shared<const S_Source>(S_Source{std::move(owner), std::move(story), std::move(pieces)});
    document.source = {kept, &kept->pieces};
}

void ReadHtmlPart(std::string_view text, C_TextDocument& document)
{
    constexpr char16_t kEnd = 0x2060; // an invisible character at both ends, so that blanks beside it count
    const std::string end = Utf8FromWide(std::u16string_view(&kEnd, 1));
    constexpr std::string_view kLines = "\r\n"; // programs put line breaks around the part
    while (!text.empty() && kLines.find(text.front()) != std::string_view::npos)
        text.remove_prefix(1);
    while (!text.empty() && kLines.find(text.back()) != std::string_view::npos)
        text.remove_suffix(1);
    const std::string start = Lower(text.substr(0, 2000));
    for (const char* page : {"<html", "<body", "<!doctype"}) { // this is a whole page
        if (start.find(page) != std::string::npos)
            return ReadHtml(text, document, {.isConverted = true});
    }
    const size_t tag = start.find_first_not_of(" \t\r\n");
    for (const char* row : {"<col", "<tr", "<td", "<th", "<tbody"}) { // spreadsheets copy rows without their table
        if (tag != std::string::npos && start.substr(tag).starts_with(row))
            return ReadHtml("<table border=1>" + std::string(text) + "</table>", document, {.isConverted = true});
    }
    ReadHtml(end + std::string(text) + end, document, {.isConverted = true});
    const TextStory& story = document.GetParagraphs();
    for (const bool isFirst : {false, true}) {
        const size_t mark = isFirst ? 0 : story.size() - 1;
        // Beside a block, the mark is a paragraph of its own.
        const bool isAlone = Trimmed(Utf8FromWide(story[mark]->text)) == end;
        if (isAlone && story.size() > 1 && (isFirst || story[mark - 1]->end == ParagraphEnd::Paragraph))
            document.Replace(mark, 1, {});
        const size_t index = isFirst ? 0 : story.size() - 1;
        auto changed = std::make_shared<S_Paragraph>(*story[index]);
        const std::u16string& text = changed->text;
        if (!text.empty() && (isFirst ? text.front() : text.back()) == kEnd) {
            const auto length = static_cast<int32_t>(text.size());
            changed = changed->Copy(isFirst ? 1 : 0, isFirst ? length : length - 1);
        }
        // A blank at an end may have been written as one that doesn't break lines, since a page would lose it
        // otherwise.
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
