/*
 * Collects the description of a form through chained setters and turns it into bytes in one go.
 * The form's size is kept as it was given, for 96 dots per inch; Write scales it with the DPI that
 * holds on the calling thread, so SetClientDpi has to come before Write. Elements are copied into
 * a list, and are written in the order in which they were added. Write does not call Check, so a
 * caller who wants wrong numbers reported has to call it separately.
 */
#include "sample/form.h"

#include "sample/lists.h"
#include "sample/scale.h"

#include <atomic>
#include <set>
#include <stdexcept>

namespace sample {

using namespace client;

static std::atomic<int32_t> latestDpi = 96;
static thread_local int32_t ownDpi = 0;

// Sets the DPI of the calling thread, and also the one that threads without their own fall back
// on. A thread that has set its own is not affected by later calls on other threads.
void SetClientDpi(int32_t dpi)
{
    latestDpi = ownDpi = dpi;
}

static int32_t GetClientDpi()
{
    return ownDpi ? ownDpi : latestDpi.load();
}

int32_t Scaled(int32_t length)
{
    // 32 bits are too few for the product: some lengths mean "unlimited".
    return static_cast<int32_t>(int64_t{length} * GetClientDpi() / 96);
}

int32_t Unscaled(int32_t dots)
{
    // Half the divisor is added to round the result, which makes up for what Scaled cuts off: at
    // 120 DPI a length of 10 becomes 1200 / 96 = 12, and back (1152 + 60) / 120 = 10. Without it
    // the result would be 9.
    return static_cast<int32_t>((int64_t{dots} * 96 + GetClientDpi() / 2) / GetClientDpi());
}

void WriteLengths(C_Buffer& buffer, std::initializer_list<int32_t> lengths)
{
    for (const int32_t length : lengths)
        buffer.WriteInt32(Scaled(length));
}

Form::Form(int32_t id, std::string_view caption)
    : mId(id)
    , mCaption(caption)
{
}

Form::Form(const Form&) = default;
Form::Form(Form&&) noexcept = default;
Form& Form::operator=(const Form&) = default;
Form& Form::operator=(Form&&) noexcept = default;
Form::~Form() = default;

Form& Form::Size(int32_t width, int32_t height)
{
    mSize[0] = width;
    mSize[1] = height;
    return *this;
}

// A panel that is as large as the form, so its place does not tell for which size its content was made.
class ScrolledBody : public ElementOf<ScrolledBody>
{
public:
    ScrolledBody(int32_t id, const int32_t (&size)[2])
        : ElementOf(id, COM_CreatePanel)
        , mDesigned{size[0], size[1]}
    {
    }
    // mDesigned is a copy of the form's size at the call of Scrolls, so a later Form::Size does
    // not change what is written here.
    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteContainerFields(buffer, Scaled(mDesigned[0]), Scaled(mDesigned[1]), 0);
    }

private:
    int32_t mDesigned[2];
};

