/*
 * Runs the dialogs of the web page editor and hands their results to the engine. The dialog
 * classes only gather values in their members; the functions at the end test whether the document
 * may change, run a dialog, read a picture file if one is needed, and only then touch the engine.
 * Where one choice takes several changes, as with pictures, links and names, a C_EditStep is
 * opened before the first of them. Dialogs with file fields share a base that fills these fields
 * from a file question and then calls Update, in which a derived class enables or disables OK.
 */
#include "editors/dialogs/html_dialogs.h"

#include "editors/dialogs/dialog_kit.h"

#include "base/text/number_texts.h"
#include "platform/dialog/choices.h"
#include "platform/system/files.h"
#include "platform/system/formatting.h"
#include "resources/texts/editor_dialogs.h"
#include "resources/texts/pages_and_tables.h"
#include "rich_text/html_reader.h"
#include "rich_text/links.h"
#include "rich_text/pictures.h"
#include "services/file_helpers.h"

#include <algorithm>
#include <optional>

namespace client {

namespace {

// Several dialogs use the same numbers, so that C_HtmlDialog recognises a browse button whichever
// dialog holds it. kPictureName is the field for the name within a document, both in the link
// dialogs and in the name dialog. The last two entries continue from kRuleHeight as 531 and 532.
enum : int {
    kPictureFile = 497,
    kPictureBrowse = 498,
    kTopSpace = 499,
    kMiddle = 500,
    kAsText = 501,
    kBottomSpace = 502,
    kAsGraphic = 503,
    kLeftSpace = 504,
    kText = 505,
    kRightSpace = 506,
    kGraphic = 507,
    kDocument = 508,
    kGraphicBrowse = 509,
    kPictureName = 510,
    kDocumentBrowse = 512,
    kSize = 518,
    kRelative = 520,
    kRange = 522,
    kRuleHeight = 530,
    kRuleColourField,
    kChooseRuleColour,
};

constexpr UiText kBrowse{u"..."};

// The two %s here and in kGraphicFilter are filled in C_HtmlDialog::OnItem, first with the word
// for pictures and then with the one for all files. kDocumentFilter has no placeholder and is
// passed on as it is.
constexpr char16_t kPictureFilter[] = u"%s (*.bmp, *.wmf, *.png *.jpg *.tif, *.gif)|*.bmp; *.wmf; *.png; *.jpg; *.tif; "
                                      u"*.gif|%s (*.*)|*.*||";
constexpr char16_t kGraphicFilter[] = u"%s (*.bmp, *.wmf, *.tiff, *.gif)|*.bmp; *.wmf; *.tiff; *.gif|%s (*.*)|*.*||";
constexpr char16_t kDocumentFilter[] = u"HTML (*.htm)|*.htm|Adobe PDF-files (*.pdf)|*.pdf|All files (*.*)|*.*||";

// Returns the path relative to the client's working folder, if the file is in there.
std::u16string FromWorkingFolder(const std::u16string& path)
{
    WCHAR buffer[MAX_PATH] = {};
    const DWORD length = platform::GetCurrentDirectory(MAX_PATH, buffer);
    // The call returns 0 on failure, and the size it needs when the buffer is too short. In both
    // cases the buffer holds no usable folder, so the full path is kept.
    if (length == 0 || length >= MAX_PATH)
        return path;
    C_StringU folder(buffer);
    // The closing backslash makes the comparison stop at a whole folder name: with C:\Site as the
    // folder, C:\Site\img\a.bmp becomes img\a.bmp, but C:\Site2\a.bmp stays whole. The root of a
    // drive already ends in one.
    if (!folder.EndsWith(u"\\"))
        folder += u"\\";
    return C_StringU(path).StartsWith(folder) ? path.substr(folder.GetLength()) : path;
}

// A dialog with fields for files and texts. OK is disabled until these are filled.
class C_HtmlDialog : public C_EditorDialog
{
public:
    using C_EditorDialog::C_EditorDialog;

protected:
    // Called once when the dialog opens and again after each change of a text or click on a
    // control. An override must read the controls themselves, because the members of the dialogs
    // take their new values only in OnOK.
    virtual void Update() {}

