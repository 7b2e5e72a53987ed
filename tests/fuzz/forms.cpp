// links: control sample platform_testing
// Random forms, random changes of them, and a user who works with them meanwhile. The bytes choose the elements, how
// they are anchored, and what happens next. The packages go through the command loop.
#include "control/control_module.h"
#include "control/controller.h"

#include "base/process/message_box.h"
#include "comm/testing/frame.h"
#include "sample/commands.h"
#include "sample/elements/choices.h"
#include "sample/elements/graphic.h"
#include "sample/elements/group_box.h"
#include "sample/elements/label.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/number_edit.h"
#include "sample/elements/push_button.h"
#include "sample/elements/reference_line.h"

#include "platform/menu/menu.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

#include <deque>

using namespace client;
using sample::Commands;
using sample::Element;

namespace {

// The ids just below the elements belong to the root panel and the form; 99 belongs to neither.
constexpr int32_t kForm = 100, kRootPanel = 101, kFirst = 200;
constexpr uint32_t kElements = 16; // few ids, so that changes often hit existing elements

// Turns the input into decisions, byte by byte, so the same input makes the same choices. The
// transport and the user draw from one Dice, and what one takes is gone for the other.
class Dice
{
public:
    explicit Dice(std::span<const uint8_t> data)
        : mData(data)
    {
    }

    bool IsUsedUp() const { return mData.empty(); }
    // The count must not be zero. Since one byte is drawn, results stay below 256 even for a
    // larger count.
    uint32_t Below(uint32_t count) { return Byte() % count; }
    bool Maybe() { return Byte() & 1; }
    // Mostly one of the ids 200 to 215. When the first draw is 0, it is 101, 100 or 99 instead, so
    // that changes also hit the root panel, the form and an id that is in neither range.
    int32_t Id()
    {
        return Below(20) ? kFirst + static_cast<int32_t>(Below(kElements))
                         : kRootPanel - static_cast<int32_t>(Below(3));
    }
    // Thirteen of sixteen kinds give ordinary coordinates from -20 to 235. The others give the two
    // limits of the type, or a number spread over all its bits, to reach overflows in the layout.
    int32_t Number()
    {
        const uint32_t kind = Below(16);
        if (kind < 13)
            return static_cast<int32_t>(Byte()) - 20;
        return kind == 13   ? INT32_MIN
               : kind == 14 ? INT32_MAX
                            : static_cast<int32_t>(Byte() << 24 | Byte() << 12 | Byte());
    }
    // The lower three bytes are each filled only about half of the time, so many results have few
    // bits set. The bytes 0x10, 0, 0, 0 give 0x10000000.
    uint32_t Bits()
    {
        uint32_t bits = Byte();
        for (int i = 0; i < 3; ++i)
            bits = bits << 8 | (Maybe() ? Byte() : 0);
        return bits;
    }
    sample::S_Edge Edge() { return {static_cast<sample::Anchor>(Below(13)), Id()}; }

private:
    uint32_t Byte()
    {
        // Used-up input reads as zeros, so an element or package that was begun can still be
        // finished.
        if (mData.empty())
            return 0;
        const uint8_t byte = mData.front();
        mData = mData.subspan(1);
        return byte;
    }

