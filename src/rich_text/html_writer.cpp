#include "rich_text/html_writer.h"

#include "platform/system/code_pages.h"
#include "rich_text/editing.h"
#include "rich_text/html_reader.h"
#include "rich_text/html_source.h"
#include "rich_text/html_styles.h"
#include "rich_text/html_words.h"
#include "rich_text/lists.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <set>
#include <unordered_map>
#include <utility>

namespace client {

namespace {

// A page belongs to its elements: paragraphs, cells and rows know the one that they came from, and so do those that
// were made of them. What nobody has changed is written as it came, and the rest in its elements.
class C_HtmlWriter
{
public:
    // `isOfPage`: the text goes back into the page that it came from. `isWhite`: whatever the page says.
    C_HtmlWriter(const C_TextDocument& document, bool isOfPage, bool isWhite = false)
        : mDocument(document)
        , mIsOfPage(isOfPage)
        , mIsWhite(isWhite)
    {
        mAround.character = *document.defaultFormat;
    }

    std::string WriteWhole()
    {
        const TextStory& story = mDocument.GetParagraphs();
        if (!mIsOfPage)
            return Write(story);
        for (size_t index = 0; index < story.size(); ++index) {
            const S_Paragraph& paragraph = *story[index];
            mPlaces[&paragraph] = index;
            if (!paragraph.row)
                mOrigins[paragraph.format->element.get()].push_back(index);
            else if (const S_HtmlElement* table = TableOf(*paragraph.row))
                mOrigins[table].push_back(index);
        }
        Pieces(*mDocument.source, story, 0, story.size(), 0);
        return std::move(mHtml);
    }

    // Nobody knows where it goes.
    std::string WritePart(const TextStory& story)
    {
        mAround.character.face.clear();
        mAround.character.size = 0;
        return Write(story);
    }

private:
    struct S_Around // of what holds the paragraphs
    {
        S_CharacterFormat character;
        S_ParagraphFormat paragraph;
    };
    struct S_Span
    {
        size_t begin = 0;
        size_t end = 0;
        explicit operator bool() const { return begin < end; }
    };

