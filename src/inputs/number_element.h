// What the fields for numbers and for amounts of money have in common: their value is a number, or none.
#pragma once

#include "inputs/edit_element.h"

#include "forms/recorded_step.h"

namespace client {

template <class EditLine> class T_NumberElement : public T_EditElement<EditLine>
{
public:
    T_NumberElement(C_Buffer& reader, C_Client__Form* form)
        : T_EditElement<EditLine>(reader, form)
    {
        this->GetController()->RegisterFormatElement(this);
    }

    bool IsValueChanged() const { return !EqualDoubleOrBothNaN(this->GetValue(), mServerValue); }
    void ReadValue(C_Buffer& reader, uint32_t& groups, uint32_t group)
    {
        const double known = mServerValue;
        this->mUnsentChoice.Read(mServerValue, groups, group, [&reader](double& value) { reader.ReadDouble(value); });
        if (!EqualDoubleOrBothNaN(mServerValue, known))
            mEnteredValue = mServerValue;
    }

    bool SaveRestoreValue(bool restore, S_UnsentValue& value) override
    {
        return SaveRestoreNumber(*this, mServerValue, restore, value);
    }

protected:
    void ShowServerValue()
    {
        mServerValue = this->Round(mServerValue);
        this->SetValue(mServerValue);
    }
    bool WriteChangedValue(C_Buffer& buffer, bool) override
    {
        const double value = this->GetValue();
        if (!this->IsStillTyped())
            mEnteredValue = value;
        if (!IsValueChanged())
            return false;
        this->WriteUpdateElementRecord(buffer);
        buffer.WriteDouble(value);
        mServerValue = value;
        this->GetController()->RecordNumber(buffer, *this, value);
        return true;
    }
    void TakeBack() override
    {
        if (EqualDoubleOrBothNaN(this->GetValue(), mEnteredValue))
            return;
        this->SetValue(mEnteredValue);
        this->PlaceCaretBehindText();
    }
    void ShowActionValue(const C_StringU& text) override { this->SetValue(ParseRecordedDouble(text)); }

    double mServerValue = kNoNumber;
    double mEnteredValue = kNoNumber; // the last value that the user completed or the server sent
    int32_t mFormatRef = 0;
};

} // namespace client
