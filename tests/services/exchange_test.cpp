// Data from other programs by drag and drop and by the clipboard, without a server.
#include "tests/platform/dragging.h"

#include "services/data_conversions.h"
#include "services/data_formats.h"
#include "services/drag_drop_edit.h"

#include "platform/controls/controls.h"
#include "platform/framework/dialog.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

using namespace client;

namespace {

TEST(Exchange, AttachmentsOfMailsLieOnTheClipboardAsBlobs)
{
    const TestStage stage;
    // A count of four bytes and one file descriptor of 332 bytes, in which the name begins at byte
    // 72. The remaining bytes are zero, which also ends the name.
    std::string description(4 + 332, '\0');
    description[0] = 1;
    // Exactly nine bytes are replaced by nine, so the length of the record and the offsets in it
    // stay the same.
    description.replace(4 + 72, 9, "offer.pdf");
    const auto mail = std::make_shared<COleDataSource>();
    // The description contains zero bytes, so it is passed as bytes with a length and not as a
    // text that would end at the first zero.
    const auto put = [&](UINT format, const std::string& bytes) {
        mail->CacheGlobalData(format, GlobalFromBytes(std::as_bytes(std::span(bytes))));
    };
    put(GetDataFormats().newFiles, description);
    put(GetDataFormats().newFileContents, "%PDF");
    // Mail programs may offer a link beside the file. The results below show that the attachment
    // wins over this text.
    mail->CacheGlobalData(CF_UNICODETEXT, GlobalFromText(u"imap://mail/1?part=2"));

    C_StringU text;
    C_StringA name, bytes;
    EXPECT_TRUE(BuildDropFileListU(COleDataObject(mail), text));
    EXPECT_EQ(text, u"FDROP:");
    EXPECT_TRUE(BuildDropFileListA(COleDataObject(mail), name));
    EXPECT_EQ(name, "FDROP:");
    // No data object is passed here, so the name and the bytes come from what the calls above have
    // left behind. Those calls therefore have to run first.
    EXPECT_TRUE(GetDataObjectBlobDescription({}, name));
    EXPECT_EQ(name, "offer.pdf");
    EXPECT_TRUE(GetDataObjectBlob({}, 1, bytes));
    EXPECT_EQ(bytes, "%PDF");
}

TEST(Exchange, RichTextsKeepTheirLettersAsPlainOnes)
{
    const TestStage stage;
    const auto server = std::make_shared<COleDataSource>();
    // The letter U+0142 comes as a Unicode control with "?" as its replacement, the other as a
    // byte of the code page. The page number control has no text, and the line control becomes a
    // line break.
    constexpr char kRich[] = "{\\rtf1\\ansi Ko\\u322?\\'fc\\chpgn\\line 5}";
    PutTextOnDataSourceA(*server, kRich);
    const COleDataObject data(server);
    C_StringU text;
    C_StringA narrow, rich;
    EXPECT_TRUE(BuildDropFileListU(data, text));
    EXPECT_EQ(text, u"Ko\u0142\u00FC\r\n5");
    EXPECT_TRUE(BuildDropFileListA(data, narrow)) << "some programs read no other format";
    // The narrow text has no place for U+0142 and gets "?", while the second letter fits as the
    // byte FC.
    EXPECT_STREQ(narrow.GetText(), "Ko?\xFC\r\n5");
    EXPECT_TRUE(GetDataObjectRtf(data, rich));
    EXPECT_EQ(rich, kRich);
}

TEST(Exchange, RichTextsAreFoundInEachFormat)
{
    const TestStage stage;
    constexpr char kRich[] = "{\\rtf1 a}";
    // Plain text formats count as rich when their text begins like RTF, so the content decides
    // there and not the format.
    const struct
    {
        UINT format;
        HGLOBAL data;
        bool isRich;
    } cases[] = {
        {GetDataFormats().richText, GlobalFromTextA(kRich), true},
        {CF_TEXT, GlobalFromTextA(kRich), true},
        {CF_UNICODETEXT, GlobalFromText(u"{\\rtf1 a}"), true},
        {CF_TEXT, GlobalFromTextA("a"), false},
        {CF_UNICODETEXT, GlobalFromText(u"a"), false},
    };
    for (const auto& c : cases) {
        const auto source = std::make_shared<COleDataSource>();
        // The source takes over the memory, so each handle in the table can be used for one
        // source.
        source->CacheGlobalData(c.format, c.data);
        C_StringA text;
        EXPECT_EQ(GetDataObjectRtf(COleDataObject(source), text), c.isRich) << c.format;
        // When nothing rich is found, the text has to be empty and not just the result false.
        EXPECT_EQ(text, c.isRich ? kRich : "") << c.format;
    }
}

TEST(Exchange, FilesWithATextArePastedAsFiles)
{
    const TestStage stage;
    const auto manager = std::make_shared<COleDataSource>();
    // The text is put there first, so the files win by their kind and not by their place in the
    // order.
    manager->CacheGlobalData(CF_UNICODETEXT, GlobalFromText(u"/tmp/a.txt"));
    const std::vector<std::u16string> files{u"C:\\tmp\\a.txt", u"C:\\tmp\\b.txt"};
    manager->CacheGlobalData(CF_HDROP, GlobalFromFiles(files));
    C_StringU wide;
    C_StringA narrow;
    EXPECT_TRUE(BuildDropFileListU(COleDataObject(manager), wide));
    // Every path has its own mark and brackets, with nothing between two entries.
    EXPECT_EQ(wide, u"HDROP:<C:\\tmp\\a.txt>HDROP:<C:\\tmp\\b.txt>");
    EXPECT_TRUE(BuildDropFileListA(COleDataObject(manager), narrow));
    EXPECT_EQ(narrow.ToStringU(), wide);
}

TEST(Exchange, FieldsOfDialogsTakeTextsAndHaveAMenu)
{
    const TestStage stage;
    constexpr DialogItem kItems[] = {{1, WC_EDIT, ES_AUTOHSCROLL, 10, 10, 100, 13, {u"To: "}}};
    CDialog dialog;
    const DialogTemplate look{{u"Dialog"}, 0, 150, 50, kItems};
    dialog.Create(look);
    dialog.ShowWindow(SW_SHOW);
    const HWND field = platform::GetDlgItem(dialog, 1);
    TextGiver giver;
    giver.CreateEx(0, nullptr, u"giver", WS_POPUP | WS_VISIBLE, {600, 400, 700, 500}, nullptr, 0);
    // The fields are windows of the dialog, so they have to exist before they can be taken over.
    C_DragDropEdit::TakeFieldsOf(dialog);

    // Puts the caret behind the four characters of "To: " with nothing selected, so the drop adds
    // to the text and replaces nothing.
    platform::SendMessage(field, EM_SETSEL, 4, 4);
    Screen().Drag(giver.m_hWnd, field);
    EXPECT_EQ(giver.result, DROPEFFECT_COPY);
    EXPECT_EQ(WindowText(field), u"To: Gr\u00FC\u00DFe");
    EXPECT_EQ(platform::GetFocus(), field);

    // Each right click opens one menu and uses up one answer, in this order. The first two clicks
    // select and cut, which empties the field, and the third pastes the text back.
    Answers().Menu("Select All").Menu("Cut").Menu("Paste");
    Screen().Click(field, VK_RBUTTON).Click(field, VK_RBUTTON);
    EXPECT_EQ(WindowText(field), u"");
    Screen().Click(field, VK_RBUTTON);
    EXPECT_EQ(WindowText(field), u"To: Gr\u00FC\u00DFe");
    Screen().Key(VK_END).Type(u"x");
    // Four answers for four clicks: after select, copy and delete the field is empty, and undo
    // brings the text back. The copy is checked on the clipboard afterwards, as the deletion must
    // not touch it.
    Answers().Menu("Select All").Menu("Copy").Menu("Delete").Menu("Undo");
    Screen().Click(field, VK_RBUTTON).Click(field, VK_RBUTTON).Click(field, VK_RBUTTON);
    EXPECT_EQ(WindowText(field), u"");
    Screen().Click(field, VK_RBUTTON);
    EXPECT_EQ(WindowText(field), u"To: Gr\u00FC\u00DFex");
    std::u16string copied;
    EXPECT_TRUE(GetClipboardText(copied));
    EXPECT_EQ(copied, u"To: Gr\u00FC\u00DFex");
    // The line break between the names has to become a space, and the one at the end has to
    // vanish.
    platform::SetClipboardText(u"Anna\r\nBerg\r\n");
    Answers().Menu("Select All").Menu("Paste");
    Screen().Click(field, VK_RBUTTON).Click(field, VK_RBUTTON);
    EXPECT_EQ(WindowText(field), u"Anna Berg") << "the field has one line";
    // A read-only field refuses the drop, and the giver learns this from the effect.
    platform::SendMessage(field, EM_SETREADONLY, TRUE, 0);
    Screen().Drag(giver.m_hWnd, field);
    EXPECT_EQ(giver.result, DROPEFFECT_NONE);
}

} // namespace
