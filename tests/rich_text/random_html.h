// Makes up pages of the web with everything that the reader knows: elements, attributes, styles and character sets.
// What the reader learns belongs into one of the tables here.
#pragma once

#include "tests/dice.h"

#include <array>

// Builds HTML as one growing string, with every choice drawn from dice that start at the given
// seed. Page and Part are the two ways in: each starts the string afresh, lets the private methods
// append to it, and moves it out to the caller. Block and Inline call each other through text
// blocks, lists, tables and rows, and a shared depth counter keeps that recursion finite. The
// constant tables hold the raw pieces, which are written unescaped and on purpose are not all
// valid. Since the throws follow one another, an added throw or a changed table alters what later
// choices give for the same seed, and so the outcomes that the tests compare.
class RandomHtml
{
public:
    explicit RandomHtml(uint32_t seed)
        : mDice(seed)
    {
    }

    // Writes the prologue, head and body from front to back, then sometimes damages the result.
    // Several pages may be taken from one object: the dice go on from where they stood, and the
    // depth is back at 0 after each.
    std::string Page()
    {
        // Assigns rather than appends, which drops whatever an earlier call left in the string.
        mText = mDice.Pick(kBeginnings);
        mText += "<html><head><title>A &amp; B</title>";
        if (mDice.Chance(60))
            Sheet();
        // The tag stays open here so that Attributes can add to it; the bracket follows
        // afterwards.
        mText += "</head>\n<body";
        Attributes(20, 20);
        mText += ">";
        for (int block = mDice.Between(1, 5); block > 0; --block)
            Block();
        mText += "</body></html>\n";
        if (mDice.Chance(5))
            mText += "\xE9t\xE9"; // which is no UTF-8
        // Cuts three bytes out anywhere from offset 40 on, be it in a tag, a reference or a
        // character of several bytes. The fixed pieces alone come to 65 bytes, so the upper bound
        // is at least 60 and the range can't be empty. Whoever shortens them must keep the size
        // above 45.
        if (mDice.Chance(10))     // a careless author
            mText.erase(static_cast<size_t>(mDice.Between(40, static_cast<int>(mText.size()) - 5)), 3);
        // A member is not moved by a plain return, so this spares a copy. What stays behind in the
        // string is unspecified, which is why both public methods reset it before they append.
        return std::move(mText);
    }

