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

} // namespace

Commands::Commands() = default;
Commands::Commands(Commands&&) noexcept = default;
Commands::~Commands() = default;

Commands::Commands(const Commands& other)
    : mNext(other.mNext)
    , mRest(other.mRest ? std::make_unique<Commands>(*other.mRest) : nullptr)
    , mbClosesClient(other.mbClosesClient)
    , mbEndsWithQuestion(other.mbEndsWithQuestion)
    , mRequest(other.mRequest)
    , mListen(other.mListen)
    , mNews(other.mNews)
{
    Append(mBuffer, other.mBuffer); // copying the buffer itself would set the place for writing back to its start
}

Commands& Commands::operator=(Commands other)
{
    mBuffer = std::move(other.mBuffer);
    mNext = std::move(other.mNext);
    mRest = std::move(other.mRest);
    mbClosesClient = other.mbClosesClient;
    mbEndsWithQuestion = other.mbEndsWithQuestion;
    mRequest = other.mRequest;
    mListen = std::move(other.mListen);
    mNews = std::move(other.mNews);
    return *this;
}

Commands& Commands::AfterDrag(Commands next)
{
    mNext = std::make_shared<const Commands>(std::move(next));
    return *this;
}

Commands& Commands::AddToRest(const std::function<void(Commands& rest)>& add)
{
    if (!mRest)
        mRest = std::make_unique<Commands>();
    add(*mRest);
    return *this;
}

Commands& Commands::Raw(int32_t code, const C_Buffer& fields)
{
    if (mbEndsWithQuestion)
        return AddToRest([&](Commands& rest) { rest.Raw(code, fields); });
    mBuffer.WriteInt16(code);
    Append(mBuffer, fields);
    return *this;
}

Commands& Commands::Ask(int32_t code, int32_t requestId, const C_Buffer& fields)
{
    return Ask(code, requestId, [&fields](C_Buffer& buffer) { Append(buffer, fields); });
}

Commands& Commands::Ask(int32_t code, int32_t requestId, const Fields& fields)
{
    return Ask(code, requestId, fields, {});
}

Commands& Commands::Ask(int32_t code, int32_t requestId, const Fields& fields, Listen listen)
{
    if (mbEndsWithQuestion)
        return AddToRest([&](Commands& rest) { rest.Ask(code, requestId, fields, std::move(listen)); });
    mbEndsWithQuestion = true;
    mRequest = requestId;
    mListen = std::move(listen);
    mBuffer.WriteInt16(code);
    mBuffer.WriteInt32(requestId);
    fields(mBuffer);
    return *this;
}

Commands& Commands::Add(const Commands& more)
{
    if (mbEndsWithQuestion)
        return AddToRest([&](Commands& rest) { rest.Add(more); });
    const int32_t before = std::max(mBuffer.GetDataLength() - int32_t{C_Buffer::kHeader}, 0);
    Append(mBuffer, more.mBuffer);
    for (const S_ElementNews& news : more.mNews) {
        mNews.push_back(news);
        mNews.back().place += news.place ? before : 0;
    }
    mRest = more.mRest ? std::make_unique<Commands>(*more.mRest) : nullptr;
    mbClosesClient |= more.mbClosesClient;
    mbEndsWithQuestion = more.mbEndsWithQuestion;
    mRequest = more.mRequest;
    mListen = more.mListen;
    if (more.mNext)
        mNext = more.mNext;
    return *this;
}

bool Commands::CanFollowOthers() const
{
    int32_t firstRecord = 0; // its length stands at its beginning
    if (!IsEmpty())
        std::memcpy(&firstRecord, mBuffer.GetData(), sizeof firstRecord);
    return !mbEndsWithQuestion && firstRecord == mBuffer.GetDataLength();
}

Commands& Commands::Message(int32_t requestId, std::string_view caption, std::string_view text, MessageKind kind)
{
    if (mbEndsWithQuestion)
        return AddToRest([&](Commands& rest) { rest.Message(requestId, caption, text, kind); });
    C_Buffer fields;
    fields.WriteInt32(static_cast<int32_t>(MessageLook(kEnglish)));
    WriteText(fields, text);
    WriteText(fields, caption);
    fields.WriteInt32(static_cast<int32_t>(kind));
    Ask(COM_OOB_CreateWindowsMessageBox, requestId, fields);
    AddTo(mNews, 0).place = mBuffer.GetDataLength() - (fields.GetDataLength() - int32_t{C_Buffer::kHeader});
    return *this;
}

Commands& Commands::ShowTip(int32_t elementId, std::string_view text)
{
    C_Buffer fields;
    fields.WriteInt32(elementId);
    WriteText(fields, text);
    return Ask(COM_OOB_ShowTooltip, kNobodyAsked, fields);
}

