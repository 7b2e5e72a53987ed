/*
 * Sends each message to a replaceable function, the voice. While none is set, the message goes to
 * stderr and the answer is that of the default button, so that a caller gets a usable result
 * without a dialog.
 */
#include "base/voice.h"

#include "platform/system/resources.h"

#include <cstdio>
#include <mutex>

namespace client {

namespace {

std::mutex lock;
Voice current;

// The button that Return would press.
int32_t DefaultAnswer(UINT kind)
{
    constexpr int32_t kOk = 1, kAbort = 3, kYes = 6, kCancel = 2;
    // The low four bits select the set of buttons; icon and other flags lie above them.
    switch (kind & 0xF) {
    case 2: return kAbort;
    case 3:
    case 4: return kYes;
    case 5: return kCancel; // retrying for ever helps nobody
    default: return kOk;
    }
}

} // namespace

C_StringU LoadText(UINT id)
{
    return C_StringU(std::u16string_view(LoadString(id)));
}

int32_t ShowMessage(HWND owner, const C_StringU& text, const C_StringU& caption, UINT kind)
{
    Voice voice;
    {
        // The voice is copied so that it runs without the lock; it may take long or call SetVoice
        // itself.
        const std::scoped_lock guard(lock);
        voice = current;
    }
    if (voice)
        return voice(owner, text, caption, kind);
    C_StringA line;
    C_StringU::ToUtf8(caption.Concat(u": ").Concat(text), line);
    std::fprintf(stderr, "%s\n", line.GetText());
    return DefaultAnswer(kind);
}

Voice SetVoice(Voice voice)
{
    const std::scoped_lock guard(lock);
    return std::exchange(current, std::move(voice));
}

} // namespace client