    // A view of the caller's bytes, which must outlive this object.
    std::span<const uint8_t> mData;
};

Element PanelOfKind(int32_t id, uint16_t type, Dice& dice)
{
    // Drawn here and captured by value, so the bytes taken from the input do not depend on when,
    // or how often, the lambda runs.
    const std::array<int32_t, 4> attributes{dice.Number(), dice.Number(), dice.Number() % 6, dice.Maybe()};
    return Element(id, type).Own([type, attributes](C_Buffer& buffer) {
        buffer.WriteInt32Array(attributes.data(), 4);
        buffer.WriteInt32(0); // no snap points
        // The group box kinds carry one more number than the plain panel.
        if (type != COM_CreatePanel)
            buffer.WriteInt32(0);
    });
}

// Up to four links. They may repeat, name the line itself or name elements that do not exist.
Element Line(int32_t id, Dice& dice)
{
    std::vector<int32_t> linked(dice.Below(5));
    for (int32_t& link : linked)
        link = dice.Id();
    return sample::ReferenceLine(id, linked);
}

Element AnyKind(int32_t id, Dice& dice)
{
    switch (dice.Below(16)) {
    case 0: return sample::PushButton(id, "Button");
    case 1: return sample::RadioButton(id, "Radio", true);
    case 2: return sample::CheckBox(id, "Check");
    case 3: return sample::GroupBox(id, "Box");
    case 4: return sample::MaskEdit(id, "Text");
    case 5: return sample::NumberEdit(id, 1.5, -1);
    case 6: return sample::Graphic(id, 5);
    case 7: return Line(id, dice);
    case 8: return PanelOfKind(id, COM_CreateGroupboxPanel, dice);
    case 9: return PanelOfKind(id, COM_CreateGroupboxV12, dice);
    case 10:
        return Element(id, COM_CreateGroupboxV12Border).Own([](C_Buffer& buffer) { buffer.WriteStringKindA("Frame"); });
    // Any 16-bit number as the type, so the client also meets types that it does not know.
    case 11: return Element(id, static_cast<uint16_t>(dice.Bits()));
    // Three of sixteen kinds are plain panels, so that there are enough containers to nest
    // elements in.
    case 12:
    case 13:
    case 14: return PanelOfKind(id, COM_CreatePanel, dice);
    default: return sample::Label(id, "A label of some words");
    }
}

Element AnyElement(Dice& dice)
{
    // Id and parent are drawn independently: an element may be its own parent, or name one that
    // comes later or not at all.
    Element element = AnyKind(dice.Id(), dice);
    element.At(dice.Number(), dice.Number(), dice.Number(), dice.Number()).In(dice.Id());
    if (dice.Maybe())
        element.Anchored({.left = dice.Edge(),
                          .top = dice.Edge(),
                          .right = dice.Edge(),
                          .bottom = dice.Edge(),
                          .minimumWidth = static_cast<int16_t>(dice.Number()),
                          .maximumHeight = static_cast<int16_t>(dice.Number())});
    if (dice.Maybe())
        element.With({dice.Bits(), dice.Bits(), dice.Bits()}).Reports({dice.Bits()});
    return element;
}

sample::Form AnyForm(Dice& dice)
{
    sample::Form form(kForm, "Form");
    if (!dice.Below(4))
        form.With({dice.Bits()});
    // At most 15 elements from 16 ids, so several may share an id.
    for (uint32_t count = dice.Below(kElements); count > 0; --count)
        form.Add(AnyElement(dice));
    return form;
}

void AddChange(sample::Update& update, Dice& dice)
{
    constexpr uint32_t kAnchoring = 0x10;
    const int32_t id = dice.Id();
    const auto numbers = [&](uint32_t group, std::vector<int32_t> values) {
        // The values are copied into the inner lambda, because the vector is gone once this one
        // returns.
        update.Set(id, {group, [values](C_Buffer& buffer) {
                            buffer.WriteInt32Array(values.data(), static_cast<int32_t>(values.size()));
                            buffer.WriteInt16(0);
                        }});
    };
    switch (dice.Below(8)) {
    case 0: update.Remove(id); break;
    case 1: update.Attributes(id, {dice.Bits()}); break;
    case 2: update.Caption(id, "Another text"); break;
    case 3: update.MoveInto(id, dice.Id()); break;
    case 4: update.Place(id, dice.Number(), dice.Number(), dice.Number(), dice.Number()); break;
    // The anchoring may name the element itself or one that is anchored to it in turn.
    case 5: numbers(kAnchoring, {3, dice.Number(), dice.Id()}); break;
    // Any group of attributes gets three numbers, whatever that group would really contain.
    case 6: numbers(dice.Bits(), {dice.Number(), dice.Number(), dice.Number()}); break;
    default: update.Add(AnyElement(dice));
    }
}

// Answers each package with random commands.
class FuzzTransport : public I_Transport
{
public:
    explicit FuzzTransport(Dice& dice)
        : mDice(dice)
    {
    }
    bool IsConnected() const override { return true; }
    bool HasCounters() const override { return false; }
    bool Reopen() override { return false; }
    Sent Send(const S_OutgoingPackage&) override { return Sent::Yes; }

