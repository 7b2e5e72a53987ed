// Marks beside the lines of a script: bookmarks, breakpoints and the current statement.
#include "syntax/syntax_editor.h"

#include "base/process/client_settings.h"
#include "gui/thread_resources.h"
#include "platform/draw/scaled.h"

#include <algorithm>
#include <cmath>

namespace client {

namespace {

constexpr uintptr_t kStatementLine = 9; // the number of the lines under the current statement

// Returns the size of marks that are pictures.
int GetPictureSize()
{
    // The pixels that DrawDot() and ReadPicture() return must fit the size that DefineMarkers()
    // announces, since the message with the picture carries no length: Scintilla reads size * size
    // * 4 bytes.
    return Scaled(12);
}

// Draws a round mark, with a cross when it is switched off for a time.
std::vector<unsigned char> DrawDot(COLORREF colour, bool isCrossed)
{
    constexpr unsigned char kCross[] = {0xFF, 0xE6, 0xD3};
    const int size = GetPictureSize();
    const double radius = size / 2.0 - 0.5;
    std::vector<unsigned char> pixels;
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            const double fromMiddleX = std::abs(x + 0.5 - size / 2.0);
            const double fromMiddleY = std::abs(y + 0.5 - size / 2.0);
            const double distance = std::hypot(fromMiddleX, fromMiddleY);
            // The two limits make an upright cross. At size 12 they are 4 and 1, and the distances
            // run 0.5, 1.5 and so on, so the bars are 8 pixels long and 2 thick.
            const bool isInside = std::max(fromMiddleX, fromMiddleY) < size / 3.0;
            const bool isBar = std::min(fromMiddleX, fromMiddleY) < size / 12.0;
            // A COLORREF has red in its lowest byte, so the shifts by 0, 8 and 16 give the order
            // red, green, blue that Scintilla expects.
            for (int channel = 0; channel < 3; ++channel)
                pixels.push_back(isCrossed && isInside && isBar ? kCross[channel]
                                                                : static_cast<unsigned char>(colour >> 8 * channel));
            // The opacity falls from full to none over one pixel at the rim, which smooths the
            // edge. At size 12 the radius is 5.5: a distance of 5 gives 255, 5.5 gives 127, and 6
            // gives 0.
            pixels.push_back(static_cast<unsigned char>(std::clamp(radius - distance + 0.5, 0.0, 1.0) * 255));
        }
    }
    return pixels;
}

// Returns a picture of the client's own, as small as the dots; empty if there is none.
std::vector<unsigned char> ReadPicture(UINT id)
{
    std::vector<unsigned char> pixels;
    GpBitmapOwner bitmap = LoadPngResource(id);
    if (!bitmap)
        return pixels;
    const int size = GetPictureSize();
    C_GDIImage original(std::move(bitmap));
    const GpBitmapOwner small = C_GDIImage(original, size, size, Interpolation::Smooth).ToGdiplusBitmap();
    BitmapData bits;
    if (GdipBitmapLockBits(small.get(), nullptr, ImageLockModeRead, PixelFormat32bppARGB, &bits) != GpStatus::Ok)
        return pixels;
    for (int y = 0; y < size; ++y) {
        const auto* row = static_cast<const unsigned char*>(bits.Scan0) + y * bits.Stride;
        // GDI+ keeps the bytes as blue, green, red, opacity; they are put into the order that
        // DrawDot() uses.
        for (int x = 0; x < size; ++x, row += 4)
            pixels.insert(pixels.end(), {row[2], row[1], row[0], row[3]});
    }
    GdipBitmapUnlockBits(small.get(), &bits);
    return pixels;
}

// Returns the number for a mark that the user sets. The server counts on from the same number. It is never 0 and fits
// into the 16 bits in which it travels.
int32_t NextMarkId()
{
    // The loop runs twice only when the lower 16 bits of the counter come round to 0: after 0xFFFF
    // comes 0x10000, which gives 0, and the next step gives 1.
    int32_t id = 0;
    while (id == 0)
        id = ++g_ClientSettings.nextBreakpointId & 0xFFFF;
    return id;
}

} // namespace

