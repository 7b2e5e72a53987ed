// Each control word that the readers of RTF know stands in one of these tables, with the numbers that it usually has.
// A new word belongs there, too; random_rtf.h makes documents of them.
#pragma once

#include <cstdio>
#include <sstream>
#include <string>
#include <vector>

// A control word with the range of its numbers. Without a range it switches something on, or off with 0.
struct RandomWord
{
    // Stands without its first backslash. It may hold several control words, as in
    // "sl360\slmult1", and a number then goes to the last of them.
    std::string name;
    // Both ends at 0 mean a switch. Equal ends other than 0 mean a number that is usually the
    // same. `most` must stay below the largest int, since RandomRtf also writes most + 1.
    int least = 0;
    int most = 0;
};

// Reads words such as "b li=-200..1500", where a word that is to come more often stands several times.
inline std::vector<RandomWord> WordsOf(const char* text)
{
    std::vector<RandomWord> words;
    std::istringstream stream(text);
    // Blanks separate the words, so neither a name nor a range may contain one.
    for (std::string part; stream >> part;) {
        const size_t range = part.find('=');
        // Without a '=', `range` is npos and substr takes the whole part. The two ends keep their
        // 0, which makes the word a switch.
        words.push_back({part.substr(0, range)});
        // Reading starts at the '=' itself, which the format expects. From "li=-200..1500", %d
        // takes -200, stops at the dots, and the second %d takes 1500. Both ends must be given:
        // "x=5" would set `least` to 5 and leave `most` at 0.
        if (range != std::string::npos)
            std::sscanf(part.c_str() + range, "=%d..%d", &words.back().least, &words.back().most);
    }
    return words;
}

// Holds the vocabulary from which RandomRtf, its heir, puts documents together. Vectors of
// RandomWord serve for words that take a number or a switch, and plain arrays for pieces that are
// copied as they stand. Entries are drawn one by one, so repeating an entry is the way to make it
// more frequent. Numbers that refer to something, such as styles, lists, fonts and colors, have to
// agree with what RandomRtf defines, and the braces in each entry must balance, since the callers
// add only their own.
struct RtfWords
{
    // Two dots as PNG and as a bitmap, boxes as an old and a new drawing, and two that cannot be drawn.
    static constexpr const char* kPictures[] = {
        "\\pngblip 89504e470d0a1a0a0000000d49484452000000020000000108020000007b40e8dd0000000f4944415478da"
        "63f8cfc0c070820100079101c817c20e110000000049454e44ae426082",
        "\\dibitmap0 280000000200000001000000010018000000000008000000000000000000000000000000000000000000"
        "ff00c8000000",
        "\\wmetafile8 0100090000031d0000000000070000000000050000000b0200000000050000000c02640064000700000"
        "01b04500050000a000a00030000000000",
        "\\emfblip 010000006c0000000000000000000000280000001e0000000000000000000000e80300002003000020454d"
        "4600000100980000000300000001000000000000000000000000000000e803000020030000fa000000c8000000000000"
        "00000000000000000090d00300400d03002b0000001800000002000000020000001e000000140000000e000000140000"
        "00000000000000000014000000",
        "\\jpegblip ffd8ffe000",
        "\\wbitmap0 00ff"};

