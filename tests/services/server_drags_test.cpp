// Drags for which the server decides about the data and the result, and the server's use of the clipboard.

#include "tests/client_run.h"

#include "sample/cup_picture.h"
#include "sample/elements/list_box.h"
#include "sample/elements/table.h"

#include "comm/commands.h"
#include "services/clipboard_data.h"
#include "services/data_formats.h"
#include "services/drag_blocks.h"
#include "services/drag_source.h"
#include "table/grid.h"

#include "platform/display/display.h"
#include "platform/draw/gdi.h"
#include "platform/draw/icons.h"
#include "platform/exchange/clipboard.h"
#include "platform/exchange/global_memory.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <initializer_list>
#include <set>
#include <span>
#include <string>
#include <unistd.h>
#include <utility>
#include <vector>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::MaskEdit;
using sample::S_Event;
using sample::Server;

namespace {

// Plays a scripted server against a running client, feeds the client mouse and keyboard input
// through Screen(), and compares what was dragged, dropped or put on the clipboard. DragServer
// gets the client's events through a callback, answers them with the next question and appends a
// word to its log, so a test can check a whole conversation as one string. Giver and Taker are
// plain windows outside the client's form that act as source and target of a drag. Steps that must
// happen during a drag are queued with Later() before the move that starts it. The last test sends
// clipboard requests directly and compares the raw bytes of the answers.
enum : int32_t { kServerFrom = 201, kServerTo = 202 };
// Both receiving ends ask for this number: Taker sets it through C_WantedBlob, and DragServer
// writes it into its request after a drop. Hence the expected texts "wants 2" and "blob 2".
constexpr int32_t kWantedBlob = 2;
// Passed to Reports(). With the first, an element's drag makes the client ask the server what to
// offer; with the second, the server is asked when a drag comes over the element.
constexpr uint32_t kServerDrags = 0x200, kServerDecides = 0x400;

// The commands for one kind of data follow each other.
enum : int32_t { kRequested, kWanted, kRendered, kReturned };

// Takes part in drags, and records what the client sends: a code for each record, and the data in it.
class DragServer
{
public:
    // Fits the defaults of kind and offered below. A test that switches to another kind also has
    // to fill the matching member of data.
    DragServer() { data.wideText = u"from the server"; }

    // A drag enters here either at its source or at its target, and the question asked then starts
    // a chain: the client returns a record for it, AnswerRecord() asks the next question, and so
    // on until a record is answered with none. Events with other codes are ignored.
    void Answer(const S_Event& event, Commands& commands)
    {
        C_Buffer offer;
        if (event.code == COM_DAD_BeginDrag) {
            log += "begin ";
            C_QuarnKelvaneClipboardData description;
            description.contentMarker = 0;
            description.offeredData = offered;
            offer.WriteInt8(1); // offers a copy
            description.WriteNested(offer);
            offer.WriteInt32(picture);
            commands.Ask(COM_OOB_DAD_S2F_BeginDrag, ++mQuestion, offer);
        } else if (event.code == 259) {
            log += "enter ";
            commands.Ask(COM_OOB_DAD_StartDropPossible, ++mQuestion);
        } else if (event.code == COM_OOB_Returns_C_Buffer) {
            // The client sends back the number of the question. Comparing it with the latest
            // number means that a question may only be asked once the one before it has been
            // answered.
            EXPECT_EQ(event.GetNumber(), mQuestion);
            // The record is binary and can contain zero bytes, so it is passed on with its size
            // and not as a zero-terminated string.
            const std::string bytes = event.GetText();
            AnswerRecord(C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size())), commands);
        }
    }

    // Words end with a space, except the ones for the end of a drag. Two drags in a row therefore
    // read "begin endbegin end" unless the test clears the log between them.
    std::string log;
    C_Buffer seen;        // what the client last told of a drag over an element
    // The default of -1 names no picture. Other values are numbers under which Commands::Picture()
    // has sent one.
    int32_t picture = -1; // the picture beside the mouse
    // With -1 the client shows the picture that the part of the cell was given in advance; another
    // number takes precedence over that one.
    int32_t pictureOverTarget = -1;
    // A mask of drop effects, sent again for each question about a possible drop, so a test can
    // change it in the middle of a drag.
    int32_t allowed = DROPEFFECT_COPY;
    // The first code of a group of four; kRequested to kReturned are added to it. It has to agree
    // with offered, or the client is offered one kind and asked for another.
    int32_t kind = COM_OOB_DAD_S2F_RequestStringU;
    uint8_t offered = kOffersTextU;
    C_DataExchange data;