void C_SyntaxEditor::DefineMarkers()
{
    constexpr COLORREF kRed = 0x000088, kPale = 0xA8A8C1;
    const auto Define = [this](uintptr_t marker, intptr_t symbol, COLORREF fore, COLORREF back) {
        Call(SCI_MARKERDEFINE, marker, symbol);
        Call(SCI_MARKERSETFORE, marker, static_cast<intptr_t>(fore));
        Call(SCI_MARKERSETBACK, marker, static_cast<intptr_t>(back));
    };
    Define(kBookmark, SC_MARK_ROUNDRECT, 0x000000, 0xFFFF88);
    Define(kExecution, SC_MARK_SHORTARROW, 0x000000, 0x00FFFF);
    // Must come before the pictures, because Scintilla takes the size that is set when a picture
    // is defined.
    for (const unsigned side : {SCI_RGBAIMAGESETWIDTH, SCI_RGBAIMAGESETHEIGHT})
        Call(side, static_cast<uintptr_t>(GetPictureSize()));
    constexpr UINT kStatementPicture = 849;
    const std::vector<unsigned char> statementPixels = ReadPicture(kStatementPicture);
    if (!statementPixels.empty())
        Call(SCI_MARKERDEFINERGBAIMAGE, kStatement, reinterpret_cast<intptr_t>(statementPixels.data()));
    // The marker's number decides its look: even ones are red and odd ones pale, and from 4 on
    // they have a cross. A change of the constants therefore changes the pictures. Scintilla
    // copies the pixels, so the vector may go after each round.
    for (int marker = kBreakpoint; marker <= kLastScriptMark; ++marker) {
        const std::vector<unsigned char> dot = DrawDot(marker % 2 == 0 ? kRed : kPale, marker >= 4);
        Call(SCI_MARKERDEFINERGBAIMAGE, static_cast<uintptr_t>(marker), reinterpret_cast<intptr_t>(dot.data()));
    }
    Define(SC_MARKNUM_FOLDER, SC_MARK_PLUS, 0xFFFFFF, 0x000000);
    Define(SC_MARKNUM_FOLDEROPEN, SC_MARK_MINUS, 0xFFFFFF, 0x000000);
    for (const unsigned marker : {SC_MARKNUM_FOLDEREND, SC_MARKNUM_FOLDERMIDTAIL, SC_MARKNUM_FOLDEROPENMID,
                                  SC_MARKNUM_FOLDERSUB, SC_MARKNUM_FOLDERTAIL})
        Call(SCI_MARKERDEFINE, marker, SC_MARK_EMPTY);

    Call(SCI_INDICSETSTYLE, kStatementLine, INDIC_PLAIN);
    Call(SCI_INDICSETFORE, kStatementLine, 0x0000FF);
}

// --- Marks that the server knows ------------------------------------------------------------------------------------

void C_SyntaxEditor::AddMark(int marker, int32_t line, int32_t id)
{
    // Lines count from 0 here. One outside the text is dropped silently, so callers need not
    // compare their numbers with the length of the text.
    if (line < 0 || line >= Call(SCI_GETLINECOUNT))
        return;
    const intptr_t handle = Call(SCI_MARKERADD, static_cast<uintptr_t>(line), marker);
    // Scintilla keeps the handle with the mark as lines are added or removed, so the number stays
    // tied to it. An id of 0 means that the mark is new and gets its number here.
    if (handle >= 0 && marker >= kBreakpoint && marker <= kLastScriptMark)
        mScriptMarks[static_cast<int32_t>(handle)] = {marker, id ? id : NextMarkId()};
}

