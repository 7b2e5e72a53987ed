// A user and a server work at random at a long text: plain, script, letter or page of the web, with all attributes,
// menus, dialogs, and commands of the server that there are. What the screen showed, the server heard and the text
// became is compared with what it was before.
#include "tests/client_run.h"
#include "tests/editors/random_orders.h"
#include "tests/editors/random_texts.h"
#include "tests/random_hand.h"

#include "editors/engine/html_commands.h"
#include "editors/engine/rte_menus.h"
#include "editors/find_dialogs.h"
#include "editors/html_editor.h"
#include "editors/rich_text_editor.h"
#include "editors/style_list.h"
#include "forms/element_commands.h"

#include "base/process/client_settings.h"
#include "base/xml/xml_string.h"
#include "gui/edit_menu.h"
#include "platform/exchange/clipboard.h"
#include "platform/print/printers.h"
#include "platform/system/paths.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "sample/cup_picture.h"
#include "sample/elements/html_text.h"
#include "sample/elements/long_text.h"
#include "sample/elements/mask_edit.h"
#include "sample/formats.h"
#include "syntax/dictionaries.h"

#include <filesystem>
#include <fstream>
#include <mutex>
#include <set>
#include <unistd.h>

namespace client {
namespace {

using sample::HtmlText;
using sample::LongText;
using sample::RichText;

// The first two are elements of the form. The third is the number of the format that Start defines
// as "X(40)" and that limits some of the plain texts.
constexpr int32_t kText = 201, kField = 202, kShortTexts = 1;
// The client gets exactly the size of this one monitor, so positions and line breaks don't depend
// on the machine.
constexpr RECT kScreen{0, 0, 640, 420};

// Names a setting by a pointer to its member, so that loops can set and reset settings without
// knowing them one by one.
struct S_Setting
{
    S_ClientSettings::Number S_ClientSettings::*member;
    int32_t usual, other;
};
// Each case takes the second value with a chance of one in four, and the destructor puts the first
// one back. A setting that the cases change but that is missing here would leak into the next
// case.
constexpr S_Setting kSettings[] = {
    {&S_ClientSettings::rtfProportionalTextBoxGraphics, 0, 1},
    {&S_ClientSettings::rtfTextBoxGraphicsBorder, 0, 1},
    {&S_ClientSettings::rtfShowAutoHeaderFooter, 0, 1},
    {&S_ClientSettings::rtfProtectedBackColour, S_ClientSettings::kNoColour, 0xC0FFFF},
    {&S_ClientSettings::rtfLinkColour, S_ClientSettings::kNoColour, 0x00A000},
    {&S_ClientSettings::rtfShowTableGrid, 1, 0},
    {&S_ClientSettings::rtfShowPageLayout, 0, 1},
    {&S_ClientSettings::rtfShowParagraphMarker, 0, 1},
    {&S_ClientSettings::rtfPreviewZoom, 0, 70},
    {&S_ClientSettings::rtfTransparentColour, S_ClientSettings::kNoColour, 0x00FFFF},
    {&S_ClientSettings::rtfToolbarTextColour, 0, 0x800000},
    {&S_ClientSettings::rtfToolbarBackColour, 0xF0F0F0, 0xD0FFD0},
    {&S_ClientSettings::rtfPageBackColour, S_ClientSettings::kNoColour, 0xA0A0A0},
    {&S_ClientSettings::rtfPageBorderColour, S_ClientSettings::kNoColour, 0xFF0000},
    {&S_ClientSettings::htmlWhiteBackground, 0, 1},
    {&S_ClientSettings::htmlEmbedsPictures, 0, 1},
};

// The constructor plays a whole case, and GetStory then tells what happened. Each step is told
// before it is done, and Tell adds what the screen, the text and the server show afterwards. The
// story is compared with a recorded one, so the order in which values are drawn from mHand is part
// of the result: one more draw changes everything behind it.
class Desk
{
public:
    // With the six kinds numbered from 0 to 5, no two cases share a seed: seed 1 gives 6 to 11,
    // seed 2 gives 12 to 17.
    Desk(TextKind kind, uint32_t seed)
        : mKind(kind)
        , mHand(seed * 6 + static_cast<uint32_t>(kind))
    {
        SetMonitors({{kScreen, kScreen}});
        // Folder, settings and answers to dialogs must be in place before the client starts.
        // PrepareProcess also draws from the hand, so it must stay ahead of Start, which draws the
        // element.
        PrepareFolder();
        PrepareProcess();
        const sample::Server server(Start(), [this](const sample::S_Event& event, sample::Commands&) {
            std::ostringstream text;
            text << event;
            // The server may call this from a thread of its own while Tell reads. The text is put
            // together before the lock, which then covers just the appending.
            const std::lock_guard guard(mLock);
            mHeard += text.str() + '\n';
        });
        ClientRun run(server, kScreen.right, kScreen.bottom);
        // Points to a local variable and is valid only during this constructor. The methods that
        // use it are called from the loop below.
        mRun = &run;
        mCommands = CollectCommands();
        mHand.StayInLoops();
        // A command can make the element disappear. The case then ends early, and the story holds
        // the steps so far.
        for (int step = 0; step < 25 && run.Controller().FindElement(kText); ++step) {
            mHand.BeginStep();
            Act();
            Tell();
        }
        Screen().DropSteps();
    }
    // What was changed here belongs to the process, not to this object, and the next desk must
    // find it as usual.
    ~Desk()
    {
        for (const S_Setting& setting : kSettings)
            g_ClientSettings.*setting.member = setting.usual;
        GetRtfStyleList() = C_RtfStyleList();
        // Must come before the members are destroyed, since the process still holds a pointer to
        // mPrinters.
        SetPrintSystem(nullptr);
        SetDictionaryFolders({});
        std::filesystem::remove_all(mFolder);
    }
    const std::string& GetStory() const { return mHand.GetStory(); }

private:
    // Files that the user can choose, on a drive whose name is the same everywhere.
    void PrepareFolder()
    {
        std::filesystem::create_directories(mFolder);
        SetDrive('T', mFolder);
        std::ofstream(mFolder + "/a.rtf") << "{\\rtf1 from a {\\b file}\\par}";
        std::ofstream(mFolder + "/a.txt") << "plain file";
        std::ofstream(mFolder + "/other.htm") << "<p>another page</p><a name='end'>end</a>";
        const auto cup = sample::DrawCup(0x8B4513);
        std::ofstream(mFolder + "/cup.png", std::ios::binary)
            .write(reinterpret_cast<const char*>(cup.data()), std::ssize(cup));
        std::ofstream(mFolder + "/xx.aff") << "SET UTF-8\nTRY abcdefghijklmnopqrstuvwxyz\n";
        // The first line is the number of words that follow.
        std::ofstream(mFolder + "/xx.dic") << "6\none\ntwo\nthree\nhere\ngo\nwords\n";
        SetDictionaryFolders({mFolder});
    }

