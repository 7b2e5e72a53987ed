/*
 * Parses a page with libxml2 and notes for each node where it stands in the text. The parser's own
 * handlers still build the tree; C_Parsing puts itself in front of them and compares the parser's
 * place with the markup it finds. C_HtmlTree owns the finished document and translates the noted
 * places into places of the page as it was handed in. CutPage later uses such places to give each
 * piece its part of the page.
 */
#include "rich_text/html_tree.h"

#include "platform/system/loaded_library.h"

#include <algorithm>
#include <bit>
#include <libxml/HTMLparser.h>

namespace client {

namespace {

// The parser's library, loaded with the first page.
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

    // The header supplies just the types; the addresses come from the library loaded by the base
    // class, which is constructed before these members.
    decltype(&::htmlNewParserCtxt) const htmlNewParserCtxt = Find("htmlNewParserCtxt");
    decltype(&::htmlCtxtReadMemory) const htmlCtxtReadMemory = Find("htmlCtxtReadMemory");
    decltype(&::htmlFreeParserCtxt) const htmlFreeParserCtxt = Find("htmlFreeParserCtxt");
    decltype(&::xmlFreeDoc) const xmlFreeDoc = Find("xmlFreeDoc");
};

// Both places are one higher than in the page, so that 0 means "unknown".
struct S_Places
{
    uint32_t begin = 0;
    uint32_t end = 0;
};
// The places are stored in the pointer itself, not behind it, so there is nothing to free. This
// needs pointers of 64 bits.
static_assert(sizeof(S_Places) == sizeof(void*));

// A node that was never given places has a null pointer here, which reads as 0 for both: unknown.
S_Places PlacesOf(const xmlNode& node)
{
    return std::bit_cast<S_Places>(node._private);
}

void SetPlaces(xmlNode& node, size_t begin, size_t end)
{
    node._private = std::bit_cast<void*>(S_Places{static_cast<uint32_t>(begin), static_cast<uint32_t>(end)});
}

// Is told by the parser of each part of a page, right behind that part.
class C_Parsing
{
public:
    // The handlers are copied into mMake before they are replaced, since the replacements call the
    // copies to build the tree. The context keeps a pointer to this object, which must therefore
    // live until parsing is over.
    C_Parsing(std::string_view html, xmlParserCtxt& context)
        : mHtml(html)
        , mContext(context)
        , mMake(*context.sax)
    {
        context._private = this;
        context.sax->startElement = [](void* data, const xmlChar* name, const xmlChar** attributes) {
            Of(data).Begin(data, name, attributes);
        };
        context.sax->endElement = [](void* data, const xmlChar* name) { Of(data).End(data, name); };
        context.sax->characters = [](void* data, const xmlChar* text, int length) {
            Of(data).Add(Of(data).mLast, [&] { Of(data).mMake.characters(data, text, length); });
        };
        context.sax->comment = [](void* data, const xmlChar* text) {
            Of(data).Add(Of(data).FindMarkup(), [&] { Of(data).mMake.comment(data, text); });
        };
        context.sax->processingInstruction = [](void* data, const xmlChar* target, const xmlChar* text) {
            Of(data).Add(Of(data).FindMarkup(), [&] { Of(data).mMake.processingInstruction(data, target, text); });
        };
    }

private:
    static constexpr size_t kNone = std::string_view::npos;

    // The parser hands its context to the handlers, and the context's private pointer leads back
    // to this object.
    static C_Parsing& Of(void* data) { return *static_cast<C_Parsing*>(static_cast<xmlParserCtxt*>(data)->_private); }

    // Adds the bytes that have already left the parser's buffer to its offset in the buffer: 4000
    // and 96 give 4096.
    size_t GetPlace() const
    {
        const xmlParserInput& input = *mContext.input;
        return std::min(input.consumed + static_cast<size_t>(input.cur - input.base), mHtml.size());
    }

    // Returns the place of the markup that the parser is reading.
    size_t FindMarkup() const
    {
        // A "<" that the parser has not reached yet belongs to a later part, so the end of the
        // last part is taken instead.
        const size_t found = mHtml.find('<', mLast);
        return found < GetPlace() ? found : mLast;
    }