Form& Form::Scrolls(int32_t panel, int32_t smallestWidth, int32_t smallestHeight)
{
    const int32_t root = mId + 1;
    Add(ScrolledBody(panel, mSize)
            .Anchored({.left = {Anchor::FixNearEdgeOf, root},
                       .top = {Anchor::FixNearEdgeOf, root},
                       .right = {Anchor::FarEdgeOf, root},
                       .bottom = {Anchor::FarEdgeOf, root},
                       .minimumWidth = static_cast<int16_t>(smallestWidth),
                       .minimumHeight = static_cast<int16_t>(smallestHeight)}));
    // This must come after Add: from now on elements without a container go into this panel, but
    // the panel itself has to stay in the root.
    mScrolled = panel;
    return *this;
}
Form& Form::With(Look<Form> look)
{
    mFlags |= look.attributes;
    return *this;
}
Form& Form::Reports(Report<Form> events)
{
    mEvents |= events.events;
    return *this;
}
Form& Form::Modal()
{
    mModal = true;
    return *this;
}
Form& Form::Resizable(Sizes sizes)
{
    mSizes = sizes;
    return *this;
}
Form& Form::ForgetsFocus()
{
    mRestoresFocus = false;
    return *this;
}
Form& Form::Docks(int32_t otherForm, Edge edge)
{
    constexpr uint32_t kAnywhere = 0x1E0000;
    constexpr uint32_t kAtFirst = 0x200000;
    mDockedTo = otherForm;
    // Edge::Right gives 0x200000 * 4 = 0x800000, together 0x9E0000; Edge::None leaves just
    // kAnywhere. Bits are only added, so a second call keeps the first edge too.
    mFlags |= kAnywhere | kAtFirst * static_cast<uint32_t>(edge);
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
Form& Form::Shortcut(Key key)
{
    mShortcuts.push_back(key);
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
    // Only the copy in the list is moved into the panel; the caller's element stays as it is.
    if (mScrolled && !element.GetContainer())
        mElements.back().In(mScrolled);
    return *this;
}

void Form::Check() const
{
    std::set<int32_t> known{mId, mId + 1}; // the root panel has the number after the form's
    for (const Element& element : mElements) {
        // Panels that an element brings along count as known, so later elements can stand in them
        // but cannot take their numbers.
        known.insert(element.GetOwnPanels().begin(), element.GetOwnPanels().end());
        const std::string name = "Form " + std::to_string(mId) + ", element " + std::to_string(element.GetId()) + ": ";
        if (const int32_t container = element.GetContainer(); container && !known.contains(container))
            throw std::logic_error(name + "add its container " + std::to_string(container) + " before it");
        if (!known.insert(element.GetId()).second)
            throw std::logic_error(name + "the number is taken; the form itself has " + std::to_string(mId) + " and " +
                                   std::to_string(mId + 1));
    }
}

C_Buffer Form::Write() const
{
    constexpr int32_t kRestoresFocus = 8;
    C_Buffer buffer;
    WriteInt32s(buffer, {mId, mDockedTo, static_cast<int32_t>(mEvents), static_cast<int32_t>(mFlags)});
    WriteLengths(buffer, {0, 0, mSize[0], mSize[1]});
    buffer.WriteBoolByte(false);
    buffer.WriteBoolByte(true);       // the given size is that of the content
    constexpr int32_t kAnywhere = -1; // the client chooses the place
    WriteInt32s(buffer, {kAnywhere, kAnywhere});
    WriteLengths(buffer, {mSize[0], mSize[1]});
    WriteInt32s(buffer, {kAnywhere, kAnywhere, 0, 0});
    WriteText(buffer, mCaption);
    WriteMenu(buffer, mMenu, mMenuIsComplete);
    buffer.WriteInt16(mToolbar.empty() ? COM_HasNoToolbar : COM_HasToolbar);
    if (!mToolbar.empty())
        WriteNumbers(buffer, mToolbar);
    buffer.WriteBoolByte(mModal);
    buffer.WriteInt32(kNone); // no window operation
    WriteText(buffer, "");
    buffer.WriteInt32(kNone); // icon
    // The sizes need only the two lowest bits, so the flag fits beside them: Any with restored
    // focus is 2 | 8 = 10.
    buffer.WriteInt8(static_cast<int32_t>(mSizes) | (mRestoresFocus ? kRestoresFocus : 0));
    buffer.WriteInt32(kNone); // focus
    buffer.WriteInt8(0);
    WriteInt32s(buffer, {0, static_cast<int32_t>(mShortcuts.size())}); // no menu states
    for (const Key key : mShortcuts)
        buffer.WriteInt32(static_cast<int32_t>(key));
    buffer.WriteInt32(kNone);
    WriteInt32s(buffer, {0, 0, static_cast<int32_t>(mElements.size())});
    for (const Element& element : mElements) {
        buffer.WriteInt32(element.GetId());
        buffer.WriteInt16(element.GetType());
        element.Write(buffer, mId + 1);
    }
    return buffer;
}

} // namespace sample
