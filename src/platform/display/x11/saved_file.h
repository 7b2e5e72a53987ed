// A file that another program makes only when it is dropped here: an attachment of a mail, say. That program saves it
// where it is told.
#pragma once

#include "platform/display/x11/receiver.h"

namespace platform::x11 {

class SavedFile
{
public:
    static constexpr char kName[] = "XdndDirectSave0"; // among the types that a drag offers

    // On the display's thread.
    SavedFile(Server& server, Poster post, Receiver& receiver, Window source);

    // On any other thread; waits. Its name, a zero, its bytes; nothing when it could not be saved. The other program is
    // asked once.
    std::string Fetch();

private:
    void Save();

    Server& mServer;
    const Poster mPost;
    Receiver& mReceiver;
    const Window mSource;
    const Atom mSelection;
    const Atom mTarget;
    std::string mFile; // as the other program calls it
    std::once_flag mOnce;
    std::string mResult;
};

} // namespace platform::x11
