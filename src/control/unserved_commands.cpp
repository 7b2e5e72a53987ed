// Questions and orders about things that this client does not have. The server waits for every answer, so it gets one
// that says no, in the form that it expects. Orders are read to their end: what stays of one would be taken for the
// next.

#include "control/command_tables.h"

namespace client {

namespace {

// --- Answers --------------------------------------------------------------------------------------------------------

template <int32_t value> void AnswerInt(C_ServerCommand& command)
{
    command.Answer(value);
}

void AnswerNothing(C_ServerCommand& command)
{
    command.Answer(C_Buffer());
}

// --- Orders ---------------------------------------------------------------------------------------------------------

// Number, value and text for each outside object.
void SkipObjectValues(C_ServerCommand& command)
{
    constexpr int32_t kSmallestEntry = 10;
    command.reader.ReadList(kSmallestEntry, [&] {
        command.reader.ReadInt32Or(0);
        command.reader.ReadInt32Or(0);
        C_StringU unused;
        command.reader.ReadStringU(unused);
    });
}

// --- The table ------------------------------------------------------------------------------------------------------

using E = S_CommandEntry;
using Handler = void (*)(C_ServerCommand& command);

constexpr E Question(uint16_t first, uint16_t last, Handler answer)
{
    return {first, last, E::kRequest, E::kNone, answer};
}
constexpr E Question(uint16_t code, Handler answer)
{
    return Question(code, code, answer);
}

constexpr E kCommands[] = {
    // Outside objects
    {COM_AXServer_RequestValue, COM_AXServer_RequestValue, E::kOrder, E::kNested, SkipObjectValues},

    // Clipboard
    Question(COM_OOB_UpdateClipboard, AnswerInt<0>),
    Question(COM_OOB_QKC_FlushClipboard, AnswerInt<1>),
    Question(COM_OOB_QKC_ReadGraphic, COM_OOB_QKC_ReadBlobData, AnswerNothing),

};

} // namespace

std::span<const S_CommandEntry> GetUnservedCommands()
{
    return kCommands;
}

} // namespace client
