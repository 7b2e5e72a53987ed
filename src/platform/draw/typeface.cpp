/*
 * Turns a LOGFONT into a shared typeface and finds the widths and pictures of its characters on
 * demand. The font is reduced to a key, under which equal typefaces are looked up, and the
 * constructor scales the font's design units to pixels. Widths are made in pages of 256 characters
 * and pictures one by one; both are published through atomics, so that later readers need no lock.
 * A negative width marks characters that depend on others, and a text with one of them is measured
 * through ShapedText instead. FreeType is used only while the lock of the font files is held.
 */
#include "platform/draw/typeface.h"

#include "platform/draw/characters.h"
#include "platform/draw/font_files.h"
#include "platform/draw/shaped_text.h"
#include "platform/draw/text.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H
#include FT_SYNTHESIS_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <cmath>
#include <mutex>
#include <numbers>

namespace platform {

namespace {

// Heights and widths are cut to this before they are multiplied by design units, which keeps the
// products within an int.
constexpr int kLargestSize = 1024;
constexpr int kLargestKept = 256; // pixels; larger typefaces are freed together with their fonts
constexpr int kDefaultSize = 12;
constexpr int kHeaviestRegular = 550;
constexpr int kCellWidth = 8;
constexpr int kCellAscent = 13;
constexpr int kCellHeight = 16;

// Rounds up so that lines have room for whole letters: 1854 units at size 12 with 2048 units per
// em are 10.86 pixels and become 11.
int RoundedUp(int64_t units, int size, int unitsPerEm)
{
    return static_cast<int>((units * size + unitsPerEm - 1) / unitsPerEm);
}

// Rounds to the nearest pixel, halves upwards: 1024 units at size 13 with 2048 units per em are
// 6.5 pixels and become 7.
int ScaledUnits(int64_t units, int size, int unitsPerEm)
{
    return static_cast<int>((units * size + unitsPerEm / 2) / unitsPerEm);
}

// Measures in the font's own units.
struct Design
{
    // These values remain when no font file can be opened, so that texts can still be measured.
    int ascent = 1854;
    int descent = 434;
    int unitsPerEm = 2048;
    int letterWidth = 1024;
};

// Unscaled advances are in design units and do not depend on the pixel size that was last set on
// the face.
int AdvanceOf(FT_Face face, FT_ULong character)
{
    FT_Fixed advance = 0;
    FT_Get_Advance(face, FT_Get_Char_Index(face, character), FT_LOAD_NO_SCALE, &advance);
    return static_cast<int>(advance);
}

Design DesignOf(FT_Face face)
{
    Design design;
    if (!face)
        return design;
    design.unitsPerEm = face->units_per_EM;
    // The Windows measures come first where the font has them; the general ones are the fallback.
    if (const auto* metrics = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2))) {
        design.ascent = metrics->usWinAscent;
        design.descent = metrics->usWinDescent;
    } else {
        design.ascent = face->ascender;
        // FreeType counts the descender upwards from the baseline, so it is usually negative
        // there.
        design.descent = -face->descender;
    }
    // FontKey divides by this width, so it must not be 0.
    design.letterWidth = std::max(AdvanceOf(face, 'x'), 1);
    return design;
}

// The largest size whose lines fit into a cell of that height.
int SizeForCell(int height, const Design& design)
{
    // Starts just above the unrounded answer and steps down until both rounded parts fit. With the
    // default measures and a height of 16 it starts at 15, which needs 14 + 4 rows, and ends at
    // 14, which needs 13 + 3.
    int size = std::max(height * design.unitsPerEm / (design.ascent + design.descent) + 1, 1);
    while (size > 1 &&
           RoundedUp(design.ascent, size, design.unitsPerEm) + RoundedUp(design.descent, size, design.unitsPerEm) >
               height)
        --size;
    return size;
}

