// The dialogs of shapes, pictures and links.

#include "tests/editors/editor_dialogs.h"

#include "editors/dialogs/html_dialogs.h"

#include "sample/cup_picture.h"

#include "platform/dialog/choices.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"

#include <filesystem>
#include <fstream>

namespace client::editor_dialogs {

TEST_F(EditorDialogs, ShapesTakeColoursAndKindsOfLines)
{
    // The numbers continue from the last one given: kWidth is 102, kKeepsRatio 103, kTransparent
    // 106, kLineStyle 109 and kWeight 110.
    enum {
        kHeight = 101,
        kWidth,
        kKeepsRatio,
        kChooseFill = 105,
        kTransparent,
        kChooseLine = 108,
        kLineStyle,
        kWeight,
    };
    S_TextObject box;
    box.kind = S_TextObject::Shape;
    box.shape = S_TextObject::TextBox;
    box.lineStyle = S_TextObject::Solid;
    box.width = box.height = 1134;
    mEngine.InsertObject(box);
    // Each step starts from the object the previous one left, so their order matters. The wanted
    // changes are applied to box, which is compared as a whole and so also reveals unintended
    // changes.
    const struct
    {
        const char* about;
        std::function<void(HWND)> change;
        std::function<void(S_TextObject&)> wanted;
    } steps[] = {
        {"colours and a dotted line",
         [](HWND dialog) {
             EXPECT_TRUE(IsDlgButtonChecked(dialog, kTransparent));
             // The colours are handed out in the order of the clicks below, yellow for the fill
             // and blue for the line.
             Answers().Color(RGB(255, 255, 0)).Color(RGB(0, 0, 255));
             Click(dialog, kChooseFill);
             // Choosing a fill colour has to end the transparency by itself.
             EXPECT_FALSE(IsDlgButtonChecked(dialog, kTransparent));
             Click(dialog, kChooseLine);
             EXPECT_TRUE(IsWindowEnabled(GetDlgItem(dialog, kWeight)));
             Choose(dialog, kLineStyle, 2);
             // The weight can be entered for a solid line but not for a dotted one.
             EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kWeight)));
         },
         [](S_TextObject& object) {
             object.fill = RGB(255, 255, 0);
             object.lineColour = RGB(0, 0, 255);
             object.lineStyle = S_TextObject::Dotted;
         }},
        {"transparent, without a line",
         [](HWND dialog) {
             Click(dialog, kTransparent);
             Choose(dialog, kLineStyle, 0);
             EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kChooseLine)));
         },
         [](S_TextObject& object) {
             // No fill is stored as the automatic colour. The line colour isn't mentioned here, so
             // it must stay blue even though no line is drawn.
             object.fill = kAutomaticColour;
             object.lineStyle = S_TextObject::NoLine;
         }},
        {"white, and only wider",
         [](HWND dialog) {
             // Ending the transparency gives a white fill; the earlier yellow does not return.
             Click(dialog, kTransparent);
             // The ratio is kept by default, so it is switched off here to let the width grow to 4
             // cm while the height stays at 1134.
             Click(dialog, kKeepsRatio);
             SetFocus(GetDlgItem(dialog, kWidth));
             SetDlgItemText(dialog, kWidth, u"4");
         },
         [](S_TextObject& object) {
             object.fill = RGB(255, 255, 255);
             object.width = 2268;
         }},
        {"twice as high, in the new proportions",
         [](HWND dialog) {
             // The field gets the focus before its text, as it would when a user types, because
             // height and width can each change the other.
             SetFocus(GetDlgItem(dialog, kHeight));
             SetDlgItemText(dialog, kHeight, u"4");
         },
         [](S_TextObject& object) {
             // The ratio is kept again in each new dialog and comes from the present size, 1134 to
             // 2268. The width is therefore 2 * 2268 = 4536, whereas reading 8,00 cm from the
             // field would give 4535.
             object.height = 2268;
             object.width = 4536;
         }},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(step.about);
        Answers().Dialog([&](HWND dialog) {
            EXPECT_EQ(WindowText(dialog), u"Format Text Box");
            step.change(dialog);
            Click(dialog, IDOK);
        });
        ShowDrawingObjectDialog(mEditor, mEngine, &mGermany);
        step.wanted(box);
        EXPECT_TRUE(*mEngine.GetObject(0) == box);
    }
    // A line has no inside and no proportions, so the same dialog must switch off the controls for
    // both.
    box.shape = S_TextObject::Line;
    box.lineStyle = S_TextObject::Solid;
    mEngine.ReplaceObject(0, box);
    Answers().Dialog([](HWND dialog) {
        for (const int id : {kKeepsRatio, kChooseFill, kTransparent})
            EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, id))) << id;
        EXPECT_EQ(SendDlgItemMessage(dialog, kLineStyle, CB_GETCOUNT, 0, 0), 2) << "it can't be invisible";
        // Without the entry for no line the others move up by one, so dotted is 1 here and was 2
        // for the text box.
        Choose(dialog, kLineStyle, 1);
        SetDlgItemText(dialog, kHeight, u"0"); // lies flat
        Click(dialog, IDOK);
    });
    ShowDrawingObjectDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetObject(0)->lineStyle, S_TextObject::Dotted);
    // A height of 0 is accepted but stored as 1 twip, and the width stays as it was because no
    // ratio applies.
    EXPECT_EQ(mEngine.GetObject(0)->height, 1);
    EXPECT_EQ(mEngine.GetObject(0)->width, box.width);
}

