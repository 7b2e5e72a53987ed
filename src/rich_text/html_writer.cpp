#include "rich_text/html_writer.h"

#include "base/text/base64.h"
#include "base/values/font_description.h"
#include "platform/system/code_pages.h"
#include "rich_text/editing.h"
#include "rich_text/html_reader.h"
#include "rich_text/html_source.h"
#include "rich_text/html_styles.h"
#include "rich_text/lists.h"
#include "rich_text/pictures.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <unordered_map>
#include <utility>

namespace client {

namespace {

class C_HtmlWriter
{
public:
    explicit C_HtmlWriter(const C_TextDocument& document)
        : mDocument(document)
    {
    }

    // What came as a page and is still there goes back as it came.
    std::string WriteWhole()
    {
        const TextStory& story = mDocument.GetParagraphs();
        if (!mDocument.source)
            return Write(story);
        mStatesFonts = SetsFonts(*mDocument.source);
        for (size_t index = 0; index < story.size(); ++index)
            mPlaces[story[index].get()] = index;
        Pieces(*mDocument.source, story, 0, story.size(), 0);
        return std::move(mHtml);
    }

    void StateFonts() { mStatesFonts = true; }

    std::string Write(const TextStory& story)
    {
        mHtml = "<html><head>";
        if (const auto title = mDocument.info.find("title"); title != mDocument.info.end()) {
            mHtml += "<title>";
            Text(title->second);
            mHtml += "</title>";
        }
        mHtml += "</head><body>\n";
        Paragraphs(story, 0, story.size(), 0);
        mHtml += "</body></html>\n";
        return std::move(mHtml);
    }

private:
    // Plain ASCII, which every reader takes for what it is.
    void Text(std::u16string_view text)
    {
        for (size_t place = 0; place < text.size(); ++place) {
            uint32_t character = text[place];
            if (character >= 0xD800 && character < 0xDC00 && place + 1 < text.size())
                character = 0x10000 + ((character & 0x3FF) << 10 | (text[++place] & 0x3FF));
            const bool isBlank = character == ' ';
            switch (character) {
            case '&': mHtml += "&amp;"; break;
            case '<': mHtml += "&lt;"; break;
            case '>': mHtml += "&gt;"; break;
            case '"': mHtml += "&quot;"; break;
            case '\t': mHtml += "&nbsp;&nbsp;&nbsp; "; break;
            case kLineBreak: mHtml += "<br>"; break;
            case kPageBreak:
            case kColumnBreak: break;
            case ' ': mHtml += mIsAfterBlank ? "&nbsp;" : " "; break; // browsers drop all but the first
            default:
                if (character < 0x80)
                    mHtml += static_cast<char>(character);
                else
                    mHtml += "&#" + std::to_string(character) + ";";
            }
            mIsAfterBlank = isBlank;
        }
    }

    void Colour(std::string& style, const char* name, COLORREF colour)
    {
        char text[48];
        std::snprintf(text, sizeof text, "%s:#%02x%02x%02x;", name, colour & 0xFF, colour >> 8 & 0xFF,
                      colour >> 16 & 0xFF);
        style += text;
    }

    // Servers know their fields by data of that kind, right behind the target.
    std::string FontOfField(const S_TextField& field, const S_CharacterFormat& look)
    {
        if (field.GetLinkTarget() != kFieldLink || field.attributes.starts_with(u" data-"))
            return {};
        constexpr uint32_t kStyles = kUnderlined | kBold | kItalic | kStruckOut;
        const C_StringU font = FormatFontDescription(C_MultiString(C_StringU(look.face)), look.size / 20,
                                                     static_cast<int16_t>(look.style & kStyles));
        return " data-font=\"" + Escaped(std::u16string(font.GetView())) + "\"";
    }

    void Rule(const S_Border& line)
    {
        mHtml += "<hr";
        if (line.width != kRuleWidth)
            mHtml += " size=\"" + std::to_string(std::max((line.width + kPixelTwips / 2) / kPixelTwips, 1)) + "\"";
        if (line.colour != kRuleColour) {
            char colour[24];
            std::snprintf(colour, sizeof colour, " color=\"#%02x%02x%02x\"", line.colour & 0xFF,
                          line.colour >> 8 & 0xFF, line.colour >> 16 & 0xFF);
            mHtml += colour;
        }
        mHtml += ">\n";
    }