std::u16string_view FaceOf(const LOGFONT& font)
{
    // A name that fills the whole array has no terminating zero; find then returns npos and the
    // whole array is the name.
    const std::u16string_view all(font.lfFaceName, std::size(font.lfFaceName));
    return all.substr(0, all.find(u'\0'));
}

// Fonts that come to the same key share one typeface, so whatever changes measures or pictures has
// to be part of it.
Typeface::Key FontKey(const LOGFONT& font)
{
    Typeface::Key key;
    key.file = FontFileNumber(FamilyOf(FaceOf(font)), font.lfWeight > kHeaviestRegular, font.lfItalic);
    // Clamping comes first because the smallest int could not be negated below.
    const int height = std::clamp(font.lfHeight, -kLargestSize, kLargestSize);
    const auto lock = LockFontFiles();
    const Design design = DesignOf(OpenFontFile(key.file));
    // Below zero is the size of the letters, above it that of a whole line.
    key.size = height > 0 ? SizeForCell(height, design) : -height;
    if (height == 0)
        key.size = kDefaultSize;
    // Finds the em width at which the letter x gets the wanted width: 8 pixels with 1024 of 2048
    // units give 16. The inner clamp comes before abs, which has no result for the smallest int.
    if (font.lfWidth)
        key.stretch = std::clamp(std::abs(std::clamp(font.lfWidth, -kLargestSize, kLargestSize)) * design.unitsPerEm /
                                     design.letterWidth,
                                 1, kLargestSize);
    // Drops full turns and keeps the sign: 3650 becomes 50, and -900 stays.
    key.escapement = font.lfEscapement % 3600;
    return key;
}

} // namespace

std::shared_ptr<const Typeface> Typeface::For(const LOGFONT& font)
{
    constexpr size_t kKept = 256;
    // The lock and the list are never destroyed, so typefaces can still be requested while the
    // program ends.
    static std::mutex& lock = *new std::mutex;
    static auto& all = *new std::vector<std::pair<Key, std::shared_ptr<const Typeface>>>;
    const Key key = FontKey(font);
    const std::scoped_lock guard(lock);
    for (const auto& [known, typeface] : all)
        if (known == key)
            return typeface;
    // The constructor takes the lock of the font files while the list is locked. Calling this
    // function with the font files locked would reverse that order and could deadlock.
    auto made = std::make_shared<const Typeface>(key);
    if (key.size > kLargestKept || key.stretch > kLargestKept)
        return made;
    // A count of 1 means that only the list holds the typeface. It cannot rise meanwhile, because
    // copies are taken from the list under this lock. If all are in use, none is dropped and the
    // list grows beyond its limit.
    if (all.size() >= kKept)
        std::erase_if(all, [](const auto& entry) { return entry.second.use_count() == 1; });
    all.emplace_back(key, made);
    return made;
}

Typeface::Typeface(const Key& key)
    : mKey(key)
{
    // The cells need no font file: 13 rows above the baseline and 3 below it make 16. Leading and
    // line thickness keep their initial values.
    if (key.cells) {
        mAscent = kCellAscent;
        mDescent = kCellHeight - kCellAscent;
        mAverageWidth = mMaximumWidth = kCellWidth;
        mUnderlineTop = 1;
        mStrikeOutTop = -4;
        return;
    }
    const auto lock = LockFontFiles();
    const FT_Face face = OpenFontFile(key.file);
    const Design design = DesignOf(face);
    // Heights are scaled by the size and widths by this, so a stretched font changes only
    // sideways.
    const int across = key.stretch ? key.stretch : key.size;
    mAscent = RoundedUp(design.ascent, key.size, design.unitsPerEm);
    mDescent = RoundedUp(design.descent, key.size, design.unitsPerEm);
    // Leading is what the face's line height has beyond ascent and descent: 2355 units against
    // 1854 + 434 leave 67, which is one pixel at size 16. Fonts with less get 0.
    if (face)
        mLeading = ScaledUnits(std::max(face->height - design.ascent - design.descent, 0), key.size, design.unitsPerEm);
    mAverageWidth = ScaledUnits(design.letterWidth, across, design.unitsPerEm);
    mMaximumWidth = face ? ScaledUnits(face->max_advance_width, across, design.unitsPerEm) : mAverageWidth;
    // Whole-number division keeps lines one pixel thick up to size 27; size 28 gets two.
    mLineThickness = std::max(key.size / 14, 1);
    mUnderlineTop = std::max(key.size / 10, 1);
    // Negative values lie above the baseline. Half the thickness is taken off to centre the line:
    // size 28 gives -7 - 1 = -8 for a line of two pixels.
    mStrikeOutTop = -ScaledUnits(530, key.size, 2048) - mLineThickness / 2;
}

