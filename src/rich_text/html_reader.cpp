#include "rich_text/html_reader.h"

#include "base/base64.h"
#include "platform/system/code_pages.h"
#include "platform/system/loaded_library.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <functional>
#include <libxml/HTMLparser.h>
#include <libxml/HTMLtree.h>
#include <memory>
#include <optional>
#include <utility>

namespace client {

namespace {

constexpr int32_t kPixel = 15; // twips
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
    void Free(xmlChar* text) const { (*mFree)(text); }

    decltype(&::htmlNodeDump) const htmlNodeDump = Find("htmlNodeDump");
    decltype(&::htmlReadMemory) const htmlReadMemory = Find("htmlReadMemory");
    decltype(&::xmlBufferContent) const xmlBufferContent = Find("xmlBufferContent");
    decltype(&::xmlBufferCreate) const xmlBufferCreate = Find("xmlBufferCreate");
    decltype(&::xmlBufferFree) const xmlBufferFree = Find("xmlBufferFree");
    decltype(&::xmlFreeDoc) const xmlFreeDoc = Find("xmlFreeDoc");
    decltype(&::xmlGetProp) const xmlGetProp = Find("xmlGetProp");
    decltype(&::xmlNodeGetContent) const xmlNodeGetContent = Find("xmlNodeGetContent");

private:
    const xmlFreeFunc* const mFree = static_cast<const xmlFreeFunc*>(Find("xmlFree").address);
};

std::string_view NameOf(const xmlNode* node)
{
    return node->name ? reinterpret_cast<const char*>(node->name) : "";
}

std::string AttributeOf(const xmlNode* node, const char* name)
{
    const HtmlLibrary& library = HtmlLibrary::Get();
    xmlChar* value = library.xmlGetProp(const_cast<xmlNode*>(node), reinterpret_cast<const xmlChar*>(name));
    std::string text = value ? reinterpret_cast<const char*>(value) : "";
    library.Free(value);
    return text;
}

std::string_view Trimmed(std::string_view text)
{
    const size_t begin = std::min(text.find_first_not_of(" \t\r\n"), text.size());
    return text.substr(begin, text.find_last_not_of(" \t\r\n") + 1 - begin);
}

std::string Lower(std::string_view text)
{
    std::string lower(text);
    for (char& letter : lower) {
        if (letter >= 'A' && letter <= 'Z')
            letter = static_cast<char>(letter + 0x20);
    }
    return lower;
}

// --- Values of styles -----------------------------------------------------------------------------------------------

std::optional<COLORREF> ParseColour(std::string_view text)
{
    const std::string value = Lower(Trimmed(text));
    const auto Hex = [](std::string_view digits) {
        int number = 0;
        std::from_chars(digits.data(), digits.data() + digits.size(), number, 16);
        return number;
    };
    if (value.starts_with('#')) {
        if (value.size() >= 7)
            return RGB(Hex(std::string_view(value).substr(1, 2)), Hex(std::string_view(value).substr(3, 2)),
                       Hex(std::string_view(value).substr(5, 2)));
        if (value.size() == 4)
            return RGB(Hex(std::string_view(value).substr(1, 1)) * 17, Hex(std::string_view(value).substr(2, 1)) * 17,
                       Hex(std::string_view(value).substr(3, 1)) * 17);
        return std::nullopt;
    }
    if (value.starts_with("rgb")) {
        int parts[3] = {};
        size_t place = value.find('(');
        for (int& part : parts) {
            place = value.find_first_of("0123456789", std::min(place, value.size()));
            if (place == std::string::npos)
                return std::nullopt;
            place = static_cast<size_t>(std::from_chars(value.data() + place, value.data() + value.size(), part).ptr -
                                        value.data());
        }
        return RGB(std::clamp(parts[0], 0, 255), std::clamp(parts[1], 0, 255), std::clamp(parts[2], 0, 255));
    }
    static constexpr struct
    {
        std::string_view name;
        COLORREF colour;
    } kNames[] = {
        {"black", 0},
        {"white", 0xFFFFFF},
        {"red", 0x0000FF},
        {"green", 0x008000},
        {"blue", 0xFF0000},
        {"yellow", 0x00FFFF},
        {"gray", 0x808080},
        {"grey", 0x808080},
        {"silver", 0xC0C0C0},
        {"maroon", 0x000080},
        {"purple", 0x800080},
        {"fuchsia", 0xFF00FF},
        {"magenta", 0xFF00FF},
        {"lime", 0x00FF00},
        {"olive", 0x008080},
        {"navy", 0x800000},
        {"teal", 0x808000},
        {"aqua", 0xFFFF00},
        {"cyan", 0xFFFF00},
        {"orange", 0x00A5FF},
        {"pink", 0xCBC0FF},
        {"brown", 0x2A2AA5},
        {"darkred", 0x00008B},
        {"darkblue", 0x8B0000},
        {"darkgreen", 0x006400},
        {"lightgray", 0xD3D3D3},
        {"lightgrey", 0xD3D3D3},
        {"darkgray", 0xA9A9A9},
        {"lightblue", 0xE6D8AD},
        {"gold", 0x00D7FF},
    };
    for (const auto& entry : kNames) {
        if (entry.name == value)
            return entry.colour;
    }
    return std::nullopt;
}

// In twips. `em` is the size of the font, `whole` what percents are of.
std::optional<int32_t> ParseLength(std::string_view text, int32_t em, int32_t whole)
{
    text = Trimmed(text);
    double number = 0;
    const auto end = std::from_chars(text.data(), text.data() + text.size(), number);
    if (end.ec != std::errc())
        return std::nullopt;
    const std::string unit = Lower(std::string_view(end.ptr, static_cast<size_t>(text.data() + text.size() - end.ptr)));
    const double twips = unit == "pt"    ? number * 20
                         : unit == "em"  ? number * em
                         : unit == "rem" ? number * 240
                         : unit == "ex"  ? number * em / 2
                         : unit == "%"   ? number * whole / 100
                         : unit == "in"  ? number * 1440
                         : unit == "cm"  ? number * 1440 / 2.54
                         : unit == "mm"  ? number * 144 / 2.54
                         : unit == "pc"  ? number * 240
                                         : number * kPixel;
    return static_cast<int32_t>(std::lround(std::clamp(twips, -100'000.0, 100'000.0)));
}

// --- The document ---------------------------------------------------------------------------------------------------

struct S_Look
{
    S_CharacterFormat character;
    S_ParagraphFormat paragraph;
    bool keepsBlanks = false;
    int32_t list = 0; // of the document
    int32_t listDepth = -1;
};

class C_HtmlReader
{
public:
    explicit C_HtmlReader(C_TextDocument& document)
        : mDocument(document)
    {
        mLook.character = *document.defaultFormat;
    }