    // Fonts 0 to 4, styles 10 and 11 and authors 0 to 3 match the tables of the document. Color 5
    // is one more than the color table has, so a missing color is met, too. "f" and "fs" stand
    // twice to come more often.
    static inline const std::vector<RandomWord> kCharacter =
        WordsOf("plain b i ul ulw uld uldash uldashd uldashdd ulldash ulwave ululdbwave ulth ulthd ulthdash "
                "ulthdashd ulthdashdd ulthldash ulhwave uldb ulc=0..4 ulnone strike striked shad outl embo impr "
                "revised revauth=0..3 revdttm=1..1999999999 deleted revauthdel=0..3 revdttmdel=1..1999999999 "
                "super sub nosupersub v caps scaps protect rtlch ltrch loch hich dbch fcs=0..1 af=0..3 "
                "afs=10..60 ab ai f=0..4 f=0..4 fs=8..72 fs=8..72 cf=0..5 cb=0..4 chcbpat=0..4 highlight=0..4 "
                "cs=10..11 lang=1030..1040 up=0..12 dn=0..12 updnprop=0..8001 expnd=-4..12 expndtw=-20..60 "
                "charscalex=50..200 chbrdr\\brdrs chbrdr\\brdrdot\\brdrw=5..60 uc=0..2 kerning=0..20 noproof");
    // The styles 0 to 4 and lists 1 to 4 are those of Styles and Lists. Spacing and its multiplier
    // also stand joined, as in "sl360\slmult1", since drawn apart they would seldom meet. As such
    // a joined word is a switch, Put may add a digit to its end and make \slmult10 of it.
    static inline const std::vector<RandomWord> kParagraph =
        WordsOf("ql qc qr qj qd li=-200..1500 lin=0..1500 ri=-200..1500 rin=0..1500 fi=-500..800 sb=0..400 "
                "sa=0..400 sbauto saauto sl=-500..900 sl=120..480 sl1000 sl360\\slmult1 sl200\\slmult1 "
                "slmult=0..1 keep keepn widctlpar nowidctlpar pagebb hyphpar nohyphpar contextualspace "
                "outlinelevel=0..9 rtlpar ltrpar s=0..4 ls=1..4 ls=1..4 ilvl=0..8 cbpat=0..4 cfpat=0..4 "
                "shading=0..10000 noline faroman level=1..3 absw=1000..4000 absh=-2000..2000 posx=0..4000 "
                "posnegx=-900..0 posxl posxi posxc posxr posxo posy=0..2000 posnegy=-900..0 phmrg phpg pvmrg "
                "pvpg dropcapli2\\dropcapt=1..2");
    // These entries bring their own backslash because some are empty: a backslash added by the
    // caller would be left alone there. Two of five are empty and give a plain tab.
    static constexpr const char* kTabKinds[] = {"", "", "\\tqc", "\\tqr", "\\tqdec"};
    // The empty entries give tabs without a leader, two out of eight.
    static constexpr const char* kTabLeaders[] = {"",         "",       "\\tldot", "\\tlmdot",
                                                  "\\tlhyph", "\\tlul", "\\tlth",  "\\tleq"};
    // The names in the tables of sides and in kBorders have no backslash, as Borders writes it
    // before each. "box" stands for all four sides at once, so it can meet a single side that was
    // set before or after it.
    static constexpr const char* kParagraphSides[] = {"brdrl", "brdrt", "brdrr", "brdrb", "brdrbtw", "box", "brdrbar"};
    static constexpr const char* kCellSides[] = {"clbrdrl", "clbrdrt", "clbrdrr", "clbrdrb", "cldglu"};
    static constexpr const char* kRowSides[] = {"trbrdrl", "trbrdrt", "trbrdrr", "trbrdrb", "trbrdrh", "trbrdrv"};
    static constexpr const char* kPageSides[] = {"pgbrdrl", "pgbrdrt", "pgbrdrr", "pgbrdrb"};
    // Some of these kinds, such as "brdrnone" and "brdrnil", draw nothing, yet a width and a color
    // may still follow them.
    static constexpr const char* kBorders[] = {
        "brdrs",        "brdrs",          "brdrhair",   "brdrth",      "brdrdb",       "brdrdot",    "brdrdash",
        "brdrdashsm",   "brdrdashd",      "brdrdashdd", "brdrnil",     "brdrnone",     "brdrtbl",    "brdrtriple",
        "brdrsh",       "brdrwavy",       "brdrwavydb", "brdremboss",  "brdrengrave",  "brdrinset",  "brdroutset",
        "brdrframe",    "brdrdashdotstr", "brdrtnthsg", "brdrthtnsg",  "brdrtnthtnsg", "brdrtnthmg", "brdrthtnmg",
        "brdrtnthtnmg", "brdrtnthlg",     "brdrthtnlg", "brdrtnthtnlg"};
    // "trpaddfl=3..3" is written with two equal ends so that it carries its number. As a bare word
    // it would be a switch and mostly stand without one. The style 13 is the table style that
    // Styles defines.
    static inline const std::vector<RandomWord> kRow =
        WordsOf("trgaph=0..200 trleft=-200..600 trrh=-600..900 trhdr trkeep rtlrow ltrrow trql trqc trqr "
                "trpaddl=0..300 trpaddt=0..300 trpaddr=0..300 trpaddb=0..300 trpaddfl=3..3 trautofit=0..1 "
                "tblind=0..500 tblindtype=3..3 trwWidth=500..9000 trftsWidth=1..3 irow=0..3 lastrow ts=13..13 "
                "trkeepfollow");
    // The words for merging are drawn for each cell on its own. A cell may thus continue a merge
    // that no cell before it has begun, or begin one that nobody continues.
    static inline const std::vector<RandomWord> kCell =
        WordsOf("clmgf clmrg clvmgf clvmrg clvertalt clvertalc clvertalb cltxbtlr cltxtbrl cltxtbrlv cltxlrtb "
                "clpadl=0..300 clpadt=0..300 clpadr=0..300 clpadb=0..300 clpadfl=3..3 clcbpat=0..4 clcfpat=0..4 "
                "clshdng=0..10000 clftsWidth=1..3 clwWidth=1..3000 clNoWrap");
    // In the long entry with "colno" only the last width varies. The words before it are fixed, as
    // the columns must be described in this order to belong together.
    static inline const std::vector<RandomWord> kSection =
        WordsOf("sbknone sbkpage sbkodd sbkeven sbkcol pgwsxn=5000..9000 pghsxn=5000..9000 marglsxn=300..1500 "
                "margrsxn=300..1500 margtsxn=300..1500 margbsxn=300..1500 headery=100..900 footery=100..900 "
                "lndscpsxn titlepg pgnstarts=1..30 pgnrestart pgncont pgndec pgnucrm pgnlcrm pgnucltr pgnlcltr "
                "cols=1..4 cols=2..3 colsx=0..900 linebetcol "
                "cols2\\colno1\\colw1500\\colsr300\\colno2\\colw=900..2500 binfsxn=1..9 binsxn=1..9 "
                "pgbrdropt=0..40 linemod=1..5 linex=0..300 linestarts=1..9 linerestart vertalc rtlsect "
                "sftnstart=1..9 sectunlocked facingp");
    static inline const std::vector<RandomWord> kDocument = WordsOf(
        "paperw=6000..12000 paperh=6000..12000 margl=300..1800 margr=300..1800 margt=300..1800 "
        "margb=300..1800 landscape pgnstart=1..20 htmautsp facingp facingp\\margmirror ftnstart=1..12 deftab=200..1500 "
        "widowctrl ansicpg=1250..1252 deflang=1031..1036 margmirror gutter=0..300 formprot viewbksp=0..1 "
        "ftnrestart aftnnlc hyphauto=0..1 hyphauto enddoc ftnnar noultrlspc viewkind=1..4 uc=1..1 hyphhotz=0..500");
    // Tabs and line breaks stand twice, as they are the most common. The backslash before a line
    // end is a paragraph mark in RTF; where Document changes the line ends, a '\r' comes between
    // the two.
    static constexpr const char* kSigns[] = {
        "\\tab",     "\\tab",     "\\line",   "\\line",   "\\page",      "\\column",    "\\emdash",
        "\\endash",  "\\bullet",  "\\lquote", "\\rquote", "\\ldblquote", "\\rdblquote", "\\emspace",
        "\\enspace", "\\qmspace", "\\zwj",    "\\zwnj",   "\\zwbo",      "\\zwnbo",     "\\ltrmark",
        "\\rtlmark", "\\\n",      "\\chpgn",  "\\chdate", "\\chtime",    "\\softline",  "\\sectnum"};
    static constexpr const char* kTexts[] = {" word",
                                             " a few more words",
                                             " Dear \\{Name\\}",
                                             " caf\\'e9",
                                             " \\u8364? 12,50",
                                             " 1.234,56",
                                             " co\\-ope\\-ra\\-tion",
                                             " no\\~break",
                                             " {\\uc0\\u228}nderung",
                                             " x",
                                             " C:\\\\folder",
                                             " \\'93quoted\\'94",
                                             " three  blanks ",
                                             " {\\uc2\\u246\\'f6!}l",
                                             " \\u1488?\\u1489?\\u1490? abc",
                                             " A longer text that needs several lines, since it goes on and on",
                                             " \\'cf\\'f0\\'e8"};
    // Used only when mHasAllLetters is set. Each entry begins with a blank or a brace, for the
    // same reason as above. 55357 and 56832 are the two halves of one character, D83D and DE00,
    // which together make 1F600, so a reader must join them across the '?' between.
    static constexpr const char* kOtherLetters[] = {" \\u26085?\\u26412? abc", " well\\_known", " \\u1575?\\u1604?",
                                                    " \\u55357?\\u56832?",     " \\'82\\'a0",   "{\\f5 \\'b7\\'1f a}",
                                                    " \\u3588?\\u3589?"};
    // Backslashes are doubled twice, once for C++ and once for RTF: four in the source are two in
    // the document, and the field then reads one, as in \l. The entry with a lower-case "page" and
    // a blank in front tests that neither matters to the way a name is found.
    static constexpr const char* kFields[] = {"PAGE",
                                              "NUMPAGES",
                                              "SECTIONPAGES",
                                              "HYPERLINK \"http://a.example/b?c=1&d=2\"",
                                              "HYPERLINK \\\\l \"mark\"",
                                              "HYPERLINK \"a.htm\" \\\\l \"mark\" \\\\o \"tip\"",
                                              "MERGEFIELD \"City\"",
                                              "MERGEFIELD Name \\\\* MERGEFORMAT",
                                              "DATE \\\\@ \"dd.MM.yyyy\"",
                                              " page \\\\* MERGEFORMAT",
                                              "MACROBUTTON Macro Click here",
                                              "FORMTEXT",
                                              "EQ \\\\o\\\\ad(\\\\s\\\\up 9(reading),word)",
                                              "TOC \\\\o",
                                              "=1+2",
                                              "REF mark"};
    // Stands between \field and its instruction. It is drawn apart from the instruction, so the
    // data of a form may come with a field that is no form at all.
    static constexpr const char* kFormFields[] = {"",
                                                  "",
                                                  "{\\*\\formfield{\\fftype1\\ffres1\\ffdefres0}}",
                                                  "{\\*\\formfield{\\fftype1\\ffres25\\ffdefres1}}",
                                                  "{\\*\\formfield{\\fftype1\\ffres0\\ffdefres1}}",
                                                  "{\\*\\datafield 0102}",
                                                  "\\fldlock"};
    // Groups that are read in a way of their own, or kept as they are.
    static constexpr const char* kGroups[] = {"{\\*\\bkmkstart mark}",
                                              "{\\*\\bkmkend mark}",
                                              "{\\xe index}",
                                              "{\\tc entry}",
                                              "{\\*\\atnid ab}{\\*\\atnauthor Ann}\\chatn{\\*\\annotation note}",
                                              "{\\*\\atrfstart 1}",
                                              "{\\*\\atrfend 1}",
                                              "{\\upr{old}{\\*\\ud new}}",
                                              "{\\*\\unknown\\b text}",
                                              "{\\unknown\\b text}",
                                              "{\\comment x}",
                                              "{\\*\\themedata 0102}",
                                              "{\\*\\moMath x}",
                                              "{\\object\\objemb\\objw500\\objh300{\\*\\objclass Package}{\\*\\objdata "
                                              "0105}{\\result{\\pict\\pngblip\\picwgoal"
                                              "400\\pichgoal300 89504e4700}}}",
                                              "{\\object{\\*\\objclass Chart}{\\*\\objdata 01}{\\result chart}}",
                                              "{\\*\\pn\\pnlvlblt\\pnf1{\\pntxtb\\'b7}}",
                                              "{\\pntext\\f2 1.\\tab}",
                                              "{\\listtext\\f1 a)\\tab}",
                                              "{\\*\\bkmkstart other}{\\*\\bkmkend other}"};
    // Written right after \pnlvlbody, and followed by \pnstart, whose backslash ends the word.
    static constexpr const char* kOldLists[] = {"\\pndec", "\\pnucrm", "\\pnlcrm", "\\pnucltr", "\\pnlcltr"};
    // The sizes wanted are here again, although Picture always writes them first. A second pair
    // may thus contradict the first, and through Put it may also be 0 or huge.
    static inline const std::vector<RandomWord> kPicture =
        WordsOf("picwgoal=100..2000 pichgoal=100..2000 picw=1..50 pich=1..50 piccropl=-100..100 "
                "piccropt=-100..100 piccropr=-100..100 piccropb=-100..100 picscalex=20..200 picscaley=20..200");
    // The second range of "shpwr" makes 1 to 3 more frequent than 4 and 5.
    static inline const std::vector<RandomWord> kShapePlace =
        WordsOf("shpbxpage shpbxmargin shpbxcolumn shpbypage shpbymargin shpbypara shpwr=1..5 shpwr=1..3 "
                "shpwrk=0..3 shpfblwtxt=0..1 shpz=0..5");
    // These are names of shape properties, not control words. ShapeContent takes the numbers
    // directly from the range, so a name without one would always get 0. Rotation counts 65536 to
    // a degree: 11796480 is half a turn, and the entry with equal ends is exactly 90 degrees,
    // which random numbers would hardly ever hit.
    static inline const std::vector<RandomWord> kShapeProperties =
        WordsOf("shapeType=0..203 shapeType=1..20 shapeType=32..38 shapeType=136..175 fPseudoInline=0..1 "
                "fillColor=0..16777215 fFilled=0..1 lineColor=0..16777215 lineWidth=0..90000 lineDashing=0..3 "
                "fLine=0..1 txflTextFlow=0..5 posh=0..5 posv=0..5 posrelh=0..3 posrelv=0..3 fBehindDocument=0..1 "
                "cropFromLeft=-9000..20000 cropFromTop=-9000..20000 cropFromRight=-9000..20000 "
                "cropFromBottom=-9000..20000 fFlipH=0..1 fFlipV=0..1 rotation=-11796480..11796480 "
                "rotation=5898240..5898240 lineStartArrowhead=0..2 lineEndArrowhead=0..2 anchorText=0..5 "
                "dxTextLeft=0..200000 dyTextTop=0..200000 dxTextRight=0..200000 dyTextBottom=0..200000 "
                "fUnknown=0..9");
    // The second number of pVerticies counts the points after it, so it must change with them. The
    // points lie within geoRight and geoBottom. The last entry has no pSegmentInfo, so a reader
    // has to make the outline from the points alone.
    static constexpr const char* kFreeShapes[] = {
        "{\\sp{\\sn geoRight}{\\sv 100}}{\\sp{\\sn geoBottom}{\\sv 200}}{\\sp{\\sn pVerticies}{\\sv "
        "8;4;(0,0);(100,0);(100,200);(30,90)}}{\\sp{\\sn pSegmentInfo}{\\sv 2;5;16384;3;24577;32768}}",
        "{\\sp{\\sn geoRight}{\\sv 90}}{\\sp{\\sn geoBottom}{\\sv 90}}{\\sp{\\sn pVerticies}{\\sv "
        "8;5;(0,0);(10,60);(90,70);(90,0);(50,50)}}{\\sp{\\sn pSegmentInfo}{\\sv 2;4;16384;8193;1;32768}}",
        "{\\sp{\\sn geoRight}{\\sv 90}}{\\sp{\\sn geoBottom}{\\sv 90}}{\\sp{\\sn pVerticies}{\\sv "
        "8;3;(0,0);(10,60);(90,70)}}"};
    // The red, green and blue parts of a color are separate words, so a document often gives only
    // some of them. OldShape draws from here both before and after the kind of the shape.
    static inline const std::vector<RandomWord> kOldShape =
        WordsOf("dobxpage dobxmargin dobypage dobymargin dodhgt=1..9 dpx=0..3000 dpy=0..3000 dplinew=0..90 "
                "dplinehollow dplinedash dplinedot dplinecor=0..255 dplinecog=0..255 dplinecob=0..255 "
                "dpfillbgcr=0..255 dpfillbgcg=0..255 dpfillbgcb=0..255 dpfillpat=0..1");
    // The count after \dppolycount must equal the number of \dpptx and \dppty pairs, three in both
    // entries. The size is not given here, as OldShape writes it after each kind.
    static constexpr const char* kOldShapes[] = {
        "\\dprect",
        "\\dpellipse",
        "\\dpline\\dpptx0\\dppty0\\dpptx900\\dppty500",
        "\\dppolyline\\dppolycount3\\dpptx0\\dppty0\\dpptx900\\dppty500\\dpptx300\\dppty700",
        "\\dppolygon\\dppolycount3\\dpptx0\\dppty0\\dpptx900\\dppty500\\dpptx300\\dppty700",
        "\\dptxbx{\\dptxbxtext\\pard boxed\\par}"};
    // Section writes the brace and the backslash before the name. Kinds for left, right and first
    // pages come whether or not the document has such pages, as \facingp and \titlepg are drawn
    // elsewhere.
    static constexpr const char* kHeaders[] = {"header", "headerr", "headerl", "headerf",
                                               "footer", "footerr", "footerl", "footerf"};
    // These tables differ between documents in what they hold, and in how they say it.
    static constexpr const char* kDocumentGroups[] = {
        "{\\info{\\title A title}{\\subject S}{\\author Ann}{\\keywords k}{\\company C}{\\category c}{\\doccomm d}}",
        "{\\*\\docvar{a}{b}}",
        "{\\*\\userprops{\\propname x}\\proptype30{\\staticval y}}",
        "\\viewbksp1{\\*\\background{\\shp{\\*\\shpinst{\\sp{\\sn fillColor}{\\sv 15790320}}}}}",
        "{\\*\\ftnsep\\chftnsep}{\\*\\ftnsepc\\chftnsepc}{\\*\\ftncn more}",
        "{\\*\\aftnsep\\chftnsep}{\\*\\aftnsepc\\chftnsepc}{\\*\\aftncn more}",
        "{\\*\\generator Program;}",
        "{\\*\\template x.dot}",
        "{\\*\\pnseclvl1\\pnucrm}",
        "{\\*\\revtbl{Unknown;}{Ann;}{Bob;}{Eve;}}",
        "{\\*\\revtbl{Unknown;}{Ann;}{Bob;}{Eve;}}"};
};
