#include "rtf/words.h"

#include <algorithm>
#include <span>
#include <unordered_map>

namespace client {

namespace {

constexpr std::string_view kCharacter[] = {
    "b",          "f",           "i",
    "g",          "v",           "dn",
    "fs",         "ul",          "up",
    "cf",         "cb",          "cs",
    "ab",         "af",          "uc",
    "ai",         "sub",         "uld",
    "ulw",        "fcs",         "acf",
    "adn",        "afs",         "aul",
    "gcw",        "ulc",         "aup",
    "caps",       "embo",        "impr",
    "outl",       "shad",        "uldb",
    "ulth",       "cchs",        "lang",
    "auld",       "aulw",        "loch",
    "hich",       "dbch",        "expnd",
    "scaps",      "super",       "rtlch",
    "ltrch",      "acaps",       "alang",
    "aoutl",      "ashad",       "cgrid",
    "ulthd",      "auldb",       "strike",
    "uldash",     "ulnone",      "ulwave",
    "aexpnd",     "accdot",      "langfe",
    "langnp",     "ascaps",      "deleted",
    "expndtw",    "kerning",     "uldashd",
    "astrike",    "accnone",     "gridtbl",
    "fittext",    "noproof",     "striked",
    "ulhwave",    "ulldash",     "insrsid",
    "protect",    "aulnone",     "animtext",
    "acccomma",   "langfenp",    "ulthdash",
    "charrsid",   "uldashdd",    "acccircle",
    "ulthldash",  "webhidden",   "ulthdashd",
    "charscalex", "ulthdashdd",  "ululdbwave",
    "nosupersub", "accunderdot", "nosectexpand",
};

// Usual lists of control words miss these, but without them text would lose its look.
constexpr std::string_view kMoreOfCharacters[] = {"chcbpat", "chcfpat", "chshdng", "highlight"};
constexpr std::string_view kMoreOfParagraphs[] = {"cbpat", "cfpat",  "contextualspace", "ilvl",
                                                  "ls",    "saauto", "sbauto",          "shading"};

constexpr std::string_view kParagraph[] = {
    "s",           "ql",           "qr",         "qj",          "qc",          "fi",          "li",
    "ri",          "sb",           "sa",         "sl",          "par",         "lin",         "spv",
    "rin",         "pard",         "keep",       "sbys",        "cufi",        "culi",        "itap",
    "curi",        "intbl",        "keepn",      "level",       "favar",       "noline",      "pagebb",
    "slmult",      "rtlpar",       "ltrpar",     "nowrap",      "faauto",      "aspnum",      "tlmdot",
    "fahang",      "hyphpar",      "overlay",    "faroman",     "nocwrap",     "nowwrap",     "fafixed",
    "dxfrtext",    "dfrmtxtx",     "facenter",   "aspalpha",    "dfrmtxty",    "widctlpar",   "indmirror",
    "wraptight",   "wraparound",   "nooverflow", "nowidctlpar", "adjustright", "wrapdefault", "wrapthrough",
    "subdocument", "outlinelevel",
};

constexpr std::string_view kRow[] = {
    "ts",           "trql",         "trqr",         "trqc",         "trrh",         "irow",           "trowd",
    "trhdr",        "trgaph",       "trleft",       "trkeep",       "rtlrow",       "ltrrow",         "taprtl",
    "trspdb",       "trspdl",       "trspdr",       "trspdt",       "trspob",       "trspol",         "trspor",
    "trspot",       "tblind",       "trpaddl",      "lastrow",      "nestrow",      "trpaddb",        "trpaddt",
    "trspdfb",      "trspdfl",      "trspdfr",      "trspdft",      "trpadob",      "trpadol",        "trpador",
    "trpadot",      "trspofb",      "trspofl",      "trspofr",      "trspoft",      "trpaddr",        "irowband",
    "trpaddfr",     "trwWidth",     "trpaddfb",     "trpaddft",     "trpadofb",     "trpadofl",       "trpadofr",
    "trpadoft",     "trpaddfl",     "trautofit",    "trwWidthB",    "trwWidthA",    "tbllkfont",      "trftsWidth",
    "tblindtype",   "tbllkcolor",   "trftsWidthB",  "trftsWidthA",  "tbllkborder",  "trkeepfollow",   "tbllkhdrrows",
    "tbllkshading", "tbllkbestfit", "tbllklastrow", "tbllkhdrcols", "tbllklastcol", "tbllknorowband", "tbllknocolband",
};

constexpr std::string_view kCell[] = {
    "cellx",          "clmgf",          "clmrg",           "tcelld",       "clvmgf",        "clpadt",
    "clpadr",         "clpadl",         "clpadb",          "clvmrg",       "clshdng",       "clcfpat",
    "clpadft",        "clpadfr",        "clpadfl",         "clpadfb",      "clcbpat",       "clbgvert",
    "cltxlrtb",       "cltxtbrl",       "clwWidth",        "clbghoriz",    "clbgdkhor",     "clbgbdiag",
    "clbgcross",      "clvertalt",      "clvertalc",       "clvertalb",    "clbgfdiag",     "clshdngraw",
    "clbgdkvert",     "clcfpatraw",     "clcbpatraw",      "clftsWidth",   "clhidemark",    "clbgdcross",
    "clshdrawnil",    "rawclbgvert",    "clbgdkfdiag",     "clbgdkbdiag",  "clbgdkcross",   "rawclbghoriz",
    "rawclbgcross",   "rawclbgdkhor",   "clbgdkdcross",    "rawclbgfdiag", "rawclbgdcross", "rawclbgdkvert",
    "rawclbgdkfdiag", "rawclbgdkcross", "rawclbgdkdcross",
};

constexpr std::string_view kSection[] = {
    "cols",     "colsx",    "sbkcol",   "sbkodd",   "pgwsxn",    "pghsxn",    "sbknone",
    "sbkpage",  "sbkeven",  "facingp",  "titlepg",  "headery",   "footery",   "pgncont",
    "marglsxn", "margrsxn", "margtsxn", "margbsxn", "lndscpsxn", "pgnstarts", "pgnrestart",
};

constexpr std::string_view kParagraphSide[] = {
    "box", "brdrt", "brdrb", "brdrl", "brdrr", "brdrbtw",
};

constexpr std::string_view kRowSide[] = {
    "trbrdrt", "trbrdrb", "trbrdrl", "trbrdrr", "trbrdrh", "trbrdrv",
};

constexpr std::string_view kCellSide[] = {
    "clbrdrt", "clbrdrb", "clbrdrl", "clbrdrr", "cldglu", "cldgll",
};

constexpr std::string_view kBorder[] = {
    "brsp",           "brdrw",          "brdrs",       "brdrcf",      "brdrsh",       "brdrdb",       "brdrth",
    "brdrtbl",        "brdrnil",        "brdrbar",     "brdrdot",     "brdrnone",     "brdrdash",     "brdrhair",
    "brdrwavy",       "brdrinset",      "brdrframe",   "brdrdashd",   "brdrdashsm",   "brdrdashdd",   "brdrtriple",
    "brdrtnthsg",     "brdrthtnmg",     "brdrtnthlg",  "brdrwavydb",  "brdroutset",   "brdrthtnsg",   "brdrtnthmg",
    "brdrthtnlg",     "brdremboss",     "brdrdashdot", "brdrengrave", "brdrtnthtnsg", "brdrtnthtnmg", "brdrtnthtnlg",
    "brdrdashdotdot", "brdrdashdotstr",
};

constexpr std::string_view kTab[] = {
    "tqr", "tqc", "tqdec", "tldot", "tlhyph", "tlul", "tlth", "tleq", "tx", "tb",
};

constexpr std::string_view kInline[] = {
    "tab",      "line",      "endash",  "emdash", "lquote", "rquote",  "ldblquote", "rdblquote", "bullet",
    "enspace",  "emspace",   "qmspace", "zwj",    "zwnj",   "ltrmark", "rtlmark",   "softline",  "column",
    "lbr",      "chpgn",     "sectnum", "chdate", "chdpl",  "chdpa",   "chtime",    "chftn",     "chatn",
    "chftnsep", "chftnsepc", "_",       "-",      "~",      "|",       ":",
};

std::unordered_map<std::string_view, RtfWordKind> MakeKinds()
{
    const struct
    {
        RtfWordKind kind;
        std::span<const std::string_view> words;
    } lists[] = {
        {RtfWordKind::Character, kCharacter},
        {RtfWordKind::Character, kMoreOfCharacters},
        {RtfWordKind::Paragraph, kParagraph},
        {RtfWordKind::Paragraph, kMoreOfParagraphs},
        {RtfWordKind::Row, kRow},
        {RtfWordKind::Cell, kCell},
        {RtfWordKind::Section, kSection},
        {RtfWordKind::ParagraphSide, kParagraphSide},
        {RtfWordKind::RowSide, kRowSide},
        {RtfWordKind::CellSide, kCellSide},
        {RtfWordKind::Border, kBorder},
        {RtfWordKind::Tab, kTab},
        {RtfWordKind::Inline, kInline},
    };
    std::unordered_map<std::string_view, RtfWordKind> kinds;
    for (const auto& [kind, words] : lists)
        for (const std::string_view word : words)
            kinds.emplace(word, kind);
    return kinds;
}

} // namespace

RtfWordKind GetRtfWordKind(std::string_view name)
{
    static const std::unordered_map<std::string_view, RtfWordKind> kKinds = MakeKinds();
    const auto found = kKinds.find(name);
    return found == kKinds.end() ? RtfWordKind::Other : found->second;
}

char16_t GetRtfCharacter(std::string_view name)
{
    static constexpr struct
    {
        std::string_view name;
        char16_t character;
    } kCharacters[] = {
        {"tab", u'\t'},      {"line", u'\n'},       {"emdash", 0x2014},    {"endash", 0x2013}, {"lquote", 0x2018},
        {"rquote", 0x2019},  {"ldblquote", 0x201C}, {"rdblquote", 0x201D}, {"bullet", 0x2022}, {"enspace", 0x2002},
        {"emspace", 0x2003}, {"qmspace", 0x2005},   {"zwj", 0x200D},       {"zwnj", 0x200C},   {"ltrmark", 0x200E},
        {"rtlmark", 0x200F}, {"_", 0x2011},         {"-", 0x00AD},         {"~", 0x00A0},
    };
    const auto found = std::ranges::find(kCharacters, name, [](const auto& entry) { return entry.name; });
    return found == std::end(kCharacters) ? u'\0' : found->character;
}

bool IsRtfReference(std::string_view name, RtfReference kind)
{
    static constexpr std::string_view kColours[] = {"clcfpat", "clcbpat", "pncf",    "brdrcf",  "cfpat", "cbpat",
                                                    "cf",      "cb",      "chcfpat", "chcbpat", "acf",   "highlight"};
    static constexpr std::string_view kStyles[] = {"s", "cs", "ds"};
    static constexpr std::string_view kFonts[] = {"f", "af", "pnf"};
    static constexpr std::string_view kLists[] = {"ls"};
    static constexpr std::span<const std::string_view> kReferences[] = {kColours, kStyles, kFonts, kLists};
    return std::ranges::count(kReferences[static_cast<size_t>(kind)], name) > 0;
}

} // namespace client