    std::u16string TextOf(int id) const { return DlgItemText(m_hWnd, id); }
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        // Derived classes fill their fields before they call this OnInitDialog, so that Update
        // already judges the first values.
        Update();
        return TRUE;
    }
    void OnItem(int id, UINT code) override
    {
        // Other notifications, such as a change of focus, can't alter what Update looks at.
        if (code != EN_CHANGE && code != BN_CLICKED)
            return;
        const auto filter = [](const char16_t* files) {
            return platform::Format(files, texts::kGraphicFiles.ForThread(), texts::kAllFiles.ForThread());
        };
        // The two buttons for pictures share the setting BmpDir, so each begins in the folder that
        // the other used last. Clicks on other controls pass through to Update, which is how a
        // switched radio button takes effect.
        if (id == kPictureBrowse)
            Browse(kPictureFile, filter(kPictureFilter), u"bmp", u"BmpDir");
        else if (id == kGraphicBrowse)
            Browse(kGraphic, filter(kGraphicFilter), u"bmp", u"BmpDir");
        else if (id == kDocumentBrowse)
            Browse(kDocument, kDocumentFilter, u"htm", u"HtmlDir");
        Update();
    }

private:
    void Browse(int field, const std::u16string& filter, const char16_t* extension, const char16_t* setting)
    {
        FileQuestion question;
        question.owner = m_hWnd;
        // The present text of the field is what the question starts from. If the user cancels, the
        // field keeps it.
        question.path = TextOf(field);
        question.filter = filter;
        question.defaultExtension = extension;
        question.flags = OFN_HIDEREADONLY;
        // Only the file in the picture dialog is shortened to a relative path; graphics and
        // documents for links keep the path as it was chosen.
        if (AskForFile(question, setting))
            SetDlgItemText(field, (field == kPictureFile ? FromWorkingFolder(question.path) : question.path).c_str());
    }
};

// Returns the target of a link: a document, and a name in it.
std::u16string JoinTarget(const std::u16string& document, const std::u16string& name)
{
    // "a.htm" and "top" give "a.htm#top". An empty document gives "#top", a place in the same
    // page, and an empty name adds no "#". C_HtmlLinkEditDlg takes such a target apart again.
    return name.empty() ? document : document + u"#" + name;
}

// --- Sizes ----------------------------------------------------------------------------------------------------------

constexpr int32_t kSizes[] = {160, 200, 240, 280, 360, 480, 720}; // for the sizes 1 to 7

int FindSize(int32_t size) // of letters; returns the nearest one
{
    // If two sizes are equally near, min_element keeps the first: 220 is 20 away from both 200 and
    // 240 and gives 2. Values outside the table end at 1 or 7. The 1 is added because the table
    // counts from 0.
    const auto nearest = std::ranges::min_element(kSizes, {}, [size](int32_t other) { return std::abs(other - size); });
    return static_cast<int>(nearest - std::begin(kSizes)) + 1;
}
// Relative sizes count from this one, so +1 means 4 and -1 means 2.
constexpr int kUsualSize = 3;
constexpr int kMostSize = 7;

constexpr DialogItem kSizeItems[] = {
    Label(7, 8, 50, texts::kFontSize),
    Control(kSize, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, 62, 8, 30, 13),
    Label(96, 8, 36, {u"(1..7):"}, kRange),
    Check(kRelative, 62, 28, 70, texts::kRelative),
    OkButton(28, 48),
    CancelButton(82, 48),
};
constexpr DialogTemplate kSizeDialog{texts::kFontSizeTitle, 0, 139, 69, kSizeItems};

class C_HtmlFontSizeDlg : public C_HtmlDialog
{
public:
    // `size` is an absolute size from 1 to 7, and the box for relative sizes starts without a
    // tick.
    C_HtmlFontSizeDlg(HWND owner, int size, DialogCountry country)
        : C_HtmlDialog(kSizeDialog, owner, country)
        , mSize(size)
    {
    }
    int GetSize() const { return mSize; } // from 1 to 7

protected:
    BOOL OnInitDialog() override
    {
        SetDlgItemInt(m_hWnd, kSize, mSize);
        return C_HtmlDialog::OnInitDialog();
    }
    // Converts the number when the user switches between absolute and relative sizes, so that it means the same.
    void OnItem(int id, UINT code) override
    {
        // The base isn't called, so OK stays enabled whatever is typed; OnOK judges the number
        // instead.
        if (id != kRelative || code != BN_CLICKED)
            return;
        const bool isRelative = IsChecked(kRelative);
        // The box already has its new state here. Ticking it turns 5 into 2, and clearing it turns
        // 2 back into 5. The clamp matters for numbers that have no counterpart: a relative -7
        // would become -4 and is raised to 1.
        const int size = ParseInt(TextOf(kSize)) + (isRelative ? -kUsualSize : kUsualSize);
        SetDlgItemInt(m_hWnd, kSize, std::clamp(size, isRelative ? -kMostSize : 1, kMostSize));
        SetDlgItemText(kRange, isRelative ? u"(-7..7):" : u"(1..7):");
    }
    void OnOK() override
    {
        const bool isRelative = IsChecked(kRelative);
        const int size = ParseInt(TextOf(kSize));
        // Zero is allowed only as a relative size, where it means 3. For a number out of range the
        // dialog stays open with the whole text selected, ready to be typed over.
        if (size < -kMostSize || size > kMostSize || (!isRelative && size < 1)) {
            GotoDlgCtrl(GetDlgItem(kSize));
            Ask(kSize, EM_SETSEL, 0, -1);
            return;
        }
        // Relative numbers are accepted from -7 to 7, but their sum can lie outside the sizes: 7
        // gives 10 and ends as 7, -7 gives -4 and ends as 1. Callers index kSizes with the result
        // minus 1, so it must stay from 1 to 7.
        mSize = std::clamp(isRelative ? size + kUsualSize : size, 1, kMostSize);
        EndDialog(IDOK);
    }

private:
    static void SetDlgItemInt(HWND dialog, int id, int value)
    {
        C_StringU text;
        text.Format(u"%d", value);
        platform::SetDlgItemText(dialog, id, text.GetText());
    }

