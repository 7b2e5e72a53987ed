/*
 * Edits one letter at a time, with a second form whose buttons append ready sentences. Open parks
 * the new letter in mNext and calls Leave, which either asks about unsaved changes or goes on to
 * Close; Close shuts the old window and shows mNext, if there is one. The answer to the question
 * arrives later as an event and leads back to Close. Sent and kept letters wait in mSent and
 * mDraft until the caller takes them.
 */
#include "sample/applications/office/letter_window.h"

#include "sample/elements/label.h"
#include "sample/elements/long_text.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/push_button.h"
#include "sample/pictures.h"

namespace sample {

namespace {

enum LetterId : int32_t {
    kWindow = 800,
    kReceiver = 810,
    kText = 811,
    kSentences = 850,
    kFirstSentence = 860,
};

// The office uses the numbers 1 to 4 for items of its own; Answer tells them apart by the form of
// the event.
enum LetterItem : int32_t { kTakeBack = 1, kBeginAgain, kSend, kThrowLetterAway };
constexpr int32_t kKeepQuestion = 870;

constexpr const char* kSentencesThere[] = {"Thank you for your letter.", "The coffee is on its way.",
                                           "We send new cups today.", "Kind regards, your office"};

} // namespace

void LetterWindow::Open(S_Writing letter, Commands& commands)
{
    mNext = std::move(letter);
    Leave(commands);
}

// mbOpen is tested first because mLetter keeps its last contents after the window has closed. A
// letter that was changed and sent would otherwise raise the question when the next one opens.
void LetterWindow::Leave(Commands& commands)
{
    if (mbOpen && mLetter != mAsOpened)
        commands.Message(kKeepQuestion, "Letter", "Keep what you have written as a draft?", MessageKind::YesNoCancel);
    else
        Close(commands);
}

void LetterWindow::Close(Commands& commands)
{
    if (std::exchange(mbOpen, false))
        commands.CloseForm(kWindow);
    if (!mNext)
        return;
    // Both copies start equal, so a letter that nobody changes closes without a question. Emptying
    // mNext keeps it from opening a second time.
    mLetter = mAsOpened = *std::exchange(mNext, {});
    Show(commands);
}

void LetterWindow::Show(Commands& commands)
{
    mbOpen = true;
    Form window(kWindow, "Letter");
    window.Size(540, 220)
        .Menu({{"&Letter",
                {{kSend, "&Send", MenuLook::Plain, picture::kForward},
                 {kThrowLetterAway, "&Throw away", MenuLook::Plain, picture::kDelete}}}})
        .Toolbar({kSend, Form::kToolbarGap, kThrowLetterAway})
        .Add(Label(kReceiver + 5, "To").At(10, 10, 30, 21).With(Label::kVerticallyCentred))
        .Add(MaskEdit(kReceiver, mLetter.receiver)
                 .At(44, 10, 486, 21)
                 .With(MaskEdit::kVerticallyCentred)
                 .Framed()
                 .Anchored({.right = Anchor::MovesAlong}))
        .Add(LongText(kText, mLetter.text)
                 .At(10, 40, 520, 170)
                 .Grows()
                 .Framed()
                 .With(LongText::kScrollsDown)
                 .Reports(LongText::kLeaving));
    Form sentences(kSentences, "Sentences");
    sentences.Size(190, 132)
        .Docks(kWindow, Form::Edge::Right)
        .Menu({{"&Text", {{kTakeBack, "&Take the last one back"}, {kBeginAgain, "&Begin again"}}}});
    for (int32_t i = 0; i < std::ssize(kSentencesThere); ++i)
        sentences.Add(PushButton(kFirstSentence + i, kSentencesThere[i])
                          .At(6, 6 + 31 * i, 178, 26)
                          .Anchored({.right = Anchor::MovesAlong}));
    commands.Show(window).Show(sentences);
    if (mLetter.receiver.empty())
        commands.Change(Update(kWindow).Focus(kReceiver));
}

// The user goes on writing behind the text.
void LetterWindow::ShowText(Commands& commands) const
{
    commands.Change(
        Update(kWindow).Set(kText, LongText::Value(mLetter.text)).Set(kText, LongText::CaretAtEnd()).Focus(kText));
}

bool LetterWindow::Answer(const S_Event& event, Commands& commands)
{
    if (event.IsAnswerTo(kKeepQuestion)) {
        // The draft is copied before Close, which may overwrite mLetter with the next letter. Yes
        // and No both close; after any other answer the window stays open and the reset drops the
        // letter that was waiting.
        if (event.GetAnswer() == kYes)
            mDraft = mLetter;
        if (event.GetAnswer() == kYes || event.GetAnswer() == kNo)
            Close(commands);
        mNext.reset();
        return true;
    }
    if (event.form != kWindow && event.form != kSentences)
        return false;
    std::string& text = mLetter.text;
    const int32_t sentence = event.element - kFirstSentence;
    if (event.IsValueOf(kReceiver)) {
        mLetter.receiver = event.GetText();
    } else if (event.IsValueOf(kText)) {
        text = event.GetText();
    } else if (event.IsCloseRequest() && event.form == kSentences) {
        // Closing the sentences leaves the letter open, so this case must stand before the general
        // close request.
        commands.CloseForm(kSentences);
    } else if (event.IsCloseRequest()) {
        Leave(commands);
    } else if (event.IsMenuItem(kSend) && mLetter.receiver.empty()) {
        commands.Change(Update(kWindow).Focus(kReceiver, "Who gets the letter?"));
    } else if (event.IsMenuItem(kSend)) {
        mSent = mLetter;
        Close(commands);
    } else if (event.IsMenuItem(kThrowLetterAway)) {
        Close(commands);
    } else if (event.IsMenuItem(kTakeBack) || event.IsMenuItem(kBeginAgain)) {
        // Cuts at the last line break: "Hello\nWe send new cups today." becomes "Hello". A text of
        // one line, like kBeginAgain, gives npos and ends up empty.
        const size_t last = event.IsMenuItem(kTakeBack) ? text.rfind('\n') : text.npos;
        text.resize(last == text.npos ? 0 : last);
        ShowText(commands);
    } else if (sentence >= 0 && sentence < std::ssize(kSentencesThere) && event.IsClick(event.element)) {
        text += (text.empty() ? "" : "\n") + std::string(kSentencesThere[sentence]);
        ShowText(commands);
    }
    // Events of the two forms that match no case count as handled too, so the office does not
    // treat them as its own.
    return true;
}

} // namespace sample