private:
    // Makes the received data comparable as text. A bitmap is reduced to its width, so the one
    // from Giver, 5 pixels wide, reads "5". Metafiles and blobs share one encoding, and plain and
    // rich text share the other.
    std::string ReadData(C_Buffer& record) const
    {
        C_StringU wide;
        C_StringA text;
        C_BitmapValue bitmap;
        switch (kind) {
        case COM_OOB_DAD_S2F_RequestStringU: record.ReadStringU(wide); return Utf8FromWide(wide.GetView());
        case COM_OOB_DAD_S2F_RequestGraphic: bitmap.ReadNested(record); return std::to_string(bitmap.GetWidth());
        case COM_OOB_DAD_S2F_RequestEMF:
        case COM_OOB_DAD_S2F_RequestBlob: record.ReadBlobA(text); break;
        default: record.ReadStringA(text);
        }
        return std::string(text.GetView());
    }

    // The two codes that depend on kind are compared first, because they are not constants and
    // cannot be case labels. The first belongs to drags that began at the server's element, the
    // second to drops on one.
    void AnswerRecord(C_Buffer record, Commands& commands)
    {
        C_Buffer fields;
        const int16_t code = record.ReadInt16Or(0);
        if (code == kind + kWanted) {
            log += "wants ";
            record.ReadInt32Or(0); // the process
            // Only in a request for a blob is a number read after the process; it goes into the
            // log so that the test sees which blob was wanted.
            if (kind == COM_OOB_DAD_S2F_RequestBlob)
                log += std::to_string(record.ReadInt32Or(0)) + " ";
            C_QuarnKelvaneClipboardData content;
            content.content = data;
            content.WriteNested(fields);
            C_Buffer result; // the result of the drop, as the receiving server sends it
            result.WriteInt32(-1);
            // Stored before the data are sent, so that the result is already there when the drop
            // that waits for these data completes.
            SetCutDragResult(result.GetBytes());
            commands.Ask(kind + kRendered, ++mQuestion, fields);
            return;
        }
        // The data that were requested after the drop have arrived. They are logged in quotes,
        // which makes an empty text visible as ''.
        if (code == kind + kReturned) {
            log += "gets '" + ReadData(record) + "' ";
            fields.WriteInt32(0); // no data for the source of the drag
            commands.Ask(COM_OOB_DAD_OnDropFinish, ++mQuestion, fields);
            return;
        }
        switch (code) {
        case COM_DAD_F2S_CutDrag:
            // The record names a process. "end here" is expected when the target is an element of
            // the client itself; for a drop on Taker the tests expect a plain "end".
            log += record.ReadInt32Or(0) == getpid() ? "end here" : "end";
            commands.Ask(COM_OOB_DAD_S2F_ReturnOOBID, ++mQuestion).AfterDrag(Commands());
            break;
        case COM_DAD_F2S_DropPossible:
            // Kept whole, because a test later searches its bytes for the description of the
            // offered data. Each further move over the element replaces it, and nothing is logged,
            // so the log does not depend on the number of moves.
            seen = record;
            fields.WriteInt32(allowed);
            fields.WriteInt32(pictureOverTarget);
            commands.Ask(COM_OOB_DAD_S2F_DropPossible, ++mQuestion, fields);
            break;
        case COM_DAD_F2S_Drop:
            log += "drop ";
            // Sent for each kind alike, although among the render methods of Giver only
            // RenderBlob() takes a number.
            fields.WriteInt32(kWantedBlob);
            commands.Ask(kind + kRequested, ++mQuestion, fields);
            break;
        // Comes in place of the usual "enter" when the drag itself began at an element of the
        // server, as the last case of MayPassOverAnElement shows.
        case COM_DAD_DropEnterSubsequently:
            log += "enter again ";
            commands.Ask(COM_OOB_DAD_S2F_ReturnOOBID, ++mQuestion);
            break;
        case COM_DAD_F2S_DragLeave:
            log += "leave ";
            commands.Ask(COM_OOB_DAD_S2F_DragLeave, ++mQuestion);
            break;
        // No question follows here or after an acknowledged abort, so the conversation stops. Both
        // write the same word, and the log does not tell them apart.
        case COM_DAD_Finished: log += "end"; break;
        case COM_DAD_F2S_AbortAcknowledged: log += "end"; break;
        default: // nothing that was asked for; the drag ends
            // The bare number in the log makes the comparison fail in a way that names the
            // unexpected code.
            log += std::to_string(code) + " ";
            fields.WriteInt32(0);
            commands.Ask(COM_OOB_DAD_OnDropFinish, ++mQuestion, fields);
        }
    }

    int32_t mQuestion = 0;
};