    // What the process remembers of earlier cases is made the same for all.
    void PrepareProcess()
    {
        for (const S_Setting& setting : kSettings)
            g_ClientSettings.*setting.member = mHand.OneIn(4) ? setting.other : setting.usual;
        GetRtfStyleList() = C_RtfStyleList();
        mPrinters.printers = {{u"Office", true, 600, {21000, 29700}}, {u"Lab", false, 300, {21000, 29700}}};
        // Nothing is printed: the request goes into the story instead, and the editor is told that
        // it succeeded.
        mPrinters.print = [this](const PrintRequest& request) {
            mHand.Tell("  printed " + std::to_string(request.firstPage) + ' ' + std::to_string(request.lastPage) + ' ' +
                       std::to_string(request.copies) + Utf8FromWide(request.printer));
            return true;
        };
        SetPrintSystem(&mPrinters);
        const auto path = [this](FileQuestion& question) {
            mHand.Tell("  file " +
                       Utf8FromWide(question.path + u' ' + question.filter + u' ' + question.defaultExtension));
            // One of the names for saving lies in a folder that doesn't exist, and one of those
            // for opening is a missing file, so failures of files are played too.
            question.path = question.save ? mHand.One({u"T:\\new.rtf", u"T:\\new.pdf", u"T:\\none\\new.rtf"})
                                          : mHand.One({u"T:\\a.rtf", u"T:\\a.txt", u"T:\\cup.png", u"T:\\none.png"});
            // The path is filled in even when the answer is Cancel, so an editor that ignores the
            // answer would use it and change the story.
            return mHand.OneIn(5) ? Choice::Cancel : Choice::Accept;
        };
        const auto colour = [this](ColorQuestion& question) {
            mHand.Tell("  colour " + std::to_string(question.colour));
            question.colour = mHand.One({0xFFu, 0xFF00u, 0x800080u});
            return mHand.OneIn(5) ? Choice::Cancel : Choice::Accept;
        };
        const auto font = [this](FontQuestion& question) {
            mHand.Tell("  font " + std::to_string(question.font.lfHeight) + ' ' +
                       std::to_string(question.font.lfWeight) + ' ' + std::to_string(question.colour) + ' ' +
                       std::to_string(question.withEffects));
            question.font.lfHeight = mHand.One({-12, -20, -33});
            question.font.lfItalic = static_cast<BYTE>(mHand.UpTo(2));
            question.font.lfUnderline = static_cast<BYTE>(mHand.UpTo(2));
            question.colour = mHand.One({0xFFu, 0u});
            question.chosen = static_cast<unsigned>(mHand.UpTo(64));
            return mHand.OneIn(5) ? Choice::Cancel : Choice::Accept;
        };
        SetChoiceHooks({path, [](auto&) { return Choice::Cancel; }, colour, font});
        Answers().LetBoxesAppear();
    }