Commands& Commands::Popup(int32_t requestId, std::vector<S_MenuItem> items)
{
    C_Buffer fields;
    WriteMenuItems(fields, items);
    Setting("CONTEXTMENU_COLORS", kMenuColours); // the client's default colours make all entries look disabled
    // A replay answers with the captions of the chosen item, as its number may be another one since the recording.
    return Ask(
        COM_OOB_PopupContextMenu, requestId, [&fields](C_Buffer& buffer) { Append(buffer, fields); },
        [](S_Event& answer, Commands&) {
            C_StringA captions;
            if (answer.code == COM_OOB_Returns_C_Buffer && answer.GetAnswerRecord().ReadStringA(captions))
                Choose(answer, FindMenuItem(std::string(captions.GetView())));
        });
}

void Commands::SendNodePictures()
{
    Image(kClosedNode, "closed node", DrawNodeArrow(false));
    Image(kOpenNode, "open node", DrawNodeArrow(true));
}

Commands& Commands::Show(const Form& form)
{
    form.Check();
    const auto first = static_cast<ptrdiff_t>(mNews.size());
    AddTo(mNews, form.GetId() + 1).events = EventFields(); // the number of its root panel
    for (const Element& element : form.GetElements())
        element.AddNews(mNews);
    for (auto news = mNews.begin() + first; news != mNews.end(); ++news)
        news->form = form.GetId();
    if (std::ranges::any_of(form.GetElements(), &Element::HasNodes))
        SendNodePictures();
    Raw(form.IsDocked() ? COM_CreateDockableFrame : COM_CreateDialog, Nested(form.Write()));
    Update afterwards(form.GetId());
    for (const Element& element : form.GetElements())
        for (const auto& [id, change] : element.GetChanges())
            afterwards.Set(id, change);
    return afterwards.IsEmpty() ? *this : Change(afterwards);
}
Commands& Commands::Change(const Update& update)
{
    if (mbEndsWithQuestion)
        return AddToRest([&](Commands& rest) { rest.Change(update); });
    if (update.HasNodes())
        SendNodePictures();
    std::vector<int32_t> places;
    Raw(COM_UpdateDialog, Nested(update.Write(&places)));
    auto place = places.begin();
    for (const S_ElementNews& news : update.GetNews()) {
        mNews.push_back(news);
        if (news.place)
            mNews.back().place = mBuffer.GetDataLength() - *place++;
    }
    return *this;
}

Commands& Commands::CloseForm(int32_t formId)
{
    if (mbEndsWithQuestion)
        return AddToRest([formId](Commands& rest) { rest.CloseForm(formId); });
    AddTo(mNews, 0).closedForm = formId;
    C_Buffer fields;
    fields.WriteInt32(formId);
    return Ask(COM_OOB_CloseDialog, kNobodyAsked, fields);
}

Commands& Commands::CloseClient()
{
    if (mbEndsWithQuestion)
        return AddToRest([](Commands& rest) { rest.CloseClient(); });
    C_Buffer fields;
    fields.WriteInt32(0);
    fields.WriteStringU({});
    mbClosesClient = true;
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
    if (mbEndsWithQuestion)
        return AddToRest([country](Commands& rest) { rest.Language(country); });
    if (const auto words = DescribeCountry(country))
        return Ask(COM_OOB_UpdateLaenderCache, kNobodyAsked, *words).AddToRest([country](Commands& rest) {
            rest.SpeakLanguage(country);
        });
    return SpeakLanguage(country);
}

Commands& Commands::SpeakLanguage(int16_t country)
{
    AddTo(mNews, 0).language = country;
    C_Buffer fields;
    fields.WriteInt16(country);
    fields.WriteInt16(1); // the font of the client's own dialogs
    fields.WriteInt16(country);
    return Raw(COM_UpdateDlgSprache, fields);
}

Commands& Commands::Fonts(std::vector<std::string> fonts)
{
    if (mbEndsWithQuestion)
        return AddToRest([&](Commands& rest) { rest.Fonts(std::move(fonts)); });
    C_Buffer fields;
    fields.WriteInt32(static_cast<int32_t>(fonts.size()));
    int32_t id = 1;
    for (const std::string& font : fonts) {
        AddTo(mNews, 0).numbered = {"font", id, font};
        fields.WriteInt16(id++);
        WriteText(fields, font);
    }
    return Raw(COM_UpdateFontCache, fields);
}

Commands& Commands::Formats(std::vector<std::pair<int32_t, std::string>> formats)
{
    if (mbEndsWithQuestion)
        return AddToRest([&](Commands& rest) { rest.Formats(std::move(formats)); });
    C_Buffer fields;
    fields.WriteInt32(static_cast<int32_t>(formats.size()));
    for (const auto& [id, text] : formats) {
        AddTo(mNews, 0).numbered = {"format", id, text};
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
    fields.WriteInt32(static_cast<int32_t>(png.size()));
    fields.WriteBytes(png.data(), static_cast<int64_t>(png.size()));
    fields.WriteInt32(0);
    return Raw(COM_UpdateGrafikCache2, fields);
}

} // namespace sample