    std::string Write(const TextStory& story)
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
        if (!mAround.character.face.empty()) { // else its texts say it
            std::string font = "font-family:'" + Utf8FromWide(mAround.character.face) + "';";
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

    static const S_HtmlElement* TableOf(const S_RowFormat& row)
    {
        const S_HtmlElement* element = row.element.get();
        while (element && element->name != "table")
            element = element->outer.get();
        return element;
    }

    const S_HtmlElement* ElementOf(const S_Paragraph& paragraph) const
    {
        return mIsOfPage ? paragraph.format->element.get() : nullptr;
    }

    // --- Pages as they came ---

    static bool IsWhole(const S_HtmlPiece& piece, const TextStory& story, S_Span span)
    {
        return std::equal(piece.paragraphs.begin(), piece.paragraphs.end(),
                          story.begin() + static_cast<ptrdiff_t>(span.begin),
                          story.begin() + static_cast<ptrdiff_t>(span.end));
    }

    // Where its paragraphs stand now, and those that were made of them; empty when all are gone.
    S_Span FindPiece(const S_HtmlPiece& piece, const TextStory& story, size_t from, size_t to, int16_t depth) const
    {
        S_Span span;
        if (piece.kind == S_HtmlPiece::Box && (piece.element->name == "html" || piece.element->name == "body"))
            return {from, to};
        if (piece.kind == S_HtmlPiece::Box || piece.kind == S_HtmlPiece::List) {
            for (const S_HtmlPiece& part : piece.parts) {
                const S_Span own =
                    part.kind == S_HtmlPiece::Markup ? S_Span() : FindPiece(part, story, from, to, depth);
                if (own)
                    span = {span ? span.begin : own.begin, own.end};
                from = std::max(from, own.end);
            }
            return span;
        }
        if (piece.kind == S_HtmlPiece::Text && !piece.paragraphs.empty()) {
            const auto found = mPlaces.find(piece.paragraphs[0].get());
            if (found != mPlaces.end() && found->second >= from && found->second + piece.paragraphs.size() <= to)
                span = {found->second, found->second + piece.paragraphs.size()};
            if (span && !IsWhole(piece, story, span))
                span = {};
        }
        const auto origin = mOrigins.find(piece.element.get());
        if (!piece.element || origin == mOrigins.end())
            return span;
        const auto first = std::ranges::lower_bound(origin->second, from);
        const auto last = std::ranges::lower_bound(origin->second, to);
        if (first == last)
            return span;
        if (piece.kind == S_HtmlPiece::Table)
            return FindTable(piece, story, *first, from, to, static_cast<int16_t>(depth + 1));
        for (auto index = first; index != last; ++index) {
            if (story[*index]->depth == depth) // cells of a table that was made there say the same
                span = {span ? std::min(span.begin, *index) : *index, std::max(span.end, *index + 1)};
        }
        return span;
    }

    // With the rows that were put into it.
    S_Span FindTable(const S_HtmlPiece& table, const TextStory& story, size_t row, size_t from, size_t to,
                     int16_t depth) const
    {
        S_Span span;
        for (const S_TableRow& next : FindRows(story, FindTableBegin(story, row, depth), depth)) {
            const S_RowFormat& format = *story[next.end]->row;
            const S_HtmlElement* const own = TableOf(format);
            if (next.begin < from || next.end >= to || (!span && own != table.element.get()))
                continue;
            if (span && (format.beginsTable || (own && own != table.element.get())))
                break;
            span = {span ? span.begin : next.begin, next.end + 1};
        }
        return span;
    }

    void Pieces(const HtmlPieces& pieces, const TextStory& story, size_t begin, size_t end, int16_t depth)
    {
        std::vector<S_Span> spans;
        size_t next = begin;
        for (const S_HtmlPiece& piece : pieces) {
            spans.push_back(piece.kind == S_HtmlPiece::Markup ? S_Span() : FindPiece(piece, story, next, end, depth));
            next = std::max(next, spans.back().end);
        }
        if (next == begin && begin < end) { // all is new, and stands where the former text began
            const auto home = std::ranges::find_if(pieces, [](const S_HtmlPiece& piece) {
                return piece.kind != S_HtmlPiece::Markup && piece.kind != S_HtmlPiece::Table;
            });
            if (home != pieces.end())
                spans[static_cast<size_t>(home - pieces.begin())] = {begin, end};
        }
        if (mIsWhite)
            mBody = FindBody(pieces, mBody);
        size_t place = begin;
        const auto WriteNew = [&](size_t until) {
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
                mIsSomethingGone = true;
                if (IsSeenWithoutText(piece))
                    Pieces(piece.parts, story, place, place, depth);
                continue;
            }
            const auto TakeAround = [&] {
                if (piece.element && piece.element->around)
                    mAround = {*piece.element->around, *piece.element->outerParagraph};
            };
            TakeAround();
            WriteNew(spans[index].begin); // what is new at the very beginning
            if (index + 1 < pieces.size() && IsCaption(piece, story, spans[index].begin, spans[index + 1].begin)) {
                place = spans[index + 1].begin; // the table writes it
                continue;
            }
            const bool isText = piece.kind == S_HtmlPiece::Text;
            const bool isInline = piece.element && !IsBlock(piece.element->name);
            if (isText && isInline && mIsBehindBare && mIsSomethingGone)
                mWords.PutBreak();
            mIsSomethingGone = mIsSomethingGone && !isText;
            mIsBehindBare = mIsBehindBare && isInline && !isText;
            Piece(piece, story, spans[index], depth);
            mIsBehindBare = isInline && (isText || mIsBehindBare);
            TakeAround();
            place = spans[index].end;
            // What is new stands behind what was in front of it.
            const auto following = std::find_if(spans.begin() + static_cast<ptrdiff_t>(index) + 1, spans.end(),
                                                [](const S_Span& span) { return bool(span); });
            WriteNew(following == spans.end() ? end : following->begin);
        }
        WriteNew(end);
    }

    // Its tag.
    static const S_HtmlPiece* FindBody(const HtmlPieces& pieces, const S_HtmlPiece* known)
    {
        const auto body = std::ranges::find_if(pieces, [](const S_HtmlPiece& piece) {
            return piece.kind == S_HtmlPiece::Box && piece.element->name == "body";
        });
        return body == pieces.end() ? known : &body->parts.front();
    }

    void WhiteBody()
    {
        S_HtmlTag tag = *mBody->element;
        tag.Remove("background");
        tag.Set("bgcolor", "#ffffff");
        tag.AddStyle("background:#ffffff;");
        mWords.Put(tag);
    }

    // Boxes go with their texts, unless they held none, or have something else to show.
    static bool IsSeenWithoutText(const S_HtmlPiece& piece)
    {
        if (piece.kind != S_HtmlPiece::Box && piece.kind != S_HtmlPiece::List)
            return false;
        if (piece.element->name == "html" || piece.element->name == "body")
            return true;
        bool hasText = false;
        for (size_t index = 1; index + 1 < piece.parts.size(); ++index) {
            const S_HtmlPiece& part = piece.parts[index];
            const std::string_view html = Trimmed(part.html);
            if (part.kind == S_HtmlPiece::Markup ? html.size() > 1 && html[0] == '<' && html[1] != '!' && html[1] != '/'
                                                 : IsSeenWithoutText(part))
                return true;
            hasText = hasText || part.kind != S_HtmlPiece::Markup;
        }
        return !hasText;
    }

