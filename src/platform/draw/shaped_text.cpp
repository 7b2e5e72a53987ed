/*
 * Shapes text with Pango and answers three questions about it: where each UTF-16 unit stands, what
 * the text looks like, and where the characters that a user counts begin. ShapedText::For looks in
 * a shared map and builds the object on a miss. The constructor converts the text to UTF-8, lays
 * it out and turns each cluster of glyphs into places. The picture is painted on the first call of
 * GetPicture, from a layout made anew from the same key and text. Both layouts are made and used
 * under PangoLock, while the map has a lock of its own. NextCharacter and PreviousCharacter need
 * no typeface and examine a small window around the position.
 */
#include "platform/draw/shaped_text.h"

#include "platform/draw/characters.h"
#include "platform/draw/font_files.h"

#include <pango/pangocairo.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>
#include <numbers>

namespace platform {

namespace {

// When the map holds this many texts, it is emptied as a whole.
constexpr size_t kKept = 2000;
// In pixels. It bounds the width of a picture, and with it the memory for the two surfaces that
// GetPicture paints.
constexpr int kLongestPicture = 16000;

// One deleter for three kinds of pointers. Cairo's types are not GObjects, so they need overloads
// of their own; a PangoLayout is one and takes the void* overload.
struct Unref
{
    void operator()(void* object) const { g_object_unref(object); }
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
    void operator()(cairo_t* context) const { cairo_destroy(context); }
};
using LayoutOwner = std::unique_ptr<PangoLayout, Unref>;

// Pango's fonts may be used by one thread at a time only.
std::mutex& PangoLock()
{
    // The mutex is never destroyed, so code that still runs while static objects are being
    // destroyed can lock it.
    static std::mutex& lock = *new std::mutex;
    return lock;
}

// The upper six bits tell the halves of a surrogate pair apart: 0xD83D & 0xFC00 is 0xD800, a first
// half; 0xDE00 & 0xFC00 is 0xDC00, a second half.
bool IsHigh(char16_t unit)
{
    return (unit & 0xFC00) == 0xD800;
}

bool IsLow(char16_t unit)
{
    return (unit & 0xFC00) == 0xDC00;
}

// The text in UTF-8, with as many characters as the 16-bit text has. Control characters and halves of surrogate pairs
// are replaced, not left out.
struct Converted
{
    std::string utf8;
    std::vector<size_t> units; // where each character begins in the 16-bit text

