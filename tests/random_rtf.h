// Makes up documents in RTF that have a little of everything that word processors write.
#pragma once

#include "tests/dice.h"
#include "tests/random_rtf_words.h"

#include <span>

// Builds RTF by appending to one string, with the choices drawn from one seeded Dice. Document and
// Part start the string afresh and hand it out. In between, tables hold paragraphs, paragraphs
// hold pieces of text and objects, and objects such as fields, notes and shapes hold paragraphs or
// pieces again. Two limits end this recursion: mDepth for objects, and the depth argument for
// tables inside tables. The order of the draws is part of the result, so an added or moved draw
// changes the documents of a given seed.
class RandomRtf : RtfWords
{
public:
    // The letters of other fonts than the usual ones are not as wide on every system. So `hasAllLetters` is only for
    // documents that are not shown.
    explicit RandomRtf(uint32_t seed, bool hasAllLetters = false)
        : mDice(seed)
        , mHasAllLetters(hasAllLetters)
    {
    }

    // A second call goes on with the same dice, so it gives another document than the first. It
    // needs no reset: the text is assigned anew, and mDepth is back at 0 after each object.
    std::string Document()
    {
        mText = "{\\rtf1\\ansi";
        Put("\\deff", mDice.UpTo(3));
        Some(kDocument, 4);
        Tables();
        mText += "\n";
        Some(kDocument, 1);
        const bool isLong = mDice.Chance(8);
        // UpTo(10) / 7 is 0 for 0 to 6 and 1 for 7 to 9, so only the last three results give a
        // second section.
        for (int section = mDice.UpTo(10) / 7; section >= 0; --section) {
            Section();
            for (int block = isLong ? 15 : mDice.Between(1, 4); block > 0; --block)
                mDice.Chance(25) ? Table(1) : Paragraph(0);
            // The mark stands between sections only. The last section ends with the brace of the
            // document.
            if (section > 0)
                mText += "\\sect";
        }
        mText += "}";
        // The '\r' goes in at `end` and pushes the '\n' to end + 1, so the search must go on at
        // end + 2; otherwise it would find the same '\n' forever. In "a\nb" the '\n' is at 1, and
        // the next search starts at 3, at the "b".
        if (mDice.Chance(10)) // files of other systems
            for (size_t end = 0; (end = mText.find('\n', end)) != std::string::npos; end += 2)
                mText.insert(end, 1, '\r');
        // Damage comes last, when all braces are balanced and the line ends are final, so it can
        // hit any of them.
        if (mDice.Chance(8))
            Break();
        // mText is a member, so without the move it would be copied. The next call assigns it
        // before it reads it.
        return std::move(mText);
    }

    // A small document without tables of its own, as other programs copy it.
    std::string Part()
    {
        // Only font 1 and colors 0 and 1 exist here, while kCharacter also names others. Readers
        // thus meet numbers that lead to no entry.
        mText = "{\\rtf1{\\fonttbl{\\f1 Times New Roman;}}{\\colortbl;\\red200\\green0\\blue90;}";
        for (int paragraph = mDice.UpTo(3); paragraph >= 0; --paragraph)
            mDice.Chance(20) ? Table(1) : Paragraph(0);
        // This text has no \par after it, so the copied part ends in the middle of a paragraph.
        if (mDice.Chance(50))
            Text();
        mText += "}";
        return std::move(mText);
    }

private:
    // The word brings its own backslash, unlike the names in RandomWord. Some callers also write
    // plain text with it, such as a list name with its number.
    void Put(const char* word, int number) { mText += word + std::to_string(number); }

    // Writes most words as usual and some with odd numbers. For "li=-200..1500", a `way` of 2
    // gives \li-201, 3 gives \li1501, 4 gives \li0, 1 gives a bare \li, 0 gives a huge number, and
    // the others stay in the range. A plain switch such as "b" mostly stands alone, and otherwise
    // gets 1 or 0.
    void Put(const RandomWord& word)
    {
        mText += '\\';
        mText += word.name;
        const int way = mDice.UpTo(20);
        const bool isSwitch = word.least == word.most;
        // Equal ends alone do not make a switch: "ts=13..13" has a fixed number and must go on to
        // the branches that write it.
        if (isSwitch && word.least == 0) {
            if (way < 3)
                mText += way == 0 ? "1" : "0";
        } else if (way > 1) {
            // Numbers just beyond the usual ones are sometimes cut, and sometimes not.
            mText += std::to_string(way == 2   ? word.least - 1
                                    : way == 3 ? word.most + 1
                                    : way == 4 ? 0
                                               : mDice.Between(word.least, word.most));
        } else if (way == 0) {
            // Both numbers lie outside of what 16 bits with a sign can hold.
            mText += mDice.Chance(50) ? "-40000" : "400000";
        }
    }