bool C_SyntaxEditor::HasMarkIds(int marker) const
{
    return marker >= kBreakpoint && marker <= kLastScriptMark && GetProtocolVersion() >= kFirstWithMarkIds;
}

// The result has two forms. With ids, a value holds the line, counted from 1, in its upper 16 bits
// and the id in the lower: the fifth line with id 7 gives 5 * 65536 + 7 = 327687. Without ids it
// is just the line, 5. SetMarkerLines() and RememberMarks() take it apart by the same test.
C_IntList C_SyntaxEditor::GetMarkerLines(int marker) const
{
    C_IntList values;
    if (HasMarkIds(marker)) {
        for (const auto& [handle, mark] : mScriptMarks) {
            const intptr_t line = Call(SCI_MARKERLINEFROMHANDLE, static_cast<uintptr_t>(handle));
            if (mark.marker == marker && line >= 0)
                values.AppendInt32(static_cast<int32_t>(static_cast<uint32_t>(line + 1) << 16) | mark.id);
        }
        return values;
    }
    const intptr_t mask = intptr_t{1} << marker;
    for (intptr_t line = Call(SCI_MARKERNEXT, 0, mask); line >= 0;
         line = Call(SCI_MARKERNEXT, static_cast<uintptr_t>(line + 1), mask))
        values.AppendInt32(static_cast<int32_t>(line + 1));
    return values;
}

void C_SyntaxEditor::SetMarkerLines(int marker, const C_IntList& values)
{
    // The former value is put back at the end, so a call made while the flag is already set leaves
    // it set.
    const bool wasMarking = std::exchange(mIsMarking, true);
    Call(SCI_MARKERDELETEALL, static_cast<uintptr_t>(marker));
    std::erase_if(mScriptMarks, [marker](const auto& entry) { return entry.second.marker == marker; });
    const bool haveIds = HasMarkIds(marker);
    for (const int32_t value : values) {
        const auto line = static_cast<int32_t>(static_cast<uint32_t>(value) >> 16);
        // Undoes the packing of GetMarkerLines(): 327687 gives the line index 4 and the id 7. A
        // value with an empty upper half, such as 12, is taken as a plain line, and a breakpoint
        // there gets a new number.
        if (haveIds && line > 0)
            AddMark(marker, line - 1, value & 0xFFFF);
        else if (value > 0)
            AddMark(marker, value - 1, 0);
    }
    mIsMarking = wasMarking;
}

void C_SyntaxEditor::SetExecutionLine(int32_t line)
{
    const bool wasMarking = std::exchange(mIsMarking, true);
    Call(SCI_MARKERDELETEALL, kExecution);
    if (line >= 1) {
        Call(SCI_ENSUREVISIBLEENFORCEPOLICY, static_cast<uintptr_t>(line - 1));
        AddMark(kExecution, line - 1, 0);
    }
    mIsMarking = wasMarking;
}

void C_SyntaxEditor::SetCurrentStatement(const C_IntList& characterIndexes)
{
    const bool wasMarking = std::exchange(mIsMarking, true);
    Call(SCI_MARKERDELETEALL, kStatement);
    // SCI_INDICATORCLEARRANGE works on the current indicator, so this must be chosen first. The
    // old underline is removed even if no new statement follows.
    Call(SCI_SETINDICATORCURRENT, kStatementLine);
    Call(SCI_INDICATORCLEARRANGE, 0, Call(SCI_GETLENGTH));
    if (characterIndexes.GetCount() > 0 && characterIndexes[0] >= 0) {
        const intptr_t position = PositionFromCharIndex(characterIndexes[0]);
        // Only blanks end the word here, so in x = foo(bar) the whole of foo(bar) is underlined.
        MarkStatement(GetWordBefore(position, true),
                      static_cast<int32_t>(Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(position))));
    }
    mIsMarking = wasMarking;
}