    int mSize;
};

// --- Pictures -------------------------------------------------------------------------------------------------------

constexpr DialogItem kInsertPictureItems[] = {
    Label(7, 7, 30, texts::kFileTitle),
    Control(kPictureFile, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, 42, 7, 168, 13),
    Button(kPictureBrowse, 214, 7, 24, kBrowse),
    Group(7, 26, 231, 27, texts::kAlignment),
    Radio(kTopSpace, 14, 37, 36, texts::kToTheTop, true),
    Radio(kMiddle, 52, 37, 42, texts::kToTheMiddle),
    Radio(kBottomSpace, 96, 37, 42, texts::kToTheBottom),
    Radio(kLeftSpace, 140, 37, 48, texts::kToTheLeft),
    Radio(kRightSpace, 190, 37, 44, texts::kToTheRight),
    OkButton(134, 60),
    CancelButton(188, 60),
};
constexpr DialogTemplate kInsertPictureDialog{texts::kInsertPicture, 0, 245, 81, kInsertPictureItems};

// The five radio buttons are one choice, but it ends in two members: top, middle and bottom decide
// how the picture stands in its line, left and right put it at a side of the text.
class C_HtmlGraphicDlg : public C_HtmlDialog
{
public:
    C_HtmlGraphicDlg(HWND owner, DialogCountry country)
        : C_HtmlDialog(kInsertPictureDialog, owner, country)
    {
    }
    const std::u16string& GetFile() const { return mFile; }
    void Place(S_TextObject& picture) const // changes the picture as the user has chosen
    {
        picture.inLine = mInLine;
        // Without a side, the place that the picture got when it was inserted is left alone. With
        // one, the whole place is replaced, and its other members take their defaults.
        if (mSide)
            picture.place = S_ObjectPlace{.side = *mSide};
    }

protected:
    BOOL OnInitDialog() override
    {
        CheckDlgButton(kBottomSpace, TRUE);
        return C_HtmlDialog::OnInitDialog();
    }
    void Update() override { Enable(IDOK, !TextOf(kPictureFile).empty()); }
    void OnOK() override
    {
        mFile = TextOf(kPictureFile);
        // Bottom, left and right all end as OnLine; for the last two, mSide carries the real
        // choice.
        mInLine = IsChecked(kTopSpace) ? S_TextObject::Top
                  : IsChecked(kMiddle) ? S_TextObject::Middle
                                       : S_TextObject::OnLine;
        if (IsChecked(kLeftSpace) || IsChecked(kRightSpace))
            mSide = IsChecked(kLeftSpace) ? S_ObjectPlace::Left : S_ObjectPlace::Right;
        if (!mFile.empty())
            EndDialog(IDOK);
    }

private:
    std::u16string mFile;
    S_TextObject::InLine mInLine = S_TextObject::OnLine;
    // Empty while the picture stands in the line.
    std::optional<S_ObjectPlace::Side> mSide;
};

// --- Lines across the page ------------------------------------------------------------------------------------------

constexpr DialogItem kRuleItems[] = {
    Label(7, 7, 62, texts::kHeightPt),
    Field(kRuleHeight, 73, 7),
    Arrows(kRuleHeight),
    Label(7, 25, 62, texts::kFillColorLabel),
    Control(kRuleColourField, WC_STATIC, SS_OWNERDRAW | WS_BORDER, 73, 25, 48, 13),
    Button(kChooseRuleColour, 125, 24, 18, kBrowse),
    OkButton(39, 46),
    CancelButton(93, 46),
};
constexpr DialogTemplate kRuleDialog{texts::kHorizontalRuleTitle, 0, 150, 67, kRuleItems};

class C_HtmlRuleDlg : public C_EditorDialog
{
public:
    // The height is limited to 1 to 288 points. `line` begins as a copy of the border, so the
    // paragraph isn't touched while the dialog is open.
    C_HtmlRuleDlg(HWND owner, const S_Border& shown, DialogCountry country)
        : C_EditorDialog(kRuleDialog, owner, country, {{kRuleHeight, 1, 288, MeasureUnit::Points}})
        , line(shown)
    {
    }

