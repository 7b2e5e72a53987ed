// A document that the server stores. The user edits it in the desktop's program for it, and the server is told when it
// was saved and closed.
#pragma once

#include "embedding/com_element.h"
#include "embedding/documents/document_file.h"

namespace client {

// Error codes that are sent beside the HRESULT.
enum DocumentError : int32_t {
    kDamagedStorage = 12003,
    kDocumentNotCreated = 12010,
    kNoDocument = 12011,
    kNotSaved = 12014,
    kNoTemporaryFile = 12015,
    kNotOpened = 12018,
};

class C_Feme_ActiveXElement_OLE final : public C_Fe_ActiveXElement
{
public:
    using C_Fe_ActiveXElement::C_Fe_ActiveXElement;
    ~C_Feme_ActiveXElement_OLE() override;

    void CreateOLE(C_Buffer& reader, int32_t requestId);
    void SaveData(int32_t requestId);
    void AnswerIsDirty(int32_t requestId);
    void DestroyObject(int32_t requestId) override; // also closes the document in its program
    void FinalDestroyObject() override { delete this; }
    void SendQueuedNotifications(int32_t protocol) override; // checks the document first

private:
    void OpenDocument(C_StringA bytes, const GUID& classId, int32_t& error, HRESULT& reason);
    void QueueNews(int32_t code, int64_t a = 0, int64_t b = 0);
    void OnClose();

    void WatchDocument(bool watches);

    C_DocumentFile mFile;
};

} // namespace client