    // The two lowest bits set in 0x5 are always there. 0x8 comes once in eight cases, another bit
    // once in three. 0x8000 stands twice in the table and is set if either draw hits, in 5 of 9
    // cases.
    uint32_t ChooseAttributes()
    {
        constexpr uint32_t kBits[] = {0x8,    0x20,   0x100,  0x200,   0x1000,  0x2000,
                                      0x4000, 0x8000, 0x8000, 0x10000, 0x20000, 0x80000};
        uint32_t attributes = 0x5;
        for (const uint32_t bit : kBits)
            attributes |= mHand.OneIn(bit == 0x8 ? 8 : 3) ? bit : 0;
        return attributes;
    }

    // Draws from the hand only where TinySizes are on; otherwise the usual length comes back and
    // no draw is used up.
    int Length(int usual) { return TinySizes::AreOn() ? Pixels(mHand.UpTo(usual + 1)) : usual; }
    // Works on the type of the element itself, because the look is typed by it. The result is
    // handed on as a plain sample::Element, which lets MakeElement return different kinds.
    template <class Element> sample::Element Vary(Element element)
    {
        const uint32_t attributes = ChooseAttributes();
        element.At(5, 5, Length(620), Length(340))
            .With(sample::Look<Element>{attributes})
            .Reports({static_cast<uint32_t>(mHand.UpTo(2))});
        if (mHand.OneIn(2))
            element.Reports({0x1000}).Tip("A tip");
        if (mHand.OneIn(4))
            element.Colours(0x800000, 0xD0FFFF);
        if (mHand.OneIn(4)) // as high as its text, within limits
            element.Anchored({.right = mHand.One({sample::Anchor::Stays, sample::Anchor::FitsContent}),
                              .bottom = sample::Anchor::FitsContent,
                              .minimumWidth = 100,
                              .maximumWidth = 620,
                              .maximumHeight = 340});
        return element;
    }
    sample::Element MakeElement()
    {
        // The text is drawn before the attributes and sizes in Vary. Changing this order would
        // change the recorded stories.
        const std::string text = MakeText(mKind, mHand);
        switch (mKind) {
        case TextKind::Plain:
            // One in three plain texts gets the format with 40 characters, so typing and pasting
            // also meet a limit.
            return mHand.OneIn(3) ? Vary(LongText(kText, text).LimitedBy(kShortTexts)) : Vary(LongText(kText, text));
        case TextKind::Script: return Vary(LongText(kText, text, kScriptWords));
        case TextKind::Letter:
        case TextKind::LetterResult: return Vary(RichText(kText, text, mKind == TextKind::LetterResult));
        default: return Vary(HtmlText(kText, text, mKind == TextKind::PageResult));
        }
    }
    sample::Commands Start()
    {
        return sample::Commands()
            .Language(mHand.One({sample::kGerman, sample::kEnglish}))
            .Fonts({"Arial 11", "Courier New 9"})
            .Formats({{kShortTexts, "X(40)"}})
            .Image(1, "Cup", sample::DrawCup(0x8B4513))
            .Show(sample::Form(100, "Texts")
                      .Size(630, 400)
                      .Add(MakeElement())
                      .Add(sample::MaskEdit(kField, "").At(5, 355, 100, 20)));
    }

