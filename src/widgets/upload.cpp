#include "widgets/upload.h"

#include "base/process/input_state.h"
#include "base/records/buffer.h"
#include "comm/commands.h"
#include "comm/package_marks.h"
#include "comm/transfer_status.h"
#include "forms/layout/geometry.h"
#include "resources/texts/elements.h"

#include "platform/controls/button.h"
#include "platform/dialog/choices.h"
#include "platform/system/files.h"
#include "platform/system/system_values.h"

#include <optional>
#include <vector>

namespace client {

namespace {

std::optional<std::vector<uint8_t>> ReadWhole(const C_StringU& path, LONGLONG& size)
{
    const HANDLE file = CreateFile(path.GetText(), GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING, 0, 0);
    if (file == INVALID_HANDLE_VALUE)
        return std::nullopt;
    std::optional<std::vector<uint8_t>> content;
    if (GetFileSizeEx(file, &size) && size <= kLargestContent) {
        const auto wanted = static_cast<DWORD>(size);
        DWORD done = 0;
        content.emplace(wanted);
        if (!ReadFile(file, content->data(), wanted, &done) || done != wanted)
            content.reset();
    }
    CloseHandle(file);
    return content;
}

} // namespace

void ChooseAndUpload(C_Client__Element& element)
{
    if (element.IsInsideReadOnly())
        return;
    const int32_t id = element.GetId();
    C_Client__Controller& controller = *element.GetController();
    FileQuestion question;
    question.owner = element.GetForm()->GetFormWindow()->m_hWnd;
    question.flags = OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT;
    if (!ChooseFile(question))
        return;
    if (const C_Client__Element* asker = controller.FindElement(id)) // the form may have gone meanwhile
        UploadFile(*asker, C_StringU(std::u16string_view(question.path)));
}

void UploadFile(const C_Client__Element& element, const C_StringU& path)
{
    const int32_t protocol = element.GetProtocol();
    LONGLONG size = 0;
    const auto content = ReadWhole(path, size);
    if (size > kLargestContent)
        return ReportRefusedData(size);
    C_Buffer* event = element.BeginEvent(protocol < since::kUploadEvents ? COM_SelectTrigger : COM_FileUploadTrigger);
    if (!event)
        return;
    if (protocol >= since::kInputStates)
        event->WriteInt32(GetInputState());
    event->WriteStringAutoU(content ? path : C_StringU(u"Invalid Filename"), true);
    event->WriteInt32(content ? static_cast<int32_t>(content->size()) : 0);
    if (content)
        event->WriteBytes(content->data(), static_cast<int64_t>(content->size()));
    element.GetController()->RecordValue(*event, element, path);
}

// --- The button -----------------------------------------------------------------------------------------------------

C_Feme_UploadWidget::C_Feme_UploadWidget(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, true)
{
    SetDefaultColours(COLOR_WINDOWTEXT, COLOR_BTNFACE);
}

void C_Feme_UploadWidget::CreateElementWindow()
{
    CreateWindowOfClass(u"BUTTON", BS_OWNERDRAW);
    SetWindowText(texts::kBrowse.ForThread());
}

S_ButtonLook C_Feme_UploadWidget::GetLook() const
{
    S_ButtonLook look;
    look.fore = GetForeColor();
    look.back = GetBackColor();
    look.frame = GetFrameColor();
    look.font = C_Client__Element::GetFont();
    look.hasEdgeFrame = mAttributeWord & kPlainFrame;
    look.hasFrame = mAttributeWord & kColouredFrame;
    look.frameSides = GetExStyleWord();
    return look;
}

bool C_Feme_UploadWidget::MeasureContentSize(const S_AskedSize&, int32_t& width, int32_t& height)
{
    const SIZE text = MeasureText(GetCaption(), true, 0, true);
    const bool isText = text.cx > 0 && text.cy > 0;
    width = isText ? text.cx : 0;
    height = isText ? text.cy : 0;
    ClampContentSize(*this, width, height);
    return true;
}

BOOL C_Feme_UploadWidget::OnReflectedCommand(UINT code)
{
    if (code == BN_CLICKED)
        ChooseAndUpload(*this);
    return TRUE;
}

bool C_Feme_UploadWidget::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action != ShortcutAction::SetValue)
        return false;
    TakeFocusForAction(*this);
    UploadFile(*this, entry.text);
    return true;
}

} // namespace client
