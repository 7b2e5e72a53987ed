// The clipboard of the person who sits at the client.
//
//     commands.CopyText(kCopied, "Anna Müller, Freiburg");
//     commands.PasteText(kPasted);
//     ...
//     if (event.IsDone(kPasted))
//         update.Set(kNotes, LongText::Text(event.GetText()));
#pragma once

#include <cstdint>
#include <string_view>

namespace sample {

class Commands;

class ClipboardService
{
public:
    Commands& CopyText(int32_t requestId, std::string_view text);
    Commands& CopyPicture(int32_t requestId, int32_t pictureId); // one that the client has
    Commands& PasteText(int32_t requestId);                      // GetText: the text; it fails when there is none
};

} // namespace sample