    // Returns the place of the tag that the parser has just read, which elements that the page only implies do not
    // have.
    size_t FindTag(std::string_view sign, std::string_view name) const
    {
        const auto IsSame = [](char own, char other) { return (own >= 'A' && own <= 'Z' ? own + 0x20 : own) == other; };
        const size_t end = GetPlace();
        for (size_t tag = mHtml.find(sign, mLast); tag < end; tag = mHtml.find(sign, tag + 1)) {
            const std::string_view behind = mHtml.substr(tag + sign.size());
            // The name must be followed by a blank, a slash, ">" or the end of the page, so "<br>"
            // is not taken for a "b" element.
            if (std::ranges::equal(behind.substr(0, name.size()), name, IsSame) &&
                std::string_view(" \t\r\n/>").find(behind.substr(name.size(), 1)) != std::string_view::npos)
                return tag;
        }
        return kNone;
    }

    void Begin(void* data, const xmlChar* name, const xmlChar** attributes)
    {
        const size_t tag = FindTag("<", reinterpret_cast<const char*>(name));
        mMake.startElement(data, name, attributes);
        // The parser has just made the element its current node. An element that the page only
        // implies is placed at the end of the last part. The end stays unknown until End is
        // called.
        if (mContext.node)
            SetPlaces(*mContext.node, (tag == kNone ? mLast : tag) + 1, 0);
        // For an implied element nothing was read, so mLast must stay where it is for the real tag
        // that follows.
        if (tag == kNone)
            return;
        mLast = GetPlace();
        // Steps over what the parser has left of the tag: for "<br/>" first the slash, then the
        // bracket.
        for (const char sign : {'/', '>'})
            mLast += mLast < mHtml.size() && mHtml[mLast] == sign;
    }

    void End(void* data, const xmlChar* name)
    {
        const size_t tag = FindTag("</", reinterpret_cast<const char*>(name));
        // Has to happen before the parser's own handler, which makes the parent the current node.
        // Without a closing tag the content ends at the next markup already reached, or else at
        // the end of the last part.
        if (mContext.node)
            SetPlaces(*mContext.node, PlacesOf(*mContext.node).begin, (tag == kNone ? FindMarkup() : tag) + 1);
        mMake.endElement(data, name);
        if (tag != kNone)
            mLast = GetPlace();
    }

    // The parser may append text to the text node that is already last. Comparing the last node
    // before and after shows this, and the node then keeps its first place.
    template <class Make> void Add(size_t place, const Make& make)
    {
        const xmlNode* const former = GetLastNode();
        make();
        xmlNode* const added = GetLastNode();
        if (added && added != former) // otherwise a text was continued
            SetPlaces(*added, place + 1, 0);
        mLast = GetPlace();
    }

    // Outside of all elements, as for a comment before the first tag, the nodes hang on the
    // document itself.
    xmlNode* GetLastNode() const
    {
        if (mContext.node)
            return mContext.node->last;
        return mContext.myDoc ? mContext.myDoc->last : nullptr;
    }

    const std::string_view mHtml;
    xmlParserCtxt& mContext;
    const xmlSAXHandler mMake;
    size_t mLast = 0; // the end of the last part
};

// Gives each piece what stands in the page from its beginning to that of the next piece.
class C_PageCutter
{
public:
    C_PageCutter(std::string_view page, std::string_view bytes, std::span<const ParagraphPtr> story)
        : mPage(page)
        , mBytes(bytes)
        , mStory(story)
    {
    }

    // Walks through the pieces in their order, each before its parts. How far a piece reaches is
    // known only when the next one begins, so mLast remembers whose text is still to be filled in.
    // The pieces must not move in memory meanwhile.
    void Cut(HtmlPieces& pieces)
    {
        for (S_HtmlPiece& piece : pieces) {
            const bool isOwn = piece.kind == S_HtmlPiece::Markup || piece.kind == S_HtmlPiece::Text;
            // Text behind a page's last tag belongs to the element that the tag ends, so the tag's piece comes later
            // than its place. The tag then stays with the text before it.
            if (isOwn && piece.place >= mPlace && piece.place != S_HtmlPiece::kJoined) {
                // Fills in the former piece, so it must come before mLast is changed.
                EndAt(piece.place);
                mLast = &piece.html;
            }
            if (isOwn || piece.kind == S_HtmlPiece::RowEnd)
                piece.paragraphs = mStory.subspan(piece.begin, piece.end - piece.begin);
            // C_HtmlReader may have replaced an element by a shared one that is alike; the piece
            // has to name the same one as its paragraph. A text piece with an element needs at
            // least one paragraph here.
            if (piece.kind == S_HtmlPiece::Text && piece.element && piece.paragraphs[0]->origin.element)
                piece.element = piece.paragraphs[0]->origin.element;
            Cut(piece.parts);
        }
    }