// Only one end involves the server in each case. In the first, the server supplies the text, which
// replaces "pears" in the target. In the second, it receives "apples" and reports no data back, so
// the target keeps "pears".
TEST(ServerDrags, GoThroughTheServer)
{
    const struct
    {
        uint32_t from, to;
        const char* log;
        const char* text;
    } cases[] = {
        {kServerDrags, 0, "begin wants end here", "from the server"},
        {0, kServerDecides, "enter drop gets 'apples' end", "pears"},
    };
    for (const auto& [from, to, log, text] : cases) {
        TestStage stage;
        const auto form = Form(100, "Fields")
                              .Size(300, 100)
                              .Add(MaskEdit(kServerFrom, "apples").At(10, 10, 100, 20).Reports({from}))
                              .Add(MaskEdit(kServerTo, "pears").At(10, 60, 100, 20).Reports({to}));
        // Declared before the server, whose callback refers to it, so that it is destroyed after
        // the server.
        DragServer drags;
        Server server(Commands().Show(form),
                      [&](const S_Event& event, Commands& commands) { drags.Answer(event, commands); });
        ClientRun run(server);
        const HWND source = run.Controller().FindElement(kServerFrom)->GetHwnd();
        const HWND target = run.Controller().FindElement(kServerTo)->GetHwnd();
        // No key selects the text here: after the focus is set and Run() has handled what is
        // pending, the drag carries the whole of "apples".
        platform::SetFocus(source);
        POINT start{4, 8};
        ClientToScreen(source, &start);
        Screen().Run().Drag(start, target);
        Screen().Wait(100);
        EXPECT_EQ(drags.log, log);
        EXPECT_EQ(Utf8FromWide(WindowText(target)), text);
        // The client is no longer blocked.
        EXPECT_FALSE(run.Controller().IsDragDropPending());
        EXPECT_TRUE(run.Controller().GetRules().MaySend());
    }
}

// Reads the colour bitmap with four bytes for each pixel, so the number of elements is width times
// height of the cursor. The cursor shown must have such a bitmap; a monochrome one has no
// hbmColor.
std::vector<uint32_t> PixelsOfCursor()
{
    ICONINFO parts{};
    BITMAP cursor{};
    GetIconInfo(GetCursor(), &parts);
    GetObject(parts.hbmColor, sizeof cursor, &cursor);
    std::vector<uint32_t> pixels(static_cast<size_t>(cursor.bmWidth) * static_cast<size_t>(cursor.bmHeight));
    GetBitmapBits(parts.hbmColor, static_cast<LONG>(pixels.size() * sizeof(uint32_t)), pixels.data());
    // GetIconInfo() creates both bitmaps for the caller. Without these calls each look at the
    // cursor would leak two of them; the cursor itself stays as it is.
    DeleteObject(parts.hbmColor);
    DeleteObject(parts.hbmMask);
    return pixels;
}

// The number serves both as the drink's colour for DrawCup() and as the number of the picture, so
// a test names a picture by its drink.
Commands Cups(std::initializer_list<int32_t> drinks)
{
    Commands commands;
    for (const int32_t drink : drinks) {
        const std::vector<uint8_t> cup = sample::DrawCup(static_cast<uint32_t>(drink));
        commands.Picture(drink, {reinterpret_cast<const char*>(cup.data()), cup.size()});
    }
    return commands;
}

TEST(ServerDrags, ShowTheirPictureFromTheFirstMoveOn)
{
    TestStage stage;
    const auto form =
        Form(100, "List")
            .Size(300, 200)
            .Add(sample::ListBox(kServerFrom, {"apples", "pears"}).At(10, 10, 100, 60).Reports({kServerDrags}))
            .Add(MaskEdit(kServerTo, "plums").At(10, 100, 100, 20));
    DragServer drags;
    Server server(Cups({0x4A2A18, 0xC08040}).Show(form),
                  [&](const S_Event& event, Commands& commands) { drags.Answer(event, commands); });
    ClientRun run(server);
    // Relative to the list until the loop below converts them. The list is 100 wide, so x = 130
    // lies beside it, and the first move already leaves the element.
    POINT entry{10, 8}, beside{130, 8}, nowhere{130, 30};
    for (POINT* point : {&entry, &beside, &nowhere})
        ClientToScreen(run.Controller().FindElement(kServerFrom)->GetHwnd(), point);
    // Equal cursors fall together in the set, so two entries after two drags prove that the
    // pictures differed.
    std::set<std::vector<uint32_t>> looks;
    constexpr size_t kPlainCursor = 32 * 32;
    size_t size = 0;
    // insert() returns the matching entry even if it was there before, so size is also right for a
    // look that repeats an earlier one.
    const auto look = [&] { size = looks.insert(PixelsOfCursor()).first->size(); };
    const auto drag = [&](const POINT& start) {
        // The drag keeps control until the button is released, so the move, the look and the
        // release are queued before Move(beside) starts it. Queued afterwards, they would never
        // end it. The wait after the click keeps the following press from counting as a double
        // click.
        Screen()
            .Click(start)
            .Wait(1000)
            .Press()
            .Later([&] { DisplayInput().OnMouseMove(nowhere); })
            .Later(look)
            .Later([&] { DisplayInput().OnMouseButton(MouseButton::Left, false, nowhere); })
            .Move(beside)
            .Wait(1000);
    };
    for (const int32_t picture : {0x4A2A18, 0xC08040}) {
        drags.picture = picture;
        drag(entry);
        // A cursor without a picture has 32 * 32 = 1024 pixels; one that carries the cup beside
        // the arrow must be larger.
        EXPECT_GT(size, kPlainCursor);
    }
    EXPECT_EQ(drags.log, "begin endbegin end");
    EXPECT_EQ(looks.size(), 2u) << "each drag has its own";
    Screen().DoubleClick(platform::OnScreen(run.WindowOf(kServerTo), {8, 8}));
    drag(platform::OnScreen(run.WindowOf(kServerTo), {8, 8}));
    EXPECT_EQ(size, kPlainCursor) << "drags without the server have none";
}