    // The colour in here changes as soon as one is chosen, the width only with OK. The caller must
    // therefore use it only after IDOK.
    S_Border line;

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        SetMeasure(kRuleHeight, line.width);
        return TRUE;
    }
    void OnItem(int id, UINT code) override
    {
        // ChooseColour writes straight into `line`. The field has no colour of its own and must be
        // redrawn, which leads to OnDrawItem.
        if (id == kChooseRuleColour && code == BN_CLICKED && ChooseColour(line.colour, kRuleColour))
            platform::InvalidateRect(Item(kRuleColourField), nullptr, TRUE);
    }
    void OnDrawItem(int, DRAWITEMSTRUCT* item) override { DrawColour(item, line.colour); }
    void OnOK() override
    {
        int32_t height = 0;
        if (!TakeMeasure(kRuleHeight, height))
            return;
        // Even in twips the limit of 288 points is only 5760, so the cast loses nothing. A much
        // higher limit in the constructor would need a wider type.
        line.width = static_cast<int16_t>(height);
        EndDialog(IDOK);
    }
};

// --- Links ----------------------------------------------------------------------------------------------------------

constexpr DialogItem kLinkEditItems[] = {
    Label(7, 7, 45, texts::kDocumentTitle),
    Control(kDocument, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, 57, 7, 150, 13),
    Button(kDocumentBrowse, 211, 7, 24, kBrowse),
    Label(7, 25, 45, texts::kPlainNameLabel),
    Control(kPictureName, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, 57, 25, 150, 13),
    OkButton(131, 46),
    CancelButton(185, 46),
};
constexpr DialogTemplate kLinkEditDialog{texts::kEditLink, 0, 242, 67, kLinkEditItems};

