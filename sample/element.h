// The record that every element begins with, and what every kind of element can do. Each kind adds its own fields in a
// file in elements/; README.md shows how to write one.
//
//     Label(201, "Customer").At(10, 10, 80, 20).Tip("Who orders")
#pragma once

#include "sample/anchoring.h"
#include "sample/event_reader.h"
#include "sample/keys.h"
#include "sample/look.h"
#include "sample/menu.h"
#include "sample/traits.h"

#include "comm/commands.h"

namespace sample {

class ElementHead
{
public:
    static constexpr Look<> kVisible{1}, kEnabled{4}; // elements have both from the beginning
    static constexpr Look<> kReadOnly{0x8};
    static constexpr Look<> kFramed{0x10};
    static constexpr Look<> kTransparent{0x20};
    static constexpr Look<> kColouredFrame{0x800};
    static constexpr Look<> kNotByTab{.style = 0x2};
    static constexpr Look<> kWithoutWindow{.exStyle = 0x8};
    // The limits in S_Anchoring are in 1/10000 of the container.
    static constexpr Look<> kRelativeLimits{.exStyle = 0xF0000000};

    static constexpr Report<> kLeaving{0x1};     // an event when the focus leaves; a changed value comes with it
    static constexpr Report<> kTyping{0x200000}; // a field also sends its value while the user types
    static constexpr Report<> kTooltips{0x1000}; // the client asks for the tip; Commands::ShowTip answers

    int32_t GetId() const { return mId; }
    uint16_t GetType() const { return mType; }
    int32_t GetContainer() const { return mParent; } // 0: the form's root panel
    bool HasNodes() const                            // of a tree or a graph
    {
        return mType == client::COM_CreateTreeTree || mType == client::COM_CreateTableTree ||
               mType == client::COM_CreatePixelGraphicViewer;
    }

protected:
    ElementHead(int32_t id, uint16_t type);
    ElementHead(const ElementHead&);
    ElementHead(ElementHead&&) noexcept;
    ElementHead& operator=(const ElementHead&);
    ElementHead& operator=(ElementHead&&) noexcept;
    ~ElementHead();
    void WriteHead(C_Buffer& buffer, int32_t rootPanel) const;
    int32_t GetFocusBack() const { return mLook.attributes & kColouredFrame.attributes ? kFocusBack : kNone; }