// The server gives the parts of a cell their pictures in advance, or names one when it is asked.
TEST(ServerDrags, ShowThePictureOfThePartWhereTheyAre)
{
    constexpr int32_t kTea = 0x4A2A18, kMilk = 0xC08040;
    const TestStage stage;
    const auto form = Form(100, "Fields")
                          .Size(300, 200)
                          .Add(MaskEdit(kServerFrom, "apples").At(10, 10, 100, 20))
                          .Add(sample::Table(kServerTo, 2).At(10, 50, 200, 100).Reports({kServerDecides}))
                          .Add(sample::TextColumn(203, "Drink", 150, {"tea", "milk"}).In(kServerTo));
    // Writes a property as its number, a blob with the parts, and an end mark. Positions are
    // fractions of the cell: tea gets 0, 0, 0.5, 1, the left half, and milk 0.5, 0, 0.5, 1, the
    // right half.
    const auto writeParts = [=](C_Buffer& buffer) {
        constexpr int32_t kFeedbackAreas = 0x20000000 | 165, kEnd = -1;
        C_Buffer parts;
        for (const auto& [left, picture] : {std::pair{0.0, kTea}, std::pair{0.5, kMilk}}) {
            for (const double value : {left, 0.0, 0.5, 1.0}) // left, top, width and height
                parts.WriteDouble(value);
            parts.WriteInt32(picture);
        }
        buffer.WriteInt32(kFeedbackAreas);
        buffer.WriteBlob(parts);
        buffer.WriteInt32(kEnd);
    };
    DragServer drags;
    Server server(
        Cups({kTea, kMilk}).Show(form).Change(sample::Update(100).Set(kServerTo, sample::S_Change{0x8000, writeParts})),
        [&](const S_Event& event, Commands& commands) { drags.Answer(event, commands); });
    ClientRun run(server);
    const HWND table = run.WindowOf(kServerTo);
    const CRect cell = run.Find<C_Gui_Table>(kServerTo).GetCellRect(1, 0);
    const LONG middle = cell.CenterPoint().y;
    // 20 pixels in from either edge at half height, so one point is in the tea half and the other
    // in the milk half.
    const POINT left = platform::OnScreen(table, {cell.left + 20, middle});
    const POINT right = platform::OnScreen(table, {cell.right - 20, middle});
    const POINT start = platform::OnScreen(run.WindowOf(kServerFrom), {4, 8});
    std::vector<std::vector<uint32_t>> looks;
    platform::SetFocus(run.WindowOf(kServerFrom));
    Screen().Run().Move(start);
    // Brings the drag into the cell 3 pixels before the first recorded point, so that the first
    // look is not taken on entering.
    Screen().Later([&] { DisplayInput().OnMouseMove({left.x - 3, left.y}); });
    // The first two steps leave the choice to the parts: tea, then milk. The third stays over
    // milk, but the server names tea, so it must look like the first. The fourth keeps tea and
    // forbids the drop, which changes the arrow. The shifts of 3 pixels make each step a real
    // move.
    const struct
    {
        POINT point;
        int32_t picture; // of the server's answer
        int32_t allowed;
    } steps[] = {{left, -1, DROPEFFECT_COPY},
                 {right, -1, DROPEFFECT_COPY},
                 {{right.x + 3, right.y}, kTea, DROPEFFECT_COPY},
                 {{right.x + 6, right.y}, kTea, DROPEFFECT_NONE}};
    // The answer is set just before the move that asks for it, and the cursor is read in a
    // separate step, so that the answer can arrive in between.
    for (const auto& step : steps)
        Screen()
            .Later([&drags, &step] {
                drags.pictureOverTarget = step.picture;
                drags.allowed = step.allowed;
                DisplayInput().OnMouseMove(step.point);
            })
            .Later([&] { looks.push_back(PixelsOfCursor()); });
    // The release far outside the form ends the drag without a drop. Press and move come last,
    // since they start the drag in which all the queued steps run.
    Screen()
        .Later([&] {
            DisplayInput().OnMouseButton(MouseButton::Left, false, {500, 500});
        })
        .Press()
        .Move(POINT{start.x + 20, start.y})
        .Wait(1000);
    // Stops the test here if a step was lost, because the lines below index looks up to 3.
    ASSERT_EQ(looks.size(), std::size(steps));
    EXPECT_NE(looks[0], looks[1]);
    EXPECT_EQ(looks[0], looks[2]);
    EXPECT_NE(looks[2], looks[3]) << "the arrow beside it says that nothing can be dropped";
}

// Just enough of an enhanced metafile to be taken for one: record type 1 at the start, and the
// signature " EMF" at offset 4 + 36 = 40. The explicit length keeps the zero bytes, at which the
// literal would otherwise end.
const std::string kMetafile = std::string("\1\0\0\0", 4) + std::string(36, 'x') + " EMF";