    // One entry in `units` goes with one character in `utf8`, which lets Pango's character numbers
    // be turned back into UTF-16 positions. For "a", U+1F600, "b" the 16-bit text has four units,
    // and `units` becomes 0, 1, 3.
    explicit Converted(std::u16string_view text)
    {
        for (size_t i = 0; i < text.size(); ++i) {
            units.push_back(i);
            gunichar character = text[i];
            // A whole pair becomes one character, and ++i skips its second half: D83D DE00 gives
            // 0x10000 + (0x3D << 10) + 0x200 = 0x1F600. A half without its partner becomes U+FFFD,
            // a tab becomes a space, and other units below 0x20 become U+200B, which has no width.
            if (IsHigh(text[i]) && i + 1 < text.size() && IsLow(text[i + 1]))
                character = 0x10000 + ((character & 0x3FF) << 10) + (text[++i] & 0x3FFu);
            else if (IsHigh(text[i]) || IsLow(text[i]))
                character = 0xFFFD;
            else if (character < u' ')
                character = character == u'\t' ? u' ' : 0x200B;
            // GLib writes up to six bytes and no terminating zero, so the returned length decides
            // how much is appended.
            char bytes[6];
            utf8.append(bytes, static_cast<size_t>(g_unichar_to_utf8(character, bytes)));
        }
    }
};

// The context is made on the first call and kept until the process ends. MakeLayout hands it to
// each layout, which is why its callers must hold PangoLock.
PangoContext* SharedContext()
{
    static PangoContext* const context = [] {
        PangoContext* made = pango_font_map_create_context(pango_cairo_font_map_new());
        cairo_font_options_t* options = cairo_font_options_create();
        cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_SLIGHT);
        // Without hinted metrics the advance widths keep their fractions, and rounding is left to
        // WidthOf.
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
        pango_cairo_context_set_font_options(made, options);
        pango_cairo_context_set_resolution(made, 96);
        cairo_font_options_destroy(options);
        return made;
    }();
    return context;
}

// The caller must hold PangoLock. The file number of the key packs family and style: 7 means
// family 7 / 4 = 1, with bit 0 for bold and bit 1 for italic both set.
LayoutOwner MakeLayout(const Typeface::Key& key, const std::string& text)
{
    LayoutOwner layout(pango_layout_new(SharedContext()));
    PangoFontDescription* font = pango_font_description_new();
    // Pango keeps this pointer without copying the name, so the name must live at least as long as
    // the description.
    pango_font_description_set_family_static(font, FamilyName(key.file / 4));
    // An absolute size is in 1/1024 of a pixel, so the resolution of the context plays no part in
    // it.
    pango_font_description_set_absolute_size(font, double{PANGO_SCALE} * key.size);
    pango_font_description_set_weight(font, key.file & 1 ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL);
    pango_font_description_set_style(font, key.file & 2 ? PANGO_STYLE_ITALIC : PANGO_STYLE_NORMAL);
    pango_layout_set_font_description(layout.get(), font);
    pango_font_description_free(font);
    // Kerning and ligatures are off, so that Latin letters are as wide as in plain texts.
    PangoAttrList* attributes = pango_attr_list_new();
    pango_attr_list_insert(attributes, pango_attr_font_features_new("kern=0, liga=0, clig=0"));
    pango_layout_set_attributes(layout.get(), attributes);
    pango_attr_list_unref(attributes);
    pango_layout_set_single_paragraph_mode(layout.get(), TRUE);
    pango_layout_set_text(layout.get(), text.data(), static_cast<int>(text.size()));
    return layout;
}

// In pixels. The glyphs of a cluster that runs to the left are counted backwards.
int WidthOf(const PangoGlyphItem& run, int begin, int end)
{
    int64_t width = 0; // Pango counts 1024 parts of a pixel
    // `end` is excluded in both directions: from 2 to -1 the glyphs 2, 1 and 0 are added.
    const int step = begin < end ? 1 : -1;
    for (int i = begin; i != end; i += step)
        width += run.glyphs->glyphs[i].geometry.width;
    // Adding half a pixel first rounds to the nearest one: 1536 parts give 2 pixels, 1535 give 1.
    return static_cast<int>((width + PANGO_SCALE / 2) / PANGO_SCALE);
}

} // namespace

// The text is shaped without holding the map's lock, so that a slow text doesn't hold up threads
// that find theirs. Two threads that miss the same text at once may both shape it; emplace then
// keeps the first entry, and each caller still gets a valid object.
std::shared_ptr<const ShapedText> ShapedText::For(const Typeface::Key& key, std::u16string_view text)
{
    using Name = std::tuple<int, int, int, int, std::u16string>;
    static std::mutex& lock = *new std::mutex;
    static auto& all = *new std::map<Name, std::shared_ptr<const ShapedText>>;
    // The name holds its own copy of the text, so an entry doesn't depend on the caller's memory.
    Name name{key.file, key.size, key.stretch, key.escapement, text};
    {
        const std::scoped_lock guard(lock);
        if (const auto found = all.find(name); found != all.end())
            return found->second;
    }
    auto made = std::make_shared<const ShapedText>(key, text);
    const std::scoped_lock guard(lock);
    // This drops only the references of the map. Texts that callers still hold stay alive.
    if (all.size() >= kKept)
        all.clear();
    all.emplace(std::move(name), made);
    return made;
}

