// The clipboard of the client's machine.
//
//     commands.CopyText(kCopied, "Anna Müller, Freiburg");
//     commands.PasteText(kPasted);
//     ...
//     if (event.IsDone(kPasted))
//         update.Set(kNotes, LongText::Value(event.GetText()));
#pragma once

#include <cstdint>
#include <string_view>

namespace sample {

class Commands;

class ClipboardService
{
public:
    Commands& CopyText(int32_t requestId, std::string_view text);
    Commands& CopyPicture(int32_t requestId, int32_t pictureId); // a picture that the client already has
    Commands& PasteText(int32_t requestId);                      // GetText is the text; it fails when there is none
};

} // namespace sample
