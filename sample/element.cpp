/*
 * Writes the part of a record that all kinds of elements share, and collects what must be known
 * about an element and its own panels. Element::Write calls WriteHead first and then adds the
 * fields of the kind. The fields have no names in the buffer, so their order and widths are the
 * format.
 */
#include "sample/element.h"

#include "sample/scale.h"

namespace sample {

ElementHead::ElementHead(int32_t id, uint16_t type)
    : mId(id)
    , mType(type)
{
}

// These are defined here so that the compiler does not generate them in each file that describes a form.
ElementHead::ElementHead(const ElementHead&) = default;
ElementHead::ElementHead(ElementHead&&) noexcept = default;
ElementHead& ElementHead::operator=(const ElementHead&) = default;
ElementHead& ElementHead::operator=(ElementHead&&) noexcept = default;
ElementHead::~ElementHead() = default;

Element::Element(const Element&) = default;
Element::Element(Element&&) noexcept = default;
Element& Element::operator=(const Element&) = default;
Element& Element::operator=(Element&&) noexcept = default;
Element::~Element() = default;

void Element::AddNews(ElementNews& news) const
{
    news.push_back(mNews);
    // Look and container are taken now, not in the constructor, because With or In may have been
    // called on the element since.
    news.back().attributes = mLook.attributes;
    news.back().container = mParent;
    for (const int32_t panel : mOwnPanels) {
        S_ElementNews& added = AddTo(news, panel);
        added.events = EventFields();
        // Own panels have no look of their own here; they start as visible and enabled, with the
        // element as their container.
        added.attributes = kVisible.attributes | kEnabled.attributes;
        added.container = mId;
    }
}

void ElementHead::WriteHead(C_Buffer& buffer, int32_t rootPanel) const
{
    // A parent of 0 stands for the root panel, whose id is known only when the form is written.
    WriteInt32s(buffer, {mParent ? mParent : rootPanel, mId, mTag});
    if (mTag != kNone)
        buffer.WriteStringA({}); // the element's name
    const S_Edge edges[] = {mAnchoring.left, mAnchoring.top, mAnchoring.right, mAnchoring.bottom};
    // The edges pair with x, y, width and height, so the right edge decides about the width.
    // Values that are parts must not be scaled.
    for (size_t i = 0; i < std::size(edges); ++i)
        buffer.WriteInt32(edges[i].IsPart() ? mRect[i] : Scaled(mRect[i]));
    buffer.WriteBoolByte(false); // no second rectangle
    buffer.WriteInt32Array(mColours, 3);
    WriteInt32s(buffer,
                {kColourNotGiven, static_cast<int32_t>(mLook.attributes), static_cast<int32_t>(mReports.events)});
    buffer.WriteInt8(0); // the alignment for old clients
    WriteMenu(buffer, mMenu, mMenuIsComplete);
    WriteText(buffer, mTip);
    buffer.WriteInt16(mFont);
    buffer.WriteInt16(kNone); // country
    buffer.WriteInt32(kNone); // no widget commands
    buffer.WriteInt32(static_cast<int32_t>(mShortcuts.size()));
    for (const Key key : mShortcuts)
        buffer.WriteInt32(static_cast<int32_t>(key));
    buffer.WriteInt32(kNone);
    buffer.WriteStringA({});  // the second name
    buffer.WriteInt32(kNone); // all of the anchoring
    mAnchoring.Write(buffer, mLook.exStyle & kRelativeLimits.exStyle);
    WriteInt32s(buffer, {static_cast<int32_t>(mLook.style), static_cast<int32_t>(mLook.exStyle)});
}

} // namespace sample