    // Writes from none to `most` words. The same word may come twice, with different numbers.
    void Some(std::span<const RandomWord> words, int most)
    {
        for (int count = mDice.UpTo(most + 1); count > 0; --count)
            Put(mDice.Pick(words));
    }

    // A template, since the tables of sides are arrays of different lengths. The kind, width,
    // distance and color must follow the side they belong to, as RTF applies them to the side
    // named last.
    template <class Sides> void Borders(const Sides& sides, int most)
    {
        for (int count = mDice.UpTo(most + 1); count > 0; --count) {
            mText += '\\';
            mText += mDice.Pick(sides);
            mText += '\\';
            mText += mDice.Pick(kBorders);
            if (mDice.Chance(80))
                Put("\\brdrw", mDice.Between(0, 90));
            if (mDice.Chance(40))
                Put("\\brsp", mDice.Between(0, 120));
            // Colors 0 to 4 are the ones that Tables defines: the empty first entry and four more.
            if (mDice.Chance(40))
                Put("\\brdrcf", mDice.UpTo(5));
        }
    }

    // The order matters: styles and lists use fonts and colors, so these come first. Each table is
    // sometimes left out, and the text then refers to nothing.
    void Tables()
    {
        if (mDice.Chance(95)) {
            mText += "{\\fonttbl{\\f0\\fswiss\\fcharset0 Arial;}{\\f1\\froman Times New Roman;}{\\f2\\fmodern\\fprq1 "
                     "Courier New{\\*\\falt Courier};}{\\f3\\fnil\\fcharset204{\\*\\fname Arial;}Arial;}"
                     "{\\f4\\fcharset238 Arial;}";
            // Both ways close the font table. Font 5 exists only with mHasAllLetters, the same
            // condition under which Text picks from kOtherLetters, which uses it.
            mText += mHasAllLetters ? "{\\f5\\fcharset2 Symbol;}}" : "}";
        }
        if (mDice.Chance(95))
            mText += "{\\colortbl;\\red255\\green0\\blue0;\\red0\\green128\\blue0;\\red200\\green220\\blue255;"
                     "\\red90\\green90\\blue90;}";
        if (mDice.Chance(70))
            Styles();
        if (mDice.Chance(70))
            Lists();
        for (int count = mDice.UpTo(4); count > 0; --count)
            mText += mDice.Pick(kDocumentGroups);
    }

    // The numbers here must fit the words that use them: paragraph styles 0 to 4 for "s",
    // character styles 10 and 11 for "cs", and table style 13 for "ts".
    void Styles()
    {
        mText += "{\\stylesheet{";
        Some(kParagraph, 2);
        Some(kCharacter, 2);
        mText += " Normal;}";
        for (int number = 1; number <= 4; ++number) {
            Put("{\\s", number);
            Some(kParagraph, 4);
            Borders(kParagraphSides, 1);
            Tabs(1);
            Some(kCharacter, 4);
            // The base may be the style itself or a later one, so rings such as 1 on 2 on 1 can
            // arise, and readers must come to an end with them.
            if (mDice.Chance(60))
                Put("\\sbasedon", mDice.UpTo(5));
            if (mDice.Chance(40))
                Put("\\snext", mDice.UpTo(5));
            // The blank ends the control word before it, so that the name does not become a part
            // of that word.
            mText += number < 3 ? " heading " : " Style ";
            mText += std::to_string(number) + ";}";
        }
        for (int number = 10; number <= 11; ++number) {
            Put("{\\*\\cs", number);
            mText += "\\additive";
            Some(kCharacter, 4);
            Put(" Letters", number);
            mText += ";}";
        }
        mText += "{\\*\\ds12 Section;}{\\*\\ts13\\tsrowd Table;}}";
    }