// Every unit starts with an empty place, which stays as it is for characters that no cluster
// covers. The runs are visited from left to right, and mWidth is the left edge of the next one
// until it ends up as the width of the whole text.
ShapedText::ShapedText(const Typeface::Key& key, std::u16string_view text)
    : mKey(key)
    , mText(text)
    , mPlaces(text.size())
{
    const std::scoped_lock guard(PangoLock());
    const Converted converted(text);
    const LayoutOwner layout = MakeLayout(key, converted.utf8);
    int count = 0;
    // The array belongs to the layout and must not be freed here. It has an entry for the end of
    // the text as well, hence the smaller of the two counts below.
    const PangoLogAttr* const breaks = pango_layout_get_log_attrs_readonly(layout.get(), &count);
    std::vector<bool> stops(converted.units.size()); // the characters before which the caret can stand
    for (size_t i = 0; i < std::min(stops.size(), static_cast<size_t>(count)); ++i)
        stops[i] = breaks[i].is_cursor_position;
    const PangoLayoutLine* const line = pango_layout_get_line_readonly(layout.get(), 0);
    for (const GSList* entry = line ? line->runs : nullptr; entry; entry = entry->next) {
        auto* const run = static_cast<PangoGlyphItem*>(entry->data);
        // Odd embedding levels run from right to left.
        const bool runsLeft = run->item->analysis.level & 1;
        const int runWidth = WidthOf(*run, 0, run->glyphs->num_glyphs);
        // Pango gives the offset of a run in bytes, while `stops` and `units` are indexed by
        // character.
        const auto first = static_cast<size_t>(
            g_utf8_pointer_to_offset(converted.utf8.data(), converted.utf8.data() + run->item->offset));
        // A run to the left is filled from its right edge: with mWidth 30 and a run of 20, x
        // starts at 50 and moves down towards 30.
        int x = runsLeft ? mWidth + runWidth : mWidth;
        PangoGlyphItemIter cluster;
        for (gboolean more = pango_glyph_item_iter_init_start(&cluster, run, converted.utf8.data()); more;
             more = pango_glyph_item_iter_next_cluster(&cluster)) {
            const int width = WidthOf(*run, cluster.start_glyph, cluster.end_glyph);
            x = PlaceCluster(stops, converted.units, first + static_cast<size_t>(cluster.start_char),
                             first + static_cast<size_t>(cluster.end_char), {x, width, runsLeft});
        }
        // The run is rounded as a whole and its clusters one by one, so the two sums can differ
        // slightly. Going on from the run's width keeps such differences from adding up along the
        // line.
        mWidth += runWidth;
    }
    // Places are first measured at the typeface's own proportions. A stretch of 0 means that they
    // stay so.
    if (key.stretch)
        Stretch();
}

// Letters that have joined into one shape share its width, so that the caret can stand between them. Without a place
// for the caret, the first letter has the whole width. Returns where the next cluster begins.
int ShapedText::PlaceCluster(const std::vector<bool>& stops, const std::vector<size_t>& units, size_t begin, size_t end,
                             const Place& cluster)
{
    // Counts the characters before which the caret can stand; each of these gets a share of the
    // width.
    int shares = 0;
    for (size_t character = begin; character < end; ++character)
        shares += stops[character];
    int x = cluster.left;
    int given = 0;
    int seen = 0;
    for (size_t character = begin; character < end; ++character) {
        const bool hasShare = shares ? stops[character] : character == begin;
        // Each share is the difference between two rounded running totals, so the shares add up to
        // the exact width: 10 pixels for three letters give 3, 3 and 4. With no stops, the first
        // character takes 10 * 1 / 1.
        const int share = hasShare ? cluster.width * ++seen / std::max(shares, 1) - given : 0;
        given += share;
        const int left = cluster.runsLeft ? x - share : x;
        // A surrogate pair spans two units, so a character ends where the next one begins, or at
        // the end of the text.
        const size_t next = character + 1 < units.size() ? units[character + 1] : mText.size();
        mPlaces[units[character]] = {left, share, cluster.runsLeft};
        for (size_t unit = units[character] + 1; unit < next; ++unit) // these have no width, and stand at the end
            mPlaces[unit] = {cluster.runsLeft ? left : left + share, 0, cluster.runsLeft};
        x = cluster.runsLeft ? left : left + share;
    }
    return x;
}

// Edges are scaled rather than widths, so that neighbours still meet. With stretch 3 and size 2, a
// place from 5 to 10 becomes 7 to 15, and the next one begins at 15; scaling the width 5 by itself
// would give 7 and leave a gap.
void ShapedText::Stretch()
{
    const auto stretched = [this](int length) { return static_cast<int>(int64_t{length} * mKey.stretch / mKey.size); };
    for (Place& place : mPlaces)
        place = {stretched(place.left), stretched(place.left + place.width) - stretched(place.left), place.runsLeft};
    mWidth = stretched(mWidth);
}

