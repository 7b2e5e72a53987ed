// Changes of a form that stands already.
//
//     Update(100).Caption(201, "Saved").Set(206, MaskEdit::Value("55-66")).Remove(207)
#pragma once

#include "sample/element.h"

#include <map>

namespace sample {

class Update
{
public:
    explicit Update(int32_t formId);
    Update(const Update&);
    Update(Update&&) noexcept;
    Update& operator=(const Update&);
    Update& operator=(Update&&) noexcept;
    ~Update();

    Update& Caption(int32_t elementId, std::string_view text);
    Update& Enabled(int32_t elementId, bool isEnabled = true) { return Switch(elementId, isEnabled, 0x4, 0x4); }
    Update& Visible(int32_t elementId, bool isVisible = true) { return Switch(elementId, isVisible, 0x1, 0x3); }
    Update& ReadOnly(int32_t elementId, bool isReadOnly = true) { return Switch(elementId, isReadOnly, 0x8, 0x8); }
    // All of it: what is not named is off, also Element::kVisible and Element::kEnabled.
    Update& Attributes(int32_t elementId, Look<Element> look);
    Update& Colours(int32_t elementId, int32_t fore, int32_t back, int32_t frame = kNone);
    Update& Place(int32_t elementId, int32_t x, int32_t y, int32_t width, int32_t height);
    Update& MoveInto(int32_t elementId, int32_t container);
    // What each kind of element offers for this: its static functions that answer a change.
    Update& Set(int32_t elementId, S_Change change);
    // The answer to a request for a context menu, or for a menu that is dynamic: one that is not complete is asked for
    // again the next time. Forms name no element when they ask: 0 is the form.
    Update& Menu(int32_t elementId, std::vector<S_MenuItem> items, bool isComplete = true);
    Update& Add(const Element& element);
    Update& Remove(int32_t elementId);
    Update& Focus(int32_t elementId, std::string_view tip = {});
    Update& Title(std::string_view text); // of the form
    Update& Modal(bool modal);
    Update& PlaceForm(int32_t x, int32_t y, int32_t width, int32_t height); // of its content; 0 x 0 keeps the size
    Update& Effect(int32_t panelId, std::string_view name); // with which the panel changes: "SHIFT_L2R_STYLE1"

    bool IsEmpty() const { return mRemoved.empty() && mEffects.empty() && mEntries.empty() && mFormFields.empty(); }
    const ElementNews& GetNews() const { return mNews; }
    bool HasNodes() const { return mHasNodes; }
    // The places of the attributes that Enabled and the like leave to whoever knows the others, counted from the end.
    C_Buffer Write(std::vector<int32_t>* places = nullptr) const;

private:
    Update& Switch(int32_t elementId, bool isOn, uint32_t on, uint32_t off);

    int32_t mFormId;
    std::map<uint32_t, Fields> mFormFields; // by their groups, as the client reads them
    std::vector<std::pair<int32_t, std::string>> mEffects;
    std::vector<int32_t> mRemoved;
    ElementNews mNews;
    bool mHasNodes = false; // of trees, which need their pictures
    std::vector<Fields> mEntries;
    std::vector<size_t> mSwitches; // among the entries
};

} // namespace sample
