#include "rich_text/html_writing.h"

#include "rich_text/html_reader.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

namespace client {

void C_HtmlWriter::TakeUsualLook(std::string_view name, int32_t usualSize, S_Around& look)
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

void C_HtmlWriter::Paragraph(const S_Paragraph& paragraph, std::string name, int32_t outer)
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
        look.paragraph.left += (name == "li" ? mAround.paragraph.left : left) - element->outerParagraph->left;
        look.paragraph.right += mAround.paragraph.right - element->outerParagraph->right;
        tag = mWords.Open(*element);
    } else {
        TakeUsualLook(name, mDocument.defaultFormat->size, look);
        look.paragraph.left = left; // for an item, `left` is the edge of its text
        if (element)
            tag = mWords.Open(*element);
        for (const char* look : {"class", "style", "align"}) // these were made for another kind of element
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

// The lists around the paragraphs that are being written, the outermost first.
class C_HtmlWriter::C_OpenLists
{
public:
    struct S_List
    {
        std::string end;
        int32_t number = 0;                            // of the list in the document
        bool hasItem = false;                          // an item is open, to which a list below it belongs
        TextAlignment alignment = TextAlignment::Left; // of the open item, which lists in it inherit
    };

    explicit C_OpenLists(std::string& html)
        : mHtml(html)
    {
    }
    void CloseItem()
    {
        if (!lists.empty() && std::exchange(lists.back().hasItem, false))
            mHtml += "</li>\n";
    }
    // Goes on with the list that has ended last, if nothing has been written since.
    void Reopen(int32_t number)
    {
        const size_t end = std::min(mHtml.rfind("</"), mHtml.size());
        const std::string tag = Lower(Trimmed(std::string_view(mHtml).substr(end)));
        if (tag != "</ol>" && tag != "</ul>")
            return;
        mHtml.resize(end);
        lists.push_back({tag + "\n", number});
    }
    void Close(size_t rest)
    {
        while (lists.size() > rest) {
            CloseItem();
            mHtml += lists.back().end;
            lists.pop_back();
        }
    }

    std::vector<S_List> lists;

private:
    std::string& mHtml;
};

void C_HtmlWriter::Paragraphs(const TextStory& story, size_t begin, size_t end, int16_t depth)
{
    C_OpenLists open(mHtml);
    for (size_t index = begin; index < end; ++index) {
        const S_ParagraphFormat& format = *story[index]->format;
        if (story[index]->depth > depth) {
            open.Close(0);
            index = NewTable(story, index, end, static_cast<int16_t>(depth + 1)) - 1;
        } else if (story[index]->text.empty() && format.borders.bottom && !format.borders.left && !format.list) {
            open.Close(0);
            Rule(format.borders.bottom);
        } else if (IsItem(format)) {
            Item(story, index, open);
        } else {
            PlainParagraph(story, index, open);
        }
    }
    open.Close(0);
}

bool C_HtmlWriter::IsItem(const S_ParagraphFormat& format) const
{
    const auto list = mDocument.lists.find(format.list);
    const auto level = static_cast<size_t>(std::clamp<int>(format.listLevel, 0, 8));
    return format.list != 0 && list != mDocument.lists.end() && list->second.levels[level].numberKind != 255;
}

int32_t C_HtmlWriter::GetTextEdge(const S_ParagraphFormat& item)
{
    constexpr int32_t kRoomOfNumber = 360;
    return item.left + std::max(item.first + kRoomOfNumber, 0);
}

void C_HtmlWriter::Item(const TextStory& story, size_t index, C_OpenLists& open)
{
    const S_Paragraph& paragraph = *story[index];
    const S_ParagraphFormat& format = *paragraph.format;
    const S_TextList& list = mDocument.lists.at(format.list);
    const auto level = static_cast<size_t>(std::clamp<int>(format.listLevel, 0, 8));
    open.Close(level + 1);
    if (open.lists.size() == level + 1 && open.lists.back().number != format.list)
        open.Close(level);
    if (open.lists.size() == level + 1)
        open.CloseItem();
    // Browsers leave room between lists, so neighbours stand in one, whatever each of them was in the page.
    if (open.lists.empty() && index > 0 && story[index - 1]->format->list == format.list &&
        story[index - 1]->format->listLevel == 0)
        open.Reopen(format.list);
    mWrittenLists.insert(format.list);
    const std::array<int32_t, 9>& numbers = CountLists(story, index);
    while (open.lists.size() <= level) {
        size_t known = index; // items that were put above those of the page get into their list
        while (!ElementOf(*story[known]) && known + 1 < story.size() && story[known + 1]->format->list == format.list &&
               story[known + 1]->format->listLevel == format.listLevel)
            ++known;
        const size_t inner = open.lists.size();
        const int32_t shown = numbers[inner] + (inner < level && numbers[inner] ? 1 : 0);
        const S_HtmlElement* const item = ElementOf(*story[known]);
        open.lists.push_back({OpenList(list.levels[inner], shown, item, level - inner), format.list});
    }
    // Between items, browsers leave less room than between paragraphs, so a text with that room is one in its item.
    const bool isParagraph = format.outlineLevel < 6 || (format.before == 120 && format.after == 120);
    const int32_t edge = isParagraph ? GetTextEdge(format) : EdgeOfItems(format.listLevel);
    if (isParagraph) { // its number stands beside the item, so what is in it must not be moved
        S_HtmlTag item{"li", {}};
        std::string style;
        if (edge != EdgeOfItems(format.listLevel))
            AddPoints(style, "margin-left", edge - EdgeOfItems(format.listLevel));
        item.AddStyle(style);
        mWords.Put(item);
    }
    const TextAlignment alignment = mAround.paragraph.alignment;
    if (level > 0)
        mAround.paragraph.alignment = open.lists[level - 1].alignment;
    open.lists.back().alignment = isParagraph ? mAround.paragraph.alignment : format.alignment;
    Paragraph(paragraph, isParagraph ? "p" : "li", edge);
    mAround.paragraph.alignment = alignment;
    open.lists.back().hasItem = true;
}

void C_HtmlWriter::PlainParagraph(const TextStory& story, size_t index, C_OpenLists& open)
{
    const S_Paragraph& paragraph = *story[index];
    const S_ParagraphFormat& format = *paragraph.format;
    // Further paragraphs of an item stand at the edge of its text, so the edge tells to which list they belong.
    size_t around = open.lists.size();
    while (around > 0 && format.left != EdgeOfItems(static_cast<int32_t>(around) - 1))
        --around;
    open.Close(around > 0 && open.lists[around - 1].hasItem ? around : 0);
    const int32_t indent = open.lists.empty() ? 0 : EdgeOfItems(static_cast<int32_t>(around) - 1);

    // A single paragraph of a cell needs no element of its own.
    const bool isBare =
        paragraph.end == ParagraphEnd::Cell && (index == 0 || story[index - 1]->end != ParagraphEnd::Paragraph);
    const S_HtmlElement* const element = ElementOf(paragraph);
    std::string name = !format.before && !format.after ? "div" : "p";
    if (element && element->name != "li" && element->name != "hr" && !element->name.empty())
        name = element->name;
    else if (isBare)
        name.clear();
    Paragraph(paragraph, std::move(name), indent);
    if (!isBare)
        mHtml += "\n";
}

const std::array<int32_t, 9>& C_HtmlWriter::CountLists(const TextStory& story, size_t last)
{
    for (; mCounted <= last; ++mCounted) {
        if (story[mCounted]->end != ParagraphEnd::Row)
            mCounter.Next(*story[mCounted]->format);
    }
    return mCounter.GetNumbers(*story[last]->format);
}

std::string C_HtmlWriter::OpenList(const S_ListLevel& level, int32_t number, const S_HtmlElement* item, size_t around)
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
        else if (tag.Get("type") != "1") // it had letters
            tag.Remove("type");
        tag.Remove("start");
        if (const int32_t start = number > 0 ? number : level.start; start != 1)
            tag.Set("start", std::to_string(start));
    }
    mHtml += tag.Write() + "\n";
    return tag.WriteEnd() + "\n";
}

