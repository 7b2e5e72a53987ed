#include "sample/form.h"

#include "base/archived_values.h"
#include "base/difference_arrays.h"
#include "platform/system/code_pages.h"

namespace sample {

using namespace client;

namespace {

constexpr int32_t kNotSet = static_cast<int32_t>(0xFC000000);

void WriteText(C_Buffer& buffer, std::string_view utf8)
{
    buffer.WriteStringAutoU(Text(utf8), true);
}

void WriteMenuItems(C_Buffer& buffer, const std::vector<S_MenuItem>& items)
{
    buffer.WriteInt32(static_cast<int32_t>(items.size()));
    buffer.WriteBoolByte(false);
    for (const S_MenuItem& item : items) {
        WriteText(buffer, item.caption);
        WriteText(buffer, item.tip);
        buffer.WriteInt32(item.id);
        buffer.WriteInt32(item.graphicId);
        buffer.WriteInt32(kNone);
        buffer.WriteInt32(static_cast<int32_t>(item.flags | (item.items.empty() ? 0 : 0x1000000)));
        buffer.WriteStringA({});
        buffer.WriteBoolByte(!item.items.empty());
        if (!item.items.empty())
            WriteMenuItems(buffer, item.items);
    }
}

void WriteMenu(C_Buffer& buffer, const std::vector<S_MenuItem>& items, bool isComplete = true)
{
    buffer.WriteBoolByte(isComplete && !items.empty());
    buffer.WriteBoolByte(!items.empty());
    if (!items.empty())
        WriteMenuItems(buffer, items);
    buffer.WriteBoolByte(!items.empty());
}

void WriteDifferences(C_Buffer& buffer, const std::vector<int32_t>& values)
{
    C_IntDifferenceArray array;
    for (size_t i = 0; i < values.size(); ++i)
        array.SetAt(static_cast<int32_t>(i), values[i]);
    array.Write(buffer);
}

void WriteInt32s(C_Buffer& buffer, std::initializer_list<int32_t> values)
{
    for (const int32_t value : values)
        buffer.WriteInt32(value);
}

} // namespace

C_StringU Text(std::string_view utf8)
{
    return C_StringU(std::u16string_view(WideFromUtf8(utf8)));
}

void Append(C_Buffer& target, const C_Buffer& values)
{
    if (const int32_t length = values.GetDataLength() - int32_t{C_Buffer::kHeader}; length > 0)
        target.WriteBytes(values.GetData() + C_Buffer::kHeader, length);
}

// --- Elements -------------------------------------------------------------------------------------------------------

Element& Element::At(int32_t x, int32_t y, int32_t width, int32_t height)
{
    const int32_t rect[] = {x, y, width, height};
    std::copy_n(rect, 4, mRect);
    return *this;
}

Element& Element::In(int32_t parent)
{
    mParent = parent;
    return *this;
}
Element& Element::With(uint32_t attributes)
{
    mAttributes |= attributes;
    return *this;
}
Element& Element::Disabled()
{
    mAttributes &= ~4u;
    return *this;
}
Element& Element::Hidden()
{
    mAttributes &= ~3u;
    return *this;
}
Element& Element::Reports(uint32_t events)
{
    mEvents |= events;
    return *this;
}
Element& Element::Tip(std::string_view text)
{
    mTip = text;
    return *this;
}
Element& Element::Font(uint16_t id)
{
    mFont = id;
    return *this;
}
Element& Element::Menu(std::vector<S_MenuItem> items)
{
    mMenu = std::move(items);
    return *this;
}
Element& Element::MenuIsDynamic()
{
    mMenuIsComplete = false;
    return *this;
}
Element& Element::Shortcut(int32_t keyCode)
{
    mShortcuts.push_back(keyCode);
    return *this;
}
Element& Element::Own(Fields fields)
{
    mOwn = std::move(fields);
    return *this;
}

Element& Element::Colours(int32_t fore, int32_t back, int32_t frame)
{
    const int32_t colours[] = {fore, back, frame};
    std::copy_n(colours, 3, mColours);
    return *this;
}

Element& Element::Anchored(uint32_t modes, std::vector<int32_t> targets, std::vector<int16_t> limits)
{
    mModes = modes;
    mTargets = std::move(targets);
    mLimits = std::move(limits);
    return *this;
}

Element& Element::Style(uint32_t styleWord, uint32_t exStyleWord)
{
    mStyleWords[0] |= styleWord;
    mStyleWords[1] |= exStyleWord;
    return *this;
}

void Element::Write(C_Buffer& buffer, int32_t rootPanel) const
{
    WriteInt32s(buffer, {mParent ? mParent : rootPanel, mId, kNone});
    buffer.WriteInt32Array(mRect, 4);
    buffer.WriteBoolByte(false); // no second rectangle
    buffer.WriteInt32Array(mColours, 3);
    WriteInt32s(buffer, {kNotSet, static_cast<int32_t>(mAttributes), static_cast<int32_t>(mEvents)});
    buffer.WriteInt8(0); // old alignment
    WriteMenu(buffer, mMenu, mMenuIsComplete);
    WriteText(buffer, mTip);
    buffer.WriteInt16(mFont);
    buffer.WriteInt16(kNone); // country
    buffer.WriteInt32(kNone); // no widget commands
    buffer.WriteInt32(static_cast<int32_t>(mShortcuts.size()));
    for (const int32_t key : mShortcuts)
        buffer.WriteInt32(key);
    buffer.WriteInt32(kNone);
    buffer.WriteStringA({});  // other name
    buffer.WriteInt32(kNone); // the whole anchoring
    buffer.WriteInt32(static_cast<int32_t>(mModes));
    if (mModes) {
        buffer.WriteInt32Array(mTargets.data(), 4);
        for (const int16_t limit : mLimits)
            buffer.WriteInt16(limit);
    }
    WriteInt32s(buffer, {static_cast<int32_t>(mStyleWords[0]), static_cast<int32_t>(mStyleWords[1])});
    if (mOwn)
        mOwn(buffer);
}

Element Label(int32_t id, std::string_view caption)
{
    return Element(id, COM_CreateLabel).Own([text = std::string(caption)](C_Buffer& buffer) {
        WriteInt32s(buffer, {0, 0, 0, 0}); // margins
        WriteText(buffer, text);
    });
}

Element PushButton(int32_t id, std::string_view caption, int32_t graphicId)
{
    constexpr uint32_t kTwoTonesInAFrame = 0x1800;
    return Element(id, COM_CreatePushButton)
        .With(kTwoTonesInAFrame)
        .Colours(kNone, kNone, 0xA8A8A8)
        .Own([text = std::string(caption), graphicId](C_Buffer& buffer) {
            WriteInt32s(buffer, {0, 0, 0, 0, 0}); // margins, hotkey
            WriteText(buffer, text);
            buffer.WriteInt32(graphicId);
        });
}

Element Panel(int32_t id, int32_t sizeMode)
{
    return Element(id, COM_CreatePanel).Own([sizeMode](C_Buffer& buffer) {
        WriteInt32s(buffer, {kNone, kNone, sizeMode, 0});
        buffer.WriteInt16(0); // no snap points
        buffer.WriteInt16(0);
    });
}

Element MenuBar(int32_t id)
{
    constexpr uint32_t kReachedWithAlt = 0x2000;
    return Element(id, COM_CreateMenubarWidget).With(kReachedWithAlt).Own([](C_Buffer& buffer) {
        WriteInt32s(buffer, {kNone, kNone, kNone, kNone, kNone, kNotSet}); // colours
    });
}

Element GroupBox(int32_t id, std::string_view caption)
{
    return Element(id, COM_CreateGroupBox).Own([text = std::string(caption)](C_Buffer& buffer) {
        WriteText(buffer, text);
    });
}

static Element Choice(int32_t id, std::string_view caption, int32_t value, uint32_t attributes)
{
    return Element(id, COM_CreateRadioButton)
        .With(attributes)
        .Own([text = std::string(caption), value](C_Buffer& buffer) {
            WriteInt32s(buffer, {0, 0, 0, 0});
            WriteText(buffer, text);
            buffer.WriteInt32(value);
            C_FLib__StyleSheet().WriteNested(buffer);
        });
}

Element RadioButton(int32_t id, std::string_view caption, int32_t value)
{
    return Choice(id, caption, value, 0x1000);
}
Element CheckBox(int32_t id, std::string_view caption, int32_t value)
{
    return Choice(id, caption, value, 0);
}

Element Graphic(int32_t id, int32_t graphicId)
{
    return Element(id, COM_CreateGrafik).Own([graphicId](C_Buffer& buffer) {
        WriteInt32s(buffer, {kNone, kNone, kNone, 0});
        buffer.WriteInt16(0);
        buffer.WriteInt16(0);
        WriteInt32s(buffer, {graphicId, kNone, kNone});
    });
}

constexpr int32_t kFieldMargin = 2; // between the frame and the text

Element MaskEdit(int32_t id, std::string_view value, int32_t formatId)
{
    return Element(id, COM_CreateMaskEdit).Own([text = std::string(value), formatId](C_Buffer& buffer) {
        WriteInt32s(buffer, {kFieldMargin, 0, kFieldMargin, 0, formatId});
        WriteText(buffer, text);
        WriteText(buffer, "");
        WriteInt32s(buffer, {kNone, kNone});
    });
}

Element NumberEdit(int32_t id, double value, int32_t formatId)
{
    return Element(id, COM_CreateNumFormatEdit).Own([value, formatId](C_Buffer& buffer) {
        WriteInt32s(buffer, {kFieldMargin, 0, kFieldMargin, 0});
        buffer.WriteDouble(value);
        buffer.WriteInt32(formatId);
        WriteText(buffer, "");
        WriteText(buffer, "");
        buffer.WriteBoolByte(false);
        WriteInt32s(buffer, {kNone, kNone});
    });
}

// --- Forms ----------------------------------------------------------------------------------------------------------

Form& Form::Size(int32_t width, int32_t height)
{
    mSize[0] = width;
    mSize[1] = height;
    return *this;
}

Form& Form::Flags(uint32_t flags)
{
    mFlags = flags;
    return *this;
}
Form& Form::Reports(uint32_t events)
{
    mEvents = events;
    return *this;
}
Form& Form::Modal()
{
    mModal = true;
    return *this;
}
Form& Form::Behaviour(uint8_t flags)
{
    mBehaviour = flags;
    return *this;
}
Form& Form::Menu(std::vector<S_MenuItem> items)
{
    mMenu = std::move(items);
    return *this;
}
Form& Form::MenuIsDynamic()
{
    mMenuIsComplete = false;
    return *this;
}
Form& Form::Shortcut(int32_t keyCode)
{
    mShortcuts.push_back(keyCode);
    return *this;
}
Form& Form::Toolbar(std::vector<int32_t> items)
{
    mToolbar = std::move(items);
    return *this;
}
Form& Form::Add(const Element& element)
{
    mElements.push_back(element);
    return *this;
}

C_Buffer Form::Write() const
{
    C_Buffer buffer;
    WriteInt32s(buffer, {mId, 0, static_cast<int32_t>(mEvents), static_cast<int32_t>(mFlags)});
    WriteInt32s(buffer, {0, 0, mSize[0], mSize[1]});
    buffer.WriteBoolByte(false);
    buffer.WriteBoolByte(true); // the size is that of the content
    WriteInt32s(buffer, {50, 60, mSize[0], mSize[1], 50, 60, 0, 0});
    WriteText(buffer, mCaption);
    WriteMenu(buffer, mMenu, mMenuIsComplete);
    buffer.WriteInt16(mToolbar.empty() ? COM_HasNoToolbar : COM_HasToolbar);
    if (!mToolbar.empty())
        WriteDifferences(buffer, mToolbar);
    buffer.WriteBoolByte(mModal);
    buffer.WriteInt32(kNone); // no window operation
    WriteText(buffer, "");
    buffer.WriteInt32(kNone); // icon
    buffer.WriteInt8(mBehaviour);
    buffer.WriteInt32(kNone); // focus
    buffer.WriteInt8(0);
    WriteInt32s(buffer, {0, static_cast<int32_t>(mShortcuts.size())}); // no menu states
    for (const int32_t key : mShortcuts)
        buffer.WriteInt32(key);
    buffer.WriteInt32(kNone);
    WriteInt32s(buffer, {0, 0, static_cast<int32_t>(mElements.size())});
    for (const Element& element : mElements) {
        buffer.WriteInt32(element.GetId());
        buffer.WriteInt16(element.GetType());
        element.Write(buffer, mId + 1);
    }
    return buffer;
}

// --- Updates --------------------------------------------------------------------------------------------------------

Update& Update::Groups(int32_t elementId, uint32_t groups, Fields fields)
{
    mEntries.push_back([elementId, groups, write = std::move(fields)](C_Buffer& buffer) {
        WriteInt32s(buffer, {elementId, static_cast<int32_t>(groups)});
        write(buffer);
    });
    return *this;
}

Update& Update::Caption(int32_t elementId, std::string_view text)
{
    return Groups(elementId, 0x10000, [caption = std::string(text)](C_Buffer& buffer) { WriteText(buffer, caption); });
}

Update& Update::Attributes(int32_t elementId, uint32_t attributes)
{
    return Groups(elementId, 0x800,
                  [attributes](C_Buffer& buffer) { buffer.WriteInt32(static_cast<int32_t>(attributes)); });
}

Update& Update::Menu(int32_t elementId, std::vector<S_MenuItem> items)
{
    return Groups(elementId, 0x4000, [menu = std::move(items)](C_Buffer& buffer) { WriteMenu(buffer, menu); });
}

Update& Update::Add(const Element& element)
{
    mEntries.push_back([element, rootPanel = mFormId + 1](C_Buffer& buffer) {
        buffer.WriteInt32(element.GetId());
        buffer.WriteInt16(element.GetType());
        element.Write(buffer, rootPanel);
    });
    return *this;
}

Update& Update::Remove(int32_t elementId)
{
    mRemoved.push_back(elementId);
    return *this;
}

Update& Update::Focus(int32_t elementId, std::string_view tip)
{
    mFormGroups = 0x40;
    mFormFields = [elementId, text = std::string(tip)](C_Buffer& buffer) {
        buffer.WriteInt32(elementId);
        buffer.WriteInt8(!text.empty());
        if (text.empty())
            return;
        buffer.WriteBoolByte(true);
        WriteText(buffer, text);
    };
    return *this;
}

Update& Update::Modal(bool modal)
{
    mFormGroups = 0x1;
    mFormFields = [modal](C_Buffer& buffer) { buffer.WriteBoolByte(modal); };
    return *this;
}

C_Buffer Update::Write() const
{
    C_Buffer buffer;
    WriteInt32s(buffer, {mFormId, static_cast<int32_t>(mFormGroups)});
    if (mFormFields)
        mFormFields(buffer);
    WriteInt32s(buffer, {0, 0, static_cast<int32_t>(mRemoved.size())});
    for (const int32_t id : mRemoved)
        buffer.WriteInt32(id);
    buffer.WriteInt32(static_cast<int32_t>(mEntries.size()));
    for (const Fields& entry : mEntries)
        entry(buffer);
    return buffer;
}

// --- Commands -------------------------------------------------------------------------------------------------------

Commands& Commands::Raw(int32_t code, const C_Buffer& fields)
{
    mBuffer.WriteInt16(code);
    Append(mBuffer, fields);
    return *this;
}

Commands& Commands::Ask(int32_t code, int32_t requestId, const C_Buffer& fields)
{
    mBuffer.WriteInt16(code);
    mBuffer.WriteInt32(requestId);
    Append(mBuffer, fields);
    return *this;
}

Commands& Commands::Message(int32_t requestId, std::string_view caption, std::string_view text, MessageKind kind)
{
    C_Buffer fields;
    fields.WriteInt16(kEnglish);
    fields.WriteInt16(1); // font
    WriteText(fields, text);
    WriteText(fields, caption);
    fields.WriteInt32(static_cast<int32_t>(kind));
    return Ask(COM_OOB_CreateWindowsMessageBox, requestId, fields);
}

Commands& Commands::Popup(int32_t requestId, std::vector<S_MenuItem> items)
{
    C_Buffer fields;
    WriteMenuItems(fields, items);
    return Ask(COM_OOB_PopupContextMenu, requestId, fields);
}

static C_Buffer Nested(const C_Buffer& content)
{
    C_Buffer buffer;
    buffer.WriteBlob(content);
    return buffer;
}

Commands& Commands::Show(const Form& form)
{
    return Raw(COM_CreateDialog, Nested(form.Write()));
}
Commands& Commands::Change(const Update& update)
{
    return Raw(COM_UpdateDialog, Nested(update.Write()));
}
Commands& Commands::Reveal(int32_t elementId)
{
    C_Buffer elements;
    elements.WriteInt32(elementId);
    elements.WriteStringA("HORIZONTAL:NO;BOTTOM:8");
    return Raw(COM_EnsureVisible, Nested(elements));
}
Commands& Commands::Again()
{
    return Raw(COM_ReNeedSendToken, {});
}

Commands& Commands::Close()
{
    C_Buffer fields;
    fields.WriteInt32(0);
    fields.WriteStringU({});
    return Raw(COM_CloseFrontend, fields);
}

Commands& Commands::Language(int16_t country)
{
    C_Buffer fields;
    fields.WriteInt16(country);
    fields.WriteInt16(1); // font of its dialogs
    fields.WriteInt16(country);
    return Raw(COM_UpdateDlgSprache, fields);
}

Commands& Commands::Fonts(std::vector<std::string> fonts)
{
    C_Buffer fields;
    fields.WriteInt32(static_cast<int32_t>(fonts.size()));
    int32_t id = 1;
    for (const std::string& font : fonts) {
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