    // Defines lists 7 to 9, then the overrides 1 to 4, which are the numbers that \ls in
    // kParagraph refers to.
    void Lists()
    {
        // Values that stand twice, 0 and 23, come twice as often as the others.
        static constexpr int kNumbers[] = {0, 0, 1, 2, 3, 4, 5, 22, 23, 23, 255};
        // The first byte counts the characters after it, where \'00 to \'02 are places for the
        // numbers of levels. "\'03(\'00)" has three: a bracket, a place and a bracket. A changed
        // text needs a changed count.
        static constexpr const char* kLevelTexts[] = {"\\'02\\'00.", "\\'03(\\'00)",      "\\'01\\u8226?",
                                                      "\\'01-",      "\\'04\\'00.\\'01.", "\\'06\\'00.\\'01.\\'02."};
        static constexpr const char* kOverrides[] = {
            "", "", "\\listoverridecount1{\\lfolevel\\listoverridestartat\\levelstartat5}",
            "\\listoverridecount1{\\lfolevel\\listoverrideformat1{\\listlevel\\levelnfc4{\\leveltext\\'02\\'00);}"
            "{\\levelnumbers\\'01;}}}"};
        mText += "{\\*\\listtable";
        for (int id = 7; id <= 9; ++id) {
            Put("{\\list\\listtemplateid", id);
            // Gives one to five levels, while \ilvl in kParagraph goes up to 8, so paragraphs can
            // ask for a level that the list lacks.
            for (int level = mDice.UpTo(5); level >= 0; --level) {
                mText += "{\\listlevel";
                Put(mDice.Chance(50) ? "\\levelnfc" : "\\levelnfcn", mDice.Pick(kNumbers));
                Put("\\levelfollow", mDice.UpTo(4));
                Put("\\levelstartat", mDice.UpTo(13));
                mText += "{\\leveltext";
                mText += mDice.Pick(kLevelTexts);
                mText += ";}{\\levelnumbers\\'01;}";
                Some(kCharacter, 1);
                // The minus belongs to the word, so the first line hangs by 0 to 400 and is never
                // indented.
                Put("\\fi-", mDice.UpTo(401));
                Put("\\li", mDice.UpTo(901));
                mText += "}";
            }
            Put("{\\listname L", id);
            Put(";}\\listid", id);
            mText += "}";
        }
        mText += "}{\\*\\listoverridetable";
        for (int number = 1; number <= 4; ++number) {
            // No list has the number 10, so an override can also point to nothing.
            Put("{\\listoverride\\listid", mDice.Between(7, 10));
            mText += mDice.Pick(kOverrides);
            Put("\\ls", number);
            mText += "}";
        }
        mText += "}";
    }

    void Section()
    {
        // Without \sectd, a section keeps what the one before it has set.
        if (mDice.Chance(50)) {
            mText += "\\sectd";
            Some(kSection, 5);
            Borders(kPageSides, mDice.Chance(30) ? 3 : 0);
        }
        // Gives no header for 0 to 4, one for 5 to 9, and two for 10 and 11. The same kind may
        // come twice.
        for (int count = mDice.UpTo(12) / 5; count > 0; --count) {
            mText += "{\\";
            mText += mDice.Pick(kHeaders);
            // A header counts as an object, which leaves one level less for objects inside of it.
            ++mDepth;
            Paragraph(0);
            --mDepth;
            mText += "}";
        }
    }

    // The kind and the leader must precede the position, since in RTF they hold for the next \tx.
    void Tabs(int most)
    {
        for (int count = mDice.UpTo(most + 1); count > 0; --count) {
            mText += mDice.Pick(kTabKinds);
            mText += mDice.Pick(kTabLeaders);
            Put(mDice.Chance(10) ? "\\tb" : "\\tx", mDice.Between(100, 6000));
        }
    }

    // Writes one paragraph and closes it with `end`, which is a cell mark for the last paragraph
    // of a cell. Without \pard it keeps the format of the paragraph before, even its place in a
    // table.
    void Paragraph(int tableDepth, const char* end = "\\par\n")
    {
        if (mDice.Chance(85)) {
            mText += "\\pard";
            // \pard takes the paragraph out of the table, so this must follow it each time. \itap
            // is needed only from the second level on.
            if (tableDepth > 0)
                mText += "\\intbl";
            if (tableDepth > 1)
                Put("\\itap", tableDepth);
            Some(kParagraph, 4);
            if (mDice.Chance(20))
                Borders(kParagraphSides, 3);
            if (mDice.Chance(20))
                Tabs(3);
        }
        if (mDice.Chance(5)) {
            mText += "{\\*\\pn\\pnlvlbody";
            mText += mDice.Pick(kOldLists);
            Put("\\pnstart", mDice.UpTo(10));
            mText += "{\\pntxtb (}{\\pntxta )}}";
        }
        for (int count = mDice.UpTo(5); count > 0; --count)
            Inline();
        mText += end;
    }

