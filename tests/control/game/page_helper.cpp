/*
 * Plays the part of the page program for the client, with pages that are reduced to two text
 * fields and a question, or to one link. Messages reach Program::Send, and user input comes
 * through TakeClick and TakeKey; both become deeds in one queue, which Work runs in order once
 * they are due. Take and TakeFor then change an S_Page and answer through the listener. The static
 * theHelper and its mProgram tell which Program is current; another one must not touch mHelper,
 * which may be gone.
 */
#include "tests/control/game/page_helper.h"

#include "platform/system/clock.h"
#include "platform/system/code_pages.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

#include <algorithm>
#include <deque>

namespace game {

using namespace client;
using pages::Message;
using pages::Say;

namespace {

// The fields start every 30 pixels from the top, and the 6 pixels below each belong to none. The
// step must fit the top values in MakeDocument.
constexpr int kFieldHeight = 24, kFieldStep = 30;

// Leaves from at the end character, not behind it. When before is not found, from stays as it is;
// when end is not found, the rest of the text is returned.
std::string TextBetween(const std::string& text, std::string_view before, char end, size_t& from)
{
    const size_t start = text.find(before, from);
    if (start == text.npos)
        return {};
    const size_t first = start + before.size();
    from = text.find(end, first);
    return text.substr(first, from - first);
}

// Raises the number at the end, "page9" to "page10". The address needs digits there, since
// std::stoi throws without them. If it has only digits, npos + 1 gives 0 and the whole text is the
// number.
std::string NextAddress(const std::string& address)
{
    const size_t number = address.find_last_not_of("0123456789") + 1;
    return address.substr(0, number) + std::to_string(std::stoi(address.substr(number)) + 1);
}

} // namespace

// --- Pages, as browsers understand them -----------------------------------------------------------------------------

std::string PageHelper::MakeDocument(const std::string& first, const std::string& second)
{
    // Load finds the fields by the "value='" in here, and RunScript imitates fill(). The texts go
    // in as they are, so an apostrophe would end the value early.
    constexpr const char* kField = "<input style='position:absolute;left:0;width:140px;height:20px;top:";
    return std::string("<body style='margin:0'>") + kField + "0' value='" + first + "'>" + kField + "30px' value='" +
           second +
           "'><p style='position:absolute;left:0;top:60px;width:140px;height:20px;margin:0' "
           "onclick=\"fields[0].value = confirm('Sure?') ? 'yes' : 'no'; tell()\">ask</p>"
           "<script>const fields = [...document.querySelectorAll('input')];"
           "const tell = () => callHTMLClient(fields.map(one => one.value + '|').join(''));"
           "const fill = (...texts) => { texts.forEach((text, i) => fields[i].value = text); tell(); };"
           "fields.forEach(one => one.oninput = tell); tell();</script>";
}

std::string PageHelper::MakeAddressPage(int number)
{
    return "<body style='margin:0'><a style='position:absolute;left:0;top:0;width:140px;height:24px' href=" +
           std::to_string(number + 1) + ">next</a>";
}

std::string PageHelper::FillingScript(const std::string& first, const std::string& second)
{
    return "fill('" + first + "', '" + second + "')";
}

// --- The program ----------------------------------------------------------------------------------------------------

static PageHelper* theHelper = nullptr;

// The client reuses this object for later pages, and may keep it longer than the PageHelper exists.
class PageHelper::Program : public I_PageProgram
{
public:
    Program(PageHelper& helper, S_Listener listener)
        : mHelper(helper)
        , mListener(std::move(listener))
    {
        mHelper.mProgram = this;
    }
    ~Program() override
    {
        if (mTimer)
            platform::KillTimer(0, mTimer);
        if (IsCurrent())
            mHelper.mProgram = nullptr;
    }

    void Send(const Message& message) override
    {
        Do([this, message] { Take(message); });
    }
    // Sleeps until the next deed is due or the patience ends, runs what is due and asks again.
    // With a deed due in 30 ms and a patience of 100, it sleeps 30, works, and sleeps the other 70
    // if the condition is still false. A silent program does nothing, so then the whole patience
    // passes.
    bool WaitUntil(const std::function<bool()>& hasCome, std::chrono::milliseconds patience) override
    {
        const uint64_t end = platform::GetTickCount64() + static_cast<uint64_t>(patience.count());
        while (!hasCome()) {
            const uint64_t now = platform::GetTickCount64();
            const uint64_t next = mHelper.mbSilent || mDeeds.empty() ? end : std::min(mDeeds.front().due, end);
            if (next > now)
                platform::Sleep(static_cast<DWORD>(next - now));
            if (next == end)
                return hasCome();
            Work();
        }
        return true;
    }