Typeface::~Typeface()
{
    // Pages own their pictures through plain pointers, so the pictures are deleted before the
    // page. Nobody else may use the typeface any more, which is why relaxed loads are enough.
    for (const auto& entry : mPages) {
        const Page* page = entry.load(std::memory_order_relaxed);
        if (!page)
            continue;
        for (const auto& glyph : page->glyphs)
            delete glyph.load(std::memory_order_relaxed);
        delete page;
    }
}

bool Typeface::IsFixedPitch() const
{
    // This relies on FontFileNumber giving each family four consecutive numbers.
    if (mKey.cells || mKey.file / 4 == MonoFamily)
        return true;
    const auto lock = LockFontFiles();
    const FT_Face face = OpenFontFile(mKey.file);
    return face && FT_IS_FIXED_WIDTH(face);
}

namespace {

// Control characters, marks of direction and joining: they take no room.
bool IsInvisible(int character)
{
    // The tab is left out because MakePage gives it the width of a blank.
    return (character < 0x20 && character != '\t') || (character >= 0x200B && character <= 0x200F) ||
           (character >= 0x2028 && character <= 0x202E) || character == 0x2060 || character == 0xFEFF;
}

// Marks that stand on other letters, scripts that run to the left, halves of characters.
bool DependsOnOthers(int character)
{
    // Both ends of a range belong to it. The last one stops before 0xFEFF, which IsInvisible
    // covers.
    constexpr std::pair<int, int> kRanges[] = {{0x300, 0x36F},   {0x483, 0x489},   {0x590, 0x8FF},   {0x1AB0, 0x1AFF},
                                               {0x1DC0, 0x1DFF}, {0x20D0, 0x20FF}, {0xD800, 0xDFFF}, {0xFB1D, 0xFDFF},
                                               {0xFE00, 0xFE2F}, {0xFE70, 0xFEFE}};
    return std::any_of(std::begin(kRanges), std::end(kRanges),
                       [&](const auto& range) { return character >= range.first && character <= range.second; });
}

} // namespace

// --- Whole texts ----------------------------------------------------------------------------------------------------

std::shared_ptr<const ShapedText> Typeface::Shape(std::u16string_view text) const
{
    // One character that depends on others is enough to have the whole text shaped. PlainWidth
    // tests the same mark, so both agree on which texts are plain.
    const bool isPlain =
        std::none_of(text.begin(), text.end(), [this](char16_t character) { return OwnWidth(character) < 0; });
    return isPlain ? nullptr : ShapedText::For(mKey, text);
}

int Typeface::ShapedWidth(std::u16string_view text) const
{
    return ShapedText::For(mKey, text)->Width();
}

size_t Typeface::Fitting(std::u16string_view text, int width) const
{
    const std::shared_ptr<const ShapedText> shaped = Shape(text);
    int x = 0;
    // A character that ends exactly at the width still fits: with characters of 8 pixels, a width
    // of 16 holds two, and so does 20.
    for (size_t i = 0; i < text.size(); ++i) {
        x += shaped ? shaped->Places()[i].width : OwnWidth(text[i]);
        if (x > width)
            return i;
    }
    return text.size();
}