    // Writes one piece: text for a `kind` of 0 to 10, a sign for 11 and 12, a ready group for 13
    // and 14, and one of five objects for 15 to 19. Without a group around it, its format stays in
    // force for the pieces that follow.
    void Inline()
    {
        const bool isGroup = mDice.Chance(50);
        if (isGroup)
            mText += "{";
        Some(kCharacter, 3);
        if (mDice.Chance(30)) // lines with words of several sizes are lower or higher where they are broken elsewhere
            Put("\\fs", mDice.Between(8, 72));
        const int kind = mDice.UpTo(20);
        // Objects can hold objects, but at a depth of 3 only text is left. This check is what ends
        // the recursion.
        if (kind < 11 || mDepth > 2)
            Text();
        else if (kind < 13)
            mText += mDice.Pick(kSigns);
        else if (kind < 15)
            mText += mDice.Pick(kGroups);
        else {
            ++mDepth;
            if (kind == 15)
                Field();
            else if (kind == 16)
                Note();
            else if (kind == 17)
                Picture();
            else if (kind == 18)
                Shape();
            else
                OldShape();
            --mDepth;
        }
        if (isGroup)
            mText += "}";
    }

    // The dice are not asked when mHasAllLetters is false, so the same seed gives different
    // documents for the two settings.
    void Text()
    {
        mText += mHasAllLetters && mDice.Chance(15) ? mDice.Pick(kOtherLetters) : mDice.Pick(kTexts);
        if (mDice.Chance(15)) {
            mText += mDice.Pick(kSigns);
            mText += " ";
        }
    }

    void Field()
    {
        mText += "{\\field";
        mText += mDice.Pick(kFormFields);
        mText += "{\\*\\fldinst ";
        mText += mHasAllLetters && mDice.Chance(15) ? "FORMCHECKBOX" : mDice.Pick(kFields);
        mText += "}";
        // A field may lack its result, have an empty one, or hold a whole paragraph in it, so that
        // \par comes inside of the field.
        if (mDice.Chance(80)) {
            mText += "{\\fldrslt";
            for (int count = mDice.UpTo(3); count > 0; --count)
                Inline();
            if (mDice.Chance(10))
                Paragraph(0);
            mText += "}";
        }
        mText += "}";
    }

    void Note()
    {
        mText += mDice.Chance(70) ? "\\chftn" : " *";
        mText += "{\\footnote";
        if (mDice.Chance(30))
            mText += "\\ftnalt";
        mText += "\\pard\\plain\\chftn";
        Inline();
        mText += "}";
    }

    // The hexadecimal data must come last, after all the words about size. Some may repeat the two
    // sizes written here with other numbers.
    void Picture()
    {
        mText += "{\\*\\shppict{\\pict";
        Put("\\picwgoal", mDice.Between(200, 1500));
        Put("\\pichgoal", mDice.Between(200, 1500));
        Some(kPicture, 3);
        mText += mDice.Pick(kPictures);
        mText += "}}{\\nonshppict{\\pict\\wmetafile8 00}}";
    }

    void Shape()
    {
        const bool isGroup = mDice.Chance(15);
        const int left = mDice.Between(-300, 3000), top = mDice.Between(-300, 2000);
        mText += isGroup ? "{\\shpgrp{\\*\\shpinst" : "{\\shp{\\*\\shpinst";
        Put("\\shpleft", left);
        Put("\\shptop", top);
        Put("\\shpright", left + mDice.Between(100, 3000));
        // The right edge is always beyond the left one, but the height may be 0, as for a level
        // line.
        Put("\\shpbottom", top + (mDice.Chance(15) ? 0 : mDice.Between(20, 2500)));
        Some(kShapePlace, 4);
        if (isGroup) {
            // The group measures its parts in units of its own, 1000 by 900, and each part goes
            // from 100 to 700 across and from 50 to 800 down, so it stays inside.
            mText += "{\\sp{\\sn groupLeft}{\\sv 0}}{\\sp{\\sn groupTop}{\\sv 0}}{\\sp{\\sn groupRight}{\\sv 1000}}"
                     "{\\sp{\\sn groupBottom}{\\sv 900}}";
            if (mDice.Chance(30))
                mText += "{\\sp{\\sn fPseudoInline}{\\sv 1}}";
            for (int part = mDice.UpTo(3); part >= 0; --part) {
                mText += "{\\shp{\\*\\shpinst{\\sp{\\sn relLeft}{\\sv 100}}{\\sp{\\sn relTop}{\\sv 50}}"
                         "{\\sp{\\sn relRight}{\\sv 700}}{\\sp{\\sn relBottom}{\\sv 800}}";
                ShapeContent();
                mText += "}}";
            }
        } else {
            ShapeContent();
        }
        mText += "}{\\shprslt old}}";
    }