    void End()
    {
        mDeeds.clear();
        mPages.clear();
        // This comes before onEnd, so that the entry of a new program is not lost if the listener
        // starts one there.
        mHelper.mProgram = nullptr;
        mListener.onEnd();
    }

    // Does this after all that was ordered before.
    void Do(std::function<void()> deed)
    {
        if (!IsCurrent())
            return;
        // A deed is not due before the one ahead of it, even when BeSlow has lowered the delay:
        // with the last one due at 1500, a new one for 1100 waits until 1500, too.
        uint64_t due = platform::GetTickCount64() + mHelper.mSlowness;
        if (!mDeeds.empty())
            due = std::max(due, mDeeds.back().due);
        mDeeds.push_back({due, std::move(deed)});
        Work();
    }

    void Work()
    {
        // If the listener sends something while a deed runs, Do comes back here. The outer loop
        // then runs the new deed, so that none starts in the middle of another.
        if (mbWorks)
            return;
        mbWorks = true;
        while (!mHelper.mbSilent && !mDeeds.empty() && mDeeds.front().due <= platform::GetTickCount64()) {
            const S_Deed deed = std::move(mDeeds.front());
            mDeeds.pop_front();
            deed.run();
        }
        mbWorks = false;
        // One timer is enough: it ticks every 10 ms until OnTimer finds the queue empty.
        if (!mDeeds.empty() && !mTimer)
            mTimer = platform::SetTimer(0, 0, 10, [](HWND, UINT, ULONG_PTR timer, DWORD) { OnTimer(timer); });
    }

    void Click(unsigned long place, POINT point)
    {
        Do([=, this] {
            S_Page* const page = FindPage(place);
            // The pointer stays good until the deed runs: the map does not move its pages, and the
            // waiting deeds vanish with their page.
            if (page && page->question)
                page->waiting.push_back([=, this] { Click(*page, point); });
            else if (page)
                Click(*page, point);
        });
    }
    void Press(unsigned long place, int key, const std::u16string& text, const std::vector<int>& held)
    {
        Do([=, this] {
            S_Page* const page = FindPage(place);
            if (page && page->question) {
                page->waiting.push_back([=, this] { PressIn(*page, key, text, held); });
                return;
            }
            if (page && PressIn(*page, key, text, held))
                return;
            for (const int one : held)
                DisplayInput().OnKey(one, true, {}, false);
            DisplayInput().OnKey(key, true, text, false);
            DisplayInput().OnKey(key, false, {}, false);
            for (const int one : held)
                DisplayInput().OnKey(one, false, {}, false);
        });
    }

    std::optional<std::string> GetShown(unsigned long place)
    {
        const S_Page* const page = FindPage(place);
        // Nothing is returned while a deed, a navigation or a question is still open, or before
        // the first request. Otherwise a document with the fields "a" and "b" gives "a|b|", and an
        // address page only its address.
        if (!page || !mDeeds.empty() || page->next || page->wish == 0 || page->question)
            return {};
        std::string text = page->address;
        for (const std::string& field : page->fields)
            text += field + '|';
        return text;
    }

private:
    struct S_Deed
    {
        uint64_t due;
        std::function<void()> run;
    };
    struct S_Visit
    {
        int32_t ticket; // identifies the request whether the page may be opened
        std::string address;
        std::string document{};
    };
    struct S_Page
    {
        int32_t number = 0;
        unsigned long place = 0;
        int32_t wish = 0; // the number of the client's last request
        std::string address{};
        std::vector<std::string> fields{};
        int focus = -1; // the field or link with the focus; -1: none
        std::optional<S_Visit> next{};
        int32_t question = 0; // a question to the user, which blocks everything else
        bool hasAsked = false;
        std::deque<std::function<void()>> waiting{};
        bool isExpected = false; // true when a script waits for the answer
        std::vector<Message> scripts{};
    };

    bool IsCurrent() const { return theHelper && theHelper->mProgram == this; }
    static void OnTimer(ULONG_PTR timer);

    S_Page* FindPage(unsigned long place)
    {
        const auto found = std::ranges::find_if(mPages, [=](const auto& page) { return page.second.place == place; });
        // 0 is the place of a page that has not been put anywhere, so it must not match.
        return place == 0 || found == mPages.end() ? nullptr : &found->second;
    }

    void Tell(const S_Page& page, Say what, std::array<int32_t, 4> numbers = {}, std::vector<std::string> texts = {},
              int32_t ticket = 0)
    {
        mListener.onMessage({what, page.number, ticket, numbers, std::move(texts)});
    }
    void TellFields(const S_Page& page)
    {
        std::string text;
        for (const std::string& field : page.fields)
            text += field + '|';
        Tell(page, Say::Data, {}, {text});
    }

