/*
 * Collects what the client is to do as a list of packages, each with a buffer of commands and the
 * news of what they change. A question ends its package, and GetOpen begins another one for what
 * follows. The methods for single commands write their fields and pass them to Raw, or to Ask if
 * the client has to answer. News can hold places in the buffer, so code that joins buffers or puts
 * something in front of fields must move those places by the same number of bytes.
 */
#include "sample/commands.h"

#include "sample/look.h"
#include "sample/node_pictures.h"
#include "sample/services/answers.h"

#include <algorithm>
#include <cstring>

namespace sample {

using namespace client;

namespace {

C_Buffer Nested(const C_Buffer& content)
{
    C_Buffer buffer;
    buffer.WriteBlob(content);
    return buffer;
}

// The looks of a question, its text and its buttons, which are like those in forms.
C_Buffer MakeMessageLooks()
{
    constexpr int32_t kSystemFrame = 0x10, kOwnFrameAndTwoTones = 0x1800;
    constexpr int32_t kLooks[][3] = {
        {kNone, kNone, kSystemFrame}, {kNone, kNone, 0}, {kButtonBack, kButtonLine, kOwnFrameAndTwoTones}};
    C_Buffer looks;
    looks.SetLevel(1);
    for (const auto& [back, frame, flags] : kLooks) {
        WriteInt32s(looks, {1, kNone, back, frame, flags}); // the version, and the colour of the text
        looks.WriteInt16(kNone);                            // the font
        looks.EndRecord();
    }
    return looks;
}

} // namespace

Commands::Commands() = default;
Commands::Commands(const Commands&) = default;
Commands::Commands(Commands&&) noexcept = default;
Commands& Commands::operator=(const Commands& other)
{
    // The temporary selects the move assignment, so this does not call itself. If copying throws,
    // the old content is still there.
    return *this = Commands(other);
}
Commands& Commands::operator=(Commands&&) noexcept = default;
Commands::~Commands() = default;

Commands::S_Package::S_Package(const S_Package& other)
    : closesClient(other.closesClient)
    , endsWithQuestion(other.endsWithQuestion)
    , request(other.request)
    , listen(other.listen)
    , news(other.news)
{
    // Nothing is added to a package after its question, so a plain copy will do for it.
    if (endsWithQuestion)
        buffer = other.buffer;
    else
        Append(buffer, other.buffer); // the copy of a buffer can be read, but not continued
}

void Commands::S_Package::Continue(S_Package&& next)
{
    // The bytes that stand here already, without the header. News from next moves on by that many:
    // with 40 bytes here, a place at 12 becomes 52.
    const int32_t before = std::max(buffer.GetDataLength() - int32_t{C_Buffer::kHeader}, 0);
    if (before == 0)
        buffer = std::move(next.buffer);
    else
        Append(buffer, next.buffer);
    for (S_ElementNews& one : next.news) {
        MovePlaces(one, before);
        news.push_back(std::move(one));
    }
    // The client is closed if either part says so. Question, request and listener come from next
    // alone, as it is now the end of the package; this one must not have ended with a question
    // itself.
    closesClient |= next.closesClient;
    endsWithQuestion = next.endsWithQuestion;
    request = next.request;
    listen = std::move(next.listen);
}

Commands::S_Package& Commands::GetOpen()
{
    // Only the last package can be open; those before it have ended with a question.
    if (mPackages.empty() || mPackages.back().endsWithQuestion)
        mPackages.emplace_back();
    return mPackages.back();
}

const Commands::S_Package& Commands::GetFirst() const
{
    // It is static because a reference to it is returned.
    static const S_Package kEmpty;
    return mPackages.empty() ? kEmpty : mPackages.front();
}

bool Commands::HasFonts() const
{
    // Looks at the news and not at the buffers. Fonts adds one entry for each font, so a call with
    // an empty list does not count.
    return std::ranges::any_of(mPackages, [](const S_Package& package) {
        return std::ranges::any_of(package.news, [](const auto& one) { return one.numbered.kind == "font"; });
    });
}

std::optional<Commands> Commands::TakeRest()
{
    // Without a second package there is no rest, and this stays as it is.
    if (mPackages.size() < 2)
        return {};
    Commands rest;
    // The whole list changes hands and the first package is taken back. Of the packages A, B and
    // C, A stays here and B and C are returned in their order. mNext stays here too.
    rest.mPackages.swap(mPackages);
    mPackages.push_back(std::move(rest.mPackages.front()));
    rest.mPackages.pop_front();
    return rest;
}

Commands& Commands::Add(Commands more)
{
    // The later wish for what follows a drag replaces the earlier one; if more has none, the
    // present one is kept.
    if (more.mNext)
        mNext = std::move(more.mNext);
    // An open package at the end is continued by the first one of more, so that no boundary arises
    // where no question was asked.
    if (!mPackages.empty() && !more.mPackages.empty() && !mPackages.back().endsWithQuestion) {
        mPackages.back().Continue(std::move(more.mPackages.front()));
        more.mPackages.pop_front();
    }
    // The shorter list moves, as thousands of questions may wait for their turn.
    const bool isLonger = more.mPackages.size() > mPackages.size();
    // The order is the same either way. With 2 packages here and 1000 in more, the 2 are put in
    // front of the 1000 and then the lists are swapped.
    auto& from = isLonger ? mPackages : more.mPackages;
    auto& to = isLonger ? more.mPackages : mPackages;
    to.insert(isLonger ? to.begin() : to.end(), std::move_iterator(from.begin()), std::move_iterator(from.end()));
    if (isLonger)
        mPackages.swap(more.mPackages);
    return *this;
}

Commands& Commands::AfterDrag(Commands next)
{
    // A Commands cannot contain another one by value, so it is held by pointer.
    mNext = std::make_shared<const Commands>(std::move(next));
    return *this;
}

Commands& Commands::Raw(int32_t code, const C_Buffer& fields)
{
    C_Buffer& buffer = GetOpen().buffer;
    buffer.WriteInt16(code);
    Append(buffer, fields);
    return *this;
}

Commands& Commands::Ask(int32_t code, int32_t requestId, const C_Buffer& fields)
{
    // The lambda only refers to fields. That is enough, as it is called before Ask returns.
    return Ask(code, requestId, [&fields](C_Buffer& buffer) { Append(buffer, fields); });
}

Commands& Commands::Ask(int32_t code, int32_t requestId, const Fields& fields)
{
    return Ask(code, requestId, fields, {});
}

Commands& Commands::Ask(int32_t code, int32_t requestId, const Fields& fields, Listen listen)
{
    // The reference is needed until the end: once endsWithQuestion is set, GetOpen would begin a
    // new package, and the fields would be cut off from their code.
    S_Package& package = GetOpen();
    package.endsWithQuestion = true;
    package.request = requestId;
    package.listen = std::move(listen);
    package.buffer.WriteInt16(code);
    package.buffer.WriteInt32(requestId);
    fields(package.buffer);
    return *this;
}

bool Commands::CanFollowOthers() const
{
    int32_t firstRecord = 0; // its length stands at its beginning
    // Copied byte by byte, since the data need not be aligned for an int32_t.
    if (!IsEmpty())
        std::memcpy(&firstRecord, GetBuffer().GetData(), sizeof firstRecord);
    // If the first record is as long as all the data, nothing stands behind it.
    return !EndsWithQuestion() && firstRecord == GetBuffer().GetDataLength();
}

Commands& Commands::Message(int32_t requestId, std::string_view caption, std::string_view text, MessageKind kind)
{
    C_Buffer fields;
    fields.WriteInt32(static_cast<int32_t>(MessageLook(kEnglish)));
    WriteText(fields, text);
    WriteText(fields, caption);
    fields.WriteInt32(static_cast<int32_t>(kind));
    fields.WriteBlob(MakeMessageLooks());
    fields.WriteInt32(0); // the first button is chosen
    Ask(COM_OOB_CreateWindowsMessageBox3, requestId, fields);
    S_Package& package = mPackages.back();
    // The fields were written last, so they begin at the whole length less their own, which is
    // taken without the header. With 200 bytes in all and 60 of fields the place is 140.
    AddTo(package.news, 0).place =
        package.buffer.GetDataLength() - (fields.GetDataLength() - int32_t{C_Buffer::kHeader});
    return *this;
}

Commands& Commands::ShowTip(int32_t elementId, std::string_view text)
{
    C_Buffer fields;
    fields.WriteInt32(elementId);
    WriteText(fields, text);
    // This is sent as a question although no request waits for the answer, so later commands go
    // into a new package.
    return Ask(COM_OOB_ShowTooltip, kNobodyAsked, fields);
}

Commands& Commands::Popup(int32_t requestId, std::vector<S_MenuItem> items)
{
    C_Buffer fields;
    WriteMenuItems(fields, items);
    // A replay answers with the captions of the chosen item, as its number may be another one since the recording.
    return Ask(
        COM_OOB_PopupContextMenu, requestId, [&fields](C_Buffer& buffer) { Append(buffer, fields); },
        [](S_Event& answer, Commands&) {
            // An answer of another kind, or one whose captions cannot be read, is left as it came.
            C_StringA captions;
            if (answer.code == COM_OOB_Returns_C_Buffer && answer.GetAnswerRecord().ReadStringA(captions))
                Choose(answer, FindMenuItem(std::string(captions.GetView())));
        });
}

void Commands::SendNodePictures()
{
    Image(kClosedNode, "closed node", DrawNodeArrow(false));
    Image(kOpenNode, "open node", DrawNodeArrow(true));
    Image(kEmptyBox, "empty box", DrawEmptyBox());
}

Commands& Commands::Show(const Form& form)
{
    form.Check();
    ElementNews& told = GetOpen().news;
    // The package may already hold news of earlier commands, and only the entries from here on
    // belong to this form. An index is kept because an iterator could become invalid while the
    // list grows.
    const auto first = static_cast<ptrdiff_t>(told.size());
    AddTo(told, form.GetId() + 1).events = EventFields(); // the number of its root panel
    for (const Element& element : form.GetElements())
        element.AddNews(told);
    for (auto news = told.begin() + first; news != told.end(); ++news)
        news->form = form.GetId();
    // The pictures go ahead of the form whose nodes use them. They are sent each time, without a
    // check whether the client has them already.
    if (std::ranges::any_of(form.GetElements(), &Element::HasNodes))
        SendNodePictures();
    Raw(form.IsDocked() ? COM_CreateDockableFrame : COM_CreateDialog, Nested(form.Write()));
    // What the elements want changed is sent as an update behind the form, because they must exist
    // before they can be changed.
    Update afterwards(form.GetId());
    for (const Element& element : form.GetElements())
        for (const auto& [id, change] : element.GetChanges())
            afterwards.Set(id, change);
    return afterwards.IsEmpty() ? *this : Change(afterwards);
}
Commands& Commands::Change(const Update& update)
{
    if (update.HasNodes())
        SendNodePictures();
    std::vector<int32_t> places;
    const C_Buffer fields = update.Write(&places);
    Raw(COM_UpdateDialog, Nested(fields));
    auto place = places.begin();
    S_Package& package = mPackages.back();
    for (const S_ElementNews& news : update.GetNews()) {
        package.news.push_back(news);
        // A place of 0 stands for none. Write lists the others in the order of the news, so the
        // iterator moves on only for entries that have one.
        if (news.place)
            package.news.back().place = *place++;
        // Write counts places within fields, but in the package the code, the head of the blob and
        // earlier commands stand before them. With 300 bytes in all and 80 in fields, the places
        // move by 220.
        MovePlaces(package.news.back(), package.buffer.GetDataLength() - fields.GetDataLength());
    }
    return *this;
}

Commands& Commands::CloseForm(int32_t formId)
{
    // This has to come before Ask, which ends the package; afterwards the news would land in the
    // next one.
    AddTo(GetOpen().news, 0).closedForm = formId;
    C_Buffer fields;
    fields.WriteInt32(formId);
    return Ask(COM_OOB_CloseDialog, kNobodyAsked, fields);
}

Commands& Commands::RaiseForm(int32_t formId)
{
    C_Buffer fields;
    fields.WriteInt32(formId);
    return Ask(COM_Msk_OOB_FWinToTop, kNobodyAsked, fields);
}

Commands& Commands::CloseClient()
{
    C_Buffer fields;
    fields.WriteInt32(0);
    fields.WriteStringU({});
    GetOpen().closesClient = true;
    return Raw(COM_CloseFrontend, fields);
}

Commands& Commands::Reveal(int32_t elementId)
{
    C_Buffer elements;
    elements.WriteInt32(elementId);
    elements.WriteStringA("HORIZONTAL:NO;BOTTOM:8");
    return Raw(COM_EnsureVisible, Nested(elements));
}

Commands& Commands::Setting(std::string_view name, std::string_view value)
{
    C_Buffer fields;
    fields.WriteStringA(C_StringA(name));
    WriteText(fields, value);
    return Ask(COM_OOB_SystemSetString, kNobodyAsked, fields);
}

Commands& Commands::Again()
{
    return Raw(COM_ReNeedSendToken);
}

Commands& Commands::Language(int16_t country)
{
    // If the country has a description, it goes out as a question and ends the package. The news
    // and the language itself then follow in a new one; otherwise they join the open package.
    if (const auto words = DescribeCountry(country))
        Ask(COM_OOB_UpdateLaenderCache, kNobodyAsked, *words);
    AddTo(GetOpen().news, 0).language = country;
    C_Buffer fields;
    fields.WriteInt16(country);
    fields.WriteInt16(1); // the font of the client's own dialogs
    fields.WriteInt16(country);
    return Raw(COM_UpdateDlgSprache, fields);
}

Commands& Commands::Fonts(std::vector<std::string> fonts)
{
    C_Buffer fields;
    fields.WriteInt32(static_cast<int32_t>(fonts.size()));
    // The position in the list makes the id, starting at 1, so Font(2) on an element means the
    // second font given here. Formats bring their own ids.
    int32_t id = 1;
    for (const std::string& font : fonts) {
        AddTo(GetOpen().news, 0).numbered = {"font", id, font};
        fields.WriteInt16(id++);
        WriteText(fields, font);
    }
    return Raw(COM_UpdateFontCache, fields);
}

Commands& Commands::Formats(std::vector<std::pair<int32_t, std::string>> formats)
{
    C_Buffer fields;
    fields.WriteInt32(static_cast<int32_t>(formats.size()));
    for (const auto& [id, text] : formats) {
        AddTo(GetOpen().news, 0).numbered = {"format", id, text};
        // Here the text stands before the id, the other way round than in Fonts.
        WriteText(fields, text);
        fields.WriteInt32(id);
    }
    return Raw(COM_UpdateFormatCache, fields);
}

Commands& Commands::Image(int32_t id, std::string_view name, std::span<const uint8_t> png)
{
    C_Buffer fields;
    fields.WriteInt32(1);
    fields.WriteInt32(id);
    fields.WriteStringA(C_StringA(name));
    fields.WriteInt32(2);
    fields.WriteInt16(1);
    // The length goes ahead of the bytes, as a PNG file can contain any value and so has no mark
    // for its end.
    fields.WriteInt32(static_cast<int32_t>(png.size()));
    fields.WriteBytes(png.data(), static_cast<int64_t>(png.size()));
    fields.WriteInt32(0);
    return Raw(COM_UpdateGrafikCache2, fields);
}

} // namespace sample