    // Writes one to seven properties, then perhaps a free form, a caption, and either a picture or
    // a text, never both. Numbers come straight from the ranges, without the odd ones that Put
    // adds for control words.
    void ShapeContent()
    {
        for (int count = mDice.UpTo(7); count >= 0; --count) {
            const RandomWord& property = mDice.Pick(kShapeProperties);
            mText += "{\\sp{\\sn ";
            mText += property.name;
            // Closes the group of the name and opens the one of the value; the line after the next
            // closes the value and the property.
            Put("}{\\sv ", mDice.Between(property.least, property.most));
            mText += "}}";
        }
        if (mDice.Chance(15))
            mText += mDice.Pick(kFreeShapes);
        if (mDice.Chance(10))
            mText += "{\\sp{\\sn gtextUNICODE}{\\sv Draft}}";
        if (mDice.Chance(10)) {
            mText += "{\\sp{\\sn shapeType}{\\sv 75}}{\\sp{\\sn pib}{\\sv ";
            Picture();
            mText += "}}";
        } else if (mDice.Chance(40)) {
            mText += "{\\shptxt";
            Paragraph(0);
            mText += "}";
        }
    }

    void OldShape()
    {
        mText += "{\\*\\do";
        Some(kOldShape, 5);
        mText += mDice.Pick(kOldShapes);
        Put("\\dpxsize", mDice.Between(100, 2000));
        Put("\\dpysize", mDice.Between(100, 2000));
        Some(kOldShape, 3);
        mText += "}";
    }

    void RowFormat(int columns)
    {
        mText += "\\trowd";
        Some(kRow, 5);
        if (mDice.Chance(20))
            Borders(kRowSides, 2);
        int right = mDice.UpTo(301);
        // Steps of 20 give very narrow cells, 20 to 120 wide.
        const int step = mDice.Chance(12) ? 20 : 500; // so that edges of rows meet
        for (int column = 0; column < columns; ++column) {
            Some(kCell, 3);
            if (mDice.Chance(40))
                Borders(kCellSides, 3);
            // \cellx closes the definition of a cell, so the cell's words and borders must stand
            // before it. The edges only grow: from 100, with steps of 500 times 2 and 1, they are
            // 1100 and 1600.
            Put("\\cellx", right += step * mDice.Between(1, 6));
        }
        mText += "\n";
    }

    // An outer row has its format before its cells, a nested one after them, in \nesttableprops.
    // Both need `own`, not `columns`, as the format must describe as many cells as are written.
    void Table(int depth)
    {
        const int columns = mDice.Between(1, 4);
        for (int row = depth == 1 && mDice.Chance(5) ? 12 : mDice.Between(1, 3); row > 0; --row) {
            const int own = mDice.Chance(75) ? columns : mDice.Between(1, 4);
            if (depth == 1)
                RowFormat(own);
            for (int column = 0; column < own; ++column) {
                // Tables nest up to three deep. A paragraph of this cell always follows the inner
                // table and closes the cell.
                if (depth < 3 && mDice.Chance(6))
                    Table(depth + 1);
                if (mDice.Chance(15))
                    Paragraph(depth);
                // Readers that do not know nested tables skip \nestcell and take the \tab in the
                // group instead.
                Paragraph(depth, depth > 1 ? "\\nestcell{\\nonesttables\\tab}" : "\\cell");
            }
            if (depth == 1) {
                mText += "\\row\n";
                continue;
            }
            mText += "{\\*\\nesttableprops";
            RowFormat(own);
            mText += "\\nestrow}{\\nonesttables\\par}";
        }
    }

    // Damages the document, as a broken connection or a careless program would.
    void Break()
    {
        const auto place = static_cast<size_t>(mDice.UpTo(mText.size()));
        // Leaves the first seven characters alone, so "{\rtf1" survives and the result is still
        // taken for RTF.
        if (place < 7)
            return;
        switch (mDice.UpTo(4)) {
        case 0: mText.resize(place); break;
        case 1: mText.insert(place, "}"); break;
        case 2: mText.insert(place, "{"); break;
        // Near the end fewer than three characters are left, and erase then takes just these.
        default: mText.erase(place, 3);
        }
    }

    Dice mDice;
    const bool mHasAllLetters;
    std::string mText;
    int mDepth = 0; // how many objects are around the text
};