    // --- The user ---

    std::vector<uint32_t> CollectCommands()
    {
        // These kinds have no menu that is built here, so their commands are listed by hand.
        if (mKind == TextKind::Plain || mKind == TextKind::Script)
            return {ID_EDIT_UNDO, ID_EDIT_REDO, ID_EDIT_CUT, ID_EDIT_COPY, ID_EDIT_PASTE, ID_EDIT_SELECT_ALL,
                    kEditDelete,  32860,        32863,       32885,        32886,         32887,
                    32921};
        // The set drops commands that stand in several menus and sorts the rest, so neither a
        // repeated entry nor the order of the menus changes what is drawn.
        std::set<uint32_t> commands;
        // A std::function, since a lambda with a type of its own can't call itself by name. It
        // goes down into submenus and skips items with the number 0, such as separators.
        const std::function<void(HMENU)> collect = [&](HMENU menu) {
            for (int place = 0; place < GetMenuItemCount(menu); ++place) {
                if (const HMENU inner = GetSubMenu(menu, place))
                    collect(inner);
                else if (const UINT id = GetMenuItemID(menu, place))
                    commands.insert(id);
            }
        };
        const bool isPage = mKind == TextKind::Page || mKind == TextKind::PageResult;
        for (const HMENU menu :
             {isPage ? BuildHtmlMenu(false) : BuildEditorMenu(false), BuildEditorContextMenu(false, true, true),
              isPage ? BuildHtmlMenu(true) : BuildEditorMenu(true)}) {
            collect(menu);
            // Destroys the submenus along with the menu. The menus are built just to read their
            // numbers and are not attached to a window.
            DestroyMenu(menu);
        }
        // The favourite is added once for every three commands: 90 commands become 120 entries, 30
        // of them the same, so about every fourth pick is that one.
        std::vector<uint32_t> all(commands.begin(), commands.end());
        // Each user likes one of those that change for long what keys and clicks do.
        all.insert(all.end(), all.size() / 3,
                   mHand.One<uint32_t>({kEditorPreview, kEditorFind, kEditorReplace, kEditorSpelling}));
        return all;
    }