// Chooses the indicator itself, since RestoreMarks() comes here without having done so. An empty
// word leaves the mark beside the line but no underline.
void C_SyntaxEditor::MarkStatement(S_EditorRange word, int32_t line)
{
    Call(SCI_SETINDICATORCURRENT, kStatementLine);
    Call(SCI_INDICATORFILLRANGE, static_cast<uintptr_t>(word.begin), word.end - word.begin);
    AddMark(kStatement, line, 0);
}

// --- Marks that the user sets ---------------------------------------------------------------------------------------

void C_SyntaxEditor::ToggleBookmark()
{
    const intptr_t line = Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(Call(SCI_GETCURRENTPOS)));
    const bool isSet = Call(SCI_MARKERGET, static_cast<uintptr_t>(line)) & 1 << kBookmark;
    Call(isSet ? SCI_MARKERDELETE : SCI_MARKERADD, static_cast<uintptr_t>(line), kBookmark);
}

// Removes the breakpoint of the line, whatever its kind, or sets one that stops the script.
void C_SyntaxEditor::ToggleBreakpoint()
{
    const intptr_t line = Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(Call(SCI_GETCURRENTPOS)));
    const intptr_t marks = Call(SCI_MARKERGET, static_cast<uintptr_t>(line));
    for (int marker = kBreakpoint; marker <= kLastScriptMark; ++marker) {
        if (!(marks & intptr_t{1} << marker))
            continue;
        const auto mark = std::ranges::find_if(mScriptMarks, [&](const auto& entry) {
            return entry.second.marker == marker &&
                   Call(SCI_MARKERLINEFROMHANDLE, static_cast<uintptr_t>(entry.first)) == line;
        });
        if (mark == mScriptMarks.end()) {
            Call(SCI_MARKERDELETE, static_cast<uintptr_t>(line), marker);
            return;
        }
        const auto handle = static_cast<uintptr_t>(mark->first);
        mScriptMarks.erase(mark);
        Call(SCI_MARKERDELETEHANDLE, handle);
        return;
    }
    AddMark(kBreakpoint, static_cast<int32_t>(line), 0);
}

void C_SyntaxEditor::GoToBookmark(bool backwards)
{
    constexpr intptr_t kMask = 1 << kBookmark;
    const intptr_t line = Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(Call(SCI_GETCURRENTPOS)));
    intptr_t found = -1;
    if (!backwards) {
        // Forwards, the search goes on from the top after the last bookmark; backwards it does
        // not, and stays at the first one.
        found = Call(SCI_MARKERNEXT, static_cast<uintptr_t>(line + 1), kMask);
        if (found < 0)
            found = Call(SCI_MARKERNEXT, 0, kMask);
    } else if (line > 0) {
        found = Call(SCI_MARKERPREVIOUS, static_cast<uintptr_t>(line - 1), kMask);
    }
    if (found < 0)
        return;
    Call(SCI_ENSUREVISIBLEENFORCEPOLICY, static_cast<uintptr_t>(found));
    Call(SCI_GOTOPOS, static_cast<uintptr_t>(Call(SCI_POSITIONFROMLINE, static_cast<uintptr_t>(found))));
}

// --- Marks over a change of the whole text --------------------------------------------------------------------------

std::vector<C_SyntaxEditor::S_SyntaxInsertInfo> C_SyntaxEditor::RememberMarks() const
{
    std::vector<S_SyntaxInsertInfo> marks;
    if (!mIsScript)
        return marks;
    for (int marker = kBookmark; marker <= kExecution; ++marker) {
        const bool hasId = HasMarkIds(marker);
        for (const int32_t value : GetMarkerLines(marker)) {
            const int32_t line = (hasId ? static_cast<int32_t>(static_cast<uint32_t>(value) >> 16) : value) - 1;
            marks.push_back({marker, line, hasId ? value & 0xFFFF : 0, GetLineText(line)});
        }
    }
    if (const auto statement = std::ranges::find(marks, +kStatement, &S_SyntaxInsertInfo::marker);
        statement != marks.end()) {
        const intptr_t begin = Call(SCI_POSITIONFROMLINE, static_cast<uintptr_t>(statement->line));
        // If the underline does not begin with the line, the end of the bare stretch is where it
        // begins. For an underline from column 4 up to 9, the first call gives 4 and the next one
        // 9.
        const intptr_t first =
            Call(SCI_INDICATORVALUEAT, kStatementLine, begin) ? begin : Call(SCI_INDICATOREND, kStatementLine, begin);
        statement->word = GetBytes({first, Call(SCI_INDICATOREND, kStatementLine, first)});
        statement->column = first - begin;
    }
    return marks;
}

