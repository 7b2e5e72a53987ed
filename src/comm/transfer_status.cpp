/*
 * Turns the size and the tick counts of one exchange into status texts. The calls build on each
 * other: Start keeps the size and the start time, End measures the sending and restarts the clock
 * for Received, and Exchanged measures the whole from Start. Without a frame no text is shown, but
 * the times are still kept.
 */
#include "comm/transfer_status.h"

#include "comm/main_frame.h"

#include "base/process/message_box.h"
#include "resources/texts/connection.h"

#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"

#include <algorithm>

namespace client {

namespace {

C_StringU Seconds(uint32_t milliseconds)
{
    C_StringU text;
    // Three digits keep the fraction right: 1050 ms give "1.050".
    text.Format(u"%d.%03d", static_cast<int>(milliseconds / 1000), static_cast<int>(milliseconds % 1000));
    return text;
}

template <class... More>
C_StringU SizeText(int32_t size, const UiText& inBytes, const UiText& inKilobytes, More... more)
{
    // 1048575 bytes are still shown in bytes, 1048576 as 1024 kB.
    const bool isLarge = size > 1048575;
    C_StringU text;
    text.Format((isLarge ? inKilobytes : inBytes).ForThread(), isLarge ? size >> 10 : size, more...);
    return text;
}

} // namespace

void C_TransferStatus::Start(int32_t size)
{
    mSize = size;
    mStart = mReceiveStart = GetTickCount();
    if (mFrame)
        mFrame->SetStatusText(SizeText(size, texts::kBytesPrepared, texts::kKilobytesPrepared));
}

void C_TransferStatus::End(bool outOfBand)
{
    mReceiveStart = GetTickCount();
    if (!mFrame)
        return;
    C_StringU text = SizeText(mSize, texts::kBytesSent, texts::kKilobytesSent);
    if (outOfBand)
        text += u"  (OOB)";
    text.AppendFormat(texts::kInSeconds.ForThread(), Seconds(mReceiveStart - mStart).GetText());
    mFrame->SetStatusText(text);
}

void C_TransferStatus::Received(int32_t size)
{
    // An answer of up to 10 bytes leaves the former status text in place.
    constexpr int32_t kEmptyAnswer = 10;
    if (size <= kEmptyAnswer || !mFrame)
        return;
    C_StringU text;
    text.Format(texts::kBytesReceived.ForThread(), size, Seconds(GetTickCount() - mReceiveStart).GetText());
    mFrame->SetStatusText(text);
}

void C_TransferStatus::Exchanged(int32_t receivedSize)
{
    // Set even without a frame, since GetElapsed reads it.
    mElapsed = GetTickCount() - mStart;
    if (mFrame)
        mFrame->SetStatusText(SizeText(mSize + receivedSize, texts::kBytesExchanged, texts::kKilobytesExchanged,
                                       Seconds(mElapsed).GetText()));
}

void ReportRefusedData(int64_t bytes)
{
    constexpr int64_t kKilobyte = 1 << 10, kMegabyte = 1 << 20;
    const bool isLarge = bytes >= kMegabyte;
    const int64_t unit = isLarge ? kMegabyte : kKilobyte;
    C_StringU size, text;
    // Rounds to the nearest unit, but never to 0: 1572864 bytes give 2 MB, 100 bytes give 1 KB.
    size.Format(isLarge ? u"%d MB" : u"%d KB", static_cast<int>(std::max<int64_t>((bytes + unit / 2) / unit, 1)));
    text.Format(texts::kTooLargeForServer.ForThread(), size.GetText());
    ShowMessage(0, text, texts::kProgramName.ForThread(), MB_ICONWARNING);
}

} // namespace client