    // What programs copy: a few words, blocks or rows.
    std::string Part()
    {
        // Needed by the cases that only append; Page would overwrite the string anyway.
        mText.clear();
        switch (mDice.UpTo(6)) {
        case 0: return Page();
        case 1:
            // Counts down to and including 0, so at least one row is written. The rows stand
            // without a table around them.
            for (int row = mDice.UpTo(3); row >= 0; --row)
                Row(2);
            break;
        // Falls through to write a second block, so case 2 gives two blocks and case 3 gives one.
        case 2: Block(); [[fallthrough]];
        case 3: Block(); break;
        default:
            for (int part = mDice.UpTo(3); part >= 0; --part)
                Inline();
        }
        return std::move(mText);
    }

private:
    // Some of these declare a character set, yet the texts further down are UTF-8 bytes whichever
    // one is picked. A page may thus contradict its own declaration, and the reader has to cope
    // with that.
    static constexpr const char* kBeginnings[] = {
        "",
        "<!DOCTYPE html>\n",
        "<!DOCTYPE html>\n<meta charset=\"utf-8\">\n",
        "<!DOCTYPE html PUBLIC \"-//W3C//DTD XHTML 1.0 Strict//EN\" \"x.dtd\">\n",
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n",
        "<meta http-equiv=Content-Type content=\"text/html; charset=iso-8859-1\">",
        "<meta http-equiv=Content-Type content=\"text/html; charset=windows-1251\">",
        "<meta charset=shift_jis>",
        "\xEF\xBB\xBF"};
    // Repeated names are picked more often: "span" stands here three times, "a" and "font" twice.
    static constexpr const char* kInline[] = {"b",    "strong", "i",    "em",    "cite", "var",  "u",  "ins",
                                              "s",    "strike", "del",  "sup",   "sub",  "code", "tt", "kbd",
                                              "samp", "small",  "big",  "label", "font", "span", "a",  "a",
                                              "font", "span",   "span", "abbr",  "o:p",  "q"};
    // "p" is listed three times to make it more frequent. It is also the one name for which
    // TextBlock may leave out the end tag.
    static constexpr const char* kBlocks[] = {"p",      "p",    "div",    "h1",      "h2",     "h3",       "h4",
                                              "h5",     "h6",   "pre",    "address", "form",   "section",  "article",
                                              "header", "main", "center", "figure",  "dl",     "fieldset", "blockquote",
                                              "p",      "dt",   "dd",     "aside",   "details"};
    // These go into the page as they are, so a literal "<" or "&" has to be spelled as a reference
    // unless markup or a broken reference is wanted, as with "&unknown;" and the unfinished
    // "&copy".
    static constexpr const char* kTexts[] = {"word",
                                             "a few more words",
                                             " between blanks ",
                                             "&auml;&nbsp;&#8364; &lt;b&gt;",
                                             "a &amp; b &unknown; &copy",
                                             "caf\xC3\xA9",
                                             "two\nlines\tand a tab",
                                             "A longer text that needs several lines, since it goes on and on",
                                             "1.234,56",
                                             "&#x2022; &ndash; &hellip;",
                                             "&#1488;&#1489;&#1490;",
                                             "  "};
    // Each entry is written whole, with no attributes or end tag added, so it must bring its own
    // end tag where it needs one.
    static constexpr const char* kThings[] = {
        "<br>",
        "<br>",
        "<br clear=all>",
        "<!-- a comment -->",
        "<script>if (a < b) x();</script>",
        "<input type=text value=x>",
        "<a name=mark></a>",
        "<a name=here>marked</a>",
        "<a id=\"place\" href=''></a>",
        "<span class=icon></span>",
        "<wbr>",
        "<object data=x>inside</object>",
        "<svg><path d=''/></svg>",
        "<button title='&quot;a&quot; &lt;'>a&nbsp;&lt;b&gt; \xF0\x9F\x98\x80</button>",
        "<?php echo 1 ?>",
        "<![if !vml]>x<![endif]>"};
    // Attributes with all values that mean something. They may stand at any element.
    static constexpr const char* kAttributes[] = {"align=left",
                                                  "align=center",
                                                  "align=right",
                                                  "align=justify",
                                                  "align=\"RIGHT\"",
                                                  "dir=rtl",
                                                  "dir=ltr",
                                                  "id=one",
                                                  "id=\"two\"",
                                                  "class=note",
                                                  "class=\"big note\"",
                                                  "title='a \"b\"'",
                                                  "lang=de",
                                                  "face=Arial",
                                                  "face='Courier New, monospace'",
                                                  "color=red",
                                                  "color=\"#0080ff\"",
                                                  "size=5",
                                                  "size=+1",
                                                  "size=-2",
                                                  "bgcolor=#eeffcc",
                                                  "bgcolor=silver",
                                                  "width=120",
                                                  "width=\"50%\"",
                                                  "height=40",
                                                  "valign=top",
                                                  "valign=middle",
                                                  "valign=bottom",
                                                  "nowrap",
                                                  "name=target",
                                                  "type=a",
                                                  "type=I",
                                                  "start=4",
                                                  "value=7",
                                                  "data-font='Arial,12,1'"};
    // One property with the values it may get. The list ends at the first null or after eight
    // entries; a ninth doesn't compile.
    struct Style
    {
        const char* name;
        std::array<const char*, 8> values; // null: no more
    };
    // A property is picked first and then one of its values, so a long list of values doesn't make
    // its property more frequent. Some entries are wrong on purpose, such as "nocolour", a colour
    // part of 300 and the property "unknown". Values may contain double quotes, which Attributes
    // has to replace.
    static constexpr Style kStyles[] = {
        {"color", {"red", "#123456", "#f80", "rgb(10, 300, 30)", "rgba(1,2,3,0.5)", "nocolour", "DarkBlue", "inherit"}},
        {"background-color", {"yellow", "#eee", "rgb(1,200,3)", "transparent"}},
        {"background", {"lime", "#ddeeff url(x.png) no-repeat", "none"}},
        {"font-family", {"Arial", "'Times New Roman', serif", "monospace", "serif", "sans-serif", "\"Courier New\""}},
        {"font-size", {"12pt", "20px", "1.5em", "80%", "x-large", "xx-small", "large", "0"}},
        {"font-weight", {"bold", "normal", "700", "400", "bolder", "600", "1000", "lighter"}},
        {"font-style", {"italic", "oblique", "normal"}},
        {"text-decoration", {"underline", "line-through", "none", "underline line-through"}},
        {"text-decoration-line", {"underline", "none"}},
        {"vertical-align", {"super", "sub", "baseline", "middle", "bottom", "top"}},
        {"text-transform", {"uppercase", "none"}},
        {"font-variant", {"small-caps", "normal"}},
        {"display", {"none", "block"}},
        {"white-space", {"pre", "pre-wrap", "normal", "nowrap"}},
        {"font", {"italic bold 12pt/14pt Arial, sans-serif", "10px 'Courier New'", "bold"}},
        {"text-align", {"left", "center", "right", "justify", "start", "end"}},
        {"direction", {"rtl", "ltr"}},
        {"margin", {"10px", "1em 2em", "0 auto", "1pt 2pt 3pt 4pt", "5px 10px 15px"}},
        {"margin-left", {"1cm", "20px", "auto", "-10px"}},
        {"margin-right", {"0.5in", "20px", "auto"}},
        {"margin-top", {"12pt", "0", "1ex"}},
        {"margin-bottom", {"12pt", "0", "3mm"}},
        {"padding", {"4px", "1em 2em", "1pt 2pt 3pt 4pt"}},
        {"padding-left", {"1pc", "20px"}},
        {"padding-right", {"20px"}},
        {"padding-top", {"5px"}},
        {"padding-bottom", {"5px", "1rem"}},
        {"text-indent", {"1cm", "-10px"}},
        {"line-height", {"1.5", "150%", "20pt", "normal", "1"}},
        {"border", {"1px solid red", "none", "2px dotted", "solid 0", "3px double #00f", "thin dashed"}},
        {"border-top", {"1px solid", "2px groove green", "hidden"}},
        {"border-left", {"4px solid rgb(1, 2, 3)", "1px inset"}},
        {"border-width", {"1px", "1px 2px", "1px 2px 3px 4px", "1px 2px 3px"}},
        {"border-style", {"solid", "solid none", "none solid dotted dashed"}},
        {"border-color", {"red", "red blue"}},
        {"border-bottom-color", {"green"}},
        {"border-right-width", {"3px"}},
        {"border-collapse", {"collapse"}},
        {"page-break-before", {"always", "avoid"}},
        {"page-break-after", {"always", "left"}},
        {"break-before", {"page"}},
        {"break-after", {"page", "auto"}},
        {"list-style-type", {"lower-alpha", "upper-roman", "disc"}},
        {"width", {"200px", "40%", "5cm"}},
        {"height", {"50px", "2cm"}},
        {"float", {"left", "right"}},
        {"unknown", {"x"}}};
    // Many of these fit what the other tables produce: ".note" and ".big.note" match the classes
    // in kAttributes, and "#one" matches an id there. A new class or id selector has an effect
    // only if some attribute there supplies its name.
    static constexpr const char* kSelectors[] = {
        "p",      ".note",       "#one",     "p.note",  "div p", "div > p",   "td",
        "h1, h2", "body",        "a:link",   "a:hover", "*",     ".big.note", "span",
        "li",     "table .note", "body div", "P",       "p + p", "td p, td",  "blockquote > *"};