    static void Number(std::string& style, const char* format, double number)
    {
        char text[48];
        std::snprintf(text, sizeof text, format, number);
        style += text;
    }

    static void Points(std::string& style, const char* name, int32_t twips)
    {
        char text[48];
        std::snprintf(text, sizeof text, "%s:%gpt;", name, twips / 20.0);
        style += text;
    }

    void Style(const std::string& style)
    {
        if (!style.empty())
            mHtml += " style=\"" + style.substr(0, style.size() - 1) + "\"";
    }

    // --- Pages as they came ---

    struct S_Span
    {
        size_t begin = 0;
        size_t end = 0;
        explicit operator bool() const { return begin < end; }
    };

    // Outside of texts and heads: new text among them must say what it looks like.
    static bool SetsFonts(const HtmlPieces& pieces)
    {
        return std::ranges::any_of(pieces, [](const S_HtmlPiece& piece) {
            return SetsFonts(piece.parts) ||
                   (piece.kind == S_HtmlPiece::Markup && !piece.html.starts_with("<head") &&
                    !piece.html.starts_with("<style") && piece.html.find("font") != std::string::npos);
        });
    }

    // Where its paragraphs stand now, one behind the other; empty when something has changed.
    S_Span FindPiece(const S_HtmlPiece& piece, const TextStory& story, size_t from, size_t to, int16_t depth) const
    {
        if (piece.kind == S_HtmlPiece::Table)
            return FindTable(piece, story, from, to, static_cast<int16_t>(depth + 1));
        const auto found = piece.paragraphs.empty() ? mPlaces.end() : mPlaces.find(piece.paragraphs[0].get());
        if (found == mPlaces.end() || found->second < from || found->second + piece.paragraphs.size() > to ||
            !std::equal(piece.paragraphs.begin(), piece.paragraphs.end(),
                        story.begin() + static_cast<ptrdiff_t>(found->second)))
            return {};
        return {found->second, found->second + piece.paragraphs.size()};
    }

    // Texts in its cells may have changed, but not its rows.
    S_Span FindTable(const S_HtmlPiece& table, const TextStory& story, size_t from, size_t to, int16_t depth) const
    {
        std::vector<const S_Paragraph*> ends;
        for (const S_HtmlPiece& part : table.parts) {
            if (part.kind == S_HtmlPiece::RowEnd)
                ends.push_back(part.paragraphs[0].get());
        }
        const auto found = ends.empty() ? mPlaces.end() : mPlaces.find(ends[0]);
        if (found == mPlaces.end() || found->second < from || found->second >= to)
            return {};
        const std::vector<S_TableRow> rows = FindRows(story, FindTableBegin(story, found->second, depth), depth);
        const auto EndOf = [&story](const S_TableRow& row) { return story[row.end].get(); };
        const auto first = std::ranges::find(rows, ends[0], EndOf);
        const auto last = first + std::min<ptrdiff_t>(rows.end() - first, static_cast<ptrdiff_t>(ends.size()));
        const auto endsAt = [&](const S_TableRow& row, const S_Paragraph* end) { return EndOf(row) == end; };
        if (!std::equal(first, last, ends.begin(), ends.end(), endsAt) || first->begin < from)
            return {};
        return {first->begin, std::prev(last)->end + 1};
    }

