// What a server tells the client in one package.
//
//     Commands().Fonts({"Arial 8"}).Show(form)
#pragma once

#include "sample/form.h"
#include "sample/languages.h"
#include "sample/services/clipboard.h"
#include "sample/services/databases.h"
#include "sample/services/files.h"
#include "sample/services/folders.h"
#include "sample/services/mail.h"
#include "sample/services/pictures.h"
#include "sample/services/printing.h"
#include "sample/services/programs.h"
#include "sample/services/web.h"
#include "sample/update.h"

#include <functional>
#include <memory>

namespace sample {

// The buttons and the picture of a message box.
enum class MessageKind : int32_t {
    YesNo = 4,
    Error = 0x10,
    Question = 0x24, // yes or no
    YesNoCancel = 0x33,
    Information = 0x40,
};
inline constexpr int32_t kYes = 6, kNo = 7, kCancelled = 2; // its answers

// Commands stand back to back in one record. The client reads no further than to a question: what follows it comes with
// the package after the answer. What the client's machine does for the server are commands, too; each subject has a
// file in services/.
class Commands : public FileService,
                 public FolderService,
                 public PictureService,
                 public ClipboardService,
                 public PrintService,
                 public MailService,
                 public WebService,
                 public ProgramService,
                 public DatabaseService
{
public:
    Commands();
    Commands(const Commands& other); // goes on where the other ends
    Commands(Commands&&) noexcept;
    Commands& operator=(Commands other);
    ~Commands();

    Commands& Show(const Form& form);
    Commands& Change(const Update& update);
    Commands& CloseForm(int32_t formId);
    Commands& CloseClient();
    // Of the client's own texts, with the words and separators of dates and numbers: kGerman.
    Commands& Language(int16_t country);
    Commands& Fonts(std::vector<std::string> fonts); // ids from 1
    // Ids and texts. The first character is the kind: 1 is a mask or a date, 2 a number.
    Commands& Formats(std::vector<std::pair<int32_t, std::string>> formats);
    Commands& Image(int32_t id, std::string_view name, std::span<const uint8_t> png);
    Commands& Reveal(int32_t elementId); // scrolls down to it when all is done
    Commands& Again();                   // the client comes back at once
    Commands& Raw(int32_t code, const C_Buffer& fields = {});
    // Of the client, by its own name.
    Commands& Setting(std::string_view name, std::string_view value);
    Commands& ShowTip(int32_t elementId, std::string_view text); // beside the mouse
    // S_Event::IsAnswer knows the answer: a button, a menu item, or -1 without a choice.
    Commands& Popup(int32_t requestId, std::vector<S_MenuItem> items);
    Commands& Message(int32_t requestId, std::string_view caption, std::string_view text, MessageKind kind);
    // A question, answered by the client before it goes on.
    Commands& Ask(int32_t code, int32_t requestId, const C_Buffer& fields = {});
    Commands& Ask(int32_t code, int32_t requestId, const Fields& fields); // with pictures among them
    // The answer goes through this first, which leaves in the event what the application hears. When it asks more, the
    // application hears nothing before the last answer.
    using Listen = std::function<void(S_Event& answer, Commands& next)>;
    Commands& Ask(int32_t code, int32_t requestId, const Fields& fields, Listen listen);
    Commands& Add(const Commands& more);

    // In a package of its own, for which the client waits when a drag is over, and only then.
    Commands& AfterDrag(Commands next);
    const Commands* GetNext() const { return mNext.get(); }
    const Commands* GetRest() const { return mRest.get(); } // for after the answer
    const Listen& GetListener() const { return mListen; }
    int32_t GetRequest() const { return mRequest; } // the number of the question at its end

    const C_Buffer& GetBuffer() const { return mBuffer; }
    bool IsEmpty() const { return mBuffer.GetDataLength() == 0; }
    bool ClosesClient() const { return mbClosesClient; }
    bool EndsWithQuestion() const { return mbEndsWithQuestion; }
    const ElementNews& GetNews() const { return mNews; } // for the EventReader

private:
    void SendNodePictures();
    Commands& SpeakLanguage(int16_t country);
    Commands& AddToRest(const std::function<void(Commands& rest)>& add);

    C_Buffer mBuffer;
    std::shared_ptr<const Commands> mNext;
    std::unique_ptr<Commands> mRest;
    bool mbClosesClient = false;
    bool mbEndsWithQuestion = false;
    int32_t mRequest = 0;
    Listen mListen;
    ElementNews mNews;
};

} // namespace sample