// --- The picture ----------------------------------------------------------------------------------------------------

namespace {

// Paints the text on a transparent picture, in black or in white.
std::unique_ptr<cairo_surface_t, Unref> Paint(PangoLayout* layout, const Typeface::Key& key, const RECT& area,
                                              bool white)
{
    std::unique_ptr<cairo_surface_t, Unref> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, area.right - area.left, area.bottom - area.top));
    const std::unique_ptr<cairo_t, Unref> context(cairo_create(surface.get()));
    // Moves the upper left corner of the area to the first pixel of the surface.
    cairo_translate(context.get(), -area.left, -area.top);
    // Escapement counts tenths of a degree counterclockwise, whereas cairo turns clockwise for
    // positive angles: 900 becomes minus a quarter turn.
    cairo_rotate(context.get(), -key.escapement * std::numbers::pi / 1800);
    // Scaling comes after the rotation in the code and therefore acts first on the glyphs, so they
    // are stretched along their own baseline even when it is turned.
    if (key.stretch)
        cairo_scale(context.get(), double(key.stretch) / key.size, 1);
    cairo_set_source_rgb(context.get(), white, white, white);
    if (PangoLayoutLine* line = pango_layout_get_line_readonly(layout, 0))
        pango_cairo_show_layout_line(context.get(), line);
    // Cairo must finish its drawing before the pixels are read directly.
    cairo_surface_flush(surface.get());
    return surface;
}

// The area to paint, relative to the point where the baseline begins.
RECT InkOf(PangoLayout* layout, const Typeface::Key& key, int width)
{
    const int height = 2 * key.size;
    // Turned text gets a square around that point, which serves for any angle: width 100 and size
    // 20 give a radius of 140. The cap keeps the square within 8000 pixels a side.
    if (key.escapement) {
        const int radius = std::min(width + height, kLongestPicture / 4);
        return {-radius, -radius, radius, radius};
    }
    PangoRectangle ink{};
    if (PangoLayoutLine* line = pango_layout_get_line_readonly(layout, 0))
        pango_layout_line_get_pixel_extents(line, &ink, nullptr);
    const int across = key.stretch ? key.stretch : key.size;
    // The extra pixels on both sides make up for the integer division and for soft edges.
    const int left = ink.x * across / key.size - 1;
    const int right = (ink.x + ink.width) * across / key.size + 2;
    // The width stays between 1 and kLongestPicture. A text without ink, such as a space, has zero
    // extents and yields a picture of 3 x 2 pixels rather than an empty one.
    return {left, std::max(ink.y - 1, -2 * height), std::clamp(right, left + 1, left + kLongestPicture),
            std::clamp(ink.y + ink.height + 1, ink.y, 2 * height)};
}

} // namespace

