// States of the client that the server is only told when they change: where an element is, which keys are pressed. The
// record is built and hashed, and is only written when the hash differs from that of the last report.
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

    // The caller keeps the hash of its last report in lastHash. 0 there means that no report is wanted.
    void ReportIfChanged(int32_t& lastHash, C_Buffer& buffer) const;

    int32_t elementId;
};

struct S_PCE_PosSize : S_PCE
{
    using S_PCE::S_PCE;
    int32_t Hash() const override;
    void Write(C_Buffer& buffer) const override;

    // Writes only the position and size, as the answer to a question of the server.
    void WritePlace(C_Buffer& buffer) const;

    int32_t x = 0; // relative to the content of the form's root panel
    int32_t y = 0;
    int32_t formX = 0; // relative to the form's window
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

    int32_t keyState; // as GetInputState returns it
};

} // namespace client
