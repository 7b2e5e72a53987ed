#include "sample/update.h"

#include "sample/scale.h"

namespace sample {

using namespace client;

Update::Update(int32_t formId)
    : mFormId(formId)
{
}

Update::Update(const Update&) = default;
Update::Update(Update&&) noexcept = default;
Update& Update::operator=(const Update&) = default;
Update& Update::operator=(Update&&) noexcept = default;
Update::~Update() = default;

Update& Update::Set(int32_t elementId, S_Change change)
{
    constexpr uint32_t kFirstOwnGroup = 0x10000; // the group of most elements' value
    S_ElementNews& news = AddTo(mNews, elementId);
    news.hasNewValue = change.groups & kFirstOwnGroup || change.shared.isValue;
    news.shared = change.shared;
    mEntries.push_back([elementId, change = std::move(change)](C_Buffer& buffer) {
        WriteInt32s(buffer, {elementId, static_cast<int32_t>(change.groups)});
        change.fields(buffer);
    });
    return *this;
}

Update& Update::Caption(int32_t elementId, std::string_view text)
{
    return Set(elementId, {0x10000, [caption = std::string(text)](C_Buffer& buffer) { WriteText(buffer, caption); }});
}

Update& Update::Attributes(int32_t elementId, Look<Element> look)
{
    Set(elementId, {0x800, [look](C_Buffer& buffer) { buffer.WriteInt32(static_cast<int32_t>(look.attributes)); }});
    mNews.back().attributes = look.attributes;
    return *this;
}

Update& Update::Switch(int32_t elementId, bool isOn, uint32_t on, uint32_t off)
{
    mSwitches.push_back(mEntries.size());
    Set(elementId, {0x800, [](C_Buffer& buffer) { buffer.WriteInt32(0); }});
    mNews.back().place = kNone;
    (isOn ? mNews.back().switchedOn : mNews.back().switchedOff) = isOn ? on : off;
    return *this;
}

Update& Update::Colours(int32_t elementId, int32_t fore, int32_t back, int32_t frame)
{
    return Set(elementId, {0x1000, [=](C_Buffer& buffer) {
                               WriteInt32s(buffer, {fore, back, frame, kColourNotGiven});
                           }});
}

Update& Update::Place(int32_t elementId, int32_t x, int32_t y, int32_t width, int32_t height)
{
    return Set(elementId, {0x200, [=](C_Buffer& buffer) { WriteLengths(buffer, {x, y, width, height}); }});
}

Update& Update::MoveInto(int32_t elementId, int32_t container)
{
    return Set(elementId, {0x8, [container](C_Buffer& buffer) { buffer.WriteInt32(container); }});
}

Update& Update::Menu(int32_t elementId, std::vector<S_MenuItem> items, bool isComplete)
{
    Fields menu = [items = std::move(items), isComplete](C_Buffer& buffer) { WriteMenu(buffer, items, isComplete); };
    if (elementId != 0)
        Set(elementId, {0x4000, std::move(menu)});
    else {
        AddTo(mNews, mFormId + 1);
        mFormFields[0x8] = std::move(menu);
    }
    mNews.back().hasMenu = true;
    return *this;
}

Update& Update::Add(const Element& element)
{
    const auto first = static_cast<ptrdiff_t>(mNews.size());
    element.AddNews(mNews);
    for (auto news = mNews.begin() + first; news != mNews.end(); ++news)
        news->form = mFormId;
    mHasNodes |= element.HasNodes();
    mEntries.push_back([element, rootPanel = mFormId + 1](C_Buffer& buffer) {
        buffer.WriteInt32(element.GetId());
        buffer.WriteInt16(element.GetType());
        element.Write(buffer, rootPanel);
    });
    for (const auto& [id, change] : element.GetChanges())
        Set(id, change);
    return *this;
}

Update& Update::Remove(int32_t elementId)
{
    mRemoved.push_back(elementId);
    const auto news = mNews.emplace(mNews.begin()); // the client removes elements before it makes other changes
    news->id = elementId;
    news->isRemoved = true;
    return *this;
}

Update& Update::Focus(int32_t elementId, std::string_view tip)
{
    AddTo(mNews, elementId).getsFocus = true;
    mFormFields[0x40] = [elementId, text = std::string(tip)](C_Buffer& buffer) {
        buffer.WriteInt32(elementId);
        buffer.WriteInt8(!text.empty());
        if (text.empty())
            return;
        buffer.WriteBoolByte(true);
        WriteText(buffer, text);
    };
    return *this;
}

Update& Update::Title(std::string_view text)
{
    mFormFields[0x4] = [title = std::string(text)](C_Buffer& buffer) { WriteText(buffer, title); };
    return *this;
}

Update& Update::Modal(bool modal)
{
    mFormFields[0x1] = [modal](C_Buffer& buffer) { buffer.WriteBoolByte(modal); };
    return *this;
}

Update& Update::PlaceForm(int32_t x, int32_t y, int32_t width, int32_t height)
{
    mFormFields[0x2] = [=](C_Buffer& buffer) {
        for (int i = 0; i < 2; ++i)
            buffer.WriteBoolByte(true); // the place and the size are those of the content
        WriteLengths(buffer, {x, y, width, height, 0, 0, 0, 0});
    };
    return *this;
}

Update& Update::Effect(int32_t panelId, std::string_view name)
{
    mEffects.emplace_back(panelId, name);
    return *this;
}

C_Buffer Update::Write(std::vector<int32_t>* places) const
{
    C_Buffer buffer;
    uint32_t groups = 0;
    for (const auto& [group, fields] : mFormFields)
        groups |= group;
    WriteInt32s(buffer, {mFormId, static_cast<int32_t>(groups)});
    for (const auto& [group, fields] : mFormFields)
        fields(buffer);
    WriteInt32s(buffer, {0, static_cast<int32_t>(mEffects.size())});
    for (const auto& [panel, name] : mEffects) {
        buffer.WriteInt32(panel);
        buffer.WriteStringA(name.c_str());
    }
    buffer.WriteInt32(static_cast<int32_t>(mRemoved.size()));
    for (const int32_t id : mRemoved)
        buffer.WriteInt32(id);
    buffer.WriteInt32(static_cast<int32_t>(mEntries.size()));
    std::vector<int32_t> ends;
    for (const Fields& entry : mEntries) {
        entry(buffer);
        ends.push_back(buffer.GetDataLength());
    }
    for (const size_t entry : mSwitches)
        if (places)
            places->push_back(ends[entry] - int32_t{sizeof(int32_t)});
    return buffer;
}

} // namespace sample