    void Piece(const S_HtmlPiece& piece, const TextStory& story, S_Span span, int16_t depth)
    {
        switch (piece.kind) {
        case S_HtmlPiece::Table: PageTable(piece, story, span, static_cast<int16_t>(depth + 1)); break;
        case S_HtmlPiece::Box: Pieces(piece.parts, story, span.begin, span.end, depth); break;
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
                PageText(piece.element.get(), story, span, depth);
                mHtml += piece.html.substr(piece.html.find_last_not_of(" \t\r\n") + 1);
            }
        }
    }

    static bool IsInside(const S_HtmlElement* element, const S_HtmlElement& outer)
    {
        while (element && element != &outer)
            element = element->outer.get();
        return element;
    }

    // Items may be new or gone, but those that are there have the numbers that the page gives them.
    bool KeepsItems(const S_HtmlElement& list, const TextStory& story, S_Span span, int16_t depth) const
    {
        std::set<const S_HtmlElement*> items; // with their numbers
        for (size_t index = span.begin; index < span.end; ++index) {
            const S_ParagraphFormat& format = *story[index]->format;
            const S_HtmlElement* element = format.element.get();
            if (story[index]->depth != depth)
                continue;
            if (!IsInside(element, list) || !element->paragraph || element->paragraph->list != format.list ||
                element->paragraph->listLevel != format.listLevel)
                return false;
            while (element && element->name != "li")
                element = element->outer.get();
            if (format.list)
                items.insert(element);
            else if (element && !items.contains(element)) // it would get the number
                return false;
        }
        return true;
    }

    // The paragraphs that one of the page has become.
    void PageText(const S_HtmlElement* element, const TextStory& story, S_Span span, int16_t depth)
    {
        const auto IsOwn = [&](size_t index) {
            const S_ParagraphFormat& format = *story[index]->format;
            return element && element->paragraph && format.element.get() == element && story[index]->depth == depth &&
                   element->name != "hr" && (format.list != 0) == (element->paragraph->list != 0);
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
            if (index > span.begin && element->name != "li" && element->paragraph->list != 0)
                BeginItem(*element);
            const S_ParagraphFormat& format = *story[index]->format;
            if (element->name == "li" && format.outlineLevel < 6) { // in the item
                mWords.Put(mWords.Open(*element));
                Paragraph(*story[index], "", element->itemEdge);
            } else {
                Paragraph(*story[index], element->name.empty() && span.end - span.begin > 1 ? "div" : element->name,
                          element->name == "li" ? element->itemEdge : 0);
            }
            if (element->name == "li")
                mHtml += "</li>";
        }
    }