    // Appends one or more declarations without any braces or quotes around them, so that it serves
    // both the style sheet and the style attribute. The same property may come twice.
    void Declarations()
    {
        for (int count = mDice.Between(1, 3); count > 0; --count) {
            const Style& style = mDice.Pick(kStyles);
            int values = 0;
            // The bound is tested before the entry, because full rows such as "color" have no null
            // to stop at. For "background-color" the count ends at 4.
            while (values < static_cast<int>(style.values.size()) && style.values[static_cast<size_t>(values)])
                ++values;
            mText += style.name;
            mText += mDice.Chance(50) ? ":" : ": ";
            // Relies on UpTo leaving out its limit: with 4 values the index runs from 0 to 3 and
            // never reaches a null, which must not be appended to a string.
            mText += style.values[static_cast<size_t>(mDice.UpTo(values))];
            mText += mDice.Chance(80) ? ";" : " ;";
        }
    }

    void Sheet()
    {
        // The second form opens with "<!--" and never closes it. Within a style element this
        // starts no HTML comment, and CSS skips the mark, so the rules after it still count.
        mText += mDice.Chance(50) ? "<style>" : "<style type='text/css'><!--\n";
        for (int rule = mDice.Between(1, 4); rule > 0; --rule) {
            // True for "screen" as well as for "print": it tells that the rule is wrapped in a
            // media block and needs a second closing brace.
            const bool isPrinted = mDice.Chance(10);
            if (isPrinted)
                mText += mDice.Chance(50) ? "@media print {" : "@media screen {";
            mText += mDice.Pick(kSelectors);
            mText += " { ";
            Declarations();
            // The comment in the middle case holds an opening brace, which must not be taken for
            // the start of a block.
            mText += isPrinted ? "}}\n" : mDice.Chance(10) ? "} /* a { b */" : "}\n";
        }
        mText += "</style>";
    }

