// A file that another program only creates when it is dropped here, for example the attachment of a mail. The other
// program saves it where this class tells it to.
#pragma once

#include "platform/display/x11/receiver.h"

namespace platform::x11 {

class SavedFile
{
public:
    static constexpr char kName[] = "XdndDirectSave0"; // its type among those that the drag offers

    // Called on the display's thread.
    SavedFile(Server& server, Poster post, Receiver& receiver, Window source);

    // May be called on any other thread, and waits. Returns the file's name, a zero and its content, or nothing when it
    // could not be saved. The other program is only asked the first time.
    std::string Fetch(Time time);

private:
    void Save(Time time);

    Server& mServer;
    const Poster mPost;
    Receiver& mReceiver;
    const Window mSource;
    const Atom mSelection;
    const Atom mTarget;
    std::string mFile; // the name that the other program gives it
    std::once_flag mOnce;
    std::string mResult;
};

} // namespace platform::x11