    void Take(const Message& message)
    {
        // Only Open creates a page. Other messages for a number that is not open, or no longer,
        // are dropped.
        if (message.say == Say::Open)
            mPages[message.page].number = message.page;
        else if (message.say == Say::Close)
            mPages.erase(message.page);
        if (mPages.contains(message.page))
            TakeFor(mPages.at(message.page), message);
    }

    void TakeFor(S_Page& page, const Message& message)
    {
        switch (message.say) {
        case Say::PutInto: page.place = static_cast<uint32_t>(message.numbers[0]); break;
        case Say::Navigate:
            Expect(page, message.ticket);
            Visit(page, {0, message.Text()});
            break;
        case Say::Show:
            Expect(page, message.ticket);
            Visit(page, {0, "about:blank", message.Text()});
            break;
        case Say::Allow:
            if (!page.next || page.next->ticket != message.ticket)
                break;
            if (message.numbers[0])
                Load(page);
            else
                page.next.reset();
            break;
        case Say::RunScript:
            // A question blocks scripts as it blocks clicks. Before a requested page has loaded,
            // they are kept for Load, which runs them after Completed.
            if (page.question)
                page.waiting.push_back([=, this, &page] { RunScript(page, message); });
            else if (page.isExpected)
                page.scripts.push_back(message);
            else
                RunScript(page, message);
            break;
        case Say::GetVariable:
        case Say::GetSelection: Tell(page, Say::Answer, {}, {""}, message.ticket); break;
        case Say::TakeFocus:
            // A positive number enters at the first stop, a negative one at the last, as Tab and
            // Shift+Tab do; 0 changes nothing.
            if (message.numbers[0])
                page.focus = message.numbers[0] > 0 ? 0 : CountStops(page) - 1;
            break;
        case Say::CloseDialog:
            if (page.question == message.ticket)
                TakeDecision(page, message.numbers[0]);
            break;
        case Say::Mouse:
            if (static_cast<pages::MouseStep>(message.numbers[0]) == pages::MouseStep::Press)
                Click(page, {message.numbers[1], message.numbers[2]});
            break;
        default: break;
        }
    }

    static void Expect(S_Page& page, int32_t wish)
    {
        // A new request of the client drops an open question and all that waited for it. Follow
        // does not come here, so a link that the user clicks keeps the number of the last request.
        page.wish = wish;
        page.isExpected = true;
        page.question = 0;
        page.hasAsked = false;
        page.waiting.clear();
    }

    void Visit(S_Page& page, S_Visit visit)
    {
        visit.ticket = ++mLastTicket;
        page.next = visit;
        Tell(page, Say::AskNavigation, {}, {visit.address, "", ""}, visit.ticket);
    }

    void Load(S_Page& page)
    {
        const S_Visit visit = *std::exchange(page.next, {});
        // An empty address marks a document; Follow relies on that and does nothing then.
        page.address = visit.document.empty() ? visit.address : "";
        page.focus = -1;
        page.fields.clear();
        if (!visit.document.empty()) {
            size_t from = 0;
            for (int i = 0; i < 2; ++i)
                page.fields.push_back(TextBetween(visit.document, "value='", '\'', from));
            TellFields(page);
        }
        Tell(page, Say::Downloaded);
        Tell(page, Say::Completed, {}, {visit.address}, page.wish);
        page.isExpected = false;
        for (const Message& script : std::exchange(page.scripts, {}))
            RunScript(page, script);
    }

    void RunScript(S_Page& page, const Message& message)
    {
        size_t from = 0;
        // Only calls of fill() on a page with fields have an effect. Other scripts are answered,
        // too, but with 0.
        const bool runs = message.Text().starts_with("fill(") && !page.fields.empty();
        if (runs) {
            for (std::string& field : page.fields) {
                field = TextBetween(message.Text(), "'", '\'', from);
                // Steps over the closing apostrophe. Otherwise it would be taken for the next
                // opening one, and fill('a', 'b') would give ", " as the second text.
                ++from;
            }
            TellFields(page);
        }
        Tell(page, Say::Answer, {runs}, {}, message.ticket);
    }

    // --- The user ---

    static int CountStops(const S_Page& page) { return page.fields.empty() ? 1 : static_cast<int>(page.fields.size()); }

    void Follow(S_Page& page)
    {
        if (!page.address.empty())
            Visit(page, {0, NextAddress(page.address)});
    }

    void TakeDecision(S_Page& page, bool isConfirmed)
    {
        page.question = 0;
        // The first field exists, because only pages with fields ask. The loop below stops when a
        // waiting click asks again, and the rest waits for that decision.
        page.fields[0] = isConfirmed ? "yes" : "no";
        TellFields(page);
        while (!page.question && !page.waiting.empty()) {
            const std::function<void()> deed = std::move(page.waiting.front());
            page.waiting.pop_front();
            deed();
        }
    }