    // In the boxes that the one before it had.
    void BeginItem(const S_HtmlElement& text)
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
            tag.Remove("id");
            tag.Remove("value");
            mWords.Put(tag);
        }
    }

    // --- Paragraphs and lists ---

    // What an element without a style does, as readers of pages know it.
    static void TakeUsualLook(std::string_view name, int32_t usualSize, S_Around& look)
    {
        S_ParagraphFormat& paragraph = look.paragraph;
        paragraph.before = paragraph.after = name == "p" ? 120 : 0;
        paragraph.outlineLevel = 9;
        if (name.size() != 2 || name[0] != 'h')
            return;
        const int32_t level = name[1] - '1';
        if (look.character.size > 0)
            look.character.size = GetHeadingSize(usualSize, level);
        look.character.style |= kBold;
        paragraph.before = paragraph.after = GetHeadingSize(usualSize, level) * 2 / 3;
        paragraph.outlineLevel = static_cast<int16_t>(level);
    }

    // In an element of this name, or in none. Items stay open. `outer`: the edge of the list around it.
    void Paragraph(const S_Paragraph& paragraph, std::string name, int32_t outer = 0)
    {
        const S_ParagraphFormat& format = *paragraph.format;
        const S_HtmlElement* const element = ElementOf(paragraph);
        const bool wasHeading = name.size() == 2 && name[0] == 'h' && name != "hr";
        if (format.outlineLevel < 6 && name != "li" &&
            !(element && element->paragraph && name == element->name &&
              element->paragraph->outlineLevel == format.outlineLevel))
            name = "h" + std::to_string(format.outlineLevel + 1);
        else if (format.outlineLevel >= 6 && wasHeading)
            name = "p";

        S_Around look = mAround;
        S_HtmlTag tag{name, {}};
        const int32_t left = outer ? outer : look.paragraph.left;
        const bool isSame =
            element && element->paragraph && (element->name == name || (element->name.empty() && name == "div"));
        if (isSame) {
            TakeLook(*element, look.character);
            look.paragraph = *element->paragraph;
            look.paragraph.left += mAround.paragraph.left - element->outerParagraph->left;
            look.paragraph.right += mAround.paragraph.right - element->outerParagraph->right;
            tag = mWords.Open(*element);
        } else {
            TakeUsualLook(name, mDocument.defaultFormat->size, look);
            look.paragraph.left = left; // of an item: of its text
            if (element)
                tag = mWords.Open(*element);
            for (const char* look : {"class", "style", "align"}) // of another element
                tag.Remove(look);
        }
        const std::string style = ParagraphStyle(format, look.paragraph, name == "li", left);
        tag.name = name.empty() && !style.empty() ? "div" : name;
        tag.AddStyle(style);
        if (!tag.name.empty())
            mWords.Put(tag);
        mWords.Write(paragraph, look.character, isSame ? element : nullptr);
        if (paragraph.text.empty() && (!tag.name.empty() || paragraph.end != ParagraphEnd::Cell))
            mWords.PutBreak();
        if (!tag.name.empty() && name != "li")
            mHtml += tag.WriteEnd();
    }

    void Paragraphs(const TextStory& story, size_t begin, size_t end, int16_t depth)
    {
        struct S_OpenList
        {
            std::string end;
            int32_t number = 0;                            // in the document
            bool hasItem = false;                          // to which a list below it belongs
            TextAlignment alignment = TextAlignment::Left; // that it has from there
        };
        const TextAlignment alignment = mAround.paragraph.alignment;
        std::vector<S_OpenList> lists;
        const auto CloseItem = [&] {
            if (!lists.empty() && std::exchange(lists.back().hasItem, false))
                mHtml += "</li>\n";
        };
        const auto CloseLists = [&](size_t count) {
            while (lists.size() > count) {
                CloseItem();
                mHtml += lists.back().end;
                lists.pop_back();
            }
        };
        for (size_t index = begin; index < end; ++index) {
            if (story[index]->depth > depth) {
                CloseLists(0);
                index = NewTable(story, index, end, static_cast<int16_t>(depth + 1)) - 1;
                continue;
            }
            const S_Paragraph& paragraph = *story[index];
            const S_ParagraphFormat& format = *paragraph.format;
            if (paragraph.text.empty() && format.borders.bottom && !format.borders.left && !format.list) {
                CloseLists(0);
                Rule(format.borders.bottom);
                continue;
            }
            const auto known = mDocument.lists.find(format.list);
            const bool isItem = format.list != 0 && known != mDocument.lists.end();
            // Further texts of an item stand at its edge.
            size_t around = isItem ? 0 : lists.size();
            while (around > 0 && format.left != EdgeOfItems(static_cast<int32_t>(around) - 1))
                --around;
            if (!isItem)
                CloseLists(around > 0 && lists[around - 1].hasItem ? around : 0);
            const int32_t indent = isItem || lists.empty() ? 0 : EdgeOfItems(static_cast<int32_t>(around) - 1);
            if (isItem) {
                const auto level = static_cast<size_t>(std::clamp<int>(format.listLevel, 0, 8));
                CloseLists(level + 1);
                if (lists.size() == level + 1 && lists.back().number != format.list)
                    CloseLists(level);
                if (lists.size() == level + 1)
                    CloseItem();
                const std::array<int32_t, 9>& numbers = CountLists(story, index);
                while (lists.size() <= level) {
                    const size_t inner = lists.size();
                    const int32_t shown = numbers[inner] + (inner < level && numbers[inner] ? 1 : 0);
                    lists.push_back({OpenList(known->second.levels[inner], shown, ElementOf(paragraph), level - inner),
                                     format.list});
                }
                if (format.outlineLevel < 6)
                    mHtml += "<li>";
                mAround.paragraph.alignment = level ? lists[level - 1].alignment : alignment;
                lists.back().alignment = format.outlineLevel < 6 ? mAround.paragraph.alignment : format.alignment;
                Paragraph(paragraph, format.outlineLevel < 6 ? "" : "li", EdgeOfItems(format.listLevel));
                mAround.paragraph.alignment = alignment;
                lists.back().hasItem = true;
                continue;
            }
            // A single paragraph of a cell needs no element of its own.
            const bool isBare =
                paragraph.end == ParagraphEnd::Cell && (index == 0 || story[index - 1]->end != ParagraphEnd::Paragraph);
            const S_HtmlElement* const element = ElementOf(paragraph);
            const bool isNamed = element && element->name != "li" && element->name != "hr" && !element->name.empty();
            Paragraph(paragraph,
                      isNamed                           ? element->name
                      : isBare                          ? ""
                      : !format.before && !format.after ? "div"
                                                        : "p",
                      indent);
            if (!isBare)
                mHtml += "\n";
        }
        CloseLists(0);
    }

    int32_t EdgeOfItems(int32_t depth) const { return mAround.paragraph.left + GetListIndent(depth); }

    // Texts and tables between the items end a list in a page; behind them it goes on with the next number.
    const std::array<int32_t, 9>& CountLists(const TextStory& story, size_t last)
    {
        for (; mCounted <= last; ++mCounted)
            mCounter.Next(*story[mCounted]->format);
        return mCounter.GetNumbers(*story[last]->format);
    }

    // The page's own one, so many lists around the item. Answers its end.
    std::string OpenList(const S_ListLevel& level, int32_t number, const S_HtmlElement* item, size_t around)
    {
        const auto IsList = [](const S_HtmlElement& box) { return box.name == "ul" || box.name == "ol"; };
        while (item && (!IsList(*item) || around-- > 0))
            item = item->outer.get();
        S_HtmlTag tag{level.numberKind == 23 ? "ul" : "ol", {}};
        if (item && item->name == tag.name)
            tag = mWords.Open(*item);
        if (level.numberKind != 23) {
            static constexpr const char* kTypes[] = {"", "I", "i", "A", "a"};
            if (level.numberKind > 0 && level.numberKind < static_cast<int32_t>(std::size(kTypes)))
                tag.Set("type", kTypes[static_cast<size_t>(level.numberKind)]);
            tag.Remove("start");
            if (const int32_t start = number > 0 ? number : level.start; start != 1)
                tag.Set("start", std::to_string(start));
        }
        mHtml += tag.Write() + "\n";
        return tag.WriteEnd() + "\n";
    }

    void Rule(const S_Border& line)
    {
        mHtml += "<hr";
        if (line.width != kRuleWidth)
            mHtml += " size=\"" + std::to_string(std::max((line.width + kPixelTwips / 2) / kPixelTwips, 1)) + "\"";
        if (line.colour != kRuleColour) {
            std::string colour;
            AddColour(colour, "", line.colour);
            mHtml += " color=\"" + colour.substr(1, colour.size() - 2) + "\"";
        }
        mHtml += mIsOfPage && mDocument.source->front().isXml ? " />\n" : ">\n";
    }

    // What differs from `usual`. `outer`: the left edge of what it stands in.
    std::string ParagraphStyle(const S_ParagraphFormat& format, const S_ParagraphFormat& usual, bool isItem,
                               int32_t outer)
    {
        std::string style;
        static constexpr std::string_view kAlignments[] = {"text-align:left;", "text-align:center;",
                                                           "text-align:right;", "text-align:justify;"};
        if (format.rightToLeft != usual.rightToLeft)
            style += format.rightToLeft ? "direction:rtl;" : "direction:ltr;";
        if (format.alignment != usual.alignment)
            style += kAlignments[static_cast<size_t>(format.alignment)];
        if (format.before != usual.before)
            AddPoints(style, "margin-top", format.before);
        if (format.after != usual.after)
            AddPoints(style, "margin-bottom", format.after);
        if (isItem) {
            if (format.left != usual.left)
                AddPoints(style, "margin-left", format.left - outer);
        } else {
            if (format.left != usual.left)
                AddPoints(style, "margin-left", format.left - outer);
            if (format.right != usual.right)
                AddPoints(style, "margin-right", format.right);
            if (format.first != usual.first)
                AddPoints(style, "text-indent", format.first);
        }
        if (format.lineMultiple != usual.lineMultiple || format.lineHeight != usual.lineHeight) {
            if (format.lineMultiple > 0)
                AddNumber(style, "line-height:%g;", format.lineMultiple * kUsualLine / 240);
            else if (format.lineHeight != 0)
                AddPoints(style, "line-height", std::abs(format.lineHeight));
            else
                style += "line-height:normal;";
        }
        Borders(style, format.borders, usual.borders);
        Fill(style, format.shading, usual.shading);
        return style;
    }

    static void Fill(std::string& style, const S_Shading& shading, const S_Shading& usual)
    {
        if (shading.GetColour() == usual.GetColour())
            return;
        if (shading.GetColour() == kAutomaticColour)
            style += "background-color:transparent;";
        else
            AddColour(style, "background-color", shading.GetColour());
    }

    static void Borders(std::string& style, const S_Borders& borders, const S_Borders& usual)
    {
        const auto Write = [&](const char* side, const S_Border& border, const S_Border& former) {
            if (border == former || (!border && !former))
                return;
            static constexpr const char* kStyles[] = {"none", "solid", "solid", "double", "dotted", "dashed", "solid"};
            style += std::string("border-") + side + ":";
            if (!border) {
                style += "none;";
                return;
            }
            char text[64];
            std::snprintf(text, sizeof text, "%gpt %s ", std::max<int>(border.width, 5) / 20.0,
                          kStyles[static_cast<size_t>(border.style)]);
            style += text;
            std::string colour;
            AddColour(colour, "", border.colour == kAutomaticColour ? 0 : border.colour);
            style += colour.substr(1);
        };
        Write("left", borders.left, usual.left);
        Write("top", borders.top, usual.top);
        Write("right", borders.right, usual.right);
        Write("bottom", borders.bottom, usual.bottom);
    }

    // --- Tables ---

    // One of the page. As long as its rows and columns are those that it had, everything between its cells stays.
    void PageTable(const S_HtmlPiece& table, const TextStory& story, S_Span span, int16_t depth)
    {
        std::vector<S_TableRow> rows = FindRows(story, span.begin, depth);
        std::erase_if(rows, [&](const S_TableRow& row) { return row.end >= span.end; });
        const auto IsRowEnd = [](const S_HtmlPiece& part) { return part.kind == S_HtmlPiece::RowEnd; };
        size_t known = 0;
        const bool isSame = std::ranges::all_of(table.parts, [&](const S_HtmlPiece& part) {
            return !IsRowEnd(part) || (known < rows.size() && story[rows[known++].end] == part.paragraphs[0]);
        });
        if (!isSame || known != rows.size()) {
            Table(&table, story, rows, depth);
            return;
        }
        size_t row = 0;
        size_t cell = 0;
        for (const S_HtmlPiece& part : table.parts) {
            if (part.kind == S_HtmlPiece::Markup) {
                Markup(part, story, span.begin);
            } else if (IsRowEnd(part)) {
                ++row;
                cell = 0;
            } else {
                const size_t from = cell ? rows[row].cellEnds[cell - 1] + 1 : rows[row].begin;
                mIsBehindBare = false;
                if (!part.parts.empty()) // else it lies under another one
                    Pieces(part.parts, story, from, rows[row].cellEnds[cell] + 1, depth);
                ++cell;
            }
        }
    }

    // From its first paragraph to the table there are only texts.
    static bool IsCaption(const S_HtmlPiece& piece, const TextStory& story, size_t first, size_t table)
    {
        return piece.element && piece.element->name == "caption" && first < table &&
               std::all_of(story.begin() + static_cast<ptrdiff_t>(first), story.begin() + static_cast<ptrdiff_t>(table),
                           [&](const ParagraphPtr& text) { return text->depth == story[first]->depth; });
    }

    // Captions stand in the table, but above it in the text.
    void Markup(const S_HtmlPiece& part, const TextStory& story, size_t table)
    {
        const size_t count = part.paragraphs.size();
        if (count <= table && IsWhole(part, story, {table - count, table})) {
            mHtml += part.html;
            return;
        }
        const auto texts = mOrigins.find(part.element.get());
        const size_t first = texts == mOrigins.end() ? table : texts->second.front();
        if (!IsCaption(part, story, first, table))
            return;
        mWords.Put(mWords.Open(*part.element));
        for (size_t index = first; index < table; ++index) {
            if (index != first)
                mWords.PutBreak();
            mWords.Write(*story[index], *part.element->inside);
        }
        mHtml += part.element->WriteEnd();
    }

    // Answers the paragraph behind it, or the end.
    size_t NewTable(const TextStory& story, size_t begin, size_t until, int16_t depth)
    {
        std::vector<S_TableRow> rows = FindRows(story, begin, depth);
        std::erase_if(rows, [until](const S_TableRow& row) { return row.end >= until; });
        if (rows.empty())
            return until;
        const auto beginsTable = [&story](const S_TableRow& row) { return story[row.end]->row->beginsTable; };
        rows.erase(std::find_if(rows.begin() + 1, rows.end(), beginsTable), rows.end());
        const S_Around outer = mAround;
        mAround.paragraph = {}; // cells begin anew
        Table(nullptr, story, rows, depth);
        mAround = outer;
        return rows.back().end + 1;
    }

    void OpenTable(const S_HtmlPiece* table, const TextStory& story, const std::vector<S_TableRow>& rows,
                   bool hasOtherWidths)
    {
        const S_RowFormat& first = *story[rows.front().end]->row;
        const int32_t width = first.cells.back().right - first.left;
        if (!table) {
            S_HtmlTag tag{"table", {}};
            std::string look = "border-collapse:collapse;";
            AddPoints(look, "width", width);
            if (first.alignment == TextAlignment::Centre)
                look += "margin-left:auto;margin-right:auto;";
            else if (first.alignment == TextAlignment::Right)
                look += "margin-left:auto;";
            tag.AddStyle(look);
            mHtml += tag.Write() + "\n";
            return;
        }
        S_HtmlTag tag = *table->element;
        if (std::abs(width - table->element->width) > kSameEdge) {
            tag.Set("width", std::to_string(width / kPixelTwips));
            if (!tag.Get("style").empty())
                tag.AddStyle("width:" + std::to_string(width / kPixelTwips) + "px;");
        }
        mWords.Put(tag);
        for (const S_HtmlPiece& part : table->parts) {
            const std::string start = Lower(Trimmed(part.html).substr(0, 8));
            if (start == "<caption" || (start.starts_with("<col") && !hasOtherWidths))
                Markup(part, story, rows.front().begin);
        }
    }

    // The text of a cell as the page has it; of several that were made of it the one with something of that text.
    const S_HtmlPiece* FindCell(const S_HtmlPiece* table, const S_CellFormat& cell, S_Span span, bool isOnly) const
    {
        if (!table || !cell.element)
            return nullptr;
        const auto piece = std::ranges::find_if(table->parts, [&](const S_HtmlPiece& part) {
            return part.kind == S_HtmlPiece::Cell && part.element == cell.element;
        });
        if (piece == table->parts.end())
            return nullptr;
        const auto IsThere = [&](const auto& self, const S_HtmlPiece& part) -> bool {
            return std::ranges::any_of(part.paragraphs,
                                       [&](const ParagraphPtr& paragraph) {
                                           const auto place = mPlaces.find(paragraph.get());
                                           return place != mPlaces.end() && place->second >= span.begin &&
                                                  place->second < span.end;
                                       }) ||
                   std::ranges::any_of(part.parts, [&](const S_HtmlPiece& inner) { return self(self, inner); });
        };
        return isOnly || IsThere(IsThere, *piece) ? &*piece : nullptr;
    }

    // From its rows: those of a page keep their elements, and so do others that were made of them.
    void Table(const S_HtmlPiece* table, const TextStory& story, const std::vector<S_TableRow>& rows, int16_t depth)
    {
        std::vector<int32_t> edges;
        std::unordered_map<const S_HtmlElement*, int> counts; // of cells that were made of one
        bool hasOtherWidths = !table;
        for (const S_TableRow& row : rows) {
            const S_RowFormat& format = *story[row.end]->row;
            for (size_t cell = 0; cell < format.cells.size(); ++cell) {
                const S_CellFormat& own = format.cells[cell];
                edges.push_back(own.right);
                ++counts[own.element.get()];
                hasOtherWidths = hasOtherWidths || !own.element ||
                                 std::abs(own.right - format.GetCellLeft(cell) - own.element->width) > kSameEdge;
            }
        }
        std::ranges::sort(edges);
        edges.erase(std::unique(edges.begin(), edges.end(), [](int32_t a, int32_t b) { return b - a < 20; }),
                    edges.end());
        const auto Column = [&](int32_t edge) { return std::ranges::upper_bound(edges, edge + 19) - edges.begin(); };

        OpenTable(table, story, rows, hasOtherWidths);
        const S_HtmlElement* section = nullptr;
        const auto EnterSection = [&](const S_HtmlElement* next) {
            if (section == next)
                return;
            if (section)
                mHtml += section->WriteEnd();
            if (next)
                mHtml += mWords.Open(*next).Write();
            section = next;
        };
        for (size_t index = 0; index < rows.size(); ++index) {
            const S_RowFormat& row = *story[rows[index].end]->row;
            if (table && row.element)
                EnterSection(row.element->outer == table->element ? nullptr : row.element->outer.get());
            mHtml += table && row.element ? mWords.Open(*row.element).Write() : "<tr>";
            size_t from = rows[index].begin;
            for (size_t cell = 0; cell < row.cells.size(); ++cell) {
                const S_CellFormat& format = row.cells[cell];
                const size_t end = rows[index].cellEnds[cell] + 1;
                // Rows above may have been deleted; then it is shown in the first one.
                const bool isShown = format.down != CellMerge::Continued || index == 0;
                if (isShown && format.across != CellMerge::Continued) {
                    int32_t right = format.right;
                    for (size_t next = cell + 1; format.across == CellMerge::First && next < row.cells.size() &&
                                                 row.cells[next].across == CellMerge::Continued;
                         ++next)
                        right = row.cells[next].right;
                    const auto columns = Column(right) - (cell ? Column(row.cells[cell - 1].right) : 0);
                    size_t last = index;
                    while (format.down != CellMerge::None && last + 1 < rows.size() &&
                           ReachesDown(*story[rows[last + 1].end]->row, format.right))
                        ++last;
                    S_HtmlTag tag = CellTag(table ? format.element.get() : nullptr, row, format);
                    if (columns > 1)
                        tag.Set("colspan", std::to_string(columns));
                    if (last > index)
                        tag.Set("rowspan", std::to_string(last - index + 1));
                    if (hasOtherWidths) {
                        const std::string width = std::to_string((right - row.GetCellLeft(cell)) / kPixelTwips);
                        tag.Set("width", width);
                        if (tag.Get("style").find("width") != std::string_view::npos)
                            tag.AddStyle("width:" + width + "px;");
                    }
                    mWords.Put(tag);
                    mIsBehindBare = false;
                    if (table && format.element && format.element->around)
                        mAround = {*format.element->around, *format.element->outerParagraph};
                    if (const S_HtmlPiece* piece =
                            FindCell(table, format, {from, end}, counts[format.element.get()] == 1))
                        Pieces(piece->parts, story, from, end, depth);
                    else
                        Paragraphs(story, from, end, depth);
                    mHtml += tag.WriteEnd();
                }
                from = end;
            }
            mHtml += "</tr>\n";
        }
        EnterSection(nullptr);
        mHtml += "</table>\n";
    }

    static bool ReachesDown(const S_RowFormat& below, int32_t right)
    {
        const auto same = std::ranges::find(below.cells, right, &S_CellFormat::right);
        return same != below.cells.end() && same->down == CellMerge::Continued;
    }

    S_HtmlTag CellTag(const S_HtmlElement* element, const S_RowFormat& row, const S_CellFormat& cell)
    {
        S_HtmlTag tag = element ? mWords.Open(*element) : S_HtmlTag{"td", {}};
        tag.Remove("colspan");
        tag.Remove("rowspan");
        const S_CellFormat usual = element ? element->cell : S_CellFormat();
        std::string style;
        Borders(style, cell.borders, usual.borders);
        Fill(style, cell.shading, usual.shading);
        if (!element || cell.vertical != usual.vertical)
            style += cell.vertical == S_CellFormat::Middle   ? "vertical-align:middle;"
                     : cell.vertical == S_CellFormat::Bottom ? "vertical-align:bottom;"
                                                             : "vertical-align:top;";
        const auto Pad = [&](const char* side, int16_t S_CellFormat::*own, int16_t S_RowFormat::*ofRow) {
            if (!element || cell.*own != usual.*own)
                AddPoints(style, side, cell.*own >= 0 ? cell.*own : row.*ofRow);
        };
        Pad("padding-left", &S_CellFormat::paddingLeft, &S_RowFormat::paddingLeft);
        Pad("padding-top", &S_CellFormat::paddingTop, &S_RowFormat::paddingTop);
        Pad("padding-right", &S_CellFormat::paddingRight, &S_RowFormat::paddingRight);
        Pad("padding-bottom", &S_CellFormat::paddingBottom, &S_RowFormat::paddingBottom);
        tag.AddStyle(style);
        return tag;
    }

    const C_TextDocument& mDocument;
    const bool mIsOfPage;
    const bool mIsWhite;
    std::unordered_map<const S_Paragraph*, size_t> mPlaces; // in the text, when there is a page that it came from
    std::unordered_map<const S_HtmlElement*, std::vector<size_t>>
        mOrigins;                       // of paragraphs, and of tables by their rows
    const S_HtmlPiece* mBody = nullptr; // the tag, when the page has to be white
    std::string mHtml;
    C_HtmlWords mWords{mHtml, mIsOfPage ? mDocument.source.get() : nullptr};
    S_Around mAround;
    bool mIsBehindBare = false;    // a text without an element, which would go on
    bool mIsSomethingGone = false; // that ended it
    C_ListCounter mCounter{mDocument};
    size_t mCounted = 0; // paragraphs
};

} // namespace

std::string WriteHtml(const C_TextDocument& document, bool isWhite)
{
    return C_HtmlWriter(document, document.source != nullptr, isWhite).WriteWhole();
}

std::string WriteHtml(const C_TextDocument& document, TextPlace from, TextPlace to)
{
    return C_HtmlWriter(document, false).WritePart(CopyText(document, from, to));
}

} // namespace client