// A window from which data of each kind can be dragged, and one that takes them away.
struct Giver : CWnd, C_DelayedRenderDrag
{
    UINT format = 0;
    C_StringA blobNames;
    // The kind named in the result of the last drag; empty after a copy.
    std::string told;

    CWnd* GetDragWindow() const override { return const_cast<Giver*>(this); }
    // StartDrag() offers a single format but both effects, so the target decides between copy and
    // move. The test has to set format before the press.
    void OnLButtonDown(UINT, CPoint point) override
    {
        SetFocus();
        PrepareDrag(point);
        StartDrag(DROPEFFECT_COPY | DROPEFFECT_MOVE, {format}, blobNames);
    }
    // Reads from a copy, so the caller's buffer keeps its reading position. The number at the
    // start has to be read first to reach the name of the kind.
    void OnDragFinished(C_Buffer& result) override
    {
        C_Buffer reader = result;
        C_StringA kind;
        reader.ReadInt32Or(0);
        reader.ReadStringA(kind);
        told = kind.GetText();
    }
    // The comma assigns the text and then returns true, which reports that there are data of this
    // kind.
    bool RenderStringA(C_StringA& text) override { return text = "Tea", true; }
    bool RenderStringU(C_StringU& text) override { return text = u"Tea", true; }
    bool RenderRtf(C_StringA& text) override { return text = "{\\rtf1 Tea}", true; }
    // A bitmap of 5 by 1 pixels: the header followed by 5 * 4 bytes of filler. Rows of 32-bit
    // pixels need no padding. The block is left to the caller.
    bool RenderGraphic(HGLOBAL& bitmap) override
    {
        const BITMAPINFOHEADER header{
            .biSize = sizeof header, .biWidth = 5, .biHeight = 1, .biPlanes = 1, .biBitCount = 32};
        std::string bytes(sizeof header + 5 * 4, 'x');
        memcpy(bytes.data(), &header, sizeof header);
        bitmap = GlobalFromBytes(std::as_bytes(std::span(bytes)));
        return bitmap != 0;
    }
    bool RenderEmf(C_StringA& bytes) override
    {
        bytes = C_StringA(kMetafile);
        return true;
    }
    bool RenderBlob(int32_t index, C_StringA& bytes) override
    {
        // Carries the number in the text, so "blob 2" at the other end proves that the wanted
        // number came through.
        bytes.Format("blob %d", index);
        return true;
    }
};

// Accepts what is dragged over it as a move and keeps the raw bytes of the dropped data in its
// format, which must be the one that the source offers.
struct Taker : CWnd, COleDropTarget
{
    UINT format = 0;
    std::string bytes;
    // Needs an existing window, so it is called after CreateEx().
    void Open() { Register(this); }
    DROPEFFECT OnDragEnter(CWnd*, COleDataObject*, DWORD, CPoint) override { return DROPEFFECT_MOVE; }
    DROPEFFECT OnDragOver(CWnd*, COleDataObject*, DWORD, CPoint) override { return DROPEFFECT_MOVE; }
    BOOL OnDrop(CWnd*, COleDataObject* data, DROPEFFECT, CPoint) override
    {
        // Stays alive until the end of the method, so the number is set while GetGlobalData()
        // makes the source render its data.
        const C_WantedBlob wanted(kWantedBlob);
        const HGLOBAL block = data->GetGlobalData(format);
        // Takes the whole block, zero bytes included. A block can be larger than its data, which
        // is why the tests compare only the beginning. Without a block the bytes are empty and the
        // drop is reported as failed.
        bytes = block ? std::string(static_cast<const char*>(GlobalLock(block)), GlobalSize(block)) : "";
        GlobalFree(block);
        return block != 0;
    }
};

TEST(Drags, TheResultNamesTheKindOfTheMovedData)
{
    const TestStage stage;
    Giver giver;
    giver.CreateEx(0, nullptr, u"giver", WS_POPUP | WS_VISIBLE, {0, 0, 100, 100}, nullptr, 0);
    Taker taker;
    taker.CreateEx(0, nullptr, u"taker", WS_POPUP | WS_VISIBLE, {100, 0, 300, 100}, nullptr, 0);
    taker.Open();
    for (const auto& [format, kind] : {std::pair<UINT, const char*>{CF_UNICODETEXT, "STRING"},
                                       {GetDataFormats().richText, "RTF"},
                                       {CF_DIB, "GRAPHIC"},
                                       {CF_ENHMETAFILE, "EMF"},
                                       {GetDataFormats().blobData, "OBJECT"}}) {
        giver.format = taker.format = format;
        // x = 50 lies in the giver and x = 200 in the taker. The wait separates the press from
        // that of the previous round, so that the two do not make a double click.
        Screen().Wait(1000).Drag(POINT{50, 50}, POINT{200, 50});
        EXPECT_EQ(giver.told, kind);
    }
    // The windows go before their objects and the stage do.
    taker.DestroyWindow();
    giver.DestroyWindow();
}