    // Expects the string to end within an open tag, and leaves the closing bracket to the caller.
    // The first chance is thrown anew before each attribute, so their number has no fixed limit
    // and the same one may come twice; the second decides once about a style attribute.
    void Attributes(int chance, int styleChance)
    {
        while (mDice.Chance(chance)) {
            mText += ' ';
            mText += mDice.Pick(kAttributes);
        }
        if (mDice.Chance(styleChance)) {
            mText += " style=\"";
            const size_t begin = mText.size();
            Declarations();
            // Double quotes within the values would end the attribute early, so they become single
            // ones: font-family:"Courier New" turns into font-family:'Courier New'. The search
            // begins behind the opening quote, which therefore stays. It need not step forward
            // after a change, since the place no longer holds a double quote.
            for (size_t place = begin; (place = mText.find('"', place)) != std::string::npos;)
                mText[place] = '\'';
            mText += '"';
        }
    }

    // Appends a text, a ready-made piece, a picture or an element with further inline content.
    void Inline()
    {
        const int kind = mDice.UpTo(20);
        // Of the 20 kinds, 0 to 8 give text, 9 and 10 a ready-made piece, 11 a picture and 12 to
        // 19 an element. Beyond depth 4 only text is written, which ends the recursion.
        if (kind < 9 || mDepth > 4) {
            mText += mDice.Pick(kTexts);
        } else if (kind < 11) {
            mText += mDice.Pick(kThings);
        } else if (kind < 12) {
            Picture();
        } else {
            const std::string name = mDice.Pick(kInline);
            ++mDepth;
            mText += "<" + name;
            // Without a target the element may still become a mark, should Attributes give it a
            // name or an id.
            if (name == "a" && mDice.Chance(80))
                mText +=
                    mDice.Chance(20) ? " href='$MIRAV~EFG$'" : " href=\"http://a.example/?b=1&amp;c\" target=_blank";
            Attributes(30, 35);
            mText += ">";
            for (int count = mDice.UpTo(4); count > 0; --count)
                Inline();
            // Now and then the end tag is missing, so that the element runs on into what follows.
            if (!mDice.Chance(2))
                mText += "</" + name + ">";
            --mDepth;
        }
    }

    void Picture()
    {
        // The last entry is a single string: neighbouring literals are joined, and a comma between
        // them would make several sources of it.
        static constexpr const char* kSources[] = {
            "dots.png",
            "box.png",
            "a.png",
            "missing.png",
            "http://a.example/b.gif",
            "data:image/"
            "png;base64,iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAIAAAB7QOjdAAAAD0lEQVR42mP4z8DAcIIBAAeRAcgXwg4RAAAAAElF"
            "TkSuQmCC"};
        mText += "<img src=\"";
        mText += mDice.Pick(kSources);
        mText += "\"";
        if (mDice.Chance(50))
            mText += " alt='A picture'";
        if (mDice.Chance(40))
            mText += " width=60";
        if (mDice.Chance(40))
            mText += " height=30";
        // May repeat a width or height that was written just above, with another value.
        Attributes(30, 30);
        mText += ">";
    }

    // Appends a block and raises the depth while it does so; the limits below compare with the
    // raised value.
    void Block()
    {
        ++mDepth;
        const int kind = mDice.UpTo(20);
        if (kind < 3)
            List();
        else if (kind < 6 && mDepth < 4)
            Table();
        else if (kind < 7)
            Rule();
        else if (kind < 9)
            Inline(); // without a block of its own
        else
            TextBlock();
        mText += mDice.Chance(70) ? "\n" : "";
        --mDepth;
    }