    void Pieces(const HtmlPieces& pieces, const TextStory& story, size_t begin, size_t end, int16_t depth)
    {
        std::vector<S_Span> spans;
        size_t next = begin;
        for (const S_HtmlPiece& piece : pieces) {
            spans.push_back(piece.kind == S_HtmlPiece::Markup ? S_Span() : FindPiece(piece, story, next, end, depth));
            next = std::max(next, spans.back().end);
        }
        size_t place = begin;
        // New paragraphs stand where others were before them, else behind what was in front of them.
        const auto WriteNew = [&](size_t from, bool isReplaced) {
            size_t until = end;
            for (size_t index = from; index < pieces.size(); ++index) {
                if (spans[index]) {
                    until = spans[index].begin;
                    break;
                }
                if (!isReplaced && pieces[index].kind != S_HtmlPiece::Markup)
                    return;
            }
            if (place < until)
                Paragraphs(story, place, until, depth);
            place = std::max(place, until);
        };
        for (size_t index = 0; index < pieces.size(); ++index) {
            const S_HtmlPiece& piece = pieces[index];
            if (piece.kind == S_HtmlPiece::Markup) {
                mHtml += piece.html;
                continue;
            }
            if (!spans[index]) {
                WriteNew(index + 1, true);
                continue;
            }
            WriteNew(index, true); // what is new at the very beginning
            if (piece.kind == S_HtmlPiece::Table)
                TableParts(piece.parts, story, spans[index].begin, static_cast<int16_t>(depth + 1));
            else
                mHtml += piece.html;
            place = spans[index].end;
            WriteNew(index + 1, false);
        }
        if (place < end) // nothing was there before
            Paragraphs(story, place, end, depth);
    }

    void TableParts(const HtmlPieces& parts, const TextStory& story, size_t begin, int16_t depth)
    {
        const std::vector<S_TableRow> rows = FindRows(story, begin, depth);
        size_t row = 0;
        size_t cell = 0;
        for (const S_HtmlPiece& part : parts) {
            if (part.kind == S_HtmlPiece::Markup) {
                const size_t above = part.paragraphs.size(); // of a caption
                if (above <= begin && std::equal(part.paragraphs.begin(), part.paragraphs.end(),
                                                 story.begin() + static_cast<ptrdiff_t>(begin - above)))
                    mHtml += part.html;
            } else if (part.kind == S_HtmlPiece::RowEnd) {
                ++row;
                cell = 0;
            } else {
                const size_t from = cell ? rows[row].cellEnds[cell - 1] + 1 : rows[row].begin;
                if (!part.parts.empty()) // else it lies under another one
                    Pieces(part.parts, story, from, rows[row].cellEnds[cell] + 1, depth);
                ++cell;
            }
        }
    }

    // --- Paragraphs and lists ---