    int32_t mId;
    uint16_t mType;
    int32_t mParent = 0;
    int32_t mTag = kNone; // for kinds that belong to an element other than their container
    int32_t mRect[4] = {};
    int32_t mColours[3] = {kNone, kNone, kNone};
    Look<> mLook = kVisible | kEnabled;
    Report<> mReports;
    std::string mTip;
    uint16_t mFont = 1;
    S_Anchoring mAnchoring;
    std::vector<S_MenuItem> mMenu;
    bool mMenuIsComplete = true;
    std::vector<Key> mShortcuts;
};

// The base of each kind. Every function returns the kind itself, so that the calls can be chained.
template <class Kind> class ElementOf : public ElementHead
{
public:
    Kind& At(int32_t x, int32_t y, int32_t width, int32_t height)
    {
        const int32_t rect[] = {x, y, width, height};
        std::copy_n(rect, 4, mRect);
        return Self();
    }
    Kind& In(int32_t container) { return Set(mParent, container); }
    Kind& With(Look<Kind> look)
    {
        if (look.attributes & kFramed.attributes) // an element has only one of the two frames
            Without(kColouredFrame);
        mLook = mLook | Look<>{look.attributes, look.style, look.exStyle};
        return Self();
    }
    Kind& Without(Look<Kind> look) // also switches off what the kind has by default
    {
        if (look.attributes & kColouredFrame.attributes)
            mColours[2] = kNone;
        mLook.attributes &= ~look.attributes;
        mLook.style &= ~look.style;
        mLook.exStyle &= ~look.exStyle;
        return Self();
    }
    // Draws a thin line around the element. Elements in which the user enters or selects something have it by default;
    // With(kFramed) draws the system's edge instead.
    Kind& Framed()
    {
        if (mColours[2] == kNone)
            mColours[2] = kFrameLine;
        return With(kColouredFrame);
    }
    Kind& ReadOnly() { return With(kReadOnly); }
    Kind& Disabled() { return Without(kEnabled); }
    Kind& Hidden()
    {
        mLook.attributes &= ~3u;
        return Self();
    }
    Kind& Reports(Report<Kind> events)
    {
        mReports.events |= events.events;
        return Self();
    }
    Kind& Tip(std::string_view text) { return Set(mTip, std::string(text)); }
    // 0xBBGGRR; without a frame colour, the frame keeps its own.
    Kind& Colours(int32_t fore, int32_t back, int32_t frame = kNone)
    {
        const int32_t colours[] = {fore, back, frame == kNone ? mColours[2] : frame};
        std::copy_n(colours, 3, mColours);
        return Self();
    }
    Kind& Font(uint16_t id) { return Set(mFont, id); } // an id of Commands::Fonts
    Kind& Anchored(const S_Anchoring& anchoring) { return Set(mAnchoring, anchoring); }
    // The usual ways to follow the size of the container. MovesRight().MovesDown() keeps the element in the corner.
    Kind& Grows()
    {
        mAnchoring.right = mAnchoring.bottom = Anchor::MovesAlong;
        return Self();
    }
    Kind& MovesRight()
    {
        mAnchoring.left = mAnchoring.right = Anchor::MovesAlong;
        return Self();
    }
    Kind& MovesDown()
    {
        mAnchoring.top = mAnchoring.bottom = Anchor::MovesAlong;
        return Self();
    }
    // For menu bars, toolbars and ribbons. Context menus are sent as answers to S_Event::IsMenuRequest.
    Kind& Menu(std::vector<S_MenuItem> items)
    {
        static_assert(Kind::kShowsMenu);
        return Set(mMenu, std::move(items));
    }
    Kind& MenuIsDynamic() // the client asks the server each time before it opens a menu
    {
        static_assert(Kind::kShowsMenu);
        return Set(mMenuIsComplete, false);
    }
    Kind& Shortcut(Key key)
    {
        mShortcuts.push_back(key);
        return Self();
    }

protected:
    using ElementHead::ElementHead;
    explicit ElementOf(const ElementHead& head)
        : ElementHead(head)
    {
    }

private:
    Kind& Self() { return static_cast<Kind&>(*this); }
    template <class Value> Kind& Set(Value& member, std::type_identity_t<Value> value)
    {
        member = std::move(value);
        return Self();
    }
};

template <class Kind>
concept ElementKind = std::derived_from<Kind, ElementOf<Kind>> && requires(const Kind& kind, C_Buffer& buffer)
{
    kind.WriteOwnFields(buffer);
};

// An element of any kind, as forms keep it. All kinds convert to it.
class Element : public ElementOf<Element>
{
public:
    // For element types without a file in elements/: Own adds their fields.
    Element(int32_t id, uint16_t type)
        : ElementOf(id, type)
        , mNews{id, EventFields()}
    {
    }
    Element(const Element&);
    Element(Element&&) noexcept;
    Element& operator=(const Element&);
    Element& operator=(Element&&) noexcept;
    ~Element();
    Element& Own(Fields fields)
    {
        mOwnFields = std::move(fields);
        return *this;
    }

    template <ElementKind Kind>
    requires(!std::same_as<Kind, Element>) Element(const Kind& kind)
        : ElementOf(kind)
        , mOwnFields([kind](C_Buffer& buffer) { kind.WriteOwnFields(buffer); })
    {
        mNews.id = kind.GetId();
        mNews.events = EventFields();
        if constexpr (requires { Kind::kEvents; })
            mNews.events = Kind::kEvents;
        if constexpr (requires { Kind::kIsColumn; })
            mNews.table = kind.GetContainer();
        if constexpr (requires { kind.GetShared(); })
            mNews.shared = kind.GetShared();
        if constexpr (requires { kind.GetOwnPanels(); })
            mOwnPanels = kind.GetOwnPanels();
        if constexpr (requires { kind.GetChanges(); })
            mAfterwards = kind.GetChanges();
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        if (mOwnFields)
            mOwnFields(buffer);
    }
    void Write(C_Buffer& buffer, int32_t rootPanel) const
    {
        WriteHead(buffer, rootPanel);
        WriteOwnFields(buffer);
    }
    void AddNews(ElementNews& news) const; // for the element and its own panels
    // Panels that are created with it, such as the two of a splitter.
    const std::vector<int32_t>& GetOwnPanels() const { return mOwnPanels; }
    // Changes that must be sent after the element was created, for it and its own panels.
    const std::vector<std::pair<int32_t, S_Change>>& GetChanges() const { return mAfterwards; }

private:
    Fields mOwnFields;
    S_ElementNews mNews;
    std::vector<int32_t> mOwnPanels;
    std::vector<std::pair<int32_t, S_Change>> mAfterwards;
};

} // namespace sample
