// Changes of a form that the client already shows.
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
    // Sets all attributes: those that are not given are switched off, also Element::kVisible and Element::kEnabled.
    Update& Attributes(int32_t elementId, Look<Element> look);
    Update& Colours(int32_t elementId, int32_t fore, int32_t back, int32_t frame = kNone);
    Update& Place(int32_t elementId, int32_t x, int32_t y, int32_t width, int32_t height);
    Update& MoveInto(int32_t elementId, int32_t container);
    // Applies a change that a static function of the element's kind returns.
    Update& Set(int32_t elementId, S_Change change);
    // Answers the request for a context menu or a dynamic menu. If the menu is not complete, the client asks again the
    // next time. For a form's own menu the element id is 0.
    Update& Menu(int32_t elementId, std::vector<S_MenuItem> items, bool isComplete = true);
    Update& Add(const Element& element);
    Update& Remove(int32_t elementId);
    Update& Focus(int32_t elementId, std::string_view tip = {});
    Update& Title(std::string_view text); // the title of the form
    Update& Modal(bool modal);
    // The place and size of the form's content; 0 x 0 keeps the size.
    Update& PlaceForm(int32_t x, int32_t y, int32_t width, int32_t height);
    // The animation with which the panel changes, such as "SHIFT_L2R_STYLE1".
    Update& Effect(int32_t panelId, std::string_view name);

    bool IsEmpty() const { return mRemoved.empty() && mEffects.empty() && mEntries.empty() && mFormFields.empty(); }
    const ElementNews& GetNews() const { return mNews; }
    bool HasNodes() const { return mHasNodes; }
    // The places are those of attribute words that the sender must fill in, as Enabled and the like change only some
    // bits.
    C_Buffer Write(std::vector<int32_t>* places = nullptr) const;

private:
    Update& Switch(int32_t elementId, bool isOn, uint32_t on, uint32_t off);

    int32_t mFormId;
    std::map<uint32_t, Fields> mFormFields; // by group, in the order in which the client reads them
    std::vector<std::pair<int32_t, std::string>> mEffects;
    std::vector<int32_t> mRemoved;
    ElementNews mNews;
    bool mHasNodes = false; // true: the update contains nodes of trees, whose pictures must be sent
    std::vector<Fields> mEntries;
    std::vector<size_t> mSwitches; // the entries that change only some attribute bits
};

} // namespace sample