    void Click(S_Page& page, POINT point)
    {
        Tell(page, Say::Pressed, {1});
        // y = 70 gives 2, the question at 60 pixels. y = 35 gives the second field further below,
        // and y = 27 falls into the gap and takes the focus away.
        if (!page.fields.empty() && point.y / kFieldStep == 2) {
            page.question = ++mLastTicket;
            Tell(page, Say::Dialog,
                 {static_cast<int32_t>(pages::DialogKind::Question), std::exchange(page.hasAsked, true)},
                 {"Sure?", "", ""}, page.question);
            return;
        }
        const int stop = point.y % kFieldStep < kFieldHeight ? point.y / kFieldStep : -1;
        page.focus = stop < CountStops(page) ? stop : -1;
        if (page.focus == 0)
            Follow(page);
    }

    // Returns false when the page does not handle the key.
    bool PressIn(S_Page& page, int key, const std::u16string& text, const std::vector<int>& held)
    {
        const auto holds = [&](int one) { return std::ranges::count(held, one) > 0; };
        if (holds(VK_MENU) || key == VK_ESCAPE || (key >= VK_F1 && key < VK_F1 + 12))
            return false;
        if (key == VK_TAB && !holds(VK_CONTROL)) {
            const int stops = CountStops(page);
            // Without focus, Tab enters at the first stop and Shift+Tab at the last. Moving past
            // either end clears the focus and returns false, so that Press hands the key to
            // DisplayInput(): with two fields, Tab from 1 gives 2 and leaves the page.
            page.focus = !holds(VK_SHIFT) ? page.focus + 1 : page.focus < 0 ? stops - 1 : page.focus - 1;
            if (page.focus >= 0 && page.focus < stops)
                return true;
            page.focus = -1;
            return false;
        }
        if (page.focus < 0)
            return false;
        if (page.fields.empty()) {
            if (key == VK_RETURN)
                Follow(page);
            return key == VK_RETURN;
        }
        if (key == VK_RETURN)
            return false;
        std::string& field = page.fields[static_cast<size_t>(page.focus)];
        const std::string before = field;
        if (key == VK_BACK && !field.empty())
            field.pop_back();
        else if (!holds(VK_CONTROL) && !text.empty() && text[0] >= u' ')
            field += Utf8FromWide(text);
        if (field != before)
            TellFields(page);
        return true;
    }

    PageHelper& mHelper;
    const S_Listener mListener;
    std::map<int32_t, S_Page> mPages;
    std::deque<S_Deed> mDeeds;
    bool mbWorks = false;
    ULONG_PTR mTimer = 0;
    int32_t mLastTicket = 0;
};

// --- The stand-in ---------------------------------------------------------------------------------------------------

void PageHelper::Program::OnTimer(ULONG_PTR timer)
{
    // The timer has no window, so the program is found through theHelper. A tick from the timer of
    // an older program is ignored.
    Program* const program = theHelper ? theHelper->mProgram : nullptr;
    if (!program || program->mTimer != timer)
        return;
    program->Work();
    if (program->mDeeds.empty())
        platform::KillTimer(0, std::exchange(program->mTimer, 0));
}

PageHelper::PageHelper()
    : mDisplay(std::make_shared<SharedDisplay>())
{
    platform::SetDisplay(mDisplay);
    theHelper = this;
    SetPageProgramStarter([this](const std::string&, I_PageProgram::S_Listener listener) {
        return std::make_unique<Program>(*this, std::move(listener));
    });
}

PageHelper::~PageHelper()
{
    SetPageProgramStarter({});
    // From here on no program is current, so those that the client still keeps ignore new orders.
    theHelper = nullptr;
}

void PageHelper::BeSlow(int milliseconds)
{
    // Ends the silence, too. Deeds that are already in the queue keep their due time, and Work
    // runs those that are overdue.
    mbSilent = false;
    mSlowness = static_cast<uint64_t>(milliseconds);
    if (mProgram)
        mProgram->Work();
}

void PageHelper::BeSilent()
{
    // Deeds are still queued, but Work leaves them alone until BeSlow is called.
    mbSilent = true;
}

void PageHelper::End()
{
    if (mProgram)
        mProgram->End();
}

bool PageHelper::TakeClick(POINT point)
{
    const unsigned long place = mDisplay->FindUnder(point);
    if (place && mProgram)
        mProgram->Click(place, point);
    return place != 0;
}

bool PageHelper::TakeKey(int key, std::u16string_view text, std::initializer_list<int> held)
{
    const unsigned long place = mDisplay->FindWithKeys();
    if (place && mProgram)
        mProgram->Press(place, key, std::u16string(text), held);
    return place != 0;
}

std::optional<std::string> PageHelper::GetShown(HWND window) const
{
    return mProgram && !mbSilent ? mProgram->GetShown(mDisplay->FindIn(window)) : std::nullopt;
}

} // namespace game
