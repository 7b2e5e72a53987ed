#include "rich_text/html_writer.h"

#include "base/base64.h"
#include "platform/system/code_pages.h"
#include "rich_text/editing.h"
#include "rich_text/html_reader.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>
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

    // --- Paragraphs and lists ---

    void Paragraphs(const TextStory& story, size_t begin, size_t end, int16_t depth)
    {
        struct S_OpenList
        {
            const char* end;
            bool hasItem = false; // to which a list below it belongs
        };
        std::vector<S_OpenList> lists;
        int32_t list = 0;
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
                index = Table(story, index, static_cast<int16_t>(depth + 1)) - 1;
                continue;
            }
            const S_Paragraph& paragraph = *story[index];
            const S_ParagraphFormat& format = *paragraph.format;
            const auto known = mDocument.lists.find(format.list);
            const bool isItem = format.list != 0 && known != mDocument.lists.end();
            if (!isItem || format.list != list)
                CloseLists(0);
            list = isItem ? format.list : 0;
            if (isItem) {
                const auto level = static_cast<size_t>(std::clamp<int>(format.listLevel, 0, 8));
                CloseLists(level + 1);
                if (lists.size() == level + 1)
                    CloseItem();
                while (lists.size() <= level)
                    lists.push_back({OpenList(known->second.levels[lists.size()])});
            }
            // A single paragraph of a cell needs no element of its own.
            const bool isBare = depth > 0 && begin + 1 == end && !isItem;
            const char* element = isItem ? "li" : format.outlineLevel < 6 ? nullptr : "p";
            std::string name = element ? element : "h" + std::to_string(format.outlineLevel + 1);
            std::string style = ParagraphStyle(format, isItem, isBare);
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

    const char* OpenList(const S_ListLevel& level)
    {
        if (level.numberKind == 23) {
            mHtml += "<ul>\n";
            return "</ul>\n";
        }
        static constexpr std::string_view kTypes[] = {"", " type=\"I\"", " type=\"i\"", " type=\"A\"", " type=\"a\""};
        mHtml += "<ol";
        if (level.numberKind >= 0 && level.numberKind < static_cast<int32_t>(std::size(kTypes)))
            mHtml += kTypes[static_cast<size_t>(level.numberKind)];
        if (level.start != 1)
            mHtml += " start=\"" + std::to_string(level.start) + "\"";
        mHtml += ">\n";
        return "</ol>\n";
    }

    std::string ParagraphStyle(const S_ParagraphFormat& format, bool isItem, bool isBare)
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
            if (format.left)
                Points(style, "margin-left", format.left);
            if (format.right)
                Points(style, "margin-right", format.right);
            if (format.first)
                Points(style, "text-indent", format.first);
        }
        if (const COLORREF colour = format.shading.GetColour(); colour != kAutomaticColour)
            Colour(style, "background-color", colour);
        return style;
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
        for (const S_TextRun& run : paragraph.runs) {
            const S_CharacterFormat& format = *run.format;
            if (format.field.get() != field) {
                if (field)
                    mHtml += "</a>";
                field = format.field && !format.field->GetLinkTarget().empty() ? format.field.get() : nullptr;
                if (field)
                    mHtml +=
                        "<a href=\"" + Escaped(field->GetLinkTarget()) + "\"" + Utf8FromWide(field->attributes) + ">";
            }
            while (begin < run.end) {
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
        if (format.face != usual.face)
            style += "font-family:'" + Escaped(format.face) + "';";
        static constexpr int32_t kHeadings[] = {480, 360, 280, 240, 200, 160};
        if (format.size != (outlineLevel < 6 ? kHeadings[outlineLevel] : usual.size))
            Points(style, "font-size", format.size);
        if (format.colour != kAutomaticColour && !(format.field && format.colour == 0xFF0000))
            Colour(style, "color", format.colour);
        if (format.background != kAutomaticColour)
            Colour(style, "background-color", format.background);
        if (format.style & kCapitals)
            style += "text-transform:uppercase;";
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
            return format.style & bit && !(bit == kBold && outlineLevel < 6) && !(bit == kUnderlined && format.field);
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
            C_StringA data;
            Base64Encode(static_cast<int32_t>(object.data.size()), object.data.data(), data);
            mHtml += object.pictureKind == S_TextObject::Jpeg ? "data:image/jpeg;base64," : "data:image/png;base64,";
            mHtml += data.GetView();
        }
        mHtml += "\" width=\"" + std::to_string(object.width / 15) + "\" height=\"" +
                 std::to_string(object.height / 15) + "\">";
    }

    // --- Tables ---

    // Answers the paragraph behind it.
    size_t Table(const TextStory& story, size_t begin, int16_t depth)
    {
        const std::vector<S_TableRow> rows = FindRows(story, begin, depth);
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
                if (format.down != CellMerge::Continued && format.across != CellMerge::Continued) {
                    int32_t right = format.right;
                    for (size_t next = cell + 1; format.across == CellMerge::First && next < row.cells.size() &&
                                                 row.cells[next].across == CellMerge::Continued;
                         ++next)
                        right = row.cells[next].right;
                    const auto columns = Column(right) - (cell ? Column(row.cells[cell - 1].right) : 0);
                    size_t last = index;
                    while (format.down == CellMerge::First && last + 1 < rows.size() &&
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
        const auto Border = [&](const char* side, const S_Border& border) {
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
        Border("left", cell.borders.left);
        Border("top", cell.borders.top);
        Border("right", cell.borders.right);
        Border("bottom", cell.borders.bottom);
        if (const COLORREF colour = cell.shading.GetColour(); colour != kAutomaticColour)
            Colour(style, "background-color", colour);
        style += cell.vertical == S_CellFormat::Middle   ? "vertical-align:middle;"
                 : cell.vertical == S_CellFormat::Bottom ? "vertical-align:bottom;"
                                                         : "vertical-align:top;";
        return style;
    }

    const C_TextDocument& mDocument;
    std::string mHtml;
    bool mIsAfterBlank = true;
};

} // namespace

std::string WriteHtml(const C_TextDocument& document)
{
    return C_HtmlWriter(document).Write(document.GetParagraphs());
}

std::string WriteHtml(const C_TextDocument& document, TextPlace from, TextPlace to)
{
    return C_HtmlWriter(document).Write(CopyText(document, from, to));
}

} // namespace client