const ShapedText::Picture& ShapedText::GetPicture() const
{
    // Once the picture exists, no lock is needed: the acquire pairs with the release below, so a
    // reader that sees the pointer also sees the finished picture.
    if (const Picture* made = mPicture.load(std::memory_order_acquire))
        return *made;
    const std::scoped_lock guard(PangoLock());
    // Another thread may have made the picture while this one waited for the lock.
    if (const Picture* made = mPicture.load(std::memory_order_acquire))
        return *made;
    const LayoutOwner layout = MakeLayout(mKey, Converted(mText).utf8);
    const RECT area = InkOf(layout.get(), mKey, mWidth);
    auto picture = std::make_unique<Picture>();
    const int width = area.right - area.left;
    const int height = area.bottom - area.top;
    std::vector<uint8_t> ink(static_cast<size_t>(width) * static_cast<size_t>(height));
    // Pixels that differ between the two have the colour of the text; all others have colours of their own, as emoji
    // do.
    const auto black = Paint(layout.get(), mKey, area, false);
    const auto white = Paint(layout.get(), mKey, area, true);
    const auto row = [](cairo_surface_t* surface, int y) {
        return reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface) +
                                                 ptrdiff_t{y} * cairo_image_surface_get_stride(surface));
    };
    // If cairo could not create the surface, it has no data; the loop is then skipped and the
    // picture has no ink.
    for (int y = 0; y < height && cairo_image_surface_get_data(black.get()); ++y) {
        const uint32_t* dark = row(black.get(), y);
        const uint32_t* light = row(white.get(), y);
        for (int x = 0; x < width; ++x) {
            // Where the text colour is used, black paint leaves 0 in the blue channel and white
            // paint leaves the coverage, so their difference is the coverage. A pixel of an emoji
            // is the same in both and gives 0; it is kept as a dot unless it is fully transparent.
            const uint32_t cover = (light[x] & 0xFF) - (dark[x] & 0xFF);
            if (cover)
                ink[static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x)] =
                    static_cast<uint8_t>(cover);
            else if (dark[x])
                picture->colours.push_back({static_cast<int16_t>(x), static_cast<int16_t>(y), dark[x]});
        }
    }
    picture->ink.left = area.left;
    picture->ink.top = area.top;
    picture->ink.SetPicture(width, height, ink.data(), width);
    mOwnPicture = std::move(picture);
    // The pointer is published last, when the picture is complete and owned. It is never replaced,
    // so the returned reference holds as long as this object.
    mPicture.store(mOwnPicture.get(), std::memory_order_release);
    return *mOwnPicture;
}

// --- Characters as the user counts them -----------------------------------------------------------------------------

namespace {

constexpr char16_t kFirstJoining = 0x300; // smaller units never belong to the character before them

// Finds out where characters begin in the surroundings of a position, up to the nearest units that can't join others.
struct Surroundings
{
    size_t begin;
    std::vector<bool> starts; // for each unit from `begin` on, and the end

    // Looks at one unit on each side at least, if there is one, and then goes on while the units
    // could join others. The limit keeps the cost small in long runs of such units; a pair that it
    // cuts in half simply becomes U+FFFD.
    Surroundings(std::u16string_view text, size_t position)
        : begin(position)
    {
        constexpr size_t kFarthest = 64;
        size_t end = position;
        while (begin > 0 && position - begin < kFarthest && (begin == position || text[begin] >= kFirstJoining))
            --begin;
        while (end < text.size() && end - position < kFarthest && (end == position || text[end] >= kFirstJoining))
            ++end;
        const Converted converted(text.substr(begin, end - begin));
        // Pango wants one entry more than there are characters, for the position at the end.
        std::vector<PangoLogAttr> breaks(converted.units.size() + 1);
        pango_get_log_attrs(converted.utf8.data(), static_cast<int>(converted.utf8.size()), -1,
                            pango_language_get_default(), breaks.data(), static_cast<int>(breaks.size()));
        // Units that don't begin a character stay false, so the second half of a surrogate pair is
        // never a start.
        starts.resize(end - begin + 1);
        for (size_t i = 0; i < converted.units.size(); ++i)
            starts[converted.units[i]] = breaks[i].is_cursor_position;
        // The end of the window counts as a start, so the search in NextCharacter finishes there
        // at the latest.
        starts.back() = true;
    }
};

} // namespace

// For "e", U+0301, "x" and position 0, unit 1 may join and is no start, so the result is 2. At the
// last unit or beyond it, the result is the length of the text.
size_t NextCharacter(std::u16string_view text, size_t position)
{
    if (position + 1 >= text.size())
        return text.size();
    if (text[position + 1] < kFirstJoining)
        return position + 1;
    const Surroundings near(text, position);
    size_t next = position + 1;
    while (next - near.begin < near.starts.size() - 1 && !near.starts[next - near.begin])
        ++next;
    return next;
}

// The mirror of NextCharacter: from position 2 in "e", U+0301, "x" it passes over the mark and
// returns 0.
size_t PreviousCharacter(std::u16string_view text, size_t position)
{
    if (position <= 1)
        return 0;
    if (text[position - 1] < kFirstJoining)
        return position - 1;
    const Surroundings near(text, position);
    size_t previous = position - 1;
    // The window may begin inside a character when the limit cut it off; the search then ends at
    // its first unit.
    while (previous > near.begin && !near.starts[previous - near.begin])
        --previous;
    return previous;
}

} // namespace platform
