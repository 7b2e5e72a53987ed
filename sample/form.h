// Forms as a runtime server describes them, for protocol 1021. Elements stand in the form's root panel unless they name
// another container.
//
//     Form(100, "Order").Add(Label(201, "Customer").At(10, 10, 80, 20)).Add(PushButton(205, "Save").At(10, 40, 80, 24))
#pragma once

#include "sample/element.h"

namespace sample {

inline constexpr int32_t kProtocol = 1021;

class Form
{
public:
    static constexpr Look<Form> kLargeToolbar{0x1000};
    static constexpr Look<Form> kStandardFrame{0x2000}; // on by default
    static constexpr Look<Form> kNeverSeen{0x8000};     // the form is not shown, but works
    static constexpr Look<Form> kToolWindow{0x2000000};
    static constexpr Look<Form> kMaximised{0x8000000};
    static constexpr Look<Form> kCentred{0x10000000};
    static constexpr Look<Form> kAtCursor{0x20000000};
    static constexpr Look<Form> kFrameless{0x80000000};

    static constexpr Report<Form> kMoves{0x100}, kActivation{0x800}, kDeactivation{0x2000};

    enum class Sizes : uint8_t { FitContent = 0, HoldContent = 1, Any = 2 }; // the sizes that the user can give it

    enum class Edge : uint32_t { None = 0, Left = 1, Top = 2, Right = 4, Bottom = 8 };

    Form(int32_t id, std::string_view caption);
    Form(const Form&);
    Form(Form&&) noexcept;
    Form& operator=(const Form&);
    Form& operator=(Form&&) noexcept;
    ~Form();

    Form& Size(int32_t width, int32_t height);
    // In a smaller window the form scrolls. Its elements stand in a panel with this number, which grows with the
    // window; those that come later need In(panel). Call it after Size and before Add.
    Form& Scrolls(int32_t panel, int32_t smallestWidth, int32_t smallestHeight);
    Form& With(Look<Form> look);
    Form& Reports(Report<Form> events);
    Form& Modal();
    Form& Resizable(Sizes sizes);
    Form& ForgetsFocus(); // the user goes on where he was, not in the element that the server has chosen meanwhile
    // A tool window that docks at an edge of another form, or floats above it. The user can move it elsewhere.
    Form& Docks(int32_t otherForm, Edge edge = Edge::None);
    // A menu in the client's own colours. That of a MenuBar looks like all other menus.
    Form& Menu(std::vector<S_MenuItem> items);
    Form& MenuIsDynamic(); // the client asks the server each time before it opens a menu
    Form& Shortcut(Key key);
    static constexpr int32_t kToolbarGap = 0x40000000;
    Form& Toolbar(std::vector<int32_t> items); // ids of menu items
    Form& Add(const Element& element);

    int32_t GetId() const { return mId; }
    bool IsDocked() const { return mDockedTo != 0; }
    const std::vector<Element>& GetElements() const { return mElements; }
    C_Buffer Write() const; // the content of the command that creates the form
    // Throws when the client could only build part of the form: when a number is used twice, or a container comes after
    // its elements.
    void Check() const;

private:
    int32_t mId;
    std::string mCaption;
    int32_t mSize[2] = {400, 300};
    uint32_t mFlags = kStandardFrame.attributes;
    uint32_t mEvents = 0;
    int32_t mDockedTo = 0;
    int32_t mScrolled = 0;
    bool mModal = false;
    Sizes mSizes = Sizes::Any;
    bool mRestoresFocus = true;
    std::vector<S_MenuItem> mMenu;
    bool mMenuIsComplete = true;
    std::vector<Key> mShortcuts;
    std::vector<int32_t> mToolbar;
    std::vector<Element> mElements;
};

} // namespace sample