class C_HtmlLinkEditDlg : public C_HtmlDialog
{
public:
    C_HtmlLinkEditDlg(HWND owner, const std::u16string& target, DialogCountry country)
        : C_HtmlDialog(kLinkEditDialog, owner, country)
        , mTarget(target)
    {
    }
    const std::u16string& GetTarget() const { return mTarget; }

protected:
    BOOL OnInitDialog() override
    {
        // "a.htm#top" is split at 5 into "a.htm" and "top". Without a "#", rfind returns npos,
        // which min turns into the length, so that all of it is the document. The last "#" counts
        // if there are several.
        const size_t name = std::min(mTarget.rfind(u'#'), mTarget.size());
        SetDlgItemText(kDocument, mTarget.substr(0, name).c_str());
        // The second min is needed when there is no "#": the place after the end would make substr
        // throw, whereas the end itself gives an empty name.
        SetDlgItemText(kPictureName, mTarget.substr(std::min(name + 1, mTarget.size())).c_str());
        return C_HtmlDialog::OnInitDialog();
    }
    // One of the two is enough: a document alone, or a name in the same page.
    void Update() override { Enable(IDOK, !TextOf(kDocument).empty() || !TextOf(kPictureName).empty()); }
    void OnOK() override
    {
        // A target that ended in "#" comes back without it and so counts as changed, even if the
        // user typed nothing.
        mTarget = JoinTarget(TextOf(kDocument), TextOf(kPictureName));
        EndDialog(IDOK);
    }

private:
    std::u16string mTarget;
};

// The first five controls of both dialogs below. WS_GROUP on the kGraphic field ends the group
// that kAsText begins, so that just the two radio buttons exclude each other. There is no comma at
// the end; the lists add it.
#define LINK_TEXT_ITEMS                                                                                                \
    Radio(kAsText, 7, 8, 50, texts::kText, true),                                                                      \
        Control(kText, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, 62, 7, 150, 13),                              \
        Radio(kAsGraphic, 7, 26, 50, texts::kGraphic),                                                                 \
        Control(kGraphic, WC_EDIT, WS_TABSTOP | WS_BORDER | WS_GROUP | ES_AUTOHSCROLL, 62, 25, 150, 13),               \
        Button(kGraphicBrowse, 216, 25, 24, kBrowse)
constexpr DialogItem kLinkItems[] = {
    LINK_TEXT_ITEMS,
    Label(7, 45, 50, texts::kDocument),
    Control(kDocument, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, 62, 45, 150, 13),
    Button(kDocumentBrowse, 216, 45, 24, kBrowse),
    Label(7, 63, 50, texts::kPlainNameLabel),
    Control(kPictureName, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, 62, 63, 150, 13),
    OkButton(136, 84),
    CancelButton(190, 84),
};
constexpr DialogTemplate kLinkDialog{texts::kInsertLink, 0, 247, 105, kLinkItems};
// This dialog has no kDocument field, which is why C_HtmlNameInsertDlg replaces both functions
// that would read it.
constexpr DialogItem kNameItems[] = {
    LINK_TEXT_ITEMS,
    Label(7, 45, 50, texts::kPlainNameLabel),
    Control(kPictureName, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, 62, 45, 150, 13),
    OkButton(136, 66),
    CancelButton(190, 66),
};
constexpr DialogTemplate kNameDialog{texts::kInsertName, 0, 247, 87, kNameItems};
#undef LINK_TEXT_ITEMS

// Inserts a text or a picture that is a link.
class C_HtmlLinkInsertDlg : public C_HtmlDialog
{
public:
    C_HtmlLinkInsertDlg(HWND owner, const C_RichTextEngine& engine, DialogCountry country)
        : C_HtmlLinkInsertDlg(kLinkDialog, owner, engine, country)
    {
    }
    bool IsGraphic() const { return mIsGraphic; }
    const std::u16string& GetContent() const { return mContent; } // the text, or the picture's file
    const std::u16string& GetTarget() const { return mTarget; }

protected:
    C_HtmlLinkInsertDlg(const DialogTemplate& look, HWND owner, const C_RichTextEngine& engine, DialogCountry country)
        : C_HtmlDialog(look, owner, country)
        , mContent(engine.GetSelectedText())
    {
        // A selection with a control character, such as a tab or a break, or with an embedded
        // object can't be shown faithfully as plain text in the field, so the user starts with an
        // empty one.
        if (std::ranges::any_of(mContent, [](char16_t letter) { return letter < u' ' || letter == kObjectCharacter; }))
            mContent.clear(); // the field has one line
    }
    // Update asks this and OnOK calls TakeTarget. A dialog with other fields for the target must
    // override both together.
    virtual bool IsTargetComplete() const { return !TextOf(kDocument).empty() || !TextOf(kPictureName).empty(); }
    virtual std::u16string TakeTarget() const { return JoinTarget(TextOf(kDocument), TextOf(kPictureName)); }

