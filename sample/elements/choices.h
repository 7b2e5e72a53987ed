// Check boxes and radio buttons.
#pragma once

#include "sample/element.h"
#include "sample/update.h"

#include "base/records/archived_values.h"

#include <algorithm>

namespace sample {

template <class Kind> class ChoiceOf : public ElementOf<Kind>
{
public:
    static constexpr Look<Kind> kOwnPictures{0x40000};
    static constexpr Look<Kind> kCutsCaption{0x80000};
    static constexpr Look<Kind> kSeveralLines{0x8000};

    static S_Change Value(int32_t value)
    {
        return {0x20000, [value](C_Buffer& buffer) { buffer.WriteInt32(value); }};
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteInt32s(buffer, {0, 0, 0, 0}); // margins
        WriteText(buffer, mCaption);
        buffer.WriteInt32(mValue);
        client::C_FLib__StyleSheet().WriteNested(buffer);
    }

protected:
    ChoiceOf(int32_t id, std::string_view caption, int32_t value)
        : ElementOf<Kind>(id, client::COM_CreateRadioButton)
        , mCaption(caption)
        , mValue(value)
    {
    }

private:
    std::string mCaption;
    int32_t mValue;
};

class CheckBox : public ChoiceOf<CheckBox>
{
public:
    static constexpr Look<CheckBox> kThreeStates{0x2000};

    CheckBox(int32_t id, std::string_view caption, bool isOn = false)
        : ChoiceOf(id, caption, isOn)
    {
    }
};

class RadioButton : public ChoiceOf<RadioButton>
{
public:
    RadioButton(int32_t id, std::string_view caption, bool isOn = false)
        : ChoiceOf(id, caption, isOn)
    {
        constexpr Look<RadioButton> kRound{0x1000};
        With(kRound);
    }
};

// The client only switches on the radio button that was clicked. The server must switch off the others, which this
// class does:
//
//     RadioGroup drinks{kTea, kCoffee, kCocoa};
//     if (drinks.Takes(event, update))
//         order = drinks.GetChosen();
class RadioGroup
{
public:
    RadioGroup(std::initializer_list<int32_t> buttons) // the first one is on at the beginning
        : mButtons(buttons)
        , mChosen(mButtons.at(0))
    {
    }

    int32_t GetChosen() const { return mChosen; }
    void Choose(int32_t button, Update& update)
    {
        mChosen = button;
        for (const int32_t one : mButtons)
            update.Set(one, RadioButton::Value(one == button));
    }
    // Returns true when the event is a click on one of the buttons.
    bool Takes(const S_Event& event, Update& update)
    {
        if (event.code != client::COM_RB_Clicked || std::ranges::find(mButtons, event.element) == mButtons.end())
            return false;
        Choose(event.element, update);
        return true;
    }

private:
    std::vector<int32_t> mButtons;
    int32_t mChosen;
};

} // namespace sample