    // The first answer always shows the form, without spending a byte on the choice. Later about
    // one in eight sends a whole form again under the same id, and the others carry one to four
    // changes. An empty answer follows when the input is used up.
    S_Received Receive(bool) override
    {
        if (mDice.IsUsedUp())
            return {};
        Commands commands;
        if (mbFirst || !mDice.Below(8)) {
            C_Buffer form; // written without the checks of sample::Commands
            form.WriteBlob(AnyForm(mDice).Write());
            commands.Raw(COM_CreateDialog, form);
        } else {
            sample::Update update(kForm);
            for (uint32_t count = 1 + mDice.Below(4); count > 0; --count)
                AddChange(update, mDice);
            commands.Change(update);
        }
        mbFirst = false;
        const C_Buffer written = commands.GetBuffer();
        return {written, written.GetDataLength()};
    }

private:
    // Shared with Use and not owned; it must outlive the controller that holds this transport.
    Dice& mDice;
    bool mbFirst = true;
};

// Looks the form up anew each time, since earlier steps may have closed it. Each call takes at
// least one byte, which is what ends the caller's loop.
void Use(C_DeskFrontController& controller, Dice& dice)
{
    const C_Client__Form* form = controller.FindForm(kForm);
    const HWND window = form ? form->GetFormWindow()->m_hWnd : 0;
    switch (dice.Below(4)) {
    case 0: Screen().Key(VK_TAB); break;
    case 1: SetWindowPos(window, 0, 0, 0, dice.Number(), dice.Number(), SWP_NOMOVE); break;
    case 2: {
        // The point is relative to the form's client area and may lie outside a small form.
        POINT point{static_cast<LONG>(dice.Below(256)), static_cast<LONG>(dice.Below(256))};
        ClientToScreen(window, &point);
        Screen().Click(point);
        break;
    }
    default: Screen().Wait(1000); // long enough for a heartbeat
    }
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int* count, char*** arguments)
{
    testing::InitGoogleTest(count, *arguments);
    testing::TestEventListeners& listeners = testing::UnitTest::GetInstance()->listeners();
    // Release hands the printer over to the caller, who has to delete it. Without it GoogleTest
    // writes nothing for each input.
    delete listeners.Release(listeners.default_result_printer());
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    TestStage stage;
    CQuarnDeskFrontApp application; // the application filters messages before the windows get them
    application.InitInstance();
    // Message boxes are answered with 1 at once, since nobody is there to close them.
    SetMessageHandler([](HWND, const C_StringU&, const C_StringU&, UINT) { return 1; });
    // Closes each menu, since no one would choose an item.
    SetMenuHook([](HMENU, HWND, bool) { return MenuStep{MenuStep::Close}; });
    Dice dice({data, size});
    try {
        TestFrame frame;
        C_DeskFrontController controller(&frame, frame.m_hWnd);
        frame.SetCommunicator(&controller);
        controller.SetProtocolVersion(sample::kProtocol);
        controller.BeginWait();
        // The base class is named, so that its Connect takes the transport whatever the controller
        // declares under that name.
        if (controller.C_Client__Communicator::Connect(std::make_unique<FuzzTransport>(dice)))
            controller.RunAnswerLoop();
        while (!dice.IsUsedUp())
            Use(controller, dice);
        Screen().Run();
        // The controller is destroyed before the frame, so the frame must let go of it first.
        frame.SetCommunicator(nullptr);
    } catch (const ProcessEnded&) {
    }
    application.ExitInstance();
    return 0;
}
