// Changes styles, and with them the texts that have them.
#include "editors/dialogs/dialog_kit.h"

#include "resources/texts/paragraphs.h"

#include <algorithm>

namespace client {

namespace {

enum { kStyleList = 101, kStyleName, kNew, kFont, kParagraphLook, kApply };

constexpr DialogItem kStylesItems[] = {
    Label(7, 5, 120, texts::kStyles),
    Control(kStyleList, WC_LISTBOX, WS_TABSTOP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 7, 18, 130, 100),
    Button(kFont, 144, 18, 74, texts::kStyleFont),
    Button(kParagraphLook, 144, 36, 74, texts::kParagraph),
    Button(kApply, 144, 104, 74, texts::kApply),
    Label(7, 126, 40, texts::kNameLabel),
    Control(kStyleName, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, 49, 126, 88, 13),
    Button(kNew, 144, 125, 74, texts::kNewStyle),
    OkButton(114, 149),
    CancelButton(168, 149),
};
constexpr DialogTemplate kStylesDialog{texts::kEditStylesTitle, 0, 225, 170, kStylesItems};

// The constructor copies the paragraph styles, the buttons edit these copies, and ShowStylesDialog
// hands them to the engine after IDOK. Cancel therefore drops the edits.
class C_StylesDialog : public C_EditorDialog
{
public:
    C_StylesDialog(HWND owner, const C_RichTextEngine& engine, DialogCountry country)
        : C_EditorDialog(kStylesDialog, owner, country)
        , mEngine(engine)
    {
        for (const auto& [number, style] : engine.GetDocument().styles) {
            if (style.kind == S_TextStyle::Paragraph)
                styles.emplace_back(number, style);
        }
    }

    std::vector<std::pair<int32_t, S_TextStyle>> styles; // new ones have the number -1
    std::u16string applied;                              // the name of the style for the paragraph with the caret

protected:
    BOOL OnInitDialog() override
    {
        C_EditorDialog::OnInitDialog();
        for (const auto& [number, style] : styles)
            Ask(kStyleList, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(style.name.c_str()));
        const auto current = std::ranges::find(styles, mEngine.GetParagraphFormat().styleNumber,
                                               [](auto& entry) { return entry.first; });
        // The list box has no LBS_SORT, so a row number is also an index into styles, and Chosen()
        // relies on that. If the caret's paragraph has a style that is not listed, row 0 is
        // selected.
        Ask(kStyleList, LB_SETCURSEL, static_cast<WPARAM>(current == styles.end() ? 0 : current - styles.begin()));
        Enable(kNew, false);
        return TRUE;
    }

    void OnItem(int id, UINT code) override
    {
        const std::u16string name = GetDlgItemText(kStyleName);
        if (id == kStyleName && code == EN_CHANGE) {
            const bool isKnown =
                std::ranges::any_of(styles, [&](const auto& entry) { return entry.second.name == name; });
            Enable(kNew, !name.empty() && !isKnown);
        }
        if (code != BN_CLICKED)
            return;
        if (id == kApply && !styles.empty()) {
            // The name is kept, not the number, because a new style has the number -1 until the
            // engine defines it.
            applied = Chosen().name;
            EndDialog(IDOK);
        } else if (id == kNew && !name.empty()) { // a new style begins like the chosen one
            // This must be a copy, since emplace_back below may move the elements to which
            // Chosen() refers.
            S_TextStyle style = styles.empty() ? S_TextStyle{} : Chosen();
            style.name = name;
            style.next = -1;
            styles.emplace_back(-1, style);
            Ask(kStyleList, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(name.c_str()));
            // New styles are appended to both the vector and the list box, so the last row is the
            // new one. The font button, which gets the focus, then acts on it.
            Ask(kStyleList, LB_SETCURSEL, styles.size() - 1);
            SetDlgItemText(kStyleName, u"");
            platform::SetFocus(Item(kFont));
        } else if (id == kFont || id == kParagraphLook) {
            ChangeLook(id == kFont ? ShowFontDialog : ShowParagraphDialog);
        }
    }

private:
    // LB_GETCURSEL gives -1 when nothing is selected, and the clamp turns that into the first
    // style. The styles must not be empty, or the upper limit of the clamp would be -1, below the
    // lower one. The callers check this first.
    S_TextStyle& Chosen()
    {
        const LRESULT chosen = std::clamp<LRESULT>(Ask(kStyleList, LB_GETCURSEL), 0, std::ssize(styles) - 1);
        return styles[static_cast<size_t>(chosen)].second;
    }

    // The usual dialogs change a text, so they get a sample that has nothing but the style.
    void ChangeLook(void (*show)(HWND, C_RichTextEngine&, DialogCountry))
    {
        if (styles.empty())
            return;
        S_TextStyle& style = Chosen();
        C_RichTextEngine sample;
        sample.SetDefaultFormat(style.character);
        sample.ChangeParagraphFormat([&](S_ParagraphFormat& format) { format = style.paragraph; });
        show(m_hWnd, sample, GetCountry());
        // The formats are read back without asking how the dialog ended. ShowFontDialog, for one,
        // touches the engine only after OK, so after Cancel the sample still has what was put into
        // it.
        style.character = sample.GetCharacterFormat();
        style.paragraph = sample.GetParagraphFormat();
    }

    const C_RichTextEngine& mEngine;
};

} // namespace

void ShowStylesDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country)
{
    if (engine.IsReadOnly())
        return;
    // This has to come before the dialog is constructed, because its constructor copies the styles
    // just once.
    for (const std::u16string_view name : C_RichTextEngine::GetUsualStyles())
        engine.FindOrMakeStyle(name);
    C_StylesDialog dialog(owner, engine, country);
    if (dialog.DoModal() != IDOK)
        return;
    for (const auto& [number, style] : dialog.styles) {
        // A number of -1 defines a new style, and a known number changes its style only if the
        // copy differs. Styles that are equal are skipped, so their texts are not touched.
        const auto former = engine.GetDocument().styles.find(number);
        if (number < 0)
            engine.DefineStyle(style);
        else if (former != engine.GetDocument().styles.end() && !(former->second == style))
            engine.ChangeStyle(number, style);
    }
    // This follows the loop because a style made in the dialog can be found by name only after
    // DefineStyle.
    engine.ApplyStyle(engine.FindStyle(dialog.applied));
}

} // namespace client