    void Read(const xmlNode* root)
    {
        Children(root);
        EndParagraph();
        if (mStory.empty())
            AddParagraph(ParagraphEnd::Paragraph);
        RepairTables(mStory);
        mDocument.Replace(0, mDocument.GetParagraphs().size(), std::move(mStory));
    }

private:
    void Children(const xmlNode* node)
    {
        if (++mDepth <= kDeepest) {
            for (const xmlNode* child = node->children; child; child = child->next)
                Node(child);
        }
        --mDepth;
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
        Element(node, Lower(NameOf(node)));
        mLook = outer;
    }

    // What is not for reading comes back as it was.
    void Keep(const xmlNode* node)
    {
        const HtmlLibrary& library = HtmlLibrary::Get();
        xmlBuffer* buffer = library.xmlBufferCreate();
        if (library.htmlNodeDump(buffer, node->doc, const_cast<xmlNode*>(node)) > 0)
            Current().marks.push_back({static_cast<int32_t>(Current().text.size()), S_TextMark::Kept,
                                       WideFromUtf8(reinterpret_cast<const char*>(library.xmlBufferContent(buffer)))});
        library.xmlBufferFree(buffer);
    }

    void Element(const xmlNode* node, const std::string& name)
    {
        if (name == "script" || name == "style" || name == "link" || name == "meta" || name == "base" ||
            name == "object" || name == "iframe") {
            Keep(node);
            return;
        }
        if (name == "title") {
            xmlChar* title = HtmlLibrary::Get().xmlNodeGetContent(node);
            mDocument.info["title"] = WideFromUtf8(reinterpret_cast<const char*>(title));
            HtmlLibrary::Get().Free(title);
            return;
        }
        static constexpr std::string_view kBlocks[] = {
            "p",   "div",     "h1",     "h2", "h3", "h4", "h5",   "h6",      "li",      "ul",     "ol",    "blockquote",
            "pre", "address", "center", "dl", "dt", "dd", "form", "section", "article", "header", "footer"};
        const bool isBlock = std::ranges::find(kBlocks, name) != std::end(kBlocks);
        if (isBlock) {
            EndParagraph();
            mLook.paragraph.before = mLook.paragraph.after = 0;
        }
        TakeDefaults(name);
        if (isBlock)
            TakeAlignment(AttributeOf(node, "align"));
        TakeStyle(AttributeOf(node, "style"), isBlock);

        if (name == "br") {
            Put(std::u16string(1, kLineBreak));
        } else if (name == "img") {
            Picture(node);
        } else if (name == "hr") {
            Rule();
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
            Children(node);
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
            static constexpr int32_t kSizes[] = {480, 360, 280, 240, 200, 160};
            const auto level = static_cast<size_t>(name[1] - '1');
            mLook.character.size = kSizes[level];
            mLook.character.style |= kBold;
            mLook.paragraph.before = mLook.paragraph.after = kSizes[level] * 2 / 3;
            mLook.paragraph.outlineLevel = static_cast<int16_t>(level);
            mLook.paragraph.keepWithNext = true;
        }
    }