TEST(Drags, BringSelectedTextsToProgramsOfAnyAge)
{
    const TestStage stage;
    Server server(Commands().Show(Form(100, "Fields").Add(MaskEdit(kServerFrom, "apples").At(10, 10, 100, 20))));
    ClientRun run(server);
    Taker taker;
    taker.CreateEx(0, nullptr, u"taker", WS_POPUP | WS_VISIBLE, {700, 0, 900, 100}, nullptr, 0);
    taker.Open();
    const HWND field = run.WindowOf(kServerFrom);
    // The wide text begins with the bytes 'a', 0, 'p', 0, so only its first letter can be compared
    // as a plain string.
    for (const auto& [format, text] : {std::pair<UINT, std::string>{CF_TEXT, "apples"}, {CF_UNICODETEXT, "a"}}) {
        taker.format = format;
        platform::SetFocus(field);
        Screen().Run().Key('A', {VK_CONTROL}).Wait(1000).Drag(platform::OnScreen(field, {4, 8}), taker.m_hWnd);
        EXPECT_EQ(taker.bytes.substr(0, text.size()), text) << format;
    }
    taker.DestroyWindow();
}

// The server allows both effects, and the key decides. A move names the kind of the data to the
// source, here "STRING"; a copy names none.
TEST(ServerDrags, CopyWhereCtrlIsHeld)
{
    const TestStage stage;
    const auto form =
        Form(100, "Fields").Add(MaskEdit(kServerTo, "pears").At(10, 10, 100, 20).Reports({kServerDecides}));
    DragServer drags;
    drags.allowed = DROPEFFECT_COPY | DROPEFFECT_MOVE;
    Server server(Commands().Show(form),
                  [&](const S_Event& event, Commands& commands) { drags.Answer(event, commands); });
    ClientRun run(server);
    Giver giver;
    giver.CreateEx(0, nullptr, u"giver", WS_POPUP | WS_VISIBLE, {600, 0, 700, 100}, nullptr, 0);
    giver.format = CF_UNICODETEXT;
    for (const bool copies : {false, true}) {
        if (copies)
            Screen().HoldKey(VK_CONTROL);
        Screen().Drag(giver.m_hWnd, run.WindowOf(kServerTo)).Wait(1000);
        // Let go only after the wait, so that Ctrl is down for the whole drag, including the drop.
        Screen().LetKeyGo(VK_CONTROL);
        EXPECT_EQ(giver.told, copies ? "" : "STRING");
    }
    giver.DestroyWindow();
}

// Each kind travels twice: from the server's element to Taker, then from Giver to the element
// where the server decides. kind, offered and format are changed together, since they describe the
// same data to three different parties.
TEST(ServerDrags, ExchangeEachKindOfDataWithOtherPrograms)
{
    constexpr int32_t kCup = 1001;
    const TestStage stage;
    const std::vector<uint8_t> cup = sample::DrawCup(0x4A2A18);
    const auto form = Form(100, "Fields")
                          .Size(300, 100)
                          .Add(MaskEdit(kServerFrom, "apples").At(10, 10, 100, 20).Reports({kServerDrags}))
                          .Add(MaskEdit(kServerTo, "pears").At(10, 60, 100, 20).Reports({kServerDecides}));
    DragServer drags;
    drags.data.text = "from the server";
    // Refers to the picture that the server sends under the same number before it shows the form.
    drags.data.graphic.SetId(kCup);
    drags.data.metafile = C_StringA(kMetafile);
    drags.data.blobs.emplace().push_back({"second", "a blob"});
    Server server(Commands().Picture(kCup, {reinterpret_cast<const char*>(cup.data()), cup.size()}).Show(form),
                  [&](const S_Event& event, Commands& commands) { drags.Answer(event, commands); });
    ClientRun run(server);
    Giver giver;
    giver.CreateEx(0, nullptr, u"giver", WS_POPUP | WS_VISIBLE, {600, 0, 700, 100}, nullptr, 0);
    Taker taker;
    taker.CreateEx(0, nullptr, u"taker", WS_POPUP | WS_VISIBLE, {700, 0, 900, 100}, nullptr, 0);
    taker.Open();
    // given is the beginning of what Taker receives, and taken is what the server logs. For the
    // bitmap, '(' is 40, the size of its header, and '@' is 64, its width, each as a little-endian
    // number of four bytes.
    const struct
    {
        int32_t kind;
        uint8_t offered;
        UINT format;
        std::string given, taken;
    } cases[] = {
        {COM_OOB_DAD_S2F_RequestStringA, kOffersTextA, CF_TEXT, "from the server", "Tea"},
        {COM_OOB_DAD_S2F_RequestRTF, kOffersRichText, GetDataFormats().richText, "from the server", "{\\rtf1 Tea}"},
        {COM_OOB_DAD_S2F_RequestGraphic, kOffersGraphic, CF_DIB, std::string("(\0\0\0@\0\0\0", 8), "5"},
        {COM_OOB_DAD_S2F_RequestEMF, kOffersMetafile, CF_ENHMETAFILE, kMetafile, kMetafile},
        {COM_OOB_DAD_S2F_RequestBlob, kOffersBlobs, GetDataFormats().blobData, "a blob", "blob 2"},
    };
    for (const auto& [kind, offered, format, given, taken] : cases) {
        drags.kind = kind;
        drags.offered = offered;
        giver.format = taker.format = format;
        drags.log = taker.bytes = "";
        const HWND source = run.Controller().FindElement(kServerFrom)->GetHwnd();
        POINT start{4, 8};
        ClientToScreen(source, &start);
        platform::SetFocus(source);
        Screen().Run().Drag(start, taker.m_hWnd).Wait(1000);
        EXPECT_EQ(drags.log, kind == COM_OOB_DAD_S2F_RequestBlob ? "begin wants 2 end" : "begin wants end");
        EXPECT_EQ(taker.bytes.substr(0, given.size()), given) << kind;
        drags.log = "";
        giver.blobNames = offered == kOffersBlobs ? "offer.pdf" : "";
        Screen().Drag(giver.m_hWnd, run.Controller().FindElement(kServerTo)->GetHwnd()).Wait(1000);
        EXPECT_EQ(drags.log, "enter drop gets '" + taken + "' end") << kind;
        // Builds the description that the client should have sent and looks for it inside the last
        // record. Its header is cut off, because there the description stands in the middle of
        // other fields.
        C_QuarnKelvaneProviderData offer;
        offer.offeredData = offered;
        if (offered == kOffersBlobs)
            offer.names.Add("offer.pdf");
        C_Buffer told;
        offer.WriteNested(told);
        EXPECT_FALSE(std::ranges::search(drags.seen.GetBytes(), told.GetBytes().subspan(C_Buffer::kHeader)).empty())
            << kind;
        // Maps each format back on its own: it must lead to the same offer that it came from.
        for (const UINT each : GetFormatsOf(offered))
            EXPECT_EQ(GetOfferedData(std::array{each}), offered) << "it is dragged as nothing else";
    }
    EXPECT_EQ(GetFormatsOf(kOffersTextA | kOffersGraphic), (std::vector<UINT>{CF_TEXT, CF_DIB}));
    taker.DestroyWindow();
    giver.DestroyWindow();
}

