#include "platform/draw/font_files.h"

#include "platform/draw/text.h"
#include "platform/system/letters.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <array>
#include <cstdio>
#include <string>
#include <utility>

namespace platform {

namespace {

struct FaceName
{
    const char16_t* name;
    FontFamily family;
};

// All other faces become Sans, too, but are not known by name.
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

const FaceName* FindFace(std::u16string_view face)
{
    for (const FaceName& known : kFaces)
        if (EqualNoCase(face, known.name))
            return &known;
    return nullptr;
}

constexpr const char* kFolders[] = {"/usr/share/fonts/truetype/liberation2/", "/usr/share/fonts/truetype/liberation/"};
constexpr const char* kFamilies[] = {"LiberationSans-", "LiberationSerif-", "LiberationMono-"};
constexpr const char* kStyles[] = {"Regular", "Bold", "Italic", "BoldItalic"};

std::mutex lock;

FT_Face Open(int number)
{
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    for (const char* folder : kFolders) {
        const std::string file = std::string(folder) + kFamilies[number / 4] + kStyles[number % 4] + ".ttf";
        FT_Face face = nullptr;
        if (library && FT_New_Face(library, file.c_str(), 0, &face) == 0)
            return face;
    }
    static bool told = false;
    if (!std::exchange(told, true))
        std::fprintf(stderr, "No fonts: install the package fonts-liberation2. Texts appear as empty cells.\n");
    return nullptr;
}

} // namespace

FontFamily FamilyOf(std::u16string_view face)
{
    const FaceName* known = FindFace(face);
    return known ? known->family : SansFamily;
}

bool IsKnownFace(std::u16string_view face)
{
    return FindFace(face) != nullptr;
}

std::unique_lock<std::mutex> LockFontFiles()
{
    return std::unique_lock(lock);
}

FT_Face OpenFontFile(int number)
{
    static std::array<FT_Face, 12> faces;
    static std::array<bool, 12> tried;
    if (!std::exchange(tried[number], true))
        faces[number] = Open(number);
    return faces[number];
}

std::vector<std::u16string> FontFaces()
{
    return {u"Arial", u"Consolas", u"Courier New", u"Tahoma", u"Times New Roman", u"Verdana"};
}

} // namespace platform
