// A document on its way through the program that the desktop has for it: a file in a folder of its own, which goes with
// this object.
//
// Nobody tells when a program has saved or closed a document, so the file is looked at now and then. A lock beside it,
// as office programs write it, says that it is open, for as long as the program lives that had it; so does a running
// program that was started with its name or holds it open. A program that does none of this leaves the document open.
#pragma once

#include "base/text/strings.h"

#include "platform/system/errors.h"

#include <string>

namespace client {

class C_DocumentFile
{
public:
    C_DocumentFile() = default;
    C_DocumentFile(const C_DocumentFile&) = delete;
    C_DocumentFile& operator=(const C_DocumentFile&) = delete;
    ~C_DocumentFile();

    // Answers 0 or the system's error number.
    DWORD Write(const C_StringA& bytes, const C_StringU& extension);
    bool OpenInItsProgram();
    // Asks its program to close it; who has not saved is asked there.
    void Close() const;
    bool IsThere() const { return !mPath.empty(); }

    struct S_News
    {
        bool isSaved = false;
        bool isClosed = false;
    };
    S_News Look();

    // Since it was read last.
    bool IsChanged() const;
    DWORD Read(C_StringA& bytes);

private:
    struct S_State
    {
        int64_t time = 0; // ns
        int64_t size = 0;
        uint64_t file = 0; // programs replace the file when they save
        friend bool operator==(const S_State&, const S_State&) = default;
    };
    S_State GetState() const;
    bool IsOpenInProgram();
    bool IsProgramAlive();

    std::string mFolder;
    std::string mPath;
    S_State mKnown; // to the server
    S_State mTold;
    S_State mSeen;
    HANDLE mOpener = 0;  // looks for the program and may run as long as that does
    int64_t mOpened = 0; // ms
    int64_t mLastSearch = 0;
    std::string mProgram; // the process that has the document, as /proc names it
    bool mbHadLock = false;
    bool mbHadProgram = false;
    bool mbIsClosed = false;
};

} // namespace client
