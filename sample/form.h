// Forms as a runtime server describes them, for protocol 1021. Elements stand in the form's root panel unless they name
// another container.
//
//     Form(100, "Order").Add(Label(201, "Customer").At(10, 10, 80, 20)).Add(PushButton(205, "Save").At(10, 40, 80, 24))
#pragma once

#include "comm/commands.h"

#include "base/buffer.h"

#include <functional>
#include <string>
#include <vector>

namespace sample {

using client::C_Buffer;
using client::C_MultiString;
using client::C_StringU;

inline constexpr int32_t kProtocol = 1021;
inline constexpr int32_t kNone = -1;
inline constexpr int16_t kEnglish = 44;

C_StringU Text(std::string_view utf8);

struct S_MenuItem
{
    int32_t id = 0;
    std::string caption;
    uint32_t flags = 0;
    std::vector<S_MenuItem> items;
    std::string tip;
    int32_t graphicId = -1;
};

// Writes fields into a record. Some values close the record and open the next, so they are not copied from buffer to
// buffer.
using Fields = std::function<void(C_Buffer& buffer)>;

class Element
{
public:
    Element(int32_t elementId, uint16_t type)
        : mId(elementId)
        , mType(type)
    {
    }

    Element& At(int32_t x, int32_t y, int32_t width, int32_t height);
    Element& In(int32_t parent);
    Element& With(uint32_t attributes); // beside visible and enabled
    Element& Disabled();
    Element& Hidden();
    Element& Reports(uint32_t events);
    Element& Tip(std::string_view text);
    Element& Colours(int32_t fore, int32_t back, int32_t frame = kNone);
    Element& Font(uint16_t id);
    Element& Anchored(uint32_t modes, std::vector<int32_t> targets = {0, 0, 0, 0},
                      std::vector<int16_t> limits = {-1, -1, -1, -1});
    Element& Menu(std::vector<S_MenuItem> items);
    Element& MenuIsDynamic(); // the client asks before it opens a menu
    Element& Style(uint32_t styleWord, uint32_t exStyleWord = 0);
    Element& Shortcut(int32_t keyCode);
    // The fields of the element's own kind, in their order.
    Element& Own(Fields fields);

    int32_t GetId() const { return mId; }
    uint16_t GetType() const { return mType; }
    void Write(C_Buffer& buffer, int32_t rootPanel) const;

private:
    int32_t mId;
    uint16_t mType;
    int32_t mParent = 0; // 0: the root panel
    int32_t mRect[4] = {};
    int32_t mColours[3] = {kNone, kNone, kNone};
    uint32_t mAttributes = 5;
    uint32_t mEvents = 0;
    std::string mTip;
    uint16_t mFont = 1;
    uint32_t mModes = 0;
    std::vector<int32_t> mTargets;
    std::vector<int16_t> mLimits;
    std::vector<S_MenuItem> mMenu;
    bool mMenuIsComplete = true;
    std::vector<int32_t> mShortcuts;
    uint32_t mStyleWords[2] = {};
    Fields mOwn;
};

Element Label(int32_t id, std::string_view caption);
Element PushButton(int32_t id, std::string_view caption, int32_t graphicId = kNone);
Element Panel(int32_t id, int32_t sizeMode = kNone);
// With the items of Element::Menu. The client opens its menus by itself.
Element MenuBar(int32_t id);
Element GroupBox(int32_t id, std::string_view caption);
Element RadioButton(int32_t id, std::string_view caption, int32_t value);
Element CheckBox(int32_t id, std::string_view caption, int32_t value);
Element Graphic(int32_t id, int32_t graphicId);
Element MaskEdit(int32_t id, std::string_view value, int32_t formatId);
Element NumberEdit(int32_t id, double value, int32_t formatId);

class Form
{
public:
    Form(int32_t id, std::string_view caption)
        : mId(id)
        , mCaption(caption)
    {
    }