void C_HtmlWriter::Rule(const S_Border& line)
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

std::string C_HtmlWriter::ParagraphStyle(const S_ParagraphFormat& format, const S_ParagraphFormat& usual, bool isItem,
                                         int32_t outer)
{
    std::string style;
    static constexpr std::string_view kAlignments[] = {"text-align:left;", "text-align:center;", "text-align:right;",
                                                       "text-align:justify;"};
    if (format.rightToLeft != usual.rightToLeft)
        style += format.rightToLeft ? "direction:rtl;" : "direction:ltr;";
    if (format.alignment != usual.alignment)
        style += kAlignments[static_cast<size_t>(format.alignment)];
    if (format.before != usual.before)
        AddPoints(style, "margin-top", format.before);
    if (format.after != usual.after)
        AddPoints(style, "margin-bottom", format.after);
    const bool hasNumber = IsItem(format);
    if (const int32_t left = hasNumber ? GetTextEdge(format) : format.left; left != usual.left)
        AddPoints(style, "margin-left", left - outer);
    if (!isItem && format.right != usual.right)
        AddPoints(style, "margin-right", format.right - mAround.paragraph.right);
    // A number stands beside the text, so a paragraph that has become an item begins at its edge.
    if (const int32_t first = !hasNumber ? format.first : usual.list ? usual.first : 0; first != usual.first)
        AddPoints(style, "text-indent", first);
    if (format.lineMultiple != usual.lineMultiple || format.lineHeight != usual.lineHeight) {
        if (format.lineMultiple > 0)
            AddNumber(style, "line-height:%g;", format.lineMultiple * kUsualLine / 240);
        else if (format.lineHeight != 0)
            AddPoints(style, "line-height", std::abs(format.lineHeight));
        else
            style += "line-height:normal;";
    }
    if (format.pageBreakBefore != usual.pageBreakBefore)
        style += format.pageBreakBefore ? "page-break-before:always;" : "page-break-before:auto;";
    Borders(style, format.borders, usual.borders);
    Fill(style, format.shading, usual.shading);
    return style;
}

void C_HtmlWriter::Fill(std::string& style, const S_Shading& shading, const S_Shading& usual)
{
    if (shading.GetColour() == usual.GetColour())
        return;
    if (shading.GetColour() == kAutomaticColour)
        style += "background-color:transparent;";
    else
        AddColour(style, "background-color", shading.GetColour());
}

void C_HtmlWriter::Borders(std::string& style, const S_Borders& borders, const S_Borders& usual)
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

} // namespace client