    BOOL OnInitDialog() override
    {
        // The button and the text are set before the base runs, because its Update decides from
        // them which fields are enabled.
        CheckDlgButton(kAsText, TRUE);
        SetDlgItemText(kText, mContent.c_str());
        C_HtmlDialog::OnInitDialog();
        GotoDlgCtrl(GetDlgItem(kText));
        // FALSE keeps the focus on the text field. With TRUE, Windows would move it to the first
        // control.
        return FALSE;
    }
    void Update() override
    {
        const bool isText = IsChecked(kAsText);
        Enable(kText, isText);
        Enable(kGraphic, !isText);
        Enable(kGraphicBrowse, !isText);
        // Only the field of the chosen kind counts. The other keeps its text while disabled, so
        // switching back loses nothing.
        Enable(IDOK, !TextOf(isText ? kText : kGraphic).empty() && IsTargetComplete());
    }
    void OnOK() override
    {
        mIsGraphic = IsChecked(kAsGraphic);
        mContent = TextOf(mIsGraphic ? kGraphic : kText);
        mTarget = TakeTarget();
        EndDialog(IDOK);
    }

private:
    bool mIsGraphic = false;
    std::u16string mContent;
    std::u16string mTarget;
};

// Inserts a place to which links lead.
class C_HtmlNameInsertDlg : public C_HtmlLinkInsertDlg
{
public:
    C_HtmlNameInsertDlg(HWND owner, const C_RichTextEngine& engine, DialogCountry country)
        : C_HtmlLinkInsertDlg(kNameDialog, owner, engine, country)
    {
    }

protected:
    bool IsTargetComplete() const override { return !TextOf(kPictureName).empty(); }
    // The bare name, such as "top", without "#". A link to it from the same page has the target
    // "#top".
    std::u16string TakeTarget() const override { return TextOf(kPictureName); }
};

// Tells the user if the file is no picture, and returns nothing then. The document must not have changed yet.
std::optional<C_StringA> ReadPicture(HWND owner, const std::u16string& path)
{
    C_StringA file = ReadWholeFile(C_StringU(std::u16string_view(path)));
    // MakePicture serves only as a test here and its result is dropped, because InsertPicture
    // takes the bytes of the file.
    if (!MakePicture(file.GetView()).data.empty())
        return file;
    MessageBox(owner, texts::kReadError.ForThread(), u"", MB_OK | MB_ICONERROR);
    return std::nullopt;
}

} // namespace

void ShowHtmlFontSizeDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    const int shown = FindSize(engine.GetCharacterFormat().size);
    C_HtmlFontSizeDlg dialog(owner, shown, country);
    // With a selection, OK has an effect even if the number stays the same, since the selected
    // letters may differ in size. With only a caret there would be nothing to change.
    if (engine.IsReadOnly() || dialog.DoModal() != IDOK || (dialog.GetSize() == shown && !engine.HasSelection()))
        return;
    // Letters between two sizes stay as they are while the user leaves the number that the dialog shows for them.
    engine.ChangeCharacterFormat([size = dialog.GetSize()](S_CharacterFormat& format) {
        // If 3 was chosen, letters of 480 become 240, while those of 250 keep their size because 3
        // is the nearest for them too.
        if (FindSize(format.size) != size)
            format.size = kSizes[size - 1];
    });
}

void ShowHtmlPictureDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    C_HtmlGraphicDlg dialog(owner, country);
    if (engine.IsReadOnly() || dialog.DoModal() != IDOK)
        return;
    // The file is read and tested before the step begins, so a bad file leaves the document and
    // the undo list as they were.
    const std::optional<C_StringA> file = ReadPicture(owner, dialog.GetFile());
    if (!file)
        return;
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    // Must be taken before InsertPicture, which moves the caret. The new picture is looked for at
    // this place.
    const TextPlace place = engine.GetSelection().begin;
    engine.InsertPicture(file->GetView());
    // The caret must have moved past `place`; otherwise an object that stood there already could
    // be taken for the new one and altered.
    if (const S_TextObject* picture = engine.GetCaret() > place ? engine.GetObject(place) : nullptr) {
        S_TextObject placed = *picture;
        dialog.Place(placed);
        engine.ReplaceObject(place, placed);
    }
}

