#include "embedding/documents/ole_document.h"

#include "embedding/documents/compound_file.h"
#include "embedding/documents/document_types.h"
#include "embedding/object_creation.h"

#include "base/records/buffer.h"
#include "base/records/since.h"
#include "comm/commands.h"

#include "platform/system/clock.h"
#include "platform/window/queue.h"

namespace client {

namespace {

// The programs of this desktop can't be controlled by calls, so the document has no members.
class DocumentObject final : public ComObject<IDispatch>
{
public:
    HRESULT GetIDsOfNames(const GUID&, WCHAR**, UINT, LCID, DISPID*) override { return DISP_E_UNKNOWNNAME; }
    HRESULT Invoke(DISPID, const GUID&, LCID, WORD, DISPPARAMS*, VARIANT*, EXCEPINFO*, UINT*) override
    {
        return DISP_E_MEMBERNOTFOUND;
    }
};

// The open documents of this thread, and the timer that checks them.
thread_local std::vector<C_Feme_ActiveXElement_OLE*> openDocuments;
thread_local UINT_PTR timer = 0;

void LookAtDocuments(HWND, UINT, UINT_PTR, DWORD)
{
    for (size_t i = 0; i < openDocuments.size(); ++i)
        openDocuments[i]->SendQueuedNotifications(openDocuments[i]->GetOwner()->GetConnection().GetProtocolVersion());
}

} // namespace

C_Feme_ActiveXElement_OLE::~C_Feme_ActiveXElement_OLE()
{
    WatchDocument(false);
}

void C_Feme_ActiveXElement_OLE::WatchDocument(bool watches)
{
    constexpr UINT kPeriod = 300; // in ms
    std::erase(openDocuments, this);
    if (watches)
        openDocuments.push_back(this);
    if (openDocuments.empty() && timer)
        KillTimer(0, std::exchange(timer, 0));
    else if (!openDocuments.empty() && !timer)
        timer = SetTimer(0, 0, kPeriod, LookAtDocuments);
}

void C_Feme_ActiveXElement_OLE::CreateOLE(C_Buffer& reader, int32_t requestId)
{
    C_CLSID classId, interfaceId, events;
    classId.Read(reader);
    interfaceId.Read(reader);
    events.Read(reader);
    C_StringA bytes, progId;
    reader.ReadBlobA(bytes);
    reader.ReadStringA(progId);
    if (mOwner->GetConnection().GetProtocolVersion() >= since::kWantedEvents)
        ReadWantedEvents(reader);
    if (classId.IsNull())
        classId.guid = FindClassId(progId);

    int32_t error = 0;
    HRESULT reason = S_OK;
    OpenDocument(bytes, classId.guid, error, reason);
    if (error == 0) {
        mDispatch.Attach(new DocumentObject);
        QueueNews(COM_AX_OLE_ShowWindowN, 1);
        WatchDocument(true);
    }
    AnswerCreation(requestId, error == 0 ? HRESULT{S_OK} : HRESULT{E_FAIL}, error, reason);
}

void C_Feme_ActiveXElement_OLE::OpenDocument(C_StringA bytes, const GUID& classId, int32_t& error, HRESULT& reason)
{
    const bool isNew = bytes.GetByteLength() == 0;
    const auto fail = [&](DocumentError code, HRESULT why) {
        error = code;
        reason = why;
    };
    if (IsCompoundFile(bytes) && !UnwrapDocument(bytes))
        return fail(kDamagedStorage, E_FAIL);
    const C_StringU extension = GetDocumentExtension(classId, bytes);
    // For a new document only the class tells its type.
    if (isNew && (extension.IsEmpty() || extension.CompareText(kUnknownExtension) == 0))
        return fail(kDocumentNotCreated, REGDB_E_CLASSNOTREG);
    if (const DWORD failure = mFile.Write(bytes, extension))
        return fail(kNoTemporaryFile, static_cast<HRESULT>(failure));
    if (!mFile.OpenInItsProgram())
        fail(isNew ? kDocumentNotCreated : kNotOpened, static_cast<HRESULT>(GetLastError()));
}

void C_Feme_ActiveXElement_OLE::SaveData(int32_t requestId)
{
    C_StringA bytes;
    const DWORD failure = mFile.IsThere() ? mFile.Read(bytes) : DWORD{ERROR_SUCCESS};
    const bool isSaved = mFile.IsThere() && !failure;
    C_Buffer answer;
    answer.WriteBoolByte(isSaved);
    const int32_t problem = mFile.IsThere() ? kNotSaved : kNoDocument;
    answer.WriteInt32(isSaved ? 0 : problem);
    answer.WriteInt32(static_cast<int32_t>(failure));
    answer.WriteBlobA(bytes);
    mOwner->GetConnection().SendOOBReturnBuffer(answer, requestId);
}

void C_Feme_ActiveXElement_OLE::AnswerIsDirty(int32_t requestId)
{
    C_Buffer answer;
    answer.WriteBoolByte(mFile.IsThere());
    answer.WriteInt32(mFile.IsThere() ? 0 : kNoDocument);
    answer.WriteInt32(0);
    answer.WriteBoolByte(mFile.IsThere() && mFile.IsChanged());
    mOwner->GetConnection().SendOOBReturnBuffer(answer, requestId);
}

void C_Feme_ActiveXElement_OLE::DestroyObject(int32_t requestId)
{
    if (!mbDestroyed)
        mFile.Close();
    C_Fe_ActiveXElement::DestroyObject(requestId);
}

// --- Changes of the document ----------------------------------------------------------------------------------------

void C_Feme_ActiveXElement_OLE::QueueNews(int32_t code, int64_t a, int64_t b)
{
    auto data = std::make_unique<S_StdEventData>();
    data->a = a;
    data->b = b;
    Queue(code, std::move(data));
}

// Marks waiting "saved" events as final, since the server asks for the data of a closed document at once.
void C_Feme_ActiveXElement_OLE::OnClose()
{
    for (S_EventEntry& entry : mNotifications) {
        if (entry.code == COM_AX_OLE_SaveObjectR)
            static_cast<S_StdEventData&>(*entry.data).a = 1;
    }
    QueueNews(COM_AX_OLE_ShowWindowN, 0);
    Queue(COM_AX_OLE_CloseN, nullptr);
    mbDestroyed = true;
}

void C_Feme_ActiveXElement_OLE::SendQueuedNotifications(int32_t protocol)
{
    if (!mbDestroyed && mbCreationAnswered) {
        const C_DocumentFile::S_News news = mFile.Look();
        if (news.isSaved)
            QueueNews(COM_AX_OLE_SaveObjectR, 0, static_cast<int64_t>(GetTickCount64()));
        if (news.isClosed)
            OnClose();
    }
    C_Fe_ActiveXElement::SendQueuedNotifications(protocol);
}

} // namespace client