    // May be called only while the element exists. The loop in the constructor checks this before
    // each step; Tell, which runs behind the step, looks it up for itself.
    C_Client__Element& Element() { return *mRun->Controller().FindElement(kText); }
    // Gives a place on the screen, counted from the corner of the element's window. If that window
    // is small, the place may lie outside it, and the click then meets the form or the other
    // field.
    POINT Place()
    {
        RECT area;
        platform::GetWindowRect(Element().GetHwnd(), &area);
        // Texts begin at the top.
        return {area.left + mHand.UpTo(300), area.top + mHand.UpTo(mHand.OneIn(2) ? 100 : 300)};
    }
    // Of 21 numbers, 0 to 5 are commands of the menus, 6 to 10 orders of the server, and 11 and 12
    // changes of the element. The eight from 13 to 20 are one act of mouse or keyboard each.
    void Act()
    {
        const int what = mHand.UpTo(21);
        if (what < 6)
            return Command();
        if (what < 11)
            return Order();
        if (what < 13)
            return Change();
        switch (what) {
        case 13:
            // The comma puts the act into the story before it is done, so what it causes, such as
            // a question for a file, stands behind it. The left button stands twice and gets half
            // of the clicks.
            mHand.Tell("click"), Screen().Click(Place(), mHand.One({VK_LBUTTON, VK_LBUTTON, VK_RBUTTON, VK_MBUTTON}));
            break;
        case 14: mHand.Tell("drag"), Screen().Drag(Place(), Place()); break;
        case 15: mHand.Tell("double-click"), Screen().DoubleClick(Place()); break;
        case 16: mHand.Tell("type"), Screen().Type(mHand.One({u"a", u"wrd ", u"12", u"IF x ", u"(", u"\u00FC"})); break;
        case 17: mHand.Tell("leave"), Screen().Click(mRun->WindowOf(kField)); break;
        case 18:
            mHand.Tell("wheel");
            Screen().Move(Place()).HoldKey(mHand.One({VK_CONTROL, VK_SHIFT})).Wheel(mHand.One({-2, 1, 3}));
            // Lets both keys go, whichever was held, so none stays down for the next step.
            Screen().LetKeyGo(VK_CONTROL).LetKeyGo(VK_SHIFT);
            break;
        case 19: {
            mHand.Tell("select");
            for (int count = 1 + mHand.UpTo(3); count > 0; --count)
                Screen().Key(mHand.One({VK_RIGHT, VK_DOWN, VK_LEFT, VK_END, VK_UP, VK_HOME, VK_NEXT, VK_PRIOR}),
                             {VK_SHIFT});
            break;
        }
        default: PressKey();
        }
    }
    void PressKey()
    {
        const int key = mHand.One({VK_RETURN, VK_BACK, VK_DELETE, VK_TAB, VK_HOME, VK_END, VK_UP, VK_DOWN, VK_LEFT,
                                   VK_RIGHT, VK_PRIOR, VK_NEXT, VK_ESCAPE, VK_INSERT, VK_F2, VK_F3, VK_F3, VK_F7});
        // Half of the keys are pressed alone, as 0 stands twice; the other half is shared by Ctrl
        // and Shift.
        const int held = mHand.One({0, 0, VK_CONTROL, VK_SHIFT});
        mHand.Tell("key " + std::to_string(key) + ' ' + std::to_string(held));
        held ? Screen().Key(key, {held}) : Screen().Key(key);
    }
    void Command()
    {
        const uint32_t command = mHand.Pick(mCommands);
        mHand.Tell("command " + std::to_string(command));
        // In the other half of the cases the focus stays where it was, so commands also arrive
        // while the user is in the other field.
        if (mHand.OneIn(2))
            Element().SetFocus(false);
        // Goes to the window directly and not through a menu, so a command can also come when the
        // menu would show it as disabled.
        SendMessage(Element().GetHwnd(), WM_COMMAND, command, 0);
        Screen().Run();
    }

    // --- The server ---

    // All commands that this kind of element knows are used equally often.
    void Order()
    {
        // Collects the commands of the element's own type and of the types it inherits from,
        // following the chain until it ends.
        std::vector<S_WidgetCommand> known;
        for (const S_WidgetCommands* list = Element().GetType().commands; list; list = list->inherited)
            known.insert(known.end(), list->own.begin(), list->own.end());
        const S_WidgetCommand command = mHand.Pick(known);
        mHand.Tell("order " + std::to_string(command.form) + ' ' + std::to_string(command.code));
        if (command.form == S_WidgetCommand::kQuery) {
            C_Buffer request;
            const C_Buffer answer = AnswerQuery(Element(), command.code, request);
            mHand.Tell(std::string(reinterpret_cast<const char*>(answer.GetData()),
                                   static_cast<size_t>(answer.GetDataLength())));
            // Keeps the latest state that the element gave away. A later order with the same code
            // hands it back, perhaps after the text has changed.
            if (command.code == kState)
                mState = answer;
            return;
        }
        constexpr int32_t kHasArguments = 0x20000000, kIsOn = 0x40000000;
        C_Buffer arguments;
        // The state is empty until it has been asked for once, so the element must also cope with
        // an order that has nothing in it.
        if (command.code == kState)
            arguments = mState;
        else if (command.form == S_WidgetCommand::kOrder)
            WriteArguments(arguments, command.code, mHand);
        // The high bits tell how to read the number. An order with code 206 becomes 0x200000CE,
        // and its arguments follow. A switch carries no arguments, and one bit says whether it is
        // turned on.
        const int32_t code = command.form == S_WidgetCommand::kSwitch ? command.code | (mHand.OneIn(2) ? kIsOn : 0)
                                                                      : command.code | kHasArguments;
        mRun->Take(sample::Update(100).Set(kText, {0x8000, [&](C_Buffer& buffer) {
                                                       buffer.WriteInt32(code);
                                                       if (code & kHasArguments)
                                                           buffer.WriteBlob(arguments);
                                                       // Ends the list of orders. The reader takes one
                                                       // number after the other and needs this mark to
                                                       // stop.
                                                       buffer.WriteInt32(-1);
                                                   }}));
    }
    void Change()
    {
        sample::Update update(100);
        // The numbers 6 to 8 have no case of their own, so a third of the changes bring a new
        // text.
        const int what = mHand.UpTo(9);
        mHand.Tell("change " + std::to_string(what));
        switch (what) {
        case 0: update.Enabled(kText, !mHand.OneIn(4)); break;
        case 1: update.ReadOnly(kText, mHand.OneIn(4)); break;
        case 2: update.Attributes(kText, {ChooseAttributes()}); break;
        case 3: update.Colours(kText, mHand.One({0, 0x8000}), mHand.One({0xFFFFFF, 0xFFE0E0})); break;
        case 4: update.Place(kText, 5, 5, Length(mHand.One({620, 400})), Length(mHand.One({340, 200}))); break;
        case 5: update.Focus(kText); break;
        default: {
            const std::string text = MakeText(mKind, mHand);
            // Relies on the order of the kinds: plain texts and scripts come before Letter, both
            // kinds of letters before Page. A new kind must be put in the right place, or its text
            // is sent in the wrong form.
            update.Set(kText, mKind < TextKind::Letter ? LongText::Value(text)
                              : mKind < TextKind::Page ? RichText::Value(text)
                                                       : HtmlText::Value(text));
        }
        }
        mRun->Take(update);
    }

