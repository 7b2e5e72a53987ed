// The commands that a server sends to the client in one package.
//
//     Commands().Fonts({"Open Sans 8"}).Show(form)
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

#include <deque>
#include <functional>
#include <memory>
#include <optional>

namespace sample {

inline constexpr int32_t kNobodyAsked = 0; // the id of requests whose answers are not needed

// The buttons and the picture of a message box.
enum class MessageKind : int32_t {
    YesNo = 4,
    Error = 0x10,
    Question = 0x24, // with the buttons Yes and No
    YesNoCancel = 0x33,
    Information = 0x40,
};
inline constexpr int32_t kYes = 6, kNo = 7, kCancelled = 2; // the answers to a message box

// Commands stand back to back in one record. The client stops reading at a question, so the commands after a question
// are a package of their own, which follows the answer. What the client's machine does for the server are commands,
// too; each subject has a file in services/.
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
    Commands(const Commands&); // the copy can be continued
    Commands(Commands&&) noexcept;
    Commands& operator=(const Commands&);
    Commands& operator=(Commands&&) noexcept;
    ~Commands();

    Commands& Show(const Form& form);
    Commands& Change(const Update& update);
    Commands& CloseForm(int32_t formId);
    Commands& RaiseForm(int32_t formId); // an open form comes to the front, with the keyboard
    Commands& CloseClient();
    // The language of the client's own texts, dates and numbers, such as kGerman.
    Commands& Language(int16_t country);
    Commands& Fonts(std::vector<std::string> fonts); // the first font has the id 1
    // Pairs of ids and patterns; formats.h has the usual ones.
    Commands& Formats(std::vector<std::pair<int32_t, std::string>> formats);
    Commands& Image(int32_t id, std::string_view name, std::span<const uint8_t> png);
    Commands& Reveal(int32_t elementId); // scrolls to the element at the end of the update
    Commands& Again();                   // the client sends its next package at once
    Commands& Raw(int32_t code, const C_Buffer& fields = {});
    // Changes a setting of the client, by the client's own name for it.
    Commands& Setting(std::string_view name, std::string_view value);
    Commands& ShowTip(int32_t elementId, std::string_view text); // the tip opens beside the mouse
    // S_Event::IsAnswer tells which button or menu item was chosen, or -1 for none.
    Commands& Popup(int32_t requestId, std::vector<S_MenuItem> items);
    Commands& Message(int32_t requestId, std::string_view caption, std::string_view text, MessageKind kind);
    // Asks a question. The client answers it before it carries out any more commands.
    Commands& Ask(int32_t code, int32_t requestId, const C_Buffer& fields = {});
    Commands& Ask(int32_t code, int32_t requestId, const Fields& fields); // for fields that contain pictures
    // The listener gets the answer first, and turns it into what the application is told. When the listener asks
    // another question, the application is only told about the last answer.
    using Listen = std::function<void(S_Event& answer, Commands& next)>;
    Commands& Ask(int32_t code, int32_t requestId, const Fields& fields, Listen listen);
    Commands& Add(Commands more);

    // These commands travel in a package of their own. The client waits for it only at the end of a drag.
    Commands& AfterDrag(Commands next);
    const std::shared_ptr<const Commands>& GetNext() const { return mNext; }

    // What follows is about the first package.
    const Listen& GetListener() const { return GetFirst().listen; }
    int32_t GetRequest() const { return GetFirst().request; } // the id of the question at the end
    const C_Buffer& GetBuffer() const { return GetFirst().buffer; }
    bool IsEmpty() const { return GetBuffer().GetDataLength() == 0; }
    bool ClosesClient() const { return GetFirst().closesClient; }
    bool EndsWithQuestion() const { return GetFirst().endsWithQuestion; }
    // Pictures are records of their own, which Add would take for values.
    bool CanFollowOthers() const;
    const ElementNews& GetNews() const { return GetFirst().news; } // for the EventReader
    bool HasFonts() const;                                         // in any package
    // Takes the packages after it, which are sent after the answer.
    std::optional<Commands> TakeRest();

private:
    struct S_Package
    {
        S_Package() = default;
        S_Package(const S_Package& other);
        S_Package(S_Package&&) noexcept = default;
        S_Package& operator=(S_Package&&) noexcept = default;
        void Continue(S_Package&& next);

        C_Buffer buffer;
        bool closesClient = false;
        bool endsWithQuestion = false;
        int32_t request = 0;
        Listen listen{};
        ElementNews news{};
    };

    S_Package& GetOpen(); // the package into which the next command is written
    const S_Package& GetFirst() const;
    void SendNodePictures();

    std::deque<S_Package> mPackages; // only the last one may end without a question
    std::shared_ptr<const Commands> mNext;
};

} // namespace sample