// The user still holds the button, or closes the menu with a click on the text.
TEST(ServerDrags, DoNotBeginWithThePressBeforeAMenuOfTheServer)
{
    const TestStage stage;
    // Without a callback the events stay with the server until NextEvent() fetches them below.
    Server server(Commands().Show(
        Form(100, "Fields").Add(MaskEdit(kServerFrom, "apples").At(10, 10, 100, 20).Reports({kServerDrags}))));
    ClientRun run(server);
    const HWND field = run.WindowOf(kServerFrom);
    const POINT text = platform::OnScreen(field, {4, 8});
    for (const bool hasMenu : {false, true}) {
        platform::SetFocus(field);
        Screen().Run().Key('A', {VK_CONTROL}).Wait(1000).Move(text).Press();
        if (hasMenu) {
            server.Send(Commands().Popup(12, {{3, "&Yes"}}));
            // Queued beforehand, because the open menu keeps control until it is closed.
            Screen().Later([] { Screen().Key(VK_ESCAPE); });
            run.Controller().SendHeartbeat(true);
            Screen().Run();
        }
        Screen().Move(POINT{text.x + 30, text.y}).Release();
        bool hasBegun = false;
        // Reads on until nothing arrives within the 300 given, shown by the code -1. This also
        // leaves no event of the first round that the second could mistake for its own.
        for (S_Event event; (event = server.NextEvent(300)).code != -1;)
            hasBegun |= event.code == COM_DAD_BeginDrag;
        EXPECT_EQ(hasBegun, !hasMenu);
    }
}

TEST(ServerDrags, MayPassOverAnElement)
{
    constexpr int32_t kPlain = 203;
    // Only a drag from the server's own element logs "begin" and "enter again"; a plain field and
    // another window look alike to the target.
    for (const auto& [from, log] : {std::pair<int32_t, const char*>{kPlain, "enter leave end"},
                                    {0, "enter leave end"}, // from another program
                                    {kServerFrom, "begin enter again leave end"}}) {
        const TestStage stage;
        const auto form = Form(100, "Fields")
                              .Size(300, 200)
                              .Add(MaskEdit(kServerFrom, "apples").At(10, 10, 100, 20).Reports({kServerDrags}))
                              .Add(MaskEdit(kServerTo, "pears").At(10, 60, 100, 20).Reports({kServerDecides}))
                              .Add(MaskEdit(kPlain, "plums").At(10, 100, 100, 20));
        DragServer drags;
        Server server(Commands().Show(form),
                      [&](const S_Event& event, Commands& commands) { drags.Answer(event, commands); });
        ClientRun run(server);
        Giver giver;
        giver.CreateEx(0, nullptr, u"giver", WS_POPUP | WS_VISIBLE, {0, 170, 50, 260}, nullptr, 0);
        giver.format = CF_UNICODETEXT;
        const HWND source = from ? run.WindowOf(from) : giver.m_hWnd;
        const POINT start = platform::OnScreen(source, {4, 8});
        const POINT over = platform::OnScreen(run.WindowOf(kServerTo), {50, 10}), nowhere{500, 500};
        platform::SetFocus(source);
        Screen().Run().Move(start);
        // The second point is still over the target, so it must add nothing to the log; the third
        // leaves it. Each step copies its point, because it runs after the loop has moved on.
        for (const POINT& point : {over, POINT{over.x + 3, over.y}, nowhere})
            Screen().Later([point] { DisplayInput().OnMouseMove(point); });
        Screen()
            .Later([&] { DisplayInput().OnMouseButton(MouseButton::Left, false, nowhere); })
            .Press()
            .Move(POINT{start.x + 20, start.y})
            .Wait(1000);
        // Only the beginning is compared, so whatever is logged after the end of the drag does not
        // matter.
        EXPECT_TRUE(drags.log.starts_with(log)) << drags.log;
        EXPECT_FALSE(run.Controller().IsDragDropPending()) << log;
        EXPECT_TRUE(run.Controller().GetRules().MaySend()) << log;
        giver.DestroyWindow();
    }
}

