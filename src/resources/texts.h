// The numbers of what the client says to people. LoadText (base/process/voice.h) gives the text in the language of the thread.
#pragma once

#include "base/client.h"

namespace client {

enum TextId : UINT {
    // The connection
    kServerGone = 106,
    kClosedByServer = 247, // the first half of a sentence
    kBeforeAnyData = 248,  // the second half
    kBadAddress = 10040,
    kProxyLoginFailed = 10041,
    kHttpFailed = 10042,
    kBadProxy = 10043,
    kBytesSent = 10045,
    kKilobytesSent = 10046,
    kCannotConnect = 10051,
    kFirewallHint = 10052,
    kUnknownError = 10053,
    kBytesReceived = 10055,
    kBytesPrepared = 10056,
    kKilobytesPrepared = 10057,
    kInSeconds = 10059,
    kBytesExchanged = 10060,
    kKilobytesExchanged = 10061,
    kConnecting = 10062,
    kNoAnswerYet = 10063,
    kEndWithoutServer = 10064,
    kNoDatabaseAnswerYet = 10065,
    kTransferring = 10066,
    kTooLargeForServer = 10067,
    kNoPrinterAnswerYet = 10068,
    kSendingMail = 10069,

    // Web pages
    kWebPage = 10080, // its server follows
    kNoMorePageBoxes = 10081,

    // The program
    kProgramName = 32842,
    kIncompatibleClient = 32847,

    // Buttons
    kYesButton = 32865,
    kNoButton = 32866,
    kCancelButton = 32889,
};

void RegisterTexts();

} // namespace client