    // Moves on to a place, which must not lie before the current one. Text before the first piece
    // goes to nobody.
    void EndAt(size_t place)
    {
        const std::string_view part = mPage.substr(mPlace, place - mPlace);
        const auto CountLetters = [&] {
            // Counts the bytes that begin a letter in UTF-8: "é" has two bytes, of which the
            // second is a continuation, and counts once.
            return static_cast<size_t>(std::ranges::count_if(part, [](char byte) { return (byte & 0xC0) != 0x80; }));
        };
        const size_t length = mIsSame ? part.size() : CountLetters();
        if (mLast)
            *mLast = mBytes.substr(0, length);
        mBytes.remove_prefix(length);
        mPlace = place;
    }

private:
    const std::string_view mPage;
    std::string_view mBytes; // what stands behind mPlace
    const std::span<const ParagraphPtr> mStory;
    // Uses the two views above, so it must be declared behind them, and is worked out before
    // mBytes gets shorter.
    const bool mIsSame = mPage.size() == mBytes.size();
    size_t mPlace = 0;
    std::string_view* mLast = nullptr;
};

} // namespace

// If the library or its context is not there, the root has no children, and the page looks empty.
C_HtmlTree::C_HtmlTree(std::string_view page)
    : mPage(PrepareHtml(page))
{
    // Longer pages are cut here, which keeps the length within an int and the places within 32
    // bits.
    constexpr size_t kMost = 200'000'000;
    const HtmlLibrary& library = HtmlLibrary::Get();
    xmlParserCtxt* const context = library.IsThere() ? library.htmlNewParserCtxt() : nullptr;
    if (!context)
        return;
    // Looks unused, but its constructor has set the handlers, and they need it while the page is
    // read.
    const C_Parsing parsing(mPage.html, *context);
    mDocument = library.htmlCtxtReadMemory(
        context, mPage.html.data(), static_cast<int>(std::min(mPage.html.size(), kMost)), nullptr, "UTF-8",
        HTML_PARSE_RECOVER | HTML_PARSE_NOERROR | HTML_PARSE_NOWARNING | HTML_PARSE_NONET | HTML_PARSE_NODEFDTD);
    library.htmlFreeParserCtxt(context);
    // The root only borrows the nodes. They belong to the document, and their parent pointers
    // still lead there.
    if (mDocument)
        mRoot.children = mDocument->children;
}

C_HtmlTree::~C_HtmlTree()
{
    if (mDocument)
        HtmlLibrary::Get().xmlFreeDoc(mDocument);
}

// Undoes the shift by one and translates the place from the prepared page to the one handed in. An
// unknown place gives kJoined.
size_t C_HtmlTree::FindBegin(const xmlNode& node) const
{
    const size_t place = PlacesOf(node).begin;
    return place ? mPage.FindInPage(place - 1) : S_HtmlPiece::kJoined;
}

// Text and comments have no end noted and give kJoined, like an element that was never closed by
// the parser.
size_t C_HtmlTree::FindEnd(const xmlNode& element) const
{
    const size_t place = PlacesOf(element).end;
    return place ? mPage.FindInPage(place - 1) : S_HtmlPiece::kJoined;
}

void CutPage(std::string_view page, std::string_view bytes, std::span<const ParagraphPtr> story, HtmlPieces& pieces)
{
    C_PageCutter cutter(page, bytes, story);
    cutter.Cut(pieces);
    // The last piece has no successor that would end it, so it gets the rest of the page here.
    cutter.EndAt(page.size());
}

} // namespace client
