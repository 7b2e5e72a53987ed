// The file of a document while it is open in another program. It is in a folder of its own, which is deleted with this
// object. While a program still has the document open, the folder stays, so that the user can save there; the system
// deletes it with its other temporary files.
//
// Programs don't report when a document was saved or closed, so the file is checked regularly. The document
// counts as closed when the lock file of an office program disappears from its folder, or when the program ends that
// had the document among its arguments or open files. When neither was ever found, it stays open.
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

    // Returns 0 or an error number of the system.
    DWORD Write(const C_StringA& bytes, const C_StringU& extension);
    bool OpenInItsProgram();
    // Asks the program to close the document. The program asks the user about unsaved changes.
    void Close() const;
    bool IsThere() const { return !mPath.empty(); }

    struct S_News
    {
        bool isSaved = false;
        bool isClosed = false;
    };
    S_News Look();

    // Whether the file has changed since it was last read.
    bool IsChanged() const;
    DWORD Read(C_StringA& bytes);

private:
    struct S_State
    {
        int64_t time = 0; // in ns
        int64_t size = 0;
        uint64_t file = 0; // inode; programs replace the file when they save
        friend bool operator==(const S_State&, const S_State&) = default;
    };
    S_State GetState() const;
    bool IsOpenInProgram();
    bool IsProgramAlive();

    std::string mFolder;
    std::string mPath;
    S_State mKnown; // the state that the server has read
    S_State mTold;
    S_State mSeen;
    HANDLE mOpener = 0; // the process of xdg-open, which may run as long as the program
    int64_t mLastSearch = 0;
    std::string mProgram; // folder in /proc of the process that has the document open
    int64_t mFound = 0;   // since when it is known, in ms
    bool mbHadLock = false;
    bool mbHadProgram = false;
    bool mbIsClosed = false;
};

} // namespace client