    void TextBlock()
    {
        const std::string name = mDice.Pick(kBlocks);
        mText += "<" + name;
        Attributes(30, 40);
        mText += ">";
        // Nested blocks are allowed only below depth 4. They may land in a "p" or a heading too,
        // though HTML ends an open paragraph where such a block begins.
        for (int count = mDice.UpTo(4); count > 0; --count)
            mDepth < 4 && mDice.Chance(10) ? Block() : Inline();
        // HTML lets the end tag of a paragraph be left out; the other names are closed each time.
        if (name != "p" || mDice.Chance(80))
            mText += "</" + name + ">";
    }

    void Rule()
    {
        mText += "<hr";
        Attributes(40, 20);
        mText += ">";
    }

    void List()
    {
        const bool isNumbered = mDice.Chance(50);
        mText += isNumbered ? "<ol" : "<ul";
        Attributes(30, 20);
        mText += ">\n";
        // Running down to 0 gives every list at least one item.
        for (int item = mDice.UpTo(4); item >= 0; --item) {
            mText += "<li";
            Attributes(15, 15);
            mText += ">";
            for (int count = mDice.UpTo(3); count > 0; --count)
                mDepth < 4 && mDice.Chance(20) ? Block() : Inline();
            // An item without its end tag is ended by the next one or by the end of the list.
            mText += mDice.Chance(70) ? "</li>\n" : "";
        }
        mText += isNumbered ? "</ol>" : "</ul>";
    }

    void Table()
    {
        static constexpr const char* kLooks[] = {" border=1",      " border=0",       " cellpadding=5",
                                                 " cellpadding=0", " width=\"100%\"", " cellspacing=2",
                                                 " align=center",  " align=right",    " width=300"};
        mText += "<table";
        for (int count = mDice.UpTo(4); count > 0; --count)
            mText += mDice.Pick(kLooks);
        Attributes(15, 25);
        mText += ">";
        // Drawn once for the whole table, so that most of its rows agree on their number of cells.
        const int columns = mDice.Between(1, 4);
        if (mDice.Chance(15))
            mText += "<caption>A <b>table</b></caption>";
        if (mDice.Chance(20))
            mText += mDice.Chance(50) ? "<colgroup><col width=80><col span=2 style='width:30%'></colgroup>"
                                      : "<col width=\"40%\"><col>";
        const int parts = mDice.Chance(20) ? 3 : 0;
        static constexpr const char* kParts[] = {"", "tfoot", "tbody", "thead"};
        // With parts, this runs through 3, 2 and 1 and writes thead, tbody and tfoot in that
        // order. Without them it runs once with 0, whose empty name is not used, and the rows
        // stand directly in the table.
        for (int part = parts; part >= (parts ? 1 : 0); --part) {
            if (parts)
                mText += std::string("<") + kParts[part] + ">";
            // A part may remain empty, but a table without parts gets at least one row.
            for (int row = mDice.Between(parts ? 0 : 1, 3); row > 0; --row)
                Row(columns);
            if (parts)
                mText += std::string("</") + kParts[part] + ">";
        }
        // Text may not stand here in HTML, and parsers usually move it in front of the table.
        if (mDice.Chance(5))
            mText += "text between rows";
        mText += "</table>";
    }

    // Appends one row of about the given number of cells. Part calls it without a table, so it
    // must not depend on one being open.
    void Row(int columns)
    {
        static constexpr const char* kSpans[] = {" colspan=2", " rowspan=2", " colspan=2 rowspan=2", " colspan=3"};
        mText += "<tr";
        Attributes(15, 15);
        mText += ">";
        // Counts the cells, not the columns they cover. With two cells, of which the first has
        // colspan=3, the row is four columns wide, so spans may reach beyond the other rows.
        for (int column = mDice.Chance(85) ? columns : mDice.Between(1, 4); column > 0; --column) {
            const char* const name = mDice.Chance(15) ? "th" : "td";
            mText += std::string("<") + name;
            if (mDice.Chance(15))
                mText += mDice.Pick(kSpans);
            Attributes(20, 25);
            mText += ">";
            for (int count = mDice.UpTo(3); count > 0; --count)
                mDepth < 4 && mDice.Chance(15) ? Block() : Inline();
            if (mDice.Chance(90))
                mText += std::string("</") + name + ">";
        }
        mText += mDice.Chance(90) ? "</tr>\n" : "";
    }

    Dice mDice;
    // The page so far. All private methods append at its end, so the order of calls is the order
    // in the page.
    std::string mText;
    // The number of Block calls and inline elements now open. Each increase is paired with a
    // decrease, so it is 0 between public calls; an early return between the two would make later
    // pages flatter.
    int mDepth = 0;
};
