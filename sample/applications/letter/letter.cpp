/*
 * Shows an RTF letter with placeholders in an editor and, after a click on Finish, the filled-in
 * letter in a second field. mText begins as the template and is replaced whenever the editor's
 * value arrives. Filling works on a copy, so the placeholders stay in mText and the user can go on
 * editing and finish again.
 */
#include "sample/applications/letter/letter.h"

#include "sample/elements/label.h"
#include "sample/elements/push_button.h"
#include "sample/elements/rich_text.h"

#include "sample/form.h"
#include "sample/update.h"

namespace sample {

namespace {

enum : int32_t { kForm = 100, kEditor = 201, kFinish = 202, kResult = 203, kHint = 204, kAll = 205 };

// Bare braces form groups in RTF, so the braces around customer and clerk are escaped, and Filled
// looks for them in that form. Adjacent literals join without a gap: the split \cellx440 and 0
// give \cellx4400, the same column edge as in the header row.
constexpr char kTemplate[] =
    "{\\rtf1\\ansi\\deff0\\paperw11906\\paperh16838\\margl1134\\margr1134\\margt1134\\margb1134"
    "{\\fonttbl{\\f0 Arial;}{\\f1 Times New Roman;}{\\f2\\fcharset2 Symbol;}}"
    "{\\colortbl;\\red31\\green73\\blue125;\\red238\\green243\\blue250;\\red150\\green150\\blue150;}"
    "\\pard\\sa120\\f0\\b\\fs32\\cf1 Your order\\par"
    "\\pard\\sa160\\plain\\f1\\fs24 Dear {\\protect\\b \\{customer\\}},\\par"
    " thank you for your order of {\\i today}. We send you:\\par"
    "\\trowd\\trgaph100\\trleft0\\clbrdrb\\brdrs\\brdrw15\\brdrcf1\\clcbpat2\\cellx3000"
    "\\clbrdrb\\brdrs\\brdrw15\\brdrcf1\\clcbpat2\\cellx4400"
    "\\pard\\intbl\\f0\\fs20\\b Article\\cell\\qr Price\\cell\\row"
    "\\trowd\\trgaph100\\trleft0\\clbrdrb\\brdrs\\brdrw5\\brdrcf3\\cellx3000\\clbrdrb\\brdrs\\brdrw5\\brdrcf3\\cellx440"
    "0"
    "\\pard\\intbl\\plain\\f0\\fs20 Coffee, 500 g\\cell\\qr 7.80\\cell\\row"
    "\\pard\\intbl Teapot\\cell\\qr 24.00\\cell\\row"
    "\\pard\\sb160\\sa80\\plain\\f1\\fs24 Before you brew:\\par"
    "\\pard{\\pntext\\f2\\'B7\\tab}{\\*\\pn\\pnlvlblt\\pnf2\\pnindent360{\\pntxtb\\'B7}}\\fi-360\\li720 rinse the "
    "pot,\\par"
    "{\\pntext\\f2\\'B7\\tab}warm the cups.\\par"
    "\\pard\\sb160 Yours, {\\protect \\{clerk\\}}\\par}";

// Replaces every \{name\} in its own copy of the text; a name that does not occur leaves the text
// as it was. Each search starts at the beginning again, so value must not contain the placeholder,
// or the loop would not end. The value goes in as RTF, without escaping: ü has to come as \'fc.
std::string Filled(std::string text, const std::string& name, const std::string& value)
{
    const std::string place = "\\{" + name + "\\}";
    for (size_t found; (found = text.find(place)) != std::string::npos;)
        text.replace(found, place.size(), value);
    return text;
}

} // namespace

Letter::Letter()
    : mText(kTemplate)
{
}

Commands Letter::Start() const
{
    // The update comes after Show because it addresses elements of the form that Show brings up.
    return Commands()
        .Language(kEnglish)
        .Fonts({"Open Sans 9"})
        .Show(
            Form(kForm, "Letter")
                .Size(680, 450)
                .Scrolls(kAll, 620, 300)
                .Add(RichText(kEditor, mText)
                         .At(10, 10, 325, 395)
                         .Anchored({.right = Anchor::Proportional, .bottom = Anchor::MovesAlong})
                         .With(RichText::kToolbar | RichText::kMenuBar | RichText::kScrollsAcross)
                         .Reports(RichText::kLeaving))
                .Add(RichText(kResult, "", true)
                         .At(345, 10, 325, 395)
                         .Anchored(
                             {.left = Anchor::Proportional, .right = Anchor::MovesAlong, .bottom = Anchor::MovesAlong})
                         .Framed()
                         .ReadOnly())
                .Add(PushButton(kFinish, "Fi&nish").At(10, 414, 90, 26).MovesDown())
                .Add(Label(kHint, "Names in braces are filled in when the letter is finished.")
                         .At(112, 419, 500, 18)
                         .MovesDown()))
        .Change(Update(kForm).Set(kEditor, RichText::AsWideAsWindow()).Set(kResult, RichText::AsWideAsWindow()));
}

void Letter::Answer(const S_Event& event, Commands& commands)
{
    // The click below uses the last text that arrived, so the editor's value has to come before
    // the click to count.
    if (event.IsValueOf(kEditor))
        mText = event.GetText();
    if (event.IsClick(kFinish))
        commands.Change(Update(kForm).Set(
            kResult, RichText::Value(Filled(Filled(mText, "customer", "Anna M\\'fcller"), "clerk", "Jonas Weber"))));
    if (event.IsCloseRequest())
        commands.CloseClient();
}

} // namespace sample
