// Where the server is, how to reach it, and the switches of this run: read from one text of "-key=value" arguments.
#pragma once

#include "base/process/arguments.h"

namespace client {

struct S_StartParameters
{
    // Not given: each transport then takes its own delay.
    static constexpr int32_t kDefaultHeartbeat = 1037;

    C_StringU login; // "user:password@", for web servers in front of it
    C_StringU host;
    C_StringU path;
    int32_t port = -1;
    int32_t rpcPort = 0;
    bool forceHttp = false;
    bool secure = false;
    bool noStartupPanel = false;
    bool startupUiSpy = false;
    bool startupTdcSpy = false;
    // Whether new forms are placed by the monitors; not given leaves it to the user's setting.
    enum Option : int8_t { kNotGiven = -1, kOff = 0, kOn = 1 } optimizeFormPosition = kNotGiven;
    C_StringU backupHost;
    C_StringU backupPath;
    int32_t backupPort = -1;
    C_StringU application;
    C_StringU ver;
    C_StringU start;
    bool parsed = false;
    bool verbose = false;
    bool profile = false;
    bool profileClient = false;
    C_StringU verboseText;
    bool noProxy = false;
    bool noRestart = false;
    bool noSharedMem = false;
    bool identifyAsHtml = false;
    bool identifyAsHtml5 = false;
    bool identifyAsJava = false;
    bool identifyAsIos = false;
    bool debug = false;
    int32_t cefRemoteDebuggingPort = 0;
    bool preferX64 = false;
    C_StringU forceAppHost;
    C_StringU proxy;
    int32_t heartbeatDelay = kDefaultHeartbeat; // ms
    uint32_t rseVersion = 0;                    // major << 24 | minor << 16 | patch << 8 | build marker
    int16_t language = 49;                      // telephone code of a country
    bool languageSet = false;
    int32_t auxLanguage = 49;
    C_StringU tokenText;   // all keys and values; the server gets it
    C_StringU commandLine; // the parameters written back

    // All arguments as they came, for readers of keys that have no field here.
    C_StringPairList arguments{false, true};

    void Reset(); // keeps the two texts
    void Clear();
};

// An empty text changes nothing. Diagnostic logs named in the text are opened at once; a path of its own counts only
// when the text comes from the host and not from a server or a web page.
enum class TextSource { Host, Outside };
void ParseStartParameters(const C_StringU& text, S_StartParameters& record, TextSource source = TextSource::Outside);

// The thread's language for texts, by a telephone code. False when it was that already.
bool SetThreadUILanguage(S_StartParameters& record, int16_t code);

C_StringU FormatRSEVersionParameter(const S_StartParameters& record);

} // namespace client