int Typeface::CaretAt(std::u16string_view text, size_t place) const
{
    // An empty text has no places, so it must not reach back() below.
    const std::shared_ptr<const ShapedText> shaped = text.empty() ? nullptr : Shape(text);
    if (!shaped)
        return Width(text.substr(0, place));
    return place < text.size() ? shaped->Places()[place].Begin() : shaped->Places().back().End();
}

size_t Typeface::PlaceAt(std::u16string_view text, int x) const
{
    const std::shared_ptr<const ShapedText> shaped = text.empty() ? nullptr : Shape(text);
    if (!shaped) {
        int left = 0;
        for (size_t i = 0; i < text.size(); ++i) {
            const int width = OwnWidth(text[i]);
            // The middle of a character decides: at a width of 8, x = 3 gives the place before it
            // and x = 4 the place after it.
            if (x < left + (width + 1) / 2)
                return i;
            left += width;
        }
        return text.size();
    }
    // Carets need not move to the right in the order of the text, so every one is compared. At
    // equal distances the earlier place wins.
    size_t nearest = 0;
    int distance = std::abs(x - shaped->Places()[0].Begin());
    for (size_t place = NextCharacter(text, 0);; place = NextCharacter(text, place)) {
        const int caret = place < text.size() ? shaped->Places()[place].Begin() : shaped->Places().back().End();
        if (std::abs(x - caret) < distance) {
            distance = std::abs(x - caret);
            nearest = place;
        }
        // Tested after the comparison, so that the caret at the end of the text takes part too.
        if (place >= text.size())
            return nearest;
    }
}

std::vector<std::pair<int, int>> Typeface::Covered(std::u16string_view text, size_t from, size_t to) const
{
    if (from >= to)
        return {};
    const std::shared_ptr<const ShapedText> shaped = Shape(text);
    if (!shaped) {
        const int left = Width(text.substr(0, from));
        return {{left, left + Width(text.substr(from, to - from))}};
    }
    // Neighbours are joined on either side. Edges 0-8 and 8-16 become 0-16; a following 40-48
    // begins a new pair, which 32-40 then extends to 32-48. `to` must not exceed the length of the
    // text.
    std::vector<std::pair<int, int>> covered;
    for (size_t i = from; i < to; ++i) {
        const ShapedText::Place& place = shaped->Places()[i];
        if (!covered.empty() && covered.back().second == place.left)
            covered.back().second += place.width;
        else if (!covered.empty() && covered.back().first == place.left + place.width)
            covered.back().first = place.left;
        else
            covered.push_back({place.left, place.left + place.width});
    }
    return covered;
}

// Finds the widths of 256 characters at once.
const Typeface::Page* Typeface::MakePage(int number) const
{
    const auto lock = LockFontFiles();
    // Another thread may have made the page while this one waited for the lock. Replacing it would
    // leak it, and others may already be reading it.
    if (const Page* page = mPages[number].load(std::memory_order_acquire))
        return page;
    const FT_Face face = OpenFontFile(mKey.file);
    const int across = mKey.stretch ? mKey.stretch : mKey.size;
    Page* page = new Page;
    for (int i = 0; i < 256; ++i) {
        const int character = number * 256 + i;
        // The width stays 0.
        if (IsInvisible(character))
            continue;
        // Some fonts have no blank that keeps words together.
        const int shown = character == '\t' || character == 0xA0 ? ' ' : character;
        // The cells are tested first, so the typeface for tests never needs shaping. Characters
        // that the font lacks are left to ShapedText, like those that depend on others.
        if (mKey.cells)
            page->widths[i] = kCellWidth;
        else if (DependsOnOthers(character) || (face && character != '\t' && !FT_Get_Char_Index(face, shown)))
            page->widths[i] = kNeedsShaping;
        else if (face)
            page->widths[i] = static_cast<int16_t>(ScaledUnits(AdvanceOf(face, shown), across, face->units_per_EM));
        else
            page->widths[i] = static_cast<int16_t>(mAverageWidth);
    }
    // Stored only when all widths are filled in, because readers use the page without the lock.
    mPages[number].store(page, std::memory_order_release);
    return page;
}

