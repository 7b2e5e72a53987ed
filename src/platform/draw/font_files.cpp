/*
 * Turns the name of a face into a family number, and that number together with a style into an
 * open FreeType face. Numbers below InstalledFamilies stand for the three Liberation families,
 * higher ones for positions in the sorted list of installed names. FontFileNumber packs family and
 * style into one number, which the opening functions take apart again with / 4 and % 4 or single
 * bits. Files are opened at the first request and then kept. That store has no guard of its own,
 * so callers hold the lock from LockFontFiles, while FamilyOf protects its remembered answers with
 * a separate mutex.
 */
#include "platform/draw/font_files.h"

#include "platform/draw/text.h"
#include "platform/system/code_pages.h"
#include "platform/system/letters.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H

#include <cstdio>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace platform {

namespace {

struct FaceName
{
    const char16_t* name;
    FontFamily family;
};

constexpr FaceName kFaces[] = {
    {u"Arial", SansFamily},
    {u"MS Sans Serif", SansFamily},
    {u"Tahoma", SansFamily},
    {u"Verdana", SansFamily},
    {u"Liberation Sans", SansFamily},
    {u"Times New Roman", SerifFamily},
    {u"Liberation Serif", SerifFamily},
    {u"Courier New", MonoFamily},
    {u"Consolas", MonoFamily},
    {u"Liberation Mono", MonoFamily},
};

// Compares without regard to case and returns null for a name that isn't in the table. Without a
// second argument it searches the usual faces.
const FaceName* FindFace(std::u16string_view face, std::span<const FaceName> faces = kFaces)
{
    for (const FaceName& known : faces)
        if (EqualNoCase(face, known.name))
            return &known;
    return nullptr;
}

// Faces whose kind fontconfig's rules don't know.
constexpr FaceName kUnlisted[] = {
    {u"Baskerville Old Face", SerifFamily},
    {u"Bodoni MT", SerifFamily},
    {u"Book Antiqua", SerifFamily},
    {u"Bookman Old Style", SerifFamily},
    {u"Century", SerifFamily},
    {u"Century Schoolbook", SerifFamily},
    {u"Constantia", SerifFamily},
    {u"Goudy Old Style", SerifFamily},
    {u"Perpetua", SerifFamily},
    {u"Rockwell", SerifFamily},
    {u"Sylfaen", SerifFamily},
    {u"Fixedsys", MonoFamily},
    {u"Letter Gothic", MonoFamily},
    {u"Lucida Console", MonoFamily},
    {u"Monaco", MonoFamily},
    {u"Terminal", MonoFamily},
};

// The letters of both fonts in a pair have the same widths and heights.
constexpr std::pair<const char16_t*, const char16_t*> kStandIns[] = {
    {u"Calibri", u"Carlito"},
    {u"Cambria", u"Caladea"},
    {u"Arial Narrow", u"Liberation Sans Narrow"},
};

constexpr const char* kFolders[] = {"/usr/share/fonts/truetype/liberation2/", "/usr/share/fonts/truetype/liberation/"};
// This list and kFiles are indexed by FontFamily, so their order must follow the enumeration.
constexpr const char* kFamilies[] = {"Liberation Sans", "Liberation Serif", "Liberation Mono"};
constexpr const char* kFiles[] = {"LiberationSans-", "LiberationSerif-", "LiberationMono-"};
// Indexed by number % 4, where 1 adds bold and 2 adds italic, so 3 is BoldItalic.
constexpr const char* kStyles[] = {"Regular", "Bold", "Italic", "BoldItalic"};

// Only LockFontFiles takes this; the functions that open files rely on their caller for it.
std::mutex lock;

// --- Fonts of the machine -------------------------------------------------------------------------------------------

struct PatternOwner
{
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
};
using Pattern = std::unique_ptr<FcPattern, PatternOwner>;

Pattern MakePattern(const std::string& family)
{
    Pattern pattern(FcPatternCreate());
    FcPatternAddString(pattern.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(family.c_str()));
    FcPatternAddBool(pattern.get(), FC_SCALABLE, FcTrue);
    return pattern;
}

// The names of all installed scalable fonts, sorted.
const std::vector<std::string>& InstalledNames()
{
    // Built once and never destroyed or changed. Family numbers are positions in this list, and
    // FamilyName hands out pointers into it, so both stay valid until the program ends. Fonts
    // installed meanwhile are not noticed.
    static const auto& names = *new std::vector<std::string>([] {
        std::set<std::string> found;
        const Pattern all(FcPatternCreate());
        FcPatternAddBool(all.get(), FC_SCALABLE, FcTrue);
        FcObjectSet* const wanted = FcObjectSetBuild(FC_FAMILY, nullptr);
        FcFontSet* const fonts = FcFontList(nullptr, all.get(), wanted);
        for (int font = 0; fonts && font < fonts->nfont; ++font) {
            FcChar8* name = nullptr;
            // One font can carry several family names, and each becomes an entry. The set drops
            // duplicates and sorts.
            for (int i = 0; FcPatternGetString(fonts->fonts[font], FC_FAMILY, i, &name) == FcResultMatch; ++i)
                found.insert(reinterpret_cast<const char*>(name));
        }
        if (fonts)
            FcFontSetDestroy(fonts);
        FcObjectSetDestroy(wanted);
        return std::vector(found.begin(), found.end());
    }());
    return names;
}

std::optional<int> FindInstalled(std::u16string_view face)
{
    const std::vector<std::string>& names = InstalledNames();
    // The name at position 5 gets family 3 + 5 = 8.
    for (size_t i = 0; i < names.size(); ++i)
        if (EqualNoCase(face, WideFromUtf8(names[i])))
            return InstalledFamilies + static_cast<int>(i);
    return std::nullopt;
}

// Fontconfig's rules say whether the letters of a face have serifs, or all the same width.
FontFamily FaceFamily(std::u16string_view face)
{
    if (const FaceName* unlisted = FindFace(face, kUnlisted))
        return unlisted->family;
    const Pattern pattern = MakePattern(Utf8FromWide(face));
    // Adds the families that the configuration's rules name for this face. The loop reads them in
    // order, and the first one that tells the kind decides: if "Courier New" comes before any
    // other telling name, the answer is MonoFamily.
    FcConfigSubstitute(nullptr, pattern.get(), FcMatchPattern);
    FcChar8* name = nullptr;
    for (int i = 0; FcPatternGetString(pattern.get(), FC_FAMILY, i, &name) == FcResultMatch; ++i) {
        const std::string_view kind = reinterpret_cast<const char*>(name);
        if (const FaceName* usual = FindFace(WideFromUtf8(kind))) // a face with letters of the same widths
            return usual->family;
        if (kind == "serif")
            return SerifFamily;
        if (kind == "monospace")
            return MonoFamily;
        // Later entries are weaker choices, so a "serif" behind this one must not count.
        if (kind == "sans-serif")
            break;
    }
    return SansFamily;
}

int FindFamily(std::u16string_view face)
{
    if (const std::optional<int> own = FindInstalled(face))
        return *own;
    for (const auto& [name, standIn] : kStandIns)
        if (EqualNoCase(face, name))
            if (const std::optional<int> installed = FindInstalled(standIn))
                return *installed;
    return FaceFamily(face);
}

// --- Files ----------------------------------------------------------------------------------------------------------

struct FontFile
{
    FT_Face face = nullptr;
    // Tells a file that failed to open from one not yet requested, as face is null for both.
    bool isTried = false;
    bool needsEmboldening = false;
};

FT_Library FreeType()
{
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

// Number 7 is family 1, style 3, and so LiberationSerif-BoldItalic.ttf. The first folder that has
// a readable file wins.
FT_Face OpenUsual(int number)
{
    for (const char* folder : kFolders) {
        const std::string file = std::string(folder) + kFiles[number / 4] + kStyles[number % 4] + ".ttf";
        FT_Face face = nullptr;
        if (FreeType() && FT_New_Face(FreeType(), file.c_str(), 0, &face) == 0)
            return face;
    }
    // Shared by all numbers, so several missing files still give a single message.
    static bool told = false;
    if (!std::exchange(told, true))
        std::fprintf(stderr, "No fonts: install the package fonts-liberation2. Texts appear as empty cells.\n");
    return nullptr;
}

void OpenInstalled(int number, FontFile& font)
{
    const Pattern wanted = MakePattern(FamilyName(number / 4));
    FcPatternAddInteger(wanted.get(), FC_WEIGHT, number & 1 ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
    FcPatternAddInteger(wanted.get(), FC_SLANT, number & 2 ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    // Fontconfig expects both substitutions, in this order, before a match.
    FcDefaultSubstitute(wanted.get());
    FcResult result{};
    const Pattern found(FcFontMatch(nullptr, wanted.get(), &result));
    FcChar8* file = nullptr;
    int index = 0;
    // The string belongs to the pattern found, which must live until the face is open.
    if (!found || FcPatternGetString(found.get(), FC_FILE, 0, &file) != FcResultMatch)
        return;
    // A collection holds several faces in one file; the index picks one and stays 0 if none is
    // given.
    FcPatternGetInteger(found.get(), FC_INDEX, 0, &index);
    if (FT_New_Face(FreeType(), reinterpret_cast<const char*>(file), index, &font.face) != 0)
        return;
    // Set by fontconfig's rules when bold letters were wanted but the match has none.
    FcBool isBolder = FcFalse;
    FcPatternGetBool(found.get(), FC_EMBOLDEN, 0, &isBolder);
    font.needsEmboldening = isBolder;
    FcMatrix* slant = nullptr;
    if (FcPatternGetMatrix(found.get(), FC_MATRIX, 0, &slant) == FcResultMatch) {
        // FreeType counts in 1/65536, so a slant of 0.2 becomes 13107.
        const auto Fixed = [](double value) { return static_cast<FT_Fixed>(value * 0x10000); };
        FT_Matrix matrix = {Fixed(slant->xx), Fixed(slant->xy), Fixed(slant->yx), Fixed(slant->yy)};
        // The face keeps the matrix and applies it to glyphs loaded later, which slants upright
        // letters where no italic file exists.
        FT_Set_Transform(font.face, &matrix, nullptr);
    }
}

FontFile& FindFile(int number)
{
    static auto& files = *new std::map<int, FontFile>;
    // Creates an empty entry for a new number. References into a map survive later insertions, so
    // returning one is sound.
    FontFile& file = files[number];
    // Marked before the attempt, so a failure is remembered too and not repeated at every text.
    if (std::exchange(file.isTried, true))
        return file;
    if (number / 4 >= InstalledFamilies)
        OpenInstalled(number, file);
    else
        file.face = OpenUsual(number);
    return file;
}

} // namespace

int FamilyOf(std::u16string_view face)
{
    // When this many names are remembered, all are dropped and looked up anew, which bounds the
    // memory without changing an answer.
    constexpr size_t kMostKnown = 1000;
    if (const FaceName* usual = FindFace(face))
        return usual->family;
    static std::mutex& guard = *new std::mutex;
    static auto& known = *new std::map<std::u16string, int, std::less<>>;
    // Held during the lookup as well, so two threads never search for or insert a name at once.
    const std::scoped_lock own(guard);
    if (const auto found = known.find(face); found != known.end())
        return found->second;
    if (known.size() >= kMostKnown)
        known.clear();
    // An empty name is Sans without asking fontconfig.
    return known.emplace(face, face.empty() ? SansFamily : FindFamily(face)).first->second;
}

const char* FamilyName(int family)
{
    return family < InstalledFamilies ? kFamilies[family]
                                      : InstalledNames()[static_cast<size_t>(family - InstalledFamilies)].c_str();
}

bool IsKnownFace(std::u16string_view face)
{
    return FindFace(face) || FindInstalled(face);
}

// The caller owns the lock until the result is destroyed. The mutex is not recursive, so a thread
// that holds it must not ask again.
std::unique_lock<std::mutex> LockFontFiles()
{
    return std::unique_lock(lock);
}

FT_Face OpenFontFile(int number)
{
    return FindFile(number).face;
}

// Opens the file if that hasn't happened yet, so it needs the lock just as OpenFontFile does. The
// answer for a Liberation family is false.
bool NeedsEmboldening(int number)
{
    return FindFile(number).needsEmboldening;
}

std::vector<std::u16string> FontFaces()
{
    // These are offered even where they are not installed, because FamilyOf answers them with
    // Liberation fonts. The set merges them with installed fonts of exactly the same name.
    std::set<std::u16string> faces = {u"Arial", u"Consolas", u"Courier New", u"Tahoma", u"Times New Roman", u"Verdana"};
    for (const std::string& name : InstalledNames())
        faces.insert(WideFromUtf8(name));
    return {faces.begin(), faces.end()};
}

} // namespace platform