    Form& Size(int32_t width, int32_t height);
    Form& Flags(uint32_t flags);
    Form& Reports(uint32_t events);
    Form& Modal();
    Form& Behaviour(uint8_t flags); // 1: larger than its content, 2: any size, 8: the focus comes back with the window
    Form& Menu(std::vector<S_MenuItem> items);
    Form& MenuIsDynamic();
    Form& Shortcut(int32_t keyCode);
    Form& Toolbar(std::vector<int32_t> items); // of the menu
    Form& Add(const Element& element);

    int32_t GetId() const { return mId; }
    const std::vector<Element>& GetElements() const { return mElements; }
    C_Buffer Write() const; // the content of a create command

private:
    int32_t mId;
    std::string mCaption;
    int32_t mSize[2] = {400, 300};
    uint32_t mFlags = 0x2000;
    uint32_t mEvents = 0;
    bool mModal = false;
    uint8_t mBehaviour = 2 | 8;
    std::vector<S_MenuItem> mMenu;
    bool mMenuIsComplete = true;
    std::vector<int32_t> mShortcuts;
    std::vector<int32_t> mToolbar;
    std::vector<Element> mElements;
};

// Changes of elements that stand already.
class Update
{
public:
    explicit Update(int32_t formId)
        : mFormId(formId)
    {
    }

    Update& Caption(int32_t elementId, std::string_view text);
    Update& Attributes(int32_t elementId, uint32_t attributes);
    // The update record of an element: its groups, then their fields.
    Update& Groups(int32_t elementId, uint32_t groups, Fields fields);
    // The answer to a request for a context menu, or for a menu that is dynamic.
    Update& Menu(int32_t elementId, std::vector<S_MenuItem> items);
    Update& Add(const Element& element);
    Update& Remove(int32_t elementId);
    Update& Focus(int32_t elementId, std::string_view tip = {});
    Update& Modal(bool modal);
    bool IsEmpty() const { return mRemoved.empty() && mEntries.empty(); }
    C_Buffer Write() const;

private:
    int32_t mFormId;
    uint32_t mFormGroups = 0;
    Fields mFormFields;
    std::vector<int32_t> mRemoved;
    std::vector<Fields> mEntries;
};

enum class MessageKind : int32_t { YesNo = 4, Information = 0x40 };
inline constexpr int32_t kYes = 6; // the answer's value

// One package of commands. Commands stand back to back in one record.
class Commands
{
public:
    Commands& Show(const Form& form);
    Commands& Change(const Update& update);
    Commands& Language(int16_t country);             // of the client's own texts, as a telephone code
    Commands& Fonts(std::vector<std::string> fonts); // ids from 1
    // Ids and texts. The first character is the kind: 1 is a mask or a date, 2 a number.
    Commands& Formats(std::vector<std::pair<int32_t, std::string>> formats);
    Commands& Image(int32_t id, std::string_view name, std::span<const uint8_t> png);
    Commands& Reveal(int32_t elementId); // scrolls down to it when all is done
    Commands& Again();                   // the client comes back at once
    Commands& Close();
    Commands& Raw(int32_t code, const C_Buffer& fields);
    // The last command of a package. The answer comes as an event with the request's id and the button.
    Commands& Popup(int32_t requestId, std::vector<S_MenuItem> items); // answered in the same way, -1 without a choice
    Commands& Message(int32_t requestId, std::string_view caption, std::string_view text, MessageKind kind);
    // A question, answered by the client before it goes on.
    Commands& Ask(int32_t code, int32_t requestId, const C_Buffer& fields = {});

    const C_Buffer& GetBuffer() const { return mBuffer; }
    bool IsEmpty() const { return mBuffer.GetDataLength() == 0; }

private:
    C_Buffer mBuffer;
};

// Joins the values of one record to another.
void Append(C_Buffer& target, const C_Buffer& values);

} // namespace sample