// Returns the nearest line with the same text; -1: it is gone. The current statement is also looked for in lines that
// have changed.
int32_t C_SyntaxEditor::FindMarkedLine(const S_SyntaxInsertInfo& mark) const
{
    const auto count = static_cast<int32_t>(Call(SCI_GETLINECOUNT));
    const auto FindNearest = [&](auto matches) {
        const auto IsIt = [&](int32_t line) { return line >= 0 && line < count && matches(GetLineText(line)); };
        for (int32_t distance = 0; distance < std::max(count, mark.line + 1); ++distance) {
            if (IsIt(mark.line - distance))
                return mark.line - distance;
            if (IsIt(mark.line + distance))
                return mark.line + distance;
        }
        return -1;
    };
    int32_t line = FindNearest([&](const std::string& text) { return text == mark.text; });
    if (line >= 0 || mark.marker < kStatement)
        return line;
    // An empty text would match every line, so it is not tried; the same holds for the word below.
    if (!mark.text.empty())
        line = FindNearest(
            [&](const std::string& text) { return text.starts_with(mark.text) || text.ends_with(mark.text); });
    if (line < 0 && !mark.word.empty())
        line = FindNearest([&](const std::string& text) { return text.find(mark.word) != std::string::npos; });
    // As a last resort the mark stays at its old line number, if the text still has that line.
    return line >= 0 || mark.line >= count ? line : mark.line;
}

void C_SyntaxEditor::RestoreMarks(const std::vector<S_SyntaxInsertInfo>& marks)
{
    const bool wasMarking = std::exchange(mIsMarking, true);
    // An empty list leaves the present marks alone. Otherwise markers and entries are cleared
    // together, as the old handles end with the markers.
    if (!marks.empty()) {
        for (int marker = kBookmark; marker <= kExecution; ++marker)
            Call(SCI_MARKERDELETEALL, static_cast<uintptr_t>(marker));
        mScriptMarks.clear();
    }
    for (const S_SyntaxInsertInfo& mark : marks) {
        const int32_t line = FindMarkedLine(mark);
        if (line < 0)
            continue;
        if (mark.marker != kStatement) {
            // The old id goes along, so a breakpoint keeps its number over the change of the text.
            AddMark(mark.marker, line, mark.id);
            continue;
        }
        const intptr_t begin = Call(SCI_POSITIONFROMLINE, static_cast<uintptr_t>(line));
        const std::string_view text = GetBytes(GetLineOf(begin));
        // Looks from the old column on, then for the last place in the line. If foo stood at
        // column 8 and the line is now foo() after two blanks, the search starts at its end, 7,
        // and finds nothing; the second one gives 2.
        size_t column = text.find(mark.word, std::min(static_cast<size_t>(mark.column), text.size()));
        if (column == std::string_view::npos)
            column = text.rfind(mark.word);
        const bool isThere = column != std::string_view::npos;
        const intptr_t first = begin + (isThere ? static_cast<intptr_t>(column) : 0);
        MarkStatement({first, first + (isThere ? static_cast<intptr_t>(mark.word.size()) : 0)}, line);
    }
    mIsMarking = wasMarking;
}

} // namespace client