// Sends the requests one after the other, and collects the answers.
TEST(ServerClipboard, IsReadAndFilled)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Form").Size(100, 100)));
    ClientRun run(server);
    // Skips other events until an answer arrives or none is left. A number comes back as decimal
    // text; a record comes back as its bytes without the header.
    const auto ask = [&](int32_t code, const C_Buffer& fields) {
        server.Send(Commands().Ask(code, 7, fields));
        Screen().Wait(1500);
        S_Event answer;
        do
            answer = server.NextEvent(1000);
        while (answer.code != COM_OOB_Returns_C_Buffer && answer.code != COM_OOB_Returns_int && answer.code != -1);
        if (answer.code == COM_OOB_Returns_int)
            return std::to_string(answer.GetNumber(1));
        return answer.GetText().substr(C_Buffer::kHeader);
    };
    // These requests start with a zero byte, and write adds what follows it. The update of the
    // clipboard starts with a 2 and is therefore built by hand.
    const auto fields = [](auto write) {
        C_Buffer buffer;
        buffer.WriteInt8(0);
        write(buffer);
        return buffer;
    };
    const C_Buffer nothing = fields([](C_Buffer&) {});

    C_Buffer text;
    text.WriteInt8(2);
    text.WriteStringU(u"a\nb");
    EXPECT_EQ(ask(COM_OOB_UpdateClipboard, text), "1");
    std::u16string now;
    EXPECT_TRUE(GetClipboardText(now));
    // Checked directly on the clipboard: the single line feed has become a carriage return and a
    // line feed.
    EXPECT_EQ(now, u"a\r\nb");
    // One leading byte, four characters of two bytes, and a terminator of two bytes: 1 + 8 + 2 =
    // 11. The length is given because the literal contains zeros.
    const std::string wide("\1a\0\r\0\n\0b\0\0\0", 11);
    EXPECT_EQ(ask(COM_OOB_QKC_XCV_ReadStringU, nothing), wide);
    EXPECT_EQ(ask(COM_OOB_QKC_XCV_ReadStringU, nothing), "\2"); // the server has this text already
    // Although the narrow text is asked for, the wide one comes back, marked by a different first
    // byte.
    EXPECT_EQ(ask(COM_OOB_QKC_XCV_ReadStringA, nothing), "\6" + wide.substr(1));

    C_QuarnKelvaneClipboardData data;
    // Both kinds go to the clipboard in one request, so the reads below can alternate between
    // them.
    data.content.blobs = {{"first", "one"}, {"second", "two!"}};
    data.content.richText = C_StringA("{\\rtf1 x}");
    EXPECT_EQ(ask(COM_OOB_QKC_FlushClipboard, fields([&](C_Buffer& buffer) { data.WriteNested(buffer); })), "1");
    const std::string rich("\1{\\rtf1 x}\0", 11);
    EXPECT_EQ(ask(COM_OOB_QKC_ReadRTF, nothing), rich);
    EXPECT_EQ(ask(COM_OOB_QKC_ReadBlobDesc, nothing), std::string("\1first\nsecond\0", 14));
    EXPECT_EQ(ask(COM_OOB_QKC_ReadRTF, nothing), rich); // the server only keeps the last text that it read
    // Blobs count from 1, so 2 is "second". The answer has a leading byte, the length 4 in four
    // bytes, and the data: 1 + 4 + 4 = 9.
    EXPECT_EQ(ask(COM_OOB_QKC_ReadBlobData, fields([](C_Buffer& buffer) { buffer.WriteInt32(2); })),
              std::string("\1\4\0\0\0two!", 9));
    // There are just two blobs; a number beyond them is answered with a single zero byte.
    EXPECT_EQ(ask(COM_OOB_QKC_ReadBlobData, fields([](C_Buffer& buffer) { buffer.WriteInt32(3); })),
              std::string(1, '\0'));
}

} // namespace