const Glyph* Typeface::MakeGlyph(char16_t character) const
{
    // OwnWidth also makes the page if necessary, so the load below cannot return null.
    if (character == 0xA0 || IsInvisible(character) || OwnWidth(character) < 0)
        return nullptr;
    const auto lock = LockFontFiles();
    std::atomic<const Glyph*>& place = mPages[character >> 8].load(std::memory_order_acquire)->glyphs[character & 0xFF];
    if (const Glyph* glyph = place.load(std::memory_order_acquire))
        return glyph;
    // An empty picture is kept even if loading fails, so the attempt is not repeated for every
    // drawing.
    auto glyph = std::make_unique<Glyph>();
    const FT_Face face = OpenFontFile(mKey.file);
    // Light hinting moves edges to whole rows, which makes upright letters sharp without changing their widths.
    const FT_Int32 hinting = mKey.escapement ? FT_LOAD_NO_HINTING : FT_LOAD_TARGET_LIGHT;
    // The face belongs to the file and not to this size, so the size is set before each loading.
    if (face && FT_Set_Pixel_Sizes(face, mKey.stretch ? mKey.stretch : mKey.size, mKey.size) == 0 &&
        FT_Load_Char(face, character, hinting | FT_LOAD_NO_BITMAP) == 0) {
        // Weight and rotation change the outline and must come before it is rendered.
        if (NeedsEmboldening(mKey.file))
            FT_GlyphSlot_Embolden(face->glyph);
        if (mKey.escapement) {
            // 900 tenths of a degree become pi / 2, which turns a point on the right of the origin
            // to above it.
            const double angle = mKey.escapement * std::numbers::pi / 1800;
            // FreeType's matrices use 16.16 fixed point: 0.5 becomes 0x8000.
            const auto fixed = [](double value) { return static_cast<FT_Fixed>(std::lround(value * 0x10000)); };
            const FT_Matrix turn = {fixed(std::cos(angle)), fixed(-std::sin(angle)), fixed(std::sin(angle)),
                                    fixed(std::cos(angle))};
            FT_Outline_Transform(&face->glyph->outline, &turn);
        }
        if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) == 0) {
            const FT_Bitmap& picture = face->glyph->bitmap;
            glyph->left = face->glyph->bitmap_left;
            // FreeType counts this edge upwards from the baseline, while rows here count
            // downwards: 10 becomes -10.
            glyph->top = -face->glyph->bitmap_top;
            glyph->SetPicture(static_cast<int>(picture.width), static_cast<int>(picture.rows), picture.buffer,
                              picture.pitch);
        }
    }
    // From here on the page owns the picture, and the destructor deletes it.
    place.store(glyph.get(), std::memory_order_release);
    return glyph.release();
}

// --- The font for tests ---------------------------------------------------------------------------------------------

namespace {

std::atomic<const Typeface*> testFace = nullptr;

} // namespace

void UseTestFont(bool on)
{
    // Made at the first call and never freed, because references from InUse may outlast the switch
    // back.
    static const Typeface& cells = *new Typeface({FontFileNumber(MonoFamily, false, false), 13, 0, 0, true});
    testFace = on ? &cells : nullptr;
}

// `own` must not be null. The reference does not keep the typeface alive; the caller has to hold
// on to the shared pointer.
const Typeface& InUse(const std::shared_ptr<const Typeface>& own)
{
    // Larger letters are never seen. They are measured for the layout of texts, and must stay in proportion.
    constexpr int kLargestSeen = 500;
    const Typeface* test = testFace.load(std::memory_order_relaxed);
    return test && own->EmHeight() <= kLargestSeen ? *test : *own;
}

} // namespace platform