TEST_F(EditorDialogs, LinksLeadToNamesAndCanBeChanged)
{
    // Checks before each entry that OK is still disabled, which proves that every one of the given
    // fields is required. The click at the end works only if the last entry has enabled it.
    const auto Fill = [](HWND dialog, std::initializer_list<std::pair<int, const char16_t*>> fields) {
        for (const auto& [id, text] : fields) {
            EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDOK)));
            SetDlgItemText(dialog, id, text);
        }
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    };
    Answers().Dialog([&](HWND dialog) { Fill(dialog, {{505, u"Prices"}, {510, u"prices"}}); });
    ShowHtmlNameDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.FindBookmark(u"prices"), 0);

    // The text begins with a space because it is inserted right behind "Prices", where the caret
    // stands after the first dialog.
    Answers().Dialog([&](HWND dialog) { Fill(dialog, {{505, u" here"}, {508, u"offer.htm"}}); });
    ShowHtmlLinkDialog(mEditor, mEngine, &mGermany);
    // Places count the visible text: "Prices" is 0 to 6 and "here" is 7 to 11. The address of the
    // link takes up none.
    mEngine.Select(7, 11);
    Answers().Dialog([](HWND dialog) {
        EXPECT_EQ(DlgItemText(dialog, 508), u"offer.htm");
        SetDlgItemText(dialog, 510, u"prices");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    EXPECT_TRUE(IsHtmlLink(mEngine));
    ShowHtmlLinkEditDialog(mEditor, mEngine, &mGermany);
    // The name is joined to the document with a #, and the document entered earlier is kept.
    EXPECT_EQ(mEngine.FindField(9)->field->GetLinkTarget(), u"offer.htm#prices");
    // Place 3 is inside the named text, which is a target and not a link.
    mEngine.SetCaret(3);
    EXPECT_FALSE(IsHtmlLink(mEngine));
    EXPECT_EQ(mEngine.GetText({0, mEngine.GetLastPlace()}), u"Prices here");

    mEngine.SelectAll();
    Answers().Dialog([](HWND dialog) {
        EXPECT_EQ(DlgItemText(dialog, 518), u"3");
        SendMessage(GetDlgItem(dialog, 520), BM_CLICK, 0, 0);
        // The button switches from a fixed size to a relative one, so the number starts again at
        // 0.
        EXPECT_EQ(DlgItemText(dialog, 518), u"0");
        SetDlgItemText(dialog, 518, u"2");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowHtmlFontSizeDialog(mEditor, mEngine, &mGermany);
    // 3 + 2 gives the HTML size 5, which is 18 points; sizes are stored in twentieths, hence 360.
    EXPECT_EQ(mEngine.GetCharacterFormat().size, 360);
    Answers().Dialog([](HWND dialog) {
        SendMessage(GetDlgItem(dialog, 520), BM_CLICK, 0, 0);
        SetDlgItemText(dialog, 518, u"-7");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowHtmlFontSizeDialog(mEditor, mEngine, &mGermany);
    // A step of -7 would fall below 1, the smallest HTML size, so the result stops there: 8
    // points, or 160.
    EXPECT_EQ(mEngine.GetCharacterFormat().size, 160) << "as small as can be";
}

TEST_F(EditorDialogs, PicturesInTheWorkingFolderHaveShortPaths)
{
    WCHAR folder[MAX_PATH] = {};
    GetCurrentDirectory(MAX_PATH, folder);
    std::u16string chosen = folder;
    // Takes the place of the file selection and returns whatever chosen holds at that moment. It
    // refers to a local variable, so the former hooks have to be back before the test ends.
    const ChoiceHooks former = SetChoiceHooks({.file = [&](FileQuestion& question) {
        question.path = chosen;
        return Choice::Accept;
    }});
    Answers().Dialog([&](HWND dialog) {
        chosen += u"\\logos\\tea.png";
        SendMessage(GetDlgItem(dialog, 498), BM_CLICK, 0, 0);
        EXPECT_EQ(DlgItemText(dialog, 497), u"logos\\tea.png");
        // This path only begins with the same letters as the working folder: C:\work would give
        // C:\work2\tea.png. It must stay complete, so comparing the beginnings of the texts is not
        // enough for shortening.
        chosen = folder + std::u16string(u"2\\tea.png"); // the other picture in the folder
        SendMessage(GetDlgItem(dialog, 498), BM_CLICK, 0, 0);
        EXPECT_EQ(DlgItemText(dialog, 497), chosen);
        // Cancelling ends the dialog without inserting anything, so neither picture has to exist.
        SendMessage(GetDlgItem(dialog, IDCANCEL), BM_CLICK, 0, 0);
    });
    ShowHtmlPictureDialog(mEditor, mEngine, &mGermany);
    SetChoiceHooks(former);
}

TEST_F(EditorDialogs, PicturesOfPagesStandWhereTheUserWants)
{
    constexpr int kFile = 497, kInTheMiddle = 500, kToTheRight = 506;
    const std::string file = (std::filesystem::temp_directory_path() / "dialogs_test.png").string();
    // The dialogs below read a real picture, so one is drawn and written to the temporary folder.
    // The unnamed stream closes at the end of its statement, and the file is complete before the
    // first dialog opens.
    const std::vector<uint8_t> cup = sample::DrawCup(0x4A2A18);
    std::ofstream(file, std::ios::binary)
        .write(reinterpret_cast<const char*>(cup.data()), static_cast<std::streamsize>(cup.size()));
    Answers().Dialog([&](HWND dialog) {
        SetDlgItemText(dialog, kFile, UnmapPath(file).c_str());
        SendMessage(GetDlgItem(dialog, kToTheRight), BM_CLICK, 0, 0);
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowHtmlPictureDialog(mEditor, mEngine, &mGermany);
    const S_TextObject* const picture = mEngine.GetObject(0);
    // A picture at the side has a place of its own, and only then may place be dereferenced. One
    // in the middle stands in the line and is described by inLine instead.
    ASSERT_TRUE(picture && picture->place);
    EXPECT_EQ(picture->place->side, S_ObjectPlace::Right);

    Answers().Dialog([&](HWND dialog) {
        SetDlgItemText(dialog, kFile, UnmapPath(file).c_str());
        SendMessage(GetDlgItem(dialog, kInTheMiddle), BM_CLICK, 0, 0);
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    // The caret has to be read before the dialog inserts the picture there, since this is how the
    // picture is found afterwards.
    const TextPlace second = mEngine.GetCaret();
    ShowHtmlPictureDialog(mEditor, mEngine, &mGermany);
    ASSERT_TRUE(mEngine.GetObject(second));
    EXPECT_EQ(mEngine.GetObject(second)->inLine, S_TextObject::Middle);

    enum { kAsGraphic = 503, kGraphic = 507, kDocument = 508 };
    Answers().Dialog([&](HWND dialog) {
        SendMessage(GetDlgItem(dialog, kAsGraphic), BM_CLICK, 0, 0);
        SetDlgItemText(dialog, kGraphic, UnmapPath(file).c_str());
        SetDlgItemText(dialog, kDocument, u"offer.htm");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    const TextPlace place = mEngine.GetCaret();
    ShowHtmlLinkDialog(mEditor, mEngine, &mGermany);
    // The file is needed until the last dialog has closed, and not for the checks that follow.
    std::filesystem::remove(file);
    EXPECT_TRUE(mEngine.GetObject(place));
    // Picture and field are found at the same place: the picture is what the link shows, in place
    // of a text.
    ASSERT_TRUE(mEngine.FindField(place));
    EXPECT_EQ(mEngine.FindField(place)->field->GetLinkTarget(), u"offer.htm");
}

TEST_F(EditorDialogs, ShapesHaveLinesOfQuarterPoints)
{
    enum { kWeight = 110, kOrder = 111 };
    S_TextObject box;
    box.kind = S_TextObject::Shape;
    box.width = box.height = 1440;
    mEngine.InsertObject(box);
    Answers().Dialog([](HWND dialog) {
        SetDlgItemText(dialog, kWeight, u"1,1");
        SetFocus(GetDlgItem(dialog, kWeight));
        Screen().Key(VK_UP);
        // The arrow adds a quarter point without rounding to a whole quarter: 1,1 + 0,25 = 1,35.
        EXPECT_EQ(DlgItemText(dialog, kWeight), u"1,35");
        SetDlgItemText(dialog, kOrder, u"-5");
        // A negative number is corrected in the field at once, without waiting for OK.
        EXPECT_EQ(DlgItemText(dialog, kOrder), u"0");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowDrawingObjectDialog(mEditor, mEngine, &mGermany);
    // Line widths are stored in twentieths of a point: 1,35 * 20 = 27.
    EXPECT_EQ(mEngine.GetObject(0)->lineWidth, 27);
}

TEST_F(EditorDialogs, PicturesKeepTheirProportions)
{
    S_TextObject picture;
    picture.width = 2880;
    picture.height = 1440;
    mEngine.InsertObject(picture);
    Answers().Dialog([&](HWND dialog) {
        SetFocus(GetDlgItem(dialog, 101));
        SetDlgItemText(dialog, 101, u"1,5");
        SetFocus(GetDlgItem(dialog, 102));
        // The picture is twice as wide as it is high, so a height of 1,5 cm fills in a width of
        // 3,00.
        EXPECT_EQ(DlgItemText(dialog, 102), u"3,00");
        // The text changes while the dialog is open and moves the picture from place 0 to 3. OK
        // has to change the picture where it is now.
        mEngine.InsertText(0, u"Tea", {}); // by the server
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowDrawingObjectDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetObject(3)->height, 850);
    // The width is twice the stored height, 2 * 850 = 1700. Converting the 3,00 cm shown in the
    // field would give 1701 and shift the proportions slightly.
    EXPECT_EQ(mEngine.GetObject(3)->width, 1700);
}

} // namespace client::editor_dialogs
