/*
 * Turns a text document into an HTML page, either as a plain new page or by merging the edited
 * paragraphs back into the page that the document was read from. For the merge, WriteWhole first
 * notes where each paragraph and table row stands, then Pieces walks the tree of the page's pieces
 * beside the story. FindPieces gives each piece a span of paragraphs; untouched text is copied as
 * its old HTML, changed text goes through PageText, and paragraphs that no piece claims are
 * written as new in between. The look around the current place and the flags for bare text are
 * shared by the recursive calls, so pieces must be written in page order.
 */
#include "rich_text/html_writer.h"

#include "platform/system/code_pages.h"
#include "rich_text/editing.h"
#include "rich_text/html_writing.h"

#include <algorithm>
#include <set>
#include <utility>

namespace client {

C_HtmlWriter::C_HtmlWriter(const C_TextDocument& document, bool isOfPage, bool isWhite)
    : mDocument(document)
    , mIsOfPage(isOfPage)
    , mIsWhite(isWhite)
{
    // This is the look that text has around it before a piece of the page states another one.
    mAround.character = *document.defaultFormat;
}

// Fills mPlaces and mOrigins before Pieces runs, as FindPiece looks everything up there. The
// result is moved out of the writer, so a writer serves for one call.
std::string C_HtmlWriter::WriteWhole()
{
    const TextStory& story = mDocument.GetParagraphs();
    if (!mIsOfPage)
        return Write(story);
    // Indices are added in rising order, which the binary searches in FindPiece rely on. The
    // paragraph that ends a row is filed under its table with index 0, the others under the
    // element and index that they came from.
    for (size_t index = 0; index < story.size(); ++index) {
        const S_Paragraph& paragraph = *story[index];
        mPlaces[&paragraph] = index;
        if (!paragraph.row)
            mOrigins[{paragraph.origin.element.get(), paragraph.origin.index}].push_back(index);
        else if (const S_HtmlElement* table = TableOf(*paragraph.row))
            mOrigins[{table, 0}].push_back(index);
    }
    Pieces(*mDocument.source, story, 0, story.size(), 0);
    return std::move(mHtml);
}

// With no face and no size around it, the copied part gets no font on its body. Each text then
// states its own font and keeps it when pasted elsewhere.
std::string C_HtmlWriter::WritePart(const TextStory& story)
{
    mAround.character.face.clear();
    mAround.character.size = 0;
    return Write(story);
}

// Builds a page without regard to the pieces of a source. The common font goes on the body, so
// that paragraphs need to state just what differs from it.
std::string C_HtmlWriter::Write(const TextStory& story)
{
    mHtml = "<html><head>";
    if (const auto title = mDocument.info.find("title"); title != mDocument.info.end()) {
        mHtml += "<title>";
        mWords.Text(title->second);
        mHtml += "</title>";
    }
    S_HtmlTag body{"body", {}};
    if (mIsWhite)
        body.Set("bgcolor", "#ffffff");
    if (!mAround.character.face.empty()) { // otherwise each text states its font
        std::string font = mWords.StyleOfFace(mAround.character.face);
        AddPoints(font, "font-size", mAround.character.size);
        font += mAround.character.style & kBold ? "font-weight:bold;" : "";
        font += mAround.character.style & kItalic ? "font-style:italic;" : "";
        body.AddStyle(font);
    }
    mHtml += "</head>" + body.Write() + "\n";
    Paragraphs(story, 0, story.size(), 0);
    mHtml += "</body></html>\n";
    return std::move(mHtml);
}

// Climbs from the row to its table, and on through tables that stand directly in one another to
// the outermost of them. Returns null if the row came from no table of the page.
const S_HtmlElement* C_HtmlWriter::TableOf(const S_RowFormat& row)
{
    const S_HtmlElement* element = row.element.get();
    while (element && (element->name != "table" || (element->outer && element->outer->name == "table")))
        element = element->outer.get(); // in old pages a table may stand directly in another one
    return element;
}

// Returns null for a new page, and also where a paragraph with visible text came from a hidden
// element: written back into that element, the text would vanish.
const S_HtmlElement* C_HtmlWriter::ElementOf(const S_Paragraph& paragraph) const
{
    const S_HtmlElement* const element = mIsOfPage ? paragraph.origin.element.get() : nullptr;
    const auto IsSeen = [](const S_TextRun& run) { return !(run.format->style & kHiddenText); };
    const bool hides = element && element->inside && element->inside->style & kHiddenText;
    return hides && std::ranges::any_of(paragraph.runs, IsSeen) ? nullptr : element;
}

// Compares pointers, not contents, so it relies on an edited paragraph being a new object. A
// different number of paragraphs also counts as a change.
bool C_HtmlWriter::IsWhole(const S_HtmlPiece& piece, const TextStory& story, S_Span span)
{
    return std::equal(piece.paragraphs.begin(), piece.paragraphs.end(),
                      story.begin() + static_cast<ptrdiff_t>(span.begin),
                      story.begin() + static_cast<ptrdiff_t>(span.end));
}

// Finds the paragraphs in [from, to) that belong to a piece, or an empty span if its text is gone.
// Paragraphs are recognised first by identity, then by the element and index that they came from.
C_HtmlWriter::S_Span C_HtmlWriter::FindPiece(const S_HtmlPiece& piece, const TextStory& story, size_t from, size_t to,
                                             int16_t depth) const
{
    S_Span span;
    // A box spans from its first found part to its last. Raising `from` behind each part keeps the
    // parts in page order, so a later part can't claim paragraphs that stand before an earlier
    // one.
    if (piece.kind == S_HtmlPiece::Box || piece.kind == S_HtmlPiece::List) {
        for (const S_HtmlPiece& part : piece.parts) {
            const S_Span own = part.kind == S_HtmlPiece::Markup ? S_Span() : FindPiece(part, story, from, to, depth);
            if (own)
                span = {span ? span.begin : own.begin, own.end};
            from = std::max(from, own.end);
        }
        return span;
    }
    if (piece.kind == S_HtmlPiece::Text && !piece.paragraphs.empty()) {
        const auto found = mPlaces.find(piece.paragraphs[0].get());
        // Two paragraphs of which the first is found at 5 give {5, 7}, which is taken only if `to`
        // is at least 7.
        if (found != mPlaces.end() && found->second >= from && found->second + piece.paragraphs.size() <= to)
            span = {found->second, found->second + piece.paragraphs.size()};
        if (span && !IsWhole(piece, story, span))
            span = {};
    }
    const auto origin = mOrigins.find({piece.element.get(), piece.kind == S_HtmlPiece::Table ? 0 : piece.begin});
    // Paragraphs without an element are filed together under null, so that entry says nothing
    // about a piece.
    if (!piece.element || origin == mOrigins.end())
        return span;
    const auto first = std::ranges::lower_bound(origin->second, from);
    const auto last = std::ranges::lower_bound(origin->second, to);
    if (first == last)
        return span;
    if (piece.kind == S_HtmlPiece::Table)
        return FindTable(piece, story, *first, from, to, static_cast<int16_t>(depth + 1));
    // Joins the paragraphs of this origin, including what stands between them. With `from` 3, `to`
    // 10 and origins at 1, 4 and 6, the 1 is skipped and the span becomes {4, 7}, so paragraph 5
    // goes to this piece too.
    for (auto index = first; index != last; ++index) {
        if (story[*index]->depth == depth) // in a table that the user made there, cells refer to the same element
            span = {span ? std::min(span.begin, *index) : *index, std::max(span.end, *index + 1)};
    }
    return span;
}

// Collects whole rows of one table, starting from a row known to belong to it. `next.end` is the
// paragraph that ends a row, hence the + 1 for the end of the span.
C_HtmlWriter::S_Span C_HtmlWriter::FindTable(const S_HtmlPiece& table, const TextStory& story, size_t row, size_t from,
                                             size_t to, int16_t depth) const
{
    S_Span span;
    for (const S_TableRow& next : FindRows(story, FindTableBegin(story, row, depth), depth)) {
        const S_RowFormat& format = *story[next.end]->row;
        const S_HtmlElement* const own = TableOf(format);
        // Rows ahead of the first one that came from this table are passed over, and so are rows
        // that reach out of the range.
        if (next.begin < from || next.end >= to || (!span && own != table.element.get()))
            continue;
        // A row without an element of its own, such as a new one, stays with the table. For rows
        // from A, none, A and B, the span of A covers the first three.
        if (span && (format.beginsTable || (own && own != table.element.get())))
            break;
        span = {span ? span.begin : next.begin, next.end + 1};
    }
    return span;
}

// Returns one span for each piece, at the same index, with an empty one for markup and for text
// that is gone. `next` only grows, so the spans found by this pass follow one another.
std::vector<C_HtmlWriter::S_Span> C_HtmlWriter::FindPieces(const HtmlPieces& pieces, const TextStory& story,
                                                           size_t begin, size_t end, int16_t depth) const
{
    std::vector<S_Span> spans;
    size_t next = begin;
    for (const S_HtmlPiece& piece : pieces) {
        spans.push_back(piece.kind == S_HtmlPiece::Markup ? S_Span() : FindPiece(piece, story, next, end, depth));
        next = std::max(next, spans.back().end);
    }
    // New text belongs into the page's own boxes ("html" and "body"), which reach up to the texts behind its last tag.
    for (size_t index = 0, from = begin; index < pieces.size(); from = std::max(from, spans[index++].end)) {
        // This replaces the span found from the parts, so that new text before or behind them
        // falls inside the box as well.
        if (pieces[index].kind == S_HtmlPiece::Box &&
            (pieces[index].element->name == "html" || pieces[index].element->name == "body"))
            spans[index] = {from, FindNextText(spans, index, end)};
    }
    if (next == begin && begin < end) { // the whole text is new, and goes where the former one began
        // Takes the first piece that can hold loose paragraphs. A table is passed over because its
        // span is made of whole rows.
        const auto home = std::ranges::find_if(pieces, [](const S_HtmlPiece& piece) {
            return piece.kind != S_HtmlPiece::Markup && piece.kind != S_HtmlPiece::Table;
        });
        if (home != pieces.end())
            spans[static_cast<size_t>(home - pieces.begin())] = {begin, end};
    }
    return spans;
}

// Returns where the next piece with text begins, or `end` if none follows. With spans {0, 2},
// empty and {5, 6}, the first piece gets 5, so paragraphs 2 to 4 are new text behind it.
size_t C_HtmlWriter::FindNextText(const std::vector<S_Span>& spans, size_t piece, size_t end)
{
    const auto next = std::find_if(spans.begin() + static_cast<ptrdiff_t>(piece) + 1, spans.end(),
                                   [](const S_Span& span) { return bool(span); });
    return next == spans.end() ? end : next->begin;
}

// Writes the paragraphs from `begin` to `end` into the pieces. `place` is the first paragraph not
// yet dealt with; it moves only forward, so each gap between spans is written once.
void C_HtmlWriter::Pieces(const HtmlPieces& pieces, const TextStory& story, size_t begin, size_t end, int16_t depth)
{
    const std::vector<S_Span> spans = FindPieces(pieces, story, begin, end, depth);
    // mBody points at the opening tag's piece inside the tree and is compared by address below. A
    // level without a body keeps the one already known.
    if (mIsWhite)
        mBody = FindBody(pieces, mBody);
    size_t place = begin;
    const auto WriteNew = [&](size_t until) {
        // New paragraphs put an end to the state of standing behind bare text; an empty gap leaves
        // it as it was.
        mIsBehindBare = mIsBehindBare && place >= until;
        if (place < until)
            Paragraphs(story, place, until, depth);
        place = std::max(place, until);
    };
    for (size_t index = 0; index < pieces.size(); ++index) {
        const S_HtmlPiece& piece = pieces[index];
        if (piece.kind == S_HtmlPiece::Markup) {
            if (&piece == mBody)
                WhiteBody();
            else
                mHtml += piece.html;
            continue;
        }
        if (!spans[index]) {
            // The text of this piece was deleted. An empty range still writes the markup of a box
            // that shows something by itself, but no paragraphs.
            mIsSomethingGone = mIsSomethingGone || HeldText(piece);
            if (IsSeenWithoutText(piece))
                Pieces(piece.parts, story, place, place, depth);
            continue;
        }
        TakeAround(piece);
        WriteNew(spans[index].begin); // writes new text before the first piece
        // Text that stands in a table's markup outside its cells is noted for that table, not
        // written here. Skipping to `above` keeps the next gap from writing it as new text.
        if (const size_t above = piece.standsInTable ? FindEndAboveTable(pieces, spans, index, story) : 0) {
            mTextsOfTables[piece.element.get()] = {spans[index].begin, above};
            place = above;
            continue;
        }
        const bool isText = piece.kind == S_HtmlPiece::Text;
        const bool isInline = piece.element && !IsBlock(piece.element->name);
        // Once what stood between two bare texts is gone, nothing would part them and they would
        // run together on one line, so a break is put in.
        if (isText && isInline && mIsBehindBare && mIsSomethingGone)
            mWords.PutBreak();
        mIsSomethingGone = mIsSomethingGone && !isText;
        // An inline box passes the state on to the pieces in it, while a block begins a line of
        // its own and clears it.
        mIsBehindBare = mIsBehindBare && isInline && !isText;
        Piece(piece, story, spans[index], depth);
        mIsBehindBare = isInline && (isText || mIsBehindBare);
        // The nested pieces may have changed mAround. New text behind this piece stands outside it
        // again, so the outer look must be taken back first.
        TakeAround(piece);
        place = spans[index].end;
        WriteNew(FindNextText(spans, index, end)); // new text stands behind the text that it follows in the document
    }
    // Writes what is left, which is everything if no piece had a span.
    WriteNew(end);
}

void C_HtmlWriter::TakeAround(const S_HtmlPiece& piece)
{
    if (piece.element && piece.element->around)
        mAround = {*piece.element->around, *piece.element->outerParagraph};
}

// Tells whether stray text in a table is still followed by that table, and returns the paragraph
// where the text ends. 0 means no; a real end can't be 0, as it lies behind the start of a span
// that isn't empty.
size_t C_HtmlWriter::FindEndAboveTable(const HtmlPieces& pieces, const std::vector<S_Span>& spans, size_t text,
                                       const TextStory& story)
{
    size_t next = text + 1;
    while (next < pieces.size() && pieces[next].standsInTable && !spans[next])
        ++next;
    if (next == pieces.size() || !spans[next])
        return 0;
    const size_t end = spans[next].begin;
    // A change of depth in between means that a table was put into this text, which then can't be
    // handled as plain text above the table. If the next piece is stray text as well, it must in
    // turn reach the table.
    const bool isText = std::all_of(
        story.begin() + static_cast<ptrdiff_t>(spans[text].begin), story.begin() + static_cast<ptrdiff_t>(end),
        [&](const ParagraphPtr& paragraph) { return paragraph->depth == story[spans[text].begin]->depth; });
    return isText && (!pieces[next].standsInTable || FindEndAboveTable(pieces, spans, next, story)) ? end : 0;
}

const S_HtmlPiece* C_HtmlWriter::FindBody(const HtmlPieces& pieces, const S_HtmlPiece* known)
{
    const auto body = std::ranges::find_if(pieces, [](const S_HtmlPiece& piece) {
        return piece.kind == S_HtmlPiece::Box && piece.element->name == "body";
    });
    return body == pieces.end() ? known : &body->parts.front();
}

void C_HtmlWriter::WhiteBody()
{
    // Works on a copy, so the source page stays as it was. The old background picture would cover
    // the white, and the style is needed because CSS outranks the bgcolor attribute.
    S_HtmlTag tag = *mBody->element;
    tag.Remove("background");
    tag.Set("bgcolor", "#ffffff");
    tag.AddStyle("background:#ffffff;");
    mWords.Put(tag);
}

bool C_HtmlWriter::HeldText(const S_HtmlPiece& piece)
{
    return piece.kind == S_HtmlPiece::Text || piece.kind == S_HtmlPiece::Table ||
           std::ranges::any_of(piece.parts, HeldText);
}

// Decides whether a box whose text is gone still has to be written. "html" and "body" stay in any
// case, as the page needs them.
bool C_HtmlWriter::IsSeenWithoutText(const S_HtmlPiece& piece)
{
    if (piece.kind != S_HtmlPiece::Box && piece.kind != S_HtmlPiece::List)
        return false;
    if (piece.element->name == "html" || piece.element->name == "body")
        return true;
    bool hasText = false;
    // The first and last part are the box's own tags. In between, an opening tag such as that of
    // an image counts as visible, while comments and end tags don't. Writing index + 1 < size
    // avoids an underflow when there are no parts.
    for (size_t index = 1; index + 1 < piece.parts.size(); ++index) {
        const S_HtmlPiece& part = piece.parts[index];
        const std::string_view html = Trimmed(part.html);
        if (part.kind == S_HtmlPiece::Markup ? html.size() > 1 && html[0] == '<' && html[1] != '!' && html[1] != '/'
                                             : IsSeenWithoutText(part))
            return true;
        hasText = hasText || part.kind != S_HtmlPiece::Markup;
    }
    // A box that had no text in the page, such as an empty one that draws a line, is kept; one
    // that merely lost its text is dropped.
    return !hasText;
}

void C_HtmlWriter::Piece(const S_HtmlPiece& piece, const TextStory& story, S_Span span, int16_t depth)
{
    switch (piece.kind) {
    case S_HtmlPiece::Table: PageTable(piece, story, span, static_cast<int16_t>(depth + 1)); break;
    case S_HtmlPiece::Box: Pieces(piece.parts, story, span.begin, span.end, depth); break;
    // The list's own markup is reused only while it still gives the items their right numbers;
    // otherwise its paragraphs are written as a new list.
    case S_HtmlPiece::List:
        if (KeepsItems(*piece.element, story, span, depth))
            Pieces(piece.parts, story, span.begin, span.end, depth);
        else
            Paragraphs(story, span.begin, span.end, depth);
        break;
    default:
        if (IsWhole(piece, story, span))
            mHtml += piece.html;
        else {
            PageText(piece, story, span, depth);
            // Keeps the blanks and line ends behind the old text. If the piece is nothing but
            // blanks, the search gives npos, and npos + 1 is 0, so the whole string is added.
            mHtml += piece.html.substr(piece.html.find_last_not_of(" \t\r\n") + 1);
        }
    }
}

// An element counts as inside itself; null is inside nothing.
bool C_HtmlWriter::IsInside(const S_HtmlElement* element, const S_HtmlElement& outer)
{
    while (element && element != &outer)
        element = element->outer.get();
    return element;
}

// Checks that each paragraph at this depth still comes from the list with the same list and level,
// and that the list hasn't been written before. Deeper paragraphs belong to tables in the items
// and are not checked.
bool C_HtmlWriter::KeepsItems(const S_HtmlElement& list, const TextStory& story, S_Span span, int16_t depth) const
{
    const auto FindItem = [](const S_HtmlElement* element) {
        while (element && element->name != "li")
            element = element->outer.get();
        return element;
    };
    std::set<const S_HtmlElement*> items; // whose numbers are written
    for (size_t index = span.begin; index < span.end; ++index) {
        const S_ParagraphFormat& format = *story[index]->format;
        const S_HtmlElement* element = story[index]->origin.element.get();
        if (story[index]->depth != depth)
            continue;
        if (!IsInside(element, list) || !element->paragraph || element->paragraph->list != format.list ||
            element->paragraph->listLevel != format.listLevel || mWrittenLists.contains(format.list))
            return false;
        const S_HtmlElement* const item = FindItem(element);
        // For a numbered paragraph this is the item around its own item, for one without a number
        // the item that it stands in. That item must have been met already: if the text of item 2
        // is deleted but its nested item stays, the list is written anew.
        const S_HtmlElement* const around = format.list && item ? FindItem(item->outer.get()) : item;
        if (IsInside(around, list) && !items.contains(around)) // this text would get the number of an item that is gone
            return false;
        items.insert(item);
    }
    return true;
}

// Writes changed text back into its element. Paragraphs that came from elsewhere, lie at another
// depth or were switched into or out of a list are gathered into runs and written as new ones.
void C_HtmlWriter::PageText(const S_HtmlPiece& text, const TextStory& story, S_Span span, int16_t depth)
{
    const S_HtmlElement* const element = text.element.get();
    const auto IsOwn = [&](size_t index) {
        const S_ParagraphFormat& format = *story[index]->format;
        return element && element->paragraph && ElementOf(*story[index]) == element &&
               story[index]->origin.index == text.begin && story[index]->depth == depth && element->name != "hr" &&
               (format.list != 0) == (element->paragraph->list != 0);
    };
    for (size_t index = span.begin; index < span.end; ++index) {
        size_t end = index + 1;
        if (!IsOwn(index)) {
            while (end < span.end && !IsOwn(end))
                ++end;
            Paragraphs(story, index, end, depth);
            index = end - 1;
            continue;
        }
        // The text stands in a box inside the item, such as a "p" in an "li". A second paragraph
        // there needs an item of its own to get its own number.
        if (index > span.begin && element->name != "li" && element->paragraph->list != 0)
            BeginItem(*element);
        const S_ParagraphFormat& format = *story[index]->format;
        if (element->name == "li" && format.outlineLevel < 6) { // the heading stands inside the item
            mWords.Put(mWords.Open(*element));
            Paragraph(*story[index], "", element->itemEdge);
        } else {
            // Bare text has no element. One paragraph stays bare, but several need a "div" each to
            // stand on separate lines.
            Paragraph(*story[index], element->name.empty() && span.end - span.begin > 1 ? "div" : element->name,
                      element->name == "li" ? element->itemEdge : 0);
        }
        if (element->name == "li")
            mHtml += "</li>";
    }
}

// Closes the boxes around the text from the inside out, up to and including the item, then opens
// copies of them in reverse order.
void C_HtmlWriter::BeginItem(const S_HtmlElement& text)
{
    std::vector<const S_HtmlElement*> boxes;
    for (const S_HtmlElement* box = text.outer.get(); box; box = box->outer.get()) {
        boxes.push_back(box);
        mHtml += box->WriteEnd();
        if (box->name == "li")
            break;
    }
    for (; !boxes.empty(); boxes.pop_back()) {
        S_HtmlTag tag = *boxes.back();
        // An id must be unique in a page, and a copied value="5" would number the new item 5 again
        // instead of 6.
        tag.Remove("id");
        tag.Remove("value");
        mWords.Put(tag);
    }
}

// The page's own elements are used if the document has a source; otherwise a new page is built.
std::string WriteHtml(const C_TextDocument& document, bool isWhite)
{
    return C_HtmlWriter(document, document.source != nullptr, isWhite).WriteWhole();
}

// A part is written as a page of its own even if the document has a source, since the source's
// pieces describe the whole text.
std::string WriteHtml(const C_TextDocument& document, TextPlace from, TextPlace to)
{
    return C_HtmlWriter(document, false).WritePart(CopyText(document, from, to));
}

} // namespace client
