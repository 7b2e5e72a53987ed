// States of the client that the server hears of only when they have changed: where an element is, which keys are down.
// A record is built, hashed, compared with the hash of the last report and written when that differs.
#pragma once

namespace client {

class C_Buffer;

struct S_PCE
{
    explicit S_PCE(int32_t element = 0)
        : elementId(element)
    {
    }
    virtual ~S_PCE() = default;

    virtual int32_t Hash() const = 0;
    // Appends to the open record.
    virtual void Write(C_Buffer& buffer) const = 0;

    // The owner keeps the hash of its last report. 0 there means that no report is wanted, whatever put it there.
    void ReportIfChanged(int32_t& lastHash, C_Buffer& buffer) const;

    int32_t elementId;
};

struct S_PCE_PosSize : S_PCE
{
    using S_PCE::S_PCE;
    int32_t Hash() const override;
    void Write(C_Buffer& buffer) const override;

    // Alone, as the answer to a question.
    void WritePlace(C_Buffer& buffer) const;

    int32_t x = 0; // in the content of the form's root panel
    int32_t y = 0;
    int32_t formX = 0; // in the form's window
    int32_t formY = 0;
    int32_t width = 0;
    int32_t height = 0;
};

struct S_PCE_FEKeystate : S_PCE
{
    explicit S_PCE_FEKeystate(int32_t state)
        : keyState(state)
    {
    }
    int32_t Hash() const override;
    void Write(C_Buffer& buffer) const override;

    int32_t keyState; // as GetInputState gives it
};

} // namespace client