    void TakeAlignment(std::string_view text)
    {
        const std::string value = Lower(Trimmed(text));
        if (value == "left" || value == "start")
            mLook.paragraph.alignment = TextAlignment::Left;
        else if (value == "center")
            mLook.paragraph.alignment = TextAlignment::Centre;
        else if (value == "right" || value == "end")
            mLook.paragraph.alignment = TextAlignment::Right;
        else if (value == "justify")
            mLook.paragraph.alignment = TextAlignment::Justified;
    }

    // Calls take(name, value) for each.
    template <class Take> static void ForEachStyle(std::string_view style, Take take)
    {
        while (!style.empty()) {
            const size_t end = std::min(style.find(';'), style.size());
            const std::string_view entry = style.substr(0, end);
            if (const size_t colon = entry.find(':'); colon != std::string_view::npos)
                take(Lower(Trimmed(entry.substr(0, colon))), Trimmed(entry.substr(colon + 1)));
            style.remove_prefix(std::min(end + 1, style.size()));
        }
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
            } else if (name == "display" && word == "none") {
                Switch(kHiddenText, true);
            } else if (name == "white-space") {
                mLook.keepsBlanks = word.starts_with("pre");
            } else if (!isBlock || !length) {
                if (name == "text-align" && isBlock)
                    TakeAlignment(value);
            } else if (name == "margin-left") {
                paragraph.left = *length;
            } else if (name == "margin-right") {
                paragraph.right = *length;
            } else if (name == "margin-top") {
                paragraph.before = std::max(*length, 0);
            } else if (name == "margin-bottom") {
                paragraph.after = std::max(*length, 0);
            } else if (name == "margin") {
                paragraph.before = paragraph.after = std::max(*length, 0);
            } else if (name == "text-indent") {
                paragraph.first = *length;
            } else if (name == "line-height") {
                const bool isFactor = value.find_first_not_of("0123456789.") == std::string_view::npos;
                paragraph.lineMultiple = isFactor ? static_cast<int32_t>(*length * 240.0 / kPixel / 1.15) : 0;
                paragraph.lineHeight = isFactor ? 0 : *length;
            }
        });
    }

    void Font(const xmlNode* node)
    {
        if (const std::string face = AttributeOf(node, "face"); !face.empty())
            mLook.character.face = WideFromUtf8(Trimmed(std::string_view(face).substr(0, face.find(','))));
        mLook.character.colour = ParseColour(AttributeOf(node, "color")).value_or(mLook.character.colour);
        if (std::string size = AttributeOf(node, "size"); !size.empty()) {
            static constexpr int32_t kSizes[] = {160, 200, 240, 280, 360, 480, 720};
            const bool isRelative = size[0] == '+' || size[0] == '-';
            int number = 0;
            std::from_chars(size.data() + isRelative, size.data() + size.size(), number);
            number = isRelative ? 3 + (size[0] == '-' ? -number : number) : number;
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

    void AddParagraph(ParagraphEnd end)
    {
        S_Paragraph& paragraph = Current();
        if (!paragraph.text.empty() && paragraph.text.back() == u' ' && !mLook.keepsBlanks)
            paragraph = *paragraph.Copy(0, static_cast<int32_t>(paragraph.text.size()) - 1);
        else if (!paragraph.text.empty() && paragraph.text.back() == kLineBreak) // the last one only ends the line
            paragraph = *paragraph.Copy(0, static_cast<int32_t>(paragraph.text.size()) - 1);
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
            format.left = 720 + 360 * format.listLevel;
            format.first = -360;
        }
        const bool isSame = !mStory.empty() && *mStory.back()->format == format;
        paragraph.format =
            isSame ? mStory.back()->format : std::make_shared<const S_ParagraphFormat>(std::move(format));
        paragraph.end = end;
        paragraph.depth = static_cast<int16_t>(mTableDepth);
        mStory.push_back(std::exchange(mCurrent, nullptr));
    }

    // --- Elements ---

    void Rule()
    {
        EndParagraph();
        mLook.paragraph.borders.bottom = {BorderStyle::Single, 10, 0, 0x808080};
        mLook.paragraph.after = 120;
        Current();
        AddParagraph(ParagraphEnd::Paragraph);
    }

    void List(const xmlNode* node, bool isNumbered)
    {
        S_ListLevel level;
        level.numberKind = isNumbered ? 0 : 23;
        const std::string type = AttributeOf(node, "type");
        const std::string style = Lower(AttributeOf(node, "style"));
        if (isNumbered) {
            level.numberKind = type == "a" || style.find("lower-alpha") != std::string::npos   ? 4
                               : type == "A" || style.find("upper-alpha") != std::string::npos ? 3
                               : type == "i" || style.find("lower-roman") != std::string::npos ? 2
                               : type == "I" || style.find("upper-roman") != std::string::npos ? 1
                                                                                               : 0;
            const std::string start = AttributeOf(node, "start");
            std::from_chars(start.data(), start.data() + start.size(), level.start);
        }
        ++mLook.listDepth;
        if (mLook.listDepth == 0 || mLook.list == 0) {
            S_TextList list;
            list.id = static_cast<int32_t>(mDocument.lists.size()) + 1;
            mLook.list = mDocument.lists.empty() ? 1 : mDocument.lists.rbegin()->first + 1;
            mDocument.lists[mLook.list] = std::move(list);
        }
        const auto depth = static_cast<size_t>(std::clamp(mLook.listDepth, 0, 8));
        level.text = isNumbered ? std::u16string{static_cast<char16_t>(depth), u'.'} : std::u16string(u"\u2022");
        level.left = 720 + 360 * static_cast<int32_t>(depth);
        level.first = -360;
        mDocument.lists[mLook.list].levels[depth] = std::move(level);
        mLook.paragraph.before = mLook.paragraph.after = 0;
        Children(node);
    }

    void Item(const xmlNode* node)
    {
        mHasNumber = mLook.list != 0;
        mItemList = mLook.list;
        mItemDepth = mLook.listDepth;
        Current();
        Children(node);
    }

    void Anchor(const xmlNode* node)
    {
        if (const std::string name = AttributeOf(node, "name"); !name.empty()) {
            const auto place = static_cast<int32_t>(Current().text.size());
            mCurrent->marks.push_back({place, S_TextMark::BookmarkStart, WideFromUtf8(name)});
            mCurrent->marks.push_back({place, S_TextMark::BookmarkEnd, WideFromUtf8(name)});
        }
        if (const std::string target = AttributeOf(node, "href"); !target.empty()) {
            auto field = std::make_shared<S_TextField>();
            const std::u16string wide = WideFromUtf8(target);
            field->instruction = u"HYPERLINK \"";
            for (const char16_t character : wide) {
                if (character == u'"' || character == u'\\')
                    field->instruction += u'\\';
                field->instruction += character;
            }
            field->instruction += u'"';
            for (const xmlAttr* attribute = node->properties; attribute; attribute = attribute->next) {
                const std::string name = reinterpret_cast<const char*>(attribute->name);
                if (name != "href" && name != "name" && name != "style")
                    field->attributes +=
                        u' ' + WideFromUtf8(name) + u"=\"" + WideFromUtf8(AttributeOf(node, name.c_str())) + u'"';
            }
            mLook.character.field = std::move(field);
            if (wide == kFieldLink) {
                mLook.character.style |= kProtectedText;
            } else {
                mLook.character.style |= kUnderlined;
                if (mLook.character.colour == kAutomaticColour)
                    mLook.character.colour = 0xFF0000;
            }
        }
        Children(node);
    }

    void Picture(const xmlNode* node)
    {
        S_TextObject picture;
        const std::string source = AttributeOf(node, "src");
        picture.instruction = WideFromUtf8(source);
        const auto Size = [&](const char* name) { return ParseLength(AttributeOf(node, name), 240, 9000).value_or(0); };
        picture.width = std::max(Size("width"), 0);
        picture.height = std::max(Size("height"), 0);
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
            if (picture.width == 0 && picture.pictureKind == S_TextObject::Png && picture.data.size() > 24) {
                const auto Number = [&](size_t at) {
                    int32_t number = 0;
                    for (size_t byte = 0; byte < 4; ++byte)
                        number = number << 8 | static_cast<unsigned char>(picture.data[at + byte]);
                    return std::clamp(number, 1, 5000);
                };
                picture.originalWidth = Number(16);
                picture.originalHeight = Number(20);
            }
        }
        constexpr int32_t kUnknown = 48 * kPixel;
        if (picture.width == 0)
            picture.width = picture.originalWidth ? picture.originalWidth * kPixel : kUnknown;
        if (picture.height == 0)
            picture.height = picture.originalHeight
                                 ? MulDiv(picture.originalHeight, picture.width, picture.originalWidth)
                                 : kUnknown;
        mLook.character.object = std::make_shared<const S_TextObject>(std::move(picture));
        Put(std::u16string_view(&kObjectCharacter, 1));
        mFormat = nullptr;
    }

    static int32_t MulDiv(int64_t number, int64_t by, int64_t divisor)
    {
        return static_cast<int32_t>(divisor ? number * by / divisor : 0);
    }

    // --- Tables ---

    void Table(const xmlNode* node)
    {
        EndParagraph();
        std::vector<const xmlNode*> rows;
        const std::function<void(const xmlNode*)> Collect = [&](const xmlNode* parent) {
            for (const xmlNode* child = parent->children; child; child = child->next) {
                const std::string name = Lower(NameOf(child));
                if (name == "tr")
                    rows.push_back(child);
                else if (name == "tbody" || name == "thead" || name == "tfoot")
                    Collect(child);
            }
        };
        Collect(node);
        const std::string border = AttributeOf(node, "border");
        const bool hasBorder = !border.empty() && border != "0";
        const S_Look outer = mLook;
        ++mTableDepth;

        struct S_Cell
        {
            const xmlNode* node = nullptr; // none: under a cell from above
            int columns = 1;
            int rowsLeft = 0;
        };
        std::vector<std::vector<S_Cell>> grid;
        size_t columns = 1;
        for (const xmlNode* row : rows) {
            std::vector<S_Cell> cells;
            size_t column = 0;
            const auto TakeReaching = [&] {
                while (!grid.empty() && column < grid.back().size() && grid.back()[column].rowsLeft > 0) {
                    const S_Cell& above = grid.back()[column];
                    cells.push_back({nullptr, above.columns, above.rowsLeft - 1});
                    for (int extra = 1; extra < above.columns; ++extra)
                        cells.push_back({nullptr, 0, above.rowsLeft - 1});
                    column += static_cast<size_t>(std::max(above.columns, 1));
                }
            };
            for (const xmlNode* cell = row->children; cell && column < 60; cell = cell->next) {
                const std::string name = Lower(NameOf(cell));
                if (name != "td" && name != "th")
                    continue;
                TakeReaching();
                const auto Span = [&](const char* attribute) {
                    const std::string text = AttributeOf(cell, attribute);
                    int span = 1;
                    std::from_chars(text.data(), text.data() + text.size(), span);
                    return std::clamp(span, 1, 60);
                };
                const int across = Span("colspan");
                const int down = Span("rowspan");
                cells.push_back({cell, across, down - 1});
                for (int extra = 1; extra < across; ++extra)
                    cells.push_back({nullptr, 0, down - 1});
                column += static_cast<size_t>(across);
            }
            TakeReaching();
            columns = std::max(columns, cells.size());
            grid.push_back(std::move(cells));
        }

        const int32_t width = std::max(FindTableWidth(node), 1000);
        for (const std::vector<S_Cell>& cells : grid) {
            S_RowFormat format;
            for (size_t column = 0; column < cells.size(); ++column) {
                const S_Cell& cell = cells[column];
                if (cell.columns == 0)
                    continue;
                S_CellFormat look;
                look.right = static_cast<int32_t>(width * (column + static_cast<size_t>(cell.columns)) / columns);
                if (hasBorder) {
                    const S_Border line{BorderStyle::Single, 10, 0, 0x808080};
                    look.borders = {line, line, line, line};
                }
                look.down = !cell.node ? CellMerge::Continued : cell.rowsLeft > 0 ? CellMerge::First : CellMerge::None;
                mLook = outer;
                mLook.paragraph = {};
                mLook.list = 0;
                mLook.listDepth = -1;
                if (cell.node) {
                    TakeDefaults(Lower(NameOf(cell.node)));
                    if (Lower(NameOf(cell.node)) == "th")
                        mLook.paragraph.alignment = TextAlignment::Centre;
                    TakeAlignment(AttributeOf(cell.node, "align"));
                    const std::string style = AttributeOf(cell.node, "style");
                    TakeStyle(style, true);
                    look.shading.fill =
                        ParseColour(AttributeOf(cell.node, "bgcolor")).value_or(mLook.paragraph.shading.fill);
                    mLook.paragraph.shading = {};
                    TakeCellStyle(style, look);
                    Children(cell.node);
                }
                EndCell();
                format.cells.push_back(std::move(look));
            }
            if (format.cells.empty())
                continue;
            AddParagraph(ParagraphEnd::Row);
            auto end = std::make_shared<S_Paragraph>(*mStory.back());
            end->row = std::make_shared<const S_RowFormat>(std::move(format));
            mStory.back() = std::move(end);
        }
        --mTableDepth;
        mLook = outer;
    }

    // The last paragraph ends the cell; after a table in it there must be another one.
    void EndCell()
    {
        if (!mCurrent && !mStory.empty() && mStory.back()->depth == mTableDepth &&
            mStory.back()->end == ParagraphEnd::Paragraph) {
            auto last = std::make_shared<S_Paragraph>(*mStory.back());
            last->end = ParagraphEnd::Cell;
            mStory.back() = std::move(last);
            return;
        }
        AddParagraph(ParagraphEnd::Cell);
    }

    int32_t FindTableWidth(const xmlNode* node) const
    {
        constexpr int32_t kWhole = 9000;
        int32_t width = ParseLength(AttributeOf(node, "width"), 240, kWhole).value_or(0);
        ForEachStyle(AttributeOf(node, "style"), [&](const std::string& name, std::string_view value) {
            if (name == "width")
                width = ParseLength(value, 240, kWhole).value_or(width);
        });
        return width > 0 ? std::min(width, 20'000) : kWhole;
    }

    static void TakeCellStyle(std::string_view style, S_CellFormat& cell)
    {
        ForEachStyle(style, [&](const std::string& name, std::string_view value) {
            if (name == "vertical-align")
                cell.vertical = value == "middle"   ? S_CellFormat::Middle
                                : value == "bottom" ? S_CellFormat::Bottom
                                                    : S_CellFormat::Top;
            if (!name.starts_with("border") || name.find("spacing") != std::string::npos ||
                name.find("collapse") != std::string::npos)
                return;
            S_Border border{BorderStyle::Single, 10, 0, 0};
            for (std::string_view rest = value; !rest.empty();) {
                const size_t end = std::min(rest.find(' '), rest.size());
                const std::string word = Lower(rest.substr(0, end));
                if (word == "none" || word == "0" || word == "0px")
                    border.style = BorderStyle::None;
                else if (word == "double")
                    border.style = BorderStyle::Double;
                else if (word == "dotted")
                    border.style = BorderStyle::Dotted;
                else if (word == "dashed")
                    border.style = BorderStyle::Dashed;
                else if (const auto colour = ParseColour(word))
                    border.colour = *colour;
                else if (const auto width = ParseLength(word, 240, 0))
                    border.width = static_cast<int16_t>(std::clamp(*width, 1, 255));
                rest.remove_prefix(std::min(end + 1, rest.size()));
            }
            if (name == "border")
                cell.borders = {border, border, border, border};
            else if (name == "border-left")
                cell.borders.left = border;
            else if (name == "border-top")
                cell.borders.top = border;
            else if (name == "border-right")
                cell.borders.right = border;
            else if (name == "border-bottom")
                cell.borders.bottom = border;
        });
    }

    C_TextDocument& mDocument;
    TextStory mStory;
    S_Look mLook;
    std::shared_ptr<S_Paragraph> mCurrent;
    S_ParagraphFormat mParagraphFormat; // of the text in it
    CharacterFormatPtr mFormat;
    int mDepth = 0;
    int mTableDepth = 0;
    bool mIsAfterBlank = true;
    bool mHasNumber = false; // the next paragraph is the first one of an item
    int32_t mItemList = 0;
    int32_t mItemDepth = 0;
};

bool IsUtf8(std::string_view text)
{
    return WideFromUtf8(text).find(u'\uFFFD') == std::u16string::npos;
}

} // namespace

void ReadHtml(std::string_view text, C_TextDocument& document)
{
    const std::string source = IsUtf8(text) ? std::string(text) : Utf8FromWide(WideFromAnsi(text));
    constexpr size_t kMost = 200'000'000;
    const HtmlLibrary& library = HtmlLibrary::Get();
    if (!library.IsThere())
        return;
    const std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> tree(
        library.htmlReadMemory(source.data(), static_cast<int>(std::min(source.size(), kMost)), nullptr, "UTF-8",
                               HTML_PARSE_RECOVER | HTML_PARSE_NOERROR | HTML_PARSE_NOWARNING | HTML_PARSE_NONET),
        library.xmlFreeDoc);
    xmlNode root{};
    if (tree)
        root.children = tree->children;
    C_HtmlReader(document).Read(&root);
}

} // namespace client
