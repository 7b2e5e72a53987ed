// Where the server is, how to reach it, and the switches of this run, read from a text of "-key=value" arguments.
#pragma once

#include "base/process/arguments.h"

namespace client {

struct S_StartParameters
{
    // Stands for "not given": each transport then has its own delay.
    static constexpr int32_t kDefaultHeartbeat = 1037;

    C_StringU login; // "user:password@", for a web server in front of the runtime server
    C_StringU host;
    C_StringU path;
    int32_t port = -1;
    int32_t rpcPort = 0;
    bool forceHttp = false;
    bool secure = false;
    bool startupUiSpy = false;
    bool startupTdcSpy = false;
    // Whether new forms are moved to fit the monitors. kNotGiven: the user's setting decides.
    enum Option : int8_t { kNotGiven = -1, kOff = 0, kOn = 1 } optimizeFormPosition = kNotGiven;
    C_StringU backupHost;
    C_StringU backupPath;
    int32_t backupPort = -1;
    C_StringU application;
    C_StringU ver;
    C_StringU start;
    bool profile = false;
    bool profileClient = false;
    bool noProxy = false;
    bool noRestart = false;
    bool noSharedMem = false;
    bool identifyAsHtml = false;
    bool identifyAsHtml5 = false;
    bool identifyAsJava = false;
    bool identifyAsIos = false;
    bool debug = false;
    bool preferX64 = false;
    C_StringU forceAppHost;
    C_StringU proxy;
    int32_t heartbeatDelay = kDefaultHeartbeat; // ms
    uint32_t rseVersion = 0;                    // major << 24 | minor << 16 | patch << 8 | build marker
    int16_t language = 49;                      // dialling code of a country
    C_StringU tokenText;                        // all keys and values, sent to the server
    C_StringU commandLine;                      // the parameters as a command line again

    // All arguments, for code that reads keys without a field here.
    C_StringPairList arguments{false, true};
};

// Diagnostic logs named in the text are opened at once. Paths for them are accepted only when the text comes from the
// host, not from a server or a web page.
enum class TextSource { Host, Outside };
S_StartParameters ParseStartParameters(const C_StringU& text, TextSource source = TextSource::Outside);

// Sets the language of the thread's texts by a country's dialling code. False when the record had that code already.
bool SetThreadUILanguage(S_StartParameters& record, int16_t code);

C_StringU FormatRSEVersionParameter(const S_StartParameters& record);

} // namespace client