    void Paragraphs(const TextStory& story, size_t begin, size_t end, int16_t depth)
    {
        struct S_OpenList
        {
            const char* end;
            int32_t number = 0;   // in the document
            bool hasItem = false; // to which a list below it belongs
        };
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
                index = Table(story, index, end, static_cast<int16_t>(depth + 1)) - 1;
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
            while (around > 0 && format.left != GetListIndent(static_cast<int32_t>(around) - 1))
                --around;
            if (!isItem)
                CloseLists(around > 0 && lists[around - 1].hasItem ? around : 0);
            const int32_t indent = isItem || lists.empty() ? 0 : GetListIndent(static_cast<int32_t>(around) - 1);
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
                    lists.push_back({OpenList(known->second.levels[inner], shown), format.list});
                }
            }
            // A single paragraph of a cell needs no element of its own.
            const bool isBare = depth > 0 && begin + 1 == end && !isItem;
            const char* element = isItem ? "li" : format.outlineLevel < 6 ? nullptr : "p";
            std::string name = element ? element : "h" + std::to_string(format.outlineLevel + 1);
            std::string style = ParagraphStyle(format, isItem, isBare, indent);
            if (!isBare || !style.empty()) {
                mHtml += "<" + (isBare ? "div" : name);
                Style(style);
                mHtml += ">";
            }
            mIsAfterBlank = true;
            Runs(paragraph, format.outlineLevel);
            if (paragraph.text.empty() && !isBare)
                mHtml += "<br>";
            if (isItem)
                lists.back().hasItem = true;
            else if (!isBare || !style.empty())
                mHtml += "</" + (isBare ? "div" : name) + ">\n";
        }
        CloseLists(0);
    }

    // Texts and tables between the items end a list in a page; behind them it goes on with the next number.
    const std::array<int32_t, 9>& CountLists(const TextStory& story, size_t last)
    {
        for (; mCounted <= last; ++mCounted)
            mCounter.Next(*story[mCounted]->format);
        return mCounter.GetNumbers(*story[last]->format);
    }

    const char* OpenList(const S_ListLevel& level, int32_t number)
    {
        if (level.numberKind == 23) {
            mHtml += "<ul>\n";
            return "</ul>\n";
        }
        static constexpr std::string_view kTypes[] = {"", " type=\"I\"", " type=\"i\"", " type=\"A\"", " type=\"a\""};
        mHtml += "<ol";
        if (level.numberKind >= 0 && level.numberKind < static_cast<int32_t>(std::size(kTypes)))
            mHtml += kTypes[static_cast<size_t>(level.numberKind)];
        if (const int32_t start = number > 0 ? number : level.start; start != 1)
            mHtml += " start=\"" + std::to_string(start) + "\"";
        mHtml += ">\n";
        return "</ol>\n";
    }

    // `indent` is that of what it stands in.
    std::string ParagraphStyle(const S_ParagraphFormat& format, bool isItem, bool isBare, int32_t indent)
    {
        std::string style;
        static constexpr std::string_view kAlignments[] = {"", "text-align:center;", "text-align:right;",
                                                           "text-align:justify;"};
        style += kAlignments[static_cast<size_t>(format.alignment)];
        if (!isItem) {
            if (!isBare || format.before || format.after) {
                Points(style, "margin-top", format.before);
                Points(style, "margin-bottom", format.after);
            }
            if (format.left != indent)
                Points(style, "margin-left", format.left - indent);
            if (format.right)
                Points(style, "margin-right", format.right);
            if (format.first)
                Points(style, "text-indent", format.first);
        }
        if (format.lineMultiple > 0)
            Number(style, "line-height:%g;", format.lineMultiple * kUsualLine / 240);
        else if (format.lineHeight != 0)
            Points(style, "line-height", std::abs(format.lineHeight));
        Borders(style, format.borders);
        if (const COLORREF colour = format.shading.GetColour(); colour != kAutomaticColour)
            Colour(style, "background-color", colour);
        return style;
    }

    void Borders(std::string& style, const S_Borders& borders)
    {
        const auto Write = [&](const char* side, const S_Border& border) {
            if (!border)
                return;
            static constexpr const char* kStyles[] = {"none", "solid", "solid", "double", "dotted", "dashed", "solid"};
            char text[64];
            std::snprintf(text, sizeof text, "border-%s:%gpt %s ", side, std::max<int>(border.width, 5) / 20.0,
                          kStyles[static_cast<size_t>(border.style)]);
            style += text;
            std::string colour;
            Colour(colour, "", border.colour == kAutomaticColour ? 0 : border.colour);
            style += colour.substr(1);
        };
        Write("left", borders.left);
        Write("top", borders.top);
        Write("right", borders.right);
        Write("bottom", borders.bottom);
    }

    // --- Characters ---

    void Runs(const S_Paragraph& paragraph, int16_t outlineLevel)
    {
        const S_TextField* field = nullptr;
        size_t mark = 0;
        int32_t begin = 0;
        const auto Marks = [&](int32_t place) {
            for (; mark < paragraph.marks.size() && paragraph.marks[mark].place <= place; ++mark) {
                const S_TextMark& own = paragraph.marks[mark];
                if (own.kind == S_TextMark::Kept && own.name.starts_with(u'<'))
                    mHtml += Utf8FromWide(own.name);
                else if (own.kind == S_TextMark::BookmarkStart)
                    mHtml += "<a name=\"" + Escaped(own.name) + "\"></a>";
            }
        };
        const auto OpenLink = [&](const S_CharacterFormat& format) {
            mHtml += "<a href=\"" + Escaped(field->GetLinkTarget()) + "\"" + FontOfField(*field, format) +
                     Utf8FromWide(field->attributes) + ">";
        };
        for (const S_TextRun& run : paragraph.runs) {
            const S_CharacterFormat& format = *run.format;
            if (format.field.get() != field) {
                if (field)
                    mHtml += "</a>";
                Marks(begin);
                field = format.field && !format.field->GetLinkTarget().empty() ? format.field.get() : nullptr;
                if (field)
                    OpenLink(format);
            }
            while (begin < run.end) {
                const bool isNamed = mark < paragraph.marks.size() && paragraph.marks[mark].place <= begin;
                if (isNamed && field) { // links hold no other ones, which names are as well
                    mHtml += "</a>";
                    Marks(begin);
                    OpenLink(format);
                }
                Marks(begin);
                const int32_t end =
                    mark < paragraph.marks.size() ? std::min(run.end, paragraph.marks[mark].place) : run.end;
                if (format.object)
                    Object(*format.object);
                else
                    Run(std::u16string_view(paragraph.text)
                            .substr(static_cast<size_t>(begin), static_cast<size_t>(end - begin)),
                        format, outlineLevel);
                begin = end;
            }
        }
        if (field)
            mHtml += "</a>";
        Marks(INT32_MAX);
    }

    std::string Escaped(std::u16string_view text)
    {
        std::string former = std::exchange(mHtml, {});
        Text(text);
        std::swap(former, mHtml);
        return former;
    }

    void Run(std::u16string_view text, const S_CharacterFormat& format, int16_t outlineLevel)
    {
        const S_CharacterFormat& usual = *mDocument.defaultFormat;
        std::string style;
        if (mStatesFonts || format.face != usual.face)
            style += "font-family:'" + Escaped(format.face) + "';";
        if (mStatesFonts || format.size != (outlineLevel < 6 ? GetHeadingSize(usual.size, outlineLevel) : usual.size))
            Points(style, "font-size", format.size);
        if (format.field && !(format.style & kUnderlined))
            style += "text-decoration:none;";
        if (format.colour != kAutomaticColour && !(format.field && format.colour == kLinkColour))
            Colour(style, "color", format.colour);
        if (format.background != kAutomaticColour)
            Colour(style, "background-color", format.background);
        if (format.style & kCapitals)
            style += "text-transform:uppercase;";
        if (format.style & kSmallCapitals)
            style += "font-variant:small-caps;";
        if (format.style & kHiddenText)
            style += "display:none;";
        if (outlineLevel < 6 && !(format.style & kBold))
            style += "font-weight:normal;";
        static constexpr struct
        {
            uint32_t bit;
            const char* name;
        } kElements[] = {{kBold, "b"},      {kItalic, "i"},        {kUnderlined, "u"},
                         {kStruckOut, "s"}, {kSuperscript, "sup"}, {kSubscript, "sub"}};
        const auto IsShown = [&](uint32_t bit) {
            return format.GetSeenStyle() & bit && !(bit == kBold && outlineLevel < 6) &&
                   !(bit == kUnderlined && format.field);
        };
        if (!style.empty()) {
            mHtml += "<span";
            Style(style);
            mHtml += ">";
        }
        for (const auto& element : kElements) {
            if (IsShown(element.bit))
                mHtml += std::string("<") + element.name + ">";
        }
        Text(text);
        for (size_t index = std::size(kElements); index-- > 0;) {
            if (IsShown(kElements[index].bit))
                mHtml += std::string("</") + kElements[index].name + ">";
        }
        if (!style.empty())
            mHtml += "</span>";
    }

    void Object(const S_TextObject& object)
    {
        if (object.kind != S_TextObject::Picture) {
            for (const ParagraphPtr& paragraph : object.story)
                Runs(*paragraph, 9);
            return;
        }
        mHtml += "<img src=\"";
        if (!object.instruction.empty())
            mHtml += Escaped(object.instruction);
        else if (!object.data.empty()) {
            const bool isForAll = object.pictureKind == S_TextObject::Png || object.pictureKind == S_TextObject::Jpeg ||
                                  object.pictureKind == S_TextObject::OtherPicture;
            const bool isAsItCame = isForAll && object.cropping == S_Cropping();
            const std::string made = isAsItCame ? std::string() : MakePngOfPicture(object);
            const std::string& bytes = made.empty() ? object.data : made;
            C_StringA data;
            Base64Encode(static_cast<int32_t>(bytes.size()), bytes.data(), data);
            mHtml += bytes.starts_with("\xFF\xD8") ? "data:image/jpeg;base64," : "data:image/png;base64,";
            mHtml += data.GetView();
        }
        const bool isBeside = object.place && object.place->side != S_ObjectPlace::AtX;
        const char* const align = isBeside && object.place->side == S_ObjectPlace::Right ? " align=\"right\""
                                  : isBeside                                             ? " align=\"left\""
                                  : object.inLine == S_TextObject::Middle                ? " align=\"middle\""
                                  : object.inLine == S_TextObject::Top                   ? " align=\"top\""
                                                                                         : "";
        mHtml += "\" width=\"" + std::to_string(object.width / 15) + "\" height=\"" +
                 std::to_string(object.height / 15) + "\"" + align + Utf8FromWide(object.attributes) + ">";
    }

    // --- Tables ---

    // Answers the paragraph behind it, or the end.
    size_t Table(const TextStory& story, size_t begin, size_t until, int16_t depth)
    {
        std::vector<S_TableRow> rows = FindRows(story, begin, depth);
        std::erase_if(rows, [until](const S_TableRow& row) { return row.end >= until; });
        if (rows.empty())
            return until;
        const auto beginsTable = [&story](const S_TableRow& row) { return story[row.end]->row->beginsTable; };
        rows.erase(std::find_if(rows.begin() + 1, rows.end(), beginsTable), rows.end());
        std::vector<int32_t> edges;
        for (const S_TableRow& row : rows) {
            for (const S_CellFormat& cell : story[row.end]->row->cells)
                edges.push_back(cell.right);
        }
        std::ranges::sort(edges);
        edges.erase(std::unique(edges.begin(), edges.end(), [](int32_t a, int32_t b) { return b - a < 20; }),
                    edges.end());
        const auto Column = [&](int32_t edge) { return std::ranges::upper_bound(edges, edge + 19) - edges.begin(); };

        const S_RowFormat& first = *story[rows.front().end]->row;
        std::string look = "border-collapse:collapse;";
        Points(look, "width", first.cells.back().right - first.left);
        mHtml += "<table";
        Style(look);
        mHtml += ">\n";
        for (size_t index = 0; index < rows.size(); ++index) {
            const S_RowFormat& row = *story[rows[index].end]->row;
            mHtml += "<tr>";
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
                    mHtml += "<td";
                    if (columns > 1)
                        mHtml += " colspan=\"" + std::to_string(columns) + "\"";
                    if (last > index)
                        mHtml += " rowspan=\"" + std::to_string(last - index + 1) + "\"";
                    Style(CellStyle(format));
                    mHtml += ">";
                    Paragraphs(story, from, end, depth);
                    mHtml += "</td>";
                }
                from = end;
            }
            mHtml += "</tr>\n";
        }
        mHtml += "</table>\n";
        return rows.back().end + 1;
    }

    static bool ReachesDown(const S_RowFormat& below, int32_t right)
    {
        const auto same = std::ranges::find(below.cells, right, &S_CellFormat::right);
        return same != below.cells.end() && same->down == CellMerge::Continued;
    }

    std::string CellStyle(const S_CellFormat& cell)
    {
        std::string style;
        Borders(style, cell.borders);
        if (const COLORREF colour = cell.shading.GetColour(); colour != kAutomaticColour)
            Colour(style, "background-color", colour);
        style += cell.vertical == S_CellFormat::Middle   ? "vertical-align:middle;"
                 : cell.vertical == S_CellFormat::Bottom ? "vertical-align:bottom;"
                                                         : "vertical-align:top;";
        return style;
    }

    const C_TextDocument& mDocument;
    std::unordered_map<const S_Paragraph*, size_t> mPlaces; // in the text, when there is a page that it came from
    bool mStatesFonts = false;                              // what is around the text may have others than usual
    std::string mHtml;
    bool mIsAfterBlank = true;
    C_ListCounter mCounter{mDocument};
    size_t mCounted = 0; // paragraphs
};

} // namespace

std::string WriteHtml(const C_TextDocument& document)
{
    return C_HtmlWriter(document).WriteWhole();
}

std::string WriteHtml(const C_TextDocument& document, TextPlace from, TextPlace to)
{
    C_HtmlWriter writer(document);
    writer.StateFonts(); // nobody knows where it goes
    return writer.Write(CopyText(document, from, to));
}

} // namespace client