bool IsHtmlRule(const C_RichTextEngine& engine)
{
    const S_TextRange paragraph = engine.GetParagraphRange(engine.GetCaret());
    const S_Borders& borders = engine.GetParagraphFormat().borders;
    // A line across the page is an empty paragraph with a border at the bottom. A left border
    // means that the paragraph is framed, so that isn't taken for a line.
    return paragraph.IsEmpty() && borders.bottom && !borders.left;
}

void ShowHtmlRuleDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    C_HtmlRuleDlg dialog(owner, engine.GetParagraphFormat().borders.bottom, country);
    // Only the bottom border is replaced; the paragraph's other borders and settings stay.
    if (!engine.IsReadOnly() && IsHtmlRule(engine) && dialog.DoModal() == IDOK)
        engine.ChangeParagraphFormat([&](S_ParagraphFormat& format) { format.borders.bottom = dialog.line; });
}

// Inserts the text or the picture that the user chooses, and lets `mark` make something of it while it is selected.
template <class Dialog>
static void InsertMarked(HWND owner, C_RichTextEngine& engine, DialogCountry country,
                         void (C_RichTextEngine::*mark)(std::u16string_view target))
{
    Dialog dialog(owner, engine, country);
    if (engine.IsReadOnly() || dialog.DoModal() != IDOK)
        return;
    // As in ShowHtmlPictureDialog, the file is tested before the step opens. `picture` stays empty
    // for a text, and this also decides below what is inserted.
    const auto picture = dialog.IsGraphic() ? ReadPicture(owner, dialog.GetContent()) : std::nullopt;
    if (dialog.IsGraphic() && !picture)
        return;
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    const TextPlace begin = engine.GetSelection().begin;
    if (picture)
        engine.InsertPicture(picture->GetView());
    else
        engine.InsertText(dialog.GetContent());
    // `mark` works on the selection, so exactly what was just inserted is selected: from the place
    // noted before to where the caret stands now.
    engine.Select(begin, engine.GetCaret());
    (engine.*mark)(dialog.GetTarget());
    // The end is asked for again because `mark` may have moved it. The selection is dropped, so
    // that the next letter typed doesn't replace the new text.
    engine.SetCaret(engine.GetSelection().end);
}

void ShowHtmlLinkDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    InsertMarked<C_HtmlLinkInsertDlg>(owner, engine, country, &C_RichTextEngine::MakeLink);
}

void ShowHtmlNameDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    InsertMarked<C_HtmlNameInsertDlg>(owner, engine, country, &C_RichTextEngine::SetBookmark);
}

// Returns the link that the user can change.
static std::optional<S_FoundField> FindLink(const C_RichTextEngine& engine)
{
    const S_TextRange selection = engine.GetSelection();
    auto link = engine.FindField(selection.begin);
    if (!link && selection.IsEmpty()) // the caret may stand right behind the link
        link = engine.FindField(selection.begin - 1);
    const std::u16string target = link ? link->field->GetLinkTarget() : std::u16string();
    // A field with an empty target is no link to be edited here, and neither is one whose target
    // is just kFieldLink.
    return target.empty() || target == kFieldLink ? std::nullopt : link;
}

bool IsHtmlLink(const C_RichTextEngine& engine)
{
    return FindLink(engine).has_value();
}

void ShowHtmlLinkEditDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    const auto link = FindLink(engine);
    if (engine.IsReadOnly() || !link)
        return;
    const std::u16string target = link->field->GetLinkTarget();
    C_HtmlLinkEditDlg dialog(owner, target, country);
    // An unchanged target ends here, so that no empty step lands in the undo list.
    if (dialog.DoModal() != IDOK || dialog.GetTarget() == target)
        return;
    // The document may have changed while the dialog was open, which would make the places in
    // `link` outdated. The field is therefore looked up again, and nothing happens if it isn't
    // found.
    if (const auto now = engine.FindField(link->field))
        engine.RenameField(*now, MakeLinkInstruction(dialog.GetTarget()));
}

} // namespace client