    void Tell()
    {
        Screen().Run();
        mHand.Tell(mHand.Screen());
        C_Client__Element* const element = mRun->Controller().FindElement(kText);
        // The text goes into the story only when it differs from the one told last, which keeps
        // the stories short. An element that is gone counts as an empty text.
        if (std::string text = element ? Utf8FromWide(element->GetText().GetView()) : ""; text != mShown)
            mHand.Tell(mShown = std::move(text));
        if (element) { // what the server gets to know without asking
            C_Buffer places;
            element->WriteElementInfo(places);
            C_XmlString state;
            element->WriteXmlContent(state);
            mHand.Tell(DigestOf(places.GetData(), static_cast<size_t>(places.GetDataLength())) + ' ' +
                       Utf8FromWide(state.GetString().GetView()));
        }
        const std::lock_guard guard(mLock);
        // Takes the events out and leaves an empty text behind, so each is told once, at the step
        // after which it was first seen.
        mHand.Tell(std::exchange(mHeard, {}));
    }

    static constexpr int32_t kState = 206;
    const TextKind mKind;
    RandomHand mHand;
    const TestStage mStage{true};
    const std::string mFolder = ::testing::TempDir() + "long_texts_" + std::to_string(getpid());
    PrintSystem mPrinters;
    ClientRun* mRun = nullptr;
    std::vector<uint32_t> mCommands;
    C_Buffer mState;
    std::string mShown;
    // Guards mHeard, which the server's callback fills and Tell empties. The other members are not
    // touched by that callback.
    std::mutex mLock;
    std::string mHeard; // by the server, since the last step
};

// Plays the cases from 1 to count, each at a new desk. TinySizes is made before the desk and
// outlives it, as Length asks for it during the whole case.
void Work(TextKind kind, const std::string& name, uint32_t count)
{
    for (uint32_t seed = 1; seed <= count; ++seed) {
        const TinySizes tiny(seed);
        const Desk desk(kind, seed);
        // Name and seed, such as "letter 7", are the key of the recorded story. Renaming a kind or
        // changing the seeds would leave its cases without their counterpart.
        ExpectOutcome("editors/outcomes.txt", name + ' ' + std::to_string(seed), desk.GetStory());
    }
}

TEST(LongTexts, Plain)
{
    Work(TextKind::Plain, "plain", 30);
}
TEST(LongTexts, Scripts)
{
    Work(TextKind::Script, "script", 30);
}
TEST(LongTexts, Letters)
{
    Work(TextKind::Letter, "letter", 30);
}
// Differs from the letters above in the kind, which makes MakeElement pass true as the last
// argument of RichText and gives the cases seeds of their own.
TEST(LongTexts, FinishedLetters)
{
    Work(TextKind::LetterResult, "finished letter", 30);
}
TEST(LongTexts, Pages)
{
    Work(TextKind::Page, "page", 30);
}
TEST(LongTexts, FinishedPages)
{
    Work(TextKind::PageResult, "finished page", 30);
}

} // namespace
} // namespace client
